// The volumes and mutes of an audio manager. Both managers have them, each its own, and share one stored volume of each
// kind. The overall volume and the mutes last for one run.
#pragma once

class AudioVolumes {
public:
    float OverallVolume() const { return mOverallVolume; }
    float BgmVolume() const { return mBgmVolume; }
    float SoundVolume() const { return mSoundVolume; }
    float VoiceVolume() const { return mVoiceVolume; }
    bool OverallMute() const { return mOverallMute; }
    bool BgmMute() const { return mBgmMute; }
    bool UiSfxMute() const { return mUiSfxMute; }
    void SetOverallVolume(float volume), SetBgmVolume(float volume), SetSoundVolume(float volume);
    void SetVoiceVolume(float volume);
    void SetOverallMute(bool mute), SetBgmMute(bool mute), SetUiSfxMute(bool mute);

protected:
    enum class Change { Overall, Bgm, Sound, Voice, Mutes };
    virtual void Apply(Change change) = 0; // to the players
    ~AudioVolumes() = default;

    void ReadStoredVolumes(); // what is not stored stays
    float BgmLevel() const { return mOverallVolume * mBgmVolume; }
    float SoundLevel() const { return mOverallVolume * mSoundVolume; }
    float VoiceLevel() const { return m_VoiceLevel; }
    bool IsBgmMuted() const { return mBgmMute || mOverallMute; }
    bool IsSoundMuted() const { return mUiSfxMute || mOverallMute; }

    float mOverallVolume = 1, mBgmVolume = 1, mSoundVolume = 1, mVoiceVolume = 1;
    bool mOverallMute = false, mBgmMute = false, mUiSfxMute = false;

private:
    void Set(float& volume, float value, const char* storedAs, Change change);

    float m_VoiceLevel = 1; // the overall volume reaches voices when theirs is next set
};
