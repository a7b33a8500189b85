// What the tests of this folder share: a phone with a package, the engine on the virtual clock, and the log's lines.
#pragma once
#include "engine/core/log.h"
#include "engine/data/files.h"
#include "engine/scene/engine.h"
#include "engine/scene/scene_object.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/resource/settings/localization.h"
#include "src/resource/settings/resource_config.h"
#include "tests/fixtures/game_folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

class PhoneTest : public testing::Test {
protected:
    explicit PhoneTest(const std::vector<SourceFile>& sources = {}) : m_Phone(sources)
    {
        tessel::Log::s_Print = false;
        for (auto* sinks : {&BaseUtil::LogHelper::LogWarning, &BaseUtil::LogHelper::LogError})
            sinks->Add([this](std::string_view line) { m_Complaints += std::string(line) + "\n"; });
        StartEngine();
    }
    ~PhoneTest() override
    {
        tessel::Engine::Stop();
        for (auto* sinks : {&BaseUtil::LogHelper::LogWarning, &BaseUtil::LogHelper::LogError})
            sinks->Clear();
        Localization::s_CurLanguage = "us";
        tessel::Log::s_Print = true;
    }
    void StartEngine()
    {
        EXPECT_EQ(tessel::Engine::Start(
                      {.m_Package = m_Phone.Package(), .m_Storage = m_Phone.Storage(), .m_VirtualClock = true}),
                  "");
        (new tessel::SceneObject("Boot"))->Add<TaskManager>();
    }
    void Restart() // another run of the program
    {
        tessel::Engine::Stop();
        StartEngine();
    }
    static void Frames(int count)
    {
        while (count-- > 0)
            tessel::Engine::RunFrame();
    }

    GameFolder m_Phone;
    std::string m_Complaints; // warnings and errors, a line each
};
