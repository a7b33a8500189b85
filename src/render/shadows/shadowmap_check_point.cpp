/*
 * Feeds the positions of an actor's points to a material each frame, and has a light run that
 * material after its shadow map. OnStart() makes the points and the material first, because
 * StartHistory() records a blit with it, and only then looks for a light. From then on OnFrame()
 * changes just the material's values and, when needed, the light; the recorded list stays the
 * same. If there is no directional light at the start, m_CommandBuffer stays empty and FollowSun()
 * does nothing.
 */
#include "src/render/shadows/shadowmap_check_point.h"

#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"
#include "src/base/log/log_wrapper.h"
#include "src/render/material_wishes.h"
#include "src/render/shaders/graphic_utli.h"

#include <algorithm>

using namespace tessel;

namespace {

constexpr const char* kResult = "_ResultAtten";

// In extents of the body: its middle and both feet, in front and behind.
const Vec3 kPointOffsets[] = {{0, 0, 1},  {-0.6f, -0.8f, 1},  {0.6f, -0.8f, 1},
                              {0, 0, -1}, {-0.6f, -0.8f, -1}, {0.6f, -0.8f, -1}};

// Names both the point's object and the material's property, "_AttenPos0" to "_AttenPos5" for the
// six points made here.
std::string PointName(int index)
{
    return "_AttenPos" + std::to_string(index);
}

bool NameHas(const Component& component, const char* part)
{
    return component.GetOwner()->GetName().find(part) != std::string::npos;
}

bool ReadsAttenuation(Material* material)
{
    const Shader* shader = material ? MaterialWishes::OwnShader(*material) : nullptr;
    return shader && (shader->GetName() == "K4V/Actor/Common" || shader->GetName() == "K4V/Actor/Face");
}

Transform* AnchorIn(Transform* bones)
{
    // The first child with "Dummy_" in its name decides; if it has no pelvis, later ones are not
    // tried and the bones themselves serve.
    for (int i = 0; i < bones->ChildCount(); ++i)
        if (NameHas(*bones->Child(i), "Dummy_")) {
            Transform* pelvis = bones->Child(i)->Find("Bip001/Bip001 Pelvis");
            return pelvis ? pelvis : bones;
        }
    return bones;
}

const SkinnedRenderer* BodyOf(SceneObject& actor)
{
    for (const SkinnedRenderer* renderer : actor.AllInChildren<SkinnedRenderer>())
        if (NameHas(*renderer, "_body"))
            return renderer;
    return nullptr;
}

} // namespace

void ShadowmapCheckPoint::OnStart()
{
    AddShadowPoints();
    m_previousAttenMtl = new Material(GraphicUtli::Find("K4V/Scene/Homeland/LastAtten"));
    if (Light::For(LightType::Directional, 0).empty())
        return;
    StartHistory();
    m_Readers = targetMtl.Items();
    for (const Ref<Material>& material : m_Readers)
        material->Set(kResult, m_HistoryAtten.Get());
    // Otherwise the first frame would report the distance from the origin as movement.
    if (const Ref<Transform> first = targetTrans.Get(0))
        lastPos = first->GetPosition();
    FollowSun();
}

void ShadowmapCheckPoint::FollowSun()
{
    if (!m_CommandBuffer)
        return;
    // The light is changed only when another one casts shadows. If none does, the old one keeps
    // the list and goes on when its shadows return.
    if (!m_Light || !m_Light->CastsShadows()) {
        const std::vector<Light*> suns = Light::For(LightType::Directional, 0);
        if (const auto next = std::ranges::find_if(suns, &Light::CastsShadows); next != suns.end()) {
            if (m_Light)
                m_Light->RemoveCommands(&*m_CommandBuffer);
            m_Light = *next;
            m_Light->AddCommands(&*m_CommandBuffer);
        }
    }
    // Without shadow maps nothing would bring an actor out of the shade in which he stood, or draw what the device has
    // lost.
    const bool hasMaps = m_Light && m_Light->CastsShadows() && Quality::GetShadows() != ShadowQuality::Off;
    // The pixel is cleared once when the maps end, not in every frame without them.
    const bool hadMaps = std::exchange(m_HasMaps, hasMaps);
    if (!hasMaps && (hadMaps || !m_HistoryAtten->IsCreated()))
        ForgetShade();
}

void ShadowmapCheckPoint::ForgetShade()
{
    CommandBuffer list("ShadowmapCheckPoint");
    list.SetTarget(m_HistoryAtten.Get());
    list.ClearTarget(true, true, Color::White());
    list.ExecuteNow();
}

void ShadowmapCheckPoint::StartHistory()
{
    m_HistoryAtten = PooledTexture({1, 1}, "HistoryAtten");
    ForgetShade();
    CommandBuffer& list = m_CommandBuffer.emplace("ShadowmapCheckPoint");
    list.Blit(nullptr, m_HistoryAtten.Get(), m_previousAttenMtl.Get());
    // Set by the list itself, after the blit, so the flag is not raised before the pixel has a
    // first result.
    list.SetGlobal("_1stAtten", 1);
}

void ShadowmapCheckPoint::SetMtls()
{
    targetMtl.Clear();
    for (Renderer* renderer : GetOwner()->AllInChildren<Renderer>()) {
        // The shared materials are looked at first, because Materials() gives a renderer its own;
        // one without a match goes on sharing.
        if (std::ranges::none_of(renderer->GetSharedMaterials(), ReadsAttenuation, &Ref<Material>::Get))
            continue;
        for (Material* own : renderer->Materials()) // shared ones would darken all actors of a kind together
            if (ReadsAttenuation(own) && !targetMtl.Contains(own))
                targetMtl.Add(own);
    }
}

void ShadowmapCheckPoint::AddShadowPoints()
{
    SetMtls();
    if (targetTrans.Count() > 0)
        return;
    // A turned body has a wider box.
    Transform* actor = GetTransform();
    // Turned by 45 degrees, a body 0.6 wide and 0.2 deep would get a box of about 0.57 both ways,
    // and its points would lie well off it. They are hung on the bones before the rotation is put
    // back, so they turn with the actor.
    const Quat rotation = actor->GetLocalRotation();
    actor->SetRotation(Quat(1, 0, 0, 0));
    MakePoints();
    actor->SetLocalRotation(rotation);
    if (targetTrans.Count() == 0)
        targetTrans.Add(actor);
}

void ShadowmapCheckPoint::MakePoints()
{
    // Trailing slashes are cut: "Root/Bone_all/" becomes "Root/Bone_all". A path of slashes alone
    // becomes empty, since npos + 1 is 0.
    Transform* bones = GetTransform()->Find(hpPath.substr(0, hpPath.find_last_not_of('/') + 1));
    if (!bones)
        return LogWrapper::LogError("AddShadowPoints cant find ", hpPath + " " + GetOwner()->GetName());
    const SkinnedRenderer* body = BodyOf(*GetOwner());
    if (!body)
        return;
    const Bounds box = body->GetBounds();
    Transform* anchor = AnchorIn(bones);
    for (const Vec3& offset : kPointOffsets) {
        Transform* point = m_OwnPoints.emplace_back(new SceneObject(PointName(targetTrans.Count())))->GetTransform();
        // With extents of (0.3, 0.9, 0.15) the offset (-0.6, -0.8, 1) lies (-0.18, -0.72, 0.15)
        // from the middle.
        point->SetPosition(box.m_Center + offset * box.m_Extents);
        point->SetParent(anchor);
        targetTrans.Add(point);
    }
}

void ShadowmapCheckPoint::OnFrame()
{
    FollowSun(); // the last one may have gone with its scene, or with the day
    for (int i = 0; m_previousAttenMtl && i < targetTrans.Count(); ++i) {
        const Ref<Transform> point = targetTrans.Get(i);
        // A point that is gone or has no finite position is passed over, and the material keeps
        // its last value.
        if (!point || !std::isfinite(glm::length(point->GetPosition())))
            continue;
        const Vec3 position = point->GetPosition();
        m_previousAttenMtl->Set(PointName(i), position);
        if (i > 0)
            continue;
        // The property takes a length, not a position: from (0, 0, 0) to (3, 0, 4) it gets 5. The
        // exchange hands out the old position while it stores the new one.
        if (const float moved = glm::distance(std::exchange(lastPos, position), position); std::isfinite(moved))
            m_previousAttenMtl->Set("_lastPos", moved);
    }
}

void ShadowmapCheckPoint::RemoveShadowPoints()
{
    for (const Ref<SceneObject>& point : std::exchange(m_OwnPoints, {}))
        Destroy(point.Get());
    targetTrans.Clear();
    // Scripts may have changed the list, and a clone's names the materials of its source until it starts.
    m_Readers.insert(m_Readers.end(), targetMtl.begin(), targetMtl.end());
    // Only materials that still hold this very pixel are cleared; one that has been given another
    // texture since keeps it.
    for (const Ref<Material>& material : std::exchange(m_Readers, {}))
        if (material && m_HistoryAtten && material->Get(kResult).To<Texture*>() == m_HistoryAtten.Get())
            material->Set(kResult, nullptr);
    targetMtl.Clear();
}

void ShadowmapCheckPoint::OnDestroy()
{
    Shader::SetGlobal("_1stAtten", 0);
    // This has to come before GiveBack(), as it compares the materials' texture with
    // m_HistoryAtten. The list goes next, before the texture and the material that it uses.
    RemoveShadowPoints();
    m_CommandBuffer.reset();
    m_HistoryAtten.GiveBack();
    Destroy(m_previousAttenMtl.Get());
}

void DescribeShadowmapCheckPoint()
{
    using S = ShadowmapCheckPoint;
    DescribeSharedList<Ref<Material>>("MaterialList");
    DescribeSharedList<Ref<Transform>>("TransformList");
    // hpPath is read only while points are made, so a later change has no effect on those that
    // exist.
    Describe<S, Component>("ShadowmapCheckPoint")
        .Data("targetMtl", &S::targetMtl)
        .Data("targetTrans", &S::targetTrans)
        .Data("hpPath", &S::hpPath)
        .Method("SetMtls", &S::SetMtls);
}
