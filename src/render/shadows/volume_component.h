// Makes an actor cast a soft shadow, which only the camera with the tag "MainCamera" shows.
#pragma once
#include "src/render/shadows/caster_renderers.h"
#include "src/render/shadows/light_box.h"

namespace tessel {
class CommandBuffer;
}

namespace K4V {

class ShadowVolume;

class VolumeComponent : public tessel::Component {
public:
    // VolumeShadowManager calls these in every frame, in this order.
    void Reset();
    void CalculateDistance(tessel::Vec3 cameraPostion);
    void SetMeshSkinLOD(tessel::SkinQuality quality);
    void PushVolume(ShadowVolume* volume); // an offer: it keeps the one it is in, and the nearest local one beside it
    void UpdateVolume();                   // builds the light box, or clears isCanCastShadow
    bool IsVisable() const;                // all of its renderers are
    void DrawShadowMap(tessel::CommandBuffer& commandBuffer) const; // its silhouette, into its tile
    void DrawShadow(tessel::CommandBuffer& commandBuffer) const;    // its box, into the camera's image

    void SetDirty() { m_IsDirty = true; } // its renderers or their materials are other ones
    int FindShadowPassID(const tessel::Material* material) const { return m_Renderers.FindShadowPassID(material); }
    const CasterRenderers::List& renders() const { return m_Renderers.renders(); }
    void SetRenders(CasterRenderers::List renders) { m_Renderers.SetRenders(std::move(renders)); }
    const tessel::Bounds& bounds() const { return m_Bounds; }
    float Distance() const { return m_Distacne; }
    ShadowVolume* InVolume() const { return m_InVolume.Get(); }

    void OnEnable() override;
    void OnFrame() override { UpdateRenders(); }
    void OnDisable() override;

    tessel::Vec3 center{0}, size{0}; // of the light box, in light space
    tessel::Matrix viewMatrix{1}, projectMatrix{1};
    tessel::Ref<tessel::Renderer> volumeRender; // of the cube that stands where the light box is
    bool isCanCastShadow = false;               // in this frame

private:
    struct VolumeBlend {
        tessel::Ref<ShadowVolume> volume;
        float blendDistance = 0;
    };

    void UpdateRenders();
    bool UpdateAABB(); // false when no renderer is left
    tessel::Vec3 GetLightDir(const ShadowVolume& volume) const;
    tessel::Vec3 GetBlendLightDir() const;
    void Place(const LightBox& box);

    CasterRenderers m_Renderers;
    tessel::Bounds m_Bounds;
    tessel::Ref<tessel::SceneObject> m_VolumeRenderObject;
    tessel::Ref<tessel::Material> m_CubeMaterial, m_VolumeRenderMaterial, m_ShadowCasterMat;
    tessel::Ref<ShadowVolume> m_InVolume;
    VolumeBlend m_Blend;
    float m_Distacne = 0; // to the main camera
    bool m_IsDirty = false, m_IsActor = false;
};

void DescribeVolumeComponent();

} // namespace K4V
