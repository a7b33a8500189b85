// A frame of actors with three playing layers of material animation, beside writing the same values by hand.
#include "engine/assets/register.h"
#include "engine/render/register.h"
#include "engine/scene/engine.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "src/effects/material/material_animation.h"

#include <benchmark/benchmark.h>

using namespace tessel;

namespace {

// Times a frame in which each actor's MaterialAnimation plays three looping clips at once, and a
// frame after which a plain loop reads a curve and sets the same properties itself. Stage holds
// the engine for both: it starts it, makes the renderers and stops it at the end. Both loops call
// Frame::Run, so they differ in how the values reach the renderers, and both close with Finish.
constexpr int kSlots = 2;
constexpr float kFrame = 0.016f;
constexpr std::array kProperties{"_Dissolve", "_Rim", "_Glow"}; // one a layer

// The engine, and that many actors with a renderer each.
struct Stage {
    explicit Stage(int64_t actors)
    {
        Engine::Start({.m_VirtualClock = true});
        RegisterAssets();
        RegisterRender();
        // One material fills both slots and is shared by all the renderers.
        const std::vector<Ref<Material>> materials(kSlots, new Material(new Shader));
        while (actors-- > 0)
            m_Renderers.emplace_back((new SceneObject)->Add<SkinnedRenderer>())->SetSharedMaterials(materials);
    }
    ~Stage() { Engine::Stop(); }

    void Finish(benchmark::State& state) const
    {
        // Looks at the last slot of the last renderer alone, and at the number of its properties,
        // not at their values.
        if (m_Renderers.back()->Properties(kSlots - 1).Entries().size() != kProperties.size())
            state.SkipWithError("the values did not arrive");
        // An item is one actor in one frame: 1,000 iterations with 200 actors count as 200,000.
        state.SetItemsProcessed(state.iterations() * state.range(0));
    }

    std::vector<Renderer*> m_Renderers;
};

MaterialAnimationClip* LoopOf(const char* property)
{
    MaterialAnimationClip::PropertyBlock block;
    block.propertyName = property;
    block.blockType = MaterialAnimationClip::BlockType::Float;
    block.floatCurve = Curve::Linear(0, 0, 1, 1);
    auto* clip = new MaterialAnimationClip;
    // Looping keeps every layer at work however many iterations the library chooses.
    clip->wrapMode = MaterialAnimationClip::ClipWrapMode::Loop;
    clip->AddPropertyBlock("All", block);
    return clip;
}

void ActorsWithThreeLayers(benchmark::State& state)
{
    const Stage stage(state.range(0));
    for (Renderer* renderer : stage.m_Renderers)
        renderer->GetOwner()->Add<MaterialAnimation>();
    for (size_t layer = 0; layer < kProperties.size(); ++layer) {
        // One clip a layer serves all actors; only the players are separate.
        MaterialAnimationClip* clip = LoopOf(kProperties[layer]);
        for (Renderer* renderer : stage.m_Renderers) {
            auto* player = renderer->GetOwner()->Get<MaterialAnimation>();
            player->AddClip(clip, kProperties[layer]);
            // Each clip gets a layer of its own, so the three play side by side.
            player->Play(kProperties[layer], static_cast<int>(layer));
        }
    }
    for (auto _ : state)
        Frame::Run(kFrame);
    stage.Finish(state);
}
BENCHMARK(ActorsWithThreeLayers)->Arg(20)->Arg(200)->Unit(benchmark::kMicrosecond);

void ActorsWrittenByHand(benchmark::State& state)
{
    const Stage stage(state.range(0));
    // The names are converted before the loop, so that this is not timed.
    const std::vector<PropertyName> names(kProperties.begin(), kProperties.end());
    const Curve curve = Curve::Linear(0, 0, 1, 1);
    PropertyBlock block;
    float time = 0;
    for (auto _ : state) {
        Frame::Run(kFrame);
        // Keeps the time within the curve's one second: 0.992 + 0.016 goes on at 0.008.
        time = Repeat(time + kFrame, 1);
        // The curve is read again for every renderer though the values are equal, so that each
        // actor costs three readings and two SetProperties.
        for (Renderer* renderer : stage.m_Renderers) {
            for (PropertyName name : names)
                block.Set(name, curve.At(time));
            for (int slot = 0; slot < kSlots; ++slot)
                renderer->SetProperties(block, slot);
        }
    }
    stage.Finish(state);
}
BENCHMARK(ActorsWrittenByHand)->Arg(20)->Arg(200)->Unit(benchmark::kMicrosecond);

} // namespace
