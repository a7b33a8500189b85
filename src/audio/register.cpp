/*
 * Describes the audio classes to the engine, adds a logger to its media records, and hands the
 * middleware manager's static reset to the engine's AtStop.
 */
#include "src/audio/register.h"

#include "engine/audio/media_log.h"
#include "engine/scene/engine.h"
#include "src/audio/audio_manager.h"
#include "src/audio/clips/ui_audio_player.h"
#include "src/audio/middleware_audio_manager.h"
#include "src/audio/ui_video_player.h"
#include "src/base/log/log_wrapper.h"

namespace {

// Nothing here can be heard, so the log tells.
void LogStartsAndStops(const tessel::MediaRecord& record)
{
    // A record of another kind is passed over without a line; only a start has its volume logged.
    if (record.m_Kind == tessel::MediaRecord::Start)
        LogWrapper::LogDebug("[Audio] plays", record.m_Name, "at volume", record.m_Volume);
    else if (record.m_Kind == tessel::MediaRecord::Stop)
        LogWrapper::LogDebug("[Audio] stops", record.m_Name);
}

} // namespace

void RegisterSound()
{
    DescribeAudioManager();
    DescribeMiddlewareAudioManager();
    DescribeUIAudioPlayer();
    DescribeUIVideoPlayer();
    tessel::MediaLog::s_OnRecord.Add(LogStartsAndStops);
    tessel::Engine::AtStop(MiddlewareAudioManager::ResetStatics);
}
