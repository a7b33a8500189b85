// One run of the hot update: its phases, all that they use, and how far they are. Made anew for each run.
//
// The phases: version query, comparison, the server's manifest merged into ours, questions to the player (mobile data,
// space), necessary files, script patches, first-application zips, Ready, the other files, the end. Each may end inside
// the call that starts it, so that with nothing to do the whole chain runs in one; no phase does anything after it has
// started the next one. hot_update_run.cpp has them in this order. Main thread.
#pragma once
#include "src/hotupdate/download/download_service.h"
#include "src/hotupdate/downloaders/app_download_service.h"
#include "src/hotupdate/firstapp/first_app_processor.h"
#include "src/hotupdate/hot_update_manager.h"
#include "src/hotupdate/manifest_service.h"

namespace HotUpdate {

class HotUpdateRun : public std::enable_shared_from_this<HotUpdateRun> {
public:
    // The manager keeps the outcome, and hears of it when the run ends by itself.
    HotUpdateRun(HotUpdateManager& manager, HotUpdateOutcome& outcome, std::shared_ptr<HotUpdateUICSCallback> screen);
    void Start();
    void Update(float delta); // every frame; milliseconds
    void Dispose();           // ends it here; may come from one of its callbacks, while somebody holds it

    bool CheckBeforeDownload(uint64_t downloadSizeInByte, uint64_t checkLocalSpaceSizeInByte,
                             tessel::Delegate<void()> callback);

    // In an order in which each finds what it uses.
    const std::shared_ptr<HotUpdateUICSCallback> m_Screen;
    VersionService m_Version;
    ManifestService m_Manifest;
    ConfigService m_Config;
    DownloadService m_Download;
    std::unique_ptr<UnZipService> m_UnZip;
    std::unique_ptr<FirstAppProcessor> m_FirstApp;                // none until the versions allow an update
    std::unique_ptr<HotUpdate::AppDownloadService> m_AppDownload; // only when the application itself is out of date
    uint64_t m_UIProgressTotalDownloadSizeInByte = 0;             // of the files that come in the background

private:
    tessel::Routine Prepare();
    tessel::Routine CheckVersion();
    tessel::Routine CheckUpdateTask();
    tessel::Routine CalculateDownloadlist();
    bool CheckLocalSpace(uint64_t sizeInByte);

    void StartDownload();
    void NecessaryFinish();
    void PatchFinish();
    void DoFirstAppUpdateProcess();
    void ContinueDoResUpdate(bool doFirstAppUpdate);
    void Finish();

    // One of the three passes: what it downloads, how it goes on, and what is said when it fails.
    struct Pass {
        struct Report {
            const char *m_Event, *m_Text; // of the usage report; for the launch screen
        };
        const DownloadList& m_Files;
        const char* m_StartEvent;
        void (ICSCallBackInterface::*m_Progress)(float);
        void (HotUpdateRun::*m_Finish)();
        UpdateCallbackType m_FailNotice; // offers a retry
        Report m_Fail, m_Fatal;
    };
    std::string SizeText(const DownloadList& files) const;
    void StartPass(const Pass& pass);
    static bool DirtyManifestOnDownloadedOne(const DownloadablePtr& obj);
    int64_t TakeTime(); // milliseconds since the last call, for logs and events
    void NotifyCSUI(UpdateCallbackType type, const std::string& param = "");

    HotUpdateManager& m_Manager;
    HotUpdateOutcome& m_Outcome;
    bool m_IsOver = false;
    DownloadList m_HighDownloadList, m_DownloadList, m_DownloadPatchList; // necessary; the others; script patches
    bool m_NeedUpdatePatch = false;                                       // also to take old ones back
    bool m_HadFirstAppProgress = false;                                   // its step fetched or unpacked something
    uint64_t m_TotalDownloadSizeInByte = 0;                               // of all but the zips
    int64_t m_TimeWatch = 0;
};

} // namespace HotUpdate
