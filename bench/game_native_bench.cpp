// What the publisher's panels cost: a scrolling frame of a long list beside a short one, and the plugin's start beside
// a bare machine that runs the same scripts.
#include "engine/core/log.h"
#include "engine/lua/lua_state.h"
#include "engine/ui/text.h"
#include "src/gamenative/game_native_test_base.h"
#include "src/gamenative/orrinvale.h"
#include "src/gamenative/widgets/waterfall_scroll_view_helper.h"

#include <benchmark/benchmark.h>

#include <filesystem>

using namespace tessel;

namespace {

// Times a scrolled frame of a waterfall list, the way of the plugin from Init to its GN_READY
// event, and a bare Lua machine that is given the same scripts. The files read here fill the
// folder that Client starts the engine on, and their Lua part is what the bare machine loads. Each
// benchmark keeps a Client for its whole run, and set-up and closing stay outside the timed loops.
std::vector<SourceFile> Panels()
{
    return Content::ReadFolder(ContentPath("gamenative"), "gamenative");
}

struct Client {
    Client()
    {
        Engine::Start({.m_Package = m_Phone.Package(), .m_Storage = m_Phone.Storage(), .m_VirtualClock = true});
        Log::s_Print = false;
        RegisterWhatPanelsNeed();
    }
    ~Client() { Engine::Stop(); }

    // As a member it exists before the constructor's body hands its paths to the engine, and it is
    // still there when the destructor stops the engine.
    GameFolder m_Phone{Panels()};
};

void ScrollingFrame(benchmark::State& state)
{
    const Client client;
    SceneObject* object = ShowTemplate(R"({ "rect": {}, "components": [ { "type": "Canvas" } ], "children": [
        { "rect": { "SizeDelta": [300, 450] }, "components": [ { "type": "WaterfallScrollViewHelper" },
            { "type": "ScrollRect", "Content": { "ref": "List/Content", "type": "UiTransform" } } ], "name": "List",
          "children": [ { "name": "Container_pool", "rect": {} },
            { "name": "Content", "rect": { "AnchorMin": [0.5, 1], "AnchorMax": [0.5, 1], "Pivot": [0.5, 1] } },
            { "name": "itemTemplate", "rect": {}, "components": [ { "type": "Text" } ] } ] } ] })");
    auto* list = object->GetInChildren<WaterfallScrollViewHelper>();
    UiTransform* content = object->GetInChildren<ScrollRect>()->GetContent();
    const int rows = int(state.range(0));
    int filled = 0;
    // Called for each row that has to show another number; the counter tells how often the list
    // does so.
    list->SetItemFillDelegate([&](SceneObject* row, int number) {
        row->Get<Text>()->SetText(ToUtf16("Row " + std::to_string(number)));
        ++filled;
    });
    list->SetItemCount(rows);
    list->Fill();
    float offset = 0, step = 50;
    for (auto _ : state) {
        // Turns round at both ends, counting 100 for a row and 450 for the view: 100 rows reach
        // 9,550 and then go back. A step of 50 is half a row.
        if (offset + step < 0 || offset + step > float(rows) * 100 - 450)
            step = -step;
        content->SetAnchoredPosition({0, offset += step});
        Engine::RunFrame();
    }
    // The rows of the first Fill are in this average too, which matters little after many
    // iterations.
    state.counters["rows filled"] = benchmark::Counter(filled, benchmark::Counter::kAvgIterations);
    // Counts row objects by their texts, less the one of itemTemplate itself. Comparing 100 rows
    // with 10,000 shows whether the objects grow with the list.
    state.counters["objects"] = double(object->AllInChildren<Text>(true).size() - 1);
}
BENCHMARK(ScrollingFrame)->Arg(100)->Arg(10'000)->Unit(benchmark::kMicrosecond);

void InitToReady(benchmark::State& state)
{
    const Client client;
    bool ready = false;
    // Registered once for all iterations; the flag is what the loop looks at.
    Orrinvale::AddOVEventObserver(
        [&](const OVBaseEventResult& event) { ready = event.ovEventType == OVEventType::GN_READY; });
    for (auto _ : state) {
        Orrinvale::Init("https://panels.example", {}, {Font::Find(Font::kBuiltin)}, false);
        Engine::RunFrame();
        state.PauseTiming();
        // Reads the flag and clears it in one step, so every start has to report its own event,
        // within the single frame after Init.
        if (!std::exchange(ready, false))
            state.SkipWithError("the plugin did not start");
        Orrinvale::Close();
        // Gives the closing a frame of its own, untimed, before the next Init.
        Engine::RunFrame();
        state.ResumeTiming();
    }
}
// What it does beyond the bare machine is mostly exporting its classes, then the SDK's reports, then opening bundles.
BENCHMARK(InitToReady)->Unit(benchmark::kMicrosecond);

// No bundles, classes, reports or log: whatever the scripts ask of their host is a function that does nothing.
void BareMachineWithTheSameScripts(benchmark::State& state)
{
    const Client client;
    std::vector<SourceFile> scripts = Panels();
    std::erase_if(scripts, [](const SourceFile& file) { return !file.m_Path.ends_with(".lua"); });
    for (auto _ : state) {
        auto lua = std::make_unique<LuaState>(Lua53());
        // Compiles each script and puts it where require looks first, under the file name without
        // folder and ending: "gamenative/orrinvale.lua" becomes "orrinvale". Only what the two
        // require calls below reach is also run.
        for (const SourceFile& script : scripts)
            lua->SetGlobal("package.preload." + std::filesystem::path(script.m_Path).stem().string(),
                           lua->Load(script.m_Bytes, script.m_Path));
        lua->Run(R"(local idle = setmetatable({}, { __index = function() return function() end end })
                    QOVAGameNative, QOVA = idle, { QOVAAPI = idle }
                    require "GameNativeMain" require "orrinvale")",
                 "=bench");
        state.PauseTiming();
        // Taking the machine down is kept out of the time.
        lua.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(BareMachineWithTheSameScripts)->Unit(benchmark::kMicrosecond);

} // namespace
