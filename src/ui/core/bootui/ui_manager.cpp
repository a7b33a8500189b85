/*
 * Builds the boot UI from one template and passes requests to its message box and its toast. Each
 * box request is copied into a pooled Popup and queued in the box's own PopupManager. A static
 * pointer to the latest manager that found its template lets exceptions reach the player from
 * anywhere. Dispose takes the box, the toast and that pointer away; later requests are then logged
 * or refused.
 */
#include "src/ui/core/bootui/ui_manager.h"

#include "src/base/log/progress_line.h"
#include "src/ui/core/ui_helper.h"

namespace CSUI {

namespace {
constexpr const char* CS_UI_RES_NAME = "CSUI.prefab";
constexpr const char* kMessageBoxPath = "FrameworkUI/UIDemoCommonMessageBox";
constexpr size_t kMostExceptions = 5;   // that wait for the player: a message may be another one in every frame
UIManager* s_ShowsExceptions = nullptr; // the latest one
} // namespace

UIManager::UIManager()
{
    LogWrapper::LogInfo("[CSUI] UIManager()");
    tessel::SceneObject* ui = UIHelper::GetGameObject(CS_UI_RES_NAME);
    // The box and the toast stay none then, and exceptions still go to an earlier manager if there
    // is one.
    if (!ui)
        return;
    m_UI = ui->GetTransform();
    m_UI->SetParent(nullptr);
    ui->KeepAcrossScenes(); // boxes are needed to the end of the process
    m_UIParent = m_UI->Find("UI");
    auto objectAt = [&](const char* path) {
        const tessel::Transform* found = m_UI->Find(path);
        return found ? found->GetOwner() : nullptr;
    };
    if (const tessel::SceneObject* camera = objectAt("UI/Camera"))
        m_CSUICamera = camera->Get<tessel::Camera>();
    LogWrapper::LogInfo("[CSUI] UIMessageBox(),", kMessageBoxPath);
    // Must be owned by a shared_ptr, because UIMessageBox::OnClick calls shared_from_this.
    m_UIMsgBox = std::make_shared<UIMessageBox>(objectAt(kMessageBoxPath));
    m_Toast.emplace(objectAt("FrameworkUI/UIToast"));

    s_ShowsExceptions = this;
}

bool UIManager::ShowException(const std::string& message)
{
    if (!s_ShowsExceptions)
        return false;
    // One that comes back in every frame has one box until the player has closed it.
    const auto open = s_ShowsExceptions->m_OpenExceptions;
    // The size is tested first, so a sixth message is not noted while five are open; it can get a
    // box when it comes again after one is closed. The callback holds the set and not the manager,
    // so it stays valid when the manager is gone.
    if (open->size() < kMostExceptions && open->insert(message).second)
        s_ShowsExceptions->ShowMessageBox(PopupPriority::System, PopupMsgBoxType::OK, "error", message, "OK",
                                          kMiddleCenter,
                                          [open, message](tessel::SceneObject*) { open->erase(message); });
    return true;
}

void UIManager::Dispose()
{
    // Emptied first, so that the destructor does nothing after an explicit call.
    const auto box = std::exchange(m_UIMsgBox, nullptr);
    if (!box)
        return;
    ProgressLine::Log("[CSUI] UIManager.Dispose");
    // A later manager may have taken over, and its pointer must stay.
    if (s_ShowsExceptions == this)
        s_ShowsExceptions = nullptr;
    UIHelper::DestroyGameObject(m_UI.Get());
    box->Dispose();
    m_Toast->Dispose();
    m_Toast.reset();
}

void UIManager::ShowMessageBox(PopupPriority priority, PopupMsgBoxType type, const std::string& title,
                               const std::string& text, const std::string& btnOKText, const std::string& btnCancelText,
                               int32_t textAlign, ClickCallback btnOKCB, ClickCallback btnCancleCB,
                               ClickCallback btnCloseCB)
{
    if (!m_UIMsgBox) {
        LogWrapper::LogError("[CSUI] there is no message box for: " + text);
        return;
    }
    // A pooled request may still hold the values of its last use, since Popup clears only its
    // callbacks. So every field is set here, before the queue sees it.
    const PopupPtr popup = ObjectPool<Popup>::Pop();
    popup->m_Priority = priority;
    popup->m_Type = type;
    popup->m_Title = title;
    popup->m_Text = text;
    popup->m_BtnOKText = btnOKText;
    popup->m_BtnCancelText = btnCancelText;
    popup->m_TextAlign = textAlign;
    popup->m_BtnOKCB = std::move(btnOKCB);
    popup->m_BtnCancleCB = std::move(btnCancleCB);
    popup->m_BtnCloseCB = std::move(btnCloseCB);
    m_UIMsgBox->m_PopupMgr.OpenPopup(popup);
}

void UIManager::ShowMessageBox(PopupPriority priority, PopupMsgBoxType type, const std::string& title,
                               const std::string& text, const std::string& btnOKText, int32_t textAlign,
                               ClickCallback btnOKCB, ClickCallback btnCloseCB)
{
    // There is no cancel text or callback in this form, so it suits the types OK and OKClose.
    ShowMessageBox(priority, type, title, text, btnOKText, "", textAlign, std::move(btnOKCB), nullptr,
                   std::move(btnCloseCB));
}

void UIManager::ShowToast(const std::string& text)
{
    if (m_Toast)
        m_Toast->ShowToast(text);
    else
        LogWrapper::LogError("[CSUI] there is no toast for: " + text);
}

void UIManager::SetUI(tessel::Transform* uiTrans)
{
    if (!uiTrans)
        return;
    // The screen is attached before its canvas is looked for, so it stays under the boot UI even
    // when the canvas is missing.
    uiTrans->SetParent(m_UIParent.Get());
    const tessel::Transform* canvas = uiTrans->Find("UICanvas");
    if (!canvas) {
        LogWrapper::LogError("CSUI.UIManager.InitUICamera cannot find UICanvas in prefab," +
                             uiTrans->GetOwner()->GetName());
        return;
    }
    if (auto* component = canvas->GetOwner()->Get<tessel::Canvas>())
        component->SetWorldCamera(m_CSUICamera.Get());
}

} // namespace CSUI
