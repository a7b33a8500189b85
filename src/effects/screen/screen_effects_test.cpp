/*
 * Shows small JSON prefabs on a 1920 by 1080 screen and compares what gets recorded: blits, draws,
 * shader values, keywords and camera state. The fixture packs the files, makes the main camera and
 * hands it to Lua as main; a test then shows a prefab, draws frames of a quarter second and reads
 * their records. Effects advance as frames are drawn, so the number and order of the frame calls
 * decide which values a test meets. Several tests run two effects at once and end them in both
 * orders, because such effects share the main camera's mask, its clear flags, its post-processing
 * stack or global keywords.
 */
#include "engine/animation/timeline.h"
#include "engine/device/screen.h"
#include "engine/testing/render_test_base.h"
#include "src/effects/blur/blur_component.h"
#include "src/effects/effects_test_base.h"
#include "src/effects/screen/focus_camera_effect.h"
#include "src/effects/screen/tyndall.h"
#include "src/render/postfx/post_processing.h"
#include "src/render/quality/lod_manager.h"

using namespace tessel;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Tests depend on these numbers and names. In dawn.asset the first clip runs from 0 to 1.25 and
// the second from 0.75 to 1.5, so they overlap for half a second with its middle at 1.0, and
// nothing plays from 1.5 to 3. Odd spellings such as disableMainProcesing are the field names that
// the Lua snippets use too, so a change here has to be made there as well.
const std::pair<const char*, const char*> kScreenFiles[] = {
    {"dark.mat", R"({ "Shader": { "asset": "Image-EF.shader" } })"},
    {"look.asset", R"({ "type": "PostProcessingProfile", "vignette": { "m_Enabled": true },
                        "motionBlur": { "m_Enabled": true }, "distortion": { "m_Enabled": true } })"},
    {"dispersion.prefab", R"({ "transform": { "LocalPosition": [0, 0, 5] }, "components": [
        { "type": "DispersionComponent", "Duration": 1, "IsTargetCenter": true } ] })"},
    {"radial.prefab", R"({ "components": [ { "type": "RadialBlurComponent", "IsDownSample": true, "renderCamera": null,
        "m_BlurScaleCurve": { "Keys": [[0, 2, 0, 0]] } } ] })"},
    {"image.prefab", R"({ "components": [ { "type": "EffectWithImageEffect", "profile": { "asset": "look.asset" },
        "imageCamera": { "ref": "Lens", "type": "Camera" }, "disableMainProcesing": true } ],
        "children": [ { "name": "Lens", "components": [ { "type": "Camera" } ] } ] })"},
    {"shared.prefab",
     R"({ "components": [ { "type": "EffectWithImageEffect", "profile": { "asset": "look.asset" } } ] })"},
    {"focus.prefab", R"({ "components": [ { "type": "Camera", "Depth": 5 },
        { "type": "FocusCameraEffect", "mBackgroundMaterial": { "asset": "dark.mat" } } ] })"},
    {"split.prefab", R"({ "components": [ { "type": "SceneCameraActiver" } ] })"},
    {"scan.prefab", R"({ "components": [ { "type": "SceneCameraActiver" },
        { "type": "SceneScanEfectComponent", "StagePathFactor": 0.5,
          "StagePathColor": { "noramlColor": [0.5, 0.5, 0.5, 1], "intensity": 1 } },
        { "type": "SceneScanEfectImageComponent", "m_ScanMat": { "asset": "dark.mat" }, "_Alpha": 0.25, "_Step": 2,
          "_NoiseSpeed": 1, "_StarFlashSpeed": 1, "_SobelColor": { "intensity": 2 }, "_CenterColor": [1, 0, 0, 1],
          "_OutsideColor": [0, 0, 1, 1] } ] })"},
    {"flare.prefab", R"({ "components": [ { "type": "FlareRenderer", "SharedMaterials": [ { "asset": "dark.mat" } ] },
        { "type": "AutoLensFlareIntensity", "Radius": 0.2, "Fade": 0.5, "Offset": 1 } ] })"},
    {"range.prefab",
     R"({ "name": "Lamp", "components": [ { "type": "MeshRenderer" }, { "type": "LightRangeComponent" } ] })"},
    {"rays.asset", R"({ "type": "VolumeProfile", "Effects": [ { "type": "Tyndall",
        "intensity": { "Value": 2, "Override": true }, "samples": { "Value": 3, "Override": true },
        "blurOnlyMode": { "Value": false, "Override": true } } ] })"},
    {"plain_rays.asset", R"({ "type": "VolumeProfile", "Effects": [ { "type": "Tyndall",
        "color": { "Override": true }, "radius": { "Override": true }, "center": { "Override": true },
        "intensity": { "Override": true }, "samples": { "Override": true } } ] })"},
    {"rise.asset", R"({ "type": "TyndallControlAsset", "blurOnlyMode": true, "noiseWeight": 0.5, "center": [0, 0] })"},
    {"fall.asset", R"({ "type": "TyndallControlAsset", "samples": 5, "intensity": 0, "threshold": 1, "range": 2,
                        "radius": [1, 1, 1], "color": [1, 0, 0, 1] })"},
    {"dawn.asset", R"({ "type": "TyndallControlTrack", "Clips": [
        { "Clip": { "asset": "rise.asset" }, "Start": 0, "Duration": 1.25 },
        { "Clip": { "asset": "fall.asset" }, "Start": 0.75, "Duration": 0.75 },
        { "Clip": { "asset": "rise.asset" }, "Start": 3, "Duration": 1 } ] })"},
    {"sky.prefab", R"({ "components": [ { "type": "Volume", "SharedProfile": { "asset": "rays.asset" } },
        { "type": "Timeline", "Tracks": [ { "Track": { "asset": "dawn.asset" }, "Bound": { "ref": "", "type": "Volume" } } ] } ] })"},
};

class ScreenEffects : public EffectsTest {
protected:
    void SetUp() override
    {
        std::vector<SourceFile> files;
        for (auto& [name, text] : kScreenFiles)
            files.push_back({name, text});
        PackWithShaders(files);
        Screen::SetResolution(1920, 1080, true);
        Frames(1);
        m_Main = MakeMainCamera();
        m_Lua->SetGlobal("main", m_Main);
    }
    static RenderRecords Quarter() { return DrawFrame(0.25f); }
    // Draws a new frame on every call, so two calls move the effects on by half a second. A test
    // that checks several things about one frame has to keep the result.
    static RenderRecords Blits() { return Only(RenderCommand::Blit, Quarter()); }
    static float Number(const RenderRecord& record, const char* name) { return record.m_Values.Get(name).To<float>(); }
    static Vec4 Vector(const RenderRecord& record, const char* name) { return record.m_Values.Get(name).To<Vec4>(); }
    // Takes the pending complaints and matches them as a whole. The group may repeat or be absent,
    // so silence passes too, but a line of another kind fails the test.
    void ExpectOnlyRegistryLines() // two shaders of the light range are not in the registry
    {
        const std::string complaints = TakeComplaints();
        EXPECT_THAT(complaints, testing::MatchesRegex("( .GraphicUtli. Load null shader ,try shader.find  "
                                                      "(Unlit/Texture|Hidden/K4V/LightRange-EF)\n)*"));
    }

    Camera* m_Main = nullptr;
};

// With a linear curve over one second the strength is the share of time gone by: the first quarter
// gives 0.08 * 0.25 = 0.02 and the fourth the full 0.08. The frame that reaches the end is still
// drawn; the fifth draws nothing and finds the object switched off.
TEST_F(ScreenEffects, DispersionGrowsAroundItsObjectAndEnds)
{
    SceneObject* effect = Show("dispersion");
    for (int quarter = 1; quarter <= 4; ++quarter) {
        const RenderRecords blits = OfList("Dispersion", Blits());
        ASSERT_THAT(Briefs(blits),
                    ElementsAre("Blit CameraImage -> _DisScreenCopyTexture",
                                "Blit _DisScreenCopyTexture -> CameraImage with Hidden/K4V/Dispersion-EF pass 0"));
        EXPECT_EQ(blits[0].m_Target.m_Format, RenderTextureFormat::Rgb111110Float);
        EXPECT_FLOAT_EQ(Number(blits[1], "_DisBlurScale"), 0.02f * quarter);
        // The object stands 5 units ahead on the camera's axis, which is the middle of the screen,
        // 0.5 and 0.5, with the depth 5 in z.
        EXPECT_EQ(Vector(blits[1], "_DisCenter"), Vec4(0.5f, 0.5f, 5, 0));
        EXPECT_THAT(blits[1].m_Keywords, ElementsAre("_CT"));
    }
    EXPECT_THAT(OfList("Dispersion", Quarter()), IsEmpty());
    EXPECT_FALSE(effect->GetActive());

    // A duration of 0 with time standing still would make the share of time 0 / 0. The effect has
    // to take it as complete and draw at the full 0.08 instead of passing a NaN to the shader.
    Run("dispersion:Get('DispersionComponent').Duration = 0 dispersion.Active = true Time.Scale = 0");
    // Level with the camera the depth is 0, and a perspective projection divides by it, so the
    // centre is checked for being finite rather than for a value.
    effect->GetTransform()->SetPosition({1, 0, 0}); // beside the camera
    const RenderRecord frozen = OfList("Dispersion", Blits()).at(1);
    EXPECT_FLOAT_EQ(Number(frozen, "_DisBlurScale"), 0.08f);
    EXPECT_TRUE(std::isfinite(glm::length(Vector(frozen, "_DisCenter"))));
}

// The reduced copy adds a blit in the middle: screen to full copy, full copy to one of 1920 / 4 by
// 1080 / 4, and back with pass 1, which finds the small image in _RadialBlurTex. Without the
// reduction two blits remain and pass 0 draws.
TEST_F(ScreenEffects, RadialBlurReadsAReducedCopyAndLeavesTheCameraThatItBeganOn)
{
    // Without HDR the copy has to come out as Rgba32 rather than the float format that the
    // dispersion test sees.
    m_Main->SetAllowHdr(false);
    Show("radial");
    const RenderRecords blits = OfList("RadialBlur", Blits());
    ASSERT_EQ(blits.size(), 3u);
    EXPECT_EQ(blits[1].m_Target.m_Width, 480);
    EXPECT_EQ(blits[1].m_Target.m_Height, 270);
    EXPECT_EQ(blits[1].m_Target.m_Format, RenderTextureFormat::Rgba32);
    EXPECT_EQ(blits[2].m_Pass, 1);
    EXPECT_EQ(blits[2].m_Globals.Get("_RadialBlurTex").To<Texture*>()->Id(), blits[1].m_Target.m_Id);
    EXPECT_FLOAT_EQ(Number(blits[2], "_BlurScale"), 0.1f);
    // The prefab's curve has a single key of value 2, so the strength is 2 at whatever time the
    // frame falls.
    EXPECT_EQ(Number(blits[2], "_LerpFactor"), 2);

    // renderCamera is replaced while the blur still runs on the main camera. Disabling therefore
    // has to detach from the camera it began on, not from the one now in the field; otherwise the
    // main camera's two blits would be counted below as well.
    Run(R"(local blur = radial:Get('RadialBlurComponent')
           assert(not blur.renderCamera) -- the main camera may be another one next time
           blur.renderCamera = SceneObject.New('Other'):Add('Camera')
           blur.IsDownSample = false
           blur.Enabled = false
           blur.Enabled = true)");
    const RenderRecords moved = OfList("RadialBlur", Blits());
    ASSERT_EQ(moved.size(), 2u);
    EXPECT_EQ(moved[1].m_Camera, "Other");
    EXPECT_EQ(moved[1].m_Pass, 0);
    EXPECT_TRUE(m_Main->GetForceIntoTexture());
}

// Two effects hold the main stack off together, and only the end of the last one may bring back
// the state found before the first. Both starting states are tried, since a stack that was off
// must not come back on.
TEST_F(ScreenEffects, OverlappingImageEffectsGiveTheMainStackBackAsItWas)
{
    auto* stack = m_Main->GetOwner()->Add<PostProcessing>();
    for (bool wasEnabled : {true, false}) {
        stack->SetEnabled(wasEnabled);
        SceneObject *first = Show("image"), *second = Show("image");
        DestroyNow(first);
        EXPECT_FALSE(stack->GetEnabled());
        const RenderRecord uber = Blits().back();
        EXPECT_EQ(uber.m_Camera, "Lens");
        EXPECT_TRUE(uber.m_Keywords.contains("VIGNETTE_CLASSIC"));
        // Clearing the flag while the effect holds the stack must not lose the hold: the release
        // has to follow what was done at the start, not what the field says at the end.
        Run("image:Get('EffectWithImageEffect').disableMainProcesing = false");
        DestroyNow(second);
        EXPECT_EQ(stack->GetEnabled(), wasEnabled);
    }
    const SceneObject* effect = Show("image");
    // Here the image camera is the main camera, which already has a stack. The effect has to
    // borrow that one and leave it without a profile at the end, neither adding a second stack nor
    // removing the one it found.
    Run(R"(local effect = image:Get('EffectWithImageEffect')
           assert(effect.profile.vignette.enabled)
           effect.Enabled = false
           effect.imageCamera = main
           effect.m_BlurComponent = image:Add('BlurComponent')
           effect.Enabled = true
           effect.Enabled = false)");
    EXPECT_EQ(effect->Get<BlurComponent>()->blurCamera, m_Main);
    EXPECT_THAT(m_Main->GetOwner()->AllInChildren<PostProcessing>(), ElementsAre(stack));
    EXPECT_FALSE(stack->profile);
}

// The quality level and the effect both decide whether the stack is enabled. While the effect
// lives the stack stays off at every level; afterwards the current level counts, not the one at
// the start. Going from 0 to 2 leaves it off, and going from 2 to 0 switches it on.
TEST_F(ScreenEffects, AnEffectHoldsTheMainStackOffWhileTheQualityLevelChanges)
{
    auto* stack = m_Main->GetOwner()->Add<PostProcessing>();
    m_Lua->SetGlobal("look", Load<Asset>("look.asset"));
    Run("main.Owner:Get('PostProcessing').profile = look main.Owner:Add('ImageProcessLODController')");
    LODManager* levels = LODManager::Instance();
    // Registering the controller again by hand must not upset the outcome.
    Run("LODManager.Regist(main.Owner:Get('ImageProcessLODController'))"); // it was there first
    for (const int before : {0, 2})
        for (const int meanwhile : {0, 1, 2}) {
            levels->SetLODLevel(before);
            SceneObject* effect = Show("image");
            levels->SetLODLevel(meanwhile);
            EXPECT_FALSE(stack->GetEnabled());
            DestroyNow(effect);
            EXPECT_EQ(stack->GetEnabled(), meanwhile < 2) << before << " " << meanwhile;
        }
}

// Each Quarter() and each Blits() moves the timeline on by 0.25, so the fourth frame falls on 1.0,
// the middle of the overlap, where both clips weigh one half. Adding or removing a frame call
// shifts the expected values after it.
TEST_F(ScreenEffects, ATimelineBlendsLightShaftsIntoItsVolumeAlone)
{
    m_Main->GetOwner()->Add<VolumeLayer>();
    // Gives the camera an odd width of 1279 pixels, so that halving has to round down: 1279 / 2 is
    // 639.
    m_Main->SetViewRect({0, 0, 1279 / 1920.0f, 1});
    Volume* volume = Show("sky")->Get<Volume>();
    const auto params = [](const RenderRecords& blits) {
        return blits.at(0).m_Values.Get("_Params").To<std::vector<Vec4>>();
    };
    const RenderRecords authored = Blits(); // the mixer has only found its settings
    EXPECT_THAT(Briefs(authored), ElementsAre("Blit CameraImage -> Temp0 with Hidden/K4V/Tyndall pass 0",
                                              "Blit Temp0 -> Temp1 with Hidden/K4V/Tyndall pass 1",
                                              "Blit Temp1 -> Temp0 with Hidden/K4V/Tyndall pass 2",
                                              "Blit Temp0 -> Temp1 with Hidden/K4V/Tyndall pass 3",
                                              "Blit CameraImage -> Screen with Hidden/K4V/Tyndall pass 4"));
    EXPECT_EQ(authored.at(0).m_Target.m_Width, 639);
    EXPECT_EQ(authored.back().m_Globals.Get("_CombineTex").To<Texture*>()->GetName(), "Temp1");
    EXPECT_THAT(params(authored),
                ElementsAre(Vec4(1, 1, 1, 0), Vec4(0.5f, 0.5f, 2, 3), Vec4(0.2f, 0.4f, 0.6f, 1), Vec4(1, 0, 0, 0)));
    // Now the first clip is applied: it asks for the rays alone, and the profile overrides
    // blurOnlyMode, so the last blit reads Temp1 with pass 5 instead of combining with the scene.
    EXPECT_EQ(Blits().back().Brief(), "Blit Temp1 -> Screen with Hidden/K4V/Tyndall pass 5");

    Quarter();
    const RenderRecords halfway = Blits();
    EXPECT_EQ(params(halfway)[1], Vec4(0.5f, 0.5f, 0.5f, 7)); // the profile does not let the centre count
    EXPECT_EQ(params(halfway)[3].x, 0.25f);
    EXPECT_EQ(halfway.back().m_Pass, 4);
    const Tyndall& own = *volume->Profile()->Get<Tyndall>();
    // Half of white and half of the second clip's red 1, 0, 0 give 1, 0.5, 0.5.
    EXPECT_EQ(own.color->m_Value, (Color{1, 0.5f, 0.5f, 1}));
    // The blended centre is written into the volume's own settings, but the profile has no
    // override for it. So 0.25 is stored here while the shader above still got 0.5.
    EXPECT_EQ(own.center->m_Value, Vec2(0.25f));

    Quarters(3); // between the clips the last values stay
    // Throws away the records of the three frames just drawn, so that the next check sees one
    // frame alone.
    RenderLog::Take();
    // The second clip ended with an intensity of 0, which switches the light shafts off, so the
    // camera's image reaches the screen by a plain copy.
    EXPECT_THAT(Briefs(Blits()), ElementsAre("Blit CameraImage -> Screen"));
    EXPECT_EQ(own.samples->m_Value, 5);
    // No frame follows the script's change, so the 9 is read back directly. The shared profile
    // keeps its authored 3, because the timeline and the script both write to the volume's own
    // copy.
    Run("sky:Get('Volume'):Profile():Get('Tyndall').samples.Value = 9");
    EXPECT_EQ(own.samples->m_Value, 9);
    EXPECT_EQ(volume->GetSharedProfile()->Get<Tyndall>()->samples->m_Value, 3);
    EXPECT_EQ(RenderTexture::TakenCount(), 0);
}

// Two setups that have no visible effect must each name their cause. Two frames are drawn each
// time and the pattern allows a single line, so the complaint may not repeat per frame.
TEST_F(ScreenEffects, ATimelineThatChangesNoLightShaftsSaysWhy)
{
    SceneObject* sky = Show("sky");
    auto* timeline = sky->Get<Timeline>();
    const Tyndall& rays = *sky->Get<Volume>()->Profile()->Get<Tyndall>();
    // These three are the overrides that rays.asset sets, so the timeline is left with no setting
    // that counts. The weight of the noise is not among them because HasOverride() leaves it out.
    rays.intensity->m_Override = rays.samples->m_Override = rays.blurOnlyMode->m_Override = false;
    Quarters(2);
    EXPECT_THAT(TakeComplaints(), testing::MatchesRegex("Volume on [^\n]*\"Override\"[^\n]*\n"));
    // The changed list has to be handed back with SetTracks, and the timeline stopped and played
    // again, before the wrong binding is looked at: an object where the track wants a Volume.
    auto tracks = timeline->GetTracks();
    tracks.at(0).Bound = sky;
    timeline->SetTracks(tracks);
    timeline->Stop();
    timeline->Play();
    Quarters(2);
    EXPECT_THAT(TakeComplaints(), testing::MatchesRegex("Timeline on [^\n]*\"Bound\"[^\n]*\n"));
}

// Brightness moves from 1 towards the target either with time or by a progress that the script
// sets. Over half a second towards 0.3 the first quarter is halfway, 1 - 0.7 * 0.5 = 0.65, the
// second arrives, and the third stays.
TEST_F(ScreenEffects, AScriptDimsTheFocusByRateOrByProgress)
{
    m_Main->SetCullingMask(0b111);
    SceneObject* focus = Show("focus");
    // An effect without a main camera has taken no layers, so disabling it must leave the mask
    // alone.
    Run("effect = focus:Get('FocusCameraEffect') effect.Enabled = false"); // before Initialize
    EXPECT_EQ(m_Main->GetCullingMask(), 0b111);
    Run("focus.Active = true effect.Enabled = true effect:Initialize(main) effect:SetTargetBrightness(0.3, 0.5)");
    for (float factor : {0.65f, 0.3f, 0.3f})
        EXPECT_FLOAT_EQ(Number(Blits().at(0), "_Factor"), factor);

    // Of the wanted layers 0b1010 the main camera draws only 0b10. That one alone moves to the
    // focus camera, since a layer hidden before must not appear through the effect; the main
    // camera keeps 0b101.
    focus->Get<FocusCameraEffect>()->EnableFocusEffect(0b1010, 0.3f);
    EXPECT_EQ(m_Main->GetCullingMask(), 0b101);
    EXPECT_EQ(focus->Get<Camera>()->GetCullingMask(), 0b10);
    const Material& material = *focus->Get<FocusCameraEffect>()->mBackgroundMaterial;
    Run("effect:SetTargetBrightness(1, 0) effect:SetTargetBrightness(0.3) effect:SetProgress(0.5)");
    EXPECT_FLOAT_EQ(material.Get("_Factor").To<float>(), 0.65f);
    // A progress of 0.9995 gives 1 - 0.7 * 0.9995 = 0.30035 and is near enough to 1 to end the
    // effect. The mask then returns to the 0b111 from before the focus, not to the 1 that the
    // script has just written.
    Run("main.CullingMask = 1 effect:SetProgress(0.9995)"); // scripts take layers out themselves
    EXPECT_NEAR(material.Get("_Factor").To<float>(), 0.30035f, 1e-6);
    EXPECT_FALSE(focus->GetActive());
    EXPECT_EQ(m_Main->GetCullingMask(), 0b111);
    // Shown again, the effect has to start from full brightness at once: the camera renders before
    // another frame has passed, and the 0.30035 left in the material would be visible.
    Run("effect.Enabled = true focus.Active = true");
    focus->Get<Camera>()->Render(); // within the frame that shows it again
    EXPECT_EQ(Number(Only(RenderCommand::Blit, RenderLog::Take()).at(0), "_Factor"), 1);
    // A value that a script writes to the material after the frame callbacks has to survive until
    // the render, so the effect must not write its own factor while drawing.
    Run("effect.mBackgroundMaterial:Set('_Factor', 0.5)"); // by a tween of its own, after the frame callbacks
    focus->Get<Camera>()->Render();
    EXPECT_EQ(Number(Only(RenderCommand::Blit, RenderLog::Take()).at(0), "_Factor"), 0.5f);

    // 0/0 is NaN in Lua. It has to be refused with an error, as does a missing main camera; pcall
    // returns the message as its second result.
    EXPECT_THAT(Run("return select(2, pcall(effect.SetProgress, effect, 0/0))"), HasSubstr("finite"));
    EXPECT_THAT(Run("return select(2, pcall(effect.Initialize, effect, nil))"), HasSubstr("needs the main camera"));
    // With no material to darken with, the image still has to reach the screen, by a plain copy.
    Run("effect.mBackgroundMaterial = nil effect:SetProgress(0) effect.Enabled = true focus.Active = true");
    EXPECT_THAT(Briefs(Blits()), ElementsAre("Blit CameraImage -> Screen"));
}

// The one that ends last once wrote back what it had found: a main camera that never drew the layer again.
TEST_F(ScreenEffects, AFocusAndASceneSplitEndInAnyOrder)
{
    const int scene = LayerMask("Scene"), all = m_Main->GetCullingMask();
    for (bool isFocusFirst : {true, false}) {
        SceneObject *split = Show("split"), *focus = Show("focus");
        auto* effect = focus->Get<FocusCameraEffect>();
        effect->Initialize(m_Main);
        // The focus wants the Scene layer too, but the split has already taken it from the main
        // camera, so the focus camera gets 0b10 alone.
        effect->EnableFocusEffect(scene | 0b10, 0.3f);
        EXPECT_EQ(m_Main->GetCullingMask(), all & ~scene & ~0b10);
        EXPECT_EQ(focus->Get<Camera>()->GetCullingMask(), 0b10);
        DestroyNow(isFocusFirst ? focus : split);
        // If the focus ends first, 0b10 returns and Scene stays with the split. If the split ends
        // first, Scene still stays away, because the focus that is left has asked for that layer
        // as well.
        EXPECT_EQ(m_Main->GetCullingMask(), all & ~scene & ~(isFocusFirst ? 0 : 0b10));
        DestroyNow(isFocusFirst ? split : focus);
        EXPECT_EQ(m_Main->GetCullingMask(), all);
    }
}

// Prepares and starts two focuses in turn, the first of them twice, while the script takes out one
// more layer after each start: 0b110, 0b100, then 0. Whichever ends last, the mask has to be
// 0b111, so a later start must not record the already reduced mask as the original.
TEST_F(ScreenEffects, AfterFocusesThatOverlapTheMainCameraDrawsEveryLayer)
{
    for (const int endsFirst : {0, 1}) {
        auto *first = Show("focus")->Get<FocusCameraEffect>(), *second = Show("focus")->Get<FocusCameraEffect>();
        // Preparing must not fix the mask to return to, as the next statement still changes it.
        first->Initialize(m_Main); // only prepared
        m_Main->SetCullingMask(0b111);
        int layer = 1;
        for (FocusCameraEffect* effect : {first, second, first}) {
            effect->Initialize(m_Main);
            effect->SetTargetBrightness(0.3f, 0.5f);
            m_Main->SetCullingMask(m_Main->GetCullingMask() & ~layer);
            layer <<= 1;
        }
        (endsFirst == 0 ? first : second)->SetEnabled(false);
        (endsFirst == 0 ? second : first)->SetEnabled(false);
        EXPECT_EQ(m_Main->GetCullingMask(), 0b111) << endsFirst;
    }
}

// Hill lies in the Scene layer and is drawn by _SceneCamera_ first; the main camera then draws the
// rest over it. It clears only depth, since clearing colour would wipe out the scene already
// drawn.
TEST_F(ScreenEffects, TheSceneCameraScansTheSceneAloneUntilTheLastActiverEnds)
{
    m_Main->GetTransform()->SetPosition({0, 3, -10});
    MakeCube("Hero", {0, 3, 0}, MakeMaterial("Skin"));
    MakeCube("Hill", {0, 3, 5}, MakeMaterial("Grass"))->GetOwner()->SetLayer(LayerByName("Scene"));
    SceneObject *first = Show("scan"), *second = Show("split");
    const RenderRecords frame = Quarter();
    Texts drawn;
    for (const RenderRecord& draw : Only(RenderCommand::Draw, frame))
        drawn.push_back(draw.m_Camera + " " + draw.m_Subject);
    EXPECT_THAT(drawn, ElementsAre("_SceneCamera_ Hill", "Main _TransparentZWriteQuad_", "Main Hero"));
    EXPECT_EQ(m_Main->GetClear(), ClearFlags::DepthOnly);

    const RenderRecord scan = Only(RenderCommand::Blit, frame).at(0);
    EXPECT_EQ(scan.m_Camera, "_SceneCamera_");
    // The scan works on half of the screen's width, 1920 / 2.
    EXPECT_EQ(scan.m_Target.m_Width, 960);
    EXPECT_EQ(Number(scan, "_Intensity"), 3);
    EXPECT_EQ(Number(scan, "_Alpha"), 0.25f);
    EXPECT_EQ(Vector(scan, "_SobelColor"), Vec4(3));
    // An intensity of 1 doubles the colour 0.5, 0.5, 0.5, 1 to 1, 1, 1, 2, so alpha is scaled
    // along with the rest.
    EXPECT_EQ(scan.m_Globals.Get("_StagePathColor").To<Vec4>(), Vec4(1, 1, 1, 2));
    EXPECT_THAT(scan.m_GlobalKeywords, ElementsAre("K4V_STAGEPATHEFFECT"));

    // The scan's object goes, but the split still needs the scene camera: the blits stop while
    // both cameras stay. Only the second end gives the main camera its full mask back and leaves
    // no child under it.
    DestroyNow(first);
    EXPECT_THAT(Blits(), IsEmpty());
    EXPECT_EQ(Camera::All().size(), 2u);
    DestroyNow(second);
    EXPECT_EQ(m_Main->GetCullingMask(), -1);
    EXPECT_EQ(m_Main->GetTransform()->ChildCount(), 0);
}

// For each kind of effect two instances share a keyword, a camera or a material. After one end, in
// either order, the effect still has to work; after the second nothing of it may remain. A plain
// on and off switch fails the first check, a count that is never lowered the second.
TEST_F(ScreenEffects, OfTwoTheFirstEndLeavesTheOtherItsEffect)
{
    m_Main->SetClear(ClearFlags::SolidColor);
    struct Pair {
        const char* name;
        std::function<bool()> works;
    };
    const auto blitsOn = [](const char* camera) {
        const RenderRecords blits = Blits();
        return std::ranges::any_of(blits, [&](const RenderRecord& blit) { return blit.m_Camera == camera; });
    };
    const Pair pairs[] = {
        {"scan", [&] { return Shader::HasKeyword("K4V_STAGEPATHEFFECT") && blitsOn("_SceneCamera_"); }},
        {"shared", [&] { return blitsOn("Lens"); }},
        {"flare", [flare = Load<Material>("dark.mat", LoadType::Mat)] {
             return flare->HasKeyword("_AUTO_LENS_FLARE_INTENSITY");
         }}};
    m_Lua->SetGlobal("lens", (new SceneObject("Lens"))->Add<Camera>());
    // shared.prefab names no image camera. The effect is therefore switched off, given the common
    // Lens camera and switched on again, so that both instances meet on the same one.
    const auto show = [&](const std::string& name) {
        SceneObject* object = Show(name);
        if (name == "shared")
            Run("local effect = shared:Get('EffectWithImageEffect') effect.Enabled = false effect.imageCamera = lens "
                "effect.Enabled = true");
        return object;
    };
    for (const Pair& pair : pairs)
        for (const bool isFirst : {true, false}) {
            SceneObject *first = show(pair.name), *second = show(pair.name);
            DestroyNow(isFirst ? first : second);
            EXPECT_TRUE(pair.works()) << pair.name;
            DestroyNow(isFirst ? second : first);
            EXPECT_FALSE(pair.works()) << pair.name;
            EXPECT_EQ(m_Main->GetClear(), ClearFlags::SolidColor);
        }
}

// A camera cloned while a split is running would inherit the reduced mask, the changed clear flags
// and the helper child. The copy has to come out as the camera was before, while the original
// keeps its child and goes on.
TEST_F(ScreenEffects, AClonedCameraIsAWholeOne)
{
    Show("scan");
    Camera* copy = Clone(*m_Main->GetOwner())->Get<Camera>();
    EXPECT_EQ(copy->GetCullingMask(), -1);
    EXPECT_EQ(copy->GetClear(), ClearFlags::Skybox);
    EXPECT_EQ(copy->GetTransform()->ChildCount(), 0);
    EXPECT_EQ(m_Main->GetTransform()->ChildCount(), 1);

    // The clone is made from an effect that is already running. Once it is switched off, no stack
    // may remain on its own Lens.
    SceneObject* effect = Clone(*Show("image"));
    effect->SetActive(false);
    EXPECT_FALSE(At(effect, "Lens")->Get<PostProcessing>());
}

// plain_rays.asset has entries with Override but no Value. Loading these must leave the default in
// place rather than write a zero, which for the intensity would switch the effect off.
TEST_F(ScreenEffects, ASettingOfLightShaftsThatIsOnlySwitchedOnHasItsDefault)
{
    const Tyndall& plain = *new Tyndall;
    const Tyndall& rays = *Load<VolumeProfile>("plain_rays.asset")->Get<Tyndall>();
    EXPECT_TRUE(rays.color->m_Override && rays.radius->m_Override && rays.intensity->m_Override);
    EXPECT_EQ(rays.color->m_Value, plain.color->m_Value);
    EXPECT_EQ(rays.radius->m_Value, plain.radius->m_Value);
    EXPECT_EQ(rays.center->m_Value, plain.center->m_Value);
    EXPECT_EQ(rays.intensity->m_Value, plain.intensity->m_Value);
    EXPECT_EQ(rays.samples->m_Value, plain.samples->m_Value);
}

TEST_F(ScreenEffects, ASecondScanOrLightRangeOnAnObjectIsRefused)
{
    for (const std::string type : {"SceneScanEfectComponent", "LightRangeComponent"}) {
        // The count is joined with an empty string because the snippet's result is compared as
        // text.
        EXPECT_EQ(
            Run(Format("local o = SceneObject.New() o:Add('{0}') o:Add('{0}') return #o:AllInChildren('{0}') .. ''",
                       type)),
            "1");
        EXPECT_THAT(TakeComplaints(), HasSubstr(type + " already"));
    }
    EXPECT_TRUE(Shader::HasKeyword("K4V_STAGEPATHEFFECT")); // the first scan goes on
}

// Without a camera tagged as main the flare draws nothing, and it starts by itself once the tag is
// there, without being switched on again.
TEST_F(ScreenEffects, AFlareWaitsForAMainCameraAndLeavesThatOne)
{
    m_Main->GetOwner()->SetTag("");
    SceneObject* flare = Show("flare");
    EXPECT_THAT(Blits(), IsEmpty());
    m_Main->GetOwner()->SetTag(Camera::kMainTag);
    const RenderRecord measure = Blits().at(0);
    EXPECT_EQ(measure.m_Event, CameraEvent::AfterForwardOpaque);
    EXPECT_EQ(Vector(measure, "_LensFlareParameter"), Vec4(0.2f, 5, 1, 0));
    EXPECT_EQ(Shader::GetGlobal("_LensFlareIntensity").To<Texture*>()->Id(), measure.m_Target.m_Id);
    EXPECT_TRUE(flare->Get<Renderer>()->GetSharedMaterial()->HasKeyword("_AUTO_LENS_FLARE_INTENSITY"));

    // The tag moves to a new camera before the flare ends. Cleaning up has to reach the camera
    // that holds the commands; looking up the main camera at that moment would find the wrong one.
    m_Main->GetOwner()->SetTag("");
    MakeMainCamera();
    flare->SetActive(false);
    EXPECT_THAT(m_Main->Commands(CameraEvent::AfterForwardOpaque), IsEmpty());
    Run("SceneObject.New():Add('AutoLensFlareIntensity')"); // without a renderer
    EXPECT_EQ(Blits().size(), 1u);
}

// Materials() gives the renderer its own copy of the material, so the keyword now sits on a copy
// that the flare did not set it on. Run once with a frame in between and once with the flare
// disabled at once.
TEST_F(ScreenEffects, AFlareTakesItsKeywordOffTheCopyThatALookHasMade)
{
    for (const char* end : {"", "flare:Get('AutoLensFlareIntensity').Enabled = false"}) {
        const SceneObject* flare = Show("flare");
        Run(std::string("flare:Get('FlareRenderer'):Materials() ") + end);
        Quarter();
        const Material* own = flare->Get<Renderer>()->GetSharedMaterial();
        // !*end is true for the empty string, the round in which the flare is still on.
        EXPECT_EQ(own->HasKeyword("_AUTO_LENS_FLARE_INTENSITY"), !*end);
        Run("flare:Get('AutoLensFlareIntensity').Enabled = false");
        EXPECT_FALSE(own->HasKeyword("_AUTO_LENS_FLARE_INTENSITY"));
        EXPECT_FALSE(Load<Material>("dark.mat", LoadType::Mat)->HasKeyword("_AUTO_LENS_FLARE_INTENSITY"));
    }
}

// The second camera must get no mask, hence exactly one draw. The mask is a quarter of the screen
// each way, 480 by 270, and the redraw has to read that same texture.
TEST_F(ScreenEffects, TheLightRangeIsAMaskOfTheMainCameraOnly)
{
    (new SceneObject("Ui"))->Add<Camera>();
    SceneObject* lamp = Show("range");
    ExpectOnlyRegistryLines();
    const RenderRecords frame = Quarter();
    const RenderRecords masks = Only(RenderCommand::Draw, frame);
    ASSERT_EQ(masks.size(), 1u);
    EXPECT_EQ(masks[0].m_List, "K4VLightRangeMask");
    EXPECT_EQ(masks[0].m_Target.m_Width, 480);
    EXPECT_EQ(masks[0].m_Target.m_Height, 270);
    const RenderRecord redraw = Only(RenderCommand::Blit, OfList("K4VLightRange", frame)).at(1);
    EXPECT_EQ(redraw.m_Values.Get("_MaskTex").To<Texture*>()->Id(), masks[0].m_Target.m_Id);
    // The list was recorded for 1920 pixels, so the copy only becomes 960 wide if it is recorded
    // anew after the change of resolution.
    Screen::SetResolution(960, 540, true);
    EXPECT_EQ(Only(RenderCommand::Blit, OfList("K4VLightRange", Quarter())).at(0).m_Target.m_Width, 960);

    Run("range:Get('LightRangeComponent').Enabled = false");
    EXPECT_FALSE(lamp->Get<Renderer>()->GetEnabled());
    Run("range:Get('LightRangeComponent').Enabled = true");
    ExpectOnlyRegistryLines();
    // With its renderer destroyed under it, the component has to go on without a draw.
    DestroyNow(lamp->Get<Renderer>());
    EXPECT_THAT(Only(RenderCommand::Draw, Quarter()), IsEmpty());
}

} // namespace
