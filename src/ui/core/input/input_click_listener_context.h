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
    bool HasFunction() const { return m_event != nullptr; }

private:
    using Handler = UIEventTriggerListener::DelegateGameObject::Handler;
    static std::unique_ptr<LuaEventListener_Void_Event>
    CreateVoidEventHandler(const tessel::Script& target, const std::string& method_name, BeforeClickHook hook);
    void OnPress(tessel::SceneObject*);
    void OnLeave(tessel::SceneObject*);
    void OnCloned(tessel::SceneObject* clone); // nobody presses the clone
    void TakeBackShrinking(tessel::SceneObject* go) const;

    tessel::Ref<tessel::SceneObject> m_gameobject;
    std::unique_ptr<LuaEventListener_Void_Event> m_event; // none: the table has no such function
    const bool m_ani;
    bool m_down = false;
    struct Look {
        tessel::Vec3 m_Scale;
        tessel::Vec2 m_Position;
        bool operator==(const Look&) const = default;
    } m_Before, m_Pressed;
    float m_Factor = 1; // of the running press; above 0
};
