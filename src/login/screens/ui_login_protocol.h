// A long text that the player agrees to or not: the privacy policy, the user agreement, or any other.
#pragma once
#include "src/login/screens/ui_login_base.h"

// What differs between the two documents, in the running edition.
struct LoginDocument {
    static LoginDocument Of(bool isPrivacyType);

    bool IsAgreed() const;
    void Answer(bool isAgreed) const; // stores it; the other document's answer stays

    bool m_IsPrivacy;
    std::string m_TitleKey, m_ContentKey, m_DesKey, m_UrlKey, m_WithdrawKey;
    std::string m_ShownReport, m_AgreedReport, m_RefusedReport;
};

class UILoginProtocol : public UILoginBase {
public:
    const char* UIName() const override { return UILoginUIName::UILoginProtocol; }
    void SetProtocolType(bool isPrivacyType, Action callback); // the callback comes after either answer is stored
    void SetContent(const std::string& title, const std::string& content, const std::string& des,
                    Action disAgreeBtnCallback, Action agreeBtnCallback);

protected:
    void OnInit() override;
};
