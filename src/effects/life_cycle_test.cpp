// No effect leaves anything behind: each is enabled, run, disabled and destroyed, twice over.
#include "engine/testing/render_test_base.h"
#include "engine/ui/image.h"
#include "src/effects/effects_test_base.h"
#include "src/resource/settings/resource_config.h"

using namespace tessel;

namespace {

struct Effect {
    std::string type, fields;
    std::string start; // a script; `e` is the effect, `image` the raw image beside it, `main` the main camera
    std::string works; // a pattern that one record of its drawing fits; empty: `start` asserts it
};

// It stands on an object that has all that any of them needs: camera, canvas, raw image, and a body in view.
class EffectLifeCycle : public EffectsTest, public testing::WithParamInterface<Effect> {
protected:
    EffectLifeCycle()
    {
        std::vector<SourceFile> files = {
            Picture("eff_other_Selected.png"),
            {"body.shader", R"({ "Name": "K4V/Actor/Main", "Properties": { "_Cull": 2, "DitherAlphaValue": 1 } })"},
            {"other.shader", R"({ "Name": "Other" })"},
            {"body.mat", R"({ "Shader": { "asset": "body.shader" }, "Keywords": ["FOG"] })"},
            {"hit.asset",
             R"({ "type": "MaterialAnimationClip", "duration": 9, "m_AnimationDatas": [{ "shaderName": "All",
                "propertyBlocks": [{ "propertyName": "_Cull", "blockType": 5, "floatCurve": { "Keys": [{ "Value": 1 }] } },
                                   { "propertyName": "_Hit", "blockType": 3, "floatCurve": { "Keys": [{ "Value": 1 }] } }],
                "eventList": [{ "stringValue": "GLOW" }, { "stringValue": "FOG" },
                              { "eventType": 1, "objectValue": { "asset": "other.shader" } }] }] })"},
            {"effect.prefab", R"({ "rect": {}, "components": [{ "type": "Camera", "Depth": 1 },
                { "type": "RawImage", "Texture": { "asset": "sun.png" } }, { "type": ")" +
                                  GetParam().type + "\"" + (GetParam().fields.empty() ? "" : ", ") + GetParam().fields +
                                  R"( }],
                "children": [{ "name": "Body", "components": [{ "type": "SkinnedRenderer", "SharedMaterials": [{ "asset": "body.mat" }] }] }] })"}};
        AddPictures(files, {"sun", "moon"});
        PackWithShaders(files);
        ResourceConfig::s_Profiler = true; // it lists the load handles
        m_Sheet->Add<UiTransform>();
        m_Sheet->Add<Canvas>()->SetWorldCamera(m_Camera);
        m_Lua->SetGlobal("main", m_Camera);
    }
    ~EffectLifeCycle() override { ResourceConfig::s_Profiler = false; }

    static std::string Look(const Renderer& body)
    {
        const Material& material = *body.GetSharedMaterial();
        std::string look = material.GetShader()->GetName() + " " + material.Get("_Cull").ToText() + " " +
                           material.Get("DitherAlphaValue").ToText() + " " + body.Properties(0).Get("_Hit").ToText();
        for (const std::string& keyword : material.GetKeywords())
            look += " " + keyword;
        return look;
    }
    static void ExpectIdleCameras()
    {
        for (Camera* camera : Camera::All())
            for (int event = 0; event <= static_cast<int>(CameraEvent::ImageEffects); ++event)
                EXPECT_THAT(camera->Commands(static_cast<CameraEvent>(event)), testing::IsEmpty());
        EXPECT_EQ(RenderTexture::TakenCount(), 0);
    }

    Camera* m_Camera = MakeMainCamera();
    SceneObject* m_Sheet = new SceneObject("Sheet");
};

TEST_P(EffectLifeCycle, LeavesNothingBehind)
{
    const Material* shared = Load<Material>("body.mat", LoadType::Mat);
    const size_t hearers = Camera::s_BeforeCull.Count() + Camera::s_AfterRender.Count();
    for (int life = 0; life < 2; ++life) {
        auto* object = Load<SceneObject>("effect.prefab", LoadType::SceneObject);
        ASSERT_TRUE(object);
        const size_t handles = ResRequest::GetResRequests().size();
        const Renderer& body = *object->GetInChildren<Renderer>(true);
        const std::string look = Look(body);
        object->GetTransform()->SetParent(m_Sheet->GetTransform(), false);
        object->SetActive(true);
        Component* effect = object->Get(GetParam().type);
        m_Lua->SetGlobal("e", effect);
        m_Lua->SetGlobal("image", object->Get<RawImage>());
        for (int round = 0; round < 2; ++round) {
            effect->SetEnabled(true);
            DrawFrame();
            Run(GetParam().start);
            m_Camera->Render();
            Engine::RunFrame(0.25f);
            if (!GetParam().works.empty()) {
                Texts records;
                std::ranges::transform(RenderLog::Take(), std::back_inserter(records), &RenderRecord::ToText);
                EXPECT_THAT(records, testing::Contains(testing::ContainsRegex(GetParam().works)));
            }
            effect->SetEnabled(false);
            DrawFrame();
            ExpectIdleCameras();
            EXPECT_EQ(Look(body), look);
        }
        effect->SetEnabled(true); // the end comes while it works
        Run(GetParam().start);
        DestroyNow(life == 0 ? static_cast<Object*>(effect) : object);
        Quarters(8);
        ExpectIdleCameras();
        EXPECT_GT(handles, 0u);
        EXPECT_LE(ResRequest::GetResRequests().size(), handles);
        EXPECT_EQ(Camera::s_BeforeCull.Count() + Camera::s_AfterRender.Count(), hearers);
        EXPECT_EQ(Scenes::Find("ghostEntity"), nullptr);
        EXPECT_THAT(shared->GetKeywords(), testing::ElementsAre("FOG"));
        EXPECT_TRUE(shared->GetValues().IsEmpty() && Shader::GetKeywords().empty());
        if (life == 0)
            DestroyNow(object);
    }
}

const Effect kEffects[] = {
    {"K4VUIBlurHelper", "", "e.OwnerCamera = main e:RefreshBlurTexture()", "blurCapture"},
    {"CameraBlur", R"("scopeTextureName": "moon")", "", "CameraBlur pass 2"},
    {"BlurComponent", "", "e.blurCamera = main", "_BlurTex"},
    {"BlurBackgroudImage", "", "", "BlitLerp"},
    {"BlurImage", "", "assert(image.Texture.Name == 'BlurTexture')", ""},
    {"OutlineComponent", "", "", "OutLine-EF pass 3"},
    {"BlurColorLightLoader", "", "e:Load('moon') assert(image.Material)", ""},
    {"MultiplyImageLoader", "", "e:Load('moon', 'sun') assert(image.Material)", ""},
    {"BlurMultiplyImageLoader", R"("OverlayTexture": "sun", "BlurTexture": "sun")",
     "e:Load('moon') assert(image.Material)", ""},
    {"OutlineBlurLoader", "", "e:Load('moon', 'sun') assert(image.Material)", ""},
    {"UIExtMissionBlurLoader", "", "e:LoadImage('moon') e:AsyncLoadImage('sun') assert(image.Material)", ""},
    {"FadeComponent", "", "e.viewType = ActorViewType.Ghost e:RimFlash(9)", "Draw Body.*Matcap-Ghost"},
    {"GhostComponent", R"("FadeMaterialAnimatonClip": { "asset": "hit.asset" })", "e:CreateGhoust()",
     "ghostEntity.*GLOW"},
    {"MaterialAnimation", R"("m_Clip": { "asset": "hit.asset" }, "m_AllClips": [{ "asset": "hit.asset" }])", "",
     "Draw Body.*Other.*GLOW"},
    {"MaterialPropertyBlockController", R"("currentRender": { "ref": "Body", "type": "SkinnedRenderer" },
        "textureNames": ["_Extra"], "textures": [{ "asset": "moon.png" }])",
     "", "Draw Body.*_Extra"}};
INSTANTIATE_TEST_SUITE_P(Effects, EffectLifeCycle, testing::ValuesIn(kEffects),
                         [](const auto& c) { return c.param.type; });

} // namespace
