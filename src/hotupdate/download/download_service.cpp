/*
 * Takes a list of files through a few coroutine workers on the driver's thread and brings their
 * results back to the main thread through a queue. A worker fetches a file from the ledger, has
 * the manager transfer it and queues the outcome; Update runs what is queued, lets the host accept
 * or refuse the file and moves the state on. Reset sets the address and folder before
 * StartDownload, and Update has to go on being called, since results are counted there. A failure
 * stops the pass, and RetryDownload starts another one on the same driver.
 */
#include "src/hotupdate/download/download_service.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/core/operation.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "src/hotupdate/hot_update_log.h"

namespace HotUpdate {

using State = DownloadServiceState;

namespace {
constexpr int64_t kMainBudget = 1'000'000; // nanoseconds of a frame for results; the rest waits for the next one

template <class... A>
void LogWorker(int index, const A&... message)
{
    LogWrapper::LogDebug(kHotUpdateLog, "DownloadService Worker ", index, message...);
}
} // namespace

void DownloadService::Reset(const std::string& url, const std::string& downloadDir, int redirectOptimizePeriod,
                            bool useStreaming, int customTimeOutSeconds, int requestTimeoutSeconds)
{
    // First, because workers read the folder and the request timeout without a lock.
    StopDriver();
    MaxConcurrentNum = 8;
    m_State = State::Idle;
    m_OriginalUrl = url;
    SetUrl(url);
    m_DownloadDir = downloadDir;
    m_RedirectOptimizePeriod = redirectOptimizePeriod;
    m_UseStreaming = useStreaming;
    m_MaxTotalTimeoutTime = std::max(0, customTimeOutSeconds);
    m_RequestTimeoutSeconds = std::max(0, requestTimeoutSeconds);
    LogWrapper::LogDebug(kHotUpdateLog, "MaxConcurrentNum=", MaxConcurrentNum, ",keepAlive=", true,
                         ", RedirectOptimizePeriod=", redirectOptimizePeriod, ", download url=", url,
                         ",downloadLocalDir=", downloadDir, ",m_UseCustomTimeOut=", m_MaxTotalTimeoutTime > 0,
                         ",MaxTotalTimeoutTime=", m_MaxTotalTimeoutTime);
}

void DownloadService::Dispose()
{
    StopDriver();
    m_State = State::Idle;
    onFinishCallback = onFailCallback = onFatalCallback = nullptr;
    onDownloadedOneCallback = nullptr;
    onProgressByFileCallback = nullptr;
    m_Ledger.DropFiles();
}

void DownloadService::StartDriver()
{
    // A driver left from an earlier list is kept, with its manager and its run, until Reset or
    // Dispose.
    if (m_Driver)
        return;
    m_Run = m_Runs.Take();
    m_Driver = std::make_unique<DownloadDriver>([this] { GiveUpStalled(); });
    m_Manager = std::make_unique<DownloadManager>(m_Driver->Http());
    m_Manager->SetDownloadDir(m_DownloadDir);
    LogWrapper::LogDebug(kHotUpdateLog, "DownloadService.StartThreadCoroutineDriver http下载交给子线程驱动");
    LogWrapper::LogDebug(kHotUpdateLog, "DownloadService.Start DaemonService ");
}

void DownloadService::StopDriver()
{
    if (m_Driver) {
        m_Driver->Stop(); // it may still look at m_Driver
        LogWrapper::LogDebug(kHotUpdateLog, "DownloadService.Stop DaemonService ");
    }
    m_Driver.reset();
    m_Manager.reset();
    // Only after the driver is gone, whose routines work with this list.
    m_CurrentHttpRequests.clear();
    m_WorkerNum = 0;
    m_Runs.End();
    std::lock_guard lock(m_Locker);
    // An OnWorkerFinish left in the queue would lower the worker count of the next run, which
    // starts from 0.
    m_ForMain.clear();
}

void DownloadService::StartDownload(DownloadList fileList)
{
    if (m_State != State::Idle) {
        LogWrapper::LogError(kHotUpdateLog, "DownloadService.StartDownload return, State isn't idle,",
                             int(m_State.load()));
        return;
    }
    if (fileList.empty())
        return Finish();
    // The whole list is checked before anything starts. Refusing it leads to the Error state,
    // which only Reset or Dispose leaves.
    if (std::ranges::any_of(fileList, [](auto& file) { return !file || file->GetLongName().empty(); }))
        return Fatal();
    // Has to be summed up before the list is moved into the ledger.
    m_TotalBytes = m_UseStreaming ? CalculateStreamingDownloadSize(fileList) : CalculateSize(fileList);
    m_StreamingDownloadedBytes = 0;
    m_Ledger.Begin(std::move(fileList));
    StartDriver();
    StartPass();
}

void DownloadService::StartPass()
{
    // Rises before the state goes back to Work: a worker left from the last pass that goes on then
    // gives its next request the new number.
    ++m_Pass;
    m_State = State::Work;
    m_DownloadedBytes = m_LastDownloadedBytes = m_LastDownloadedBytesForTimeOut = 0;
    // Gives the pass the full time without a byte before CheckProgress ends its requests.
    m_LastProcessTime = tessel::Clock::Nanoseconds();
    m_LacksFiles = false;
    StartWorkers();
}

void DownloadService::StartWorkers()
{
    // Workers left from the last pass count against the limit. With a limit of 8, 3 still busy and
    // 20 files waiting, 5 are started with the indices 3 to 7; with 2 files waiting, only 2. A
    // limit below 1 counts as 1.
    const int free = std::max(1, MaxConcurrentNum) - m_WorkerNum, workers = std::min(m_Ledger.Count().m_Waiting, free);
    if (workers <= 0)
        return;
    const int first = m_WorkerNum.fetch_add(workers); // now: one may end while the others are being started
    m_Driver->Post([this, first, workers] {
        for (int i = 0; i < workers; ++i)
            m_Driver->Coroutines().StartCoroutine(Work(first + i));
    });
}

tessel::Routine DownloadService::Work(int index)
{
    LogWorker(index, " StartWork");
    // A worker ends when the state is no longer Work, when the ledger has no file for it, or when
    // its file failed in the current pass. Its OnWorkerFinish is queued behind its results, so the
    // main thread has counted those before it decides whether the pass is over.
    while (m_State == State::Work) {
        const auto request = std::make_shared<DownloadRequest>();
        request->m_Pass = m_Pass;
        request->m_FileInfo = m_Ledger.FetchFile();
        if (!request->m_FileInfo) {
            LogWorker(index, " FinishWork");
            break;
        }
        const int64_t begin = tessel::Clock::Nanoseconds();
        try {
            co_await DownloadOne(index, request);
        } catch (...) {
            tessel::Log::CurrentException("a download worker");
            request->SetResult(DownloadErrorType::Error);
        }
        // A failure that the driver excuses is not reported to the host. The file goes back to the
        // ledger after a second, which keeps the worker from trying again in a tight loop.
        const bool isExcused = request->m_ResponseType != DownloadErrorType::None && m_Driver->IsExcused(begin);
        if (isExcused)
            co_await tessel::Seconds(1);
        if (isExcused || request->m_IsPartDamaged) {
            m_Ledger.PutBack(request->m_FileInfo);
            continue;
        }
        // The captured pointer keeps the request alive until the main thread has dealt with it.
        ForMain([this, index, request] { OnDownloaded(index, *request); });
        // Ends without waiting for the main thread to cancel, so that no further file is begun
        // after a failure. A failure from an older pass does not count here: the worker goes on
        // and helps the new one.
        if (request->m_ResponseType != DownloadErrorType::None && request->m_Pass == m_Pass) {
            LogWorker(index, " CancleDownload,", request->m_FileInfo->GetLongName());
            break;
        }
    }
    ForMain([this] { OnWorkerFinish(); });
}

tessel::Routine DownloadService::DownloadOne(int index, DownloadRequestPtr request)
{
    const DownloadablePtr file = request->m_FileInfo;
    auto* stream = dynamic_cast<IUseStreamingDownload*>(file.get());
    const std::string path = DownloadManager::PathOf(m_DownloadDir, *file);
    // Has to be asked before the transfer, which changes what is on disk. It decides below whether
    // a wrong digest may be the fault of old bytes.
    const bool hadPart =
        stream && (stream->HasFileInDisk() || tessel::Files::Size(path + DownloadConfig::s_DownloadFileSuffix) > 0);
    // A streamed file that is on disk already skips the transfer. Its result stays None, which
    // means success, and it goes straight on to the digest.
    if (!stream || !stream->HasFileInDisk()) {
        if (m_RequestTimeoutSeconds < 1)
            request->m_TimeOut = DownloadConfig::GetAverageDownloadTime(file->Len(), RealWorkerNum(),
                                                                        DownloadConfig::MinimumNetworkSpeed);
        else
            request->m_TimeOut = m_RequestTimeoutSeconds;
        // A negative delta wraps in the cast, and the unsigned sum wraps back: 500 and a delta of
        // -200 give 300.
        request->OnProgressChanged = [this](int64_t delta, int64_t) { m_DownloadedBytes += uint64_t(delta); };
        request->OnStreamingProgressChanged = [this](int64_t delta) { m_StreamingDownloadedBytes += uint64_t(delta); };
        // Listed only while it is being transferred, so that GiveUpStalled and TimeOutRequests can
        // reach its connection.
        m_CurrentHttpRequests.push_back(request);
        co_await m_Manager->DownloadAsync(Url(), file, request);
        std::erase(m_CurrentHttpRequests, request);
    }
    LogWorker(index, " DownloadAsync end:", file->GetLongName(), ",ResponseType:", NameOf(request->m_ResponseType), ",",
              RealWorkerNum(), ",", request->m_TimeOut, "s,IsResponseSuccess:", request->m_IsResponseSuccess,
              ",from:", request->IsRedirected() ? request->RedirectedUrl() : request->m_RequestUrl);
    if (!stream || request->m_ResponseType != DownloadErrorType::None)
        co_return;
    std::shared_ptr<GrowingDigest> digest = request->m_Digest;
    if (!digest) { // no transfer of its own: the file was there
        digest = GrowingDigest::Open(path);
        digest->GrownTo(tessel::Files::Size(path));
        digest->Seal();
    }
    co_await digest;
    // If the file cannot be read, a default digest replaces whatever an earlier try had stored.
    file->SetComputedMd5(digest->Result().value_or(tessel::Md5{}));
    if (!digest->Result())
        LogWrapper::LogError(kHotUpdateLog, "CalculateMd5InThread Exception,", "cannot read", file->GetLongName());
    LogWorker(index, " CalculateMd5 end:", file->GetLongName());
    // A wrong digest is dealt with here only if something was on disk before. Otherwise the file
    // goes on to the host with its computed digest. With old bytes, the file is deleted and Work
    // puts it back without reporting a failure.
    if (!hadPart || file->ComputedMd5() == file->Md5())
        co_return;
    LogWrapper::LogWarning(kHotUpdateLog, "what was left of a download is damaged:", file->GetLongName());
    tessel::Files::Delete(path);
    stream->Reset();
    request->m_IsPartDamaged = true;
}

void DownloadService::ForMain(Action action)
{
    std::lock_guard lock(m_Locker);
    m_ForMain.push_back(std::move(action));
}

void DownloadService::OnDownloaded(int worker, const DownloadRequest& request)
{
    // A copy, because the callback may reset the service and start again, which replaces m_Run.
    // The copy still tells whether the run that this result belongs to goes on.
    const tessel::Turn run = m_Run;
    const DownloadablePtr file = request.m_FileInfo;
    if (request.m_ResponseType == DownloadErrorType::None) {
        // Without a callback a file counts as accepted; one that returns false or throws refuses
        // it.
        bool accepted = !onDownloadedOneCallback;
        try {
            accepted = accepted || onDownloadedOneCallback(file);
        } catch (...) { // a failed file: the run still has to end
            tessel::Log::CurrentException("the host of a download");
        }
        // The ledger may belong to another run by now, so nothing more may be marked in it.
        if (!run)
            return; // the callback ended it
        if (accepted) {
            m_Ledger.MarkDownloadOneSucc(*file);
            if (const std::string parent = request.RedirectedParentUrl();
                m_RedirectOptimizePeriod > 0 && !parent.empty()) {
                LogWorker(worker, " Set Url To Redirect Url,", file->GetLongName(), ",", parent);
                // Later requests go straight to the redirect's target, until Update restores the
                // original address after the period.
                SetUrl(parent);
            }
            return;
        }
        if (auto* stream = dynamic_cast<IUseStreamingDownload*>(file.get()))
            stream->Reset();
    }
    if (request.m_Pass != m_Pass) // it began before the player asked for another try: that one has it, too
        return m_Ledger.PutBack(file);
    // This and the next line come before CancelDownload, whose callback may ask LacksFiles or call
    // RetryDownload at once.
    m_Ledger.MarkFailed(file);
    m_LacksFiles |= request.IsGone();
    if (request.m_ResponseType == DownloadErrorType::None)
        LogWrapper::LogError(kHotUpdateLog, "DownloadService Worker ", worker,
                             ",下载成功但标记或验证下载文件失败:", file->GetLongName());
    else
        LogWrapper::LogError(kHotUpdateLog, "DownloadService Worker ", worker,
                             ",下载失败:", request.m_RequestUrl + file->GetLongName(), ",",
                             NameOf(request.m_ResponseType));
    // Only the first failure of a pass tells the host. Those of workers still ending find another
    // state and are just marked.
    if (m_State == State::Work)
        CancelDownload(true);
}

void DownloadService::CancelDownload(bool notify)
{
    if (m_State != State::Work) {
        LogWrapper::LogWarning(kHotUpdateLog, "DownloadService CancelDownload, had canceled return");
        return;
    }
    // Set before the callback, because RetryDownload is refused in the Work state.
    m_State = State::CancelingDownload; // the workers end after the file they are at
    if (notify && onFailCallback)
        onFailCallback();
}

void DownloadService::OnWorkerFinish()
{
    // Lowered before StartWorkers, which then sees the free place. If the last worker ends while a
    // file waits, the count goes from 1 to 0 and back to 1, and the pass goes on.
    --m_WorkerNum;
    if (m_State == State::Work)
        StartWorkers(); // files may have been put back
    if (m_WorkerNum > 0 || m_State == State::Error)
        return;
    const DownloadLedger::Counts counts = m_Ledger.Count();
    // This holds for a canceled pass, too: if the files that were still under way complete the
    // list, the run finishes.
    if (counts.m_Accepted == counts.m_Files)
        Finish();
    else
        m_State = State::CanceledDownload;
}

void DownloadService::RetryDownload()
{
    if (m_State != State::CancelingDownload && m_State != State::CanceledDownload) {
        LogWrapper::LogError(kHotUpdateLog,
                             "DownloadService.RetryDownload return, State isn't CancelingDownload or CanceledDownload,",
                             int(m_State.load()));
        if (m_State != State::Error) // else it was told, and may try to help itself from there
            Fatal();
        return;
    }
    // Allowed while old workers are still ending; StartWorkers fills only the places they leave.
    m_Ledger.Retry();
    LogWrapper::LogDebug(kHotUpdateLog,
                         "DownloadService RetryDownload, left download count:", m_Ledger.Count().m_Waiting);
    if (m_UseStreaming) {
        const DownloadList files = m_Ledger.Files();
        int64_t streamed = 0;
        // Counts anew from the files: one that holds 700 bytes and began with 200 adds 500. A
        // negative sum becomes 0, as the cast would turn it into a huge number.
        for (const DownloadablePtr& file : files)
            if (auto* stream = dynamic_cast<IUseStreamingDownload*>(file.get()))
                streamed += stream->DownloadedLen() - stream->InitDownloadedLen();
        m_StreamingDownloadedBytes = uint64_t(std::max<int64_t>(0, streamed));
        m_TotalBytes = CalculateStreamingDownloadSize(files);
    }
    // Posted, because the list of requests belongs to the driver's thread.
    m_Driver->Post([this] { GiveUpStalled(); });
    StartPass();
}

void DownloadService::Finish()
{
    // Set before the callback, so that the host can call StartDownload from inside it.
    m_State = State::Idle;
    onProgressByFileCallback = nullptr; // first: the host may set the next run's
    if (onFinishCallback)
        onFinishCallback();
}

void DownloadService::Fatal()
{
    m_State = State::Error;
    if (onFatalCallback)
        onFatalCallback();
}

void DownloadService::RunForMain()
{
    // Kept as a copy for the same reason as in OnDownloaded: the loop must stop once an action has
    // ended its run.
    const tessel::Turn run = m_Run;
    const int64_t end = tessel::Clock::Nanoseconds() + kMainBudget;
    // Runs at least one action a frame, however long it takes. With actions of 0.4 ms each, the
    // third passes the limit of 1 ms and the fourth waits for the next frame.
    do {
        Action action;
        {
            std::lock_guard lock(m_Locker);
            if (m_ForMain.empty())
                return;
            action = std::move(m_ForMain.front());
            m_ForMain.pop_front();
        }
        // Called without the lock: an action may end in StopDriver, which takes the same mutex,
        // and workers can go on queuing meanwhile.
        action();
    } while (run && tessel::Clock::Nanoseconds() < end);
}

void DownloadService::Update(float delta)
{
    const tessel::Turn run = m_Run;
    RunForMain();
    if (!run || m_State == State::Idle || m_State == State::Error)
        return;
    // Both are milliseconds: a period of 180000 brings the original address back every three
    // minutes.
    if (m_RedirectOptimizePeriod > 0 && (m_PassedTime += delta) >= float(m_RedirectOptimizePeriod)) {
        m_PassedTime = 0;
        SetUrl(m_OriginalUrl);
        LogWrapper::LogDebug(kHotUpdateLog, "DownloadService.Update 重置Url, To:", m_OriginalUrl);
    }
    // At 16 ms a frame, 62 frames make 992 and the 63rd, with 1008, goes on.
    if ((m_TimeSpan += delta) <= 1000)
        return;
    m_TimeSpan = 0;
    CheckProgress();
    // Comes last, since the host may dispose or reset the service in it.
    if (onProgressByFileCallback)
        onProgressByFileCallback(GetProgressByFile());
}

void DownloadService::CheckProgress()
{
    const uint64_t now = m_DownloadedBytes, last = std::exchange(m_LastDownloadedBytesForTimeOut, now);
    const int64_t time = tessel::Clock::Nanoseconds();
    // Compares for any change, not just for growth, because the count can also fall.
    if (now != last || m_State == State::CanceledDownload) // no byte is awaited while the player is asked
        m_LastProcessTime = time;
    // The cast comes before the product: 3 seconds in nanoseconds already exceed a 32-bit int.
    if (m_MaxTotalTimeoutTime == 0 || time - m_LastProcessTime <= int64_t(m_MaxTotalTimeoutTime) * 1'000'000'000)
        return;
    // Starts the time again, or the next check would end the requests of a second later as well.
    m_LastProcessTime = time;
    LogWrapper::LogError(kHotUpdateLog, "DownloadService.CheckUseCustomTimeOut 无速度 超过", m_MaxTotalTimeoutTime,
                         "s abort all");
    m_Driver->Post([this] { TimeOutRequests(); });
}

// Whoever asks for another try, or comes back, does not want to wait for connections that hang.
void DownloadService::GiveUpStalled()
{
    // Seconds without a byte: a line that has paused for 4 may take so long to go on. Less than the driver excuses.
    constexpr double kPatience = 12;
    for (const DownloadRequestPtr& request : m_CurrentHttpRequests)
        if (request->m_HttpRequest)
            request->m_HttpRequest->m_Standstill = kPatience;
}

void DownloadService::TimeOutRequests()
{
    for (const DownloadRequestPtr& request : m_CurrentHttpRequests) {
        tessel::HttpRequest* http = request->m_HttpRequest.get();
        if (!http || http->IsOver())
            continue;
        const std::string name = request->m_FileInfo->Name();
        if (http->StartedAt() != 0)
            LogWrapper::LogDebug(kHotUpdateLog,
                                 tessel::Format("DownloadService.CheckUseCustomTimeOut {0},connect StartTime:{1}", name,
                                                http->StartedAt()));
        http->m_Timeout = 0; // it ends like one that took too long by itself
        LogWrapper::LogDebug(kHotUpdateLog, "CheckUseCustomTimeOut " + name + " set timeout 0");
    }
}

float DownloadService::GetProgress() const
{
    const DownloadLedger::Counts counts = m_Ledger.Count();
    // 3 accepted files of 4 give 0.75; the test for an empty list avoids a division by zero.
    return counts.m_Files == 0 ? 0 : float(counts.m_Accepted) / float(counts.m_Files);
}

float DownloadService::GetProgressByFile() const
{
    // Divides as double, because a float cannot hold every byte count above 2^24 exactly. The
    // value stands still while a large file is under way and jumps when it is accepted.
    return m_TotalBytes == 0 ? 0 : float(double(GetDownloadedBytesByFile()) / double(m_TotalBytes));
}

uint64_t DownloadService::GetDeltaDownloadsInByte()
{
    // Each call moves the mark, so two callers would split the bytes between them. A last count of
    // 900 and a new one of 50 give 50.
    const uint64_t now = m_DownloadedBytes, last = std::exchange(m_LastDownloadedBytes, now);
    return now >= last ? now - last : now; // a retry began to count anew
}

std::string DownloadService::Url() const
{
    // Returns a copy made under the lock, since workers read the address while the main thread may
    // be replacing it.
    std::lock_guard lock(m_Locker);
    return m_Url;
}

void DownloadService::SetUrl(std::string url)
{
    std::lock_guard lock(m_Locker);
    m_Url = std::move(url);
}

} // namespace HotUpdate
