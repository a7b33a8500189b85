/*
 * Places a camera and its target from a template, turns the camera around the target on drags, and
 * rewrites the projection so that the model appears over a UI graphic. Init comes first, because
 * it measures the distance that every later turn keeps. Show starts the per-frame projection
 * update and Hide stops it. Zoom and the shift to the graphic live in the projection matrix alone,
 * while turning moves the camera node.
 */
#include "src/ui/core/models/k4v_3d_view_control.h"

#include "engine/device/screen.h"
#include "src/base/log/log_wrapper.h"

#include <algorithm>
#include <cmath>

using tessel::Value;
using tessel::Vec2;
using tessel::Vec3;

void UIModelCamCtrl::Init(const tessel::SceneObject* pfb, float fov)
{
    if (pfb)
        SetCam(*pfb, fov);
    else
        LogWrapper::LogWarning("[UIModelCamCtrl][Init] pfb is null");
}

void UIModelCamCtrl::SetCam(const tessel::SceneObject& obj, float fov)
{
    const tessel::Transform* camera = obj.GetTransform()->Find(obj.GetName());
    const tessel::Transform* target = obj.GetTransform()->Find(obj.GetName() + ".Target");
    // Both nodes are looked up before anything is changed, so a template that lacks one leaves the
    // rig as it was.
    if (!camera || !target)
        return LogWrapper::LogWarning("[UIModelCamCtrl][Init] pfb is null"); // as good as none
    Fov = fov;
    CamTrans->SetLocalPosition(camera->GetLocalPosition());
    TargetTrans->SetLocalPosition(target->GetLocalPosition());
    LogWrapper::LogInfo("[UIModelCamCtrl][SetCam]TargetTrans.localPosition:",
                        Value::From(TargetTrans->GetLocalPosition()));
    ModelCam->SetFieldOfView(fov);
    // LookAt works on positions, so both nodes must have been placed before they are turned to
    // each other.
    TargetTrans->LookAt(CamTrans->GetPosition());
    CamTrans->LookAt(TargetTrans->GetPosition());
    LogWrapper::LogInfo("[UIModelCamCtrl][SetCam] After LookAt: TargetTrans.localPosition:",
                        Value::From(TargetTrans->GetLocalPosition()));
    // Read after LookAt, so it is the rotation that faces the target and not the template's own.
    m_quatOrigLookat = CamTrans->GetLocalRotation();
}

void UIModelCamCtrl::InitCameraDistance()
{
    TargetTrans->LookAt(CamTrans->GetPosition());
    ModelCam->GetTransform()->LookAt(TargetTrans->GetPosition());
}

bool K4V3DViewControl::HasLimit() const
{
    // -1 stands for no limit and is compared with a tolerance, as it is a float.
    return std::abs(m_final_limit_angle + 1) > 0.01f;
}

void K4V3DViewControl::Init(float limitRotateAngle, const tessel::SceneObject* camPfb, float max_fov)
{
    CamCtrl->Init(camPfb,
                  MaxFovToTesselFov(max_fov, float(tessel::Screen::GetWidth()), float(tessel::Screen::GetHeight())));
    const Vec3 camera = CamCtrl->CamTrans->GetLocalPosition(), target = CamCtrl->TargetTrans->GetLocalPosition();
    // TurnCamera puts the camera back at this distance, so it is measured after the template was
    // applied and before the first turn.
    m_fDefaultCamHorizonDis = glm::distance(camera, target);
    LogWrapper::LogInfo("[K4V3DViewControl][InitCamParams]CamCtrl.CamTrans.localPosition:", Value::From(camera),
                        ", CamCtrl.TargetTrans.localPosition", Value::From(target));
    TurnCamera(0);
    LimitRotation(limitRotateAngle);
    // The camera's present direction becomes the zero from which the limit counts. LimitRotation
    // alone does not reset it.
    m_cur_rotate = 0;
}

void K4V3DViewControl::LimitRotation(float limitRotateAngle)
{
    // Camera and model share the turn: of the limit's half, the camera gets its part.
    const float share =
        std::abs(UI3DParam::rotateSpeed) / (std::abs(UI3DParam::modleRotateSpeed) + std::abs(UI3DParam::rotateSpeed));
    // With speeds 0.7 and -0.3 the share is 0.7, so a limit of 90 allows the camera 90 * 0.5 * 0.7
    // = 31.5 degrees to each side.
    m_final_limit_angle = std::abs(limitRotateAngle + 1) > 0.01f ? limitRotateAngle * 0.5f * share : -1;
}

void K4V3DViewControl::TurnCamera(float degrees) // around the centre, at its distance and pitch
{
    tessel::Transform& camera = *CamCtrl->CamTrans;
    // The turn is multiplied from the left, so it goes around the parent's vertical axis and keeps
    // the pitch.
    camera.SetLocalRotation(tessel::FromEuler({0, degrees, 0}) * camera.GetLocalRotation());
    // Steps back from the centre against the view direction: centre (0, 1, 0), distance 3 and no
    // rotation give (0, 1, -3). Camera and target positions are both local here, so the two nodes
    // must share one parent space.
    camera.SetLocalPosition(CamCtrl->CenterPos() - camera.GetLocalRotation() * Vec3(0, 0, 1) * m_fDefaultCamHorizonDis);
    camera.LookAt(CamCtrl->TargetTrans->GetPosition());
}

void K4V3DViewControl::RotatePlayer(Vec2 delta)
{
    // Drops drags that are mainly vertical or shorter than a pixel sideways: (5, 8) is ignored
    // because 5 < 6, while (6, 8) turns by 6 * 0.7 = 4.2 degrees.
    if (std::abs(delta.x) < std::abs(delta.y) - 2 || std::abs(delta.x) < 1)
        return;
    float turn = delta.x * UI3DParam::rotateSpeed;
    if (HasLimit()) {
        const float wanted = m_cur_rotate + turn;
        // The absolute value keeps the lower bound below the upper one for a negative limit, too.
        // With a limit of 31.5 and 30 already turned, 10 pixels ask for 37 and get 31.5, so the
        // camera turns by the remaining 1.5.
        const float allowed = std::clamp(wanted, -std::abs(m_final_limit_angle), std::abs(m_final_limit_angle));
        turn = allowed - m_cur_rotate;
        m_cur_rotate = allowed;
        if (std::abs(wanted) >= std::abs(m_final_limit_angle))
            LogWrapper::LogInfo("已经超出范围, m_cur_rotate:", m_cur_rotate,
                                ", m_final_limit_angle:", m_final_limit_angle);
    }
    TurnCamera(turn);
    m_3d_camera->GetTransform()->LookAt(CamCtrl->TargetTrans->GetPosition());
    LogPlaces();
}

void K4V3DViewControl::HandlePlayerUpDown(float delta)
{
    if (!m_2d_graphic)
        return;
    Vec3 at = m_2d_graphic->GetTransform()->GetLocalPosition();
    // The bounds widen with the zoom: y runs from -330 to 350 at scale 1, and from -184 to 312 at
    // 0.8. A positive delta moves the graphic down.
    at.y = std::min(at.y - UI3DParam::UpDownDragFactor * delta, m_fScale * 190 + 160);
    at.y = std::max(at.y, m_fScale * -730 + 400);
    m_2d_graphic->GetTransform()->SetLocalPosition(at);
}

void K4V3DViewControl::ScalePlayer(float delta)
{
    LogWrapper::LogInfo("[K4V3DViewControl][ScalePlayer]delta = ", delta);
    const float change = UI3DParam::scaleStep * delta;
    // Already at the smallest zoom, so shrinking further would change nothing and the projection
    // is left alone.
    if (change < 0 && std::abs(m_fScale - UI3DParam::minScale) < 0.01f) {
        LogWrapper::LogInfo("[K4V3DViewControl][ScalePlayer] return");
        return;
    }
    // scaleStep is negative: a pinch-in of 20 pixels changes the scale by -0.2, from 1 to 0.8.
    m_fScale = std::clamp(m_fScale + change, UI3DParam::minScale, UI3DParam::maxScale);
    HandlePlayerUpDown(0); // the bounds of the new zoom
    LogWrapper::LogDebug("[ResizeCamProjectTest][ResizeCamProject] scale to resize");
    ResizeCamProject();
}

// The graphic has to be set anew before each call, since Hide drops it. Zoom starts again at 1,
// but the turn of the camera is kept from the last time. CamCtrl and m_3d_camera must be set.
void K4V3DViewControl::Show()
{
    m_is_show = true;
    if (m_2d_graphic)
        m_2d_graphic->GetOwner()->SetActive(true);
    m_fScale = 1;
    CamCtrl->Show();
    m_3d_camera->GetTransform()->LookAt(CamCtrl->TargetTrans->GetPosition());
    ResizeCamProject();
    LogPlaces();
}

void K4V3DViewControl::Hide()
{
    m_is_show = false;
    if (m_2d_graphic)
        m_2d_graphic->GetOwner()->SetActive(false);
    m_2d_graphic = nullptr;
    // Hide may come for a rig whose nodes were never all set, and CamCtrl->Hide uses ModelCam
    // without a test.
    if (CamCtrl && CamCtrl->IsWhole())
        CamCtrl->Hide();
}

void K4V3DViewControl::OnFrame()
{
    if (m_is_show)
        ResizeCamProject(false); // what is missing was told at Show, and not sixty times a second
}

void K4V3DViewControl::ResizeCamProject(bool tellsWhatIsMissing)
{
    const tessel::Camera* ui = GetUICamera(tellsWhatIsMissing);
    // A UI camera is found only through the graphic, so the graphic is there whenever ui is.
    auto* rect = ui ? m_2d_graphic->GetRect() : nullptr;
    if (!rect || !m_3d_camera)
        return;
    const auto corners = rect->GetWorldCorners();
    const Vec2 centre = Vec2(ui->WorldToScreen(corners[1]) + ui->WorldToScreen(corners[3])) * 0.5f;
    const Vec2 half(tessel::Screen::GetWidth() / 2, tessel::Screen::GetHeight() / 2);
    // The factors below multiply what is in the matrix; without the reset the zoom would grow or
    // shrink again in every frame.
    m_3d_camera->ResetProjection();
    tessel::Matrix projection = m_3d_camera->GetProjection(); // by columns
    // The third column shifts the whole picture, equally at every depth. On a screen 1920 wide, a
    // graphic centred at x 1440 gives (960 - 1440) / 960 = -0.5, plus OffSetX.
    projection[2][0] = OffSetX + (half.x - centre.x) / half.x;
    projection[2][1] = OffSetY + (centre.y - half.y) / half.y;
    // Scaling both axes alike changes the drawn size without moving the camera, so the perspective
    // stays the same.
    projection[0][0] *= m_fScale * DefaultScale;
    projection[1][1] *= m_fScale * DefaultScale;
    m_3d_camera->SetProjection(projection);
}

tessel::Camera* K4V3DViewControl::GetUICamera(bool tellsWhatIsMissing) const
{
    tessel::Canvas* canvas = m_2d_graphic ? m_2d_graphic->GetCanvas() : nullptr;
    // The camera is asked of the root canvas, as the graphic may sit in a nested one. Callers must
    // expect null.
    tessel::Camera* camera = canvas ? canvas->GetRoot()->GetWorldCamera() : nullptr;
    if (!camera && tellsWhatIsMissing)
        LogWrapper::LogError(m_2d_graphic ? "K4V3DViewControl ui_cam is null.."
                                          : "K4V3DViewControl m_2d_graphic is null..");
    return camera;
}

void K4V3DViewControl::LogPlaces() const
{
    const tessel::Transform &camera = *m_3d_camera->GetTransform(), &target = *CamCtrl->TargetTrans;
    // The positions are local but the distance is taken in world space, so the numbers need not
    // agree under a scaled parent.
    LogWrapper::LogInfo("[K4V3DViewControl][Show] camera:", Value::From(camera.GetLocalPosition()),
                        ", target:", Value::From(target.GetLocalPosition()),
                        ", distance:", glm::distance(camera.GetPosition(), target.GetPosition()));
}

void DescribeK4V3DViewControl()
{
    using C = UIModelCamCtrl;
    tessel::Describe<C, tessel::Component>("UIModelCamCtrl")
        .Data("CamTrans", &C::CamTrans)
        .Data("TargetTrans", &C::TargetTrans)
        .Data("ModelCam", &C::ModelCam);
    using V = K4V3DViewControl;
    // m_2d_graphic is left out: it belongs to one showing, and Hide drops it.
    tessel::Describe<V, tessel::Component>("K4V3DViewControl")
        .Data("m_3d_camera", &V::m_3d_camera)
        .Data("CamCtrl", &V::CamCtrl)
        .Data("OffSetX", &V::OffSetX)
        .Data("OffSetY", &V::OffSetY)
        .Data("DefaultScale", &V::DefaultScale);
}
