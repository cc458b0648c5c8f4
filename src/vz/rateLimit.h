#pragma once
#include "vz/Clock.h"
#include <algorithm>

namespace vz {

/// A rate limit: `atOnce` calls at once, then one every `each` seconds. Returns whether this call is allowed, and
/// counts it. `until` stores the state between the calls; it begins with 0.
inline bool isWithinRate(double& until, double each, int atOnce)
{
    // Each call moves `until` on. It may be ahead of the present by `atOnce` calls.
    double now = Clock::get().now(), most = now + each * atOnce;
    if (until > most) // the clock has started again from 0
        until = now;
    double next = std::max(until, now) + each;
    if (next > most)
        return false;
    until = next;
    return true;
}

}
