// Switches, counts, folders and names of the hot update. Folders end in a separator.
#pragma once
#include "src/resource/settings/resource_config.h"

namespace HotUpdate {

struct HotUpdateConfig {
    // On unless somebody switched it off before the first question.
    static bool IsEnableHotUpdate();
    // An enabled hot update takes resources from the published bundles only.
    static void EnableHotUpdate(bool flag);

    inline static std::string s_SkerryAppVersion; // from the package's list of files; the update component asks for it

    static constexpr const char* c_ConfigServerUrlDBKey = "HotUpdateCfgServerUrl"; // local-store keys of the zip list
    static constexpr const char* c_ConfigTmpDBKey = "HotUpdateCfgTmpFileKey";
    static constexpr const char *c_ConfigName = "hotupdate_cfg", *c_ConfigSaveSuffix = ".tmp",
                                *c_DebugTrickFileName = "debug";
    static constexpr const char* c_ZipDirName = "zips"; // on the content server
    // For those who build and publish; the client does not read them.
    static constexpr const char *c_HotUpdateScriptDefineName = "ENABLE_HOTUPDATE",
                                *c_ZipDirNoObbChannelName = "zipsnoobbchannel", *c_ZipSuffix = ".zip";

    static constexpr int s_ConfigSaveTime = 10; // seconds that a change of the zip list may wait
    static constexpr int GetVersionRetryCount = 3, GetManifestRetryCount = 3, GetHotupdateCfgCount = 3;
    static constexpr bool NeedNecessaryUpdateRetryUI = true, NeedPatchUpdateRetryUI = true; // ask, do not retry at once
    static constexpr int StreamFragmentSize = 262144;                                       // bytes
    static constexpr int MaxUnZipThreadCount = 4, MaxUnZipRetryCount = 3;
    static constexpr int ThreadSleepTimeWhenError = 1000;            // milliseconds
    static constexpr bool EnableFirstAppDownloadResumeFromBP = true; // a zip goes on where an earlier start stopped

    static std::string HotUpdatePath() { return ResourceConfig::ABPath() + "/"; }
    static std::string HotUpdateCfgDirPath() { return ResourceConfig::StreamListPath() + "/hotupdate/"; }
    static std::string ConfigPath() { return HotUpdateCfgDirPath() + c_ConfigName; }
    static std::string DebugFirstAppTrickFile() { return HotUpdateCfgDirPath() + c_DebugTrickFileName; }

private:
    inline static bool s_EnableHotUpdate = false, s_HadSetHotUpdateEnabled = false;
};

} // namespace HotUpdate
