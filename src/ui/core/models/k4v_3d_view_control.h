// The camera rig of a 3D view in the UI: stands where a camera template says, turns around the model and zooms, and
// bends its projection in every frame so that the model is drawn over the graphic that it belongs to.
#pragma once
#include "engine/ui/graphic.h"

// Tuning of all rigs.
struct UI3DParam {
    static constexpr float rotateSpeed = 0.7f;       // degrees of turn for a pixel of drag
    static constexpr float modleRotateSpeed = -0.3f; // enters the limit of the turn only
    static constexpr float UpDownDragFactor = 1;
    static constexpr float minScale = 0.8f, maxScale = 1.513f;
    static constexpr float scaleStep = -0.01f; // for a pixel of pinch
};

// The rig's nodes. A camera template has two children, named as itself and as itself + ".Target", which give their
// places.
class UIModelCamCtrl : public tessel::Component {
public:
    void Init(const tessel::SceneObject* pfb, float fov); // without a template everything stays
    void SetCam(const tessel::SceneObject& obj, float fov);
    void InitCameraDistance(); // after the nodes were moved: they face each other again
    void Show() { ModelCam->GetOwner()->SetActive(true); }
    void Hide() { ModelCam->GetOwner()->SetActive(false); }
    tessel::Vec3 CenterPos() const { return TargetTrans->GetLocalPosition(); } // what the camera turns around
    tessel::Quat OrigLookAt() const { return m_quatOrigLookat; } // of the camera node, as the template placed it
    tessel::Camera* GetModelCam() const { return ModelCam.Get(); }
    bool IsWhole() const { return CamTrans && TargetTrans && ModelCam; } // else its template is of no use

    tessel::Ref<tessel::Transform> CamTrans, TargetTrans;
    tessel::Ref<tessel::Camera> ModelCam;
    float Fov = 1; // the last one that was applied

private:
    tessel::Quat m_quatOrigLookat{1, 0, 0, 0};
};

class K4V3DViewControl : public tessel::Component {
public:
    void Init(float limitRotateAngle, const tessel::SceneObject* camPfb, float max_fov);
    void LimitRotation(float limitRotateAngle); // to each side half of it; -1: no limit
    static float MaxFovToTesselFov(float max_fov, float /*w*/, float /*h*/) { return max_fov; } // both are vertical
    void Show();
    void Hide();
    bool IsShown() const { return m_is_show; }
    void OnFrame() override;

    void RotatePlayer(tessel::Vec2 delta);
    void HandlePlayerUpDown(float delta); // moves the projection graphic, and the model with it
    void ScalePlayer(float delta);        // above 0: smaller

    tessel::Ref<tessel::Graphic> m_2d_graphic; // where the model is to be drawn; none while hidden
    tessel::Ref<tessel::Camera> m_3d_camera;
    tessel::Ref<UIModelCamCtrl> CamCtrl;
    float OffSetX = 0, OffSetY = 0, DefaultScale = 1;

private:
    void ResizeCamProject(bool tellsWhatIsMissing = true);
    void TurnCamera(float degrees);
    void LogPlaces() const;
    tessel::Camera* GetUICamera(bool tellsWhatIsMissing) const;
    bool HasLimit() const;

    float m_fScale = 1, m_final_limit_angle = -1, m_cur_rotate = 0, m_fDefaultCamHorizonDis = 1;
    bool m_is_show = false;
};

void DescribeK4V3DViewControl();
