// Shadows that are flattened onto a plane. Before the main camera draws, the casters are drawn into a white texture of
// its size, which is blurred; receivers read it as "_K4V_PlaneShadowMapTex" while the keyword "PLANESHADOW" is on.
#pragma once
#include "engine/render/camera.h"
#include "src/render/shadows/caster_renderers.h"

class ResRequest;

class PlaneShadowComponent : public tessel::Component {
public:
    void SetDirty() { m_IsDirty = true; } // its renderers or their materials are other ones

    // For the manager, every frame.
    void UpdateRenders();
    void UpdatePlanePosition(); // into the renderers' blocks, so that their materials stay shared
    void CalculateDistance(tessel::Vec3 cameraPostion);
    bool IsInDistance() const { return m_distanceToMainCamera <= maxDistanceToMainCamera; }
    bool IsVisable() const; // any of its renderers is
    void DrawShadowMap(tessel::CommandBuffer& commandBuffer) const;
    int FindShadowPassID(const tessel::Material* material) const { return m_Renderers.FindShadowPassID(material); }

    void OnEnable() override;
    void OnDisable() override; // also when it is destroyed

    tessel::Ref<tessel::Transform> shadowPlane; // its position and its up; none: the component's own
    float maxDistanceToMainCamera = 100;

private:
    friend void DescribePlaneShadow();

    CasterRenderers m_Renderers;
    std::string m_drawPassName = "PlaneShadowMap";
    tessel::PropertyBlock m_materialProperty;
    float m_distanceToMainCamera = 0;
    bool m_IsDirty = false;
};

// Listens to the cameras, and holds the blur's material, while a component is registered.
class PlaneShadowManager {
public:
    static PlaneShadowManager& instance();

    void RegisterComponent(PlaneShadowComponent* component);
    void UnRegisterComponent(PlaneShadowComponent* component);

private:
    PlaneShadowManager() = default;
    void Setup();
    void LoadBlurMaterial();
    void Cleanup();

    void BeforeCull(tessel::Camera* camera);
    void BeforeRender(tessel::Camera* camera);
    void Record(int width, int height);
    void AfterRender(tessel::Camera* camera);

    std::optional<tessel::CommandBuffer> m_shadowMapCmd;
    std::vector<PlaneShadowComponent*> m_planeShadowComponents, m_visiblePlaneShadowComponents;
    bool m_doShadow = false;                  // the components are up to date for a main camera
    tessel::Ref<tessel::Camera> m_AttachedTo; // for the length of its pass
    tessel::Ref<tessel::Material> m_blurMat, m_FallbackMat;
    std::shared_ptr<ResRequest> m_blurMatAsset;
};

void DescribePlaneShadow();
