/*
 * Draws several cameras into one new texture, one after another, and blurs the result before
 * handing it out. The cameras are first filtered, then all aimed at the texture, then drawn, then
 * given back their former state. The loops must keep that order: the aspect to give back is read
 * before a camera is aimed, and the blur waits for the last picture. The blur material is kept in
 * a static and shared by all calls.
 */
#include "src/effects/blur/k4v_ui_blur.h"

#include "engine/scene/scene_object.h"
#include "src/effects/blur/blur_steps.h"
#include "src/render/camera_wishes.h"
#include "src/render/postfx/graphics_utils.h"
#include "src/render/shaders/graphic_utli.h"

using namespace tessel;

namespace {

Ref<Material> s_Mat;

struct CameraParam {
    Ref<Camera> camera;
    float aspect; // that it gets back
    Wish m_NoHeadBar;
};

std::vector<CameraParam> Choose(const std::vector<Ref<Camera>>& cameras)
{
    std::vector<CameraParam> kept;
    // A camera listed twice is kept once, so it is drawn and given back once. Its own aspect is
    // saved here, before Aim overrides it.
    for (const Ref<Camera>& camera : cameras)
        if (camera && camera->GetEnabled() && !camera->GetTarget() &&
            std::ranges::count(kept, camera, &CameraParam::camera) == 0)
            kept.push_back({camera, camera->GetOwnAspect(), nullptr});
    return kept;
}

RenderTexture* CreateRenderTexture(int32_t width, int32_t height, const ResRequestPtr& shaderResRequest)
{
    // A material that still lacks its shader looks for it again at each call. The request counts
    // only while there is no material at all.
    if (s_Mat && !s_Mat->GetShader()) // which may have come since
        s_Mat->SetShader(GraphicUtli::FindFromBundle(BlurSteps::kShader));
    if (!s_Mat && shaderResRequest)
        s_Mat = shaderResRequest->ObjAs<Material>();
    TextureDescription description = BlurSteps::Size(width, height);
    // The cameras draw straight into this texture, so it needs depth.
    description.m_DepthBits = 24;
    return new RenderTexture(description);
}

void Aim(CameraParam& one, RenderTexture* target)
{
    const float aspect = one.camera->GetAspect(); // the picture is squeezed into the target, not cut
    one.camera->SetTarget(target);
    one.camera->SetAspect(aspect);
    if (LayerByName("HeadBar") > 0)
        one.m_NoHeadBar = CameraWishes::Layers[*one.camera].Want({.m_Off = LayerMask("HeadBar")});
}

// A bare twin stands in for the main camera, whose effects and shadows are not worth drawing for a blur.
void Render(Camera& camera)
{
    if (!camera.HasMainTag())
        return camera.Render();
    auto* object = new SceneObject("temp");
    auto* twin = object->Add<Camera>();
    // Disabled, so that it draws by the call below and not along with the scene.
    twin->SetEnabled(false);
    twin->SetTarget(camera.GetTarget());
    CopyCameraSettings(camera, *twin);
    twin->SetDepth(camera.GetDepth());
    twin->SetCullingMask(camera.GetCullingMask());
    twin->Render();
    twin->SetTarget(nullptr);
    Destroy(object);
}

} // namespace

RenderTexture* K4VUIBlur::CaptureScreenshot(const std::vector<Ref<Camera>>& cameras, int32_t width, int32_t height,
                                            int32_t blurTimes, const ResRequestPtr& shaderResRequest)
{
    std::vector<CameraParam> kept = Choose(cameras);
    const Ref<RenderTexture> target = CreateRenderTexture(width, height, shaderResRequest);
    for (CameraParam& one : kept)
        Aim(one, target.Get());
    for (const CameraParam& one : kept)
        if (one.camera) // whoever heard the camera before it may have ended it
            Render(*one.camera);
    for (const CameraParam& one : kept)
        if (one.camera) {
            one.camera->SetTarget(nullptr);
            one.camera->SetAspect(one.aspect);
        }
    // A handle reads as null once its object is gone, and the texture may be ended while the
    // cameras draw.
    if (target)
        BlurSteps::Run(*target, NeedMaterial(s_Mat, BlurSteps::kShader), blurTimes, 1);
    return target.Get();
}

void DescribeK4VUIBlur()
{
    Describe<K4VUIBlur>("K4VUIBlur")
        .Static("CaptureScreenshot", &K4VUIBlur::CaptureScreenshot, Defaults(nullptr))
        .Static("ReleaseRenderTexture", &K4VUIBlur::ReleaseRenderTexture);
}
