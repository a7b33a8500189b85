// Light shafts, as an effect of the engine's volumes: rays that stream from a point out of the image's bright parts.
#pragma once
#include "engine/render/volume.h"
#include "src/render/postfx/factories.h"

class Tyndall;

class TyndallRenderer {
public:
    void Render(const Tyndall& settings, tessel::VolumeContext& context); // a plain copy without the shader
    void Release() { m_Materials.Dispose(); }

private:
    MaterialFactory m_Materials;
};

class Tyndall : public tessel::VolumeEffect {
public:
    bool IsEnabledAndSupported(const tessel::VolumeContext&) const override
    {
        return GetEnabled() && intensity->m_Value > 0;
    }
    void Render(tessel::VolumeContext& context) override { m_Renderer.Render(*this, context); }
    bool HasOverride() const // of anything but the weight of the noise, which a timeline overrides itself
    {
        return center->m_Override || intensity->m_Override || samples->m_Override || threshold->m_Override ||
               range->m_Override || radius->m_Override || color->m_Override || blurOnlyMode->m_Override;
    }

    tessel::VolumeField<tessel::Vec2> center{tessel::Vec2(0.5f)}; // 0…1 across the screen
    tessel::VolumeField<float> intensity{1.0f};
    tessel::VolumeField<int> samples{5};        // in each step
    tessel::VolumeField<float> threshold{0.0f}; // what is brighter sends rays
    tessel::VolumeField<float> range{1.0f};
    tessel::VolumeField<tessel::Vec3> radius{tessel::Vec3(0.2f, 0.4f, 0.6f)}; // of the three steps
    tessel::VolumeField<tessel::Color> color{tessel::Color::White()};
    tessel::VolumeField<float> noiseWeight{1.0f};
    tessel::VolumeField<bool> blurOnlyMode{false}; // the rays without the scene

protected:
    void OnDying() override { m_Renderer.Release(); }

private:
    TyndallRenderer m_Renderer;
};

void DescribeTyndall();
