// UILoginMain: the consent to privacy policy and user agreement, which both panels show.
#include "engine/device/application.h"
#include "src/login/login_manager.h"
#include "src/login/screens/main/ui_login_main.h"
#include "src/login/screens/ui_login_protocol.h"
#include "src/login/screens/ui_login_tips.h"

namespace {

bool IsAgreePrivacy()
{
    return LoginDocument::Of(true).IsAgreed();
}

bool IsAgreeUser()
{
    return LoginDocument::Of(false).IsAgreed();
}

} // namespace

// Binds the widgets named in `panel`. The handlers hold a copy of it, since they run long after
// this call.
void UILoginMain::InitConsent(ConsentPanel panel)
{
    // True selects the privacy policy and false the user agreement, and the same flag goes on to
    // LoginDocument::Of.
    for (const bool isPrivacy : {true, false}) {
        OnClick(isPrivacy ? panel.m_Privacy : panel.m_User, [=, this] { ToggleConsent(panel, isPrivacy); });
        OnClick(isPrivacy ? panel.m_PrivacyLink : panel.m_UserLink,
                [=] { tessel::Application::OpenUrl(GetString(LoginDocument::Of(isPrivacy).m_UrlKey)); });
    }
}

// Both marks are read from the stored answers, so a panel that was hidden during a change is right
// again after this call.
void UILoginMain::RefreshConsent(ConsentPanel panel)
{
    Show(panel.m_PrivacyOn, IsAgreePrivacy());
    Show(panel.m_UserOn, IsAgreeUser());
}

void UILoginMain::ToggleConsent(ConsentPanel panel, bool isPrivacyType)
{
    const LoginDocument document = LoginDocument::Of(isPrivacyType);
    // Consent is given in the terms screen, not by the tap, so a toggle without consent opens the
    // terms and leaves its mark as it is.
    if (!document.IsAgreed())
        return ShowProtoUI(panel, isPrivacyType);
    const auto withdraw = [=, this] {
        document.Answer(false);
        RefreshConsent(panel);
    };
    // The cancel button has no action: the consent and its mark stay as they were.
    UILoginTips::Ask(GetString(document.m_WithdrawKey), {"str_login_cancel_btn_name"},
                     {"str_login_confirm_btn_name", withdraw});
}

void UILoginMain::ShowProtoUI(ConsentPanel panel, bool isPrivacyType, Action then)
{
    if (auto* terms = CreateUI<UILoginProtocol>())
        terms->SetProtocolType(isPrivacyType, [=, this] {
            // The marks are brought up to date before `then`, which may open the next terms
            // screen.
            RefreshConsent(panel);
            if (then)
                then();
        });
}

void UILoginMain::AskForConsents(ConsentPanel panel, bool accepts)
{
    // Both answers are read again, as the end of a terms screen does not prove consent. With
    // `accepts` false the questions are asked, but nothing follows them.
    const auto finish = [=] {
        if (accepts && IsAgreePrivacy() && IsAgreeUser())
            LoginManager::AcceptPrivacyAndUser();
    };
    const auto askForAgreement = [=, this] { IsAgreeUser() ? finish() : ShowProtoUI(panel, false, finish); };
    // The policy comes first and the agreement is asked for from its callback, so the two screens
    // do not open together.
    IsAgreePrivacy() ? askForAgreement() : ShowProtoUI(panel, true, askForAgreement);
}
