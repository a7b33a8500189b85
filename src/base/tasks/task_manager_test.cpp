/*
 * Checks the task manager by stepping the engine by hand: the tests start small routines, call
 * Frame as often as they need and compare s_TaskTrace, to which the routines append as they go.
 * The fixture starts an engine with a virtual clock and a fresh manager for each test and stops it
 * afterwards, so ids begin at 0 and no task is carried over.
 */
#include "src/base/tasks/task_manager.h"

#include "engine/core/log.h"
#include "engine/scene/engine.h"
#include "engine/scene/scene_object.h"

#include <gtest/gtest.h>

#include <stdexcept>

using tessel::NextFrame;
using tessel::Routine;

namespace {

std::string s_TaskTrace;

class TaskTest : public testing::Test {
protected:
    TaskTest()
    {
        tessel::Engine::Start({.m_VirtualClock = true});
        m_Manager = (new tessel::SceneObject("boot"))->Add<TaskManager>();
        s_TaskTrace.clear();
        // Fails throws on purpose and StepOnce logs it; the destructor turns printing on again.
        tessel::Log::s_Print = false;
    }
    ~TaskTest() override
    {
        tessel::Engine::Stop();
        tessel::Log::s_Print = true;
    }
    static void Frame() { tessel::Engine::RunFrame(); }
    TaskManager* m_Manager;
};

// Writes once at the start and once more after each of the frames; with 0 it ends in its first
// step.
Routine Write(std::string text, int frames = 0)
{
    s_TaskTrace += text;
    for (int i = 0; i < frames; ++i) {
        co_await NextFrame{};
        s_TaskTrace += text;
    }
}
Routine Nested()
{
    s_TaskTrace += TaskManager::Instance()->CurTask() ? "(" : "?";
    co_await Write("a");
    co_await Write("b", 1);
    s_TaskTrace += ")";
}
Routine Suspends(int times)
{
    for (int i = 0; i < times; ++i) {
        co_await TaskManager::Instance()->CurTask()->Suspend();
        s_TaskTrace += "r";
    }
}

TEST_F(TaskTest, CanBeSuspendedFromOutside)
{
    const int32_t id = m_Manager->StartTask(Write("a", 1));
    // The task waits for the next frame here; that wait ends, but the second a must not follow
    // before the resume.
    m_Manager->SuspendTask(id);
    for (int i = 0; i < 3; ++i)
        Frame();
    EXPECT_EQ(s_TaskTrace, "a");
    m_Manager->ResumeTask(id);
    Frame();
    EXPECT_EQ(s_TaskTrace, "aa");
}

TEST_F(TaskTest, RunsItsFirstStepInsideTheCall)
{
    EXPECT_EQ(m_Manager->StartTask(Write("x")), -1);
    EXPECT_EQ(m_Manager->TaskCount(), 0);
    // The finished x has used up id 0.
    EXPECT_EQ(m_Manager->StartTask(Write("y", 3)), 1);
    for (const char* trace : {"xyy", "xyyy"}) {
        Frame();
        EXPECT_EQ(s_TaskTrace, trace);
        EXPECT_EQ(m_Manager->TaskCount(), 1);
    }
    // The third wait ends here; the last y and the end of the routine come in one step.
    Frame();
    EXPECT_EQ(m_Manager->TaskCount(), 0);
    m_Manager->m_seq = INT32_MAX;
    EXPECT_EQ(m_Manager->StartTask(Write("z", 1)), INT32_MAX);
    EXPECT_EQ(m_Manager->StartTask(Write("z", 1)), 0);
}

TEST_F(TaskTest, NestedRoutinesGoOnInTheSameFrame)
{
    m_Manager->StartTask(Nested());
    // The first Write waits for nothing, so the second starts in the same step.
    EXPECT_EQ(s_TaskTrace, "(ab");
    EXPECT_EQ(m_Manager->CurTask(), nullptr);
    Frame();
    EXPECT_EQ(s_TaskTrace, "(abb)");
}

TEST_F(TaskTest, SuspendedTasksWaitForTheirResume)
{
    const int32_t id = m_Manager->StartTask(Suspends(2));
    for (int i = 0; i < 5; ++i)
        Frame();
    EXPECT_EQ(s_TaskTrace, "");
    m_Manager->ResumeTask(id);
    // No task has this id; the call must do nothing.
    m_Manager->ResumeTask(id + 7);
    Frame();
    EXPECT_EQ(s_TaskTrace, "r");
    std::string finished;
    m_Manager->FindTask(id)->SetFinishCallback([&](int32_t which) { finished = std::to_string(which); });
    // Stopped in its second suspension, so no further r is written but the callback still runs.
    m_Manager->FindTask(id)->Stop();
    Frame();
    EXPECT_EQ(finished, "0");
    EXPECT_EQ(s_TaskTrace, "r");
    EXPECT_EQ(m_Manager->TaskCount(), 0);
}

Routine AnsweredAtOnce()
{
    auto task = TaskManager::Instance()->CurTask();
    TaskManager::Instance()->ResumeTask(task->Id()); // the reply is there before the task suspends
    co_await task->Suspend();
    s_TaskTrace += "answered";
}

TEST_F(TaskTest, AResumeDuringTheFirstStepIsNotLost)
{
    EXPECT_EQ(m_Manager->StartTask(AnsweredAtOnce()), -1);
    EXPECT_EQ(s_TaskTrace, "answered");
}

Routine Fails()
{
    co_await NextFrame{};
    throw std::runtime_error("no server");
}
Routine Joins(int32_t other)
{
    co_await TaskManager::Instance()->CurTask()->Join(other);
    s_TaskTrace += "joined";
}
Routine Sleeps()
{
    co_await tessel::Seconds(100);
    s_TaskTrace += "never";
}

TEST_F(TaskTest, AFailedStepStillRunsTheFinishSteps)
{
    const int32_t failing = m_Manager->StartTask(Fails());
    m_Manager->StartTask(Joins(failing));
    m_Manager->FindTask(failing)->SetFinishCallback([&](int32_t) { s_TaskTrace += "finished,"; });
    // The first frame brings the throw, and the second leaves the joiner time to go on.
    Frame(), Frame();
    EXPECT_EQ(s_TaskTrace, "finished,joined");
    EXPECT_EQ(m_Manager->TaskCount(), 0);
    EXPECT_EQ(m_Manager->StartTask(Joins(12345)), -1); // nobody to wait for
}

TEST_F(TaskTest, StopEndsALongWaitWithinAFrame)
{
    const int32_t id = m_Manager->StartTask(Sleeps());
    m_Manager->FindTask(id)->Stop();
    Frame();
    EXPECT_EQ(m_Manager->TaskCount(), 0);
}

TEST_F(TaskTest, AWaitingTaskEndsWithItsScheduler)
{
    // A weak pointer, because task and routine hold each other: it expires only if the manager's
    // end frees the routine.
    const std::weak_ptr<Task> task =
        m_Manager->FindTask(m_Manager->StartTask(Suspends(1))); // its routine holds the task
    tessel::Destroy(m_Manager);
    Frame();
    EXPECT_TRUE(task.expired());
}

} // namespace
