#include "src/audio/cues/simple_cue_player.h"

#include "engine/audio/cue_sheet.h"
#include "src/base/log/log_wrapper.h"

#include <algorithm>
#include <cmath>

using tessel::NextFrame, tessel::PlaybackStatus, tessel::PlayerStatus, tessel::Routine;

namespace {

int32_t FadeMs(float seconds) // 0 for what is no time at all
{
    constexpr float kLongest = 1e9f;
    return seconds > 0 ? static_cast<int32_t>(std::min(seconds * 1000, kLongest)) : 0;
}

} // namespace

SimpleCuePlayer::SimpleCuePlayer(float volume, bool mute)
{
    SetMute(mute);
    SetVolume(volume);
}

void SimpleCuePlayer::Play(std::string acb, const Sheet& sheet, std::string cue, bool isLoop, float scaler,
                           int64_t startTimeMs)
{
    ClearFadePause();
    ApplyFadeOut();
    if (!CanFadeOutFirst())
        return ImmediatePlay(std::move(acb), sheet, std::move(cue), isLoop, scaler, startTimeMs);
    m_Player.Stop(false);
    SetParam(isLoop, scaler, m_Pitch);
    SetCurrent(std::move(acb), sheet, std::move(cue));
    m_Tasks.Start(PlayTask(startTimeMs));
}

bool SimpleCuePlayer::CanFadeOutFirst() const
{
    return m_nFadeOutTimeMs >= 1 && IsPlaying() && !m_Player.IsFading() && !m_bPlayFadeOutTask;
}

Routine SimpleCuePlayer::PlayTask(int64_t startTimeMs)
{
    const uint32_t number = ++m_PlayTaskNum;
    m_bPlayFadeOutTask = true;
    while (IsFadingOut())
        co_await NextFrame{};
    if (m_bPlayFadeOutTask && number == m_PlayTaskNum)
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
    if (sheet != m_pAcbObj.lock() || cue != m_strPlayCue)
        m_lTotalTimeMs = 0;
    m_strPlayAcb = std::move(acb);
    m_strPlayCue = std::move(cue);
    m_pAcbObj = sheet;
    m_Player.SetCue(sheet, m_strPlayCue);
}

void SimpleCuePlayer::StartCurrent(int64_t startTimeMs)
{
    m_bPlayFadeOutTask = false;
    if (std::exchange(m_bFadeInChange, false))
        m_Player.SetFadeIn(m_nFadeInTimeMs);
    m_Player.SetStartTime(startTimeMs);
    ClearFadePause();
    RecordPlayback(m_Player.Start());
}

void SimpleCuePlayer::RecordPlayback(std::shared_ptr<tessel::Playback> playback)
{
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

void SimpleCuePlayer::MakeWay()
{
    ApplyFadeOut();
    if (!CanFadeOutFirst())
        m_Player.Stop(m_nFadeOutTimeMs < 1);
}

void SimpleCuePlayer::Stop(bool ignoresReleaseTime)
{
    ApplyFadeOut();
    m_bPlayFadeOutTask = false;
    m_Player.Stop(ignoresReleaseTime);
    ClearFadePause();
    m_lRecordTime = 0;
    if (!ignoresReleaseTime && m_nFadeOutTimeMs > 0 && !m_bStopFadeOutTask)
        m_Tasks.Start(CheckFadeOut());
}

Routine SimpleCuePlayer::CheckFadeOut()
{
    m_bStopFadeOutTask = true;
    while (IsFadingOut())
        co_await NextFrame{};
    m_bStopFadeOutTask = false;
}

void SimpleCuePlayer::StopCue(const std::string& cue)
{
    if (const auto playback = FindPlayback(cue)) {
        m_bPlayFadeOutTask = false;
        playback->Stop();
        ClearFadePause();
    }
}

void SimpleCuePlayer::StopEndless()
{
    for (auto& playback : m_Player.Playbacks())
        if (playback->Current().m_Loop || playback->IsPaused())
            playback->Stop();
}

void SimpleCuePlayer::Pause()
{
    if (IsCommonPauseMode())
        return ForcePause();
    if (m_bIsFadePause || !IsPlaying()) {
        m_Player.Stop(true);
    } else {
        const int64_t position = GetTimeSyncedWithAudio(m_strPlayCue), length = GetTotalTimeMs();
        Stop(false);
        const int64_t resume = length > 0 ? (position + m_nFadeInTimeMs) % length : 0;
        m_lFadePauseMs = m_lRecordTime = resume < m_nFadeOutTimeMs ? 0 : resume;
    }
    m_bPlayFadeOutTask = false;
    m_bIsFadePause = true;
}

void SimpleCuePlayer::ForcePause()
{
    m_Player.Pause();
    m_bPlayFadeOutTask = false;
    ClearFadePause();
    m_lRecordTime = 0;
}

void SimpleCuePlayer::UnPause()
{
    if (IsCommonPauseMode()) {
        m_Player.Resume();
        m_bPlayFadeOutTask = false;
        return;
    }
    if (const int64_t now = GetTimeSyncedWithAudio(m_strPlayCue); IsFadingOut() && now > 0 && now < m_lFadePauseMs)
        m_lFadePauseMs = m_lRecordTime = now;
    Play(m_strPlayAcb, m_pAcbObj.lock(), m_strPlayCue, m_bIsLoop, m_VolumeScaler, m_lFadePauseMs);
}

void SimpleCuePlayer::ClearFadePause()
{
    m_lFadePauseMs = 0;
    m_bIsFadePause = false;
}

void SimpleCuePlayer::ReSet(bool ignoresReleaseTime, bool bDetachFader)
{
    if (bDetachFader)
        DetachFader();
    Stop(ignoresReleaseTime);
    m_dicPlayback.clear();
    SetParam(false, 1, 1);
    SetCurrent("", nullptr, "");
    playingId = 0;
    m_bNeedToUpAll = m_bFadeOutChange = m_bFadeInChange = m_bForceValid = false;
    m_bNextCanPlay = true;
    m_nFadeOutTimeMs = m_nFadeInTimeMs = -1;
}

void SimpleCuePlayer::Prepare(std::string acb, const Sheet& sheet, std::string cue)
{
    SetCurrent(std::move(acb), sheet, std::move(cue));
    RecordPlayback(m_Player.Prepare());
}

bool SimpleCuePlayer::AllCueIsPreparePlaying() const
{
    return std::ranges::none_of(m_dicPlayback,
                                [](auto& entry) { return entry.second->Status() == PlaybackStatus::Preparing; });
}

Routine SimpleCuePlayer::PlayCue(std::string cue)
{
    ClearFadePause();
    const auto playback = FindPlayback(cue);
    if (!playback)
        co_return;
    m_bPlayFadeOutTask = false;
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
    return m_bForceValid || IsPrepare() || m_Player.Status() == PlayerStatus::Playing;
}

int64_t SimpleCuePlayer::GetTimeSyncedWithAudio(const std::string& cue) const
{
    const auto found = m_dicPlayback.find(cue);
    if (found == m_dicPlayback.end())
        return -1;
    const int64_t time = found->second->TimeMs();
    return time <= 0 && m_lRecordTime >= 1 ? m_lRecordTime : time;
}

int64_t SimpleCuePlayer::GetTotalTimeMs()
{
    if (m_lTotalTimeMs <= 0)
        CalPlayTotalTimeMs();
    return m_lTotalTimeMs;
}

void SimpleCuePlayer::CalPlayTotalTimeMs()
{
    const Sheet sheet = m_pAcbObj.lock();
    if (const auto wave = sheet ? sheet->Wave(m_strPlayCue) : std::nullopt; wave && wave->m_Rate > 0)
        m_lTotalTimeMs = wave->m_Samples * 1000 / wave->m_Rate;
}

void SimpleCuePlayer::SetVolume(float volume)
{
    m_Volume = volume;
    if (!m_Mute)
        m_Player.SetVolume(m_VolumeScaler * volume);
    m_bNeedToUpAll = true;
}

void SimpleCuePlayer::SetMute(bool mute)
{
    if (std::exchange(m_Mute, mute) == mute)
        return;
    m_Player.SetVolume(mute ? 0 : m_VolumeScaler * m_Volume);
    m_bNeedToUpAll = true;
}

void SimpleCuePlayer::SetPlaySpeed(float speed)
{
    if (speed == m_Pitch || !AcceptSpeed(speed))
        return;
    m_Pitch = speed;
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
    m_Player.SetLoop(isLoop);
    SetPlaySpeed(speed);
}

void SimpleCuePlayer::AttachFader()
{
    m_Player.AttachFader();
    m_bIsUseFader = true;
}

void SimpleCuePlayer::DetachFader()
{
    m_Player.DetachFader();
    m_bIsUseFader = false;
}

int32_t SimpleCuePlayer::SetFadeOutTime(float seconds)
{
    const int32_t ms = FadeMs(seconds) > 0 ? FadeMs(seconds) : -1;
    m_bFadeOutChange |= std::exchange(m_nFadeOutTimeMs, ms) != ms;
    if (m_bFadeOutChange)
        AttachFader();
    return ms;
}

void SimpleCuePlayer::SetFadeInTime(float seconds)
{
    const int32_t ms = FadeMs(seconds);
    m_bFadeInChange |= std::exchange(m_nFadeInTimeMs, ms) != ms;
    if (m_bFadeInChange)
        AttachFader();
}

void SimpleCuePlayer::ApplyFadeOut()
{
    if (std::exchange(m_bFadeOutChange, false))
        m_Player.SetFadeOut(m_nFadeOutTimeMs);
}

void SimpleCuePlayer::UpdateAll()
{
    if (std::exchange(m_bNeedToUpAll, false))
        m_Player.UpdateAll();
}

void SimpleCuePlayer::CleanRemovedCue()
{
    std::erase_if(m_dicPlayback, [](auto& entry) { return entry.second->IsOver(); });
}
