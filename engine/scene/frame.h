// The frame: what happens in which order. Everything above relies on it.
#pragma once
#include "engine/scene/component.h"

#include <functional>

namespace tessel {

class Frame {
public:
    enum Step {
        BeginTime = 1, // frame times, a new screen size, device events, the media clock
        HandOver, // posted actions, log entries of other threads, the shared HTTP client, asset operations that are due
        Physics,  // OnPhysicsStep of all, as many steps as the scaled time holds
        Pointers, // the event system sends the pointer events of this frame
        Starts,   // OnStart of all that wait for it, also those that a start adds
        Callbacks,  // OnFrame of all
        Routines,   // those whose wait is over, in the order of their start; ones started here wait for the next frame
        Motion,     // tweens, clips, animators, particles
        Late,       // OnLateFrame of all; scroll rects move their content
        Canvases,   // queued layouts and graphics
        Cameras,    // enabled ones by ascending depth
        DebugGui,   // OnGui of all
        AtEnd,      // routines that wait for the end of the frame
        Destruction // everything doomed; memory of the dead is freed
    };

    // Folders below this one take part in a step, after what the step does itself, in the order of their hooking in.
    static void Hook(Step step, std::function<void()> function);

    static void Run(float unscaledDelta);
    static bool IsPaused(); // by the platform: no frames, only time and device events

    // Calls every running and started component that overrides the callback.
    static void Call(Component::Callback callback, bool flag = false);

    static void Clear(); // for the engine's stop

private:
    friend class Component;
    static void Enlist(Component* component);
    static void Enlist(const RoutineHandle& routine);
    static void Sweep(Component::Callback callback); // forgets those that no longer run
    static void RunStarts();
    static void RunRoutines(bool atEndOfFrame);
    static void TakeDeviceEvents();
    static void Deliver(const std::vector<std::string>& message); // object, method, text
};

} // namespace tessel
