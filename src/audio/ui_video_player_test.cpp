/*
 * Drives a video player through scripts that play short movies, wait, and compare what was
 * reported. The set-up leaves behind a player, two callbacks that append to one text, and a
 * function that returns this text and empties it. Each comparison thus covers just what came since
 * the one before.
 */
#include "src/audio/audio_test_base.h"

namespace {

class Movies : public AudioTest {
protected:
    void SetUp() override
    {
        Wake();
        // V and the functions are global because later scripts of the same test use them; `calls`
        // is local and reached only through the functions. The first argument of an end decides
        // between "stop name;" and "end name;".
        Play(R"(
            V = A.Transform:Find("Movie").Owner:Get("UIVideoPlayer")
            local calls = ""
            function subtitle(text) calls = calls .. "[" .. text .. "]" end
            function ended(isStop, name) calls = calls .. (isStop and "stop " or "end ") .. name .. ";" end
            function called() local all = calls calls = "" return all end)");
    }
};

TEST_F(Movies, GiveTheSubtitlesOfTheLanguageAndOneEnd)
{
    // Chosen before the movie is asked for: the subtitles expected below are the Japanese ones.
    Localization::s_CurLanguage = "jp";
    // Neither two seconds of pause nor two with the object inactive may move the movie on. At
    // double speed the rest runs out, and an empty subtitle clears the last one before the single
    // end.
    Play(R"(
        assert(V:CanPlay() and not V:CanStop())
        subtitle, ended = UIVideoPlayer.SubtitleChangeCBDelegate(subtitle), UIVideoPlayer.PlayEndOrStopCBDelegate(ended)
        assert(V:PlayMovie("a.usme", false, true, subtitle, ended) and V:CheckVideoStatus(3) and V:CheckPlayerStatus(3))
        assert(not V:PlayMovie("b.usme")) complained("not can play video status")
        wait(0.3) same(called(), "") wait(0.04) same(called(), "[やあ]")
        assert(not V:Pause(false)) complained("VideoStatus is not Paused status")
        assert(V:Pause(true)) wait(2) same(V:GetVideoStatus(), 5) assert(V:Pause(false))
        same(V.Owner:Get(MoviePlayer).Status, MovieStatus.Playing)
        V.Owner.Active = false wait(2) V.Owner.Active = true same(called(), "")
        V:SetSpeed(0) complained("must be above 0")
        V:SetSpeed(2) V:SetVolume(0.5) V:SetExtraAudioVolume(0) V:SetPlayTo(5) V:SetSubAudioTrack(1) V:SetExtraAudioTrack(1)
        wait(0.3) same(called(), "[またね]") same(V:GetVideoTotalMS() + V:GetCurPlayMS(), 0)
        wait(1) same(called(), "[]end a.usme;") same(V:GetPlayerStatus(), 2))");
}

TEST_F(Movies, FollowOneAnotherAlsoFromTheEndCallback)
{
    // Each end callback starts the next movie, so PlayMovie must already be possible inside it.
    // The repeating b.usme brings its subtitles twice and no end until Stop.
    Play(R"(
        V:PlayMovie("a.usme", false, false, nil, function(...)
            V:SetPlayEndAutoStop(true)
            assert(V:PlayMovie("a.usme", false, true, nil, function(...)
                assert(V:PlayMovie("b.usme", true, false, subtitle, ended))
                ended(...)
            end))
            ended(...)
        end)
        wait(3.9) same(called(), "end a.usme;end a.usme;[Hello][][Hello][]")
        V:Stop() same(V:GetVideoStatus(), 6) wait(1) same(called(), "stop b.usme;")
        heard("+a.usme +a.usme +b.usme -b.usme ")
        V:PlayMovie("b.usme", true, false, subtitle, ended) V:Stop() wait(1) same(called(), "stop b.usme;") heard("")
        V:PlayMovie("b.usme", true, false, subtitle, ended) wait(0.3) V:Stop() wait(1)
        same(called(), "[Hello][]stop b.usme;")

        -- A window that closes, and is shown again.
        V:PlayMovie("a.usme", false, false, nil, ended) wait(0.1) V:Stop() V.Owner.Active = false wait(0.1)
        V.Owner.Active = true same(called(), "stop a.usme;")
        V:PlayMovie("a.usme", false, false, nil, function() V.Owner.Active = false end) wait(0.1) -- its end closes it, too
        V:Stop() V.Owner.Active = false wait(0.1)
        V.Owner.Active = true assert(V:PlayMovie("a.usme")) wait(0.1) same(V:GetVideoStatus(), 4))");
}

TEST_F(Movies, TakeWhatIsSetRightAfterTheyWereAskedFor)
{
    // Settings made before the movie has started must still reach it, but not the next one: c.usme
    // is muted and stopped, then plays at volume 1 again.
    Play(R"(
        V:PlayMovie("a.usme") V:SetVolume(0.5) wait(0.1) same(Bench.volume("a.usme"), 0.5) wait(2)
        V:PlayMovie("b.usme", false, false, nil, ended) V:SetVolume(0) V:SetExtraAudioVolume(0) V:SetSpeed(2)
        wait(0.1) same(Bench.volume("b.usme"), 0) same(V.Owner:Get(MoviePlayer).ExtraVolume, 0)
        wait(0.5) same(called(), "end b.usme;")
        V:PlayMovie("c.usme", false, false, nil, ended) V:SetVolume(0) V:Stop() wait(0.1) same(called(), "stop c.usme;")
        V:PlayMovie("c.usme") wait(0.1) same(Bench.volume("c.usme"), 1))");
}

TEST_F(Movies, ThatHaveComeSinceTheLastPlayAreTaken)
{
    Play(R"(V:PlayMovie("a.usme") wait(1.1))");
    // The same name now holds 100 ms, so an end within 0.2 s shows that the new content was read.
    Download("a.usme", R"({ "LengthMs": 100 })");
    Play(R"(V:PlayMovie("a.usme", false, false, nil, ended) wait(0.2) same(called(), "end a.usme;"))");
}

TEST_F(Movies, ThatAreMissingOrBrokenEnd)
{
    // The closing brace is absent here, the next movie has a negative length, and the third a text
    // that is not UTF-8.
    Download("a.usme", R"({ "LengthMs": 10)");
    Download("b.usme", R"({ "LengthMs": -10 })");
    // An ordinary literal, since a raw one would not turn \xff into a byte.
    Download("c.usme", "{ \"LengthMs\": 9, \"Subtitles\": [ { \"Channel\": 2, \"FromMs\": 0, \"ToMs\": 9, "
                       "\"Text\": \"\xff\" } ] }");
    // A broken movie is accepted and later reported as one error and a "stop"; a missing one is
    // refused at once. The second result of gsub is the number of matches.
    Play(R"(
        for _ = 1, 2 do assert(not V:PlayMovie("none.usme")) complained("m_strResName is invalid") end
        assert(not V:PlayMovie(nil)) complained("[UIVideoPlayer::PlayMovie] strResName invalid")
        for _, name in ipairs({ "a.usme", "b.usme", "c.usme", "c.usme" }) do
            assert(V:PlayMovie(name, false, false, subtitle, ended)) wait(0.2)
            same(select(2, Bench.complaints():gsub("Player.Status.Error", "")), 1)
            same(called(), "stop " .. name .. ";")
            -- Also after another movie, or its caller would wait for an end that never comes.
            for _ = 1, 2 do assert(not V:PlayMovie("none.usme")) complained("m_strResName is invalid") end
        end)");
}

} // namespace
