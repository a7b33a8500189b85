// Every screen of the boot, the login and the demonstration, and every kind of list.
#include "src/hotupdate/before_hot_update_logic.h"
#include "src/hotupdate/launch/hot_update_ui_cs_callback.h"
#include "src/login/login_lua_helper.h"
#include "src/login/screens/account/ui_login_register_or_forget.h"
#include "src/login/screens/ui_login_notice.h"
#include "src/login/screens/ui_login_protocol.h"
#include "tests/soak/soak_test_base.h"

using namespace tessel;

namespace {

using SoakScreens = Soak;

// Two screens lie one over the other, so the script closes twice at the end.
TEST_F(SoakScreens, TheCampWithItsChatAndTheRanking)
{
    ExpectNothingStays([this] {
        Opens("ChatPanel", [] { Run(R"(require("soak").open_camp())"); });
        Opens("List", [] { Run(R"(require("ranking").open())"); });
        Drag("List", {0, 300});
        // The pause and the quality changes of Interrupt meet the client while it is marked busy;
        // the mark is taken back before the screens close.
        Run(R"(require("screens").set_busy(true))");
        Interrupt();
        Run(R"(local screens = require "screens" screens.set_busy(false) screens.close() screens.close())");
    });
}

TEST_F(SoakScreens, TheDialogOverABlurWithIts3DView)
{
    ExpectNothingStays([this] {
        Opens("Greet", [] { Run(R"(require("soak").open_camp())"); });
        // The blur is looked for in the very frame that opens the dialog, so the opening is handed
        // over as the cause. Run beforehand, it would fall outside the recorded frame.
        ExpectDrawn({"blurCapture"}, [] { Run(R"(require("hero").open())"); });
        Run(R"(require("hero"):BlessOnClick())");
        Drag("Stage", {120, 0});
        // Records of the 3D view, a shadow map and the glowing body, show that it is drawing
        // before Interrupt disturbs it.
        ExpectDrawn({"ShadowMap Sun", "Draw hero_body -> .*_Glow"});
        Interrupt();
        Run(R"(require("hero"):LeaveOnClick() require("screens").close())");
    });
}

// All six lists are dragged before the script checks that each has moved, so a list that ignores
// its drag fails the round.
TEST_F(SoakScreens, EveryKindOfList)
{
    ExpectNothingStays([this] {
        Opens("Lists", [] { Run(R"(require("soak_lists").open())"); });
        for (const char* list : {"Plain", "Pages", "Snapping", "Grid", "Tower", "Map"})
            Drag(list, {0, 200});
        Run(R"(require("soak_lists").assert_all_moved())");
        Interrupt();
        Run(R"(require("soak").hide_all())"); // while they glide
    });
}

TEST_F(SoakScreens, TheBootUiWithItsBoxesAndTheServerPicker)
{
    // The picker is built anew in each round and ended by Dispose, with whatever boxes are open by
    // then.
    ExpectNothingStays([this] {
        BeforeHotUpdateLogic picker;
        Opens("UIBeforeHotUpdate", [&] { picker.Init(nullptr); });
        Opens("UIDemoCommonMessageBox", [] { Click("ButtonOK"); });
        Click("ButtonOK"); // agreed: a toast, and the next box
        // The exception's box is recognised by its text, two frames after it was asked for.
        ASSERT_TRUE(CSUI::UIManager::ShowException("It pushes that box aside."));
        Frames(2);
        ASSERT_TRUE(Shows("It pushes that box aside."));
        Interrupt();
        picker.Dispose();
    });
}

TEST_F(SoakScreens, TheLaunchScreen)
{
    // Answers to the screen's buttons that do nothing. They are declared outside the round because
    // each screen opened in it is handed a reference to them.
    struct NoActions : HotUpdate::ILaunchScreenActions {
        void RetryGetVersion() override {}
        void RetryDownload(bool) override {}
        void FirstAppProcessorRetryDownload() override {}
        void InstallApp(const std::string&) override {}
        void OpenStore() override {}
    } actions;
    ExpectNothingStays([&] {
        // Filled by the action that Opens runs and used only afterwards. The pointer is let go at
        // the end of each round, before the garbage is collected and the things are counted.
        std::shared_ptr<HotUpdate::HotUpdateUICSCallback> screen;
        Opens("LaunchUI", [&] { screen = HotUpdate::HotUpdateUICSCallback::Open(actions); });
        screen->OnHotupdateConfigProgressInfo(0.5f);
        // The box is still open during Interrupt and when the launch screen closes, so it has to
        // go along with that screen.
        Opens("MessageBox", [&] { screen->OnNoticeNotUseWifi(12, nullptr); });
        Interrupt();
        UILoginController::Instance()->CloseLaunchUI();
    });
}

class SoakLogin : public Soak {
protected:
    struct Screen {
        std::string m_Name;
        std::function<void()> m_Open;
    };

    // The event is captured by value, as the function is called long after By has returned.
    static Screen By(LoginEventType event, const std::string& name)
    {
        return {name, [event] { FireLoginEvent(event); }};
    }
    // Waits up to 20 frames of 0.3 seconds, 6 seconds of the engine's time, for the input lock to
    // lift. Screens opened under the lock would not be tested as a player meets them.
    void OpenLogin()
    {
        LoginLuaHelper::StartUI();
        ASSERT_TRUE(Appears("StartGameBtn"));
        for (int frame = 0; frame < 20 && IsLocked(); ++frame) // nobody answers for the notice
            Engine::RunFrame(0.3f);
        ASSERT_FALSE(IsLocked());
    }
    // The login is opened once, outside the rounds, so its own start is not measured. Each round
    // stacks the screens without closing any, and DestroyAll has to remove the whole stack, or the
    // first check of the next round fails. The names are those of the prefabs.
    void ExpectNothingStaysOf(const std::vector<Screen>& screens) // one over the other
    {
        ASSERT_NO_FATAL_FAILURE(OpenLogin());
        ExpectNothingStays([&] {
            for (const Screen& screen : screens) {
                ASSERT_FALSE(Find(screen.m_Name + ".prefab")) << screen.m_Name;
                screen.m_Open();
                ASSERT_TRUE(Find(screen.m_Name + ".prefab")) << screen.m_Name;
            }
            Frames(2);
            Interrupt();
            UILoginBase::DestroyAll();
        });
    }
};

// Here the login itself is part of the round: it is opened, plays its movie and is closed with all
// its screens. The first check fails if the button of an earlier login is still there.
TEST_F(SoakLogin, TheMainScreenUpToTheStartButtonAndItsMovie)
{
    ExpectNothingStays([this] {
        ASSERT_FALSE(Find("StartGameBtn"));
        ASSERT_NO_FATAL_FAILURE(OpenLogin());
        Click("PlayAudioBtn");
        Hears({"op.usme"});
        Interrupt();
        LoginLuaHelper::CloseAllUI();
    });
}

TEST_F(SoakLogin, TheScreensOfTheRoad)
{
    // Screens with an event are opened through it, the others directly, with the content that they
    // need.
    ExpectNothingStaysOf({
        By(LoginEventType::ShowSelectZone, "UILoginSelectZone"),
        By(LoginEventType::ShowBindUserDataConfirmUI, "UILoginTips"),
        {"UILoginProtocol", [] { UILoginBase::CreateUI<UILoginProtocol>()->SetProtocolType(true, nullptr); }},
        {"UINoticeBeforeLogin",
         [] { UILoginBase::CreateUI<UILoginNotice>()->SetMessage("News", "The camp is open."); }},
    });
}

TEST_F(SoakLogin, TheScreensOfTheAccount)
{
    // The registering screen is created directly and told which panel to show; the other two come
    // through their events.
    ExpectNothingStaysOf({
        By(LoginEventType::ShowChannel, "UILoginSelectChannel"),
        By(LoginEventType::DSRShowUI, "UILoginDeleteAcount"),
        {"UILoginRegisterOrForget", [] { UILoginBase::CreateUI<UILoginRegisterOrForget>()->SetPanelType(true); }},
    });
}

TEST_F(SoakLogin, TheScreensOfRegionAndAge)
{
    // All four open through events, so this list also covers the handlers that listen for them.
    ExpectNothingStaysOf({
        By(LoginEventType::ShowStateRegion, "UILoginSelectCountry"),
        By(LoginEventType::ShowKorea, "UILoginKorea"),
        By(LoginEventType::ShowAge, "UILoginEEA"),
        By(LoginEventType::ShowAuthMail, "UILoginParentMail"),
    });
}

} // namespace
