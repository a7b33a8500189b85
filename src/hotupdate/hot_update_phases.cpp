// The phases of the hot update, in their order.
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
#include "src/hotupdate/hot_update_manager.h"
#include "src/hotupdate/hot_update_report.h"
#include "src/hotupdate/hot_update_services.h"
#include "src/hotupdate/k4v_patch_manager.h"
#include "src/resource/resource_manager.h"

namespace HotUpdate {

using Notice = UpdateCallbackType;
using CheckResult = HotUpdateVersionCheckResult;

namespace {
// Dividing as double keeps the fraction: 1500 ms comes out as "1.500", where integer division
// would have given 1.
std::string Seconds(int64_t milliseconds)
{
    return tessel::Format("{0:F3}", double(milliseconds) / 1000);
}
} // namespace

// Runs once per update. It either reports the update as closed straight away or builds fresh
// services and hands over to the Prepare coroutine, from which each later phase starts the next.
void HotUpdateManager::Init()
{
    // A set m_Services is the mark of a running update, so a second call is refused before it can
    // reset any flags.
    if (m_Services) {
        LogWrapper::LogError(kHotUpdateLog, "Init, a hot update is under way");
        return;
    }
    IGameMain* main = IGameMain::Instance();
    // When the game is offline or hot update is switched off, the game counts as ready at once.
    // The observer still gets its finish call, with false because nothing was downloaded, and no
    // services are created.
    if ((main && main->GetOffline()) || !HotUpdateConfig::IsEnableHotUpdate()) {
        m_VersionCheckRes = CheckResult::CloseHotUpdate;
        m_Ready = true;
        LogWrapper::LogInfo(kHotUpdateLog, "CloseHotUpdate");
        if (m_LifecycleObserver)
            m_LifecycleObserver->OnHotUpdateFinish(false);
        return;
    }
    LogWrapper::LogDebug(kHotUpdateLog, "Init");
    m_State = HotUpdateState::Init;
    // Clears what an earlier run left behind. m_UpdatedCount is deliberately not among these,
    // since Prepare needs it to recognise a repeated update.
    m_Ready = m_HadFirstAppProgress = m_NeedReloadLuaState = m_NeedUpdatePatch = false;
    // The callback object has to exist before the services, which are constructed with it.
    m_LaunchScreen = m_CSCallBack = HotUpdateUICSCallback::Open(*this);
    m_Services = std::make_shared<HotUpdateServices>(m_CSCallBack);
    TaskManager::Instance()->StartTask(Prepare(m_Services));
}

// Takes the services by value, so the coroutine holds its own reference across every wait.
// Comparing that reference with m_Services afterwards tells whether this run is still the current
// one.
tessel::Routine HotUpdateManager::Prepare(Services services)
{
    VersionService& version = services->m_Version;
    NotifyCSUI(Notice::RequestVersionServer);
    co_await version.Prepare();
    // During the wait the update may have been ended or replaced. A stale run leaves silently,
    // without notices or changes to the shared state.
    if (services != m_Services)
        co_return;
    // A completed update raises m_UpdatedCount, so from the second run on the version service must
    // permit repeated updates. Otherwise the run ends here normally, reported as having had no
    // progress.
    if (m_UpdatedCount > 0 && !version.EnableMultiHotUpdate()) {
        ProgressLine::Log(kHotUpdateLog, "Prepare, second check return,cause disable multi hotupdate");
        OnFinish(false);
        co_return;
    }
    // Maintenance and verify versions get notices of their own, and other failures share the
    // general one. The 2 in the text tells this step apart from the version check below, which
    // uses 3. The update is not finished here: m_Services stays set.
    if (const HotUpdateStatus status = version.PrepareRet(); status != HoutUpdateStatus_OK) {
        NotifyCSUI(status == HoutUpdateStatus_Server_Maintain   ? Notice::VersionServerErrorMaintain
                   : status == HoutUpdateStatus_IsVerifyVersion ? Notice::VersionServerErrorIsVerify
                                                                : Notice::VersionServerError,
                   tessel::Format("[{0}, {1}]", 2, NameOf(status)));
        co_return;
    }
    InGameDownloader::InjectArgs(version.ResUrl(), version.RedirectOptimizePeriod());
    ProgressLine::Log(kHotUpdateLog,
                      "更新GameMain状态到EGameMainState.CheckHotUpdate，该log一次更新过程中只会打印一次");
    if (IGameMain* main = IGameMain::Instance())
        main->SwitchToCheckHotUpdateState();
    NotifyCSUI(Notice::CheckVersion);
    // CheckVersion reports only through this field, so it is reset first. If it is still Invalid
    // afterwards, the check came to no decision.
    m_VersionCheckRes = CheckResult::Invalid;
    co_await CheckVersion(services);
    if (services != m_Services)
        co_return;
    if (m_VersionCheckRes == CheckResult::Invalid)
        NotifyCSUI(Notice::FatalError, tessel::Format("[{0}, {1}]", 3, int(m_VersionCheckRes)));
    // Also catches Invalid, whose notice has just been sent. For UpdateApp and CannotEnter,
    // CheckVersion has already set up the app download or sent its notice.
    if (m_VersionCheckRes != CheckResult::UpdateRes)
        co_return; // a box holds the player
    TakeTime();
    // The unzip service must be created before the first-app processor, whose constructor
    // dereferences the pointer.
    services->m_UnZip =
        std::make_unique<UnZipService>(HotUpdateConfig::MaxUnZipThreadCount, HotUpdateConfig::MaxUnZipRetryCount,
                                       HotUpdateConfig::ThreadSleepTimeWhenError,
                                       HotUpdateConfig::HotUpdateCfgDirPath(), HotUpdateConfig::HotUpdatePath());
    services->m_FirstApp = std::make_unique<FirstAppProcessor>(
        *m_CSCallBack, services->m_Config, version, services->m_Manifest, services->m_Download, *services->m_UnZip);
    services->m_Download.Reset(version.ResUrl(), HotUpdateConfig::HotUpdatePath(), version.RedirectOptimizePeriod(),
                               false, 0, 0);
    TaskManager::Instance()->StartTask(CheckUpdateTask(services));
}

// Turns the app and resource comparisons into one m_VersionCheckRes: CannotEnter, UpdateRes or
// UpdateApp. It also leaves m_ResCheckResult behind, which CalculateDownloadlist later uses to
// choose between merging the server manifest and using the local one.
tessel::Routine HotUpdateManager::CheckVersion(Services services)
{
    VersionService& version = services->m_Version;
    const AppVersionCheckResult app = version.CheckAppUpdate();
    m_ResCheckResult = version.CheckResUpdate();
    // Leaving m_VersionCheckRes at Invalid is the failure signal; Prepare turns it into a fatal
    // notice.
    if (app == AppVersionCheckResult::Invalid || m_ResCheckResult == ResVersionCheckResult::Invalid)
        co_return;
    IGameMain* main = IGameMain::Instance();
    if (main && main->appConfig() && main->appConfig()->GetGameConfig("ForceHotupdate", "false") == "true") {
        // Indexed by the numeric value of the enum, so the order here must follow
        // ResVersionCheckResult, and a new value there needs a name here.
        constexpr const char* names[] = {"Invalid", "Equal", "LocalTooHigh", "LocalTooLow"};
        LogWrapper::LogWarning("[ForceHotupdate] 注意：AppConfig里配置了无视资源版本号强制热更！！！！",
                               names[int(m_ResCheckResult)]);
        const bool hasZips = ConfigService::HasFirstAppDone();
        if (m_ResCheckResult == ResVersionCheckResult::Equal)
            LogWrapper::LogWarning(hasZips ? "[ForceHotupdate] 资源版本号相同，下载过首包了，热更"
                                           : "[ForceHotupdate] 资源版本号相同但是没下载过首包，先下载首包");
        // With forcing on, a local version that is too high is always treated as too low. An equal
        // version is changed only if the first-app download was done before; without it the result
        // stays Equal, so no server manifest is requested and the first-app download goes first.
        if (m_ResCheckResult == ResVersionCheckResult::LocalTooHigh || hasZips)
            m_ResCheckResult = ResVersionCheckResult::LocalTooLow;
    }
    // Tested before the app result, so resources that are too new stop the player even when an app
    // update is also available.
    if (m_ResCheckResult == ResVersionCheckResult::LocalTooHigh) {
        m_VersionCheckRes = CheckResult::CannotEnter;
        NotifyCSUI(Notice::LocalResTooHigh, "流程：本地资源版本过高，提示卸载重装");
    } else if (app == AppVersionCheckResult::Normal) {
        m_VersionCheckRes = CheckResult::UpdateRes;
        // Only this case needs the server manifest. CalculateDownloadlist merges it under the same
        // condition, so the two tests must stay in step.
        if (m_ResCheckResult == ResVersionCheckResult::LocalTooLow) {
            NotifyCSUI(Notice::GetManifest);
            co_await services->m_Manifest.RequestServerManifest(version.ServerResVersion());
        }
    } else {
        m_VersionCheckRes = CheckResult::UpdateApp;
        services->m_AppDownload = std::make_unique<HotUpdate::AppDownloadService>(
            *this, *m_CSCallBack, app, version.AppUrl(), version.AppSize(), version.AppForceFullUpdate());
    }
}

// Works out what to download and asks for consent where needed. The file lists come first, then
// the first-app preparation, and only then the sizes, which draw on both.
tessel::Routine HotUpdateManager::CheckUpdateTask(Services services)
{
    FirstAppProcessor& firstApp = *services->m_FirstApp;
    ManifestService::OnNecessaryUpdateStart();
    // Back to Invalid while the lists are being built; UpdateRes is set again only once they are
    // complete.
    m_VersionCheckRes = CheckResult::Invalid;
    const bool listed = CalculateDownloadlist();
    // A failed listing skips the preparation and falls through to the shared fatal notice below.
    if (listed)
        co_await firstApp.Prepare(false);
    // Checked before the failure test, so an abandoned run shows no error.
    if (services != m_Services)
        co_return;
    if (!listed || firstApp.IsEndFail()) {
        NotifyCSUI(Notice::FatalError, "CheckUpdateTask occur fatal error in CalculateDownloadlist");
        co_return;
    }
    firstApp.CalculateDownloadlist();
    m_VersionCheckRes = CheckResult::UpdateRes;
    // StartDownload is passed as the callback as well as called directly. A true result means
    // start now; on false, a confirmed box may start it later through the callback, so one check
    // does not start it twice.
    if (CheckBeforeDownload(firstApp.GetDownloadByte(m_HighDownloadList, m_DownloadList),
                            firstApp.GetDiskSpaceUseByte(m_HighDownloadList, m_DownloadList),
                            {this, &HotUpdateManager::StartDownload}))
        StartDownload();
}

// Fills the high-priority, ordinary and patch lists and decides whether a patch pass is needed.
// Exceptions are logged and become false, so the calling coroutine has a single failure path.
bool HotUpdateManager::CalculateDownloadlist()
{
    try {
        const auto& manifest = ResourceManager::Instance()->LocalManifest();
        // Without a local manifest there is nothing to compare with, and no patch counts as
        // damaged.
        const bool hadPatchDamaged = manifest && K4vPatchManager::ForgetDamaged(*manifest);
        bool hadPatchDeleted = false;
        // This list is filled through a reference parameter, so entries from an earlier run are
        // removed first. The other lists are assigned whole.
        m_HighDownloadList.clear();
        if (m_ResCheckResult == ResVersionCheckResult::LocalTooLow) {
            ManifestService::CheckLocalManifest();
            m_DownloadList = m_Services->m_Manifest.MergeWithServerManifest(m_HighDownloadList, hadPatchDeleted);
            ProgressLine::Log(kHotUpdateLog, "流程：本地资源版本过低，检查热更");
        } else {
            m_DownloadList = ManifestService::GetDownloadlist(m_HighDownloadList);
            ProgressLine::Log(kHotUpdateLog, "流程：本地资源版本相同，检查热更");
        }
        m_DownloadPatchList = ManifestService::GetPatchUpdate(m_DownloadList);
        // The pass can be needed with nothing to download: if one patch was deleted and the patch
        // list is empty, the flag is still true, so PatchFinish runs and saves the patch list
        // without it.
        m_NeedUpdatePatch = hadPatchDamaged || hadPatchDeleted || !m_DownloadPatchList.empty();
        return true;
    } catch (const std::exception& e) {
        LogWrapper::LogError(kHotUpdateLog, "CalculateDownloadlist:", e.what());
        return false;
    }
}

// Returns true only when the caller may start at once. False means that a box was shown, either
// asking for consent or reporting too little space.
bool HotUpdateManager::CheckBeforeDownload(uint64_t downloadSizeInByte, uint64_t checkLocalSpaceSizeInByte,
                                           tessel::Delegate<void()> callback)
{
    const float megabytes = EngineGameHelper::ConvertByteToMB(downloadSizeInByte);
    // Captures by value because the box may call it after this function has returned. Space is
    // checked at that moment, not when the question was asked.
    const auto confirm = [this, checkLocalSpaceSizeInByte, callback] {
        if (CheckLocalSpace(checkLocalSpaceSizeInByte))
            callback();
    };
    // At most one question is asked, the network one first. A download size of 0 skips both
    // questions but still goes through the space check at the end.
    if (downloadSizeInByte != 0 && EngineGameHelper::GetNetworkConnectedState() != 2) {
        ReportHotUpdate("MobileNetHotupdate");
        m_CSCallBack->OnNoticeNotUseWifi(megabytes, confirm);
        return false;
    }
    if (downloadSizeInByte != 0 && ResourceManager::Instance()->IsAppleVerify) {
        m_CSCallBack->OnNoticeBeginDownload(megabytes, confirm);
        return false;
    }
    if (downloadSizeInByte != 0)
        ReportHotUpdate("WifiHotupdate");
    return CheckLocalSpace(checkLocalSpaceSizeInByte);
}

bool HotUpdateManager::CheckLocalSpace(uint64_t sizeInByte)
{
    const float megabytes = EngineGameHelper::ConvertByteToMB(sizeInByte);
    LogWrapper::LogDebug(kHotUpdateLog, "CheckLocalSpace,sizeInByte=", sizeInByte, ",sizeInMB=", megabytes,
                         ",localFreeSpace=", EngineGameHelper::GetFreeSpace());
    // Asks for one byte more than the size, so a size of 0 still queries 1 byte.
    if (EngineGameHelper::IsSpaceEnough(sizeInByte + 1))
        return true;
    ReportHotUpdate("DiskSpaceIsFull");
    m_CSCallBack->OnNoticeSpaceNotEnough(megabytes);
    return false;
}

// First of up to three download passes. Each names the next phase as its m_Finish: necessary
// files, then patches if needed, then the remaining files after the first-app step.
void HotUpdateManager::StartDownload()
{
    NotifyCSUI(Notice::StartDownloadNecessaryRes);
    // Restarts the watch and drops the result, so that time spent waiting on a consent box is not
    // counted in the elapsed time of this pass.
    TakeTime();
    ProgressLine::Log(kHotUpdateLog, "本次必要资源预计下载大小： DownloadCount=", m_HighDownloadList.size(),
                      ", DownloadSize=", SizeText(m_HighDownloadList));
    StartPass({.m_Files = m_HighDownloadList,
               .m_StartEvent = "StartDownloadNecessaryRes",
               .m_Progress = &ICSCallBackInterface::OnHighResProgressInfo,
               .m_Finish = &HotUpdateManager::NecessaryFinish,
               .m_FailNotice = Notice::NecessaryResDownloadError,
               .m_Fail = {.m_Event = "NecessaryFinish_Fail", .m_Text = "NecessaryFail"},
               .m_Fatal = {.m_Event = "NecessaryFinish_FatalError", .m_Text = "Necessary Download occur fatal error"}});
}

void HotUpdateManager::NecessaryFinish()
{
    // Sets the bar to full, whatever the last progress callback reported.
    m_CSCallBack->OnHighResProgressInfo(1);
    m_State = HotUpdateState::NecessaryFinish;
    // Closes what OnNecessaryUpdateStart opened in CheckUpdateTask. If it fails, neither the patch
    // pass nor the first-app step is started.
    if (!m_Services->m_Manifest.OnNecessaryUpdateEnd()) {
        ReportHotUpdate("NecessaryFinish_Error");
        return NotifyCSUI(Notice::FatalError, "OnNecessaryUpdateEnd occur fatal error in NecessaryFinish");
    }
    if (!m_HighDownloadList.empty())
        ReportHotUpdate("NecessaryFinish_Success");
    NotifyCSUI(Notice::EndDownloadNecessaryRes);
    ProgressLine::Log(kHotUpdateLog, "必要资源更新完成, elapsed ", Seconds(TakeTime()), "s,");
    // The first-app step follows either way: directly from here, or from PatchFinish after the
    // patch pass.
    if (!m_NeedUpdatePatch)
        return DoFirstAppUpdateProcess();
    NotifyCSUI(Notice::StartDownloadPatchRes);
    ProgressLine::Log(kHotUpdateLog, "本次补丁预计下载大小： DownloadCount=", m_DownloadPatchList.size(),
                      ", DownloadSize=", SizeText(m_DownloadPatchList));
    StartPass({.m_Files = m_DownloadPatchList,
               .m_StartEvent = "StartDownloadPatchRes",
               .m_Progress = &ICSCallBackInterface::OnPatchProgressInfo,
               .m_Finish = &HotUpdateManager::PatchFinish,
               .m_FailNotice = Notice::PatchDownloadError,
               .m_Fail = {.m_Event = "Patch_PatchFail", .m_Text = "PatchFail"},
               .m_Fatal = {.m_Event = "Patch_PatchFatalError", .m_Text = "Patch Download occur fatal error"}});
}

// Makes the downloaded patches permanent in a fixed order: the patch list is saved, the manifest
// entries are marked, the manifest is saved, and only then are the patches loaded.
void HotUpdateManager::PatchFinish()
{
    m_State = HotUpdateState::PatchFinish;
    NotifyCSUI(Notice::EndDownloadPatchRes);
    ProgressLine::Log(kHotUpdateLog, "补丁下载完成, elapsed ", Seconds(TakeTime()), "s",
                      ",ConcurrentNum=", m_Services->m_Download.MaxConcurrentNum.load());
    ProgressLine::Log(kHotUpdateLog, "PatchFinish, start save patch info");
    bool saved = K4vPatchManager::SavePatchInfo(m_DownloadPatchList);
    if (saved) // marked only now: a patch that is not in the saved list would never be loaded
        for (const DownloadablePtr& patch : m_DownloadPatchList)
            ManifestService::DirtyManifestOnDownloadedOne(patch->Name());
    // No version is passed yet, as ordinary files are still to come. Finish passes the server
    // version once everything is downloaded.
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

void HotUpdateManager::DoFirstAppUpdateProcess()
{
    // The local reference keeps the first-app processor alive during the calls below, even if they
    // lead to the end of the update and m_Services is let go.
    const Services services = m_Services;
    if (!services->m_FirstApp->IsEnabled())
        ContinueDoResUpdate(false);
    else if (!services->m_FirstApp->CheckFirstAppUpdate({this, &HotUpdateManager::ContinueDoResUpdate}))
        NotifyCSUI(Notice::FatalError, "CheckFirstAppUpdate occur fatal error in NecessaryFinish");
}

// Starts the last pass, during which the scripts may already run. The argument tells whether the
// first-app step did any work; it is false when that step is disabled.
void HotUpdateManager::ContinueDoResUpdate(bool doFirstAppUpdate)
{
    const Services services = m_Services;
    const FirstAppProcessor& firstApp = *services->m_FirstApp;
    if (firstApp.IsEnabled()) {
        // Read once and kept, because TakeTime restarts the watch and a second call would return
        // almost nothing for the report.
        const std::string seconds = Seconds(TakeTime());
        ProgressLine::Log(kHotUpdateLog, "首包下载完成, elapsed ", seconds, "s, doFirstAppUpdate=", doFirstAppUpdate);
        const std::vector<std::string> params{seconds,
                                              m_CSCallBack->GetDownloadSizeString(firstApp.DownloadSizeInByte()) + " " +
                                                  std::to_string(firstApp.UnZipCount())};
        ReportHotUpdate("FirstAppUpdateFinish", params);
        UAReportHelper::ReportCustomEvent("Login", "FirstAppUpdateFinish", params);
    }
    m_HadFirstAppProgress = doFirstAppUpdate;
    DownloadList ignored;
    m_DownloadList = ManifestService::GetDownloadlist(ignored); // what came meanwhile drops out
    // Depends on the high-priority list as well, since those files were replaced before this point
    // and do not appear in the new m_DownloadList.
    m_NeedReloadLuaState = doFirstAppUpdate || !m_HighDownloadList.empty() || !m_DownloadList.empty();
    m_UIProgressTotalDownloadSizeInByte = CalculateSize(m_DownloadList);
    // The first-app step may have used up disk space since the first check, so it is measured
    // again. On failure m_Ready stays false and the last pass does not start.
    if (firstApp.IsEnabled() && !CheckLocalSpace(m_UIProgressTotalDownloadSizeInByte))
        return;
    // The UI total covers only this pass, while the overall total adds the necessary files: with
    // 30 MB necessary and 70 MB remaining, the UI works with 70 and the final report with 100.
    m_TotalDownloadSizeInByte = m_UIProgressTotalDownloadSizeInByte + CalculateSize(m_HighDownloadList);
    ProgressLine::Log(kHotUpdateLog, "本次热更预计下载数量： ", m_DownloadList.size(), ", 本次热更预计下载大小： ",
                      SizeText(m_DownloadList));
    const VersionService& version = services->m_Version;
    services->m_Download.Reset(version.ResUrl(), HotUpdateConfig::HotUpdatePath(), version.RedirectOptimizePeriod(),
                               false, 0, 0);
    // Set before the pass starts, so the scripts can start without waiting for the remaining
    // files.
    m_Ready = true;
    ProgressLine::Log(kHotUpdateLog, "Ready, Lua State Can Start");
    NotifyCSUI(Notice::StartDownloadRes);
    NotifyLuaUI(UpdateResCallbackType::Downloading);
    StartPass({.m_Files = m_DownloadList,
               .m_StartEvent = "StartDownloadRes",
               .m_Progress = nullptr, // the scripts ask for it
               .m_Finish = &HotUpdateManager::Finish,
               .m_FailNotice = Notice::DownloadError,
               .m_Fail = {.m_Event = "PassHotUpdate_Fail", .m_Text = "download Fail"},
               .m_Fatal = {.m_Event = "PassHotUpdate_Error", .m_Text = "Hotupdate Download occur fatal error"}});
}

void HotUpdateManager::Finish()
{
    const int64_t time = TakeTime();
    // Refers into m_Services, so it may be used only before OnFinish disposes of the update.
    const FirstAppProcessor& firstApp = *m_Services->m_FirstApp;
    ProgressLine::Log(kHotUpdateLog, "热更下载完成, 后续下载elapsed ", Seconds(time), "s",
                      ",ConcurrentNum=", m_Services->m_Download.MaxConcurrentNum.load());
    ProgressLine::Log(kHotUpdateLog, "热更系统全部完成~ ",
                      ",首包下载大小=", m_CSCallBack->GetDownloadSizeString(firstApp.DownloadSizeInByte()),
                      ",首包解压数量=", firstApp.UnZipCount(),
                      ",热更下载总大小=", m_CSCallBack->GetDownloadSizeString(m_TotalDownloadSizeInByte));
    // The server version is recorded only here, after the last pass. An update that stops earlier
    // does not save it from this phase and is not counted in m_UpdatedCount.
    if (!ManifestService::SaveManifestImmediately(m_Services->m_Version.ServerResVersion()))
        return NotifyCSUI(Notice::FatalError, "SaveManifestImmediately occur fatal error when Hotupdate Finish");
    NotifyLuaUI(UpdateResCallbackType::Finish);
    ++m_UpdatedCount;
    if (!m_DownloadList.empty())
        ReportHotUpdate("PassHotUpdate_Success", {std::to_string(m_TotalDownloadSizeInByte), std::to_string(time)});
    // True if the first-app step did work or if necessary or remaining files had any size; a run
    // with 0 bytes and no first-app work reports false.
    OnFinish(m_HadFirstAppProgress || m_TotalDownloadSizeInByte != 0);
}

// Common end for a completed update and for a refused repeat. The observer is told last, when the
// state is Finish and the disposal is over.
void HotUpdateManager::OnFinish(bool hadProgress)
{
    m_State = HotUpdateState::Finish;
    ProgressLine::Log(kHotUpdateLog, "clear OnFinish");
    DisposeInternal();
    if (m_LifecycleObserver)
        m_LifecycleObserver->OnHotUpdateFinish(hadProgress);
}

// Binds the shared download service to one pass. The service is reused, so the finish, failure and
// fatal callbacks must be replaced each time, or a pass would continue into the wrong phase.
void HotUpdateManager::StartPass(const Pass& pass)
{
    DownloadService& service = m_Services->m_Download;
    service.onDownloadedOneCallback = {this, &HotUpdateManager::DirtyManifestOnDownloadedOne};
    service.onFinishCallback = {this, pass.m_Finish};
    // Copies the pass, because callers hand over a temporary that is gone by the time a download
    // can fail later.
    service.onFailCallback = [this, pass] {
        ReportHotUpdate(pass.m_Fail.m_Event);
        NotifyCSUI(pass.m_FailNotice, pass.m_Fail.m_Text);
    };
    service.onFatalCallback = [this, pass] {
        ReportHotUpdate(pass.m_Fatal.m_Event);
        NotifyCSUI(Notice::FatalError, pass.m_Fatal.m_Text);
    };
    // Without a progress method the callback is left untouched by this function. The screen object
    // is looked up at each call, not captured here.
    if (pass.m_Progress)
        service.onProgressByFileCallback = [this, show = pass.m_Progress](float progress) {
            (*m_CSCallBack.*show)(progress);
        };
    // An empty pass sends no start report but is still handed to the service, whose finish
    // callback moves the update on.
    if (!pass.m_Files.empty())
        ReportHotUpdate(pass.m_StartEvent);
    service.StartDownload(pass.m_Files, false);
}

// Called for each downloaded file. False rejects objects that are not FileMeta, files of the wrong
// size, and files whose manifest entry could not be marked.
bool HotUpdateManager::DirtyManifestOnDownloadedOne(const DownloadablePtr& obj)
{
    const auto meta = std::dynamic_pointer_cast<FileMeta>(obj);
    if (!meta || !HotUpdateResVerify(*meta))
        return false;
    // Patches are accepted without marking their entry; PatchFinish does that after the patch list
    // has been saved.
    return meta->IsPatch() || ManifestService::DirtyManifestOnDownloadedOne(meta->Name());
}

std::string HotUpdateManager::SizeText(const DownloadList& files) const
{
    return m_CSCallBack->GetDownloadSizeString(CalculateSize(files));
}

// Returns the milliseconds since the previous call and restarts the watch, so each call closes one
// phase and opens the next. Readings of 3,500,000,000 and 5,000,000,000 ns give 1500.
int64_t HotUpdateManager::TakeTime()
{
    const int64_t now = tessel::Clock::Nanoseconds();
    return (now - std::exchange(m_TimeWatch, now)) / 1'000'000;
}

// Compares only the length on disk with the expected one: a file listed with 1000 bytes fails if
// 999 were written.
bool HotUpdateResVerify(const IDownloadableObj& file)
{
    return tessel::Files::Size(DownloadManager::PathOf(HotUpdateConfig::HotUpdatePath(), file)) == file.Len();
}

} // namespace HotUpdate
