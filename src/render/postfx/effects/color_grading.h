// Tone mapping and all corrections of colour, baked into one lookup table whenever the settings change.
#pragma once
#include "engine/animation/curve.h"
#include "src/render/postfx/post_processing_component.h"

struct ColorGradingSettings {
    enum class Tonemapper { None, ACES, Neutral };
    struct Tonemapping {
        Tonemapper tonemapper = Tonemapper::Neutral;
        float neutralBlackIn = 0, neutralWhiteIn = 10;   // the range of brightness that is stretched…
        float neutralBlackOut = 0, neutralWhiteOut = 10; // …to this one
        float neutralWhiteLevel = 5;                     // what then becomes white
        float neutralWhiteClip = 10;                     // nothing is brighter
    };
    struct Basic {
        float postExposure = 0;          // stops
        float temperature = 0, tint = 0; // -100…100: above 0 warmer, and more magenta
        float hueShift = 0;              // degrees
        float saturation = 1, contrast = 1;
    };
    struct ChannelMixer {
        tessel::Vec3 red{1, 0, 0}, green{0, 1, 0}, blue{0, 0, 1};
        int currentEditingChannel = 0;
    };
    // A wheel's colour tints without changing the brightness, so every grey is neutral. Its alpha brightens or darkens.
    enum class WheelMode { Linear, Log };
    struct LogWheels {
        tessel::Color slope{0, 0, 0, 0}, power{0, 0, 0, 0}, offset{0, 0, 0, 0};
    };
    struct LinearWheels {
        tessel::Color lift{0, 0, 0, 0}, gamma{0, 0, 0, 0}, gain{0, 0, 0, 0};
    };
    struct ColorWheels {
        WheelMode mode = WheelMode::Log; // which three count
        LogWheels log;
        LinearWheels linear;
    };
    struct Curves { // over 0…1; one without keys changes nothing
        tessel::Curve master, red, green, blue;
        tessel::Curve hueVShue, hueVSsat, satVSsat, lumVSsat; // 0.5 is neutral
        int currentEditingCurve = 0;
    };

    Tonemapping tonemapping;
    Basic basic;
    ChannelMixer channelMixer;
    ColorWheels colorWheels;
    Curves curves;
};

class ColorGradingModel : public ModelWith<ColorGradingSettings> {
public:
    void OnValidate() override { isDirty = true; }

    bool isDirty = true;
    tessel::KeptTexture bakedLut; // one for all cameras
};

class ColorGradingComponent : public PostProcessingComponentRenderTexture<ColorGradingModel> {
public:
    void Prepare(tessel::Material& uber) override;
    void OnGui() const;
    void OnDisable() override;

private:
    void Bake();
    tessel::Texture* BakeCurves();

    tessel::Ref<tessel::Texture> m_GradingCurves;
};

void DescribeColorGradingModel();
