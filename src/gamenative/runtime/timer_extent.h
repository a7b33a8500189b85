// The timers of the runtime's scripts. They begin and end with the script machine. Main thread only.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/turn.h"

#include <map>

struct TimerTask {
    tessel::Delegate<void()> handler;
    float interval;
    int cycle;      // firings left; TimerExtent::kForever
    float duration; // seconds until the next one; a late timer keeps its debt and catches up
    std::string name;
};

class TimerExtent {
public:
    static constexpr int kForever = -1;

    static void InitTimer() { DeleteAll(); }
    static int AddTimer(std::string name, float seconds, tessel::Delegate<void()> handler, int cycle); // ids from 1
    static int RemoveTimerByID(int id); // 1, or -1 when there is none
    static void DeleteAll();
    static size_t Count() { return timer_task_id_dic.size(); }

    // Each timer fires at most once. One that a handler adds takes part in this tick, unless that handler's own timer
    // is as new: then it waits for the next, or the tick might never end.
    static void tick(float delta);

private:
    static void Visit(int id, float delta);

    inline static int timer_index_ = 0;
    inline static std::map<int, TimerTask> timer_task_id_dic; // so in the order of adding
    inline static tessel::Turns s_Lives;                      // ended by DeleteAll: ids name other timers from then on
    inline static tessel::Turn s_Life = s_Lives.Take();
};
