#include "src/effects/blur/blur_component.h"

#include "engine/core/type.h"
#include "engine/device/screen.h"
#include "src/effects/blur/blur_steps.h"

using namespace tessel;

void BlurComponent::OnCreate()
{
    NeedMaterial(m_BlurMat, BlurSteps::kShader);
}

void BlurComponent::OnFrame()
{
    m_Cmd.Detach();
    if (!blurCamera || !m_BlurMat || !(blurIntensity > 0))
        return;
    Record();
    m_Cmd.Attach(*blurCamera, cameraEvent);
}

void BlurComponent::Record()
{
    static const PropertyName sharp = "K4VCTempTarget0", blurred = "_BlurTex", scratch = "K4VCTempTarget2";
    const RenderTarget image = RenderTarget::Camera();
    const TextureDescription half = BlurSteps::Size(Screen::GetWidth(), Screen::GetHeight(), 1);
    m_Cmd.Clear();
    m_Cmd.TakeTexture(blurred, half);
    m_Cmd.TakeTexture(scratch, half);
    if (m_MaskBlitMat) {
        m_Cmd.TakeTexture(sharp, half); // it returns when the camera has ended
        m_Cmd.Blit(image, sharp);
        m_Cmd.Blit(sharp, blurred);
    } else {
        m_Cmd.Blit(image, blurred);
    }
    BlurSteps::Record(m_Cmd, blurred, scratch, *m_BlurMat, blurTimes, 1, blurIntensity);
    if (m_MaskBlitMat) {
        PropertyBlock values; // others may use the same material with values of their own
        values.Set("_MaskTex_ST", m_MaskST);
        values.Set("_BlurColor", m_BlurColor);
        m_Cmd.Blit(sharp, image, m_MaskBlitMat.Get(), -1, values);
    } else {
        m_Cmd.Blit(blurred, image);
    }
    m_Cmd.SetTarget(image);
    m_Cmd.ClearTarget(true, false);
    m_Cmd.GiveBack(blurred);
    m_Cmd.GiveBack(scratch);
}

void BlurComponent::OnDestroy()
{
    DestroyAndForget(m_BlurMat);
}

void DescribeBlurComponent()
{
    using B = BlurComponent;
    Describe<B, Component>("BlurComponent")
        .Data("blurCamera", &B::blurCamera)
        .Data("cameraEvent", &B::cameraEvent)
        .Data("blurTimes", &B::blurTimes)
        .Data("blurIntensity", &B::blurIntensity)
        .Data("m_MaskBlitMat", &B::m_MaskBlitMat)
        .Data("m_MaskST", &B::m_MaskST)
        .Data("m_BlurColor", &B::m_BlurColor);
}
