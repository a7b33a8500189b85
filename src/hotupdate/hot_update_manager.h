// Carries the client from its start to the moment the scripts may run, and then finishes the downloads in the
// background.
//
// The phases: a step before it (login), version query, comparison, the server's manifest merged into ours, questions to
// the player (mobile data, space), necessary files, script patches, first-application zips, Ready, the other files, the
// end. Each may end inside the call that starts it, so that with nothing to do the whole chain runs in one; no phase
// does anything after it has started the next one. hot_update_phases.cpp has them in this order. Main thread.
#pragma once
#include "engine/core/value.h"
#include "src/base/lifetime/singleton.h"
#include "src/hotupdate/before_hot_update_abstract.h"
#include "src/hotupdate/download/download_list.h"
#include "src/hotupdate/i_hot_update_mgr_interface.h"
#include "src/hotupdate/launch/hot_update_ui_cs_callback.h"

namespace HotUpdate {

class AppDownloadService;
struct HotUpdateServices;

enum class UpdateResCallbackType : int32_t { DownloadError, Downloading, WaitForFirstApp, Finish };

class HotUpdateManager : public BaseUtil::ASingleton<HotUpdateManager>,
                         public IHotUpdateMgrInterface,
                         public ILaunchScreenActions {
public:
    void WaitFor(BeforeHotUpdateAbstract* beforeHotUpdateLogic); // once; borrowed, may be none
    bool Ready() const { return m_Ready; }                       // the scripts may start
    bool NeedReloadLua() const { return m_NeedReloadLuaState; }  // and must be loaded anew
    void Update(float delta);                                    // every frame; milliseconds
    void OnApplicationPause();                                   // on both: pausing and resuming
    void Dispose() override;

    HotUpdateState State() const override { return m_State; }
    ResVersionCheckResult ResCheckResult() const override { return m_ResCheckResult; }
    HotUpdateVersionCheckResult VersionCheckResult() const { return m_VersionCheckRes; }
    std::string ServerResVersion() const; // empty before the server has answered, and after the run
    ICSCallBackInterface* UICSService() const { return m_CSCallBack.get(); } // none before and after a run
    HotUpdate::AppDownloadService* AppDownloadService() const; // none unless the application is out of date
    bool CheckBeforeDownload(uint64_t downloadSizeInByte, uint64_t checkLocalSpaceSizeInByte,
                             tessel::Delegate<void()> callback) override;

    // The background download; 0 or empty when there is none.
    float GetProgress() const;
    std::string GetDownloadedSizeInMb() const, GetTotalDownloadSizeInMb() const;
    std::string GetCurrentDownSpeedString(); // since the last question
    // The same three in bytes, whatever their names say.
    uint64_t DownloadedSizeInMb() const;
    uint64_t TotalDownloadSizeInMb() const { return m_UIProgressTotalDownloadSizeInByte; }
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
    HotUpdateManager() = default;
    using Services = std::shared_ptr<HotUpdateServices>; // a routine or callback under way holds them

    // The phases.
    void Init();
    tessel::Routine Prepare(Services services);
    tessel::Routine CheckVersion(Services services);
    tessel::Routine CheckUpdateTask(Services services);
    bool CalculateDownloadlist();
    bool CheckLocalSpace(uint64_t sizeInByte);

    void StartDownload();
    void NecessaryFinish();
    void PatchFinish();
    void DoFirstAppUpdateProcess();
    void ContinueDoResUpdate(bool doFirstAppUpdate);
    void Finish();
    void OnFinish(bool hadProgress);

    // One of the three passes: what it downloads, how it goes on, and what is said when it fails.
    struct Pass {
        struct Report {
            const char *m_Event, *m_Text; // of the usage report; for the launch screen
        };
        const DownloadList& m_Files;
        const char* m_StartEvent;
        void (ICSCallBackInterface::*m_Progress)(float); // maybe none
        void (HotUpdateManager::*m_Finish)();
        UpdateCallbackType m_FailNotice; // offers a retry
        Report m_Fail, m_Fatal;
    };
    std::string SizeText(const DownloadList& files) const;
    void StartPass(const Pass& pass);
    bool DirtyManifestOnDownloadedOne(const DownloadablePtr& obj);
    int64_t TakeTime(); // milliseconds since the last call, for logs and events

    void DisposeInternal();
    void NotifyCSUI(UpdateCallbackType type, const std::string& param = "");
    void NotifyLuaUI(UpdateResCallbackType type, const std::string& param = "");

    int m_UpdatedCount = 0;
    bool m_Awake = false, m_Ready = false, m_NeedReloadLuaState = false, m_HadFirstAppProgress = false,
         m_NeedUpdatePatch = false;
    HotUpdateState m_State = HotUpdateState::Invalid;
    HotUpdateVersionCheckResult m_VersionCheckRes = HotUpdateVersionCheckResult::Invalid;
    ResVersionCheckResult m_ResCheckResult = ResVersionCheckResult::Invalid;
    ILifecycleObserver* m_LifecycleObserver = nullptr;
    DownloadList m_HighDownloadList, m_DownloadList, m_DownloadPatchList; // necessary; the others; script patches
    uint64_t m_TotalDownloadSizeInByte = 0, m_UIProgressTotalDownloadSizeInByte = 0; // with, without the necessary ones
    int64_t m_TimeWatch = 0;
    tessel::Script m_LuaListener;
    std::vector<std::pair<UpdateResCallbackType, std::string>> m_LuaMsgs; // wait for a listener
    std::shared_ptr<HotUpdateUICSCallback> m_CSCallBack;
    std::weak_ptr<HotUpdateUICSCallback> m_LaunchScreen; // the same, also after the update while it is open
    Services m_Services;                                 // none before and after a run
};

// Checks a downloaded manifest entry without reading it: the download service has compared its digest while writing it.
bool HotUpdateResVerify(const IDownloadableObj& file);

} // namespace HotUpdate

using HotUpdate::HotUpdateManager;
