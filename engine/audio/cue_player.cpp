#include "engine/audio/cue_player.h"

#include "engine/audio/cue_sheet.h"
#include "engine/audio/media.h"

#include <algorithm>
#include <cmath>

namespace tessel {

void CuePlayer::SetCue(const std::shared_ptr<CueSheet>& sheet, std::string cue)
{
    m_Sheet = sheet;
    m_Cue = std::move(cue);
}

void CuePlayer::SetPitchCents(float cents)
{
    m_Settings.m_Speed = std::exp2(cents / 1200.0);
}

void CuePlayer::SetControl(const std::string& name, float value)
{
    if (Media::HasControl(name))
        m_Settings.m_Controls[name] = value;
    else
        Log::Warning("The sound project has no control \"" + name + "\".");
}

void CuePlayer::UpdateAll()
{
    for (auto& playback : Playbacks())
        playback->Apply(m_Settings);
}

std::shared_ptr<Playback> CuePlayer::Begin(bool held)
{
    const auto sheet = m_Sheet.lock();
    const CueInfo* cue = sheet ? sheet->Find(m_Cue) : nullptr;
    m_WhenSilent = cue ? PlayerStatus::Ended : PlayerStatus::Error;
    if (!cue)
        return nullptr;
    const Playback::Beginning beginning{double(m_StartMs) / 1000, FadeSeconds(m_FadeInMs), held};
    auto playback = std::make_shared<Playback>(m_Cue, double(cue->m_LengthMs) / 1000, m_Settings, beginning);
    sheet->Enlist(playback);
    m_Playbacks = Playbacks();
    m_Playbacks.push_back(playback);
    return playback;
}

void CuePlayer::Stop(bool atOnce)
{
    m_WhenSilent = PlayerStatus::Stopped;
    for (auto& playback : Playbacks())
        playback->Stop(atOnce ? 0 : FadeSeconds(m_FadeOutMs));
}

void CuePlayer::Pause()
{
    for (auto& playback : m_Playbacks)
        playback->SetPaused(true);
}

void CuePlayer::Resume()
{
    for (auto& playback : m_Playbacks)
        playback->SetPaused(false);
}

PlayerStatus CuePlayer::Status() const
{
    const auto any = [this](PlaybackStatus status) {
        return std::ranges::count(m_Playbacks, status, &Playback::Status) > 0;
    };
    if (any(PlaybackStatus::Playing))
        return PlayerStatus::Playing;
    return any(PlaybackStatus::Preparing) ? PlayerStatus::Preparing : m_WhenSilent;
}

bool CuePlayer::IsPaused() const
{
    const auto playbacks = Playbacks();
    return !playbacks.empty() && std::ranges::all_of(playbacks, &Playback::IsPaused);
}

bool CuePlayer::IsFading() const
{
    return std::ranges::any_of(m_Playbacks, &Playback::IsFadingOut);
}

std::vector<std::shared_ptr<Playback>> CuePlayer::Playbacks() const
{
    auto playbacks = m_Playbacks;
    std::erase_if(playbacks, [](auto& playback) { return playback->IsOver(); });
    return playbacks;
}

void CuePlayer::DetachFader()
{
    m_HasFader = false;
    m_FadeInMs = m_FadeOutMs = 0;
}

} // namespace tessel
