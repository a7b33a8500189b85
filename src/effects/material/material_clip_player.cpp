/*
 * Turns the seconds of a layer into the clip time that its state is sampled with. Play resets the
 * state and notes duration and delay, Update moves the time on and decides what happens at the
 * end, and Stop undoes the changes before it lets the state go.
 */
#include "src/effects/material/material_clip_player.h"

#include "engine/scene/time.h"

using Player = MaterialAnimation::ClipPlayer;

void Player::Play(std::shared_ptr<ClipState> state, ClipRunWrapMode wrapMode)
{
    if (!state->Valid())
        return;
    m_ClipState = std::move(state);
    m_ClipState->Reset();
    // PlayedClip reads m_ClipState, so the state must be in place first.
    const MaterialAnimationClip& played = *PlayedClip();
    m_PlayedClipDuration = played.duration;
    m_PlayedTime = 0;
    m_DelayTime = played.delayTime;
    // The cast needs both enums to keep the same numbers, as Loop does with 2.
    m_RunWrapMode = wrapMode == ClipRunWrapMode::Defulat ? static_cast<ClipRunWrapMode>(played.wrapMode) : wrapMode;
    if (m_DelayTime <= 0)
        Sample(0);
}

void Player::Stop()
{
    // The state is shared, so letting go of it need not end it; the undo has to be asked for.
    ReSetState();
    m_ClipState = nullptr;
    m_PlayedClipDuration = m_PlayedTime = m_DelayTime = 0;
}

void Player::Update()
{
    if (!isPlaying())
        return;
    m_PlayedTime += tessel::Time::Delta();
    const float running = m_PlayedTime - m_DelayTime;
    if (running < 0)
        return;
    // With a delay of 0.5 and a duration of 8, a played time of 2.5 samples 0.25. A duration of 0
    // goes straight to the end instead of dividing by it.
    Sample(m_PlayedClipDuration > 0 ? running / m_PlayedClipDuration : 1);
    if (running <= m_PlayedClipDuration)
        return;
    // The frame has overshot, so the exact end is written last. A loop then resumes after the
    // delay, which is not waited for again.
    Sample(1);
    if (m_RunWrapMode == ClipRunWrapMode::Loop)
        m_PlayedTime = m_DelayTime;
    else if (m_RunWrapMode == ClipRunWrapMode::ClampForever)
        m_PlayedTime = m_PlayedClipDuration + m_DelayTime;
    else if (m_RunWrapMode == ClipRunWrapMode::Once && m_Animation)
        m_Animation->StopLayer(m_Layer);
}

void Player::Sample(float time)
{
    if (m_ClipState)
        m_ClipState->Sample(time);
}

void Player::ReSetState()
{
    if (m_ClipState)
        m_ClipState->Reset();
}

bool Player::IsPlayedClipName(const std::string& name) const
{
    // Compares the name as clipName first saw it, while playedClipName gives the present one;
    // after a rename the two differ.
    return PlayedClip() && PlayedClip()->clipName() == name;
}

std::optional<std::string> Player::playedClipName() const
{
    return PlayedClip() ? std::optional(PlayedClip()->GetName()) : std::nullopt;
}

void DescribeMaterialClipPlayer()
{
    tessel::Describe<Player>("MaterialAnimation.ClipPlayer")
        .Property("isPlaying", &Player::isPlaying)
        .Property("playedClipName", &Player::playedClipName)
        .Property("playedTime", &Player::playedTime)
        .Property("runWrapMode", &Player::runWrapMode)
        .Method("IsPlayedClipName", &Player::IsPlayedClipName)
        .Method("Stop", &Player::Stop)
        .Method("Update", &Player::Update)
        .Method("Sample", &Player::Sample)
        .Method("ReSetState", &Player::ReSetState);
}
