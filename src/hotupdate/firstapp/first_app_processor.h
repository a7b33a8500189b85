// The first-application step: fetches the zips that the application package was shipped without, unzips each as soon as
// it is verified, and records what came.
//
// Three stores tell how far it got: the manifest (which files are there), the zip list (which zips are done) and the
// files themselves. They are written in this order, files, manifest, list, and a zip is deleted last: whenever the
// process ends, the next start finds nothing recorded that is not there, and no finished zip to fetch again.
#pragma once
#include "engine/core/routine.h"
#include "src/hotupdate/download/i_first_app_download_service.h"
#include "src/hotupdate/firstapp/config_service.h"
#include "src/hotupdate/firstapp/unzip_service.h"
#include "src/hotupdate/launch/i_cs_callback_interface.h"

namespace HotUpdate {

class ManifestService;

class FirstAppProcessor {
public:
    enum class FirstAppUpdateState { Invalid, Download, UnZip, FatalError, Finish };
    using IDownloader = TesselEx::NativeNetwork::IFirstAppDownloadService;

    // All of them outlive the processor.
    FirstAppProcessor(ICSCallBackInterface& callback, ConfigService& cfgService, VersionService& verService,
                      ManifestService& manifestService, IDownloader& downloadService, UnZipService& unzipService);

    // Decides whether the step runs, and loads the zip list. `missingBytes`: of files that this player needs.
    tessel::Routine Prepare(bool doPatchUpdate, uint64_t missingBytes);
    bool IsEnabled() const { return m_Enabled; }
    bool IsEndFail() const { return State() == FirstAppUpdateState::FatalError; }
    FirstAppUpdateState State() const { return m_State; }

    // Bytes to announce, and bytes of free space to ask for, with the two lists of the hot update.
    uint64_t GetDownloadByte(const DownloadList& highDownloadList, const DownloadList& downloadList);
    uint64_t GetDiskSpaceUseByte(const DownloadList& highDownloadList, const DownloadList& downloadList) const;
    uint64_t DownloadSizeInByte() const { return m_DownloadSizeInByteWhenLaunch; }
    int UnZipCount() const { return m_UnZipCount; }

    // Starts the step; `onFinish` comes once, inside this call when there is nothing to do. Or `onStale`, when the
    // server has other zips by now: then it has to be prepared anew. False: it could not start.
    bool CheckFirstAppUpdate(tessel::Delegate<void(bool doFirstAppUpdate)> onFinish, tessel::Delegate<void()> onStale);
    void Update(float delta); // every frame; milliseconds

private:
    void Start();
    static void SetFinished(); // for good
    void SetState(FirstAppUpdateState state);
    void NotifyCSUI(UpdateCallbackType type, const std::string& param = "");

    bool ZipVerify(const IDownloadableObj& info); // deletes a damaged one
    bool OnDownloadedOne(const DownloadablePtr& file);
    void OnDownloadFinish();
    void OnDownloadFail();
    void OnDownloadFatalError();
    bool OnUnZippedOne(const UnZippablePtr& file);
    bool OnUnZippedBatch();
    void OnUnZipFinish(bool doFirstAppUpdate);
    void OnUnZipFail();

    ICSCallBackInterface& m_CallBack;
    ConfigService& m_CfgService;
    VersionService& m_VersionService;
    ManifestService& m_ManifestService;
    IDownloader& m_DownloadService;
    UnZipService& m_UnZipService;

    bool m_Enabled = false;
    FirstAppUpdateState m_State = FirstAppUpdateState::Invalid;
    std::vector<ZipInfoPtr> m_DownloadList, m_Taken; // to fetch; unzipped, with their files in the manifest's memory
    uint64_t m_MissingBytes = 0, m_TotalSizeInByte = 0, m_DownloadSizeInByteWhenLaunch = 0;
    int m_UnZipCount = 0;
    float m_TimeSpan = 0;    // milliseconds since the last progress report
    int64_t m_TimeWatch = 0; // when the phase began, nanoseconds
    tessel::Delegate<void(bool)> m_OnFinish;
    tessel::Delegate<void()> m_OnStale;
};

} // namespace HotUpdate
