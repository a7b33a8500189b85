// What the client asks of its platform. Every folder ends in the separator. The platform facade owns the one that is
// used.
#pragma once
#include "engine/core/delegate.h"

#include <cstdint>
#include <string>

enum class RunningPlatform : int32_t { Platform_Editor, Platform_Android, Platform_IPhone };
enum class MediaType : int32_t { PICTURES, MOVIES, MUSIC };
using FinishSavedToMediaHandler = tessel::Delegate<void(bool result, std::string srcAbsPath, std::string info)>;

class ARunningPlatformHelper {
public:
    static constexpr const char* PATH_END = "/";

    virtual ~ARunningPlatformHelper() = default;
    virtual RunningPlatform GetRunningPlatform() = 0;

    virtual std::string StoragePath() = 0; // the product's own folder
    virtual std::string TempCachePath() = 0;
    virtual std::string PersistentPath() = 0; // the platform's folder for the application's data
    virtual std::string PersistentUrl() = 0;
    virtual std::string StreammingPath() = 0; // the data shipped inside the application
    virtual std::string StreammingUrl() = 0;
    virtual std::string StreamingLocalABUrl() = 0; // where bundles shipped inside it are opened
    virtual uint64_t GetFreeSpace() = 0;           // bytes
    virtual bool IsSpaceEnough(uint64_t sizeInBytes) = 0;

    virtual bool IsFileExist(const std::string& path) = 0;
    virtual bool IsFileExistInStreamingAssets(const std::string& path) = 0;
    virtual bool CopyStreamingAssetFile(const std::string& from, const std::string& to, bool needCreate) = 0;
    // Both leave either the old file or the new one at the target, also after a crash; false: nothing changed there.
    virtual bool SaveFile(const std::string& path, const std::string& data);
    virtual bool RenameFile(const std::string& former, const std::string& dest);
    virtual bool DeleteFile(const std::string& path); // false when there is none

    // No platform tells the client which address opened it, or takes it to its settings.
    virtual std::string GetActiveURL() { return ""; }
    virtual void ClearActiveURL() {}
    virtual void OpenAndroidGPSSystemSetting() {}
    // Nor has one a gallery for it: false, and the handler is not called.
    virtual bool SaveToMediaFile(MediaType type, const std::string& srcAbsPath, bool delSrcFile,
                                 FinishSavedToMediaHandler handler, const std::string& destRelativePath);
    virtual bool RefreshMediaToShow(const std::string& mediaAbsPath);
};
