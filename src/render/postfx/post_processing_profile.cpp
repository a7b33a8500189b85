/*
 * Makes the profile and its models known by name to assets and scripts, and lets a dying profile
 * give up its baked table. The names given here are the keys of the asset file.
 */
#include "src/render/postfx/post_processing_profile.h"

void PostProcessingProfile::OnDying()
{
    // The table hangs on the model, not on one camera's effect, so it goes with the profile.
    colorGrading->bakedLut.Drop();
    DataAsset::OnDying();
}

void DescribePostProcessingProfile()
{
    using M = PostProcessingModel;
    // Described first, as DescribeModel names it as the base. Writing m_Enabled only sets the
    // field, while `enabled` goes through SetEnabled and so calls OnValidate when switched on.
    tessel::Describe<M>("PostProcessingModel")
        .Data("m_Enabled", &M::m_Enabled)
        .Property("enabled", &M::enabled, &M::SetEnabled)
        .Method("Reset", &M::Reset)
        .Method("OnValidate", &M::OnValidate);
    DescribeBuiltinDebugViewsModel();
    DescribeAntialiasingModel();
    DescribeAmbientOcclusionModel();
    DescribeDepthOfFieldModel();
    DescribeMotionBlurModel();
    DescribeBloomModel();
    DescribeColorGradingModel();
    DescribeUserLutModel();
    DescribeChromaticAberrationModel();
    DescribeGrainModel();
    DescribeVignetteModel();
    DescribeDistortionModel();
    DescribeTiltShiftModel();

    using P = PostProcessingProfile;
    tessel::Describe<P, tessel::DataAsset>("PostProcessingProfile")
        .New<>()
        .Data("debugViews", &P::debugViews)
        .Data("antialiasing", &P::antialiasing)
        .Data("ambientOcclusion", &P::ambientOcclusion)
        .Data("depthOfField", &P::depthOfField)
        .Data("motionBlur", &P::motionBlur)
        .Data("bloom", &P::bloom)
        .Data("colorGrading", &P::colorGrading)
        .Data("userLut", &P::userLut)
        .Data("chromaticAberration", &P::chromaticAberration)
        .Data("grain", &P::grain)
        .Data("vignette", &P::vignette)
        .Data("distortion", &P::distortion)
        .Data("tiltShift", &P::tiltShift);
}
