#pragma once
#include "vz/calendar.h"

/// Puts this machine into a time zone until the end of the block.
class LocalTimeZone
{
public:
    explicit LocalTimeZone(const std::string& zone) { vz::setTimeZone(zone); }
    ~LocalTimeZone()
    {
        vz::setFormerOffsets({});
        vz::setTimeZone(home_);
    }

private:
    std::string home_ = vz::timeZone();
};
