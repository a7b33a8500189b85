/*
 * Takes an installed game from the version query to the last downloaded file. Prepare,
 * CheckVersion, CheckUpdateTask and CalculateDownloadlist are coroutines that compare versions and
 * fill the file lists; from StartDownload on, the steps are plain methods that hand over to each
 * other as finish callbacks of one shared downloader, which StartPass sets up anew for each pass.
 * m_IsOver ends the chain early: the coroutines look at it after their waits, as Dispose may have
 * come meanwhile. The lists and the stopwatch behind TakeTime are shared by the steps, so their
 * order matters. Results go to m_Outcome, notices to the screen, and to the scripts once m_Ready
 * is set.
 */
#include "src/hotupdate/hot_update_run.h"

#include "engine/core/clock.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "src/app/app_config.h"
#include "src/app/engine_game_helper.h"
#include "src/app/i_game_main.h"
#include "src/base/log/progress_line.h"
#include "src/base/tasks/task_manager.h"
#include "src/hotupdate/downloaders/in_game_downloader.h"
#include "src/hotupdate/hot_update_log.h"
#include "src/hotupdate/hot_update_report.h"
#include "src/hotupdate/k4v_patch_manager.h"
#include "src/resource/resource_manager.h"

namespace HotUpdate {

using Notice = UpdateCallbackType;
using CheckResult = HotUpdateVersionCheckResult;

namespace {
// Dividing as double keeps the fraction that whole numbers would drop: 2345 gives "2.345".
std::string Seconds(int64_t milliseconds)
{
    return tessel::Format("{0:F3}", double(milliseconds) / 1000);
}
} // namespace

// The screen is dereferenced while the members are built, so it must not be null. The manager and
// the outcome are kept as references and have to outlive the run.
HotUpdateRun::HotUpdateRun(HotUpdateManager& manager, HotUpdateOutcome& outcome,
                           std::shared_ptr<HotUpdateUICSCallback> screen)
    : m_Screen(std::move(screen)),
      m_Manifest(m_Version, *m_Screen),
      m_Config(m_Version, *m_Screen),
      m_Manager(manager),
      m_Outcome(outcome)
{
}

void HotUpdateRun::Start()
{
    // Prepare calls shared_from_this, so the run must already be owned by a shared_ptr here; this
    // cannot be called from the constructor.
    TaskManager::Instance()->StartTask(Prepare());
}

void HotUpdateRun::Dispose()
{
    // Set before the services are stopped, so that a coroutine resuming later, or a late answer to
    // a box, finds the run over and does nothing more.
    m_IsOver = true;
    m_Download.Dispose();
    if (m_UnZip)
        m_UnZip->Dispose();
}

void HotUpdateRun::Update(float delta)
{
    if (m_AppDownload)
        m_AppDownload->Update();
    m_Download.Update(delta);
    // Tested after the downloader's update, since a callback from there may have disposed of the
    // run. The configuration is updated only together with an enabled first-application step.
    if (!m_IsOver && m_FirstApp && m_FirstApp->IsEnabled()) {
        m_Config.Update(delta);
        m_FirstApp->Update(delta);
    }
    if (m_UnZip)
        m_UnZip->Update();
}

void HotUpdateRun::NotifyCSUI(UpdateCallbackType type, const std::string& param)
{
    m_Screen->OnNotice(type, param, nullptr);
}

tessel::Routine HotUpdateRun::Prepare()
{
    const auto self = shared_from_this(); // as long as it waits
    NotifyCSUI(Notice::RequestVersionServer);
    co_await m_Version.Prepare();
    if (m_IsOver)
        co_return;
    // Finish raises the count, so this holds from the second completed update on. The run then
    // ends with false, the same value that Finish passes when nothing was downloaded.
    if (m_Manager.m_UpdatedCount > 0 && !m_Version.EnableMultiHotUpdate()) {
        ProgressLine::Log(kHotUpdateLog, "Prepare, second check return,cause disable multi hotupdate");
        m_Manager.OnFinish(false);
        co_return;
    }
    // Maintenance and the verify version have notices of their own, and any other failure gets the
    // general one. The text starts with 2 here and with 3 in CheckVersion, which tells the two
    // failing steps apart.
    if (const HotUpdateStatus status = m_Version.PrepareRet(); status != HoutUpdateStatus_OK) {
        NotifyCSUI(status == HoutUpdateStatus_Server_Maintain   ? Notice::VersionServerErrorMaintain
                   : status == HoutUpdateStatus_IsVerifyVersion ? Notice::VersionServerErrorIsVerify
                                                                : Notice::VersionServerError,
                   tessel::Format("[{0}, {1}]", 2, NameOf(status)));
        co_return;
    }
    InGameDownloader::InjectArgs(m_Version.ResUrl(), m_Version.RedirectOptimizePeriod());
    ProgressLine::Log(kHotUpdateLog,
                      "更新GameMain状态到EGameMainState.CheckHotUpdate，该log一次更新过程中只会打印一次");
    if (IGameMain* main = IGameMain::Instance())
        main->SwitchToCheckHotUpdateState();
    NotifyCSUI(Notice::CheckVersion);
    // CheckVersion leaves this value standing on its early exits, an invalid comparison or a
    // missing server manifest, so the test after it stops the run there too.
    m_Outcome.m_VersionCheckRes = CheckResult::Invalid;
    co_await CheckVersion();
    if (m_IsOver)
        co_return;
    if (m_Outcome.m_VersionCheckRes != CheckResult::UpdateRes)
        co_return; // a box holds the player
    // The result is dropped on purpose: the stopwatch starts at 0, so the first call would give
    // the clock's whole running time.
    TakeTime();
    // Has to exist before the first-application processor, which takes a reference to it.
    m_UnZip = std::make_unique<UnZipService>(HotUpdateConfig::MaxUnZipThreadCount, HotUpdateConfig::MaxUnZipRetryCount,
                                             HotUpdateConfig::ThreadSleepTimeWhenError,
                                             HotUpdateConfig::HotUpdateCfgDirPath(), HotUpdateConfig::HotUpdatePath());
    m_FirstApp = std::make_unique<FirstAppProcessor>(*m_Screen, m_Config, m_Version, m_Manifest, m_Download, *m_UnZip);
    m_Download.Reset(m_Version.ResUrl(), HotUpdateConfig::HotUpdatePath(), m_Version.RedirectOptimizePeriod(), false, 0,
                     0);
    TaskManager::Instance()->StartTask(CheckUpdateTask());
}

// Decides what kind of update follows. Local resources that are too high win over everything else
// and stop the player; then an application version that is not Normal leads to the application
// download; what remains is a resource update. Only this last result lets Prepare go on.
tessel::Routine HotUpdateRun::CheckVersion()
{
    const AppVersionCheckResult app = m_Version.CheckAppUpdate();
    m_Outcome.m_ResCheckResult = m_Version.CheckResUpdate();
    if (app == AppVersionCheckResult::Invalid || m_Outcome.m_ResCheckResult == ResVersionCheckResult::Invalid) {
        NotifyCSUI(Notice::FatalError, tessel::Format("[{0}, {1}]", 3, int(m_Outcome.m_VersionCheckRes)));
        co_return;
    }
    IGameMain* main = IGameMain::Instance();
    // With this switch on, LocalTooHigh becomes LocalTooLow in any case, and so does Equal if the
    // first-application zips are done. Equal without them stays Equal, so that the zips come
    // first.
    if (main && main->appConfig() && main->appConfig()->GetGameConfig("ForceHotupdate", "false") == "true") {
        // Indexed with the enum's value, so the names must stay in the order of
        // ResVersionCheckResult.
        constexpr const char* names[] = {"Invalid", "Equal", "LocalTooHigh", "LocalTooLow"};
        LogWrapper::LogWarning("[ForceHotupdate] 注意：AppConfig里配置了无视资源版本号强制热更！！！！",
                               names[int(m_Outcome.m_ResCheckResult)]);
        const bool hasZips = ConfigService::HasFirstAppDone();
        if (m_Outcome.m_ResCheckResult == ResVersionCheckResult::Equal)
            LogWrapper::LogWarning(hasZips ? "[ForceHotupdate] 资源版本号相同，下载过首包了，热更"
                                           : "[ForceHotupdate] 资源版本号相同但是没下载过首包，先下载首包");
        // LocalTooLow is what makes the code below fetch the server's manifest and
        // CalculateDownloadlist merge it; changing the result here is all that forcing takes.
        if (m_Outcome.m_ResCheckResult == ResVersionCheckResult::LocalTooHigh || hasZips)
            m_Outcome.m_ResCheckResult = ResVersionCheckResult::LocalTooLow;
    }
    if (m_Outcome.m_ResCheckResult == ResVersionCheckResult::LocalTooHigh) {
        m_Outcome.m_VersionCheckRes = CheckResult::CannotEnter;
        NotifyCSUI(Notice::LocalResTooHigh, "流程：本地资源版本过高，提示卸载重装");
    } else if (app == AppVersionCheckResult::Normal) {
        // Equal versions skip the manifest request but still end as UpdateRes, so the local files
        // are checked and missing ones downloaded even without a new release.
        if (m_Outcome.m_ResCheckResult == ResVersionCheckResult::LocalTooLow) {
            NotifyCSUI(Notice::GetManifest);
            co_await m_Manifest.RequestServerManifest(m_Version.ServerResVersion());
            if (m_IsOver)
                co_return;
            if (!m_Manifest.HasServerManifest()) { // the release may have been replaced meanwhile
                // The retry goes to the manager and starts from the version query, because asking
                // again for the same manifest would not help if the release has changed.
                m_Screen->OnNoticeGetManifestError("Get Manifest error," + m_Version.ResManifestUrl(),
                                                   {&m_Manager, &HotUpdateManager::RetryGetVersion});
                co_return;
            }
        }
        m_Outcome.m_VersionCheckRes = CheckResult::UpdateRes;
    } else {
        m_Outcome.m_VersionCheckRes = CheckResult::UpdateApp;
        // Runs beside the chain: Prepare stops after this result, and Update keeps driving the
        // application download.
        m_AppDownload = std::make_unique<HotUpdate::AppDownloadService>(
            m_Manager, *m_Screen, app, m_Version.AppUrl(), m_Version.AppSize(), m_Version.AppForceFullUpdate());
    }
}

tessel::Routine HotUpdateRun::CheckUpdateTask()
{
    const auto self = shared_from_this();
    // Paired with OnNecessaryUpdateEnd, which NecessaryFinish calls when the necessary files are
    // there.
    ManifestService::OnNecessaryUpdateStart();
    // Invalid again while the lists are worked out; it returns to UpdateRes only when they are
    // complete, so a failure in between leaves no stale permission.
    m_Outcome.m_VersionCheckRes = CheckResult::Invalid;
    // Stays false both when an exception cuts the work short and when the first-application step
    // reports a failed end, so one notice below serves both.
    bool isPrepared = false;
    try {
        co_await CalculateDownloadlist();
        if (!m_IsOver)
            co_await m_FirstApp->Prepare(false, CalculateSize(m_HighDownloadList) + CalculateSize(m_DownloadList));
        isPrepared = !m_FirstApp->IsEndFail();
    } catch (const std::exception& e) {
        // Only logged here. The notice waits until m_IsOver has been looked at, so that a disposed
        // run shows no error box.
        LogWrapper::LogError(kHotUpdateLog, "CalculateDownloadlist:", e.what());
    }
    if (m_IsOver)
        co_return;
    if (!isPrepared) {
        NotifyCSUI(Notice::FatalError, "CheckUpdateTask occur fatal error in CalculateDownloadlist");
        co_return;
    }
    m_Outcome.m_VersionCheckRes = CheckResult::UpdateRes;
    // True means that nobody has to be asked and the download starts at once. After false there is
    // nothing to do here: either the player's answer calls StartDownload, or the space box has
    // ended the attempt.
    if (CheckBeforeDownload(m_FirstApp->GetDownloadByte(m_HighDownloadList, m_DownloadList),
                            m_FirstApp->GetDiskSpaceUseByte(m_HighDownloadList, m_DownloadList),
                            {this, &HotUpdateRun::StartDownload}))
        StartDownload();
}

tessel::Routine HotUpdateRun::CalculateDownloadlist()
{
    ResourceManager::Instance()->TrustDownloads(); // they are looked through below
    const auto& manifest = ResourceManager::Instance()->LocalManifest();
    // Done before the merge, on the manifest as it was loaded; there may be none yet.
    const bool hadPatchDamaged = manifest && K4vPatchManager::ForgetDamaged(*manifest);
    bool hadPatchDeleted = false;
    // Only in this case did CheckVersion request a server manifest, so there is nothing to merge
    // otherwise.
    if (m_Outcome.m_ResCheckResult == ResVersionCheckResult::LocalTooLow)
        m_Manifest.MergeWithServerManifest(hadPatchDeleted);
    co_await m_Manifest.CheckLocalManifest();
    if (m_IsOver)
        co_return;
    // Gives two lists: the necessary files are written into the argument, the others are returned.
    m_DownloadList = ManifestService::GetDownloadlist(m_HighDownloadList);
    ProgressLine::Log(kHotUpdateLog, m_Outcome.m_ResCheckResult == ResVersionCheckResult::LocalTooLow
                                         ? "流程：本地资源版本过低，检查热更"
                                         : "流程：本地资源版本相同，检查热更");
    m_DownloadPatchList = ManifestService::GetPatchUpdate(m_DownloadList);
    // The patch pass is also needed with an empty list: if an old patch was damaged or deleted,
    // PatchFinish must still save the patch info again and reload.
    m_NeedUpdatePatch = hadPatchDamaged || hadPatchDeleted || !m_DownloadPatchList.empty();
}

// Returns true if the caller may go on at once. On false a box is shown, and the callback runs
// only if the player agrees and the space suffices. A download of 0 bytes skips both questions but
// not the space check.
bool HotUpdateRun::CheckBeforeDownload(uint64_t downloadSizeInByte, uint64_t checkLocalSpaceSizeInByte,
                                       tessel::Delegate<void()> callback)
{
    const float megabytes = EngineGameHelper::ConvertByteToMB(downloadSizeInByte);
    // The space is measured when the player answers, not when the box appears, as it may have
    // changed in between.
    const auto confirm = [weak = weak_from_this(), checkLocalSpaceSizeInByte, callback] {
        const auto self = weak.lock(); // the screen stays longer than the run
        if (self && !self->m_IsOver && self->CheckLocalSpace(checkLocalSpaceSizeInByte))
            callback();
    };
    // Any state but 2 is treated as not being on Wi-Fi, and the player is asked first.
    if (downloadSizeInByte != 0 && EngineGameHelper::GetNetworkConnectedState() != 2) {
        ReportHotUpdate("MobileNetHotupdate");
        m_Screen->OnNoticeNotUseWifi(megabytes, confirm);
        return false;
    }
    if (downloadSizeInByte != 0 && ResourceManager::Instance()->IsAppleVerify) {
        m_Screen->OnNoticeBeginDownload(megabytes, confirm);
        return false;
    }
    if (downloadSizeInByte != 0)
        ReportHotUpdate("WifiHotupdate");
    return CheckLocalSpace(checkLocalSpaceSizeInByte);
}

bool HotUpdateRun::CheckLocalSpace(uint64_t sizeInByte)
{
    const float megabytes = EngineGameHelper::ConvertByteToMB(sizeInByte);
    LogWrapper::LogDebug(kHotUpdateLog, "CheckLocalSpace,sizeInByte=", sizeInByte, ",sizeInMB=", megabytes,
                         ",localFreeSpace=", EngineGameHelper::GetFreeSpace());
    // The extra byte keeps the request above zero: with nothing to download it still asks for 1
    // byte.
    if (EngineGameHelper::IsSpaceEnough(sizeInByte + 1))
        return true;
    ReportHotUpdate("DiskSpaceIsFull");
    m_Screen->OnNoticeSpaceNotEnough(megabytes);
    // The callers stop on false and nothing here tries again by itself.
    return false;
}

void HotUpdateRun::StartDownload()
{
    NotifyCSUI(Notice::StartDownloadNecessaryRes);
    m_Screen->OnHighResProgressInfo(0); // the manifest's end stood there
    // Restarts the stopwatch, so that the time logged in NecessaryFinish leaves out the list
    // calculation and the player's thinking time.
    TakeTime();
    ProgressLine::Log(kHotUpdateLog, "本次必要资源预计下载大小： DownloadCount=", m_HighDownloadList.size(),
                      ", DownloadSize=", SizeText(m_HighDownloadList));
    StartPass({.m_Files = m_HighDownloadList,
               .m_StartEvent = "StartDownloadNecessaryRes",
               .m_Progress = &ICSCallBackInterface::OnHighResProgressInfo,
               .m_Finish = &HotUpdateRun::NecessaryFinish,
               .m_FailNotice = Notice::NecessaryResDownloadError,
               .m_Fail = {.m_Event = "NecessaryFinish_Fail", .m_Text = "NecessaryFail"},
               .m_Fatal = {.m_Event = "NecessaryFinish_FatalError", .m_Text = "Necessary Download occur fatal error"}});
}

void HotUpdateRun::NecessaryFinish()
{
    m_Screen->OnHighResProgressInfo(1);
    m_Outcome.m_State = HotUpdateState::NecessaryFinish;
    if (!m_Manifest.OnNecessaryUpdateEnd()) {
        ReportHotUpdate("NecessaryFinish_Error");
        return NotifyCSUI(Notice::FatalError, "OnNecessaryUpdateEnd occur fatal error in NecessaryFinish");
    }
    // StartPass reports the start only for a list with files, so the success event is held to the
    // same condition and the two stay in step.
    if (!m_HighDownloadList.empty())
        ReportHotUpdate("NecessaryFinish_Success");
    NotifyCSUI(Notice::EndDownloadNecessaryRes);
    ProgressLine::Log(kHotUpdateLog, "必要资源更新完成, elapsed ", Seconds(TakeTime()), "s,");
    // Without patch work the chain goes straight to the first-application step, and PatchFinish is
    // never reached.
    if (!m_NeedUpdatePatch)
        return DoFirstAppUpdateProcess();
    NotifyCSUI(Notice::StartDownloadPatchRes);
    m_Screen->OnPatchProgressInfo(0);
    ProgressLine::Log(kHotUpdateLog, "本次补丁预计下载大小： DownloadCount=", m_DownloadPatchList.size(),
                      ", DownloadSize=", SizeText(m_DownloadPatchList));
    StartPass({.m_Files = m_DownloadPatchList,
               .m_StartEvent = "StartDownloadPatchRes",
               .m_Progress = &ICSCallBackInterface::OnPatchProgressInfo,
               .m_Finish = &HotUpdateRun::PatchFinish,
               .m_FailNotice = Notice::PatchDownloadError,
               .m_Fail = {.m_Event = "Patch_PatchFail", .m_Text = "PatchFail"},
               .m_Fatal = {.m_Event = "Patch_PatchFatalError", .m_Text = "Patch Download occur fatal error"}});
}

void HotUpdateRun::PatchFinish()
{
    m_Screen->OnPatchProgressInfo(1); // it may have come between two reports
    m_Outcome.m_State = HotUpdateState::PatchFinish;
    NotifyCSUI(Notice::EndDownloadPatchRes);
    ProgressLine::Log(kHotUpdateLog, "补丁下载完成, elapsed ", Seconds(TakeTime()), "s",
                      ",ConcurrentNum=", m_Download.MaxConcurrentNum);
    ProgressLine::Log(kHotUpdateLog, "PatchFinish, start save patch info");
    // The order is patch info, marks in the manifest, manifest on disk, loading. If the first save
    // fails, nothing is marked and the manifest is not saved either.
    bool saved = K4vPatchManager::SavePatchInfo(m_DownloadPatchList);
    if (saved) // marked only now: a patch that is not in the saved list would never be loaded
        for (const DownloadablePtr& patch : m_DownloadPatchList)
            ManifestService::DirtyManifestOnDownloadedOne(patch->Name());
    // No version is passed yet; Finish hands over the server's version once the remaining files
    // have arrived.
    if (!saved || !ManifestService::SaveManifestImmediately(std::nullopt)) {
        ReportHotUpdate("PatchUpdateFinish_SaveError");
        return NotifyCSUI(Notice::FatalError, "PatchFinish Error, SavePatch");
    }
    ProgressLine::Log(kHotUpdateLog, "PatchFinish, end save patch info");
    if (!m_DownloadPatchList.empty())
        ReportHotUpdate("PatchUpdateFinish_Success");
    K4vPatchManager::Instance()->LoadPatchs();
    DoFirstAppUpdateProcess();
}

// A disabled step passes straight on with false. Otherwise the processor gets two ways out, going
// on or a new version query, and a false result means that it could not begin.
void HotUpdateRun::DoFirstAppUpdateProcess()
{
    if (!m_FirstApp->IsEnabled())
        ContinueDoResUpdate(false);
    else if (!m_FirstApp->CheckFirstAppUpdate({this, &HotUpdateRun::ContinueDoResUpdate},
                                              {&m_Manager, &HotUpdateManager::RetryGetVersion}))
        NotifyCSUI(Notice::FatalError, "CheckFirstAppUpdate occur fatal error in NecessaryFinish");
}

void HotUpdateRun::ContinueDoResUpdate(bool doFirstAppUpdate)
{
    if (m_FirstApp->IsEnabled()) {
        const std::string seconds = Seconds(TakeTime());
        ProgressLine::Log(kHotUpdateLog, "首包下载完成, elapsed ", seconds, "s, doFirstAppUpdate=", doFirstAppUpdate);
        // The time in seconds, then size and number of unpacked zips joined by a space in one
        // parameter. The same pair goes out under two categories.
        const std::vector<std::string> params{seconds,
                                              m_Screen->GetDownloadSizeString(m_FirstApp->DownloadSizeInByte()) + " " +
                                                  std::to_string(m_FirstApp->UnZipCount())};
        ReportHotUpdate("FirstAppUpdateFinish", params);
        UAReportHelper::ReportCustomEvent("Login", "FirstAppUpdateFinish", params);
    }
    m_HadFirstAppProgress = doFirstAppUpdate;
    // Takes the necessary files of the new query. m_HighDownloadList must not be overwritten with
    // them, because the reload flag and the total size below still need what was downloaded at the
    // start.
    DownloadList ignored;
    m_DownloadList = ManifestService::GetDownloadlist(ignored); // what came meanwhile drops out
    m_Outcome.m_NeedReloadLuaState =
        doFirstAppUpdate || !m_HighDownloadList.empty() || !m_DownloadList.empty() || m_Manifest.HasReplacedDownloads();
    m_UIProgressTotalDownloadSizeInByte = CalculateSize(m_DownloadList);
    // The first-application step may have filled the disk since CheckBeforeDownload measured it,
    // so the space is checked again when that step is enabled.
    if (m_FirstApp->IsEnabled() && !CheckLocalSpace(m_UIProgressTotalDownloadSizeInByte))
        return;
    // With 30 MB still to come and 12 MB of necessary files already fetched, the progress total is
    // 30 MB and this one 42 MB.
    m_TotalDownloadSizeInByte = m_UIProgressTotalDownloadSizeInByte + CalculateSize(m_HighDownloadList);
    ProgressLine::Log(kHotUpdateLog, "本次热更预计下载数量： ", m_DownloadList.size(), ", 本次热更预计下载大小： ",
                      SizeText(m_DownloadList));
    // The first-application processor was given this same downloader, so address and folder are
    // set again before the last pass.
    m_Download.Reset(m_Version.ResUrl(), HotUpdateConfig::HotUpdatePath(), m_Version.RedirectOptimizePeriod(), false, 0,
                     0);
    ResourceManager::Instance()->SetReplacedAside(m_DownloadList.empty()); // or new scripts would get the old screens
    // Set before the pass starts: its failure callbacks read the flag when they run, and tell the
    // scripts as well from now on.
    m_Outcome.m_Ready = true;
    ProgressLine::Log(kHotUpdateLog, "Ready, Lua State Can Start");
    NotifyCSUI(Notice::StartDownloadRes);
    m_Manager.NotifyLuaUI(UpdateResCallbackType::Downloading);
    StartPass({.m_Files = m_DownloadList,
               .m_StartEvent = "StartDownloadRes",
               .m_Progress = &ICSCallBackInterface::OnHighResProgressInfo, // who has signed in waits for it
               .m_Finish = &HotUpdateRun::Finish,
               .m_FailNotice = Notice::DownloadError,
               .m_Fail = {.m_Event = "PassHotUpdate_Fail", .m_Text = "download Fail"},
               .m_Fatal = {.m_Event = "PassHotUpdate_Error", .m_Text = "Hotupdate Download occur fatal error"}});
}

void HotUpdateRun::Finish()
{
    // Taken once and kept, since a second call would start a new interval and the event below
    // needs the same number.
    const int64_t time = TakeTime();
    ProgressLine::Log(kHotUpdateLog, "热更下载完成, 后续下载elapsed ", Seconds(time), "s",
                      ",ConcurrentNum=", m_Download.MaxConcurrentNum);
    ProgressLine::Log(kHotUpdateLog, "热更系统全部完成~ ",
                      ",首包下载大小=", m_Screen->GetDownloadSizeString(m_FirstApp->DownloadSizeInByte()),
                      ",首包解压数量=", m_FirstApp->UnZipCount(),
                      ",热更下载总大小=", m_Screen->GetDownloadSizeString(m_TotalDownloadSizeInByte));
    if (!ManifestService::SaveManifestImmediately(m_Version.ServerResVersion()))
        return NotifyCSUI(Notice::FatalError, "SaveManifestImmediately occur fatal error when Hotupdate Finish");
    // Takes back the false that ContinueDoResUpdate set for a list with files; with an empty list
    // it was already true.
    if (!m_DownloadList.empty())
        ResourceManager::Instance()->SetReplacedAside(true);
    m_Outcome.m_State = HotUpdateState::Finish; // the scripts may ask as they hear of it
    m_Manager.NotifyLuaUI(UpdateResCallbackType::Finish);
    // Prepare of a later run reads this count to decide whether another update is allowed.
    ++m_Manager.m_UpdatedCount;
    if (!m_DownloadList.empty())
        ReportHotUpdate("PassHotUpdate_Success", {std::to_string(m_TotalDownloadSizeInByte), std::to_string(time)});
    // Stays the last call, as the manager may let go of the run here. True tells it that files
    // were downloaded or the first-application step did something.
    m_Manager.OnFinish(m_HadFirstAppProgress || m_TotalDownloadSizeInByte != 0);
}

// Replaces the downloader's callbacks, so a pass may start only when the one before has ended. The
// lambdas copy the pass, because the argument is a temporary; its file list is a reference and
// therefore has to be one of the run's own members.
void HotUpdateRun::StartPass(const Pass& pass)
{
    m_Download.onDownloadedOneCallback = DirtyManifestOnDownloadedOne;
    m_Download.onFinishCallback = {this, pass.m_Finish};
    m_Download.onFailCallback = [this, pass] {
        ReportHotUpdate(pass.m_Fail.m_Event);
        NotifyCSUI(pass.m_FailNotice, pass.m_Fail.m_Text);
        if (m_Outcome.m_Ready) // the scripts may have closed the screen
            m_Manager.NotifyLuaUI(UpdateResCallbackType::DownloadError);
    };
    m_Download.onFatalCallback = [this, pass] {
        ReportHotUpdate(pass.m_Fatal.m_Event);
        NotifyCSUI(Notice::FatalError, pass.m_Fatal.m_Text);
        if (m_Outcome.m_Ready)
            m_Manager.NotifyLuaUI(UpdateResCallbackType::DownloadError);
    };
    m_Download.onProgressByFileCallback = [this, show = pass.m_Progress](float progress) {
        (*m_Screen.*show)(progress);
    };
    if (!pass.m_Files.empty())
        ReportHotUpdate(pass.m_StartEvent);
    // Called for an empty list too, because the finish callback is what carries the chain on.
    m_Download.StartDownload(pass.m_Files);
}

// False for an object that is no FileMeta or whose size on disk is wrong.
bool HotUpdateRun::DirtyManifestOnDownloadedOne(const DownloadablePtr& obj)
{
    const auto meta = std::dynamic_pointer_cast<FileMeta>(obj);
    if (!meta || !HotUpdateResVerify(*meta))
        return false;
    // A patch is accepted here without being marked in the manifest; PatchFinish marks it after
    // the patch info is saved.
    return meta->IsPatch() || ManifestService::DirtyManifestOnDownloadedOne(meta->Name());
}

std::string HotUpdateRun::SizeText(const DownloadList& files) const
{
    return m_Screen->GetDownloadSizeString(CalculateSize(files));
}

int64_t HotUpdateRun::TakeTime()
{
    const int64_t now = tessel::Clock::Nanoseconds();
    // The exchange returns the old mark and stores the new one in a single step. A mark at
    // 5,000,000,000 and a clock at 7,345,000,000 nanoseconds give 2345, and the next interval
    // starts at the latter.
    return (now - std::exchange(m_TimeWatch, now)) / 1'000'000;
}

bool HotUpdateResVerify(const IDownloadableObj& file)
{
    // A file counts as complete when its size on disk equals the expected length: 999 bytes where
    // 1000 are expected give false.
    return tessel::Files::Size(DownloadManager::PathOf(HotUpdateConfig::HotUpdatePath(), file)) == file.Len();
}

} // namespace HotUpdate
