/*
 * Brings baked lightmaps and light probes into a running scene and lets them go with their
 * component. Init joins the component's maps to the scene's set, which yields a place for each,
 * and writes these places to the renderers. The held joins and wishes keep the effect until
 * OnDestroy. A scene load repeats Init while the component is enabled, whereas s_OnOtherScene just
 * renews the places. TovrelLightmapData also changes probes, in the scene light it found when it
 * was created.
 */
#include "src/render/lightmaps/lightmap_data.h"

#include "engine/data/text.h"
#include "engine/scene/scenes.h"
#include "src/base/log/log_wrapper.h"
#include "src/render/material_wishes.h"
#include "src/render/scene_wishes.h"
#include "src/render/shaders/graphic_utli.h"

#include <algorithm>

using namespace tessel;

namespace {

// A bundle may have brought a copy of a shader of its own.
void RebindShaders(const Renderer& renderer)
{
    // Looks up the material's own shader by name and puts the registry's in its place as the
    // original. A shader that something else wishes for at the moment is thus neither looked up
    // nor made permanent. Empty material slots and names that are not found are left alone.
    for (const Ref<Material>& material : renderer.GetSharedMaterials())
        if (const Shader* own = material ? MaterialWishes::OwnShader(*material) : nullptr)
            if (Shader* shader = GraphicUtli::Find(own->GetName()))
                MaterialWishes::Shader(*material).SetOriginal(shader);
}

} // namespace

void ALightmapData::OnCreate()
{
    // Listened to from creation to destruction, so a disabled component still keeps its renderers
    // on the right places. Scene loads are followed while it is enabled.
    Lightmaps::s_OnOtherScene.Add({this, &ALightmapData::PointRenderers});
    Init();
}

void ALightmapData::OnEnable()
{
    Scenes::s_OnLoaded.Add({this, &ALightmapData::OnSceneLoaded});
}

void ALightmapData::OnDisable()
{
    Scenes::s_OnLoaded.Remove({this, &ALightmapData::OnSceneLoaded});
}

void ALightmapData::OnDestroy()
{
    // Unsubscribed first, so that PointRenderers cannot fill m_Joined again after the clear.
    Lightmaps::s_OnOtherScene.Remove({this, &ALightmapData::PointRenderers});
    m_Joined.clear();
    m_Mode.reset();
}

void ALightmapData::Init()
{
    // Without renderer entries nothing is applied, not even the maps or the lights.
    if (m_RendererInfo.empty())
        return;
    // One missing direction map, or a list of another length, makes the whole component
    // non-directional.
    const bool isDirectional = m_LightmapsDir.size() == m_Lightmaps.size() &&
                               std::ranges::all_of(m_LightmapsDir, [](const auto& map) { return bool(map); });
    m_Mode = SceneWishes::LightmapMode.Want(isDirectional ? LightmapMode::CombinedDirectional
                                                          : LightmapMode::NonDirectional);
    WarnOfSkipped(ApplyRendererInfo(JoinLightmaps()), "m_RendererInfo whose lightmapIndex is none of m_Lightmaps");
    for (const RendererInfo& info : m_RendererInfo)
        if (info.renderer)
            RebindShaders(*info.renderer);
    for (const LightInfo& info : m_LightInfo)
        if (info.light)
            info.light->SetBaking({.m_ProbeOcclusionIndex = 0,
                                   .m_OcclusionMaskChannel = 0,
                                   .m_BakeType = info.lightmapBaketype,
                                   .m_MixedMode = info.mixedLightingMode,
                                   .m_IsBaked = true});
}

void ALightmapData::PointRenderers()
{
    // No warning here: Init has reported the same entries already, and this may run often.
    if (!m_RendererInfo.empty())
        ApplyRendererInfo(JoinLightmaps());
}

std::vector<int> ALightmapData::JoinLightmaps()
{
    // The old holds go before the new joins, or each run would add another set of them.
    m_Joined.clear();
    std::vector<int> places;
    for (size_t i = 0; i < m_Lightmaps.size(); ++i) {
        const auto beside = [&](const Textures& maps) { return maps.size() == m_Lightmaps.size() ? maps[i] : nullptr; };
        Lightmaps::Place place = Lightmaps::Join({m_Lightmaps[i], beside(m_LightmapsDir), beside(m_ShadowMasks)});
        // Entry i is where m_Lightmaps[i] landed. Maps c, a, d joined to a scene that has a, b
        // give 2, 0, 3, because a is shared.
        places.push_back(place.m_Index);
        m_Joined.push_back(std::move(place.m_Held));
    }
    return places;
}

int ALightmapData::ApplyRendererInfo(const std::vector<int>& lightmapOffsetIndex) const
{
    int skipped = 0;
    for (const RendererInfo& info : m_RendererInfo) {
        if (!info.renderer)
            continue;
        // Counted as skipped, and the renderer keeps the place it had. An entry without a renderer
        // is passed over uncounted.
        if (info.lightmapIndex < 0 || info.lightmapIndex >= std::ssize(lightmapOffsetIndex)) {
            ++skipped;
            continue;
        }
        info.renderer->SetLightmapIndex(lightmapOffsetIndex[info.lightmapIndex]);
        info.renderer->SetLightmapScaleOffset(info.lightmapOffsetScale);
    }
    return skipped;
}

void ALightmapData::WarnOfSkipped(int count, const char* what) const
{
    if (count > 0)
        LogWrapper::LogWarning(Format("[LightmapData] \"{0}\" skips {1} entries of {2}; bake it again",
                                      GetOwner()->GetName(), count, what));
}

void TovrelLightmapData::OnCreate()
{
    // Remembered now, because another scene's lighting may be the current one by the time the
    // component is enabled.
    m_Scene = Lightmaps::Scene();
    ALightmapData::OnCreate();
}

void TovrelLightmapData::OnEnable()
{
    ALightmapData::OnEnable();
    // Done on enabling and not in Init, so a later scene load does not repeat it.
    ApplyLightProbe();
}

void TovrelLightmapData::OnDestroy()
{
    ALightmapData::OnDestroy();
    m_Probes.reset();
}

void TovrelLightmapData::ApplyLightProbe()
{
    // Falls back to the current scene light when the remembered one is gone.
    const std::shared_ptr<SceneLight> own = m_Scene.lock(), scene = own ? own : Lightmaps::Scene();
    const int count = static_cast<int>(scene->GetProbes().size());
    std::map<int, LightProbe> values;
    int skipped = 0;
    for (size_t i = 0; i < m_SphericalHarmonicsL2Index.size(); ++i) {
        const int32_t probe = m_SphericalHarmonicsL2Index[i];
        // A probe that the scene lacks is passed over silently, while missing or short
        // coefficients are counted for the warning. When two entries name the same probe, the
        // later one wins.
        if (probe < 0 || probe >= count)
            continue;
        if (i < m_SphericalHarmonicsL2.size() &&
            m_SphericalHarmonicsL2[i].sphericalHarmonicsData.size() >= Lightmaps::kProbeCoefficients) {
            const auto first = m_SphericalHarmonicsL2[i].sphericalHarmonicsData.begin();
            values[probe] = LightProbe(first, first + Lightmaps::kProbeCoefficients);
        } else {
            ++skipped;
        }
    }
    m_Probes = scene->ChangeProbes(std::move(values));
    WarnOfSkipped(skipped, "m_SphericalHarmonicsL2Index that have no 27 coefficients");
}

void LightmapToMaterialTool::OnFrame()
{
    Shader::SetGlobal("_LightmapSwitch", std::isnan(lightmapSwitch) ? 0 : lightmapSwitch);
}

void LightmapToMaterialTool::OnDestroy()
{
    // A shader global outlives the component that set it, so it has to be put back by hand.
    Shader::SetGlobal("_LightmapSwitch", 0.0f);
}

void DescribeLightmapData()
{
    using A = ALightmapData;
    using T = TovrelLightmapData;
    Describe<A::RendererInfo>("LightmapData.RendererInfo")
        .Data("renderer", &A::RendererInfo::renderer)
        .Data("lightmapIndex", &A::RendererInfo::lightmapIndex)
        .Data("lightmapOffsetScale", &A::RendererInfo::lightmapOffsetScale);
    Describe<A::LightInfo>("LightmapData.LightInfo")
        .Data("light", &A::LightInfo::light)
        .Data("lightmapBaketype", &A::LightInfo::lightmapBaketype)
        .Data("mixedLightingMode", &A::LightInfo::mixedLightingMode);
    // The derived types below list just what they add; scenes can still set m_Lightmaps and the
    // other fields on them.
    Describe<A, Component>("LightmapData")
        .Data("m_RendererInfo", &A::m_RendererInfo)
        .Data("m_Lightmaps", &A::m_Lightmaps)
        .Data("m_LightmapsDir", &A::m_LightmapsDir)
        .Data("m_ShadowMasks", &A::m_ShadowMasks)
        .Data("m_LightInfo", &A::m_LightInfo);
    Describe<TemplateLightmapData, A>("TemplateLightmapData");
    Describe<T::SphericalHarmonicsInfo>("TovrelLightmapData.SphericalHarmonicsInfo")
        .Data("sphericalHarmonicsData", &T::SphericalHarmonicsInfo::sphericalHarmonicsData);
    // The light probes need a SceneLighting, as the first component of the scene's first object.
    Describe<T, A>("TovrelLightmapData")
        .Data("m_SphericalHarmonicsL2", &T::m_SphericalHarmonicsL2)
        .Data("m_SphericalHarmonicsL2Index", &T::m_SphericalHarmonicsL2Index)
        .Data("NeedCombine", &T::NeedCombine)
        .Data("EnableSetLightProbes", &T::EnableSetLightProbes);
    Describe<LightmapToMaterialTool, Component>("LightmapToMaterialTool")
        .Data("lightmapSwitch", &LightmapToMaterialTool::lightmapSwitch);
}
