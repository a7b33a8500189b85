// The publisher's update component, which can fetch and install a newer application package.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/routine.h"
#include "src/sdk/sdk_above.h"

#include <string>

struct AppUpdateInfo { // filled by the check
    bool m_HasNewVersionInSkerry = false;
    uint64_t m_NeedDownloadSize = 0; // bytes
};

class K4VSkerryProxy {
public:
    tessel::Event<const std::string&, uint64_t, uint64_t, uint32_t, bool>
        OnUpdateProgressInfoCallback;                                       // text, now, total, speed
    tessel::Event<const std::string&> OnNoticeInstallApkCallback;           // its path
    tessel::Event<const std::string&, uint32_t> OnUpdateMessageBoxCallback; // text, error code
    tessel::Event<> OnNoticeUpdateSuccessCallback;

    void Update();
    tessel::Routine CheckAppUpdate(AppUpdateInfo* appUpdateInfo);
    void ContinueSkerryUpdate();
    bool InstallApk(const std::string& path);
};

// What the component asks its host for. Folders are made when they are missing and end in a separator.
struct K4VSkerryData {
    static std::string GetCirrelFolder(); // the component's own
    static std::string GetTmpFolder();
    static std::string GetUpdateTempPath() { return GetTmpFolder(); }
    static std::string GetUpdateSourceSavePath() { return GetCirrelFolder(); }
    static std::string GetUpdateHalvernPath() { return GetCirrelFolder(); }
    static std::string GetUserDateString() { return ""; }
    static std::string GetCurrentSourceVersion() { return ""; }
    static std::string GetCurrentProgramVersion()
    {
        return g_SdkAbove.m_ProgramVersion ? g_SdkAbove.m_ProgramVersion() : "";
    }
};
