// The screen behind all others, from the opening movie to the start button. It decides nothing: it turns the events of
// the login into panels, dialogs and other screens, runs the steps that take time, and owns the input lock.
#pragma once
#include "src/login/login_events.h"
#include "src/login/screens/ui_login_base.h"

namespace tessel {
class MoviePlayer;
}
namespace QOVA {
struct QOVANoticeResult;
}

class UILoginMain : public UILoginBase {
public:
    const char* UIName() const override { return UILoginUIName::UILoginMain; }

    // One counter for all screens of the login. A lock that lasts half a second shows that the client is busy.
    void LockUI();
    void UnLockUI(bool force); // one level, or all
    void ShowBusy();
    void HideBusy() { Show("LockPanel", false); }

    void RefreshResVersionInfo();
    static void ShowTips(const std::string& title, const std::string& des, bool isShowLeftBtn,
                         const std::string& leftBtnName, Action leftBtnCallback, const std::string& rightBtnName,
                         Action rightBtnCallback); // a dialog of ready texts
    static void CloseAllUI(); // the other screens, except notice, account deletion and the terms of Korea
    void CloseSelf();

    // Asks for each consent that is missing, one after the other. With both, the first goes on to the zone list.
    void ShowLoginProtocolUI() { AskForConsents(kLoginConsent, true); }
    void ShowStartGameProtocolUI() { AskForConsents(kStartGameConsent, false); }

protected:
    void OnInit() override;
    void OnDestroy() override;

private:
    // Set-up and lock (ui_login_main.cpp)
    static void SetRootActive(bool active);
    void CreatePortalRoot();
    void ActiveUILoginOVRoot(bool active) { UIView::SetActive(m_UILoginOVRoot.Get(), active); }
    void SetInputEnabled(bool enabled);
    tessel::Routine LockTimer();
    // For the present lock, which only an answer from outside ends: without one it ends too, and `tell` says why.
    tessel::Routine LimitLock(std::string awaited, Action tell);

    // Events and their dialogs (ui_login_main_events.cpp)
    void LoginEventHandler(const tessel::Value& sender, const BaseEventArgs& e);
    bool HandleOffline(LoginEventType type); // false: as when online
    void LockForCompliance();
    void ShowEEATips();
    void ShowDeleteAccount(int32_t seconds);
    void DoErrorMessage(const LoginEventArgs& args);
    static void ShowAskAdult(), ShowAuthingMail(), ShowSelfAuth();
    static void CheckShowBindUserDataUI(), ShowBindUserDataUI(), ShowBindUserDataConfirmUI();

    // The two panels, and the steps that run under the lock (ui_login_main_panels.cpp)
    void InitPanels();
    void ShowLoginPanel();
    void ShowStartGamePanel();
    void StartGameBtnOnClick();
    bool AcceptStart();
    static void LogoutBtnOnClick();
    void RequestZoneInfo();
    tessel::Routine RequestZoneInfoCoro();
    tessel::Routine AutoAuthority();
    tessel::Routine RequestStateInfo();
    tessel::Routine RequestDSRCancel();
    tessel::Routine OvSDK();

    // Consent (ui_login_main_consent.cpp)
    struct ConsentPanel { // names of its toggles, their checkmarks and its links
        const char *m_Privacy, *m_PrivacyOn, *m_PrivacyLink, *m_User, *m_UserOn, *m_UserLink;
    };
    static constexpr ConsentPanel kLoginConsent{"Privacy", "PrivacyOn", "PrivacyTitle1",
                                                "User",    "UserOn",    "UserTitle1"};
    static constexpr ConsentPanel kStartGameConsent{"StartGamePrivacy", "StartGamePrivacyOn", "StartGamePrivacyTitle1",
                                                    "StartGameUser",    "StartGameUserOn",    "StartGameUserTitle1"};
    void InitConsent(ConsentPanel panel);
    void RefreshConsent(ConsentPanel panel);
    void ToggleConsent(ConsentPanel panel, bool isPrivacyType);
    void ShowProtoUI(ConsentPanel panel, bool isPrivacyType, Action then = nullptr);
    void AskForConsents(ConsentPanel panel, bool accepts);

    // The opening movie (ui_login_main_movie.cpp)
    void InitMovie();
    void PlayAudio(bool isFirst);
    tessel::Routine PlayOpVideo(bool isFirst);
    bool IsMoviePlaying() const;
    void PlayAudioComplete();
    void OnSubtitle(std::string_view bytes);
    tessel::Routine ShowSkipBtn();
    void AskToSkip();
    void SetMoviePaused(bool paused);
    void VolumeTextOnClick();

    // The notice (ui_login_main_notice.cpp)
    void ShowNoticeDataIfExist();
    tessel::Routine QOVA_LoadLoginNotice();
    void EndNoticeWait();
    void OnLoginNoticeDataResult(std::shared_ptr<QOVA::QOVANoticeResult> noticeResult);

    int32_t mLockCount = 0;
    tessel::RoutineHandle mLockTimer;                 // from the first lock to the last unlock
    tessel::Ref<tessel::SceneObject> m_UILoginOVRoot; // the portal's windows lie below it
    tessel::Ref<UILoginBase> mDeleteAcountUI;

    tessel::Ref<tessel::MoviePlayer> mVideoPlayer; // from the first play
    bool mIsPauseAudio = false, mIsShowSkipBtn = false;

    std::optional<std::string> request_seq_id_; // of the notice request that has no answer yet
    tessel::RoutineHandle mNoticeWait;          // while the screen is locked for it
    bool showNoticeOpen = false;                // until the start button is pressed
};
