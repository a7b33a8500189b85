/*
 * Takes new volumes and mutes and hands each change to Apply, which the manager implements for its
 * players. The volume setters go through Set, which refuses what is out of range, stores the value
 * if it has a key and then calls Apply. Reading the stored volumes sets the fields without Apply.
 */
#include "src/audio/audio_volumes.h"

#include "engine/device/preferences.h"
#include "src/audio/audio_common.h"
#include "src/base/log/log_wrapper.h"

#include <algorithm>
#include <optional>

using tessel::Preferences;

namespace {

// Steps of 0.1 do not add up exactly: a hair beside the range counts as its end.
std::optional<float> VolumeOf(float value)
{
    constexpr float kHair = 0.001f;
    // NaN fails both comparisons and is refused too. 1.0005 becomes 1, while 1.01 is refused.
    if (value >= -kHair && value <= 1 + kHair)
        return std::clamp(value, 0.0f, 1.0f);
    return std::nullopt;
}

} // namespace

void AudioVolumes::ReadStoredVolumes()
{
    const auto read = [](float& volume, const char* storedAs) {
        volume = VolumeOf(Preferences::GetFloat(storedAs, volume)).value_or(volume); // scripts can store anything there
    };
    read(mBgmVolume, BGM_VOLUME_PREF);
    read(mSoundVolume, SOUND_VOLUME_PREF);
    read(mVoiceVolume, VOICE_VOLUME_PREF);
    m_VoiceLevel = mOverallVolume * mVoiceVolume;
}

void AudioVolumes::Set(float& volume, float value, const char* storedAs, Change change)
{
    const auto accepted = VolumeOf(value);
    if (!accepted)
        return LogWrapper::LogWarning("[Audio] a volume must be a number from 0 to 1, refused:", value);
    volume = *accepted;
    if (storedAs)
        Preferences::Set(storedAs, volume);
    // Before Apply, so that it finds the new level. With an overall volume of 0.5, a voice volume
    // of 0.5 gives 0.25; an overall change alone leaves the level as it was.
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
