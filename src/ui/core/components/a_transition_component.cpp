/*
 * Drives one clip of the object's ClipPlayer in two parts: from 0 to the split for the entrance,
 * from the split to the end for the exit. The Play methods only set up the state, and OnFrame then
 * stops the entrance at the split or starts the exit there. Between the parts the clip rests at
 * speed 0. State creates the component on demand and gives none without a player or a clip, which
 * turns the public calls into no-ops.
 */
#include "src/ui/core/components/a_transition_component.h"

#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "src/base/log/log_wrapper.h"

#include <algorithm>

tessel::ClipState* ATransitionComponent::State()
{
    if (!m_Animation)
        OnCreate(); // scripts may ask for the entrance before they show the view
    return m_Animation && !m_ClipName.empty() ? m_Animation->Find(m_ClipName) : nullptr;
}

// Like Rest, it uses State() unchecked, so call it only where a state is known to exist.
void ATransitionComponent::LogMoment(const char* what)
{
    LogWrapper::LogInfo(what, m_ClipName, ",", tessel::Time::SinceStart(), ",", tessel::Time::Frame(), ",",
                        State()->m_Time);
}

void ATransitionComponent::Rest(float time)
{
    State()->m_Time = time;
    State()->m_Speed = 0;
}

void ATransitionComponent::OnCreate()
{
    // State may have run this before the engine does; a second pass would undo a ChangeAnim or an
    // entrance already begun.
    if (m_Animation)
        return;
    m_Animation = GetOwner()->Get<tessel::ClipPlayer>();
    const tessel::Clip* clip = m_Animation ? m_Animation->GetDefaultClip() : nullptr;
    if (!clip)
        return;
    m_ClipName = clip->GetName();
    // Frame 14 at 30 frames a second gives 0.467 seconds. A later change of the frame field alone
    // has no effect on this time.
    m_EndTimeOfAnimIn = m_EndFrameOfAnimIn / clip->GetFrameRate();
    m_PlayState = PlayState::Pause;
    State()->m_Speed = 0;
}

void ATransitionComponent::ChangeAnim(const std::string& anim, float endFrame)
{
    OnCreate(); // else the default clip takes its place once the view is shown
    // The clip in use keeps its split, whatever endFrame says.
    if (anim == m_ClipName)
        return;
    m_ClipName = anim;
    tessel::ClipState* state = State();
    if (!state) {
        // With no name State finds nothing, so both times become 0 and playing does nothing until
        // another clip is chosen.
        m_ClipName.clear();
        return;
    }
    m_EndFrameOfAnimIn = endFrame;
    m_EndTimeOfAnimIn = endFrame / state->m_Clip->GetFrameRate();
    m_Animation->SetDefaultClip(state->m_Clip.Get());
    m_Animation->SetPlayAutomatically(false);
    m_Animation->Play(anim);
    Rest(0);
}

void ATransitionComponent::PlayEnterAnimation(bool playing)
{
    tessel::ClipState* state = State();
    if (!state)
        return;
    LogMoment("++++++++++++++++++++++++++进场动画播放开始, ");
    // A frame as long as the entrance, such as comes after a load, would carry it on into the exit.
    m_BeginsNextFrame = playing && tessel::Time::Delta() >= m_EndTimeOfAnimIn;
    // Else it rests since the last entrance, unless the view left with an animation.
    m_Animation->SetEnabled(!m_BeginsNextFrame);
    m_Animation->Play(m_ClipName);
    m_PlayState = playing ? PlayState::Stage1 : PlayState::Pause;
    state->m_Speed = playing ? 1 : 0;
    state->m_Time = playing ? 0 : m_EndTimeOfAnimIn;
}

void ATransitionComponent::PlayLeaveAnimation(bool playing)
{
    tessel::ClipState* state = State();
    if (!state)
        return;
    // A finished entrance has left the player disabled. The exit itself is started by OnFrame,
    // from the split, even if the entrance was cut short.
    m_Animation->SetEnabled(true);
    if (playing) {
        m_IsPlayingAnimOut = m_HadPlayedAnimOut = false;
        m_PlayState = PlayState::Stage2;
    } else {
        m_PlayState = PlayState::Pause;
        Rest(state->m_Clip->GetLength());
    }
}

void ATransitionComponent::OnFrame()
{
    tessel::ClipState* state = State();
    if (!state || m_PlayState == PlayState::Pause)
        return;
    if (m_PlayState == PlayState::Stage1) {
        if (std::exchange(m_BeginsNextFrame, false))
            m_Animation->SetEnabled(true);
        // Looks one frame ahead, to stop before the player passes the split. With a split at 0.467
        // and frames of 0.05, time 0.40 goes on and 0.45 ends here. The state remains Stage1
        // afterwards; the speed of 0 turns later frames away.
        if (!m_Animation->IsPlaying(m_ClipName) || state->m_Speed == 0 ||
            state->m_Time + tessel::Time::Delta() < m_EndTimeOfAnimIn)
            return;
        LogMoment("-----------------------进场动画播放完毕, ");
        // Read before Rest overwrites it. The stopped player no longer covers the stretch up to
        // the split, so its events are called by hand.
        const float from = state->m_Time;
        Rest(m_EndTimeOfAnimIn); // exactly at the split
        m_Animation->SetEnabled(false);
        state->CallEvents(from, m_EndTimeOfAnimIn, *GetOwner()); // those at the split belong to the exit
    } else if (!m_IsPlayingAnimOut) {
        m_IsPlayingAnimOut = true; // the exit begins in the next frame
    } else if (!m_HadPlayedAnimOut) {
        m_Animation->Play(m_ClipName);
        state->m_Time = m_EndTimeOfAnimIn;
        state->m_Speed = 1;
        LogMoment("++++++++++++++++++++++++++离场动画播放开始, ");
        m_HadPlayedAnimOut = true;
    } else if (!m_Animation->IsPlaying()) {
        LogMoment("-----------------------离场动画播放完毕, ");
        // Harmless as a resting state, because Stage1 returns early while the clip is not playing.
        m_PlayState = PlayState::Stage1;
        m_IsPlayingAnimOut = m_HadPlayedAnimOut = false;
    }
}

float ATransitionComponent::EnterTime()
{
    if (State())
        return std::max(0.0f, m_EndTimeOfAnimIn) * 1000;
    if (m_Animation)
        LogWrapper::LogError("no animation clip!!!~~~~~" + GetOwner()->GetName());
    return 0;
}

float ATransitionComponent::RestTime()
{
    const tessel::ClipState* state = State();
    // A split beyond the end of the clip gives 0 and not a negative time.
    return state ? std::max(0.0f, state->m_Clip->GetLength() - m_EndTimeOfAnimIn) * 1000 : 0;
}

void DescribeATransitionComponent()
{
    using T = ATransitionComponent;
    tessel::Describe<T, tessel::Component>("ATransitionComponent")
        .Data("m_EndFrameOfAnimIn", &T::m_EndFrameOfAnimIn)
        .Method("ChangeAnim", &T::ChangeAnim)
        .Method("PlayEnterAnimation", &T::PlayEnterAnimation)
        .Method("PlayLeaveAnimation", &T::PlayLeaveAnimation)
        .Property("EnterTime", &T::EnterTime)
        .Property("RestTime", &T::RestTime);
}
