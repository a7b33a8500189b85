/*
 * Registers the lightmap baker's enums, records, assets and components with the engine's type
 * descriptions, and gives a body to the few settings methods that need one. DescribeTovrelSettings
 * is the way in: it describes the enums, then the plain records, then the asset and component
 * types that build on both. Each description pairs a text name with a C++ member, so these strings
 * and the declarations in the header have to be kept in step by hand. Apart from that, Instance()
 * fills the shared settings slot on demand, and the two OnCreate hooks keep a component from
 * standing twice on one object.
 */
#include "src/render/lightmaps/tovrel_settings.h"

#include "engine/core/type.h"
#include "engine/scene/one_per_object.h"

using namespace tessel;
using namespace GPUBaking;

// Creates an object only while s_Instance is empty, so settings given to SetInstance() beforehand
// are returned as they are. After SetInstance(nullptr) the next call starts again from the
// defaults in the header. Callers therefore need no null check, but they can't learn from the
// result whether the settings were loaded or have just been made.
TovrelSettings* TovrelSettings::Instance()
{
    if (!s_Instance)
        s_Instance = new TovrelSettings;
    return s_Instance.Get();
}

// The check is made at creation, by the newcomer on itself, so the light component that was on the
// object first is the one that stays.
void TovrelBaseLight::OnCreate()
{
    EndIfSecond(this);
}

// The same rule as for TovrelBaseLight, applied to this type: with two sets of parameters on one
// object it would be unclear which of them counts.
void TovrelLightmapBakingParameters::OnCreate()
{
    EndIfSecond(this);
}

// An empty optional is filled by emplace() with the header's defaults; a filled one is returned
// untouched, so changes made through the reference last. The reference points into the optional's
// own storage and is dead after a reset() or once this object is gone. Asking is not neutral:
// afterwards the record is present, which code that tests RayTracingSettings will notice.
TovrelRayTracingSettings& TovrelDebugSettings::GetRayTracingSettings()
{
    return RayTracingSettings ? *RayTracingSettings : RayTracingSettings.emplace();
}

namespace {

// Names every enumerator of the header's enums. Nothing here walks an enum by itself, so a new
// enumerator needs its own line. The strings repeat the spelling of the code, "Hight" included,
// and a lookup by name has to use that same spelling.
void DescribeChoices()
{
    // The string is tied to the C++ type only here. Renaming the enum in C++ leaves the described
    // name as it was, and changing the string changes the name without any word from the compiler.
    Describe<ETovrelQualityLevel>("GPUBaking.ETovrelQualityLevel")
        .Constant("Preview", ETovrelQualityLevel::Preview)
        .Constant("Medium", ETovrelQualityLevel::Medium)
        .Constant("Hight", ETovrelQualityLevel::Hight)
        .Constant("Production", ETovrelQualityLevel::Production);
    Describe<ETovrelBakingMode>("GPUBaking.ETovrelBakingMode")
        .Constant("IndirectOnly", ETovrelBakingMode::IndirectOnly)
        .Constant("ShadowMask", ETovrelBakingMode::ShadowMask)
        .Constant("Subtractive", ETovrelBakingMode::Subtractive);
    Describe<ELightmapDenoiserMode>("GPUBaking.ELightmapDenoiserMode")
        .Constant("DenoiserA", ELightmapDenoiserMode::DenoiserA)
        .Constant("DenoiserB_LM", ELightmapDenoiserMode::DenoiserB_LM)
        .Constant("DenoiserB_RT", ELightmapDenoiserMode::DenoiserB_RT)
        .Constant("Disable", ELightmapDenoiserMode::Disable);
    Describe<EPackedOrder>("GPUBaking.EPackedOrder")
        .Constant("WidthFirst", EPackedOrder::WidthFirst)
        .Constant("HeightFirst", EPackedOrder::HeightFirst)
        .Constant("Diagonal", EPackedOrder::Diagonal);
    Describe<ETovrelBakingResultMode>("GPUBaking.ETovrelBakingResultMode")
        .Constant("TovrelBakeResultAsset", ETovrelBakingResultMode::TovrelBakeResultAsset)
        .Constant("TesselLightingAsset", ETovrelBakingResultMode::TesselLightingAsset)
        .Constant("TovrelAndTesselAsset", ETovrelBakingResultMode::TovrelAndTesselAsset);
    Describe<ETovrelDirectionalMode>("GPUBaking.ETovrelDirectionalMode")
        .Constant("NonDirectional", ETovrelDirectionalMode::NonDirectional)
        .Constant("Directional", ETovrelDirectionalMode::Directional);
    Describe<TovrelLightmapUVMode>("GPUBaking.TovrelLightmapUVMode")
        .Constant("Default", TovrelLightmapUVMode::Default)
        .Constant("OriginalUV", TovrelLightmapUVMode::OriginalUV);
}

// Describes the records through member pointers. Such a pointer carries the type of its field, so
// a field that turns from int32_t into float needs no edit here, and a removed or renamed one
// stops the build. An added field builds without complaint and stays undescribed until it gets its
// line.
void DescribeRecords()
{
    Describe<TovrelAtlasSettings>("GPUBaking.TovrelAtlasSettings")
        .Data("MaxLightmapCount", &TovrelAtlasSettings::MaxLightmapCount)
        .Data("MaxLightmapSize", &TovrelAtlasSettings::MaxLightmapSize)
        .Data("TexelPerUnit", &TovrelAtlasSettings::TexelPerUnit)
        .Data("Padding", &TovrelAtlasSettings::Padding)
        .Data("bUseAlternateMode", &TovrelAtlasSettings::bUseAlternateMode);
    Describe<TovrelLightmapSettings>("GPUBaking.TovrelLightmapSettings")
        .Data("SamplesPerPixel", &TovrelLightmapSettings::SamplesPerPixel)
        .Data("MaxBounces", &TovrelLightmapSettings::MaxBounces)
        .Data("MaxSkyBounces", &TovrelLightmapSettings::MaxSkyBounces)
        .Data("PenumbraShadowFraction", &TovrelLightmapSettings::PenumbraShadowFraction)
        .Data("RasterizationBias", &TovrelLightmapSettings::RasterizationBias)
        .Data("Denoiser", &TovrelLightmapSettings::Denoiser)
        .Data("DirectionalMode", &TovrelLightmapSettings::DirectionalMode)
        .Data("bUseHDRLightmap", &TovrelLightmapSettings::bUseHDRLightmap);
    Describe<TovrelShadowSettings>("GPUBaking.TovrelShadowSettings")
        .Data("Enabled", &TovrelShadowSettings::Enabled)
        .Data("MaxUpSamplingFactor", &TovrelShadowSettings::MaxUpSamplingFactor)
        .Data("ApproximateMaxTransitionDistance", &TovrelShadowSettings::ApproximateMaxTransitionDistance)
        .Data("MaxTransitionDistanceWorldSpace", &TovrelShadowSettings::MaxTransitionDistanceWorldSpace)
        .Data("MinDistanceFieldUpsampleFactor", &TovrelShadowSettings::MinDistanceFieldUpsampleFactor);
    // Comes ahead of TovrelLightProbeSettings, which holds one of these. Inner types are described
    // before the types that contain them throughout; keep to that when adding a record.
    Describe<TovrelAutoGenerationSetting>("GPUBaking.TovrelAutoGenerationSetting")
        .Data("AutoGeneration", &TovrelAutoGenerationSetting::AutoGeneration)
        .Data("NumSurfaceLayers", &TovrelAutoGenerationSetting::NumSurfaceLayers)
        .Data("SurfaceSpacing", &TovrelAutoGenerationSetting::SurfaceSpacing)
        .Data("FirstLayerHeight", &TovrelAutoGenerationSetting::FirstLayerHeight)
        .Data("LayerHeight", &TovrelAutoGenerationSetting::LayerHeight)
        .Data("DetailVolumeSampleSpacing", &TovrelAutoGenerationSetting::DetailVolumeSampleSpacing)
        .Data("VolumeLightSampleSpacing", &TovrelAutoGenerationSetting::VolumeLightSampleSpacing)
        .Data("MaxVolumeSamples", &TovrelAutoGenerationSetting::MaxVolumeSamples)
        .Data("MaxSurfaceLightSamples", &TovrelAutoGenerationSetting::MaxSurfaceLightSamples)
        .Data("bUseMaxSurfaceSampleNum", &TovrelAutoGenerationSetting::bUseMaxSurfaceSampleNum)
        .Data("ForAllSurface", &TovrelAutoGenerationSetting::ForAllSurface);
    Describe<TovrelLightProbeSettings>("GPUBaking.TovrelLightProbeSettings")
        .Data("SamplesPerPixel", &TovrelLightProbeSettings::SamplesPerPixel)
        .Data("MaxBounces", &TovrelLightProbeSettings::MaxBounces)
        .Data("WindowingTargetLaplacian", &TovrelLightProbeSettings::WindowingTargetLaplacian)
        .Data("AutoGenerationSetting", &TovrelLightProbeSettings::AutoGenerationSetting);
    Describe<TovrelOcclusionSettings>("GPUBaking.TovrelOcclusionSettings")
        .Data("Enabled", &TovrelOcclusionSettings::Enabled)
        .Data("MaxAmbientDistance", &TovrelOcclusionSettings::MaxAmbientDistance)
        .Data("DirectFraction", &TovrelOcclusionSettings::DirectFraction)
        .Data("IndirectFraction", &TovrelOcclusionSettings::IndirectFraction)
        .Data("OcclusionExponent", &TovrelOcclusionSettings::OcclusionExponent);
    Describe<TovrelSeamSettings>("GPUBaking.TovrelSeamSettings")
        .Data("EnableFix", &TovrelSeamSettings::EnableFix)
        .Data("NumSamples", &TovrelSeamSettings::NumSamples)
        .Data("Lambda", &TovrelSeamSettings::Lambda)
        .Data("CosNormalThreshold", &TovrelSeamSettings::CosNormalThreshold);
    Describe<TovrelMiscSettings>("GPUBaking.TovrelMiscSettings")
        .Data("UseConservativeTexelRasterization", &TovrelMiscSettings::UseConservativeTexelRasterization)
        .Data("MaxOffset", &TovrelMiscSettings::MaxOffset)
        .Data("SmallestTexelRadius", &TovrelMiscSettings::SmallestTexelRadius)
        .Data("NormalOffsetScale", &TovrelMiscSettings::NormalOffsetScale)
        .Data("TangentOffsetScale", &TovrelMiscSettings::TangentOffsetScale)
        .Data("NormalTextureResolution", &TovrelMiscSettings::NormalTextureResolution)
        .Data("PackedOrder", &TovrelMiscSettings::PackedOrder)
        .Data("LightmapScaleFraction", &TovrelMiscSettings::LightmapScaleFraction)
        .Data("bUseMetaPass", &TovrelMiscSettings::bUseMetaPass)
        .Data("bUseSceneNameForOutputPath", &TovrelMiscSettings::bUseSceneNameForOutputPath)
        .Data("AlbedoBoost", &TovrelMiscSettings::AlbedoBoost)
        .Data("IndirectIntensity", &TovrelMiscSettings::IndirectIntensity)
        .Data("SharedLODIndex", &TovrelMiscSettings::SharedLODIndex);
    Describe<TovrelRayTracingSettings>("GPUBaking.TovrelRayTracingSettings")
        .Data("DebugMaxBounces", &TovrelRayTracingSettings::DebugMaxBounces)
        .Data("DebugSamplesPerPixel", &TovrelRayTracingSettings::DebugSamplesPerPixel)
        .Data("bDrawShadowLight", &TovrelRayTracingSettings::bDrawShadowLight)
        .Data("bDrawLightColor", &TovrelRayTracingSettings::bDrawLightColor)
        .Data("bShowDebugRay", &TovrelRayTracingSettings::bShowDebugRay)
        .Data("bDrawPoints", &TovrelRayTracingSettings::bDrawPoints)
        .Data("bDrawAlbedoColor", &TovrelRayTracingSettings::bDrawAlbedoColor)
        .Data("bDrawSkyLightRay", &TovrelRayTracingSettings::bDrawSkyLightRay);
    // RayTracingSettings is given as the optional itself and not through GetRayTracingSettings().
    // Reading it by this pointer doesn't create the record, so an absent one can stay absent.
    Describe<TovrelDebugSettings>("GPUBaking.TovrelDebugSettings")
        .Data("bDebugLightingSystem", &TovrelDebugSettings::bDebugLightingSystem)
        .Data("bDebugLightmapTexel", &TovrelDebugSettings::bDebugLightmapTexel)
        .Data("RayTracingSettings", &TovrelDebugSettings::RayTracingSettings);
}

} // namespace

// The order of the calls follows the dependencies: TovrelSettings has enum fields and shared
// records as members, and TovrelLightmapBakingParameters has an enum field.
void DescribeTovrelSettings()
{
    DescribeChoices();
    DescribeRecords();
    // The second template argument repeats the base class from the header and must be changed
    // along with it. The static s_Instance is left out, so which settings are current is no part
    // of the described data.
    Describe<TovrelSettings, DataAsset>("GPUBaking.TovrelSettings")
        .Data("QualityLevel", &TovrelSettings::QualityLevel)
        .Data("BakingMode", &TovrelSettings::BakingMode)
        .Data("BakingResultMode", &TovrelSettings::BakingResultMode)
        .Data("AtlasSettings", &TovrelSettings::AtlasSettings)
        .Data("LightmapSettings", &TovrelSettings::LightmapSettings)
        .Data("ShadowSettings", &TovrelSettings::ShadowSettings)
        .Data("LightProbeSettings", &TovrelSettings::LightProbeSettings)
        .Data("OcclusionSettings", &TovrelSettings::OcclusionSettings)
        .Data("SeamSettings", &TovrelSettings::SeamSettings)
        .Data("MiscSettings", &TovrelSettings::MiscSettings);
    Describe<TovrelBaseLight, Component>("GPUBaking.TovrelBaseLight")
        .Data("UpdateWithTessel", &TovrelBaseLight::UpdateWithTessel)
        .Data("bUseTemperature", &TovrelBaseLight::bUseTemperature)
        .Data("color", &TovrelBaseLight::color)
        .Data("intensity", &TovrelBaseLight::intensity)
        .Data("indirectMultiplier", &TovrelBaseLight::indirectMultiplier);
    // Some names also occur in TovrelLightmapSettings, but these are separate fields with defaults
    // of their own, and the denoiser is called DenoiserMode here and Denoiser there.
    Describe<TovrelLightmapBakingParameters, Component>("GPUBaking.TovrelLightmapBakingParameters")
        .Data("DenoiserMode", &TovrelLightmapBakingParameters::DenoiserMode)
        .Data("SamplesPerPixel", &TovrelLightmapBakingParameters::SamplesPerPixel)
        .Data("MaxBounces", &TovrelLightmapBakingParameters::MaxBounces)
        .Data("MaxSkyBounces", &TovrelLightmapBakingParameters::MaxSkyBounces)
        .Data("PenumbraShadowFraction", &TovrelLightmapBakingParameters::PenumbraShadowFraction)
        .Data("SeamFixed", &TovrelLightmapBakingParameters::SeamFixed);
    // There are no fields to list, as the class adds none to DataAsset. The line still ties the
    // type to its name and base.
    Describe<TovrelLightmapGroupAsset, DataAsset>("GPUBaking.TovrelLightmapGroupAsset");
}
