// What the client costs when nothing happens: from the engine's start to a boot component that waits for the hot
// update, and one idle frame of the started client. Beside each, the same with an engine that runs an empty scene.
#include "engine/core/log.h"
#include "engine/scene/engine.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "src/base/tasks/task_manager.h"
#include "src/boot/game_main.h"
#include "src/boot/register.h"
#include "tests/fixtures/game_folder.h"

#include <benchmark/benchmark.h>

using namespace tessel;

namespace {

GameFolder& Phone()
{
    static GameFolder s_Phone({{"app_config.json", "{}"}, {"lua/launch.lua", ""}});
    Log::s_Print = false;
    return s_Phone;
}

template <bool withClient>
void Start()
{
    Engine::Start({.m_Package = Phone().Package(), .m_Storage = Phone().Storage(), .m_VirtualClock = true});
    auto* boot = new SceneObject("Boot");
    if (withClient) {
        RegisterClient();
        boot->Add<TaskManager>();
        boot->Add<GameMain>();
    }
    Engine::RunFrame();
}

template <bool withClient>
void ColdStart(benchmark::State& state)
{
    for (auto _ : state) {
        Start<withClient>();
        state.PauseTiming();
        if (withClient && GameMain::Instance()->State() < EGameMainState::Inited)
            state.SkipWithError("the client did not start");
        Engine::Stop();
        state.ResumeTiming();
    }
}
BENCHMARK(ColdStart<false>)->Unit(benchmark::kMillisecond);
BENCHMARK(ColdStart<true>)->Unit(benchmark::kMillisecond);

template <bool withClient>
void IdleFrame(benchmark::State& state)
{
    Start<withClient>();
    for (int i = 0; i < 10; ++i)
        Engine::RunFrame();
    for (auto _ : state)
        Frame::Run(0.016f);
    Engine::Stop();
}
BENCHMARK(IdleFrame<false>);
BENCHMARK(IdleFrame<true>);

} // namespace
