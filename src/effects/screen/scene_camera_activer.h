// While at least one of these is enabled, the layer "Scene" is drawn by a camera of its own, a child of the main camera
// that draws before it. Effects on that camera leave the actors alone.
#pragma once
#include "engine/core/wishes.h"
#include "engine/render/camera.h"

class SceneCameraActiver : public tessel::Component {
public:
    static constexpr const char* kSceneCameraName = "_SceneCamera_";
    inline static int ActiveCount = 0;

    void OnEnable() override; // splits the main camera, if there is one then
    void OnDisable() override;

private:
    void FollowMainCamera(tessel::Camera* camera); // when that is the scene camera, about to draw

    tessel::Ref<tessel::Camera> m_MainCamera;
    tessel::Wish m_SceneCamera, m_MainCameraLayers, m_MainCameraClear;
};

void DescribeSceneCameraActiver();
