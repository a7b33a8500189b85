// The login as the step before the hot update. It owns the main screen and its texts, lets the hot update run when the
// player presses the start button, and then hands the game to the scripts.
#pragma once
#include "engine/core/routine.h"
#include "src/hotupdate/before_hot_update_abstract.h"
#include "src/login/texts/ui_login_string_table.h"

class UILoginMain;

class UILoginController : public BeforeHotUpdateAbstract {
public:
    // The boot component's. While the login is switched off, one without screens, which lives until the engine stops.
    static UILoginController* Instance();

    UILoginController() { mInstance = this; }
    ~UILoginController() override;

    void ShowUI() { OnInit(); } // after CloseLoginUI
    void CloseLoginUI();
    void CloseLaunchUI();

    // The two ways of the start button.
    void CheckHotUpdate();
    void Login(); // without a hot update
    void OnHotUpdateFinish(bool hadDownloadProgress) override;
    // The hot update is done, but the game did not let the player in.
    bool LoginFailure() const { return mLoginFailure; }
    void SetLoginFailure(bool value) { mLoginFailure = value; }

    // For the screens. Without a main screen nothing is locked, and every key stands for itself.
    void Lock();
    void UnLock(bool force);
    std::string Get(const std::string& key) const { return mStringTable ? mStringTable->Get(key) : key; }
    void ShowToast(const std::string& msg);
    void ShowErrorCodeTips(int32_t retCode, int32_t thirdCode); // of the SDK, and of the channel behind it

protected:
    void OnInit() override;
    void OnDispose() override;

private:
    tessel::Routine StartHotUpdate();
    tessel::Routine EnterAfterHotUpdate();
    tessel::Routine EnterWithoutHotUpdate();
    void EnterGame();

    inline static UILoginController* mInstance = nullptr;
    std::optional<UILoginStringTable> mStringTable; // while the login is open
    tessel::Ref<UILoginMain> mUILoginMain;
    bool mLoginFailure = false;
};

void FireLoginToast(const std::string& key); // how a step shows a text of the table
