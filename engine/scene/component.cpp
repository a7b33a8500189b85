/*
 * Runs the life of a component and of its routines. ApplyState compares what the object and the
 * switch ask for with what is running, and makes the callbacks for the difference; OnDying ends it
 * all in a fixed order. StartRoutine runs the first step and hands an unfinished routine to Frame,
 * while the component keeps weak pointers for stopping it. A routine stopped while on the stack is
 * only marked, and freed once it has returned.
 */
#include "engine/scene/component.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"

#include <algorithm>

namespace tessel {

void Component::ReportError(const char* callback) const
{
    Log::CurrentException(ClassName(typeid(*this)) + "." + callback + " of \"" + (m_Owner ? m_Owner->GetName() : "") +
                          "\"");
}

Transform* Component::GetTransform() const
{
    return m_Owner ? m_Owner->GetTransform() : nullptr;
}

void Component::SetEnabled(bool enabled)
{
    if (std::exchange(m_Enabled, enabled) != enabled)
        ApplyState();
}

void Component::ApplyState()
{
    if (m_Over || !m_Owner)
        return;
    if (m_Owner->IsActiveInHierarchy() && !m_Created) {
        // Set before the callback, so that a SetEnabled inside OnCreate does not lead to a second
        // OnCreate.
        m_Created = true;
        Guard("OnCreate", [&] { OnCreate(); });
    }
    // Everything is asked anew, since OnCreate may have disabled or destroyed the component or
    // switched off its object.
    const bool want = m_Created && m_Enabled && !m_Over && m_Owner && m_Owner->IsActiveInHierarchy();
    if (want == m_Running)
        return;
    // Also set first: a SetEnabled(false) inside OnEnable then finds the component running and
    // gets its OnDisable.
    m_Running = want;
    if (want) {
        Frame::Enlist(this);
        Guard("OnEnable", [&] { OnEnable(); });
    } else {
        Guard("OnDisable", [&] { OnDisable(); });
    }
}

void Component::OnDying()
{
    // The tree stands on the transforms: one that is destroyed by itself takes its object along.
    if (m_Owner && !m_Owner->m_Dead && m_Owner->m_Transform == this)
        DestroyNow(m_Owner);
    // From here on ApplyState and StartRoutine refuse, so the callbacks below cannot revive the
    // component or leave a new routine behind.
    m_Over = true;
    if (std::exchange(m_Running, false))
        Guard("OnDisable", [&] { OnDisable(); });
    StopAllRoutines();
    if (m_Created)
        Guard("OnDestroy", [&] { OnDestroy(); });
    // Comes last, so that the callbacks can still reach their object.
    if (m_Owner)
        m_Owner->Forget(this);
}

RoutineHandle Component::StartRoutine(Routine routine)
{
    auto running = std::make_shared<RunningRoutine>();
    running->m_Routine = std::move(routine);
    running->m_Owner = this;
    // The handle returned is already over and not null, so a routine that waits for it goes on.
    if (m_Over || !m_Owner || !m_Owner->IsActiveInHierarchy()) {
        Log::Error("A routine of " + ClassName(typeid(*this)) + " was not started: its object is not active.");
        running->m_Ended = true;
        return running;
    }
    // Entries of freed routines are swept only when the room is used up. Four that are all alive
    // make it grow to 9; if one is left, the room for 4 stays.
    if (m_Routines.size() == m_Routines.capacity()) { // not at every start: thousands of tasks may be waiting
        std::erase_if(m_Routines, [](auto& other) { return other.expired(); });
        m_Routines.reserve(2 * m_Routines.size() + 1);
    }
    // Listed before the first step, so that StopAllRoutines called within that step reaches it.
    m_Routines.push_back(running);
    running->Advance();
    if (!running->m_Ended)
        Frame::Enlist(running);
    return running;
}

void Component::StopRoutine(const RoutineHandle& handle)
{
    if (handle)
        handle->Stop();
}

void Component::StopAllRoutines()
{
    // The list is emptied first, because freeing a routine's locals may run code that changes
    // m_Routines during the loop.
    for (auto& routine : std::exchange(m_Routines, {}))
        if (auto running = routine.lock())
            running->Stop();
}

bool RunningRoutine::IsDue(float delta)
{
    m_Running = true; // a condition may stop the routine that asks it
    bool due = false;
    try {
        due = m_Routine.IsReady(delta);
    } catch (...) {
        m_Ended = true;
        Log::CurrentException("the condition that a routine of " + (m_Owner ? ClassName(typeid(*m_Owner)) : "?") +
                              " waits for");
    }
    m_Running = false;
    if (m_Ended)
        Routine(std::move(m_Routine));
    // The condition may hold and yet have stopped the routine, which must not advance then.
    return due && !m_Ended;
}

void RunningRoutine::Advance()
{
    m_LastFrame = Time::Frame();
    m_Running = true;
    try {
        if (m_Routine.Advance() == Routine::Status::Ended)
            m_Ended = true;
    } catch (...) {
        m_Ended = true;
        Log::CurrentException("a routine of " + (m_Owner ? ClassName(typeid(*m_Owner)) : "a destroyed component"));
    }
    m_Running = false;
    if (m_Ended)
        Routine(std::move(m_Routine)); // its locals go now
}

void RunningRoutine::Stop()
{
    m_Ended = true;
    // Freeing it while it runs would destroy the locals under the running code; IsDue or Advance
    // does it on return.
    if (!m_Running)
        Routine(std::move(m_Routine));
}

} // namespace tessel
