// Puts baked light into effect: lightmaps join those of the scene, and renderers and lights are told of them. It is
// done again after every scene load, which may have brought another set.
#pragma once
#include "engine/render/light.h"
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

    void OnCreate() override { Init(); }
    void OnEnable() override;
    void OnDisable() override;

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
    std::vector<int> JoinLightmaps() const; // the place of each in the scene's set
    void ApplyRendererInfo(const std::vector<int>& lightmapOffsetIndex) const;
};

// On a template that is put into scenes.
class TemplateLightmapData : public ALightmapData {};

// In a scene, some of whose light probes it also replaces.
class TovrelLightmapData : public ALightmapData {
public:
    struct SphericalHarmonicsInfo {
        std::vector<float> sphericalHarmonicsData; // nine for red, then for green, then for blue
    };

    void OnEnable() override;

    std::vector<SphericalHarmonicsInfo> m_SphericalHarmonicsL2;
    std::vector<int32_t> m_SphericalHarmonicsL2Index;       // the probe that each replaces
    bool NeedCombine = false, EnableSetLightProbes = false; // stored only

private:
    void ApplyLightProbe() const;
};

// Tells the shaders of the scene how much of the lightmaps to show.
class LightmapToMaterialTool : public tessel::Component {
public:
    void OnFrame() override;

    float lightmapSwitch = 0; // 0…1
};

void DescribeLightmapData();
