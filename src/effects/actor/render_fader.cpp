#include "src/effects/actor/render_fader.h"

namespace {
constexpr int kLastAlphaTestedQueue = 2450;
}

void RenderFader::FaderBase::SetIfKnown(tessel::PropertyName name, float value)
{
    if (m_Mat && m_Mat->Has(name))
        m_Mat->Set(name, value);
}

void RenderFader::DefualtFader::Fade(float value)
{
    SetIfKnown("AlphaValue", value);
}

void RenderFader::DitherFader::Fade(float value)
{
    if (m_Mat) // compared as a double, so that the float 0.999 is already whole
        m_Mat->SetKeyword("K4V_DITHER_ALPHA", static_cast<double>(value) <= 0.999);
    SetIfKnown("DitherAlphaValue", value);
}

std::unique_ptr<RenderFader::FaderBase> RenderFader::Create(tessel::Material* mat)
{
    if (!mat || !mat->GetShader())
        return nullptr;
    std::unique_ptr<FaderBase> fader;
    if (mat->GetRenderQueue() <= kLastAlphaTestedQueue)
        fader = std::make_unique<DitherFader>();
    else
        fader = std::make_unique<DefualtFader>();
    fader->Init(mat);
    return fader;
}
