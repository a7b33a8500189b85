/*
 * Runs the UI components inside the engine with frames of fixed length and checks clip times,
 * active flags, render logs and what a Lua callback hears. Each test builds its own objects, and
 * the steps within a test build on each other, so their order matters. Expected times allow about
 * one frame of 0.05 seconds where the exact starting frame is not the point, and are exact where a
 * component must land on a split or an end.
 */
#include "engine/testing/render_test_base.h"
#include "engine/ui/image.h"
#include "src/ui/core/components/a_transition_component.h"
#include "src/ui/core/components/active_delay_compnent.h"
#include "src/ui/core/components/ui_animation_event.h"
#include "src/ui/core/components/ui_screen_shot_component.h"
#include "src/ui/core/ui_core_test_base.h"

using namespace tessel;

class UiComponentsTest : public UiCoreTest {
protected:
    static Clip* MakeClip(const char* name, float length)
    {
        auto* clip = new Clip;
        clip->SetName(name);
        clip->SetLength(length);
        return clip;
    }
    static void Wait(float seconds)
    {
        // The slack of 0.001 keeps rounding from adding a frame: Wait(0.3f) runs six, as the sum
        // of about 0.3 is no longer below 0.299.
        for (float passed = 0; passed < seconds - 0.001f; passed += 0.05f)
            Engine::RunFrame(0.05f);
    }
};

TEST_F(UiComponentsTest, AViewEntersAndLeavesInTwoPartsOfOneClip)
{
    auto* object = new SceneObject("Shop");
    auto* player = object->Add<ClipPlayer>();
    player->AddClip(MakeClip("other", 1));
    player->SetDefaultClip(MakeClip("shop", 2));
    auto* transition = object->Add<ATransitionComponent>();
    // Asked before any frame has run, so the component has to set itself up on demand.
    EXPECT_NEAR(transition->EnterTime(), 466.67f, 0.01f); // frame 14 of 30 a second
    EXPECT_NEAR(transition->RestTime(), 1533.33f, 0.01f);
    ClipState* state = player->Find("shop");
    Wait(0.2f);
    EXPECT_EQ(state->m_Time, 0); // rests on its first frame

    transition->PlayEnterAnimation(true);
    Wait(0.3f);
    EXPECT_NEAR(state->m_Time, 0.3f, 0.06f);
    // Makes 0.6 seconds in all, well past the split at 0.467.
    Wait(0.3f);
    EXPECT_FLOAT_EQ(state->m_Time, 14.0f / 30); // exactly at the split
    EXPECT_FALSE(player->GetEnabled());

    transition->PlayEnterAnimation(true); // the view was closed without an exit
    Wait(0.3f);
    EXPECT_NEAR(state->m_Time, 0.3f, 0.06f);
    Wait(0.3f);
    EXPECT_FLOAT_EQ(state->m_Time, 14.0f / 30);

    transition->PlayLeaveAnimation(true);
    Engine::RunFrame(0.05f);
    // The exit has been asked for but starts a frame later, so the clip still stands at the split.
    EXPECT_FLOAT_EQ(state->m_Time, 14.0f / 30);
    Wait(1);
    EXPECT_NEAR(state->m_Time, 14.0f / 30 + 1, 0.06f);
    Wait(1);
    EXPECT_EQ(state->m_Time, 2);
    EXPECT_FALSE(player->IsPlaying());

    transition->PlayEnterAnimation(false);
    EXPECT_FLOAT_EQ(state->m_Time, 14.0f / 30);
    transition->PlayLeaveAnimation(false);
    Wait(0.2f);
    EXPECT_EQ(state->m_Time, 2);

    // A copy of an inactive object is inactive too. Its entrance is started before it is first
    // shown, and showing it must not reset that entrance.
    object->SetActive(false);
    auto* clone = Clone(*object)->Get<ATransitionComponent>();
    EXPECT_GT(clone->EnterTime(), 0);
    clone->PlayEnterAnimation(true);
    clone->GetOwner()->SetActive(true);
    Wait(0.3f);
    EXPECT_NEAR(clone->GetOwner()->Get<ClipPlayer>()->Find("shop")->m_Time, 0.3f, 0.06f);
    object->SetActive(true);

    object->SetActive(false);
    auto* hidden = Clone(*object)->Get<ATransitionComponent>();
    // Frame 15 at 30 a second splits the clip of one second into 500 and 500 milliseconds. The
    // default clip must not return when the view is shown.
    hidden->ChangeAnim("other", 15);
    hidden->GetOwner()->SetActive(true);
    EXPECT_EQ(hidden->EnterTime(), 500);
    EXPECT_EQ(hidden->RestTime(), 500);
    object->SetActive(true);

    transition->ChangeAnim("other", 15);
    EXPECT_EQ(transition->EnterTime(), 500);
    transition->ChangeAnim("missing", 15);
    // Drops what the search for the missing clip has logged, so that the next check sees only the
    // line from EnterTime. RestTime logs nothing.
    TakeComplaints();
    EXPECT_EQ(transition->EnterTime() + transition->RestTime(), 0);
    EXPECT_EQ(TakeComplaints(), "no animation clip!!!~~~~~Shop\n");
    // Without a clip this must simply return.
    transition->PlayEnterAnimation(true);
}

TEST_F(UiComponentsTest, ObjectsChangeAfterTheirDelays)
{
    auto* holder = new SceneObject("Holder");
    // Inactive while the list is filled, so that OnEnable finds it complete.
    holder->SetActive(false);
    auto* delays = holder->Add<ActiveDelayCompnent>();
    std::vector<SceneObject*> objects;
    for (float delay : {0.5f, 1.0f, 0.0f}) {
        objects.push_back(new SceneObject);
        delays->m_Delayers.push_back({objects.back(), delay});
    }
    auto shown = [&] {
        std::string text;
        for (SceneObject* object : objects)
            text += object->GetActive() ? "x" : "-";
        return text;
    };
    holder->SetActive(true);
    // The first two are hidden at once; the third has no delay and is never touched.
    EXPECT_EQ(shown(), "--x");
    Wait(0.6f);
    EXPECT_EQ(shown(), "x-x");
    holder->SetActive(false);
    holder->SetActive(true); // all anew
    EXPECT_EQ(shown(), "--x");
    // By now 1.2 seconds have passed in all, yet the object with a delay of 1 is still hidden: the
    // clock did start again.
    Wait(0.6f);
    EXPECT_EQ(shown(), "x-x");
    Wait(0.5f);
    EXPECT_EQ(shown(), "xxx");
}

TEST_F(UiComponentsTest, AShotIsTakenOnceEachTimeItIsEnabled)
{
    auto* object = new SceneObject("Shot");
    auto* image = object->Add<RawImage>();
    auto* shot = object->Add<UIScreenShotComponent>();
    (new SceneObject("First"))->Add<Camera>();
    shot->CaptureCamera = (new SceneObject("Second"))->Add<Camera>();
    RenderLog::s_On = true;
    Frames(3);
    Texture* texture = image->GetTexture();
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->GetWidth(), 256);
    // Three frames draw both cameras, but only the first holds a copy. It comes before the capture
    // camera draws, so the shot shows what First left on the screen.
    EXPECT_EQ(
        Briefs(RenderLog::Take()),
        (Texts{"Camera First -> Screen", "Blit Screen -> Shot", "Camera Second -> Screen", "Camera First -> Screen",
               "Camera Second -> Screen", "Camera First -> Screen", "Camera Second -> Screen"}));
    shot->SetEnabled(false);
    EXPECT_EQ(image->GetTexture(), Texture::Black());
    shot->SetEnabled(true);
    Frames(1);
    // Two cameras and one new copy.
    EXPECT_EQ(RenderLog::Take().size(), 3u);
}

TEST_F(UiComponentsTest, ClipEventsReachTheScript)
{
    auto* object = new SceneObject("Chest");
    Clip* clip = MakeClip("open", 0.2f);
    clip->SetEvents({{0, "AnimCallBackEnum", 0}, {0.2f, "AnimCallBackEnum", 2}});
    auto* events = object->Add<UIAnimationEvent>();
    auto* player = object->Add<ClipPlayer>();
    player->AddClip(clip);
    m_Lua->SetGlobal("events", events);
    player->Play("open");
    // The event at 0 fires in this time and must do no harm without a callback.
    Wait(0.05f); // nobody listens yet
    Run("heard = '' events:SetCallBack(function(type) heard = heard .. (type == AnimType.End and 'end' or type) end)");
    Wait(0.3f);
    EXPECT_EQ(Run("return heard"), "end");

    clip->SetLength(14.0f / 30); // all of it is entrance
    clip->SetEvents({{13.9f / 30, "AnimCallBackEnum", 1}, {14.0f / 30, "AnimCallBackEnum", 2}});
    player->SetDefaultClip(clip);
    auto* transition = object->Add<ATransitionComponent>();
    transition->PlayEnterAnimation(true);
    // The event at 13.9 lies in the last stretch before the split, which the component covers by
    // hand; the one at 14 must wait.
    Wait(0.5f);
    EXPECT_EQ(Run("return heard"), "end1"); // its end belongs to the exit
    transition->PlayLeaveAnimation(true);
    // The exit has no length here, but still delivers the event at the split.
    Wait(0.2f);
    EXPECT_EQ(Run("return heard"), "end1end");

    struct Opener : Component { // as scripts do
        void OnFrame() override
        {
            if (std::exchange(m_Opens, false)) {
                m_Window->SetActive(true);
                m_Window->Get<ATransitionComponent>()->PlayEnterAnimation(true);
            }
        }
        SceneObject* m_Window = nullptr;
        bool m_Opens = true;
    };
    object->SetActive(false);
    Clip* quick = MakeClip("quick", 0.3f);
    quick->SetEvents({{0.3f, "AnimCallBackEnum", 2}});
    player->AddClip(quick);
    // Frame 9 is at 0.3 seconds, so this clip is all entrance as well.
    transition->ChangeAnim("quick", 9);
    (new SceneObject)->Add<Opener>()->m_Window = object;
    // One frame of a second is longer than the entrance that is opened within it. The clip must
    // not run on to its end event, so the text heard stays the same.
    Engine::RunFrame(1); // a load has held it up
    Wait(0.5f);
    EXPECT_EQ(Run("return heard"), "end1end");
}
