#include "src/effects/actor/render_fader.h"

namespace {
constexpr int kLastAlphaTestedQueue = 2450;
}

void RenderFader::FaderBase::SetIfKnown(tessel::PropertyName name, float value)
{
    const tessel::Shader* own = m_Mat ? MaterialWishes::OwnShader(*m_Mat) : nullptr;
    if (own && (own->GetProperties().Has(name) || m_Mat->Has(name)))
        MaterialWishes::Property(*m_Mat, name).Renew(m_Faded, tessel::ShaderValue(value));
}

void RenderFader::DefualtFader::Fade(float value)
{
    SetIfKnown("AlphaValue", value);
}

void RenderFader::DitherFader::Fade(float value)
{
    if (m_Mat) // compared as a double, so that the float 0.999 is already whole
        MaterialWishes::Keyword(*m_Mat, "K4V_DITHER_ALPHA").Renew(m_Dithered, static_cast<double>(value) <= 0.999);
    SetIfKnown("DitherAlphaValue", value);
}

std::unique_ptr<RenderFader::FaderBase> RenderFader::Create(tessel::Material* mat)
{
    if (!mat || !mat->GetShader())
        return nullptr;
    std::unique_ptr<FaderBase> fader;
    if (MaterialWishes::OwnRenderQueue(*mat) <= kLastAlphaTestedQueue)
        fader = std::make_unique<DitherFader>();
    else
        fader = std::make_unique<DefualtFader>();
    fader->Init(mat);
    return fader;
}
