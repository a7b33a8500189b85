// One pooled audio source of AudioManager. When a script has destroyed the source, the player stays silent.
#pragma once
#include "engine/audio/audio_source.h"

class SimpleSfxPlayer {
public:
    SimpleSfxPlayer(tessel::AudioSource& source, float volume, bool mute);

    void Play(tessel::AudioClip* clip, bool isLoop = false, float scaler = 1, tessel::AudioGroup* group = nullptr,
              float playSpeed = 1);
    void Pause(), UnPause(), Stop();
    bool IsPlaying() const { return mPlayer && mPlayer->IsPlaying(); }
    bool IsOver() const { return !mPlayer || !(mPlayer->IsPlaying() || mPlayer->IsPaused()); }
    float GetClipLength() const { return mCurClip ? mCurClip->GetLength() : -1; }

    float Volume() const { return mVolume; }
    void SetVolume(float volume);
    void SetMute(bool mute);
    void SetPlaySpeed(float speed);

    int32_t playingId = 0;
    bool m_IsInGame = false; // of this hand-out

private:
    tessel::Ref<tessel::AudioSource> mPlayer;
    tessel::Ref<tessel::AudioClip> mCurClip;
    float mVolume, mVolumeScaler = 0;
};
