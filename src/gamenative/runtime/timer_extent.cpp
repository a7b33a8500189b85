/*
 * Keeps timers in a map under rising ids and fires the due ones on each tick. The walk looks up
 * the next id afresh instead of holding an iterator, so handlers may add, remove or clear timers
 * while it runs. DeleteAll takes a new turn, by which a running tick learns that its ids are no
 * longer valid.
 */
#include "src/gamenative/runtime/timer_extent.h"

#include "engine/data/text.h"
#include "src/gamenative/runtime/qovagn_logger.h"

int TimerExtent::AddTimer(std::string name, float seconds, tessel::Delegate<void()> handler, int cycle)
{
    const int id = ++timer_index_;
    QOVAGNLogger::Log(tessel::Format("The eventID {0} AddTimer", id));
    timer_task_id_dic[id] = {std::move(handler), seconds, cycle, seconds, std::move(name)};
    return id;
}

int TimerExtent::RemoveTimerByID(int id)
{
    QOVAGNLogger::Log(tessel::Format("The eventID {0} delete", id));
    return timer_task_id_dic.erase(id) ? 1 : -1;
}

void TimerExtent::DeleteAll()
{
    s_Life = s_Lives.Take();
    timer_index_ = 0;
    timer_task_id_dic.clear();
}

void TimerExtent::tick(float delta)
{
    const tessel::Turn life = s_Life;
    int id = 0;
    for (int round = 0; round < 2; ++round) { // those that were there, then those that they added
        // Fixed before the round starts, so timers added in the second round wait for the next
        // tick.
        const int last = timer_index_;
        while (life) {
            const auto next = timer_task_id_dic.upper_bound(id);
            if (next == timer_task_id_dic.end() || next->first > last)
                break;
            id = next->first;
            Visit(id, delta);
        }
    }
}

void TimerExtent::Visit(int id, float delta)
{
    const tessel::Turn life = s_Life;
    TimerTask& task = timer_task_id_dic.at(id);
    task.duration -= delta;
    if (task.duration > 0)
        return;
    try {
        if (task.handler)
            task.handler();
    } catch (...) {
        QOVAGNLogger::LogCurrentError();
    }
    // The handler may have erased the task, which would leave the reference dangling. The turn is
    // asked first, since after DeleteAll the same id can name a new timer.
    if (!life || !timer_task_id_dic.contains(id))
        return;
    // A cycle of 0 drops to -1 here and so still fires once. A one-second timer ticked by 3.5 is
    // left at -1.5 and fires again on the next tick.
    if (task.cycle == kForever || --task.cycle > 0)
        task.duration += task.interval;
    else
        RemoveTimerByID(id);
}
