/*
 * Checks tweens and clip players by running frames of chosen length and comparing values,
 * callbacks and a trace text with figures worked out by hand. Tweens are tried at their end, in a
 * loop, when killed, and when their target is destroyed. For clips, a small component writes down
 * what the events call, so the order and number of the calls can be read from the trace.
 */
#include "engine/animation/clip.h"
#include "engine/animation/register.h"
#include "engine/animation/tween.h"
#include "engine/assets/register.h"
#include "engine/render/material.h"
#include "engine/scene/scene_test_base.h"

namespace tessel {

// Assets are registered before animation, as Clip and Controller are described on top of Asset.
class AnimationTest : public SceneTest {
protected:
    AnimationTest()
    {
        RegisterAssets();
        RegisterAnimation();
    }
};

TEST_F(AnimationTest, ATweenEndsExactlyAndTellsIt)
{
    float value = -1;
    int ended = 0;
    auto tween = Tween::Number(0, 10, 1, [&](float now) { value = now; });
    tween->OnComplete([&] { ++ended; });
    Engine::RunFrame(0.3f);
    Engine::RunFrame(0.2f);
    EXPECT_FLOAT_EQ(value, 7.5f); // three quarters of the way in half the time
    EXPECT_FALSE(tween->IsOver(0));
    // Four more frames bring the total to 1.7 s, well past the end. The value must be exactly 10
    // with no overshoot, and the frames after the end must not complete the tween again.
    for (int i = 0; i < 4; ++i)
        Engine::RunFrame(0.3f);
    EXPECT_EQ(value, 10);
    EXPECT_EQ(ended, 1);
}

TEST_F(AnimationTest, ALoopBeginsAgainAndLosesNoTime)
{
    auto* object = new SceneObject;
    auto tween = Tween::MoveLocalX(object->GetTransform(), 100, 1);
    tween->SetEase(Ease::Linear);
    tween->LoopForever();
    for (int i = 0; i < 8; ++i)
        Engine::RunFrame(0.3f);
    // Eight frames of 0.3 s make 2.4 s: two whole rounds and 0.4 of the third, so a linear tween
    // to 100 stands at 40. Dropping the remainder at each restart would give a smaller number.
    EXPECT_NEAR(object->GetTransform()->GetLocalPosition().x, 40, 0.01f);
    EXPECT_FALSE(tween->IsOver(0));
}

TEST_F(AnimationTest, AStoppedTweenOrOneWithoutItsObjectCompletesNothing)
{
    auto fail = [] { ADD_FAILURE() << "completed"; };
    auto* stopped = new SceneObject;
    auto* destroyed = new SceneObject;
    auto first = Tween::MoveLocalY(stopped->GetTransform(), 100, 0.1f);
    first->OnComplete(fail);
    auto second = Tween::MoveLocalY(destroyed->GetTransform(), 100, 0.1f);
    second->OnComplete(fail);
    Engine::RunFrame(0.05f);
    first->Kill();
    DestroyNow(destroyed);
    Engine::RunFrame(0.2f);
    // Killed after 0.05 s of 0.1 s, the tween leaves the object where the default ease had brought
    // it, at 75 of 100, and the later frame must not move it.
    EXPECT_FLOAT_EQ(stopped->GetTransform()->GetLocalPosition().y, 75);
    EXPECT_TRUE(second->IsOver(0));
    EXPECT_TRUE(m_Errors.empty());
}

// A script's callback often holds its own tween: kept, the two would keep each other for good.
TEST_F(AnimationTest, ATweenThatIsOverLetsGoOfItsCallback)
{
    const std::function<void(Tween&, SceneObject&)> endings[] = {
        [](Tween&, SceneObject&) {}, [](Tween& tween, SceneObject&) { tween.Kill(); },
        [](Tween&, SceneObject& object) { DestroyNow(&object); }};
    for (const auto& end : endings) {
        auto* object = new SceneObject;
        const std::weak_ptr<Tween> watched = Tween::MoveLocalX(object->GetTransform(), 1, 0.1f);
        // The callback holds the tween that holds the callback, so the count can reach zero only
        // if the tween drops its callback when it is over. Each of the three endings must do so:
        // running out, Kill, and the loss of the object.
        watched.lock()->OnComplete([held = watched.lock()] {});
        end(*watched.lock(), *object);
        Engine::RunFrame(0.25f);
        EXPECT_TRUE(watched.expired());
    }
}

TEST_F(AnimationTest, AColourTweenFollowsTheScaleOfTweensAndCompletesOnce)
{
    auto* material = new Material;
    material->Set("_Rim", Color{5, 5, 5, 5});
    int ended = 0;
    auto tween = Tween::MaterialColor(material, "_Rim", {1, 1, 1, 0.1f}, 1);
    tween->OnComplete([&] { ++ended; });
    Tween::SetTimeScale(2);
    Engine::RunFrame(0.25f);
    // A scale of 2 turns 0.25 s into half of the one second. The default ease is then three
    // quarters through: 5 - 4 * 0.75 = 2.
    EXPECT_FLOAT_EQ(material->Get("_Rim").To<Color>().r, 2);
    tween->Complete();
    EXPECT_EQ(material->Get("_Rim").To<Color>(), (Color{1, 1, 1, 0.1f}));
    tween->Complete();
    Engine::RunFrame(0.25f);
    EXPECT_EQ(ended, 1);

    tween = Tween::MaterialColor(material, "_Rim", {}, 1);
    // With its material gone the tween has nothing to write to. Complete must then do no harm, and
    // the tween must count as over.
    DestroyNow(material);
    Engine::RunFrame(0);
    tween->Complete();
    EXPECT_TRUE(tween->IsOver(0));
}

namespace {
struct Hearer : Component {
    void Beat() { SceneTest::s_Trace += "beat "; }
    void Count(int value) { SceneTest::s_Trace += std::to_string(value) + " "; }
    void SetText(const std::string& text) { SceneTest::s_Trace += text + " "; }
    void Play(const std::string& sound) { SceneTest::s_Trace += "sound" + sound + " "; }
};
} // namespace

TEST_F(AnimationTest, AClipCallsItsEventsOnTheWayToItsEnd)
{
    // The default for SetText matters: a text that may be left out takes the event's number as
    // text, so the value 8 arrives as "8".
    Describe<Hearer, Component>("Hearer")
        .Method("Beat", &Hearer::Beat)
        .Method("Count", &Hearer::Count)
        .Method("SetText", &Hearer::SetText, Defaults(nullptr));
    auto* clip = new Clip;
    clip->SetName("wave");
    clip->SetLength(1);
    // Two events share the time 0.5. "Missing" has no operation on any component and must not keep
    // "Count" from being called.
    clip->SetEvents({{0, "Beat", 0}, {0.5f, "Count", 7}, {0.5f, "Missing", 0}, {1, "SetText", 8}});
    auto* object = new SceneObject;
    object->Add<Hearer>();
    auto* player = object->Add<ClipPlayer>();
    player->AddClip(clip);
    player->Play("wave");
    Engine::RunFrame(0.25f);
    EXPECT_EQ(TakeTrace(), "beat ");

    ClipState* wave = player->Find("wave");
    // A speed of 0 makes Advance return before it changes anything, so the state stays enabled and
    // its time stays at 0.25.
    wave->m_Speed = 0; // rests, and still plays
    Engine::RunFrame(0.25f);
    EXPECT_TRUE(player->IsPlaying("wave"));
    EXPECT_FLOAT_EQ(wave->m_Time, 0.25f);
    wave->m_Speed = 1;
    player->SetEnabled(false); // stands still
    Engine::RunFrame(0.25f);
    player->SetEnabled(true);
    // The time goes from 0.25 to 0.55 and passes 0.5. The frame with the player disabled added
    // nothing, or this step would have begun later.
    Engine::RunFrame(0.3f);
    EXPECT_EQ(TakeTrace(), "7 ");
    Engine::RunFrame(0.3f);
    // From 0.85 the step would reach 1.15. It is cut to the length 1, and the event that lies
    // exactly there is still called.
    Engine::RunFrame(0.3f);
    EXPECT_EQ(TakeTrace(), "8 ");
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_EQ(wave->m_Time, 1);
    player->Play("wave");
    EXPECT_EQ(wave->m_Time, 0);
}

// Such an event is meant for a sound, or for a clip that begins anew at its end.
TEST_F(AnimationTest, AClipsNumberIsNoNameForPlay)
{
    Describe<Hearer, Component>("Hearer").Method("Play", &Hearer::Play, Defaults(""));
    auto* object = new SceneObject;
    object->Add<Hearer>();
    auto* player = object->Add<ClipPlayer>();
    for (const char* name : {"run", "hit"}) {
        auto* clip = new Clip;
        clip->SetName(name);
        clip->SetLength(1);
        clip->SetEvents({{0.5f, "Play"}, {1, "Play"}});
        player->AddClip(clip);
    }
    player->SetDefaultClip(player->Find("run")->m_Clip.Get());
    player->Play("hit");
    // Two frames make 0.6 s, so each round passes one event. "hit" is at 0.6 after the first round
    // and ends in the second, where its event at 1 starts the default clip "run" from 0. "run"
    // then does the same with itself. The player ignores the events at 0.5, as it is still playing
    // then.
    for (const char* playing : {"hit", "run", "run", "run"}) { // at the end of each second half
        Engine::RunFrame(0.3f);
        Engine::RunFrame(0.3f);
        EXPECT_TRUE(player->IsPlaying(playing));
        EXPECT_EQ(TakeTrace(), "sound ");
    }
}

TEST_F(AnimationTest, ACloneKnowsItsClipsByTheNamesTheyWereGiven)
{
    auto* object = new SceneObject;
    auto* player = object->Add<ClipPlayer>();
    auto* clip = new Clip;
    clip->SetName("hit");
    for (const char* name : {"attack", "feint"})
        player->AddClip(clip, name);
    // The Clips property carries no names, and SetClips would file both under "hit". The names
    // reach the copy through OnCloned.
    auto* copy = Clone(*object)->Get<ClipPlayer>();
    EXPECT_TRUE(copy->Play("attack") && copy->Play("feint"));
    EXPECT_FALSE(copy->Play("hit"));
}

} // namespace tessel
