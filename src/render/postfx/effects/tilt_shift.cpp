/*
 * Draws the source into the destination with one pass of the tilt-shift shader, chosen by quality
 * and shape, and describes the settings under the names that scripts use.
 */
#include "src/render/postfx/effects/tilt_shift.h"

using namespace tessel;

void TiltShiftComponent::Prepare(RenderTexture* source, RenderTexture* dest)
{
    using S = TiltShiftModelSettings;
    const S::TiltShiftSettings& tilt = settings().tiltShift;
    Material* material = MaterialOf("Hidden/K4V/TiltShift-EF");
    material->Set("_Center", EachWithin(tilt.center, -1000, 1000));
    // The default intensity of 0.5 arrives as 75. The wide limits only bound extreme values.
    material->Set("_TiltSettings", EachWithin(Vec2(tilt.intensity * 150, tilt.interOffset), -1e6f, 1e6f));
    // Passes come in pairs, one pair for each quality, with the band first and the circle second:
    // High is 2, so its circle is pass 2 · 2 + 1 = 5.
    const int pass = 2 * IndexUpTo(tilt.quality, S::TiltShiftQuality::High) + (tilt.mode == S::Mode::IrisMode);
    RenderTexture::Blit(source, dest, material, pass);
}

void DescribeTiltShiftModel()
{
    using S = TiltShiftModel::Settings;
    // Scripts know the enum Mode as TiltShiftMode, which is also the name of one of its values.
    Describe<S::Mode>("TiltShiftModel.TiltShiftMode")
        .Constant("TiltShiftMode", S::Mode::TiltShiftMode)
        .Constant("IrisMode", S::Mode::IrisMode);
    Describe<S::TiltShiftQuality>("TiltShiftModel.TiltShiftQuality")
        .Constant("Preview", S::TiltShiftQuality::Preview)
        .Constant("Normal", S::TiltShiftQuality::Normal)
        .Constant("High", S::TiltShiftQuality::High);
    Describe<S::TiltShiftSettings>("TiltShiftModel.TiltShiftSettings")
        .Data("mode", &S::TiltShiftSettings::mode)
        .Data("quality", &S::TiltShiftSettings::quality)
        .Data("center", &S::TiltShiftSettings::center)
        .Data("intensity", &S::TiltShiftSettings::intensity)
        .Data("interOffset", &S::TiltShiftSettings::interOffset);
    DescribeModel<TiltShiftModel>("TiltShiftModel").Data("tiltShift", &S::tiltShift);
}
