#include "src/ui/core/input/input_click_listener_context.h"

#include "src/base/log/log_wrapper.h"

using tessel::Script;

namespace {
constexpr float kShrink = 4;          // units of the width
constexpr float kSmallFactor = 0.95f; // for objects that are no wider than that
} // namespace

InputClickListenerContext::InputClickListenerContext(const Script& target, const std::string& name,
                                                     tessel::SceneObject* gameobject, BeforeClickHook hook, bool ani,
                                                     bool first)
    : m_gameobject(gameobject), m_event(CreateVoidEventHandler(target, name + "OnClick", std::move(hook))), m_ani(ani)
{
    if (!m_gameobject)
        return;
    auto* listener = UIEventTriggerListener::Get(gameobject);
    if (m_event) {
        Handler handler(m_event.get(), &LuaEventListener_Void_Event::CallWithSelf);
        first ? listener->onClick.AddFront(handler) : listener->onClick.Add(handler);
    }
    if (m_ani) {
        listener->onDown.Add({this, &InputClickListenerContext::OnPress});
        listener->onExit.Add({this, &InputClickListenerContext::OnLeave});
        listener->onUp.Add({this, &InputClickListenerContext::OnLeave});
        listener->onHidden.Add({this, &InputClickListenerContext::OnLeave});
        listener->onCloned.Add({this, &InputClickListenerContext::OnCloned});
    }
}

std::unique_ptr<LuaEventListener_Void_Event>
InputClickListenerContext::CreateVoidEventHandler(const Script& target, const std::string& method_name,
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
    return std::make_unique<LuaEventListener_Void_Event>(function, target, std::move(hook));
}

void InputClickListenerContext::RemoveListener()
{
    auto* listener = m_gameobject ? m_gameobject->Get<UIEventTriggerListener>() : nullptr;
    if (!listener)
        return;
    OnLeave(m_gameobject.Get()); // nobody would tell of the end of a press that is running
    if (m_event)
        listener->onClick.Remove({m_event.get(), &LuaEventListener_Void_Event::CallWithSelf});
    if (m_ani) {
        listener->onDown.Remove({this, &InputClickListenerContext::OnPress});
        listener->onExit.Remove({this, &InputClickListenerContext::OnLeave});
        listener->onUp.Remove({this, &InputClickListenerContext::OnLeave});
        listener->onHidden.Remove({this, &InputClickListenerContext::OnLeave});
        listener->onCloned.Remove({this, &InputClickListenerContext::OnCloned});
    }
}

void InputClickListenerContext::OnPress(tessel::SceneObject* go)
{
    auto* rect = dynamic_cast<tessel::UiTransform*>(go->GetTransform());
    if (!rect || m_down)
        return;
    m_down = true;
    const tessel::Vec2 size = rect->GetSizeDelta();
    m_Factor = size.x > kShrink ? (size.x - kShrink) / size.x : kSmallFactor;
    m_Before = {rect->GetLocalScale(), rect->GetAnchoredPosition()};
    // Towards the centre of the object and not towards its pivot.
    m_Pressed = {m_Before.m_Scale * tessel::Vec3(m_Factor, m_Factor, 1),
                 m_Before.m_Position + (1 - m_Factor) * size * (0.5f - rect->GetPivot())};
    rect->SetLocalScale(m_Pressed.m_Scale);
    rect->SetAnchoredPosition(m_Pressed.m_Position);
}

void InputClickListenerContext::OnLeave(tessel::SceneObject* go)
{
    if (std::exchange(m_down, false))
        TakeBackShrinking(go);
}

void InputClickListenerContext::OnCloned(tessel::SceneObject* clone)
{
    if (m_down)
        TakeBackShrinking(clone);
}

void InputClickListenerContext::TakeBackShrinking(tessel::SceneObject* go) const
{
    auto* rect = go->Get<tessel::UiTransform>();
    const Look now{rect->GetLocalScale(), rect->GetAnchoredPosition()};
    const bool untouched =
        now == m_Pressed; // else somebody moved the object meanwhile: only the shrinking is taken back
    rect->SetLocalScale(untouched ? m_Before.m_Scale : now.m_Scale / tessel::Vec3(m_Factor, m_Factor, 1));
    rect->SetAnchoredPosition(untouched ? m_Before.m_Position
                                        : now.m_Position + m_Before.m_Position - m_Pressed.m_Position);
}
