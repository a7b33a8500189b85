/*
 * Hands the vignette's settings to the uber material in one of two forms, a mask texture or a
 * computed curve. Each form sets its own keyword and returns or ends there, so one call never
 * enables both.
 */
#include "src/render/postfx/effects/vignette.h"

using namespace tessel;

void VignetteComponent::Prepare(Material& uber)
{
    const VignetteSettings& vignette = settings();
    const Color& color = vignette.color;
    uber.Set("_Vignette_Color", EachWithin(Vec4(color.r, color.g, color.b, color.a), 0, 1));
    if (vignette.mode == VignetteSettings::Mode::Masked) {
        uber.SetKeyword("VIGNETTE_MASKED", true);
        // Without a mask, white leaves the image as it is.
        uber.Set("_Vignette_Mask", vignette.mask ? vignette.mask.Get() : GraphicsUtils::whiteTexture());
        uber.Set("_Vignette_Opacity", Within(vignette.opacity, 0, 1));
        return;
    }
    // The edge is the curve |x|^n + |y|^n = constant, with x stretched by the last value.
    const float exponent = Lerp(10, 2, Within(vignette.roundness, 0, 1));
    // The exponent runs from 10 at roundness 0 to 2 at roundness 1, where the curve is an ellipse.
    // On 1280 by 720 a stretch of 1.78 turns that into a circle.
    const float stretch = vignette.rounded ? static_cast<float>(context->width()) / context->height() : 1;
    uber.SetKeyword("VIGNETTE_CLASSIC", true);
    // The centre may lie outside the image, by up to its full size on either side.
    uber.Set("_Vignette_Center", EachWithin(vignette.center, -1, 2));
    // Smoothness stays above zero, so the edge keeps some width.
    uber.Set("_Vignette_Settings",
             Vec4(Within(vignette.intensity, 0, 1), Within(vignette.smoothness, 0.01f, 1), exponent, stretch));
}

void DescribeVignetteModel()
{
    using S = VignetteModel::Settings;
    Describe<S::Mode>("VignetteModel.Mode").Constant("Classic", S::Mode::Classic).Constant("Masked", S::Mode::Masked);
    DescribeModel<VignetteModel>("VignetteModel")
        .Data("mode", &S::mode)
        .Data("color", &S::color)
        .Data("center", &S::center)
        .Data("intensity", &S::intensity)
        .Data("smoothness", &S::smoothness)
        .Data("roundness", &S::roundness)
        .Data("mask", &S::mask)
        .Data("opacity", &S::opacity)
        .Data("rounded", &S::rounded);
}
