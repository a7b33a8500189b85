// How scripts follow the downloads that go on in the background.
#pragma once
#include "src/hotupdate/hot_update_manager.h"

namespace HotUpdate {

// Static forwarders without state of their own: each call asks the manager at that moment, so a
// script that shows progress has to call again for newer values. Sizes and speed arrive as
// finished text, progress as a number.
struct HotUpdateLuaProxy {
    static void AddListener(const tessel::Script& func) { Manager()->AddHotUpdateListener(func); }
    static HotUpdateVersionCheckResult GetVersionCheckRes() { return Manager()->VersionCheckResult(); }
    static float GetProgress() { return Manager()->GetProgress(); } // 0…1
    static std::string GetTotalSize() { return Manager()->GetTotalDownloadSizeInMb(); }
    static std::string GetDownloadedSize() { return Manager()->GetDownloadedSizeInMb(); }
    static std::string GetSpeed() { return Manager()->GetCurrentDownSpeedString(); }
    static void RetryDownload() { Manager()->RetryDownload(true); }
    static bool IsHotUpdateFinish() { return Manager()->State() == HotUpdateState::Finish; }

private:
    // Looked up on each call, so no pointer to the manager is kept here.
    static HotUpdateManager* Manager() { return HotUpdateManager::Instance(); }
};

} // namespace HotUpdate
