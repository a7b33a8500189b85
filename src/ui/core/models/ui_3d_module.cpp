/*
 * Loads a model, shows it over a graphic of the UI through its own camera rig, and connects the
 * graphic's drags and pinches to that rig. Init brings the model and the turning limit, Show the
 * camera places and the graphic; Release puts them away and returns the module to UI3DManager.
 * Show and Hide report to the manager, which answers with SetOnTop to switch camera and callbacks.
 * Loading may run scripts that call the same module again, so a load holds a turn and drops its
 * result when the turn is over.
 */
#include "src/ui/core/models/ui_3d_module.h"

#include "src/base/game_tool.h"
#include "src/base/log/log_wrapper.h"
#include "src/ui/core/input/empty_image.h"
#include "src/ui/core/models/ui_3d_manager.h"
#include "src/ui/core/ui_helper.h"

using tessel::Transform;
using tessel::Vec3;

void UI3DModule::PutBelow(Transform& transform, Transform* parent)
{
    transform.SetParent(parent, false);
    transform.SetLocalPosition(Vec3(0));
    transform.SetLocalEuler(Vec3(0));
    transform.SetLocalScale(Vec3(1));
}

void UI3DModule::Init(const std::string& _3d_model_prefab_path, std::optional<float> limitRotateAngle)
{
    // Set before the load, so an Init called during it has the last word: no limit outside and 100
    // inside leaves 100.
    m_params->m_LimitRotateAngle = limitRotateAngle.value_or(-1);
    Release3DModel();
    // Taken after Release3DModel, which ends the turns handed out before.
    const tessel::Turn turn = m_Models.Take();
    tessel::SceneObject* model =
        _3d_model_prefab_path.empty() ? nullptr : UIHelper::GetGameObject(_3d_model_prefab_path);
    if (!turn)
        return UIHelper::DestroyGameObject(model);
    m_model = model;
    if (!m_model)
        return LogWrapper::LogError("UI3DModuleBase Init3DModel error:" + _3d_model_prefab_path);
    PutBelow(*m_model->GetTransform(), m_model_parent.Get());
    K4V3DViewControl* control = GetK4V3DViewControl();
    const bool isShown = control && control->IsShown();
    Show3DModel(isShown);
    // A hidden module gets the limit later, when Show hands it to the control.
    if (isShown)
        control->LimitRotation(m_params->m_LimitRotateAngle);
}

bool UI3DModule::CanShowOver(const tessel::Graphic* graphic) const
{
    const K4V3DViewControl* control = GetK4V3DViewControl();
    // Names the first thing that is missing. The order matters, as later tests follow pointers
    // that earlier ones have found.
    const char* missing = !graphic || !graphic->GetRect() ? "2d_graphic"
                          : !control                      ? "this.m_3d_view_control"
                          : !control->CamCtrl || !control->CamCtrl->IsWhole() || !control->m_3d_camera
                              ? "this.m_3d_view_control.CamCtrl"
                              : nullptr;
    if (missing)
        LogWrapper::LogError(std::string("[UI3DModuleBase][Show] ") + missing + " is null");
    return !missing;
}

void UI3DModule::Show(const std::string& camPfbPath, float max_fov, tessel::Graphic* ui_operation_graphic,
                      int32_t uibaseDepth, std::optional<bool> isCanUpDown, std::optional<bool> isCanScale,
                      std::optional<bool> isCanRot)
{
    if (!CanShowOver(ui_operation_graphic))
        return;
    // Loading the template may end the graphic: this reference then turns null, and the second
    // CanShowOver stops the show.
    const tessel::Ref<tessel::Graphic> graphic = ui_operation_graphic;
    const tessel::Turn turn = m_Shows.Take();
    tessel::SceneObject* places = UIHelper::GetGameObject(camPfbPath);
    if (!turn || !CanShowOver(graphic.Get()))
        return UIHelper::DestroyGameObject(places);
    if (!places)
        LogWrapper::LogWarning("[UI3DModuleBase][Show] camPfb is null");

    K4V3DViewControl* control = GetK4V3DViewControl();
    tessel::UiTransform* rect = graphic->GetRect();
    rect->SetSizeDelta({1136, 640});
    // Found again when the graphic is used a second time, by this module or another, so they share
    // one image.
    Transform* anchor = rect->Find("3DViewAnchor");
    if (!anchor)
        anchor = (new tessel::SceneObject("3DViewAnchor"))->Add<tessel::UiTransform>();
    PutBelow(*anchor, rect);
    auto* image = anchor->GetOwner()->Get<EmptyImage>();
    if (!image) {
        image = anchor->GetOwner()->Add<EmptyImage>();
        image->SetTakesHits(false); // the graphic does, and buttons on it stay in reach
    }

    UnregisterCallback(); // of the graphic that it was shown over before
    m_ui_component = ui_operation_graphic->GetOwner()->Get<UIComponentFor3D>();
    m_CanUpDown = isCanUpDown.value_or(true);
    m_CanScale = isCanScale.value_or(true);
    m_CanRot = isCanRot.value_or(true);
    if (m_ui_component) {
        control->m_2d_graphic = image;
        LogWrapper::LogDebug(GetOwner()->GetName() + "_SetViewCtrlListeners");
    } else {
        LogWrapper::LogError("UI3DModuleBase._SetViewCtrlListeners ui_component_for_3d is null");
    }
    control->Init(m_params->m_LimitRotateAngle, places, max_fov);
    UIHelper::DestroyGameObject(places); // only its places were read
    control->Show();
    // The layer doesn't depend on the order of the modules: one below the top is in its layer too,
    // but its camera is off.
    Show3DModel(true);
    if (m_ui_component)
        m_ui_component->Reset();
    SetDepth(uibaseDepth, 0);
    // Comes after the setup, as the manager may call SetOnTop at once, and RegisterCallback reads
    // the component and flags set above.
    if (auto* manager = UI3DManager::Instance())
        manager->Show(this);
    LogWrapper::LogDebug("[ui] UI3DModule Show", ModuleIndex, UIControllerName);
}

void UI3DModule::Hide()
{
    // A Show that is still loading its template finds its turn over and stops.
    m_Shows.End();
    if (K4V3DViewControl* control = GetK4V3DViewControl())
        control->Hide();
    Show3DModel(false);
    // The manager calls SetOnTop just for modules in its list, so one that leaves has to let go of
    // the graphic itself.
    UnregisterCallback();
    if (auto* manager = UI3DManager::Instance())
        manager->Hide(this);
    LogWrapper::LogDebug("[ui] UI3DModule Hide ", ModuleIndex, UIControllerName);
}

void UI3DModule::Release()
{
    // Comes before m_ui_component is cleared, since UnregisterCallback needs it.
    Hide();
    m_ui_component = nullptr;
    Release3DModel();
    if (auto* manager = UI3DManager::Instance())
        manager->Release(this);
    LogWrapper::LogDebug("[ui] UI3DModule Release ", ModuleIndex, UIControllerName);
}

bool UI3DModuleBase::Holds(const tessel::SceneObject& part)
{
    const Transform* at = part.GetTransform();
    while (at && !at->GetOwner()->Get<UI3DModuleBase>())
        at = at->GetParent();
    return at != nullptr;
}

void UI3DModuleBase::SetDepth(int32_t uibaseDepth, int32_t offsetDepth)
{
    // Depth 3 gives 3 * 10 + 5 = 35. The cast comes before the multiplication, which therefore
    // can't overflow an int.
    if (K4V3DViewControl* control = GetK4V3DViewControl(); control && control->m_3d_camera)
        control->m_3d_camera->SetDepth(static_cast<float>(uibaseDepth) * 10 + 5 + static_cast<float>(offsetDepth));
}

void UI3DModule::SetOnTop(bool isOnTop)
{
    K4V3DViewControl* control = GetK4V3DViewControl();
    if (!control || !control->CamCtrl || !control->CamCtrl->IsWhole())
        return;
    isOnTop ? control->CamCtrl->Show() : control->CamCtrl->Hide();
    isOnTop ? RegisterCallback() : UnregisterCallback();
}

void UI3DModule::RegisterCallback()
{
    K4V3DViewControl* control = GetK4V3DViewControl();
    if (!m_ui_component || !control)
        return;
    // Written on each registration, because modules over the same graphic share this component and
    // may differ in what they allow.
    m_ui_component->CanUpDown(m_CanUpDown);
    m_ui_component->CanScale(m_CanScale);
    m_ui_component->CanRot(m_CanRot);
    m_ui_component->onDrag = {control, &K4V3DViewControl::RotatePlayer};
    m_ui_component->onPlayerScale = {control, &K4V3DViewControl::ScalePlayer};
    m_ui_component->onPlayerUpDown = {control, &K4V3DViewControl::HandlePlayerUpDown};
    m_ui_component->m_isCanOperation = true;
    if (control->m_2d_graphic) // another module that was shown here has put it away
        control->m_2d_graphic->GetOwner()->SetActive(true);
}

void UI3DModule::UnregisterCallback()
{
    using Drag = decltype(UIComponentFor3D::onDrag);
    // After another module has registered here, onDrag points to that one's control, and clearing
    // it would cut off the wrong module. RegisterCallback sets the three callbacks together, so
    // one comparison stands for all of them.
    if (!m_ui_component || !(m_ui_component->onDrag == Drag(GetK4V3DViewControl(), &K4V3DViewControl::RotatePlayer)))
        return;
    m_ui_component->onDrag = nullptr;
    m_ui_component->onPlayerScale = m_ui_component->onPlayerUpDown = nullptr;
    m_ui_component->m_isCanOperation = false;
}

void UI3DModule::Show3DModel(bool flag)
{
    if (m_model)
        GameTool::SetLayer(m_model.Get(), tessel::LayerByName(flag ? m_strNameKey : "UIInvisible"));
}

void UI3DModule::Release3DModel()
{
    m_Models.End();
    UIHelper::DestroyGameObject(std::exchange(m_model, nullptr).Get());
}

void DescribeUI3DModule()
{
    tessel::Describe<UI3DModuleParams>("UI3DModuleParams")
        .Data("m_LimitRotateAngle", &UI3DModuleParams::m_LimitRotateAngle);
    using B = UI3DModuleBase;
    tessel::Describe<B, tessel::Component>("UI3DModuleBase")
        .Method("SetDepth", &B::SetDepth, tessel::Defaults(0))
        .Data("m_model_parent", &B::m_model_parent)
        .Data("m_3d_view_control", &B::m_3d_view_control)
        .Data("m_ui_component", &B::m_ui_component)
        .Data("m_strNameKey", &B::m_strNameKey)
        .Property("Params", &B::Params)
        .Property("GetK4V3DViewControl", &B::GetK4V3DViewControl);
    using M = UI3DModule;
    // Arguments that a script leaves out take these defaults: Init with a path alone has no limit,
    // which is stored as -1.
    tessel::Describe<M, B>("UI3DModule")
        .Method("Init", &M::Init, tessel::Defaults(nullptr))
        .Method("Show", &M::Show, tessel::Defaults(nullptr, nullptr, nullptr))
        .Method("Hide", &M::Hide)
        .Method("Release", &M::Release)
        .Method("OnUIControllerDepthChange", &M::OnUIControllerDepthChange);
}
