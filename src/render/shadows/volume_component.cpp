/*
 * Gathers the renderers of one caster, picks the volume that lights it and fits a box along the
 * light around it. The manager drives it in each frame: Reset, then offers through PushVolume,
 * then UpdateVolume, which leaves the matrices and the cube in place. The two draw methods only
 * record commands from that state, so they need a volume and a box first. Renderers are collected
 * separately in OnFrame, when the list is dirty or empty.
 */
#include "src/render/shadows/volume_component.h"

#include "engine/render/command_buffer.h"
#include "engine/scene/scene_object.h"
#include "src/render/material_wishes.h"
#include "src/render/shaders/graphic_utli.h"
#include "src/render/shadows/shadow_volume.h"
#include "src/render/shadows/volume_shadow_manager.h"
#include "src/resource/components/resource_holders.h"

#include <algorithm>

using namespace tessel;

namespace K4V {

namespace {

constexpr float k_MaxBlendDistance = 1; // of Gap(): two units from the trigger
constexpr int kLastCastingQueue = 2099; // later ones are cut out or see-through: a plain silhouette would be wrong
enum RenderPass { ShadePass, FrontPass, BackPass, SelfPass }; // of "K4V/Shadow/Render"

// The square of half the distance; 0 inside.
float Gap(const Collider& trigger, Vec3 point)
{
    // Inside the trigger the closest point is the point itself, which gives 0. One unit outside
    // gives 0.5 squared, 0.25.
    const Vec3 half = (trigger.ClosestPoint(point) - point) / 2.0f;
    return glm::dot(half, half);
}

// A zero vector stays zero, since normalizing it would divide by zero.
Vec3 DirectionOf(Vec3 vector)
{
    return vector == Vec3(0) ? vector : glm::normalize(vector);
}

} // namespace

void VolumeComponent::OnEnable()
{
    m_IsActor = GetOwner()->Get<UnitResourceHolder>() != nullptr;
    m_VolumeRenderObject = MakePrimitive(Mesh::Cube());
    m_VolumeRenderObject->KeepAcrossScenes();
    m_VolumeRenderObject->SetName(GetOwner()->GetName() + "_volume");
    m_VolumeRenderObject->SetFlags(SceneObject::Hidden | SceneObject::NotSaved);
    m_CubeMaterial = new Material(GraphicUtli::Find("K4V/Shadow/Volume"));
    volumeRender = m_VolumeRenderObject->Get<Renderer>();
    // This material only dresses the cube as an object of the scene; DrawShadow draws the same
    // cube with m_VolumeRenderMaterial.
    volumeRender->SetSharedMaterial(m_CubeMaterial.Get());
    m_VolumeRenderMaterial = new Material(GraphicUtli::Find("K4V/Shadow/Render"));
    m_ShadowCasterMat = new Material(GraphicUtli::Find("K4V/Shadow/Caster"));
    SetDirty();
    // Registering comes last, so the manager meets a caster whose cube and materials exist.
    VolumeShadowManager::instance().Register(this);
}

void VolumeComponent::OnDisable()
{
    // The manager holds a plain pointer, so it has to let go before anything here is destroyed.
    VolumeShadowManager::instance().Unregister(this);
    Destroy(m_VolumeRenderObject.Get());
    for (const auto& material : {m_CubeMaterial, m_VolumeRenderMaterial, m_ShadowCasterMat})
        Destroy(material.Get());
}

void VolumeComponent::UpdateRenders()
{
    // The flag is cleared by the test itself, so one SetDirty leads to one new search, while an
    // empty list is searched for again in each frame.
    if (!std::exchange(m_IsDirty, false) && !renders().empty()) // else its model may come, or be shown, any time
        return;
    std::vector<Renderer*> found = GetOwner()->AllInChildren<Renderer>();
    // The exact type is compared, so a class derived from ParticleRenderer would stay in the list.
    std::erase_if(found, [](const Renderer* renderer) { return typeid(*renderer) == typeid(ParticleRenderer); });
    m_Renderers.Rebuild(found, "VolumeShadow");
    // An actor marks its own pixels, which keeps its shadow off it without the pass that other casters need.
    for (const Renderer* renderer : found)
        for (const Ref<Material>& material : renderer->GetSharedMaterials())
            if (const Shader* own = material ? MaterialWishes::OwnShader(*material) : nullptr;
                own && own->GetName() == kActorShader)
                material->Set("_StencilID", 1);
}

// Starts from "can cast", and UpdateVolume takes it back. A caster that is too far away never gets
// there and keeps the flag, but its cleared volume keeps it out of the visible ones. The old
// blendDistance may stay, as it is read only beside a blend volume.
void VolumeComponent::Reset()
{
    m_InVolume = nullptr;
    m_Blend.volume = nullptr;
    isCanCastShadow = true;
}

void VolumeComponent::CalculateDistance(Vec3 cameraPostion)
{
    m_Distacne = glm::distance(GetTransform()->GetPosition(), cameraPostion);
}

void VolumeComponent::SetMeshSkinLOD(SkinQuality quality)
{
    for (const Ref<Renderer>& renderer : renders())
        if (auto* skinned = dynamic_cast<SkinnedRenderer*>(renderer.Get()))
            skinned->SetQuality(quality);
}

// The order of the offers matters: a later match replaces an earlier one, except that a global
// volume never replaces a local one.
void VolumeComponent::PushVolume(ShadowVolume* volume)
{
    const Collider* trigger = volume->triggerCollider.Get();
    // A global volume without an enabled trigger reaches everywhere, so its gap counts as 0. A
    // local one without a trigger is ignored.
    const bool hasRegion = trigger && trigger->GetEnabled();
    const float gap = hasRegion ? Gap(*trigger, GetTransform()->GetPosition()) : 0;
    if (volume->isGlobal) {
        if (gap <= 0 && (!m_InVolume || m_InVolume->isGlobal))
            m_InVolume = volume;
    } else if (hasRegion && gap <= 0) {
        m_InVolume = volume;
    } else if (hasRegion && gap <= k_MaxBlendDistance && (!m_Blend.volume || gap < m_Blend.blendDistance)) {
        // Close, but outside: the nearest one is kept for blending. A gap of 0.25, one unit away,
        // wins over 0.5625, one and a half units away.
        m_Blend = {volume, gap};
    }
}

Vec3 VolumeComponent::GetLightDir(const ShadowVolume& volume) const
{
    if (volume.type == ShadowVolume::LightType::Directional)
        return volume.GetTransform()->GetForward();
    // Points from the volume to the caster, as light from a lamp at the volume's position would.
    return DirectionOf(GetTransform()->GetPosition() - volume.GetTransform()->GetPosition());
}

Vec3 VolumeComponent::GetBlendLightDir() const
{
    Vec3 light = GetLightDir(*m_InVolume);
    if (m_Blend.volume && m_InVolume->isGlobal)
        light = glm::mix(GetLightDir(*m_Blend.volume), light, m_Blend.blendDistance);
    return DirectionOf(light);
}

bool VolumeComponent::UpdateAABB()
{
    bool hasAny = false;
    for (const Ref<Renderer>& renderer : renders()) {
        if (!renderer)
            continue;
        const Bounds box = renderer->GetBounds();
        // The first box replaces the one of the last frame, and the others extend it. If no
        // renderer is left, m_Bounds stays as it was.
        if (!std::exchange(hasAny, true)) {
            m_Bounds = box;
        } else {
            m_Bounds.Include(box.Min());
            m_Bounds.Include(box.Max());
        }
    }
    return hasAny;
}

// The order of the tests counts: the blended direction needs a volume, and the box needs bounds.
// If every listed renderer has ended, the flag stays set and the list is gathered anew in OnFrame.
void VolumeComponent::UpdateVolume()
{
    if (!m_VolumeRenderObject || renders().empty() || !m_InVolume)
        isCanCastShadow = false;
    else if (!UpdateAABB())
        SetDirty(); // the last box serves for this frame
    else if (const auto box = LightBox::Around(m_Bounds, GetBlendLightDir(), m_InVolume->groupdWorldHeight()))
        Place(*box);
    else
        isCanCastShadow = false;
}

// The matrices for the tile and the cube in the scene come from the same box, so the cube covers
// the space that the tile shows.
void VolumeComponent::Place(const LightBox& box)
{
    center = box.center;
    size = box.size;
    viewMatrix = box.View();
    projectMatrix = box.Projection();
    Transform* cube = m_VolumeRenderObject->GetTransform();
    cube->SetPosition(box.WorldCenter());
    cube->SetRotation(box.Rotation());
    cube->SetLocalScale(size);
}

bool VolumeComponent::IsVisable() const
{
    // Renderers that have ended count as visible, so one lost part does not take the shadow of the
    // rest.
    return m_Renderers.IsBuilt() &&
           std::ranges::all_of(renders(), [](auto& renderer) { return !renderer || renderer->IsVisible(); });
}

void VolumeComponent::DrawShadowMap(CommandBuffer& commandBuffer) const
{
    static const PropertyName s_Strength = "_K4V_Strength";
    // Recorded into the list before the draws, so each caster's tile gets the strength of its own
    // volume.
    commandBuffer.SetGlobal(s_Strength, m_InVolume->strength);
    m_Renderers.EachSlot([&](Renderer* renderer, int slot, Material* material) {
        // A material with a shadow pass of its own uses it whatever its queue. Of the others,
        // queue 2000 gets the plain caster material and 2100 is left out.
        if (const int pass = FindShadowPassID(material); pass >= 0)
            commandBuffer.Draw(renderer, material, slot, pass);
        else if (material && material->GetRenderQueue() <= kLastCastingQueue)
            commandBuffer.Draw(renderer, m_ShadowCasterMat.Get(), slot, 0);
    });
}

void VolumeComponent::DrawShadow(CommandBuffer& commandBuffer) const
{
    static const PropertyName s_ClipHeight = "_ClipHeight";
    Material* material = m_VolumeRenderMaterial.Get();
    // The material belongs to this component alone, so one caster's clipping does not leak into
    // another's draws.
    material->SetKeyword("_K4V_HeightClip", m_InVolume->worldHeightClip);
    if (m_InVolume->worldHeightClip)
        material->Set(s_ClipHeight, m_InVolume->groupdWorldHeight());

    commandBuffer.Draw(volumeRender.Get(), material, 0, FrontPass);
    commandBuffer.Draw(volumeRender.Get(), material, 0, BackPass);
    // The self pass goes over the caster's own renderers instead of the cube and has to come
    // before the shading. Actors skip it because UpdateRenders has set _StencilID on their
    // materials.
    if (!m_IsActor)
        m_Renderers.EachSlot(
            [&](Renderer* renderer, int slot, Material*) { commandBuffer.Draw(renderer, material, slot, SelfPass); });
    commandBuffer.Draw(volumeRender.Get(), material, 0, ShadePass);
}

void DescribeVolumeComponent()
{
    Describe<VolumeComponent, Component>("VolumeComponent").Method("SetDirty", &VolumeComponent::SetDirty);
}

} // namespace K4V
