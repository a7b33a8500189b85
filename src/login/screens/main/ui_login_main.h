// The screen behind all others, from the opening movie to the start button. It decides nothing: it turns the events of
// the login into panels, dialogs and other screens, and owns the input lock.
#pragma once
#include "src/login/login_events.h"
#include "src/login/screens/main/consent_toggles.h"
#include "src/login/screens/main/opening_movie.h"
#include "src/login/screens/main/pre_entry_notice.h"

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
    void ShowLoginProtocolUI();
    void ShowStartGameProtocolUI() { m_StartGameConsent.AskForMissing(nullptr); }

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

    // Events (ui_login_main_events.cpp)
    void LoginEventHandler(const tessel::Value& sender, const BaseEventArgs& e);
    bool HandleOffline(LoginEventType type); // false: as when online
    void LockForPortal();
    void LockForCompliance();
    void ShowEEATips();

    // The two panels (ui_login_main_panels.cpp)
    void InitPanels();
    void ShowLoginPanel();
    void ShowStartGamePanel();
    void StartGameBtnOnClick();
    bool AcceptStart();
    static void LogoutBtnOnClick();

    int32_t mLockCount = 0;
    tessel::RoutineHandle mLockTimer;                 // from the first lock to the last unlock
    tessel::Ref<tessel::SceneObject> m_UILoginOVRoot; // the portal's windows lie below it

    OpeningMovie m_Movie{*this};
    ConsentToggles m_LoginConsent{*this, {"Privacy", "PrivacyOn", "PrivacyTitle1", "User", "UserOn", "UserTitle1"}};
    ConsentToggles m_StartGameConsent{*this,
                                      {"StartGamePrivacy", "StartGamePrivacyOn", "StartGamePrivacyTitle1",
                                       "StartGameUser", "StartGameUserOn", "StartGameUserTitle1"}};
    PreEntryNotice m_Notice{*this};
};
