// The whole client does one thing over and over, and holds no more afterwards than before. tools/soak sets the rounds.
#include "engine/render/render_texture.h"
#include "src/audio/audio_manager.h"
#include "src/audio/middleware_audio_manager.h"
#include "src/login/login_lua_helper.h"
#include "src/login/login_test_base.h"
#include "src/luahost/script_manager.h"
#include "src/resource/res_request.h"
#include "src/resource/settings/resource_config.h"

#include <cstdlib>

using namespace tessel;

namespace {

// Three rounds without the variable. Text that is no number reads as 0 and is raised to 1.
int Rounds()
{
    const char* rounds = std::getenv("NALVORA_SOAK_ROUNDS");
    return rounds ? std::max(1, std::atoi(rounds)) : 3;
}

// A signed-in client with its first screen closed. ExpectNothingStays plays a round several times
// between two censuses, and every name counted may appear no more often in the second than in the
// first.
class Soak : public LoginTest {
protected:
    using Census = std::map<std::string, int>;

    Soak()
    {
        // Gathered in the constructor, so the demonstration's files are in place before SetUp
        // starts the client.
        for (const std::string folder : {"lua", "bundles/demo_ui"})
            for (const SourceFile& file : Content::ReadFolder(ContentPath("demo/" + folder), folder))
                m_Changes[file.m_Path] = file.m_Bytes;
    }
    // The switch is static and would stay on for later tests in the same process.
    ~Soak() override { ResourceConfig::s_Profiler = false; }
    void SetUp() override
    {
        ASSERT_NO_FATAL_FAILURE(StartSignedIn());
        Tap("StartGameBtn");
        ASSERT_TRUE(Until([] { return Find("Greet"); }, 1));
        Run(R"(require("screens").close())");
        Pass(0.1f);
        ResourceConfig::s_Profiler = true; // it lists the load handles
    }

    static void Run(const std::string& code) { ScriptManager::Instance()->GetLuaState()->Run(code, "=soak"); }
    // Checks that the object is absent first, so one left over from an earlier round cannot pass
    // for the new one.
    static void Opens(const std::string& code, const std::string& object)
    {
        ASSERT_FALSE(Find(object)) << object;
        Run(code);
        Pass(0.1f);
        ASSERT_TRUE(Find(object)) << object;
    }
    // The collection comes first, since objects and handles may hang on script garbage; the two
    // seconds then let the client finish releasing them.
    static Census TakeCensus()
    {
        Run("collectgarbage()");
        Pass(2);
        Census census{{"pooled textures", RenderTexture::TakenCount()}};
        for (const SceneObject* object : Scenes::All())
            ++census["object " + object->GetName()];
        for (const auto& [id, name] : ResRequest::GetResRequests())
            ++census["load handle " + name];
        return census;
    }
    // The first two rounds may fill pools and caches.
    void ExpectNothingStays(int rounds, const std::function<void()>& round)
    {
        round();
        round();
        // Not const, because looking up an unknown name adds it with 0. A name first seen in the
        // second census therefore fails with a count of 1.
        Census before = TakeCensus();
        // Stops at the first failure, so one fault is not reported again by each round.
        for (int done = 0; done < rounds && !HasFailure(); ++done)
            round();
        for (const auto& [name, count] : TakeCensus())
            EXPECT_LE(count, before[name]) << name << " stays behind after " << rounds << " rounds";
    }
};

// The script's global keeps the loaded panel through the collection, so the second census has to
// show both its object and its load handle, and the first neither.
TEST_F(Soak, TheCensusSeesWhatAScriptKeeps)
{
    const Census before = TakeCensus();
    Run(R"(kept = ResourceLoader.New():SyncLoadAsset("ChatPanel.prefab", LoadType.SceneObject))");
    const Census after = TakeCensus();
    for (const char* name : {"object ChatPanel", "load handle ChatPanel"}) {
        const auto named = testing::Contains(testing::Key(testing::StartsWith(name)));
        EXPECT_THAT(before, testing::Not(named));
        EXPECT_THAT(after, named);
    }
}

TEST_F(Soak, ScreensWithRichTextAndAList)
{
    // Two screens are opened, so two are closed.
    ExpectNothingStays(Rounds(), [] {
        Opens(R"(local view = require("screens").open("CampView", {})
                 require("chat").show(view.Transform:Find("UICanvas/Safe")))",
              "Greet");
        Opens(R"(require("ranking").open())", "List");
        Run(R"(require("screens").close() require("screens").close())");
        Pass(0.1f);
    });
}

TEST_F(Soak, NewScriptStatesWhileAScreenIsOpen)
{
    // Replacing the script state gets a twentieth of the rounds, but at least 2: 100 rounds give
    // 5, the usual 3 give 2.
    ExpectNothingStays(std::max(2, Rounds() / 20), [] {
        // Nothing closes this screen. Opens fails in the next round unless the new state took it
        // away.
        Opens(R"(require("ranking").open())", "List");
        ScriptManager::Instance()->CreateLuaState(true);
        Pass(0.1f);
    });
}

TEST_F(Soak, TheLoginScreen)
{
    // The login is closed completely in each round, which the check at the start of the next one
    // confirms.
    ExpectNothingStays(Rounds(), [this] {
        ASSERT_FALSE(Find("UILoginRoot"));
        LoginLuaHelper::StartUI();
        ASSERT_TRUE(Appears("UILoginRoot"));
        Pass(0.1f);
        LoginLuaHelper::CloseAllUI();
        Pass(0.1f);
    });
}

TEST_F(Soak, MusicAndAUiSound)
{
    ExpectNothingStays(Rounds(), [] {
        MiddlewareAudioManager& sounds = *MiddlewareAudioManager::Instance();
        // The music stops first and plays again at the end, so each round leaves the sound as the
        // next one expects it.
        AudioManager::Instance()->StopMiddlewareBGM();
        sounds.PlayUIAcbCueAutoRelease("Sounds_ui_2juwai.acb", "ui_common_00");
        Pass(0.2f);
        AudioManager::Instance()->PlayMiddlewareDefaultBGM();
        Pass(0.2f);
    });
}

} // namespace
