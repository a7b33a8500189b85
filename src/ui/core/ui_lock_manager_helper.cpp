/*
 * Builds the lock panel under the high depth and finds two things in its LockCanvas: the raycaster
 * that takes touches and the sign that shows the client is busy. Locking switches the raycaster
 * and the busy sign is switched on its own, so either can be on without the other. A lock is a
 * state and not a count.
 */
#include "src/ui/core/ui_lock_manager_helper.h"

#include "src/base/game_tool.h"
#include "src/ui/core/depth_panel.h"
#include "src/ui/core/ui_helper.h"

using tessel::Transform;

UILockManagerHelper::UILockManagerHelper(UILayerManagerHelper* layer_manager)
    : m_lock_panel_obj(layer_manager ? MakePanel("LockPanel.prefab", layer_manager->HighDepthUICamera, "LockCanvas")
                                     : nullptr)
{
    const Transform* canvas = m_lock_panel_obj ? m_lock_panel_obj->GetTransform()->Find("LockCanvas") : nullptr;
    if (!canvas)
        return;
    m_lock_canvas_focus = canvas->GetOwner()->Get<tessel::Raycaster>();
    if (const Transform* busy = canvas->Find("BusyEffect"))
        m_busy_effect_obj = busy->GetOwner();
    // Whatever the template has switched on, the panel starts with touches passing and no busy
    // sign.
    UnLock();
    SetHighDepthObjectActive(false, true);
}

void UILockManagerHelper::Dispose()
{
    UIHelper::DestroyGameObject(m_lock_panel_obj.Get());
}

void UILockManagerHelper::SetLocked(bool locked)
{
    if (m_lock_canvas_focus)
        m_lock_canvas_focus->SetEnabled(locked);
}

void UILockManagerHelper::SetHighDepthObjectActive(bool active, bool includeActiveSelf)
{
    // With includeActiveSelf false the call changes nothing, whatever active says.
    if (includeActiveSelf)
        GameTool::SetActive(active, m_busy_effect_obj.Get());
}

void DescribeUILockManagerHelper()
{
    using L = UILockManagerHelper;
    tessel::Describe<L>("UILockManagerHelper")
        .New<UILayerManagerHelper*>()
        .Method("Dispose", &L::Dispose)
        .Method("Lock", &L::Lock)
        .Method("UnLock", &L::UnLock)
        .Method("UnLockAll", &L::UnLockAll)
        .Method("SetHighDepthObjectActive", &L::SetHighDepthObjectActive);
}
