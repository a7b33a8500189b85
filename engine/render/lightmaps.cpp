#include "engine/render/lightmaps.h"

#include "engine/core/type.h"
#include "engine/data/text.h"

#include <stdexcept>

namespace tessel {

namespace {
Ref<SceneLighting> s_InForce;
} // namespace

void Lightmaps::SetProbes(LightProbes probes)
{
    for (auto& probe : probes)
        if (probe.size() != kProbeCoefficients)
            throw std::invalid_argument(
                Format("A light probe has {0} coefficients, not {1}.", kProbeCoefficients, probe.size()));
    s_Probes = std::move(probes);
}

void Lightmaps::Reset()
{
    s_All.clear();
    s_Mode = LightmapMode::NonDirectional;
    s_Probes.clear();
    s_Fog = false;
    s_FogShape = {};
}

void SceneLighting::OnCreate()
{
    Lightmaps::SetProbes(m_Probes);
    Lightmaps::SetAll(m_Lightmaps);
    Lightmaps::SetFog(m_Fog);
    Lightmaps::SetFogShape(m_FogShape);
    s_InForce = this;
}

void SceneLighting::OnDestroy()
{
    if (s_InForce == this)
        Lightmaps::Reset();
}

void DescribeLightmaps()
{
    Describe<LightmapMode>("LightmapMode")
        .Constant("NonDirectional", LightmapMode::NonDirectional)
        .Constant("CombinedDirectional", LightmapMode::CombinedDirectional);
    Describe<FogMode>("FogMode")
        .Constant("Linear", FogMode::Linear)
        .Constant("Exponential", FogMode::Exponential)
        .Constant("ExponentialSquared", FogMode::ExponentialSquared);
    Describe<Lightmap>("Lightmap")
        .New<>()
        .Data("Color", &Lightmap::m_Color)
        .Data("Direction", &Lightmap::m_Direction)
        .Data("ShadowMask", &Lightmap::m_ShadowMask);
    Describe<FogShape>("FogShape")
        .New<>()
        .Data("Mode", &FogShape::m_Mode)
        .Data("Density", &FogShape::m_Density)
        .Data("Start", &FogShape::m_Start)
        .Data("End", &FogShape::m_End);
    Describe<Lightmaps>("Lightmaps")
        .StaticProperty("All", &Lightmaps::GetAll, &Lightmaps::SetAll)
        .StaticProperty("Mode", &Lightmaps::GetMode, &Lightmaps::SetMode)
        .StaticProperty("Probes", &Lightmaps::GetProbes, &Lightmaps::SetProbes)
        .StaticProperty("Fog", &Lightmaps::GetFog, &Lightmaps::SetFog)
        .StaticProperty("FogShape", &Lightmaps::GetFogShape, &Lightmaps::SetFogShape);
    Describe<SceneLighting, Component>("SceneLighting")
        .Data("Lightmaps", &SceneLighting::m_Lightmaps)
        .Data("Probes", &SceneLighting::m_Probes)
        .Data("Fog", &SceneLighting::m_Fog)
        .Data("FogShape", &SceneLighting::m_FogShape);
}

} // namespace tessel
