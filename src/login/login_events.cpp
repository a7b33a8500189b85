/*
 * Turns login event types into readable names and sends login events to their listeners through
 * the EventManager. Both FireLoginEvent forms end in the same FireNow call. It passes the address
 * of the caller's object, so a listener must not keep that pointer once the call is over.
 */
#include "src/login/login_events.h"

#include <map>

std::string NameOf(LoginEventType type)
{
    using enum LoginEventType;
    // Built once, at the first call. A new LoginEventType needs its own line here, or NameOf falls
    // back to its number: 18, which has no entry, comes back as "18".
    static const std::map<LoginEventType, const char*> s_Names{
        {Invalid, "Invalid"},
        {PlayOP, "PlayOP"},
        {ShowPU, "ShowPU"},
        {ShowChannel, "ShowChannel"},
        {ShowAutoAuth, "ShowAutoAuth"},
        {ReqZone, "ReqZone"},
        {ShowSelectZone, "ShowSelectZone"},
        {ShowStateRegion, "ShowStateRegion"},
        {ShowEEA, "ShowEEA"},
        {ShowAge, "ShowAge"},
        {ShowRefuse, "ShowRefuse"},
        {ShowAskAdult, "ShowAskAdult"},
        {ShowAuthingMail, "ShowAuthingMail"},
        {ShowAuthMail, "ShowAuthMail"},
        {ShowMinorUI, "ShowMinorUI"},
        {ShowSelfAuth, "ShowSelfAuth"},
        {QueryUserLock, "QueryUserLock"},
        {ShowKorea, "ShowKorea"},
        {DSRReqInfo, "DSRReqInfo"},
        {DSRReqCancel, "DSRReqCancel"},
        {DSRShowUI, "DSRShowUI"},
        {CloseDeleteAcountUI, "CloseDeleteAcountUI"},
        {ShowStartGameUI, "ShowStartGameUI"},
        {ShowNoticeDataUI, "ShowNoticeDataUI"},
        {CloseUI, "CloseUI"},
        {ShowToastError, "ShowToastError"},
        {CloseLaunchUI, "CloseLaunchUI"},
        {ShowVolumeControlUI, "ShowVolumeControlUI"},
        {ShowBindUserDataUI, "ShowBindUserDataUI"},
        {ShowBindUserDataConfirmUI, "ShowBindUserDataConfirmUI"},
        {ShowLoginMethodErrorUI, "ShowLoginMethodErrorUI"},
        {ErrorMessageBox, "ErrorMessageBox"},
        {CloseLock, "CloseLock"},
        {OvSDK, "OvSDK"},
        {OvDialogClose, "OvDialogClose"},
    };
    const auto found = s_Names.find(type);
    return found == s_Names.end() ? std::to_string(int32_t(type)) : found->second;
}

void FireLoginEvent(const LoginEventArgs& event)
{
    EventManager::Instance()->FireNow(nullptr, &event);
}

void FireLoginEvent(LoginEventType type)
{
    // The temporary lives until the inner call returns, which is long enough because listeners are
    // served before that.
    FireLoginEvent(LoginEventArgs(type));
}
