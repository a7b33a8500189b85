/*
 * Holds two ways to smooth edges, of which the model's method picks one. FXAA just hands a row of
 * preset values to the uber material. The temporal way spans the frame: SetProjectionMatrix shifts
 * the camera by a part of a pixel, Render blends the new image into the history and sharpens the
 * result, and RestoreProjection gives the camera back its own projection. The shift is kept in
 * between, as Render needs it too.
 */
#include "src/render/postfx/effects/antialiasing.h"

#include "engine/core/log.h"

using namespace tessel;

namespace {

struct FxaaValues {
    Vec4 m_Quality; // subpixel aliasing removal, edge threshold, least luminance
    Vec4 m_Console; // subpixel spread, edge sharpness, edge threshold, least luminance
};
// Rows stand in the order of FxaaPreset, which is the index: Default is row 2, with 0.75 for
// subpixel removal and an edge threshold of 0.166. The fourth number of m_Quality is unused
// filling.
const FxaaValues kFxaaPresets[] = {{{0, 0.333f, 0.0833f, 0}, {0.33f, 8, 0.25f, 0.06f}},
                                   {{0.25f, 0.25f, 0.0833f, 0}, {0.33f, 8, 0.125f, 0.06f}},
                                   {{0.75f, 0.166f, 0.0833f, 0}, {0.5f, 8, 0.125f, 0.05f}},
                                   {{1, 0.125f, 0.0625f, 0}, {0.5f, 4, 0.125f, 0.04f}},
                                   {{1, 0.063f, 0.0312f, 0}, {0.5f, 2, 0.125f, 0.04f}}};

enum TaaPass { kResolve, kSharpen };
constexpr int kJitterSamples = 8;
constexpr float kMostHistory = 0.99f; // with all of it the image would never change
constexpr float kFullMotion = 2;      // pixels a frame, from which the blending for motion counts alone

} // namespace

void FxaaComponent::Prepare(Material& uber)
{
    // ExtremeQuality is the bound because it is the last row; a preset added after it needs a row
    // and a new bound here.
    const FxaaValues& values =
        kFxaaPresets[IndexUpTo(settings().fxaaSettings.preset, AntialiasingSettings::FxaaPreset::ExtremeQuality)];
    uber.SetKeyword("FXAA", true);
    uber.Set("_QualitySettings", values.m_Quality);
    uber.Set("_ConsoleSettings", values.m_Console);
}

// On a device without motion vectors or a second render target this stays off, and FXAA does not
// step in, as it looks at the method alone.
bool TaaComponent::HasWork() const
{
    return settings().method == AntialiasingSettings::Method::Taa && SystemInfo::GetMotionVectors() &&
           SystemInfo::GetRenderTargets() >= 2;
}

float TaaComponent::motionBlending() const
{
    return Within(settings().taaSettings.motionBlending, 0, kMostHistory);
}

void TaaComponent::SetProjectionMatrix(const MatrixFunc& jitteredFunc)
{
    // Runs from 1 to 8 and round again: 0 gives 1, 8 gives 1. Point 0 of a Halton sequence is the
    // corner and is left out.
    m_SampleIndex = m_SampleIndex % kJitterSamples + 1;
    // Centred on the pixel: a spread of 0.8 gives shifts from -0.4 to 0.4 pixels each way.
    const Vec2 pixels = (HaltonPoint(m_SampleIndex) - 0.5f) * Within(settings().taaSettings.jitterSpread, 0, 1);
    // Must come before the projection is read, or a shift still in place would be added to the new
    // one and kept as the camera's own. It also clears m_Jitter, which is set next.
    RestoreProjection();
    m_Jitter = pixels / Vec2(context->width(), context->height());
    m_Shifted = context->camera;
    m_Own = m_Shifted->GetOwnProjection();

    Matrix shift(1);
    // The fourth column is multiplied by w, so after the division the shift is the same at each
    // depth. At a width of 1920, 0.4 pixels become about 0.0004.
    shift[3] = Vec4(m_Jitter * 2.0f, 0, 1); // clip space is two wide
    Matrix projection = shift * m_Shifted->GetProjection();
    if (jitteredFunc)
        projection = CustomProjection(jitteredFunc, pixels).value_or(projection);
    if (m_Shifted) // the function may have ended the effect, or the camera
        m_Shifted->SetProjection(projection);
}

std::optional<Matrix> TaaComponent::CustomProjection(const MatrixFunc& jitteredFunc, Vec2 pixels)
{
    try {
        const Matrix custom = jitteredFunc(m_Shifted.Get(), pixels);
        m_LastError.clear();
        // Refuses a matrix that cannot be inverted or holds infinite or undefined numbers. Doubles
        // keep a small but valid determinant from vanishing.
        if (std::isnormal(glm::determinant(glm::dmat4(custom))))
            return custom;
        Log::Once(LogKind::Error, "[PostProcessing] jitteredMatrixFunc must return a projection matrix");
    } catch (...) {
        const std::string error = TextOf(std::current_exception());
        // The text is forgotten after a call that does not throw, so the same error is told again
        // if it returns later.
        if (std::exchange(m_LastError, error) != error) // else it would be told in every frame
            Log::CurrentException("jitteredMatrixFunc");
    }
    return std::nullopt;
}

void TaaComponent::RestoreProjection()
{
    m_Jitter = Vec2(0);
    // Emptying m_Shifted makes a second call harmless to the camera, and m_Own is not read again
    // until a new shift has set it.
    Camera* camera = std::exchange(m_Shifted, nullptr).Get();
    if (camera && m_Own)
        camera->SetProjection(*m_Own);
    else if (camera)
        camera->ResetProjection();
}

// The history keeps the image as it is before sharpening, which would add up from frame to frame.
void TaaComponent::Render(RenderTexture& source, RenderTexture& destination)
{
    Material* material = MaterialOf("Hidden/Post FX/Temporal Anti-aliasing");
    const auto& taa = settings().taaSettings;
    const TextureHistory::Step history = m_History.Advance(destination.GetDescription(), "TAA History");
    const float sharpen = Within(taa.sharpen, 0, 3);
    material->Set("_Jitter", m_Jitter);
    // The weights add up to 1, which keeps the brightness: 0.25 gives 1.25 and four times -0.0625.
    material->Set("_SharpenParameters", Vec2(1 + sharpen, -sharpen / 4)); // weights: the pixel, each of four neighbours
    material->Set("_FinalBlendParameters",
                  Vec3(Within(taa.stationaryBlending, 0, kMostHistory), motionBlending(), 1 / kFullMotion));
    // Without an earlier image the source stands in for it and is blended with itself.
    material->Set("_HistoryTex", history.m_Before ? history.m_Before : &source);
    material->SetMainTexture(&source);
    RenderTexture::Blit(&source, history.m_Now, material, kResolve);
    material->SetMainTexture(history.m_Now);
    RenderTexture::Blit(history.m_Now, &destination, material, kSharpen);
}

// The camera must not keep the shift once nobody renders with it, and an old image must not show
// when the effect comes back.
void TaaComponent::OnDisable()
{
    RestoreProjection();
    ResetHistory();
    m_SampleIndex = 0;
}

void DescribeAntialiasingModel()
{
    using S = AntialiasingModel::Settings;
    // The enums and nested settings are described before the model whose fields use them.
    Describe<S::Method>("AntialiasingModel.Method").Constant("Fxaa", S::Method::Fxaa).Constant("Taa", S::Method::Taa);
    Describe<S::FxaaPreset>("AntialiasingModel.FxaaPreset")
        .Constant("ExtremePerformance", S::FxaaPreset::ExtremePerformance)
        .Constant("Performance", S::FxaaPreset::Performance)
        .Constant("Default", S::FxaaPreset::Default)
        .Constant("Quality", S::FxaaPreset::Quality)
        .Constant("ExtremeQuality", S::FxaaPreset::ExtremeQuality);
    Describe<S::FxaaSettings>("AntialiasingModel.FxaaSettings").New<>().Data("preset", &S::FxaaSettings::preset);
    Describe<S::TaaSettings>("AntialiasingModel.TaaSettings")
        .New<>()
        .Data("jitterSpread", &S::TaaSettings::jitterSpread)
        .Data("sharpen", &S::TaaSettings::sharpen)
        .Data("stationaryBlending", &S::TaaSettings::stationaryBlending)
        .Data("motionBlending", &S::TaaSettings::motionBlending);
    DescribeModel<AntialiasingModel>("AntialiasingModel")
        .Data("method", &S::method)
        .Data("fxaaSettings", &S::fxaaSettings)
        .Data("taaSettings", &S::taaSettings);
}
