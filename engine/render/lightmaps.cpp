/*
 * Decides whose baked light and fog are in force, and answers for them. A SceneLighting component
 * fills a SceneLight and asks for it through s_Scenes; Enter then swaps s_Scene and tells the
 * listeners. Lightmaps are numbered in two runs, first the scene's own and then the joined ones in
 * s_Added. Joined lightmaps and probe changes are held weakly here, so they last only as long as
 * their holders keep them.
 */
#include "engine/render/lightmaps.h"

#include "engine/core/type.h"
#include "engine/data/text.h"
#include "engine/render/quality.h"

#include <algorithm>
#include <stdexcept>

namespace tessel {

namespace {

// Starts as an empty one, since the getters and setters use it without a null check.
std::shared_ptr<SceneLight> s_Scene = std::make_shared<SceneLight>();

void Enter(const std::shared_ptr<SceneLight>& scene)
{
    // The swap comes before the event, so listeners already see the new scene. Entering the one
    // that is in force raises nothing.
    if (std::exchange(s_Scene, scene) != scene)
        Lightmaps::s_OnOtherScene();
}
Wishes<std::shared_ptr<SceneLight>> s_Scenes([] { return s_Scene; }, Enter);

std::vector<std::weak_ptr<const Lightmap>> s_Added; // by place; gone ones at the end are cut off

} // namespace

LightProbes SceneLight::GetProbes() const
{
    LightProbes probes = m_Probes;
    // Laid over a copy from oldest to newest: where two changes name the same probe the newer
    // wins, and once it is gone the older shows again. Places outside the probes are skipped.
    for (const auto& change : m_Changes)
        if (const auto values = change.lock())
            for (const auto& [place, value] : *values)
                if (place >= 0 && place < std::ssize(probes))
                    probes[place] = value;
    return probes;
}

void SceneLight::SetProbes(LightProbes probes)
{
    // All are checked before anything is stored, so a throw leaves the old probes and their
    // changes as they were.
    for (const LightProbe& probe : probes)
        if (probe.size() != Lightmaps::kProbeCoefficients)
            throw std::invalid_argument(
                Format("A light probe has {0} coefficients, not {1}.", Lightmaps::kProbeCoefficients, probe.size()));
    m_Probes = std::move(probes);
    m_Changes.clear();
}

Wish SceneLight::ChangeProbes(std::map<int, LightProbe> values)
{
    // Changes whose holders are gone are swept out here, which keeps the list from growing with
    // each call.
    std::erase_if(m_Changes, [](const auto& change) { return change.expired(); });
    const auto change = std::make_shared<const std::map<int, LightProbe>>(std::move(values));
    m_Changes.push_back(change);
    return change;
}

const std::shared_ptr<SceneLight>& Lightmaps::Scene()
{
    return s_Scene;
}

std::vector<Lightmap> Lightmaps::GetAll()
{
    // Only the end may be cut. A gone entry further in stays and is answered with an empty
    // Lightmap, so that those behind it keep their index.
    while (!s_Added.empty() && s_Added.back().expired())
        s_Added.pop_back();
    std::vector<Lightmap> all = s_Scene->m_Lightmaps;
    for (const auto& added : s_Added) {
        const auto map = added.lock();
        all.push_back(map ? *map : Lightmap());
    }
    return all;
}

void Lightmaps::SetAll(std::vector<Lightmap> all)
{
    s_Scene->m_Lightmaps = std::move(all);
    s_Added.clear();
}

Lightmaps::Place Lightmaps::Join(const Lightmap& map)
{
    const std::vector<Lightmap>& own = s_Scene->m_Lightmaps;
    // Joined ones are searched before the scene's own, both from the back. The counter is tested
    // before it steps down, so the body never sees it wrapped below 0. Without a colour both
    // searches are skipped and the map gets a place of its own.
    for (size_t i = s_Added.size(); map.m_Color && i-- > 0;)
        if (const auto added = s_Added[i].lock(); added && added->m_Color == map.m_Color)
            return {static_cast<int>(own.size() + i), added};
    for (size_t i = own.size(); map.m_Color && i-- > 0;)
        if (own[i].m_Color == map.m_Color)
            return {static_cast<int>(i), nullptr};

    // A gone entry is used again before the list grows. With 3 lightmaps in the scene and added
    // ones that are live, gone, live, the new one takes entry 1 and gets index 3 + 1 = 4.
    auto free = std::ranges::find_if(s_Added, [](const auto& one) { return one.expired(); });
    if (free == s_Added.end())
        free = s_Added.insert(free, std::weak_ptr<const Lightmap>());
    const auto added = std::make_shared<const Lightmap>(map);
    *free = added;
    return {static_cast<int>(own.size() + (free - s_Added.begin())), added};
}

bool Lightmaps::GetFog()
{
    return s_Scene->m_Fog && Quality::GetFog();
}

void Lightmaps::Reset()
{
    *s_Scenes.Original() = {};
    s_Mode = LightmapMode::NonDirectional;
}

void SceneLighting::OnCreate()
{
    const auto scene = std::make_shared<SceneLight>();
    // Throws on a probe of the wrong length before Want is reached, so such a scene never comes
    // into force.
    scene->SetProbes(m_Probes);
    scene->m_Lightmaps = m_Lightmaps;
    scene->m_Fog = m_Fog;
    scene->m_FogShape = m_FogShape;
    m_InForce = s_Scenes.Want(scene);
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
