/*
 * Shows the progress and the troubles of the hot update on the launch screen and turns button
 * clicks into actions. Open loads the template and subscribes to the login event with a handler
 * that holds the object, which OnFinish undoes. The notices pick texts and buttons and pass them
 * through ShowMessageBox and SetButton, while progress reports end in the bar and the labels.
 * Parts of the screen are looked up by path for each change, so calls that come after closing, or
 * without a template, leave the display alone.
 */
#include "src/hotupdate/launch/hot_update_ui_cs_callback.h"

#include "engine/data/text.h"
#include "engine/scene/scenes.h"
#include "engine/ui/text.h"
#include "engine/ui/widgets/slider.h"
#include "src/app/engine_game_helper.h"
#include "src/base/log/progress_line.h"
#include "src/hotupdate/hot_update_above.h"
#include "src/hotupdate/hot_update_log.h"
#include "src/hotupdate/hot_update_report.h"
#include "src/resource/resource_manager.h"
#include "src/resource/settings/hot_update_config.h"
#include "src/ui/core/input/ui_event_trigger_listener.h"

#include <algorithm>
#include <array>

using tessel::Format, tessel::SceneObject, tessel::Transform;

namespace HotUpdate {

namespace {

void UIQuitApp(SceneObject*)
{
    EngineGameHelper::QuitApp();
}

// Gives a callback without arguments the form of a button click. An empty one is allowed: the
// button then only closes its box.
ICSCallBackInterface::Click Run(ICSCallBackInterface::Confirm confirm)
{
    return [confirm](SceneObject*) {
        if (confirm)
            confirm();
    };
}

} // namespace

// The value itself is the index, so the list must keep the order of UpdateCallbackType, and a new
// enumerator needs its name at the same position.
const char* NameOf(UpdateCallbackType type)
{
    constexpr std::array names{"FatalError",
                               "RequestVersionServer",
                               "VersionServerError",
                               "VersionServerErrorMaintain",
                               "VersionServerErrorIsVerify",
                               "CheckVersion",
                               "LocalResTooHigh",
                               "NeedUpdateApp",
                               "LocalAppTooHigh",
                               "GetManifest",
                               "GetManifestError",
                               "NotUseWifi",
                               "SpaceNotEnough",
                               "StartDownloadFirstAppZips",
                               "DownloadFirstAppZipsError",
                               "EndDownloadFirstAppZips",
                               "StartUnZipFirstAppRes",
                               "EndUnZipFirstAppRes",
                               "GetHotupdateCfgError",
                               "TaskTimeOut",
                               "StartDownloadNecessaryRes",
                               "NecessaryResDownloadError",
                               "EndDownloadNecessaryRes",
                               "StartDownloadPatchRes",
                               "PatchDownloadError",
                               "PatchSaveError",
                               "EndDownloadPatchRes",
                               "PatchUpdateFinish",
                               "StartDownloadRes",
                               "DownloadError",
                               "Finish"};
    return names[size_t(type)];
}

std::shared_ptr<HotUpdateUICSCallback> HotUpdateUICSCallback::Open(ILaunchScreenActions& actions)
{
    // Not make_shared, since the constructor is private. The object has to be owned by a
    // shared_ptr, because SetButton calls weak_from_this.
    std::shared_ptr<HotUpdateUICSCallback> screen(new HotUpdateUICSCallback(actions));
    screen->m_ResRequest = ResourceManager::Instance()->SyncLoadAsset("LaunchUI.prefab", LoadType::SceneObject);
    // Without the template the root stays empty and nothing is displayed, yet notices are still
    // logged, and those that act by themselves still do.
    if (auto* root = screen->m_ResRequest ? screen->m_ResRequest->ObjAs<SceneObject>() : nullptr) {
        root->GetTransform()->SetParent(nullptr);
        root->SetActive(true);
        screen->m_LaunchRoot = root;
    }
    screen->UpdateUIMessage("s_hotupdate_status_init_tip");
    screen->SetActive("UI/txtProgress", true);
    if (g_HotUpdateAbove.m_LoginEventId) {
        // The captured pointer makes a ring: the object holds the handler and the handler holds
        // the object. That keeps the screen alive after the caller lets go of it, until OnFinish
        // breaks the ring. Without a login event id, only the caller's pointer holds it.
        screen->m_LoginEventHandler = [screen](const tessel::Value&, const BaseEventArgs& event) {
            // The event alone does not close the screen; m_ClosesLaunchUI has to be set and to
            // agree for these arguments.
            if (g_HotUpdateAbove.m_ClosesLaunchUI && g_HotUpdateAbove.m_ClosesLaunchUI(event))
                screen->OnFinish();
        };
        EventManager::Instance()->Subscribe(g_HotUpdateAbove.m_LoginEventId, screen->m_LoginEventHandler);
    }
    return screen;
}

// May be called again: the request and the handler are taken out of their members, so a second
// call finds both empty.
void HotUpdateUICSCallback::OnFinish()
{
    // Goes first, so that Part finds nothing from here on, also while the request is being
    // disposed of.
    m_LaunchRoot = nullptr;
    if (const ResRequestPtr request = std::exchange(m_ResRequest, nullptr))
        request->Dispose();                                                                // and with it the screen
    // The local copy keeps the handler, and with it this object, until it has been unsubscribed.
    // Afterwards the last reference may be gone, so members must not be touched below this block.
    if (const EventManager::Handler handler = std::exchange(m_LoginEventHandler, nullptr)) // it holds this object
        EventManager::Instance()->Unsubscribe(g_HotUpdateAbove.m_LoginEventId, handler);
}

Transform* HotUpdateUICSCallback::Part(const std::string& path) const
{
    return m_LaunchRoot ? m_LaunchRoot->GetTransform()->Find(path) : nullptr;
}

void HotUpdateUICSCallback::SetText(const std::string& path, const std::string& text) const
{
    // The path may be that of a button, as SetButton passes it, so the label is searched for among
    // the children.
    if (Transform* part = Part(path))
        if (auto* label = part->GetOwner()->GetInChildren<tessel::Text>(true))
            label->SetText(tessel::ToUtf16(text));
}

void HotUpdateUICSCallback::SetActive(const std::string& path, bool active) const
{
    if (Transform* part = Part(path))
        part->GetOwner()->SetActive(active);
}

void HotUpdateUICSCallback::SetButton(const char* path, const Button& button, bool closes)
{
    // Hidden before anything else: a box with one button would otherwise still show the second one
    // of the box before it.
    SetActive(path, false);
    Transform* part = Part(path);
    if (!part || button.m_Text.empty())
        return;
    SetText(path, m_StringTable.Get(button.m_Text));
    // Held weakly, so that a button left in the scene does not keep the screen object alive.
    const auto self = weak_from_this();
    UIEventTriggerListener::Get(part->GetOwner())->onClick = [self, action = button.m_Do,
                                                              closes](SceneObject* clicked) {
        // Locked for the whole click, so the object outlasts the action even if that closes the
        // screen.
        const auto screen = self.lock();
        if (closes && screen) { // first: the action may show the next box
            // Back to the lowest type, so that any box passes the check in ShowMessageBox again.
            screen->m_CurrentMsgBoxType = MessageBoxType::Invalid;
            screen->SetActive("MessageBox", false);
        }
        if (action)
            action(clicked);
    };
    part->GetOwner()->SetActive(true);
}

void HotUpdateUICSCallback::ShowMessageBox(MessageBoxType mbType, const std::string& strTextID, Button left,
                                           Button right, bool closeAfterClickOK)
{
    // The refused box is dropped, not kept for later. One of the same type does replace the box on
    // display, so a second Normal notice takes over from the first.
    if (mbType < m_CurrentMsgBoxType)
        return;
    m_CurrentMsgBoxType = mbType;
    SetText("MessageBox/Title", m_StringTable.Get("s_fatal_err_title"));
    // Some callers pass an id, others a text already put together, as OnNoticeNotUseWifi does;
    // both go through the table.
    SetText("MessageBox/Content", m_StringTable.Get(strTextID));
    SetButton("MessageBox/ButtonGroup/LeftButton", left, closeAfterClickOK);
    // The flag concerns the left button only; the right one closes the box in every case.
    SetButton("MessageBox/ButtonGroup/RightButton", right, true);
    SetActive("MessageBox", true);
}

void HotUpdateUICSCallback::OnNotice(UpdateCallbackType cbType, const std::string& param, Click appUpdateConfirmCb)
{
    using Type = UpdateCallbackType;
    ProgressLine::Log(kHotUpdateLog, "HotUpdateUICSService.OnNotice, ", NameOf(cbType),
                      param.empty() ? "" : ": " + param);
    // Both of these quit the application and differ only in their caption.
    const Button confirm{"s_fatal_err_confirm", UIQuitApp}, quit{"s_fatal_err_cancle", UIQuitApp};
    // The inner lambda copies the member pointer, since the click comes long after this call has
    // returned.
    const auto retry = [&](void (ILaunchScreenActions::*action)()) {
        return Button{"s_fatal_err_retry", [this, action](SceneObject*) { (m_Actions.*action)(); }};
    };
    const Button retryVersion = retry(&ILaunchScreenActions::RetryGetVersion);
    // Written out because RetryDownload takes an argument and so does not fit the helper above.
    const Button retryDownload{"s_fatal_err_retry", [this](SceneObject*) { m_Actions.RetryDownload(false); }};
    // Without a right button the default one has no text, and SetButton leaves it hidden.
    const auto show = [this](const char* text, const Button& left, const Button& right = {}) {
        ShowMessageBox(MessageBoxType::Normal, text, left, right);
    };
    switch (cbType) {
    case Type::FatalError:
        ReportHotUpdate("HotUpdateError", param.empty() ? std::vector<std::string>{} : std::vector{param});
        // As a System box it replaces a Normal one, and no Normal one can replace it until its
        // button, which also quits, has been clicked.
        ShowMessageBox(MessageBoxType::System, "s_fatal_err_content", confirm);
        break;
    case Type::VersionServerError:
        show("s_fatal_get_version_error", quit, retryVersion);
        break;
    case Type::VersionServerErrorMaintain:
        show("s_fatal_version_server_maintain", quit, retryVersion);
        break;
    case Type::VersionServerErrorIsVerify:
        show("s_fatal_is_verify_version", quit, retryVersion);
        break;
    case Type::LocalResTooHigh:
        show("s_tip_local_res_too_high", confirm);
        break;
    case Type::NeedUpdateApp: // these two stay: the player comes back from the store
    case Type::LocalAppTooHigh:
        ShowMessageBox(MessageBoxType::Normal,
                       cbType == Type::NeedUpdateApp ? "s_tip_need_update_app" : "s_tip_local_app_too_high",
                       {"s_fatal_err_confirm", appUpdateConfirmCb}, quit, false);
        break;
    case Type::DownloadFirstAppZipsError:
        show("s_download_appzip_one_error", quit, retry(&ILaunchScreenActions::FirstAppProcessorRetryDownload));
        break;
    case Type::GetHotupdateCfgError:
        show("s_fatal_get_hotupdate_cfg_error", confirm);
        break;
    case Type::TaskTimeOut:
        // No action: the button closes the box and nothing else, so a timeout does not end the
        // application.
        show("s_fatal_task_timeout", {"s_fatal_err_confirm", nullptr});
        break;
    case Type::NecessaryResDownloadError:
        // Decided at compile time. With the retry box switched off, the download starts again at
        // once without asking the player, and the log line above is the only trace here. Failed
        // patch downloads are handled the same way by their own switch.
        if constexpr (HotUpdateConfig::NeedNecessaryUpdateRetryUI)
            show("s_fatal_necessary_err_content", quit, retryDownload);
        else
            m_Actions.RetryDownload(false);
        break;
    case Type::PatchDownloadError:
        if constexpr (HotUpdateConfig::NeedPatchUpdateRetryUI)
            show("s_fatal_patch_content", quit, retryDownload);
        else
            m_Actions.RetryDownload(false);
        break;
    case Type::PatchSaveError:
        show("s_patch_save_err_content", confirm);
        break;
    case Type::PatchUpdateFinish:
        show("s_update_patch", confirm);
        break;
    case Type::DownloadError:
        show("s_download_one_error", quit, retryDownload);
        break;
    case Type::GetManifest:
        UpdateUIMessage("s_hotupdate_get_manifest");
        break;
    case Type::StartDownloadNecessaryRes:
        UpdateUIMessage("s_hotupdate_get_necessary");
        break;
    case Type::StartDownloadPatchRes:
        UpdateUIMessage("s_hotupdate_get_patch");
        break;
    // The remaining notices, such as CheckVersion or Finish, are logged above and change nothing
    // on the screen.
    default:
        break;
    }
}

void HotUpdateUICSCallback::OnNoticeGetManifestError(const std::string& param, Confirm confirmCb)
{
    LogWrapper::LogError(kHotUpdateLog, "HotUpdateUICSService.OnNoticeGetManifestError, ", param);
    LogWrapper::LogError(kHotUpdateLog, "HotUpdateUICSService HandleGetManifestError： ", param);
    // The retry comes from the caller here, not from m_Actions as in OnNotice.
    ShowMessageBox(MessageBoxType::Normal, "s_fatal_get_manifest_error", {"s_fatal_err_cancle", UIQuitApp},
                   {"s_fatal_err_retry", Run(confirmCb)});
}

void HotUpdateUICSCallback::OnNoticeNotUseWifi(float sizeInMB, Confirm confirmCb)
{
    ProgressLine::Log(kHotUpdateLog, "HotUpdateUICSService.OnNoticeNotUseWifi, ", sizeInMB);
    UAReportHelper::ReportCustomEvent("Login", "MobileNetTips");
    // The size is formatted first, 12.5 becoming "12.5MB", and then put into the first text. The
    // second text follows on a line of its own.
    ShowMessageBox(MessageBoxType::Normal,
                   Format(m_StringTable.Get("s_hotupdateui_notwifimsg1"), Format("{0:F1}MB", sizeInMB)) + "\n" +
                       m_StringTable.Get("s_hotupdateui_notwifimsg2"),
                   {"s_fatal_err_cancle",
                    [](SceneObject*) {
                        // Reported before quitting, as the application is on its way out
                        // afterwards.
                        ReportHotUpdate("FailMobileNet");
                        EngineGameHelper::QuitApp();
                    }},
                   {"s_fatal_err_confirm", [confirmCb](SceneObject* clicked) {
                        ReportHotUpdate("PassMobileNet");
                        Run(confirmCb)(clicked);
                    }});
}

void HotUpdateUICSCallback::OnNoticeBeginDownload(float sizeInMB, Confirm confirmCb)
{
    ProgressLine::Log(kHotUpdateLog, "HotUpdateUICSService.OnNoticeBeginDownload, ", sizeInMB);
    UAReportHelper::ReportCustomEvent("Login", "MobileNetTips");
    // The same first text as for mobile data, but without the second line, and the buttons send no
    // reports.
    ShowMessageBox(MessageBoxType::Normal,
                   Format(m_StringTable.Get("s_hotupdateui_notwifimsg1"), Format("{0:F1}MB", sizeInMB)),
                   {"s_fatal_err_cancle", UIQuitApp}, {"s_fatal_err_confirm", Run(confirmCb)});
}

void HotUpdateUICSCallback::OnNoticeSpaceNotEnough(float sizeInMB)
{
    LogWrapper::LogError(kHotUpdateLog, "HotUpdateUICSService.OnNoticeSpaceNotEnough, ", sizeInMB);
    // The number stands between two texts and gets no unit here. The only button quits, so the
    // player cannot go on from this box.
    ShowMessageBox(MessageBoxType::Normal,
                   m_StringTable.Get("s_tip_space_not_enough1") + Format("{0:F1}", sizeInMB) +
                       m_StringTable.Get("s_tip_space_not_enough2"),
                   {"s_fatal_err_confirm", UIQuitApp});
}

void HotUpdateUICSCallback::OnAppInstallApk(const std::string& appPath)
{
    // The path is copied into the button's action, because the box outlives this call.
    ShowMessageBox(MessageBoxType::Normal, "s_tip_cirrelInstall",
                   {"s_tip_install_now", [this, appPath](SceneObject*) { m_Actions.InstallApp(appPath); }},
                   {"s_fatal_err_cancle", UIQuitApp});
}

// Message and error code are not used: whatever went wrong, the player is offered the store or the
// way out.
void HotUpdateUICSCallback::OnAppUpdateMessageBox(const std::string&, uint32_t)
{
    ShowMessageBox(MessageBoxType::Normal, "s_tip_cirrel_update_failed",
                   {"s_tip_goto_install", [this](SceneObject*) { m_Actions.OpenStore(); }},
                   {"s_fatal_err_cancle", UIQuitApp});
}

void HotUpdateUICSCallback::UpdateUIMessage(const std::string& text)
{
    SetText("UI/InfoPanel/txtLaunch", m_StringTable.Get(text));
}

void HotUpdateUICSCallback::UpdateUIProgress(float value)
{
    // Counts that overshoot must not leave the bar's range: 120 of 100 bytes gives 1.2 and is
    // shown as 1. The label shows whole percents, so 0.5 reads as 50.
    value = std::clamp(value, 0.0f, 1.0f);
    if (Transform* part = Part("UI/Progress"))
        if (auto* slider = part->GetOwner()->Get<tessel::Slider>())
            slider->SetValue(value);
    SetText("UI/txtProgress", Format("{0:P0}", value));
}

void HotUpdateUICSCallback::OnAppProgress(const std::string& msg, uint64_t nowDownloadInByte, uint64_t totalSizeInByte,
                                          uint32_t curSpeedInByte, bool isDownloading)
{
    // A total of zero would make the division below meaningless, so the screen keeps what it
    // shows.
    if (totalSizeInByte == 0)
        return;
    UpdateUIMessage(msg);
    UpdateUIProgress(float(nowDownloadInByte) / float(totalSizeInByte));
    SetActive("UI/InfoPanel/ProgressInfo", isDownloading);
    // The figures are renewed only while their group is visible; in other phases just the text and
    // the bar move.
    if (isDownloading)
        UpdateDownloadInfo(nowDownloadInByte, totalSizeInByte, curSpeedInByte);
}

void HotUpdateUICSCallback::OnAppZipDownloadProgressInfo(UpdateCallbackType cbType, uint64_t nowSizeInByte,
                                                         uint64_t totalSizeInByte, uint64_t curSpeedInByte,
                                                         bool enableNative)
{
    // Only the notice of the running download counts here, and again a zero total must not reach
    // the division.
    if (cbType != UpdateCallbackType::StartDownloadFirstAppZips || totalSizeInByte == 0)
        return;
    // Brings back the parts that OnAppZipUnCompressInfo hides, in case unpacking came before this
    // download.
    SetProgressInfoVisible(true);
    UpdateUIMessage(enableNative ? "s_download_first_app_now2" : "s_download_first_app_now");
    UpdateUIProgress(float(nowSizeInByte) / float(totalSizeInByte));
    SetActive("UI/InfoPanel/ProgressInfo", true);
    UpdateDownloadInfo(nowSizeInByte, totalSizeInByte, curSpeedInByte);
}

void HotUpdateUICSCallback::OnAppZipUnCompressInfo(UpdateCallbackType cbType, float progress)
{
    if (cbType != UpdateCallbackType::StartUnZipFirstAppRes)
        return;
    // Unpacking has no size or speed to show, so the figures of the download are taken away and
    // the bar now follows the unpacking.
    SetActive("UI/InfoPanel/ProgressInfo", false);
    SetProgressInfoVisible(false);
    UpdateUIProgress(progress);
    UpdateUIMessage("s_unzip_first_app_now");
}

// These parts lie beside the ProgressInfo group, not in it, so switching that group does not reach
// them and they are set one by one.
void HotUpdateUICSCallback::SetProgressInfoVisible(bool visible)
{
    for (const char* part : {"DownloadSize", "TotalSize", "Speed", "LeftBrackets", "RightBrackets", "Splite"})
        SetActive(std::string("UI/InfoPanel/") + part, visible);
}

void HotUpdateUICSCallback::UpdateDownloadInfo(uint64_t now, uint64_t total, uint64_t speed)
{
    SetText("UI/InfoPanel/DownloadSize", GetDownloadSizeString(now));
    SetText("UI/InfoPanel/TotalSize", GetDownloadSizeString(total));
    SetText("UI/InfoPanel/Speed", GetDownloadSpeedString(speed));
}

std::string HotUpdateUICSCallback::GetDownloadSpeedString(uint64_t speedInByte) const
{
    const float megabytes = EngineGameHelper::ConvertByteToMB(speedInByte);
    // Below one megabyte the value is shown in kilobytes: 0.5 becomes "512.0KB/s", while exactly 1
    // is already "1.0MB/s".
    return megabytes < 1 ? Format("{0:F1}KB/s", megabytes * 1024) : Format("{0:F1}MB/s", megabytes);
}

std::string HotUpdateUICSCallback::GetDownloadSizeString(uint64_t totalSizeInByte) const
{
    return Format("{0:F1}MB", std::max(0.01f, EngineGameHelper::ConvertByteToMB(totalSizeInByte)));
}

} // namespace HotUpdate
