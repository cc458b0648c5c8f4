#include "vz/Clock.h"

namespace vz {

Clock& Clock::get()
{
    static Clock clock;
    return clock;
}

Timer Clock::add(double seconds, bool repeats, OwnerRef owner, std::function<void()> call)
{
    auto running = std::make_shared<bool>(true);
    Timer timer(running);
    entries_.push_back(std::make_unique<Entry>(now_ + seconds, seconds, repeats, std::move(owner), std::move(running),
                                               std::move(call)));
    return timer;
}

void Clock::step(double seconds)
{
    now_ += seconds;

    constexpr double ROUNDING = 1e-9; // the error that steps add up to
    // Timers that a callback adds wait for the next step, so that a chain of them can't block the frame.
    size_t known = entries_.size();
    for (size_t i = 0; i < known; i++) {
        Entry& entry = *entries_[i];
        if (entry.due > now_ + ROUNDING || isOver(entries_[i]))
            continue;
        if (entry.repeats) {
            // Counts on from when the call was due, not from now, so that the average rate is right. Of the calls that
            // were missed in a long gap, only the last two are made up for, in the next two steps.
            double next = entry.due + entry.interval, earliest = now_ - entry.interval;
            entry.due = std::max(next, earliest);
        } else {
            *entry.running = false;
        }
        entry.call();
    }
    std::erase_if(entries_, isOver);
}

size_t Clock::timers() const
{
    return std::ranges::count_if(entries_, [](auto& entry) { return !isOver(entry); });
}

Timer Owner::after(double seconds, std::function<void()> call)
{
    return Clock::get().add(seconds, false, ownerRef(), std::move(call));
}

Timer Owner::every(double seconds, std::function<void()> call)
{
    return Clock::get().add(seconds, true, ownerRef(), std::move(call));
}

}
