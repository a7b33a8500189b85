// The baked light and the fog of the scene.
#pragma once
#include "engine/assets/texture.h"
#include "engine/scene/component.h"

namespace tessel {

struct Lightmap {
    Ref<Texture> m_Color, m_Direction, m_ShadowMask;
};
enum class LightmapMode { NonDirectional, CombinedDirectional };

using LightProbes =
    std::vector<std::vector<float>>; // each has nine coefficients for red, then for green, then for blue

enum class FogMode { Linear = 1, Exponential, ExponentialSquared };
struct FogShape {
    FogMode m_Mode = FogMode::ExponentialSquared;
    float m_Density = 0.01f, m_Start = 0, m_End = 300;
};

struct Lightmaps {
    static constexpr size_t kProbeCoefficients = 27;

    static std::vector<Lightmap> GetAll() { return s_All; } // renderers name them by their place
    static void SetAll(std::vector<Lightmap> all) { s_All = std::move(all); }
    static LightmapMode GetMode() { return s_Mode; }
    static void SetMode(LightmapMode mode) { s_Mode = mode; }
    static LightProbes GetProbes() { return s_Probes; }
    static void SetProbes(LightProbes probes); // throws when one has another number of coefficients
    static bool GetFog() { return s_Fog; }
    static void SetFog(bool on) { s_Fog = on; }
    static FogShape GetFogShape() { return s_FogShape; }
    static void SetFogShape(FogShape shape) { s_FogShape = shape; }
    static void Reset();

private:
    inline static std::vector<Lightmap> s_All;
    inline static LightmapMode s_Mode = LightmapMode::NonDirectional;
    inline static LightProbes s_Probes;
    inline static bool s_Fog = false;
    inline static FogShape s_FogShape;
};

// How a scene brings them: on its first object, so that they are there when the others are created. They are reset when
// it ends, unless a later one has taken over.
class SceneLighting : public Component {
public:
    void OnCreate() override;
    void OnDestroy() override;

    std::vector<Lightmap> m_Lightmaps;
    LightProbes m_Probes;
    bool m_Fog = false;
    FogShape m_FogShape;
};

void DescribeLightmaps();

} // namespace tessel
