// What the tests of this folder share: a phone with the publisher's bundles, a canvas, the scripted native libraries
// with their traces, and the log.
#pragma once
#include "engine/animation/register.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/native/native_library.h"
#include "engine/testing/screen_rect.h"
#include "engine/testing/ui_test_base.h"
#include "src/base/lifetime/singleton.h"
#include "src/gamenative/register.h"
#include "src/gamenative/runtime/qova_game_native.h"
#include "src/gamenative/scripts/lua_state_manager.h"
#include "src/sdk/register.h"
#include "tests/fixtures/game_folder.h"
#include "tests/fixtures/launch_sources.h"

#include <gmock/gmock.h>

#include <chrono>
#include <thread>

// A frame whose globals write down what they are given, in `heard`.
inline const SourceFile kListeningFrame{"gamenative/frame_lua64/GameNativeMain.lua", R"lua(
    heard = {}
    local function listen(name)
        return function(...)
            local line = { name }
            for _, value in ipairs { ... } do line[#line + 1] = tostring(value) end
            heard[#heard + 1] = table.concat(line, " ")
        end
    end
    GameNativeSDK = { SetEngineName = listen "engine", SetUserData = listen "user", Start = listen "start",
                      OnSDKEvent = listen "event" }
    GameNativeConfig = { UpdateHost = listen "host" }
    QOVAGameNativeDispatch = listen "command"
    GN = QOVAGameNative)lua"};

// Must run before a template is shown, since its JSON names component types such as "Canvas" as
// text.
inline void RegisterWhatPanelsNeed() // after Engine::Start
{
    tessel::RegisterAssets();
    tessel::RegisterRender();
    tessel::RegisterUi();
    tessel::RegisterAnimation();
    RegisterSdk();
    RegisterGameNative();
}

// Each test gets a fresh engine on its own phone folder, with a virtual clock. A test scripts the
// native side with Script and reads its calls with TakeTrace; it reaches the panels' side with Run
// and TakeHeard, and moves time on with Frames or FramesUntil. The log, the boot phase and the
// singletons belong to the process, so the destructor has to put them back for the next test.
class GameNativeTest : public testing::Test {
protected:
    static constexpr const char* kRuntime = "QOVAGameNative";
    static constexpr const char* kSdk = "QOVATesselAdapter";

    // With other sources than the default there is no `heard` unless they define it, and TakeHeard
    // then fails the test.
    explicit GameNativeTest(const std::vector<SourceFile>& sources = {kListeningFrame}) : m_Phone(sources)
    {
        using namespace tessel;
        // Start returns the reason of a failure, and an empty text for success. The check is an
        // EXPECT because an ASSERT cannot leave a constructor.
        EXPECT_EQ(
            Engine::Start({.m_Package = m_Phone.Package(), .m_Storage = m_Phone.Storage(), .m_VirtualClock = true}),
            "");
        Log::s_Print = false;
        // Errors and exceptions go into both strings, so a test can demand that m_Errors is empty
        // whatever else was logged. What Start itself logs comes before this hook and is in
        // neither.
        Log::s_OnEntry = [this](const LogEntry& entry) {
            m_Log += entry.m_Text + "\n";
            if (entry.m_Kind == LogKind::Error || entry.m_Kind == LogKind::Exception)
                m_Errors += entry.m_Text + "\n";
        };
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::Running;
        BaseUtil::SingletonManager::OnApplicationStart();
        RegisterWhatPanelsNeed();
        Script(kRuntime, "{}");
        Script(kSdk, "{}");
        (new SceneObject("Events"))->Add<EventSystem>();
        m_Canvas = ShowTemplate(R"({ "name": "Canvas", "rect": {}, "components": [
            { "type": "Canvas", "ReferenceSize": [1136, 640] }, { "type": "Raycaster" } ] })");
    }
    ~GameNativeTest() override
    {
        // The engine stops while the hook is still set, so messages from the stopping are
        // collected too. The hook captures `this` and must be cleared before the strings are
        // destroyed.
        tessel::Engine::Stop();
        BaseUtil::SingletonManager::OnApplicationQuit();
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::NotStarted;
        tessel::Log::s_OnEntry.Clear();
        tessel::Log::s_Print = true;
    }

    // What a library answers from now on; its trace begins anew.
    void Script(const std::string& library, const std::string& json)
    {
        // Removes the old trace first, so that lines from before the new script cannot be taken
        // for its own.
        TakeTrace(library);
        // Both libraries are scripted through the same script.json, which each call overwrites;
        // their traces are separate files.
        tessel::NativeLibrary(library).Entry<void(const char*, const char*)>("scripted_open")(
            Store("script.json", json).c_str(), TracePath(library).c_str());
    }
    std::string TakeTrace(const std::string& library = kRuntime)
    {
        // A library that has written nothing has no file, which reads as an empty text. Taking
        // deletes the file, so the same lines are not returned twice.
        std::string trace = tessel::Files::Read(TracePath(library)).value_or("");
        tessel::Files::Delete(TracePath(library));
        return trace;
    }
    std::string Store(const std::string& name, std::string_view bytes) // its path
    {
        // Below "files/", while the traces lie directly in the storage folder.
        const std::string path = m_Phone.Storage() + "/files/" + name;
        tessel::Files::WriteAtomic(path, bytes);
        return path;
    }

    static int Init() { return QOVAGameNativeAPI::Init("https://panels.example", false, "Shop"); }
    // In the panels' machine, which nobody else may hold: what it returns, as text. An error fails the test.
    static std::string Run(const std::string& code)
    {
        // Keeps the first returned value only. The code is put on one line with the closing
        // `end)`, so it must not finish with a `--` comment, which would swallow that.
        const std::string call = "local fine, result = pcall(function() " + code + " end) ";
        const auto answer = LuaStateManager::DoBuffer(call + "return tostring(fine) .. tostring(result)", "test");
        const std::string text = answer.To<std::string>();
        EXPECT_TRUE(text.starts_with("true")) << text;
        // Cuts off the "true" of pcall: `return 'a'` answers "truea" and gives "a", and code that
        // returns nothing gives "nil". The minimum keeps substr from throwing for a text shorter
        // than four characters.
        return text.substr(std::min<size_t>(4, text.size()));
    }
    // Returns one line for each call, the name first and then its arguments, and empties the list,
    // so that the next call tells only what is new.
    static std::string TakeHeard() { return Run("local all = table.concat(heard, '\\n') heard = {} return all"); }
    static void Frames(int count)
    {
        while (count-- > 0)
            tessel::Engine::RunFrame();
    }
    template <class F>
    static bool FramesUntil(F isOver) // for what native threads send
    {
        // Measured on the real clock, because native threads do not follow the engine's virtual
        // one. The condition is tested before the first frame, and each round sleeps a millisecond
        // to let those threads run.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        for (; std::chrono::steady_clock::now() < end; std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
            if (isOver())
                return true;
            tessel::Engine::RunFrame();
        }
        return false;
    }
    tessel::SceneObject* At(const std::string& path) const // below the canvas
    {
        // Gives null for a path that does not exist, so a test can also check that a panel is
        // gone.
        const tessel::Transform* found = m_Canvas->GetTransform()->Find(path);
        return found ? found->GetOwner() : nullptr;
    }
    void Tap(const std::string& path) const
    {
        // A failed ASSERT leaves only this method; the test itself goes on with its next line.
        ASSERT_TRUE(At(path)) << path;
        tessel::PointerPlayer::Tap(tessel::ScreenRect(At(path)->GetTransform()->Place(), nullptr).Center());
    }

    GameFolder m_Phone;
    tessel::SceneObject* m_Canvas = nullptr;
    std::string m_Log, m_Errors; // an entry a line

private:
    std::string TracePath(const std::string& library) const { return m_Phone.Storage() + "/" + library + ".txt"; }
};
