/*
 * Hands the parts of shared holders to an actor. OnCreate goes through the list, retains each
 * holder in the pool and lets Bind look for the named part and set it on the node's component. The
 * searches return the first match, or null, which Bind reports and passes on. OnDestroy gives back
 * each use, so the holders stay loaded while an actor needs them.
 */
#include "src/resource/components/role_res_ref.h"

#include "engine/animation/clip.h"
#include "engine/render/renderer.h"
#include "engine/scene/component_faults.h"
#include "src/resource/components/game_object_cache_pool.h"

using namespace tessel;

namespace {

// Filters come before skins, whichever kind the node has, so a skinned node can get a mesh from a
// plain filter. The argument true takes in inactive objects, as in the searches below.
Mesh* FindMesh(SceneObject& holder, const std::string& name)
{
    for (auto* filter : holder.AllInChildren<MeshFilter>(true))
        if (filter->GetMesh() && filter->GetMesh()->GetName() == name)
            return filter->GetMesh();
    for (auto* skin : holder.AllInChildren<SkinnedRenderer>(true))
        if (skin->GetMesh() && skin->GetMesh()->GetName() == name)
            return skin->GetMesh();
    return nullptr;
}

// One search for both kinds of renderer. The pointer isn't an owning one: the holder keeps the
// material.
template <class R>
Material* FindMaterial(SceneObject& holder, const std::string& name)
{
    for (auto* renderer : holder.AllInChildren<R>(true))
        for (auto& material : renderer->GetSharedMaterials())
            if (material && material->GetName() == name)
                return material.Get();
    return nullptr;
}

Clip* FindClip(SceneObject& holder, const std::string& name)
{
    for (auto* player : holder.AllInChildren<ClipPlayer>(true)) {
        // The default clip is compared by its own name, while Find goes by the name in the
        // player's list.
        if (player->GetDefaultClip() && player->GetDefaultClip()->GetName() == name)
            return player->GetDefaultClip();
        if (ClipState* state = player->Find(name))
            return state->m_Clip.Get();
    }
    return nullptr;
}

void Bind(const ResRefInfo& info, SceneObject& holder, const RoleResRef& self)
{
    // Returns the part unchanged, so that a call can stand inside the one that sets it; auto lets
    // it serve meshes, materials and clips.
    auto orTell = [&](auto* part, const char* kind) {
        if (!part)
            WarnOfFault(self, "\"" + info.resHolderName + "\" has no " + kind + " \"" + info.resName + "\"");
        return part;
    };
    auto bindMaterial = [&](Renderer* renderer) {
        Material* material = FindMaterial<MeshRenderer>(holder, info.resName);
        // Materials of mesh renderers win over those of skinned ones. A node without the renderer
        // gets no warning, even if the material is missing.
        if (renderer)
            renderer->SetSharedMaterial(
                orTell(material ? material : FindMaterial<SkinnedRenderer>(holder, info.resName), "material"));
    };
    switch (info.refType) {
    case RefCmpResType::StaticMesh:
        if (auto* filter = info.node->Get<MeshFilter>())
            filter->SetMesh(orTell(FindMesh(holder, info.resName), "mesh"));
        break;
    case RefCmpResType::SkinnedMesh:
        if (auto* skin = info.node->Get<SkinnedRenderer>())
            skin->SetMesh(orTell(FindMesh(holder, info.resName), "mesh"));
        break;
    case RefCmpResType::StaticMaterial:
        return bindMaterial(info.node->Get<MeshRenderer>());
    case RefCmpResType::SkinnedMaterial:
        return bindMaterial(info.node->Get<SkinnedRenderer>());
    case RefCmpResType::Animation:
        // The clip is sought even without a player, so a missing one is reported anyway. These
        // variables need no braces only because this is the last case: a label below would jump
        // over their initialisation, which doesn't compile.
        auto* player = info.node->Get<ClipPlayer>();
        Clip* clip = orTell(FindClip(holder, info.resName), "clip");
        if (player && info.isDefaultAnim)
            player->SetDefaultClip(clip);
        if (player && info.isInAnimList)
            player->AddClip(clip, info.resName);
        break;
    }
}

} // namespace

void RoleResRef::OnCreate()
{
    for (const ResRefInfo& info : m_ResRefInfoList)
        if (SceneObject* holder = GameObjectCachePool::Retain(info.resHolderName)) {
            // Noted before the node is looked at, so a use without a node is given back too. Two
            // entries with one holder are two uses.
            m_Retained.push_back(info.resHolderName);
            if (info.node)
                Bind(info, *holder, *this);
        }
}

void RoleResRef::OnDestroy()
{
    // Goes by what was retained, not by the list: releasing a holder that failed to load could
    // take away a use of somebody else.
    for (const std::string& holder : m_Retained)
        GameObjectCachePool::Release(holder);
}

void DescribeRoleResRef()
{
    // Data may store the plain numbers, from 0 for StaticMesh to 4 for Animation, so a new kind
    // belongs at the end of the enum.
    tessel::Describe<RefCmpResType>("RefCmpResType")
        .Constant("StaticMesh", RefCmpResType::StaticMesh)
        .Constant("SkinnedMesh", RefCmpResType::SkinnedMesh)
        .Constant("StaticMaterial", RefCmpResType::StaticMaterial)
        .Constant("SkinnedMaterial", RefCmpResType::SkinnedMaterial)
        .Constant("Animation", RefCmpResType::Animation);
    Describe<ResRefInfo>("ResRefInfo")
        .Data("refType", &ResRefInfo::refType)
        .Data("node", &ResRefInfo::node)
        .Data("resHolderName", &ResRefInfo::resHolderName)
        .Data("resName", &ResRefInfo::resName)
        .Data("isDefaultAnim", &ResRefInfo::isDefaultAnim)
        .Data("isInAnimList", &ResRefInfo::isInAnimList);
    // A template lists it above the components of its object that play what it brings: they begin in that order.
    Describe<RoleResRef, Component>("RoleResRef").Data("m_ResRefInfoList", &RoleResRef::m_ResRefInfoList);
}
