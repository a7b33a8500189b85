// The publisher's panels, and the ends of both script machines in the middle of their work.
#include "src/gamenative/orrinvale.h"
#include "src/gamenative/runtime/qova_game_native.h"
#include "src/luahost/script_manager.h"
#include "tests/soak/soak_test_base.h"

namespace {

// The global "furthest" keeps the highest row number that the list has asked to fill, out of 500.
// The tests read it to see whether the list scrolled, and look for "waterfall" to tell an old
// script state from a new one.
constexpr const char* kOpenWaterfall = R"(
    waterfall = { module = "Soak", name = "Waterfall", panel = "waterfall", bundle = "soak" }
    function waterfall.show(part)
        local list = part("Falls", "WaterfallScrollViewHelper")
        list:SetItemFillDelegate(function(row, number) furthest = math.max(furthest, number) end)
        list.ItemCount, furthest = 500, 0
        list:Fill()
    end
    require("panels").open(waterfall))";

class SoakMachines : public Soak {
protected:
    // A twentieth of the rounds but at least 2: 200 rounds give 10 restarts, 30 give 2.
    static int Restarts() { return std::max(2, Rounds() / 20); }

    // The first assertion also checks the round before: its panels have to be gone before new ones
    // open.
    void OpenPanels()
    {
        ASSERT_FALSE(Find("auth_copy") || Find("account_setting_copy") || Find("Falls"));
        Orrinvale::OpenLoginPanel();
        Orrinvale::OpenAccountCenter();
        Frames(3);
        RunInPanels(kOpenWaterfall);
        Frames(3);
        ASSERT_TRUE(Find("auth_copy") && Find("account_setting_copy") && Find("Falls")) << m_Log;
    }
};

TEST_F(SoakMachines, ThePublishersPanelsAndTheirWaterfall)
{
    StartPanels();
    ExpectNothingStays([this] {
        ASSERT_NO_FATAL_FAILURE(OpenPanels());
        // The drag has to bring up rows beyond those filled at the start, or the list never moved.
        RunInPanels("before = furthest");
        Drag("Falls", {0, 400});
        RunInPanels("assert(furthest > before)");
        Interrupt();
        RunInPanels(R"(for _, window in ipairs { waterfall, (require "auth_window"), (require "account_window") } do
                           require("panels").close(window)
                       end)");
    });
}

TEST_F(SoakMachines, RestartsOfTheSecondOneUnderItsPanels)
{
    StartPanels();
    // The machine is restarted with its panels open. That "waterfall" is gone proves the state
    // new, and the second OpenPanels proves that the old panels went with the old state.
    // StartPanels then closes the second set in the same way, which the next round relies on.
    const auto round = [this] {
        ASSERT_NO_FATAL_FAILURE(OpenPanels());
        QOVAGameNative::RestartLuaVM(); // as its native side asks for
        Frames(4);
        RunInPanels("assert(not waterfall)");
        ASSERT_NO_FATAL_FAILURE(OpenPanels());
        Interrupt();
        StartPanels(); // as the game does it
    };
    ExpectNothingStays(round, Restarts());
}

TEST_F(SoakMachines, NewScriptStatesUnderScreensListsEffectsAndAMovie)
{
    // Screens, lists, effects, listeners and a movie are all alive when their script state is
    // replaced. Opens fails in the next round if CampHero outlived its state.
    const auto round = [this] {
        Opens("CampHero", [] {
            Run(R"(local soak = require "soak"
                   soak.open_camp() require("ranking").open() require("hero").open() require("soak_lists").open()
                   soak.show("Actor") soak.show("Blurs")
                   local function hear() end -- and nobody takes it back
                   Scenes.OnLoaded = Scenes.OnLoaded + hear
                   Orrinvale.AddOVEventObserver(hear) QOVA.QOVAAPI.AddAuthResultObserver(hear)
                   soak.show("Cinema"):GetInChildren("UIVideoPlayer"):PlayMovie("soak_scene.usme", true, true, print, print))");
        });
        Hears({"soak_scene.usme"});
        Interrupt();
        ScriptManager::Instance()->CreateLuaState(true);
        // An unloaded module shows that the state is new. Loading it again leaves the state as
        // SetUp did.
        Run(R"(assert(not package.loaded.soak) require "soak")");
    };
    ExpectNothingStays(round, Restarts());
}

} // namespace
