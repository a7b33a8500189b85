/*
 * UpdateAllRender flattens the targets into a queue with one entry for each material slot. Before
 * a camera renders, RenderTargetDepth checks the queue against the main camera's view, records a
 * command buffer, executes it at once and publishes the texture to shaders. Entries refer to
 * objects that may be destroyed in the meantime, so they are checked again at each use.
 */
#include "src/render/shadows/water_depth_cmd.h"

#include "engine/scene/scene_object.h"

#include <algorithm>

using namespace tessel;

namespace {

// A mask by layer number: layers 0 and 22 pass, an object on layer 5 is left out.
constexpr int kLayers = 1 << 0 | 1 << 22; // those of the scenes' solid things

bool IsInSight(const Renderer* renderer, const Frustum& frustum)
{
    return renderer && renderer->IsVisible() && IsInside(frustum, renderer->GetBounds());
}

// Needs a living renderer, so callers ask IsInSight first. Measures to the object's position, not
// to its bounds.
float DistanceOf(const RenderObject& entry, Vec3 eye)
{
    return glm::distance(entry.renderer()->GetTransform()->GetPosition(), eye);
}

} // namespace

void WaterDepthCmd::OnEnable()
{
    UpdateAllRender();
    Camera::s_BeforeRender.Add({this, &WaterDepthCmd::RenderTargetDepth});
}

void WaterDepthCmd::OnDisable()
{
    Camera::s_BeforeRender.Remove({this, &WaterDepthCmd::RenderTargetDepth});
}

// The camera handler stays registered. With both lists empty, RenderTargetDepth returns before it
// would take a texture again.
void WaterDepthCmd::OnDestroy()
{
    m_TargetObjectList.clear();
    m_DepthRenderQueue.clear();
    m_CommandBuffer.Clear();
    m_DepthRT.GiveBack();
}

void WaterDepthCmd::AddTarget(SceneObject* target)
{
    if (target && std::ranges::count(m_TargetObjectList, target, &Ref<SceneObject>::Get) == 0)
        m_TargetObjectList.emplace_back(target);
}

void WaterDepthCmd::RemoveTarget(SceneObject* target)
{
    std::erase(m_TargetObjectList, target);
}

void WaterDepthCmd::UpdateAllRender()
{
    m_DepthRenderQueue.clear();
    // Destroyed targets must go first, as the loop below dereferences each one.
    std::erase(m_TargetObjectList, nullptr);
    // Inactive parts are collected as well, so one that is switched on later is drawn without
    // another update.
    for (const Ref<SceneObject>& target : m_TargetObjectList)
        for (const Transform* part : target->AllInChildren<Transform>(true)) {
            Renderer* renderer = part->GetOwner()->Get<Renderer>();
            if (!renderer || !HasLayer(kLayers, part->GetOwner()->GetLayer()))
                continue;
            for (int slot = 0; slot < std::ssize(renderer->GetSharedMaterials()); ++slot)
                if (const Ref<Material>& material = renderer->GetSharedMaterials()[slot])
                    m_DepthRenderQueue.push_back({renderer, material, slot});
        }
}

void WaterDepthCmd::RenderTargetDepth(Camera* camera)
{
    if (!camera || !camera->HasMainTag())
        return;
    const Frustum frustum = camera->GetFrustum();
    const Vec3 eye = camera->GetTransform()->GetPosition();
    // Strictly nearer here, while RecordDraws also accepts the exact distance: at 200 a renderer
    // is drawn along with others but does not start the pass alone.
    if (std::ranges::none_of(m_DepthRenderQueue, [&](const RenderObject& entry) {
            return IsInSight(entry.renderer(), frustum) && DistanceOf(entry, eye) < m_renderDistance;
        }))
        return;
    // Taken when first needed and kept until OnDestroy, so a new m_RTSize has no effect while the
    // texture is held.
    if (!m_DepthRT)
        m_DepthRT = PooledTexture(ForThisDevice({m_RTSize, m_RTSize, 24, RenderTextureFormat::Depth}), "WaterDepth");
    m_CommandBuffer.Clear();
    m_CommandBuffer.SetTarget(m_DepthRT.Get());
    m_CommandBuffer.ClearTarget(true, true, Color::Clear());
    m_CommandBuffer.SetGlobal("tessel_LightShadowBias", Vec4(0)); // the passes are those of shadows, which shift by it
    m_CommandBuffer.SetView(camera->GetWorldToCamera());
    m_CommandBuffer.SetProjection(camera->GetProjection());
    RecordDraws(frustum, eye);
    m_CommandBuffer.ExecuteNow();
    Shader::SetGlobal("_WaterDepthTex", m_DepthRT.Get());
}

void WaterDepthCmd::RecordDraws(const Frustum& frustum, Vec3 eye)
{
    for (const RenderObject& entry : m_DepthRenderQueue) {
        if (!entry.material() || !IsInSight(entry.renderer(), frustum) || DistanceOf(entry, eye) > m_renderDistance)
            continue;
        // A material without this pass yields a negative number and is skipped; 0 is a valid pass.
        if (const int pass = entry.material()->FindPass("ShadowCaster"); pass >= 0)
            m_CommandBuffer.Draw(entry.renderer(), entry.material(), entry.index(), pass);
    }
}

void DescribeWaterDepthCmd()
{
    using W = WaterDepthCmd;
    Describe<W, Component>("WaterDepthCmd")
        .Data("m_TargetObjectList", &W::m_TargetObjectList)
        .Data("m_RTSize", &W::m_RTSize)
        .Data("m_renderDistance", &W::m_renderDistance)
        .Method("AddTarget", &W::AddTarget)
        .Method("RemoveTarget", &W::RemoveTarget)
        .Method("UpdateAllRender", &W::UpdateAllRender)
        .Method("RenderTargetDepth", &W::RenderTargetDepth)
        .Method("OnDestroy", &W::OnDestroy);
}
