#include "src/base/events/event_manager.h"

#include "engine/data/text.h"

#include <algorithm>
#include <stdexcept>

EventManager* EventManager::Instance()
{
    static EventManager s_Instance;
    return &s_Instance;
}

void EventManager::Subscribe(int32_t id, Handler handler)
{
    if (!handler)
        throw std::invalid_argument("Event handler is invalid.");
    mEventHandlers[id].push_back(std::move(handler));
}

void EventManager::Unsubscribe(int32_t id, const Handler& handler)
{
    if (!handler.GetTarget()) // one whose object has died may still leave
        throw std::invalid_argument("Event handler is invalid.");
    auto& handlers = mEventHandlers[id];
    auto found = std::find(handlers.begin(), handlers.end(), handler);
    if (found == handlers.end())
        throw std::invalid_argument(tessel::Format("Event '{0}' not exists specified handler.", id));
    handlers.erase(found);
}

bool EventManager::Check(int32_t id, const Handler& handler) const
{
    if (!handler.GetTarget())
        throw std::invalid_argument("Event hander is invalid.");
    auto found = mEventHandlers.find(id);
    return found != mEventHandlers.end() &&
           std::find(found->second.begin(), found->second.end(), handler) != found->second.end();
}

void EventManager::FireNow(const tessel::Value& sender, const BaseEventArgs* event)
{
    if (!event)
        throw std::invalid_argument("Event is invalid.");
    const int32_t id = event->Id();
    for (int32_t i = 0; i < Count(id); ++i) {
        const Handler handler = mEventHandlers[id][i]; // the list may move during the call
        if (handler)
            handler(sender, *event);
    }
}

int32_t EventManager::Count(int32_t id) const
{
    auto found = mEventHandlers.find(id);
    return found == mEventHandlers.end() ? 0 : int32_t(found->second.size());
}

int32_t EventManager::EventHandlerCount() const
{
    size_t count = 0;
    for (auto& [id, handlers] : mEventHandlers)
        count += handlers.size();
    return int32_t(count);
}
