// What the tests of the Lua host share: a phone with scripts, put there by hand or packed, and what they write.
#pragma once
#include "engine/animation/register.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/testing/run_script.h"
#include "engine/ui/register.h"
#include "src/app/i_game_main.h"
#include "src/luahost/lua_script_loader.h"
#include "src/luahost/register.h"
#include "src/luahost/script_manager.h"
#include "src/resource/load_test_base.h"

// The fixture is itself the game main that the host finds through s_Instance, so no real
// application has to run.
class LuaHostTest : public LoadTest, public IGameMain {
protected:
    using Scripts = std::map<std::string, std::string>; // module → text

    LuaHostTest()
    {
        tessel::RegisterUi();
        tessel::RegisterAnimation();
        RegisterLuaHost();
        IGameMain::s_Instance = this;
        BaseUtil::LogHelper::LogDebug.Add([this](std::string_view line) { m_Debug += std::string(line) + "\n"; });
    }
    ~LuaHostTest() override
    {
        // The handler holds `this`, so it must be gone before the fixture is. Clear drops every
        // handler of LogDebug, not just this one.
        BaseUtil::LogHelper::LogDebug.Clear();
        IGameMain::s_Instance = nullptr;
    }

    // Writes the modules as loose files with names in lower case. A failed ASSERT_TRUE leaves only
    // this function: the test is marked as failed, but Launch still goes on.
    void PutByHand(Scripts scripts) // in place of those that were there
    {
        tessel::Files::DeleteFolder(ResourceConfig::ManualPath());
        // Adds an empty configuration only if the test brought none of its own.
        scripts.try_emplace("cfg_lod", "return {}");
        for (auto& [name, text] : scripts)
            ASSERT_TRUE(
                tessel::Files::WriteAtomic(ResourceConfig::ManualPath() + "/" + tessel::Lower(name) + ".lua", text));
        ASSERT_TRUE(Manager().StartUp());
    }
    void Pack(Scripts scripts) // once
    {
        scripts.try_emplace("cfg_lod", "return {}");
        std::vector<SourceFile> files;
        // Names keep their case here, unlike in PutByHand.
        for (auto& [name, text] : scripts)
            files.push_back({"lua/" + name + ".lua", text});
        Install(files);
    }
    // Runs the launch script; the error, or what the global "result" holds.
    std::string Launch(const std::string& text, Scripts others = {})
    {
        // Replaces a module "launch" that `others` may already hold.
        others["launch"] = text;
        PutByHand(others);
        return Launch();
    }
    static std::string Launch()
    {
        // An exception becomes the returned text, so a test can compare success and failure with
        // the same expectation.
        try {
            Host().CreateLuaState(true);
            return Result();
        } catch (const std::exception& error) {
            return error.what();
        }
    }
    static ScriptManager& Host() { return *ScriptManager::Instance(); }
    static tessel::LuaState& Lua() { return *Host().GetLuaState(); }
    static std::string Run(const std::string& code) { return tessel::RunScript(Lua(), code); }
    static std::string ErrorOf(const std::string& code) { return tessel::ErrorOf(Lua(), code); }
    static std::string Result() { return tessel::Json::Write(Lua().Global("result")); }
    // Empties the buffer as it reads: each call returns the lines since the last one.
    std::string TakeDebug() { return std::exchange(m_Debug, ""); }

    AppConfig* appConfig() override { return nullptr; }
    // Fixed, so the host sees the state in which Lua is updated for the whole test.
    EGameMainState State() const override { return EGameMainState::UpdateLua; }
    bool GetOffline() override { return false; }
    void SwitchToCheckHotUpdateState() override {}
    void SpeedStatistics() override {}

    std::string m_Debug;
};
