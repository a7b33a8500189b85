/*
 * Runs movies as a state machine that is stepped once a frame. Play only sets ReadingHeader and
 * enters the player in s_Players; StepAll then goes through that list, and Step opens the file or
 * moves the position on. The subtitle follows from status, position and channel, and handlers hear
 * only of changes. A player stays in the list after it stops, until its object is gone.
 */
#include "engine/audio/movie_player.h"

#include "engine/audio/media_log.h"
#include "engine/core/log.h"
#include "engine/data/text.h"
#include "engine/scene/time.h"

#include <algorithm>
#include <cmath>

namespace tessel {

namespace {
std::vector<Ref<MoviePlayer>> s_Players; // all that have played
}

void MoviePlayer::OnStart()
{
    Graphic::OnStart();
    m_IsStarted = true;
    // A movie that a call of Play has already set going before OnStart is not begun again.
    if (m_PlayOnStart && m_Status == MovieStatus::Stopped)
        Play();
}

void MoviePlayer::SetVolume(float volume)
{
    // The new value is stored in any case. Without a playing movie no record is due, as the next
    // Start record carries the volume.
    if (std::exchange(m_Volume, volume) != volume && m_Status == MovieStatus::Playing)
        MediaLog::Write(MediaRecord::Volume, m_Path, volume);
}

void MoviePlayer::SetSpeed(float speed)
{
    // NaN fails the first test and infinity the second; the old speed then stays.
    if (speed > 0 && std::isfinite(speed))
        m_Speed = speed;
    else
        Log::Warning(Format("A movie cannot play at the speed {0}: it must be above 0.", speed));
}

void MoviePlayer::Play()
{
    // Writes the Stop record of a movie that is playing, so that it comes before the next Start,
    // and lifts a pause.
    Stop();
    m_Status = MovieStatus::ReadingHeader;
    // Entered twice, a player would be stepped twice a frame and run at double speed.
    if (std::ranges::none_of(s_Players, [this](auto& player) { return player == this; }))
        s_Players.emplace_back(this);
}

void MoviePlayer::Stop()
{
    m_Paused = false;
    if (m_Status == MovieStatus::Playing) {
        m_Status = MovieStatus::Stopping;
        MediaLog::Write(MediaRecord::Stop, m_Path, m_Volume);
    } else {
        m_Status = MovieStatus::Stopped;
    }
}

void MoviePlayer::OnPopulate(VertexList& vertices)
{
    vertices.AddRect(GetLocalRect(), Color(0, 0, 0, GetTint().a));
}

void MoviePlayer::StepAll()
{
    std::erase_if(s_Players, [](auto& player) { return !player; });
    for (const auto& player : std::vector(s_Players)) { // a subtitle's handler may play or destroy any of them
        // The guard is around each player, so an exception from one handler does not keep the
        // others from their step.
        try {
            if (player)
                player->Step();
        } catch (...) {
            Log::CurrentException("a subtitle of a movie");
        }
    }
}

void MoviePlayer::Step()
{
    if (m_Status == MovieStatus::Stopping)
        m_Status = MovieStatus::Stopped;
    // Must come before Open, which sets m_Subtitle to -1: after a restart the old text would
    // otherwise never be taken away. It also comes before the test of IsRunning, so a stopped
    // movie loses its subtitle even when it is not running.
    if (m_Status != MovieStatus::Playing)
        ShowSubtitle();
    if (!IsRunning())
        return;
    if (m_Status == MovieStatus::ReadingHeader)
        Open();
    else if (m_Status == MovieStatus::Playing && !m_Paused)
        Advance();
}

void MoviePlayer::Open()
{
    std::string reason;
    auto file = LoadMediaFile<MovieFile>(m_Path, reason);
    if (!file) {
        m_Status = MovieStatus::Error;
        return Log::Warning("A movie cannot be played: " + reason);
    }
    m_File = std::move(*file);
    m_PositionMs = 0;
    m_Subtitle = -1;
    m_Status = MovieStatus::Playing;
    MediaLog::Write(MediaRecord::Start, m_Path, m_Volume);
    ShowSubtitle();
}

void MoviePlayer::Advance()
{
    const auto length = static_cast<double>(m_File.m_LengthMs);
    // At speed 1.5 a frame of 0.02 s adds 30 ms. With a loop of 4000 ms, a position of 4010
    // becomes 10.
    m_PositionMs += 1000.0 * Time::UnscaledDelta() * m_Speed;
    if (m_Loop)
        m_PositionMs = std::fmod(m_PositionMs, length);
    else if (m_PositionMs >= length)
        m_Status = MovieStatus::Ended;
    // Once the status is Ended no subtitle is due, so this also takes away the last one.
    ShowSubtitle();
}

void MoviePlayer::ShowSubtitle()
{
    const auto& all = m_File.m_Subtitles;
    // The end is exclusive: a subtitle from 500 to 1500 shows at 500 and no longer at 1500. Where
    // several overlap, the first in the file wins.
    const auto due = std::ranges::find_if(all, [this](const MovieFile::Subtitle& subtitle) {
        return m_Status == MovieStatus::Playing && subtitle.m_Channel == m_SubtitleChannel &&
               double(subtitle.m_FromMs) <= m_PositionMs && m_PositionMs < double(subtitle.m_ToMs);
    });
    const int index = due == all.end() ? -1 : static_cast<int>(due - all.begin());
    if (std::exchange(m_Subtitle, index) != index)
        m_OnSubtitle(index < 0 ? std::string_view("") : due->m_Text);
}

void DescribeMoviePlayer()
{
    Describe<MovieStatus>("MovieStatus")
        .Constant("Stopped", MovieStatus::Stopped)
        .Constant("ReadingHeader", MovieStatus::ReadingHeader)
        .Constant("Waiting", MovieStatus::Waiting)
        .Constant("Preparing", MovieStatus::Preparing)
        .Constant("Ready", MovieStatus::Ready)
        .Constant("Playing", MovieStatus::Playing)
        .Constant("Ended", MovieStatus::Ended)
        .Constant("Error", MovieStatus::Error)
        .Constant("Stopping", MovieStatus::Stopping)
        .Constant("ReadyToDraw", MovieStatus::ReadyToDraw);
    Describe<MoviePlayer, Graphic>("MoviePlayer")
        .Stored("Path", &MoviePlayer::GetPath, &MoviePlayer::SetPath)
        .Stored("Loop", &MoviePlayer::GetLoop, &MoviePlayer::SetLoop)
        .Stored("PlayOnStart", &MoviePlayer::GetPlayOnStart, &MoviePlayer::SetPlayOnStart)
        .Stored("Volume", &MoviePlayer::GetVolume, &MoviePlayer::SetVolume)
        .Stored("ExtraVolume", &MoviePlayer::GetExtraVolume, &MoviePlayer::SetExtraVolume)
        .Stored("Speed", &MoviePlayer::GetSpeed, &MoviePlayer::SetSpeed)
        .Stored("SubtitleChannel", &MoviePlayer::GetSubtitleChannel, &MoviePlayer::SetSubtitleChannel)
        .Property("Status", &MoviePlayer::GetStatus)
        .Method("Play", &MoviePlayer::Play)
        .Method("Stop", &MoviePlayer::Stop)
        .Method("Pause", &MoviePlayer::Pause);
}

} // namespace tessel
