// Music, sounds and voices of both managers, and movies. Each round hears all that it plays.
#include "tests/soak/soak_test_base.h"

namespace {

using SoakSounds = Soak;

// Each round starts music, interface, game and voice cues, waits until they are heard, then stops
// or releases them in the same round. Whatever a round leaves behind adds up over the counted
// rounds and shows in the second census.
TEST_F(SoakSounds, Cues)
{
    ExpectNothingStays([this] {
        // The variables cues and looping are Lua globals on purpose: each later Run is a chunk of
        // its own and would not see locals of this one.
        Run(R"(cues = MiddlewareAudioManager.Instance
               cues:PlayBGM(7, "soak_music.acb", "theme", 0.05)
               cues:PlayUIAcbCueAutoRelease("Sounds_ui_2juwai.acb", "ui_common_00")
               cues:RequestUICueSheetSync("soak_sounds.acb")
               looping = cues:PlayUICue("soak_sounds.acb", "hum", true)
               cues:RequestInnerGameSoundSync({ "soak_sounds.acb" })
               cues:PlayInnerCue("soak_sounds.acb", "hit")
               cues:RequestInnerGameVoice("soak_voices.acb")
               cues:RequestUIVoice("soak_voices.acb")
               cues:PlayUIVoiceCue("soak_voices.acb", "hello"))");
        Hears({"theme", "ui_common_00", "hum", "hit", "hello"});
        Run(R"(cues:PlayCueInnerVoice("soak_voices.acb", "charge"))");
        Hears({"charge"});
        Interrupt();
        // The hum was started with true as its last argument, so it is stopped by the handle that
        // PlayUICue returned.
        Run(R"(cues:StopBGM(0) cues:StopUICue(looping) cues:StopAllVoice() cues:ClearInnerGameAudio()
               cues:SetAutoReleaseUICueSheet("soak_sounds.acb") cues:ReleaseUIVoice("soak_voices.acb"))");
        Pass(IsInterruptedRound() ? 7 : 0.5f); // now and then long enough for the caches to let go of the sheets
    });
}

TEST_F(SoakSounds, Clips)
{
    ExpectNothingStays([this] {
        Run(R"(clips = AudioManager.Instance
               clips:RequestInnerGameSound("soak_hit.sound")
               clips:RequestInnerGameVoice("soak_charge.sound")
               clips:PlayBGM("soak_theme.sound", 0.05)
               clips:PlayUISoundAutoRelease("soak_click.sound")
               clips:RequestUISoundSync("soak_hum.sound")
               looping = clips:PlayUISound("soak_hum.sound", true)
               clips:RequestAndPlayUIVoiceAutoRelease("soak_hello.sound"))");
        Hears({"soak_theme", "soak_click", "soak_hum", "soak_hello"});
        Frames(2);
        // Both clips were only requested at the start of the round. They are played here, after
        // the frames in between.
        Run(R"(clips:PlayInnerGameSfx("soak_hit.sound") clips:PlayInnerGameVoice("soak_charge.sound"))");
        Hears({"soak_hit", "soak_charge"});
        Interrupt();
        Run(R"(clips:StopBGM() clips:StopUISound(looping) clips:ReleaseUISound("soak_hum.sound")
               clips:ClearInnerGameAudio())");
        Pass(0.5f);
    });
}

TEST_F(SoakSounds, Movies)
{
    ExpectNothingStays([this] {
        // In a Lua assignment only the last call of a list gives more than one value, so the
        // player takes one result and told begins as "". Both callbacks append to told, which
        // thereby keeps the order of texts and end.
        Run(R"(player, told = require("soak").show("Cinema"):GetInChildren("UIVideoPlayer"), ""
               function play(loop)
                   assert(player:PlayMovie("soak_scene.usme", loop, true, function(text) told = told .. text end,
                                           function() told = told .. " The end." end))
               end
               play(false))");
        Hears({"soak_scene.usme"});
        Pass(0.6f);
        // The text "Hello." followed by " The end." gives the expected string, so a missing,
        // doubled or reordered callback fails, with told as the message. The second play loops, so
        // that the movie is still running when its window is hidden.
        Run(R"(assert(told == "Hello. The end.", told) play(true))");
        Hears({"soak_scene.usme"});
        Interrupt();
        Run(R"(require("soak").hide_all())"); // while it plays
    });
}

} // namespace
