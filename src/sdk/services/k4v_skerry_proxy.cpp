/*
 * Hands application packages to the Java installer, provided they lie in the component's own
 * folder, and creates that folder and its temporary one when asked for them. The update calls and
 * the check do nothing, so installing is the proxy's one working step.
 */
#include "src/sdk/services/k4v_skerry_proxy.h"

#include "engine/data/files.h"
#include "engine/device/android.h"
#include "src/app/engine_game_helper.h"
#include "src/base/log/log_wrapper.h"

#include <filesystem>

void K4VSkerryProxy::Update() {}
void K4VSkerryProxy::ContinueSkerryUpdate() {}

tessel::Routine K4VSkerryProxy::CheckAppUpdate(AppUpdateInfo*)
{
    co_return;
} // finds nothing newer: the store does

bool K4VSkerryProxy::InstallApk(const std::string& path)
{
    // Only what the component itself fetched: a package from anywhere else is nobody's word.
    std::error_code error;
    const auto folder = std::filesystem::weakly_canonical(K4VSkerryData::GetCirrelFolder() + ".", error);
    // Resolves links and "..", also for a file that does not exist yet: "cirrel/../evil.apk"
    // becomes "evil.apk" beside the folder.
    const auto file = std::filesystem::weakly_canonical(path, error);
    // Compares whole path elements, so a neighbour named "cirrel2" does not pass as "cirrel".
    if (std::mismatch(folder.begin(), folder.end(), file.begin(), file.end()).first != folder.end()) {
        LogWrapper::LogError("[Cirrel Skerry] refused a package from outside the component's folder: " + path);
        return false;
    }
    try {
        // The installer gets the resolved path that was compared above, not the caller's spelling.
        // Zero means success.
        const auto result = tessel::JavaObject::Class("PackageInstaller")
                                .Call("installAPK", {file.string(), tessel::Android::CurrentActivity()})
                                .To<int32_t>();
        if (result == 0) {
            LogWrapper::LogDebug("[Cirrel Skerry] K4VSkerryProxy.InstallApk success");
            return true;
        }
        LogWrapper::LogDebug("[Cirrel Skerry] K4VSkerryProxy.InstallApk failed,result=", result);
    } catch (const std::exception& e) {
        LogWrapper::LogError(std::string("[Cirrel Skerry] K4VSkerryProxy.InstallApk failed: ") + e.what());
    }
    return false;
}

namespace {
std::string Made(std::string folder)
{
    tessel::Files::MakeFolder(folder);
    return folder;
}
} // namespace

std::string K4VSkerryData::GetCirrelFolder()
{
    return Made(EngineGameHelper::StoragePath() + "cirrel/");
}
std::string K4VSkerryData::GetTmpFolder()
{
    return Made(GetCirrelFolder() + "temp/");
}
