// The client's clocks: epoch time, which may jump when somebody sets the device's clock, and run ticks, which never do.
#pragma once
#include "engine/data/date_time.h"

#include <cstdint>
#include <string>

namespace BaseUtil {

// Milliseconds of the run clock that may be unset.
struct tick_t {
    tick_t() = default;
    tick_t(uint32_t value) : tick(value), enable(true) {}
    explicit tick_t(bool now); // true: now; false: unset

    uint32_t Tick() const; // warns when unset
    void SetTick(uint32_t value) { *this = tick_t(value); }
    bool Enable() const { return enable; }
    std::string ToString() const;

    uint32_t tick = 0;
    bool enable = false;
};

struct TimeHelper {
    static tessel::DateTime Epoch() { return {tessel::DateTime::kUnixEpoch}; }
    static tessel::DateTime Start(); // UTC, at the first use of the clock
    static int64_t NowTicks();       // epoch milliseconds
    static int64_t NowSeconds();
    static uint32_t RunTicks(); // milliseconds since Start, wrapping after 49.7 days

    // Milliseconds between two readings, right across a wrap; 0 when the new one is older.
    static uint32_t Elapsed(const tick_t& newTick, const tick_t& oldTick);
    static uint32_t Elapsed(const tick_t& oldTick) { return Elapsed(tick_t(RunTicks()), oldTick); }
};

} // namespace BaseUtil
