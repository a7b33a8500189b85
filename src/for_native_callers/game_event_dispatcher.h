// A bus of the game's events by kind, one for each owner. Main thread.
#pragma once
#include "engine/core/value.h"
#include "src/for_native_callers/game_event_type.h"

#include <algorithm>
#include <map>
#include <vector>

struct IGameEventHandler {
    virtual ~IGameEventHandler() = default;
    virtual void OnGameEvent(GameEventType type, const tessel::List& args) = 0;
};

using Event_Delegate_Handler = tessel::Delegate<void(const tessel::List& args)>;

class GameEventDispatcher {
public:
    // Each listener counts once a kind, however often it is added.
    void AddListener(GameEventType type, IGameEventHandler* listener) { Add(m_handlers[type], listener); }
    void AddListener(GameEventType type, const Event_Delegate_Handler& listener)
    {
        Add(m_delegate_handlers[type], listener);
    }
    void RemoveListener(GameEventType type, IGameEventHandler* listener) { std::erase(m_handlers[type], listener); }
    void RemoveListener(GameEventType type, const Event_Delegate_Handler& listener)
    {
        std::erase(m_delegate_handlers[type], listener);
    }

    // Objects first, then callbacks, each in the order of adding. An exception ends it.
    void Dispatch(GameEventType type, const tessel::List& args)
    {
        for (IGameEventHandler* listener : std::vector(m_handlers[type])) // copies: they may come and go meanwhile
            if (Has(m_handlers[type], listener))
                listener->OnGameEvent(type, args);
        for (const Event_Delegate_Handler& listener : std::vector(m_delegate_handlers[type]))
            if (listener && Has(m_delegate_handlers[type], listener))
                listener(args);
    }

private:
    template <class T>
    static bool Has(const std::vector<T>& listeners, const T& listener)
    {
        return std::find(listeners.begin(), listeners.end(), listener) != listeners.end();
    }
    template <class T>
    static void Add(std::vector<T>& listeners, const T& listener)
    {
        if (!Has(listeners, listener))
            listeners.push_back(listener);
    }

    std::map<GameEventType, std::vector<IGameEventHandler*>> m_handlers;
    std::map<GameEventType, std::vector<Event_Delegate_Handler>> m_delegate_handlers;
};
