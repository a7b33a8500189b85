// Downloads a list of files into one folder with a few workers.
//
// The workers run on a thread of their own, which also moves the HTTP client, writes and digests. The host hears of
// results on the main thread, inside Update.
//
// A callback may reset, restart or dispose the service. Its memory must outlive the callback.
#pragma once
#include "engine/core/turn.h"
#include "src/hotupdate/download/download_driver.h"
#include "src/hotupdate/download/download_ledger.h"
#include "src/hotupdate/download/download_manager.h"
#include "src/hotupdate/download/i_first_app_download_service.h"

#include <algorithm>
#include <deque>

namespace HotUpdate {

enum class DownloadServiceState { Idle, Work, CancelingDownload, CanceledDownload, Error };

class DownloadService : public TesselEx::NativeNetwork::IFirstAppDownloadService {
public:
    ~DownloadService() override { Dispose(); }

    // Before each run. `useStreaming`: its size leaves out what is on disk already. `customTimeOutSeconds`: ends all
    // requests after such a time without a byte; 0 = never. `requestTimeoutSeconds`: 0 = by each file's size.
    void Reset(const std::string& url, const std::string& downloadDir, int redirectOptimizePeriod, bool useStreaming,
               int customTimeOutSeconds, int requestTimeoutSeconds) override;
    void StartDownload(DownloadList fileList) override; // an empty list finishes inside the call
    void CancelDownload(bool notify) override;
    // After a failure: what was not accepted yet. Transfers that still go on are left to themselves, unless they hang.
    void RetryDownload() override;
    bool LacksFiles() const override { return m_LacksFiles; }
    void Update(float delta); // every frame; milliseconds
    void Dispose();           // no callback comes after it

    DownloadServiceState State() const { return m_State; }
    int DownloadedCount() const { return m_Ledger.Count().m_Accepted; } // accepted files
    int RealWorkerNum() const { return std::min<int>(m_WorkerNum, DownloadConfig::s_MaxConnectCount); }
    float GetProgress() const;       // by files
    float GetProgressByFile() const; // by the bytes of accepted files
    uint64_t GetDownloadedBytesByFile() const { return m_Ledger.Count().m_AcceptedBytes; }
    uint64_t GetDownloadedBytesByStreaming() const override { return m_StreamingDownloadedBytes; }
    uint64_t TotalDownloadBytes() const override { return m_TotalBytes; }
    uint64_t GetDeltaDownloadsInByte() override;
    int RedirectOptimizePeriod() const { return m_RedirectOptimizePeriod; } // milliseconds
    std::string Url() const; // where the next request goes: a redirect's target for a while

    int MaxConcurrentNum = 8;                               // workers of the next pass; every Reset sets it to 8
    tessel::Delegate<void(float)> onProgressByFileCallback; // once a second

private:
    using Action = std::function<void()>;

    void StartDriver();
    void StopDriver();
    void StartPass();
    void StartWorkers(); // as many as there is work and room for
    void RunForMain();
    void OnDownloaded(int worker, const DownloadRequest& request);
    void OnWorkerFinish();
    void Finish();
    void Fatal();
    void CheckProgress();
    void SetUrl(std::string url);

    // On the driver.
    tessel::Routine Work(int index);
    tessel::Routine DownloadOne(int index, DownloadRequestPtr request);
    void ForMain(Action action); // runs in the next Update, unless this run has ended by then
    void GiveUpStalled();
    void TimeOutRequests();

    // Any thread.
    DownloadLedger m_Ledger;
    std::atomic<DownloadServiceState> m_State{DownloadServiceState::Idle};
    std::atomic<int> m_WorkerNum{0};
    std::atomic<int> m_Pass{0}; // counts the tries: what an older one brings may count, but not fail
    std::atomic<uint64_t> m_DownloadedBytes{0}, m_StreamingDownloadedBytes{0}; // of this pass; in temporary files
    mutable std::mutex m_Locker;                                               // guards the next two
    std::string m_Url;
    std::deque<Action> m_ForMain;

    // Any thread reads them; the main thread writes them while there is no driver.
    std::string m_DownloadDir;
    int m_RequestTimeoutSeconds = 0;

    // Of the main thread.
    tessel::Turns m_Runs; // a reset ends the run, and what is left of it is dropped
    tessel::Turn m_Run;
    std::string m_OriginalUrl;
    int m_RedirectOptimizePeriod = 180'000; // milliseconds
    bool m_UseStreaming = false, m_LacksFiles = false;
    uint64_t m_TotalBytes = 0, m_LastDownloadedBytes = 0; // the latter at the last speed query
    float m_PassedTime = 0, m_TimeSpan = 0;               // milliseconds
    int m_MaxTotalTimeoutTime = 0;                        // seconds; 0: never
    uint64_t m_LastDownloadedBytesForTimeOut = 0;
    int64_t m_LastProcessTime = 0; // nanoseconds of the clock

    // Of the driver, as long as there is one.
    std::vector<DownloadRequestPtr> m_CurrentHttpRequests;
    std::unique_ptr<DownloadManager> m_Manager;
    std::unique_ptr<DownloadDriver> m_Driver;
};

} // namespace HotUpdate
