// The baked light and the fog of the scene. Of scenes beside each other those of the newest count, until it ends.
#pragma once
#include "engine/assets/texture.h"
#include "engine/core/delegate.h"
#include "engine/core/wishes.h"
#include "engine/scene/component.h"

#include <map>

namespace tessel {

struct Lightmap {
    Ref<Texture> m_Color, m_Direction, m_ShadowMask;
};
enum class LightmapMode { NonDirectional, CombinedDirectional };

using LightProbe = std::vector<float>; // nine coefficients for red, then for green, then for blue
using LightProbes = std::vector<LightProbe>;

enum class FogMode { Linear = 1, Exponential, ExponentialSquared };
struct FogShape {
    FogMode m_Mode = FogMode::ExponentialSquared;
    float m_Density = 0.01f, m_Start = 0, m_End = 300;
};

// What one scene has of them.
class SceneLight {
public:
    LightProbes GetProbes() const;
    void SetProbes(LightProbes probes); // throws when one has another number of coefficients
    // Other values for some probes, by their place, while the answer is held and nobody sets them all.
    [[nodiscard]] Wish ChangeProbes(std::map<int, LightProbe> values);

    std::vector<Lightmap> m_Lightmaps;
    bool m_Fog = false;
    FogShape m_FogShape;

private:
    LightProbes m_Probes;
    std::vector<std::weak_ptr<const std::map<int, LightProbe>>> m_Changes; // the newest last
};

struct Lightmaps {
    static constexpr size_t kProbeCoefficients = 27;

    static const std::shared_ptr<SceneLight>& Scene(); // the one that counts; below, its values
    inline static Event<> s_OnOtherScene;              // lightmaps may have moved to other places

    static std::vector<Lightmap> GetAll(); // renderers name them by their place
    static void SetAll(std::vector<Lightmap> all);
    static LightProbes GetProbes() { return Scene()->GetProbes(); }
    static void SetProbes(LightProbes probes) { Scene()->SetProbes(std::move(probes)); }
    static bool GetFog(); // false too while the quality does without
    static void SetFog(bool on) { Scene()->m_Fog = on; }
    static FogShape GetFogShape() { return Scene()->m_FogShape; }
    static void SetFogShape(FogShape shape) { Scene()->m_FogShape = shape; }
    static LightmapMode GetMode() { return s_Mode; }
    static void SetMode(LightmapMode mode) { s_Mode = mode; }

    // The one with this colour that is there already, or a new one behind those of the scene. A new one stays for as
    // long as somebody holds it; the others keep their places when it goes.
    struct Place {
        int m_Index;
        std::shared_ptr<const Lightmap> m_Held; // none for those of the scene
    };
    [[nodiscard]] static Place Join(const Lightmap& map);

    static void Reset(); // those that were set without a scene

private:
    inline static LightmapMode s_Mode = LightmapMode::NonDirectional;
};

// How a scene brings its lightmaps and fog: on its first object, so that they are there when the others are created.
class SceneLighting : public Component {
public:
    void OnCreate() override;
    void OnDestroy() override { m_InForce.reset(); }

    std::vector<Lightmap> m_Lightmaps;
    LightProbes m_Probes;
    bool m_Fog = false;
    FogShape m_FogShape;

private:
    Wish m_InForce;
};

void DescribeLightmaps();

} // namespace tessel
