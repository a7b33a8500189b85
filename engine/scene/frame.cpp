/*
 * Runs the steps of a frame in a fixed order, each followed by the hooks of the folders above.
 * Components are enlisted once per callback they override, and Call walks the list of one
 * callback; entries made stale by disabling or destruction are passed over and swept out later.
 * Routines have a list of their own that is walked twice a frame, the second time for those that
 * wait for its end. While the platform pauses the application, only device events are taken.
 */
#include "engine/scene/frame.h"

#include "engine/core/log.h"
#include "engine/core/main_thread.h"
#include "engine/device/android.h"
#include "engine/device/facts.h"
#include "engine/device/input.h"
#include "engine/device/preferences.h"
#include "engine/device/screen.h"
#include "engine/scene/scenes.h"
#include "engine/scene/time.h"

#include <array>
#include <deque>

namespace tessel {

namespace {

// An entry counts as long as the component was not disabled since: enabling it again makes a new one.
struct Enlisted {
    Ref<Component> m_Component;
    // The component's m_Enlisted at the time of the entry; any other value there now means the
    // entry is stale.
    int m_Number;
};
std::array<std::vector<Enlisted>, Component::CallbackCount> s_Lists;
std::vector<Ref<Component>> s_Starting;
std::vector<RoutineHandle> s_Routines;
// A deque, because push_back leaves its elements in place: in a vector a hook that adds another
// could be moved while it runs. Steps count from 1, so index 0 stays empty.
std::array<std::deque<std::function<void()>>, Frame::Destruction + 1> s_Hooks; // a running one may add another
bool s_Paused = false;
constexpr int kFramesBetweenSweeps = 32;

void RunHooks(Frame::Step step)
{
    // The size is read anew each time, so a hook added to the running step still has its turn in
    // this pass. One that throws is logged and does not keep the others from running.
    for (size_t i = 0; i < s_Hooks[step].size(); ++i) {
        try {
            s_Hooks[step][i]();
        } catch (...) {
            Log::CurrentException("step " + std::to_string(step) + " of the frame");
        }
    }
}

// Indexed by the value of the callback, so the order has to follow Component::Callback.
constexpr const char* s_Names[] = {"OnPhysicsStep", "OnFrame", "OnLateFrame", "OnGui", "OnPause", "OnFocus", "OnQuit"};

void CallOne(Component& component, Component::Callback callback, bool flag)
{
    switch (callback) {
    case Component::PhysicsStep:
        return component.OnPhysicsStep();
    case Component::FrameStep:
        return component.OnFrame();
    case Component::LateFrame:
        return component.OnLateFrame();
    case Component::Gui:
        return component.OnGui();
    case Component::Pause:
        return component.OnPause(flag);
    case Component::Focus:
        return component.OnFocus(flag);
    case Component::Quit:
        return component.OnQuit();
    default:
        break;
    }
}

} // namespace

void Frame::Hook(Step step, std::function<void()> function)
{
    s_Hooks[step].push_back(std::move(function));
}

bool Frame::IsPaused()
{
    return s_Paused;
}

void Frame::Enlist(Component* component)
{
    // Makes all older entries of the component stale at once. Disabled and enabled again between
    // two passes, it stands in the list with 1 and 2; only 2 counts, so the callback comes once.
    ++component->m_Enlisted;
    // Bit n stands for callback n: a mask of binary 101 enters the component in lists 0 and 2.
    for (unsigned callback = 0; callback < Component::CallbackCount; ++callback)
        if (component->m_Callbacks >> callback & 1)
            s_Lists[callback].push_back({component, component->m_Enlisted});
    if (!component->m_Started)
        s_Starting.emplace_back(component);
}

void Frame::Enlist(const RoutineHandle& routine)
{
    s_Routines.push_back(routine);
}

void Frame::Call(Component::Callback callback, bool flag)
{
    auto& list = s_Lists[callback];
    const size_t count = list.size(); // those that join now are called in the next pass
    size_t gone = 0;
    // Walked by index, since a callback may enlist others and so move the entries. A component
    // that runs but has not had its OnStart is passed over and keeps its entry.
    for (size_t i = 0; i < count; ++i) {
        Component* component = list[i].m_Component.Get();
        if (!component || !component->m_Running || component->m_Enlisted != list[i].m_Number)
            ++gone;
        else if (component->m_Started)
            component->Guard(s_Names[callback], [&] { CallOne(*component, callback, flag); });
    }
    if (gone)
        Sweep(callback);
}

void Frame::Sweep(Component::Callback callback)
{
    std::erase_if(s_Lists[callback], [](const Enlisted& entry) {
        const Component* component = entry.m_Component.Get();
        return !component || !component->m_Running || component->m_Enlisted != entry.m_Number;
    });
}

void Frame::RunStarts()
{
    // One that was disabled before its turn is dropped here; enabling it enlists it again, as
    // m_Started is still false.
    for (size_t i = 0; i < s_Starting.size(); ++i)
        if (Component* component = s_Starting[i].Get(); component && component->m_Running && !component->m_Started) {
            // Set before the call, so that a second entry of the same component does not start it
            // twice.
            component->m_Started = true;
            component->Guard("OnStart", [&] { component->OnStart(); });
        }
    s_Starting.clear();
}

// Called twice a frame: first for routines that wait for anything else or nothing, then for those
// that wait for the end of the frame.
void Frame::RunRoutines(bool atEndOfFrame)
{
    const int frame = Time::Frame();
    const float delta = Time::Delta();
    const size_t count = s_Routines.size();
    bool ended = false;
    for (size_t i = 0; i < count; ++i) {
        RunningRoutine* routine = s_Routines[i].get();
        if (routine->m_Ended) {
            ended = true;
            continue;
        }
        Wait* wait = routine->m_Routine.PeekWait();
        const bool forEnd = wait && wait->AtEndOfFrame();
        if (forEnd != atEndOfFrame)
            continue;
        if (atEndOfFrame) {
            if (std::exchange(routine->m_LastDrawn, frame) == frame)
                continue;
        } else if (routine->m_LastFrame == frame) {
            // A routine started in OnFrame has run its first part already; without this its second
            // would follow in the same frame.
            continue;
        }
        auto keep = s_Routines[i]; // the list may grow meanwhile
        if (atEndOfFrame || keep->IsDue(delta))
            keep->Advance();
        ended |= keep->m_Ended;
    }
    // Removed after the loop, because erasing inside it would shift the entries still to come.
    if (ended)
        std::erase_if(s_Routines, [](auto& routine) { return routine->m_Ended; });
}

// Needs all three texts. The first component whose class has the procedure gets the message, and
// no other does.
void Frame::Deliver(const std::vector<std::string>& message)
{
    SceneObject* object = Scenes::Find(message[0]);
    for (Component* component : object ? object->Components() : std::vector<Component*>())
        if (const Type* type = Type::Of(*component); type && type->FindProcedure(message[1]))
            return component->Guard("a message of the platform",
                                    [&] { CallByName(*component, message[1], {message[2]}); });
    Log::Error("A message of the platform found no " + message[0] + "." + message[1]);
}

void Frame::TakeDeviceEvents()
{
    for (auto& event : Facts::TakeDue(Time::SinceStart())) {
        if (event.Set.Find("Screen.Width") || event.Set.Find("Screen.Height"))
            Android::ReportDisplay();
        if (!event.Message.empty())
            Deliver(event.Message);
        if (event.Focus)
            Call(Component::Focus, *event.Focus);
        // An event that repeats the present state calls nobody. The state changes before the call,
        // so handlers that ask IsPaused get the new one.
        if (event.Pause && *event.Pause != s_Paused) {
            s_Paused = *event.Pause;
            Preferences::Save(); // the phone ends a game whose handlers take too long
            Call(Component::Pause, s_Paused);
        }
        if (s_Paused) // the phone may end the game without another word
            Preferences::Save();
    }
}

void Frame::Run(float unscaledDelta)
{
    // The event that ends the pause does not bring a frame with it: frames go on with the next
    // call.
    if (s_Paused) {
        TakeDeviceEvents();
        return;
    }
    Time::Advance(unscaledDelta);
    Screen::ApplyResolution();
    TakeDeviceEvents();
    // A pause that comes with this frame ends it before any hook, start or OnFrame.
    if (s_Paused)
        return;
    RunHooks(BeginTime);

    MainThread::RunPosted();
    Log::FirePending();
    RunHooks(HandOver);
    Scenes::RunLoads();

    while (Time::TakeFixedStep())
        Call(Component::PhysicsStep);
    RunHooks(Physics);
    Input::NewFrame();
    RunHooks(Pointers);
    RunStarts();
    RunHooks(Starts);
    Call(Component::FrameStep);
    RunHooks(Callbacks);
    RunRoutines(false);
    RunHooks(Routines);
    RunHooks(Motion);
    Call(Component::LateFrame);
    RunHooks(Late);
    RunHooks(Canvases);
    RunHooks(Cameras);
    RunHooks(DebugGui);
    RunRoutines(true);
    RunHooks(AtEnd);
    Graveyard::EndOfFrame();
    RunHooks(Destruction);
    if (Time::Frame() % kFramesBetweenSweeps == 0) // these may not be called for hours, and every button is among them
        for (const Component::Callback rare : {Component::Pause, Component::Focus, Component::Quit})
            Sweep(rare);
}

void Frame::Clear()
{
    for (auto& list : s_Lists)
        list.clear();
    for (auto& hooks : s_Hooks)
        hooks.clear();
    s_Starting.clear();
    s_Routines.clear();
    // A run stopped during a pause must not leave the next one paused.
    s_Paused = false;
}

} // namespace tessel
