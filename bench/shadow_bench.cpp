// A frame with 1,000 casters of soft shadows beside one with 100 (aim: linear), and beside the same actors without.
#include "src/render/render_client_test_base.h"
#include "src/render/shadows/shadow_volume.h"
#include "src/render/shadows/volume_component.h"
#include "src/render/shadows/volume_shadow_manager.h"

#include <benchmark/benchmark.h>

using namespace tessel;

namespace {

// Times whole frames of a scene whose actors either carry a VolumeComponent or do not. The stage
// reuses the setup of the render tests and adds a camera, a sun and seeded actors that share one
// material, so the two variants differ only in the component.
struct Stage : RenderClientTest {
    Stage(int64_t actors, bool cast)
    {
        Start();
        MakeMainCamera()->GetTransform()->SetPosition({0, 5, -50});
        RenderLog::s_On = false;
        (new SceneObject("Sun"))->Add<K4V::ShadowVolume>()->GetTransform()->SetEuler({50, 30, 0});
        Material* skin = MakeMaterial(K4V::kActorShader, 2000, {"Main", "VolumeShadow"});
        Random::Seed(1);
        while (actors-- > 0) {
            Renderer* body = MakeCube("Actor", {Random::Range(-20.0f, 20.0f), 1, Random::Range(-20.0f, 20.0f)}, skin);
            if (cast)
                body->GetOwner()->Add<K4V::VolumeComponent>();
        }
    }
    // Google Test leaves this method pure virtual in its fixtures; the empty body lets Stage be
    // created as a plain object.
    void TestBody() override {}
};

void FrameWithActors(benchmark::State& state, bool cast)
{
    Stage stage(state.range(0), cast);
    for (auto _ : state)
        Engine::RunFrame();
    // Both sizes must end with 64 visible components, so 1,000 casters show no more shadows than
    // 100 do.
    if (cast && K4V::VolumeShadowManager::instance().visibleVolumeComponentsCount() != 64)
        state.SkipWithError("the atlas is not full");
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK_CAPTURE(FrameWithActors, Casting, true)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(FrameWithActors, Plain, false)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond);

} // namespace
