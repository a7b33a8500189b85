// One table over all camera and material effects. None leaves anything behind, and each bears it when the main camera
// or the shaders are missing.
#include "engine/assets/builtin_store.h"
#include "engine/testing/render_test_base.h"
#include "engine/ui/image.h"
#include "src/effects/effects_test_base.h"
#include "src/effects/screen/scene_camera_activer.h"
#include "src/render/postfx/post_processing.h"
#include "src/resource/settings/resource_config.h"

using namespace tessel;

namespace {

// How long the materials and textures of an effect may stay. Only for Disabled are they compared
// right after switching off; for the others the check waits until the object is gone.
enum class Until { Disabled, Destroyed, Unloaded }; // the last: until unused assets are unloaded

struct Effect {
    std::string type;
    Until keeps;            // the materials and textures that it makes
    std::string works;      // a pattern that one record of its drawing fits; empty: `start` asserts it
    std::string start = {}; // a script; `e` is the effect, `image` the raw image beside it, `main` the main camera
    std::string fields = {};
    std::string beside = {}; // components that it needs before it on its object
};

// GoogleTest finds this by argument-dependent lookup and prints the type name instead of the raw
// bytes of the parameter.
void PrintTo(const Effect& effect, std::ostream* out)
{
    *out << effect.type;
}

// Used inside regular expressions: the dots match any character, but the blanks, also the two at
// the end, must be there exactly.
const std::string kNotRegistered = " .GraphicUtli. Load null shader ,try shader.find  ";
const std::string kLinesOfTheLightRange = kNotRegistered + "(Unlit/Texture|Hidden/K4V/LightRange-EF)"; // yet found

// Chosen so that a trace is visible: body.shader has _Cull 2 and hit.asset drives it with 1. FOG
// is on body.mat from the start and is in the clip too, so ending the clip must not take it away.
// The duration of 9 seconds outlasts the time that the clip gets here, so the test ends it.
const SourceFile kFiles[] = {
    {"body.shader", R"({ "Name": "K4V/Actor/Main", "Properties": { "_Cull": 2, "DitherAlphaValue": 1 } })"},
    {"other.shader", R"({ "Name": "Other" })"},
    {"body.mat", R"({ "Shader": { "asset": "body.shader" }, "Keywords": ["FOG"] })"},
    {"other.mat", R"({ "Shader": { "asset": "other.shader" } })"},
    {"hit.asset", R"({ "type": "MaterialAnimationClip", "duration": 9, "m_AnimationDatas": [{ "shaderName": "All",
        "propertyBlocks": [{ "propertyName": "_Cull", "blockType": 5, "floatCurve": { "Keys": [{ "Value": 1 }] } },
                           { "propertyName": "_Hit", "blockType": 3, "floatCurve": { "Keys": [{ "Value": 1 }] } }],
        "eventList": [{ "stringValue": "GLOW" }, { "stringValue": "FOG" },
                      { "eventType": 1, "objectValue": { "asset": "other.shader" } }] }] })"},
    {"look.asset", R"({ "type": "PostProcessingProfile", "vignette": { "m_Enabled": true },
        "motionBlur": { "m_Enabled": true }, "distortion": { "m_Enabled": true } })"},
    {"rays.asset",
     R"({ "type": "VolumeProfile", "Effects": [{ "type": "Tyndall", "intensity": { "Override": true, "Value": 1 } }] })"},
    {"rise.asset", R"({ "type": "TyndallControlAsset" })"},
    {"dawn.asset",
     R"({ "type": "TyndallControlTrack", "Clips": [{ "Clip": { "asset": "rise.asset" }, "Duration": 9 }] })"}};

// It stands on an object that has what most of them need: camera, canvas, raw image, and a body in view.
class EffectLifeCycle : public EffectsTest, public testing::WithParamInterface<Effect> {
protected:
    EffectLifeCycle()
    {
        ResourceConfig::s_Profiler = true; // it lists the load handles
        m_Sheet->Add<UiTransform>();
        m_Sheet->Add<Canvas>();
        NewMainCamera();
    }
    ~EffectLifeCycle() override { ResourceConfig::s_Profiler = false; }

    static std::vector<SourceFile> Files()
    {
        const Effect& effect = GetParam();
        // Joins the components as JSON, the needed ones before the effect. CameraBlur becomes {
        // "type": "CameraBlur", "scopeTextureName": "moon" }; without fields the text closes right
        // behind the type. So fields and beside carry no comma at either end.
        const std::string components = (effect.beside.empty() ? "" : effect.beside + ", ") + R"({ "type": ")" +
                                       effect.type + (effect.fields.empty() ? "\" }" : "\", " + effect.fields + " }");
        std::vector<SourceFile> files(std::begin(kFiles), std::end(kFiles));
        files.push_back({"effect.prefab", R"({ "rect": {}, "components": [{ "type": "Camera", "Depth": 1 },
            { "type": "RawImage", "Texture": { "asset": "sun.png" } }, )" +
                                              components + R"(], "children": [{ "name": "Body",
            "components": [{ "type": "SkinnedRenderer", "SharedMaterials": [{ "asset": "body.mat" }] }] }] })"});
        files.push_back(Picture("eff_other_Selected.png"));
        AddPictures(files, {"sun", "moon"});
        return files;
    }
    void NewMainCamera()
    {
        m_Main = MakeMainCamera();
        m_Main->GetOwner()->Add<PostProcessing>();
        m_Sheet->Get<Canvas>()->SetWorldCamera(m_Main.Get());
        m_Lua->SetGlobal("main", m_Main.Get());
    }
    SceneObject* Make() // not yet active
    {
        auto* object = Load<SceneObject>("effect.prefab", LoadType::SceneObject);
        if (!object)
            throw std::runtime_error(TakeComplaints());
        object->GetTransform()->SetParent(m_Sheet->GetTransform(), false);
        return object;
    }
    // Switches the effect on and lets it work for a moment. What was drawn.
    RenderRecords Work(SceneObject* object)
    {
        // An earlier step may have switched off the effect alone, so it is enabled as well as its
        // object. One frame passes before the start script, which thus meets an effect that has
        // already run; the result comes from the last DrawFrame.
        Component* effect = object->Get(GetParam().type);
        m_Lua->SetGlobal("e", effect);
        m_Lua->SetGlobal("image", object->Get<RawImage>());
        effect->SetEnabled(true);
        object->SetActive(true);
        DrawFrame();
        Run(GetParam().start);
        if (m_Main)
            m_Main->Render();
        return DrawFrame(0.25f);
    }
    void ExpectItWorks(SceneObject* object)
    {
        // Work runs even when works is empty, since the assert in the start script is the check
        // then. Otherwise one single record has to fit the whole pattern.
        Texts records;
        std::ranges::transform(Work(object), std::back_inserter(records), &RenderRecord::ToText);
        if (!GetParam().works.empty()) {
            EXPECT_THAT(records, testing::Contains(testing::ContainsRegex(GetParam().works)));
        }
    }
    void ExpectOnlyLines(const std::string& pattern)
    {
        // Any number of such lines fits, also none. Taking them here leaves nothing for the
        // destructor of EffectsTest to fail on.
        EXPECT_THAT(TakeComplaints(), testing::MatchesRegex("((" + pattern + ")\n)*"));
    }

    static std::string Look(SceneObject& object)
    {
        const Renderer& body = *object.GetInChildren<SkinnedRenderer>(true);
        const Material& material = *body.GetSharedMaterial();
        return Format("{0} {1} {2} {3} {4}", material.GetShader()->GetName(), material.Get("_Cull").ToText(),
                      material.Get("DitherAlphaValue").ToText(), body.Properties(0).Get("_Hit").ToText(),
                      testing::PrintToString(material.GetKeywords()));
    }
    static void ExpectIdleCameras()
    {
        // Counts through the numeric values up to and including ImageEffects; an event declared
        // after that one would not be looked at.
        for (Camera* camera : Camera::All())
            for (int event = 0; event <= static_cast<int>(CameraEvent::ImageEffects); ++event)
                EXPECT_THAT(camera->Commands(static_cast<CameraEvent>(event)), testing::IsEmpty());
        EXPECT_EQ(RenderTexture::TakenCount(), 0);
    }
    // What everybody shares, and what is drawn, when the last afterimage has gone.
    std::string Scene()
    {
        // Needs a living main camera. The 5 quarters let 1.25 seconds pass, and the log is emptied
        // after them so that their drawing stays out of the text that is compared.
        Quarters(5);
        RenderLog::Take();
        ExpectIdleCameras();
        Texts facts = Briefs(DrawFrame());
        for (auto& [name, value] : Shader::GetGlobals().Entries())
            if (value.To<Texture*>())
                facts.push_back(name.Text());
        facts.insert(facts.end(), Shader::GetKeywords().begin(), Shader::GetKeywords().end());
        return testing::PrintToString(facts) + Format(" mask {0}, clear {1}, hearers {2}, stack {3}",
                                                      m_Main->GetCullingMask(), static_cast<int>(m_Main->GetClear()),
                                                      Camera::s_BeforeCull.Count() + Camera::s_AfterRender.Count(),
                                                      int(m_Main->GetOwner()->Get<PostProcessing>()->GetEnabled()));
    }
    static std::multiset<std::string> Assets() // materials that can be drawn, and render textures
    {
        RenderLog::s_On = false;
        Quarters(40); // the pool ends its idle textures
        RenderLog::s_On = true;
        // A multiset, because two materials with the same shader and keywords give the same text;
        // a set would hide a copy left behind.
        std::multiset<std::string> assets;
        for (const Asset* asset : Asset::All())
            if (auto* material = dynamic_cast<const Material*>(asset); material && material->GetShader())
                assets.insert(material->GetShader()->GetName() + " " + testing::PrintToString(material->GetKeywords()));
            else if (dynamic_cast<const RenderTexture*>(asset))
                assets.insert("texture " + asset->GetName());
        return assets;
    }

    Ref<Camera> m_Main;
    SceneObject* m_Sheet = new SceneObject("Sheet");
};

// Each round takes its baselines from the inactive object, then ends the effect by its own switch,
// by that of its object and by destruction, and compares after each. In the first round the
// component is destroyed before its object, in the second both go together.
TEST_P(EffectLifeCycle, LeavesNothingBehindTwiceOver)
{
    PackWithShaders(Files());
    const Material* shared = Load<Material>("body.mat", LoadType::Mat);
    for (const bool endsAlone : {true, false}) { // else with its object
        SceneObject* object = Make();
        // Counted after body.mat and the object were loaded. The fixture holds those requests
        // until its end, so they are part of this number.
        const size_t handles = ResRequest::GetResRequests().size();
        const std::string scene = Scene(), look = Look(*object);
        const auto assets = Assets();
        Component* effect = object->Get(GetParam().type);

        ExpectItWorks(object);
        effect->SetEnabled(false);
        DrawFrame();
        // The object is still active and its own camera and raw image may draw, so the whole Scene
        // cannot be compared yet.
        ExpectIdleCameras();
        EXPECT_EQ(Look(*object), look);

        ExpectItWorks(object);
        object->SetActive(false);
        EXPECT_EQ(Scene(), scene);
        EXPECT_EQ(Look(*object), look);
        // Equality is fair here, since the object still exists as it did at the baseline.
        if (GetParam().keeps == Until::Disabled) {
            EXPECT_EQ(Assets(), assets);
        }

        object->SetActive(true);
        object->SetActive(false); // on, off and on again within one frame, as pools do
        ExpectItWorks(object);
        Run(GetParam().start); // the end comes while it works
        if (endsAlone) {
            DestroyNow(effect);
            // For 2 seconds the object lives on without its effect, so that a handler or command
            // that outlived the component can show itself.
            Quarters(8);
            ExpectIdleCameras();
            EXPECT_LE(ResRequest::GetResRequests().size(), handles);
        }
        DestroyNow(object);
        EXPECT_EQ(Scene(), scene);
        if (GetParam().keeps == Until::Unloaded) {
            // Scripts come first: a reference that Lua has not yet collected could keep an asset
            // in use when the unused ones are unloaded.
            Run("collectgarbage()");
            m_Lua->Collect();
            BuiltinStore::UnloadUnused();
        }
        // A subset, because what belonged to the object may have gone with it. Equal texts are
        // matched one to one, so an extra copy still fails.
        EXPECT_THAT(Assets(), testing::IsSubsetOf(assets));
        // Without this, a list of handles that stayed empty would pass the next comparison as 0 <=
        // 0.
        EXPECT_GT(handles, 0u);
        EXPECT_LE(ResRequest::GetResRequests().size(), handles);
        // This is the asset itself: effects have to leave it alone, because other renderers may
        // use it too.
        EXPECT_THAT(shared->GetKeywords(), testing::ElementsAre("FOG"));
        EXPECT_TRUE(shared->GetValues().IsEmpty());
    }
    ExpectOnlyLines(kLinesOfTheLightRange);
}

TEST_P(EffectLifeCycle, BearsTheLossOfTheMainCamera)
{
    PackWithShaders(Files());
    // Both are made while the camera exists, but early also starts with it and loses it at work,
    // while late starts without one.
    SceneObject *early = Make(), *late = Make();
    Work(early);
    DestroyNow(m_Main->GetOwner());
    // Scripts must not reach the dead camera. The row of FocusCameraEffect tests main for this
    // case; that of BlurComponent assigns it as it is.
    m_Lua->SetGlobal("main", Value());
    Work(late);

    NewMainCamera();
    // Switched off so that ExpectItWorks starts it afresh, now with a camera to find. The new
    // camera is already there when early, which worked with the old one, ends.
    late->SetActive(false);
    DestroyNow(early);
    ExpectItWorks(late);
    late->GetTransform()->SetParent(m_Main->GetTransform());
    DestroyNow(m_Main->GetOwner()); // both at once
    EXPECT_THAT(DrawFrame(), testing::IsEmpty());
    EXPECT_EQ(RenderTexture::TakenCount(), 0);
    EXPECT_EQ(SceneCameraActiver::ActiveCount, 0);
    ExpectOnlyLines(kLinesOfTheLightRange);
}

TEST_P(EffectLifeCycle, DrawsNothingThroughAShaderThatIsMissing)
{
    // Unlike PackWithShaders, this installs no shaders of the demonstration and caches no shader
    // bundle, so that effects look for theirs in vain.
    Pack(Files());
    SceneObject* object = Make();
    const std::string scene = Scene();
    for (int round = 0; round < 2; ++round) {
        for (const RenderRecord& record : Work(object))
            if (record.m_Command == RenderCommand::Blit && record.m_Shader.empty()) { // then a plain copy
                // A negative pass without values is the plain copy that is allowed; anything else
                // means that an effect drew although its shader was not there.
                EXPECT_TRUE(record.m_Pass < 0 && record.m_Values.IsEmpty()) << record.ToText();
            }
        object->SetActive(false);
        EXPECT_EQ(Scene(), scene);
    }
    ExpectOnlyLines("(LoadABAsset |Shader not found |" + kNotRegistered + ")[^\n]*");
}

const std::string kLit = R"({ "type": "FlareRenderer", "SharedMaterials": [{ "asset": "other.mat" }] })";
const std::string kHit = R"({ "asset": "hit.asset" })";

// The columns go by position: type, keeps, works, start, fields, beside. CameraBlur therefore
// gives an empty start, so that its texture name lands in fields. A row with an empty works needs
// an assert in start, or nothing would show that the effect did anything.
const Effect kEffects[] = {
    // blur/
    {"K4VUIBlurHelper", Until::Destroyed, "blurCapture", "e.OwnerCamera = main e:RefreshBlurTexture()"},
    {"CameraBlur", Until::Destroyed, "CameraBlur pass 2", "", R"("scopeTextureName": "moon")"},
    {"BlurComponent", Until::Destroyed, "_BlurTex", "e.blurCamera = main"},
    {"BlurBackgroudImage", Until::Disabled, "BlitLerp"},
    {"BlurImage", Until::Disabled, "ImageBlur pass 1", "e:BlurTexture()"},
    {"OutlineComponent", Until::Disabled, "OutLine-EF pass 3"},
    {"BlurColorLightLoader", Until::Unloaded, "", "e:Load('moon') assert(image.Material)"},
    {"MultiplyImageLoader", Until::Unloaded, "", "e:Load('moon', 'sun') assert(image.Material)"},
    {"BlurMultiplyImageLoader", Until::Unloaded, "", "e:Load('moon') assert(image.Material)",
     R"("OverlayTexture": "sun", "BlurTexture": "sun")"},
    {"OutlineBlurLoader", Until::Unloaded, "", "e:Load('moon', 'sun') assert(image.Material)"},
    {"UIExtMissionBlurLoader", Until::Unloaded, "",
     "e:LoadImage('moon') e:AsyncLoadImage('sun') assert(image.Material)"},
    // actor/ and material/
    {"FadeComponent", Until::Destroyed, "Draw Body.*Matcap-Ghost", "e.viewType = ActorViewType.Ghost e:RimFlash(9)"},
    {"GhostComponent", Until::Disabled, "ghostEntity.*GLOW", "e:CreateGhoust()",
     R"("FadeMaterialAnimatonClip": )" + kHit},
    {"MaterialAnimation", Until::Unloaded, "Draw Body.*Other.*GLOW", "",
     R"("m_Clip": )" + kHit + R"(, "m_AllClips": [)" + kHit + "]"},
    {"MaterialPropertyBlockController", Until::Disabled, "Draw Body.*_Extra", "",
     R"("currentRender": { "ref": "Body", "type": "SkinnedRenderer" },
        "textureNames": ["_Extra"], "textures": [{ "asset": "moon.png" }])"},
    // screen/
    {"DispersionComponent", Until::Disabled, "Dispersion-EF pass 0"},
    {"RadialBlurComponent", Until::Disabled, "RadialBlur-EF pass 1", "", R"("IsDownSample": true)"},
    {"EffectWithImageEffect", Until::Disabled, "VIGNETTE_CLASSIC", "",
     R"("profile": { "asset": "look.asset" }, "imageCamera": { "ref": "", "type": "Camera" })"},
    {"VolumeLayer", Until::Destroyed, "Tyndall pass 4", "", "", // light shafts
     R"({ "type": "Volume", "SharedProfile": { "asset": "rays.asset" } }, { "type": "Timeline",
        "Tracks": [{ "Track": { "asset": "dawn.asset" }, "Bound": { "ref": "", "type": "Volume" } }] })"},
    {"FocusCameraEffect", Until::Disabled, "Blit.*Other.*_Factor", "if main then e:Initialize(main) end",
     R"("mBackgroundMaterial": { "asset": "other.mat" })"},
    {"SceneCameraActiver", Until::Disabled, "_SceneCamera_"},
    {"SceneScanEfectComponent", Until::Disabled, "", "assert(Shader.HasKeyword('K4V_STAGEPATHEFFECT'))"},
    {"SceneScanEfectImageComponent", Until::Disabled, "_SceneCamera_.*Blit.*Other", "",
     R"("m_ScanMat": { "asset": "other.mat" })", R"({ "type": "SceneCameraActiver" })"},
    {"AutoLensFlareIntensity", Until::Disabled, "AutoLensFlareIntensity pass 0", "", "", kLit},
    {"LightRangeComponent", Until::Disabled, "LightRange-EF pass 0", "", "", kLit}};
// The type becomes part of the test's name, so it must be unique in the table and consist of
// letters, digits and underscores. A second row for one type would need another name here.
INSTANTIATE_TEST_SUITE_P(Effects, EffectLifeCycle, testing::ValuesIn(kEffects),
                         [](const auto& c) { return c.param.type; });

} // namespace
