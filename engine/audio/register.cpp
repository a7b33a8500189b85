#include "engine/audio/register.h"

#include "engine/audio/audio_source.h"
#include "engine/audio/media.h"
#include "engine/audio/media_log.h"
#include "engine/audio/movie_player.h"
#include "engine/scene/engine.h"
#include "engine/scene/frame.h"

namespace tessel {

void RegisterAudio()
{
    Describe<MediaDriver, Component>("MediaDriver");
    DescribeAudioSources();
    DescribeMoviePlayer();
    Frame::Hook(Frame::BeginTime, MoviePlayer::StepAll);
    Engine::AtStop([] {
        MediaLog::s_OnRecord.Clear();
        Media::Shutdown();
        MediaLog::Take();
    });
}

} // namespace tessel
