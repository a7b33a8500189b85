/*
 * Keeps the vertices of running graphics up to date. OnEnable puts a graphic into s_Listed,
 * SetVerticesDirty marks it, and RebuildDirty walks the list and rebuilds those that are marked or
 * whose rectangle has changed. A rebuild fills the vertices by OnPopulate and then lets the
 * object's running mesh modifiers alter them. What Show puts in place lasts until the next
 * rebuild.
 */
#include "engine/ui/graphic.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/render/mesh.h"
#include "engine/scene/component_faults.h"
#include "engine/scene/engine.h"
#include "engine/ui/layout_queue.h"

namespace tessel {

namespace {
std::vector<Ref<Graphic>> s_Listed; // the running ones, and those that stopped since the last frame
int64_t s_RebuildCount = 0;

// A template without a "rect" where one is due still loads.
void TellForgottenRect(const Graphic& graphic)
{
    const UiTransform* rect = graphic.GetRect();
    if (!rect && graphic.GetCanvas())
        WarnOfFault(graphic, "nothing of it is seen: its object has no \"rect\" (UiTransform)");
    // Climbs as long as the anchors differ, since such a size depends on the parent's: the fault
    // may lie several objects up. Equal anchors end the search.
    while (rect && rect->GetAnchorMin() != rect->GetAnchorMax()) {
        const Transform* parent = rect->GetParent();
        rect = dynamic_cast<const UiTransform*>(parent);
        if (parent && !rect && parent->GetOwner()->GetInParents<Canvas>())
            WarnOfFault(graphic, "it stretches over \"" + parent->GetOwner()->GetName() + "\", which has no \"rect\"");
    }
}
} // namespace

Rect Graphic::GetLocalRect() const
{
    const UiTransform* rect = GetRect();
    return rect ? rect->GetLocalRect() : Rect();
}

void Graphic::OnEnable()
{
    if (UiTransform* rect = GetRect())
        rect->m_Graphic = this;
    // Switched off and on again between two frames, a graphic is still listed and must not be
    // entered twice.
    if (!std::exchange(m_Listed, true))
        s_Listed.emplace_back(this);
    SetVerticesDirty();
}

void Graphic::OnDisable()
{
    // Another graphic on this object may have taken the place meanwhile; its entry must stay.
    if (UiTransform* rect = GetRect(); rect && rect->m_Graphic == this)
        rect->m_Graphic = nullptr;
}

void Graphic::SetVerticesDirty()
{
    m_Dirty = true;
    m_OnVerticesDirty();
}

void Graphic::SetLayoutDirty()
{
    if (IsRunning())
        LayoutQueue::Mark(GetRect());
}

void Graphic::OnPopulate(VertexList& vertices)
{
    vertices.AddRect(GetLocalRect(), m_Tint);
}

void Graphic::RebuildNow()
{
    // A modifier that calls this from within a rebuild is turned away, or it would clear the
    // vertices being filled.
    if (!GetOwner() || m_Rebuilding)
        return;
    m_Rebuilding = true;
    m_Dirty = false; // first: a modifier may ask for the next rebuild
    m_BuiltFor = GetLocalRect();
    if (m_BuiltFor.width <= 0 || m_BuiltFor.height <= 0)
        TellForgottenRect(*this);
    m_Shown = {};
    m_Vertices.Clear();
    ++s_RebuildCount;
    try {
        OnPopulate(m_Vertices);
        // Goes by index and asks Alive each time, since a modifier may add or remove components or
        // destroy the graphic.
        for (size_t i = 0; Alive() && i < GetOwner()->Components().size(); ++i) {
            Component* component = GetOwner()->Components()[i];
            if (auto* modifier = dynamic_cast<IMeshModifier*>(component); modifier && component->IsRunning())
                modifier->ModifyMesh(m_Vertices);
        }
    } catch (...) {
        Log::CurrentException("the mesh of \"" + (GetOwner() ? GetOwner()->GetName() : "") + "\"");
    }
    m_Rebuilding = false;
}

void Graphic::RebuildIfDirty()
{
    if (m_Dirty || GetLocalRect() != m_BuiltFor)
        RebuildNow();
}

void Graphic::RebuildDirty()
{
    for (size_t i = 0; i < s_Listed.size(); ++i) // a rebuild may switch others on
        if (Graphic* graphic = s_Listed[i].Get(); graphic && graphic->IsRunning())
            graphic->RebuildIfDirty();
    // Stopped graphics leave the list here and lose m_Listed, so that OnEnable can enter them
    // again.
    std::erase_if(s_Listed, [](const Ref<Graphic>& graphic) {
        if (graphic)
            graphic->m_Listed = graphic->IsRunning();
        return !graphic || !graphic->m_Listed;
    });
}

int64_t Graphic::GetRebuildCount()
{
    return s_RebuildCount;
}

void Graphic::Show(Material* material, Texture* texture, Mesh* mesh)
{
    RebuildIfDirty(); // one that is due would take it back before it was seen
    m_Shown = {material, texture, mesh};
}

void DescribeGraphic()
{
    DescribeVertexList();
    Describe<Graphic, Component>("Graphic")
        .Stored("Tint", &Graphic::GetTint, &Graphic::SetTint)
        .Stored("Material", &Graphic::GetMaterial, &Graphic::SetMaterial)
        .Stored("TakesHits", &Graphic::GetTakesHits, &Graphic::SetTakesHits)
        .Property("MaterialForRendering", &Graphic::GetMaterialForRendering)
        .Property("Vertices", &Graphic::GetVertices)
        .Method("SetVerticesDirty", &Graphic::SetVerticesDirty)
        .Method("SetLayoutDirty", &Graphic::SetLayoutDirty)
        .Method("RebuildNow", &Graphic::RebuildNow);
    // The list is static and would otherwise carry its entries past the engine's stop.
    Engine::AtStop([] { s_Listed.clear(); });
}

} // namespace tessel
