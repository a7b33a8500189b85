// Unzips the first-application zips while others still download: the ready ones at once, the rest when told that they
// came.
//
// Workers come and go with the length of the queue, one a frame. Callbacks come on the main thread, inside Update; each
// may dispose the service.
#pragma once
#include "engine/core/delegate.h"
#include "src/hotupdate/firstapp/unzip_worker.h"

#include <condition_variable>
#include <deque>
#include <list>
#include <map>
#include <mutex>

namespace HotUpdate {

class UnZipService : public IUnZipSharedProxyInMultiThread {
public:
    enum class UnZipServiceState { Invalid, Inited, Started, Finished, Disposed };

    UnZipService(int maxThreadCount, int maxRetryCount, int threadSleepTimeWhenError, std::string dirOfSrcZip,
                 std::string targetUnZipDir);
    ~UnZipService() override { Dispose(); }

    // Once. Without any job it finishes inside the call, with false: there was nothing to do.
    void Start(const std::vector<UnZippablePtr>& highUnZipFiles, const std::vector<UnZippablePtr>& downloadFiles);
    void UnZip(const std::string& name); // any thread: this zip is complete and verified
    void Update();                       // every frame
    void Dispose();                      // waits for the workers, which give up; no callback comes after it

    UnZipServiceState State() const { return m_State; }
    float progress() const;                                // by zips
    float DetailProgress() const;                          // by files; above 1 when zips hold more than the list says
    uint64_t SpaceWanted() const { return m_SpaceWanted; } // of the entry that did not fit, after a failure; or 0
    int WorkerCount() const { return int(m_Workers.size()); }
    const std::string& dirOfSrcZip() const { return m_DirOfSrcZip; }
    const std::string& targetUnZipDir() const { return m_TargetUnZipDir; }

    tessel::Delegate<void(bool doFirstAppUpdate)> OnFinishCallback;
    ABManifest::Sizes m_WantedSizes; // set before the start
    // For each zip, and once for those of a frame. False: they could not be taken over, and all fails.
    tessel::Delegate<bool(const UnZippablePtr&)> OnUnZippedOneCallback;
    tessel::Delegate<bool()> OnUnZippedBatchCallback;
    tessel::Delegate<void()> OnFailCallback;

    // For the workers.
    UnZippablePtr FetchJob(const UnZipWorker& worker); // waits for one; none: the worker ends
    void AddFinishJob(UnZippablePtr job);
    void SetFailed(uint64_t spaceWanted);
    int MaxRetryCount() const override { return m_MaxRetryCount; }
    void OnWriteOneFile() override { ++m_WritedFilesInZipCount; }
    void Rest(bool failed) override;
    bool IsStopping() const override { return m_Stopping; }
    bool Fits(uint64_t bytes) const override { return bytes <= m_FreeSpace; }
    const ABManifest::Sizes& WantedSizes() const override { return m_WantedSizes; }
    void ClaimFile(const std::string& target) override;
    void ReleaseFile(const std::string& target) override;

private:
    void Fail();
    void SizePool();

    const int m_MaxWorkern, m_MaxRetryCount, m_WorkerSleepTimeWhenError; // milliseconds
    const std::string m_DirOfSrcZip, m_TargetUnZipDir;
    UnZipServiceState m_State = UnZipServiceState::Inited;
    int m_TotalFilesInZipCount = 0, m_TotalJobCount = 0, m_Guid = 1;
    std::set<std::string> m_AllJobNames; // not handed over yet
    std::atomic<int> m_WritedFilesInZipCount{0};
    std::atomic<bool> m_Failed{false}, m_Stopping{false}, m_NeedSleep{false};
    // Asked on the main thread, once a frame. What fills the disk in between is found by the write that fails.
    std::atomic<uint64_t> m_FreeSpace{0}, m_SpaceWanted{0};

    mutable std::mutex m_Lock; // guards the next four
    std::deque<UnZippablePtr> m_Jobs;
    std::map<std::string, UnZippablePtr> m_TodoJobs; // their download goes on
    std::vector<UnZippablePtr> m_FinishedJobs;
    std::set<std::string> m_Claimed;   // files that a worker is at
    std::condition_variable m_Changed; // a job came, or somebody has to end
    std::condition_variable m_Released;

    std::list<UnZipWorker> m_Workers, m_Leaving; // those who leave finish their zip
};

} // namespace HotUpdate
