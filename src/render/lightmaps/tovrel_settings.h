// The settings of the lightmap baker. It is no part of the client; scenes and assets that it has touched carry these.
#pragma once
#include "engine/assets/data_asset.h"
#include "engine/core/geometry.h"
#include "engine/core/shared.h"
#include "engine/scene/component.h"

#include <optional>

namespace GPUBaking {

// The numbers are implicit: Preview is 0 and Production 3. A value inserted in the middle
// renumbers those behind it, so anything kept as a number would change its meaning; add new ones
// at the end.
enum class ETovrelQualityLevel { Preview, Medium, Hight, Production };
enum class ETovrelBakingMode { IndirectOnly, ShadowMask, Subtractive };
// Disable comes last, as 3, so a zeroed value means DenoiserA and not that denoising is off.
enum class ELightmapDenoiserMode { DenoiserA, DenoiserB_LM, DenoiserB_RT, Disable };
enum class EPackedOrder { WidthFirst, HeightFirst, Diagonal };
enum class ETovrelBakingResultMode { TovrelBakeResultAsset, TesselLightingAsset, TovrelAndTesselAsset };
enum class ETovrelDirectionalMode { NonDirectional, Directional };
enum class TovrelLightmapUVMode { Default, OriginalUV };

struct TovrelAtlasSettings {
    int32_t MaxLightmapCount = 3, MaxLightmapSize = 2048;
    float TexelPerUnit = 10;
    bool Padding = true, bUseAlternateMode = false;
};

// The values for the whole scene. TovrelLightmapBakingParameters has its own for a single object,
// and the defaults differ: 1024 samples and 4 sky bounces here, 4096 and 1 there.
struct TovrelLightmapSettings {
    int32_t SamplesPerPixel = 1024, MaxBounces = 4, MaxSkyBounces = 4;
    float PenumbraShadowFraction = 0.3f, RasterizationBias = 1;
    ELightmapDenoiserMode Denoiser = ELightmapDenoiserMode::DenoiserA;
    ETovrelDirectionalMode DirectionalMode = ETovrelDirectionalMode::NonDirectional;
    bool bUseHDRLightmap = true;
};

struct TovrelShadowSettings {
    bool Enabled = true;
    int32_t MaxUpSamplingFactor = 5;
    float ApproximateMaxTransitionDistance = 1, MaxTransitionDistanceWorldSpace = 0.5f;
    int32_t MinDistanceFieldUpsampleFactor = 5;
};

struct TovrelAutoGenerationSetting {
    bool AutoGeneration = false;
    int32_t NumSurfaceLayers = 2;
    float SurfaceSpacing = 3, FirstLayerHeight = 0.5f, LayerHeight = 2.5f;
    float DetailVolumeSampleSpacing = 3, VolumeLightSampleSpacing = 30;
    int32_t MaxVolumeSamples = 250000, MaxSurfaceLightSamples = 500000;
    bool bUseMaxSurfaceSampleNum = true, ForAllSurface = true;
};

// The sample and bounce counts are separate from those of TovrelLightmapSettings, so changing the
// lightmap's leaves the probes at 512 and 4.
struct TovrelLightProbeSettings {
    int32_t SamplesPerPixel = 512, MaxBounces = 4;
    float WindowingTargetLaplacian = 0;
    tessel::SharedRecord<TovrelAutoGenerationSetting> AutoGenerationSetting;
};

struct TovrelOcclusionSettings {
    bool Enabled = false;
    float MaxAmbientDistance = 0.2f, DirectFraction = 1, IndirectFraction = 1, OcclusionExponent = 2;
};

struct TovrelSeamSettings {
    bool EnableFix = false;
    int32_t NumSamples = 1;
    float Lambda = 0.1f, CosNormalThreshold = 0.5f;
};

struct TovrelMiscSettings {
    bool UseConservativeTexelRasterization = true;
    float MaxOffset = 10, SmallestTexelRadius = 0.001f, NormalOffsetScale = 0.5f, TangentOffsetScale = 0.8f;
    int32_t NormalTextureResolution = 128;
    EPackedOrder PackedOrder = EPackedOrder::Diagonal;
    float LightmapScaleFraction = 0.8f;
    bool bUseMetaPass = true, bUseSceneNameForOutputPath = false;
    float AlbedoBoost = 1, IndirectIntensity = 1;
    int32_t SharedLODIndex = -1;
};

// The root of the scene's settings: three modes directly, everything else in groups. The debug
// settings are not among them and have to be held elsewhere.
class TovrelSettings : public tessel::DataAsset {
public:
    static TovrelSettings* Instance(); // a fresh one while none is set
    // Replaces the current settings for all later calls of Instance(). Null empties the slot, and
    // the next Instance() then makes an object with defaults instead of returning null. A pointer
    // fetched before the change still means the former object, so fetch it anew.
    static void SetInstance(TovrelSettings* settings) { s_Instance = settings; }

    ETovrelQualityLevel QualityLevel = ETovrelQualityLevel::Production;
    ETovrelBakingMode BakingMode = ETovrelBakingMode::ShadowMask;
    ETovrelBakingResultMode BakingResultMode = ETovrelBakingResultMode::TovrelBakeResultAsset;
    tessel::SharedRecord<TovrelAtlasSettings> AtlasSettings;
    tessel::SharedRecord<TovrelLightmapSettings> LightmapSettings;
    tessel::SharedRecord<TovrelShadowSettings> ShadowSettings;
    tessel::SharedRecord<TovrelLightProbeSettings> LightProbeSettings;
    tessel::SharedRecord<TovrelOcclusionSettings> OcclusionSettings;
    tessel::SharedRecord<TovrelSeamSettings> SeamSettings;
    tessel::SharedRecord<TovrelMiscSettings> MiscSettings;

private:
    // Being inline, the one definition can stand in the header and is shared by every source file
    // that includes it.
    inline static tessel::Ref<TovrelSettings> s_Instance;
};

class TovrelBaseLight : public tessel::Component {
public:
    void OnCreate() override; // a second one on an object ends itself

    bool UpdateWithTessel = false, bUseTemperature = false;
    tessel::Color color = tessel::Color::White();
    float intensity = 1, indirectMultiplier = 1;
};

// For one object, in place of the scene's.
class TovrelLightmapBakingParameters : public tessel::Component {
public:
    void OnCreate() override; // a second one on an object ends itself

    ELightmapDenoiserMode DenoiserMode = ELightmapDenoiserMode::DenoiserA;
    // Merely adding the component already changes the numbers for its object, since these defaults
    // are not those of the scene's settings.
    int32_t SamplesPerPixel = 4096, MaxBounces = 4, MaxSkyBounces = 1;
    float PenumbraShadowFraction = 1;
    bool SeamFixed = true;
};

// Adds nothing to DataAsset; it exists to be a type of its own.
class TovrelLightmapGroupAsset : public tessel::DataAsset {};

struct TovrelRayTracingSettings {
    int32_t DebugMaxBounces = 4, DebugSamplesPerPixel = 32;
    bool bDrawShadowLight = true, bDrawLightColor = true;
    bool bShowDebugRay = false, bDrawPoints = false, bDrawAlbedoColor = false, bDrawSkyLightRay = false;
};

struct TovrelDebugSettings {
    // The reference leads into RayTracingSettings below, so don't keep it longer than this struct.
    TovrelRayTracingSettings& GetRayTracingSettings(); // made at the first call

    bool bDebugLightingSystem = false, bDebugLightmapTexel = false;
    // Empty until the getter or an assignment fills it. Test it before dereferencing it directly.
    std::optional<TovrelRayTracingSettings> RayTracingSettings;
};

// For an editor to fill.
struct TovrelEditorAPI {
    // Static, so the whole program shares one set, and whoever assigns one replaces it for
    // everybody. Those that return bool give their caller an answer; the void ones only start
    // something.
    inline static tessel::Delegate<void()> StartBaking, StopBaking, BakeReflectionProbe;
    inline static tessel::Delegate<void()> ClearAllBakedResult, ClearLightingData;
    inline static tessel::Delegate<bool()> ExportBakedResult, ImportBakedResult, ConvertLightingData;
    inline static tessel::Delegate<bool(bool success)> OnCompleteEvent;
};

} // namespace GPUBaking

// Stands in the global namespace although the types it describes are in GPUBaking.
void DescribeTovrelSettings();
