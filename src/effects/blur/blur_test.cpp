#include "engine/scene/frame.h"
#include "engine/testing/render_test_base.h"
#include "engine/ui/image.h"
#include "src/effects/blur/camera_blur.h"
#include "src/effects/blur/k4v_ui_blur_helper.h"
#include "src/effects/effects_test_base.h"
#include "src/ui/core/ui_core_above.h"
#include "src/ui/core/ui_layer_manager_helper.h"

using namespace tessel;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

namespace {

struct OnceInFrame : Component {
    void OnFrame() override
    {
        m_Do();
        SetEnabled(false);
    }
    std::function<void()> m_Do;
};

// "from>to" with sizes; for a material also its pass and strength.
Texts Blits(const RenderRecords& records)
{
    Texts blits;
    for (const RenderRecord& blit : Only(RenderCommand::Blit, records)) {
        std::string text = Format("{0}>{1} {2}x{3}", blit.m_Source.m_Name, blit.m_Target.m_Name, blit.m_Target.m_Width,
                                  blit.m_Target.m_Height);
        if (!blit.m_Shader.empty())
            text += Format(" pass {0}", blit.m_Pass);
        blits.push_back(text);
    }
    return blits;
}

std::vector<float> Strengths(const RenderRecords& records) // one a step; both of its passes must agree
{
    std::vector<float> there, back;
    for (const RenderRecord& blit : Only(RenderCommand::Blit, records))
        if (blit.m_Pass == 0 || blit.m_Pass == 1)
            (blit.m_Pass == 0 ? there : back)
                .push_back(std::round(blit.m_Values.Get("_BlurSize").To<float>() * 1000) / 1000);
    EXPECT_EQ(there, back);
    return there;
}

class BlurTest : public EffectsTest {
protected:
    BlurTest()
    {
        std::vector<SourceFile> files = {
            Picture("wide.png", 300, 100),
            {"mask.mat", R"({ "Shader": { "asset": "mask.shader" } })"},
            {"mask.shader", R"({ "Name": "Mask" })"},
            {"still.prefab", R"({ "name": "still", "components": [{ "type": "RawImage" }, { "type": "K4VUIBlurHelper",
                "width": 0, "blurTimes": 1, "UseOwnerCamera": true }] })"},
            {"live.prefab", R"({ "components": [{ "type": "BlurComponent", "blurTimes": 2, "blurIntensity": 0.5,
                "m_MaskST": [2, 2, 0, 0], "m_MaskBlitMat": { "asset": "mask.mat" } }] })"},
            {"behind.prefab", R"({ "children": [{ "name": "Eye", "components": [{ "type": "Camera" }] },
                { "name": "Sheet", "rect": {}, "components": [{ "type": "Canvas", "WorldCamera": { "ref": "Eye", "type": "Camera" } },
                  { "type": "RawImage" }, { "type": "BlurBackgroudImage", "blurIntensity": 0 }] }] })"},
            {"soft.prefab", R"({ "rect": {}, "components": [{ "type": "RawImage", "Texture": { "asset": "wide.png" } },
                { "type": "BlurImage", "BlurSpread": 2 }] })"},
            {"panel.prefab",
             R"({ "components": [{ "type": "BlurAlphaController" }, { "type": "MaskAlphaController" }] })"}};
        AddPictures(files, {"scope", "other"});
        PackWithShaders(files);
        m_Lua->SetGlobal("main", m_Camera);
    }
    RenderRecords DrawWith(const std::string& script) // as the game's scripts run: inside the frame
    {
        (new SceneObject)->Add<OnceInFrame>()->m_Do = [=, this] { Run(script); };
        return DrawFrame();
    }

    Camera* m_Camera = MakeMainCamera();
};

class BlurMaskTest : public BlurTest {
protected:
    BlurMaskTest()
    {
        m_Lua->SetGlobal("root", Value::From(Sync("GlobalUIRoot.prefab", LoadType::SceneObject)));
        Run("ui = UILayerManagerHelper.New(5, root) ui:SetTopDepth(2)");
        m_Opening = OfList("Capture", DrawWith("ui:RefreshBlurMask(2)"));
        m_Depth = Scenes::Find("depth_2");
        m_Image = m_Depth->GetInChildren<RawImage>();
    }
    ~BlurMaskTest() override { Run("ui:Dispose()"); }

    RenderRecords m_Opening;
    SceneObject* m_Depth;
    RawImage* m_Image;
};

TEST_F(BlurMaskTest, ThePanelsBackgroundIsTakenOnce)
{
    EXPECT_THAT(Strengths(m_Opening), ElementsAre(1.0f, 1.1f, 1.2f, 1.3f, 1.4f));
    Texts blits = Blits(m_Opening);
    blits.resize(3);
    EXPECT_THAT(blits, ElementsAre("CameraImage>blurCapture 128x128", "blurCapture>K4VCTempTarget 64x64 pass 0",
                                   "K4VCTempTarget>blurCapture 128x128 pass 1"));
    EXPECT_EQ(m_Opening.at(0).m_Camera, "BG_Camera");
    EXPECT_EQ(m_Opening.at(0).m_Event, CameraEvent::BeforeForwardOpaque);
    EXPECT_THAT(Blits(DrawFrame()), IsEmpty());
    const Ref<Texture> still = m_Image->GetTexture();
    EXPECT_TRUE(still && m_Image->GetEnabled());

    DrawWith("ui:RefreshBlurMask(0)");
    EXPECT_FALSE(still || m_Image->GetEnabled());
    EXPECT_EQ(Strengths(DrawWith("ui:RefreshBlurMask(0) ui:RefreshBlurMask(1) ui:RefreshBlurMask(2)")).size(), 5u);
    EXPECT_EQ(Strengths(DrawWith("ui:SetTopDepth(1)")).size(), 5u); // the lower one has its own again
}

TEST_F(BlurMaskTest, ALostStillIsShownFromTheCopyOfThePause)
{
    DrawFrame();
    Frame::Call(Component::Pause, true);
    RenderTexture::LoseDevice();
    DrawFrame();
    const Texture* copy = m_Image->GetTexture();
    EXPECT_EQ(copy->GetFormat(), TextureFormat::Rgb24);
    EXPECT_EQ(copy->GetWidth(), 128);

    Frame::Call(Component::Pause, true);
    EXPECT_THAT(TakeComplaints(),
                testing::ContainsRegex("Cached RenderTexture failed:.*depth_2.BGMaskCanvas.BlurMask\n"));
    DrawWith("ui:RefreshBlurMask(0) ui:RefreshBlurMask(2)");
    RenderTexture::LoseDevice();
    DrawFrame();
    EXPECT_THAT(TakeComplaints(), HasSubstr("\\BGMaskCanvas\\BlurMask: no cache BlurMask\n"));
}

TEST_F(BlurMaskTest, AViewFadesTheMasksOfItsDepth)
{
    Show("panel")->GetTransform()->SetParent(At(m_Depth, "UI")->GetTransform());
    DrawFrame();
    EXPECT_EQ(m_Image->GetTint(), (Color{1, 1, 1, 0}));
    Run("panel:Get('BlurAlphaController').Alpha = 0.5 panel:Get('MaskAlphaController').Alpha = 0.25");
    DrawFrame();
    EXPECT_EQ(m_Image->GetTint(), (Color{1, 1, 1, 0.5f}));
    EXPECT_EQ(m_Depth->GetInChildren<Image>()->GetTint(), (Color{0, 0, 0, 0.25f}));
    Show("panel")->GetTransform()->SetParent(At(m_Depth, "UI")->GetTransform());
    Run("panel:Get('MaskAlphaController').Alpha = 0.5"); // while it opens
    DrawFrame();
    EXPECT_EQ(m_Depth->GetInChildren<Image>()->GetTint().a, 0.5f);
    for (float alpha : {0.5f, 0.0f}) { // it opens anew, and others have had the mask since
        Run("panel.Active = false panel.Active = true panel:Get('MaskAlphaController').Alpha = " +
            std::to_string(alpha));
        m_Depth->GetInChildren<Image>()->SetTint(Color::Black());
        DrawFrame();
        EXPECT_EQ(m_Depth->GetInChildren<Image>()->GetTint().a, alpha);
    }
    Run("panel.Active = false panel.Active = true"); // it was faded out when it closed
    m_Depth->GetInChildren<Image>()->SetTint(Color::Black());
    DrawFrame();
    EXPECT_EQ(m_Depth->GetInChildren<Image>()->GetTint().a, 1);

    DrawWith("lower = panel ui:RefreshBlurMask(1)"); // another one has the blur now
    DrawWith("lower:Get('BlurAlphaController').Alpha = 0.75");
    EXPECT_EQ(m_Image->GetTint().a, 1);
    Show("panel"); // in no depth
    DrawFrame();
    DrawWith("panel:Get('BlurAlphaController').Alpha = 0.5");
    EXPECT_EQ(m_Image->GetTint().a, 1);
}

TEST_F(BlurTest, ScriptsAskForStillsOfAnySize)
{
    Show("still");
    Run("h = still:Get('K4VUIBlurHelper') h:OnEnable() assert(h:RefreshBlurTexture() == nil) h.OwnerCamera = main");
    const RenderRecords first = OfList("Capture", DrawWith("h:RefreshBlurTexture()"));
    EXPECT_EQ(Blits(first).at(0), "CameraImage>blurCapture 512x288");
    EXPECT_EQ(first.at(0).m_Event, CameraEvent::AfterForwardAlpha);
    EXPECT_EQ(Run("return h.width .. 'x' .. h.height"), "512x288");
    for (auto [call, size] : {std::pair{"64, 288, 0", "64x288"}, {"0, -5, -1", "1x1"}, {"1e6, 1, 0", "8192x1"}})
        EXPECT_THAT(Blits(OfList("Capture", DrawWith(Format("h:BlurTexture(9, 9, 9) h:BlurTexture({0})", call)))),
                    ElementsAre(std::string("CameraImage>blurCapture ") + size));
    EXPECT_EQ(Strengths(DrawWith("h:CleanRenderTexture() h:BlurTexture(1, 1, 2e9)")).size(), 256u);

    (new SceneObject("Last"))->Add<Camera>()->SetDepth(9);
    EXPECT_EQ(OfList("Capture", DrawWith("h.UseAllCamerasCapture = true old = h:RefreshBlurTexture()")).at(0).m_Camera,
              "Last");
    EXPECT_THAT(
        DrawWith("for _, c in ipairs(Camera.All()) do c.Enabled = false end assert(h:BlurTexture(8, 8, 1) == old)"),
        IsEmpty());
}

TEST_F(BlurTest, AStillThatIsTakenLeavesOthersTheirImage)
{
    Show("still");
    Run("h = still:Get('K4VUIBlurHelper') h.OwnerCamera = main "
        "second = still:Add('K4VUIBlurHelper') second.OwnerCamera = main");
    DrawWith("h:RefreshBlurTexture() second:RefreshBlurTexture()");
    EXPECT_EQ(OfList("Capture", DrawFrame()).size(), 0u);
    EXPECT_EQ(Only(RenderCommand::Camera, DrawFrame()).at(0).m_Target.m_Name, "Screen")
        << "no detour once both are taken";
    for (const char* script : {"still:Add('OutlineComponent') h:RefreshBlurTexture()",
                               "h:RefreshBlurTexture() still:Add('OutlineComponent')"}) {
        DrawWith(script);
        EXPECT_EQ(Blits(OfList("OutlineDraw", DrawFrame())).at(0), "CameraImage>_K4VScreenCopyTexture 1920x1080")
            << script;
        Run("still:Get('OutlineComponent'):Destroy() main.ForceIntoTexture = false");
        DrawFrame();
    }
}

TEST_F(BlurTest, AScreenshotLeavesItsCamerasAsTheyWere)
{
    MakeCube("Hero", {0, 0, 5}, MakeMaterial("Plain"));
    MakeCube("Bar", {0, 0, 5}, MakeMaterial("Plain"))->GetOwner()->SetLayer(LayerByName("HeadBar"));
    m_Camera->SetAspect(2);
    Run("shot = K4VUIBlur.CaptureScreenshot({ main, main }, 64, 64, 2)");
    const RenderRecords records = RenderLog::Take();
    const RenderRecords draws = Only(RenderCommand::Draw, records);
    ASSERT_EQ(draws.size(), 1u);
    EXPECT_EQ(draws[0].m_Camera + " " + draws[0].m_Subject, "temp Hero");
    EXPECT_EQ(draws[0].m_Target.m_DepthBits, 24);
    EXPECT_THAT(Strengths(records), ElementsAre(1, 2));
    EXPECT_TRUE(m_Camera->GetCullingMask() == -1 && !m_Camera->GetTarget() && m_Camera->GetAspect() == 2);
    Run("K4VUIBlur.ReleaseRenderTexture(shot) K4VUIBlur.ReleaseRenderTexture(nil)");
    DrawFrame();
    EXPECT_EQ(Scenes::Find("temp"), nullptr);
}

TEST_F(BlurTest, ACameraFollowsTheScreenAfterAScreenshotAndInASplit)
{
    Run("K4VUIBlur.CaptureScreenshot({ main }, 64, 64, 0) SceneObject.New():Add('SceneCameraActiver')");
    Screen::SetResolution(500, 1000, true);
    Run("main.FieldOfView = 30");
    DrawFrame();
    EXPECT_EQ(m_Camera->GetAspect(), 0.5f);
    auto* stage = At(m_Camera->GetOwner(), "_SceneCamera_")->Get<Camera>();
    EXPECT_EQ(stage->GetAspect(), 0.5f);
    EXPECT_EQ(stage->GetFieldOfView(), 30);
    EXPECT_EQ(stage->GetClear(), ClearFlags::Skybox);

    stage->SetFieldOfView(50); // a script's own
    stage->SetFar(100);
    for (const float view : {50.0f, 60.0f}) {
        m_Camera->SetFieldOfView(view);
        DrawFrame();
    }
    EXPECT_EQ(stage->GetFieldOfView(), 50);
    EXPECT_EQ(stage->GetFar(), 100);
}

TEST_F(BlurTest, ACameraIsBlurredUnderItsScope)
{
    g_UiCoreAbove.m_AddCameraBlur = CameraBlur::AddTo;
    const RenderRecords records = DrawWith("UIHelper.AddCameraBlur(main, 'scope', 0, 4, 1, 5)");
    EXPECT_EQ(Blits(records).at(0), "CameraImage>Blurred 384x216");
    EXPECT_EQ(Blits(records).back(), "Blurred>Screen 1920x1080 pass 2");
    EXPECT_THAT(Strengths(records), ElementsAre(1, 2, 3, 4));
    EXPECT_EQ(NameOf(records.back().m_Values.Get("_ScopeTexture")), "scope");
    EXPECT_EQ(records.back().m_Values.Get("_ScopeAlpha").To<float>(), 1);

    EXPECT_EQ(Blits(DrawWith("UIHelper.AddCameraBlur(main, 'scope', 1, 1, 0/0, 0)")).at(0),
              "CameraImage>Blurred 1x1080");
    EXPECT_THAT(Strengths(DrawFrame()), ElementsAre(1));
    DrawWith("UIHelper.RemoveCameraBlur(main)");
    EXPECT_THAT(Blits(DrawFrame()), IsEmpty());

    EXPECT_EQ(Blits(DrawWith("UIHelper.AddCameraBlur(main, 'nope', 0, 0, 1, 5)")).size(), 2u);
    EXPECT_THAT(TakeComplaints(), HasSubstr("### [Error] 找不到纹理[nope]\n"));
    DrawFrame();
    EXPECT_EQ(TakeComplaints(), "");
    Shader::Find("K4V/UI/CameraBlur")->SetSupported(false);
    EXPECT_THAT(Blits(DrawFrame()), ElementsAre("CameraImage>Screen 1920x1080"));
}

TEST_F(BlurTest, ACameraBlurThatIsAddedAnewWorksWithItsOwnScope)
{
    g_UiCoreAbove.m_AddCameraBlur = CameraBlur::AddTo;
    DrawWith("UIHelper.AddCameraBlur(main, 'scope', 0, 1, 1, 5)");
    for (const char* script : {"UIHelper.AddCameraBlur(main, 'other', 0, 1, 1, 5)",
                               "UIHelper.RemoveCameraBlur(main) UIHelper.AddCameraBlur(main, 'scope', 0, 1, 1, 5)"}) {
        DrawWith(script);
        const RenderRecords blits = Only(RenderCommand::Blit, DrawFrame());
        ASSERT_EQ(blits.size(), 4u) << script;
        EXPECT_THAT(script, HasSubstr("'" + NameOf(blits.back().m_Values.Get("_ScopeTexture")) + "'"));
    }
}

TEST_F(BlurTest, AStillThatIsHiddenAtOnceIsTakenWhenItIsShown)
{
    Show("still");
    Run("h = still:Get('K4VUIBlurHelper') h.OwnerCamera = main");
    for (const char* script : {"h:RefreshBlurTexture() still.Active = false", "h:RefreshBlurTexture()"}) {
        EXPECT_THAT(OfList("Capture", DrawWith(script)), IsEmpty()) << script;
        EXPECT_THAT(OfList("Capture", DrawFrame()), IsEmpty()) << script;
        EXPECT_EQ(OfList("Capture", DrawWith("still.Active = true")).size(), 5u) << script;
        EXPECT_THAT(OfList("Capture", DrawFrame()), IsEmpty()) << script;
        EXPECT_THAT(OfList("Capture", DrawWith("still.Active = false still.Active = true")), IsEmpty()) << script;
        Run("still.Active = false");
    }
}

TEST_F(BlurTest, ALiveBlurFollowsItsFields)
{
    Show("live");
    EXPECT_THAT(Blits(DrawFrame()), IsEmpty());
    Run("b = live:Get('BlurComponent') b.blurCamera = main");
    DrawFrame();
    const RenderRecords records = DrawFrame();
    EXPECT_THAT(Strengths(records), ElementsAre(1, 1.5f));
    EXPECT_EQ(Blits(records).at(1), "K4VCTempTarget0>_BlurTex 960x540");
    EXPECT_EQ(Blits(records).back(), "K4VCTempTarget0>Screen 1920x1080 pass -1");
    EXPECT_EQ(Only(RenderCommand::Blit, records).back().m_Values.Get("_MaskTex_ST").To<Vec4>(), Vec4(2, 2, 0, 0));

    Run("b.blurIntensity = 0");
    EXPECT_THAT(Blits(DrawFrame()), IsEmpty());
    Run("b.blurIntensity = 1 b.blurTimes = 0 b.m_MaskBlitMat = nil");
    EXPECT_THAT(Blits(DrawFrame()), ElementsAre("Screen>_BlurTex 960x540", "_BlurTex>Screen 1920x1080"));
    Run("b.blurCamera = SceneObject.New():Add('Camera') b.cameraEvent = CameraEvent.AfterForwardAlpha");
    EXPECT_EQ(Blits(DrawFrame()).size(), 2u);
    EXPECT_THAT(m_Camera->Commands(CameraEvent::BeforeForwardAlpha), IsEmpty());
}

TEST_F(BlurTest, ABackgroundBlurWaitsForItsIntensityAndThenStays)
{
    const auto* marker = Show("behind")->GetInChildren<RawImage>();
    EXPECT_THAT(Blits(DrawFrame()), IsEmpty());
    EXPECT_FALSE(marker->GetEnabled());
    Run("b = behind:GetInChildren('BlurBackgroudImage')");
    for (const float intensity : {0.5f, 0.0f}) {
        Run("b.blurIntensity = " + NumberText(intensity));
        const RenderRecords records = Only(RenderCommand::Blit, OfList("Capture", DrawFrame()));
        ASSERT_THAT(Strengths(records), ElementsAre(0, 1, 2));
        EXPECT_EQ(Blits(records)[1], "K4VCTempTarget1>_LerpTex 480x270");
        EXPECT_EQ(Blits(records)[2], "_LerpTex>K4VCTempTarget3 240x135 pass 0");
        EXPECT_EQ(records.back().m_Values.Get("_LerpValue").To<float>(), intensity);
        EXPECT_FALSE(marker->GetEnabled());
    }
    Screen::SetResolution(960, 540, true);
    EXPECT_EQ(Blits(OfList("Capture", DrawFrame())).at(0), "CameraImage>K4VCTempTarget1 960x540");
    // Its screen is hidden; it only marks the camera of a scene, which leaves the UI out.
    for (const auto& [layers, intensity] : {std::pair(0, 0), std::pair(2, 1)}) {
        Run(Format("b.blurIntensity = 1 behind:GetInChildren('Camera').CullingMask = {0}", layers));
        const RenderRecords records = Only(RenderCommand::Blit, OfList("Capture", DrawFrame()));
        EXPECT_EQ(records.back().m_Values.Get("_LerpValue").To<float>(), intensity);
    }
}

// A screen is shown first; the root of the UI then gives its canvas a camera, and another one when it changes its
// depth.
TEST_F(BlurTest, ABackgroundBlurFollowsTheCameraOfItsCanvas)
{
    Show("behind");
    Run("behind.Active = false canvas = behind:GetInChildren('Canvas', true) eye = canvas.WorldCamera "
        "canvas.WorldCamera = nil behind:GetInChildren('BlurBackgroudImage', true).blurIntensity = 1 behind.Active = "
        "true");
    EXPECT_THAT(OfList("Capture", DrawFrame()), IsEmpty());
    for (const char* camera : {"eye", "main"}) {
        Run(Format("canvas.WorldCamera = {0}", camera));
        const RenderRecords records = Only(RenderCommand::Blit, OfList("Capture", DrawFrame()));
        ASSERT_THAT(Strengths(records), ElementsAre(0, 1, 2)) << camera;
        EXPECT_EQ(Lower(records[0].m_Camera), camera);
    }
}

TEST_F(BlurTest, AnImageIsBlurredOnceAndGetsItsPictureBack)
{
    const auto* image = Show("soft")->Get<RawImage>();
    RenderLog::Take();
    Run("soft.Active = false soft.Active = true");
    const RenderRecords records = RenderLog::Take();
    EXPECT_THAT(Strengths(records), ElementsAre(1, 3, 5));
    EXPECT_EQ(Blits(records).at(1), "BlurTexture>BlurScratch 150x50 pass 0");
    EXPECT_EQ(NameOf(image->GetTexture()), "BlurTexture");
    EXPECT_THAT(Blits(DrawFrame()), IsEmpty());
    RenderTexture::LoseDevice();
    EXPECT_THAT(Strengths(DrawFrame()), ElementsAre(1, 3, 5));
    EXPECT_THAT(Blits(DrawFrame()), IsEmpty());
    for (auto [shift, width] : {std::pair{"40", 1}, {"-3", 300}}) {
        Run(Format("b = soft:Get('BlurImage') b.DownSample = {0} b:BlurTexture()", shift));
        EXPECT_EQ(image->GetTexture()->GetWidth(), width);
    }
    Run("b.Enabled = false b.BlurTimes = 0 b.Enabled = true b.Enabled = false");
    EXPECT_EQ(NameOf(image->GetTexture()), "wide");

    Run("b.BlurTimes = 1 b.Enabled = true second = soft:Add('BlurImage')");
    SceneObject* copy = Clone(*image->GetOwner());
    Run("b.Enabled = false");
    EXPECT_EQ(NameOf(image->GetTexture()), "BlurTexture");
    Run("second.Enabled = false");
    EXPECT_EQ(NameOf(image->GetTexture()), "wide");
    copy->SetActive(false);
    EXPECT_EQ(NameOf(copy->Get<RawImage>()->GetTexture()), "wide");

    Run("image = soft:Get('RawImage') image.Texture = nil b.Enabled = true");
    RenderLog::Take();
    for (const char* picture : {"scope", "other"}) { // a loader brings them one after the other
        Run(Format("held = ResourceLoader.New():SyncLoadAsset('{0}.mat', LoadType.Mat) image.Material = held.Obj",
                   picture));
        EXPECT_EQ(Strengths(DrawFrame()).size(), 1u) << picture;
        EXPECT_THAT(Blits(DrawFrame()), IsEmpty());
    }
}

} // namespace
