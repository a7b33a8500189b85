// What the ground costs when nothing happens: log calls below the level, suspended tasks, idle components.
#include "engine/scene/engine.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"

#include <benchmark/benchmark.h>

using namespace tessel;

namespace {

// Measures things that should cost next to nothing: a debug message below the log level, and
// frames with many components or with many suspended tasks. The log test passes a function that
// would build the text and fails if it was ever called. The frame tests fill the engine, run one
// frame untimed and then time Frame::Run alone.
void LogBelowTheLevel(benchmark::State& state)
{
    LogWrapper::SetLevel(LogWrapper::Level::Error);
    int n = 0;
    for (auto _ : state)
        LogWrapper::LogDebug([&] { return "never built " + std::to_string(++n); });
    if (n)
        state.SkipWithError("a text was built");
}
BENCHMARK(LogBelowTheLevel);

struct Idle : Component {};
struct Busy : Component {
    void OnFrame() override { ++m_Frames; }
    int m_Frames = 0;
};

template <class T>
void FrameWithComponents(benchmark::State& state)
{
    Engine::Start({.m_VirtualClock = true});
    for (int i = 0; i < state.range(0); ++i)
        (new SceneObject)->Add<T>();
    Engine::RunFrame();
    for (auto _ : state)
        Frame::Run(0.016f);
    Engine::Stop();
}
// The run with 0 objects is the bare frame, to be subtracted from the others.
BENCHMARK(FrameWithComponents<Idle>)->Arg(0)->Arg(10'000)->Unit(benchmark::kMicrosecond);
BENCHMARK(FrameWithComponents<Busy>)->Arg(10'000)->Unit(benchmark::kMicrosecond);

Routine Sleeps()
{
    // Nothing here wakes the task again, so it stays suspended through the timed frames.
    co_await TaskManager::Instance()->CurTask()->Suspend();
}

void FrameWithSuspendedTasks(benchmark::State& state)
{
    Engine::Start({.m_VirtualClock = true});
    auto* manager = (new SceneObject)->Add<TaskManager>();
    for (int i = 0; i < state.range(0); ++i)
        manager->StartTask(Sleeps());
    Engine::RunFrame();
    for (auto _ : state)
        Frame::Run(0.016f);
    Engine::Stop();
}
BENCHMARK(FrameWithSuspendedTasks)->Arg(10'000)->Unit(benchmark::kMicrosecond);

} // namespace
