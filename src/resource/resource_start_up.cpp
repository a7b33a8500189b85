// The start: a readable manifest, whatever the last run left behind, and all that lookups need beside it.
#include "engine/core/clock.h"
#include "engine/data/cipher.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "src/app/app_config.h"
#include "src/app/engine_game_helper.h"
#include "src/app/local_db.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/resource/manifest/manual_folder.h"
#include "src/resource/manifest/obb_wrapper.h"
#include "src/resource/manifest/resource_manifest.h"
#include "src/resource/resource_lookup.h"
#include "src/resource/settings/build_number.h"
#include "src/resource/settings/hot_update_config.h"
#include "src/resource/settings/localization.h"

#include <filesystem>

using tessel::Files;

namespace {

// Local-store key: two application versions joined by ";".
constexpr const char* kVersionKey = "k4v_app_version_db_info";

// Works in place on its own copy, so callers can move their bytes in. The stream list and the
// package's manifest take the same key.
std::string Deciphered(std::string bytes)
{
    tessel::Cipher::Decipher(ResourceConfig::s_LuaKey, bytes.data(), bytes.size());
    return bytes;
}

// Each Note logs the seconds since the one before it, or since construction for the first. While
// statistics are off m_Begin stays put, so the first lap after switching them on covers all the
// time before.
class Laps {
public:
    void Note(const char* pattern)
    {
        if (!ResourceConfig::s_SpeedStatistics)
            return;
        const int64_t now = tessel::Clock::Nanoseconds();
        LogWrapper::LogProf([&] { return tessel::Format(pattern, double(now - m_Begin) * 1e-9); });
        m_Begin = now;
    }

private:
    int64_t m_Begin = tessel::Clock::Nanoseconds();
};

// The first that applies wins: the fixed language of one game version, the stored choice if it is
// not empty, the system's language, the default. No manifest is loaded yet, so StartUp checks the
// result against it later.
void ChooseLanguage()
{
    if (AppConfig::GameVersion() == AppConfig::HMT_GV)
        Localization::SwitchToLanguage("tw", true);
    else if (const auto chosen = Localization::GetLocalLanguage(); chosen && !chosen->empty())
        Localization::SwitchToLanguage(*chosen, true);
    else if (!Localization::TrySwitchToSystemLanguage())
        Localization::SwitchToLanguage(Localization::defaultLanguage, true);
}

// The last save was interrupted when its copy is still there.
bool CopyTempManifest()
{
    LogWrapper::LogWarning("ABPath Exist But Not Find Manifest");
    // The path of the copy comes from the local store, not from a search of the folder. False
    // sends the caller to the package's manifest.
    const std::string copy = LocalDB::GetString(ResourceConfig::c_ManifestTmpDBKey, "");
    if (copy.empty() || !Files::Exists(copy)) {
        LogWrapper::LogDebug("manifest be deleted by man");
        return false;
    }
    LogWrapper::LogDebug("move tmp manifest," + copy + ", to manifest");
    std::string reason;
    const bool moved = Files::MoveOver(copy, ResourceConfig::ManifestPath(), &reason);
    if (!moved)
        LogWrapper::LogError(reason);
    return moved;
}

// Copies of saves that were cut short: they are of no use beside a whole manifest.
void DeleteTempManifests()
{
    std::error_code error;
    for (auto& entry : std::filesystem::directory_iterator(ResourceConfig::ABPath(), error)) {
        const std::string name = entry.path().filename();
        // With a manifest named manifest, manifest9.tmp goes, while the one name in s_ManifestTmp
        // stays.
        if (name.starts_with(ResourceConfig::s_ManifestName) && name.ends_with(".tmp") &&
            name != ResourceConfig::s_ManifestTmp)
            Files::Delete(entry.path());
    }
}

void ClearOldCache()
{
    if (TaskManager* tasks = TaskManager::Instance())
        tasks->StartTask(ABManifest::ClearOldCacheInThread());
}

} // namespace

bool ResourceLookup::StartUp()
{
    constexpr uint64_t kSpaceNeeded = 51200 + 1; // bytes
    if (!EngineGameHelper::IsSpaceEnough(kSpaceNeeded)) {
        LogWrapper::LogError("local space not enough");
        return false;
    }
    Laps laps;
    laps.Note("LoadAppConfigFromLocal {0}s");
    LogWrapper::LogDebug("[InternationalVersion] true");
    ChooseLanguage();
    m_ResourceManifest = std::make_shared<ResourceManifest>();
    m_Manual = std::make_shared<ManualFolder>(ResourceConfig::ManualPath());
    if (!LoadMainfestFromLocal())
        return false;
    laps.Note("LoadMainfestFromLocal {0}s");
    OBBWrapper::InitOBB();
    laps.Note("InitOBB {0}s");
    // The language was chosen before the manifest was loaded; only now can it be checked against
    // one.
    Localization::TrySwitchDefaultIfCurLanguageInvalid(*m_ABManifest, m_Manual.get());
    return true;
}

bool ResourceLookup::LoadMainfestFromLocal()
{
    Laps laps;
    std::error_code ignored;
    // Asked before anything below can write into the folder. A new folder cannot hold an
    // interrupted save, so recovery is not tried there.
    const bool isNewFolder = !std::filesystem::exists(ResourceConfig::ABPath(), ignored);
    const bool isThere =
        Files::Exists(ResourceConfig::ManifestPath()) || Files::Exists(ResourceConfig::ManifestTmpPath());
    if (!isThere)
        laps.Note("clean up hot update dir {0}s");
    const bool isRecovered = !isThere && !isNewFolder && CopyTempManifest();
    const bool isOnlyCopied = !HotUpdate::HotUpdateConfig::IsEnableHotUpdate(); // nobody else brings newer manifests
    // With hot update on, the package's manifest is copied only when there is neither a local one
    // nor a recovered copy; with it off, at every start, over whatever is there.
    if (((!isThere && !isRecovered) || isOnlyCopied) && !CopyManifest())
        return false;
    auto manifest = ABManifest::LoadLocal();
    if (!manifest) {
        LogWrapper::LogError("manifest prepare fail, RetryLoadAppManifest");
        // One more try: the unreadable file is replaced by the package's, which loses what it had
        // noted.
        manifest = CopyManifest() ? ABManifest::LoadLocal() : nullptr;
    }
    if (!manifest)
        return false;
    DeleteTempManifests();
    laps.Note("ABManifest LoadLocal {0}s");
    if (ResourceConfig::s_StreamingAssetsNoCopy)
        LoadStreamlist();
    laps.Note("CopyStreamList {0}s");
    // HandleAppVersionChange reads both the stream list and the manifest, so they are set before
    // it.
    SetLocalManifest(std::move(manifest));
    return HandleAppVersionChange();
}

bool ResourceLookup::CopyManifest()
{
    auto bytes = ReadAsset(ResourceConfig::s_ManifestName);
    std::string reason;
    if (bytes && Files::WriteAtomic(ResourceConfig::ManifestPath(), *bytes, &reason)) {
        LogWrapper::LogDebug("CopyManifest", true, ResourceConfig::ManifestPath());
        return true;
    }
    LogWrapper::LogError("CopyManifest failed: " + reason);
    return false;
}

void ResourceLookup::LoadStreamlist()
{
    auto bytes = ReadAsset(ResourceConfig::s_StreamName);
    auto list = bytes ? StreamList::Parse(Deciphered(std::move(*bytes))) : nullptr;
    LogWrapper::LogDebug("CopyStreamList", bytes.has_value());
    // Without a readable list the start goes on, and the values below stay as they were.
    if (!list)
        return;
    BuildNumber::AppBuildNumber = list->m_BuildNumber;
    LogWrapper::LogDebug("BuildNumber in app:" + list->m_BuildNumber);
    HotUpdate::HotUpdateConfig::s_SkerryAppVersion = list->m_SkerryAppVersion;
    m_StreamList = std::move(list);
}

// A new application brings a newer manifest. Downloads of the old one stay in use only if the last change was complete:
// then both stored versions are the same.
bool ResourceLookup::HandleAppVersionChange()
{
    // A stored "1.0.0;1.0.0" gives 1.0.0 twice. Without a semicolon, first is the whole string and
    // second is empty: the min keeps the start within the string, past which substr would throw.
    const std::string &app = m_StreamList->m_AppVersion, stored = LocalDB::GetString(kVersionKey, "");
    const std::string first = stored.substr(0, stored.find(';')),
                      second = stored.substr(std::min(first.size() + 1, stored.size()));
    const bool isKnown = !app.empty() && !m_StreamList->m_ResVersion.empty() && !m_ABManifest->Version().empty();
    // Without all three versions a change cannot be told from none, so the manifest stays as it
    // is.
    if (!isKnown || first == app) {
        if (!LocalDB::HasKey(ABManifest::c_ClearedKey))
            ClearOldCache();
        return true;
    }
    // On the first start nothing is stored, so this is false, and the package's manifest is merged
    // all the same.
    const bool isCompatible = !second.empty() && second == first;
    LogWrapper::LogInfo("[CheckAppVersionChange] ResourceManager.CheckAppVersionChange, dbAppVersion=" + first +
                        ",localAppVersion=" + app + ",resVersionInApp=" + m_StreamList->m_ResVersion +
                        ",resVersionOutApp=" + m_ABManifest->Version() +
                        ",compatibleVersionUpgrade=" + (isCompatible ? "true" : "false"));
    auto bytes = ReadAsset(ResourceConfig::s_ManifestName);
    std::string reason;
    auto inApp = bytes ? ABManifest::ParseText(Deciphered(std::move(*bytes)), &reason) : nullptr;
    // Moving the string out does not empty the optional, so this still tells whether the asset was
    // read.
    if (!bytes) {
        LogWrapper::LogError("[CheckAppVersionChange] manifest cannot find outapp,", ResourceConfig::s_ManifestName);
        return false;
    }
    if (!inApp) {
        LogWrapper::LogError("[CheckAppVersionChange] " + reason);
        return false;
    }
    m_ABManifest->MergeApp(*inApp, isCompatible);
    // Saved before the stored versions change: a failure or a kill in between leaves the old ones,
    // and the next start does the change again.
    if (!m_ABManifest->SaveImmediately())
        return false;
    LogWrapper::LogInfo(
        "[CheckAppVersionChange] ResourceManager.HandleAppVersionChange, found app version change, set new "
        "dbAppVersion=" +
        app);
    // The mark goes before the new version is stored. The other way round, a kill in between could
    // leave the old mark beside a matching version, and the next start would skip the clearing.
    LocalDB::Delete(ABManifest::c_ClearedKey);
    LocalDB::SetString(kVersionKey, app + ";" + app);
    ClearOldCache();
    return true;
}
