/*
 * Runs a queue of zips through a changing number of worker threads and hands the results to the
 * main thread. Start fills m_Jobs with zips that are ready and m_TodoJobs with those still
 * downloading, and UnZip moves one from the second to the first. Workers take jobs with FetchJob
 * and give them back with AddFinishJob, or report through SetFailed. Update collects both on the
 * main thread, calls the callbacks and fits the pool to the queue. m_Lock guards the queues and
 * claimed files, while the callbacks and m_AllJobNames belong to the main thread.
 */
#include "src/hotupdate/firstapp/unzip_service.h"

#include "engine/device/system_info.h"
#include "src/hotupdate/hot_update_log.h"

namespace HotUpdate {

UnZipService::UnZipService(int maxThreadCount, int maxRetryCount, int threadSleepTimeWhenError, std::string dirOfSrcZip,
                           std::string targetUnZipDir)
    : m_MaxWorkern(maxThreadCount),
      m_MaxRetryCount(maxRetryCount),
      m_WorkerSleepTimeWhenError(threadSleepTimeWhenError),
      m_DirOfSrcZip(std::move(dirOfSrcZip)),
      m_TargetUnZipDir(std::move(targetUnZipDir))
{
}

void UnZipService::Dispose()
{
    if (m_State == UnZipServiceState::Disposed)
        return;
    // Set before anything else, so a second call returns at once.
    m_State = UnZipServiceState::Disposed;
    {
        // The flag is raised under the lock. Otherwise a worker that has just tested it, but does
        // not wait yet, would miss the wake-up below and sleep on.
        std::lock_guard lock(m_Lock);
        m_Stopping = true;
        m_Jobs.clear(); // downloads may go on and bring more
    }
    m_Changed.notify_all();
    // Clearing the lists waits for the threads, so m_Lock must be free here: the workers need it
    // to get out.
    m_Workers.clear();
    m_Leaving.clear();
    OnFinishCallback = nullptr;
    OnUnZippedOneCallback = nullptr;
    OnUnZippedBatchCallback = nullptr;
    OnFailCallback = nullptr;
}

void UnZipService::Start(const std::vector<UnZippablePtr>& highUnZipFiles,
                         const std::vector<UnZippablePtr>& downloadFiles)
{
    {
        // No wake-up is needed here, because the first worker is only created by Update.
        std::lock_guard lock(m_Lock);
        for (const UnZippablePtr& job : highUnZipFiles)
            m_Jobs.push_back(job);
        for (const UnZippablePtr& job : downloadFiles)
            m_TodoJobs.emplace(job->Name(), job);
    }
    for (const auto* list : {&highUnZipFiles, &downloadFiles})
        for (const UnZippablePtr& job : *list) {
            m_AllJobNames.insert(job->Name());
            m_TotalFilesInZipCount += job->FileCountInZip();
        }
    m_TotalJobCount = int(m_AllJobNames.size());
    if (m_TotalJobCount > 0)
        m_State = UnZipServiceState::Started;
    else if (OnFinishCallback)
        OnFinishCallback(false);
}

void UnZipService::UnZip(const std::string& name)
{
    {
        std::lock_guard lock(m_Lock);
        // Taking the entry out makes a second call for the same name harmless: it finds nothing
        // and only logs.
        auto job = m_TodoJobs.extract(name);
        if (!job) {
            LogWrapper::LogError(kHotUpdateLog, "[UnZip] UnZipService.UnZip, Cannot find name,", name,
                                 ", in m_TodoJobs to unzip");
            return;
        }
        m_Jobs.push_back(std::move(job.mapped()));
    }
    m_Changed.notify_all(); // one alone might reach a worker that only rests
}

UnZippablePtr UnZipService::FetchJob(const UnZipWorker& worker)
{
    std::unique_lock lock(m_Lock);
    m_Changed.wait(lock, [&] { return m_Stopping || worker.IsDisposed() || !m_Jobs.empty(); });
    // Stopping wins over waiting jobs. A worker that is sent away leaves the queue to the others.
    if (m_Stopping || worker.IsDisposed())
        return nullptr;
    UnZippablePtr job = std::move(m_Jobs.front());
    m_Jobs.pop_front();
    return job;
}

void UnZipService::AddFinishJob(UnZippablePtr job)
{
    std::lock_guard lock(m_Lock);
    m_FinishedJobs.push_back(std::move(job));
}

void UnZipService::SetFailed(uint64_t spaceWanted)
{
    // The amount is stored before the flag, so whoever sees m_Failed also sees the space that was
    // wanted. A failure with 0 keeps an earlier amount.
    if (spaceWanted > 0)
        m_SpaceWanted = spaceWanted;
    m_Failed = true;
}

void UnZipService::ClaimFile(const std::string& target)
{
    std::unique_lock lock(m_Lock);
    // The test makes the claim itself: insert succeeds only if nobody holds the target. If two
    // zips contain the same file, the second worker waits here until the first releases it, then
    // inserts its own claim.
    m_Released.wait(lock, [&] { return m_Claimed.insert(target).second; });
}

void UnZipService::ReleaseFile(const std::string& target)
{
    std::lock_guard lock(m_Lock);
    m_Claimed.erase(target);
    m_Released.notify_all();
}

void UnZipService::Rest(bool failed)
{
    if (!failed && !m_NeedSleep)
        return;
    if (failed)
        m_NeedSleep = true;
    else
        LogWrapper::LogWarning("[WriteZipFileInMultiThread] Sleep ", m_WorkerSleepTimeWhenError / 1000, "s!");
    std::unique_lock lock(m_Lock);
    // New jobs also signal m_Changed, but only m_Stopping cuts the rest short.
    m_Changed.wait_for(lock, std::chrono::milliseconds(m_WorkerSleepTimeWhenError), [&] { return m_Stopping.load(); });
    if (failed)
        m_NeedSleep = false;
}

// State first: the callback may end everything.
void UnZipService::Fail()
{
    // Copied first, because Dispose clears the callbacks.
    const auto fail = OnFailCallback;
    Dispose();
    if (fail)
        fail();
}

void UnZipService::Update()
{
    if (m_State != UnZipServiceState::Started)
        return;
    // The last zip left this set in an earlier Update, which also ran its batch callback. So the
    // finish is reported only after everything was saved.
    if (m_AllJobNames.empty()) {
        m_State = UnZipServiceState::Finished;
        if (OnFinishCallback)
            OnFinishCallback(true);
        return;
    }
    if (m_Failed)
        return Fail();
    std::vector<UnZippablePtr> finished;
    {
        std::lock_guard lock(m_Lock);
        finished.swap(m_FinishedJobs);
    }
    bool taken = true;
    for (const UnZippablePtr& job : finished) {
        taken = !OnUnZippedOneCallback || OnUnZippedOneCallback(job);
        if (!taken || m_State != UnZipServiceState::Started)
            break;
        m_AllJobNames.erase(job->Name());
    }
    // The callback stands on the left so that it runs even when `taken` is already false.
    if (!finished.empty() && m_State == UnZipServiceState::Started && OnUnZippedBatchCallback)
        taken = OnUnZippedBatchCallback() && taken; // also saves those before a failed one
    if (m_State != UnZipServiceState::Started)
        return; // a callback ended it
    if (!taken)
        return Fail();
    // Asked before SizePool creates the first worker. Until then the value is 0, and Fits would
    // refuse every entry that is not empty.
    m_FreeSpace = uint64_t(tessel::SystemInfo::GetFreeDiskSpace());
    SizePool();
}

void UnZipService::SizePool()
{
    m_Leaving.remove_if([](const UnZipWorker& worker) { return worker.IsOver(); });
    size_t jobs;
    {
        std::lock_guard lock(m_Lock);
        jobs = m_Jobs.size();
    }
    const size_t workers = m_Workers.size();
    // With five zips queued and at most four workers, the pool grows by one a frame while more
    // wait than work. With two queued and three workers, one leaves. The last worker stays even
    // when the queue is empty, since downloads may bring more.
    if ((jobs > workers && workers < size_t(m_MaxWorkern)) || workers < 1) {
        LogWrapper::LogDebug(kHotUpdateLog, "[UnZip] too much job,jobn=", jobs, ",m_Workn=", workers,
                             ",m_MaxWorkern=", m_MaxWorkern);
        m_Workers.emplace_back(m_Guid++, *this);
    } else if (jobs < workers && workers != 1) {
        LogWrapper::LogDebug(kHotUpdateLog, "[UnZip] less job,jobn=", jobs, ",m_Workn=", workers,
                             ",m_MaxWorkern=", m_MaxWorkern);
        {
            std::lock_guard lock(m_Lock);
            m_Workers.front().Dispose();
        }
        m_Changed.notify_all();
        // Splicing moves the list node and not the worker, so the address that its thread uses
        // stays valid.
        m_Leaving.splice(m_Leaving.end(), m_Workers, m_Workers.begin());
    }
}

float UnZipService::progress() const
{
    return m_TotalJobCount == 0 ? 0 : float(m_TotalJobCount - int(m_AllJobNames.size())) / float(m_TotalJobCount);
}

float UnZipService::DetailProgress() const
{
    return m_TotalFilesInZipCount == 0 ? 0 : float(m_WritedFilesInZipCount) / float(m_TotalFilesInZipCount);
}

} // namespace HotUpdate
