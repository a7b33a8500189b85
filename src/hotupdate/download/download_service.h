// Downloads a list of files into one folder with a few workers.
//
// The workers run on a thread of their own, which also moves the HTTP client, writes and digests: the main thread only
// hears of results. The host's callbacks come on the main thread, inside Update, or, with `useThreadCoroutine`, on that
// other thread. That flag says only where results are heard; who may touch a member stands beside it and never changes.
//
// A callback may reset, restart or dispose the service. Its memory must outlive the callback.
#pragma once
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
    // requests after such a time without a byte, from now on for every run. `requestTimeoutSeconds`: 0 = by each file's
    // size.
    void Reset(const std::string& url, const std::string& downloadDir, int redirectOptimizePeriod, bool useStreaming,
               int customTimeOutSeconds, int requestTimeoutSeconds) override;
    void StartDownload(DownloadList fileList,
                       bool useThreadCoroutine) override; // an empty list finishes inside the call
    void CancelDownload(bool notify) override;
    // After a failure: what was not accepted yet; at once, or when the last worker has ended.
    void RetryDownload() override;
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

    std::atomic<int> MaxConcurrentNum = 8;                  // workers of the next pass; every Reset sets it to 8
    tessel::Delegate<void(float)> onProgressByFileCallback; // once a second; main thread

private:
    using Action = std::function<void()>;

    // Where the results are heard, one after the other. These touch only what any thread may.
    void OnHost(Action action); // runs it there: now, or in that thread's next round
    void StartWork();
    void OnDownloaded(int worker, const DownloadRequest& request);
    void Cancel(bool notify);
    void OnWorkerFinish();
    void RealRetryDownload();
    void Finish();
    void Fatal();
    void SetUrl(std::string url);

    // On the driver.
    tessel::Routine Work(int index);
    tessel::Routine DownloadOne(int index, DownloadRequestPtr request);
    void TimeOutRequests();

    // On the main thread.
    void StartDriver();
    void StopDriver();
    void RunForMain();
    void CheckProgress();

    // Any thread.
    DownloadLedger m_Ledger;
    std::atomic<DownloadServiceState> m_State{DownloadServiceState::Idle};
    std::atomic<bool> m_UseThreadCoroutine{false}, m_RequestRetry{false};
    std::atomic<int> m_WorkerNum{0};
    std::atomic<uint64_t> m_TotalBytes{0}, m_StreamingDownloadedBytes{0};
    std::atomic<uint64_t> m_DownloadedBytes{0}, m_LastDownloadedBytes{0}; // of this pass: now, at the last speed query
    mutable std::mutex m_Locker;                                          // guards the next two
    std::string m_Url;
    std::deque<Action> m_ForMain;

    // Any thread reads them; the main thread writes them while there is no driver.
    int m_Run = 0; // counts resets: what is left of an older run is dropped
    std::string m_DownloadDir;
    int m_RedirectOptimizePeriod = 180'000, m_RequestTimeoutSeconds = 0; // milliseconds; seconds
    bool m_UseStreaming = false;

    // Of the main thread.
    std::string m_OriginalUrl;
    float m_PassedTime = 0, m_TimeSpan = 0; // milliseconds
    int m_MaxTotalTimeoutTime = 0;          // seconds; 0: never
    uint64_t m_LastDownloadedBytesForTimeOut = 0;
    int64_t m_LastProcessTime = 0; // nanoseconds of the clock

    // Of the driver, as long as there is one.
    std::vector<DownloadRequestPtr> m_CurrentHttpRequests;
    std::unique_ptr<DownloadManager> m_Manager;
    std::unique_ptr<DownloadDriver> m_Driver;
};

} // namespace HotUpdate
