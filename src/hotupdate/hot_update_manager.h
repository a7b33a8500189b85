// Carries the client from its start to the moment the scripts may run, and then finishes the downloads in the
// background. This is what others see of it; hot_update_run.h does the work. Main thread.
#pragma once
#include "engine/core/value.h"
#include "src/base/lifetime/singleton.h"
#include "src/hotupdate/before_hot_update_abstract.h"
#include "src/hotupdate/download/download_list.h"
#include "src/hotupdate/i_hot_update_mgr_interface.h"
#include "src/hotupdate/launch/hot_update_ui_cs_callback.h"

class DamageRepairer;

namespace HotUpdate {

class AppDownloadService;
class HotUpdateRun;

enum class UpdateResCallbackType : int32_t { DownloadError, Downloading, WaitForFirstApp, Finish };

struct HotUpdateOutcome { // how far the newest run is, or came
    HotUpdateState m_State = HotUpdateState::Invalid;
    HotUpdateVersionCheckResult m_VersionCheckRes = HotUpdateVersionCheckResult::Invalid;
    ResVersionCheckResult m_ResCheckResult = ResVersionCheckResult::Invalid;
    bool m_Ready = false, m_NeedReloadLuaState = false;
};

class HotUpdateManager : public BaseUtil::ASingleton<HotUpdateManager>,
                         public IHotUpdateMgrInterface,
                         public ILaunchScreenActions {
public:
    void WaitFor(BeforeHotUpdateAbstract* beforeHotUpdateLogic);          // once; borrowed, may be none
    bool HasWaited() const { return m_LifecycleObserver != nullptr; }     // for the login, say
    bool Ready() const { return m_Outcome.m_Ready; }                      // the scripts may start
    bool NeedReloadLua() const { return m_Outcome.m_NeedReloadLuaState; } // and must be loaded anew
    void Update(float delta);                                             // every frame; milliseconds
    void OnApplicationPause();                                            // on both: pausing and resuming
    void Dispose() override;

    HotUpdateState State() const override { return m_Outcome.m_State; }
    ResVersionCheckResult ResCheckResult() const override { return m_Outcome.m_ResCheckResult; }
    HotUpdateVersionCheckResult VersionCheckResult() const { return m_Outcome.m_VersionCheckRes; }
    std::string ServerResVersion() const;      // empty before the server has answered, and after the run
    ICSCallBackInterface* UICSService() const; // none before and after a run
    HotUpdate::AppDownloadService* AppDownloadService() const; // none unless the application is out of date
    bool CheckBeforeDownload(uint64_t downloadSizeInByte, uint64_t checkLocalSpaceSizeInByte,
                             tessel::Delegate<void()> callback) override;

    // The background download; 0 or empty when there is none.
    float GetProgress() const;
    std::string GetDownloadedSizeInMb() const, GetTotalDownloadSizeInMb() const;
    std::string GetCurrentDownSpeedString(); // since the last question
    // The same three in bytes, whatever their names say.
    uint64_t DownloadedSizeInMb() const;
    uint64_t TotalDownloadSizeInMb() const;
    uint64_t CurrentDownSpeedString();
    void SetMaxConcurrentTask(int num);
    // One listener, called with an UpdateResCallbackType and maybe a text; it also hears what came before it.
    void AddHotUpdateListener(const tessel::Script& func);

    // Buttons of the launch screen.
    void RetryGetVersion() override;
    void RetryDownload(bool notifyUI) override;
    void FirstAppProcessorRetryDownload() override;
    void InstallApp(const std::string& appPath) override;
    void OpenStore() override;

private:
    friend class BaseUtil::NonPublicCtor<HotUpdateManager>;
    friend class HotUpdateRun;
    HotUpdateManager() = default;

    void Init();
    void Begin(std::shared_ptr<HotUpdateUICSCallback> screen); // a run
    void NotifyLuaUI(UpdateResCallbackType type, const std::string& param = "");
    void OnFinish(bool hadProgress);
    void DisposeInternal();

    bool m_Awake = false;
    int m_UpdatedCount = 0; // finished runs
    HotUpdateOutcome m_Outcome;
    ILifecycleObserver* m_LifecycleObserver = nullptr;
    tessel::Script m_LuaListener;
    std::vector<std::pair<UpdateResCallbackType, std::string>> m_LuaMsgs; // wait for a listener
    std::weak_ptr<HotUpdateUICSCallback> m_LaunchScreen;                  // also after the update while it is open
    std::shared_ptr<HotUpdateRun> m_Run;                                  // none before and after
    std::shared_ptr<DamageRepairer> m_Repairer;                           // from the first frame without a run
};

// Checks a downloaded manifest entry without reading it: the download service has compared its digest while writing it.
bool HotUpdateResVerify(const IDownloadableObj& file);

} // namespace HotUpdate

using HotUpdate::HotUpdateManager;
