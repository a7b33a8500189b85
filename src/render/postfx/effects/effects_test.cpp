/*
 * Draws frames with chosen effects switched on and checks what was recorded: the order of passes,
 * their targets, keywords and shader values, not the colours of pixels. Each test shows a profile
 * put together from JSON pieces, draws, and often narrows the records to those of one effect. Many
 * then change settings, camera or device and draw again, so later expectations in a test rest on
 * its earlier steps. Expected sizes and offsets assume an image of 1280 by 720.
 */
#include "engine/render/lightmaps.h"
#include "engine/render/quality.h"
#include "src/render/postfx/post_processing_test_base.h"

using namespace tessel;
using testing::ElementsAre;

namespace {

using PostEffects = PostProcessingTest;

std::vector<int> PassesOf(const RenderRecords& records)
{
    std::vector<int> passes;
    for (const RenderRecord& record : records)
        passes.push_back(record.m_Pass);
    return passes;
}

// The handler sees the camera while its projection is jittered; the test compares that with the
// projection before and after the draw, which must be the plain one. A spread of 0.5 pixels lets
// the point move at most 0.25 to either side.
TEST_F(PostEffects, JitterShiftsEveryPointAlikeWithinItsSpread)
{
    Show(On("antialiasing", R"("method": 1, "taaSettings": { "jitterSpread": 0.5 })"));
    const Vec3 point(1, 2, 9);
    Vec2 seen{};
    Camera::s_BeforeRender.Add([&](Camera* camera) { seen = camera->WorldToScreen(point); });
    for (bool orthographic : {false, true}) {
        m_Camera->SetOrthographic(orthographic);
        const Vec2 still = m_Camera->WorldToScreen(point);
        std::set<std::pair<float, float>> shifts;
        for (int frame = 0; frame < 8; ++frame) {
            // _Jitter is a fraction of the image; times 1280 by 720 it is in pixels, as
            // WorldToScreen is.
            const Vec2 told = Vec2(Vector(With("Anti-aliasing", Draw()).at(0), "_Jitter")) * Vec2(1280, 720);
            EXPECT_LT(glm::distance(seen - still, told), 0.002f);
            EXPECT_LE(std::max(std::abs(told.x), std::abs(told.y)), 0.25f);
            EXPECT_EQ(Vec2(m_Camera->WorldToScreen(point)), still);
            shifts.emplace(told.x, told.y);
        }
        EXPECT_EQ(shifts.size(), 8u);
    }
    // This replacement returns the plain projection, so the point must appear where it is without
    // jitter.
    Run("stack.jitteredMatrixFunc = function(camera, offset) assert(offset.x < 1) return camera.Projection end");
    Draw();
    EXPECT_EQ(seen, Vec2(m_Camera->WorldToScreen(point)));
    Run("stack.jitteredMatrixFunc = function() end");
    Draw();
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("must return a projection matrix"));
    // An error in the script must neither stop the frame, which still reaches the screen, nor be
    // told again in the next one.
    Run("stack.jitteredMatrixFunc = function() error('broken') end");
    EXPECT_EQ(Draw().back().m_Target.m_Name, "Screen");
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("broken"));
    Draw();
    EXPECT_EQ(TakeComplaints(), "");
    // The handler refers to locals of this test but sits in a static list, so it must be gone
    // before they are.
    Camera::s_BeforeRender.Clear();
}

// After each cut the first frame has no past, so the resolve gets its own source as history. From
// then on it must read the target of the frame before and write into another texture.
TEST_F(PostEffects, HistoryIsThePreviousFrameUntilItIsReset)
{
    Show(On("antialiasing", R"("method": 1)") + On("motionBlur", R"("shutterAngle": 0, "frameBlending": 1)"));
    const std::function<void()> cuts[] = {[] { Run("stack:ResetTemporalEffects()"); }, RenderTexture::LoseDevice,
                                          [&] {
                                              m_Camera->SetViewRect({0, 0, 0.5f, 1});
                                          }};
    for (auto& cut : cuts) {
        cut();
        int32_t before = 0;
        for (int frame = 0; frame < 6; ++frame) {
            const Records records = Draw();
            const RenderRecord resolve = With("Anti-aliasing", records).at(0);
            EXPECT_EQ(TextureOf(resolve, "_HistoryTex")->Id(), frame == 0 ? resolve.m_Source.m_Id : before);
            EXPECT_NE(resolve.m_Target.m_Id, std::exchange(before, resolve.m_Target.m_Id));
            const RenderRecord blend = With("Motion Blur", records).at(0);
            // A shutter angle of 0 leaves only the blending, and pass 7 is the one that reads luma
            // and chroma apart.
            EXPECT_EQ(blend.m_Pass, 7);
            // The third slot is filled from frame 3 on. Full blending has a half-life of 50 ms, so
            // the weight is 2^(-50/50) = 0.5.
            EXPECT_NEAR(Number(blend, "_History3Weight"), frame >= 3 ? 0.5f : 0, 0.001f); // 50 ms old
        }
    }
}

TEST_F(PostEffects, MotionBlurGathersTilesAndDoesWhatTheDeviceCan)
{
    Show(On("motionBlur", R"("shutterAngle": 90, "frameBlending": 0.5)"));
    const Records blur = With("Motion Blur", Draw());
    // Setup, three halvings, tiles, neighbours and reconstruction come first; then 7 blends in the
    // history, and 6 runs twice to store the new frame's luma and chroma.
    EXPECT_THAT(PassesOf(blur), ElementsAre(0, 1, 2, 2, 3, 4, 5, 7, 6, 6));
    // 90 of 360 degrees is 0.25, and a twentieth of 720 lines is a radius of 36. That needs (36 +
    // 7) / 8 = 5 eighths, a tile of 40 pixels.
    EXPECT_EQ(Number(blur.at(6), "_VelocityScale"), 0.25f);
    EXPECT_EQ(Number(blur[6], "_MaxBlurRadius"), 36);
    EXPECT_EQ(blur[4].m_Target.m_Height, 720 / 40); // the smallest tile of whole eighths that holds the radius
    EXPECT_FALSE(blur[6].m_Globals.Get("_NeighborMaxTex").IsNone());

    // Without motion vectors nothing is reconstructed, and without R8 whole colours are blended by
    // pass 8. The copies before and after it do not use this material, so they are not in the
    // list.
    Lack(RenderTextureFormat::R8);
    Facts::Now().SystemInfo.MotionVectors = false;
    EXPECT_THAT(PassesOf(With("Motion Blur", Draw())), ElementsAre(8));
    Facts::Now().SystemInfo.GraphicsKind = static_cast<int>(GraphicsKind::OpenGlEs2);
    EXPECT_TRUE(OfList("Motion Blur", Draw()).empty());
}

// The same settings are drawn in forward and in deferred shading. Only deferred moves the work
// ahead of the reflections, and with it the first pass changes from 0 to 2 and the last from 5 to
// 6.
TEST_F(PostEffects, OcclusionMovesWithItsSourceAndFadesWithTheFog)
{
    Show(On("ambientOcclusion", R"("ambientOnly": true, "highPrecision": true, "sampleCount": 6)"));
    Records forward = With("Occlusion", Draw());
    EXPECT_THAT(PassesOf(forward), ElementsAre(0, 3, 4, 5));
    EXPECT_EQ(forward.at(0).m_Event, CameraEvent::BeforeImageEffectsOpaque);
    EXPECT_EQ(forward[0].m_Target.m_Width, 640);
    EXPECT_EQ(Number(forward[0], "_SampleCount"), 6);
    EXPECT_THAT(forward[0].m_Keywords, ElementsAre("FOG_OFF"));

    Run("Quality.Deferred = true");
    Lightmaps::SetFog(true);
    Lightmaps::SetFogShape({FogMode::Linear, 0.5f, 10, 20});
    const Records deferred = With("Occlusion", Draw());
    EXPECT_THAT(PassesOf(deferred), ElementsAre(2, 3, 4, 6));
    EXPECT_EQ(deferred.at(0).m_Event, CameraEvent::BeforeReflections);
    EXPECT_THAT(deferred[0].m_Keywords, ElementsAre("FOG_LINEAR"));
    EXPECT_EQ(Vector(deferred[0], "_FogParams"), Vec4(0.5f, 10, 20, 0));
}

TEST_F(PostEffects, TheLensIsThatOfThePhotographersTables)
{
    // 50 mm at f/8 has its hyperfocal distance at 10.47 m: infinity is a disc of 0.03 mm.
    Show(On("depthOfField", R"("focusDistance": 10.467, "aperture": 8, "focalLength": 50)"));
    // The disc is 50² / (8 · (10467 - 50)) = 0.03 mm. The parameter holds it divided by twice the
    // film's height of 24 mm, about 0.000625, and the product undoes that.
    EXPECT_NEAR(Vector(DrawUber(), "_DepthOfFieldParams").y * 2 * 24, 0.03f, 0.0001f);
    // Half of a 24 mm frame at 50 mm gives 2 · atan(12 / 50) = 26.99 degrees. The focal length of
    // 200 set next must be ignored: it would make a disc of about 0.49 mm.
    m_Camera->SetFieldOfView(26.99f); // what 50 mm see
    Change(m_Profile->depthOfField, [](auto& s) { s.useCameraFov = true, s.focalLength = 200; });
    EXPECT_NEAR(Vector(DrawUber(), "_DepthOfFieldParams").y * 2 * 24, 0.03f, 0.0001f);
}

TEST_F(PostEffects, BloomHasLevelsByItsRadiusAndASmoothKnee)
{
    Show(On("bloom", R"("bloom": { "threshold": 1, "softKnee": 0.25, "antiFlicker": true })"));
    // The counts fit floor(8.49 + radius - 8) held within 1 and 16: a radius of 4 gives 4.49 and
    // so 4 levels, 4.6 gives 5.09 and so 5, and the extremes meet the limits.
    for (auto [radius, levels] : {std::pair{-5.0f, 1}, {4.0f, 4}, {4.6f, 5}, {50.0f, 16}}) { // log2(360) is 8.49
        Change(m_Profile->bloom, [r = radius](auto& s) { s.bloom.radius = r; });
        const Records bloom = With("Bloom", Draw());
        // One prefilter, a step down for each level, and one step up fewer, as the smallest level
        // has nothing below it to add. The last draw thus ends at the first level, half of the
        // prefilter's height.
        EXPECT_EQ(std::ssize(bloom), 1 + levels + (levels - 1));
        EXPECT_EQ(bloom.front().m_Target.m_Height, 360);
        EXPECT_EQ(bloom.back().m_Target.m_Height, 180);
    }
    const RenderRecord prefilter = With("Bloom", Draw()).at(0);
    // The knee is a parabola that starts at x and is y wide. With a threshold of 1 the checks give
    // y = 0.5 and z = 1: at a brightness of 1.25 the parabola and the straight line are both at
    // 0.25.
    const Vec4 curve = Vector(prefilter, "_Curve");
    EXPECT_FLOAT_EQ(curve.x, 0.75f);
    EXPECT_FLOAT_EQ(curve.z * curve.y * curve.y, curve.x + curve.y - Number(prefilter, "_Threshold")); // they meet
    EXPECT_FLOAT_EQ(2 * curve.z * curve.y, 1);                                                         // with one slope
    EXPECT_THAT(prefilter.m_Keywords, ElementsAre("ANTI_FLICKER"));
}

TEST_F(PostEffects, GradingIsBakedOnceForEachChange)
{
    Show(On("colorGrading", R"("basic": { "postExposure": 2 }, "curves": { "red": { "Keys": [[0, 0.25, 0, 0]] } })"));
    const Records first = Draw();
    const RenderRecord neutral = With("Lut Generator", first).at(0);
    EXPECT_EQ(neutral.m_Target.m_Name, "Color Grading Log LUT");
    for (const char* factor : {"_Balance", "_Slope", "_Power", "_Gain", "_InvGamma"})
        EXPECT_EQ(Vector(neutral, factor), Vec4(1, 1, 1, 0)) << factor;
    // The red curve has a single key, so its 0.25 holds up to the last pixel. It sits in the
    // second channel, and the other three end at 1.
    EXPECT_EQ(TextureOf(neutral, "_Curves")->GetPixels32().back(), Color32(Color{1, 0.25f, 1, 1}));
    // Exposure goes to the last draw: 2 stops are a factor of 2² = 4.
    EXPECT_EQ(Number(first.back(), "_ExposureEV"), 4);
    EXPECT_TRUE(With("Lut Generator", Draw()).empty());

    Run("profile.colorGrading.settings = { basic = { temperature = 50 }, tonemapping = { tonemapper = 1 },"
        "  colorWheels = { mode = 0, linear = { gain = { 0.5, 0.5, 0.5, 0.25 } } } }");
    const RenderRecord warm = With("Lut Generator", Draw()).at(0);
    EXPECT_GT(Vector(warm, "_Balance").x, 1);
    EXPECT_LT(Vector(warm, "_Balance").z, 1);
    // Equal colours on the wheel add no tint, and its fourth value is added to the neutral 1.
    EXPECT_NEAR(Vector(warm, "_Gain").y, 1.25f, 0.001f);
    EXPECT_THAT(warm.m_Keywords, ElementsAre("TONEMAPPING_FILMIC"));
    RenderTexture::LoseDevice();
    EXPECT_EQ(With("Lut Generator", Draw()).size(), 1u);
    // The effect is on already, but assigning the flag counts as a change all the same.
    Run("profile.colorGrading.enabled = true");
    EXPECT_EQ(With("Lut Generator", Draw()).size(), 1u);
}

TEST_F(PostEffects, ThoseWithNothingToDoStandDown)
{
    Show(On("ambientOcclusion", R"("intensity": 0)") + On("bloom", R"("bloom": { "intensity": 0 })") + On("userLut") +
         On("chromaticAberration", R"("intensity": 0)") + On("grain") + On("antialiasing", R"("method": 1)") +
         On("motionBlur", R"("shutterAngle": 0)"));
    // 15 · 15 is 225 and not 256, so this strip is no cube.
    Change(m_Profile->userLut, [](auto& s) { s.lut = new Texture(256, 15); });
    // Grain keeps its default intensity and is stopped only by the missing half-float format.
    Lack(RenderTextureFormat::RgbaHalf);
    Facts::Now().SystemInfo.RenderTargets = 1;
    EXPECT_THAT(Briefs(Only(RenderCommand::Blit, Draw())), ElementsAre("Blit CameraImage -> Screen"));
    // An effect without work must not make the camera render depth or motion vectors for it.
    EXPECT_EQ(m_Camera->GetDepthMode(), DepthMode::None);
}

TEST_F(PostEffects, DistortionDrawsItsLayersWithTheCamerasViewIntoItsOwnTexture)
{
    Show(On("distortion", R"("sourceLayer": 32, "intensity": [0.5, 0.25], "textureResolution": [64, 64])"));
    m_Camera->GetTransform()->SetPosition({100, 0, 0});
    MakeCube("Wall", {100, 0, 10}, MakeMaterial("Stone"));
    // Layer 5 is the bit of value 32 in sourceLayer. Nine units aside at a depth of ten, the cube
    // shows only if the hidden camera keeps the main camera's proportions, not those of its 64 by
    // 64 texture.
    MakeCube("Heat", {109, 0, 10}, MakeMaterial("Waves"))->GetOwner()->SetLayer(5); // outside a square view
    const Records frame = Draw();
    const RenderRecord heat = frame.at(1);
    EXPECT_EQ(heat.m_Subject, "Heat");
    EXPECT_EQ(frame.at(2).m_Camera, "Eye");
    EXPECT_EQ(heat.m_Target.m_Format, RenderTextureFormat::R8);
    const Ref<Texture> texture = TextureOf(frame.back(), "_DistortionTex");
    EXPECT_EQ(texture.Id(), heat.m_Target.m_Id);
    EXPECT_EQ(Vector(frame.back(), "_DistortionIntensity"), Vec4(0.5f, 0.25f, 0, 0));
    EXPECT_EQ(TextureOf(DrawUber(), "_DistortionTex"), texture.Get());

    Change(m_Profile->distortion, [](auto& s) { s.textureResolution = {32, 16}; });
    EXPECT_EQ(TextureOf(DrawUber(), "_DistortionTex")->GetHeight(), 16);
    // The new size replaced the old texture, and a Ref to a destroyed object tests false.
    EXPECT_FALSE(texture);
    Run("profile.distortion.enabled = false");
    EXPECT_NE(Scenes::Find(heat.m_Camera), nullptr); // it hears of it in the next frame
    Draw();
    EXPECT_EQ(Scenes::Find(heat.m_Camera), nullptr);
}

TEST_F(PostEffects, TiltShiftHasAPassForEachQualityAndShape)
{
    Show(On("vignette") + On("tiltShift"));
    const RenderRecord tilt = Draw().back();
    // Normal quality and the circle are the defaults: 2 · 1 + 1 = 3. High quality makes it 5, and
    // a preview of the band 0.
    EXPECT_EQ(tilt.m_Pass, 3);
    EXPECT_EQ(Vector(tilt, "_TiltSettings"), Vec4(75, 0.3f, 0, 0));
    EXPECT_EQ(tilt.m_Source.m_Format, RenderTextureFormat::RgbaHalf);
    Run("profile.tiltShift.settings = { tiltShift = { quality = TiltShiftModel.TiltShiftQuality.High } }");
    EXPECT_EQ(Draw().back().m_Pass, 5);
    Run("profile.tiltShift.settings = { tiltShift = { quality = 0, mode = 0 } }");
    EXPECT_EQ(Draw().back().m_Pass, 0);
}

} // namespace
