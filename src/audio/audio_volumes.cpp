#include "src/audio/audio_volumes.h"

#include "engine/device/preferences.h"
#include "src/audio/audio_common.h"

using tessel::Preferences;

void AudioVolumes::ReadStoredVolumes()
{
    const auto read = [](float& volume, const char* storedAs) {
        const float stored = Preferences::GetFloat(storedAs, volume);
        if (stored >= 0 && stored <= 1) // scripts can store anything there
            volume = stored;
    };
    read(mBgmVolume, BGM_VOLUME_PREF);
    read(mSoundVolume, SOUND_VOLUME_PREF);
    read(mVoiceVolume, VOICE_VOLUME_PREF);
    m_VoiceLevel = mOverallVolume * mVoiceVolume;
}

void AudioVolumes::Set(float& volume, float value, const char* storedAs, Change change)
{
    if (!AcceptVolume(value))
        return;
    volume = value;
    if (storedAs)
        Preferences::Set(storedAs, value);
    if (change == Change::Voice)
        m_VoiceLevel = mOverallVolume * mVoiceVolume;
    Apply(change);
}

void AudioVolumes::SetOverallVolume(float volume)
{
    Set(mOverallVolume, volume, nullptr, Change::Overall);
}

void AudioVolumes::SetBgmVolume(float volume)
{
    Set(mBgmVolume, volume, BGM_VOLUME_PREF, Change::Bgm);
}

void AudioVolumes::SetSoundVolume(float volume)
{
    Set(mSoundVolume, volume, SOUND_VOLUME_PREF, Change::Sound);
}

void AudioVolumes::SetVoiceVolume(float volume)
{
    Set(mVoiceVolume, volume, VOICE_VOLUME_PREF, Change::Voice);
}

void AudioVolumes::SetOverallMute(bool mute)
{
    mOverallMute = mute;
    Apply(Change::Mutes);
}

void AudioVolumes::SetBgmMute(bool mute)
{
    mBgmMute = mute;
    Apply(Change::Mutes);
}

void AudioVolumes::SetUiSfxMute(bool mute)
{
    mUiSfxMute = mute;
    Apply(Change::Mutes);
}
