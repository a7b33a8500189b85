/*
 * Turns the grading settings into shader factors, bakes them into a lookup table with one blit,
 * and hands the table to the uber material. Prepare calls Bake only if the model is dirty or the
 * table is gone; otherwise it just sets parameters. The table and the dirty flag lie in the model,
 * the texture of sampled curves in the component. Exposure stays outside the table and goes
 * straight to the uber material.
 */
#include "src/render/postfx/effects/color_grading.h"

#include "src/render/postfx/effects/builtin_debug_views.h"
#include "src/render/postfx/effects/user_lut.h"

using namespace tessel;

namespace {

using Settings = ColorGradingSettings;

constexpr int kLutSide = 32; // the cube's slices lie side by side
// 32 slices of 32 × 32 make a strip of 1024 × 32. Half floats can hold values above 1. Prepare
// checks the kept texture against this description, so a change here leads to a new bake.
constexpr TextureDescription kLut{kLutSide * kLutSide,  kLutSide,        0,   RenderTextureFormat::RgbaHalf,
                                  FilterMode::Bilinear, WrapMode::Clamp, true};
constexpr int kCurveSamples = 128;

// What the eye's three kinds of cones make of daylight: the CIE daylight locus, then the Bradford matrix.
Vec3 ConeResponse(float kelvin, float greenShift)
{
    const float k = 1000 / kelvin;
    // Two fits in powers of k that meet at 7,000 K, where both give about 0.3054, so the
    // temperature can cross over without a jump.
    const float x = kelvin <= 7000 ? 0.244063f + k * (0.09911f + k * (2.9678f - k * 4.6070f))
                                   : 0.237040f + k * (0.24748f + k * (1.9018f - k * 2.0064f));
    // At 6,504 K x is 0.3127 and y 0.3291. The shift leaves the locus upwards, which is towards
    // green.
    const float y = -3 * x * x + 2.87f * x - 0.275f + greenShift;
    // Scaled so that Y is 1: two lights are then compared by colour and not by brightness.
    const Vec3 xyz(x / y, 1, (1 - x - y) / y);
    return {glm::dot(xyz, Vec3(0.8951f, 0.2664f, -0.1614f)), glm::dot(xyz, Vec3(-0.7502f, 1.7135f, 0.0367f)),
            glm::dot(xyz, Vec3(0.0389f, -0.0685f, 1.0296f))};
}

// The factors that turn the light which the settings assume into the screen's white: a bluer one warms the image.
Vec3 WhiteBalance(const Settings::Basic& basic)
{
    constexpr float kWhiteMired = 1e6f / 6504; // in mireds equal steps look equal
    constexpr float kMiredsAStep = 0.9f;       // the locus holds from 4,000 to 25,000 K
    // The limits keep the result on the locus: 100 gives 153.75 - 90 = 63.75 mireds or about
    // 15,700 K, -100 gives 243.75 or about 4,100 K.
    const float mired = kWhiteMired - kMiredsAStep * Within(basic.temperature, -100, 100);
    // With temperature and tint at 0 both responses are the same and every factor is 1. A tint of
    // 100 assumes a light whose y is 0.05 higher, so greener, and the image turns towards magenta.
    return ConeResponse(1e6f / kWhiteMired, 0) / ConeResponse(1e6f / mired, Within(basic.tint, -100, 100) * 0.0005f);
}

// The weights add up to 1, so a grey leaves no tint. Pure red has a luminance of 0.2126 and
// becomes (0.7874, -0.2126, -0.2126), whose own luminance is 0. Alpha then moves all three
// channels alike.
Vec3 ShiftOf(Color wheel)
{
    const Vec3 tint = EachWithin(Vec3(wheel.r, wheel.g, wheel.b), 0, 1);
    return tint - glm::dot(tint, Vec3(0.2126f, 0.7152f, 0.0722f)) + Within(wheel.a, -1, 1);
}

Vec3 FactorOf(Color wheel)
{
    // A shift can reach -1 and below, while power and gamma divide by this factor. The floor keeps
    // it positive and its inverse at 100 or less.
    return glm::max(1.0f + ShiftOf(wheel), 0.01f);
}

void SetWheels(Material& material, const Settings::ColorWheels& wheels)
{
    constexpr float kBlackReach = 0.2f; // blacks bear far less than the rest
    const bool isLog = wheels.mode == Settings::WheelMode::Log;
    // The three wheels that don't count are replaced by default ones, whose shifts are 0 and
    // factors 1. All six values are set each time, so none is left over from a bake in the other
    // mode.
    const Settings::LogWheels log = isLog ? wheels.log : Settings::LogWheels();
    const Settings::LinearWheels linear = isLog ? Settings::LinearWheels() : wheels.linear;
    material.Set("_Slope", FactorOf(log.slope));
    material.Set("_Power", 1.0f / FactorOf(log.power));
    // Offset and lift take the bare shift, with 0 as neutral, where the others take a factor
    // around 1. An alpha of 1 on a grey wheel gives 0.2 here.
    material.Set("_Offset", ShiftOf(log.offset) * kBlackReach);
    material.Set("_Lift", ShiftOf(linear.lift) * kBlackReach);
    material.Set("_InvGamma", 1.0f / FactorOf(linear.gamma));
    material.Set("_Gain", FactorOf(linear.gain));
}

// The neutral one: c = min(c * scale + offset, clip), then c * (1 + c / white²) / (1 + c).
void SetTonemapper(Material& material, const Settings::Tonemapping& tone)
{
    // Both keywords are written each time, so the former tone mapper is switched off. None clears
    // both.
    material.SetKeyword("TONEMAPPING_FILMIC", tone.tonemapper == Settings::Tonemapper::ACES);
    material.SetKeyword("TONEMAPPING_NEUTRAL", tone.tonemapper == Settings::Tonemapper::Neutral);
    // Black stays at or below 0.5 and white at or above 1, so the divisor of the scale is at least
    // 0.5 and the scale positive.
    const Vec2 black = EachWithin(Vec2(tone.neutralBlackIn, tone.neutralBlackOut), -0.5f, 0.5f);
    const Vec2 white = EachWithin(Vec2(tone.neutralWhiteIn, tone.neutralWhiteOut), 1, 100);
    const float scale = (white.y - black.y) / (white.x - black.x);
    const float level = Within(tone.neutralWhiteLevel, 0.1f, 100);
    // The line through both pairs: with black 0 to 0.1 and white 10 to 10, the scale is 0.99 and
    // the offset 0.1, and 10 * 0.99 + 0.1 is 10 again.
    material.Set("_NeutralTonemapperParams1", Vec2(scale, black.y - black.x * scale));
    // A level of 5 gives 0.04, and c = 5 then becomes 5 * 1.2 / 6 = 1.
    material.Set("_NeutralTonemapperParams2", Vec2(1 / (level * level), Within(tone.neutralWhiteClip, 1, 100)));
}

// A curve without keys yields the caller's neutral value; one with keys is held to 0…1, so the
// samples fit either format of the curve texture.
float Sample(const Curve& curve, float at, float neutral)
{
    return curve.IsEmpty() ? neutral : Within(curve.At(at), 0, 1);
}

} // namespace

void ColorGradingComponent::Prepare(Material& uber)
{
    // The table can be missing although no setting changed, because OnDisable of another camera's
    // component drops it.
    if (model->isDirty || !model->bakedLut.Holds(kLut))
        Bake();
    uber.SetKeyword("COLOR_GRADING", true);
    uber.SetKeyword("COLOR_GRADING_LOG_VIEW", context->Shows(DebugViewMode::PreGradingLog));
    uber.Set("_LogLut", model->bakedLut.Get());
    uber.Set("_LogLut_Params", LutParams(*model->bakedLut.Get()));
    // Stops to a factor: 2 gives 4, -1 gives 0.5.
    uber.Set("_ExposureEV", std::exp2(Within(settings().basic.postExposure, -20, 20)));
}

void ColorGradingComponent::Bake()
{
    const Settings& grading = settings();
    Material& material = *MaterialOf("Hidden/Post FX/Lut Generator");
    // Half a texel, and the factor that puts the middles of the outermost texels at 0 and 1.
    material.Set("_LutParams", Vec4(kLutSide, 0.5f / kLut.m_Width, 0.5f / kLut.m_Height, kLutSide / (kLutSide - 1.0f)));
    SetTonemapper(material, grading.tonemapping);
    // Degrees to turns: 180 becomes 0.5.
    material.Set("_HueShift", Within(grading.basic.hueShift, -180, 180) / 360);
    material.Set("_Saturation", Within(grading.basic.saturation, 0, 2));
    material.Set("_Contrast", Within(grading.basic.contrast, 0, 2));
    material.Set("_Balance", WhiteBalance(grading.basic));
    SetWheels(material, grading.colorWheels);
    material.Set("_ChannelMixerRed", EachWithin(grading.channelMixer.red, -2, 2));
    material.Set("_ChannelMixerGreen", EachWithin(grading.channelMixer.green, -2, 2));
    material.Set("_ChannelMixerBlue", EachWithin(grading.channelMixer.blue, -2, 2));
    material.Set("_Curves", BakeCurves());

    // The blit below names no target and draws into the active one, so the table has to be made
    // active first.
    RenderTexture::SetActive(model->bakedLut.Ensure(kLut, "Color Grading Log LUT"));
    GraphicsUtils::Blit(&material, 0);
    // From now on something has to set isDirty again, as OnValidate does. Settings changed without
    // it don't show while the table is held.
    model->isDirty = false;
}

// Two rows of four channels: below the curves of hue and saturation, above those of master, red, green and blue.
Texture* ColorGradingComponent::BakeCurves()
{
    const Settings::Curves& curves = settings().curves;
    std::vector<Color> pixels(kCurveSamples * 2);
    for (int i = 0; i < kCurveSamples; ++i) {
        // Divided by 127 and not 128, so that the first sample lies at 0 and the last exactly at
        // 1.
        const float at = i / (kCurveSamples - 1.0f);
        pixels[i] = {Sample(curves.hueVShue, at, 0.5f), Sample(curves.hueVSsat, at, 0.5f),
                     Sample(curves.satVSsat, at, 0.5f), Sample(curves.lumVSsat, at, 0.5f)};
        // Here the neutral value is the position itself: an empty curve becomes a straight line
        // that returns its input.
        pixels[kCurveSamples + i] = {Sample(curves.master, at, at), Sample(curves.red, at, at),
                                     Sample(curves.green, at, at), Sample(curves.blue, at, at)};
    }
    if (!m_GradingCurves) {
        // Half floats hold the neutral 0.5 exactly, while 8 bits only come near it.
        const bool hasHalves = SystemInfo::Supports(TextureFormat::RgbaHalf);
        m_GradingCurves = new Texture(kCurveSamples, 2, hasHalves ? TextureFormat::RgbaHalf : TextureFormat::Rgba32);
        m_GradingCurves->SetName("Internal Curves Texture");
        m_GradingCurves->SetWrapMode(WrapMode::Clamp);
    }
    // Size and format never change, so later bakes refill the same texture.
    m_GradingCurves->SetPixels(std::move(pixels));
    m_GradingCurves->Apply();
    return m_GradingCurves.Get();
}

void ColorGradingComponent::OnGui() const
{
    if (model->bakedLut.Get())
        DrawLutOverlay(*context, *model->bakedLut.Get());
}

void ColorGradingComponent::OnDisable()
{
    GraphicsUtils::Destroy(std::exchange(m_GradingCurves, nullptr).Get());
    // isDirty needn't be set here, as Prepare finds out through Holds.
    model->bakedLut.Drop(); // another camera that still needs it bakes it again
}

void DescribeColorGradingModel()
{
    using S = Settings;
    // Described from the inside out: enums and wheels before the structs that hold them, the model
    // last.
    Describe<S::Tonemapper>("ColorGradingModel.Tonemapper")
        .Constant("None", S::Tonemapper::None)
        .Constant("ACES", S::Tonemapper::ACES)
        .Constant("Neutral", S::Tonemapper::Neutral);
    Describe<S::WheelMode>("ColorGradingModel.ColorWheelMode")
        .Constant("Linear", S::WheelMode::Linear)
        .Constant("Log", S::WheelMode::Log);
    Describe<S::Tonemapping>("ColorGradingModel.TonemappingSettings")
        .Data("tonemapper", &S::Tonemapping::tonemapper)
        .Data("neutralBlackIn", &S::Tonemapping::neutralBlackIn)
        .Data("neutralWhiteIn", &S::Tonemapping::neutralWhiteIn)
        .Data("neutralBlackOut", &S::Tonemapping::neutralBlackOut)
        .Data("neutralWhiteOut", &S::Tonemapping::neutralWhiteOut)
        .Data("neutralWhiteLevel", &S::Tonemapping::neutralWhiteLevel)
        .Data("neutralWhiteClip", &S::Tonemapping::neutralWhiteClip);
    Describe<S::Basic>("ColorGradingModel.BasicSettings")
        .Data("postExposure", &S::Basic::postExposure)
        .Data("temperature", &S::Basic::temperature)
        .Data("tint", &S::Basic::tint)
        .Data("hueShift", &S::Basic::hueShift)
        .Data("saturation", &S::Basic::saturation)
        .Data("contrast", &S::Basic::contrast);
    Describe<S::ChannelMixer>("ColorGradingModel.ChannelMixerSettings")
        .Data("red", &S::ChannelMixer::red)
        .Data("green", &S::ChannelMixer::green)
        .Data("blue", &S::ChannelMixer::blue)
        .Data("currentEditingChannel", &S::ChannelMixer::currentEditingChannel);
    Describe<S::LogWheels>("ColorGradingModel.LogWheelsSettings")
        .Data("slope", &S::LogWheels::slope)
        .Data("power", &S::LogWheels::power)
        .Data("offset", &S::LogWheels::offset);
    Describe<S::LinearWheels>("ColorGradingModel.LinearWheelsSettings")
        .Data("lift", &S::LinearWheels::lift)
        .Data("gamma", &S::LinearWheels::gamma)
        .Data("gain", &S::LinearWheels::gain);
    Describe<S::ColorWheels>("ColorGradingModel.ColorWheelsSettings")
        .Data("mode", &S::ColorWheels::mode)
        .Data("log", &S::ColorWheels::log)
        .Data("linear", &S::ColorWheels::linear);
    Describe<S::Curves>("ColorGradingModel.CurvesSettings")
        .Data("master", &S::Curves::master)
        .Data("red", &S::Curves::red)
        .Data("green", &S::Curves::green)
        .Data("blue", &S::Curves::blue)
        .Data("hueVShue", &S::Curves::hueVShue)
        .Data("hueVSsat", &S::Curves::hueVSsat)
        .Data("satVSsat", &S::Curves::satVSsat)
        .Data("lumVSsat", &S::Curves::lumVSsat)
        .Data("currentEditingCurve", &S::Curves::currentEditingCurve);
    DescribeModel<ColorGradingModel>("ColorGradingModel")
        .Data("tonemapping", &S::tonemapping)
        .Data("basic", &S::basic)
        .Data("channelMixer", &S::channelMixer)
        .Data("colorWheels", &S::colorWheels)
        .Data("curves", &S::curves);
}
