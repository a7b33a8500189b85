/*
 * Brings in the zips of the first start, has them unzipped while others still download, and books
 * the result in the manifest and the zip list. Prepare has to run first: it decides whether the
 * step runs and loads the lists from which the size methods answer. CheckFirstAppUpdate then hooks
 * the handlers into the download and the unzip service and starts both. From there a zip travels
 * by callbacks: OnDownloadedOne verifies it and passes it to the unzip service, OnUnZippedOne
 * notes its files in memory, and OnUnZippedBatch makes that durable. m_State tells Update which
 * kind of progress to report.
 */
#include "src/hotupdate/firstapp/first_app_processor.h"

#include "engine/core/clock.h"
#include "engine/core/operation.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "src/app/engine_game_helper.h"
#include "src/base/log/progress_line.h"
#include "src/hotupdate/download/download_manager.h"
#include "src/hotupdate/hot_update_log.h"
#include "src/hotupdate/hot_update_report.h"
#include "src/hotupdate/manifest_service.h"
#include "src/hotupdate/version_service.h"
#include "src/resource/resource_manager.h"

#include <algorithm>

using tessel::Files;

namespace HotUpdate {

namespace {

// Runs one step of taking zips over, which throws what went wrong.
bool Reported(const char* logText, const char* event, const std::function<void()>& step)
{
    // The exception must not leave the callback: the unzip service expects a bool, and false makes
    // it fail as a whole.
    try {
        step();
        return true;
    } catch (const std::exception& e) {
        LogWrapper::LogError(kHotUpdateLog, logText, e.what());
        ReportHotUpdate(event, {e.what()});
        return false;
    }
}

// Downloads are not flushed to the disk: a power cut may have damaged one that was taken as right.
void ForgetDamaged(ZipInfo& zip)
{
    const std::string path = DownloadManager::PathOf(HotUpdateConfig::HotUpdateCfgDirPath(), zip);
    // A zip without a file is left alone, so only what is really on the disk gets hashed.
    if (!zip.HasFileInDisk() || tessel::Digest::Md5OfFile(path) == zip.Md5())
        return;
    LogWrapper::LogWarning("The download of " + zip.Name() + " is damaged. It is deleted and fetched again.");
    Files::Delete(path);
    zip.Reset();
}

// The new list shares the ZipInfo objects with the old one, so what a service changes through its
// own interface shows in the zip list too.
template <class To>
std::vector<std::shared_ptr<To>> ListOf(const std::vector<ZipInfoPtr>& zips) // as the neighbours know them
{
    return {zips.begin(), zips.end()};
}

} // namespace

FirstAppProcessor::FirstAppProcessor(ICSCallBackInterface& callback, ConfigService& cfgService,
                                     VersionService& verService, ManifestService& manifestService,
                                     IDownloader& downloadService, UnZipService& unzipService)
    : m_CallBack(callback),
      m_CfgService(cfgService),
      m_VersionService(verService),
      m_ManifestService(manifestService),
      m_DownloadService(downloadService),
      m_UnZipService(unzipService)
{
}

tessel::Routine FirstAppProcessor::Prepare(bool doPatchUpdate, uint64_t missingBytes)
{
    // Kept for GetDiskSpaceUseByte, which uses it as an upper bound for content that is still to
    // be unpacked.
    m_MissingBytes = missingBytes;
    const bool server = m_VersionService.EnableFirstAppUpdate(), zips = ResourceManager::Instance()->HasFirstAppZips();
    if (server && zips && missingBytes == 0 && !ConfigService::HasFirstAppDone())
        SetFinished(); // its files came one by one
    // Read again, because SetFinished may have set the flag just above. The step then stays off,
    // and the log shows the flag as it is now.
    const bool done = ConfigService::HasFirstAppDone();
    m_Enabled = server && zips && !done && !doPatchUpdate;
    if (!m_Enabled) {
        LogWrapper::LogInfo(kHotUpdateLog, "本次不做首包更新, enableFirstAppUpdate in server:", server,
                            ", client has first app zips:", zips, ", finish flag:", done,
                            ", do patch update:", doPatchUpdate);
        ReportHotUpdate("NotDoFirstAppUpdate",
                        {tessel::Format("{0} {1}", server, zips), tessel::Format("{0} {1}", done, doPatchUpdate)});
        // Of a process that ended right before the sweep, or of a step that the makers have switched off.
        ConfigService::CleanDir(HotUpdateConfig::HotUpdateCfgDirPath(), "first app is not done");
        co_return;
    }
    co_await m_CfgService.Init();
    // m_Enabled stays true on this path, and the failure shows through IsEndFail().
    // GetDiskSpaceUseByte and CheckFirstAppUpdate use the config without a test, so they must not
    // be called after it.
    if (!m_CfgService.Config()) {
        SetState(FirstAppUpdateState::FatalError);
        co_return;
    }
    // Hashing whole zips takes time, so each runs as a background task of its own. A task holds
    // its zip by shared pointer and touches no other.
    std::vector<std::shared_ptr<tessel::AsyncOp>> checks;
    for (const ZipInfoPtr& zip : m_CfgService.Config()->GetDownloadedZipFiles())
        checks.push_back(tessel::RunInBackground([zip] { ForgetDamaged(*zip); }));
    // All checks have to end before the next step asks what is left to download. Otherwise a
    // damaged zip could still count as present and be missing from m_DownloadList.
    for (const auto& check : checks)
        co_await check;
    m_DownloadList = m_CfgService.Config()->CheckLocalAndGetUnDownloadFiles();
    // The zips are for a phone that lacks their content, not for the few files that a release has changed since.
    if (missingBytes * 10 < CalculateStreamingDownloadSize(ListOf<IDownloadableObj>(m_DownloadList))) {
        // With 5 MB missing and 60 MB to fetch, 50 < 60 holds and the step is finished for good.
        // With 6 MB missing, 60 < 60 does not hold and the zips are fetched.
        m_Enabled = false;
        SetFinished();
    }
    LogWrapper::LogInfo(kHotUpdateLog, m_Enabled ? "本次做首包更新" : "本次不做首包更新",
                        ", EnableNativeDownload:", m_VersionService.EnableNativeDownload());
}

void FirstAppProcessor::SetFinished()
{
    // The flag goes first. If the process ends before the folder is swept, the next Prepare finds
    // the flag, leaves the step off and sweeps there. The other way round, the zips could be gone
    // with the step still open.
    ConfigService::SetFirstAppUpdateFinish();
    ConfigService::CleanDir(HotUpdateConfig::HotUpdateCfgDirPath(), "first app unzip finish");
}

// While the step runs, `downloadList` is not counted, only the zips and `highDownloadList`. The
// call also stores the size that Start logs and DownloadSizeInByte() returns, so it belongs
// between Prepare and CheckFirstAppUpdate.
uint64_t FirstAppProcessor::GetDownloadByte(const DownloadList& highDownloadList, const DownloadList& downloadList)
{
    if (!m_Enabled)
        return CalculateSize(highDownloadList) + CalculateSize(downloadList);
    const auto files = ListOf<IDownloadableObj>(m_DownloadList);
    m_DownloadSizeInByteWhenLaunch =
        m_DownloadService.NormalizedDownloadedSize(CalculateStreamingDownloadSize(files), files);
    return m_DownloadSizeInByteWhenLaunch + CalculateSize(highDownloadList);
}

uint64_t FirstAppProcessor::GetDiskSpaceUseByte(const DownloadList& highDownloadList,
                                                const DownloadList& downloadList) const
{
    if (!m_Enabled)
        return CalculateSize(highDownloadList) + CalculateSize(downloadList);
    // Zips that were fetched earlier count as well, because they still have to be unpacked.
    DownloadList zips = ListOf<IDownloadableObj>(m_CfgService.Config()->GetDownloadedZipFiles());
    zips.insert(zips.end(), m_DownloadList.begin(), m_DownloadList.end());
    // For 300 MB of zips the full need is 300 / 3 * 7 = 700 MB: three parts zip, four parts
    // content. If 100 MB are still to fetch, the 200 MB on the disk come off, which leaves 500.
    // With 150 MB of files missing, the bound is 100 + 150 = 250, and the smaller number wins. The
    // inner min keeps the unsigned subtraction from wrapping: a size of 2 gives a space of 0, from
    // which 2 could not be taken.
    const uint64_t size = CalculateSize(zips), toFetch = CalculateStreamingDownloadSize(zips);
    uint64_t space = size / 3 * 7; // a zip and its content beside each other
    if (toFetch < size)            // an earlier start took part of that, and may have unpacked most of it
        space = std::min(space - std::min(space, size - toFetch), toFetch + m_MissingBytes);
    return CalculateSize(highDownloadList) + space;
}

bool FirstAppProcessor::CheckFirstAppUpdate(tessel::Delegate<void(bool)> onFinish, tessel::Delegate<void()> onStale)
{
    m_OnFinish = std::move(onFinish);
    m_OnStale = std::move(onStale);
    try {
        // When there is nothing to do, the whole step ends inside this call, and `onFinish` has
        // already run when true is returned.
        Start();
        return true;
    } catch (const std::exception& e) {
        LogWrapper::LogError(kHotUpdateLog, "FirstAppProcessor.CheckFirstAppUpdate ,", e.what());
        // After false the caller must not hear `onFinish` any more. Disposing the unzip service
        // drops its callbacks and ends its workers, if some were started.
        m_OnFinish = nullptr;
        m_UnZipService.Dispose();
        SetState(FirstAppUpdateState::FatalError);
        return false;
    }
}

void FirstAppProcessor::Start()
{
    m_DownloadService.Reset(m_VersionService.FirstAppResUrl(), HotUpdateConfig::HotUpdateCfgDirPath(),
                            m_VersionService.RedirectOptimizePeriod(), true,
                            DownloadConfig::FirstAppCustomRequestTimeoutSeconds,
                            DownloadConfig::FirstAppRequestTimeoutSeconds);
    ProgressLine::Log(kHotUpdateLog,
                      "首包准备做更新, 首包配置 appversion:", m_CfgService.Config()->appVersion().ToString(),
                      ", 包体 appversion:", EngineGameHelper::CurrentAppVersion());
    SetState(FirstAppUpdateState::Download);
    m_TimeSpan = 1000; // the first report comes at once: the screen shows the end of another download
    m_TimeWatch = tessel::Clock::Nanoseconds();
    // This covers all zips, also those of earlier starts, since Update sets it against the total
    // downloaded so far and not against this session's share.
    m_TotalSizeInByte = CalculateSize(ListOf<IDownloadableObj>(m_CfgService.Config()->GetAllZipFiles()));
    const std::vector<ZipInfoPtr> ready = m_CfgService.Config()->GetDownloadedZipFiles();
    m_UnZipCount = int(ready.size() + m_DownloadList.size());
    ProgressLine::Log(kHotUpdateLog,
                      "首包预计下载总大小:", m_CallBack.GetDownloadSizeString(m_DownloadSizeInByteWhenLaunch),
                      "首包总体积:", m_CallBack.GetDownloadSizeString(m_TotalSizeInByte),
                      ",检查首包更新, download count:", m_DownloadList.size(), ",unzip count:", m_UnZipCount);
    NotifyCSUI(UpdateCallbackType::StartDownloadFirstAppZips);
    // Both phases are announced together, because unzipping runs beside the download and does not
    // wait for its end.
    NotifyCSUI(UpdateCallbackType::StartUnZipFirstAppRes, "StartUnZipFirstAppRes");
    // All handlers are set before either service starts, since a service may call back from inside
    // its start call.
    m_DownloadService.onDownloadedOneCallback = {this, &FirstAppProcessor::OnDownloadedOne};
    m_DownloadService.onFinishCallback = {this, &FirstAppProcessor::OnDownloadFinish};
    m_DownloadService.onFailCallback = {this, &FirstAppProcessor::OnDownloadFail};
    m_DownloadService.onFatalCallback = {this, &FirstAppProcessor::OnDownloadFatalError};
    // The workers read this without a lock, so it has to be complete before the first of them
    // exists.
    m_UnZipService.m_WantedSizes = ResourceManager::Instance()->LocalManifest()->GetSizes();
    m_UnZipService.OnUnZippedOneCallback = {this, &FirstAppProcessor::OnUnZippedOne};
    m_UnZipService.OnUnZippedBatchCallback = {this, &FirstAppProcessor::OnUnZippedBatch};
    m_UnZipService.OnFinishCallback = {this, &FirstAppProcessor::OnUnZipFinish};
    m_UnZipService.OnFailCallback = {this, &FirstAppProcessor::OnUnZipFail};

    const auto downloads = ListOf<IDownloadableObj>(m_DownloadList);
    if (downloads.empty()) { // with nothing to unzip either, the last line goes on to the end of the step and beyond
        m_DownloadService.StartDownload({});
        m_UnZipService.Start(ListOf<IUnZippableObj>(ready), {});
    } else { // the unzip service must know a zip before its download can end
        m_UnZipService.Start(ListOf<IUnZippableObj>(ready), ListOf<IUnZippableObj>(m_DownloadList));
        m_DownloadService.StartDownload(downloads);
    }
}

void FirstAppProcessor::SetState(FirstAppUpdateState state)
{
    // Those two are final: a download may still report an earlier step.
    if (m_State != FirstAppUpdateState::Finish && m_State != FirstAppUpdateState::FatalError)
        m_State = state;
}

void FirstAppProcessor::NotifyCSUI(UpdateCallbackType type, const std::string& param)
{
    m_CallBack.OnNotice(type, param, nullptr);
}

// Compares the digest computed for the download with the one in the zip list. A zip that differs
// is deleted, so that the damaged bytes are not taken for a finished file later.
bool FirstAppProcessor::ZipVerify(const IDownloadableObj& info)
{
    if (info.ComputedMd5() == info.Md5())
        return true;
    ReportHotUpdate("FirstAppZipVerifyFail", {info.GetLongName() + " md5:" + tessel::Digest::Hex(info.Md5()) +
                                              " calc-md5:" + tessel::Digest::Hex(info.ComputedMd5())});
    if (const std::string path = DownloadManager::PathOf(HotUpdateConfig::HotUpdateCfgDirPath(), info);
        !Files::Delete(path))
        LogWrapper::LogError(kHotUpdateLog, "ZipVerify fail File Delete Exception,", path);
    return false;
}

bool FirstAppProcessor::OnDownloadedOne(const DownloadablePtr& file)
{
    // The order matters: verify, record, then unzip. The zip list knows the zip as downloaded
    // before a worker can finish it and MarkUnZipped follows. If one of the first two fails, the
    // unzip service never hears of the zip and false goes back to the download.
    if (!ZipVerify(*file) || !m_CfgService.MarkDownloaded(file->Name()))
        return false;
    m_UnZipService.UnZip(file->Name());
    return true;
}

void FirstAppProcessor::OnDownloadFinish()
{
    SetState(FirstAppUpdateState::UnZip);
    const std::vector<std::string> seconds{SecondsSince(m_TimeWatch)};
    // The watch starts anew, so the time reported by OnUnZipFinish covers only what was left after
    // the last download, not the unzipping done beside it.
    m_TimeWatch = tessel::Clock::Nanoseconds();
    ReportHotUpdate("FirstAppDownloadFinish", seconds);
    UAReportHelper::ReportCustomEvent("Login", "FirstAppDownloadFinish", seconds, "");
    NotifyCSUI(UpdateCallbackType::EndDownloadFirstAppZips);
}

void FirstAppProcessor::OnDownloadFail()
{
    ReportHotUpdate("DownloadFirstAppZipsError");
    // If the server no longer has the files, the zip list itself is in doubt. With a list that is
    // not new, the caller is told to prepare again and the player sees no error. With a new one, a
    // further try would bring nothing else, so the error is shown. The state is not changed here,
    // unlike in OnDownloadFatalError.
    if (m_DownloadService.LacksFiles()) {
        ConfigService::Distrust();
        if (!m_CfgService.IsNew())
            return m_OnStale();
    }
    NotifyCSUI(UpdateCallbackType::DownloadFirstAppZipsError);
}

void FirstAppProcessor::OnDownloadFatalError()
{
    SetState(FirstAppUpdateState::FatalError);
    ReportHotUpdate("DownloadFirstAppZipsFatalError");
    NotifyCSUI(UpdateCallbackType::FatalError, "First App zips Download occur fatal error");
}

bool FirstAppProcessor::OnUnZippedOne(const UnZippablePtr& file)
{
    // Only the manifest in memory changes here. OnUnZippedBatch writes it once for all zips of a
    // frame instead of once for each.
    return Reported("FirstAppProcessor.OnUnZippedOne ,", "OnUnZippedOneError", [&] {
        for (const std::string& longName : file->m_FileNamesInZip) {
            std::string md5, name;
            EngineGameHelper::GetNameAndMd5OfLongName(longName, md5, name);
            if (!ManifestService::DirtyManifestOnDownloadedOne(name, md5))
                throw std::runtime_error("there is no manifest");
        }
        // Reached only when every file of the zip was entered. A zip that threw halfway is not in
        // m_Taken, so it is neither marked as unzipped nor deleted.
        m_Taken.push_back(std::dynamic_pointer_cast<ZipInfo>(file));
    });
}

bool FirstAppProcessor::OnUnZippedBatch()
{
    return Reported("FirstAppProcessor.OnUnZippedBatchCallback ,", "OnUnZippedBatchError", [this] {
        // m_Taken is emptied at once, so a zip belongs to one batch only, even if a later line
        // throws.
        const std::vector<ZipInfoPtr> taken = std::exchange(m_Taken, {});
        // If this fails, the zips are still listed as downloaded and lie on the disk, so a later
        // start can unzip them again without fetching them.
        if (!m_ManifestService.SaveManifestImmediately(std::nullopt))
            throw std::runtime_error("the manifest was not saved");
        std::vector<std::string> names;
        for (const ZipInfoPtr& zip : taken)
            names.push_back(zip->Name());
        if (!m_CfgService.MarkUnZipped(names))
            throw std::runtime_error("the zip list was not saved");
        // Deleting waits until the list is saved. If the process ends in this loop, what remains
        // is swept with the folder in SetFinished.
        for (const ZipInfoPtr& zip : taken)
            Files::Delete(zip->m_Path);
    });
}

void FirstAppProcessor::OnUnZipFinish(bool doFirstAppUpdate)
{
    // Update reports about once a second and stops at Finish, so the full bar has to be sent from
    // here.
    m_CallBack.OnAppZipUnCompressInfo(UpdateCallbackType::StartUnZipFirstAppRes, 1);
    SetFinished();
    NotifyCSUI(UpdateCallbackType::EndUnZipFirstAppRes);
    ReportHotUpdate("FirstAppUnZipFinish", {SecondsSince(m_TimeWatch)});
    ProgressLine::Log(kHotUpdateLog, "首包解压成功完成，首包更新结束");
    SetState(FirstAppUpdateState::Finish);
    // The delegate is taken out before the call, so it cannot run twice, whatever the handler does
    // with this object.
    if (const auto onFinish = std::exchange(m_OnFinish, nullptr))
        onFinish(doFirstAppUpdate);
}

void FirstAppProcessor::OnUnZipFail()
{
    SetState(FirstAppUpdateState::FatalError);
    // The unzip service is already disposed when it calls this, so nobody could unpack further
    // zips.
    m_DownloadService.CancelDownload(false);
    // The amount outlives Dispose, which does not reset it. A full disk gets its own notice in
    // place of the fatal one, though the state is FatalError in both cases.
    if (const uint64_t wanted = m_UnZipService.SpaceWanted()) { // the player can help that
        ReportHotUpdate("DiskSpaceIsFull");
        return m_CallBack.OnNoticeSpaceNotEnough(EngineGameHelper::ConvertByteToMB(wanted));
    }
    ReportHotUpdate("OnUnZippedFatalError");
    NotifyCSUI(UpdateCallbackType::FatalError, "FirstAppProcessor UnZip occur fatal error");
}

void FirstAppProcessor::Update(float delta)
{
    if ((m_TimeSpan += delta) <= 1000)
        return;
    // The whole span goes to the time-out check, not a flat second: at 16 ms a frame, the 63rd
    // frame reaches 1008 and passes that on. Counting then restarts from 0.
    const float passed = std::exchange(m_TimeSpan, 0);
    if (m_State == FirstAppUpdateState::Download && m_DownloadService.CheckTimeOut(passed))
        NotifyCSUI(UpdateCallbackType::TaskTimeOut, "task time out...");
    // This is a test of its own and not an else, so progress is still sent in the same call as a
    // time-out notice if the download goes on.
    if (m_State == FirstAppUpdateState::Download)
        m_CallBack.OnAppZipDownloadProgressInfo(
            UpdateCallbackType::StartDownloadFirstAppZips, m_CfgService.Config()->GetTotalDownloadedSize(),
            m_TotalSizeInByte, m_DownloadService.GetDeltaDownloadsInByte(), m_VersionService.EnableNativeDownload());
    else if (m_State == FirstAppUpdateState::UnZip)
        m_CallBack.OnAppZipUnCompressInfo(UpdateCallbackType::StartUnZipFirstAppRes, m_UnZipService.DetailProgress());
}

} // namespace HotUpdate
