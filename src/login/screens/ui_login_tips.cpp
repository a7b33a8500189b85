/*
 * Fills the login's dialog with a title, a message and its buttons. Ask creates the dialog, turns
 * the button keys into labels and hands everything to SetMessage, which also takes ready texts
 * directly.
 */
#include "src/login/screens/ui_login_tips.h"

#include "src/ui/text/ui_localization_text.h"

bool UILoginTips::Ask(const std::string& text, const Button& left, const Button& right)
{
    auto* tips = CreateUI<UILoginTips>();
    // The message goes in as it is; only the buttons come as keys. An empty left key hides the
    // left button.
    if (tips)
        tips->SetMessage("", text, !left.m_Key.empty(), GetString(left.m_Key), left.m_Action, GetString(right.m_Key),
                         right.m_Action, kMiddleCentre);
    return tips;
}

void UILoginTips::SetMessage(const std::string& title, const std::string& des, bool isShowLeftBtn,
                             const std::string& leftBtnName, Action leftBtnCallback, const std::string& rightBtnName,
                             Action rightBtnCallback, int contentAnchor)
{
    SetLabel("Title", title);
    SetLabel("Des", des);
    Show("LeftBtn", isShowLeftBtn);
    if (isShowLeftBtn) {
        SetLabel("LeftName", leftBtnName);
        OnClickClose("LeftBtn", std::move(leftBtnCallback));
    }
    SetLabel("RightName", rightBtnName);
    OnClickClose("RightBtn", std::move(rightBtnCallback));
    if (auto* message = Part<UILocalizationText>("Des"))
        message->SetAlignment(contentAnchor);
}
