/*
 * Plays cues on one engine player and adds fades between cues and a pause that can fade. m_Phase
 * holds what is wanted, and each change of it through Enter ends a start still waiting in
 * PlayTask, so the latest call wins. Play either starts at once or lets the old cue fade out
 * first; a pause with a fade is really a stop with a remembered position, from which UnPause plays
 * anew. Playbacks are kept by cue name until CleanRemovedCue drops them. The owner has to call
 * that and UpdateAll regularly, as the setters only mark their changes.
 */
#include "src/audio/cues/simple_cue_player.h"

#include "engine/audio/cue_sheet.h"
#include "src/base/log/log_wrapper.h"

#include <algorithm>
#include <cmath>

using tessel::NextFrame, tessel::PlaybackStatus, tessel::PlayerStatus, tessel::Routine;

namespace {

int32_t FadeMs(float seconds) // 0 for what is no time at all
{
    // Keeps the cast within int32_t even for an infinite time. 1.5 seconds give 1500; negative
    // times and NaN fail the test and give 0.
    constexpr float kLongest = 1e9f;
    return seconds > 0 ? static_cast<int32_t>(std::min(seconds * 1000, kLongest)) : 0;
}

} // namespace

SimpleCuePlayer::SimpleCuePlayer(float volume, bool mute)
{
    // Mute goes first: SetVolume then only stores the level of a muted player and never makes it
    // audible for a moment.
    SetMute(mute);
    SetVolume(volume);
}

void SimpleCuePlayer::Enter(Phase phase)
{
    m_Phase = phase;
    m_Starts.End();
}

// If the old cue can fade, the new one is put in place at once but started by PlayTask after the
// fade. Enter has to come before that routine, or it would end the turn just taken.
void SimpleCuePlayer::Play(std::string acb, const Sheet& sheet, std::string cue, bool isLoop, float scaler,
                           int64_t startTimeMs)
{
    if (!CanFadeOutFirst())
        return ImmediatePlay(std::move(acb), sheet, std::move(cue), isLoop, scaler, startTimeMs);
    Silence(false);
    SetParam(isLoop, scaler, m_Pitch);
    SetCurrent(std::move(acb), sheet, std::move(cue));
    Enter(Phase::FadesOutFirst);
    m_Tasks.Start(PlayTask(startTimeMs));
}

void SimpleCuePlayer::PlayLater(std::string acb, const Sheet& sheet, std::string cue, bool isLoop)
{
    Silence(false);
    SetParam(isLoop, 1, m_Pitch);
    SetCurrent(std::move(acb), sheet, std::move(cue));
    // No position is remembered, so UnPause starts the cue from its beginning.
    m_lFadePauseMs = 0;
    Enter(Phase::Pauses);
}

// A second Play while a cue already waits for the fade does not wait again: it starts at once and
// overrides the waiting one.
bool SimpleCuePlayer::CanFadeOutFirst() const
{
    return m_Phase != Phase::FadesOutFirst && m_nFadeOutTimeMs > 0 && IsPlaying() && !m_Player.IsFading();
}

Routine SimpleCuePlayer::PlayTask(int64_t startTimeMs)
{
    const tessel::Turn turn = m_Starts.Take();
    // The turn is looked at again after every frame, so a Stop, Pause or new Play during the fade
    // keeps this cue from starting.
    while (turn && IsFadingOut())
        co_await NextFrame{};
    if (turn)
        StartCurrent(startTimeMs);
}

void SimpleCuePlayer::ImmediatePlay(std::string acb, const Sheet& sheet, std::string cue, bool isLoop, float scaler,
                                    int64_t startTimeMs)
{
    SetParam(isLoop, scaler, m_Pitch);
    SetCurrent(std::move(acb), sheet, std::move(cue));
    StartCurrent(startTimeMs);
}

void SimpleCuePlayer::SetCurrent(std::string acb, const Sheet& sheet, std::string cue)
{
    // The length is kept when the same cue is set again, as on the way back from a pause. The
    // sheet is held only weakly here; one that is gone compares as different.
    if (sheet != m_pAcbObj.lock() || cue != m_strPlayCue)
        m_lTotalTimeMs = 0;
    m_strPlayAcb = std::move(acb);
    m_strPlayCue = std::move(cue);
    m_pAcbObj = sheet;
    m_Player.SetCue(sheet, m_strPlayCue);
}

// Fade-in and start time must be set before Start, which they are meant for.
void SimpleCuePlayer::StartCurrent(int64_t startTimeMs)
{
    Enter(Phase::Plays);
    m_Player.SetFadeIn(m_nFadeInTimeMs);
    m_Player.SetStartTime(startTimeMs);
    RecordPlayback(m_Player.Start());
}

void SimpleCuePlayer::RecordPlayback(std::shared_ptr<tessel::Playback> playback)
{
    // A new playback takes the place of an older one of the same cue, so times are read from the
    // latest. Without a playback the old entry stays.
    if (playback)
        m_dicPlayback[m_strPlayCue] = std::move(playback);
}

std::shared_ptr<tessel::Playback> SimpleCuePlayer::FindPlayback(const std::string& cue) const
{
    if (const auto found = m_dicPlayback.find(cue); found != m_dicPlayback.end())
        return found->second;
    LogWrapper::LogError("PlayCue not Load:" + cue);
    return nullptr;
}

// Leaves m_Phase alone, so each caller can enter the phase that tells why the player fell silent.
void SimpleCuePlayer::Silence(bool atOnce)
{
    m_Player.SetFadeOut(m_nFadeOutTimeMs);
    m_Player.Stop(atOnce);
}

// To be called just before Play. If Play will fade the old cue out itself, nothing is done here;
// otherwise Play would start beside it.
void SimpleCuePlayer::MakeWay()
{
    if (!CanFadeOutFirst())
        Silence(false);
}

void SimpleCuePlayer::Stop(bool ignoresReleaseTime)
{
    Silence(ignoresReleaseTime);
    // FadesToStop keeps a Pause during the fade from turning the stop into something that can be
    // resumed.
    Enter(ignoresReleaseTime ? Phase::Free : Phase::FadesToStop);
}

void SimpleCuePlayer::StopCue(const std::string& cue)
{
    if (const auto playback = FindPlayback(cue)) {
        playback->Stop();
        Enter(Phase::Plays); // whatever else there is
    }
}

// One-shots are left alone because they end by themselves; a loop or a paused playback would not.
void SimpleCuePlayer::StopEndless()
{
    for (auto& playback : m_Player.Playbacks())
        if (playback->Current().m_Loop || playback->IsPaused())
            playback->Stop();
}

void SimpleCuePlayer::Pause()
{
    switch (m_Phase) {
    case Phase::Free:
    case Phase::FadesToStop: // the end of a pause would bring it back
        return;
    case Phase::FadesOutFirst:
        // The waiting cue has not sounded yet, so it will start from 0.
        m_lFadePauseMs = 0;
        return Enter(Phase::Pauses);
    case Phase::Plays:
        // Without a fade-out the engine pauses and keeps the position itself. The phase stays
        // Plays, by which UnPause knows to resume.
        return m_nFadeOutTimeMs > 0 ? FadeIntoPause() : m_Player.Pause();
    case Phase::Pauses:
        // A second pause cuts off what is left of the fade.
        return Silence(true);
    }
}

// Notes where to go on, ahead by the fade-in time and wrapped at the end. At 5000 of 10000 ms with
// a fade-in of 500 this is 5500. At 9800 it is 300, and with a fade-out of 400 that counts as the
// beginning, 0.
void SimpleCuePlayer::FadeIntoPause()
{
    const int64_t position = GetTimeSyncedWithAudio(m_strPlayCue), length = GetTotalTimeMs();
    const int64_t resume = IsPlaying() && length > 0 ? (position + m_nFadeInTimeMs) % length : 0;
    m_lFadePauseMs = resume < m_nFadeOutTimeMs ? 0 : resume;
    Silence(!IsPlaying());
    Enter(Phase::Pauses);
}

void SimpleCuePlayer::UnPause()
{
    if (m_Phase != Phase::Pauses)
        return m_Player.Resume();
    const int64_t now = GetTimeSyncedWithAudio(m_strPlayCue);
    // If the fade-out is still heard, the cue goes on from where it is now: with 5500 remembered
    // and 5200 reached, from 5200. Once the fade is over it starts from 5500.
    const bool stillFades = IsFadingOut() && now > 0 && now < m_lFadePauseMs;
    Play(m_strPlayAcb, m_pAcbObj.lock(), m_strPlayCue, m_bIsLoop, m_VolumeScaler, stillFades ? now : m_lFadePauseMs);
}

void SimpleCuePlayer::ReSet(bool ignoresReleaseTime, bool bDetachFader)
{
    if (bDetachFader)
        DetachFader();
    Stop(ignoresReleaseTime);
    // A Stop with a fade leaves FadesToStop behind, but a reset player must be free in either
    // case.
    Enter(Phase::Free);
    m_dicPlayback.clear();
    SetParam(false, 1, 1);
    SetCurrent("", nullptr, "");
    playingId = 0;
    m_bNeedToUpAll = false;
    // Cleared only after Stop, which still reads the fade-out time.
    m_nFadeOutTimeMs = m_nFadeInTimeMs = 0;
}

// Can be called for several cues in turn, since each playback is recorded under its own name.
// PlayCue later starts one of them.
void SimpleCuePlayer::Prepare(std::string acb, const Sheet& sheet, std::string cue)
{
    SetCurrent(std::move(acb), sheet, std::move(cue));
    Enter(Phase::Plays);
    RecordPlayback(m_Player.Prepare());
}

bool SimpleCuePlayer::AllCueIsPreparePlaying() const
{
    // Also true when nothing is recorded.
    return std::ranges::none_of(m_dicPlayback,
                                [](auto& entry) { return entry.second->Status() == PlaybackStatus::Preparing; });
}

Routine SimpleCuePlayer::PlayCue(std::string cue)
{
    // The routine holds the playback itself, so CleanRemovedCue may drop the entry during the wait
    // without harm. It may have been stopped by then, hence the test below.
    const auto playback = FindPlayback(cue);
    if (!playback)
        co_return;
    Enter(Phase::Plays);
    while (playback->Status() == PlaybackStatus::Preparing)
        co_await NextFrame{};
    if (playback->IsOver())
        LogWrapper::LogWarning("play back is removed:" + cue);
    else
        playback->ResumePrepared();
}

bool SimpleCuePlayer::IsPlaying() const
{
    return m_Player.Status() == PlayerStatus::Playing && !m_Player.IsPaused();
}

bool SimpleCuePlayer::IsPrepare() const
{
    return m_Player.Status() == PlayerStatus::Preparing;
}

bool SimpleCuePlayer::IsValid() const
{
    return IsWaitingPlay() || IsPrepare() || m_Player.Status() == PlayerStatus::Playing;
}

int64_t SimpleCuePlayer::GetTimeSyncedWithAudio(const std::string& cue) const
{
    const auto found = m_dicPlayback.find(cue);
    if (found == m_dicPlayback.end())
        return -1;
    const int64_t time = found->second->TimeMs();
    // After a fade into a pause the playback may have no time left to tell; the place where
    // UnPause will go on is given instead.
    return time <= 0 && m_Phase == Phase::Pauses ? m_lFadePauseMs : time;
}

int64_t SimpleCuePlayer::GetTotalTimeMs()
{
    // Worked out on first need. An unknown length stays 0 and is looked up again on the next call.
    if (m_lTotalTimeMs <= 0)
        CalPlayTotalTimeMs();
    return m_lTotalTimeMs;
}

void SimpleCuePlayer::CalPlayTotalTimeMs()
{
    const Sheet sheet = m_pAcbObj.lock();
    // Multiplied before dividing, so that parts of a second survive: 22050 samples at a rate of
    // 44100 give 500 ms.
    if (const auto wave = sheet ? sheet->Wave(m_strPlayCue) : std::nullopt; wave && wave->m_Rate > 0)
        m_lTotalTimeMs = wave->m_Samples * 1000 / wave->m_Rate;
}

void SimpleCuePlayer::SetVolume(float volume)
{
    m_Volume = volume;
    // While muted the level is only stored, and SetMute brings it back later.
    if (!m_Mute)
        m_Player.SetVolume(volume);
    m_bNeedToUpAll = true;
}

void SimpleCuePlayer::SetMute(bool mute)
{
    if (std::exchange(m_Mute, mute) == mute)
        return;
    m_Player.SetVolume(mute ? 0 : m_Volume);
    m_bNeedToUpAll = true;
}

void SimpleCuePlayer::SetPlaySpeed(float speed)
{
    if (speed == m_Pitch || !AcceptSpeed(speed))
        return;
    m_Pitch = speed;
    // An octave has 1200 cents, so speed 2 gives 1200, 0.5 gives -1200 and 1 gives 0. The
    // logarithm needs a speed above 0.
    m_Player.SetPitchCents(1200 * std::log2(speed));
    m_bNeedToUpAll = true;
}

void SimpleCuePlayer::SetControlValue(const std::string& name, float value)
{
    m_Player.SetControl(name, value);
    m_bNeedToUpAll = true;
}

void SimpleCuePlayer::SetParam(bool isLoop, float scaler, float speed)
{
    m_VolumeScaler = scaler;
    m_bIsLoop = isLoop;
    m_Player.SetNext(isLoop, scaler);
    // Callers that pass m_Pitch keep the speed, as an equal value is ignored.
    SetPlaySpeed(speed);
}

void SimpleCuePlayer::AttachFader()
{
    m_Player.AttachFader();
}

void SimpleCuePlayer::DetachFader()
{
    m_Player.DetachFader();
    // With no fade time left, Play starts at once and Pause is a plain engine pause.
    m_nFadeOutTimeMs = m_nFadeInTimeMs = 0;
}

int32_t SimpleCuePlayer::SetFadeOutTime(float seconds)
{
    AttachFader();
    m_nFadeOutTimeMs = FadeMs(seconds);
    // -1 tells the caller that there will be no fade and the stop should be immediate.
    return m_nFadeOutTimeMs > 0 ? m_nFadeOutTimeMs : -1;
}

void SimpleCuePlayer::SetFadeInTime(float seconds)
{
    AttachFader();
    m_nFadeInTimeMs = FadeMs(seconds);
}

void SimpleCuePlayer::UpdateAll()
{
    if (std::exchange(m_bNeedToUpAll, false))
        m_Player.UpdateAll();
}

void SimpleCuePlayer::CleanRemovedCue()
{
    // Once its playback is dropped, GetTimeSyncedWithAudio gives -1 for the cue.
    std::erase_if(m_dicPlayback, [](auto& entry) { return entry.second->IsOver(); });
}
