/*
 * Draws the outline in two stages for a rendering of its camera. Before the culling, one list is
 * executed at once and draws the silhouettes into the mask; a second one, attached to the camera,
 * later blurs the mask and composes it with the image. Children are gathered in OnFrame when
 * marked dirty and held by handles, so one destroyed in between is skipped. A single material, fed
 * in OnFrame, serves the skeletons, the blur and the composition, while renderer slots use
 * silhouette materials of their own. OnDisable gives up the materials and the mask, and they are
 * made anew when needed.
 */
#include "src/effects/blur/outline_component.h"

#include "src/effects/blur/blur_steps.h"
#include "src/ui/core/models/ui_3d_module.h"

using namespace tessel;

namespace {

constexpr const char* kShader = "Hidden/K4V/OutLine-EF";
// Passed on as pass numbers, so the order must match the passes of the shader.
enum ShaderPass { Silhouette, BlurThere, BlurBack, Composite };

template <class T>
std::vector<Ref<T>> AllBelow(SceneObject& object)
{
    const std::vector<T*> found = object.AllInChildren<T>();
    return {found.begin(), found.end()};
}

template <class T>
bool IsActive(const Ref<T>& component)
{
    return component && component->GetOwner()->IsActiveInHierarchy();
}

} // namespace

void OutlineComponent::OnEnable()
{
    Camera::s_BeforeCull.Add({this, &OutlineComponent::OnBeforeCull});
    Camera::s_AfterRender.Add({this, &OutlineComponent::OnAfterRender});
    NeedMaterial(m_RendMaterial, kShader);
    OnFrame(); // it may be drawn before its first frame step
    renderCamera = m_CustomCamera ? m_CustomCamera.Get() : Camera::Main();
    if (renderCamera)
        renderCamera->SetForceIntoTexture(true);
}

void OutlineComponent::OnFrame()
{
    if (m_IsDirty)
        UpdateRenders();
    if (!m_RendMaterial)
        return;
    m_RendMaterial->Set("_OutLineSize", outlineSize);
    // A NaN compares as false and so becomes 0, like a negative value.
    m_RendMaterial->Set("_OutLineIntensity", intensity > 0 ? intensity : 0);
    m_RendMaterial->SetKeyword("K4V_OT_BLEND", blendType == BlendType::Blend);
}

void OutlineComponent::OnDisable()
{
    Camera::s_BeforeCull.Remove({this, &OutlineComponent::OnBeforeCull});
    Camera::s_AfterRender.Remove({this, &OutlineComponent::OnAfterRender});
    m_OutlineCmd.Detach();
    m_OutlineCmd.Clear();
    maskRT.Drop();
    DestroyAndForget(m_RendMaterial);
    KeepSilhouettes(0);
    // Asked after the component's own list is off the camera. While lists of others remain, the
    // camera stays forced into its texture.
    if (renderCamera && !CommandBufferUtility::HaveCustomCommandBuffers(renderCamera.Get()))
        renderCamera->SetForceIntoTexture(false);
}

void OutlineComponent::UpdateRenders()
{
    m_Renders = AllBelow<Renderer>(*GetOwner());
    std::erase_if(m_Renders, [](const Ref<Renderer>& one) { return dynamic_cast<ParticleRenderer*>(one.Get()); });
    m_Skeletons = AllBelow<SkeletonGraphic>(*GetOwner());
    m_MultiObjSkeletons = AllBelow<SkeletonMultiGraphic>(*GetOwner());
    m_IsDirty = false;
}

void OutlineComponent::OnBeforeCull(Camera* camera)
{
    // A custom camera is matched by itself; the tag and the 3D view matter just while there is
    // none.
    if (m_CustomCamera ? m_CustomCamera != camera : !camera->HasMainTag() || UI3DModuleBase::Holds(*GetOwner()))
        return;
    if (renderCamera != camera) {
        renderCamera = camera;
        renderCamera->SetForceIntoTexture(true);
    }
    // Negated rather than written as <= 0, so that a NaN stops here too.
    if (!(intensity * outlinColor.a > 0) || !m_RendMaterial || !m_RendMaterial->GetShader())
        return;
    // The mask comes first, since RecordOutline takes the size of its small textures from it.
    DrawMask(*camera);
    RecordOutline(*camera);
    m_OutlineCmd.Attach(*camera, CameraEvent::AfterForwardAlpha);
}

void OutlineComponent::OnAfterRender(Camera* camera)
{
    if (camera == m_OutlineCmd.AttachedTo())
        m_OutlineCmd.Detach();
}

void OutlineComponent::DrawMask(const Camera& camera)
{
    TextureDescription size = BlurSteps::Size(camera.GetPixelWidth(), camera.GetPixelHeight(), downSample);
    size.m_Format = RenderTextureFormat::Rgba32;
    maskRT.Ensure(size, "OutlineMask");
    m_RendMaterial->Set("_ScreenOutLineColor", outlinColor);

    CommandBuffer list("OutlineComponent");
    list.SetView(camera.GetWorldToCamera());
    list.SetProjection(Camera::GpuProjection(camera.GetProjection(), true));
    // The old contents need not be loaded, as the clear below overwrites both colour and depth.
    list.SetTarget(maskRT.Get(), LoadAction::DontCare, StoreAction::Store);
    list.ClearTarget(true, true, Color::Black());
    RecordRenderers(list);
    RecordSkeletons(list);
    list.ExecuteNow();
}

// Each slot of a visible renderer takes a place in the list of silhouette materials. Four slots of
// which the first is empty take the places 0 to 3, though the empty one draws nothing. Materials
// from the final count on are destroyed at the end, before the list runs; it does not use them, as
// its draws were recorded with lower places.
void OutlineComponent::RecordRenderers(CommandBuffer& list)
{
    size_t place = 0; // empty slots count too
    for (const Ref<Renderer>& renderer : m_Renders)
        if (IsActive(renderer) && renderer->GetEnabled())
            for (int slot = 0; slot < std::ssize(renderer->GetSharedMaterials()); ++slot)
                RecordSlot(list, *renderer, slot, place++);
    KeepSilhouettes(place);
}

void OutlineComponent::RecordSlot(CommandBuffer& list, Renderer& renderer, int slot, size_t place)
{
    Material* own = renderer.GetSharedMaterials()[slot].Get();
    if (!own)
        return;
    // A material that clips and has an outline pass of its own draws the silhouette itself; its
    // place then needs no material.
    if (const int pass = own->FindPass("OutLine"); pass >= 0 && own->Has("_Clip"))
        return list.Draw(&renderer, own, slot, pass);
    if (place >= m_RendMaterialList.size())
        m_RendMaterialList.resize(place + 1);
    // One material for each place: the list runs after all slots are recorded, so with a shared
    // one the draws would all show the values set last.
    Material& silhouette = NeedMaterial(m_RendMaterialList[place], kShader);
    silhouette.SetValues({}); // of whoever had this place before a renderer was hidden
    SyncMats(*own, silhouette);
    silhouette.Set("_ScreenOutLineColor", outlinColor);
    list.Draw(&renderer, &silhouette, slot, Silhouette);
}

// A material with a "_Clip" of 0.5 is cut at 0.5 by its "_MainTex"; one without "_Clip" is cut at
// the component's cutoff by its "_Albedo".
void OutlineComponent::SyncMats(const Material& from, Material& to) const
{
    const bool clips = from.Has("_Clip");
    to.SetKeyword("K4V_ALPHA_CUTOFF", clips);
    to.Set("_Cutoff", clips ? from.Get("_Clip") : ShaderValue(cutoff));
    if (const char* picture = clips ? "_MainTex" : "_Albedo"; from.Has(picture))
        to.Set("_MainTex", from.Get(picture));
    if (from.Has("_CullMode")) { // the mask is drawn upside down, which swaps front, 1, and back, 2
        const float mode = from.Get("_CullMode").To<float>();
        // Back, 2, becomes 3 - 2 = 1 and front, 1, becomes 2, while 0 stays 0.
        to.Set("_CullMode", mode > 0 ? 3 - mode : 0);
    }
}

// Shrinks the list but does not lengthen it; a count of 0 gives up all silhouettes.
void OutlineComponent::KeepSilhouettes(size_t count)
{
    for (; m_RendMaterialList.size() > count; m_RendMaterialList.pop_back())
        Destroy(m_RendMaterialList.back().Get());
}

void OutlineComponent::RecordSkeletons(CommandBuffer& list)
{
    auto draw = [&](const Component& graphic, Mesh* mesh, Texture* picture) {
        PropertyBlock values; // with the draw: each clips by its own picture
        values.Set("_MainTex", picture);
        for (int part = 0; mesh && part < mesh->SubMeshCount(); ++part)
            list.Draw(mesh, graphic.GetTransform()->GetLocalToWorld(), m_RendMaterial.Get(), part, Silhouette, values);
    };
    for (const Ref<SkeletonGraphic>& graphic : m_Skeletons)
        if (IsActive(graphic))
            draw(*graphic, graphic->GetLastMesh(), graphic->MainTexture());
    for (const Ref<SkeletonMultiGraphic>& graphic : m_MultiObjSkeletons)
        if (IsActive(graphic))
            for (const SkeletonData::Piece& piece : graphic->GetLastPieces())
                if (piece.m_Material)
                    draw(*graphic, piece.m_Mesh.Get(), piece.m_Material->GetMainTexture());
}

void OutlineComponent::RecordOutline(const Camera& camera)
{
    static const PropertyName copy = "_K4VScreenCopyTexture", blurred = "_TempTarget1", scratch = "_TempTarget2";
    TextureDescription full = BlurSteps::Size(camera.GetPixelWidth(), camera.GetPixelHeight());
    const bool isHdr = camera.GetAllowHdr() && SystemInfo::Supports(RenderTextureFormat::Rgb111110Float);
    full.m_Format = isHdr ? RenderTextureFormat::Rgb111110Float : RenderTextureFormat::Rgba32;
    TextureDescription small{maskRT->GetWidth(), maskRT->GetHeight()};
    small.m_Filter = FilterMode::Point;
    Material* material = m_RendMaterial.Get();
    material->Set("_OutLineTex", maskRT.Get());

    CameraCommands& list = m_OutlineCmd;
    list.Clear();
    list.TakeTexture(copy, full);
    list.SetTarget(copy, LoadAction::DontCare);
    // The composition writes to the camera's image and cannot read it at the same time, hence the
    // copy.
    list.Blit(RenderTarget::Camera(), copy);
    list.TakeTexture(blurred, small);
    list.TakeTexture(scratch, small);
    // The mask is copied so that the blur leaves it sharp for "_OutLineTex". Each step goes there
    // and back, so the result ends in the same texture whatever the number of steps, even with
    // none.
    list.Blit(maskRT.Get(), blurred);
    for (int step = 0; step < BlurSteps::Count(blurNum); ++step) {
        list.Blit(blurred, scratch, material, BlurThere);
        list.Blit(scratch, blurred, material, BlurBack);
    }
    list.Blit(copy, RenderTarget::Camera(), material, Composite);
    for (const PropertyName name : {copy, blurred, scratch})
        list.GiveBack(name);
}

void DescribeOutlineComponent()
{
    using O = OutlineComponent;
    Describe<O::BlendType>("BlendType").Constant("Add", O::BlendType::Add).Constant("Blend", O::BlendType::Blend);
    Describe<O, Component>("OutlineComponent")
        .Data("downSample", &O::downSample)
        .Data("blurNum", &O::blurNum)
        .Data("outlinColor", &O::outlinColor)
        .Data("intensity", &O::intensity)
        .Data("outlineSize", &O::outlineSize)
        .Data("blendType", &O::blendType)
        .Data("m_CustomCamera", &O::m_CustomCamera)
        .Data("cutoff", &O::cutoff)
        .Method("SetDirty", &O::SetDirty);
}
