/*
 * Keeps the engine's clock in one static state that the getters read. Advance adds the length of a
 * frame, then TakeFixedStep is called until it answers false and cuts the gathered scaled time
 * into physics steps. While it answers true, the deltas are those of a step. Only the frame number
 * is atomic, for other threads.
 */
#include "engine/scene/time.h"

#include "engine/core/clock.h"
#include "engine/core/type.h"
#include "engine/scene/descriptions.h"

#include <algorithm>
#include <atomic>

namespace tessel {

namespace {
constexpr float kFixedStep = 0.02f, kMostDelta = 1.0f / 3;
// At this scale a stalled frame holds 100 / 3 = 33.3 seconds, about 1666 steps.
constexpr float kMostScale = 100; // a frame makes every physics step that its time holds

struct State {
    float m_Delta = 0, m_Unscaled = 0, m_Scale = 1;
    double m_Now = 0, m_UnscaledNow = 0, m_SceneLoad = 0, m_Fixed = 0;
    int64_t m_Start = Clock::Nanoseconds();
    int m_TargetRate = 60;
    bool m_IsInStep = false; // of the physics
};
State s_Time;
std::atomic<int> s_Frame{0};
} // namespace

float Time::Delta()
{
    return s_Time.m_IsInStep ? kFixedStep : s_Time.m_Delta;
}
// With 0.05 unscaled at scale 2, Delta is 0.1: five steps of 0.02, each answering 0.01, add up to
// 0.05 again.
float Time::UnscaledDelta()
{
    // The steps share the frame's length; there are none while the scaled one is 0.
    return s_Time.m_IsInStep ? kFixedStep * (s_Time.m_Unscaled / s_Time.m_Delta) : s_Time.m_Unscaled;
}
float Time::FixedStep()
{
    return kFixedStep;
}
double Time::Now()
{
    return s_Time.m_Now;
}
double Time::UnscaledNow()
{
    return s_Time.m_UnscaledNow;
}
double Time::SinceSceneLoad()
{
    return s_Time.m_Now - s_Time.m_SceneLoad;
}
double Time::SinceStart()
{
    return double(Clock::Nanoseconds() - s_Time.m_Start) / 1e9;
}
int Time::Frame()
{
    return s_Frame.load(std::memory_order_relaxed);
}
float Time::GetScale()
{
    return s_Time.m_Scale;
}
void Time::SetScale(float scale)
{
    // NaN fails the comparison too and becomes 0, like a negative scale.
    s_Time.m_Scale = scale > 0 ? std::min(scale, kMostScale) : 0;
}
int Time::GetTargetRate()
{
    return s_Time.m_TargetRate;
}
void Time::SetTargetRate(int rate)
{
    s_Time.m_TargetRate = rate > 0 ? rate : State().m_TargetRate;
}

void Time::Restart()
{
    // A new State reads the clock again, so SinceStart begins anew as well.
    s_Time = State();
    s_Frame = 0;
}

void Time::Advance(float unscaledDelta)
{
    ++s_Frame;
    s_Time.m_Unscaled = std::max(0.0f, unscaledDelta);
    // Cut before scaling: 0.5 at scale 2 gives 0.667, while UnscaledNow gains the full 0.5.
    s_Time.m_Delta = std::min(s_Time.m_Unscaled, kMostDelta) * s_Time.m_Scale;
    s_Time.m_Now += s_Time.m_Delta;
    s_Time.m_UnscaledNow += s_Time.m_Unscaled;
    s_Time.m_Fixed += s_Time.m_Delta;
}

void Time::NoteSceneLoad()
{
    s_Time.m_SceneLoad = s_Time.m_Now;
}

bool Time::TakeFixedStep()
{
    // The rest stays for later frames: 0.05 gives two steps and leaves 0.01. The call that answers
    // false also clears the flag; without it Delta would go on answering the step's length.
    s_Time.m_IsInStep = s_Time.m_Fixed >= kFixedStep;
    if (s_Time.m_IsInStep)
        s_Time.m_Fixed -= kFixedStep;
    return s_Time.m_IsInStep;
}

void DescribeTime()
{
    // In the background all but SinceStart stands still: what ends at a date asks os.time().
    Describe<Time>("Time")
        .StaticProperty("Delta", &Time::Delta)
        .StaticProperty("UnscaledDelta", &Time::UnscaledDelta)
        .StaticProperty("FixedStep", &Time::FixedStep)
        .StaticProperty("Now", &Time::Now)
        .StaticProperty("UnscaledNow", &Time::UnscaledNow)
        .StaticProperty("SinceSceneLoad", &Time::SinceSceneLoad)
        .StaticProperty("SinceStart", &Time::SinceStart)
        .StaticProperty("Frame", &Time::Frame)
        .StaticProperty("Scale", &Time::GetScale, &Time::SetScale)
        .StaticProperty("TargetRate", &Time::GetTargetRate, &Time::SetTargetRate);
}

} // namespace tessel
