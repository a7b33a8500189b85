// Binds the clicks on one object to a function of a script table, and shrinks the object a little while it is pressed.
#pragma once
#include "src/ui/core/input/lua_event_listener.h"
#include "src/ui/core/input/ui_event_trigger_listener.h"

class InputClickListenerContext {
public:
    // Attached from the beginning, to the function called `name` + "OnClick". `first`: ahead of the object's other
    // handlers.
    InputClickListenerContext(const tessel::Script& target, const std::string& name, tessel::SceneObject* gameobject,
                              BeforeClickHook hook, bool ani, bool first);
    ~InputClickListenerContext() { RemoveListener(); }
    InputClickListenerContext(const InputClickListenerContext&) = delete;
    void RemoveListener();
    bool HasFunction() const { return bool(m_on_click); }

private:
    using Handler = UIEventTriggerListener::DelegateGameObject::Handler;
    // None: the table has no such function.
    static Handler CreateVoidEventHandler(const tessel::Script& target, const std::string& method_name,
                                          BeforeClickHook hook);

    tessel::Ref<tessel::SceneObject> m_gameobject;
    const Handler m_on_click;
    const bool m_ani;
    bool m_attached = false; // else an equal handler is somebody else's
};
