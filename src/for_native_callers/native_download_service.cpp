/*
 * Drives a native downloader and checks what it brings. StartDownload queues the files, and a task
 * that Init starts takes the library's commands frame by frame: a failure cancels, an error ends
 * the work, and other commands during work lead to a check of all files. Missing or damaged files
 * are collected, and RetryDownload asks for just those again. The state decides which calls count:
 * a start needs Idle, a cancel needs Work, and a retry needs CanceledDownload.
 */
#include "src/for_native_callers/native_download_service.h"

#include "engine/core/clock.h"
#include "engine/core/operation.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "src/base/log/progress_line.h"
#include "src/base/tasks/task_manager.h"
#include "src/hotupdate/download/download_manager.h"
#include "src/hotupdate/hot_update_log.h"
#include "src/hotupdate/hot_update_report.h"

#include <numeric>
#include <stdexcept>

namespace TesselEx::NativeNetwork {

namespace {
constexpr uint64_t C_MAX_DELAY_BYTE = 32 << 20; // of one speed sample: a resumed file's bytes come at once
constexpr float TIME_OUT = 60'000;              // milliseconds
// Marked as not returning, so that the members below with a result need no return statement.
[[noreturn]] void NotImplemented()
{
    throw std::logic_error("there is no native download library");
}
} // namespace

void NativeDownloadLibDummy::Init(const std::string&, const std::string&, const std::string&, bool)
{
    NotImplemented();
}
void NativeDownloadLibDummy::FillInDownloadTask(const IDownloadableObj&, bool)
{
    NotImplemented();
}
void NativeDownloadLibDummy::StartRequests()
{
    NotImplemented();
}
void NativeDownloadLibDummy::Retry()
{
    NotImplemented();
}
void NativeDownloadLibDummy::Tick()
{
    NotImplemented();
}
uint64_t NativeDownloadLibDummy::DownloadedSize()
{
    NotImplemented();
}
uint64_t NativeDownloadLibDummy::TotalSize()
{
    NotImplemented();
}
uint64_t NativeDownloadLibDummy::GetDownloadedTmpFilesSize(const DownloadList&)
{
    NotImplemented();
}
void NativeDownloadLibDummy::UnInit()
{
    NotImplemented();
}
std::vector<CallBackCommand> NativeDownloadLibDummy::TakeCommands()
{
    NotImplemented();
}

// Returns whether native downloading is allowed. An empty prefix or folder is refused before
// anything is stored or started.
bool NativeDownloadService::Init(const std::string& urlPrefix, const std::string& localFileUrl,
                                 const std::string& appVersion, bool allowNativeDownload)
{
    ProgressLine::Log("NativeDownload urlPrefix: " + urlPrefix + "  localFileUrl : " + localFileUrl);
    if (urlPrefix.empty() || localFileUrl.empty()) {
        LogWrapper::LogError(urlPrefix.empty() ? "NativeDownload urlPrefix nil" : "NativeDownload space path nil");
        return false;
    }
    m_DownloadFolderPath = localFileUrl;
    m_AllowNativeDownload = allowNativeDownload;
    tessel::Files::MakeFolder(localFileUrl);
    // Comes before the task, which asks the library for commands; if this throws, no task is left
    // running.
    m_Library.Init(urlPrefix, localFileUrl, appVersion, allowNativeDownload);
    m_Task = TaskManager::Instance()->StartTask(Run());
    return allowNativeDownload;
}

void NativeDownloadService::UnInit()
{
    // Negative means that no task is held, so a second call does nothing.
    if (m_Task < 0)
        return;
    if (TaskManager* tasks = TaskManager::Instance())
        if (const auto task = tasks->FindTask(m_Task))
            task->Stop();
    // The task is stopped before the library closes, so that it cannot ask a closed library for
    // commands.
    m_Task = -1;
    m_Library.UnInit();
}

// Does nothing at all, not even the callback, when native downloading is not allowed.
void NativeDownloadService::End(State state, const tessel::Delegate<void()>& callback)
{
    if (!m_AllowNativeDownload)
        return;
    // Set before the callback, which may therefore start the next download from Idle.
    m_State = state;
    if (callback)
        callback();
}

void NativeDownloadService::StartDownload(DownloadList fileList)
{
    Util::LogInfo("-----------> [HotUpdateManager] NativeDownloadService.StartDownload start");
    if (m_State != State::Idle)
        return Util::LogInfo(
            "-----------> [HotUpdateManager] NativeDownloadService.StartDownload return, State isn't idle");
    // Nothing to fetch counts as finished, and the state stays Idle.
    if (fileList.empty()) {
        Util::LogInfo("-----------> [HotUpdateManager] NativeDownloadService.StartDownload fileList nil or cnt with 0");
        return End(State::Idle, onFinishCallback);
    }
    // Kept whole until the next start, since each check goes over all the files and not only those
    // fetched last.
    m_CacheFileList = std::move(fileList);
    for (const DownloadablePtr& file : m_CacheFileList)
        m_Library.FillInDownloadTask(*file, false);
    m_Library.StartRequests();
    m_State = State::Work;
}

void NativeDownloadService::CancelDownload(bool notify)
{
    if (m_State != State::Work)
        return Util::LogInfo(
            "-----------> [HotUpdateManager] NativeDownloadService change cancel state fail ,because of state not "
            "in work-state");
    // Set before the callback, so that the callback may call RetryDownload at once.
    m_State = State::CanceledDownload;
    if (notify && onFailCallback)
        onFailCallback();
}

void NativeDownloadService::RetryDownload()
{
    if (m_State != State::CanceledDownload)
        return;
    m_State = State::Work;
    // Taking the list also empties it, so the next check collects its failures from nothing.
    const DownloadList again = std::exchange(m_NeedForceRetryFiles, {});
    // Without damaged files the download itself had stopped, and the library resumes it; otherwise
    // only the damaged ones are queued again.
    if (again.empty())
        return m_Library.Retry();
    for (const DownloadablePtr& file : again)
        m_Library.FillInDownloadTask(*file, true);
    m_Library.StartRequests();
}

// Has no end of its own: UnInit stops it.
tessel::Routine NativeDownloadService::Run()
{
    while (true) {
        // The batch is returned by value and lives as long as the loop, across the wait inside it
        // too.
        for (const CallBackCommand& command : m_Library.TakeCommands()) {
            if (command.m_CallBackEvent == CallBackEvent::Fail) {
                ReportHotUpdate("NativeDownloadFail", {command.m_Season});
                CancelDownload(true);
            } else if (command.m_CallBackEvent == CallBackEvent::Error) {
                ReportHotUpdate("NativeDownloadError", {command.m_Season});
                End(State::Error, onFatalCallback);
            } else if (m_State == State::Work) {
                // The next command waits until this check is over, and then meets the state that
                // the check left.
                co_await CheckFiles();
            }
        }
        co_await tessel::NextFrame{};
    }
}

// Looks for each file first and then compares digests. A single bad file cancels the whole
// download, and success is reported only when all have passed.
tessel::Routine NativeDownloadService::CheckFiles()
{
    Util::LogInfo("start check md5 ...");
    DownloadList there;
    for (const DownloadablePtr& file : m_CacheFileList) {
        if (tessel::Files::Exists(DownloadManager::PathOf(m_DownloadFolderPath, *file))) {
            // Only files that exist are hashed; a missing one goes straight to the retry list.
            there.push_back(file);
            continue;
        }
        const std::string text = m_DownloadFolderPath + file->GetLongName() + "  file not found..";
        Util::LogInfo(text);
        ReportHotUpdate("FirstAppZipVerifyFail", {text});
        m_NeedForceRetryFiles.push_back(file);
    }
    const int64_t begin = tessel::Clock::Nanoseconds();
    // Hashing runs in at most four background jobs, while this routine waits without blocking its
    // thread.
    co_await NativeDownloadUtil::CalculateMd5InMultithread(there, m_DownloadFolderPath, 4);
    ReportHotUpdate("NativeDownloadCalculateMd5", {SecondsSince(begin)});
    for (const DownloadablePtr& file : there)
        if (file->ComputedMd5() != file->Md5()) {
            ReportHotUpdate("FirstAppZipVerifyFail", {file->GetLongName() + " md5:" + tessel::Digest::Hex(file->Md5()) +
                                                      " calc-md5:" + tessel::Digest::Hex(file->ComputedMd5())});
            m_NeedForceRetryFiles.push_back(file);
        }
    // Tested after both passes, so one retry covers the missing and the damaged files together.
    if (!m_NeedForceRetryFiles.empty()) {
        Util::LogInfo("md5不匹配，需要重下...");
        CancelDownload(true);
        co_return;
    }
    // Files are announced one by one only now, when the whole set is good, and before the finish
    // is.
    if (onDownloadedOneCallback)
        for (const DownloadablePtr& file : m_CacheFileList)
            onDownloadedOneCallback(file);
    End(State::Idle, onFinishCallback);
}

// The mean of the recent samples in whole bytes, or 0 before the first. The division rounds down:
// samples of 0, 0 and 5 give 1.
uint64_t NativeDownloadService::GetDeltaDownloadsInByte()
{
    const auto& samples = m_SoftDelaySizeQueue;
    return samples.empty() ? 0 : std::accumulate(samples.begin(), samples.end(), uint64_t(0)) / samples.size();
}

void NativeDownloadService::GrabNativeDownloadData()
{
    // The library is ticked before its sizes are read.
    m_Library.Tick();
    const uint64_t now = m_Library.DownloadedSize();
    // A sample is the growth since the last call, and the exchange stores the new size for the
    // next one. A jump from 0 to 50 MiB counts as 32 MiB, so that one burst does not dominate the
    // mean.
    m_SoftDelaySizeQueue.Enqueue(std::min(now - std::exchange(m_CurrDownloadedSize, now), C_MAX_DELAY_BYTE));
    m_TotalSize = m_Library.TotalSize();
}

// Must be called regularly, with the time since the last call in milliseconds: it also takes the
// speed sample.
bool NativeDownloadService::CheckTimeOut(float deltaTime)
{
    GrabNativeDownloadData();
    // The mean must fall to 0 before the waiting time grows, so a stall starts to count only once
    // the older samples no longer lift it.
    m_TimeOutAcc = GetDeltaDownloadsInByte() ? 0 : m_TimeOutAcc + deltaTime;
    // Exactly 60,000 is not yet too long: in steps of 20 the 3,001st idle call reports it.
    if (m_TimeOutAcc <= TIME_OUT)
        return false;
    // Starting again from 0 gives another full period before the next report.
    m_TimeOutAcc = 0;
    return true;
}

// The given size is only a fallback, for when native downloading is off or there are no files;
// otherwise the library's count replaces it.
uint64_t NativeDownloadService::NormalizedDownloadedSize(uint64_t size, const DownloadList& files)
{
    if (!m_AllowNativeDownload || files.empty())
        return size;
    size = m_Library.GetDownloadedTmpFilesSize(files);
    Util::LogInfo(tessel::Format("首包已经下载的数据流大小： {0}", size));
    return size;
}

// Background jobs draw files from one shared counter, so a large file holds up only the job that
// has it. The arguments are taken by value because the routine may outlive the caller's own.
tessel::Routine NativeDownloadUtil::CalculateMd5InMultithread(DownloadList fileList, std::string downloadFolderPath,
                                                              int threadCnt)
{
    const auto next = std::make_shared<std::atomic<size_t>>(0); // of this run only: two may go on side by side
    // Shared with the jobs, which keep the list alive even if this routine is stopped while they
    // run.
    const auto files = std::make_shared<const DownloadList>(std::move(fileList));
    // No more jobs than files, and at least one if there are any: 3 files with a limit of 4 make 3
    // jobs, and an empty list makes none.
    std::vector<std::shared_ptr<tessel::AsyncOp>> threads(std::min(files->size(), size_t(std::max(1, threadCnt))));
    for (auto& thread : threads)
        thread = tessel::RunInBackground([next, files, folder = downloadFolderPath] {
            // The atomic increment gives each index to one job only; an index past the end stops
            // the job.
            for (size_t i; (i = (*next)++) < files->size();) {
                IDownloadableObj& file = *(*files)[i];
                // A file that cannot be read gets an empty digest, which replaces one left by an
                // earlier run.
                file.SetComputedMd5(
                    tessel::Digest::Md5OfFile(DownloadManager::PathOf(folder, file)).value_or(tessel::Md5{}));
                ProgressLine::Log(kHotUpdateLog, "NativeDownloadService CalculateMd5 end:", file.GetLongName());
            }
        });
    // All jobs are running by now, so waiting for them in turn takes as long as the slowest.
    for (const auto& thread : threads)
        co_await thread;
    ProgressLine::Log(kHotUpdateLog, "NativeDownloadService all CalculateMd5 end..");
}

} // namespace TesselEx::NativeNetwork
