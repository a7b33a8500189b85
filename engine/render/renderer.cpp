/*
 * Handles the materials, property blocks, bounds and visibility of renderers, and lists the
 * running ones so that cameras need not search the scene. Cull walks that list and stamps each
 * renderer it finds with the frame; IsVisible compares the stamp with the last culling frame.
 * Materials puts own copies into the slots, and OnCloned copies those once more for a clone.
 * Render listeners, primitives, sorting layers and the descriptions for scripts follow.
 */
#include "engine/render/renderer.h"

#include "engine/assets/passing_assets.h"
#include "engine/data/text.h"
#include "engine/device/facts.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"

#include <algorithm>
#include <stdexcept>

namespace tessel {

namespace {
// The index of each entry is that renderer's m_Place; OnEnable and OnDisable keep it so.
std::vector<Renderer*> s_RunningRenderers; // in no order
// A list, because each listener keeps its iterator, which stays valid while others come and go.
std::list<IRenderListener*> s_Listeners;
int s_CullingFrame = 0;
} // namespace

void Renderer::OnEnable()
{
    m_Place = s_RunningRenderers.size();
    s_RunningRenderers.push_back(this);
}

void Renderer::OnDisable()
{
    // Removes without shifting. With four renderers and this one at place 1, the last moves from 3
    // to 1 and learns its new place, then the end is dropped. If this one is the last, it is
    // assigned to itself.
    s_RunningRenderers[m_Place] = s_RunningRenderers.back();
    s_RunningRenderers[m_Place]->m_Place = m_Place;
    s_RunningRenderers.pop_back();
    // Otherwise it would still count as visible until the culling frame moves on.
    m_SeenFrame = -1;
}

void Renderer::OnCloned(Component& copy, CopyMap& copies) const
{
    auto& twin = static_cast<Renderer&>(copy);
    // Only slots whose material the source owns are replaced; a material that is merely shared
    // stays shared with the clone.
    for (Ref<Material>& slot : twin.m_SharedMaterials)
        if (slot && std::ranges::find(m_OwnMaterials, slot) != m_OwnMaterials.end()) {
            Material* own = PassingAssets::Add(slot->Copy());
            // Must come before the slot changes, as the key is the id of the source's material.
            copies[slot.Id()] = own;
            slot = own;
            twin.m_OwnMaterials.emplace_back(own);
        }
}

void Renderer::SetSharedMaterial(Material* material)
{
    // A renderer without slots gets one, even when the material is none.
    if (m_SharedMaterials.empty())
        m_SharedMaterials.emplace_back();
    m_SharedMaterials[0] = material;
}

std::vector<Material*> Renderer::Materials()
{
    std::vector<Material*> materials;
    for (Ref<Material>& slot : m_SharedMaterials) {
        // Empty slots stay empty. A slot that already holds an own copy is left alone, so repeated
        // calls return the same materials.
        if (slot && std::ranges::find(m_OwnMaterials, slot) == m_OwnMaterials.end())
            slot = PassingAssets::Add(slot->Copy());
        materials.push_back(slot.Get());
    }
    // Replaces the whole list, so copies that no slot shows any more are not held here.
    m_OwnMaterials = m_SharedMaterials;
    return materials;
}

Material* Renderer::GetMaterial()
{
    // Called for its effect: it puts the copy into the first slot, which is then read.
    Materials();
    return GetSharedMaterial();
}

void Renderer::CheckSlot(int slot) const
{
    // With three materials, -1 to 2 pass and 3 throws. The signed size matters: against an
    // unsigned one, -1 would become a huge number.
    if (slot < kWhole || slot >= std::ssize(m_SharedMaterials))
        throw std::invalid_argument(
            Format("The renderer of \"{0}\" has no material slot {1}.", GetOwner()->GetName(), slot));
}

PropertyBlock& Renderer::Block(int slot)
{
    CheckSlot(slot);
    // kWhole is -1 and never grows the list. Growing may move the blocks, so an earlier reference
    // to one does not outlast it.
    if (slot >= std::ssize(m_SlotBlocks))
        m_SlotBlocks.resize(slot + 1);
    return slot == kWhole ? m_Block : m_SlotBlocks[slot];
}

void Renderer::SetProperties(const PropertyBlock& block, int slot)
{
    Block(slot) = block;
}

void Renderer::SetProperty(PropertyName name, const std::optional<ShaderValue>& value, int slot)
{
    if (value)
        Block(slot).Set(name, *value);
    else
        Block(slot).Unset(name);
}

const PropertyBlock& Renderer::Properties(int slot) const
{
    // Stands in for a slot that exists but was never given a block. It is static because a
    // reference to it is returned.
    static const PropertyBlock s_Empty;
    CheckSlot(slot);
    if (slot == kWhole)
        return m_Block;
    return slot < std::ssize(m_SlotBlocks) ? m_SlotBlocks[slot] : s_Empty;
}

PropertyBlock Renderer::PropertiesForDraw(int slot) const
{
    // Works on a copy, so the stored blocks stay apart. If the renderer has _Wet 1 and the slot
    // _Wet 2, the draw gets 2. The slot is not checked: one without a block gets the renderer's
    // values.
    PropertyBlock values = m_Block;
    if (slot >= 0 && slot < std::ssize(m_SlotBlocks))
        values.SetAll(m_SlotBlocks[slot]);
    return values;
}

Bounds Renderer::GetBounds() const
{
    return GetLocalBounds().Moved(GetTransform()->GetLocalToWorld());
}

bool Renderer::IsVisible() const
{
    return m_SeenFrame == s_CullingFrame;
}

std::vector<Renderer*> Renderer::Cull(const Frustum& frustum, int layerMask)
{
    // Every camera of a frame writes the same number, so one that misses a renderer does not undo
    // what another saw.
    s_CullingFrame = Time::Frame();
    std::vector<Renderer*> seen;
    for (Renderer* renderer : s_RunningRenderers)
        if (renderer->IsSeenIn(frustum, layerMask)) {
            renderer->m_SeenFrame = s_CullingFrame;
            seen.push_back(renderer);
        }
    return seen;
}

bool Renderer::IsSeenIn(const Frustum& frustum, int layerMask) const
{
    // The bounds come last, as they take the most work.
    return IsRunning() && HasLayer(layerMask, GetOwner()->GetLayer()) && IsInside(frustum, GetBounds());
}

void Renderer::EndCulling()
{
    // Without this, a frame with no camera would leave the old number in place, and what was seen
    // before would stay visible.
    s_CullingFrame = Time::Frame();
}

Bounds MeshRenderer::GetLocalBounds() const
{
    if (!m_Filter)
        m_Filter = GetOwner()->Get<MeshFilter>();
    const Mesh* mesh = m_Filter ? m_Filter->GetMesh() : nullptr;
    return mesh ? mesh->GetBounds() : Bounds();
}

Bounds SkinnedRenderer::GetLocalBounds() const
{
    const Bounds told = ABoxedRenderer::GetLocalBounds();
    // Extents of zero mean that no box was told, whatever its centre.
    return told.m_Extents == Vec3(0) && m_Mesh ? m_Mesh->GetBounds() : told;
}

Mesh* SkinnedRenderer::Bake() const
{
    // Works on a copy, so the mesh that others may share keeps its vertices. Without a mesh the
    // result is an empty one.
    Mesh* pose = m_Mesh ? m_Mesh->Copy() : new Mesh;
    const Vec3 scale = GetTransform()->GetWorldScale();
    std::vector<Vec3> vertices = pose->GetVertices();
    for (Vec3& vertex : vertices)
        vertex *= scale;
    pose->SetVertices(std::move(vertices));
    return pose;
}

IRenderListener::IRenderListener() : m_Place(s_Listeners.insert(s_Listeners.end(), this)) {}

IRenderListener::~IRenderListener()
{
    s_Listeners.erase(m_Place);
}

std::vector<std::pair<Component*, IRenderListener*>> IRenderListener::Running()
{
    std::vector<std::pair<Component*, IRenderListener*>> running;
    // A listener that is no component is left out. The caller gets its own list, which later
    // changes to s_Listeners do not disturb.
    for (IRenderListener* listener : s_Listeners)
        if (auto* component = dynamic_cast<Component*>(listener); component && component->IsRunning())
            running.emplace_back(component, listener);
    return running;
}

SceneObject* MakePrimitive(Mesh* mesh)
{
    // One material for all primitives: a change to it shows on each that has not made its own
    // copy.
    static Ref<Material> s_Plain;
    if (!s_Plain) {
        s_Plain = new Material;
        s_Plain->SetName("Default");
    }
    auto* object = new SceneObject(mesh ? mesh->GetName() : "Object");
    object->Add<MeshFilter>()->SetMesh(mesh);
    object->Add<MeshRenderer>()->SetSharedMaterial(s_Plain.Get());
    return object;
}

int SortingLayers::IdOf(const std::string& name)
{
    auto& names = Facts::Now().Scene.SortingLayers;
    auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

std::string SortingLayers::NameOf(int id)
{
    auto& names = Facts::Now().Scene.SortingLayers;
    return id >= 0 && id < static_cast<int>(names.size()) ? names[id] : "";
}

bool SortingLayers::IsValid(int id)
{
    // 0 holds even with an empty list; any other id needs a name that is not empty.
    return id == 0 || !NameOf(id).empty();
}

void DescribeRenderers()
{
    Describe<SkinQuality>("SkinQuality")
        .Constant("Auto", SkinQuality::Auto)
        .Constant("OneBone", SkinQuality::OneBone)
        .Constant("TwoBones", SkinQuality::TwoBones)
        .Constant("FourBones", SkinQuality::FourBones);
    // Reading Material or calling Materials from a script makes the copies too; SharedMaterial
    // leaves the slots as they are.
    Describe<Renderer, Component>("Renderer")
        .Stored("SortingLayer", &Renderer::GetSortingLayer, &Renderer::SetSortingLayer)
        .Stored("SortingOrder", &Renderer::GetSortingOrder, &Renderer::SetSortingOrder)
        .Stored("SharedMaterials", &Renderer::GetSharedMaterials, &Renderer::SetSharedMaterials)
        .Stored("LightmapIndex", &Renderer::GetLightmapIndex, &Renderer::SetLightmapIndex)
        .Stored("LightmapScaleOffset", &Renderer::GetLightmapScaleOffset, &Renderer::SetLightmapScaleOffset)
        .Property("SharedMaterial", &Renderer::GetSharedMaterial, &Renderer::SetSharedMaterial)
        .Property("Material", &Renderer::GetMaterial)
        .Property("Bounds", &Renderer::GetBounds)
        .Method("Materials", &Renderer::Materials)
        .Method("SetProperties", &Renderer::SetProperties, Defaults(Renderer::kWhole))
        .Method("Properties", &Renderer::Properties, Defaults(Renderer::kWhole))
        .Method("IsVisible", &Renderer::IsVisible);
    Describe<MeshFilter, Component>("MeshFilter").Stored("Mesh", &MeshFilter::GetMesh, &MeshFilter::SetMesh);
    Describe<MeshRenderer, Renderer>("MeshRenderer").Static("MakePrimitive", &MakePrimitive);
    // LocalBounds goes through the virtual getter, so a skinned renderer may answer with its
    // mesh's box, while m_LocalBounds is the told box itself.
    Describe<ABoxedRenderer, Renderer>("ABoxedRenderer")
        .Property("LocalBounds", &ABoxedRenderer::GetLocalBounds, &ABoxedRenderer::SetLocalBounds)
        .Data("m_LocalBounds", &ABoxedRenderer::m_LocalBounds);
    Describe<SkinnedRenderer, ABoxedRenderer>("SkinnedRenderer")
        .Stored("Mesh", &SkinnedRenderer::GetMesh, &SkinnedRenderer::SetMesh)
        .Stored("Quality", &SkinnedRenderer::GetQuality, &SkinnedRenderer::SetQuality)
        .Method("Bake", &SkinnedRenderer::Bake);
    Describe<ParticleRenderer, ABoxedRenderer>("ParticleRenderer");
    Describe<FlareRenderer, ABoxedRenderer>("FlareRenderer");
}

} // namespace tessel
