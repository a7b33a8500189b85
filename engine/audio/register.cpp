/*
 * Makes the audio classes known to scripts and ties their work to the engine's frame and stop.
 */
#include "engine/audio/register.h"

#include "engine/audio/audio_source.h"
#include "engine/audio/cue_sheet.h"
#include "engine/audio/media.h"
#include "engine/audio/media_log.h"
#include "engine/audio/movie_player.h"
#include "engine/scene/engine.h"
#include "engine/scene/frame.h"

namespace tessel {

void RegisterAudio()
{
    Describe<MediaDriver, Component>("MediaDriver");
    Describe<CueSheet>("CueSheet").Method("Has", &CueSheet::Has); // what a load handle carries
    DescribeAudioSources();
    DescribeMoviePlayer();
    Frame::Hook(Frame::BeginTime, MoviePlayer::StepAll);
    Engine::AtStop([] {
        // Handlers go first, so nothing Shutdown may write reaches them; Take comes last and drops
        // such records.
        MediaLog::s_OnRecord.Clear();
        Media::Shutdown();
        MediaLog::Take();
    });
}

} // namespace tessel
