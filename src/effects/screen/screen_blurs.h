// Two short blurs of the whole screen around their object. Each switches its object off when its time is over, and
// plays again when the object is switched on.
#pragma once
#include "engine/animation/curve.h"
#include "engine/core/shared.h"
#include "engine/render/material.h"
#include "src/effects/screen/screen_redraw.h"

class AScreenBlur : public tessel::Component {
public:
    float Duration = 1; // seconds
    tessel::SharedRecord<tessel::Curve> m_BlurScaleCurve =
        tessel::Curve::Linear(0, 0, 1, 1); // strength over the share of that time

    void OnFrame() override;
    void OnDisable() override;

protected:
    AScreenBlur(const char* listName, const char* copyName) : m_Redraw(listName, copyName) {}
    void Begin(const char* shaderName); // on renderCamera; idle without it, or without the shader
    tessel::RenderTextureFormat CopyFormat() const;
    virtual void DrawBack(tessel::CommandBuffer& commands, tessel::PropertyName copy,
                          const tessel::TextureDescription& description) const;
    virtual void Write(tessel::Vec3 center, float strength) = 0;

    tessel::Ref<tessel::Camera> renderCamera;
    tessel::Ref<tessel::Material> m_BlurMat;

private:
    float m_CuretnUseTime = 0;
    tessel::Ref<tessel::Shader> m_BlurShader;
    ScreenRedraw m_Redraw;
};

// Splits the colours. Always on the main camera.
class DispersionComponent : public AScreenBlur {
public:
    DispersionComponent() : AScreenBlur("Dispersion", "_DisScreenCopyTexture") {}
    void OnEnable() override;

    bool IsTargetCenter = true;

private:
    void Write(tessel::Vec3 center, float strength) override;
};

class RadialBlurComponent : public AScreenBlur {
public:
    RadialBlurComponent() : AScreenBlur("RadialBlur", "_K4VScreenCopyTexture") {}
    void OnEnable() override;

    bool IsDownSample = false;                 // blurs a copy of a quarter of the size
    tessel::Ref<tessel::Camera> m_GivenCamera; // none: the main camera

private:
    void DrawBack(tessel::CommandBuffer& commands, tessel::PropertyName copy,
                  const tessel::TextureDescription& description) const override;
    void Write(tessel::Vec3 center, float strength) override;
};

void DescribeScreenBlurs();
