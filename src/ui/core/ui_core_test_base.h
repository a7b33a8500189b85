// What the tests of this folder share: a running client with scripts, its log, and the templates of content/ui.
#pragma once
#include "engine/lua/lua_state.h"
#include "engine/testing/ui_test_base.h"
#include "src/base/boot_probe.h"
#include "src/base/log_helper.h"
#include "src/ui/core/register.h"

class UiCoreTest : public tessel::UiTest {
protected:
    UiCoreTest()
    {
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::Running;
        RegisterUiCore();
        BaseUtil::LogHelper::LogError = [this](std::string_view line) { m_Log += std::string(line) + "\n"; };
        m_Lua.emplace();
        m_Lua->ExportAll();
    }
    ~UiCoreTest() override { BaseUtil::LogHelper::LogError = nullptr; }

    // Runs scripts; what they return becomes text.
    std::string Run(const std::string& code)
    {
        tessel::List results = m_Lua->Run(code, "=test");
        return results.empty() ? "" : results[0].To<std::string>();
    }
    tessel::Script Table(const std::string& name) { return m_Lua->Global(name).To<tessel::Script>(); }
    std::string TakeLog() { return std::exchange(m_Log, ""); }

    std::string m_Log; // errors
    std::optional<tessel::LuaState> m_Lua;
};
