/*
 * Fills the widgets of the one box from a request and turns a click into that request's callback.
 * ShowMessageBox remembers the request in m_Shown, and OnClick reads it from there, hides the box,
 * runs the callback and hands the request back to the PopupManager. The widgets are reused from
 * request to request, so each showing sets texts, spacing and visible buttons again.
 */
#include "src/ui/core/bootui/ui_message_box.h"

#include "engine/core/log.h"
#include "engine/data/text.h"
#include "src/base/game_tool.h"
#include "src/ui/core/ui_view.h"

namespace CSUI {

namespace {
constexpr int COUNT_PER_LINE = 50; // columns
} // namespace

UIMessageBox::UIMessageBox(tessel::SceneObject* popupRes) : m_PopupRes(popupRes)
{
    auto* view = popupRes ? popupRes->Get<UIView>() : nullptr;
    if (!view)
        return;
    m_TxtTitle = view->GetUIComponent<tessel::Text>("Title");
    m_TxtSingle = view->GetUIComponent<tessel::Text>("SingleText");
    m_TxtMulti = view->GetUIComponent<tessel::Text>("MultiText");
    m_TxtBtnOK = view->GetUIComponent<tessel::Text>("TextBtnOK");
    m_TxtBtnCancel = view->GetUIComponent<tessel::Text>("TextBtnCancel");
    m_BtnOK = view->GetGameObject("ButtonOK");
    m_BtnCancel = view->GetGameObject("ButtonCancel");
    m_BtnClose = view->GetGameObject("ButtonClose");
    // All three buttons share one handler, which tells them apart by the clicked object. The
    // listeners hold a plain this, so Dispose has to remove them.
    for (auto& button : {m_BtnOK, m_BtnCancel, m_BtnClose})
        if (button)
            UIEventTriggerListener::Get(button.Get())->onClick.Add({this, &UIMessageBox::OnClick});
    popupRes->SetActive(false);
}

void UIMessageBox::Dispose()
{
    LogWrapper::LogInfo("[CSUI] UIMessageBox.Dispose");
    if (!m_PopupRes) {
        LogWrapper::LogError("[CSUI] UIMessageBox.Dispose, return, gameobject is null");
        return;
    }
    for (auto& button : {m_BtnOK, m_BtnCancel, m_BtnClose})
        if (button)
            UIEventTriggerListener::Get(button.Get())->onClick.Remove({this, &UIMessageBox::OnClick});
    m_PopupRes = nullptr;
}

void UIMessageBox::ShowMessageBox(const PopupPtr& request)
{
    if (!m_PopupRes)
        return;
    m_Shown = request;
    m_PopupRes->SetActive(true);
    // A title of fewer than 4 units is spread by 10, and a button text of fewer than 3 by 15: "OK"
    // has 2 and is spread, "error" has 5 and is not.
    SetLabel(m_TxtTitle.Get(), request->m_Title, 4, 10);
    SetText(request->m_Text, request->m_TextAlign);
    SetLabel(m_TxtBtnOK.Get(), request->m_BtnOKText, 3, 15);
    SetLabel(m_TxtBtnCancel.Get(), request->m_BtnCancelText, 3, 15);
    const PopupMsgBoxType type = request->m_Type;
    GameTool::SetActive(true, m_BtnOK.Get());
    GameTool::SetActive(type == PopupMsgBoxType::OKCancel || type == PopupMsgBoxType::OKCancelClose, m_BtnCancel.Get());
    GameTool::SetActive(type == PopupMsgBoxType::OKClose || type == PopupMsgBoxType::OKCancelClose, m_BtnClose.Get());
}

void UIMessageBox::SetLabel(tessel::Text* label, const std::string& text, size_t shortLength, float spacing)
{
    if (!label)
        return;
    // Counted in UTF-16 units and not in bytes, so a Chinese character of three UTF-8 bytes
    // usually counts as one. The size must be read before the move below.
    std::u16string units = tessel::ToUtf16(text);
    label->SetLetterSpacing(units.size() < shortLength ? spacing : 0);
    label->SetText(std::move(units));
}

void UIMessageBox::SetText(const std::string& text, int32_t alignment)
{
    const std::u16string units = tessel::ToUtf16(text);
    const bool isSingle = GameTool::BreakLines(units, COUNT_PER_LINE).size() == 1;
    for (auto& [widget, isShown] : {std::pair(m_TxtSingle.Get(), isSingle), std::pair(m_TxtMulti.Get(), !isSingle)})
        if (widget) {
            // Both widgets are switched each time, or the body of the last request could stay
            // visible beside the new one.
            widget->GetOwner()->SetActive(isShown);
            if (isShown) {
                widget->SetText(units);
                widget->SetAlignment(alignment);
            }
        }
}

void UIMessageBox::OnClick(tessel::SceneObject* go)
{
    // A copy, since the callback may cause m_Shown to be cleared or replaced, and this request
    // must still be the one that is closed.
    const PopupPtr popup = m_Shown;
    if (!popup)
        return;
    const auto self = shared_from_this(); // the callback may end the boot UI
    // Hidden before the callback and the close, so that a box which either of them brings up stays
    // visible.
    m_PopupRes->SetActive(false);
    // Copied out of the request, whose Dispose clears its callbacks. An object that is neither OK
    // nor Cancel counts as Close.
    const ClickCallback callback = m_BtnOK == go       ? popup->m_BtnOKCB
                                   : m_BtnCancel == go ? popup->m_BtnCancleCB
                                                       : popup->m_BtnCloseCB;
    try {
        if (callback)
            callback(go);
    } catch (...) { // the boxes that wait must have their turn all the same
        tessel::Log::CurrentException("a button of the message box \"" + popup->m_Title + "\"");
    }
    m_PopupMgr.ClosePopup(popup);
}

} // namespace CSUI
