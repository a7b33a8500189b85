// The two clocks everything in the client goes by. Any thread.
#pragma once
#include <cstdint>

namespace tessel {

struct Clock {
    static int64_t Nanoseconds();      // steady, counts device sleep, cannot be set by the player
    static int64_t WallMilliseconds(); // UTC since 1970, may jump

    // Time then passes only through Advance, and a run repeats exactly.
    static void UseVirtual(int64_t wallMilliseconds);
    static void UseReal();
    static bool IsVirtual();
    static void Advance(int64_t nanoseconds);
    static void SetWall(int64_t wallMilliseconds); // virtual only: somebody sets the device's clock
};

} // namespace tessel
