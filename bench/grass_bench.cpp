// Hiding the grass under 200 buildings among 100,000 plants: with the search tree beside the walk over all blocks, and
// the longest step of each beside its budget.
#include "engine/scene/engine.h"
#include "tests/fixtures/grass_field.h"

#include <benchmark/benchmark.h>

using namespace tessel;

namespace {

// Lets the grass tool hide the plants under 200 buildings step by step and notes the steps, the
// longest one and the plants left. An update of the building areas starts each pass, and
// CalBuildingAreasCulling is then called until the tool says it is done. The seed is set before
// planting and building, so that both variants start alike.
void HideGrass(benchmark::State& state, bool withTree)
{
    // The steps are timed with Time::SinceStart, so the clock has to be the real one.
    Engine::Start({.m_VirtualClock = false});
    Random::Seed(1);
    auto* grass = GrassField::Plant({GrassField::Kind(50, 40)});
    grass->useSearchInfo = withTree;
    for (int building = 0; building < 200; ++building)
        GrassField::Build(GrassField::RandomBox(500, 15));

    double longest = 0, steps = 0, left = 0;
    for (auto _ : state) {
        BuildingAreaUtility::Instance().UpdateBuildingAreaForGrassTool();
        // The count starts again with each iteration, so the last pass is reported, while the
        // longest step is kept over all of them.
        for (steps = 0; grass->IsCullingBuildingAreas(); ++steps) {
            const double began = Time::SinceStart();
            grass->CalBuildingAreasCulling();
            longest = std::max(longest, Time::SinceStart() - began);
        }
    }
    for (const Grass::BlockData& block : grass->GetTreeBlocks()[0].blockDatas)
        left += block.drawSize;
    state.counters["plants left"] = left;
    state.counters["steps"] = steps;
    state.counters["longest ms"] = longest * 1000;
    state.counters["budget ms"] = (withTree ? grass->buildingAreaUpdateTime : GrassTool::kBlockWalkSeconds) * 1000;
    Engine::Stop();
}
BENCHMARK_CAPTURE(HideGrass, SearchTree, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(HideGrass, WalkOverAllBlocks, false)->Unit(benchmark::kMillisecond);

} // namespace
