// Requests for message boxes of the boot UI, and the queue that feeds its one box: the highest priority first, within
// one the oldest. A higher one pushes the box on screen aside; that one comes back unchanged.
#pragma once
#include "src/base/containers/object_pool.h"
#include "src/ui/core/input/ui_event_trigger_listener.h"

namespace CSUI {

class UIMessageBox;

enum class PopupPriority : int32_t { Invalid, Normal, System };
enum class PopupMsgBoxType : int32_t { OK, OKCancel, OKCancelClose, OKClose }; // its buttons
constexpr int32_t kMiddleCenter = 4;                                           // an alignment of texts

// Gets the button. The box is hidden by then, and its request is closed afterwards.
using ClickCallback = tessel::Delegate<void(tessel::SceneObject*)>;

struct Popup : IPool {
    void Revive() override {}
    void Dispose() override { m_BtnOKCB = m_BtnCancleCB = m_BtnCloseCB = nullptr; }

    PopupPriority m_Priority = PopupPriority::Invalid;
    PopupMsgBoxType m_Type = PopupMsgBoxType::OK;
    std::string m_Title, m_Text, m_BtnOKText, m_BtnCancelText;
    int32_t m_TextAlign = kMiddleCenter;
    ClickCallback m_BtnOKCB, m_BtnCancleCB, m_BtnCloseCB; // each may be none
};
using PopupPtr = std::shared_ptr<Popup>;

class PopupManager {
public:
    explicit PopupManager(UIMessageBox& box) : m_UIMsgBox(box) {}
    void OpenPopup(const PopupPtr& request);
    void ClosePopup(const PopupPtr& request);

private:
    void Show(const PopupPtr& request);

    UIMessageBox& m_UIMsgBox;
    std::vector<PopupPtr> m_TodoRequest; // every open one, in the order of their turn
    PopupPtr m_CurPopup;                 // the one on screen
};

} // namespace CSUI
