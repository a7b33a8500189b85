// Of the main screen: the consent to privacy policy and user agreement, as one of its panels shows it.
#pragma once
#include "src/login/screens/ui_login_base.h"

class ConsentToggles {
public:
    struct Names { // of the toggles, their checkmarks and the links
        const char *m_Privacy, *m_PrivacyOn, *m_PrivacyLink, *m_User, *m_UserOn, *m_UserLink;
    };

    ConsentToggles(UILoginBase& screen, const Names& names) : m_Screen(screen), m_Names(names) {}
    void Init();
    void Refresh();
    void AskForMissing(UILoginBase::Action then); // one after the other; `then` comes when there are both

private:
    void Toggle(bool isPrivacyType);
    void ShowProtoUI(bool isPrivacyType, UILoginBase::Action then = nullptr);

    UILoginBase& m_Screen;
    const Names m_Names;
};
