// A bus of the game's events by kind, one for each owner. Main thread.
#pragma once
#include "engine/core/value.h"
#include "src/for_native_callers/game_event_type.h"

#include <map>

struct IGameEventHandler {
    virtual ~IGameEventHandler() = default;
    virtual void OnGameEvent(GameEventType type, const tessel::List& args) = 0;
};

using Event_Delegate_Handler = tessel::Delegate<void(const tessel::List& args)>;

class GameEventDispatcher {
public:
    // Each listener counts once a kind, however often it is added.
    void AddListener(GameEventType type, IGameEventHandler* listener) { Add(m_handlers[type], Of(listener)); }
    void AddListener(GameEventType type, const Event_Delegate_Handler& listener)
    {
        Add(m_delegate_handlers[type], listener);
    }
    void RemoveListener(GameEventType type, IGameEventHandler* listener) { m_handlers[type].Remove(Of(listener)); }
    void RemoveListener(GameEventType type, const Event_Delegate_Handler& listener)
    {
        m_delegate_handlers[type].Remove(listener);
    }

    // Objects first, then callbacks, each in the order of adding. An exception ends it.
    void Dispatch(GameEventType type, const tessel::List& args)
    {
        m_handlers[type](type, args);
        m_delegate_handlers[type](args);
    }

private:
    using Objects = tessel::Event<GameEventType, const tessel::List&>;
    static Objects::Handler Of(IGameEventHandler* listener) { return {listener, &IGameEventHandler::OnGameEvent}; }
    template <class E>
    static void Add(E& listeners, const typename E::Handler& listener)
    {
        if (!listeners.Has(listener))
            listeners.Add(listener);
    }

    std::map<GameEventType, Objects> m_handlers;
    std::map<GameEventType, tessel::Event<const tessel::List&>> m_delegate_handlers;
};
