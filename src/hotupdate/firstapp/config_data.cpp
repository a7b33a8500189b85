#include "src/hotupdate/firstapp/config_data.h"

#include "engine/core/clock.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "src/app/local_db.h"
#include "src/base/bytes/lua_dll.h"
#include "src/base/log/progress_line.h"
#include "src/hotupdate/download/download_config.h"
#include "src/hotupdate/download/download_manager.h"
#include "src/hotupdate/hot_update_log.h"
#include "src/hotupdate/hot_update_report.h"

#include <unordered_set>

using tessel::Files;

namespace HotUpdate {

namespace {

std::string_view TakeLine(std::string_view& text) // empty at the end
{
    std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(text.size(), line.size() + 1));
    if (line.ends_with('\r'))
        line.remove_suffix(1);
    return line;
}

constexpr size_t kSeal = 10; // bytes

std::string SealOf(std::string_view text)
{
    char seal[kSeal + 1];
    std::snprintf(seal, sizeof seal, "|%08x\n", tessel::Digest::Crc32(text));
    return seal;
}

bool IsDamaged(std::string_view text) // of the client's own copy; one of an older client has no seal
{
    const std::string_view last = text.substr(text.size() - std::min(text.size(), kSeal));
    const bool isSealed =
        last.size() == kSeal && last.starts_with('|') && last.find_first_not_of("0123456789abcdef", 1) == kSeal - 1;
    const bool hasTwoLines = text.find('\n') < text.rfind('\n'); // every list has them
    return !hasTwoLines || !text.ends_with('\n') || (isSealed && last != SealOf(text.substr(0, text.size() - kSeal)));
}

std::string Deciphered(std::string bytes)
{
    LuaDLL::encry_decrypt(ResourceConfig::s_LuaKey, bytes, 0, int32_t(bytes.size()));
    return bytes;
}

std::shared_ptr<ConfigData> ParseText(std::string_view rest)
{
    const Version version = Version::Parse(std::string(TakeLine(rest).substr(0, 64))); // the error quotes it
    const long count = std::strtol(std::string(TakeLine(rest)).c_str(), nullptr, 10);
    std::vector<ZipInfoPtr> zips;
    for (long i = 0; i < count; ++i) { // the lines bound it, not the number
        zips.push_back(ZipInfo::Parse(TakeLine(rest)));
        if (!zips.back())
            throw std::invalid_argument(tessel::Format("line {0} describes no zip", i + 3));
    }
    return std::make_shared<ConfigData>(version, std::move(zips));
}

} // namespace

ConfigData::ConfigData(Version appVersion, std::vector<ZipInfoPtr> zips)
    : m_AppVersion(std::move(appVersion)), m_Zips(std::move(zips))
{
    std::unordered_set<std::string> names;
    for (const ZipInfoPtr& zip : m_Zips)
        if (!names.insert(zip->Name()).second)
            LogWrapper::LogError(kHotUpdateLog, "ConfigData(), duplicate file,", zip->Name());
}

std::shared_ptr<ConfigData> ConfigData::Parse(std::string enciphered, std::string* reason)
{
    try {
        if (enciphered.size() > kMostBytes)
            throw std::length_error("the list is longer than allowed");
        return ParseText(Deciphered(std::move(enciphered)));
    } catch (const std::exception& e) {
        if (reason)
            *reason = e.what();
        return nullptr;
    }
}

std::shared_ptr<ConfigData> ConfigData::LoadLocal()
{
    const std::string path = HotUpdateConfig::ConfigPath();
    const auto file = Files::Map(path);
    if (!file) {
        LogWrapper::LogDebug(kHotUpdateLog, "ReadFile error,", path);
        return nullptr;
    }
    try {
        const std::string text = Deciphered(std::string(file->Bytes().substr(0, kMostBytes)));
        if (IsDamaged(text))
            throw std::invalid_argument("it is damaged");
        return ParseText(text);
    } catch (const std::exception& e) {
        LogWrapper::LogError(kHotUpdateLog, "ConfigData.LoadLocal Failed,", e.what());
        return nullptr;
    }
}

std::string ConfigData::ToString() const
{
    std::string text = m_AppVersion.ToString() + "\n" + std::to_string(m_Zips.size()) + "\n";
    for (const ZipInfoPtr& zip : m_Zips)
        text += zip->ToString() + "\n";
    return text;
}

// The temporary file is remembered until it has replaced the list: after a crash in between the next start takes it.
bool ConfigData::SaveImmediately()
{
    const std::string path = HotUpdateConfig::ConfigPath();
    ProgressLine::Log(kHotUpdateLog, "ConfigData.SaveImmediately");
    LogWrapper::LogDebug(kHotUpdateLog, "SaveFile,", path);
    const std::string temporary =
        path + std::to_string(tessel::Clock::WallMilliseconds() % 1000) + HotUpdateConfig::c_ConfigSaveSuffix;
    LocalDB::SetString(HotUpdateConfig::c_ConfigTmpDBKey, temporary);
    std::string text = ToString(), reason;
    text += SealOf(text);
    LuaDLL::encry_encrypt(ResourceConfig::s_LuaKey, text, 0, int32_t(text.size()));
    if (!Files::WriteAtomic(temporary, text, &reason) || !Files::MoveOver(temporary, path, &reason)) {
        LogWrapper::LogError(kHotUpdateLog, "SaveFile Exception,", reason);
        return false;
    }
    LocalDB::Delete(HotUpdateConfig::c_ConfigTmpDBKey);
    m_DirtyTime.reset();
    return true;
}

void ConfigData::SetDirty()
{
    m_DirtyTime = tessel::Clock::Nanoseconds();
}

bool ConfigData::Save()
{
    if (!m_DirtyTime)
        return false;
    const int64_t seconds = (tessel::Clock::Nanoseconds() - *m_DirtyTime) / 1'000'000'000;
    if (seconds < HotUpdateConfig::s_ConfigSaveTime)
        return false;
    ProgressLine::Log(kHotUpdateLog, "Save config,", seconds, "s after the change");
    return SaveImmediately();
}

void ConfigData::TakeOver(const ConfigData& older)
{
    for (const ZipInfoPtr& zip : m_Zips) {
        const ZipInfoPtr known = older.GetZipInfoByName(zip->Name());
        if (!known || known->GetLongName() != zip->GetLongName())
            continue;
        zip->SetDownloaded(known->Downloaded());
        zip->SetUnZipped(known->UnZipped());
    }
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
        } else if (length > 0 && !HotUpdateConfig::EnableFirstAppDownloadResumeFromBP) {
            LogWrapper::LogInfo(kHotUpdateLog, "ConfigData.Init firstapp delete temp zip,", temporary);
            Files::Delete(temporary);
            length = 0;
        } else if (length > zip->Len()) {
            LogWrapper::LogError(kHotUpdateLog, "ConfigData.Init, tmp file size error, fileLen:", zip->Len(),
                                 ", but size:", length, ", will delete");
            Files::Delete(temporary);
            length = 0;
        } else if (length >= 0) {
            LogWrapper::LogDebug(kHotUpdateLog, "ConfigData.Init ,downloaded size=", length, ",file=", temporary);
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
