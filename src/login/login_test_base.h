// The whole client with its login switched on, against the makers' servers on this machine and the scripted SDK.
#pragma once
#include "engine/core/log.h"
#include "engine/data/files.h"
#include "engine/data/json.h"
#include "engine/device/facts.h"
#include "engine/lua/lua_state.h"
#include "engine/native/native_library.h"
#include "engine/scene/engine.h"
#include "engine/scene/scenes.h"
#include "engine/testing/pointer_player.h"
#include "engine/testing/screen_rect.h"
#include "engine/testing/tree_dump.h"
#include "engine/ui/widgets/input_field.h"
#include "src/app/local_db.h"
#include "src/base/log/log_wrapper.h"
#include "src/boot/register.h"
#include "src/login/login_events.h"
#include "src/login/login_manager.h"
#include "src/login/ui_login_controller.h"
#include "src/net/message/net_message_factory.h"
#include "tests/fixtures/game_folder.h"
#include "tests/fixtures/launch_sources.h"
#include "tools/publisher/publisher.h"

#include <gmock/gmock.h>

#include <chrono>
#include <thread>

// Runs the real client inside the test, with a phone's folders, a publisher's servers and an SDK
// library that answers from a JSON file. The first Start installs the package from m_Settings,
// m_Changes, m_ZonePort and m_PortalHost, so these are set before it; later starts reuse the
// package and its storage. Time moves by Pass, in frames of a fixed length, or by Until, which
// follows the real clock at a chosen speed. Log lines and SDK calls are gathered for the tests to
// search, and the destructor looks through the whole of both for the token and the key.
class LoginTest : public testing::Test {
protected:
    static constexpr const char *kToken = "secret-token", *kSdkKey = "secret-key";
    // The members stand without braces, so that callers can add others before closing the object.
    static constexpr const char* kAnn = R"("ret_code": 0, "openid": "ann", "token": "secret-token", "channelid": 3)";

    LoginTest()
    {
        BaseUtil::MessageRegister::RegisterEvents();
        m_Publisher.Deletion().SetKey(kSdkKey);
        SdkGives("get_config_adapter", R"({ "results": { "GAME_ID": "7", "SDK_KEY": "secret-key" } })");
        SignsInSilently(kAnn);
    }
    ~LoginTest() override
    {
        // Stopping comes first because it also collects the last SDK calls, which the checks below
        // have to see.
        Stop();
        for (const char* secret : {kToken, kSdkKey}) {
            EXPECT_THAT(m_WholeLog, testing::Not(testing::HasSubstr(secret)));
            EXPECT_THAT(m_AllCalls, testing::Not(testing::HasSubstr(secret)));
        }
    }

    // The phone

    void Install()
    {
        // An entry begins with its comma because the text is put behind the ReleaseLogLevel entry
        // of GameConfig.
        std::string settings;
        for (const auto& [key, value] : m_Settings)
            settings += R"(, { "Key": ")" + key + R"(", "Value": ")" + value + "\" }";
        std::vector<SourceFile> sources =
            LoginSources(RenderSources(Content::ReadFolder(ContentPath("demo/files"), "files")));
        for (const std::string path : {"builtin/boot.tessel", "config/cfg_lod.lua"})
            sources.push_back({path, *tessel::Files::Read(ContentPath("demo/" + path))});
        sources.push_back(
            {"pack.json", R"({ "AppVersion": "1.2.3", "ResVersion": "1.2.3", "Languages": ["us", "pt"] })"});
        // The script counts its entries in a global that tests read: nil becomes 1, then 2.
        sources.push_back({"lua/launch.lua", "function StarGameNew() entered = (entered or 0) + 1 end"});
        sources.push_back({"app_config.json",
                           R"({ "EnableReportEvent": true, "SAIchannelId": 131, "OvInitHost": ")" + m_PortalHost + R"(",
            "DSRUrl": "http://127.0.0.1:)" +
                               std::to_string(m_Publisher.Content().Port()) +
                               R"(", "BulletinConfig": [ { "ip": "127.0.0.1", "port": )" + std::to_string(m_ZonePort) +
                               R"( } ], "CustomReportEvent": [ { "EventName": "Login", "ParamNum": 2 } ],
            "ChannelConfig": { "Other_Guest": true, "Other_Google": true, "Other_Line": true, "Other_Facebook": true,
                               "Other_Twitter": true, "Other_DMM": true, "Apple_Apple": true },
            "GameConfig": [ { "Key": "ReleaseLogLevel", "Value": "Debug" })" +
                               settings + "] }"});
        // A change replaces the files whose path contains its name, not just an equal path. With
        // content, one file of exactly that name comes back; without, they stay missing.
        for (const auto& [name, bytes] : m_Changes) {
            std::erase_if(sources,
                          [&name = name](const SourceFile& file) { return file.m_Path.find(name) != name.npos; });
            if (bytes)
                sources.push_back({name, *bytes});
        }
        // Phone and server get the same files, so a changed file is not undone by the hot update.
        m_Phone.Install(sources);
        m_Phone.Publish(sources);
        m_IsInstalled = true;
    }
    void Start(bool hasSeenMovie = true) // the program, up to the first event of the login
    {
        Stop();
        if (!m_IsInstalled)
            Install();
        ASSERT_EQ(tessel::Engine::Start(
                      {.m_Package = m_Phone.Package(), .m_Storage = m_Phone.Storage(), .m_VirtualClock = true}),
                  "");
        ASSERT_EQ(tessel::Facts::Apply(*tessel::Json::Parse(m_Facts)), "");
        tessel::Log::s_Print = false;
        tessel::Log::s_OnEntry.Add(m_OnEntry);
        // Stored before the boot scene is loaded, as the login looks there to decide about the
        // movie.
        if (hasSeenMovie)
            LocalDB::SetInt("FirstLogin", 1);
        RegisterClient();
        // The client's five log sinks are led into the engine's log, where m_OnEntry gathers them
        // with the engine's own lines.
        for (auto* sinks : ClientLog()) // the engine's log brings the lines of all threads to this one
            sinks->Add(ToEngineLog);
        tessel::Scenes::Load("boot");
        // Stops at the first frame in which the login has a state, and after three frames at the
        // latest, so the test can act before the login goes further.
        for (int frame = 0; frame < 3 && LoginManager::UIState == LoginUIState::Invalid; ++frame)
            tessel::Engine::RunFrame();
    }
    void StartAtLoginPanel() // where nothing happens by itself: there are no zones
    {
        // Without zones the road stops and unlocks the screen, which is the sign to wait for. The
        // zone is set after that, so the next request finds one.
        m_Publisher.SetZones({});
        Start();
        ASSERT_TRUE(Until([] { return !IsLocked(); }));
        m_Publisher.SetZones({{"local"}});
    }
    void StartSignedIn()
    {
        Start();
        ASSERT_TRUE(Appears("StartGameBtn"));
        Pass(1.1f); // nobody answers for the notice
    }
    void Stop()
    {
        // The engine stops before the sinks are removed, so lines written on its way down are
        // still gathered.
        tessel::Engine::Stop();
        for (auto* sinks : ClientLog())
            sinks->Remove(ToEngineLog);
        tessel::Log::s_OnEntry.Remove(m_OnEntry);
        tessel::Log::s_Print = true;
        // Clears what the tests search, so a new start is not judged by old lines. m_WholeLog
        // keeps them for the check at the end.
        m_Log.clear();
        // The result is not needed, but the call moves the trace into m_AllCalls.
        Calls();
    }

    // The SDK

    void SdkGives(const std::string& entry, const std::string& json)
    {
        // Earlier entries stay in m_Sdk and the whole script is written anew, so a call changes
        // one entry and keeps the others. Faulty JSON makes value() throw.
        m_Sdk[entry] = tessel::Json::Parse(json).value();
        const std::string script = m_Phone.Server() + "/sdk.json";
        tessel::Files::WriteAtomic(script, tessel::Json::Write(m_Sdk));
        // The library is told to open the script again, which lets answers change while the client
        // runs.
        tessel::NativeLibrary("QOVATesselAdapter")
            .Entry<void(const char*, const char*)>("scripted_open")(script.c_str(), TracePath().c_str());
    }
    // For method 163 this scripts a call that returns "seq-1" and is answered by an object with
    // method_id 163 and the given members. These need no braces and no leading comma.
    void SdkAnswers(const std::string& entry, int method, const std::string& members, int times = 1)
    {
        const std::string id = std::to_string(method);
        SdkGives(entry, R"({ "result": "seq-1", "answers": [ { "times": )" + std::to_string(times) + R"(, "method": )" +
                            id + R"(, "json": { "method_id": )" + id + ", " + members + " } } ] }");
    }
    void SignsInSilently(const std::string& members) // through the portal
    {
        // The sign-in takes two entries: the answer to the call, and the record that is asked for
        // afterwards. Tests that want them to differ set one of them again.
        SdkAnswers("auto_login_for_ov_adapter", 163, members);
        SdkGives("get_auth_result_adapter", R"({ "result": { )" + members + " } }");
    }
    std::string Calls() // since the last question
    {
        const std::string calls = tessel::Files::Read(TracePath()).value_or("");
        // Deleting the trace makes the next question begin at this point. No file means no calls,
        // and the answer is empty.
        tessel::Files::Delete(TracePath());
        m_AllCalls += calls;
        return calls;
    }

    // Time

    static void Pass(float seconds)
    {
        // A frame lasts 0.05 seconds, or more for spans over 10 seconds, so that about 200 frames
        // are enough. Pass(2) runs about 40 frames, and Pass(315) about 200 of 1.575 seconds.
        for (const float step = std::max(0.05f, seconds / 200); seconds > 0; seconds -= step)
            tessel::Engine::RunFrame(step);
    }
    // For servers and the SDK, which answer in real time. The game's clock crawls meanwhile, and no time-out of the
    // login ends on a busy machine.
    template <class F>
    testing::AssertionResult Until(F condition, float speed = 0.01f)
    {
        using Clock = std::chrono::steady_clock;
        // The limit is 60 real seconds. At the usual speed of 0.01 the game's clock moves 0.6
        // seconds in that time.
        for (auto last = Clock::now(), end = last + std::chrono::seconds(60); !condition();) {
            const auto now = Clock::now();
            if (now > end)
                return testing::AssertionFailure() << m_Log << tessel::TreeDump::Canvases();
            // exchange gives the time of the last round and stores the new one, so a frame gets
            // the real time since the one before, times the speed.
            tessel::Engine::RunFrame(std::chrono::duration<float>(now - std::exchange(last, now)).count() * speed);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return testing::AssertionSuccess();
    }
    testing::AssertionResult Appears(const std::string& name)
    {
        return Until([&] { return Find(name); });
    }
    testing::AssertionResult Says(const std::string& key) // the part of its text before any {0}
    {
        // A missing key comes back as itself, which would be a confusing text to wait for, so the
        // test fails at once.
        const std::string text = UILoginController::Instance()->Get(key);
        if (text == key)
            return testing::AssertionFailure() << "the table has no " << key;
        // "Wait {0} s" would be looked for as "Wait ". Without a brace find gives npos, and substr
        // keeps the whole text.
        return Until([&] { return Shows(text.substr(0, text.find('{'))); });
    }
    testing::AssertionResult Logs(const std::string& text, float speed = 0.01f) // and forgets the log up to there
    {
        auto result = Until([&] { return m_Log.find(text) != m_Log.npos; }, speed);
        // The matched text goes too, so the next wait needs a later line. After a time-out nothing
        // is erased and the log can still be read.
        m_Log.erase(0, result ? m_Log.find(text) + text.size() : 0);
        return result;
    }

    // The screen

    static std::vector<tessel::SceneObject*> FindAll(const std::string& name) // active ones, with or without "(Clone)"
    {
        std::vector<tessel::SceneObject*> found;
        for (tessel::SceneObject* root : tessel::Scenes::Roots())
            for (tessel::Transform* part : root->AllInChildren<tessel::Transform>())
                if (const std::string& own = part->GetOwner()->GetName(); own == name || own == name + "(Clone)")
                    found.push_back(part->GetOwner());
        return found;
    }
    static tessel::SceneObject* Find(const std::string& name) // the front-most
    {
        const auto found = FindAll(name);
        // Of several objects with the name, the last in the order of the tree counts, as it is
        // drawn over the others.
        return found.empty() ? nullptr : found.back();
    }
    static bool Shows(const std::string& text)
    {
        for (tessel::SceneObject* root : tessel::Scenes::Roots())
            for (tessel::Text* label : root->AllInChildren<tessel::Text>())
                if (tessel::ToUtf8(label->GetText()).find(text) != text.npos)
                    return true;
        return false;
    }
    // The login locks the screen by switching off the raycaster of its root. The root has to
    // exist, so this is for times when the login is open.
    static bool IsLocked() { return !Find("UILoginRoot")->Get<tessel::Raycaster>()->GetEnabled(); }
    static tessel::Vec2 CentreOf(const tessel::SceneObject* object)
    {
        const tessel::Rect rect = tessel::ScreenRect(object->GetTransform()->Place(), nullptr);
        return {rect.x + rect.width / 2, rect.y + rect.height / 2};
    }
    static void Tap(const tessel::SceneObject* object)
    {
        ASSERT_TRUE(object) << tessel::TreeDump::Canvases();
        // The Ref notices when the object is destroyed during the pause. The raw pointer would
        // not, and the tap would read a dead object.
        const tessel::Ref target = object;
        Pass(0.35f); // or it may be a double click
        ASSERT_TRUE(target);
        tessel::PointerPlayer::Tap(CentreOf(object));
    }
    static void Tap(const std::string& name)
    {
        SCOPED_TRACE(name);
        Tap(Find(name));
    }
    static void Type(const std::string& name, const std::string& text)
    {
        ASSERT_TRUE(Find(name)) << name;
        auto* field = Find(name)->Get<tessel::InputField>();
        // Emptied first, since typing adds to what the field already shows.
        field->SetText(u"");
        field->Type(tessel::ToUtf16(text));
    }

    // The order of these members matters: the publisher is made with the phone's server folder,
    // and the zone port is first taken from the publisher.
    GameFolder m_Phone;
    Publisher m_Publisher{m_Phone.Server()};
    // Before the first start.
    uint16_t m_ZonePort = m_Publisher.VersionPort();
    std::map<std::string, std::string> m_Settings{{"GameVersion", "qova"}, {"TMPLoginSwitch", "true"}};
    std::map<std::string, std::optional<std::string>> m_Changes; // files in place of the shipped ones; none: missing
    std::string m_Facts = "{}", m_PortalHost = "https://portal.example";
    std::string m_Log, m_WholeLog, m_AllCalls;

private:
    using Log = BaseUtil::LogHelper;
    static std::array<Log::Sinks*, 5> ClientLog()
    {
        return {&Log::LogDebug, &Log::LogInfo, &Log::LogWarning, &Log::LogError, &Log::LogFatal};
    }
    // Add and Remove have to name the same handler, which a plain static function makes easy.
    static void ToEngineLog(std::string_view line) { tessel::Log::Write(tessel::LogKind::Message, std::string(line)); }
    std::string TracePath() const { return m_Phone.Server() + "/calls.txt"; }

    tessel::Map m_Sdk;
    bool m_IsInstalled = false;
    // Kept as a member because Stop has to remove the very handler that Start added. It captures
    // this, so it must be removed before the test object is gone, which the destructor does by
    // calling Stop.
    const tessel::Event<const tessel::LogEntry&>::Handler m_OnEntry = [this](const tessel::LogEntry& entry) {
        m_Log += entry.m_Text + "\n";
        m_WholeLog += entry.m_Text + "\n";
    };
};

// A usage report of the login among the SDK's calls.
inline auto Reports(const std::string& step)
{
    // The closing quote belongs to the search, so "Load" does not match a report of "Loading".
    return testing::HasSubstr(R"("custom_event_name":")" + step + "\"");
}
