#pragma once
#include "vz/Owner.h"
#include <cstdint>
#include <vector>

namespace vz {

/// All time in the game. It only moves in `step`, so a test can let a day pass in a moment.
class Clock
{
public:
    static Clock& get();

    /// Seconds since the start, on which timers run.
    double now() const { return now_; }
    /// The same in milliseconds, for throttles.
    int64_t milliseconds() const { return static_cast<int64_t>(now_ * 1000); }

    /// Server time, and the device's own time, in seconds since 1970.
    int64_t serverTime() const { return static_cast<int64_t>(serverOffset_ + now_); }
    void setServerTime(int64_t seconds) { serverOffset_ = static_cast<double>(seconds) - now_; }
    int64_t deviceTime() const { return static_cast<int64_t>(deviceOffset_ + now_); }
    void setDeviceTime(int64_t seconds) { deviceOffset_ = static_cast<double>(seconds) - now_; }

    /// Lets time pass and runs every timer that is due, each at most once.
    void step(double seconds);
    /// For time in which the game was suspended: the server time moves on, timers don't.
    void skip(double seconds) { serverOffset_ += seconds; }

    Timer add(double seconds, bool repeats, OwnerRef owner, std::function<void()> call);
    size_t timers() const;

private:
    struct Entry
    {
        double due;
        double interval;
        bool repeats;
        OwnerRef owner;
        std::shared_ptr<bool> running;
        std::function<void()> call;
    };
    static bool isOver(const std::unique_ptr<Entry>& entry) { return !*entry->running || entry->owner.expired(); }

    double now_ = 0;
    double serverOffset_ = 0;
    double deviceOffset_ = 0;
    std::vector<std::unique_ptr<Entry>> entries_;
};

}
