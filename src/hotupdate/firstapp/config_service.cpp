#include "src/hotupdate/firstapp/config_service.h"

#include "engine/data/files.h"
#include "src/app/engine_game_helper.h"
#include "src/app/local_db.h"
#include "src/base/log/progress_line.h"
#include "src/hotupdate/download/download_config.h"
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
    const auto version = EngineGameHelper::GetCurrentAppVersion();
    if (!version)
        co_return;
    std::string reason = LoadLocal(url);
    if (reason.empty() && (!m_Config || m_Config->appVersion() != *version))
        reason = "old first_app cache,appVersion=" + (m_Config ? m_Config->appVersion().ToString() : "") +
                 ",appVersionInApp=" + version->ToString();
    if (!reason.empty())
        co_await RequestServerConfig(reason);
    m_Config->Init();
}

std::string ConfigService::LoadLocal(const std::string& url)
{
    const std::string stored = LocalDB::GetString(HotUpdateConfig::c_ConfigServerUrlDBKey, "");
    std::string reason;
    if (!Files::Exists(HotUpdateConfig::ConfigPath()))
        reason = TakeTemporary();
    else if (const std::string left = LocalDB::GetString(HotUpdateConfig::c_ConfigTmpDBKey, "");
             left.starts_with(HotUpdateConfig::ConfigPath()) && left.ends_with(HotUpdateConfig::c_ConfigSaveSuffix))
        Files::Delete(left); // of a save that did not come to its end
    m_Config = ConfigData::LoadLocal();
    if (!Files::Exists(HotUpdateConfig::DebugFirstAppTrickFile()) && stored != url)
        return "check hotupdate_cfg server url,local=" + stored + ",server=" + url;
    return reason;
}

void ConfigService::Distrust()
{
    LocalDB::SetString(HotUpdateConfig::c_ConfigServerUrlDBKey, "");
}

std::string ConfigService::TakeTemporary()
{
    const std::string stored = LocalDB::GetString(HotUpdateConfig::c_ConfigTmpDBKey, "");
    if (stored.empty())
        return "no hotupdate_cfg out of app and no tmp file";
    const auto temporary =
        Files::SafeJoin(HotUpdateConfig::HotUpdateCfgDirPath(), std::filesystem::path(stored).filename().string());
    LocalDB::Delete(HotUpdateConfig::c_ConfigTmpDBKey);
    if (!temporary || !Files::Exists(*temporary))
        return ""; // there will be no list to load
    LogWrapper::LogDebug(kHotUpdateLog, "move tmp config,", *temporary, ", to hotupdate_cfg");
    if (std::string error; !Files::MoveOver(*temporary, HotUpdateConfig::ConfigPath(), &error)) {
        LogWrapper::LogError(error);
        return "tmp help failed, " + *temporary;
    }
    ReportHotUpdate("GetHotupdateCfgFromTmp");
    return "";
}

void ConfigService::CleanDir(const std::string& path, const std::string& reason, const std::set<std::string>& keep)
{
    for (const std::string& file : Files::List(path)) {
        if (keep.contains(file))
            continue;
        LogWrapper::LogDebug(kHotUpdateLog, reason, ",ConfigService.CleanDir  ", file);
        if (!Files::Delete(path + file))
            LogWrapper::LogError("HotUpdate.ConfigService.CleanDir Exception,", "cannot delete", path + file);
    }
}

tessel::Routine ConfigService::RequestServerConfig(std::string reason)
{
    ReportHotUpdate("GetHotupdateCfgFromServer", {reason});
    const std::string url = m_VersionService.FirstAppCfgUrl();
    ProgressLine::Log(kHotUpdateLog, "ConfigService: RequestServerConfig, ", url);
    for (int tried = 0; tried < HotUpdateConfig::GetHotupdateCfgCount; ++tried) {
        ProgressLine::Log(kHotUpdateLog, "ConfigService: Begin Download Hotupdate config, ", url);
        const auto request = WebFetch(url, ConfigData::kMostBytes,
                                      [this](float progress) { m_CallBack.OnHotupdateConfigProgressInfo(progress); });
        co_await request;
        if (request->Succeeded()) {
            ProgressLine::Log(kHotUpdateLog, "ConfigService: Download Server hotupdate_cfg Success,",
                              request->m_FinalUrl);
            if (TakeServerConfig(std::move(request->m_Response))) {
                LocalDB::SetString(HotUpdateConfig::c_ConfigServerUrlDBKey, url);
                m_CallBack.OnHotupdateConfigProgressInfo(1);
                co_return;
            }
            LogWrapper::LogError(kHotUpdateLog,
                                 "ConfigService, hotupdate_cfg解析出错，主要是服务器配置有问题，等待1s后重试");
        } else {
            LogWrapper::LogError(kHotUpdateLog, "ConfigService,", request->m_Status, request->m_Error);
        }
        co_await tessel::RealSeconds(1);
    }
    ReportHotUpdate("GetHotupdateCfgFromServerFail", {url});
    m_CallBack.OnNotice(UpdateCallbackType::GetHotupdateCfgError, "Get hotupdate config error," + url, nullptr);
    while (true) // the player can only quit
        co_await tessel::RealSeconds(1);
}

bool ConfigService::TakeServerConfig(std::string bytes)
{
    std::string reason;
    auto config = ConfigData::Parse(std::move(bytes), &reason);
    if (!config) {
        LogWrapper::LogError(kHotUpdateLog, "ConfigService: Parse Error, ", reason);
        return false;
    }
    if (config->appVersion() != EngineGameHelper::GetCurrentAppVersion()) {
        LogWrapper::LogError(kHotUpdateLog, "ConfigService, Get hotupdate_cfg version, ",
                             config->appVersion().ToString(), ", is not same with local app version,",
                             EngineGameHelper::CurrentAppVersion());
        return false;
    }
    if (m_Config)
        config->TakeOver(*m_Config);
    if (!config->SaveImmediately())
        return false;
    m_Config = std::move(config);
    m_IsNew = true;
    std::set<std::string> named{HotUpdateConfig::c_ConfigName};
    for (const ZipInfoPtr& zip : m_Config->GetAllZipFiles()) {
        named.insert(zip->GetLongName());
        named.insert(zip->GetLongName() + DownloadConfig::s_DownloadFileSuffix);
    }
    CleanDir(HotUpdateConfig::HotUpdateCfgDirPath(), "not in the new hotupdate_cfg", named);
    return true;
}

void ConfigService::Update(float delta)
{
    constexpr float SAVE_INTERVAL_MILLISECONDS = 2000;
    if ((m_Time += delta) <= SAVE_INTERVAL_MILLISECONDS)
        return;
    m_Time = 0;
    if (m_Config)
        m_Config->Save();
}

bool ConfigService::MarkDownloaded(const std::string& name)
{
    const ZipInfoPtr zip = m_Config ? m_Config->GetZipInfoByName(name) : nullptr;
    if (!zip) {
        LogWrapper::LogError(kHotUpdateLog, "ConfigService.MarkDownloaded Failed, 要标记的资源找不到,", name);
        return false;
    }
    ProgressLine::Log(kHotUpdateLog, "ConfigService.MarkDownloaded,  name=", name);
    zip->SetDownloaded(true);
    SaveImmediately(); // without it the next start only digests the file again
    return true;
}

bool ConfigService::MarkUnZipped(const std::vector<std::string>& names)
{
    for (const std::string& name : names) {
        const ZipInfoPtr zip = m_Config ? m_Config->GetZipInfoByName(name) : nullptr;
        if (!zip) {
            LogWrapper::LogError(kHotUpdateLog, "ConfigService.MarkUnZipped Failed, 要标记的资源找不到,", name);
            return false;
        }
        ProgressLine::Log(kHotUpdateLog, "ConfigService.MarkUnZipped,  name=", name);
        zip->SetUnZipped(true);
    }
    return SaveImmediately();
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
