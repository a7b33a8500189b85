#include "src/hotupdate/hot_update_manager.h"

#include "engine/core/log.h"
#include "engine/core/main_thread.h"
#include "src/base/log/progress_line.h"
#include "src/base/tasks/task_manager.h"
#include "src/hotupdate/downloaders/activity_downloader.h"
#include "src/hotupdate/hot_update_log.h"
#include "src/hotupdate/hot_update_services.h"

namespace HotUpdate {

void HotUpdateManager::WaitFor(BeforeHotUpdateAbstract* beforeHotUpdateLogic)
{
    if (std::exchange(m_Awake, true)) {
        LogWrapper::LogError("-----------> [HotUpdateManager] HotUpdateManager.WaitFor只调一次");
        return;
    }
    m_LifecycleObserver = beforeHotUpdateLogic;
    if (beforeHotUpdateLogic)
        return beforeHotUpdateLogic->Init({this, &HotUpdateManager::Init});
    LogWrapper::LogDebug(kHotUpdateLog, "热更前无新增逻辑, 启动后该log只会打印一次");
    Init();
}

void HotUpdateManager::DisposeInternal()
{
    m_LuaListener = nullptr;
    m_LuaMsgs.clear();
    NotifyCSUI(UpdateCallbackType::Finish, "the hot update is over");
    m_HighDownloadList.clear();
    m_DownloadList.clear();
    m_DownloadPatchList.clear();
    m_TotalDownloadSizeInByte = m_UIProgressTotalDownloadSizeInByte = 0;
    m_CSCallBack = nullptr; // the screen stays until the login closes it
    if (const Services services = std::exchange(m_Services, nullptr)) {
        services->m_Download.Dispose();
        if (services->m_UnZip)
            services->m_UnZip->Dispose();
        tessel::MainThread::Post([services] {}); // one of them may be calling us: their memory goes in the next frame
    }
}

void HotUpdateManager::Dispose()
{
    if (IsDisposed())
        return;
    ProgressLine::Log(kHotUpdateLog, "Dispose");
    DisposeInternal();
    ActivityLuaProxy::Dispose(); // the scripts that asked for it are gone
    if (const auto screen = m_LaunchScreen.lock())
        screen->OnFinish(); // the game ends before the login: nobody else will close it
    ASingleton::Dispose();
}

void HotUpdateManager::Update(float delta)
{
    const Services services = m_Services;
    if (!services)
        return;
    try {
        if (services->m_AppDownload)
            services->m_AppDownload->Update();
        services->m_Download.Update(delta);
        if (services->m_FirstApp && services->m_FirstApp->IsEnabled() && services == m_Services) {
            services->m_Config.Update(delta);
            services->m_FirstApp->Update(delta);
        }
        if (services->m_UnZip)
            services->m_UnZip->Update();
    } catch (...) {
        const std::exception_ptr error = std::current_exception();
        LogWrapper::LogError(kHotUpdateLog, "Update Failed,", tessel::TextOf(error), "\n", tessel::TracebackOf(error));
        NotifyCSUI(UpdateCallbackType::FatalError, "HotUpdateManager Update exception");
    }
}

void HotUpdateManager::OnApplicationPause()
{
    if (IsDisposed() || !m_Services)
        return;
    ProgressLine::Log(kHotUpdateLog, "OnApplicationPause hotupdate info: progress=", GetProgress(),
                      ",downloadedCnt=", m_Services->m_Download.DownloadedCount(),
                      ",downloaded=", GetDownloadedSizeInMb(), ",total=", GetTotalDownloadSizeInMb());
    ManifestService::SaveManifestImmediately(std::nullopt);
    m_Services->m_Config.SaveImmediately();
}

void HotUpdateManager::NotifyCSUI(UpdateCallbackType type, const std::string& param)
{
    if (const auto screen = m_CSCallBack)
        screen->OnNotice(type, param, nullptr);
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
    for (const auto& [type, param] : std::exchange(m_LuaMsgs, {}))
        NotifyLuaUI(type, param);
}

std::string HotUpdateManager::ServerResVersion() const
{
    return m_Services ? m_Services->m_Version.ServerResVersion() : "";
}

AppDownloadService* HotUpdateManager::AppDownloadService() const
{
    return m_Services ? m_Services->m_AppDownload.get() : nullptr;
}

uint64_t HotUpdateManager::DownloadedSizeInMb() const
{
    return m_Services ? m_Services->m_Download.GetDownloadedBytesByFile() : 0;
}

uint64_t HotUpdateManager::CurrentDownSpeedString()
{
    return m_Services ? m_Services->m_Download.GetDeltaDownloadsInByte() : 0;
}

float HotUpdateManager::GetProgress() const
{
    if (!m_Services || m_UIProgressTotalDownloadSizeInByte == 0)
        return 0;
    return float(DownloadedSizeInMb()) / float(m_UIProgressTotalDownloadSizeInByte);
}

std::string HotUpdateManager::GetDownloadedSizeInMb() const
{
    return m_Services ? m_CSCallBack->GetDownloadSizeString(DownloadedSizeInMb()) : "";
}

std::string HotUpdateManager::GetTotalDownloadSizeInMb() const
{
    return m_CSCallBack ? m_CSCallBack->GetDownloadSizeString(m_UIProgressTotalDownloadSizeInByte) : "";
}

std::string HotUpdateManager::GetCurrentDownSpeedString()
{
    return m_Services ? m_CSCallBack->GetDownloadSpeedString(CurrentDownSpeedString()) : "";
}

void HotUpdateManager::SetMaxConcurrentTask(int num)
{
    if (m_Services)
        m_Services->m_Download.MaxConcurrentNum = num;
}

void HotUpdateManager::RetryGetVersion()
{
    if (m_Services)
        TaskManager::Instance()->StartTask(Prepare(m_Services));
}

void HotUpdateManager::RetryDownload(bool notifyUI)
{
    ProgressLine::Log(kHotUpdateLog, "RetryDownload");
    if (!m_Services)
        return;
    if (notifyUI)
        NotifyLuaUI(UpdateResCallbackType::Downloading);
    m_Services->m_Download.RetryDownload();
}

void HotUpdateManager::FirstAppProcessorRetryDownload()
{
    if (m_Services && m_Services->m_FirstApp)
        m_Services->m_FirstApp->RetryDownload();
}

void HotUpdateManager::InstallApp(const std::string& appPath)
{
    if (m_Services && m_Services->m_AppDownload)
        m_Services->m_AppDownload->CirrelInstallApp(appPath);
}

void HotUpdateManager::OpenStore()
{
    if (m_Services && m_Services->m_AppDownload)
        m_Services->m_AppDownload->URLDownloadApp();
}

} // namespace HotUpdate
