// What the steps of the login tell its screens. All events share one id on the EventManager, and are heard inside the
// call that fires them.
#pragma once
#include "src/base/events/event_manager.h"

#include <string>

enum class LoginEventType : int32_t {
    Invalid = 0,
    PlayOP = 1, // the opening movie of a first start
    ShowPU = 2, // the login panel, with the consent to privacy policy and user agreement
    ShowChannel = 3,
    ShowAutoAuth = 4,
    ReqZone = 5, // the zone list is asked for
    ShowSelectZone = 6,
    ShowStateRegion = 7,
    ShowEEA = 8,
    ShowAge = 9,
    ShowRefuse = 10, // Seconds: until a parent may be asked again
    ShowAskAdult = 11,
    ShowAuthingMail = 12,
    ShowAuthMail = 13,
    ShowMinorUI = 14,
    ShowSelfAuth = 15,
    QueryUserLock = 16,
    ShowKorea = 17,
    DSRReqInfo = 30, // the deletion service is asked
    DSRReqCancel = 31,
    DSRShowUI = 32, // Seconds: until the account is deleted
    CloseDeleteAcountUI = 33,
    ShowStartGameUI = 50,
    ShowNoticeDataUI = 51,
    CloseUI = 99,
    ShowToastError = 100, // ErrorMsg: the text
    CloseLaunchUI = 101,  // for the hot update's screen
    ShowVolumeControlUI = 102,
    ShowBindUserDataUI = 103,
    ShowBindUserDataConfirmUI = 104,
    ShowLoginMethodErrorUI = 105,
    ErrorMessageBox = 300, // as MErrorEventArgs
    CloseLock = 400,
    OvSDK = 500, // the account portal signs the player in
    OvDialogClose = 501,
};
std::string NameOf(LoginEventType type); // the number for a value without a name

struct LoginEventArgs : BaseEventArgs {
    static constexpr int32_t EventId = 0x4C6F6769; // "Logi"

    explicit LoginEventArgs(LoginEventType eventType, int32_t seconds = 0) : EventType(eventType), Seconds(seconds) {}
    LoginEventArgs(LoginEventType eventType, std::string errorMsg, int32_t seconds = 0)
        : EventType(eventType), ErrorMsg(std::move(errorMsg)), Seconds(seconds)
    {
    }
    int32_t Id() const override { return EventId; }

    LoginEventType EventType;
    std::string ErrorMsg;
    int32_t Seconds;
};

struct MErrorEventArgs : LoginEventArgs {
    MErrorEventArgs(LoginEventType eventType, int32_t nEventParam)
        : LoginEventArgs(eventType), m_nEventParam(nEventParam)
    {
    }
    int32_t GetErrorParam() const { return m_nEventParam; }

    int32_t m_nEventParam;
};

void FireLoginEvent(const LoginEventArgs& event);
void FireLoginEvent(LoginEventType type);
