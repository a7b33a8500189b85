/*
 * Keeps the list of downloaded script patches in the local store and loads those patches into the
 * script engine. Construction tries a patch placed by hand first; when that one is accepted, or
 * hot update is switched off, the saved list is left alone. Otherwise a change of application
 * version drops the list before it is loaded. SavePatchInfo writes the text that SavedPatches
 * reads back on a later start, and ForgetDamaged holds the same entries against the manifest and
 * the files on disk.
 */
#include "src/hotupdate/k4v_patch_manager.h"

#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/lua/patches.h"
#include "src/app/app_config.h"
#include "src/app/code_signature.h"
#include "src/app/engine_game_helper.h"
#include "src/app/local_db.h"
#include "src/base/log/progress_line.h"
#include "src/hotupdate/download/download_manager.h"
#include "src/resource/manifest/ab_manifest.h"
#include "src/resource/settings/hot_update_config.h"

using tessel::Files;

namespace HotUpdate {

namespace {

struct SavedPatch {
    std::string m_LongName, m_Md5, m_Name;
};

// Name and digest are both taken from the long name behind the comma; the name in front of it is
// not read. The text ends with ';', so a piece without a comma can turn up; it gets an empty long
// name.
std::vector<SavedPatch> SavedPatches()
{
    std::vector<SavedPatch> patches;
    for (const std::string& piece : tessel::Split(LocalDB::GetString(K4vPatchManager::s_PatchDBKey, ""), ';')) {
        const size_t comma = piece.find(',');
        SavedPatch patch;
        patch.m_LongName = comma == piece.npos ? "" : piece.substr(comma + 1);
        EngineGameHelper::GetNameAndMd5OfLongName(patch.m_LongName, patch.m_Md5, patch.m_Name);
        // An entry without a digest must not get through, because Load takes an empty digest as
        // leave to accept any content.
        if (!patch.m_Md5.empty())
            patches.push_back(std::move(patch));
    }
    return patches;
}

} // namespace

K4vPatchManager::K4vPatchManager()
{
    if (LoadPatchFromManual() || !HotUpdateConfig::IsEnableHotUpdate())
        return;
    CheckAppVersionChange();
    LoadPatchs();
}

std::string K4vPatchManager::GetFilePath(const std::string& longName)
{
    const std::string block = EngineGameHelper::GetBlockNameOfLongName(longName);
    // The manual folder is looked at first, so a file there hides a downloaded one of the same
    // long name. Downloads lie in a subfolder named after their block, or directly in the folder
    // when there is none.
    for (const auto& path : {Files::SafeJoin(ResourceConfig::ManualPath(), longName),
                             Files::SafeJoin(ResourceConfig::ABPath(), (block.empty() ? "" : block + "/") + longName)})
        if (path && Files::Exists(*path))
            return *path;
    return "";
}

bool K4vPatchManager::Load(const std::string& path, const std::string& md5)
{
    const auto patch = Files::Read(path);
    // An empty digest skips the comparison only; the signature is checked in either case.
    if (!patch || (!md5.empty() && tessel::Digest::Md5Hex(*patch) != tessel::Lower(md5)) ||
        !IsSignedByPublisher(*patch)) {
        LogWrapper::LogError("[K4vPatchManager] refused, its content is not what was published:", path);
        return false;
    }
    ProgressLine::Log("loading " + path);
    try {
        tessel::Patches::Load(*patch, path);
    } catch (const std::exception& e) { // the others may still be good
        LogWrapper::LogError("[K4vPatchManager] LoadPatchs Fail,", e.what());
    }
    // True means that the content was accepted, also when running it threw. For the manual patch
    // this is enough to keep the saved ones from loading.
    return true;
}

bool K4vPatchManager::LoadPatchFromManual()
{
    if (AppConfig::Setting("ManualPatch", EngineGameHelper::IsDevelopmentBuild() ? "true" : "false") != "true")
        return false;
    const std::string path = GetFilePath(s_ManualPatch);
    return !path.empty() && Load(path, "");
}

void K4vPatchManager::CheckAppVersionChange()
{
    const std::string current = tessel::Application::GetVersion();
    const std::string stored = LocalDB::GetString(TESSEL_BUNDLE_VERSION_LOCAL_DB_KEY, "");
    // On a first start nothing is stored, so this differs too and the current version gets
    // written.
    if (stored == current)
        return;
    LocalDB::Delete(s_PatchDBKey);
    LocalDB::SetString(TESSEL_BUNDLE_VERSION_LOCAL_DB_KEY, current);
    LogWrapper::LogInfo("[CheckTesselBundleVersionChange] App Version Change , lastAppVersion=", stored,
                        ",curAppVersion=", current, ", clean cached patch db info and set new dbAppVersion=", current);
}

void K4vPatchManager::LoadPatchs()
{
    for (const SavedPatch& patch : SavedPatches())
        if (const std::string path = GetFilePath(patch.m_LongName); !path.empty())
            Load(path, patch.m_Md5);
}

bool K4vPatchManager::ForgetDamaged(ABManifest& manifest)
{
    std::vector<FileMetaPtr> present;
    bool damaged = false;
    for (const SavedPatch& patch : SavedPatches()) {
        const FileMetaPtr meta = manifest.GeFileMetaByName(patch.m_Name);
        // Entries are passed over when the manifest now lists another long name for the patch or
        // does not count it as downloaded: the saved digest says nothing about those.
        if (!meta || meta->GetLongName() != patch.m_LongName || !meta->IsInLocalHotUpdateDir())
            continue;
        present.push_back(meta);
        const std::string path = DownloadManager::PathOf(ResourceConfig::ABPath(), *meta);
        if (tessel::Digest::Md5OfFile(path) == meta->Md5())
            continue;
        LogWrapper::LogWarning("The download of " + patch.m_Name + " is damaged. It is deleted and fetched again.");
        Files::Delete(path);
        damaged = true;
    }
    if (!damaged)
        return false;
    for (const FileMetaPtr& meta : present) {
        meta->SetIsInLocalHotUpdateDir(false);
        meta->SetIsLoaded(false);
    }
    manifest.SetDirty();
    return true;
}

bool K4vPatchManager::SavePatchInfo(const DownloadList& newPatchs)
{
    std::string text;
    // Two patches a and b give "a,long a;b,long b;", the form that SavedPatches splits again.
    for (const DownloadablePtr& patch : newPatchs)
        text += patch->Name() + "," + patch->GetLongName() + ";";
    if (text.empty())
        LocalDB::Delete(s_PatchDBKey);
    else
        tessel::Preferences::Set(s_PatchDBKey, text);
    if (tessel::Preferences::Save())
        return true;
    LogWrapper::LogError("K4vPatchManager SavePatchInfo,", "the local store cannot be written");
    return false;
}

} // namespace HotUpdate
