/*
 * Turns the name of a shader into a file of the shader bundle and loads that file through the
 * resource manager. The table below is the one source of names: the lookup, both ways of finding
 * and the self-test all go by it. Find and FindFromBundle share Load and differ in two things, who
 * pins the bundle and what happens on failure. Nothing here keeps a shader, so each call goes
 * through the lookup and the resource manager again.
 */
#include "src/render/shaders/graphic_utli.h"

#include "engine/assets/bundle.h"
#include "engine/core/log.h"
#include "engine/render/camera.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/resource_manager.h"
#include "src/resource/settings/resource_config.h"

using tessel::Shader;

namespace {

// Each row is the name by which code asks, then the file in the bundle. The file cannot be worked
// out from the name: "K4V/UI/K4VUIBlur" lies in "K4VUIBlur.shader", and the file for
// "K4V/Actor/MainWithSelect1" has a space before its 1. The test expects a loaded shader to report
// the name of its row, and it counts the rows, so a new row changes that count too.
constexpr std::pair<std::string_view, std::string_view> kShaders[] = {
    {"K4V/UI/ArtFont", "K4V-UI-ArtFont.shader"},
    {"K4V/UI/Advanced", "K4V-UI-Advanced.shader"},
    {"K4V/UI/OutLineBlurImage", "K4V-UI-OutlineBlurImage.shader"},
    {"K4V/UI/K4VUIBlur", "K4VUIBlur.shader"},
    {"K4V/UI/Alpha", "K4V-UI-Alpha.shader"},
    {"Hidden/K4V/ImageEF", "Image-EF.shader"},
    {"Hidden/K4V/Bloom-EF", "Bloom-EF.shader"},
    {"Hidden/K4V/Blur-EF", "Blur-EF.shader"},
    {"Hidden/K4V/Tyndall", "Tyndall.shader"},
    {"Hidden/K4V/Distortion", "Distortion.shader"},
    {"Hidden/K4V/LayerBloomReplace", "LayerBloomReplace.shader"},
    {"Hidden/K4V/OutLine-EF", "OutLine-EF.shader"},
    {"K4V/UI/BlurColorLight", "K4V-UI-BlurColorLight.shader"},
    {"Hidden/AmbientWaves", "AmbientWaves.shader"},
    {"Hidden/BSplineResampling", "BSplineResampling.shader"},
    {"Hidden/NormalFromHeightMap", "NormalFromHeightMap.shader"},
    {"Hidden/Water_CircularRippleWaves", "Water_CircularRippleWaves.shader"},
    {"Hidden/Water_CircularRippleWaves_DynamicObs", "Water_CircularRippleWaves_DynamicObs.shader"},
    {"Hidden/Water_CircularRippleWaves_TextureObs", "Water_CircularRippleWaves_TextureObs.shader"},
    {"Water2D/LitWaterRippleAdvanced_FM", "LitWaterRippleAdvanced_FM.shader"},
    {"Water2D/LitWaterRippleAdvanced_TM", "LitWaterRippleAdvanced_TM.shader"},
    {"Water2D/WorldPosColorGradient", "WorldPosColorGradient.shader"},
    {"Hidden/K4V/TiltShift-EF", "TiltShift-EF.shader"},
    {"K4V/Actor/Matcap-Ghost", "K4V-Actor-Ghost.shader"},
    {"K4V/UI/CameraBlur", "K4V-UI-CameraBlur.shader"},
    {"K4V/Actor/Selected", "K4V-Actor-Selected.shader"},
    {"K4V/Actor/Selected_Face", "K4V-Actor-Selected-Face.shader"},
    {"K4V/Actor/Matcap-Ghost-Face", "K4V-Actor-Ghost-Face.shader"},
    {"K4V/Actor/Invalid", "K4V-Actor-Invalid.shader"},
    {"Hidden/K4V/RadialBlur-EF", "RadialBlur-EF.shader"},
    {"K4V/Performance", "Performance.shader"},
    {"K4V/UI/BlurColor-Multiply", "K4V-UI-BlurColor-Multiply.shader"},
    {"K4V/UI/BlurImage", "K4V-UI-BlurImage.shader"},
    {"K4V/Actor/MainWithSelect", "K4V-Actor-MainWithSelect.shader"},
    {"K4V/Actor/MainWithSelect1", "K4V-Actor-MainWithSelect 1.shader"},
    {"K4V/Actor/Common", "K4V-Actor-Common.shader"},
    {"Hidden/K4V/UI/ImageBlur", "K4V-UI-ImageBlur.shader"},
    {"K4V/FX/Other/Hexagonal", "K4V_Eff_Other_Hexagonal.shader"},
    {"Hidden/Post FX/Uber Shader", "Uber.shader"},
    {"Hidden/Post FX/Temporal Anti-aliasing", "TAA.shader"},
    {"Hidden/Post FX/Ambient Occlusion", "AmbientOcclusion.shader"},
    {"Hidden/Post FX/Blit", "Blit.shader"},
    {"Hidden/Post FX/Bloom", "Bloom.shader"},
    {"Hidden/Post FX/Depth Of Field", "DepthOfField.shader"},
    {"Hidden/Post FX/Eye Adaptation", "EyeAdaptation.shader"},
    {"Hidden/Post FX/FXAA", "FXAA.shader"},
    {"Hidden/Post FX/Grain Generator", "GrainGen.shader"},
    {"Hidden/Post FX/Lut Generator", "LutGen.shader"},
    {"Hidden/Post FX/Motion Blur", "MotionBlur.shader"},
    {"K4V/Scene/Standard", "K4VStandard.shader"},
    {"K4V/Scene/StandardDayNight", "K4VStandardDayNight.shader"},
    {"K4V/Shadow/Caster", "K4V-ShadowCaster.shader"},
    {"K4V/Shadow/Render", "K4V-ShadowRender.shader"},
    {"K4V/Shadow/Volume", "K4V-ShadowVolume.shader"},
    {"K4V/Scene/Homeland/LastAtten", "Homeland_ActorShadowTrend.shader"},
    {"K4V/Actor/SketchBlack", "K4V-Actor-SketchBlack.shader"},
    {"K4V/Image/BlitLerp", "BlitLerp.shader"},
    {"Hidden/K4V/Dispersion-EF", "Dispersion-EF.shader"},
    {"Hidden/K4V/AutoLensFlareIntensity", "AutoLensFlareIntensity.shader"},
    {"Hidden/K4V/PlanarReflectionMask", "PlanarReflectionMask.shader"},
    {"K4V/FX/Other/LotteryMask", "K4V_Eff_Other_LotteryMask.shader"},
};

// Keys and values are views into the string literals above, which live as long as the program, so
// no text is copied. Should a name stand in two rows, the map keeps one of them, while Test would
// still walk both.
const std::unordered_map<std::string_view, std::string_view> s_ShaderNameToAssets(std::begin(kShaders),
                                                                                  std::end(kShaders));

// Null stands for four cases alike: a name that is not in the table, no resource manager, one that
// is not ready yet, and a bundle that yields no shader for the file. The caller cannot tell them
// apart.
Shader* Load(const std::string& shaderName, bool pinFirst)
{
    // The plain null checks come before IsReady, so this may be called before the resource manager
    // exists or after it has gone.
    const auto assetName = GraphicUtli::ShaderNameToAssetName(shaderName);
    auto* resources = BaseUtil::SingletonManager::TryGetSingleton<ResourceManager>();
    if (!assetName || !resources || !resources->IsReady())
        return nullptr;
    // Pinning waits until the name is known and the manager is ready, so a wrong name does not pin
    // anything.
    if (pinFirst)
        resources->PinShaders();
    // The cast gives null both for a missing asset and for one of another type, which leaves
    // callers a single test.
    return dynamic_cast<Shader*>(resources->LoadABAsset(ResourceConfig::s_ShaderABName, *assetName));
}

} // namespace

// The match is exact: "K4V/UI/Alpha" gives "K4V-UI-Alpha.shader", while "k4v/ui/alpha" gives no
// value. The result is a copy that the caller owns.
std::optional<std::string> GraphicUtli::ShaderNameToAssetName(const std::string& shaderName)
{
    // The string is looked up through a view of itself, which lasts for the call only; nothing
    // keeps it.
    const auto found = s_ShaderNameToAssets.find(shaderName);
    // The type is spelled out because nullopt and a string view share no common type for the two
    // branches.
    return found == s_ShaderNameToAssets.end() ? std::nullopt : std::optional<std::string>(found->second);
}

// The result can still be null, when the engine does not know the name either, so callers have to
// check it.
Shader* GraphicUtli::Find(const std::string& shaderName)
{
    if (Shader* shader = Load(shaderName, false))
        return shader;
    // Written on each call that gets this far, even if the engine then finds the shader. Asking
    // every frame for an unregistered name such as "Hidden/gpu" would fill the log.
    LogWrapper::LogError("[GraphicUtli] Load null shader ,try shader.find ", shaderName);
    return Shader::Find(shaderName);
}

// For callers that handle a missing shader themselves: there is no fallback on the engine, and
// null may turn into a shader once the resource manager is ready.
Shader* GraphicUtli::FindFromBundle(const std::string& shaderName)
{
    return Load(shaderName, true);
}

int32_t GraphicUtli::BundleId()
{
    const auto* resources = BaseUtil::SingletonManager::TryGetSingleton<ResourceManager>();
    // The Ref takes a null pointer as well, so a missing manager and a bundle that is not loaded
    // go the same way as a loaded one. Compare the number with an earlier one; it has no other use
    // here.
    return tessel::Ref(resources ? resources->GetLoadedAB(ResourceConfig::s_ShaderABName) : nullptr).Id();
}

void GraphicUtli::Test()
{
    // Walks the array and not the map, so the log follows the order of the table.
    for (auto& entry : kShaders) {
        const Shader* shader = Find(std::string(entry.first));
        // Writes the name that the shader itself reports, not the one asked for, so a row that
        // points at the wrong file shows up in the log.
        tessel::Log::Write(tessel::LogKind::Message, shader ? shader->GetName() : "Null");
    }
}

void DescribeGraphicUtli()
{
    // The strings are what scripts call, odd spellings included; renaming one breaks the scripts
    // that use it. BundleId is left to native code.
    tessel::Describe<GraphicUtli>("GraphicUtli")
        .New<>()
        .Static("ShaderNameToAssetName", &GraphicUtli::ShaderNameToAssetName)
        .Static("Find", &GraphicUtli::Find)
        .Static("FindFromBundle", &GraphicUtli::FindFromBundle)
        .Static("Test", &GraphicUtli::Test)
        .Static("isSceneCamera", &GraphicUtli::isSceneCamera)
        .Static("ReleaseTempRT", &GraphicUtli::ReleaseTempRT)
        .Static("DestoryObject", &GraphicUtli::DestoryObject);
}
