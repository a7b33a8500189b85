// What this process holds of the device's memory, in bytes.
#pragma once
#include <cstdint>

namespace tessel {

struct Memory {
    static int64_t GetUsed();     // given out by the heap
    static int64_t GetReserved(); // taken by the heap from the system
    static int64_t GetProcess();  // really in the device's memory, everything included
    static void Trim();           // gives back what the heap does not need
};

} // namespace tessel
