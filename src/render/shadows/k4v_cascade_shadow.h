// On the scene's sun: keeps the engine's shadows to the main camera, and tells the studio's shaders of them by keywords
// of their own. It also hands on the shadow map, and the clouds.
#pragma once
#include "engine/core/wishes.h"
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
    void SetCascadeKeywords();
    void RecordShadowKind();
    void RecordClouds();

    std::optional<tessel::CommandBuffer> commandBuffer;                          // runs after the light's shadow map
    std::vector<std::pair<tessel::Ref<tessel::Camera>, tessel::Wish>> m_Shadows; // of the cameras that are rendering
    std::optional<std::pair<tessel::ShadowProjection, int>> m_Cascades;          // that the keywords stand for
    tessel::Wish m_SplitSpheres, m_SingleCascade, m_DoubleCascade;
};

void DescribeK4VCascadeShadow();
