#pragma once
#include "vz/Clock.h"
#include <algorithm>

namespace vz {

/// Whether a rate limit allows this call: it allows `atOnce` calls at once, and then one every `each` seconds. `until`
/// is a variable of the caller, in which the limit counts the allowed calls; it begins with 0.
inline bool isWithinRate(double& until, double each, int atOnce)
{
    // Each allowed call takes up the next `each` seconds, and `until` is the end of the time that is taken up. At most,
    // `atOnce` calls can have taken up time ahead.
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
