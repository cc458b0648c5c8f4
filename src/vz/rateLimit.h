#pragma once
#include "vz/Clock.h"
#include <algorithm>

namespace vz {

/// Whether a rate limit allows this call: it allows `atOnce` calls at once, and then one every `each` seconds.
///
/// Each allowed call books the next `each` seconds that are free. When the next `atOnce` * `each` seconds are booked,
/// no call is allowed. `bookedUntil` is a variable of the caller, which begins with 0.
inline bool isWithinRate(double& bookedUntil, double each, int atOnce)
{
    double now = Clock::get().now();
    double latest = now + each * atOnce;
    if (bookedUntil > latest) // the clock has started again from 0
        bookedUntil = now;
    double end = std::max(bookedUntil, now) + each; // of this call's booking
    if (end > latest)
        return false;
    bookedUntil = end;
    return true;
}

}
