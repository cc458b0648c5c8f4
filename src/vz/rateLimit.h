#pragma once
#include "vz/Clock.h"
#include <algorithm>

namespace vz {

/// Whether a rate limit allows this call: it allows `atOnce` calls at once, and then one every `each` seconds. An
/// allowed call uses up that much time ahead. `usedUntil` says until when time is used up: a variable of the caller,
/// which begins with 0.
inline bool isWithinRate(double& usedUntil, double each, int atOnce)
{
    double now = Clock::get().now();
    double latest = now + each * atOnce; // no call may use up time beyond it
    if (usedUntil > latest)              // the clock has started again from 0
        usedUntil = now;
    double next = std::max(usedUntil, now) + each;
    if (next > latest)
        return false;
    usedUntil = next;
    return true;
}

}
