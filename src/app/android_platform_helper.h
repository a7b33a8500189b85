// The client on Android: folders, free space, toasts, and the news of another display size.
#pragma once
#include "engine/device/android.h"
#include "src/app/running_platform_helper.h"

#include <functional>
#include <mutex>

class AndroidPlatformHelper : public ARunningPlatformHelper {
public:
    RunningPlatform GetRunningPlatform() override { return RunningPlatform::Platform_Android; }
    std::string StoragePath() override;
    std::string TempCachePath() override;
    std::string PersistentPath() override;
    std::string PersistentUrl() override;
    std::string StreammingPath() override;
    std::string StreammingUrl() override;
    std::string StreamingLocalABUrl() override;
    uint64_t GetFreeSpace() override; // 0, with an error entry, when the platform does not tell
    bool IsSpaceEnough(uint64_t sizeInBytes) override { return sizeInBytes < GetFreeSpace(); }

    // Nothing on this platform asks these three.
    bool IsFileExist(const std::string&) override { return false; }
    bool IsFileExistInStreamingAssets(const std::string&) override { return false; }
    bool CopyStreamingAssetFile(const std::string& from, const std::string& to, bool needCreate) override; // throws

    // What the platform refuses leaves these three as an exception.
    static const tessel::JavaObject& TesselActivityJavaObject(); // the current activity, asked for once
    static void ShowAndroidToast(const std::string& msg);        // any thread, once the activity was asked for
    static void InitConfigurationChangedCallBack();              // from now on display changes reach SetDefaultScreen

    // On a thread of the platform. The quality-level manager reads the sizes on the main thread, under the same lock.
    static void SetDefaultScreen(int32_t w, int32_t h);
    inline static std::mutex mResolutionChangeLock;
};
