#include "src/hotupdate/k4v_patch_manager.h"

#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/lua/patches.h"
#include "src/app/app_config.h"
#include "src/app/code_signature.h"
#include "src/app/engine_game_helper.h"
#include "src/app/local_db.h"
#include "src/base/log/progress_line.h"
#include "src/resource/settings/hot_update_config.h"

using tessel::Files;

namespace HotUpdate {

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
    for (const auto& path : {Files::SafeJoin(ResourceConfig::ManualPath(), longName),
                             Files::SafeJoin(ResourceConfig::ABPath(), (block.empty() ? "" : block + "/") + longName)})
        if (path && Files::Exists(*path))
            return *path;
    return "";
}

bool K4vPatchManager::Load(const std::string& path, const std::string& md5)
{
    const auto patch = Files::Read(path);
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
    if (stored == current)
        return;
    LocalDB::Delete(s_PatchDBKey);
    LocalDB::SetString(TESSEL_BUNDLE_VERSION_LOCAL_DB_KEY, current);
    LogWrapper::LogInfo("[CheckTesselBundleVersionChange] App Version Change , lastAppVersion=", stored,
                        ",curAppVersion=", current);
}

void K4vPatchManager::LoadPatchs()
{
    for (const std::string& piece : tessel::Split(LocalDB::GetString(s_PatchDBKey, ""), ';')) {
        const size_t comma = piece.find(',');
        const std::string longName = comma == piece.npos ? "" : piece.substr(comma + 1);
        std::string md5, name;
        EngineGameHelper::GetNameAndMd5OfLongName(longName, md5, name);
        if (const std::string path = md5.empty() ? "" : GetFilePath(longName); !path.empty())
            Load(path, md5);
    }
}

bool K4vPatchManager::SavePatchInfo(const DownloadList& newPatchs)
{
    std::string text;
    for (const DownloadablePtr& patch : newPatchs)
        text += patch->Name() + "," + patch->GetLongName() + ";";
    if (text.empty())
        LocalDB::Delete(s_PatchDBKey);
    else
        tessel::Preferences::Set(s_PatchDBKey, text);
    return tessel::Preferences::Save();
}

} // namespace HotUpdate
