/*
 * Joins rendering to the engine: RegisterRender describes its types, hooks camera drawing and
 * texture return into stages of the frame, and leaves Reset to run when the engine stops. The
 * state that Reset clears is static and would otherwise outlast the stop.
 */
#include "engine/render/register.h"

#include "engine/render/camera.h"
#include "engine/render/culling_group.h"
#include "engine/render/gpu.h"
#include "engine/render/light.h"
#include "engine/render/lightmaps.h"
#include "engine/render/material.h"
#include "engine/render/mesh_collider.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "engine/render/volume.h"
#include "engine/scene/engine.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_state.h"

namespace tessel {

namespace {

// Source is the active target, and the area is packed as x, y, width, height: 64 by 32 pixels at
// the origin give (0, 0, 64, 32). Without a record nothing is noted.
void NoteReadPixels(const Texture& into, Rect area)
{
    if (RenderRecord* record = Gpu::Record(RenderCommand::ReadPixels)) {
        record->m_Source = Gpu::NoteOfActive();
        record->m_Target = TextureNote::Of(&into);
        record->m_Value = Vec4(area.x, area.y, area.width, area.height);
    }
}

void ReturnTextures()
{
    Gpu::EndFrame();
    RenderTexture::TrimPool();
}

void Reset()
{
    Gpu::Now() = {};
    RenderTexture::ClearPool();
    Shader::ResetGlobals();
    Quality::Reset();
    Lightmaps::Reset();
    Lightmaps::s_OnOtherScene.Clear();
    // This also drops the Lightmaps::Reset that RegisterRender adds.
    SceneState::s_Reset.Clear();
    Camera::s_BeforeCull.Clear();
    Camera::s_BeforeRender.Clear();
    Camera::s_AfterRender.Clear();
    RenderLog::s_On = false;
    RenderLog::s_Records.clear();
}

} // namespace

void RegisterRender()
{
    DescribePropertyBlock();
    DescribeShaders();
    DescribeMaterial();
    DescribeMesh();
    DescribeMeshCollider();
    DescribeRenderTexture();
    DescribeRenderLog();
    DescribeCommandBuffer();
    DescribeCamera();
    DescribeRenderers();
    DescribeCullingGroup();
    DescribeLight();
    DescribeLightmaps();
    DescribeQuality();
    DescribeVolumes();
    // An assignment, so it replaces an earlier handler, while s_Reset below is added to.
    Texture::s_OnReadPixels = NoteReadPixels;
    Frame::Hook(Frame::Cameras, Camera::RenderAll);
    Frame::Hook(Frame::Destruction, ReturnTextures);
    SceneState::s_Reset.Add(&Lightmaps::Reset);
    Engine::AtStop(Reset);
}

} // namespace tessel
