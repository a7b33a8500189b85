/*
 * Tests the audio manager from end to end, mostly by running Lua snippets against a bench that
 * records each start as "+cue" and each stop as "-cue". The fixture brings the whole audio up and
 * takes the start of the default music off the record, so a test begins with that music playing.
 * Snippets move time on with waits, then compare the record, the volumes, the loaded sheets and
 * the complaints; a warning or error that is not expected fails them. Late loads are forced
 * through a static frame delay. The last part makes thousands of seeded random calls and checks
 * that no player or sheet is lost.
 */
#include "src/audio/audio_test_base.h"

#include <random>

namespace {

class Middleware : public AudioTest {
protected:
    void SetUp() override
    {
        BringUp();
        // Reading the record also empties it. A failure here is fatal, so the test body does not
        // run on a half-started audio.
        ASSERT_EQ(Heard(), "+M_juwai_denglu ");
    }
};

TEST_F(AudioTest, ComesUpWithDownloadedSheetsUnlessTheStartFailed)
{
    // 7000 samples at a rate of 1000 last 7 s, which is the 7000 ms expected at the end. That
    // total shows the downloaded file was used.
    Download("m_juwai_denglu.awb", R"({ "Waves": [ { "Name": "M_juwai_denglu", "Samples": 7000, "Rate": 1000 } ] })");
    Download("m_juwai_denglu.acb");
    BringUp(EGameMainState::Error);
    EXPECT_FALSE(AudioManager::Instance()->InitLoginInfoEnd());
    // The stop is given between the failed start and the good one and has to hold through the
    // latter: the click is heard, the music only once it is asked for.
    AudioManager::Instance()->StopMiddlewareBGM();
    BringUp();
    Play(R"(
        assert(A.InitLoginInfoEnd and A.IsStopPlayMiddlewareBgm)
        Bench.click() heard("+ui_common_01 "))");
    AudioManager::Instance()->PlayMiddlewareDefaultBGM();
    EXPECT_EQ(Heard(), "+M_juwai_denglu ");
    EXPECT_EQ(MiddlewareAudioManager::Instance()->GetPlayingBGMTotalTimeMs(), 7000);
}

TEST_F(AudioTest, TheKeyOfTheSettingsReachesTheDecrypterAndNoLog)
{
    using Log = BaseUtil::LogHelper;
    // The levels that do not fail a snippet by themselves. Warnings and errors are already covered
    // by Play.
    const auto quietSinks = {&Log::LogTrace, &Log::LogDebug, &Log::LogInfo, &Log::LogFatal};
    std::string log; // `Play` fails on a warning or an error
    for (auto* sinks : quietSinks)
        sinks->Add([&](std::string_view line) { log += line; });
    AppConfigInfo settings;
    settings.GameConfig = {{"SoundEncryptKey", "7305518249661"}};
    Configure(settings);
    BringUp();
    EXPECT_TRUE(tessel::Media::HasDecrypter());
    Play(R"(
        same(MiddlewareAudioManager.C_ENCRYPT_KEY, "7305518249661")
        MiddlewareAudioManager.C_ENCRYPT_KEY = "7305518249662" A:InitMiddlewareHandlerComponent()
        M:PlayBGM(2, "a.acb", "theme", 0) wait(0.2))");
    // The sinks hold a reference to the local string, so they have to go before it does.
    for (auto* sinks : quietSinks)
        sinks->Clear();
    // Proves that the sinks caught anything at all; without it the next check would also pass on
    // an empty log.
    EXPECT_THAT(log, testing::HasSubstr("AudioManager.Init"));
    // The two keys of this test differ in their last digit only. Searching for what they share
    // covers both.
    EXPECT_THAT(log, testing::Not(testing::HasSubstr("730551824966")));
}

// The stop is on record as soon as the fade begins, the new start only when it is over, hence the
// checks at 0.9 s and 1.1 s. Of two requests in a row the first is dropped with a complaint.
// Paused music has nothing to fade, so the next cue starts at once despite its fade of 1 s. At the
// end the sheet of the last request is still held, while the others have passed the 3 s after
// which the music cache lets go.
TEST_F(Middleware, MusicFadesOutBeforeTheNextAndNeverPlaysBesideIt)
{
    Play(R"(
        M:PlayBGM(2, "a.acb", "theme") wait(0.9) heard("-M_juwai_denglu ")   -- a fade of a second
        wait(0.2) heard("+theme ") same(M:GetBGMAudioId(), 2)
        M:PlayBGM(2, "a.acb", "theme") wait(0.1) heard("")
        M:PlayBGM(3, "a.acb", "a", 0) heard("-theme +a ")
        M:PlayBGM(4, "b.acb", "theme", 0) M:PlayBGM(5, "c.acb", "theme", 0) wait(0.2) heard("-a +theme ")
        complained("BeginPlayBGM drops b.acb")
        M:PauseBGM() M:PlayBGM(6, "c.acb", "c", 1) heard("-theme +c ")
        M:SetBGMControlValue("intensity", 1.7) M:SetBGMControlValue("", 1)
        M:StopBGM(1.5) wait(1.4) assert(M:BGMPlayerIsPlaying()) wait(0.2) assert(not M:BGMPlayerIsPlaying())
        wait(5)
        assert(Bench.loaded("c.acb") and not Bench.loaded("a.acb") and not Bench.loaded("b.acb")))");
}

TEST_F(Middleware, FadePauseResumesWhereTheFadeInEnds)
{
    Play(R"(
        M:StopBGM(0) M:PlayBGM(2, "a.acb", "theme", 0.3)
        repeat wait(0.01) until M:BGMPlayerIsPlaying()
        wait((10000 - M:GetPlayingBGMTimeSyncedWithAudio()) / 1000)
        M:PauseBGM() wait(2) assert(not M:BGMPlayerIsPlaying())
        M:UnpauseBGM() same(M:GetPlayingBGMTimeSyncedWithAudio(), 10300)
        M:PauseBGM() wait(0.1) M:UnpauseBGM() same(M:GetPlayingBGMTimeSyncedWithAudio(), 10400)
        same(M:GetPlayingBGMTotalTimeMs(), 60000)
        wait(49.4) M:PauseBGM() wait(1) M:UnpauseBGM() same(M:GetPlayingBGMTimeSyncedWithAudio(), 0)
        M:PlayBGM(3, "a.acb", "a", 0) same(M:GetPlayingBGMTotalTimeMs(), 2500))"); // its file names no wave
}

// The second request comes 0.2 s into a fade of 0.5 s, while the old playback still sounds. Taking
// that for playing music would drop the request, and the fade would then end in silence.
TEST_F(Middleware, MusicThatFadesIntoAPauseIsHeardWhenItIsAskedForAgain)
{
    Play(R"(
        M:PlayBGM(2, "a.acb", "theme", 0.5) wait(2) M:PauseBGM() wait(0.2)
        M:PlayBGM(2, "a.acb", "theme", 0.5) wait(2) assert(M:BGMPlayerIsPlaying()))");
}

// Tries both moments at which a stop could be undone: at 0.2 s, within the fade of a second, and
// after the fade has ended.
TEST_F(Middleware, AnUnpauseDoesNotBringStoppedMusicBack)
{
    Play(R"(
        M:StopBGM(1) wait(0.2) M:PauseBGM() M:UnpauseBGM()   -- while it fades
        wait(1) M:PauseBGM() M:UnpauseBGM()                  -- and after
        wait(1) heard("-M_juwai_denglu "))");
}

TEST_F(Middleware, NoMusicBeginsUnderAPause)
{
    // Sheets arrive some frames late, so the pause falls between the request and the start.
    tessel::Assets::s_DelayFrames = 5;
    // The first check forbids only a "+", because the stop of the earlier music may be on record.
    // In the last line the pause and unpause still act on the old cue, as the new sheet has not
    // arrived: b stops, resumes, and gives way to c once that is loaded.
    Play(R"(
        for _, fade in ipairs({ 0, 0.5 }) do
            M:PlayBGM(2, "a.acb", "a", fade) M:PauseBGM() wait(2)
            assert(not Bench.heard():find("+")) assert(not M:BGMPlayerIsPlaying())
            M:UnpauseBGM() wait(0.1) heard("+a ")
            M:PlayBGM(2, "b.acb", "b", 0.5) wait(0.2) M:PauseBGM() wait(2) heard("-a ")   -- in the middle of a change
            M:UnpauseBGM() wait(0.1) heard("+b ")
        end
        M:PlayBGM(2, "c.acb", "c", 0) M:PauseBGM() M:UnpauseBGM() wait(0.2) heard("-b +b -b +c "))");
}

// Both requests wait for the same sheet, so its arrival could start either. The earlier one has to
// give up by itself, although its sheet did load.
TEST_F(Middleware, OfTwoCuesThatWaitForTheirSheetOnlyTheLastIsHeard)
{
    tessel::Assets::s_DelayFrames = 5;
    Play(R"(M:PlayBGM(2, "a.acb", "theme", 0) M:PlayBGM(3, "a.acb", "a", 0) wait(0.3) heard("-M_juwai_denglu +a "))");
}

TEST_F(Middleware, EachSoundHasItsOwnScaler)
{
    Play(R"(
        M:RequestInnerGameSoundSync({ "a.acb", "b.acb" }) M:RequestUICueSheetSync("a.acb")
        local id = M:PlayUICue("a.acb", "a", false, 0.25) M.SoundVolume = 0.8 wait(0.01) near(Bench.volume("a"), 0.2)
        M:StopUICue(id) M:PlayUICue("a.acb", "a") near(Bench.volume("a"), 0.8)
        wait(3) M.AutoCreateSoundPlayer = true M.OverallVolume = 0.5
        for _ = 1, 11 do M:PlayUICue("a.acb", "a") near(Bench.volume("a"), 0.4) end   -- the last one got a new player
        wait(3)

        -- A sound that rings out shares its player with the next one: neither takes the other's scaler or loop.
        M:StopInnerGameSfx(M:PlayInnerCue("a.acb", "a", false, 0.5))
        M.UiSfxMute = true wait(0.01) same(Bench.volume("a"), 0) M.UiSfxMute = false M:PlayInnerCue("b.acb", "b", true)
        M.OverallVolume = 1 wait(0.01) near(Bench.volume("a"), 0.4)
        M.OverallVolume = 0.5 wait(0.01) near(Bench.volume("b"), 0.4)
        wait(3) M:ClearInnerGameAudio() heard("-b "))");
}

TEST_F(Middleware, AManagerThatAScriptMadeAnewPlays)
{
    tessel::Destroy(MiddlewareAudioManager::Instance()->GetOwner());
    // The new manager wakes as a surplus one, without players. It takes over in its own update,
    // once the old one is gone, hence the two frames.
    AudioManager::Instance()->InitMiddlewareAudioManager(); // while the other is still there
    Frames(2);
    Heard();
    // The UI sound plays before this manager was initialized, because the static flag made it
    // build its pools when it took over. Its first Initialize still starts music, as that depends
    // on a flag of the object.
    Play(R"(
        M:RequestUICueSheetSync("a.acb") assert(M:PlayUICue("a.acb", "a") >= 0 and M:PlayInnerCue("a.acb", "a") >= 0)
        complained("未预加载") assert(M:PlayUIVoiceCue("a.acb", "a") >= 0) wait(0.1) heard("+a +a +a ")
        M:Initialize(AudioManager.m_strDefaultAcfName, "a.acb", "a", "c.acb", "c", 9) heard("+c ")
        Bench.click() heard("+a ") assert(M:PlayUICue("a.acb", "a") >= 0))");
}

// The load itself reports the failure. Whoever waited for the sheet must not add a second message
// about a name that is not loaded.
TEST_F(Middleware, AFailedLoadIsToldOnce)
{
    Play(R"(
        M:RequestUIVoice("none.acb", true) wait(0.2) local told = Bench.complaints()
        assert(told:find("acb资源[none.acb]加载失败", 1, true) and not told:find("not load name", 1, true), told))");
    Download("a.acb", "half a download");
    Play(R"(M:RequestUICueSheetSync("a.acb") complained("Load Cue Sheet Asset Failed"))");
}

// A failed request must not be remembered as the current music, or the same call would be ignored
// after the file has been repaired. Two equal calls during a load still give one start.
TEST_F(Middleware, MusicThatFailedToLoadMayBeAskedForAgain)
{
    Download("a.acb", "half a download");
    Play(R"(M:PlayBGM(2, "a.acb", "a", 0) wait(0.2) complained("异步加载失败") heard(""))");
    Download("a.acb");
    Play(R"(
        M:PlayBGM(2, "a.acb", "a", 0) M:PlayBGM(2, "a.acb", "a", 0)   -- the second finds it loading
        wait(0.2) heard("-M_juwai_denglu +a "))");
}

TEST_F(Middleware, InGameSoundsRunAtTheirSpeedWhateverTheTimeScale)
{
    tessel::Time::SetScale(0.1f);
    Play(R"(
        M:RequestInnerGameSoundSync({ "a.acb" }, 1) M:RequestInnerGameSoundASync("b.acb")
        local first, second = M:PlayInnerCue("a.acb", "a"), M:PlayInnerCue("a.acb", "a")
        same(first, 0)
        wait(2.08) assert(M:StopInnerGameSfx(first))
        wait(0.01) assert(not M:StopInnerGameSfx(second)) heard("+a +a ")

        M.InnerGameSoundPlaySpeed = 0 complained("speed must be above 0") near(M.InnerGameSoundPlaySpeed, 1.2)
        M.InnerGameSoundPlaySpeed = 2
        first = M:PlayInnerCue("b.acb", "b") M:PauseAllInnerGameSfx() wait(3) M:UnpauseAllSfx()
        wait(1.24) assert(M:StopInnerSfxCue(first, "theme")) complained("PlayCue not Load:theme")
        wait(0.02) assert(not M:StopInnerSfxCue(first, "b")) heard("+b ")

        M:PlayInnerCue("c.acb", "c", true) complained("资源未预加载 引用对象为空 acb:c.acb bIsInnerPlayer:True")
        M:PlayInnerCue("a.acb", "a") M:StopAllInnerGameSound() heard("+c +a -c ")   -- the one without a loop rings out
        M:ClearInnerGameAudio() heard("-a "))");
}

// The two failed plays at the top use up no id, so the first good one gets 0. Once the short
// sounds are over only the loop with scaler 0.5 is left, and 0.6 * 0.5 = 0.3. After 7.5 s the
// sheet of b has passed the age of 5 s and is gone; that of a stays as long as its loop plays, and
// that of c because it was requested and not given back. When the loop stops, the next check, at
// most a second later, lets a go.
TEST_F(Middleware, UiSoundsShareTenPlayersAndTheirSheetsGoWhenOldAndIdle)
{
    Play(R"(
        same(M:PlayUICue("a.acb", "a"), -1) complained("资源未预加载")
        same(M:RequestUICueSheetSync("a.acb"), 0) M:RequestUICueSheetAsync("c.acb")
        same(M:PlayUICue("a.acb", "none"), -1) complained("CueSheet :a.acb 不存在Cue: none")
        for id = 0, 9 do same(M:PlayUICue("a.acb", "a"), id) end
        same(M:PlayUICue("a.acb", "a"), -1) complained("音效播放失败")
        M.AutoCreateSoundPlayer = true
        local id = M:PlayUICue("a.acb", "a", true, 0.5) same(Bench.volume("a"), 1)
        assert(M:StopUIPlayer(0) and not M:StopUICue(0)) heard("-a ")
        wait(3) M.SoundVolume = 0.6 wait(0.01)
        near(Bench.volume("a"), 0.3)

        M:PlayUIAcbCueDontRelease("b.acb", "b") M:PlayUIAcbCueAutoRelease(AudioManager.m_strDefaultUIAcb, "ui_common_00")
        M:SetAutoReleaseUICueSheet("a.acb") wait(3.5) heard("+ui_common_00 +b ") assert(Bench.loaded("b.acb"))
        wait(4) assert(Bench.loaded("a.acb") and not Bench.loaded("b.acb") and Bench.loaded("c.acb"))
        M:StopUICue(id) wait(1.1) assert(not Bench.loaded("a.acb")))");
}

TEST_F(Middleware, VoicesWaitForTheirSheetUnlessTheyWereStopped)
{
    tessel::Assets::s_DelayFrames = 3;
    Play(R"(
        local id = M:PlayUIVoiceCue("a.acb", "a") same(id, 1)
        wait(0.02) assert(M:CheckUIVoicePlaying(id)) heard("")
        wait(0.1) heard("+a ") same(M:GetPlayingVoiceSecLength(id), 2)
        M:StopVoice(id, 500) wait(0.45) assert(M:CheckUIVoicePlaying(id))
        wait(0.1) assert(not M:CheckUIVoicePlaying(id)) heard("-a ")

        M:PlayUIVoiceCue("b.acb", "b") M:StopAllVoice()
        id = M:PlayUIVoiceCue("a.acb", "a") wait(0.2) heard("+a ") M:StopVoice(id) heard("-a ") wait(0.01)

        M:StopVoice(M:PlayUIVoiceCue("none.acb", "a")) wait(0.2) complained("加载 cuesheet :none.acb 失败")
        M:PlayUIVoiceCue("c.acb", "c", true) wait(0.2) heard("+c ")
        M:ReleaseUIVoice("c.acb", true) heard("-c ")

        same(M:GetVoiceSecLength("c.acb", "theme"), -1) same(M:GetVoiceSecLengthSyncReq("c.acb", "theme"), 60)
        M:RequestUIVoice("empty.acb") wait(0.2)
        same(M:PlayRandomUIVoiceCue("empty.acb"), -1) complained("pCueInfoList is null strAcbName:empty.acb")
        assert(M:PlayRandomUIVoiceCue("c.acb") > 0 and Bench.heard() ~= "")

        M:ReleaseUIVoice("b.acb", true)
        M:RequestInnerGameVoice("b.acb") same(M:PlayCueInnerVoice("b.acb", "b"), -1) complained("AsyncLoading")
        wait(0.2) M:PlayCueInnerVoice("b.acb", "b", true) M:ClearInnerGameAudio() heard("+b -b ")

        M:StopAllVoice() M:RequestInnerGameVoice("b.acb") wait(0.2)
        for _ = 1, 40 do M:PlayCueInnerVoice("b.acb", "b") end
        same(M:PlayCueInnerVoice("b.acb", "b"), -1) M.AutoCreateVoicePlayer = true
        same(M:PlayUIVoiceCue("a.acb", "a"), -1) complained("语音播放失败")   -- UI voices never grow the pool
        assert(M:PlayCueInnerVoice("b.acb", "b") > 0))");
}

// The request and the playing voice hold the sheet separately. Stopping the voice may give back
// only its own share, so the sheet outlasts the 5 s of the cache until the request is released as
// well.
TEST_F(Middleware, AStoppedVoiceLeavesTheSheetToWhoeverAskedForIt)
{
    tessel::Assets::s_DelayFrames = 3;
    Play(R"(
        M:RequestUIVoice("a.acb") M:StopVoice(M:PlayRandomUIVoiceCue("a.acb"))
        wait(9) assert(Bench.loaded("a.acb"))
        M:ReleaseUIVoice("a.acb") wait(2) assert(not Bench.loaded("a.acb")) heard(""))");
}

// A bad project path changes nothing. A good one stops the voices and swaps the click sound but
// leaves the music, whose id becomes 0. The next repeat comes while theme is still on its way, and
// theme has to start all the same. The pause of 6 s is longer than the 3 s of the music cache,
// which shows that the sheet is still held. The eleventh UI sound fails, so no second set of
// players was made.
TEST_F(Middleware, ASecondInitializeKeepsTheMusicAndAddsNoPlayers)
{
    Play(R"(
        M:Initialize("none.acf", "", "", "", "", 0) complained("no project file none.acf")
        M:PlayUIVoiceCue("b.acb", "b") wait(0.1)
        M:Initialize(AudioManager.m_strDefaultAcfName, "a.acb", "a", "c.acb", "c", 9)
        Bench.click() heard("+b -b +a ") same(M:GetBGMAudioId(), 0)
        M:PlayBGM(2, "c.acb", "theme") M:Initialize(AudioManager.m_strDefaultAcfName, "a.acb", "a", "c.acb", "c", 9)
        wait(2) M:PauseBGM() wait(6) M:UnpauseBGM() heard("-a -M_juwai_denglu +theme -theme +theme ")
        for _ = 1, 10 do M:PlayUICue("a.acb", "a") end
        same(M:PlayUICue("a.acb", "a"), -1) complained("音效播放失败")
        A:InitMiddlewareHandlerComponent() A:InitMiddlewareAudioManager()
        wait(5) assert(MiddlewareAudioManager.Instance == M and M:BGMPlayerIsPlaying())
        MiddlewareAudioManager.C_ENCRYPT_KEY = "1" same(MiddlewareAudioManager.C_ENCRYPT_KEY, "1"))");
}

// A new overall volume reaches the music only with the next music volume, then as 0.5 * 0.5 =
// 0.25. A volume that is not a number is refused, and 0.75 stays.
TEST_F(Middleware, VolumesSurviveARestartAndMutesDoNot)
{
    Play(R"(
        M.OverallVolume = 0.5 wait(0.01) same(Bench.volume("M_juwai_denglu"), -1)
        M.BgmVolume = 0.5 wait(0.01) same(Bench.volume("M_juwai_denglu"), 0.25)
        M.SoundVolume, M.VoiceVolume = 0.75, 0.125
        M.SoundVolume = 0 / 0 complained("refused")
        M.UiSfxMute, M.OverallMute, M.BgmMute = true, true, false wait(0.01) same(Bench.volume("M_juwai_denglu"), 0)
        M.BgmVolume = 0.25 wait(0.01) same(Bench.volume("M_juwai_denglu"), -1) M.BgmVolume = 0.5
        M.OverallMute = false Bench.click() same(Bench.volume("ui_common_01"), 0))");
    // A stored value just below zero has to be read back as exactly 0.
    tessel::Preferences::Set("VoiceVolume", -2.8e-8f);
    // Clears the statics too, so the managers made below find nothing but the stored preferences.
    Restart();
    EXPECT_FALSE(MiddlewareAudioManager::IsInitialized());
    const auto* middleware = (new tessel::SceneObject("Middleware"))->Add<MiddlewareAudioManager>();
    const auto* manager = (new tessel::SceneObject("Audio"))->Add<AudioManager>();
    EXPECT_EQ(std::tuple(middleware->BgmVolume(), middleware->SoundVolume(), middleware->VoiceVolume()),
              std::tuple(0.5f, 0.75f, 0.0f));
    // Overall volume and mutes are not stored: they come back as 1 and false.
    EXPECT_EQ(std::tuple(middleware->OverallVolume(), middleware->UiSfxMute()), std::tuple(1.0f, false));
    EXPECT_EQ(manager->SoundVolume(), 0.75f);
}

// Two objects write the same preferences. Each may store only the volume that was set on it, or
// its older copy of another would overwrite what the other object has just saved.
TEST_F(Middleware, AVolumeIsStoredWithoutTheOthers)
{
    Play(R"(
        M.BgmVolume = 0.25 A.OverallVolume = 0.5 same(Bench.stored("BGMVolume", 1), 0.25)
        A.SoundVolume = 0.75 M.OverallVolume = 0.5 same(Bench.stored("SoundVolume", 1), 0.75))");
}

TEST_F(Middleware, BadSheetsLeaveTheMusicPlaying)
{
    // Three ways to be unusable: text that breaks off, a negative length, and a wave whose rate of
    // 0 would have to be divided by. The loop adds a file that does not exist and one of another
    // kind.
    Download("a.acb", R"({ "Cues": [ { "Name": "a", "Leng)");
    Download("b.acb", R"({ "Cues": [ { "Name": "a", "LengthMs": -1 } ] })");
    Download("c.acb", R"({ "Cues": [ { "Name": "a", "LengthMs": 1, "Wave": { "Samples": 1, "Rate": 0 } } ] })");
    Play(R"(
        for _, acb in ipairs({ "a.acb", "b.acb", "c.acb", "none.acb", "a.usme" }) do
            M:PlayBGM(2, acb, "a") wait(0.1) complained("acb资源[" .. acb .. "]加载失败", "异步加载失败")
            same(M:RequestUICueSheetSync(acb), -1) complained("acb资源[" .. acb .. "]加载失败")
            M:PlayUIAcbCueAutoRelease(acb, "a") wait(0.1) complained("CueSheet 引用对象为空 acb:" .. acb)
            assert(not Bench.loaded(acb))
        end
        M:PlayBGM(2, "empty.acb", "a") wait(0.1) complained("不存在Cue: a")
        M:PlayBGM(2, nil, "a") complained("strAcb is empty")
        wait(9) heard("") assert(M:BGMPlayerIsPlaying()))");
}

// The voice request is still loading when the UI asks for the same sheet at once. Both have to end
// up with one sheet, and releasing the voice's share by force must not cut off the UI sound.
TEST_F(Middleware, ASheetThatTwoLoadAtOnceIsOne)
{
    tessel::Assets::s_DelayFrames = 5;
    Play(R"(
        M:RequestUIVoice("a.acb") wait(0.03)
        M:RequestUICueSheetSync("a.acb") M:PlayUICue("a.acb", "a") wait(0.2)
        M:ReleaseUIVoice("a.acb", true) heard("+a "))");
}

// Leaves a voice waiting for its sheet, a fade-out under way and the next music loading, then
// destroys the owner. No task may resume later, and a click must not reach the dead manager.
TEST_F(Middleware, TasksEndWithTheManager)
{
    auto* manager = MiddlewareAudioManager::Instance();
    manager->PlayUIVoiceCue("a.acb", "a");
    manager->PlayBGM(2, "M_juwai_denglu.acb", "M_juwai_denglu");
    manager->StopBGM(1);
    manager->PlayBGM(2, "b.acb", "b");
    tessel::Destroy(m_Audio.Get());
    Frames(20);
    BeforeClickHook().Proc();
    EXPECT_EQ(Heard(), "-M_juwai_denglu ");
    EXPECT_THAT(Manager().GetAssets(), testing::IsEmpty());
}

TEST_F(Middleware, APreparedCueIsHeldBackUntilItIsPlayed)
{
    // Keep this request until the end: the player holds its sheet only weakly.
    const auto request = Sync("a.acb", LoadType::CueSheetAudio);
    SimpleCuePlayer player(1, false);
    player.Prepare("a.acb", SheetOf(request), "a");
    // Prepared is not yet ready: the second answer turns true only after some frames, and the cue
    // stays silent until PlayCue.
    EXPECT_TRUE(player.IsPrepare() && !player.AllCueIsPreparePlaying());
    Frames(200);
    EXPECT_TRUE(player.AllCueIsPreparePlaying());
    EXPECT_EQ(Heard(), "");
    TaskManager::Instance()->StartTask(player.PlayCue("a"));
    EXPECT_EQ(Heard(), "+a ");
}

class RandomCalls : public Middleware, public testing::WithParamInterface<int> {
protected:
    // Answers 0 to below - 1, so `below` must be above 0.
    int Pick(int below) { return static_cast<int>(m_Random() % below); }

    // Makes one call with random arguments. They include a missing sheet, cues that their sheet
    // lacks, and ids that have ended or were never given.
    void CallOne(MiddlewareAudioManager& m)
    {
        // Two times in three the cue is the first letter of the sheet, "a" for "a.acb", otherwise
        // "theme".
        const std::string acb = kSheets[Pick(4)], cue = Pick(3) ? acb.substr(0, 1) : "theme";
        const bool flag = Pick(2);
        // Takes one of the last eight answers, as older ones have mostly ended: with 20 stored, an
        // index from 12 to 19. Failed plays are stored too, so -1 comes up as well.
        const int32_t id = m_Ids.empty() ? 0 : m_Ids[m_Ids.size() - 1 - Pick(std::min<int>(int(m_Ids.size()), 8))];
        const float fade = float(Pick(3)) * 0.2f;
        // The entry that stops all voices or clears the in-game audio does nothing three times in
        // four; otherwise sounds and sheets would seldom pile up. Entries that change the load
        // delay or run frames are mixed in, so calls fall in the middle of loads and fades.
        const std::function<void()> calls[] = {
            [&] { m.PlayBGM(1, acb, cue, fade); },
            [&] { m.StopBGM(fade); },
            [&] { flag ? m.PauseBGM() : m.UnpauseBGM(); },
            [&] { flag ? void(m.RequestUICueSheetSync(acb)) : m.RequestUICueSheetAsync(acb); },
            [&] { m.SetAutoReleaseUICueSheet(acb); },
            [&] { m.PlayUIAcbCueAutoRelease(acb, acb.substr(0, 1)); },
            [&] { m_Ids.push_back(m.PlayUICue(acb, cue, flag)); },
            [&] { m.RequestInnerGameSoundASync(acb), m.RequestInnerGameVoice(acb); },
            [&] { m_Ids.push_back(m.PlayInnerCue(acb, cue, flag)); },
            [&] { flag ? m.PauseAllInnerGameSfx() : m.UnpauseAllSfx(); },
            [&] { m.StopUICue(id), m.StopInnerGameSfx(id), m.StopVoice(id, fade * 1000); },
            [&] { m.RequestUIVoice(acb, flag); },
            [&] { m.ReleaseUIVoice(acb, flag); },
            [&] { m_Ids.push_back(flag ? m.PlayUIVoiceCue(acb, cue, Pick(2)) : m.PlayRandomUIVoiceCue(acb)); },
            [&] { m_Ids.push_back(m.PlayCueInnerVoice(acb, cue, flag)); },
            [&] { Pick(4) ? void()
                  : flag  ? m.StopAllVoice()
                          : m.ClearInnerGameAudio(); },
            [&] { tessel::Assets::s_DelayFrames = Pick(6); },
            [&] { tessel::Engine::RunFrame(Pick(4) ? 0.01f : 0.3f); },
            [&] { Frames(3); }};
        calls[Pick(std::size(calls))]();
    }

    // Checks after each call that a cache has a sheet exactly in the states Valid and AutoRelease,
    // with at least one reference in the first and none in the second. Other states have no rule
    // for the count. A failed assertion leaves only this function, so the caller's loop has to ask
    // for it.
    static void CheckCaches(const MiddlewareAudioManager& manager)
    {
        for (const AcbResourceClass* cache : manager.Caches())
            for (const char* acb : kSheets) {
                const ResState state = cache->GetResourceState(acb);
                const int32_t count = cache->GetRetainCount(acb);
                const bool isThere = state == ResState::Valid || state == ResState::AutoRelease;
                ASSERT_EQ(SheetOf(cache->GetResRequest(acb)) != nullptr, isThere) << acb;
                ASSERT_TRUE(state == ResState::Valid ? count >= 1 : state != ResState::AutoRelease || count == 0);
            }
    }

    static constexpr const char* kSheets[] = {"a.acb", "b.acb", "c.acb", "none.acb"};
    std::mt19937 m_Random{unsigned(GetParam())};
    std::vector<int32_t> m_Ids;
};

TEST_P(RandomCalls, LeaveEveryPlayerFreeAndNoSheetButTwo)
{
    MiddlewareAudioManager& m = *MiddlewareAudioManager::Instance();
    constexpr int kCalls = 3000;
    for (int i = 0; i < kCalls && !HasFatalFailure(); ++i) {
        CallOne(m);
        CheckCaches(m);
    }
    // Brings back the default music, so that the sheet of the last random request loses its
    // reference.
    m.StopBGM(0);
    const std::string music = AudioManager::m_strDefaultBGMAcb;
    m.PlayBGM(1, music, AudioManager::m_strDefaultBGMCue);
    Frames(60);
    m.StopAllVoice();
    m.ClearInnerGameAudio();
    // Loops never end by themselves and would keep their players. Ids that are long over, or -1,
    // just answer false.
    for (int32_t id : m_Ids)
        m.StopUICue(id);
    for (const char* acb : kSheets) {
        m.ReleaseUIVoice(acb, true);
        // Each call gives back one reference, and the random calls may have taken many.
        while (m.Caches()[1]->GetRetainCount(acb) > 0)
            m.SetAutoReleaseUICueSheet(acb);
    }
    // 240 frames of 0.3 s make 72 s, more than the 60 s of theme, and leave the caches time to
    // drop what is idle and old.
    for (int i = 0; i < 240; ++i) // the longest cue rings out
        tessel::Engine::RunFrame(0.3f);
    ASSERT_THAT(Manager().GetAssets(), testing::UnorderedElementsAre(music, "Sounds_ui_2juwai.acb"));
    EXPECT_EQ(Sync(music, LoadType::CueSheetAudio)->GetAssetInfo()->Refn(), 2); // with this one
    // The one reference is that of the current music.
    EXPECT_EQ(m.Caches()[0]->GetRetainCount(music), 1);
    Heard();
    m.StopBGM(0);
    EXPECT_EQ(Heard(), "-M_juwai_denglu ");

    // Counts plays until the first refusal. The limit of 100 ends the loop should a pool never run
    // out.
    const auto countPlays = [](auto play) {
        int plays = 0;
        while (plays < 100 && play() != kNoPlay)
            ++plays;
        return plays;
    };
    // Full pools of 10, 20 and 40 show that every player came back; one lost in the random calls
    // would lower its number. The pools cannot have grown, as nothing here turns on the automatic
    // creation.
    EXPECT_EQ(countPlays([&] { return m.PlayUICue("Sounds_ui_2juwai.acb", "ui_common_00"); }), 10);
    EXPECT_EQ(countPlays([&] { return m.PlayInnerCue("Sounds_ui_2juwai.acb", "ui_common_00"); }), 20);
    EXPECT_EQ(countPlays([&] { return m.PlayUIVoiceCue("a.acb", "a"); }), 40);
}
// The parameter is the seed, so a failing run can be repeated with the same calls.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomCalls, testing::Range(0, 3));

} // namespace
