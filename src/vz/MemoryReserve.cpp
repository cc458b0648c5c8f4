#include "vz/MemoryReserve.h"
#include <cstdlib>
#ifdef __GLIBC__
#include <malloc.h>
#include <sys/mman.h>
#endif

namespace vz {

MemoryReserve& MemoryReserve::get()
{
    static MemoryReserve reserve;
    return reserve;
}

#ifdef __GLIBC__

/// Makes malloc use one heap for everything, the graphics driver's memory included, and never give memory back.
MemoryReserve::MemoryReserve()
{
    mallopt(M_ARENA_MAX, 1);
    mallopt(M_MMAP_MAX, 0);
    mallopt(M_TRIM_THRESHOLD, -1);
}

bool MemoryReserve::fill()
{
    constexpr size_t SIZE = 96 << 20, PAGE = 4096;
    if (filling_.valid() && filling_.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return false;
    auto memory = std::malloc(SIZE);
    auto start = (reinterpret_cast<uintptr_t>(memory) + PAGE - 1) & ~(PAGE - 1);
    filling_ = std::async(std::launch::async, [start] {
        madvise(reinterpret_cast<void*>(start), SIZE - PAGE, MADV_HUGEPAGE);
        madvise(reinterpret_cast<void*>(start), SIZE - PAGE, MADV_POPULATE_WRITE);
    });
    std::free(memory); // can be freed at once: touching the pages doesn't change their content
    return true;
}

#else

MemoryReserve::MemoryReserve() = default;
bool MemoryReserve::fill()
{
    return true;
}

#endif

}
