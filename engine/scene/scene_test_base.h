// What the tests of this folder share: a running engine on the virtual clock and a component that writes down its
// callbacks.
#pragma once
#include "engine/core/log.h"
#include "engine/scene/engine.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/scenes.h"
#include "engine/scene/time.h"

#include <gtest/gtest.h>

namespace tessel {

// Gives each test a fresh engine, and keeps the log quiet while its entries are collected.
class SceneTest : public testing::Test {
protected:
    SceneTest()
    {
        EXPECT_EQ(Engine::Start({.m_VirtualClock = true}), "");
        Log::s_Print = false;
        // The handler holds this, so the destructor must clear it before the fixture is gone.
        Log::s_OnEntry = [this](const LogEntry& entry) { m_Errors.push_back(entry.m_Text + " | " + entry.m_Stack); };
        // The trace is static and would otherwise begin with the leftovers of the test before.
        s_Trace.clear();
    }
    ~SceneTest() override
    {
        // The engine stops while the handler is still set, so errors from the last callbacks go to
        // m_Errors and not to the console.
        Engine::Stop();
        Log::s_OnEntry.Clear();
        Log::s_Print = true;
    }
    static std::string TakeTrace() { return std::exchange(s_Trace, ""); }

public:
    // Static because a Tracer knows nothing of the fixture that runs it.
    inline static std::string s_Trace;
    std::vector<std::string> m_Errors;
};

// "a.create a.enable …" with the object's name.
class Tracer : public Component {
public:
    void OnCreate() override { Write("create"); }
    void OnEnable() override { Write("enable"); }
    void OnStart() override { Write("start"); }
    void OnPhysicsStep() override { Write("physics"); }
    void OnFrame() override { Write("frame"); }
    void OnLateFrame() override { Write("late"); }
    void OnDisable() override { Write("disable"); }
    void OnDestroy() override { Write("destroy"); }
    void OnPause(bool paused) override { Write(paused ? "pause" : "resume"); }
    void OnQuit() override { Write("quit"); }

protected:
    // The name is read at the time of the callback, so a renamed object shows its new name.
    void Write(const char* what) { SceneTest::s_Trace += GetOwner()->GetName() + "." + what + " "; }
};

} // namespace tessel
