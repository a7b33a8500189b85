// The boot component. It brings up every service in a fixed order, survives scene changes, and from then on is the one
// that steps the managers in each frame: first until the hot update is ready, then with the scripts.
//
// The boot scene holds it beside the TaskManager; the program registers everything before the scene is loaded.
#pragma once
#include "engine/data/date_time.h"
#include "engine/scene/component.h"
#include "src/app/app_config.h"
#include "src/app/i_game_main.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

class BeforeHotUpdateAbstract;

class GameMain : public tessel::Component, public IGameMain {
public:
    static GameMain* Instance() { return static_cast<GameMain*>(IGameMain::Instance()); }

    GameMain();
    ~GameMain() override;

    EGameStartType Type = EGameStartType::Normal; // set in the boot scene

    AppConfig* appConfig() override { return m_AppConfig.get(); }
    EGameMainState State() const override { return m_State; }
    bool GetOffline() override;
    void SwitchToCheckHotUpdateState() override;
    void SpeedStatistics() override;
    const std::string& Failure() const { return m_Failure; } // why the state is Error

    static int64_t GetUnixTimestamp(tessel::DateTime date); // whole seconds; the date is of the device's time zone
    void ClearLocalDBWhenFirstStart(); // when there is no download folder yet; the start-up does not do it

    void OnStart() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnPhysicsStep() override;
    void OnPause(bool pauseStatus) override;
    void OnFocus(bool hasFocus) override;
    void OnQuit() override;
    void OnDestroy() override;

private:
    bool StartServices(); // false: the state is Error
    bool Fail(const std::string& reason);
    void SetState(EGameMainState state);
    void SetUpLog();
    bool CheckEdition(); // the configuration must be made for this package
    void LogCommandLineArgs();
    void SetOffline();
    void TellScriptsOfQuit(); // once
    void StepState();
    void WaitForScripts();
    void Guard(const char* step,
               const std::function<void()>& work); // an exception is logged once, and the frame goes on
    // A line with the seconds since the last one, while speed statistics are on.
    void Note(const char* pattern);

    EGameMainState m_State = EGameMainState::Invalid;
    std::string m_Failure;
    std::unique_ptr<AppConfig> m_AppConfig;
    std::optional<int64_t> m_Watch; // nanoseconds of the clock at the last line; until the scripts run
    std::unique_ptr<BeforeHotUpdateAbstract> m_BeforeHotUpdate; // the login screens, when they come first
    bool m_Offline = false;
    bool m_StaticState = false;                      // the first frame has begun
    bool m_AreScriptsTold = false;                   // of the quit
    std::map<std::string, std::string> m_LastErrors; // by step
};

void DescribeGameMain();
