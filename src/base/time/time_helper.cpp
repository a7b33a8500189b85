#include "src/base/time/time_helper.h"

#include "engine/core/clock.h"
#include "src/base/log/log_wrapper.h"

namespace BaseUtil {

namespace {
struct Origin {
    int64_t m_Nanoseconds = tessel::Clock::Nanoseconds();
    tessel::DateTime m_Date = tessel::DateTime::UtcNow();
};
const Origin& TheOrigin()
{
    static const Origin origin;
    return origin;
}
} // namespace

tick_t::tick_t(bool now)
{
    if (now)
        *this = tick_t(TimeHelper::RunTicks());
}

uint32_t tick_t::Tick() const
{
    if (!enable)
        LogWrapper::LogWarning("unable to use tick");
    return tick;
}

std::string tick_t::ToString() const
{
    return enable ? std::to_string(tick) : "unset";
}

tessel::DateTime TimeHelper::Start()
{
    return TheOrigin().m_Date;
}
int64_t TimeHelper::NowTicks()
{
    return tessel::Clock::WallMilliseconds();
}
int64_t TimeHelper::NowSeconds()
{
    return NowTicks() / 1000;
}

uint32_t TimeHelper::RunTicks()
{
    // Each cut by itself: of the difference, a clock that was set back before the start would lose a millisecond.
    const int64_t start = TheOrigin().m_Nanoseconds / 1'000'000; // first: the very first reading is 0
    return static_cast<uint32_t>(tessel::Clock::Nanoseconds() / 1'000'000 - start);
}

uint32_t TimeHelper::Elapsed(const tick_t& newTick, const tick_t& oldTick)
{
    LogWrapper::LogAssert(newTick.Enable(), "");
    LogWrapper::LogAssert(oldTick.Enable(), "");
    const uint32_t old = oldTick.Tick(), difference = newTick.Tick() - old;
    return old == 0 || static_cast<int32_t>(difference) >= 0 ? difference : 0;
}

} // namespace BaseUtil
