/*
 * Delays, drops or doubles deliveries by chance: Pass draws the lots and delivers at once or
 * stores the call, and Update, which has to be called regularly, delivers what is due. The
 * generator keeps its default seed, so the same calls meet the same mishaps.
 */
#include "tools/publisher/mishaps.h"

#include "src/base/time/time_helper.h"

#include <algorithm>

using BaseUtil::TimeHelper;

void Mishaps::Pass(std::function<void()> deliver)
{
    constexpr uint32_t kOvertaken = 20; // milliseconds in which others pass it
    if (Happens(m_Odds.m_Lost))
        return;
    for (int times = Happens(m_Odds.m_Repeated) ? 2 : 1; times > 0; --times) {
        // Drawn anew for each copy, so with a delay of 50 one may wait 50 milliseconds and its
        // twin 70.
        const uint32_t wait = m_Odds.m_Delay + (Happens(m_Odds.m_Overtaken) ? kOvertaken : 0);
        if (wait == 0)
            deliver();
        else
            m_Late.push_back({TimeHelper::RunTicks() + wait, deliver});
    }
}

void Mishaps::Update()
{
    const uint32_t now = TimeHelper::RunTicks();
    // The signed difference stays right when the 32-bit tick counter wraps: now = 5 and a tick of
    // 4294967290 give 11, which is due.
    const auto isDue = [&](const Late& late) { return static_cast<int32_t>(now - late.m_Tick) >= 0; };
    const auto due = std::stable_partition(m_Late.begin(), m_Late.end(), std::not_fn(isDue));
    // The due ones leave m_Late before they are delivered, as a delivery may call Pass and so
    // change the list. The stable partition keeps them in the order of their sending.
    std::vector<Late> ready(std::make_move_iterator(due), std::make_move_iterator(m_Late.end()));
    m_Late.erase(due, m_Late.end());
    for (Late& late : ready)
        late.m_Deliver();
}
