// Owner of the game's script machine: makes it, runs the launch script in it, and hands the scripts what happens each
// frame and to the application. Everything else reaches the scripts through it. Main thread only.
//
// An error of a handler leaves the call that ran it.
#pragma once
#include "engine/lua/lua_state.h"
#include "engine/scene/transform.h"
#include "src/app/i_game_main.h"
#include "src/base/lifetime/singleton.h"
#include "src/luahost/call_lua_wrapper.h"

class ScriptManager : public BaseUtil::ASingleton<ScriptManager> {
public:
    tessel::Transform* Root() const { return m_Root.Get(); } // parent of what scripts and their loaders make
    void SetRoot(tessel::Transform* root);
    EGameStartType GameStartType = EGameStartType::Normal;

    // Makes the machine, or a new one when scripts changed. Throws, and leaves none, when the launch script fails.
    void CreateLuaState(bool needReload);
    void DestroyLuaState(); // after the scripts' own handler for it
    void Dispose() override;
    tessel::LuaState* GetLuaState() { return m_LuaState.get(); } // none before it is made and after its end
    // A global function, also one inside tables: "StringTable.Get". None while no scripts run; none, with a debug line,
    // when they have no such function.
    static tessel::Script GetFunction(const std::string& name);
    static tessel::Script FindShowException();               // "Log.showexception"; none while no scripts run
    CallLuaWrapper* GetCallLua() { return m_callLua.get(); } // none until the first launch script has run

    void Update(float e, float unscaledE, float timeMS, float unscaledTimeMS); // all in milliseconds
    void LateUpdate() { Call(m_LateUpdate); }
    void FixedUpdate(float e) { Call(m_FixedUpdate, e); }
    void OnApplicationPause(bool pauseStatus) { Call(m_Pause, pauseStatus); }
    void OnApplicationFocus(bool hasFocus) { Call(m_Focus, hasFocus); }
    void OnApplicationQuit() { Call(m_Quit); }
    void OnMonitor() { Call(m_Monitor); }

    // In place of the one before; none leaves it.
    void RegisterUpdate(tessel::Script func) { Register(m_Update, std::move(func)); }
    void RegisterLateUpdate(tessel::Script func) { Register(m_LateUpdate, std::move(func)); }
    void RegisterFixedUpdate(tessel::Script func) { Register(m_FixedUpdate, std::move(func)); }
    void RegisterPause(tessel::Script func) { Register(m_Pause, std::move(func)); }
    void RegisterFocus(tessel::Script func) { Register(m_Focus, std::move(func)); }
    void RegisterQuit(tessel::Script func) { Register(m_Quit, std::move(func)); }
    void RegisterLuaDestroy(tessel::Script func) { Register(m_OnLuaDestroy, std::move(func)); }
    void RegisterMonitor(tessel::Script func) { Register(m_Monitor, std::move(func)); }

    // The scripts' module "Profiler", by hand while debugging.
    void AttachProfiler();
    void DetachProfiler();

private:
    friend class BaseUtil::NonPublicCtor<ScriptManager>;
    ScriptManager() = default;

    void CreateLuaState();
    void RunLaunchScript();
    static bool IsThere(const tessel::Script& script) { return script && script->Alive(); } // its machine has not ended
    static void Register(tessel::Script& handler, tessel::Script func)
    {
        if (IsThere(func))
            handler = std::move(func);
    }
    template <class... A>
    static void Call(tessel::Script handler, const A&... arguments) // by value: it may be replaced while it runs
    {
        if (IsThere(handler))
            handler->Invoke<void>(arguments...);
    }

    tessel::Ref<tessel::Transform> m_Root;
    std::unique_ptr<tessel::LuaState> m_LuaState;
    tessel::Script m_Update, m_LateUpdate, m_FixedUpdate, m_Pause, m_Focus, m_Quit, m_OnLuaDestroy, m_Monitor;
    std::unique_ptr<CallLuaWrapper> m_callLua;
    tessel::Script m_profiler; // the module's table while it is attached
};
