/*
 * Draws frames of a camera with the whole stack and reads back what was rendered: which shaders
 * ran in which order, with which keywords, values and targets. Show sets up a camera with a
 * profile, Change and Run alter it as code and scripts would, and Draw yields the records of a
 * frame. Changes to a profile take effect only in the next Draw, since the stack binds its effects
 * at the start of a frame. Complaints are taken explicitly, so that a test states which messages
 * it expects.
 */
#include "engine/render/lightmaps.h"
#include "engine/ui/debug_gui.h"
#include "src/render/postfx/post_processing_test_base.h"
#include "src/render/quality/lod_manager.h"

using namespace tessel;
using testing::ElementsAre;

namespace {

class StackTest : public PostProcessingTest {
protected:
    void ShowAll(std::vector<SourceFile> more = {})
    {
        // `method` 1 selects TAA, so FXAA stays idle here.
        Show(On("debugViews") + On("antialiasing", R"("method": 1)") + On("ambientOcclusion") + On("depthOfField") +
                 On("motionBlur", R"("frameBlending": 0.5)") + On("bloom") + On("colorGrading") + On("userLut") +
                 On("chromaticAberration") + On("grain") + On("vignette") + On("distortion") + On("tiltShift"),
             std::move(more));
        Change(m_Profile->userLut, [](auto& s) { (s.lut = new Texture(256, 16))->SetName("Sepia"); });
    }
    void ShowDebugView(DebugViewMode mode)
    {
        Change(m_Profile->debugViews, [&](auto& s) { s.mode = mode; });
    }
    static Texts Stages(const Records& records) // the shaders in their order, each run of one as one
    {
        Texts stages;
        for (const RenderRecord& record : records) {
            // "Hidden/Post FX/Bloom" becomes "Bloom". Without a slash rfind gives npos, and npos +
            // 1 is 0, so the name stays whole.
            const std::string name = record.m_Shader.substr(record.m_Shader.rfind('/') + 1);
            // Three records of Bloom and one of the uber pass give two stages; a shader that comes
            // back after another is listed again.
            if (!name.empty() && name != "Blit" && (stages.empty() || stages.back() != name))
                stages.push_back(name);
        }
        return stages;
    }
    int ListCount() const
    {
        size_t count = 0;
        for (int event = 0; event < static_cast<int>(CameraEvent::ImageEffects); ++event)
            count += m_Camera->Commands(static_cast<CameraEvent>(event)).size();
        return static_cast<int>(count);
    }
    static std::multiset<std::string> OwnAssets() // what code has made, but for the pool's textures
    {
        // The frames give the pool time to let unused textures go; their records are thrown away
        // so that the next Draw has only its own.
        Frames(40);
        RenderLog::Take();
        // A multiset, so that a second asset of the same name shows as a difference.
        std::multiset<std::string> names;
        for (const Asset* asset : Asset::All())
            if (asset->Alive() && !asset->BelongsToBundle() && asset != Texture::Black())
                names.insert(asset->GetName());
        return names;
    }
};

TEST_F(StackTest, WithoutAnUberEffectTheImageIsCopiedOnce)
{
    Show("");
    const Texts oneCopy{"Blit CameraImage -> Screen"};
    EXPECT_EQ(Briefs(Only(RenderCommand::Blit, Draw())), oneCopy);
    // The tilt shift works on the result of the uber pass, so alone it changes nothing.
    Run("stack:SetTiltShiftActive(true)");
    EXPECT_EQ(Briefs(Only(RenderCommand::Blit, Draw())), oneCopy);
    Run("profile.vignette.enabled = true");
    EXPECT_THAT(Stages(Draw()), ElementsAre("Uber Shader", "TiltShift-EF"));
    Run("profile.motionBlur.enabled = true");
    Draw();
    // The calls come after the profile is gone but before the next frame has unbound the effects.
    Run("stack.profile = nil stack:SetTiltShiftActive(true) stack:ResetTemporalEffects()");
    EXPECT_EQ(Briefs(Only(RenderCommand::Blit, Draw())), oneCopy);
    // An object without a camera has no frame of its own: the one copy must remain the other
    // stack's.
    Run("local blind = SceneObject.New():Add('PostProcessing') blind.profile = profile");
    EXPECT_EQ(Briefs(Only(RenderCommand::Blit, Draw())), oneCopy);
}

TEST_F(StackTest, AllEffectsRunInOrderAroundOneUberPass)
{
    ShowAll();
    const Records frame = Draw();
    // Lists on the camera come first, then TAA, then what the effects prepare for the uber pass,
    // which the tilt shift follows.
    EXPECT_THAT(Stages(frame),
                ElementsAre("Ambient Occlusion", "Motion Blur", "Temporal Anti-aliasing", "Depth Of Field", "Bloom",
                            "Lut Generator", "Grain Generator", "Uber Shader", "TiltShift-EF"));
    // The distortion renders its own camera from OnBeforeCull, ahead of the passes of the main
    // one.
    EXPECT_THAT(frame.front().m_Camera, testing::StartsWith("DistortionCamera-"));
    const Records uber = With("Uber Shader", frame);
    ASSERT_EQ(uber.size(), 1u);
    EXPECT_EQ(uber[0].m_Material, "PostFX - Uber Shader");
    EXPECT_THAT(uber[0].m_Keywords,
                ElementsAre("BLOOM", "CHROMATIC_ABERRATION", "COLOR_GRADING", "DEPTH_OF_FIELD", "GRAIN",
                            "K4V_DISTORTION", "TESSEL_COLORSPACE_GAMMA", "USER_LUT", "VIGNETTE_CLASSIC"));
    EXPECT_EQ(frame.back().m_Target.m_Name, "Screen");
    EXPECT_EQ(m_Camera->GetDepthMode(), DepthMode::Depth | DepthMode::DepthNormals | DepthMode::MotionVectors);
}

TEST_F(StackTest, CodeAndShadersNameTheSameProperties)
{
    ShowAll();
    Draw();
    // Materials keep the values set in earlier frames, so alternatives that exclude each other,
    // TAA and FXAA or two vignette modes, are drawn one after the other until every property has
    // been set.
    Change(m_Profile->antialiasing, [](auto& s) { s.method = AntialiasingSettings::Method::Fxaa; });
    Change(m_Profile->vignette, [](auto& s) { s.mode = VignetteSettings::Mode::Masked; });
    for (DebugViewMode mode : {DebugViewMode::None, DebugViewMode::Depth, DebugViewMode::MotionVectors}) {
        ShowDebugView(mode);
        Draw();
    }
    TakeComplaints(); // the debug views' shader is not in the registry
    const auto namesOf = [](const PropertyBlock& block) {
        std::set<std::string> names;
        for (auto& entry : block.Entries())
            names.insert(entry.first.Text());
        return names;
    };
    // Without the count the loop would also pass if some materials were never made.
    int materials = 0;
    for (Asset* asset : Asset::All())
        if (auto* material = dynamic_cast<Material*>(asset); material && material->GetName().starts_with("PostFX")) {
            ++materials;
            EXPECT_EQ(namesOf(material->GetValues()), namesOf(material->GetShader()->GetProperties()))
                << material->GetName();
        }
    EXPECT_EQ(materials, 11);
}

TEST_F(StackTest, ADebugViewStopsTheEffectsAfterIt)
{
    ShowAll();
    // The modes interrupt at different points: the builtin views before any other effect, ambient
    // occlusion in its own list, the focus plane only in the depth of field, after the lists and
    // TAA have run.
    const struct {
        DebugViewMode mode;
        Texts stages;
        Keywords keywords;
    } cases[] = {{DebugViewMode::Depth, {"Builtin Debug Views"}, {}},
                 {DebugViewMode::MotionVectors, {"Builtin Debug Views"}, {}},
                 {DebugViewMode::Normals, {"Builtin Debug Views"}, {}},
                 {DebugViewMode::AmbientOcclusion, {"Ambient Occlusion"}, {}},
                 {DebugViewMode::FocusPlane,
                  {"Ambient Occlusion", "Motion Blur", "Temporal Anti-aliasing", "Depth Of Field"},
                  {"DEPTH_OF_FIELD_COC_VIEW"}}};
    // A whole frame first, so that the lists it attached have to be taken off again.
    Draw();
    for (auto [mode, stages, keywords] : cases) {
        ShowDebugView(mode);
        const Records frame = Draw();
        stages.push_back("Uber Shader"); // the distortion goes on
        keywords.insert({"K4V_DISTORTION", "TESSEL_COLORSPACE_GAMMA"});
        EXPECT_EQ(Stages(frame), stages);
        EXPECT_EQ(frame.back().m_Keywords, keywords);
        // For the focus plane ambient occlusion and motion blur keep their lists; otherwise only
        // the debug view's or ambient occlusion's own is left.
        EXPECT_EQ(ListCount(), mode == DebugViewMode::FocusPlane ? 2 : 1);
        // TAA still runs for the focus plane, but without jitter, because willInterrupt() keeps
        // OnBeforeCull from setting it.
        for (const RenderRecord& record : With("Anti-aliasing", frame))
            EXPECT_EQ(Vector(record, "_Jitter"), Vec4(0));
    }
    EXPECT_EQ(TakeComplaints(),
              " [GraphicUtli] Load null shader ,try shader.find  Hidden/Post FX/Builtin Debug Views\n");

    // The remaining modes do not interrupt: this one is a keyword of the uber pass, the next two
    // draw their texture in OnGui.
    ShowDebugView(DebugViewMode::PreGradingLog);
    EXPECT_TRUE(DrawUber().m_Keywords.contains("COLOR_GRADING_LOG_VIEW"));
    EXPECT_TRUE(DebugGui::Drawn().empty());
    for (auto [mode, picture] :
         {std::pair{DebugViewMode::LogLut, "Color Grading Log LUT"}, {DebugViewMode::UserLut, "Sepia"}}) {
        ShowDebugView(mode);
        Draw();
        ASSERT_EQ(DebugGui::Drawn().size(), 1u);
        EXPECT_EQ(DebugGui::Drawn()[0].m_Text, picture);
    }
}

TEST_F(StackTest, HoweverItEndsNothingIsLeft)
{
    ShowAll();
    m_Stack->SetEnabled(false);
    const auto before = OwnAssets();
    const Matrix projection = m_Camera->GetProjection();
    // Covers switching off, the same with an effect switched off in that very frame, no profile,
    // another profile, and a script that disables the stack from inside OnBeforeCull while the
    // projection is being jittered.
    for (const char* end :
         {"stack.Enabled = false", "profile.distortion.enabled = false stack.Enabled = false", "stack.profile = nil",
          "stack.profile = PostProcessingProfile.New()",
          "stack.jitteredMatrixFunc = function(c) stack.Enabled = false return c.WorldToCamera end"}) {
        SCOPED_TRACE(end);
        Run("stack.profile = profile profile.distortion.enabled = true stack.Enabled = true");
        const std::string hidden = Draw().front().m_Camera;
        // A second frame, so that effects with a history have one to give up.
        Draw();
        EXPECT_EQ(ListCount(), 2);
        Run(end);
        Draw();
        EXPECT_EQ(ListCount(), 0);
        EXPECT_EQ(Scenes::Find(hidden), nullptr);
        EXPECT_EQ(m_Camera->GetProjection(), projection);
        m_Stack->SetEnabled(false);
        // The profile made by the ending itself would otherwise count as left over.
        if (m_Stack->profile != m_Profile)
            Destroy(m_Stack->profile.Get());
        EXPECT_EQ(OwnAssets(), before);
    }
}

TEST_F(StackTest, ACameraKeepsTheProjectionThatAScriptGaveIt)
{
    Show(On("antialiasing", R"("method": 1)"));
    const Matrix own = glm::scale(Matrix(1), Vec3(2, 1, 1)) * m_Camera->GetProjection();
    m_Camera->SetProjection(own);
    // Two frames, as jitter that was not taken back would add up.
    for (int frame = 0; frame < 2; ++frame) {
        EXPECT_THAT(Stages(Draw()), testing::Contains("Temporal Anti-aliasing"));
        EXPECT_EQ(m_Camera->GetProjection(), own);
    }
    m_Camera->ResetProjection();
    Draw();
    // Restoring must not leave the computed projection behind as one set by hand, which would no
    // longer follow the camera.
    EXPECT_FALSE(m_Camera->GetOwnProjection());
}

TEST_F(StackTest, AMissingShaderCostsTheEffectsButNotThePicture)
{
    // Neither file has the "Name" by which the effects ask for their shader.
    ShowAll({{"bundles/k4v_shader/postfx/GrainGen.shader", R"({ "Passes": 1 })"},
             {"bundles/k4v_shader/postfx/MotionBlur.shader", R"({ "Passes": 1 })"}});
    EXPECT_EQ(Draw().back().Brief(), "Blit CameraImage -> Screen");
    // Motion blur fails first, while OnBeforeRender records its list; once it is off, the grain
    // fails in OnImage.
    EXPECT_THAT(TakeComplaints(), testing::EndsWith("Shader not found (Hidden/Post FX/Motion Blur)\n"));
    Draw();
    EXPECT_EQ(TakeComplaints(), "");
    m_Profile->motionBlur->SetEnabled(false);
    EXPECT_EQ(Draw().back().Brief(), "Blit CameraImage -> Screen");
    EXPECT_THAT(TakeComplaints(), testing::EndsWith("Shader not found (Hidden/Post FX/Grain Generator)\n"));
    m_Profile->grain->SetEnabled(false);
    EXPECT_EQ(Stages(Draw()).back(), "TiltShift-EF");

    m_Profile->grain->SetEnabled(true);
    m_Phone.Install(RenderSources({{"pack.json", R"({"AppVersion": "1.0.1", "ResVersion": "1.0.1"})"}}));
    ASSERT_TRUE(Manager().StartUp());
    // MaterialFactory remembers a missing shader by bundle, so after the swap it looks again.
    Manager().SetReplacedAside(); // as a hot update does that brings the shaders
    EXPECT_EQ(Stages(Draw()).back(), "TiltShift-EF");
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(StackTest, AShaderThatLacksAPassCostsNoTextures)
{
    // Passes count from 0: the shader has 0 and 1, and bloom asks for 2. This is no
    // ShaderNotFound, so OnImage releases its textures and rethrows, and the camera copies the
    // image.
    Show(On("bloom"), {{"bundles/k4v_shader/postfx/Bloom.shader",
                        R"({ "Name": "Hidden/Post FX/Bloom", "Passes": ["Prefilter", "FirstDownsample"] })"}});
    EXPECT_EQ(Draw().back().Brief(), "Blit CameraImage -> Screen");
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("has no pass 2"));
}

TEST_F(StackTest, NoSettingMakesAValueThatIsNoNumber)
{
    ShowAll();
    // `all` sets each of the listed names to one value, and v2, v3 and c are vectors of it. Mixed
    // in are numbers outside their range, such as a kernel size of 9.
    Run(R"(
        function spoil(bad)
            local v2, v3, c = {bad, bad}, {bad, bad, bad}, {bad, bad, bad, bad}
            local function all(names, value, more)
                local t = more or {}
                for name in names:gmatch('%S+') do t[name] = value end
                return t
            end
            profile.antialiasing.settings = { method = 1, taaSettings = all('jitterSpread sharpen stationaryBlending motionBlending', bad) }
            profile.ambientOcclusion.settings = { radius = bad, sampleCount = -1 }
            profile.depthOfField.settings = all('focusDistance aperture focalLength', bad, { kernelSize = 9 })
            profile.motionBlur.settings = { shutterAngle = bad, sampleCount = 0, frameBlending = 1e-30 }
            profile.bloom.settings = { bloom = all('threshold softKnee radius', bad) }
            profile.colorGrading.settings = {
                tonemapping = all('neutralBlackIn neutralWhiteIn neutralBlackOut neutralWhiteOut neutralWhiteLevel neutralWhiteClip', bad),
                basic = all('postExposure temperature tint hueShift saturation contrast', bad),
                channelMixer = all('red green blue', v3), colorWheels = { log = all('slope power offset', c) } }
            profile.grain.settings = all('size luminanceContribution', bad)
            profile.vignette.settings = all('intensity smoothness roundness', bad, { color = c, center = v2 })
            profile.distortion.settings = { intensity = v2, textureResolution = {0, 100000} }
            profile.tiltShift.settings = { tiltShift = all('intensity interOffset', bad, { quality = 7, center = v2 }) }
        end)");
    m_Camera->SetViewRect({0, 0, 0.001f, 0.001f});
    // Zero, NaN and both infinities. Within turns NaN into `least`, as its comparison is false,
    // and cuts an infinity to the nearer end.
    for (const std::string bad : {"0", "0/0", "1/0", "-1/0"}) {
        Run("spoil(" + bad + ")");
        const Records frame = Draw();
        // As many as in a whole healthy frame: bad settings switch no effect off.
        EXPECT_EQ(Stages(frame).size(), 9u);
        for (const RenderRecord& record : frame)
            EXPECT_THAT(record.ToText(), Not(testing::ContainsRegex("[^A-Za-z]([Nn]a[Nn]|[Ii]nf)"))) << bad;
    }
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("there is no value 9 of DepthOfFieldModel.KernelSize"));
}

TEST_F(StackTest, ScriptsSwitchModelsAndWriteSettings)
{
    Show("");
    // No frame has bound the effects yet, so there is no model to switch.
    EXPECT_EQ(Run("stack:SetBloomEnable(true) return profile.bloom.enabled"), "false");
    Draw();
    Run(R"(stack:SetBloomEnable(true)
           local model = AntialiasingModel.New()
           profile.antialiasing = model
           model.enabled = true
           local settings = AntialiasingModel.Settings.defaultSettings
           assert(settings.method == AntialiasingModel.Method.Fxaa)
           settings.fxaaSettings = { preset = AntialiasingModel.FxaaPreset.Quality }
           model.settings = settings
           model:OnValidate())");
    const RenderRecord uber = DrawUber();
    EXPECT_THAT(uber.m_Keywords, ElementsAre("BLOOM", "FXAA", "TESSEL_COLORSPACE_GAMMA"));
    EXPECT_EQ(Vector(uber, "_QualitySettings"), Vec4(1, 0.125f, 0.0625f, 0));
    EXPECT_EQ(Vector(uber, "_ConsoleSettings"), Vec4(0.5f, 4, 0.125f, 0.04f));

    Run(R"(local settings = AntialiasingModel.Settings.New()
           settings.method = AntialiasingModel.Method.Taa
           profile.antialiasing.settings = settings
           assert(profile.antialiasing.settings.taaSettings.jitterSpread > 0))");
    EXPECT_THAT(Stages(Draw()), ElementsAre("Temporal Anti-aliasing", "Bloom", "Uber Shader"));
    Facts::Now().SystemInfo.LinearColorSpace = true;
    // Reset brings back the default method, FXAA, and leaves the model switched on.
    Run("profile.antialiasing:Reset() stack:SetBloomEnable(false)");
    EXPECT_THAT(DrawUber().m_Keywords, ElementsAre("FXAA"));
    // OnDisable has unbound the models, so the call reaches nothing.
    EXPECT_EQ(Run("stack.Enabled = false stack:SetBloomEnable(true) return profile.bloom.enabled"), "false");
}

TEST_F(StackTest, AViewThatOpensAtALevelWithoutFogTakesNoneFromTheScene)
{
    Show("");
    Run("ResolutionManager = { CalculateBlack = function() end }");
    Lightmaps::SetFog(true);
    Run("LODManager.Instance:SetLODLevel(2)");
    // Both views open while the fog is already off, so neither may take that for the scene's own
    // state, whichever ends first.
    for (bool viewEndsFirst : {true, false}) {
        SceneObject *scene = Clone(*m_Camera->GetOwner()), *view = Clone(*m_Camera->GetOwner());
        EXPECT_FALSE(Lightmaps::GetFog());
        Run("LODManager.Instance:SetLODLevel(0)");
        EXPECT_TRUE(Lightmaps::GetFog());
        Run("LODManager.Instance:SetLODLevel(2)");
        DestroyNow(viewEndsFirst ? view : scene);
        EXPECT_FALSE(Lightmaps::GetFog());
        DestroyNow(viewEndsFirst ? scene : view);
    }
    DestroyNow(m_Camera->GetOwner());
    EXPECT_TRUE(Lightmaps::GetFog());
}

TEST_F(StackTest, ThePictureFollowsTheQualityLevel)
{
    Show("");
    Run("ResolutionManager = { CalculateBlack = function() end }");
    // Run with and without fog in the scene: level 1 must leave it alone, and what level 2 took
    // away must come back as it was.
    for (bool sceneHasFog : {true, false}) {
        DestroyNow(m_Camera->GetOwner());
        Lightmaps::SetFog(sceneHasFog);
        LODManager::Instance()->SetLODLevel(0);
        ShowEye();
        const SceneObject* birds = m_Camera->GetTransform()->Child(0)->GetOwner();
        EXPECT_THAT(DrawUber().m_Keywords, ElementsAre("BLOOM", "COLOR_GRADING", "FXAA", "K4V_DISTORTION",
                                                       "TESSEL_COLORSPACE_GAMMA", "VIGNETTE_CLASSIC"));
        Run("LODManager.Instance:SetLODLevel(1)");
        const RenderRecord uber = DrawUber();
        // Level 1 keeps only bloom of the uber effects and draws without HDR, as the source's
        // format shows.
        EXPECT_THAT(uber.m_Keywords, ElementsAre("BLOOM", "TESSEL_COLORSPACE_GAMMA"));
        EXPECT_EQ(uber.m_Source.m_Format, RenderTextureFormat::Default);
        EXPECT_EQ(Lightmaps::GetFog(), sceneHasFog);
        EXPECT_TRUE(birds->GetActive());

        Run("LODManager.Instance:SetLODLevel(2)");
        // An enabled stack would copy at least once, so the empty list shows that it is off.
        EXPECT_THAT(Only(RenderCommand::Blit, Draw()), testing::IsEmpty());
        EXPECT_FALSE(m_Profile->bloom->enabled() || Lightmaps::GetFog());
        DestroyNow(m_Camera->GetOwner()->Get("ImageProcessLODController"));
        EXPECT_EQ(Lightmaps::GetFog(), sceneHasFog);
        Run("LODManager.Instance:SetLODLevel(0)");
        EXPECT_FALSE(birds->GetActive());
    }
}

} // namespace
