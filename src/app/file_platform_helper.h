// The client on platforms that show the shipped data as ordinary files: a developer's machine, Windows, and iOS. They
// need nothing of the platform's own services.
#pragma once
#include "src/app/running_platform_helper.h"

class AFilePlatformHelper : public ARunningPlatformHelper {
public:
    std::string TempCachePath() override;
    std::string PersistentPath() override;
    std::string PersistentUrl() override;
    std::string StreammingPath() override;
    std::string StreammingUrl() override;
    std::string StreamingLocalABUrl() override { return StreammingPath(); }
    uint64_t GetFreeSpace() override;
    bool IsSpaceEnough(uint64_t sizeInBytes) override { return sizeInBytes < GetFreeSpace(); }

    bool IsFileExist(const std::string& path) override;
    bool IsFileExistInStreamingAssets(const std::string& path) override;
    // False, and nothing is made, without the source, and without the target's folder unless `needCreate`.
    bool CopyStreamingAssetFile(const std::string& from, const std::string& to, bool needCreate) override;
};

class EditorPlatformHelper : public AFilePlatformHelper {
public:
    RunningPlatform GetRunningPlatform() override { return RunningPlatform::Platform_Editor; }
    std::string StoragePath() override; // beside the application's data, where developers find it
    bool IsSpaceEnough(uint64_t) override { return true; }
};

class WinPlatformHelper : public AFilePlatformHelper {
public:
    RunningPlatform GetRunningPlatform() override { return RunningPlatform::Platform_Editor; }
    std::string StoragePath() override; // beside the application's data
    std::string PersistentUrl() override;
    std::string StreammingUrl() override;
};

class IOSPlatformHelper : public AFilePlatformHelper {
public:
    RunningPlatform GetRunningPlatform() override { return RunningPlatform::Platform_IPhone; }
    std::string StoragePath() override;
    std::string TempCachePath() override;
};
