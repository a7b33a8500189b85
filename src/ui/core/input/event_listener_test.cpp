/*
 * Plays touches on a canvas and checks which handlers answer, and in what order. The fixture
 * starts the singletons and the UI core and builds the canvas; Box stacks images in one place,
 * where a touch at m_Middle meets them. Handlers made by Write append to the shared s_Trace, and
 * TakeTrace hands over what has gathered since the last call, so a gesture's words have to be
 * taken before the next one is checked. A wait of 0.4 seconds keeps the next tap from pairing with
 * the one before.
 */
#include "engine/device/input.h"
#include "engine/testing/ui_test_base.h"
#include "engine/ui/image.h"
#include "src/app/app_above.h"
#include "src/app/engine_game_helper.h"
#include "src/ui/core/input/input_manager.h"
#include "src/ui/core/input/ui_event_pass_down.h"
#include "src/ui/core/input/ui_long_press_trigger_listener.h"
#include "src/ui/core/register.h"

#include <map>

using namespace tessel;

class ListenerTest : public UiTest {
protected:
    ListenerTest()
    {
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::Running;
        BaseUtil::SingletonManager::OnApplicationStart();
        RegisterUiCore();
        m_Canvas = new SceneObject("Canvas");
        m_Canvas->Add<UiTransform>();
        m_Canvas->Add<Canvas>();
        m_Canvas->Add<Raycaster>();
    }
    SceneObject* Box(const char* name) // all in one place, the latest in front
    {
        auto* box = new SceneObject(name);
        box->Add<UiTransform>()->SetParent(m_Canvas->GetTransform(), false);
        box->Add<Image>();
        return box;
    }
    template <class... A>
    static auto Write(const char* what) // only the object's name is told
    {
        // The pointer is kept, not the text, so what has to outlive the handler, as a literal
        // does.
        return [what](SceneObject* go) { s_Trace += go->GetName() + "." + what + " "; };
    }
    static UIEventTriggerListener* Listen(SceneObject* go)
    {
        auto* listener = UIEventTriggerListener::Get(go);
        listener->onClick = Write("click");
        listener->onDoubleClick = Write("double");
        listener->onDown = Write("down");
        listener->onUp = Write("up");
        return listener;
    }
    static void Wait(float seconds)
    {
        for (float passed = 0; passed < seconds; passed += PointerPlayer::kFrame)
            Engine::RunFrame();
    }
    const Vec2 m_Middle{960, 540};
    SceneObject* m_Canvas;
};

TEST_F(ListenerTest, ASecondQuickTapIsADoubleClickOnly)
{
    UIEventTriggerListener* listener = Listen(Box("a"));
    EXPECT_EQ(UIEventTriggerListener::Get(listener->GetOwner()), listener);
    PointerPlayer::DoubleTap(m_Middle);
    // The first click comes at once, without waiting for a second tap; the second tap then gives a
    // double click in place of a click.
    EXPECT_EQ(TakeTrace(), "a.down a.up a.click a.down a.up a.double ");
    Wait(0.4f);
    listener->onDoubleClick = nullptr;
    PointerPlayer::DoubleTap(m_Middle);
    // Without a handler for it the double click is lost and does not turn into a click.
    EXPECT_EQ(TakeTrace(), "a.down a.up a.click a.down a.up ");
}

TEST_F(ListenerTest, AClickThatEndsADragIsNoneAndTheNextOneCounts)
{
    UIEventTriggerListener* listener = Listen(Box("a"));
    listener->onBeginDrag = [](const PointerData&) { s_Trace += "begin "; }; // nobody listens to the end
    // The finger is lifted while still over the box, so only the drag keeps the click away.
    PointerPlayer::Drag(m_Middle, m_Middle + Vec2(15, 0), 0.05f);
    EXPECT_EQ(TakeTrace(), "a.down begin a.up ");
    Wait(0.4f);
    PointerPlayer::Tap(m_Middle);
    EXPECT_EQ(TakeTrace(), "a.down a.up a.click ");

    listener->onBeginDrag = nullptr; // then a drag is no drag
    Wait(0.4f);
    PointerPlayer::Drag(m_Middle, m_Middle + Vec2(15, 0), 0.05f);
    EXPECT_EQ(TakeTrace(), "a.down a.up a.click ");
}

TEST_F(ListenerTest, AnObjectHiddenDuringItsDragTakesClicksAgain)
{
    SceneObject* box = Box("a");
    Listen(box)->onBeginDrag = [=](const PointerData&) { box->SetActive(false); };
    PointerPlayer::Drag(m_Middle, m_Middle + Vec2(15, 0), 0.05f);
    box->SetActive(true);
    TakeTrace();
    Wait(0.4f);
    PointerPlayer::Tap(m_Middle);
    EXPECT_EQ(TakeTrace(), "a.down a.up a.click ");
}

TEST_F(ListenerTest, APressThatIsHeldIsALongPressAndNoClick)
{
    auto* press = UILongPressTriggerListener::Get(Box("a"));
    press->onClick = Write("click");
    press->onLongPress = Write("long");
    press->onLongPressEnd = Write("end");
    // 0.4 seconds still make a click and 0.6 a long press, so the limit lies between them.
    PointerPlayer::Tap(m_Middle, 0.4f);
    EXPECT_EQ(TakeTrace(), "a.click ");
    PointerPlayer::Tap(m_Middle, 0.6f);
    EXPECT_EQ(TakeTrace(), "a.long a.end ");
    // A step is a time, a finger and a place, and an empty place lifts the finger. Without a lift
    // the press goes on into the next Play.
    PointerPlayer::Play({{0, 0, m_Middle}, {0.6f, 0, Vec2(10, 10)}});
    EXPECT_EQ(TakeTrace(), "a.long "); // sliding off ends nothing
    PointerPlayer::Play({{0, 0, {}}});
    EXPECT_EQ(TakeTrace(), "a.end ");
    // While the time scale is 0 the hold does not ripen, and the same 0.6 seconds make a click.
    Time::SetScale(0);
    PointerPlayer::Tap(m_Middle, 0.6f);
    EXPECT_EQ(TakeTrace(), "a.click ");
    Time::SetScale(1);

    PointerPlayer::Play({{0, 0, m_Middle}});
    press->GetOwner()->SetActive(false); // the press ends with it
    PointerPlayer::Play({{0, 0, {}}});
    press->GetOwner()->SetActive(true);
    // Long enough for a long press, had the hidden one still been counting.
    Wait(0.6f);
    EXPECT_EQ(TakeTrace(), "");

    SceneObject* icon = Box("icon");
    // The touch lands on the icon in front and reaches the listener on its parent, which has to
    // tell the end although the icon is gone by then.
    icon->GetTransform()->SetParent(press->GetTransform(), false);
    press->onLongPress.Add([=, this](SceneObject*) { // it is picked up, and let go where it was
        icon->GetTransform()->SetParent(m_Canvas->GetTransform(), false);
        icon->SetActive(false);
    });
    PointerPlayer::Tap(m_Middle, 0.6f);
    EXPECT_EQ(TakeTrace(), "a.long a.end ");
    // Two fingers held 10 apart make one long press, not one each.
    PointerPlayer::Pinch(m_Middle, 10, 10, 0.6f);
    EXPECT_EQ(TakeTrace(), "a.long a.end ");
    Box("guide")->Add<UIEventPassDown>();
    PointerPlayer::Tap(m_Middle);
    EXPECT_EQ(TakeTrace(), "a.click ");
}

TEST_F(ListenerTest, ALongPressEndsOnceWhateverBecomesOfItsObject)
{
    auto* press = UILongPressTriggerListener::Get(Box("a"));
    SceneObject* box = press->GetOwner();
    press->onLongPress = Write("long");
    press->onLongPressEnd = Write("end");
    auto hide = [=](SceneObject* go) { go->SetActive(false); };
    auto hold = [&] { PointerPlayer::Play({{0, 0, m_Middle}, {0.6f, 0, m_Middle}}); };
    // Shows the box again for the next case; after DestroyNow there is no box left, so lift is not
    // used there.
    auto lift = [&] {
        PointerPlayer::Play({{0, 0, {}}});
        box->SetActive(true);
        return TakeTrace();
    };
    press->onLongPress.Add(hide);
    hold();
    EXPECT_EQ(lift(), "a.long a.end ");
    // Assigning throws out the added hide as well.
    press->onLongPress = Write("long");
    hold();
    PointerPlayer::Play({{0, 0, Vec2(10, 10)}}); // beside it
    hide(box);
    box->SetActive(true);
    EXPECT_EQ(lift(), "a.long a.end ");
    // The second finger lands at 0.6, and both are lifted at 0.7 without a second end.
    PointerPlayer::Play({{0, 0, m_Middle}, {0.6f, 1, m_Middle}, {0.7f, 0, {}}, {0.7f, 1, {}}}); // a second finger
    EXPECT_EQ(lift(), "a.long a.end ");
    hold();
    DestroyNow(box);
    EXPECT_EQ(TakeTrace(), "a.long a.end ");
}

TEST_F(ListenerTest, AnOverlayHandsClicksToTheTwoFrontMostBelowIt)
{
    for (const char* name : {"a", "b", "c"})
        UIEventTriggerListener::Get(Box(name))->onClick = Write("click");
    Box("overlay")->Add<UIEventPassDown>();
    PointerPlayer::Tap(m_Middle);
    EXPECT_EQ(TakeTrace(), "c.click b.click ");
    Box("second overlay")->Add<UIEventPassDown>(); // they do not answer each other
    Wait(0.4f);
    PointerPlayer::Tap(m_Middle);
    // The lower overlay takes one of the two places, so c is reached and b is not.
    EXPECT_EQ(TakeTrace(), "c.click ");
    EXPECT_TRUE(m_Errors.empty());
}

TEST_F(ListenerTest, TwoMovingFingersPinch)
{
    std::map<std::string, float> pixels;
    InputManager* manager = InputManager::Instance();
    manager->BindPinchInListener([&](float by) { pixels["in"] += by; });
    manager->BindPinchOutListener([&](float by) { pixels["out"] += by; });
    Frame::Hook(Frame::Callbacks, [=] { manager->Update(); });
    PointerPlayer::Pinch(m_Middle, 100, 160);
    // The steps of the gesture add up to 160 - 100 = 60, and the exchange empties the map for the
    // next one.
    EXPECT_EQ(std::exchange(pixels, {}), (std::map<std::string, float>{{"out", 60}}));
    PointerPlayer::Pinch(m_Middle, 200, 110);
    EXPECT_EQ(std::exchange(pixels, {}), (std::map<std::string, float>{{"in", 90}}));
    PointerPlayer::Drag(m_Middle, {0, 0});
    PointerPlayer::Play(
        {{0, 0, m_Middle}, {0, 1, Vec2(5, 5)}, {0.1f, 1, Vec2(50, 50)}, {0.2f, 0, {}}, {0.2f, 1, {}}}); // one rests
    EXPECT_TRUE(pixels.empty());
    // Its listeners refer to the local pixels and must not outlive the test.
    manager->DestroySingleton();
}

TEST_F(ListenerTest, ScriptsAskWhetherTheSingleFingerIsOverTheUi)
{
    Box("a");
    Input::PutTouch(0, m_Middle);
    Engine::RunFrame();
    EXPECT_TRUE(InputHelper::IsPointerOverGameObject());
    EXPECT_EQ(InputHelper::LastFramePositionArray(), std::vector<Vec3>{Vec3(m_Middle, 0)});
    Input::PutTouch(1, m_Middle);
    Engine::RunFrame();
    EXPECT_FALSE(InputHelper::IsPointerOverGameObject());
}

TEST_F(ListenerTest, ThePlatformFacadeTellsWhatATouchIsOver)
{
    // The facade asks the UI through this pointer, so it is set before the first question.
    g_AppAbove.m_RaycastUI = InputHelper::RaycastUI;
    Box("shop");
    Box("coin");
    EXPECT_TRUE(EngineGameHelper::IsTouchOverUI(960, 540));
    EXPECT_FALSE(EngineGameHelper::IsTouchOverUI(10, 10));
    // Found by name although coin lies in front of it.
    EXPECT_TRUE(EngineGameHelper::IsTouchUINamed("shop", 960, 540));
    EXPECT_FALSE(EngineGameHelper::IsTouchUINamed("Shop", 960, 540));
    EventSystem::Current()->SetEnabled(false);
    EXPECT_FALSE(EngineGameHelper::IsTouchOverUI(960, 540));
}
