/*
 * Holds at most one hot-update run at a time and answers for it to the game loop, the launch
 * screen and the scripts. WaitFor leads to Init, at once or through the step before it; Init
 * either closes the update for this start or opens the screen and lets Begin create a run. Update
 * drives that run until OnFinish drops it, and after that the frames go to the damage repairer.
 * m_Outcome outlives the run, while the getters that go through m_Run fall back to null, zero or
 * an empty text.
 */
#include "src/hotupdate/hot_update_manager.h"

#include "engine/core/log.h"
#include "engine/core/main_thread.h"
#include "src/app/i_game_main.h"
#include "src/base/log/progress_line.h"
#include "src/hotupdate/downloaders/activity_downloader.h"
#include "src/hotupdate/downloaders/damage_repairer.h"
#include "src/hotupdate/hot_update_log.h"
#include "src/hotupdate/hot_update_run.h"
#include "src/resource/resource_manager.h"

namespace HotUpdate {

void HotUpdateManager::WaitFor(BeforeHotUpdateAbstract* beforeHotUpdateLogic)
{
    if (std::exchange(m_Awake, true)) {
        LogWrapper::LogError("-----------> [HotUpdateManager] HotUpdateManager.WaitFor只调一次");
        return;
    }
    m_LifecycleObserver = beforeHotUpdateLogic;
    // With a step, nothing starts here: it gets Init as a callback, and the update begins when
    // that is called. Without one, Init runs inside this call.
    if (beforeHotUpdateLogic)
        return beforeHotUpdateLogic->Init({this, &HotUpdateManager::Init});
    LogWrapper::LogDebug(kHotUpdateLog, "热更前无新增逻辑, 启动后该log只会打印一次");
    Init();
}

void HotUpdateManager::Init()
{
    // The step holds the callback and can call it more than once. A call during a run would let
    // Begin replace that run without disposing of it, hence the refusal.
    if (m_Run) {
        LogWrapper::LogError(kHotUpdateLog, "Init, a hot update is under way");
        return;
    }
    IGameMain* main = IGameMain::Instance();
    if ((main && main->GetOffline()) || !HotUpdateConfig::IsEnableHotUpdate()) {
        // The fields not named here return to their defaults, so State() stays Invalid while
        // Ready() is already true.
        m_Outcome = {.m_VersionCheckRes = HotUpdateVersionCheckResult::CloseHotUpdate, .m_Ready = true};
        LogWrapper::LogInfo(kHotUpdateLog, "CloseHotUpdate");
        if (ResourceManager::HasInstance())
            ResourceManager::Instance()->TrustDownloads(); // nobody would bring them again
        if (m_LifecycleObserver)
            m_LifecycleObserver->OnHotUpdateFinish(false);
        return;
    }
    LogWrapper::LogDebug(kHotUpdateLog, "Init");
    const auto screen = HotUpdateUICSCallback::Open(*this);
    m_LaunchScreen = screen;
    Begin(screen);
}

void HotUpdateManager::Begin(std::shared_ptr<HotUpdateUICSCallback> screen)
{
    // Scripts that go on still read the last result: a later run may end before it compares anything.
    m_Outcome = {.m_State = HotUpdateState::Init, .m_VersionCheckRes = m_Outcome.m_VersionCheckRes};
    // m_Run is set before Start, so whatever calls back into this class during Start already finds
    // the run.
    m_Run = std::make_shared<HotUpdateRun>(*this, m_Outcome, std::move(screen));
    m_Run->Start();
}

void HotUpdateManager::OnFinish(bool hadProgress)
{
    // The state changes before anybody is told, and the observer comes last, when m_Run is already
    // empty: if it calls Init from there, a new run can begin.
    m_Outcome.m_State = HotUpdateState::Finish;
    ProgressLine::Log(kHotUpdateLog, "clear OnFinish");
    DisposeInternal();
    if (m_LifecycleObserver)
        m_LifecycleObserver->OnHotUpdateFinish(hadProgress);
}

void HotUpdateManager::DisposeInternal()
{
    m_LuaListener = nullptr;
    m_LuaMsgs.clear();
    // Emptying m_Run first means that whatever the notice or Dispose calls back into this class
    // finds no run.
    if (const auto run = std::exchange(m_Run, nullptr)) {
        run->m_Screen->OnNotice(UpdateCallbackType::Finish, "the hot update is over", nullptr); // the login closes it
        run->Dispose();
        tessel::MainThread::Post([run] {}); // it may be calling us: its memory goes in the next frame
    }
}

void HotUpdateManager::Dispose()
{
    if (IsDisposed())
        return;
    ProgressLine::Log(kHotUpdateLog, "Dispose");
    DisposeInternal();
    ActivityLuaProxy::Dispose(); // the scripts that asked for it are gone
    m_Repairer = nullptr;
    if (const auto screen = m_LaunchScreen.lock())
        screen->OnFinish(); // the game ends before the login: nobody else will close it
    ASingleton::Dispose();
}

void HotUpdateManager::Update(float delta)
{
    // This copy keeps the run alive until the frame is over, even if its own Update ends in
    // OnFinish or RetryGetVersion and m_Run changes meanwhile.
    const auto run = m_Run;
    if (!run) {
        if (!m_Repairer)
            m_Repairer = std::make_shared<DamageRepairer>();
        return m_Repairer->Update();
    }
    try {
        run->Update(delta);
    } catch (...) {
        const std::exception_ptr error = std::current_exception();
        LogWrapper::LogError(kHotUpdateLog, "Update Failed,", tessel::TextOf(error), "\n", tessel::TracebackOf(error));
        run->m_Screen->OnNotice(UpdateCallbackType::FatalError, "HotUpdateManager Update exception", nullptr);
    }
}

void HotUpdateManager::OnApplicationPause()
{
    if (IsDisposed() || !m_Run)
        return;
    ProgressLine::Log(kHotUpdateLog, "OnApplicationPause hotupdate info: progress=", GetProgress(),
                      ",downloadedCnt=", m_Run->m_Download.DownloadedCount(), ",downloaded=", GetDownloadedSizeInMb(),
                      ",total=", GetTotalDownloadSizeInMb());
    ManifestService::SaveManifestImmediately(std::nullopt);
    m_Run->m_Config.SaveImmediately();
}

void HotUpdateManager::NotifyLuaUI(UpdateResCallbackType type, const std::string& param)
{
    if (!m_LuaListener) {
        m_LuaMsgs.emplace_back(type, param);
        return;
    }
    tessel::List arguments{int64_t(type)};
    if (!param.empty())
        arguments.emplace_back(param);
    try {
        // The listener may replace itself or end the run while it is being called, and both change
        // m_LuaListener; the call goes through this copy.
        const tessel::Script listener = m_LuaListener;
        listener->Call(arguments);
    } catch (...) { // the hot update goes on, whatever the scripts make of it
        tessel::Log::CurrentException("the scripts' hot-update listener");
    }
}

void HotUpdateManager::AddHotUpdateListener(const tessel::Script& func)
{
    if (!func)
        return;
    m_LuaListener = func;
    // The listener is set before this loop, so NotifyLuaUI delivers each message at once, in the
    // order of arrival, and puts none back into the queue.
    for (const auto& [type, param] : std::exchange(m_LuaMsgs, {}))
        NotifyLuaUI(type, param);
}

std::string HotUpdateManager::ServerResVersion() const
{
    return m_Run ? m_Run->m_Version.ServerResVersion() : "";
}

ICSCallBackInterface* HotUpdateManager::UICSService() const
{
    return m_Run ? m_Run->m_Screen.get() : nullptr;
}

AppDownloadService* HotUpdateManager::AppDownloadService() const
{
    return m_Run ? m_Run->m_AppDownload.get() : nullptr;
}

uint64_t HotUpdateManager::DownloadedSizeInMb() const
{
    return m_Run ? m_Run->m_Download.GetDownloadedBytesByFile() : 0;
}

uint64_t HotUpdateManager::CurrentDownSpeedString()
{
    return m_Run ? m_Run->m_Download.GetDeltaDownloadsInByte() : 0;
}

uint64_t HotUpdateManager::TotalDownloadSizeInMb() const
{
    return m_Run ? m_Run->m_UIProgressTotalDownloadSizeInByte : 0;
}

float HotUpdateManager::GetProgress() const
{
    const uint64_t total = TotalDownloadSizeInMb();
    // Without a run, or with nothing counted yet, the total is 0 and must not be divided by. With
    // 3 of 4 bytes fetched the result is 0.75.
    return total == 0 ? 0 : float(DownloadedSizeInMb()) / float(total);
}

std::string HotUpdateManager::GetDownloadedSizeInMb() const
{
    return m_Run ? m_Run->m_Screen->GetDownloadSizeString(DownloadedSizeInMb()) : "";
}

std::string HotUpdateManager::GetTotalDownloadSizeInMb() const
{
    return m_Run ? m_Run->m_Screen->GetDownloadSizeString(TotalDownloadSizeInMb()) : "";
}

std::string HotUpdateManager::GetCurrentDownSpeedString()
{
    return m_Run ? m_Run->m_Screen->GetDownloadSpeedString(CurrentDownSpeedString()) : "";
}

void HotUpdateManager::SetMaxConcurrentTask(int num)
{
    if (m_Run)
        m_Run->m_Download.MaxConcurrentNum = num;
}

bool HotUpdateManager::CheckBeforeDownload(uint64_t downloadSizeInByte, uint64_t checkLocalSpaceSizeInByte,
                                           tessel::Delegate<void()> callback)
{
    return m_Run && m_Run->CheckBeforeDownload(downloadSizeInByte, checkLocalSpaceSizeInByte, std::move(callback));
}

// From the beginning, as at a start: the makers may have published something else meanwhile. What has come counts.
void HotUpdateManager::RetryGetVersion()
{
    // The old run is held by this copy until its screen has been handed to the new one, so the
    // player keeps the same launch screen.
    const auto before = m_Run;
    if (!before)
        return;
    before->Dispose();
    tessel::MainThread::Post([before] {}); // it may be calling us
    ManifestService::OnNecessaryUpdateGivenUp();
    Begin(before->m_Screen);
}

void HotUpdateManager::RetryDownload(bool notifyUI)
{
    ProgressLine::Log(kHotUpdateLog, "RetryDownload");
    if (!m_Run)
        return;
    if (!notifyUI && m_Run->m_Download.State() == DownloadServiceState::Work)
        return; // the scripts did it while the box was open
    // Before Ready the start depends on these files, so if they are lacking the version check is
    // made anew. After Ready the same lack leads to the plain retry below.
    if (!m_Outcome.m_Ready && m_Run->m_Download.LacksFiles())
        return RetryGetVersion(); // they belong to a release that was replaced or withdrawn
    if (notifyUI)
        NotifyLuaUI(UpdateResCallbackType::Downloading);
    m_Run->m_Download.RetryDownload();
}

void HotUpdateManager::FirstAppProcessorRetryDownload()
{
    if (m_Run && m_Run->m_Download.LacksFiles())
        RetryGetVersion(); // with a new list of zips
    else if (m_Run)
        m_Run->m_Download.RetryDownload();
}

void HotUpdateManager::InstallApp(const std::string& appPath)
{
    if (m_Run && m_Run->m_AppDownload)
        m_Run->m_AppDownload->CirrelInstallApp(appPath);
}

void HotUpdateManager::OpenStore()
{
    if (m_Run && m_Run->m_AppDownload)
        m_Run->m_AppDownload->URLDownloadApp();
}

} // namespace HotUpdate
