#include "src/effects/actor/ghost_component.h"

#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "src/effects/material/material_animation.h"

#include <algorithm>

using namespace tessel;

void GhostComponent::OnCreate()
{
    for (SkinnedRenderer* render : GetOwner()->AllInChildren<SkinnedRenderer>())
        if (std::ranges::count(skinnedRenders, Ref<SkinnedRenderer>(render)) == 0) // a clone brings its list along
            skinnedRenders.emplace_back(render);
}

void GhostComponent::OnEnable()
{
    if (!m_IsAutoControl)
        return;
    m_PlayedTime = 0;
    m_TriggerTime = m_RateTime;
}

void GhostComponent::OnFrame()
{
    if (m_IsAutoControl)
        UpdateLogic(m_PlayedTime += Time::Delta());
}

void GhostComponent::UpdateLogic(float time)
{
    if (time > m_TriggerTime) {
        CreateGhoust();
        m_TriggerTime += m_RateTime;
    }
}

void GhostComponent::CreateGhoust()
{
    for (const Ref<SkinnedRenderer>& render : skinnedRenders)
        if (render && render->GetOwner()->IsActiveInHierarchy())
            CreateGhost(render.Get());
}

SceneObject* GhostComponent::CreateGhost(SkinnedRenderer* render)
{
    if (!render)
        return nullptr;
    auto* ghost = new SceneObject("ghostEntity");
    ghost->SetActive(false); // a player begins when it is enabled, and must have its clip by then
    ghost->SetLayer(render->GetOwner()->GetLayer());
    ghost->GetTransform()->SetPosition(render->GetTransform()->GetPosition());
    ghost->GetTransform()->SetRotation(render->GetTransform()->GetRotation());
    Mesh* pose = render->Bake();
    ghost->Add<MeshFilter>()->SetMesh(pose);
    auto* shown = ghost->Add<MeshRenderer>();
    shown->SetSharedMaterial(FadeMaterial ? FadeMaterial.Get() : render->GetSharedMaterial());
    auto* entity = ghost->Add<GhostEntity>();
    entity->FadeTime = m_FadeTime;
    entity->m_Owned.emplace_back(pose);
    if (FadeMaterialAnimatonClip) {
        entity->m_Owned.emplace_back(shown->GetMaterial()); // the copy that the player will write to
        ghost->Add<MaterialAnimation>()->SetClip(FadeMaterialAnimatonClip.Get());
    }
    ghost->SetActive(true);
    return ghost;
}

void GhostEntity::OnFrame()
{
    if (!(m_UsedTime <= FadeTime)) // also when that is no number: they would pile up
        Destroy(GetOwner());
    m_UsedTime += Time::Delta();
}

void GhostEntity::OnDestroy()
{
    for (const Ref<Asset>& owned : m_Owned)
        Destroy(owned.Get());
}

void DescribeGhostComponent()
{
    using G = GhostComponent;
    Describe<G, Component>("GhostComponent")
        .Data("m_IsAutoControl", &G::m_IsAutoControl)
        .Data("m_RateTime", &G::m_RateTime)
        .Data("m_FadeTime", &G::m_FadeTime)
        .Data("FadeMaterial", &G::FadeMaterial)
        .Data("FadeMaterialAnimatonClip", &G::FadeMaterialAnimatonClip)
        .Data("skinnedRenders", &G::skinnedRenders)
        .Method("CreateGhoust", &G::CreateGhoust)
        .Method("CreateGhost", &G::CreateGhost)
        .Method("UpdateLogic", &G::UpdateLogic);
    Describe<GhostEntity, Component>("GhostEntity").Data("FadeTime", &GhostEntity::FadeTime);
}
