// Plays audio clips in a scene, and the mixer whose groups they can be routed to.
#pragma once
#include "engine/assets/data_asset.h"
#include "engine/audio/playback.h"
#include "engine/scene/component.h"

#include <map>

namespace tessel {

class AudioGroup : public Asset { // named by its path
public:
    explicit AudioGroup(std::string path) { SetName(std::move(path)); }
};

// A data asset: { "type": "AudioMixer", "Groups": ["Master", "Master/Battle"] }
class AudioMixer : public DataAsset {
public:
    // Those whose path holds `path` as whole steps: "Battle" finds "Master/Battle" and "Master/Battle/Hits".
    std::vector<AudioGroup*> FindGroups(const std::string& path);

    std::vector<std::string> m_Groups;

private:
    std::map<std::string, Ref<AudioGroup>> m_Made;
};

// Every setting reaches what is playing at once.
class AudioSource : public Component {
    REFERENCE(AudioGroup, Group)

public:
    AudioClip* GetClip() const { return m_Clip.Get(); }
    void SetClip(AudioClip* clip); // another one ends the play
    bool GetLoop() const { return m_Loop; }
    void SetLoop(bool loop);
    bool GetMute() const { return m_Mute; }
    void SetMute(bool mute);
    float GetVolume() const { return m_Volume; }
    void SetVolume(float volume);
    float GetPitch() const { return m_Pitch; }
    void SetPitch(float pitch); // a factor of the speed

    void Play();                    // from the beginning; refused with a warning entry unless the source is running
    void PlayOnce(AudioClip* clip); // beside the source's own clip and any others
    void Pause();
    void Resume();
    void Stop();

    // Of the source's own clip.
    bool IsPlaying() const; // not while paused
    bool IsPaused() const { return m_Playback && m_Playback->IsPaused(); }

    void OnDisable() override { Stop(); }

private:
    std::unique_ptr<Playback> Begin(AudioClip* clip, bool loop) const;
    Playback::Settings SettingsFor(bool loop) const;
    void ApplySettings();
    template <class F>
    void EachPlayback(F visit);

    Ref<AudioClip> m_Clip;
    bool m_Loop = false, m_Mute = false;
    float m_Volume = 1, m_Pitch = 1;
    std::unique_ptr<Playback> m_Playback;
    std::vector<std::unique_ptr<Playback>> m_OneShots;
};

void DescribeAudioSources();

} // namespace tessel
