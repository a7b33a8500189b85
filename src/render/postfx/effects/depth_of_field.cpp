/*
 * Renders the circle of confusion for each pixel, averages it with former frames if there is
 * temporal antialiasing, and filters the image by it at half size in three passes. The uber
 * material gets both textures and the lens values. They are read after Prepare has returned, so it
 * doesn't release them. The averaged circles live in m_CoCHistory from frame to frame.
 */
#include "src/render/postfx/effects/depth_of_field.h"

#include "src/render/postfx/effects/antialiasing.h"
#include "src/render/postfx/effects/builtin_debug_views.h"

using namespace tessel;

namespace {

// Four bokeh passes lie between kBokehSmall and kPostfilter, one for each KernelSize in the order
// of that enum. A new size needs a pass here and an entry in kKernelPixels.
enum FocusPass { kCoC, kCoCHistory, kPrefilter, kBokehSmall, kPostfilter = kBokehSmall + 4 };
constexpr float kFilmHeight = 0.024f;             // metres: a 35 mm camera
constexpr float kKernelPixels[] = {6, 9, 12, 16}; // the widest blur that each kernel covers without gaps

} // namespace

float DepthOfFieldComponent::FocalLength() const
{
    if (!settings().useCameraFov)
        return Within(settings().focalLength, 1, 1000) / 1000;
    // Half the film's height over the tangent of half the angle: 27 degrees give 0.012 / 0.24,
    // about 50 mm.
    return kFilmHeight / 2 / std::tan(glm::radians(Within(context->camera->GetFieldOfView(), 1, 179)) / 2);
}

void DepthOfFieldComponent::Prepare(RenderTexture& source, Material& uber, const TaaComponent* taa)
{
    // A point at distance d has the radius lensCoeff * |d - distance| / d. No lens focuses within its focal length.
    const float focal = FocalLength();
    // The margin of 1% keeps distance - focal above zero, by which lensCoeff is divided.
    const float distance = Within(settings().focusDistance, focal * 1.01f, 1e6f);
    const float opening = focal / Within(settings().aperture, 0.05f, 64);
    // The defaults, 50 mm at f/5.6 focused at 10 m, give about 0.00093. That is the radius for a
    // point at infinity, about one pixel of 1080.
    const float lensCoeff = opening * focal / (distance - focal) / 2 / kFilmHeight;
    const int kernel = IndexUpTo(settings().kernelSize, DepthOfFieldSettings::KernelSize::VeryLarge);
    // Pixels to a share of the height: Medium at 1080 lines gives 9 / 1080 = 0.0083.
    const float maxCoC = kKernelPixels[kernel] / source.GetHeight();

    Material& material = *MaterialOf("Hidden/Post FX/Depth Of Field");
    material.Set("_Distance", distance);
    material.Set("_LensCoeff", lensCoeff);
    material.Set("_MaxCoC", maxCoC);
    material.Set("_RcpMaxCoC", 1 / maxCoC);
    material.Set("_RcpAspect", static_cast<float>(source.GetHeight()) / source.GetWidth());
    RenderTexture* coc = RenderCoC(source, material, taa);
    // Has to follow RenderCoC, which may have bound this frame's raw circles to the same name for
    // its history pass.
    material.Set("_CoCTex", coc);

    RenderTextureFactory& textures = *context->renderTextureFactory;
    RenderTexture* blurred = &source;
    for (int pass : {int(kPrefilter), kBokehSmall + kernel, int(kPostfilter)}) {
        // `from` is the last result and `blurred` a new target, so no pass reads what it writes.
        // Each half-size input goes back once used; the source is the caller's and stays.
        RenderTexture* from = std::exchange(blurred, textures.Get(source.GetWidth() / 2, source.GetHeight() / 2));
        material.SetMainTexture(from);
        RenderTexture::Blit(from, blurred, &material, pass);
        if (from != &source)
            textures.Release(from);
    }

    const bool showsFocus = context->Shows(DebugViewMode::FocusPlane);
    uber.SetKeyword(showsFocus ? "DEPTH_OF_FIELD_COC_VIEW" : "DEPTH_OF_FIELD", true);
    uber.Set("_DepthOfFieldTex", blurred);
    uber.Set("_DepthOfFieldCoCTex", coc);
    uber.Set("_DepthOfFieldParams", Vec3(distance, lensCoeff, maxCoC));
    if (showsFocus)
        context->Interrupt();
}

RenderTexture* DepthOfFieldComponent::RenderCoC(RenderTexture& source, Material& material, const TaaComponent* taa)
{
    const TextureDescription description{.m_Width = source.GetWidth(),
                                         .m_Height = source.GetHeight(),
                                         .m_Format = RenderTextureFormat::R8,
                                         .m_IsLinear = true};
    RenderTexture* coc = context->renderTextureFactory->Get(description);
    GraphicsUtils::ClearAndBlit(&source, coc, &material, kCoC);
    if (!taa) {
        // Otherwise circles from long ago would be blended in when antialiasing comes back.
        ResetHistory();
        return coc;
    }
    const TextureHistory::Step history = m_CoCHistory.Advance(description, "CoC History");
    // In the first frame there is no history, so the circles are blended with themselves.
    RenderTexture* before = history.m_Before ? history.m_Before : coc;
    material.Set("_CoCTex", coc);
    material.Set("_TaaParams", Vec3(taa->jitterVector(), taa->motionBlending()));
    material.SetMainTexture(before);
    RenderTexture::Blit(before, history.m_Now, &material, kCoCHistory);
    return history.m_Now;
}

void DescribeDepthOfFieldModel()
{
    using S = DepthOfFieldModel::Settings;
    Describe<S::KernelSize>("DepthOfFieldModel.KernelSize")
        .Constant("Small", S::KernelSize::Small)
        .Constant("Medium", S::KernelSize::Medium)
        .Constant("Large", S::KernelSize::Large)
        .Constant("VeryLarge", S::KernelSize::VeryLarge);
    DescribeModel<DepthOfFieldModel>("DepthOfFieldModel")
        .Data("focusDistance", &S::focusDistance)
        .Data("aperture", &S::aperture)
        .Data("focalLength", &S::focalLength)
        .Data("useCameraFov", &S::useCameraFov)
        .Data("kernelSize", &S::kernelSize);
}
