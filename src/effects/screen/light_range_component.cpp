/*
 * Draws a renderer's shape into a small mask just before the main camera culls, then redraws that
 * camera's image through a material that reads the mask. OnEnable sets up both materials and the
 * redraw; RenderMaskMap refreshes the mask each time the camera is about to draw. The range
 * material links the two halves: one sets its mask texture, the other blits with it.
 */
#include "src/effects/screen/light_range_component.h"

#include "engine/scene/one_per_object.h"
#include "src/render/shaders/graphic_utli.h"

using namespace tessel;

void LightRangeComponent::OnCreate()
{
    EndIfSecond(this);
}

void LightRangeComponent::OnEnable()
{
    Camera::s_BeforeCull.Add({this, &LightRangeComponent::RenderMaskMap});
    renderCamera = Camera::Main();
    m_SelfRender = GetOwner()->Get<Renderer>();
    if (!renderCamera || !m_SelfRender)
        return;
    SetUpMask();
    SetUpRange();
    // Off, so that the shape itself does not appear in the scene; the mask pass draws it by an
    // explicit command.
    m_SelfRender->SetEnabled(false);
}

void LightRangeComponent::SetUpMask()
{
    if (Shader* shader = GraphicUtli::Find("Unlit/Texture"))
        m_RendMaskMaterial = new Material(shader);
}

void LightRangeComponent::SetUpRange()
{
    Shader* shader = GraphicUtli::Find("Hidden/K4V/LightRange-EF");
    if (!shader)
        return;
    m_RangeLightMaterial = new Material(shader);
    m_CommandBuffer.Start(*renderCamera, RenderTextureFormat::Default,
                          [this](CommandBuffer& commands, PropertyName copy, const TextureDescription&) {
                              commands.Blit(copy, RenderTarget::Camera(), m_RangeLightMaterial.Get(), 0);
                          });
}

void LightRangeComponent::RenderMaskMap(Camera* camera)
{
    // The event comes for other cameras too. The second test also covers an enable that stopped
    // early or found no mask shader.
    if (renderCamera != camera || !m_RendMaskMaterial)
        return;
    // A quarter of the camera's width and height: 1920 by 1080 gives 480 by 270. Asked for on each
    // draw, since the camera's size may change.
    maskRT.Ensure({camera->GetPixelWidth() >> 2, camera->GetPixelHeight() >> 2, 0, RenderTextureFormat::R8},
                  "LightRangeMask");
    m_MaskCommandBuffer.Clear();
    // These commands run outside the camera's own rendering, so they have to bring its view and
    // projection with them.
    m_MaskCommandBuffer.SetView(camera->GetWorldToCamera());
    m_MaskCommandBuffer.SetProjection(Camera::GpuProjection(camera->GetProjection(), false));
    // The old content need not be loaded, as the next command clears the whole target.
    m_MaskCommandBuffer.SetTarget(maskRT.Get(), LoadAction::DontCare, StoreAction::Store);
    m_MaskCommandBuffer.ClearTarget(true, true, Color::Black());
    if (m_SelfRender)
        m_MaskCommandBuffer.Draw(m_SelfRender.Get(), m_RendMaskMaterial.Get());
    // Run at once, so the mask is finished before the camera's image is redrawn through it.
    m_MaskCommandBuffer.ExecuteNow();
    if (m_RangeLightMaterial)
        m_RangeLightMaterial->Set("_MaskTex", maskRT.Get());
}

void LightRangeComponent::OnDisable()
{
    Camera::s_BeforeCull.Remove({this, &LightRangeComponent::RenderMaskMap});
    // The redraw uses the range material, so it stops before that is destroyed.
    m_CommandBuffer.Stop();
    m_MaskCommandBuffer.Clear();
    maskRT.Drop();
    DestroyNow(m_RangeLightMaterial.Get());
    DestroyNow(m_RendMaskMaterial.Get());
}

void DescribeLightRangeComponent()
{
    Describe<LightRangeComponent, Component>("LightRangeComponent");
}
