// The small components of this room, and the engine's motion below them, from packed templates and scripts.
#include "engine/animation/tween.h"
#include "engine/device/preferences.h"
#include "engine/render/shader.h"
#include "engine/scene/frame.h"
#include "src/effects/effects_test_base.h"
#include "src/effects/scene/animation_events.h"
#include "src/effects/scene/skeleton_object.h"

using namespace tessel;
using testing::HasSubstr;

namespace {

// The tests share one pattern: pack templates as text, show one, let frames pass and look at the
// result. A frame of Quarters lasts 0.25 seconds, so the expected times and angles below follow
// from the number of frames. Scripts reach a shown object under the name of its template.
class SceneComponents : public EffectsTest {};

// Follows the steps from the template through a playing clip, then calls the handler directly from
// a script. The steps are listed out of the order of their times, one has an unknown operation and
// two have null targets, so loading and playing must cope with all of these.
TEST_F(SceneComponents, ClipsShowAndHideTheTargetsOfTheirSteps)
{
    Pack({{"land.anim", R"({ "Length": 1 })"}, {"ship.prefab", R"({ "name": "Ship", "components": [
              { "type": "ClipPlayer", "DefaultClip": { "asset": "land.anim" }, "PlayAutomatically": false },
              { "type": "AnimationClipList", "Animations": [{ "asset": "land.anim" }] },
              { "type": "AircraftEventHandler", "events": [
                { "clipName": "land", "time": 0.7, "opration": 1, "targets": [{ "ref": "Legs" }] },
                { "clipName": "land", "time": 0.3, "opration": 0, "targets": [{ "ref": "Legs" }] },
                { "clipName": "land", "time": 0.1, "opration": 7, "targets": [null] },
                { "clipName": "fly", "opration": 1, "targets": [null, { "ref": "Legs" }] }] }],
              "children": [{ "name": "Legs", "active": false }] })"}});
    SceneObject* ship = Show("ship");
    // The messages expected at the end quote this name.
    ship->SetName("Ship");
    Quarters(1);
    Run("ship:Get('ClipPlayer'):Play()");
    // The clip stands at 0.25, 0.5, 0.75 and 1 after these frames. Legs starts hidden, is shown by
    // the step at 0.3, which the second frame passes, and is hidden again by the one at 0.7 in the
    // third.
    for (bool shown : {false, true, false, false}) {
        Quarters(1);
        EXPECT_EQ(At(ship, "Legs")->GetActive(), shown);
    }
    // Three of the four steps name the clip land, hence three events, and adding the clip twice
    // must not double them. The handler's list counts from 0, so events[2] is the step with the
    // unknown operation. A step at 0.5 does not act when roll is triggered at 0.5, but does once
    // its time is 0.25. Show(3) and Hide(3) use the step of the clip fly, whose null target is
    // reported while Legs, listed after it, still changes.
    Run(R"(
        handler, legs = ship:Get('AircraftEventHandler'), ship.Transform:Find('Legs').Owner
        local land = ship:Get('AnimationClipList'):GetAnimationClip('land')
        handler:OnClipAdded(land)
        handler:OnClipAdded(nil)
        assert(#land.Events == 3 and land.Events[3].Function == '')
        handler.events[2].time = 0.2
        handler:OnClipAdded(land)
        assert(#land.Events == 3)
        handler:OnClipRemoved(land)
        handler:OnClipAdded(land) -- the step that has changed is new; the others do not pile up on the shared clip
        assert(#land.Events == 4)

        local player = ship:Get('ClipPlayer')
        local state = player:Find('land')
        state.Time, state.Enabled = 0.5, true -- the player's own record
        assert(player:IsPlaying('land'))
        player:Stop() player:RemoveClip(land)
        assert(state.Time == 0 and not player:Play())

        handler:TriggerByTime('land', 0.25)
        assert(not legs.Active)
        handler:TriggerByTime('land', 1) -- by index, not by time
        assert(legs.Active)

        local step = AircraftEventHandler.MyAnimEvent.New()
        step.clipName, step.time, step.opration = 'roll', 0.5, AircraftEventHandler.Opration.Hide
        handler.events:Add(step:Copy())
        step.targets:Add(legs) -- the copy has the same list
        handler:TriggerByTime('roll', 0.5)
        assert(legs.Active)
        handler.events[4].time = 0.25
        handler:TriggerByTime('roll', 0.5)
        assert(not legs.Active)
        handler:Show(3)
        assert(legs.Active)
        handler:Hide(3) handler:Hide(5) handler:Show(-1))");
    // The first message comes from loading the template, the others from the last calls of the
    // script. The script's added step makes five, numbered 0 to 4, so 5 is already out of range. A
    // null target gives one message for each call that meets it.
    EXPECT_EQ(TakeComplaints(),
              "Template \"ship\", /Ship: there is no value 7 of AircraftEventHandler.Opration: 0 Show, "
              "1 Hide (in \"events\" of AircraftEventHandler)\n"
              "风船显示目标物体为空，需要立即修复：Ship，索引：3\n"
              "风船隐藏目标物体为空，需要立即修复：Ship，索引：3\n"
              "AircraftEventHandler on \"Ship\": has no step 5 to hide, it has 5\n"
              "AircraftEventHandler on \"Ship\": has no step -1 to show, it has 5\n");
}

// The handler lives on while its clip is unloaded and loaded again. What it remembers about the
// first clip must not keep the second from getting its event.
TEST_F(SceneComponents, AClipThatIsBorrowedAnewGetsItsStepsAgain)
{
    Pack({{"land.anim", R"({ "Length": 1 })"}, {"ship.prefab", R"({ "components": [
              { "type": "AircraftEventHandler", "events": [{ "clipName": "land", "targets": [] }] }] })"}});
    Show("ship");
    Quarters(1);
    for (int journey = 0; journey < 2; ++journey) {
        const ResRequestPtr land = Sync("land.anim", LoadType::Asset);
        m_Lua->SetGlobal("land", land->Obj());
        Run("ship:Get('AircraftEventHandler'):OnClipAdded(land)");
        // In the second round a count of 0 would mean that the handler took the new clip for the
        // old one, and 2 that the old event outlived the reload. The round is printed when the
        // check fails.
        EXPECT_EQ(land->ObjAs<Clip>()->GetEvents().size(), 1u) << journey;
        land->Dispose();
        // The request is given back first, and a frame follows, so that the next round loads the
        // clip afresh instead of finding the one that already has its event.
        ResourceManager::Instance()->DisposeAll();
        Quarters(1);
    }
}

// The ship is made in the middle of a frame, in the callback stage, and its clip plays by itself.
// The step at time 0 must still be carried out, though the clip starts exactly on it.
TEST_F(SceneComponents, AShipThatAScriptMakesBeginsWithTheFirstStepsOfItsClip)
{
    Pack({{"land.anim", R"({ "Length": 1 })"}, {"ship.prefab", R"({ "components": [
              { "type": "ClipPlayer", "DefaultClip": { "asset": "land.anim" } },
              { "type": "AircraftEventHandler", "events": [
                { "clipName": "land", "time": 0, "opration": 0, "targets": [{ "ref": "Flag" }] },
                { "clipName": "land", "time": 0.5, "opration": 1, "targets": [{ "ref": "Flag" }] }] }],
              "children": [{ "name": "Flag", "active": false }] })"}});
    const auto ship = std::make_shared<Ref<SceneObject>>();
    // The hook is called in both frames, but shows a ship only when there is none yet. It holds
    // the shared pointer by value, so the place where the ship is kept lasts as long as the hook.
    Frame::Hook(Frame::Callbacks, [=, this] { *ship = *ship ? ship->Get() : Show("ship"); });
    Quarters(2);
    // Flag starts inactive, so it is visible only because the step at 0 has run. The step at 0.5
    // would hide it again, which limits how many frames may pass before this check.
    EXPECT_TRUE(At(ship->Get(), "Flag")->GetActive());
}

// Here the events are part of the clip itself and name the handler's functions Show and Hide. The
// clip lists 0.4 before 0.3, so the outcome depends on the animator sorting them by time.
TEST_F(SceneComponents, AnAnimatorsClipHidesThePartsOfThePlainHandler)
{
    Pack({{"duck.anim",
           R"({ "Length": 1, "Events": [{ "Time": 0.4, "Function": "Show" }, { "Time": 0.3, "Function": "Hide" },
                                                      { "Time": 0.6, "Function": "Hide" }] })"},
          {"hero.controller", R"({ "Clips": [{ "asset": "duck.anim" }] })"},
          {"hero.prefab", R"({ "components": [{ "type": "Animator", "Controller": { "asset": "hero.controller" } },
              { "type": "AnimationEventHandler", "hideParts": [{ "ref": "Hat" }] }], "children": [{ "name": "Hat" }] })"}});
    SceneObject* hero = Show("hero");
    hero->SetName("Hero");
    // The second frame goes from 0.25 to 0.5 and passes both Hide at 0.3 and Show at 0.4. In the
    // order of the list Show would come first and the hat would end up hidden.
    Quarters(2);
    EXPECT_TRUE(At(hero, "Hat")->GetActive()); // two events of one frame, in the order of their times
    // This frame reaches 0.75 and passes the last event, Hide at 0.6.
    Quarters(1);
    EXPECT_FALSE(At(hero, "Hat")->GetActive());
    DestroyNow(At(hero, "Hat"));
    // With the hat destroyed, the same events find an empty target. One step of 0.5 from the start
    // passes 0.3 and 0.4 but not 0.6, hence one message for hiding, then one for showing.
    Run("local animator = hero:Get('Animator') assert(animator:Play('duck')) animator:Step(0.5)");
    EXPECT_EQ(TakeComplaints(),
              "动画隐藏事件目标物体为空，需要立即修复：Hero\n动画显示事件目标物体为空，需要立即修复：Hero\n");
}

// Curves must be exact between their keys, refuse numbers that are not finite, and belong to one
// object each, even when two objects come from the same template.
TEST_F(SceneComponents, ScriptsReadAndChangeCurves)
{
    Pack({{"fade.asset", R"({ "type": "AnimationCurveAsset", "animCurve": { "Keys": [[0, 0, 0, 0], [2, 4, 0, 0]] } })"},
          {"torn.asset",
           R"({ "type": "AnimationCurveAsset", "animCurve": { "Keys": [[0, 1, 0, 0], [1e60, 4, 0, 0]] } })"},
          {"box.prefab",
           R"({ "components": [{ "type": "AnimationCurveHolder", "acurveList": [{ "Keys": [{ "Value": 3 }] }] }] })"}});
    m_Lua->SetGlobal("fade", Load<Asset>("fade.asset"));
    // The next Show gives the name box to a second object, so the first one is kept under another
    // name for the comparison.
    m_Lua->SetGlobal("other", Show("box"));
    Show("box");
    // Halfway to 0.5 of a span of 2 is a quarter of the way: with flat tangents 3 * 0.25^2 - 2 *
    // 0.25^3 = 0.15625, and times the rise of 4 that is 0.625. The refused key, whose time is NaN,
    // leaves the two old keys as they were. The key added to one box gives 5 at time 1, while the
    // other box still holds its single value of 3 there.
    Run(R"(
        assert(fade.animCurve:At(0.5) == 0.625)
        assert(not pcall(function() fade.animCurve:Add{ Time = 0/0 } end) and #fade.animCurve.Keys == 2)
        box:Get('AnimationCurveHolder').acurveList[0]:Add{ Time = 1, Value = 5 }
        assert(box:Get('AnimationCurveHolder').acurveList[0]:At(1) == 5)
        assert(other:Get('AnimationCurveHolder').acurveList[0]:At(1) == 3)
        local made = AnimationCurveAsset.New()
        made.animCurve = Curve.Linear(0, 0, 1, 2)
        assert(made.animCurve:At(0.25) == 0.5))");
    // The time 1e60 is too large for a float. The complaint names the asset, and the curve is left
    // without keys rather than with the one good key.
    m_Lua->SetGlobal("torn", Load<Asset>("torn.asset"));
    EXPECT_THAT(TakeComplaints(), testing::AllOf(HasSubstr("torn"), HasSubstr("finite")));
    Run("assert(#torn.animCurve.Keys == 0)");
}

// One SkeletonObject drives two kinds of skeleton graphic, first with its own animation, then
// through the clips of a timeline, then from scripts, and last as a copy below a hidden parent.
// Each stage checks the animation, its time and the tint on both graphics.
TEST_F(SceneComponents, ATimelineStartsAndFreezesBothSkeletons)
{
    Pack(
        {{"body.mesh", "{}"},
         {"body.mat", "{}"},
         {"body.skeleton",
          R"({ "Pieces": [{ "Mesh": { "asset": "body.mesh" }, "Material": { "asset": "body.mat" } }] })"},
         {"bow.asset",
          R"({ "type": "SkeletonAnimatonControlAsset", "m_SkeletonObject": "star", "m_AnimationName": "bow",
              "m_BeginTime": 3, "m_Loop": false })"},
         {"act.asset",
          R"({ "type": "TimelineTrack", "Clips": [{ "Clip": { "asset": "bow.asset" }, "Start": 0.3, "Duration": 0.4 }, {
              "Clip": { "asset": "bow.asset" }, "Start": 0.5, "Duration": 0.5 }] })"},
         {"stage.prefab", R"({ "components": [
              { "type": "SkeletonObject", "animatoinName": "idle", "playBeginTime": 1, "loop": true, "intensity": 1,
                "color": [0.5, 1, 0, 0.5] },
              { "type": "SkeletonObjectHolder", "m_SkeletonObject": { "ref": "", "type": "SkeletonObject" } },
              { "type": "Timeline", "Tracks": [{ "Track": { "asset": "act.asset" } }],
                "References": [{ "Name": "star", "Target": { "ref": "", "type": "SkeletonObject" } }] }],
              "children": [{ "rect": {}, "components": [{ "type": "SkeletonGraphic", "Data": { "asset": "body.skeleton" } }] },
                           { "rect": {}, "components": [{ "type": "SkeletonMultiGraphic" }] }] })"}});
    SceneObject* stage = Show("stage");
    // The tint is the template's color times intensity + 1 = 2, so 0.5, 1, 0 becomes 1, 2, 0,
    // while alpha stays 0.5. The lambda holds stage by reference, so after stage is assigned the
    // copy, the same checks look at the copy.
    auto expect = [&](const char* animation, float time) {
        for (ASkeleton* graphic : stage->AllInChildren<ASkeleton>()) {
            EXPECT_EQ(graphic->GetState()->Find(0)->m_Animation, animation);
            EXPECT_EQ(graphic->GetState()->Find(0)->m_Time, time);
            EXPECT_EQ(graphic->GetDrawnTint(), (Color{1, 2, 0, 0.5f}));
        }
    };
    Quarters(1);
    // One frame of 0.25 after the playBeginTime of 1. The timeline's first clip starts at 0.3 and
    // has not interfered yet.
    expect("idle", 1.25f);
    Quarters(8);
    // The clips run from 0.3 to 0.7 and from 0.5 to 1. The end of the first must not freeze what
    // the second plays, or the time would stay below 3.5. The end of the second does freeze it: 3
    // plus two frames, although many more have passed.
    expect("bow", 3.5f);
    EXPECT_TRUE(stage->GetInChildren<SkeletonMultiGraphic>()->GetOwnMaterials());
    EXPECT_EQ(stage->GetInChildren<SkeletonGraphic>()->GetLastMesh()->GetName(), "body");
    // The ended clip has left the time scale at 0, so the script must set it before anything
    // moves. One frame at double speed then leads from 1 to 1 + 2 * 0.25 = 1.5.
    Run(R"(local star = stage:Get('SkeletonObjectHolder').m_SkeletonObject
           star:SetTimeScale(2) star:PlayAnimation('run', true) star:Seek(1) star:CreateInstance(nil))");
    Quarters(1);
    expect("run", 1.5f);
    Run(R"(local timeline = stage:Get('Timeline')
           assert(not timeline:IsPlaying() and timeline:Resolve('star') == stage:Get('SkeletonObject'))
           timeline.Time = 0.5 timeline:Play())");
    Quarters(1);
    // Pausing the timeline pauses its running clip, which freezes the skeletons at the begin time
    // of 3. The four frames that follow would otherwise carry them on to 4.
    Run("stage:Get('Timeline'):Pause()");
    Quarters(4);
    expect("bow", 3);

    // A copy made below an inactive parent is not enabled yet, so a script can give it an
    // animation before it is first seen.
    auto* hidden = new SceneObject;
    hidden->SetActive(false);
    stage = Clone(*stage, hidden->GetTransform());
    m_Lua->SetGlobal("star", stage->Get("SkeletonObject"));
    // With an empty animatoinName, enabling only seeks to playBeginTime and leaves wave playing.
    // Any other name would replace wave at that moment.
    Run("star.animatoinName = '' star:PlayAnimation('wave', true)");
    hidden->SetActive(true);
    Quarters(1);
    expect("wave", 1);
}

// The wheel turns 180 degrees a second, so two frames make 90. Its axis has length 5, which must
// not make it faster, and the seat's second component has an axis of length 0, which must not turn
// it at all.
TEST_F(SceneComponents, RotationsSpinHoldAndTurnTheLight)
{
    Pack({{"mill.prefab", R"({ "children": [
        { "name": "Wheel", "transform": { "LocalEuler": [0, 0, 90] },
          "components": [{ "type": "AutoRotate", "Speeed": 180, "Axi": [0, 5, 0] }, { "type": "SyncRotation" }],
          "children": [{ "name": "Seat", "components": [{ "type": "FixedRoatation" }, { "type": "AutoRotate", "Speeed": 9, "Axi": [0, 0, 0] }] }] },
        { "name": "Sun" },
        { "components": [{ "type": "K4VRenderSetting", "CustomLight": { "ref": "Sun", "type": "Transform" } }] }] })"}});
    SceneObject* mill = Show("mill");
    auto faces = [&](const char* path, Vec3 to) {
        // Compares directions with a small tolerance, since each frame's turn is rounded.
        return glm::distance(At(mill, path)->GetTransform()->GetForward(), to) < 1e-4f;
    };
    Quarters(2);
    EXPECT_TRUE(faces("Wheel", {0, 1, 0})); // about its own y, which lies along the world's -x
    // The light has made the full 90 degrees too, so the rotation is copied after the wheel's turn
    // within each frame, not one frame late.
    EXPECT_TRUE(faces("Sun", {0, 1, 0}));
    // The seat still looks along z, although its parent has carried it round.
    EXPECT_TRUE(faces("Wheel/Seat", {0, 0, 1}));
    // The second call has no body. It must leave a message and let the script go on.
    Run(R"(local body = mill:Add('RigidBody')
           RigidbodyHelper.SetRigidbodyCon(body, 112) assert(body.Constraints == 112)
           RigidbodyHelper.SetRigidbodyCon(nil, 1))");
    EXPECT_THAT(TakeComplaints(), HasSubstr("设置刚体为空"));
}

// The curve falls in a straight line from 1 to 0 within a second, and its value is multiplied by
// the stored preference of 0.5. The component's clock must run on real time, or the slowing would
// slow itself down.
TEST_F(SceneComponents, SlowMotionFollowsRealTimeAndEndsWithItsComponent)
{
    Pack(
        {{"slow.prefab",
          R"({ "components": [{ "type": "TimeScaleAnim", "fadeCurve": { "Keys": [[0, 1, 0, -1], [1, 0, -1, 0]] } }] })"}});
    Preferences::Set("TimeScale", 0.5f);
    SceneObject* slow = Show("slow");
    Quarters(2);
    // The curve is read before the clock moves on: the first frame gives 0.5 * 1 = 0.5, the second
    // 0.5 * 0.75 = 0.375. The delta stays 0.25 although the scale is already 0.5 in the second
    // frame.
    EXPECT_EQ(TakeComplaints(),
              "AnimValue:0.5;curTime0.25;unscaleDelta:0.25\nAnimValue:0.375;curTime0.5;unscaleDelta:0.25\n");
    EXPECT_EQ(Vec2(Time::GetScale(), Tween::GetTimeScale()), Vec2(0.375f));
    DestroyNow(slow);
    // Both clocks return to 1, not to the preference, as soon as the component is gone.
    EXPECT_EQ(Vec2(Time::GetScale(), Tween::GetTimeScale()), Vec2(1));
}

// A curve value of 1e30 must end at a scale of 100, so that the work of one frame stays bounded.
TEST_F(SceneComponents, NoCurveOfTheTimeScaleHoldsUpAFrame)
{
    Pack({{"fast.prefab",
           R"({ "components": [{ "type": "TimeScaleAnim", "fadeCurve": { "Keys": [[0, 1e30, 0, 0]] } }] })"}});
    Show("fast");
    Quarters(1);
    TakeComplaints();
    // An ASSERT, because the next frame runs at this scale and should not be tried with a larger
    // one. The calls around it discard the line that the component logs in each frame.
    ASSERT_EQ(Time::GetScale(), 100);
    Quarters(1);
    TakeComplaints();
}

// The material must follow the targets as they move, and keep the last values of a target that is
// gone.
TEST_F(SceneComponents, FogAndLightGoIntoTheMaterial)
{
    Pack({{"mist.mat", "{}"},
          {"cave.prefab",
           R"({ "components": [{ "type": "chuancanshu", "mat": { "asset": "mist.mat" }, "FogTarget": { "ref": "Fog" },
              "FogColor": [1, 0, 0, 1], "PointLightTarget01": { "ref": "Lamp" }, "PointLightColor01": [0, 1, 0, 1] }],
              "children": [{ "name": "Fog", "transform": { "LocalPosition": [1, 2, 3], "LocalScale": [4, 1, 1] } },
                           { "name": "Lamp", "transform": { "LocalPosition": [5, 0, 0] } }] })"}});
    SceneObject* cave = Show("cave");
    Quarters(1);
    // The first frame has stored the lamp's place. The lamp goes before the cave moves, so the 5
    // expected below is the old place; a living lamp would have moved on to 15.
    DestroyNow(At(cave, "Lamp"));
    Run("cave.Transform.Position = Vector3.New(10, 0, 0)");
    Quarters(1);
    const Material* mist = Load<Material>("mist.mat", LoadType::Mat);
    // The fog's center is its world position, 10 + 1 = 11 in x, and the fourth number is its scale
    // of 4.
    EXPECT_EQ(mist->Get("_FogCenter").To<Vec4>(), Vec4(11, 2, 3, 4));
    EXPECT_EQ(mist->Get("_FogColor").To<Color>(), (Color{1, 0, 0, 1}));
    EXPECT_EQ(mist->Get("_PointLight01").To<Vec4>(), Vec4(5, 0, 0, 1));
    EXPECT_EQ(mist->Get("_PointLightColor01").To<Color>(), (Color{0, 1, 0, 1}));
}

// Scripts fill the records through the component and read them back through handles taken
// beforehand, so the records must be changed in place and not replaced.
TEST_F(SceneComponents, SkillRecordsHoldWhatScriptsGiveThem)
{
    Pack({{"skill.prefab", R"({ "components": [{ "type": "ShowLuaSkillResult" }] })"}});
    Show("skill");
    std::string debug;
    LogWrapper::SetLevel(LogWrapper::Level::Debug);
    BaseUtil::LogHelper::LogDebug.Add([&](std::string_view line) { debug += std::string(line) + "\n"; });
    // The second, shorter range overwrites key 0 and leaves key 1. Number 3 in an empty list makes
    // one record, which number 1 then finds again. In k, the list b stays a list, the table c
    // becomes a record that holds its fields under c once more, and the key 5 becomes text. The
    // table loop contains itself twice, so only an exception that ends the whole descent keeps the
    // work small. Neither it nor the number 0 may leave anything behind.
    EXPECT_NO_THROW(Run(R"(
        local show = skill:Get('ShowLuaSkillResult')
        local scope, byType = show.scopeResult, show.skillResult.effectResultDic
        show:SetCenterPos(Vector2.New(3, 4))
        show:SetTargetIDList{ 1, 2 } show:SetTargetIDList{ 3 } show:SetTargetIDList(nil)
        show:SetScopeRange{ Vector2.New(1, 1), Vector2.New(2, 2) } show:SetScopeRange{ Vector2.New(9, 9) }
        assert(scope.center.y == 4 and table.concat(scope.targetIDList:ToTable()) == '123')
        assert(scope.attackRange[0].x == 9 and scope.attackRange:ToTable()[1].x == 2 and scope.attackRange[2] == nil)
        scope.attackRange = { [-4] = Vector2.New(7, 7), [0] = Vector2.New(8, 8) }
        assert(scope.attackRange.Count == 2 and scope.attackRange:ToTable()[-4].x == 7)
        assert(not pcall(function() scope.attackRange = { [0.5] = Vector2.New(7, 7) } end))

        show:AddEffectResultData(7, 3, 'k', { a = 1, b = { 2, 3 }, c = { d = 4 }, [5] = 'five' })
        show:AddEffectResultData(7, 1, 'damage', 12.5)
        local values = byType[7][0].effectValue
        assert(#byType[7] == 1 and values.damage == 12.5)
        assert(values.k.a == 1 and values.k.b[2] == 3 and values.k.c.effectValue.c.d == 4 and values.k['5'] == 'five')

        local loop = {} loop.left, loop.right = loop, loop
        show:AddEffectResultData(7, 1, 'loop', loop)
        show:AddEffectResultData(7, 0, 'early', 1)
        assert(values.Count == 2 and #byType[7] == 1))"));
    // The listener writes to a string of this test, so it has to go before the string does.
    BaseUtil::LogHelper::LogDebug.Clear();
    // Both failures must be logged, in the order of the calls: first the endless table, then the
    // number below 1.
    EXPECT_THAT(debug, testing::ContainsRegex(" exception message: .*contains itself.* exception message: .*from 1"));
}

// The wedge is a tetrahedron with its corner at x = 10 and sides of 3 along the axes. The script's
// answers can be worked out by hand from that.
TEST_F(SceneComponents, ScriptsAskCollidersAndDriveParticles)
{
    Pack({{"wedge.mesh", R"({ "Vertices": [[0, 0, 0], [3, 0, 0], [0, 3, 0], [0, 0, 3]],
              "Triangles": [0, 2, 1, 0, 1, 3, 0, 3, 2, 1, 2, 3] })"},
          {"rock.prefab", R"({ "transform": { "LocalPosition": [10, 0, 0] }, "components": [
              { "type": "MeshCollider", "Mesh": { "asset": "wedge.mesh" } }, { "type": "BoxCollider" },
              { "type": "PolygonCollider", "Points": [[0, 0], [2, 0], [0, 2]] },
              { "type": "Particles", "PlayOnEnable": false }], "children": [{ "components": [{ "type": "Particles" }] }] })"}});
    Show("rock");
    // The point 2, 2, 2 from the corner lies beyond the slope x + y + z = 3, and the nearest point
    // there is 1, 1, 1. The box is one unit wide, so its near side is at 9.5. The mesh is the
    // first collider, and its bounds reach from 10 to 13, with their center at 11.5. Pausing the
    // own particles leaves the child's playing, while Simulate and Stop reach the child as well.
    Run(R"(
        local function closest(type, x, y, z, expected)
            local at = rock:Get(type):ClosestPoint(Vector3.New(x, y, z))
            assert(math.abs(at.x - expected.x) + math.abs(at.y - expected.y) + math.abs(at.z - expected.z) < 1e-4, type)
        end
        closest('MeshCollider', 10.5, 0.5, 0.5, Vector3.New(10.5, 0.5, 0.5)) -- inside
        closest('MeshCollider', 12, 2, 2, Vector3.New(11, 1, 1))             -- the slope, though within the bounds
        closest('MeshCollider', 11, -1, -1, Vector3.New(11, 0, 0))           -- an edge
        closest('BoxCollider', 0, 0, 0, Vector3.New(9.5, 0, 0))
        assert(rock:Get('Collider').Bounds.center.x == 11.5)
        assert(rock:Get('PolygonCollider'):OverlapPoint(Vector2.New(10.5, 0.5)))

        local own, below = rock:Get('Particles'), rock.Transform:Child(0).Owner:Get('Particles')
        own:Play() own:Pause()
        assert(own:IsPaused() and below:IsPlaying())
        own:Simulate(1, true)
        assert(math.abs(below.Time - 1) < 1e-4 and below:HasParticles())
        own:Stop(true, true)
        assert(below:IsStopped() and not below:HasParticles()))");
}

} // namespace
