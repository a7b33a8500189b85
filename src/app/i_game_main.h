// The boot component as the folders below it know it, and what it shares with them.
#pragma once
#include <cstdint>

class AppConfig;

enum class EGameMainState : int32_t { Invalid, Error, Inited, CheckHotUpdate, UpdateLua, Quitting };

enum class EGameStartType : int32_t {
    Normal,
    UITest,
    ResourceTest,
    StoryViewer,
    SkillEditor,
    BattleSmokingTest,
    StoryViewer3D
};

struct IGameMain {
    static IGameMain* Instance() { return s_Instance; } // none before the start-up begins and after the end

    virtual AppConfig* appConfig() = 0; // none until it is read
    virtual EGameMainState State() const = 0;
    virtual bool GetOffline() = 0;                  // single-player mode, decided at the start; logs it
    virtual void SwitchToCheckHotUpdateState() = 0; // back to waiting for the hot update, also while scripts run
    virtual void SpeedStatistics() = 0; // ResourceConfig::s_SpeedStatistics was switched on: begin to measure

    inline static IGameMain* s_Instance = nullptr;

protected:
    ~IGameMain() = default;
};

struct GlobalData {
    inline static bool bApplicationQuit = false; // everything is going: components need not tidy up one by one
};
