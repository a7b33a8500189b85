// Puts baked light into effect: lightmaps join those of the scene, and renderers and lights are told of them. It is
// done again after every scene load, which may have brought another set. Lightmaps and probes go with the component.
#pragma once
#include "engine/render/light.h"
#include "engine/render/lightmaps.h"
#include "engine/render/renderer.h"

class ALightmapData : public tessel::Component {
public:
    struct RendererInfo {
        tessel::Ref<tessel::Renderer> renderer;
        int32_t lightmapIndex = 0;           // into m_Lightmaps
        tessel::Vec4 lightmapOffsetScale{0}; // scale x, scale y, offset x, offset y
    };
    struct LightInfo {
        tessel::Ref<tessel::Light> light;
        int32_t lightmapBaketype = 0, mixedLightingMode = 0;
    };
    using Textures = std::vector<tessel::Ref<tessel::Texture>>;

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

    std::vector<RendererInfo> m_RendererInfo;
    Textures m_Lightmaps;
    Textures m_LightmapsDir, m_ShadowMasks; // each counts only when it is as long as m_Lightmaps
    std::vector<LightInfo> m_LightInfo;

protected:
    ALightmapData() = default;
    void WarnOfSkipped(int count, const char* what) const;

private:
    void Init();
    void OnSceneLoaded(const std::string&, bool) { Init(); }
    void PointRenderers();
    std::vector<int> JoinLightmaps();                                         // the place of each in the scene's set
    int ApplyRendererInfo(const std::vector<int>& lightmapOffsetIndex) const; // how many it had to skip

    std::vector<std::shared_ptr<const tessel::Lightmap>> m_Joined;
    tessel::Wish m_Mode;
};

// Baked light of a template that is put into scenes.
class TemplateLightmapData : public ALightmapData {};

// Baked light of a scene, some of whose light probes it also replaces.
class TovrelLightmapData : public ALightmapData {
public:
    struct SphericalHarmonicsInfo {
        std::vector<float> sphericalHarmonicsData; // nine for red, then for green, then for blue
    };

    void OnCreate() override;
    void OnEnable() override;
    void OnDestroy() override;

    std::vector<SphericalHarmonicsInfo> m_SphericalHarmonicsL2;
    std::vector<int32_t> m_SphericalHarmonicsL2Index;       // the probe that each replaces
    bool NeedCombine = false, EnableSetLightProbes = false; // stored only

private:
    void ApplyLightProbe();

    std::weak_ptr<tessel::SceneLight> m_Scene; // whose probes it knows
    tessel::Wish m_Probes;
};

// Tells the shaders of the scene how much of the lightmaps to show.
class LightmapToMaterialTool : public tessel::Component {
public:
    void OnEnable() override { OnFrame(); } // also for the first picture of its scene
    void OnFrame() override;
    void OnDestroy() override;

    float lightmapSwitch = 0; // 0…1
};

void DescribeLightmapData();
