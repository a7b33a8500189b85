// The music of AudioManager: one clip fades out on the music source, then the next one fades in.
#include "src/audio/audio_manager.h"

#include <algorithm>
#include <limits>

namespace {

constexpr float kAtOnce = std::numeric_limits<float>::max();

float SpeedOfFade(float seconds)
{
    return seconds > 0 ? std::min(1 / seconds, kAtOnce) : kAtOnce;
}

} // namespace

void AudioManager::PlayBGM(const std::string& name, float fadeTime)
{
    const bool wasWanted = std::exchange(mPlaying, true); // else what plays is on its way out
    if (wasWanted && bgmPlayer && bgmPlayer->IsPlaying() && name == mBgmResName)
        return;
    m_IsBgmPaused = false;
    fadeSpeed = SpeedOfFade(fadeTime);
    m_Tasks.Start(CrossBgmInernal(name));
    mBgmResName = name;
}

tessel::Routine AudioManager::CrossBgmInernal(std::string name)
{
    const tessel::Turn turn = m_BgmLoads.Take();
    ResRequestPtr request = LoadAudioAsync(name, LoadType::Audio);
    co_await request;
    if (turn && mPlaying && request) {
        std::swap(mNextBgmRequest, request);
        mFadingState = BgmFadingState::FadingOff;
    }
    ReleaseRequest(request);
}

void AudioManager::UpdateBgmFade(float delta)
{
    if (m_IsBgmPaused) // or the next one would play under the pause
        return;
    // Also in a frame that took no time, and at a speed from a script with which it would never end.
    const float step = fadeSpeed > 0 && fadeSpeed < kAtOnce ? fadeSpeed * delta : 1;
    if (mFadingState == BgmFadingState::FadingOff) {
        mBgmFadeScaler -= step;
        if (!mCurBgmRequest || mBgmFadeScaler <= 0)
            OnFadeOffComplete();
        ApplyBgmVolume();
    }
    if (mFadingState == BgmFadingState::FadingIn && mBgmFadeScaler < 1) {
        mBgmFadeScaler = std::min(1.0f, mBgmFadeScaler + step);
        ApplyBgmVolume();
    }
}

void AudioManager::OnFadeOffComplete()
{
    if (mNextBgmRequest)
        return PlayNext();
    mFadingState = BgmFadingState::None;
    mBgmFadeScaler = 1;
    ClearBgm();
}

void AudioManager::PlayNext()
{
    mBgmFadeScaler = 0;
    mFadingState = BgmFadingState::FadingIn;
    if (bgmPlayer) {
        bgmPlayer->SetClip(ClipOf(mNextBgmRequest));
        ApplyBgmVolume();
        if (!bgmPlayer->IsPlaying())
            bgmPlayer->Play();
    }
    ReleaseRequest(mCurBgmRequest);
    mCurBgmRequest = std::exchange(mNextBgmRequest, nullptr);
}

void AudioManager::ClearBgm()
{
    if (bgmPlayer)
        bgmPlayer->SetClip(nullptr); // which stops it
    ReleaseRequest(mCurBgmRequest);
}

void AudioManager::ApplyBgmVolume()
{
    if (bgmPlayer)
        bgmPlayer->SetVolume(BgmLevel() * mBgmFadeScaler);
}

void AudioManager::StopBGM(float fadeTime)
{
    mPlaying = m_IsBgmPaused = false;
    if (fadeTime > 0) {
        fadeSpeed = SpeedOfFade(fadeTime);
        mFadingState = BgmFadingState::FadingOff;
    } else {
        ClearBgm();
    }
    ReleaseRequest(mNextBgmRequest);
}

void AudioManager::PauseBGM()
{
    m_IsBgmPaused = mPlaying;
    if (bgmPlayer)
        bgmPlayer->Pause();
}

void AudioManager::UnpauseBGM()
{
    m_IsBgmPaused = false;
    if (bgmPlayer)
        bgmPlayer->Resume();
}

void AudioManager::SetBGMMixerGroup(const std::string& mixerGroupName)
{
    if (bgmPlayer)
        bgmPlayer->SetGroup(GetMixerGroup(mixerGroupName));
}
