// What the tests of this folder share: an audio manager on a phone with sheets, clips and movies, and
// scripts that play with it while frames run.
#pragma once
#include "engine/assets/assets.h"
#include "engine/audio/media_log.h"
#include "engine/audio/register.h"
#include "engine/data/json.h"
#include "engine/device/facts.h"
#include "engine/device/preferences.h"
#include "engine/lua/lua_state.h"
#include "engine/ui/register.h"
#include "src/app/app_config.h"
#include "src/app/i_game_main.h"
#include "src/audio/audio_manager.h"
#include "src/audio/cues/cue_sheet_audio_loader.h"
#include "src/audio/middleware_audio_manager.h"
#include "src/audio/register.h"
#include "src/resource/load_test_base.h"
#include "src/resource/resource_above.h"
#include "src/ui/core/input/lua_event_listener.h"
#include "tests/fixtures/launch_sources.h"

// A test calls Wake for the manager alone or BringUp for the manager with its boot component, then
// plays scripts. The helpers that look at the media log share it, so looking for one thing loses
// the others.
class AudioTest : public LoadTest {
protected:
    AudioTest()
    {
        // The functions given to Lua below are plain pointers that cannot capture `this`, so they
        // find the running test here.
        s_Test = this;
        g_ResourceAbove.m_MakeCueSheetLoader = [] { return std::make_unique<CueSheetAudioLoader>(); };
        tessel::RegisterUi();
        tessel::RegisterAudio();
        RegisterSound();
        tessel::Describe<Bench>("Bench")
            .Static("heard", &Heard)
            .Static(
                "complaints", +[] { return s_Test->TakeComplaints(); })
            .Static(
                "click", +[] { BeforeClickHook().Proc(); })
            .Static(
                "over", +[] { s_Test->m_IsOver = true; })
            .Static("volume", &LastVolume)
            .Static("stored", &tessel::Preferences::GetFloat)
            .Static("loaded", &IsLoaded);
        Install(Sources());
        m_Lua.ExportAll();
    }
    ~AudioTest() override
    {
        // m_Boot dies with this test, while the pointer to it and the delay are static and would
        // reach the next one.
        IGameMain::s_Instance = nullptr;
        tessel::Assets::s_DelayFrames = 0;
    }

    void Wake() // the audio manager, before the boot component has started
    {
        m_Template = Sync("audio.prefab", LoadType::SceneObject);
        m_Audio = m_Template->ObjAs<tessel::SceneObject>();
        m_Audio->GetTransform()->SetParent(nullptr);
        m_Audio->SetActive(true);
    }
    static void PauseApplication(bool paused)
    {
        // The event is set for time 0, so the one short frame that follows is enough to deliver
        // it.
        tessel::Facts::Apply(*tessel::Json::Parse(R"({ "events": [ { "at": 0, "pause": )" +
                                                  std::string(paused ? "true" : "false") + " } ] }"));
        tessel::Engine::RunFrame(0.01f);
    }
    // Until this is called appConfig() returns null.
    void Configure(AppConfigInfo info) { m_Boot.m_Config = std::make_unique<AppConfig>(std::move(info)); }
    // A test may have called Wake already, in which case its manager is kept. The state is set
    // before the boot component can be found through s_Instance.
    void BringUp(EGameMainState state = EGameMainState::Inited)
    {
        if (!m_Audio)
            Wake();
        m_Boot.m_State = state;
        IGameMain::s_Instance = &m_Boot;
        Frames(2);
    }

    // `wait(seconds)` lets frames of 10 ms run. A is the audio manager, M the middleware's. Whatever the script has not
    // taken with `complained` is a failure.
    void Play(const std::string& script)
    {
        // `wait` rounds, as 0.29 * 100 comes out just below 29 and would lose a frame. The 3 given
        // to `error` skips `check` and the function that called it, so a failure points at the
        // line of the script. M is false or nil unless InitLoginInfoEnd holds.
        m_Lua.Run(R"lua(
            A, M = AudioManager.Instance, AudioManager.Instance.InitLoginInfoEnd and MiddlewareAudioManager.Instance
            function wait(seconds) for _ = 1, math.floor(seconds * 100 + 0.5) do coroutine.yield() end end
            local function check(holds, got) if not holds then error("got " .. tostring(got), 3) end end
            function same(got, expected) check(got == expected, got) end
            function near(got, expected, by) check(math.abs(got - expected) <= (by or 0.001), got) end
            function heard(expected) local got = Bench.heard() check(got == expected, got) end
            function complained(...)
                local got = Bench.complaints()
                for _, part in ipairs({ ... }) do check(got:find(part, 1, true), got) end
            end
        )lua",
                  "@bench");
        // A yield makes step() return nothing, and the end of the script makes it return true,
        // which ends the loop. The line break keeps that return out of a comment that ends the
        // script.
        m_Lua.Run("step = coroutine.wrap(function() " + script + "\nreturn true end)", "@script");
        // One more frame runs after the script's last step, so what that step set off can show up
        // before the complaints are read.
        for (m_IsOver = false; !m_IsOver; tessel::Engine::RunFrame(0.01f))
            m_Lua.Run("if step() then Bench.over() end", "@step");
        EXPECT_EQ(TakeComplaints(), "");
    }

    static std::string Heard() // "+started -stopped ", since the last call
    {
        std::string heard;
        // Take empties the log. Changes of volume are left out of the text, yet they are lost for
        // LastVolume.
        for (const auto& record : tessel::MediaLog::Take())
            if (record.m_Kind != tessel::MediaRecord::Volume)
                heard += (record.m_Kind == tessel::MediaRecord::Start ? "+" : "-") + ShortName(record) + " ";
        return heard;
    }
    static std::string ShortName(const tessel::MediaRecord& record)
    {
        // With no '@' in the name, find gives npos, and npos + 1 wraps to 0: the whole name stays.
        return record.m_Name.substr(record.m_Name.find('@') + 1);
    }
    static float LastVolume(const std::string& name) // -1: no word of it since the last look
    {
        float volume = -1;
        // The last record of the name wins, of whatever kind. Starts and stops taken here are
        // missing from the next Heard.
        for (const auto& record : tessel::MediaLog::Take())
            if (ShortName(record) == name)
                volume = record.m_Volume;
        return volume;
    }
    static bool IsLoaded(const std::string& name)
    {
        // Either the clip or its bundle is enough, so a test that expects false knows that both
        // are gone.
        return std::ranges::count(Manager().GetAssets(), name) +
               std::ranges::count(Manager().GetABs(), name + ".bundle");
    }

    tessel::Ref<tessel::SceneObject> m_Audio;
    tessel::LuaState m_Lua;

private:
    struct Bench {};
    struct Boot final : IGameMain {
        AppConfig* appConfig() override { return m_Config.get(); }
        EGameMainState State() const override { return m_State; }
        bool GetOffline() override { return false; }
        void SwitchToCheckHotUpdateState() override {}
        void SpeedStatistics() override {}
        std::unique_ptr<AppConfig> m_Config;
        EGameMainState m_State = EGameMainState::Invalid;
    };

    static std::vector<SourceFile> Sources()
    {
        std::vector<SourceFile> sources;
        for (SourceFile& file : Content::ReadFolder(ContentPath("demo/files"), "files"))
            if (!file.m_Path.ends_with(".usme"))
                sources.push_back(std::move(file));
        for (std::string name : {"a", "b", "c"}) {
            // 60000 samples at 1000 per second make the 60 seconds of LengthMs. The cue with the
            // name of its sheet lasts 2.5 seconds, as long as the clip below.
            sources.push_back({"files/" + name + ".acb", R"({ "Cues": [
                { "Name": "theme", "LengthMs": 60000, "Wave": { "Samples": 60000, "Rate": 1000 } },
                { "Name": ")" + name + R"(", "LengthMs": 2500 } ] })"});
            sources.push_back({"bundles/" + name + "/" + name + ".sound", R"({ "Length": 2.5 })"});
            // From 300 to 400 ms both channels have a text, and at 600 ms one text of channel 4
            // follows the other without a gap.
            sources.push_back({"files/" + name + ".usme", R"({ "LengthMs": 1000, "Subtitles": [
                { "Channel": 2, "FromMs": 200, "ToMs": 400, "Text": "Hello" },
                { "Channel": 4, "FromMs": 300, "ToMs": 600, "Text": "やあ" },
                { "Channel": 4, "FromMs": 600, "ToMs": 1000, "Text": "またね" } ] })"});
        }
        sources.push_back({"files/empty.acb", R"({ "Cues": [] })"});
        sources.push_back({"bundles/audio/main.asset", R"({ "type": "AudioMixer", "Groups": ["All", "All/Hits"] })"});
        // Sounds has one player and Voices none, which bears on how many plays the tests can
        // start. The 0.8 holds as long as no voice volume is stored. Music loops, so it does not
        // run out during a long wait.
        sources.push_back({"bundles/audio/audio.prefab", R"({ "name": "Audio",
            "components": [
              { "type": "AudioManager", "m_Mixer": { "asset": "main.asset" }, "mVoiceVolume": 0.8,
                "bgmPlayer": { "ref": "Music", "type": "AudioSource" },
                "uiSfxPlayer": { "ref": "Ui", "type": "AudioSource" },
                "SoundPlayerRoot": { "ref": "Sounds" }, "VoicePlayerRoot": { "ref": "Voices" } },
              { "type": "UIAudioPlayer", "soundResName": "c.sound" } ],
            "children": [
              { "name": "Music", "components": [ { "type": "AudioSource", "Loop": true } ] },
              { "name": "Ui", "components": [ { "type": "AudioSource" } ] },
              { "name": "Sounds", "components": [ { "type": "AudioSource" } ] }, { "name": "Voices" },
              { "name": "Movie", "rect": {}, "components": [ { "type": "UIVideoPlayer" } ] },
              { "name": "Button", "rect": {}, "components": [ { "type": "Button",
                  "OnClickCB": [ { "target": { "ref": "", "type": "UIAudioPlayer" }, "method": "Play" } ] } ] } ] })"});
        return sources;
    }

    inline static AudioTest* s_Test = nullptr;
    ResRequestPtr m_Template;
    Boot m_Boot;
    bool m_IsOver = false;
};
