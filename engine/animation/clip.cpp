/*
 * Plays clips by moving a time along them and calling the events it passes. Each frame StepAll
 * goes over the enabled players; a player's Step advances its enabled states, and each state
 * collects the due events and passes them to the object's components by operation name. An event
 * may call back into the player, remove clips or destroy the object, so the code works on copies
 * and settles a state before its events go out.
 */
#include "engine/animation/clip.h"

#include "engine/animation/running.h"
#include "engine/assets/assets.h"
#include "engine/assets/data_asset.h"
#include "engine/core/log.h"
#include "engine/core/name_hints.h"
#include "engine/scene/component_faults.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace tessel {

namespace {

// Tells whether an event's whole number can stand for a parameter: whole numbers, numbers, bools
// and enums can.
bool TakesNumber(const Form& form)
{
    const Type* type = form.m_Class ? Type::Of(*form.m_Class) : nullptr;
    return form.m_Whole || form.Text() == "number" || form.Text() == "bool" || (type && type->m_IsEnum);
}

// The value for operations that take one. None when it needs something else: the event means another of that name.
std::optional<List> ArgumentsFor(const Procedure& procedure, int value)
{
    // A countdown is made of numbers for "SetText". A text that "Play" takes, or one that must be given, is a name.
    const auto takesValue = [&](const Procedure::Overload& one) {
        // The overload must accept exactly one argument, among others perhaps. Without known forms
        // it gets the value. With SetText and an optional text, 8 is passed; "Play" with an
        // optional text is refused here and falls through to a call without arguments.
        return one.m_Least <= 1 && one.m_Most > 0 &&
               (!one.m_Forms || TakesNumber(*one.m_Forms[1]) ||
                (one.m_Least == 0 && one.m_Forms[1]->Text() == "text" && procedure.m_Name != "Play"));
    };
    if (std::ranges::any_of(procedure.m_Overloads, takesValue))
        return List{value};
    // Reached when the value fits nowhere. An operation that can do without arguments is called
    // with an empty list; one that must have a text, or two arguments, is passed over.
    const bool takesNone = std::ranges::count(procedure.m_Overloads, 0, &Procedure::Overload::m_Least) > 0;
    return takesNone ? std::optional(List()) : std::nullopt;
}

void Fire(const ClipEvent& event, SceneObject& object)
{
    // Held as Refs in a copy, because an operation may add or destroy components while the loop
    // runs; a destroyed one then tests as null.
    std::vector<Ref<Component>> components(object.Components().begin(), object.Components().end());
    bool isHeard = false;
    for (auto& component : components) {
        const Type* type = component ? Type::Of(*component) : nullptr;
        const Procedure* procedure = type ? type->FindProcedure(event.Function) : nullptr;
        const std::optional<List> arguments = procedure ? ArgumentsFor(*procedure, event.Value) : std::nullopt;
        if (!arguments)
            continue;
        // Set before the check for a playing player, so that a player passed over there does not
        // lead to the warning below.
        isHeard = true;
        // On the way "Play" is meant for a sound beside the player, which would go to its default clip.
        if (const auto* player = dynamic_cast<const ClipPlayer*>(component.Get());
            player && player->IsPlaying() && event.Function == "Play")
            continue;
        // An exception ends only this component's call; the others still hear the event.
        try {
            CallByName(*component, event.Function, *arguments);
        } catch (...) {
            Log::CurrentException("the clip event " + event.Function + " on \"" + object.GetName() + "\"");
        }
    }
    if (!isHeard && !event.Function.empty())
        Log::Once(LogKind::Warning, "No component of \"" + object.GetName() + "\" has the operation \"" +
                                        event.Function + "\" for an event of its clip");
}

} // namespace

void ClipState::Advance(float seconds, SceneObject& object)
{
    const float way = seconds * m_Speed;
    if (!m_Enabled || !m_Clip || m_Speed == 0)
        return;
    const float from = m_Time, to = from + way, length = m_Clip->GetLength();
    // A forward step that reaches or passes the length ends the clip. A backward one does not end
    // here but below 0: from 0.2 by -0.3 it switches off with the time at 0.
    const bool atEnd = !(to < length) && !(way < 0); // a time that is no number ends it too
    // Time and flag are settled before the events go out. An event at the end that calls "Play"
    // thus finds the clip off and can start it again from 0; writing them afterwards would undo
    // that.
    m_Enabled = !atEnd && to >= 0;
    m_SampledTime = m_Time = atEnd ? length : std::max(0.0f, to);
    // Events from the old time up to, but not including, the new one are due, so one on the border
    // falls to the next step and is not called twice. At the end there is no next step, so the
    // limit lies just above the length. A backward step finds no events.
    CallEvents(from, atEnd ? std::nextafter(length, std::numeric_limits<float>::infinity()) : to, object);
}

void ClipState::CallEvents(float from, float until, SceneObject& object) const
{
    std::vector<ClipEvent> due; // copies: what they call may end everything here
    for (const ClipEvent& event : m_Clip->GetEvents())
        if (event.Time >= from && event.Time < until)
            due.push_back(event);
    // A clip's events need not be in order of time. Those with equal times keep the order of the
    // clip.
    std::ranges::stable_sort(due, {}, &ClipEvent::Time);
    const Ref<SceneObject> target = &object;
    // Once an event has destroyed the object, the rest are dropped. Merely stopping the player
    // does not hold them back.
    for (const ClipEvent& event : due)
        if (target)
            Fire(event, object);
}

// Files a clip under the given name, or its own if that is empty. A known name gets the new clip
// in its old state, so time, speed and whether it plays stay. One clip may stand under several
// names.
void ClipPlayer::AddClip(Clip* clip, const std::string& name)
{
    if (!clip)
        return;
    const std::string& key = name.empty() ? clip->GetName() : name;
    auto known = std::ranges::find_if(m_States, [&](auto& state) { return state->m_Name == key; });
    ClipState& state = known != m_States.end() ? **known : *m_States.emplace_back(std::make_shared<ClipState>());
    state.m_Clip = clip;
    state.m_Name = key;
}

void ClipPlayer::RemoveClip(Clip* clip)
{
    if (!clip)
        return;
    Remove([&](const ClipState& state) { return state.m_Clip == clip; });
    // Otherwise Find would add the removed clip again as the default.
    if (m_DefaultClip == clip)
        m_DefaultClip = nullptr;
}

void ClipPlayer::RemoveName(const std::string& name)
{
    Remove([&](const ClipState& state) { return state.m_Name == name; });
}

// Step holds its own shared pointers, so erasing alone would not stop a state it has yet to
// advance; the cleared flag does. The condition is asked twice and must answer the same both
// times.
void ClipPlayer::Remove(const std::function<bool(const ClipState&)>& goes)
{
    for (auto& state : m_States)
        if (goes(*state))
            state->m_Enabled = false; // a step may be under way
    std::erase_if(m_States, [&](auto& state) { return goes(*state); });
}

ClipState* ClipPlayer::Find(const std::string& name)
{
    for (auto& state : m_States)
        if (state->m_Name == name && state->m_Clip)
            return state.get();
    // The default clip is filed only when first asked for by its name. AddClip leaves a state with
    // that name and a live clip, so the second Find ends at once.
    if (!m_DefaultClip || m_DefaultClip->GetName() != name)
        return nullptr;
    AddClip(m_DefaultClip.Get());
    return Find(name);
}

std::vector<std::shared_ptr<ClipState>> ClipPlayer::States()
{
    // The call is for its side effect: it files the default clip so that the list contains it.
    if (m_DefaultClip)
        Find(m_DefaultClip->GetName());
    return m_States;
}

// An empty name means the default clip. A clip that is playing goes on from where it is; one that
// is off starts at 0. The other states are switched off, and an unknown name changes nothing.
bool ClipPlayer::Play(const std::string& name)
{
    ClipState* wanted = Find(name.empty() && m_DefaultClip ? m_DefaultClip->GetName() : name);
    if (!wanted)
        return false;
    if (!wanted->m_Enabled)
        wanted->m_Time = 0;
    for (auto& state : m_States)
        state->m_Enabled = state.get() == wanted;
    return true;
}

void ClipPlayer::Stop()
{
    // Only states that were playing go back to 0; a clip that ran out keeps its time at its
    // length.
    for (auto& state : m_States)
        if (std::exchange(state->m_Enabled, false))
            state->m_Time = 0;
}

void ClipPlayer::Sample()
{
    // Advance does this for each step; here it is done for a time that was set by hand.
    for (auto& state : m_States)
        if (state->m_Enabled)
            state->m_SampledTime = state->m_Time;
}

bool ClipPlayer::IsPlaying(const std::string& name) const
{
    // A state at speed 0 still counts as playing, one whose clip is gone does not.
    return std::ranges::any_of(m_States, [&](auto& state) {
        return state->m_Enabled && state->m_Clip && (name.empty() || state->m_Name == name);
    });
}

std::vector<Ref<Clip>> ClipPlayer::GetClips() const
{
    std::vector<Ref<Clip>> clips;
    for (auto& state : m_States)
        clips.push_back(state->m_Clip);
    return clips;
}

void ClipPlayer::SetClips(const std::vector<Ref<Clip>>& clips)
{
    // Switches the old states off before they are dropped, as a step under way may still hold
    // them.
    Stop();
    m_States.clear();
    for (auto& clip : clips)
        AddClip(clip.Get());
}

void ClipPlayer::OnCloned(Component& copy, CopyMap&) const
{
    auto& player = static_cast<ClipPlayer&>(copy);
    // The copy gets states of its own with the clip and name alone; time, speed and playing are
    // not taken over. States without a clip are left out.
    player.m_States.clear();
    for (auto& state : m_States)
        player.AddClip(state->m_Clip.Get(), state->m_Name);
}

void ClipPlayer::OnCreate()
{
    if (m_DefaultClip && m_PlayAutomatically)
        Play();
}

void ClipPlayer::OnEnable()
{
    Running<ClipPlayer>::Add(this);
}
void ClipPlayer::OnDisable()
{
    Running<ClipPlayer>::Remove(this);
}

void ClipPlayer::Step()
{
    std::vector<std::shared_ptr<ClipState>> playing; // one that an event starts waits for the next step
    for (auto& state : m_States)
        if (state->m_Enabled)
            playing.push_back(state);
    // An event may disable or destroy the player, so that is asked before each state. A state that
    // an earlier event switched off returns from Advance unchanged.
    for (auto& state : playing)
        if (IsRunning())
            state->Advance(Time::Delta(), *GetOwner());
}

void ClipPlayer::StepAll()
{
    Running<ClipPlayer>::Each([](ClipPlayer& player) { player.Step(); });
}

static bool PlayClip(ClipPlayer& player, const std::string& name)
{
    if (player.Play(name))
        return true;
    // A clip event's "Play" may arrive here without a name, and a player without a default clip
    // then fails silently.
    if (name.empty()) // it has no default clip
        return false;
    std::vector<std::string> names;
    for (auto& state : player.States())
        names.push_back(state->m_Name);
    WarnOfFault(player, "it has no clip \"" + name + "\"" + WhatThereIs(name, names));
    return false;
}

void DescribeClips()
{
    Describe<ClipEvent>("ClipEvent")
        .Data("Time", &ClipEvent::Time)
        .Data("Function", &ClipEvent::Function)
        .Data("Value", &ClipEvent::Value);
    Describe<Clip, Asset>("Clip")
        .Stored("Length", &Clip::GetLength, &Clip::SetLength)
        .Stored("FrameRate", &Clip::GetFrameRate, &Clip::SetFrameRate)
        .Stored("Events", &Clip::GetEvents, &Clip::SetEvents);
    Describe<ClipState>("ClipState")
        .Data("Clip", &ClipState::m_Clip)
        .Data("Name", &ClipState::m_Name)
        .Data("Speed", &ClipState::m_Speed)
        .Data("Time", &ClipState::m_Time)
        .Data("Enabled", &ClipState::m_Enabled);
    // "Play" needs its default: with a required text, ArgumentsFor would find no way to call it,
    // and a clip could not start the player anew at its end.
    Describe<ClipPlayer, Component>("ClipPlayer")
        .Stored("Clips", &ClipPlayer::GetClips, &ClipPlayer::SetClips)
        .Stored("DefaultClip", &ClipPlayer::GetDefaultClip, &ClipPlayer::SetDefaultClip)
        .Stored("PlayAutomatically", &ClipPlayer::GetPlayAutomatically, &ClipPlayer::SetPlayAutomatically)
        .Method("AddClip", &ClipPlayer::AddClip, Defaults(""))
        .Method("RemoveClip", &ClipPlayer::RemoveClip)
        .Method("Find", &ClipPlayer::Find)
        .Method("States", &ClipPlayer::States)
        .Method("Play", PlayClip, Defaults(""))
        .Method("Stop", &ClipPlayer::Stop)
        .Method("Sample", &ClipPlayer::Sample)
        .Method("IsPlaying", &ClipPlayer::IsPlaying, Defaults(""));
    Assets::SetMaker(AssetKind::Clip, MakeDescribed<Clip>);
}

} // namespace tessel
