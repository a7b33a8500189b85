#include "engine/device/memory.h"

#include <fstream>
#include <malloc.h>
#include <unistd.h>

#ifdef __SANITIZE_ADDRESS__ // it brings a heap of its own; the compiler's package lacks the header
extern "C" size_t __sanitizer_get_current_allocated_bytes(), __sanitizer_get_heap_size();
#endif

namespace tessel {

int64_t Memory::GetUsed()
{
#ifdef __SANITIZE_ADDRESS__
    return int64_t(__sanitizer_get_current_allocated_bytes());
#else
    const auto heap = mallinfo2();
    return int64_t(heap.uordblks + heap.hblkhd);
#endif
}

int64_t Memory::GetReserved()
{
#ifdef __SANITIZE_ADDRESS__
    return int64_t(__sanitizer_get_heap_size());
#else
    const auto heap = mallinfo2();
    return int64_t(heap.arena + heap.hblkhd);
#endif
}

int64_t Memory::GetProcess()
{
    int64_t all = 0, resident = 0; // pages
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * sysconf(_SC_PAGESIZE);
}

void Memory::Trim()
{
    malloc_trim(0);
}

} // namespace tessel
