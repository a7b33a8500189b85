/*
 * Drives one audio source, whose volume is the product of the player's own level and the scaler
 * given to the last Play. The reference to the source can turn null, so the methods check it
 * before use.
 */
#include "src/audio/clips/simple_sfx_player.h"

SimpleSfxPlayer::SimpleSfxPlayer(tessel::AudioSource& source, float volume, bool mute)
    : mPlayer(&source), mVolume(volume)
{
    source.SetMute(mute);
}

void SimpleSfxPlayer::Play(tessel::AudioClip* clip, bool isLoop, float scaler, tessel::AudioGroup* group,
                           float playSpeed)
{
    mCurClip = clip;
    mVolumeScaler = scaler;
    if (!mPlayer)
        return;
    mPlayer->SetClip(clip);
    mPlayer->SetLoop(isLoop);
    // With a level of 0.8 and a scaler of 0.5 the source gets 0.4; a later SetVolume keeps the
    // scaler.
    mPlayer->SetVolume(mVolume * scaler);
    mPlayer->SetPitch(playSpeed);
    mPlayer->SetGroup(group);
    mPlayer->Play();
}

void SimpleSfxPlayer::Pause()
{
    if (mPlayer)
        mPlayer->Pause();
}

void SimpleSfxPlayer::UnPause()
{
    if (mPlayer)
        mPlayer->Resume();
}

void SimpleSfxPlayer::Stop()
{
    // Makes GetClipLength answer -1 again.
    mCurClip = nullptr;
    if (!mPlayer)
        return;
    mPlayer->Stop();
    mPlayer->SetClip(nullptr);
}

void SimpleSfxPlayer::SetVolume(float volume)
{
    mVolume = volume;
    if (mPlayer)
        mPlayer->SetVolume(mVolumeScaler * volume);
}

void SimpleSfxPlayer::SetMute(bool mute)
{
    if (mPlayer)
        mPlayer->SetMute(mute);
}

void SimpleSfxPlayer::SetPlaySpeed(float speed)
{
    if (mPlayer)
        mPlayer->SetPitch(speed);
}
