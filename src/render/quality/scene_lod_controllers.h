// The two controllers that scenes carry: one for a camera's picture, one for objects that weak phones do without.
#pragma once
#include "engine/core/wishes.h"
#include "src/render/quality/lod_controller.h"

namespace tessel {
class Camera;
}
class PostProcessing;

// It writes into the profile, so every camera that shares the profile follows. One that a script sets later has the
// level from the next SetLODLevel on: LODManager.Instance:SetLODLevel(LODManager.Instance:GetLODLevel()) is enough.
class ImageProcessLODController : public LODController {
public:
    void OnCreate() override;
    void OnDestroy() override;
    void SetLODState(LODSetting* setting) override;

private:
    tessel::Ref<PostProcessing> m_ImageProcessor;
    tessel::Ref<tessel::Camera> m_Camera;
    tessel::Wish m_NoFog; // no level gives fog to a scene without any
};

// Hides its object at the lowest level, and never shows it again.
class SceneObjectDisableLODController : public LODController {
public:
    void SetLODState(LODSetting* setting) override;
};

void DescribeSceneLODControllers();
