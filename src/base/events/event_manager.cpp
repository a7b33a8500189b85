/*
 * Keeps a list of handlers for each event number and calls the one that matches a fired event,
 * before FireNow returns. Invalid arguments throw, whereas firing an event nobody subscribed to
 * does nothing.
 */
#include "src/base/events/event_manager.h"

#include "engine/data/text.h"

#include <stdexcept>

// Created at the first call and then shared by all callers.
EventManager* EventManager::Instance()
{
    static EventManager s_Instance;
    return &s_Instance;
}

void EventManager::Subscribe(int32_t id, Handler handler)
{
    if (!handler)
        throw std::invalid_argument("Event handler is invalid.");
    mEventHandlers[id].Add(std::move(handler));
}

void EventManager::Unsubscribe(int32_t id, const Handler& handler)
{
    if (!handler.GetTarget()) // one whose object has died may still leave
        throw std::invalid_argument("Event handler is invalid.");
    // Looking the id up this way adds an empty list for an unknown one, even though the call then
    // throws; the counts are not affected.
    if (!mEventHandlers[id].RemoveFirst(handler))
        throw std::invalid_argument(tessel::Format("Event '{0}' not exists specified handler.", id));
}

bool EventManager::Check(int32_t id, const Handler& handler) const
{
    if (!handler.GetTarget())
        throw std::invalid_argument("Event hander is invalid.");
    // Uses find because a const map has no operator[], and an unknown id simply means false.
    auto found = mEventHandlers.find(id);
    return found != mEventHandlers.end() && found->second.Has(handler);
}

void EventManager::FireNow(const tessel::Value& sender, const BaseEventArgs* event)
{
    if (!event)
        throw std::invalid_argument("Event is invalid.");
    if (const auto found = mEventHandlers.find(event->Id()); found != mEventHandlers.end())
        found->second(sender, *event);
}

int32_t EventManager::Count(int32_t id) const
{
    auto found = mEventHandlers.find(id);
    return found == mEventHandlers.end() ? 0 : int32_t(found->second.Count());
}

int32_t EventManager::EventHandlerCount() const
{
    size_t count = 0;
    // A handler subscribed twice counts twice.
    for (auto& [id, handlers] : mEventHandlers)
        count += handlers.Count();
    return int32_t(count);
}
