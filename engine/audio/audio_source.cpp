/*
 * Keeps one playback for a source's own clip and a list of one-shots beside it. Each setter of a
 * sound setting stores its value and calls ApplySettings, which hands fresh settings to both
 * kinds; new playbacks get theirs in Begin. Ended playbacks stay where they are until something
 * replaces or sweeps them. The mixer makes its group objects when a search first finds them.
 */
#include "engine/audio/audio_source.h"

#include "engine/core/log.h"
#include "engine/scene/scene_object.h"

namespace tessel {

std::vector<AudioGroup*> AudioMixer::FindGroups(const std::string& path)
{
    std::vector<AudioGroup*> found;
    for (const std::string& group : m_Groups) {
        // The added slashes make whole steps match: "/Battle/" is in "/Master/Battle/" but not in
        // "/Master/Battlefield/".
        if (('/' + group + '/').find('/' + path + '/') == std::string::npos)
            continue;
        // The reference is kept, so later searches return the same object for the same path.
        Ref<AudioGroup>& made = m_Made[group];
        if (!made)
            made = new AudioGroup(group);
        found.push_back(made.Get());
    }
    return found;
}

template <class F>
void AudioSource::EachPlayback(F visit)
{
    if (m_Playback)
        visit(*m_Playback);
    for (auto& oneShot : m_OneShots)
        visit(*oneShot);
}

void AudioSource::SetClip(AudioClip* clip)
{
    // This must compare before m_Clip is overwritten; setting the same live clip again lets it
    // play on.
    if (m_Playback && (!clip || m_Clip != clip)) // a clip that has ended equals none, and still plays
        m_Playback->Stop();
    m_Clip = clip;
}

void AudioSource::SetLoop(bool loop)
{
    m_Loop = loop;
    ApplySettings();
}

void AudioSource::SetMute(bool mute)
{
    m_Mute = mute;
    ApplySettings();
}

void AudioSource::SetVolume(float volume)
{
    m_Volume = volume;
    ApplySettings();
}

void AudioSource::SetPitch(float pitch)
{
    m_Pitch = pitch;
    ApplySettings();
}

Playback::Settings AudioSource::SettingsFor(bool loop) const
{
    // Muting sends volume 0 but leaves m_Volume alone, so unmuting restores the old level.
    return {m_Mute ? 0 : m_Volume, m_Pitch, loop, {}};
}

void AudioSource::ApplySettings()
{
    // The address tells the own clip from one-shots, which never loop: otherwise they would not
    // end by themselves, and PlayOnce could not sweep them.
    EachPlayback([this](Playback& playback) { playback.Apply(SettingsFor(m_Loop && &playback == m_Playback.get())); });
}

std::unique_ptr<Playback> AudioSource::Begin(AudioClip* clip, bool loop) const
{
    if (!clip)
        return nullptr;
    if (!IsRunning()) {
        Log::Warning("The audio source on \"" + GetOwner()->GetName() + "\" is disabled: it cannot play.");
        return nullptr;
    }
    return std::make_unique<Playback>(clip->GetName(), clip->GetLength(), SettingsFor(loop), Playback::Beginning{});
}

void AudioSource::Play()
{
    // The old playback ends even if Begin then refuses, which leaves m_Playback empty.
    if (m_Playback)
        m_Playback->Stop();
    m_Playback = Begin(m_Clip.Get(), m_Loop);
}

void AudioSource::PlayOnce(AudioClip* clip)
{
    // One-shots leave the list only here, so ended ones wait for the next call.
    std::erase_if(m_OneShots, [](auto& oneShot) { return oneShot->IsOver(); });
    if (auto oneShot = Begin(clip, false))
        m_OneShots.push_back(std::move(oneShot));
}

void AudioSource::Pause()
{
    EachPlayback([](Playback& playback) { playback.SetPaused(true); });
}

void AudioSource::Resume()
{
    EachPlayback([](Playback& playback) { playback.SetPaused(false); });
}

void AudioSource::Stop()
{
    EachPlayback([](Playback& playback) { playback.Stop(); });
}

bool AudioSource::IsPlaying() const
{
    // Stop leaves the ended playback in m_Playback, so its presence alone does not mean sound.
    return m_Playback && !m_Playback->IsOver() && !m_Playback->IsPaused();
}

void DescribeAudioSources()
{
    // The source's properties go through setters, since a bare write to a field would miss
    // ApplySettings.
    Describe<AudioGroup, Asset>("AudioGroup");
    Describe<AudioMixer, DataAsset>("AudioMixer")
        .Data("Groups", &AudioMixer::m_Groups)
        .Method("FindGroups", &AudioMixer::FindGroups);
    Describe<AudioSource, Component>("AudioSource")
        .Stored("Clip", &AudioSource::GetClip, &AudioSource::SetClip)
        .Stored("Loop", &AudioSource::GetLoop, &AudioSource::SetLoop)
        .Stored("Mute", &AudioSource::GetMute, &AudioSource::SetMute)
        .Stored("Volume", &AudioSource::GetVolume, &AudioSource::SetVolume)
        .Stored("Pitch", &AudioSource::GetPitch, &AudioSource::SetPitch)
        .Stored("Group", &AudioSource::GetGroup, &AudioSource::SetGroup)
        .Method("Play", &AudioSource::Play)
        .Method("PlayOnce", &AudioSource::PlayOnce)
        .Method("Pause", &AudioSource::Pause)
        .Method("Resume", &AudioSource::Resume)
        .Method("Stop", &AudioSource::Stop)
        .Method("IsPlaying", &AudioSource::IsPlaying)
        .Method("IsPaused", &AudioSource::IsPaused);
}

} // namespace tessel
