/*
 * Checks the order of the steps within a frame and the life of routines, physics steps, pauses and
 * callback lists. Most tests let a component or routine write words into a shared trace, run
 * single frames of a given length and compare what was written; TakeTrace also empties it, so each
 * comparison sees only what is new.
 */
#include "engine/core/main_thread.h"
#include "engine/device/application.h"
#include "engine/device/facts.h"
#include "engine/scene/scene_test_base.h"

#include <stdexcept>

namespace tessel {
namespace {

class FrameTest : public SceneTest {};

// The name is taken by value, since the routine goes on after the caller's text is gone.
Routine Steps(std::string name, int frames)
{
    for (int i = 0; i < frames; ++i) {
        SceneTest::s_Trace += name + std::to_string(i) + " ";
        co_await NextFrame{};
    }
    SceneTest::s_Trace += name + "end ";
}

TEST_F(FrameTest, StepsComeInOrder)
{
    auto* object = new SceneObject("a");
    auto* tracer = object->Add<Tracer>();
    EXPECT_EQ(TakeTrace(), "a.create a.enable ");
    tracer->StartRoutine(Steps("r", 1));
    MainThread::Post([] { s_Trace += "posted "; });
    for (int step = Frame::BeginTime; step <= Frame::Destruction; ++step)
        Frame::Hook(static_cast<Frame::Step>(step), [step] { s_Trace += std::to_string(step) + " "; });
    // "r0" was written by StartRoutine itself. Each number follows the engine's own work of that
    // step, as in "a.start 5". There is no "a.physics" yet, because step 3 comes before OnStart.
    Engine::RunFrame(0.02f);
    EXPECT_EQ(TakeTrace(), "r0 1 posted 2 3 4 a.start 5 a.frame 6 rend 7 8 a.late 9 10 11 12 13 14 ");
    Engine::RunFrame(0.05f);
    EXPECT_EQ(TakeTrace(), "1 2 a.physics a.physics 3 4 5 a.frame 6 7 8 a.late 9 10 11 12 13 14 ");
}

struct Starter : Component {
    void OnFrame() override
    {
        // Starts its routine in the first OnFrame only, which is before the routines of that frame
        // are run.
        if (!std::exchange(m_Done, true))
            StartRoutine(Steps("r", 3));
    }
    bool m_Done = false;
};

TEST_F(FrameTest, ARoutineThatRanInThisFrameIsNotAskedAgainInIt)
{
    (new SceneObject)->Add<Starter>();
    for (const char* expected : {"r0 ", "r1 ", "r2 ", "rend ", ""}) {
        Engine::RunFrame();
        EXPECT_EQ(TakeTrace(), expected);
    }
}

Routine Ends(std::shared_ptr<int> steps)
{
    ++*steps;
    co_await EndOfFrame{};
    ++*steps;
    co_await EndOfFrame{};
    ++*steps;
    co_await NextFrame{};
    ++*steps;
}

Routine Fails()
{
    co_await NextFrame{};
    throw std::runtime_error("no such shop");
}

TEST_F(FrameTest, RoutinesEndWithErrorsWithTheirObjectAndAtTheEndOfAFrame)
{
    auto* object = new SceneObject("a");
    auto* component = object->Add<Starter>();
    auto steps = std::make_shared<int>(0);
    component->StartRoutine(Ends(steps));
    // The start counts 1. The ends of the first two frames make it 2 and 3, and the third frame's
    // ordinary pass makes it 4.
    for (int expected : {2, 3, 4}) {
        Engine::RunFrame();
        EXPECT_EQ(*steps, expected);
    }
    auto failing = component->StartRoutine(Fails());
    Engine::RunFrame();
    EXPECT_TRUE(failing->IsOver(0));
    ASSERT_EQ(m_Errors.size(), 1u);
    EXPECT_NE(m_Errors[0].find("no such shop"), std::string::npos);

    // Drops what the Starter's own routine wrote, from "r0" to "rend", in the four frames so far.
    TakeTrace();
    component->StartRoutine(Steps("x", 9));
    component->SetEnabled(false); // its routines go on
    Engine::RunFrame();
    EXPECT_EQ(TakeTrace(), "x0 x1 ");
    // Unlike disabling the component, this stops its routines, and switching the object on again
    // does not bring them back.
    object->SetActive(false);
    object->SetActive(true);
    Engine::RunFrame();
    EXPECT_EQ(TakeTrace(), "");
}

struct Suicidal : Component {
    void OnCreate() override { StartRoutine(Run()); }
    Routine Run()
    {
        co_await NextFrame{};
        // Lives in the routine's own memory: the write after DestroyNow shows that this memory
        // outlasts the object.
        auto keep = std::make_shared<int>(7); // freed after the step, not under it
        StopAllRoutines();
        DestroyNow(GetOwner());
        *keep = 8;
        co_await NextFrame{};
        SceneTest::s_Trace += "never ";
    }
};

TEST_F(FrameTest, ARoutineMayEndItselfAndItsObject)
{
    Ref<SceneObject> object = new SceneObject;
    object->Add<Suicidal>();
    Engine::RunFrame();
    EXPECT_FALSE(object);
    Engine::RunFrame();
    EXPECT_EQ(TakeTrace(), "");
}

struct Arrow : Component {
    void OnPhysicsStep() override
    {
        m_Way += Time::Delta();
        m_Seconds += Time::UnscaledDelta();
    }
    float m_Way = 0, m_Seconds = 0;
};

TEST_F(FrameTest, APhysicsStepHasItsOwnLength)
{
    auto* arrow = (new SceneObject)->Add<Arrow>();
    // Lets the arrow have its OnStart, without which it gets no physics steps.
    Engine::RunFrame(0.001f);
    Time::SetScale(0.5f);
    for (const int rate : {15, 60}) {
        // At 15 frames a second these are 150 frames, at 60 they are 600. Both make 10 real
        // seconds and, at half speed, 5 scaled ones; the tolerance leaves room for a step that
        // falls into the next round.
        arrow->m_Way = arrow->m_Seconds = 0;
        for (int frame = 0; frame < 10 * rate; ++frame)
            Engine::RunFrame(1.0f / float(rate));
        EXPECT_NEAR(arrow->m_Way, 5, 0.03) << rate;
        EXPECT_NEAR(arrow->m_Seconds, 10, 0.06) << rate;
        EXPECT_FLOAT_EQ(Time::Delta(), 0.5f / float(rate));
    }
}

TEST_F(FrameTest, PauseStopsFramesAndQuitComesBeforeTheEnd)
{
    (new SceneObject("a"))->Add<Tracer>();
    Engine::RunFrame(0.001f);
    TakeTrace();
    Map pause, resume, facts;
    pause["at"] = 0.1, pause["pause"] = true;
    resume["at"] = 0.3, resume["pause"] = false;
    facts["events"] = List{pause, resume};
    EXPECT_EQ(Facts::Apply(facts), "");
    // The frames stand at about 0.1, 0.2 and 0.3 seconds: the first takes the pause, the second
    // finds nothing due, the third resumes without an "a.frame".
    for (const char* expected : {"a.pause ", "", "a.resume "}) {
        Engine::RunFrame(0.1f);
        EXPECT_EQ(TakeTrace(), expected);
    }
    Engine::RunFrame(0.001f);
    EXPECT_TRUE(TakeTrace().ends_with("a.frame a.late "));
    Application::Terminate(3);
    EXPECT_EQ(Engine::Stop(), 3);
    EXPECT_EQ(TakeTrace(), "a.quit a.disable a.destroy ");
}

TEST_F(FrameTest, AComponentThatIsSwitchedOftenIsNotListedAsOftenForRareCallbacks)
{
    auto* tracer = (new SceneObject("row"))->Add<Tracer>();
    const auto holdersAfterAWhile = [&] {
        // 40 frames are more than the 32 between two sweeps, so at least one sweep falls into
        // them.
        for (int frame = 0; frame < 40; ++frame)
            Engine::RunFrame();
        return tracer->Holders();
    };
    const int before = holdersAfterAWhile();
    // Enables the component 50 times and leaves it enabled, as it was before.
    for (int i = 0; i < 100; ++i)
        tracer->SetEnabled(i % 2 == 1);
    EXPECT_EQ(holdersAfterAWhile(), before);
}

} // namespace
} // namespace tessel
