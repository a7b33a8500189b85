/*
 * Tests the scene helpers and the tween helper, partly through Lua snippets and partly by direct
 * calls. Run hands back what a snippet returns as text, and objects that scripts need are set as
 * globals first. Lua globals such as H, tf and whole last from one Run to the next within a test,
 * so the snippets depend on their order.
 */
#include "src/render/postfx/post_processing.h"
#include "src/render/shadows/volume_component.h"
#include "src/ui/core/game_object_helper.h"
#include "src/ui/core/ui_core_test_base.h"

using namespace tessel;

class GameObjectHelperTest : public UiCoreTest {
protected:
    static SceneObject* Show(const char* json)
    {
        Template* made = Template::FromText("actor", json);
        SceneObject* object = Clone(*made->Root());
        // Paths in the snippets, such as Actor/A, begin with this name.
        object->SetName(made->Root()->GetName());
        return object;
    }
};

TEST_F(GameObjectHelperTest, ScriptsFindWhatLiesInAnActor)
{
    auto* run = new Clip;
    run->SetName("run");
    run->SetLength(1.5f);
    auto* controller = new Controller;
    // The empty slot in front makes the search for a clip step over it.
    controller->SetClips({Ref<Clip>(), run});
    // Hand lies under both A and B, and an inactive skin lies between the two active ones, so a
    // wrong order or a wrong count gives a different answer.
    SceneObject* actor = Show(R"({"name": "Actor", "children": [
        {"name": "A", "children": [{"name": "Hand", "components": [{"type": "SkinnedRenderer",
            "LocalBounds": {"extents": [1, 2, 3]}}]}]},
        {"name": "Off", "active": false, "components": [{"type": "SkinnedRenderer"}]},
        {"name": "B", "components": [{"type": "SkinnedRenderer"}, {"type": "Animator"}],
            "children": [{"name": "Hand"}]}]})");
    actor->GetInChildren<Animator>()->SetController(controller);
    m_Lua->SetGlobal("actor", actor);
    Run("H = GameObjectHelper tf = H.Find('Actor/A').Transform.Parent");
    // Anil is two answers run together: A, the parent of the first Hand, and nil for Foot.
    EXPECT_EQ(Run("return H.FindChild(tf, 'Hand').Parent.Owner.Name .. tostring(H.FindChild(tf, 'Foot'))"), "Anil");
    EXPECT_EQ(Run("return tostring(H.FindSecondSkinedMeshRender(actor) == H.Find('Actor/B'):Get('SkinnedRenderer'))"),
              "true"); // without the inactive one
    EXPECT_EQ(Run("return tostring(H.FindFirstSkinedMeshRenderBoundsExtent(actor).y)"), "2");
    EXPECT_EQ(
        Run("return tostring(H.GetActorAnimationLength(actor, 'run') + H.GetActorAnimationLength(actor, 'walk'))"),
        "1.5");
    EXPECT_EQ(Run("H.SetGameObjectLayer(actor, 5) return tostring(H.Find('Actor/B/Hand').Layer)"), "5");
    EXPECT_EQ(actor->GetTransform()->Find("Off")->GetOwner()->GetLayer(), 0);
    EXPECT_EQ(Run("return H.CreateEmpty('New', tf).Transform.Parent.Owner.Name"), "Actor");
    EXPECT_EQ(
        Run("return tostring(H.Find('')) .. tostring(H.FindChild(nil, 'x')) .. H.GetActorAnimationLength(nil, 'x')"),
        "nilnil0");
}

TEST_F(GameObjectHelperTest, ScriptsSwitchEffectsOfTheRenderer)
{
    auto* camera = new SceneObject("Camera");
    m_Lua->SetGlobal("camera", camera);
    Run("GameObjectHelper.SetCameraPostProcessTiltShiftEnable(camera, true)");
    EXPECT_EQ(TakeComplaints(), "找不到后处理组件!\n");
    auto* effects = camera->Add<PostProcessing>();
    effects->profile = new PostProcessingProfile;
    Run("GameObjectHelper.SetCameraPostProcessTiltShiftEnable(camera, true)");
    EXPECT_TRUE(effects->profile->tiltShift->enabled());
    Run("GameObjectHelper.AddVolumeComponent(camera) GameObjectHelper.AddVolumeComponent(camera)");
    EXPECT_EQ(camera->AllInChildren<K4V::VolumeComponent>().size(), 1u);
}

TEST_F(GameObjectHelperTest, TextsShrinkAndPointsStayInView)
{
    auto* text = (new SceneObject)->Add<Text>();
    text->SetFontSize(20);
    // Ten characters at size 20 take 200, twice the length, so the scale is 0.5.
    EXPECT_FLOAT_EQ(GameObjectHelper::GetTextScale(text, u"十个很宽的字在一行里", 100), 0.5f);
    EXPECT_EQ(GameObjectHelper::GetTextScale(text, u"narrow", 100), 1);
    EXPECT_EQ(GameObjectHelper::GetTextScale(text, u"narrow", 0.5f), 1);
    EXPECT_EQ(GameObjectHelper::GetTextScale(nullptr, u"narrow", 10), 1);

    auto* main = (new SceneObject)->Add<Camera>();
    auto* hud = (new SceneObject)->Add<Camera>();
    hud->SetOrthographic(true);
    // Set aside, so that a point left in the main camera's space would not pass for one in front
    // of the HUD's.
    hud->GetTransform()->SetPosition({100, 0, 0});
    auto place = [&](Vec3 point) {
        const Vec3 at = GameObjectHelper::CalcGridHUDWorldPos(main, hud, point, 0.25f, 0.75f, 0.25f, 0.75f);
        // Turned back through the HUD camera, so the expected texts hold view fractions and a
        // depth.
        const Vec3 seen = hud->WorldToViewport(at);
        return Format("{0:0.00} {1:0.00} {2:0.0}", seen.x, seen.y, seen.z);
    };
    EXPECT_EQ(place({0, 0, 10}), "0.50 0.50 10.0");
    EXPECT_EQ(place({50, -50, 10}), "0.75 0.25 10.0");
    main->SetViewRect({0.2f, 0, 0.6f, 1}); // the edges are those of its view
    // The x is held at 0.75 of a view that starts at 0.2 and is 0.6 wide: 0.2 + 0.75 * 0.6 = 0.65
    // of the whole.
    EXPECT_EQ(place({50, 0, 10}), "0.65 0.50 10.0");
}

TEST_F(GameObjectHelperTest, ScriptsHearOfNumbersOnTheirWay)
{
    Run("whole, part = {}, 0 "
        "TweenHelper.DoUpdateInt(0, 3, 0.1, function(value) whole[#whole + 1] = value end) "
        "TweenHelper.DoUpdateFloat(1, 0.5, 0.1, function(value) part = value end)");
    Frames(10);
    // The last whole number, 3, and the last fraction, 0.5, make 3.5.
    EXPECT_EQ(Run("for _, value in ipairs(whole) do assert(value == math.floor(value)) end return "
                  "tostring(whole[#whole] + part)"),
              "3.5");
    // 25 frames at a rate that no number of theirs has exactly.
    Run("ends, last = 0 TweenHelper.DoUpdateFloat(0, 0.1, 0.5, function(value) if value == 0.1 then ends = ends + 1 "
        "end "
        "end) TweenHelper.DoUpdateInt(0, 3123456789, 0.5, function(value) last = value end)");
    // 40 frames of 0.02 make 0.8 seconds, past the 0.5 of both tweens; ends then shows that the
    // exact end value came once.
    for (int frame = 0; frame < 40; ++frame)
        tessel::Engine::RunFrame(0.02f);
    EXPECT_EQ(Run("return ends .. ' ' .. string.format('%d', last)"), "1 3123456789");
    Run("coins = function(value) shown = value end "
        "TweenHelper.DoUpdateInt(0, 100, 0.3, coins)");
    Frames(3);
    // A new tween for the same function takes the place of the running one, which would otherwise
    // go on towards 100 after this one has ended.
    Run("TweenHelper.DoUpdateInt(0, 50, 0.1, coins)");
    Frames(30);
    EXPECT_EQ(Run("return tostring(shown)"), "50");
    Run("TweenHelper.DoUpdateInt(0, 3, 0.1, function(value) end)");
    m_Lua.reset(); // its functions are not called any more
    Frames(10);
    EXPECT_EQ(TakeComplaints(), "");
}
