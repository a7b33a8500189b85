/*
 * Shows one of two legal texts and stores the player's yes or no to it. SetProtocolType takes the
 * keys and report names from LoginDocument::Of, fills the screen through SetContent and ties both
 * buttons to Answer. LoginManager keeps the two answers as a pair, so Answer and IsAgreed each
 * pick the half that belongs to their document. SetContent can also be called alone with ready
 * texts and actions; then nothing is stored or reported here.
 */
#include "src/login/screens/ui_login_protocol.h"

#include "src/app/app_config.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/ui/text/ui_localized_tmp.h"

LoginDocument LoginDocument::Of(bool isPrivacyType)
{
    const auto game = AppConfig::GameVersion();
    // The suffix goes into the content and URL keys only. In the USA edition the privacy keys
    // become "str_login_protocol_privacy_content_us" and "str_login_privacy_us_url"; other keys
    // are the same everywhere.
    const std::string edition = game == AppConfig::USA_GV ? "_us" : game == AppConfig::HMT_GV ? "_hmt" : "";
    if (isPrivacyType)
        return {.m_IsPrivacy = true,
                .m_TitleKey = "str_login_protocol_privacy_title",
                .m_ContentKey = "str_login_protocol_privacy_content" + edition,
                .m_DesKey = "str_login_protocol_privacy_des",
                .m_UrlKey = "str_login_privacy" + edition + "_url",
                .m_WithdrawKey = "str_login_protocol_cancel_privavy_tips",
                .m_ShownReport = "PrivacyPolicies",
                .m_AgreedReport = "PassPrivacy",
                .m_RefusedReport = "FailPrivacy"};
    return {.m_IsPrivacy = false,
            .m_TitleKey = "str_login_protocol_user_title",
            .m_ContentKey = "str_login_protocol_user_content" + edition,
            .m_DesKey = "str_login_protocol_user_des",
            .m_UrlKey = "str_login_user_proto" + edition + "_url",
            .m_WithdrawKey = "str_login_protocol_cancel_user_tips",
            .m_ShownReport = "Agreement",
            .m_AgreedReport = "PassAgreement",
            .m_RefusedReport = "FailAgreement"};
}

bool LoginDocument::IsAgreed() const
{
    PrivacyUserType privacy, user;
    LoginManager::GetPrivacyAndUser(privacy, user);
    return (m_IsPrivacy ? privacy : user) == PrivacyUserType::Yes;
}

void LoginDocument::Answer(bool isAgreed) const
{
    PrivacyUserType privacy, user;
    // PUUIEnd takes both answers, so the pair is read first and one half replaced; the other goes
    // back as it was.
    LoginManager::GetPrivacyAndUser(privacy, user);
    (m_IsPrivacy ? privacy : user) = isAgreed ? PrivacyUserType::Yes : PrivacyUserType::No;
    LoginManager::PUUIEnd(privacy, user, true);
}

void UILoginProtocol::OnInit()
{
    constexpr int kMoreCharacters = 20000; // the documents are longer than what labels are made for
    // The limit is capped before the addition, because a signed overflow is undefined. 16000
    // becomes 36000, and INT32_MAX stays INT32_MAX.
    if (auto* content = Part<UILocalizedTMP>("Content"))
        content->SetMaxVisible(std::min(content->GetMaxVisible(), INT32_MAX - kMoreCharacters) + kMoreCharacters);
}

void UILoginProtocol::SetProtocolType(bool isPrivacyType, Action callback)
{
    const LoginDocument document = LoginDocument::Of(isPrivacyType);
    const auto answer = [=](bool isAgreed) -> Action {
        // The action runs after SetProtocolType has returned, so it holds its own copies of the
        // document and the callback.
        return [=] {
            document.Answer(isAgreed);
            if (callback)
                callback();
            ReportLogin(isAgreed ? document.m_AgreedReport : document.m_RefusedReport);
        };
    };
    SetContent(GetString(document.m_TitleKey), GetString(document.m_ContentKey), GetString(document.m_DesKey),
               answer(false), answer(true));
    ReportLogin(document.m_ShownReport);
}

void UILoginProtocol::SetContent(const std::string& title, const std::string& content, const std::string& des,
                                 Action disAgreeBtnCallback, Action agreeBtnCallback)
{
    SetLabel("Title", title);
    SetLabel("Content", content);
    SetLabel("Des", des);
    OnClickClose("NoBtn", std::move(disAgreeBtnCallback));
    OnClickClose("YesBtn", std::move(agreeBtnCallback));
}
