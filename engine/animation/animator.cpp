/*
 * Runs one clip of a controller at a time and tells the other components of the object after each
 * step. The frame calls StepAll, which steps the enabled animators; Step advances the one
 * ClipState, which calls the clip's events, then records the result if asked and calls the
 * listeners. During playback Step instead sets that same state from the recorded moments, so
 * ordinary steps later go on from there.
 */
#include "engine/animation/animator.h"

#include "engine/animation/running.h"
#include "engine/assets/assets.h"
#include "engine/assets/data_asset.h"
#include "engine/core/log.h"
#include "engine/core/name_hints.h"
#include "engine/scene/component_faults.h"
#include "engine/scene/time.h"

#include <algorithm>

namespace tessel {

void Animator::Rebind()
{
    Show(m_Controller && !m_Controller->GetClips().empty() ? m_Controller->GetClips().front().Get() : nullptr, 0);
}

// Clips go by their own names here, and the first match wins. A clip that is already running
// starts again from 0, unlike with ClipPlayer::Play.
bool Animator::Play(const std::string& clip)
{
    if (m_Controller)
        for (const Ref<Clip>& known : m_Controller->GetClips())
            if (known && known->GetName() == clip) {
                Show(known.Get(), 0);
                return true;
            }
    return false;
}

void Animator::Show(Clip* clip, float time)
{
    m_State.m_Clip = clip;
    m_State.m_Time = time;
    // Time 0 counts as running even for a clip of length 0, so that its events get their one step.
    // A time at the length, as a recording of an ended clip gives, leaves the state off, and its
    // last events are not called again.
    m_State.m_Enabled = clip && (time == 0 || time < clip->GetLength());
}

void Animator::Step(float seconds)
{
    if (m_InPlayback)
        return ShowRecording();
    if (!m_Controller)
        return;
    m_State.m_Speed = m_Speed;
    m_State.Advance(seconds, *GetOwner());
    if (m_Recording)
        Record(seconds);
    // Events called by Advance may have destroyed this animator, so that is checked before its
    // object is asked for listeners.
    if (Alive())
        TellListeners();
}

void Animator::TellListeners()
{
    const Ref<SceneObject> object = GetOwner();
    // The listeners are gathered before any is called, since a callback may add or remove
    // components. The Ref beside each pointer tells whether the component still exists, and the
    // pointer is used only after that test.
    std::vector<std::pair<Ref<Component>, IAnimatorListener*>> listeners;
    for (Component* component : object->Components())
        if (auto* listener = dynamic_cast<IAnimatorListener*>(component))
            listeners.emplace_back(component, listener);
    if (listeners.empty())
        return;
    const std::string name = object->GetName();
    auto tell = [&](const char* callback, auto call) {
        for (auto& [component, listener] : listeners)
            try {
                if (component && component->IsRunning())
                    call(*listener);
            } catch (...) {
                Log::CurrentException(std::string(callback) + " on \"" + name + "\"");
            }
    };
    // Name and layers are copied for the same reason: a callback may destroy the object or change
    // the controller. Every listener hears OnAnimatorMove before the first layer's OnAnimatorIk,
    // and an exception from one does not silence the rest.
    const std::vector<int> layers = m_Controller ? m_Controller->GetIkLayers() : std::vector<int>();
    tell("OnAnimatorMove", [](IAnimatorListener& listener) { listener.OnAnimatorMove(); });
    for (int layer : layers)
        tell("OnAnimatorIk", [layer](IAnimatorListener& listener) { listener.OnAnimatorIk(layer); });
}

void Animator::StartRecording(int frames)
{
    // The starting state is stored as a moment at once. Record relies on this, as it reads the
    // last moment to date the next.
    m_Moments = {{0, m_State.m_Clip, m_State.m_Time}};
    m_MostFrames = frames;
    m_Recording = true;
    m_InPlayback = false;
}

void Animator::Record(float seconds)
{
    // Steps of zero, negative or undefined length are left out, so the moments stay in order of
    // time, which the search in ShowRecording needs.
    if (!(seconds > 0))
        return;
    m_Moments.push_back({m_Moments.back().m_At + seconds, m_State.m_Clip, m_State.m_Time});
    // With a limit of 2 there may be 3 moments; a fourth pushes out the oldest, and
    // GetRecorderStart moves up with it. At least two remain, so the deque does not run empty.
    if (m_MostFrames > 0 && std::ssize(m_Moments) - 1 > m_MostFrames) // a step lies between two moments
        m_Moments.pop_front();
}

void Animator::StartPlayback()
{
    m_Recording = false;
    m_InPlayback = true;
}

void Animator::ShowRecording()
{
    if (m_Moments.empty())
        return;
    // Finds the first moment after the wanted time and starts from the one before it. Times before
    // the recording show its first moment, times after it the last.
    const auto next = std::ranges::upper_bound(m_Moments, m_PlaybackTime, {}, &Moment::m_At);
    const Moment& from = next == m_Moments.begin() ? *next : *(next - 1);
    float time = from.m_Time;
    // Blends only within one clip, as times of different clips have no middle. With clip times 0
    // at moment 0 and 1 at moment 0.5, a playback time of 0.25 shows 0.5.
    if (next != m_Moments.end() && next->m_At > from.m_At && next->m_Clip == from.m_Clip)
        time = Lerp(from.m_Time, next->m_Time, (m_PlaybackTime - from.m_At) / (next->m_At - from.m_At));
    Show(from.m_Clip.Get(), time);
}

void Animator::OnEnable()
{
    Running<Animator>::Add(this);
}
void Animator::OnDisable()
{
    Running<Animator>::Remove(this);
}

void Animator::StepAll()
{
    Running<Animator>::Each([](Animator& animator) { animator.Step(Time::Delta()); });
}

// What scripts get as "Play": a failure also leaves a warning that names the clips there are,
// while Animator::Play just returns false.
static bool PlayOrTell(Animator& animator, const std::string& clip)
{
    if (animator.Play(clip))
        return true;
    std::vector<std::string> names;
    for (const Ref<Clip>& known :
         animator.GetController() ? animator.GetController()->GetClips() : std::vector<Ref<Clip>>())
        if (known)
            names.push_back(known->GetName());
    WarnOfFault(animator, "it has no clip \"" + clip + "\"" + WhatThereIs(clip, names));
    return false;
}

void DescribeAnimators()
{
    Describe<Controller, Asset>("Controller")
        .Stored("Clips", &Controller::GetClips, &Controller::SetClips)
        .Stored("IkLayers", &Controller::GetIkLayers, &Controller::SetIkLayers);
    Describe<Animator, Component>("Animator")
        .Stored("Controller", &Animator::GetController, &Animator::SetController)
        .Stored("Speed", &Animator::GetSpeed, &Animator::SetSpeed)
        .Property("PlaybackTime", &Animator::GetPlaybackTime, &Animator::SetPlaybackTime)
        .Property("RecorderStart", &Animator::GetRecorderStart)
        .Property("Clip", &Animator::GetClip)
        .Property("Time", &Animator::GetTime)
        .Method("Play", PlayOrTell)
        .Method("Rebind", &Animator::Rebind)
        .Method("Step", &Animator::Step)
        .Method("StartRecording", &Animator::StartRecording)
        .Method("StopRecording", &Animator::StopRecording)
        .Method("StartPlayback", &Animator::StartPlayback)
        .Method("StopPlayback", &Animator::StopPlayback);
    Assets::SetMaker(AssetKind::Controller, MakeDescribed<Controller>);
}

} // namespace tessel
