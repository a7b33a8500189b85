#include "src/hotupdate/firstapp/config_service.h"

#include "engine/data/files.h"
#include "src/app/engine_game_helper.h"
#include "src/app/local_db.h"
#include "src/hotupdate/hot_update_log.h"
#include "src/hotupdate/hot_update_report.h"
#include "src/hotupdate/launch/i_cs_callback_interface.h"
#include "src/hotupdate/version_service.h"
#include "src/hotupdate/web_fetch.h"

#include <filesystem>

using tessel::Files;

namespace HotUpdate {

tessel::Routine ConfigService::Init()
{
    const std::string folder = HotUpdateConfig::HotUpdateCfgDirPath(), url = m_VersionService.FirstAppCfgUrl();
    Files::MakeFolder(folder);
    m_Config = nullptr;
    const auto version = EngineGameHelper::GetCurrentAppVersion();
    if (!version)
        co_return;
    const std::string stored = LocalDB::GetString(HotUpdateConfig::c_ConfigServerUrlDBKey, "");
    if (!Files::Exists(HotUpdateConfig::DebugFirstAppTrickFile()) && stored != url)
        co_await CleanLocalAndRequestServerConfig("check hotupdate_cfg server url,local=" + stored + ",server=" + url);
    else if (Files::Exists(HotUpdateConfig::ConfigPath()) || TakeTemporary())
        m_Config = ConfigData::LoadLocal();
    if (!m_Config || m_Config->appVersion() != *version)
        co_await CleanLocalAndRequestServerConfig(
            "old first_app cache,appVersion=" + (m_Config ? m_Config->appVersion().ToString() : "") +
            ",appVersionInApp=" + version->ToString());
    m_Config->Init();
}

bool ConfigService::TakeTemporary()
{
    const std::string stored = LocalDB::GetString(HotUpdateConfig::c_ConfigTmpDBKey, "");
    const auto temporary =
        Files::SafeJoin(HotUpdateConfig::HotUpdateCfgDirPath(), std::filesystem::path(stored).filename().string());
    LocalDB::Delete(HotUpdateConfig::c_ConfigTmpDBKey);
    if (!temporary || !Files::Exists(*temporary) || !Files::MoveOver(*temporary, HotUpdateConfig::ConfigPath()))
        return false;
    ReportHotUpdate("GetHotupdateCfgFromTmp");
    return true;
}

void ConfigService::CleanDir(const std::string& path, const std::string& reason)
{
    for (const std::string& file : Files::List(path)) {
        LogWrapper::LogDebug(kHotUpdateLog, reason, ",ConfigService.CleanDir  ", file);
        if (!Files::Delete(path + file))
            LogWrapper::LogError("HotUpdate.ConfigService.CleanDir cannot delete", path + file);
    }
}

tessel::Routine ConfigService::CleanLocalAndRequestServerConfig(std::string reason)
{
    ReportHotUpdate("GetHotupdateCfgFromServer", {reason});
    CleanDir(HotUpdateConfig::HotUpdateCfgDirPath(), reason);
    m_Config = nullptr;
    const std::string url = m_VersionService.FirstAppCfgUrl();
    for (; m_TriedCount < HotUpdateConfig::GetHotupdateCfgCount; ++m_TriedCount) {
        const auto request =
            WebFetch(url, [this](float progress) { m_CallBack.OnHotupdateConfigProgressInfo(progress); });
        co_await request;
        auto config = request->Succeeded() ? ConfigData::Parse(std::move(request->m_Response)) : nullptr;
        if (!request->Succeeded())
            LogWrapper::LogError(kHotUpdateLog, "ConfigService,", request->m_Status, request->m_Error);
        else if (!config || config->appVersion() != EngineGameHelper::GetCurrentAppVersion())
            LogWrapper::LogError(kHotUpdateLog,
                                 "ConfigService, hotupdate_cfg解析出错，主要是服务器配置有问题，等待1s后重试,version=",
                                 config ? config->appVersion().ToString() : "");
        else if (config->SaveImmediately()) {
            LocalDB::SetString(HotUpdateConfig::c_ConfigServerUrlDBKey, url);
            m_CallBack.OnHotupdateConfigProgressInfo(1);
            m_Config = std::move(config);
            co_return;
        }
        co_await tessel::Seconds(1);
    }
    ReportHotUpdate("GetHotupdateCfgFromServerFail", {url});
    m_CallBack.OnNotice(UpdateCallbackType::GetHotupdateCfgError, "Get hotupdate config error," + url, nullptr);
    while (true) // the player can only quit
        co_await tessel::Seconds(1);
}

bool ConfigService::MarkDownloaded(const std::string& name, bool saveByMainThreadDispatcher)
{
    const ZipInfoPtr zip = m_Config ? m_Config->GetZipInfoByName(name) : nullptr;
    if (!zip) {
        LogWrapper::LogError(kHotUpdateLog, "ConfigService.MarkDownloaded Failed, 要标记的资源找不到,", name);
        return false;
    }
    LogWrapper::LogDebug(kHotUpdateLog, "ConfigService.MarkDownloaded,  name=", name);
    zip->SetDownloaded(true);
    if (!saveByMainThreadDispatcher)
        SaveImmediately(); // without it the next start only digests the file again
    return true;
}

bool ConfigService::HasFirstAppDone()
{
    return LocalDB::HasKey(FIRST_APP_FINISH_DB_KEY);
}

void ConfigService::SetFirstAppUpdateFinish()
{
    LocalDB::Delete(HotUpdateConfig::c_ConfigTmpDBKey);
    LocalDB::SetInt(FIRST_APP_FINISH_DB_KEY, 1);
}

} // namespace HotUpdate
