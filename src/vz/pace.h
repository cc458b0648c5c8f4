#pragma once
#include "vz/Clock.h"
#include <algorithm>

namespace vz {

/// Whether somebody may do once more what he may do so often at once, and then one time every so many seconds. `until`
/// is when all that he has done so far would be over at that pace.
inline bool keepsPace(double& until, double each, int atOnce)
{
    double now = Clock::get().now(), most = now + each * atOnce;
    if (until > most) // time has begun anew
        until = now;
    double next = std::max(until, now) + each;
    if (next > most)
        return false;
    until = next;
    return true;
}

}
