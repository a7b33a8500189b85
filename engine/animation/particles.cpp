/*
 * Keeps the clock and the state of particle systems. Between OnEnable and OnDisable a system is in
 * the Running list, through which StepAll calls Advance once a frame; Simulate calls the same
 * Advance by hand. Play, Pause and Stop set the state that Advance goes by. A system that does not
 * loop stops by itself only when its emission is over and m_LifeLeft has run out.
 */
#include "engine/animation/particles.h"

#include "engine/animation/running.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"

#include <algorithm>
#include <cmath>

namespace tessel {

std::vector<Particles*> Particles::Reached(bool children)
{
    auto systems = children ? GetOwner()->AllInChildren<Particles>() : std::vector<Particles*>();
    // This system alone when the children are not asked for, and also when the search finds none.
    return systems.empty() ? std::vector{this} : systems;
}

void Particles::Play(bool children)
{
    for (Particles* system : Reached(children)) {
        // A paused one keeps its time. The life left is not touched, so particles from before a
        // stop live on.
        if (system->IsStopped())
            system->m_Time = 0;
        system->m_State = State::Playing;
    }
}

void Particles::Pause(bool children)
{
    for (Particles* system : Reached(children))
        if (system->IsPlaying())
            system->m_State = State::Paused;
}

void Particles::Stop(bool children, bool clear)
{
    for (Particles* system : Reached(children)) {
        system->m_State = State::Stopped;
        if (clear)
            system->m_Time = system->m_LifeLeft = 0;
    }
}

void Particles::Simulate(float seconds, bool children, bool restart, bool fixedStep)
{
    constexpr float kSlack = 1e-3f; // of a step: 0.1 s are five steps, though the division gives a little less
    // Less than one step becomes 0, for which Advance does nothing; the restart and the pause
    // still take place.
    if (fixedStep)
        seconds = std::floor(seconds / Time::FixedStep() + kSlack) * Time::FixedStep();
    for (Particles* system : Reached(children)) {
        if (restart)
            system->m_Time = system->m_LifeLeft = 0;
        // Advance does nothing while paused and emits nothing while stopped, so it has to play for
        // this call.
        system->m_State = State::Playing;
        system->Advance(seconds);
        system->m_State = State::Paused;
    }
}

void Particles::Advance(float seconds)
{
    // The negated test also catches NaN. A negative speed does not run a system backwards, it
    // stands still.
    if (IsPaused() || !(seconds > 0) || std::isinf(seconds))
        return;
    // The part of the step in which particles are born: all of it in a loop, else only what is
    // left of the duration.
    const float emitting = IsStopped() ? 0 : m_Loop ? seconds : std::min(seconds, std::max(0.0f, m_Duration - m_Time));
    // The youngest particle is born when the emission ends and ages for the rest of the step. With
    // a duration of 1, a time of 0.75 and a lifetime of 5, a step of 0.5 emits for 0.25 and leaves
    // 4.75.
    m_LifeLeft = std::max(0.0f, (emitting > 0 ? m_Lifetime : m_LifeLeft) - (seconds - emitting));
    if (IsStopped())
        return;
    if (m_Loop)
        m_Time = m_Duration > 0 ? Repeat(m_Time + seconds, m_Duration) : 0;
    else
        m_Time = std::min(m_Time + seconds, m_Duration);
    if (!m_Loop && m_Time >= m_Duration && !HasParticles())
        m_State = State::Stopped;
}

void Particles::OnEnable()
{
    Running<Particles>::Add(this);
    if (m_PlayOnEnable)
        Play();
}

void Particles::OnDisable()
{
    Running<Particles>::Remove(this);
    Stop(false, true);
}

void Particles::StepAll()
{
    // The speed counts only here; Simulate takes seconds already scaled.
    Running<Particles>::Each([](Particles& system) { system.Advance(Time::Delta() * system.m_Speed); });
}

void DescribeParticles()
{
    using P = Particles;
    Describe<P, Component>("Particles")
        .Stored("Duration", &P::GetDuration, &P::SetDuration)
        .Stored("Lifetime", &P::GetLifetime, &P::SetLifetime)
        .Stored("Loop", &P::GetLoop, &P::SetLoop)
        .Stored("PlayOnEnable", &P::GetPlayOnEnable, &P::SetPlayOnEnable)
        .Stored("Speed", &P::GetSpeed, &P::SetSpeed)
        .Stored("SubEmitters", &P::GetSubEmitters, &P::SetSubEmitters)
        .Property("Time", &P::GetTime)
        .Method("Play", &P::Play, Defaults(false))
        .Method("Pause", &P::Pause, Defaults(false))
        .Method("Stop", &P::Stop, Defaults(false, false))
        .Method("Simulate", &P::Simulate, Defaults(false, true, true))
        .Method("IsPlaying", &P::IsPlaying)
        .Method("IsPaused", &P::IsPaused)
        .Method("IsStopped", &P::IsStopped)
        .Method("HasParticles", &P::HasParticles);
}

} // namespace tessel
