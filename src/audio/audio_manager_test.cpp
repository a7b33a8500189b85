/*
 * Plays AudioManager, largely through Lua scripts, and judges it by the starts, stops and volumes
 * in the media log and by which clips are still loaded. A script is a coroutine that runs one step
 * per frame of 10 ms, so its waits are counts of frames. Looking at the log empties it: `heard`
 * tells what happened since the last look.
 */
#include "engine/ui/widgets/button.h"
#include "src/audio/audio_test_base.h"

namespace {

class Clips : public AudioTest {
protected:
    void SetUp() override { Wake(); }
};

TEST_F(Clips, MusicFadesOutAndTheNextFadesIn)
{
    // The music must fade even when the game's clock stands still; the script's waits count
    // frames.
    tessel::Time::SetScale(0);
    // The frame that starts a clip adds the first fade step, so 0.01 and 49 frames more make 0.5.
    // A fade of 2 seconds has the speed 0.5 and is not over at 1.9. A clip that cannot be loaded
    // leaves b playing, whose 0.25 is halved midway through a one-second stop.
    Play(R"(
        local source = A.bgmPlayer
        A:Initialize("c.sound", "a.sound") repeat wait(0.01) until source:IsPlaying()
        wait(0.49) near(source.Volume, 0.5) wait(3) same(source.Volume, 1)
        Bench.click() heard("+a +c ")
        A:PlayBGM("a.sound") A:PauseBGM() assert(source:IsPaused()) A:UnpauseBGM() wait(0.2) heard("")

        A:PlayBGM("b.sound", 2) same(A.BgmResName, "b.sound") same(A.fadeSpeed, 0.5)
        wait(1.9) heard("") wait(0.3) heard("-a +b ")
        wait(2) A.BgmVolume, A.OverallVolume = 0.5, 0.5 same(source.Volume, 0.25) same(A.uiSfxPlayer.Volume, 0.5)
        A.OverallMute, A.BgmMute, A.UiSfxMute = true, false, false assert(source.Mute and A.uiSfxPlayer.Mute)
        A:SetBGMMixerGroup("Hits") same(source.Group.Name, "All/Hits") same(A:GetMixerGroup("Hit"), nil)

        A:PlayBGM("none.sound") wait(1) complained("can not find asset") heard("")
        A:StopBGM(1) wait(0.5) near(source.Volume, 0.125) wait(0.6) heard("-b ")
        A:PlayBGM("a.sound") A:StopBGM() wait(1) heard("") assert(not Bench.loaded("a") and not Bench.loaded("b")))");
}

TEST_F(Clips, MusicThatIsAskedForAgainWhileItFadesOutComesBack)
{
    // StopBGM cleared mPlaying, so the same name does not return early although a still sounds.
    // Its remaining half fades at speed 5, in 0.1 seconds, and then it starts anew. Both requests
    // must be given back before a unloads.
    Play(R"(
        A:PlayBGM("a.sound", 0) wait(0.2)
        A:StopBGM(1) wait(0.5) A:PlayBGM("a.sound", 0.2) wait(2)
        assert(A.bgmPlayer:IsPlaying()) same(A.bgmPlayer.Volume, 1)
        A:StopBGM() wait(1) assert(not Bench.loaded("a")))");
}

TEST_F(Clips, MusicWhoseClipHasEndedCanBeStopped)
{
    Play(R"(A:PlayBGM("a.sound", 0) wait(0.2))");
    Manager().DisposeAll();
    Play(R"(wait(0.5) A:StopBGM() heard("+a -a "))");
}

TEST_F(Clips, AFadeWithoutTimeEndsInAFrameWithoutTime)
{
    AudioManager& manager = *AudioManager::Instance();
    // Neither time is above zero, so the speed is kAtOnce and UpdateBgmFade takes a whole step of
    // 1. Speed times a frame of 0 seconds would be 0 and the fade would never end.
    for (float fadeTime : {0.0f, -1.0f}) {
        manager.PlayBGM(fadeTime < 0 ? "a.sound" : "b.sound", fadeTime);
        for (int frame = 0; frame < 20; ++frame)
            tessel::Engine::RunFrame(0);
        EXPECT_EQ(manager.bgmPlayer->GetVolume(), 1);
    }
    EXPECT_EQ(Heard(), "+b -b +a ");
}

TEST_F(Clips, OfSeveralThatLoadTheLastOneAskedForIsHeard)
{
    // The load of b ends before that of a, which was asked for earlier. When a arrives its turn
    // has passed and it is released; otherwise it would replace b.
    tessel::Assets::s_DelayFrames = 5;
    Play(R"(
        A:RequestUISoundSync("b.sound")   -- so it is there first
        A:PlayBGM("a.sound", 0) A:PlayBGM("b.sound", 0) A:Initialize("a.sound", "") A:Initialize("b.sound", "")
        wait(0.5) heard("+b ") Bench.click() heard("+b ") assert(not Bench.loaded("a")))");
}

TEST_F(Clips, NoMusicBeginsUnderAPause)
{
    // The pause holds the fade too: half of the one-second fade is done, and the other 0.5 seconds
    // pass only after UnpauseBGM. StopBGM lifts the pause, or its fade would stand still and a
    // would stay loaded.
    Play(R"(
        A:PlayBGM("a.sound", 0) A:PauseBGM() wait(0.5) heard("")          -- while the first one loads
        A:UnpauseBGM() wait(0.2) heard("+a ")
        A:PlayBGM("b.sound", 1) wait(0.5) A:PauseBGM() wait(2) heard("")   -- in the middle of a change
        A:UnpauseBGM() wait(0.7) heard("-a +b ")
        A:PauseBGM() A:PlayBGM("a.sound", 0) wait(0.2) heard("-b +a ")     -- who asks for music wants to hear it
        A:PauseBGM() A:StopBGM(0.1) wait(0.2) assert(not Bench.loaded("a")))");
}

TEST_F(Clips, MusicThatIsStoppedWhileItWaitsForAFadeDoesNotBegin)
{
    // At the stop b is loaded and a is half faded. With 0.5 the speed is 2, so a ends after 0.25
    // seconds; with 0 it ends at once. The waiting request is given back in both cases.
    Play(R"(
        for _, fade in ipairs({ 0, 0.5 }) do
            A:PlayBGM("a.sound", 0) wait(0.2) A:PlayBGM("b.sound", 1) wait(0.5)
            A:StopBGM(fade) wait(2) heard("+a -a ")
        end)");
}

TEST_F(Clips, VolumesAndMutesReachEverySoundAndNoOthersSetting)
{
    // Sounds get 0.5 * 0.5 = 0.25. Voices keep 0.5 when the overall volume drops and become 0.25
    // only when VoiceVolume is set again, even to the same value. The refused values lie more than
    // 0.001 outside the range. The last sum falls about 3e-17 below zero and counts as 0.
    Play(R"(
        A:RequestUISoundSync("a.sound") A:RequestUIVoice("b.sound") A.AutoCreateSoundPlayer = true wait(0.2)
        A.VoiceVolume, A.BgmVolume = 0.5, 0.25
        A.OverallVolume = 0.5 A.SoundVolume = 0.5
        for _ = 1, 12 do A:PlayUISound("a.sound") same(Bench.volume("a"), 0.25) end   -- the last one got a new player
        A.OverallMute = true same(Bench.volume("a"), 0) A:PlayUISound("a.sound") same(Bench.volume("a"), 0)
        A:PlayUIVoice("b.sound") same(Bench.volume("b"), 0.5)                         -- voices are never muted
        A.OverallMute, A.UiSfxMute = false, true A:PlayUISound("a.sound") same(Bench.volume("a"), 0)
        A.UiSfxMute = false same(Bench.volume("a"), 0.25)

        A.VoiceVolume = 0.5 A:StopAllUIVoice()
        A:StopUIVoice(A:PlayUIVoice("b.sound"), 100) wait(0.2) Bench.heard()
        A:PlayUIVoice("b.sound") same(Bench.volume("b"), 0.25)                        -- on the player that has faded

        for _, volume in ipairs({ -1, 1e9, 1.01 }) do
            A.BgmVolume = volume complained("refused") same(A.BgmVolume, 0.25) same(Bench.stored("BGMVolume", 1), 0.25)
        end
        A.BgmVolume = 0.3 - 0.1 - 0.1 - 0.1 same(A.BgmVolume, 0) same(Bench.stored("BGMVolume", 1), 0))");
}

TEST_F(Clips, ATemplatesButtonPlaysASound)
{
    m_Audio->GetTransform()->Find("Button")->GetOwner()->Get<tessel::Button>()->OnPointer(tessel::PointerKind::Click,
                                                                                          {});
    Frames(20);
    EXPECT_EQ(Heard(), "+c ");
}

TEST_F(Clips, ASoundKeepsItsClipWhileTheApplicationIsPaused)
{
    Play(R"(A:RequestAndPlayUIVoiceAutoRelease("a.sound") A:PlayUISoundAutoRelease("b.sound") wait(1))");
    PauseApplication(true);
    // The paused minute must not count. With one second before it and one after, the clips of 2.5
    // seconds are still held; the next second releases them.
    tessel::Engine::RunFrame(60);
    PauseApplication(false);
    Play(R"(
        wait(1) assert(Bench.loaded("a") and Bench.loaded("b")) heard("+b +a ")
        wait(1) assert(not Bench.loaded("a") and not Bench.loaded("b")))");
}

TEST_F(Clips, UiSoundsAreCounted)
{
    // Two requests and one release leave one count, enough for the looped play, which outlasts the
    // 2.5 seconds and ClearInnerGameAudio. At the end c plays twice, 0.2 seconds apart: after 2.6
    // seconds the first play is over, but the second still holds the clip.
    Play(R"(
        same(A:PlayUISound("a.sound"), -1) complained(" 播放音效资源失败，资源未加载  a.sound")
        A:RequestUISound("a.sound") same(A:PlayUISound("a.sound"), 1) wait(0.2) heard("+a ")   -- it waits for its clip
        A:RequestUISoundSync("a.sound") A:ReleaseUISound("a.sound")
        local id = A:PlayUISound("a.sound", true) A:ClearInnerGameAudio() wait(3)
        A:StopUISound(id) heard("+a -a ")
        A:ReleaseUISound("a.sound") A:RequestUISound("b.sound") A:ReleaseUISound("b.sound")
        A:RequestUISoundSync("none") complained("音效资源 [none] 加载失败")

        A.Owner:Get("UIAudioPlayer"):Play() wait(0.2) A:PlayUISoundAutoRelease("c.sound")
        wait(2.4) heard("+c +c ") assert(Bench.loaded("c"))
        wait(1) assert(not Bench.loaded("a") and not Bench.loaded("b") and not Bench.loaded("c")))");
}

TEST_F(Clips, InGameSoundsPauseAndAreLimitedByName)
{
    // Two plays of a name may sound together, so 3 ends 1. Paused plays keep their places, so 4
    // ends 2 even 11 seconds later. At speed 2 the clip of 2.5 seconds takes 1.25: it still plays
    // after 1.24 and is over after 1.26.
    Play(R"(
        A:RequestInnerGameSound("a.sound") A:RequestInnerGameSound("none")
        same(A:PlayInnerGameSfx("a.sound"), -1) complained("资源未加载")
        wait(0.2) same(A:PlayInnerGameSfx("none"), -1)
        complained("[Audio] load sound res error, res:none", "Audio [none] is not ready!")

        for id = 1, 3 do same(A:PlayInnerGameSfx("a.sound", false, 0.5, "Hits"), id) end
        same(Bench.volume("a"), 0.5)
        assert(not A:IsInnerSfxPlaying(1) and A:IsInnerSfxPlaying(2))
        A:PauseAllInnerGameSfx() wait(11) A:UnpauseAllSfx()
        same(A:PlayInnerGameSfx("a.sound"), 4) assert(not A:IsInnerSfxPlaying(2))   -- what was paused still counts
        A:StopRestInnerGameSfx(3) assert(not A:StopInnerGameSfx(2))
        A.InnerGameSoundPlaySpeed = 2 wait(1.24) assert(A:IsInnerSfxPlaying(3))
        wait(0.02) assert(not A:StopInnerGameSfx(3))
        A:PlayInnerGameSfx("a.sound", true) Bench.heard() A:StopAllInnerGameSfx() heard("-a "))");
}

TEST_F(Clips, ABetterSoundTakesThePlaceOfTheLastWorseOne)
{
    // A smaller number is better, and AC_Born has room for two here. Beside 5 and 7, a 6 ends 7,
    // while 7 and 8 are refused. Beside 9 and 8, a 1 ends 8, the later one and not the worst.
    // Further down, 1 + 2 + 8 plays take all 11 players. Had the failed play(1) left a record, the
    // final 9 would find the category full.
    Play(R"(
        A:RequestInnerGameSound("a.sound") A:RequestUISoundSync("b.sound") wait(0.2)
        local function play(priority, category)
            return A:PlayInnerGamePrioritySfx("a.sound", category or EAudioCategory.AC_Born, priority)
        end
        for _, case in ipairs({ { 5, 7, 6, "first" }, { 5, 7, 7, "both" }, { 5, 7, 8, "both" }, { 5, 7, 3, "first" },
                                { 9, 8, 1, "first" }, { 7, 5, 6, "second" } }) do
            local first, second, third = play(case[1]), play(case[2]), play(case[3])
            same(A:IsInnerSfxPlaying(first), case[4] ~= "second") same(A:IsInnerSfxPlaying(second), case[4] ~= "first")
            same(third == -1, case[4] == "both") assert(play(99, EAudioCategory.AC_NONE) > 0)
            A:StopAllInnerGameSfx()
        end

        -- The scene's one player and ten more are taken: a play without one stops nothing and holds no place.
        local first, second = play(5), A:PlayInnerGameSfx("a.sound")
        A:PlayInnerGameSfx("a.sound")
        for _ = 1, 8 do assert(A:PlayUISound("b.sound") > 0) end
        same(A:PlayUISound("b.sound"), -1) complained("没有足够的SimpleSfxPlayer，音效播放失败")
        Bench.heard() same(play(1), -1) same(play(1), -1) same(A:PlayInnerGameSfx("a.sound"), -1) heard("")
        A.AutoCreateSoundPlayer = true assert(play(9) > 0))");
}

TEST_F(Clips, VoicesWaitForTheirClipAndFadeOut)
{
    // The prefab sets the voice volume to 0.8, so halfway through the 500 ms fade it is 0.4. The
    // voice counts as stopped as soon as the fade begins. At the end ten plays take every voice
    // player and the eleventh gives -1.
    Play(R"(
        local id = A:RequestAndPlayUIVoiceAutoRelease("a.sound") same(id, 1) same(A:GetPlayingVoiceSecLength(id), -1)
        wait(0.2) heard("+a ") same(A:GetPlayingVoiceSecLength(id), 2.5) same(A:GetVoiceSecLength("a.sound"), 2.5)
        A:StopUIVoice(id, 500) assert(not A:CheckUIVoicePlaying(id))
        wait(0.25) near(Bench.volume("a"), 0.4) wait(0.3) heard("-a ")

        A:RequestUIVoice("b.sound") A:StopUIVoice(A:PlayUIVoice("b.sound"))   -- gives up the reference
        id = A:RequestAndPlayUIVoiceAutoRelease("none") wait(3) complained("语音资源 [none] 加载失败")
        heard("") assert(not A:CheckUIVoicePlaying(id) and not Bench.loaded("a") and not Bench.loaded("b"))

        A:RequestInnerGameVoice("c.sound") A:RequestUIVoice("a.sound") wait(0.2)
        local ui, first = A:PlayUIVoice("a.sound"), A:PlayInnerGameVoice("c.sound")
        local second = A:PlayInnerGamePriorityVoice("c.sound", EAudioCategory.AC_Born, 1, true)
        A.VoiceVolume = 0.5 same(Bench.volume("c"), 0.5)
        A:PauseAllInnerGameVoice() wait(1) assert(not A:IsInnerVoicePlaying(first)) A:UnpauseAllVoice()
        A:StopRestInnerGameVoice(second) assert(not A:StopInnerGameVoice(first) and A:IsInnerVoicePlaying(second))
        A:StopAllInnerGameVoice() A:ClearInnerGameAudio() heard("-c -c ")
        assert(A:CheckUIVoicePlaying(ui)) A:StopAllUIVoice() heard("-a ")
        for _ = 1, 10 do assert(A:PlayUIVoice("a.sound") > 0) end
        same(A:PlayUIVoice("a.sound"), -1) complained("没有足够的SimpleSfxPlayer，语音播放失败")
        A:ReleaseUIVoice("a.sound") same(A:GetVoiceSecLength("a.sound"), -1))");
}

} // namespace
