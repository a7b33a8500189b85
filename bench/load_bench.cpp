// What a load costs once its bundle is open, and the resource manager's frame step when nobody wants anything.
#include "engine/assets/register.h"
#include "engine/core/operation.h"
#include "engine/data/files.h"
#include "engine/scene/engine.h"
#include "engine/scene/scene_object.h"
#include "src/base/tasks/task_manager.h"
#include "src/resource/register.h"
#include "src/resource/resource_manager.h"
#include "tests/fixtures/game_folder.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

namespace {

// A running client with one open bundle.
class Client {
public:
    // The order matters: the engine and the boot phase come before the singletons, and the asset
    // and resource types are registered before the manager starts. Ten frames then let the
    // start-up run before anything is loaded.
    Client()
    {
        tessel::Log::s_Print = false;
        tessel::Engine::Start({.m_Package = m_Phone.Package(), .m_Storage = m_Phone.Storage(), .m_VirtualClock = true});
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::Running;
        BaseUtil::SingletonManager::OnApplicationStart();
        tessel::RegisterAssets();
        RegisterResource();
        (new tessel::SceneObject("Boot"))->Add<TaskManager>();
        m_Manager = ResourceManager::Instance();
        m_Manager->StartUp();
        for (int frame = 0; frame < 10; ++frame)
            tessel::Engine::RunFrame();
        tessel::StopBackground(); // start-up cleans the disk there
        // Both requests are held for the client's lifetime, so their assets stay in memory and the
        // benchmarks measure no reading from the bundle.
        m_Held = m_Manager->SyncLoadAsset("note.txt", LoadType::Text);
        m_HeldView = m_Manager->SyncLoadAsset("view.prefab", LoadType::SceneObject);
    }
    ~Client()
    {
        // The requests are let go while the manager is still running; the rest is then taken down
        // with the engine last.
        m_Held = m_HeldView = nullptr;
        BaseUtil::SingletonManager::OnApplicationQuit();
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::NotStarted;
        tessel::Engine::Stop();
    }

    GameFolder m_Phone{{{"bundles/ui/note.txt", std::string(1000, 'x')},
                        {"bundles/ui/view.prefab", R"({ "name": "View", "children": [{ "name": "Title" }] })"}}};
    ResourceManager* m_Manager;
    ResRequestPtr m_Held, m_HeldView;
};

// Loads an asset that is already in memory and disposes of the request, over and over, and also
// reports how much the heap has grown.
void LoadAndDispose(benchmark::State& state, const char* name, LoadType loadType, bool isAsync)
{
    Client client;
    ResourceConfig::s_SpeedStatistics = false; // it keeps the time of every copy
    auto cycle = [&] {
        auto request = isAsync ? client.m_Manager->AsyncLoadAsset(name, loadType)
                               : client.m_Manager->SyncLoadAsset(name, loadType);
        // Even an asynchronous request must be ready at once, with no frame in between, because
        // the client holds the asset.
        if (!request->Ready())
            state.SkipWithError("it was not in memory");
        request->Dispose();
    };
    // 300 cycles with three frames let lists and caches reach their size, so that their first
    // growth is not taken for a leak.
    for (int warm = 1; warm <= 300; ++warm) {
        cycle();
        if (warm % 100 == 0)
            tessel::Engine::RunFrame(); // copies are freed at its end
    }
    // The bytes that malloc has handed out and not got back.
    const size_t before = mallinfo2().uordblks;
    int cycles = 0;
    for (auto _ : state) {
        cycle();
        if (++cycles % 100 == 0)
            tessel::Engine::RunFrame();
    }
    // The 10,000 iterations are a multiple of 100, so a frame has just freed the last copies when
    // the heap is read.
    state.counters["bytes left"] = double(mallinfo2().uordblks) - double(before);
    // The switch is static and would otherwise stay off for the benchmarks that follow.
    ResourceConfig::s_SpeedStatistics = true;
}
BENCHMARK_CAPTURE(LoadAndDispose, text, "note.txt", LoadType::Text, false)->Iterations(10'000);
BENCHMARK_CAPTURE(LoadAndDispose, text_async, "note.txt", LoadType::Text, true)->Iterations(10'000);
BENCHMARK_CAPTURE(LoadAndDispose, template, "view.prefab", LoadType::SceneObject, true)->Iterations(10'000);

// For comparison: the same bytes straight from the disk's cache, and a copy of two objects.
void ReadFile(benchmark::State& state)
{
    Client client;
    const std::string path = client.m_Phone.Storage() + "/note.txt";
    tessel::Files::WriteAtomic(path, std::string(1000, 'x'));
    for (auto _ : state)
        benchmark::DoNotOptimize(tessel::Files::Read(path));
}
BENCHMARK(ReadFile);

void CloneObject(benchmark::State& state)
{
    Client client;
    int copies = 0;
    for (auto _ : state) {
        // Destroyed copies wait for a frame, so one runs after every 100; its time is part of the
        // result, spread over those copies.
        tessel::Destroy(tessel::Clone(*client.m_HeldView->ObjAs<tessel::SceneObject>()));
        if (++copies % 100 == 0)
            tessel::Engine::RunFrame();
    }
}
BENCHMARK(CloneObject);

void IdleFrameStep(benchmark::State& state)
{
    // All start-up work is done and no new request is made, so Update finds nothing to do.
    Client client;
    for (auto _ : state)
        client.m_Manager->Update(0);
}
BENCHMARK(IdleFrameStep);

} // namespace
