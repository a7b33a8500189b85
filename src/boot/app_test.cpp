/*
 * Checks App, the log, the terminal output and the debug overlays against a running engine, partly
 * from Lua and partly by captured text. The fixture starts the engine and describes the types;
 * tests that need scripts then make a LuaState of their own and export the types into it. Log
 * sinks and sound listeners are static, so the tests that add them also take them out again.
 */
#include "src/boot/app.h"

#include "engine/audio/media_log.h"
#include "engine/core/log.h"
#include "engine/lua/lua_state.h"
#include "engine/render/register.h"
#include "engine/scene/engine.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "engine/ui/debug_gui.h"
#include "engine/ui/register.h"
#include "src/app/register.h"
#include "src/base/log/log_wrapper.h"
#include "src/boot/debug_overlays.h"
#include "src/boot/terminal_log.h"
#include "src/boot/terminal_screen.h"
#include "src/luahost/lua_script_loader.h"

#include <gtest/gtest.h>

namespace {

// The engine lives exactly as long as one test, so time and scene objects start afresh for the
// next.
class AppTest : public testing::Test {
protected:
    // With the virtual clock, time advances by the step given to RunFrame, which makes frame rates
    // exact. Start returns an error text, empty on success. The check is an EXPECT because gtest's
    // ASSERT macros cannot be used in a constructor.
    AppTest()
    {
        EXPECT_EQ(tessel::Engine::Start({.m_VirtualClock = true}), "");
        tessel::RegisterRender();
        tessel::RegisterUi();
        RegisterApp();
        DescribeApp();
        DescribeDebugOverlays();
    }
    // Runs after the test body has ended, so a LuaState local to the test is gone before the
    // engine stops.
    ~AppTest() override { tessel::Engine::Stop(); }
    // Joins the labels into one text, which can be searched and also printed whole when a check
    // fails.
    static std::string Drawn()
    {
        std::string text;
        for (auto& item : tessel::DebugGui::Drawn())
            text += item.m_Text + "\n";
        return text;
    }
};

// The LuaState here is the test's own and not the ScriptManager's, which is why App.LuaMem is 0
// although a script is running.
TEST_F(AppTest, ScriptsReadFactsAndFigures)
{
    tessel::LuaState lua;
    lua.ExportAll();
    lua.Run(R"(
        assert(App.CMem > 0 and App.ProcessMem > 1000, "memory")
        assert(App.LuaMem == 0, "no game state yet")
        assert(App.TargetFrame == 60)
        App.TargetFrame = -1 -- as the device likes it
        assert(App.TargetFrame == 60)
        App.TargetFrame = 30
        assert(LodLevel.high ~= nil)
    )",
            "@test");
    EXPECT_EQ(tessel::Time::GetTargetRate(), 30);
}

// Counts how often the function `build` runs: LogInfo makes it 1, LogProf leaves it, LogKey makes
// it 2, hence "built 2" in the last entry. Args2Str puts a blank before each argument, so the
// entry made from a list begins with one.
TEST_F(AppTest, ScriptsLogTextsFunctionsAndLists)
{
    DescribeLog();
    std::string written;
    auto sink = BaseUtil::LogHelper::Sinks::Handler([&](std::string_view line) { written += std::string(line) + ";"; });
    BaseUtil::LogHelper::LogInfo.Add(sink);
    tessel::LuaState lua;
    lua.ExportAll();
    lua.Run(R"(
        local log, built = LogWrapper, 0
        local function build() built = built + 1 return "built " .. built end
        log.LogInfo("a text")
        log.LogInfo(build)
        log.LogInfo("camp", 7, nil, true)
        log.LogProf(build)                 -- its channel is off: nothing is built
        log.SetKey("camp", true)
        log.LogKey("camp", build)
        assert(built == 2 and log.Args2Str(1, "b") == " 1 b")
    )",
            "@test");
    BaseUtil::LogHelper::LogInfo.Remove(sink);
    LogWrapper::ResetKeys();
    EXPECT_EQ(written, "a text;built 1; camp 7 <null> True;[camp] built 2;");
}

// Both sides write to the same LogInfo channel, yet just the script's entry may reach the
// terminal. No frame is run, so the time stays at 0.0 s.
TEST_F(AppTest, TheTerminalShowsWhatScriptsPrintAndNothingElseThatIsWell)
{
    DescribeLog();
    tessel::LuaState lua;
    lua.ExportAll();
    LuaScriptLoader::OpenLibs(lua);
    testing::internal::CaptureStdout();
    ShowScriptsAndFaultsInTerminal();
    LogWrapper::LogInfo("the client's own");
    lua.Run("print('the shop', 'opens') LogWrapper.LogInfo('and sells')", "@test");
    const std::string shown = testing::internal::GetCapturedStdout();
    // The sinks, the entry listener and the print switch are static and would otherwise carry over
    // into later tests.
    for (auto* sinks :
         {&BaseUtil::LogHelper::LogTrace, &BaseUtil::LogHelper::LogDebug, &BaseUtil::LogHelper::LogInfo,
          &BaseUtil::LogHelper::LogWarning, &BaseUtil::LogHelper::LogError, &BaseUtil::LogHelper::LogFatal})
        sinks->Clear();
    tessel::Log::s_OnEntry.Clear();
    tessel::Log::s_Print = true;
    EXPECT_EQ(shown, "   0.0 s  > the shop opens\n   0.0 s  > and sells\n");
}

TEST_F(AppTest, OverlaysShowTheirLabels)
{
    (new tessel::SceneObject("fps"))->Add<ShowFPS>();
    (new tessel::SceneObject("check"))->Add<RefrenceChecker>();
    // 400 frames of 1/60 s are about 6.7 s, long enough for both the frame rate and the memory
    // lines to have been filled in.
    for (int i = 0; i < 400; ++i)
        tessel::Engine::RunFrame(1.0f / 60);
    const std::string text = Drawn();
    EXPECT_NE(text.find("FPS: 60.0"), std::string::npos) << text;
    EXPECT_NE(text.find("process: "), std::string::npos) << text;
    EXPECT_NE(text.find("性能分析"), std::string::npos) << text;
}

// A sound that starts at volume 0 is held back: "muted" is never told, and "song" is told at its
// first volume above 0 but not again at 0.2. The film is told at once despite its volume of 0, and
// loses its prefix up to the '@'.
TEST_F(AppTest, TheTerminalTellsASoundWhenItIsFirstHeard)
{
    using tessel::MediaLog, tessel::MediaRecord;
    TerminalScreen::TellSounds();
    testing::internal::CaptureStdout();
    MediaLog::Write(MediaRecord::Start, "click", 1);
    MediaLog::Write(MediaRecord::Start, "muted", 0);
    MediaLog::Write(MediaRecord::Start, "song", 0); // it fades in
    MediaLog::Write(MediaRecord::Volume, "song", 0.1f);
    MediaLog::Write(MediaRecord::Volume, "song", 0.2f);
    MediaLog::Write(MediaRecord::Start, "0a@intro.usme", 0); // still seen
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "   0.0 s  ♪ click\n   0.0 s  ♪ song\n   0.0 s  ♪ intro.usme, muted\n");
    MediaLog::s_OnRecord.Clear();
}

} // namespace
