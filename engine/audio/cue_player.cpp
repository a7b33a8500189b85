/*
 * Makes playbacks from the cues of a weakly held sheet and keeps a record of each. Setters change
 * m_Settings, which Begin gives to new playbacks; UpdateAll later brings running ones in line,
 * using the loop and volume in their records. Begin also enlists each playback with the sheet, so
 * that either side can stop it. Status asks the playbacks first and falls back on m_WhenSilent.
 */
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
    // Every 1200 cents are a factor of two: -1200 gives 0.5, and 0 gives 1.
    m_Settings.m_Speed = std::exp2(cents / 1200.0);
}

void CuePlayer::SetControl(const std::string& name, float value)
{
    // The name is checked against the project registered now, so registration has to come first.
    if (Media::HasControl(name))
        m_Settings.m_Controls[name] = value;
    else
        Log::Warning("The sound project has no control \"" + name + "\".");
}

void CuePlayer::SetVolume(float volume)
{
    m_Settings.m_Volume = volume;
    // With volume 0.8 and a scaler of 0.5 the record holds 0.4, while m_Settings keeps 0.8 for new
    // playbacks.
    for (Sound& sound : m_Sounds)
        sound.m_Volume = volume * sound.m_Scaler;
}

void CuePlayer::SetLoop(bool loop)
{
    m_Settings.m_Loop = loop;
    for (Sound& sound : m_Sounds)
        sound.m_Loop = loop;
}

void CuePlayer::SetNext(bool loop, float scaler)
{
    // The records stay untouched, so UpdateAll does not pass this loop on to running playbacks.
    m_Settings.m_Loop = loop;
    m_Scaler = scaler;
}

void CuePlayer::UpdateAll()
{
    for (const Sound& sound : m_Sounds) {
        // Pitch and controls are common to all sounds; loop and volume are replaced by each
        // record's own.
        Playback::Settings settings = m_Settings;
        settings.m_Loop = sound.m_Loop;
        settings.m_Volume = sound.m_Volume;
        sound.m_Playback->Apply(std::move(settings));
    }
}

std::shared_ptr<Playback> CuePlayer::Begin(bool held)
{
    const auto sheet = m_Sheet.lock();
    const CueInfo* cue = sheet ? sheet->Find(m_Cue) : nullptr;
    // Ended is set in advance, so a cue that runs out needs no notice. An Error shows only once no
    // earlier playback is playing or preparing.
    m_WhenSilent = cue ? PlayerStatus::Ended : PlayerStatus::Error;
    if (!cue)
        return nullptr;
    const Playback::Beginning beginning{double(m_StartMs) / 1000, FadeSeconds(m_FadeInMs), held};
    auto playback = std::make_shared<Playback>(m_Cue, double(cue->m_LengthMs) / 1000, m_Settings, beginning);
    sheet->Enlist(playback);
    std::erase_if(m_Sounds, [](const Sound& sound) { return sound.m_Playback->IsOver(); });
    m_Sounds.push_back({playback, m_Settings.m_Loop, m_Scaler, m_Settings.m_Volume});
    return playback;
}

void CuePlayer::Stop(bool atOnce)
{
    // Status returns this only after the fade-outs are over, since a fading playback still counts
    // as playing.
    m_WhenSilent = PlayerStatus::Stopped;
    for (auto& playback : Playbacks())
        playback->Stop(atOnce ? 0 : FadeSeconds(m_FadeOutMs));
}

void CuePlayer::Pause()
{
    for (const Sound& sound : m_Sounds)
        sound.m_Playback->SetPaused(true);
}

void CuePlayer::Resume()
{
    for (const Sound& sound : m_Sounds)
        sound.m_Playback->SetPaused(false);
}

PlayerStatus CuePlayer::Status() const
{
    const auto any = [this](PlaybackStatus status) {
        return std::ranges::any_of(m_Sounds, [&](const Sound& sound) { return sound.m_Playback->Status() == status; });
    };
    if (any(PlaybackStatus::Playing))
        return PlayerStatus::Playing;
    return any(PlaybackStatus::Preparing) ? PlayerStatus::Preparing : m_WhenSilent;
}

bool CuePlayer::IsPaused() const
{
    const auto playbacks = Playbacks();
    // all_of is true for an empty list, hence the first test.
    return !playbacks.empty() && std::ranges::all_of(playbacks, &Playback::IsPaused);
}

bool CuePlayer::IsFading() const
{
    return std::ranges::any_of(m_Sounds, [](const Sound& sound) { return sound.m_Playback->IsFadingOut(); });
}

std::vector<std::shared_ptr<Playback>> CuePlayer::Playbacks() const
{
    std::vector<std::shared_ptr<Playback>> playbacks;
    // Ended sounds stay in m_Sounds until the next Begin, so they are filtered here.
    for (const Sound& sound : m_Sounds)
        if (!sound.m_Playback->IsOver())
            playbacks.push_back(sound.m_Playback);
    return playbacks;
}

void CuePlayer::DetachFader()
{
    m_HasFader = false;
    m_FadeInMs = m_FadeOutMs = 0;
}

} // namespace tessel
