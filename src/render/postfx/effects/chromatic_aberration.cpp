/*
 * Gives the uber material the width of the fringe and a texture of its colours. Without a texture
 * in the settings, Spectrum makes one of three texels on first use and keeps it until OnDisable.
 */
#include "src/render/postfx/effects/chromatic_aberration.h"

using namespace tessel;

namespace {
constexpr float kWidestFringe = 0.04f; // of the image, in its corners, at intensity 1
}

void ChromaticAberrationComponent::Prepare(Material& uber)
{
    uber.SetKeyword("CHROMATIC_ABERRATION", true);
    // The default intensity of 0.1 gives 0.004 of the image.
    uber.Set("_ChromaticAberration_Amount", Within(settings().intensity, 0, 1) * kWidestFringe);
    uber.Set("_ChromaticAberration_Spectrum", Spectrum());
}

Texture* ChromaticAberrationComponent::Spectrum()
{
    // Returned without being stored in m_SpectrumLut, so OnDisable destroys only the texture made
    // here, never the one from the settings.
    if (settings().spectralTexture)
        return settings().spectralTexture.Get();
    if (!m_SpectrumLut) {
        m_SpectrumLut = new Texture(3, 1, TextureFormat::Rgb24);
        m_SpectrumLut->SetName("Chromatic Aberration Spectrum Lookup");
        m_SpectrumLut->SetWrapMode(WrapMode::Clamp);
        m_SpectrumLut->SetPixels({{1, 0, 0}, {0, 1, 0}, {0, 0, 1}});
        m_SpectrumLut->Apply();
    }
    return m_SpectrumLut.Get();
}

void ChromaticAberrationComponent::OnDisable()
{
    GraphicsUtils::Destroy(std::exchange(m_SpectrumLut, nullptr).Get());
}

void DescribeChromaticAberrationModel()
{
    using S = ChromaticAberrationModel::Settings;
    DescribeModel<ChromaticAberrationModel>("ChromaticAberrationModel")
        .Data("spectralTexture", &S::spectralTexture)
        .Data("intensity", &S::intensity);
}
