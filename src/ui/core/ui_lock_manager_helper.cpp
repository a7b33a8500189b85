#include "src/ui/core/ui_lock_manager_helper.h"

#include "src/base/game_tool.h"
#include "src/ui/core/ui_helper.h"

using tessel::Transform;

namespace {

// An instance of the template under a special depth, its canvas drawn by that depth's camera.
tessel::SceneObject* MakePanel(const char* name, const UIDepthCamera& depth, const char* canvasPath)
{
    tessel::SceneObject* panel = UIHelper::GetGameObject(name);
    if (!panel)
        return nullptr;
    Transform* transform = panel->GetTransform();
    transform->SetParent(depth.m_ui_parent.Get(), false);
    transform->SetLocalPosition(tessel::Vec3(0));
    transform->SetLocalEuler(tessel::Vec3(0));
    transform->SetLocalScale(tessel::Vec3(1));
    const Transform* object = *canvasPath ? transform->Find(canvasPath) : transform;
    if (auto* canvas = object ? object->GetOwner()->Get<tessel::Canvas>() : nullptr)
        canvas->SetWorldCamera(depth.m_ui_camera.Get());
    return panel;
}

} // namespace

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
    if (includeActiveSelf)
        GameTool::SetActive(active, m_busy_effect_obj.Get());
}

UIResolutionHelper::UIResolutionHelper(UILayerManagerHelper* layer_manager)
    : m_TopPanelObj(layer_manager ? MakePanel("TopPanel.prefab", layer_manager->TopDepthUICamera, "") : nullptr)
{
    if (m_TopPanelObj)
        m_SafeAreaBlackSides = m_TopPanelObj->GetTransform()->Find("SafeAreaBlackSides");
}

void UIResolutionHelper::Dispose()
{
    UIHelper::DestroyGameObject(m_TopPanelObj.Get());
}

void UIResolutionHelper::SetBlackSideVisible(bool visible)
{
    UIHelper::SetActive(m_SafeAreaBlackSides.Get(), visible);
}

tessel::UiTransform* UIResolutionHelper::Side(const char* name) const
{
    return m_SafeAreaBlackSides ? dynamic_cast<tessel::UiTransform*>(m_SafeAreaBlackSides->Find(name)) : nullptr;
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
    using R = UIResolutionHelper;
    tessel::Describe<R>("UIResolutionHelper")
        .New<UILayerManagerHelper*>()
        .Method("GetRTOfLeftBlackImage", &R::GetRTOfLeftBlackImage)
        .Method("GetRTOfRightBlackImage", &R::GetRTOfRightBlackImage)
        .Method("GetRTOfTopBlackImage", &R::GetRTOfTopBlackImage)
        .Method("GetRTOfBottomBlackImage", &R::GetRTOfBottomBlackImage)
        .Method("SetBlackSideVisible", &R::SetBlackSideVisible)
        .Method("Dispose", &R::Dispose);
}
