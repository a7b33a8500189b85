// Soft shadows of actors, for the main camera: each visible caster is drawn from its light into one tile of an atlas,
// and then its light box into the image, where the shader joins the tile with the depth of the scene.
//
// It listens to the cameras only while a ShadowVolume is enabled and the application has the settings asset.
#pragma once
#include "engine/core/wishes.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "src/render/shadows/volume_shadow_setting.h"

#include <array>

namespace K4V {

class DepthComponent;
class ShadowVolume;
class VolumeComponent;

inline constexpr const char* kActorShader = "K4V/Actor/Common";

class VolumeShadowManager {
public:
    static constexpr int k_MaxShadowVolumeCount = 64; // those that registered later go without a shadow
    static constexpr int k_MaxItemRTSize = 512;

    static VolumeShadowManager& instance();

    void RegisterVolume(ShadowVolume* volume);
    void UnRegisterVolume(ShadowVolume* volume);
    void Register(VolumeComponent* caster) { m_VolumeComponents.push_back(caster); }
    void Unregister(VolumeComponent* caster) { std::erase(m_VolumeComponents, caster); }

    static VolumeShadowSetting* setting() { return VolumeShadowSetting::Load(); }
    int visibleVolumeComponentsCount() const { return m_VisibleCount; }

private:
    VolumeShadowManager() = default;
    void Setup();
    void TakeSkinQualities();
    void Cleanup();

    void BeforeCull(tessel::Camera* camera);
    void UpdateVolume(const tessel::Camera& camera);
    void PrepareDepth(tessel::Camera& camera, bool isOn);
    void LeaveCamera();

    bool Serves(const tessel::Camera* camera) const { return m_DoShadow && m_CurentMainCamera == camera; }
    void BeforeRender(tessel::Camera* camera);
    void UpdateVisibleVolume();
    void UpdateShadowRTInfo();
    tessel::Rect TileOf(int slot) const; // in pixels of the atlas
    void RenderShadowMap();
    void DrawShadow(tessel::Camera& camera);
    void AfterRender(tessel::Camera* camera);

    // Both stand here exactly while they are enabled.
    std::vector<VolumeComponent*> m_VolumeComponents;
    std::vector<ShadowVolume*> m_Volumes;

    std::optional<tessel::CommandBuffer> m_ShadowMapCmd, m_ShadowRenderCmd;
    tessel::Ref<VolumeShadowSetting> m_Setting;
    tessel::Ref<tessel::Camera> m_CurentMainCamera;
    tessel::Ref<DepthComponent> m_DepthComponent, m_OwnDepthComponent; // the second one: it came without any
    tessel::Wish m_Depth, m_NoMsaa;                                    // of that camera
    tessel::Ref<tessel::Shader> m_ActorShader;
    tessel::RenderTextureFormat m_ShadowMapFormat = tessel::RenderTextureFormat::R16;
    float m_MeshSkinLODDistance = 0;
    tessel::SkinQuality m_LowSkinQuality = tessel::SkinQuality::OneBone;
    tessel::SkinQuality m_HighSkinQuality = tessel::SkinQuality::OneBone;

    // Of this frame.
    std::array<VolumeComponent*, k_MaxShadowVolumeCount> m_VisibleVolumeComponents{};
    int m_VisibleCount = 0, m_InShadowDistanceCompCount = 0;
    int m_TileCount = 1, m_VolumeRTSize = 0, m_ShadowmapRTSize = 0; // tiles a side; edges of a tile and of the atlas
    bool m_DoShadow = false;
};

} // namespace K4V
