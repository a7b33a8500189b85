// A minor gives the address of a parent, who is then asked by mail.
#pragma once
#include "src/login/screens/ui_login_base.h"

class UILoginParentMail : public UILoginBase {
public:
    const char* UIName() const override { return UILoginUIName::UILoginParentMail; }

protected:
    void OnInit() override;

private:
    void Cancel();
    void Send();
    tessel::Routine TimeDown();

    bool mTimeDowning = false; // no further mail meanwhile
};
