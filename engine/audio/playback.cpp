/*
 * Computes a sound's position, age and loudness on demand from the media clock, with no step per
 * frame. m_Position and m_Age hold the state at m_Since, and the time run since then is added when
 * somebody asks. Whatever changes the pace must therefore call Settle first, or the time already
 * past would be counted at the new pace.
 */
#include "engine/audio/playback.h"

#include "engine/audio/media.h"
#include "engine/audio/media_log.h"
#include "engine/scene/time.h"

#include <algorithm>
#include <cmath>

namespace tessel {

namespace {

constexpr double kFastest = 1024;

// Scripts may pass anything; what is no number counts as 0.
Playback::Settings InRange(Playback::Settings settings)
{
    // NaN fails the comparison and so becomes 0, like anything negative.
    settings.m_Volume = settings.m_Volume > 0 ? std::min(settings.m_Volume, 1.0f) : 0;
    settings.m_Speed = settings.m_Speed > 0 ? std::min(settings.m_Speed, kFastest) : 0;
    return settings;
}

} // namespace

Playback::Playback(std::string name, double length, Settings settings, Beginning beginning)
    : m_Name(std::move(name)),
      m_Length(length),
      m_Settings(InRange(std::move(settings))),
      m_Position(std::max(0.0, beginning.m_Position)),
      m_Since(Media::Now()),
      m_FadeIn(beginning.m_FadeIn),
      m_ReadyFrame(Time::Frame() + beginning.m_Held),
      m_Held(beginning.m_Held),
      m_Stopped(!(length > 0))
{
    if (!m_Held)
        MediaLog::Write(MediaRecord::Start, m_Name, m_Settings.m_Volume);
}

double Playback::Running() const
{
    return m_Held || m_Paused ? 0 : Media::Now() - m_Since;
}

bool Playback::IsOver() const
{
    return m_Stopped || (!m_Settings.m_Loop && Position() >= m_Length) ||
           (m_FadeOut && Age() >= m_FadeOut->m_Age + m_FadeOut->m_Length);
}

PlaybackStatus Playback::Status() const
{
    if (IsOver())
        return PlaybackStatus::Removed;
    return Time::Frame() < m_ReadyFrame ? PlaybackStatus::Preparing : PlaybackStatus::Playing;
}

int64_t Playback::TimeMs() const
{
    return IsOver() ? -1 : std::llround(std::fmod(Position(), m_Length) * 1000);
}

double Playback::FadeLevel() const
{
    // A fade-out takes over at the level the fade-in had reached. Stopped halfway through its
    // fade-in with a fade of 1 s, a sound is at 0.5 * 0.75 = 0.375 after 0.25 s.
    if (m_FadeOut)
        return m_FadeOut->m_Level * (1 - (Age() - m_FadeOut->m_Age) / m_FadeOut->m_Length);
    return Age() < m_FadeIn ? Age() / m_FadeIn : 1;
}

float Playback::Volume() const
{
    return m_Held || m_Paused || IsOver() ? 0 : static_cast<float>(m_Settings.m_Volume * FadeLevel());
}

void Playback::Settle()
{
    // The end is made final here, so switching on the loop later cannot revive a sound.
    m_Stopped = IsOver();
    if (m_Stopped)
        return;
    m_Position = std::fmod(Position(), m_Length);
    m_Age = Age();
    // Last, because Position and Age both still measure from the old m_Since.
    m_Since = Media::Now();
}

void Playback::Apply(Settings settings)
{
    Settle();
    const float before = m_Settings.m_Volume;
    m_Settings = InRange(std::move(settings));
    if (!m_Stopped && m_Settings.m_Volume != before)
        MediaLog::Write(MediaRecord::Volume, m_Name, m_Settings.m_Volume);
}

void Playback::SetPaused(bool paused)
{
    Settle();
    m_Paused = paused;
}

void Playback::ResumePrepared()
{
    Settle();
    if (!m_Stopped && std::exchange(m_Held, false))
        MediaLog::Write(MediaRecord::Start, m_Name, m_Settings.m_Volume);
}

void Playback::Stop(double fadeSeconds)
{
    Settle();
    if (m_Stopped)
        return;
    // The Stop record marks the beginning of the fade and is written once. A held sound has had no
    // Start record and gets no Stop.
    const bool isFirst = !m_FadeOut;
    if (!(fadeSeconds > 0) || m_Held || m_Paused)
        m_Stopped = true;
    else if (isFirst)
        m_FadeOut = FadeOut{m_Age, fadeSeconds, FadeLevel()};
    if (isFirst && !m_Held)
        MediaLog::Write(MediaRecord::Stop, m_Name, m_Settings.m_Volume);
}

} // namespace tessel
