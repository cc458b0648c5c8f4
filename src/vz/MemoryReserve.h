#pragma once
#include <future>

namespace vz {

/// Keeps the heap from growing while a screen opens. A new screen needs tens of megabytes at once, and the first access
/// to fresh memory costs a page fault each time: on some machines twenty times as much as filling it. So freed memory
/// isn't given back to the system, and some more is always touched ahead of time, on a thread.
class MemoryReserve
{
public:
    static MemoryReserve& get();
    /// Touches more memory on a thread; to be called when there is time. False while the last call is still at work.
    bool fill();

private:
    MemoryReserve();
    std::future<void> filling_;
};

}
