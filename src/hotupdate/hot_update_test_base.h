// A phone with a real application package against the makers' servers on this machine: the whole hot update without the
// boot component.
#pragma once
#include "engine/assets/register.h"
#include "engine/render/register.h"
#include "engine/scene/engine.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/scenes.h"
#include "engine/scene/time.h"
#include "engine/ui/register.h"
#include "src/app/app_above.h"
#include "src/app/app_config.h"
#include "src/app/game_immortal.h"
#include "src/app/i_game_main.h"
#include "src/base/tasks/task_manager.h"
#include "src/hotupdate/download/download_test_base.h"
#include "src/hotupdate/hot_update_manager.h"
#include "src/hotupdate/k4v_patch_manager.h"
#include "src/hotupdate/register.h"
#include "src/net/message/net_center.h"
#include "src/net/message/net_message_factory.h"
#include "src/resource/resource_manager.h"
#include "src/ui/core/input/ui_event_trigger_listener.h"
#include "src/ui/text/register.h"
#include "tests/fixtures/game_folder.h"
#include "tests/fixtures/launch_sources.h"
#include "tools/publisher/publisher.h"

// Acts as the test fixture and as the game's main object at once, so the hot update gets its
// configuration and state from here. A test moves the program with Until or Logs, which run frames
// until something holds, and follows the phases by the lines collected in m_Log.
class HotUpdateTest : public testing::Test, public IGameMain {
protected:
    // The publisher is built on the phone folder's server part, so m_Phone must stay declared
    // before it.
    explicit HotUpdateTest(std::vector<SourceFile> sources) : m_Phone(std::move(sources)), m_Publisher(m_Phone.Server())
    {
        // Configuration and log sink come before Start, so that both are in place for whatever the
        // program reads or writes while it comes up.
        Configure({{"TMPLoginSwitch", "false"}});
        Hear(BaseUtil::LogHelper::LogError);
        Start();
    }
    ~HotUpdateTest() override
    {
        // The program stops while the sinks still work. They must be cleared afterwards, because
        // they hold this object and would write into a destroyed log.
        Stop();
        BaseUtil::LogHelper::LogError.Clear();
        BaseUtil::LogHelper::LogInfo.Clear();
        BaseUtil::LogHelper::LogDebug.Clear();
    }

    void Hear(BaseUtil::LogHelper::Sinks& level)
    {
        // The level's former sinks are dropped, so its lines go only into m_Log, and calling this
        // twice does not double them.
        level.Clear();
        level.Add([this](std::string_view line) {
            std::lock_guard lock(m_LogLock); // the network's thread writes, too
            m_Log += std::string(line) + "\n";
        });
    }
    void HearReports() // in the log, until the program stops
    {
        GameImmortal::Instance();
        Hear(BaseUtil::LogHelper::LogInfo);
    }

    void Configure(decltype(AppConfigInfo::GameConfig) gameConfig)
    {
        AppConfigInfo info;
        // Sends the version query to the publisher on this machine.
        info.BulletinConfig = {{"here", "127.0.0.1", m_Publisher.VersionPort()}};
        info.GameConfig = std::move(gameConfig);
        info.CustomReportEvent = std::vector<CustomReportEventInfo>{{"HotUpdate", 4}, {"Login", 4}};
        info.EnableReportEvent = false;
        // Replaces the old object, so a pointer that appConfig gave out earlier is no longer
        // valid.
        m_Config = std::make_unique<AppConfig>(std::move(info));
    }
    // A void method of its own because ASSERT macros return from the function they stand in, which
    // a constructor does not allow. Together with Stop it restarts the program on the same phone
    // folder, so a test can see what survives on disk.
    void Start() // the program
    {
        ASSERT_EQ(tessel::Engine::Start(
                      {.m_Package = m_Phone.Package(), .m_Storage = m_Phone.Storage(), .m_VirtualClock = true}),
                  "");
        tessel::Log::s_Print = false;
        tessel::RegisterAssets();
        tessel::RegisterRender();
        tessel::RegisterUi();
        RegisterUiText();
        RegisterHotUpdate();
        // Set before the managers start, so that they already find a main object.
        s_Instance = this;
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::Running;
        BaseUtil::SingletonManager::OnApplicationStart();
        (new tessel::SceneObject("Boot"))->Add<TaskManager>();
        BaseUtil::MessageRegister::RegisterEvents();
        g_AppAbove.m_LocalAppVersion = [] { return ResourceManager::Instance()->LocalAppVersion(); };
        K4vPatchManager::Instance();
        ASSERT_TRUE(ResourceManager::Instance()->Init());
        BaseUtil::NetCenter::Instance()->Init();
    }
    // Puts the global state back as well, since the next start in the same process would otherwise
    // inherit it.
    void Stop()
    {
        tessel::Engine::Stop();
        BaseUtil::SingletonManager::OnApplicationQuit();
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::NotStarted;
        s_Instance = nullptr;
        g_AppAbove = {};
        ResourceConfig::s_ManifestNoSave = false;
        tessel::Log::s_Print = true;
    }

    // The game's clock goes `m_Speed` times as fast as the real one: the servers need real time to answer.
    void Frame()
    {
        const auto now = std::chrono::steady_clock::now();
        const float passed = std::chrono::duration<float>(now - std::exchange(m_Last, now)).count();
        // The cap keeps a slow moment from becoming a huge step: 0.25 s of real time at speed 10
        // moves the game by 1 s, not 2.5 s.
        tessel::Engine::RunFrame(std::min(passed, 0.1f) * m_Speed);
        BaseUtil::NetCenter::Instance()->Update(BaseUtil::TimeHelper::RunTicks());
        // Delta is in seconds, while the hot update counts in milliseconds.
        HotUpdateManager::Instance()->Update(tessel::Time::Delta() * 1000);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    template <class F>
    ::testing::AssertionResult Until(F condition)
    {
        // Real time, whatever m_Speed is. On a timeout the failure message carries the log
        // collected so far.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end)
                return ::testing::AssertionFailure() << m_Log;
            Frame();
        }
        return ::testing::AssertionSuccess();
    }
    ::testing::AssertionResult Logs(const std::string& text) // up to there
    {
        // The lock is released before each frame, as the frame itself may write lines and would
        // otherwise block on it.
        auto result = Until([&] {
            std::lock_guard lock(m_LogLock);
            return m_Log.find(text) != m_Log.npos;
        });
        std::lock_guard lock(m_LogLock);
        // Cuts the log just behind the text found, so the next call matches only what comes later
        // and a test can check the order of phases.
        m_Log.erase(0, std::min(m_Log.size(), m_Log.find(text) + text.size()));
        return result;
    }
    void Click(const char* button) // of the launch screen's box
    {
        auto* owner = tessel::Scenes::Find(std::string("LaunchUI/MessageBox/ButtonGroup/") + button);
        ASSERT_TRUE(owner) << "no box is shown";
        // Calls the listener directly, without going through touch input.
        UIEventTriggerListener::Get(owner)->onClick(owner);
    }
    bool IsFinished() const { return HotUpdateManager::Instance()->State() == HotUpdate::HotUpdateState::Finish; }

    AppConfig* appConfig() override { return m_Config.get(); }
    // Already the state that Prepare asks for, so the switch below has nothing to do.
    EGameMainState State() const override { return EGameMainState::CheckHotUpdate; }
    bool GetOffline() override { return m_Offline; }
    void SwitchToCheckHotUpdateState() override {}
    void SpeedStatistics() override {}

    GameFolder m_Phone;
    Publisher m_Publisher;
    std::unique_ptr<AppConfig> m_Config;
    bool m_Offline = false;
    float m_Speed = 1;
    std::mutex m_LogLock; // guards the next one
    std::string m_Log;    // error lines, where the hot update writes its phases
    std::chrono::steady_clock::time_point m_Last = std::chrono::steady_clock::now();
};
