#include "src/hotupdate/firstapp/config_data.h"

#include "engine/core/clock.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "src/app/local_db.h"
#include "src/base/bytes/lua_dll.h"
#include "src/hotupdate/download/download_config.h"
#include "src/hotupdate/download/download_manager.h"
#include "src/hotupdate/hot_update_log.h"
#include "src/hotupdate/hot_update_report.h"

#include <unordered_set>

using tessel::Files;

namespace HotUpdate {

ConfigData::ConfigData(Version appVersion, std::vector<ZipInfoPtr> zips)
    : m_AppVersion(std::move(appVersion)), m_Zips(std::move(zips))
{
    std::unordered_set<std::string> names;
    for (const ZipInfoPtr& zip : m_Zips)
        if (!names.insert(zip->Name()).second)
            LogWrapper::LogError(kHotUpdateLog, "ConfigData(), duplicate file,", zip->Name());
}

std::shared_ptr<ConfigData> ConfigData::Parse(std::string enciphered)
{
    LuaDLL::encry_decrypt(ResourceConfig::s_LuaKey, enciphered, 0, int32_t(enciphered.size()));
    std::vector<std::string> lines = tessel::Split(enciphered, '\n');
    for (std::string& line : lines)
        if (line.ends_with('\r'))
            line.pop_back();
    try {
        const Version version = Version::Parse(lines[0]);
        const long count = lines.size() > 1 ? std::strtol(lines[1].c_str(), nullptr, 10) : 0;
        std::vector<ZipInfoPtr> zips;
        for (long i = 0; i < count; ++i) { // the lines bound it, not the number
            zips.push_back(size_t(i) + 2 < lines.size() ? ZipInfo::Parse(lines[size_t(i) + 2]) : nullptr);
            if (!zips.back())
                return nullptr;
        }
        return std::make_shared<ConfigData>(version, std::move(zips));
    } catch (const std::exception& e) {
        LogWrapper::LogError(kHotUpdateLog, "ConfigData.Parse,", e.what());
        return nullptr;
    }
}

std::shared_ptr<ConfigData> ConfigData::LoadLocal()
{
    const auto bytes = Files::Read(HotUpdateConfig::ConfigPath());
    return bytes ? Parse(*bytes) : nullptr;
}

std::string ConfigData::ToString() const
{
    std::string text = m_AppVersion.ToString() + "\n" + std::to_string(m_Zips.size()) + "\n";
    for (const ZipInfoPtr& zip : m_Zips)
        text += zip->ToString() + "\n";
    return text;
}

// The temporary file is remembered until it has replaced the list: after a crash in between the next start takes it.
bool ConfigData::SaveImmediately() const
{
    const std::string path = HotUpdateConfig::ConfigPath();
    const std::string temporary =
        path + std::to_string(tessel::Clock::WallMilliseconds() % 1000) + HotUpdateConfig::c_ConfigSaveSuffix;
    LocalDB::SetString(HotUpdateConfig::c_ConfigTmpDBKey, temporary);
    std::string text = ToString(), reason;
    LuaDLL::encry_encrypt(ResourceConfig::s_LuaKey, text, 0, int32_t(text.size()));
    if (!Files::WriteAtomic(temporary, text, &reason) || !Files::MoveOver(temporary, path, &reason)) {
        LogWrapper::LogError(kHotUpdateLog, "SaveFile Exception,", reason);
        return false;
    }
    LocalDB::Delete(HotUpdateConfig::c_ConfigTmpDBKey);
    return true;
}

void ConfigData::Init()
{
    for (const ZipInfoPtr& zip : m_Zips) {
        const std::string path = DownloadManager::PathOf(HotUpdateConfig::HotUpdateCfgDirPath(), *zip);
        const std::string temporary = path + DownloadConfig::s_DownloadFileSuffix;
        int64_t length = Files::Size(temporary);
        if (Files::Exists(path)) {
            LogWrapper::LogInfo(kHotUpdateLog, "ConfigData.Init firstapp zip:", path, " exist in disk");
            Files::Delete(temporary);
            zip->SetHasFileInDisk(true);
            length = zip->Len();
        } else if (length > zip->Len() || (length > 0 && !HotUpdateConfig::EnableFirstAppDownloadResumeFromBP)) {
            LogWrapper::LogError(kHotUpdateLog, "ConfigData.Init, tmp file size error, fileLen:", zip->Len(),
                                 ", but size:", length, ", will delete");
            Files::Delete(temporary);
            length = 0;
        }
        zip->SetInitDownloadedLen(std::max<int64_t>(0, length));
        zip->SetDownloadedLen(std::max<int64_t>(0, length));
    }
}

std::vector<ZipInfoPtr> ConfigData::CheckLocalAndGetUnDownloadFiles()
{
    std::vector<ZipInfoPtr> missing;
    for (const ZipInfoPtr& zip : m_Zips) {
        if (zip->Downloaded() && !zip->UnZipped() && !zip->HasFileInDisk()) {
            ReportHotUpdate("FirstAppDownloadedNotUnZippedButNotExist", {zip->GetLongName()});
            LogWrapper::LogError(kHotUpdateLog, "计算下载列表 ConfigData.CheckLocalAndGetUnDownloadFiles首包",
                                 zip->GetLongName(), "下载还未解压, 但在磁盘被删除，man deleted?");
            zip->SetDownloaded(false);
        } else if (!zip->Downloaded() && zip->UnZipped()) {
            ReportHotUpdate("FirstAppNotDownloadedButUnZipped", {zip->GetLongName()});
            LogWrapper::LogError(kHotUpdateLog, "计算下载列表 ConfigData.CheckLocalAndGetUnDownloadFiles,首包",
                                 zip->GetLongName(), "标记错误，标记未下载但解压完成，不影响更新，但是请检查更新逻辑");
            zip->SetUnZipped(false);
        }
        if (!zip->Downloaded())
            missing.push_back(zip);
    }
    return missing;
}

std::vector<ZipInfoPtr> ConfigData::GetDownloadedZipFiles() const
{
    std::vector<ZipInfoPtr> ready;
    for (const ZipInfoPtr& zip : m_Zips)
        if (zip->Downloaded() && !zip->UnZipped())
            ready.push_back(zip);
    return ready;
}

uint64_t ConfigData::GetTotalDownloadedSize() const
{
    uint64_t size = 0;
    for (const ZipInfoPtr& zip : m_Zips)
        size += uint64_t(zip->Downloaded() ? zip->Len() : zip->DownloadedLen());
    return size;
}

ZipInfoPtr ConfigData::GetZipInfoByName(const std::string& name) const
{
    for (const ZipInfoPtr& zip : m_Zips)
        if (zip->Name() == name)
            return zip;
    return nullptr;
}

} // namespace HotUpdate
