// What screens cost: a tap on its whole way from the finger to the script, a view that opens and closes, and one walk
// over a large layout. Beside each stands what it cannot do without.
#include "bench/ui_engine.h"
#include "engine/assets/register.h"
#include "engine/device/input.h"
#include "engine/lua/lua_state.h"
#include "engine/render/register.h"
#include "engine/scene/engine.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "engine/ui/register.h"
#include "src/ui/core/register.h"
#include "src/ui/core/ui_view.h"

#include <benchmark/benchmark.h>

using namespace tessel;

namespace {

class Screen {
public:
    explicit Screen(int buttons)
    {
        Engine::Start({.m_VirtualClock = true});
        RegisterAssets();
        RegisterRender();
        RegisterUi();
        RegisterUiCore();
        m_Events = (new SceneObject("Events"))->Add<EventSystem>();
        m_Lua.emplace();
        m_Lua->ExportAll();
        m_Table = m_Lua
                      ->Run("clicks = 0 shop = setmetatable({}, { __index = function() return click end }) "
                            "click = function(self, go) clicks = clicks + 1 end return shop",
                            "=bench")[0]
                      .To<Script>();

        auto* canvas = new SceneObject("Canvas");
        canvas->Add<UiTransform>();
        canvas->Add<Canvas>();
        canvas->Add<Raycaster>();
        m_View = canvas->Add<UIView>();
        for (int i = 0; i < buttons; ++i) { // ten in a row
            auto* button = new SceneObject("button" + std::to_string(i));
            auto* rect = button->Add<UiTransform>();
            rect->SetParent(canvas->GetTransform(), false);
            rect->SetAnchoredPosition({(i % 10) * 100 - 450, (i / 10) * 100 - 450});
            rect->SetSizeDelta(Vec2(90));
            button->Add<Image>();
            m_View->m_onClickListeners.push_back({"", button});
        }
        Engine::RunFrame();
    }
    ~Screen()
    {
        m_Table = nullptr;
        m_Lua.reset();
        Engine::Stop();
    }

    EventSystem* m_Events;
    std::optional<LuaState> m_Lua;
    Script m_Table;
    UIView* m_View;
};

void ScriptCallAlone(benchmark::State& state)
{
    Screen screen(1);
    const Script click = screen.m_Lua->Global("click").To<Script>();
    for (auto _ : state)
        click->Invoke<void>(screen.m_Table, screen.m_View->GetOwner());
}
BENCHMARK(ScriptCallAlone);

// Ten thousand: raycast over 50 buttons, listener with its press animation, script.
void Clicks(benchmark::State& state)
{
    Screen screen(50);
    screen.m_View->SetShow(true, screen.m_Table);
    int wanted = 0;
    for (auto _ : state)
        for (int i = 0; i < 10'000; ++i, ++wanted) {
            // Always another button, so that no two make a double click.
            Input::PutTouch(0, {960 + (i % 10) * 100 - 450, 540 + (i / 10 % 5) * 100 - 450});
            Input::NewFrame();
            screen.m_Events->Process();
            Input::EndTouch(0);
            Input::NewFrame();
            screen.m_Events->Process();
        }
    if (screen.m_Lua->Global("clicks").To<int>() != wanted)
        state.SkipWithError("clicks were lost");
}
BENCHMARK(Clicks)->Unit(benchmark::kMillisecond);

void OpenAndCloseAView(benchmark::State& state)
{
    Screen screen(int(state.range(0)));
    for (auto _ : state) {
        screen.m_View->SetShow(true, screen.m_Table);
        screen.m_View->SetShow(false);
    }
}
BENCHMARK(OpenAndCloseAView)->Arg(0)->Arg(50)->Unit(benchmark::kMicrosecond);

// Ten thousand rectangles in a tree of fours: where each stands, from top to bottom.
void Layout(benchmark::State& state)
{
    Screen screen(0);
    std::vector<Transform*> all{screen.m_View->GetTransform()};
    for (size_t i = 0; all.size() < 10'000; ++i)
        for (int child = 0; child < 4; ++child) {
            auto* object = new SceneObject("Box");
            auto* rect = object->Add<UiTransform>();
            rect->SetParent(all[i], false);
            rect->SetAnchorMin({child * 0.25f, 0});
            rect->SetAnchorMax({child * 0.25f + 0.25f, 1});
            rect->SetSizeDelta(Vec2(-2));
            object->Add<Image>();
            all.push_back(rect);
        }
    for (auto _ : state)
        benchmark::DoNotOptimize(DrawnGraphics().size());
}
BENCHMARK(Layout)->Unit(benchmark::kMicrosecond);

// Whole frames of screens that nobody changes, 300 graphics on each, half of them stretched: at rest, and while a
// finger moves over them. Without a screen it is an empty frame.
void Frames(benchmark::State& state, bool isFingerMoving)
{
    UiEngine engine;
    (new SceneObject("Events"))->Add<EventSystem>();
    for (int screen = 0; screen < state.range(0); ++screen) {
        auto* canvas = new SceneObject("Canvas");
        canvas->Add<UiTransform>();
        canvas->Add<Raycaster>();
        canvas->Add<Canvas>()->SetWorldCamera((new SceneObject("Eye"))->Add<Camera>());
        for (int i = 0; i < 300; ++i) {
            auto* object = new SceneObject("Box");
            auto* rect = object->Add<UiTransform>();
            rect->SetParent(i % 10 == 0 ? canvas->GetTransform() : canvas->GetTransform()->Child(i / 10), false);
            if (i % 2 == 0) {
                rect->SetAnchorMin(Vec2(0.1f));
                rect->SetAnchorMax(Vec2(0.9f));
            }
            object->Add<Image>();
        }
    }
    float x = 0;
    for (auto _ : state) {
        if (isFingerMoving)
            Input::PutTouch(0, {x = std::fmod(x + 7, 1900.0f), 500});
        Engine::RunFrame();
    }
}
BENCHMARK_CAPTURE(Frames, AtRest, false)->Arg(0)->Arg(1)->Arg(5)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Frames, FingerMoves, true)->Arg(0)->Arg(1)->Arg(5)->Unit(benchmark::kMicrosecond);

// As many products of matrices, which is the least that another engine would do.
void MatrixProductsAlone(benchmark::State& state)
{
    std::vector<Matrix> places(10'001, Matrix(1.0001f));
    for (auto _ : state) {
        for (size_t i = 1; i < places.size(); ++i)
            places[i] = places[i / 4] * places[i];
        benchmark::DoNotOptimize(places.data());
    }
}
BENCHMARK(MatrixProductsAlone)->Unit(benchmark::kMicrosecond);

} // namespace
