/*
 * Leads the player to a newer app. The constructor turns the result of the version check into a
 * notice, and the player's confirmation comes back to one of the Confirm methods. From there the
 * way goes to the address of the app or, if enabled, through K4VSkerryProxy, which checks for an
 * update, downloads it and reports through the callback interface.
 */
#include "src/hotupdate/downloaders/app_download_service.h"

#include "engine/data/text.h"
#include "engine/device/application.h"
#include "src/app/app_config.h"
#include "src/base/tasks/task_manager.h"
#include "src/hotupdate/hot_update_log.h"
#include "src/hotupdate/hot_update_report.h"

namespace HotUpdate {

AppDownloadService::AppDownloadService(IHotUpdateMgrInterface& hotupdateMgr, ICSCallBackInterface& callback,
                                       AppVersionCheckResult appVersionCheckRes, std::string appUrl,
                                       uint64_t latestAppSize, bool forceFullUpdate)
    : m_HotUpdateMgr(hotupdateMgr),
      m_CallBack(callback),
      m_AppUrl(std::move(appUrl)),
      m_LatestAppSize(latestAppSize),
      m_ForceFullUpdate(forceFullUpdate)
{
    // A version that is too high goes to the address by its own confirmation, a required update
    // may go through the proxy. Any other result is a fatal error with nothing to confirm.
    if (appVersionCheckRes == AppVersionCheckResult::LocalTooHigh)
        m_CallBack.OnNotice(UpdateCallbackType::LocalAppTooHigh, "流程：本地App版本过高，请更新最新App",
                            {this, &AppDownloadService::ConfirmDownloadAppByUrl});
    else if (appVersionCheckRes == AppVersionCheckResult::NeedUpdateApp)
        m_CallBack.OnNotice(UpdateCallbackType::NeedUpdateApp, "流程：强制更新最新App",
                            {this, &AppDownloadService::ConfirmDownloadApp});
    else
        m_CallBack.OnNotice(UpdateCallbackType::FatalError,
                            appVersionCheckRes == AppVersionCheckResult::Normal
                                ? "appCheckRes is normal in DoAppUpdate"
                                : "appCheckRes is invalid in DoAppUpdate",
                            nullptr);
}

void AppDownloadService::Update()
{
    // There is no proxy until the player has confirmed an update that may use it.
    if (m_SkerryProxy)
        m_SkerryProxy->Update();
}

void AppDownloadService::URLDownloadApp()
{
    // The part before the first colon, in lower case, so "MARKET:" passes as well. Without a colon
    // the whole text is compared; an empty one is refused.
    const std::string scheme = tessel::Lower(m_AppUrl.substr(0, m_AppUrl.find(':')));
    if (scheme != "https" && scheme != "http" && scheme != "market") {
        LogWrapper::LogError(kHotUpdateLog, "AppDownloadService.URLDownloadApp, no store address:", m_AppUrl);
        return;
    }
    LogWrapper::LogDebug(kHotUpdateLog, "AppDownloadService.URLDownloadApp ,m_AppUrl=", m_AppUrl);
    ReportHotUpdate("URLDownloadApp");
    tessel::Application::OpenUrl(m_AppUrl);
}

void AppDownloadService::CirrelInstallApp(const std::string& appPath)
{
    if (m_SkerryProxy)
        m_SkerryProxy->InstallApk(appPath);
}

void AppDownloadService::ConfirmDownloadApp(tessel::SceneObject*)
{
    if (m_ForceFullUpdate || !AppConfig::EnableSkerryUpdate())
        return URLDownloadApp();
    // A second confirmation uses the same proxy again.
    if (!m_SkerryProxy)
        m_SkerryProxy = std::make_unique<K4VSkerryProxy>();
    TaskManager::Instance()->StartTask(CheckSkerryUpdate());
}

tessel::Routine AppDownloadService::CheckSkerryUpdate()
{
    const tessel::Turn turn = m_Checks.Take();
    co_await m_SkerryProxy->CheckAppUpdate(&m_AppUpdateInfo);
    // Asked straight after the wait, before any member is read: a check whose turn is over must
    // not go on.
    if (!turn)
        co_return;
    if (!m_AppUpdateInfo.m_HasNewVersionInSkerry) {
        URLDownloadApp();
        co_return;
    }
    ReportHotUpdate("CheckSkerryUpdate");
    // The proxy's own figure stands in when the latest size is 0. With 40 to download and a latest
    // size of 100, the check gets 40 and 300; with 0 it gets 40 and 120.
    const uint64_t size = m_LatestAppSize ? m_LatestAppSize : m_AppUpdateInfo.m_NeedDownloadSize;
    // True means to go on at once. The same step is passed along as a delegate for when it has to
    // come later.
    if (m_HotUpdateMgr.CheckBeforeDownload(m_AppUpdateInfo.m_NeedDownloadSize, 3 * size,
                                           {this, &AppDownloadService::ContinueSkerryUpdate}))
        ContinueSkerryUpdate();
}

void AppDownloadService::ContinueSkerryUpdate()
{
    // Connected before the proxy continues, so that its first reports already reach the interface.
    m_SkerryProxy->OnUpdateProgressInfoCallback = {&m_CallBack, &ICSCallBackInterface::OnAppProgress};
    m_SkerryProxy->OnNoticeInstallApkCallback = {&m_CallBack, &ICSCallBackInterface::OnAppInstallApk};
    m_SkerryProxy->OnUpdateMessageBoxCallback = {&m_CallBack, &ICSCallBackInterface::OnAppUpdateMessageBox};
    m_SkerryProxy->OnNoticeUpdateSuccessCallback = {&m_CallBack, &ICSCallBackInterface::OnAppProgressFinish};
    m_SkerryProxy->ContinueSkerryUpdate();
}

} // namespace HotUpdate
