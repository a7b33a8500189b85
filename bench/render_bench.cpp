// Culling beside a plain loop over the same boxes (aim: linear in their number), and finding a shader among few and
// many assets (aim: flat).
#include "engine/assets/register.h"
#include "engine/render/camera.h"
#include "engine/render/register.h"
#include "engine/render/renderer.h"
#include "engine/scene/engine.h"
#include "engine/scene/scene_object.h"

#include <benchmark/benchmark.h>

using namespace tessel;

namespace {

// Sets up an engine with a camera and a chosen number of cubes, and times culling against a bare
// loop over the same boxes. Stage puts the cubes at seeded random places and records their boxes,
// so both benchmarks see the same scene; its destructor stops the engine before the next stage
// starts it again. The shader search takes a stage without cubes and fills it with named assets
// instead.
struct Stage {
    explicit Stage(int64_t cubes)
    {
        Engine::Start({.m_VirtualClock = true});
        RegisterAssets();
        RegisterRender();
        m_Camera = (new SceneObject("Camera"))->Add<Camera>();
        Random::Seed(1);
        while (cubes-- > 0) {
            SceneObject* cube = MakePrimitive(Mesh::Cube());
            cube->GetTransform()->SetPosition(
                {Random::Range(-100.0f, 100.0f), Random::Range(-20.0f, 20.0f), Random::Range(-100.0f, 100.0f)});
            // Read after the cube has been placed, since the box follows the transform.
            m_Boxes.push_back(cube->Get<Renderer>()->GetBounds());
        }
    }
    ~Stage() { Engine::Stop(); }

    Camera* m_Camera;
    std::vector<Bounds> m_Boxes;
};

// A whole pass, in which every renderer's box is computed anew from its transform.
void CullRenderers(benchmark::State& state)
{
    Stage stage(state.range(0));
    for (auto _ : state)
        stage.m_Camera->Render();
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(CullRenderers)->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);

void PlainLoopOverBoxes(benchmark::State& state)
{
    Stage stage(state.range(0));
    // Taken once, as the camera stands still, so that the loop holds nothing but the box tests.
    const Frustum frustum = stage.m_Camera->GetFrustum();
    for (auto _ : state) {
        int seen = 0;
        for (const Bounds& box : stage.m_Boxes)
            seen += IsInside(frustum, box);
        benchmark::DoNotOptimize(seen);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(PlainLoopOverBoxes)->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);

void FindShaderAmongAssets(benchmark::State& state)
{
    Stage stage(0);
    // One asset in ten is a shader: 10 among 100, 5,000 among 50,000. Number 50 is a shader and
    // exists at both sizes.
    for (int64_t i = 0; i < state.range(0); ++i)
        (i % 10 == 0 ? static_cast<Asset*>(new Shader) : new Material)->SetName("K4V/Asset" + std::to_string(i));
    const std::string name = "K4V/Asset50";
    for (auto _ : state)
        if (!Shader::Find(name))
            state.SkipWithError("the shader was not found");
}
BENCHMARK(FindShaderAmongAssets)->Arg(100)->Arg(50000);

} // namespace
