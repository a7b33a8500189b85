/*
 * Runs the soft shadows along three camera events. Before culling it updates all casters, counts
 * those within the shadow distance and arranges for the scene's depth. Before rendering it picks
 * the visible casters, sizes the atlas, draws each into its tile at once and hooks a second
 * command list into the camera, which AfterRender takes out again. The first volume to register
 * sets this up and the last to leave tears it down. Both render steps depend on m_DoShadow, which
 * BeforeCull sets, so without a caster in range they do nothing.
 */
#include "src/render/shadows/volume_shadow_manager.h"

#include "engine/scene/component_faults.h"
#include "src/render/camera_wishes.h"
#include "src/render/quality/lod_manager.h"
#include "src/render/shaders/graphic_utli.h"
#include "src/render/shadows/depth_component.h"
#include "src/render/shadows/shadow_volume.h"
#include "src/render/shadows/volume_component.h"
#include "src/resource/resource_manager.h"

#include <algorithm>

using namespace tessel;

namespace K4V {

namespace {

using DepthType = VolumeShadowSetting::DepthType;

constexpr int kLeastItemRTSize = 32;
// The actor shader's highest level of detail is lowered while soft shadows are set up and raised
// again in Cleanup.
constexpr int kActorLodWithShadows = 200, kActorLod = 300;
constexpr CameraEvent kWhenSoftShadows = CameraEvent::BeforeForwardAlpha;

// One graphics chip is excluded by name even if it supports the depth format; it gets the pre-pass
// instead.
bool CanCopyDepth()
{
    return SystemInfo::Supports(RenderTextureFormat::Depth) && SystemInfo::GetGraphicsName() != "Mali-G72";
}

bool IsGameRunning()
{
    return Application::IsPlaying() && ResourceManager::HasInstance();
}

PropertyName Atlas()
{
    static const PropertyName s_Name = "_K4V_ShadowmapTex";
    return s_Name;
}

} // namespace

VolumeShadowManager& VolumeShadowManager::instance()
{
    static VolumeShadowManager s_Instance;
    return s_Instance;
}

void VolumeShadowManager::RegisterVolume(ShadowVolume* volume)
{
    m_Volumes.push_back(volume);
    if (m_Volumes.size() == 1)
        Setup();
}

// The pointer is dropped before the test, so the last volume to leave triggers the cleanup.
void VolumeShadowManager::UnRegisterVolume(ShadowVolume* volume)
{
    std::erase(m_Volumes, volume);
    if (m_Volumes.empty())
        Cleanup();
}

void VolumeShadowManager::Setup()
{
    m_Setting = setting();
    // Without the asset nothing is hooked up. Further volumes do not try again; that takes a list
    // that has been empty in between.
    if (!m_Setting)
        return WarnOfFault(*m_Volumes.front(),
                           "no actor casts a soft shadow without builtin/VolumeShadowSetting.asset");
    Camera::s_BeforeCull.Add({this, &VolumeShadowManager::BeforeCull});
    Camera::s_BeforeRender.Add({this, &VolumeShadowManager::BeforeRender});
    Camera::s_AfterRender.Add({this, &VolumeShadowManager::AfterRender});
    m_ShadowMapCmd.emplace("Shadow");
    m_ShadowRenderCmd.emplace("ShaodwRender");
    using Format = RenderTextureFormat;
    m_ShadowMapFormat = SystemInfo::Supports(Format::R16)      ? Format::R16
                        : SystemInfo::Supports(Format::RFloat) ? Format::RFloat
                                                               : Format::Default;
    // This changes the loaded asset itself, which VolumeShadowSetting::Load keeps, so later
    // readers see PrePass too.
    if (!CanCopyDepth())
        m_Setting->depthType = DepthType::PrePass;
    if (!IsGameRunning())
        return;
    m_ActorShader = GraphicUtli::FindFromBundle(kActorShader);
    if (m_ActorShader)
        m_ActorShader->SetMaxLod(kActorLodWithShadows);
    TakeSkinQualities();
}

// Read once in Setup, so a change of the level arrives with the next Setup. Without settings the
// fields keep their values, at first one bone for near and far alike.
void VolumeShadowManager::TakeSkinQualities()
{
    LODSetting* levels = LODManager::HasInstance() ? LODManager::Instance()->setting() : nullptr;
    if (!levels)
        return;
    const LODRenderSetting& now = levels->GetCurentSetting();
    m_MeshSkinLODDistance = now.MeshSkinLODDistance;
    m_LowSkinQuality = now.LowSkinQuality;
    m_HighSkinQuality = now.HighSkinQuality;
}

void VolumeShadowManager::Cleanup()
{
    // The listeners go first, since the callbacks use the command lists that are reset below.
    Camera::s_BeforeCull.Remove({this, &VolumeShadowManager::BeforeCull});
    Camera::s_BeforeRender.Remove({this, &VolumeShadowManager::BeforeRender});
    Camera::s_AfterRender.Remove({this, &VolumeShadowManager::AfterRender});
    m_ShadowMapCmd.reset();
    m_ShadowRenderCmd.reset();
    LeaveCamera();
    if (m_ActorShader)
        m_ActorShader->SetMaxLod(kActorLod);
}

// A camera that renders in the middle of the main one's pass changes nothing of it.
void VolumeShadowManager::BeforeCull(Camera* camera)
{
    if (!camera->HasMainTag()) {
        // m_Depth is held while the camera is served and is reset in LeaveCamera, so this happens
        // once for a camera that lost its tag.
        if (m_CurentMainCamera == camera && m_Depth) // it has lost the tag
            LeaveCamera();
        return;
    }
    UpdateVolume(*camera);
    m_DoShadow = m_InShadowDistanceCompCount > 0;
    // Called even without shadows, so that the depth copy is switched off and the wishes of the
    // last frame are replaced.
    PrepareDepth(*camera, m_DoShadow);
}

void VolumeShadowManager::UpdateVolume(const Camera& camera)
{
    const Vec3 eye = camera.GetTransform()->GetPosition();
    // Skin qualities are set before the settings are looked at, so they follow the distance even
    // while soft shadows are disabled.
    const bool setsSkins = IsGameRunning();
    for (VolumeComponent* caster : m_VolumeComponents) {
        caster->Reset();
        caster->CalculateDistance(eye);
        if (setsSkins)
            caster->SetMeshSkinLOD(caster->Distance() > m_MeshSkinLODDistance ? m_LowSkinQuality : m_HighSkinQuality);
    }
    m_InShadowDistanceCompCount = 0;
    // Leaving with a count of 0 keeps m_DoShadow false. The later steps rely on that when they use
    // m_Setting without a test.
    if (!m_Setting || !m_Setting->enable)
        return;
    for (VolumeComponent* caster : m_VolumeComponents) {
        if (!caster->volumeRender || caster->Distance() > m_Setting->shadowDistance)
            continue;
        // All volumes are offered before the box is built, because a later one may still replace
        // the choice.
        for (ShadowVolume* volume : m_Volumes)
            caster->PushVolume(volume);
        // Counts casters in range, whether or not they find a volume, so the atlas may turn out
        // empty.
        ++m_InShadowDistanceCompCount;
        caster->UpdateVolume();
    }
}

void VolumeShadowManager::PrepareDepth(Camera& camera, bool isOn)
{
    SceneObject* owner = camera.GetOwner();
    if (m_CurentMainCamera != &camera) {
        DestroyNow(m_DepthComponent.Get());
        m_CurentMainCamera = &camera;
    }
    // A component that the camera already has is used first. One that is added here is also
    // remembered as our own, and LeaveCamera destroys only that one.
    if (!m_DepthComponent)
        m_DepthComponent = owner->Get<DepthComponent>();
    if (!m_DepthComponent)
        m_DepthComponent = m_OwnDepthComponent = owner->Add<DepthComponent>();
    m_DepthComponent->SetDepthRTFormat(m_ShadowMapFormat);

    // The depth comes one way or the other: the copy enables the component and turns multisampling
    // off, the pre-pass asks the camera for its depth. m_Setting is read only when isOn is true,
    // as it may be null otherwise.
    const bool copies = isOn && m_Setting->depthType == DepthType::DepthCopy;
    m_DepthComponent->SetEnabled(copies);
    m_NoMsaa = copies ? CameraWishes::Msaa[camera].Want(false) : nullptr;
    m_Depth = isOn && !copies ? CameraWishes::Depth[camera].Want({.m_Needed = DepthMode::Depth})
                              : CameraWishes::Depth[camera].Want({.m_Replaces = true});
}

void VolumeShadowManager::LeaveCamera()
{
    m_DoShadow = false;
    m_Depth.reset();
    m_NoMsaa.reset();
    DestroyNow(m_OwnDepthComponent.Get());
    if (m_DepthComponent) // nobody else would: it would keep three textures of the screen's size for nothing
        m_DepthComponent->SetEnabled(false);
}

void VolumeShadowManager::BeforeRender(Camera* camera)
{
    if (!Serves(camera))
        return;
    // Each step needs the one before: the count gives the tiles, the tiles give the places in the
    // atlas, and the image is drawn with both.
    UpdateVisibleVolume();
    UpdateShadowRTInfo();
    RenderShadowMap();
    DrawShadow(*camera);
}

void VolumeShadowManager::UpdateVisibleVolume()
{
    m_VisibleVolumeComponents.fill(nullptr);
    m_VisibleCount = 0;
    for (VolumeComponent* caster : m_VolumeComponents) {
        // The casters are taken in the order of their registration until the array is full.
        if (m_VisibleCount == k_MaxShadowVolumeCount)
            break;
        // Its volume may have ended while the camera was culling.
        if (caster->isCanCastShadow && caster->InVolume() && caster->Distance() <= m_Setting->shadowDistance &&
            caster->volumeRender && caster->IsVisable())
            m_VisibleVolumeComponents[m_VisibleCount++] = caster;
    }
}

void VolumeShadowManager::UpdateShadowRTInfo()
{
    // An itemRTSize of 20 becomes 32 and one of 1000 becomes 512.
    m_VolumeRTSize = std::clamp(m_Setting->itemRTSize, kLeastItemRTSize, k_MaxItemRTSize);
    m_TileCount = 1;
    // The tiles a side double until all casters fit: five of them need 4 a side, since 2 give only
    // four tiles. With tiles of 256 the atlas is 1024 wide. No caster still means one tile.
    while (m_TileCount * m_TileCount < m_VisibleCount)
        m_TileCount *= 2;
    m_ShadowmapRTSize = m_VolumeRTSize * m_TileCount;
}

Rect VolumeShadowManager::TileOf(int slot) const
{
    const float edge = static_cast<float>(m_VolumeRTSize);
    // Slots fill row by row. With 4 tiles a side of 256 pixels, slot 5 is column 1, row 1, at
    // (256, 256).
    const Vec2 corner = Vec2(slot % m_TileCount, slot / m_TileCount) * edge;
    return {corner.x, corner.y, edge, edge};
}

void VolumeShadowManager::RenderShadowMap()
{
    CommandBuffer& list = *m_ShadowMapCmd;
    list.Clear();
    list.TakeTexture(Atlas(), {m_ShadowmapRTSize, m_ShadowmapRTSize, 0, m_ShadowMapFormat});
    list.SetTarget(Atlas(), LoadAction::DontCare, StoreAction::Store);
    list.ClearTarget(false, true, Color::Clear());
    for (int slot = 0; slot < m_VisibleCount; ++slot) {
        const VolumeComponent& caster = *m_VisibleVolumeComponents[slot];
        list.SetView(caster.viewMatrix);
        list.SetProjection(caster.projectMatrix);
        list.SetViewport(TileOf(slot));
        caster.DrawShadowMap(list);
    }
    // Runs at once instead of waiting in the camera's queue, so the atlas is filled before the
    // image reads it.
    list.ExecuteNow();
}

void VolumeShadowManager::DrawShadow(Camera& camera)
{
    static const PropertyName s_Tile = "_K4V_ShadowmapTex_ST", s_WorldToProjector = "_K4V_WorldToProjector";
    CommandBuffer& list = *m_ShadowRenderCmd;
    list.Clear();
    for (int slot = 0; slot < m_VisibleCount; ++slot) {
        const VolumeComponent& caster = *m_VisibleVolumeComponents[slot];
        const Rect tile = TileOf(slot);
        // Scale and offset of the tile as fractions of the atlas: a tile of 256 at (256, 256) in
        // 1024 gives 0.25 four times.
        list.SetGlobal(s_Tile, Vec4(tile.width, tile.height, tile.x, tile.y) / static_cast<float>(m_ShadowmapRTSize));
        // The same view and projection that filled the tile lead from the world back into it. Both
        // globals are recorded before the caster's draws, as the next slot overwrites them.
        list.SetGlobal(s_WorldToProjector, Camera::GpuProjection(caster.projectMatrix, false) * caster.viewMatrix);
        caster.DrawShadow(list);
    }
    // The camera gets a pointer to the list, which therefore has to stay alive and unchanged until
    // AfterRender.
    camera.AddCommands(kWhenSoftShadows, &list);
}

void VolumeShadowManager::AfterRender(Camera* camera)
{
    if (!Serves(camera))
        return;
    // Added anew in each frame, so without the removal the list would pile up in the camera.
    camera->RemoveCommands(kWhenSoftShadows, &*m_ShadowRenderCmd);
    // Emptied first, or the run below would draw the whole atlas again before giving it back.
    m_ShadowMapCmd->Clear();
    m_ShadowMapCmd->GiveBack(Atlas());
    m_ShadowMapCmd->ExecuteNow();
}

} // namespace K4V
