// The process-wide bus of events with a number: whoever subscribed to an event's Id hears of it at once. Main thread.
#pragma once
#include "engine/core/value.h"

#include <unordered_map>

struct BaseEventArgs {
    virtual ~BaseEventArgs() = default;
    virtual int32_t Id() const = 0; // the same for every event of a class
};

class EventManager {
public:
    using Handler = tessel::Delegate<void(const tessel::Value& sender, const BaseEventArgs& event)>;

    static EventManager* Instance();

    // A handler subscribed twice is called twice. All three throw for an absent handler, Unsubscribe also for one that
    // is not there.
    void Subscribe(int32_t id, Handler handler);
    void Unsubscribe(int32_t id, const Handler& handler); // its first occurrence
    bool Check(int32_t id, const Handler& handler) const;

    // In the order of subscription, as tessel::Event calls its handlers. An exception ends the call.
    void FireNow(const tessel::Value& sender, const BaseEventArgs* event);

    int32_t Count(int32_t id) const;
    int32_t EventHandlerCount() const; // of all ids
    void Shutdown()
    {
        for (auto& [id, handlers] : mEventHandlers)
            handlers.Clear();
    }

private:
    std::unordered_map<int32_t, tessel::Event<const tessel::Value&, const BaseEventArgs&>> mEventHandlers;
};
