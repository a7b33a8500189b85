/*
 * Runs whole frames of the yard scene and checks the actors' soft shadows by the render commands
 * recorded meanwhile. Silhouettes go first into tiles of one atlas, from the list "Shadow"; the
 * list "ShaodwRender" then draws boxes that read the atlas together with the camera's depth. Tests
 * change the scene, lights, device facts or quality level, from C++ or Lua, and pick records by
 * list and by kind of command. Some effects show only a frame later, which is why several tests
 * draw a frame without looking at its records.
 */
#include "engine/device/facts.h"
#include "engine/device/screen.h"
#include "engine/render/light.h"
#include "src/render/material_wishes.h"
#include "src/render/quality/lod_manager.h"
#include "src/render/shaders/graphic_utli.h"
#include "src/render/shadows/depth_component.h"
#include "src/render/shadows/plane_shadow.h"
#include "src/render/shadows/shadow_volume.h"
#include "src/render/shadows/shadows_test_base.h"
#include "src/render/shadows/volume_component.h"
#include "src/render/shadows/volume_shadow_manager.h"

using namespace tessel;
using namespace K4V;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Casting and LightOnHero draw a new frame at each call, whereas BoxDraws and LastBox read records
// that the caller already holds, so that several checks can look at the same frame.
class VolumeShadowTest : public ShadowsTest {
protected:
    // The shadow component sits on the cube's own object, so a test that moves or scales the
    // returned component's Transform changes the caster itself.
    static VolumeComponent* AddCrate(Vec3 at = {0, 1, 0})
    {
        return MakeCube("Crate", at, MakeMaterial("Plain"))->GetOwner()->Add<VolumeComponent>();
    }
    // Counts viewports and not draws, as each caster sets one for its tile: the hero's body and
    // cloak are two draws in one tile and give 1.
    static int Casting() { return int(Only(RenderCommand::SetViewport, Drawn("Shadow")).size()); }
    // The box is turned along the light, so its forward is the direction in use. It is read only
    // after a frame, which brings it up to date.
    static Vec3 LightOnHero()
    {
        DrawFrame();
        return The<Transform>("Hero_volume")->GetForward();
    }
    // One box takes three draws, so a frame in which the hero alone casts gives 3.
    static RenderRecords BoxDraws(const RenderRecords& frame)
    {
        return Only(RenderCommand::Draw, OfList("ShaodwRender", frame));
    }
    // With no box drawn, the empty record lets the caller's comparison fail with a message, where
    // back() of an empty list would be undefined.
    static RenderRecord LastBox(const RenderRecords& frame)
    {
        const RenderRecords draws = BoxDraws(frame);
        return draws.empty() ? RenderRecord() : draws.back();
    }
};

TEST_F(VolumeShadowTest, DrawsSilhouettesAndThenBoxes)
{
    EnterYard();
    AddCrate();
    const RenderRecords frame = DrawFrame();
    EXPECT_THAT(Briefs(Only(RenderCommand::Draw, OfList("Shadow", frame))), // nothing of the see-through veil
                ElementsAre("Draw hero_body -> _K4V_ShadowmapTex with K4V/Actor/Common pass 2",
                            "Draw hero_cloak -> _K4V_ShadowmapTex with K4V/Shadow/Caster pass 0",
                            "Draw Crate -> _K4V_ShadowmapTex with K4V/Shadow/Caster pass 0"));
    // The stencil number is looked up among the values of the draw itself, the strength among the
    // globals that held when it was drawn.
    const RenderRecord body = Only(RenderCommand::Draw, OfList("Shadow", frame)).at(0);
    EXPECT_EQ(body.m_Values.Get("_StencilID").To<int>(), 1);
    EXPECT_EQ(body.m_Globals.Get("_K4V_Strength").To<float>(), 0.75f);

    std::string order;
    for (const RenderRecord& draw : BoxDraws(frame)) {
        order += Format("{0}:{1} ", draw.m_Subject, draw.m_Pass);
        EXPECT_EQ(draw.m_Event, CameraEvent::BeforeForwardAlpha);
        EXPECT_EQ(draw.m_Keywords, Keywords{"_K4V_HeightClip"});
        // This is the height of the ground, the same -0.25 onto which the corner test further down
        // projects its points.
        EXPECT_EQ(draw.m_Values.Get("_ClipHeight").To<float>(), -0.25f);
        EXPECT_TRUE(draw.m_Globals.Get("_K4V_ShadowmapTex").To<Texture*>());
        EXPECT_TRUE(draw.m_Globals.Get("_CameraDepthTexture").To<Texture*>());
    }
    // Entries read subject:pass. Both boxes go through passes 1, 2 and 0, in this order; the crate
    // itself is drawn with pass 3 before the last of them, while the hero has no such draw.
    EXPECT_EQ(order, "Hero_volume:1 Hero_volume:2 Hero_volume:0 Crate_volume:1 Crate_volume:2 Crate:3 Crate_volume:0 ");
}

TEST_F(VolumeShadowTest, AnActorCastsByTheShaderThatHeWearsAndStaysAnActor)
{
    EnterYard();
    Material& skin = *The<Renderer>("Hero/hero_body")->GetSharedMaterial();
    const auto silhouettes = [] { return Briefs(Only(RenderCommand::Draw, Drawn("Shadow"))); };
    const Texts normal = silhouettes();
    for (const bool isCollectedAnew : {false, true}) {
        // The wish lasts as long as its handle: reset() below brings the actor shader back.
        // Meanwhile the body drops out of the atlas and the cloak, which has a material of its
        // own, stays.
        Wish ghost = MaterialWishes::Shader(skin).Want(GraphicUtli::Find("K4V/Actor/Matcap-Ghost"));
        if (isCollectedAnew) {
            // In the second round the stencil number is wiped and the renderers are collected
            // again while the body wears the other shader. It must still count as an actor's, so
            // the last check wants the 1 back.
            skin.Set("_StencilID", 0);
            Run("find('Hero'):Get('VolumeComponent'):SetDirty()");
        }
        EXPECT_THAT(silhouettes(), ElementsAre("Draw hero_cloak -> _K4V_ShadowmapTex with K4V/Shadow/Caster pass 0"));
        ghost.reset();
        EXPECT_EQ(silhouettes(), normal);
        EXPECT_EQ(skin.Get("_StencilID").To<int>(), 1);
    }
}

// Both components start on an object without any renderer and have to find the model by
// themselves, first when it arrives and then when another replaces it.
TEST_F(VolumeShadowTest, AModelThatComesLaterHasBothShadows)
{
    EnterYard();
    auto* unit = new SceneObject("Unit");
    unit->Add<VolumeComponent>();
    unit->Add<PlaneShadowComponent>();
    DrawFrame();
    for (const char* name : {"Model", "Next"}) { // which takes its place
        // The old model is destroyed before the new one exists, so in the second round the
        // components also hold on to a renderer that is gone.
        if (unit->GetTransform()->ChildCount() > 0)
            DestroyNow(unit->GetTransform()->Child(0)->GetOwner());
        MakeCube(name, {0, 1, 0}, The<Renderer>("Stone")->GetSharedMaterial())
            ->GetTransform()
            ->SetParent(unit->GetTransform());
        // The frame in which the model arrives is drawn but not checked; the next one must show
        // both shadows.
        DrawFrame();
        const RenderRecords frame = DrawFrame();
        EXPECT_EQ(LastBox(frame).m_Subject, "Unit_volume");
        EXPECT_EQ(Only(RenderCommand::Draw, OfList("PlaneShadowCast", frame)).back().m_Subject, name);
    }
}

// Tries 100 random poses of crate and sun. For each it projects the eight corners of the crate's
// bounds into the tile, and along the light onto the ground, where they must still lie in the
// drawn box.
TEST_F(VolumeShadowTest, EveryCornerOfACasterLiesInItsTileAndItsShadowInTheBox)
{
    EnterYard();
    Transform* crate = AddCrate()->GetTransform();
    // The braces matter: they fix the order in which the three numbers are drawn, so a seed gives
    // the same vectors with every compiler.
    auto between = [](float least, float most) {
        return Vec3{Random::Range(least, most), Random::Range(least, most), Random::Range(least, most)};
    };
    // With a fixed seed, a failing round can be repeated; the trace names its number.
    Random::Seed(7);
    for (int round = 0; round < 100; ++round) {
        SCOPED_TRACE(round);
        // Rounds 0, 4, 8 and so on have the light straight down, where a view built on the world's
        // up axis would have no sideways direction. The others stay at 5 degrees or more, which
        // keeps light.y well away from zero for the division below.
        The<Transform>("Sun")->SetEuler({round % 4 == 0 ? 90 : Random::Range(5.0f, 90.0f), between(0, 360).y, 0});
        crate->SetPosition(between(-2, 2) + Vec3(0, 5, 10));
        crate->SetEuler(between(0, 360));
        crate->SetLocalScale(between(0.1f, 3));
        const RenderRecord draw = LastBox(DrawFrame());
        ASSERT_EQ(draw.m_Subject, "Crate_volume");
        const Matrix projector = draw.m_Globals.Get("_K4V_WorldToProjector").To<Matrix>();
        const Bounds box = crate->GetOwner()->Get<Renderer>()->GetBounds();
        const Vec3 light = The<Transform>("Sun")->GetForward();
        float widest = 0;
        for (int i = 0; i < 8; ++i) {
            // The three bits of i choose least or greatest for x, y and z: i = 5, binary 101,
            // takes the greatest x, the least y and the greatest z.
            const Vec3 corner = glm::mix(box.Min(), box.Max(), Vec3(i & 1, i >> 1 & 1, i >> 2));
            // The fourth component is dropped without a division, which is right only for a
            // parallel projection, where it stays 1.
            const Vec3 clip = projector * Vec4(corner, 1);
            widest = std::max({widest, std::abs(clip.x), std::abs(clip.y)});
            // Depth has to lie between 0 and 1, with 0.001 to spare for rounding.
            EXPECT_NEAR(clip.z, 0.5f, 0.501f);
            // Follows the light down to y = -0.25. Under a vertical light, a corner at y = 5
            // travels 5.25.
            const Vec3 onGround = corner + light * ((corner.y + 0.25f) / -light.y);
            // The inverse of the box's matrix leads into a cube of edge 1 around the origin, so a
            // point inside has no coordinate beyond 0.5; 0.002 is left for rounding.
            const Vec3 inCube = glm::abs(glm::inverse(draw.m_Matrices.at(0)) * Vec4(onGround, 1));
            EXPECT_LE(std::max({inCube.x, inCube.y, inCube.z}), 0.502f);
        }
        EXPECT_NEAR(widest, 1, 1e-3f); // inside, and no room is wasted
    }
}

TEST_F(VolumeShadowTest, AtlasGrowsWithTheCasters)
{
    EnterYard();
    // lastTile holds scale in x and y and offset in z and w, as shares of the atlas. The grid's
    // side is a power of two: 5 casters need 4 x 4 tiles, so the fifth opens the second row at
    // offset (0, 0.25).
    struct Case {
        int casters, wanted, atlas;
        Vec4 lastTile;
    };
    // The hero is the first caster. Crates stay from case to case, so the cases must go by rising
    // number and each adds just the difference.
    int casters = 1;
    for (const Case& c : {Case{1, 256, 256, {1, 1, 0, 0}},
                          {4, 10, 64, {0.5f, 0.5f, 0.5f, 0.5f}},
                          {5, 256, 1024, {0.25f, 0.25f, 0, 0.25f}},
                          {17, 1000, 4096, {0.125f, 0.125f, 0, 0.25f}},
                          {70, 32, 256, {0.125f, 0.125f, 0.875f, 0.875f}}}) {
        for (; casters < c.casters; ++casters)
            AddCrate();
        // The wish is not taken literally: 10 gives tiles of 64 / 2 = 32 pixels, and 1000 gives
        // 4096 / 8 = 512.
        VolumeShadowManager::setting()->itemRTSize = c.wanted;
        const RenderRecords frame = DrawFrame(), atlas = OfList("Shadow", frame);
        EXPECT_EQ(atlas.at(0).m_Target.m_Width, c.atlas);
        EXPECT_EQ(LastBox(frame).m_Globals.Get("_K4V_ShadowmapTex_ST").To<Vec4>(), c.lastTile);
        // A viewport has its position first and its size second, the reverse of the scale and
        // offset above, hence the swapped halves.
        EXPECT_EQ(Only(RenderCommand::SetViewport, atlas).back().m_Value.To<Vec4>() / float(c.atlas),
                  Vec4(c.lastTile.z, c.lastTile.w, c.lastTile.x, c.lastTile.y));
        // 64 casters are the limit. With 70 the 8 x 8 grid is full and six go without a shadow, so
        // the last tile is the one at (0.875, 0.875).
        EXPECT_EQ(VolumeShadowManager::instance().visibleVolumeComponentsCount(), std::min(casters, 64));
    }
}

TEST_F(VolumeShadowTest, LightComesFromTheVolumeThatTheCasterIsIn)
{
    EnterYard();
    const Vec3 sun = The<Transform>("Sun")->GetForward();
    EXPECT_THAT(LightOnHero(), IsNear(sun));
    Move("Hero", {4, 0, 0}); // one unit beside the lamp's region
    // Near the region both lights are mixed, here a quarter sun and three quarters lamp. The
    // lamp's direction runs from (6, 4, 0) to the hero: (4, 0, 0) - (6, 4, 0) = (-2, -4, 0).
    EXPECT_THAT(LightOnHero(), IsNear(glm::normalize(sun * 0.25f + glm::normalize(Vec3(-2, -4, 0)) * 0.75f)));
    Move("Hero", {6, 0, 0});
    EXPECT_THAT(LightOnHero(), IsNear(Vec3(0, -1, 0)));
    // The order in which the volumes were enabled must not matter: inside its region the lamp wins
    // over the sun either way.
    Run("local sun = find('Sun'):Get('ShadowVolume') sun.Enabled = false sun.Enabled = true"); // now offered last
    EXPECT_THAT(LightOnHero(), IsNear(Vec3(0, -1, 0)));
    The<Collider>("Lamp")->SetEnabled(false);
    EXPECT_THAT(LightOnHero(), IsNear(sun));
    The<Collider>("Lamp")->SetEnabled(true);
    // Now the sun is bound to the lamp's region as well. Back at the origin the hero is too far
    // from it for either light, and a caster without light takes no tile.
    The<ShadowVolume>("Sun")->triggerCollider = The<Collider>("Lamp");
    Move("Hero", {0, 0, 0});
    EXPECT_EQ(Casting(), 0);
}

TEST_F(VolumeShadowTest, CastersWithoutAShadow)
{
    EnterYard();
    // In Lua 0/0 is NaN. Angles of 0 and 180 degrees make the light level and -20 turns it
    // upwards, so it never meets the ground; at (6, 4, 0) the hero stands in the lamp itself, and
    // the direction from it has no length.
    for (const char* change :
         {"sun.Euler = {0, 30, 0}", "sun.Euler = {180, 0, 0}", "sun.Euler = {-20, 0, 0}",
          "ground.Position = {0, 50, 0}", "ground.Position = {0, 0/0, 0}", "hero.Position = {0, 0, 200}",
          "hero.Position = {0/0, 0, 0}", "hero.Position = {6, 4, 0}", "hero.LocalScale = {0, 0, 0}",
          "cloak.Position = {0, 0, -50}"}) {
        Run(R"(sun, ground, hero, cloak = find('Sun').Transform, find('Ground').Transform, find('Hero').Transform,
                                          find('Hero/hero_cloak').Transform
               sun.Euler, hero.LocalScale = {50, 0, 0}, {1, 1, 1}
               for _, t in ipairs { ground, hero, cloak } do t.LocalPosition = {0, 0, 0} end)");
        // Shows that the reset above has undone the change before, so that an empty list below is
        // due to this change alone.
        ASSERT_EQ(Casting(), 1);
        Run(change);
        const RenderRecords frame = DrawFrame();
        EXPECT_THAT(OfList("ShaodwRender", frame), IsEmpty()) << change;
        // A NaN equals nothing, not even itself, so it is searched for in the text of each value.
        // None may reach a shader, not even from a caster that was skipped.
        for (const RenderRecord& record : frame)
            for (const auto* block : {&record.m_Values, &record.m_Globals})
                for (auto& [name, value] : block->Entries())
                    EXPECT_EQ(Lower(value.ToText()).find("nan"), std::string::npos) << name.Text() << ": " << change;
    }
}

TEST_F(VolumeShadowTest, FollowsTheQualityLevel)
{
    EnterYard();
    Run("ResolutionManager = { CalculateBlack = function() end } LODManager.Instance:SetLODLevel(1)");
    // One caster fills the whole atlas, so the atlas is as wide as a tile and shows directly what
    // the level wrote into the setting.
    EXPECT_EQ(Drawn("Shadow").at(0).m_Target.m_Width, 256);
    Run("LODManager.Instance:SetLODLevel(0)");
    EXPECT_EQ(Drawn("Shadow").at(0).m_Target.m_Width, 512);

    // The sun's volume is back before the level falls, so it is the level, and not a lack of
    // light, that stops both the atlas and the depth copy.
    Run("local sun, lamp = find('Sun'), find('Lamp') sun.Active, lamp.Active = false, false sun.Active = true");
    Run("LODManager.Instance:SetLODLevel(2)"); // the bones stay those of level 0 until the next scene
    const RenderRecords low = DrawFrame();
    EXPECT_THAT(OfList("Shadow", low), IsEmpty());
    EXPECT_THAT(OfList("CopyDepth", low), IsEmpty());
    EXPECT_EQ(The<SkinnedRenderer>("Hero/hero_body")->GetQuality(), SkinQuality::FourBones);
    // Nothing but the hero's place changes here, and that alone takes the body from four bones to
    // two.
    Move("Hero", {0, 0, 15});
    DrawFrame();
    EXPECT_EQ(The<SkinnedRenderer>("Hero/hero_body")->GetQuality(), SkinQuality::TwoBones);
}

TEST_F(VolumeShadowTest, OtherCamerasAreLeftAloneAlsoInTheMiddleOfThePass)
{
    // Renders a second camera from within the rendering of the first. Such a nested pass must
    // neither receive shadow commands nor disturb those of the main camera.
    struct Mirror : Component, ICameraListener {
        void OnBeforeRender() override { m_Other->Render(); }
        Camera* m_Other = (new SceneObject("Other"))->Add<Camera>();
    };
    EnterYard();
    Camera* other = Scenes::Find("YardCamera")->Add<Mirror>()->m_Other;
    // The second frame runs on what the first has set up, so leftovers of the nested camera would
    // show there.
    for (int i = 0; i < 2; ++i) {
        const RenderRecords frame = DrawFrame();
        EXPECT_EQ(BoxDraws(frame).size(), 3u);
        EXPECT_EQ(Only(RenderCommand::Blit, OfList("PlaneShadowCast", frame)).size(), 2u);
        for (const RenderRecord& record : frame)
            EXPECT_TRUE(record.m_Camera != "Other" || record.m_List.empty()) << record.ToText();
    }
    EXPECT_FALSE(other->GetOwner()->Get<DepthComponent>());

    The<Camera>("YardCamera")->GetOwner()->SetTag("");
    other->GetOwner()->SetTag(Camera::kMainTag);
    Move("Other", {0, 1, -10});
    // From here on the other camera renders in its own turn and no longer inside the yard's.
    DestroyNow(The<Mirror>("YardCamera"));
    EXPECT_EQ(LastBox(DrawFrame()).m_Camera, "Other");
    // Once another camera is the main one, the old one's component is gone; without a successor it
    // is merely disabled, as the antialiasing test checks.
    EXPECT_FALSE(The<DepthComponent>("YardCamera"));
    EXPECT_TRUE(The<DepthComponent>("Other")->IsRunning());
}

// Distortion brings in a camera of its own that renders first. The boxes, the keyword for soft
// shadows and the plane shadow's blits must survive that in each of three successive frames.
TEST_F(VolumeShadowTest, ShadowsStayWhileDistortionIsOn)
{
    EnterYard({{"bundles/look/haze.asset", R"({"type": "PostProcessingProfile", "distortion": {"m_Enabled": true}})"}});
    const ResRequestPtr haze = Sync("haze.asset", LoadType::Asset);
    Lua().SetGlobal("haze", haze->Obj());
    Run("find('YardCamera'):Add('PostProcessing').profile = haze");
    for (int i = 0; i < 3; ++i) {
        const RenderRecords frame = DrawFrame();
        EXPECT_THAT(Only(RenderCommand::Camera, frame).at(0).m_Camera, testing::StartsWith("DistortionCamera-"));
        EXPECT_EQ(BoxDraws(frame).size(), 3u);
        EXPECT_TRUE(LastBox(frame).m_GlobalKeywords.contains("K4VSHADOWS_SOFT"));
        const RenderRecords blits = Only(RenderCommand::Blit, frame);
        EXPECT_EQ(OfList("PlaneShadowCast", blits).size(), 2u);
        // The effects are the last blit but one. With fewer than two blits the subtraction would
        // wrap round, and at() would then throw instead of reading past the end.
        const RenderRecord& uber = blits.at(blits.size() - 2);
        EXPECT_TRUE(uber.m_Keywords.contains("K4V_DISTORTION"));
        EXPECT_EQ(uber.m_Target.m_Name, "ColorBuffer");
        EXPECT_EQ(blits.back().Brief(), "Blit ColorBuffer -> Screen");
    }
}

TEST_F(VolumeShadowTest, PostProcessingKeepsTheDepthAndTheCameraItsAspect)
{
    EnterYard(
        {{"bundles/look/smear.asset", R"({"type": "PostProcessingProfile", "motionBlur": {"m_Enabled": true}})"}});
    const ResRequestPtr smear = Sync("smear.asset", LoadType::Asset);
    Lua().SetGlobal("smear", smear->Obj());
    Run("eye = find('YardCamera') eye:Add('PostProcessing').profile = smear eye:Get('Camera').Aspect = 2");
    // Shadows go from on to off in this order, so the second round also covers the return of what
    // they had changed on the camera. Motion blur needs its modes either way, and the aspect set
    // by script must stay 2.
    for (bool shadows : {true, false}) {
        VolumeShadowSetting::Load()->enable = shadows;
        DrawFrame();
        EXPECT_EQ(The<Camera>("YardCamera")->GetDepthMode(), DepthMode::Depth | DepthMode::MotionVectors);
        EXPECT_EQ(The<Camera>("YardCamera")->GetAspect(), 2);
    }
}

TEST_F(VolumeShadowTest, ACameraGetsItsAntialiasingAndDepthModesBack)
{
    EnterYard(
        {{"bundles/look/smear.asset", R"({"type": "PostProcessingProfile", "motionBlur": {"m_Enabled": true}})"}});
    const ResRequestPtr smear = Sync("smear.asset", LoadType::Asset);
    Lua().SetGlobal("smear", smear->Obj());
    Camera* eye = The<Camera>("YardCamera");
    // Soft shadows switch multisampling off on the main camera and have to give it back when they
    // are disabled.
    EXPECT_FALSE(eye->GetAllowMsaa());
    VolumeShadowSetting::Load()->enable = false;
    DrawFrame();
    EXPECT_TRUE(eye->GetAllowMsaa());

    VolumeShadowSetting::Load()->enable = true;
    // Set while shadows are at work, this mode is overruled at first. It has to be remembered, for
    // it is what the camera gets back at the end.
    eye->SetDepthMode(DepthMode::DepthNormals);
    Run("stack = find('YardCamera'):Add('PostProcessing') stack.profile = smear");
    DrawFrame();
    EXPECT_EQ(eye->GetDepthMode(), DepthMode::Depth | DepthMode::MotionVectors);
    Run("stack:Destroy()");
    // Two frames leave time for the stack to go and for the shadows to set up the camera without
    // it.
    Frames(2);
    EXPECT_EQ(eye->GetDepthMode(), DepthMode::None); // the shadows bring their own depth
    Run("lamp = find('Lamp') find('Sun').Active, lamp.Active = false, false");
    // No frame is drawn before these checks: the camera gets its modes back as soon as the last
    // light volume goes.
    EXPECT_EQ(eye->GetDepthMode(), DepthMode::DepthNormals);
    EXPECT_TRUE(eye->GetAllowMsaa());

    Run("lamp.Active = true");
    DrawFrame();
    EXPECT_FALSE(eye->GetAllowMsaa());
    // No other camera has the main tag now, so the component stays on this one, disabled.
    eye->GetOwner()->SetTag("");
    DrawFrame();
    EXPECT_TRUE(eye->GetAllowMsaa());
    EXPECT_FALSE(The<DepthComponent>("YardCamera")->GetEnabled());
}

TEST_F(VolumeShadowTest, LeavesNothingBehind)
{
    EnterYard();
    Camera* camera = The<Camera>("YardCamera");
    const Shader* actor = GraphicUtli::Find(kActorShader);
    EXPECT_EQ(actor->GetMaxLod(), 200);
    EXPECT_EQ(RenderTexture::TakenCount(), 5); // three of the depth copy, the water's and the check points'
    // The command buffers are on the camera only while it renders. Left there, they would pile up
    // with every frame.
    for (auto when :
         {CameraEvent::BeforeForwardOpaque, CameraEvent::AfterForwardOpaque, CameraEvent::BeforeForwardAlpha})
        EXPECT_THAT(camera->Commands(when), IsEmpty());

    DestroyNow(Scenes::Find("Hero/hero_body"));
    DestroyNow(Scenes::Find("Hero/hero_cloak"));
    EXPECT_EQ(Casting(), 1); // with the box of the frame before
    EXPECT_EQ(Casting(), 0);

    Light* sun = The<Light>("Sun");
    // Everything that holds a texture or a shader level goes in turn: casters, water, both light
    // volumes and the sun's cascade shadow. Only then can the count fall from 5 to 0 and the level
    // return from 200 to 300.
    Run("for _, name in ipairs { 'Hero', 'Pond' } do find(name):Destroy() end find('Lamp').Active = false");
    The<ShadowVolume>("Sun")->SetEnabled(false);
    Run("find('Sun'):Get('K4VCascadeShadow').Enabled = false");
    DrawFrame();
    EXPECT_EQ(actor->GetMaxLod(), 300);
    EXPECT_EQ(RenderTexture::TakenCount(), 0);
    EXPECT_THAT(sun->Commands(), IsEmpty());
    EXPECT_FALSE(Scenes::Find("Hero_volume"));
    // A global that still pointed to a texture already given back would let shaders read whatever
    // is drawn there next.
    for (const char* global : {"_CameraDepthTexture", "_WaterDepthTex", "_K4V_ShadowmapTex"})
        EXPECT_TRUE(Shader::GetGlobal(global).IsNone()) << global;
}

TEST_F(VolumeShadowTest, DepthIsCopiedAtTheCamerasSize)
{
    EnterYard();
    Screen::SetResolution(600, 800, true);
    // Without HDR the colour buffer has the default format, which the check further down compares.
    The<Camera>("YardCamera")->SetAllowHdr(false);
    const RenderRecords frame = DrawFrame();
    const RenderRecord copy = OfList("CopyDepth", frame).at(0);
    EXPECT_EQ(copy.Brief(), "Blit DepthBuffer -> CameraDepthTexture");
    EXPECT_EQ(copy.m_Event, CameraEvent::AfterForwardOpaque);
    // The source's height and the target's width together show that both follow the screen of 600
    // x 800.
    EXPECT_EQ(std::tuple(copy.m_Source.m_Height, copy.m_Target.m_Width, copy.m_Target.m_Format),
              std::tuple(800, 600, RenderTextureFormat::R16));
    EXPECT_EQ(Only(RenderCommand::Camera, frame).at(0).m_Target.m_Name, "ColorBuffer");
    EXPECT_EQ(frame.back().Brief(), "Blit ColorBuffer -> Screen");
    EXPECT_EQ(frame.back().m_Source.m_Format, RenderTextureFormat::Default);
    EXPECT_FALSE(The<Camera>("YardCamera")->GetAllowMsaa());
    EXPECT_THAT(Only(RenderCommand::Discard, DrawFrame()), IsEmpty()); // nothing is taken anew
    EXPECT_EQ(RenderTexture::TakenCount(), 5);

    The<Camera>("YardCamera")->SetAllowHdr(true); // at a higher level
    EXPECT_EQ(DrawFrame().back().m_Source.m_Format, RenderTextureFormat::Rgb111110Float);

    // A second component on the same camera is refused with a complaint, and the depth is still
    // copied just once.
    Scenes::Find("YardCamera")->Add<DepthComponent>();
    EXPECT_EQ(Drawn("CopyDepth").size(), 1u);
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("DepthComponent already"));
}

TEST_F(VolumeShadowTest, AWeakPhoneUsesTheCamerasDepthAndAWiderFormat)
{
    using enum RenderTextureFormat;
    // The device facts are set before the yard is entered, so that the scene meets this phone from
    // its start.
    Facts::Now().SystemInfo.GraphicsName = "Mali-G72";
    Facts::Now().SystemInfo.RenderTextureFormats = {int(RFloat), int(Depth)};
    EnterYard();
    The<Camera>("YardCamera")->SetDepthMode(DepthMode::MotionVectors);
    const RenderRecords frame = DrawFrame();
    EXPECT_EQ(OfList("Shadow", frame).at(0).m_Target.m_Format, RFloat);
    EXPECT_THAT(OfList("CopyDepth", frame), IsEmpty());
    // Depth is added to the mode that the test has set and does not replace it.
    EXPECT_EQ(The<Camera>("YardCamera")->GetDepthMode(), DepthMode::MotionVectors | DepthMode::Depth);
}

TEST_F(VolumeShadowTest, APhoneWithoutWideFormatsOfOneChannelHasItsShadowsToo)
{
    Facts::Now().SystemInfo.RenderTextureFormats = {int(RenderTextureFormat::Depth)};
    EnterYard();
    const RenderRecords frame = DrawFrame(), atlas = OfList("Shadow", frame);
    EXPECT_EQ(atlas.at(0).m_Target.m_Format, RenderTextureFormat::Default);
    // Without a format of one channel the atlas takes the default one. The draws must still go
    // there and not to the screen.
    for (const RenderRecord& record : Only(RenderCommand::Draw, atlas))
        EXPECT_EQ(record.m_Target.m_Name, "_K4V_ShadowmapTex");
    EXPECT_EQ(BoxDraws(frame).size(), 3u);
}

// The component works without any shadows: a bare main camera gets one depth copy and the final
// blit, and nothing else.
TEST_F(VolumeShadowTest, ADepthCopyOfItsOwnTakesFormatsThatThePhoneHas)
{
    Facts::Now().SystemInfo.RenderTextureFormats = {int(RenderTextureFormat::Depth)};
    MakeMainCamera()->GetOwner()->Add<DepthComponent>();
    EXPECT_EQ(Briefs(Only(RenderCommand::Blit, DrawFrame())),
              (Texts{"Blit DepthBuffer -> CameraDepthTexture", "Blit ColorBuffer -> Screen"}));
}

TEST_F(VolumeShadowTest, IsIdleWithoutItsSetting)
{
    // The asset exists but has another type, so no setting can be loaded from it. One complaint is
    // expected, and no silhouettes.
    EnterYard({{"builtin/VolumeShadowSetting.asset", R"({"type": "CustomAsset"})"}});
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("without builtin/VolumeShadowSetting.asset"));
    EXPECT_THAT(Drawn("Shadow"), IsEmpty());
}

} // namespace
