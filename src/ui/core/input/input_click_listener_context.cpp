#include "src/ui/core/input/input_click_listener_context.h"

#include "src/base/log/log_wrapper.h"

using tessel::Script;

namespace {

constexpr float kShrink = 4;          // units of the width
constexpr float kSmallFactor = 0.95f; // for objects that are no wider than that

using Handler = UIEventTriggerListener::DelegateGameObject::Handler;

// Scripts hand a button's handlers on, and keep them longer than its binding. Two for one function are equal, so that a
// binding finds the one that a script has put back.
struct ClickTarget : Handler::Target {
    explicit ClickTarget(LuaEventListener_Void_Event event) : m_Event(std::move(event)) {}
    void Call(tessel::SceneObject* go) const override { m_Event.CallWithSelf(go); }
    bool Same(const Target& other) const override
    {
        return m_Event.Same(static_cast<const ClickTarget&>(other).m_Event);
    }
    const LuaEventListener_Void_Event m_Event;
};

void OnPress(tessel::SceneObject* go)
{
    auto* listener = go ? go->Get<UIEventTriggerListener>() : nullptr;
    auto* rect = go ? go->Get<tessel::UiTransform>() : nullptr;
    if (!listener || !rect || listener->m_Press)
        return;
    const tessel::Vec2 size = rect->GetSizeDelta();
    const float factor = size.x > kShrink ? (size.x - kShrink) / size.x : kSmallFactor;
    const UIEventTriggerListener::Look before{rect->GetLocalScale(), rect->GetAnchoredPosition()};
    // Towards the centre of the object and not towards its pivot.
    const UIEventTriggerListener::Look pressed{before.m_Scale * tessel::Vec3(factor, factor, 1),
                                               before.m_Position + (1 - factor) * size * (0.5f - rect->GetPivot())};
    listener->m_Press = {before, pressed, factor};
    rect->SetLocalScale(pressed.m_Scale);
    rect->SetAnchoredPosition(pressed.m_Position);
}

void OnLeave(tessel::SceneObject* go)
{
    auto* listener = go ? go->Get<UIEventTriggerListener>() : nullptr;
    const auto press = listener ? std::exchange(listener->m_Press, {}) : std::nullopt;
    if (!press)
        return;
    auto* rect = go->Get<tessel::UiTransform>();
    const UIEventTriggerListener::Look now{rect->GetLocalScale(), rect->GetAnchoredPosition()};
    const bool untouched =
        now == press->m_Pressed; // else somebody moved the object meanwhile: only the shrinking is taken back
    rect->SetLocalScale(untouched ? press->m_Before.m_Scale
                                  : now.m_Scale / tessel::Vec3(press->m_Factor, press->m_Factor, 1));
    rect->SetAnchoredPosition(untouched ? press->m_Before.m_Position
                                        : now.m_Position + press->m_Before.m_Position - press->m_Pressed.m_Position);
}

} // namespace

InputClickListenerContext::InputClickListenerContext(const Script& target, const std::string& name,
                                                     tessel::SceneObject* gameobject, BeforeClickHook hook, bool ani,
                                                     bool first)
    : m_gameobject(gameobject),
      m_on_click(CreateVoidEventHandler(target, name + "OnClick", std::move(hook))),
      m_ani(ani)
{
    if (!m_gameobject)
        return;
    m_attached = true;
    auto* listener = UIEventTriggerListener::Get(gameobject);
    if (m_on_click && first) {
        listener->onClick.AddFront(m_on_click);
    } else if (m_on_click) {
        listener->onClick.Remove(m_on_click); // put back by a script while the view was hidden
        listener->onClick.Add(m_on_click);
    }
    if (m_ani) {
        listener->onDown.Add(OnPress);
        for (auto* ends : {&listener->onExit, &listener->onUp, &listener->onHidden, &listener->onCloned})
            ends->Add(OnLeave); // nobody presses the clone
    }
}

Handler InputClickListenerContext::CreateVoidEventHandler(const Script& target, const std::string& method_name,
                                                          BeforeClickHook hook)
{
    if (!target) {
        LogWrapper::LogError("[UI] Cannot Find Lua Table For UIEvent");
        return nullptr;
    }
    /// @calls UIView:<name>OnClick(object): of the table that SetShow got, for each entry of m_onClickListeners.
    const auto function = target->Get(method_name).To<Script>();
    if (!function || function->Kind() != tessel::ScriptKind::Function) {
        LogWrapper::LogError("[UI] Cannot Find Lua Function For UIEvent, ", method_name);
        return nullptr;
    }
    return Handler(std::make_shared<ClickTarget>(LuaEventListener_Void_Event(function, target, std::move(hook))));
}

void InputClickListenerContext::RemoveListener()
{
    auto* listener = m_gameobject ? m_gameobject->Get<UIEventTriggerListener>() : nullptr;
    if (!std::exchange(m_attached, false) || !listener)
        return;
    if (m_on_click.GetTarget())
        listener->onClick.Remove(m_on_click);
    if (m_ani) {
        OnLeave(m_gameobject.Get()); // nobody would tell of the end of a press that is running
        listener->onDown.Remove(OnPress);
        for (auto* ends : {&listener->onExit, &listener->onUp, &listener->onHidden, &listener->onCloned})
            ends->Remove(OnLeave);
    }
}
