// The one message box of the boot UI: a title, a body of one line or more, and up to three buttons.
#pragma once
#include "engine/ui/text.h"
#include "src/ui/core/bootui/popup.h"

namespace CSUI {

class UIMessageBox : public std::enable_shared_from_this<UIMessageBox> {
public:
    // `popupRes` carries a view with the texts and buttons; none: nothing is ever shown.
    explicit UIMessageBox(tessel::SceneObject* popupRes);
    void Dispose();

    void ShowMessageBox(const PopupPtr& request);
    void ClearCallback() { m_Shown = nullptr; } // clicks do nothing until the next request is shown

    PopupManager m_PopupMgr{*this};

private:
    void OnClick(tessel::SceneObject* go);
    void SetText(const std::string& text, int32_t alignment);
    static void SetLabel(tessel::Text* label, const std::string& text, size_t shortLength, float spacing);

    tessel::Ref<tessel::SceneObject> m_PopupRes, m_BtnOK, m_BtnCancel, m_BtnClose;
    tessel::Ref<tessel::Text> m_TxtTitle, m_TxtSingle, m_TxtMulti, m_TxtBtnOK, m_TxtBtnCancel;
    PopupPtr m_Shown;
};

} // namespace CSUI
