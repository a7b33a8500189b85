// What hangs on the sun's shadow map: the cascade keywords and the check points.
#include "src/render/material_wishes.h"
#include "src/render/shaders/graphic_utli.h"
#include "src/render/shadows/k4v_cascade_shadow.h"
#include "src/render/shadows/shadowmap_check_point.h"
#include "src/render/shadows/shadows_test_base.h"

using namespace tessel;

namespace {

// Both helpers draw the frame they report on, so a changed setting shows up in the next call
// without a DrawFrame in between. StoneIn picks the stone's draw by one camera, and KeywordsIn
// boils the global keywords recorded with that draw down to a short string.
class SunShadowTest : public ShadowsTest {
protected:
    static RenderRecord StoneIn(const std::string& camera)
    {
        for (const RenderRecord& draw : Only(RenderCommand::Draw, Drawn("")))
            if (draw.m_Camera == camera && draw.m_Subject == "Stone")
                return draw;
        // Throwing names the camera that drew nothing; an empty record would look like a camera
        // without keywords, which one of the tests expects.
        throw std::runtime_error(camera + " did not draw the stone");
    }
    static std::string KeywordsIn(const std::string& camera)
    {
        std::string found;
        // The prefix is 11 characters long, so "K4VSHADOWS_SOFT" becomes "SOFT ". The order is
        // that of the record, and each word keeps a trailing space, which the expected strings
        // must repeat.
        for (const std::string& keyword : StoneIn(camera).m_GlobalKeywords)
            if (keyword.starts_with("K4VSHADOWS_"))
                found += keyword.substr(11) + " ";
        return found;
    }
};

TEST_F(SunShadowTest, KeywordsFollowTheEnginesSettings)
{
    EnterYard();
    EXPECT_EQ(KeywordsIn("YardCamera"), "SINGLE_CASCADE SOFT SPLIT_SPHERES ");
    Quality::SetShadows(ShadowQuality::Hard);
    Quality::SetShadowCascades(2);
    EXPECT_EQ(KeywordsIn("YardCamera"), "DOUBLE_CASCADE HARD SPLIT_SPHERES ");
    // Three cascades still count as DOUBLE_CASCADE. Close fit drops SPLIT_SPHERES and the HARD
    // keyword as well, though the quality is still Hard.
    Quality::SetShadowCascades(3);
    Quality::SetShadowProjection(ShadowProjection::CloseFit);
    EXPECT_EQ(KeywordsIn("YardCamera"), "DOUBLE_CASCADE ");
    Quality::SetShadowCascades(4);
    Quality::SetShadowProjection(ShadowProjection::StableFit);
    // With four cascades and a sun of no intensity, neither a cascade keyword nor HARD is left;
    // SPLIT_SPHERES is back with the stable fit.
    The<Light>("Sun")->SetIntensity(0);
    EXPECT_EQ(KeywordsIn("YardCamera"), "SPLIT_SPHERES ");
}

TEST_F(SunShadowTest, OnlyTheMainCameraHasShadowsAndClouds)
{
    // The second component on the Moon must not disturb the Sun's. The lower depth makes Early
    // draw before the yard's camera, so shadows have to be off for the first camera and on again
    // for the second within one frame.
    EnterYard();
    (new SceneObject("Moon"))->Add<K4VCascadeShadow>();
    (new SceneObject("Early"))->Add<Camera>()->SetDepth(-1);
    Move("Early", {0, 1, -10});
    EXPECT_EQ(KeywordsIn("Early"), "SINGLE_CASCADE SPLIT_SPHERES ");
    EXPECT_EQ(KeywordsIn("YardCamera"), "SINGLE_CASCADE SOFT SPLIT_SPHERES ");
    // The quality that was switched for the other camera has to be back after the frame, and two
    // cameras still cost a single shadow map.
    EXPECT_EQ(Quality::GetShadows(), ShadowQuality::All);
    EXPECT_EQ(Only(RenderCommand::ShadowMap, DrawFrame()).size(), 1u);

    // Without a cloud texture the data is all zero; the same uniform is filled once a texture is
    // set on the Sun's component.
    EXPECT_EQ(StoneIn("YardCamera").m_Globals.Get("_CloudData").To<Vec4>(), Vec4(0));
    Texture* clouds = new Texture(4, 4);
    The<K4VCascadeShadow>("Sun")->cloudTexture = clouds;
    const PropertyBlock globals = StoneIn("YardCamera").m_Globals;
    EXPECT_EQ(globals.Get("_CloudData").To<Vec4>(), Vec4(1, 2, 0.25f, 0.5f));
    EXPECT_EQ(globals.Get("_CloudTex").To<Texture*>(), clouds);
    EXPECT_EQ(globals.Get("_ShadowMapTextureTemp").To<Texture*>()->GetName(), "ShadowMap");
}

TEST_F(SunShadowTest, TheLastSunTakesItsKeywordsAlong)
{
    EnterYard();
    // Two components share the global keywords. When the first is disabled SOFT goes, but the
    // cascade and sphere keywords stay until the second is disabled too.
    auto* moon = (new SceneObject("Moon"))->Add<K4VCascadeShadow>();
    DrawFrame();
    The<K4VCascadeShadow>("Sun")->SetEnabled(false);
    EXPECT_EQ(KeywordsIn("YardCamera"), "SINGLE_CASCADE SPLIT_SPHERES ");
    moon->SetEnabled(false);
    EXPECT_EQ(KeywordsIn("YardCamera"), "");
    EXPECT_EQ(Quality::GetShadows(), ShadowQuality::All);
}

TEST_F(SunShadowTest, CheckPointsFollowThePelvisOfATurnedActor)
{
    EnterYard();
    // The yard's own component goes first, so that the new one places its points on an actor that
    // is already turned by 90 degrees.
    DestroyNow(The<ShadowmapCheckPoint>("Hero"));
    Run("hero = find('Hero') hero.Transform.Euler = {0, 90, 0} points = hero:Add('ShadowmapCheckPoint')");
    DrawFrame();
    EXPECT_EQ(
        Run("return #points.targetTrans .. ' ' .. #points.targetMtl .. ' ' .. points.targetTrans[5].Parent.Owner.Name"),
        "6 1 Bip001 Pelvis");
    // The points have to move along: with the hero at (0, 0, 2), point 0 is expected at an offset
    // of (0.25, 1, 0) and point 4 at (-0.25, 0.2, 0.3).
    Move("Hero", {0, 0, 2});
    const RenderRecords list = Drawn("ShadowmapCheckPoint");
    ASSERT_EQ(Briefs(list), (Texts{"Blit -> HistoryAtten with K4V/Scene/Homeland/LastAtten", "SetGlobal _1stAtten"}));
    EXPECT_EQ(list[0].m_Event, CameraEvent::AfterShadowMap);
    EXPECT_THAT(list[0].m_Values.Get("_AttenPos0").To<Vec4>(), IsNear(Vec4(0.25f, 1, 2, 0)));
    EXPECT_THAT(list[0].m_Values.Get("_AttenPos4").To<Vec4>(), IsNear(Vec4(-0.25f, 0.2f, 2.3f, 0)));
    EXPECT_NEAR(list[0].m_Values.Get("_lastPos").To<float>(), 2, 1e-4f);
    Run("skin = points.targetMtl[0] assert(skin:Get('_ResultAtten').Name == 'HistoryAtten')");

    // The script swaps the list for a bone of the model and a nil entry. The bone then gives the
    // position, (0, 0, 2), and the nil must do no harm. The first point, which the component made
    // itself, is kept in "own" for the check below.
    Run(R"(own, bone = points.targetTrans[0], find('Hero/Root').Transform
           points.targetTrans, points.targetMtl = { bone }, {}
           points.targetTrans:Add(nil)
           points:SetMtls())");
    EXPECT_THAT(Drawn("ShadowmapCheckPoint").at(0).m_Values.Get("_AttenPos0").To<Vec4>(), IsNear(Vec4(0, 0, 2, 0)));
    // What is cleaned up must not depend on the lists: the point that was taken out of the list
    // ends, the bone that was put in survives, and the skin loses its texture. The frames give the
    // deferred destruction time to happen.
    Run("points:Destroy()");
    Frames(2);
    EXPECT_EQ(Run("return IsDestroyed(own) and not IsDestroyed(bone) and skin:Get('_ResultAtten') == nil"), "true");
    EXPECT_EQ(Shader::GetGlobal("_1stAtten").To<int>(), 0);
}

TEST_F(SunShadowTest, ACameraThatEndsWhileItDrawsTakesNoShadowsAway)
{
    // Destroys its own camera in the middle of that camera's rendering, so whatever was switched
    // for this camera has to be restored without it.
    struct Brief : Component, ICameraListener {
        void OnBeforeRender() override { DestroyNow(GetOwner()); }
    };
    EnterYard();
    (new SceneObject("Other"))->Add<Camera>()->GetOwner()->Add<Brief>();
    DrawFrame();
    DrawFrame();
    EXPECT_EQ(Quality::GetShadows(), ShadowQuality::All);
}

TEST_F(SunShadowTest, AnActorFollowsTheSunOfTheNextScene)
{
    EnterYard();
    // With the only sun gone the actor records nothing. A new light with shadows is picked up
    // without touching the actor, and both commands return.
    DestroyNow(Scenes::Find("Sun"));
    DrawFrame();
    EXPECT_TRUE(Drawn("ShadowmapCheckPoint").empty());
    (new SceneObject("Moon"))->Add<Light>()->SetShadows(ShadowKind::Soft);
    DrawFrame();
    EXPECT_EQ(Drawn("ShadowmapCheckPoint").size(), 2u);
}

TEST_F(SunShadowTest, AnActorInTheShadeComesOutOfItByNightAndWithoutShadows)
{
    EnterYard();
    // Each call draws one frame, so two calls in a row compare consecutive frames.
    const auto checked = [] { return Briefs(Drawn("ShadowmapCheckPoint")); };
    const Texts normal = checked();
    ASSERT_EQ(normal.size(), 2u);
    (new SceneObject("Lantern"))->Add<Light>(); // without shadows
    (new SceneObject("Moon"))->Add<Light>()->SetShadows(ShadowKind::Soft);
    // The Lantern was added before the Moon but casts no shadows, so the actor has to pass over it
    // and take the Moon. The commands stay the same and there is still one shadow map.
    The<Light>("Sun")->SetEnabled(false);
    EXPECT_EQ(checked(), normal);
    EXPECT_EQ(Only(RenderCommand::ShadowMap, DrawFrame()).size(), 1u);

    Quality::SetShadows(ShadowQuality::Off);
    // Without shadows the old darkness would stay in the texture, so it is cleared once and then
    // left alone. A lost device takes the contents with it, hence one more clear after LoseDevice.
    const Texts cleared{"SetTarget -> HistoryAtten", "ClearTarget -> HistoryAtten"};
    EXPECT_EQ(checked(), cleared);
    EXPECT_EQ(checked(), Texts());
    RenderTexture::LoseDevice();
    EXPECT_EQ(checked(), cleared);
    EXPECT_EQ(checked(), Texts());
    Quality::SetShadows(ShadowQuality::Hard);
    EXPECT_EQ(checked(), normal);
}

TEST_F(SunShadowTest, TwoActorsOfOneKindDarkenApart)
{
    EnterYard();
    // The twin comes from the same prefab as the hero, so the two could easily end up sharing one
    // material or one texture.
    const ResRequestPtr request = Sync("YardActor.prefab", LoadType::SceneObject);
    SceneObject* twin = request->ObjAs<SceneObject>();
    twin->GetTransform()->SetParent(nullptr, false);
    twin->SetActive(true);
    Frames(1);
    auto shadeOf = [](SceneObject* actor) {
        return actor->GetInChildren<Renderer>()->GetSharedMaterial()->Get("_ResultAtten").To<Texture*>();
    };
    const Texture* hero = shadeOf(Scenes::Find("Hero"));
    ASSERT_TRUE(hero && shadeOf(twin));
    EXPECT_NE(shadeOf(twin), hero);

    // The hero's list is emptied before the twin ends, to show that the twin's end leaves the
    // hero's texture in place.
    Run("find('Hero'):Get('ShadowmapCheckPoint').targetMtl = {}");
    DestroyNow(twin);
    EXPECT_EQ(shadeOf(Scenes::Find("Hero")), hero);
    DestroyNow(The<ShadowmapCheckPoint>("Hero"));
    EXPECT_EQ(shadeOf(Scenes::Find("Hero")), nullptr); // it is the pool's again, whatever the list says by now
}

TEST_F(SunShadowTest, AnActorThatWearsALookDarkensAfterIt)
{
    EnterYard();
    Material& skin = *The<Renderer>("Hero/hero_body")->GetSharedMaterial();
    // The wish puts another shader on the skin for as long as "ghost" lives. SetMtls must still
    // find the material, so the count stays 1.
    Wish ghost = MaterialWishes::Shader(skin).Want(GraphicUtli::Find("K4V/Actor/Matcap-Ghost"));
    Run("points = find('Hero'):Get('ShadowmapCheckPoint') points:SetMtls()");
    EXPECT_EQ(Run("return #points.targetMtl"), "1");
}

TEST_F(SunShadowTest, AnActorWithoutBonesIsItsOwnPointAndOutlivesTheComponent)
{
    EnterYard();
    The<Light>("Sun")->SetEnabled(false);
    // The stone has no skeleton, so its own transform serves as the point. The complaint is
    // compared as a whole after two frames, which also shows that it comes once and not in every
    // frame.
    Run("points = find('Stone'):Add('ShadowmapCheckPoint')");
    Frames(2);
    EXPECT_EQ(TakeComplaints(), " AddShadowPoints cant find  Root/Bone_all/ Stone\n");
    EXPECT_EQ(Run("points:Destroy() return points.targetTrans[0].Owner.Name"), "Stone");
    // The point here is the stone itself. Had the component destroyed it like a point of its own,
    // the stone would be gone after these frames.
    Frames(2);
    EXPECT_TRUE(Scenes::Find("Stone"));
}

} // namespace
