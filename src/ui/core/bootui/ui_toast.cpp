/*
 * Shows one line of text at a time by moving a root upwards with a tween and hiding the whole
 * object when the tween completes. The tween calls back into this object, so it is killed before a
 * new toast starts and in Dispose.
 */
#include "src/ui/core/bootui/ui_toast.h"

#include "engine/data/text.h"
#include "src/base/log/log_wrapper.h"
#include "src/ui/core/ui_core_above.h"
#include "src/ui/core/ui_view.h"

namespace CSUI {

namespace {
constexpr tessel::Vec3 ORIGINAL_POS{0, 100, 0};
constexpr float kRise = 100, kSeconds = 1.5f;
} // namespace

UIToast::UIToast(tessel::SceneObject* res) : m_Res(res)
{
    LogWrapper::LogInfo("[CSUI] UIToast()");
    auto* view = res ? res->Get<UIView>() : nullptr;
    if (!view)
        return;
    m_ToastText = view->GetUIComponent<tessel::Text>("ToastText");
    if (tessel::SceneObject* root = view->GetGameObject("TweenRoot"))
        m_TweenRoot = root->GetTransform();
    res->SetActive(false);
}

void UIToast::Dispose()
{
    LogWrapper::LogInfo("[CSUI] UIToast.Dispose");
    if (m_Tweener)
        m_Tweener->Kill();
    if (!m_Res)
        LogWrapper::LogInfo("[CSUI] UIToast.Dispose, return, gameobject is null");
    m_Res = nullptr;
}

void UIToast::ShowToast(const std::string& text)
{
    if (!m_Res || !m_TweenRoot || !m_ToastText)
        return;
    m_Res->SetActive(true);
    // The last toast may have been stopped halfway up.
    m_TweenRoot->SetLocalPosition(ORIGINAL_POS);
    if (g_UiCoreAbove.m_SetLocalizedText)
        g_UiCoreAbove.m_SetLocalizedText(*m_ToastText, tessel::ToUtf16(text));
    else
        m_ToastText->SetText(tessel::ToUtf16(text));
    // Left running, the old tween would hide the new text at its own end.
    if (m_Tweener)
        m_Tweener->Kill();
    // Rises from y 100 to y 200 in 1.5 seconds, in real time, so a paused game does not hold it.
    m_Tweener = tessel::Tween::MoveLocalY(m_TweenRoot.Get(), ORIGINAL_POS.y + kRise, kSeconds);
    m_Tweener->UseRealTime();
    m_Tweener->OnComplete({this, &UIToast::OnTweenComplete});
}

void UIToast::OnTweenComplete()
{
    if (m_ToastText)
        m_ToastText->SetText(u"");
    if (m_Res)
        m_Res->SetActive(false);
}

} // namespace CSUI
