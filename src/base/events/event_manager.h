// The process-wide bus of events with a number: whoever subscribed to an event's Id hears of it at once. Main thread.
#pragma once
#include "engine/core/value.h"

#include <unordered_map>
#include <vector>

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

    // In the order of subscription. Unlike tessel::Event, the walk sees every change: a handler that is added meanwhile
    // is called too, and one that removes itself makes the next one miss this event. An exception ends the walk.
    void FireNow(const tessel::Value& sender, const BaseEventArgs* event);

    int32_t Count(int32_t id) const;
    int32_t EventHandlerCount() const; // of all ids
    void Shutdown() { mEventHandlers.clear(); }

private:
    std::unordered_map<int32_t, std::vector<Handler>> mEventHandlers;
};
