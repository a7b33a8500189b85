/*
 * Serves both clocks either from the system or, in virtual mode, from a counter that moves only
 * when told to. The virtual wall clock is kept as an offset to that counter, so Advance moves both
 * together.
 */
#include "engine/core/clock.h"

#include <atomic>
#include <chrono>
#include <ctime>

namespace tessel {

namespace {
std::atomic<bool> s_Virtual{false};
std::atomic<int64_t> s_Now{0};       // virtual nanoseconds
std::atomic<int64_t> s_WallStart{0}; // virtual wall clock at s_Now == 0, milliseconds
} // namespace

int64_t Clock::Nanoseconds()
{
    if (s_Virtual)
        return s_Now;
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return int64_t(now.tv_sec) * 1'000'000'000 + now.tv_nsec;
}

int64_t Clock::WallMilliseconds()
{
    if (s_Virtual)
        return s_WallStart + s_Now / 1'000'000;
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

void Clock::UseVirtual(int64_t wallMilliseconds)
{
    // Never back behind what somebody has read already: time-outs compare readings.
    if (!s_Virtual)
        s_Now = Nanoseconds();
    s_Virtual = true;
    SetWall(wallMilliseconds);
}

void Clock::UseReal()
{
    s_Virtual = false;
}

bool Clock::IsVirtual()
{
    return s_Virtual;
}

void Clock::Advance(int64_t nanoseconds)
{
    s_Now += nanoseconds;
}

void Clock::SetWall(int64_t wallMilliseconds)
{
    // With s_Now at 5 s, setting 1000000 stores 995000, and the next reading adds the 5000 again.
    s_WallStart = wallMilliseconds - s_Now / 1'000'000;
}

} // namespace tessel
