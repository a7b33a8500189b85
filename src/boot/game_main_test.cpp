/*
 * These tests run the real client in a temporary game folder with a virtual clock and step it
 * frame by frame. Install builds the folder and the boot scene, StateAfter runs frames and returns
 * the state of the boot component. That component starts only in the first frame, so a test
 * changes the package name, the version or the stored data between the two calls. The switch for
 * the hot update is global and outlives a test, so the tests that turn it off turn it on again.
 */
#include "src/boot/game_main.h"

#include "engine/core/log.h"
#include "engine/data/files.h"
#include "engine/data/json.h"
#include "engine/device/application.h"
#include "engine/device/facts.h"
#include "engine/scene/engine.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/scenes.h"
#include "src/app/app_above.h"
#include "src/app/local_db.h"
#include "src/app/storage_config.h"
#include "src/base/lifetime/singleton.h"
#include "src/base/tasks/task_manager.h"
#include "src/boot/register.h"
#include "src/resource/settings/hot_update_config.h"
#include "tests/fixtures/game_folder.h"
#include "tests/fixtures/launch_sources.h"

#include <gtest/gtest.h>

namespace {

class GameMainTest : public testing::Test {
protected:
    // Many cases provoke errors on purpose, and these would otherwise fill the output of the
    // tests.
    GameMainTest() { tessel::Log::s_Print = false; }
    ~GameMainTest() override
    {
        // The body of the destructor runs before the members go, so the engine has stopped before
        // m_Phone and its folder disappear.
        tessel::Engine::Stop();
        tessel::Log::s_Print = true;
    }

    // The engine, the client and a boot scene; the component starts in the next frame.
    void Install(const std::string& config = "{}", std::vector<SourceFile> sources = {})
    {
        sources.push_back({"app_config.json", config});
        m_Phone.emplace(sources);
        SwitchOn();
    }
    void SwitchOn()
    {
        // An ASSERT leaves only this function, not the test that called it, and needs one that
        // returns void.
        ASSERT_EQ(tessel::Engine::Start(
                      {.m_Package = m_Phone->Package(), .m_Storage = m_Phone->Storage(), .m_VirtualClock = true}),
                  "");
        RegisterClient();
        auto* boot = new tessel::SceneObject("Boot");
        // GameMain refuses to start without a TaskManager, so both go on the same object.
        boot->Add<TaskManager>();
        m_Main = boot->Add<GameMain>();
    }
    EGameMainState StateAfter(int frames)
    {
        // With 0 no frame runs and the state is just read. m_Main must still be alive, so this is
        // not for use after Engine::Stop.
        while (frames-- > 0)
            tessel::Engine::RunFrame();
        return m_Main->State();
    }

    std::optional<GameFolder> m_Phone;
    tessel::Ref<GameMain> m_Main;
};

TEST_F(GameMainTest, StartsAndWaitsForTheHotUpdate)
{
    Install();
    EXPECT_EQ(m_Main->State(), EGameMainState::Invalid);
    // One frame is enough: OnStart reaches Inited, and the OnFrame of the same frame goes on to
    // CheckHotUpdate.
    EXPECT_EQ(StateAfter(1), EGameMainState::CheckHotUpdate);
    EXPECT_EQ(GameMain::Instance(), m_Main.Get());
    EXPECT_TRUE(tessel::Application::GetRunInBackground());
}

TEST_F(GameMainTest, SecondBootComponentsChangeNothing)
{
    Install();
    StateAfter(2);
    const int singletons = BaseUtil::SingletonManager::SingletonsCount();
    // With 0 the second component is destroyed before its OnStart, with 2 after it has switched
    // itself off. In both cases its OnDestroy must see that s_Instance is another and leave the
    // singletons alone.
    for (const int frames : {0, 2}) {
        auto* second = new tessel::SceneObject("Second");
        second->Add<TaskManager>();
        second->Add<GameMain>();
        StateAfter(frames);
        tessel::DestroyNow(second);
        EXPECT_EQ(StateAfter(2), EGameMainState::CheckHotUpdate);
        EXPECT_EQ(GameMain::Instance(), m_Main.Get());
        EXPECT_TRUE(TaskManager::Instance());
        EXPECT_EQ(BaseUtil::SingletonManager::SingletonsCount(), singletons);
    }
}

TEST_F(GameMainTest, QuitEndsEverythingAndLeavesRoomForAnotherStart)
{
    for (int run = 0; run < 2; ++run) {
        // The second round keeps the folder of the first and only starts the engine again, as a
        // phone would.
        run ? SwitchOn() : Install();
        EXPECT_EQ(StateAfter(2), EGameMainState::CheckHotUpdate);
        // The first round finds 0, the second finds the 1 that the first has set. The value can
        // only have come through the engine's own save at the quit.
        EXPECT_EQ(tessel::Preferences::GetInt("runs"), run);
        tessel::Preferences::Set("runs", run + 1); // without a save of its own
        tessel::Application::Terminate(5);
        bool isTold = false; // while everything is still there
        // The assignment is meant: the loop goes on only while the quit is wanted. Were the wish
        // not visible in the callback, it would return false and isTold would stay false.
        EXPECT_EQ(tessel::Engine::Run([&] { return isTold = tessel::Application::WantsToQuit(); }), 5);
        EXPECT_TRUE(isTold);
        // A new start needs all of this: no old instance, no singleton left over, and a phase that
        // has left Running.
        EXPECT_EQ(GameMain::Instance(), nullptr);
        EXPECT_EQ(BaseUtil::SingletonManager::SingletonsCount(), 0);
        EXPECT_EQ(BaseUtil::BootProbe::s_Phase, BaseUtil::BootPhase::Quitting);
    }
}

TEST_F(GameMainTest, ScreensEndBeforeTheManagersTheyLeanOn)
{
    const auto sources = LaunchSources(
        {{"bundles/shop_ui/Shop.prefab", R"({ "name": "Shop", "components": [{ "type": "UiTransform" }] })"},
         {"lua/cfg_lod.lua", "return {}"},
         {"lua/launch.lua", R"(
            shop = UIHelper.GetGameObject("Shop.prefab")
            AppLuaProxy.OnQuit(function() -- too late for a load, and no reason to crash
                GameObjectHelper.CreateEmpty("late", nil):Add("EffectLoader"):AsyncLoadEffect("Glow")
            end)
         )"}});
    for (const bool isUpdated : {false, true}) { // the launch screen waits for a server; a script has opened a shop
        // Without a hot update nothing has to be fetched, so the scripts run within three frames.
        // With it the client still waits after three, with the launch screen open.
        HotUpdate::HotUpdateConfig::EnableHotUpdate(!isUpdated);
        std::string warnings;
        BaseUtil::LogHelper::Sinks::Handler sink([&](std::string_view line) { warnings += std::string(line) + "\n"; });
        BaseUtil::LogHelper::LogWarning.Add(sink);
        Install("{}", sources);
        // A release build without a configured level logs at "None". This must be set before the
        // first frame, because SetUpLog reads it there.
        tessel::Facts::Now().Application.DevelopmentBuild = true; // so that its log speaks
        EXPECT_EQ(StateAfter(3), isUpdated ? EGameMainState::UpdateLua : EGameMainState::CheckHotUpdate);
        EXPECT_TRUE(tessel::Scenes::Find(isUpdated ? "Shop" : "LaunchUI"));
        // Ends the engine without a request to quit. It also has to come before the next Install,
        // which replaces the folder.
        tessel::Engine::Stop();
        // The sink writes into a string of this round, so it must be gone before the round ends.
        BaseUtil::LogHelper::LogWarning.Remove(sink);
        EXPECT_EQ(warnings.find("Release Resource"), std::string::npos) << warnings;
        // LogCommandLineArgs writes this warning at each start. If it is missing, the check above
        // has passed only because the sink heard nothing.
        EXPECT_NE(warnings.find("CommandLine"), std::string::npos) << "nobody listened";
    }
    HotUpdate::HotUpdateConfig::EnableHotUpdate(true);
}

TEST_F(GameMainTest, ScriptsHearOfTheFrameThePhoneAndTheEnd)
{
    HotUpdate::HotUpdateConfig::EnableHotUpdate(false);
    // Each call adds its name to heard and stores the whole text. withAllStored passes the call on
    // only if the file on disk already holds everything heard so far, so a missing "pause" or
    // "quit" in the result means that the engine saved too late.
    Install("{}", LaunchSources({{"lua/cfg_lod.lua", "return {}"}, {"lua/launch.lua", R"(
        local heard = ""
        local function note(name)
            return function(flag)
                heard = heard .. name .. (type(flag) == "boolean" and " " .. tostring(flag) or "") .. ", "
                Preferences.SetString("heard", heard)
            end
        end
        local function withAllStored(handler) -- the phone may end the game while it works
            return function(flag)
                local file = io.open(Application.PersistentPath .. "/../preferences.json")
                if file:read("*a"):find(heard, 1, true) then handler(flag) end
            end
        end
        AppLuaProxy.OnUpdate(note("update"))
        AppLuaProxy.OnLateUpdate(note("late"))
        AppLuaProxy.OnPause(withAllStored(note("pause")))
        AppLuaProxy.OnFocus(note("focus"))
        SceneObject.New("Shop")
        AppLuaProxy.OnQuit(withAllStored(function() note("quit from " .. Scenes.Find("Shop").Name)() end))
    )"}}));
    // The first frame starts the client, the second the scripts.
    ASSERT_EQ(StateAfter(2), EGameMainState::UpdateLua);
    const auto stored = [&] { // what is there for the next start if the phone ends the game now
        // Read again from the file, so that a value which is only in memory does not count. The
        // script keeps its own copy in heard and is not disturbed.
        tessel::Preferences::Load(m_Phone->Storage() + "/preferences.json");
        return tessel::Preferences::GetString("heard");
    };
    const auto phone = [&](const char* event) {
        // An empty text means that the events were accepted. They are handled in the frame that
        // follows.
        EXPECT_EQ(tessel::Facts::Apply(*tessel::Json::Parse(event)->As<tessel::Map>()), "");
        StateAfter(1);
    };
    StateAfter(1);
    phone(R"({ "events": [ { "at": 0, "focus": false }, { "at": 0, "pause": true } ] })");
    // The first "late" belongs to the frame in which the scripts started: their Update had not run
    // yet. The frame after it gives "update, late".
    EXPECT_EQ(stored(), "late, update, late, focus false, pause true, ");
    phone(R"({ "events": [ { "at": 0, "pause": false }, { "at": 0, "focus": true } ] })");
    tessel::Engine::Stop();
    // The quit handler looks up Shop by name, so this also proves that the scripts are told before
    // their objects are destroyed.
    EXPECT_EQ(stored(), "late, update, late, focus false, pause true, pause false, focus true, quit from Shop, ");
    HotUpdate::HotUpdateConfig::EnableHotUpdate(true);
}

struct EditionCase {
    // The name becomes part of the test's name, where googletest takes only letters, digits and
    // underscores.
    const char *name, *package, *config;
    bool starts;
};
class GameMainEdition : public GameMainTest, public testing::WithParamInterface<EditionCase> {};

TEST_P(GameMainEdition, MustBeThatOfThePackage)
{
    Install(GetParam().config);
    // Install has not run a frame yet, so CheckEdition sees this name and not the one from the
    // folder.
    tessel::Facts::Now().Application.PackageId = GetParam().package;
    const EGameMainState state = GetParam().starts ? EGameMainState::CheckHotUpdate : EGameMainState::Error;
    EXPECT_EQ(StateAfter(3), state);
    m_Main->SwitchToCheckHotUpdateState(); // a query of the hot update that was still under way
    EXPECT_EQ(StateAfter(1), state);
    // Compares two truths: the reason names GameVersion exactly when the start had to fail.
    EXPECT_EQ(m_Main->Failure().find("GameVersion") != std::string::npos, !GetParam().starts);
}
// Neighbouring literals are joined, so GAME_VERSION("hmt") ends in "Value":"hmt"}]}. The argument
// must be a literal, not a variable.
#define GAME_VERSION(edition) R"({"GameConfig":[{"Key":"GameVersion","Value":")" edition R"("}]})"
// Absent shows that a configuration without the key counts as the edition of com.corvane.nalvora,
// Capital that the case of the letters matters.
INSTANTIATE_TEST_SUITE_P(Packages, GameMainEdition,
                         testing::Values(EditionCase{"Same", "com.pelmora.nalvorahmt", GAME_VERSION("hmt"), true},
                                         EditionCase{"Absent", "com.corvane.nalvora", "{}", true},
                                         EditionCase{"Other", "com.corvane.nalvora", GAME_VERSION("hmt"), false},
                                         EditionCase{"Capital", "com.ostrevo.nalvoraus", GAME_VERSION("USA"), false},
                                         EditionCase{"UnknownPackage", "com.corvane.test", GAME_VERSION("hmt"), true}),
                         [](const auto& c) { return std::string(c.param.name); });

TEST_F(GameMainTest, WithoutAConfigurationTheStartFailsAndNamesTheFile)
{
    Install();
    // The package holds a good configuration, but the damaged one in this folder is the one that
    // is read. The reason must name its path, so that whoever put it there can find it.
    const std::string byHand = StorageConfig::ManualPath() + "/app_config.json";
    tessel::Files::WriteAtomic(byHand, "{ damaged");
    EXPECT_EQ(StateAfter(3), EGameMainState::Error);
    EXPECT_NE(m_Main->Failure().find(byHand), std::string::npos);
}

struct OfflineCase {
    const char *name, *version, *singleTime;
    bool offline;
};
class GameMainOffline : public GameMainTest, public testing::WithParamInterface<OfflineCase> {};

TEST_P(GameMainOffline, BeginsAtItsMomentInOneVersion)
{
    Install();
    // SetOffline reads the version and the stored moment once, during the first frame, so both are
    // set before it.
    g_AppAbove.m_LocalAppVersion = [] { return GetParam().version; };
    LocalDB::SetString("SingleTime", GetParam().singleTime);
    StateAfter(1);
    EXPECT_EQ(m_Main->GetOffline(), GetParam().offline);
}
// NoNumber ends like Zero, because a text that cannot be read becomes 0. OtherText fails on the
// version, which must match as a whole.
INSTANTIATE_TEST_SUITE_P(Moments, GameMainOffline,
                         testing::Values(OfflineCase{"Past", "1.43.0", "1000000000", true},
                                         OfflineCase{"Future", "1.43.0", "99999999999", false},
                                         OfflineCase{"Zero", "1.43.0", "0", false},
                                         OfflineCase{"NoNumber", "1.43.0", "abc", false},
                                         OfflineCase{"OtherVersion", "1.43.1", "1000000000", false},
                                         OfflineCase{"OtherText", "1.43", "1000000000", false}),
                         [](const auto& c) { return std::string(c.param.name); });

} // namespace
