// On the scene's sun: keeps the engine's shadows to the main camera, and tells the studio's shaders of them by keywords
// of their own. It also hands on the shadow map, and the clouds.
#pragma once
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/quality.h"

class K4VCascadeShadow : public tessel::Component {
public:
    void OnCreate() override; // adds a light when its object has none
    void OnEnable() override;
    void OnDisable() override;

    tessel::Ref<tessel::Light> shadowLight; // none: the one on its object
    tessel::Ref<tessel::Texture> cloudTexture;
    float cloudScale = 0.05f, cloudStrength = 1;
    tessel::Vec2 cloudSpeed{0};

private:
    void SetGlobalValue(tessel::Camera* camera);
    void ResetLightShadows(tessel::Camera* camera);
    void DisableShadow();
    void RecordShadowKind();
    void RecordClouds();

    std::optional<tessel::CommandBuffer> commandBuffer; // runs after the light's shadow map
    int m_CamerasRendering = 0;

    // Of all suns: a second one would take what the first has lowered for the project's setting, and keep it so.
    inline static tessel::ShadowQuality orgShadowQuality = tessel::ShadowQuality::All;
    inline static int32_t lastFrameCount = -1;
};

void DescribeK4VCascadeShadow();
