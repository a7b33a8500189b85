/*
 * Fits a named panel under a depth's parent with a neutral local transform, and gives its canvas
 * the depth's camera.
 */
#include "src/ui/core/depth_panel.h"

#include "src/ui/core/ui_helper.h"

using tessel::Transform;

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
    // With no object or canvas at the path the panel is still returned, only without the camera.
    if (auto* canvas = object ? object->GetOwner()->Get<tessel::Canvas>() : nullptr)
        canvas->SetWorldCamera(depth.m_ui_camera.Get());
    return panel;
}
