/*
 * Measures the memory of this process through the C library's heap statistics, a sanitizer's own
 * counters where one is linked in, and the proc file system.
 */
#include "engine/device/memory.h"

#include <fstream>
#include <malloc.h>
#include <unistd.h>

// The sanitizers have allocators of their own, of which mallinfo2 knows nothing.
extern "C" size_t __sanitizer_get_current_allocated_bytes() __attribute__((weak));
extern "C" size_t __sanitizer_get_heap_size() __attribute__((weak));

namespace tessel {

int64_t Memory::GetUsed()
{
    // The weak symbol has a null address unless a sanitizer is linked in.
    if (__sanitizer_get_current_allocated_bytes)
        return int64_t(__sanitizer_get_current_allocated_bytes());
    const auto heap = mallinfo2();
    // Large blocks that malloc maps directly are counted apart from the arena, so they are added.
    return int64_t(heap.uordblks + heap.hblkhd);
}

int64_t Memory::GetReserved()
{
    if (__sanitizer_get_heap_size)
        return int64_t(__sanitizer_get_heap_size());
    const auto heap = mallinfo2();
    return int64_t(heap.arena + heap.hblkhd);
}

int64_t Memory::GetProcess()
{
    int64_t all = 0, resident = 0; // pages
    std::ifstream("/proc/self/statm") >> all >> resident;
    // The file counts in pages: 1000 resident pages of 4096 bytes give 4096000.
    return resident * sysconf(_SC_PAGESIZE);
}

void Memory::Trim()
{
    malloc_trim(0);
}

} // namespace tessel
