// A part of a scene object, and the callbacks it gets from the engine.
//
// OnCreate once, when the object is first active in the hierarchy, then OnEnable, both inside the call that caused
// them; OnStart once, in a frame, before any frame callback; OnDisable and OnDestroy at the end. Each callback is
// guarded: an exception becomes a log entry, the others still run. A component may be added, disabled and destroyed in
// any callback.
#pragma once
#include "engine/core/object.h"
#include "engine/core/routine.h"

#include <memory>
#include <vector>

namespace tessel {

class SceneObject;
class Transform;

// A routine of a component. It is a Wait itself, so that others can wait for its end.
class RunningRoutine : public Wait {
public:
    bool IsOver(float) override { return m_Ended; }

private:
    friend class Component;
    friend class Frame;
    bool IsDue(float delta); // asks its wait
    void Advance();
    void Stop();

    Routine m_Routine;
    Ref<class Component> m_Owner;
    int m_LastFrame = 0;    // the frame it last ran in: it is not asked again in it
    int m_LastDrawn = -1;   // the same for the end of the frame
    bool m_Running = false; // on the stack now: freed afterwards
    bool m_Ended = false;
};
using RoutineHandle = std::shared_ptr<RunningRoutine>;

class Component : public Object {
public:
    SceneObject* GetOwner() const { return m_Owner; }
    Transform* GetTransform() const;
    bool GetEnabled() const { return m_Enabled; }
    void SetEnabled(bool enabled);               // the same value again does nothing; its routines go on
    bool IsRunning() const { return m_Running; } // created, enabled and on an active object

    // The first step runs inside the call. Ends with the component and when its object becomes inactive.
    RoutineHandle StartRoutine(Routine routine);
    static void StopRoutine(const RoutineHandle& handle);
    void StopAllRoutines();

    // Public, since scripts call some of them as ordinary methods.
    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}
    virtual void OnPhysicsStep() {}
    virtual void OnFrame() {}
    virtual void OnLateFrame() {}
    virtual void OnGui() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnPause(bool paused) { (void)paused; }
    virtual void OnFocus(bool focused) { (void)focused; }
    virtual void OnQuit() {}

    // `copy` is this component in a clone of its object: its fields are filled, its callbacks still to come. What it
    // must not share with us gets a copy of its own, which goes into the map.
    virtual void OnCloned(Component& copy, CopyMap& copies) const { (void)copy, (void)copies; }

    // Which callbacks a class overrides: the others cost nothing.
    enum Callback : unsigned { PhysicsStep, FrameStep, LateFrame, Gui, Pause, Focus, Quit, CallbackCount };
    template <class T>
    static constexpr unsigned CallbacksOf()
    {
        using Plain = void (Component::*)();
        using Flag = void (Component::*)(bool);
        return !std::is_same_v<decltype(&T::OnPhysicsStep), Plain> << PhysicsStep |
               !std::is_same_v<decltype(&T::OnFrame), Plain> << FrameStep |
               !std::is_same_v<decltype(&T::OnLateFrame), Plain> << LateFrame |
               !std::is_same_v<decltype(&T::OnGui), Plain> << Gui |
               !std::is_same_v<decltype(&T::OnPause), Flag> << Pause |
               !std::is_same_v<decltype(&T::OnFocus), Flag> << Focus |
               !std::is_same_v<decltype(&T::OnQuit), Plain> << Quit;
    }

protected:
    Component() = default;
    void OnDying() override;

private:
    friend class SceneObject;
    friend class Frame;
    template <class F>
    void Guard(const char* callback, F call)
    {
        try {
            call();
        } catch (...) {
            ReportError(callback);
        }
    }
    void ReportError(const char* callback) const;
    void ApplyState(); // brings the component to the state that its object and its switch ask for

    SceneObject* m_Owner = nullptr;
    unsigned m_Callbacks = 0; // bits of Callback
    int m_Enlisted = 0;       // how often it was enabled: older entries in the frame's lists do not count
    bool m_Enabled = true, m_Created = false, m_Started = false, m_Running = false, m_Over = false;
    std::vector<std::weak_ptr<RunningRoutine>> m_Routines;
};

} // namespace tessel
