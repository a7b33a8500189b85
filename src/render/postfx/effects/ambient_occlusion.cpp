/*
 * Records the commands that estimate how far each pixel is shut in, blur the estimate across and
 * then down, and darken the camera's image with it. Where depth and normals come from is decided
 * in one place, occlusionSource, and both the textures asked of the camera and the first pass
 * follow from it. With a G-buffer the effect can be limited to ambient light, which moves it to an
 * earlier camera event and changes the last pass.
 */
#include "src/render/postfx/effects/ambient_occlusion.h"

#include "engine/render/lightmaps.h"
#include "src/render/postfx/effects/builtin_debug_views.h"

using namespace tessel;

namespace {

// Starts at 3 because passes 0 to 2 are the values of OcclusionSource; a new source would shift
// the numbers here.
enum OcclusionPass { kBlurAcross = 3, kBlurDown, kCompose, kComposeAmbient, kDebugView };

// Occlusion fades with the fog, or distant corners would shine through it.
void SetFog(Material& material)
{
    const FogShape fog = Lightmaps::GetFogShape();
    const char* keyword = "FOG_OFF";
    // A mode that is neither linear nor exponential is taken as squared exponential.
    if (Lightmaps::GetFog())
        keyword = fog.m_Mode == FogMode::Linear        ? "FOG_LINEAR"
                  : fog.m_Mode == FogMode::Exponential ? "FOG_EXP"
                                                       : "FOG_EXP2";
    material.SetKeywords({keyword});
    material.Set("_FogParams", EachWithin(Vec3(fog.m_Density, fog.m_Start, fog.m_End), -1e9f, 1e9f));
}

} // namespace

// The G-buffer comes first, so highPrecision matters just where there is none or it is left
// unread.
AmbientOcclusionComponent::OcclusionSource AmbientOcclusionComponent::occlusionSource() const
{
    if (context->isGBufferAvailable() && !settings().forceForwardCompatibility)
        return OcclusionSource::GBuffer;
    return settings().highPrecision ? OcclusionSource::DepthTexture : OcclusionSource::DepthNormalsTexture;
}

unsigned AmbientOcclusionComponent::GetCameraFlags() const
{
    const OcclusionSource source = occlusionSource();
    // The full depth texture is asked for together with the depth normals, the G-buffer needs
    // neither.
    return (source == OcclusionSource::DepthTexture ? DepthMode::Depth : DepthMode::None) |
           (source != OcclusionSource::GBuffer ? DepthMode::DepthNormals : DepthMode::None);
}

CameraEvent AmbientOcclusionComponent::GetCameraEvent() const
{
    return IsAmbientOnly() ? CameraEvent::BeforeReflections : CameraEvent::BeforeImageEffectsOpaque;
}

void AmbientOcclusionComponent::PopulateCommandBuffer(CommandBuffer& cb)
{
    Material* material = MaterialOf("Hidden/Post FX/Ambient Occlusion");
    Material* copy = MaterialOf("Hidden/Post FX/Blit");
    const int divisor = settings().downsampling ? 2 : 1;
    material->Set("_Intensity", Within(settings().intensity, 0, 4));
    material->Set("_Radius", Within(settings().radius, 0.0001f, 1000));
    material->Set("_Downsample", 1.0f / divisor);
    // The setting is an enum, but may hold a number between its names: 12 stays 12, 40 becomes 16.
    material->Set("_SampleCount", std::clamp(static_cast<int>(settings().sampleCount), 3, 16));
    SetFog(*material);

    // For an image of 1920 by 1080 with downsampling, the estimate is 960 by 540, while both
    // blurred textures have the full size.
    const auto take = [&](const char* name, int by) {
        cb.TakeTexture(
            name,
            ForThisDevice({.m_Width = context->width() / by, .m_Height = context->height() / by, .m_IsLinear = true}));
    };
    take("_OcclusionTexture1", divisor);
    cb.Blit(nullptr, "_OcclusionTexture1", material, static_cast<int>(occlusionSource()));
    take("_OcclusionTexture2", 1);
    GraphicsUtils::Blit(cb, "_OcclusionTexture1", "_OcclusionTexture2", material, kBlurAcross);
    // Given back as soon as its last reader is recorded, so that no more than two of these
    // textures are held at a time.
    cb.GiveBack("_OcclusionTexture1");
    take("_OcclusionTexture", 1);
    GraphicsUtils::Blit(cb, "_OcclusionTexture2", "_OcclusionTexture", material, kBlurDown);
    cb.GiveBack("_OcclusionTexture2");
    RecordComposition(cb, material, copy);
    cb.GiveBack("_OcclusionTexture");
}

void AmbientOcclusionComponent::RecordComposition(CommandBuffer& cb, Material* material, Material* copy)
{
    // The debug view goes before both ways of composing and replaces the image instead of
    // darkening it.
    if (context->Shows(DebugViewMode::AmbientOcclusion)) {
        GraphicsUtils::Blit(cb, "_OcclusionTexture", RenderTarget::Camera(), material, kDebugView);
        context->Interrupt();
    } else if (IsAmbientOnly()) { // the image holds no other light yet
        cb.Blit(nullptr, RenderTarget::Camera(), material, kComposeAmbient);
    } else {
        // The pass reads the image that it writes to, so it needs a copy to read from.
        cb.TakeTexture("_TempRT", context->ImageDescription());
        GraphicsUtils::Blit(cb, RenderTarget::Camera(), "_TempRT", copy, 0);
        GraphicsUtils::Blit(cb, "_TempRT", RenderTarget::Camera(), material, kCompose);
        cb.GiveBack("_TempRT");
    }
}

void DescribeAmbientOcclusionModel()
{
    using S = AmbientOcclusionModel::Settings;
    // The names are strings beside the members, so renaming a member in C++ leaves them as they
    // were.
    Describe<S::SampleCount>("AmbientOcclusionModel.SampleCount")
        .Constant("Lowest", S::SampleCount::Lowest)
        .Constant("Low", S::SampleCount::Low)
        .Constant("Medium", S::SampleCount::Medium)
        .Constant("High", S::SampleCount::High);
    DescribeModel<AmbientOcclusionModel>("AmbientOcclusionModel")
        .Data("intensity", &S::intensity)
        .Data("radius", &S::radius)
        .Data("sampleCount", &S::sampleCount)
        .Data("downsampling", &S::downsampling)
        .Data("forceForwardCompatibility", &S::forceForwardCompatibility)
        .Data("ambientOnly", &S::ambientOnly)
        .Data("highPrecision", &S::highPrecision);
}
