// A particle system, known by its time, its speed and its state. No particles are made.
#pragma once
#include "engine/core/property.h"
#include "engine/scene/component.h"

namespace tessel {

class Particles : public Component {
    PROPERTY(float, Duration, 5) // seconds of emission, or of one round
    PROPERTY(float, Lifetime, 5) // of a particle
    PROPERTY(bool, Loop, true)
    PROPERTY(bool, PlayOnEnable, true)
    PROPERTY(float, Speed, 1)
    PROPERTY(std::vector<Ref<Particles>>, SubEmitters)

public:
    // With `children` also the systems on the active objects below.
    void Play(bool children = false); // goes on after a pause, begins anew after a stop
    void Pause(bool children = false);
    void Stop(bool children = false, bool clear = false); // without `clear` its particles live out their time
    // Moves it on by that many of its own seconds, in whole physics steps when `fixedStep`, and leaves it paused.
    void Simulate(float seconds, bool children = false, bool restart = true, bool fixedStep = true);

    bool IsPlaying() const { return m_State == State::Playing; }
    bool IsPaused() const { return m_State == State::Paused; }
    bool IsStopped() const { return m_State == State::Stopped; }
    bool HasParticles() const { return m_LifeLeft > 0; }
    float GetTime() const { return m_Time; } // within the round

    void OnEnable() override;
    void OnDisable() override; // stops and clears
    static void StepAll();     // for the frame

private:
    enum class State { Stopped, Playing, Paused };
    std::vector<Particles*> Reached(bool children);
    void Advance(float seconds);

    State m_State = State::Stopped;
    float m_Time = 0;
    float m_LifeLeft = 0; // of the youngest particle
};

void DescribeParticles();

} // namespace tessel
