// What the tests of this folder share: a running engine with an empty storage folder, and a boot component that holds
// what the test gives it.
#pragma once
#include "engine/assets/pack_file.h"
#include "engine/core/log.h"
#include "engine/data/files.h"
#include "engine/device/android.h"
#include "engine/device/application.h"
#include "engine/device/facts.h"
#include "engine/scene/engine.h"
#include "src/app/app_above.h"
#include "src/app/app_config.h"
#include "src/app/i_game_main.h"
#include "src/app/register.h"
#include "src/app/storage_config.h"
#include "src/base/log/debug_helper.h"
#include "src/base/log/log_wrapper.h"

#include <gtest/gtest.h>

#include <filesystem>

// Being the boot component itself, the fixture decides through m_Config which configuration the
// client code sees; it is null until a test sets it.
class AppTest : public testing::Test, public IGameMain {
protected:
    AppTest()
    {
        // Start answers with an error text, empty when it went well. m_Folder has its value by
        // now, since members are initialised before the constructor's body runs.
        EXPECT_EQ(
            tessel::Engine::Start({.m_Package = m_Folder + "/app", .m_Storage = m_Folder, .m_VirtualClock = true}), "");
        RegisterApp();
        tessel::Log::s_Print = false;
        // Both handlers hold `this`, so the destructor has to clear them before the object is
        // gone.
        BaseUtil::LogHelper::LogError.Add([this](std::string_view line) { m_Errors.emplace_back(line); });
        BaseUtil::LogHelper::LogInfo.Add([this](std::string_view line) { m_Infos.emplace_back(line); });
        s_Instance = this;
    }
    ~AppTest() override
    {
        // Everything global that the constructor or a test has set is put back here, so that the
        // next test begins afresh. m_Config outlives this body, as members are destroyed after it.
        s_Instance = nullptr;
        g_AppAbove = AppAbove();
        tessel::Engine::Stop();
        tessel::Android::Reset();
        BaseUtil::LogHelper::LogError.Clear();
        BaseUtil::LogHelper::LogInfo.Clear();
        DebugHelper::Reset();
        tessel::Log::s_Print = true;
        // Comes after the engine's stop, because the folder was its storage.
        tessel::Files::DeleteFolder(m_Folder);
    }

    AppConfig* appConfig() override { return m_Config.get(); }
    EGameMainState State() const override { return EGameMainState::Inited; }
    bool GetOffline() override { return false; }
    void SwitchToCheckHotUpdateState() override {}
    void SpeedStatistics() override {}

    // The process number keeps test programs running side by side apart; the tests of one process
    // share the path.
    const std::string m_Folder = testing::TempDir() + "app_test_" + std::to_string(::getpid());
    std::unique_ptr<AppConfig> m_Config;
    std::vector<std::string> m_Errors, m_Infos;
};
