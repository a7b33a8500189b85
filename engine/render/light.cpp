/*
 * Keeps a list of the enabled lights and picks from it by type and layer. OnEnable and OnDisable
 * are the only places that change the list. Both lookups return copies, so a caller may enable or
 * disable lights while it walks a result. The list does not own its lights.
 */
#include "engine/render/light.h"

#include "engine/render/frustum.h"

namespace tessel {

namespace {
std::vector<Light*> s_RunningLights;
} // namespace

void Light::OnEnable()
{
    s_RunningLights.push_back(this);
}

void Light::OnDisable()
{
    // Takes out whatever equals this light, and does nothing when it is not in the list.
    std::erase(s_RunningLights, this);
}

std::vector<Light*> Light::All()
{
    return s_RunningLights;
}

std::vector<Light*> Light::For(LightType type, int layer)
{
    // Filters a copy, as erasing from the list itself would hide the other lights until they were
    // enabled again.
    std::vector<Light*> lights = s_RunningLights;
    std::erase_if(lights,
                  [&](Light* light) { return light->m_Type != type || !HasLayer(light->m_CullingMask, layer); });
    return lights;
}

void DescribeLight()
{
    Describe<LightType>("LightType")
        .Constant("Spot", LightType::Spot)
        .Constant("Directional", LightType::Directional)
        .Constant("Point", LightType::Point);
    Describe<ShadowKind>("ShadowKind")
        .Constant("None", ShadowKind::None)
        .Constant("Hard", ShadowKind::Hard)
        .Constant("Soft", ShadowKind::Soft);
    Describe<BakingOutput>("BakingOutput")
        .New<>()
        .Data("ProbeOcclusionIndex", &BakingOutput::m_ProbeOcclusionIndex)
        .Data("OcclusionMaskChannel", &BakingOutput::m_OcclusionMaskChannel)
        .Data("BakeType", &BakingOutput::m_BakeType)
        .Data("MixedMode", &BakingOutput::m_MixedMode)
        .Data("IsBaked", &BakingOutput::m_IsBaked);
    Describe<Light, Component>("Light")
        .Stored("Type", &Light::GetType, &Light::SetType)
        .Stored("Intensity", &Light::GetIntensity, &Light::SetIntensity)
        .Stored("Shadows", &Light::GetShadows, &Light::SetShadows)
        .Stored("CullingMask", &Light::GetCullingMask, &Light::SetCullingMask)
        .Stored("Baking", &Light::GetBaking, &Light::SetBaking)
        .Static("For", &Light::For)
        .Method("AddCommands", &Light::AddCommands)
        .Method("RemoveCommands", &Light::RemoveCommands);
}

} // namespace tessel
