/*
 * Decides which message box is on screen. OpenPopup files a request by priority and shows it if it
 * outranks the current one; ClosePopup takes it out and shows the next. The box on screen stays in
 * m_TodoRequest until it is closed, so one that was pushed aside comes back by itself.
 */
#include "src/ui/core/bootui/popup.h"

#include "src/ui/core/bootui/ui_message_box.h"

namespace CSUI {

void PopupManager::Show(const PopupPtr& request)
{
    m_CurPopup = request;
    m_UIMsgBox.ShowMessageBox(request);
}

void PopupManager::OpenPopup(const PopupPtr& request)
{
    if (!request) {
        LogWrapper::LogError("[CSUI] UIMessageBox.OpenPopup return ,request is null");
        return;
    }
    if (std::find(m_TodoRequest.begin(), m_TodoRequest.end(), request) != m_TodoRequest.end()) {
        LogWrapper::LogError("[CSUI] UIMessageBox.OpenPopup, popup had open, return");
        return;
    }
    // Finds the first request of lower priority, so equal ones keep their order: a new System box
    // goes behind older System boxes and before the first Normal one.
    auto later = std::find_if(m_TodoRequest.begin(), m_TodoRequest.end(),
                              [&](const PopupPtr& other) { return other->m_Priority < request->m_Priority; });
    m_TodoRequest.insert(later, request);
    if (m_CurPopup && m_CurPopup->m_Priority >= request->m_Priority) {
        LogWrapper::LogDebug("[CSUI] UIMessageBox.OpenPopup, just add to list");
        return;
    }
    LogWrapper::LogDebug("[CSUI] UIMessageBox.OpenPopup, open and add to popuplist");
    Show(request);
}

void PopupManager::ClosePopup(const PopupPtr& request)
{
    if (!request) {
        LogWrapper::LogError("[CSUI] UIMessageBox.ClosePopup return ,request is null");
        return;
    }
    const bool wasEmpty = m_TodoRequest.empty();
    std::erase(m_TodoRequest, request);
    if (request != m_CurPopup) {
        LogWrapper::LogDebug(wasEmpty ? "[CSUI] UIMessageBox.ClosePopup, which isn't curPopup, and popuplist is empty"
                                      : "[CSUI] UIMessageBox.ClosePopup, which isn't curPopup");
        return;
    }
    LogWrapper::LogDebug("[CSUI] UIMessageBox.ClosePopup, which is curPopup, close and remove from popuplist");
    // m_CurPopup is cleared first, and closed keeps the popup alive until it is back in the pool,
    // even if the caller's reference was to m_CurPopup itself.
    const PopupPtr closed = std::exchange(m_CurPopup, nullptr);
    m_UIMsgBox.ClearCallback();
    ObjectPool<Popup>::Push(closed);
    if (m_TodoRequest.empty())
        return;
    LogWrapper::LogDebug("[CSUI] UIMessageBox.ClosePopup, open popup from popuplist");
    Show(m_TodoRequest.front());
}

} // namespace CSUI
