// The boot UI: message boxes, toasts and the first screens, before any script runs. The step that runs before the hot
// update makes one and keeps it. It also shows the exceptions of the client.
#pragma once
#include "src/ui/core/bootui/ui_message_box.h"
#include "src/ui/core/bootui/ui_toast.h"

#include <optional>
#include <set>

namespace CSUI {

class UIManager {
public:
    UIManager();
    ~UIManager() { Dispose(); }
    UIManager(const UIManager&) = delete;
    void Dispose();

    // The buttons follow the type alone, whatever texts and callbacks are given.
    void ShowMessageBox(PopupPriority priority, PopupMsgBoxType type, const std::string& title, const std::string& text,
                        const std::string& btnOKText, const std::string& btnCancelText, int32_t textAlign,
                        ClickCallback btnOKCB, ClickCallback btnCancleCB = nullptr, ClickCallback btnCloseCB = nullptr);
    void ShowMessageBox(PopupPriority priority, PopupMsgBoxType type, const std::string& title, const std::string& text,
                        const std::string& btnOKText, int32_t textAlign, ClickCallback btnOKCB,
                        ClickCallback btnCloseCB = nullptr);
    void ShowToast(const std::string& text);
    static bool ShowException(const std::string& message); // in the latest boot UI; false when there is none

    void SetUI(tessel::Transform* uiTrans); // a screen whose child "UICanvas" the boot UI's camera draws
    tessel::Transform* UIParent() const { return m_UIParent.Get(); }
    tessel::Camera* CSUICamera() const { return m_CSUICamera.Get(); }

private:
    tessel::Ref<tessel::Transform> m_UI, m_UIParent;
    tessel::Ref<tessel::Camera> m_CSUICamera;
    std::shared_ptr<UIMessageBox> m_UIMsgBox; // both none without the template, and after the end
    std::optional<UIToast> m_Toast;
    std::shared_ptr<std::set<std::string>> m_OpenExceptions = std::make_shared<std::set<std::string>>();
};

} // namespace CSUI
