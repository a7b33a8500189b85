/*
 * Shows the player's consent to two documents as checkmarks and lets them be given or withdrawn.
 * The answers are read from LoginDocument each time and no copy is kept here, so a panel that has
 * just run Refresh shows the present state. A tap on a toggle leads to the terms or to a question
 * about withdrawing, and both ways end in Refresh. AskForMissing chains the same terms screens
 * before it goes on.
 */
#include "src/login/screens/main/consent_toggles.h"

#include "engine/device/application.h"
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

void ConsentToggles::Init()
{
    // True stands for the privacy policy and false for the user agreement, as in
    // LoginDocument::Of.
    for (const bool isPrivacy : {true, false}) {
        m_Screen.OnClick(isPrivacy ? m_Names.m_Privacy : m_Names.m_User, [=, this] { Toggle(isPrivacy); });
        m_Screen.OnClick(isPrivacy ? m_Names.m_PrivacyLink : m_Names.m_UserLink, [=] {
            tessel::Application::OpenUrl(UILoginBase::GetString(LoginDocument::Of(isPrivacy).m_UrlKey));
        });
    }
}

void ConsentToggles::Refresh()
{
    m_Screen.Show(m_Names.m_PrivacyOn, IsAgreePrivacy());
    m_Screen.Show(m_Names.m_UserOn, IsAgreeUser());
}

void ConsentToggles::Toggle(bool isPrivacyType)
{
    const LoginDocument document = LoginDocument::Of(isPrivacyType);
    // The tap itself ticks nothing: the checkmark changes in Refresh, once the terms screen has
    // called back.
    if (!document.IsAgreed())
        return ShowProtoUI(isPrivacyType);
    const auto withdraw = [=, this] {
        document.Answer(false);
        Refresh();
    };
    UILoginTips::Ask(UILoginBase::GetString(document.m_WithdrawKey), {"str_login_cancel_btn_name"},
                     {"str_login_confirm_btn_name", withdraw});
}

void ConsentToggles::ShowProtoUI(bool isPrivacyType, UILoginBase::Action then)
{
    if (auto* terms = UILoginBase::CreateUI<UILoginProtocol>())
        terms->SetProtocolType(isPrivacyType, [=, this] {
            Refresh();
            if (then)
                then();
        });
}

void ConsentToggles::AskForMissing(UILoginBase::Action then)
{
    // A callback from the terms does not prove consent, so both answers are read again before
    // `then` runs.
    const auto finish = [=] {
        if (then && IsAgreePrivacy() && IsAgreeUser())
            then();
    };
    // The lambdas copy what they need, because the terms screen calls them after this method has
    // returned. With the policy missing and the agreement given, one screen opens, and its
    // callback goes straight to finish.
    const auto askForAgreement = [=, this] { IsAgreeUser() ? finish() : ShowProtoUI(false, finish); };
    IsAgreePrivacy() ? askForAgreement() : ShowProtoUI(true, askForAgreement);
}
