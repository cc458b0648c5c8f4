#pragma once
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "vz/Clock.h"
#include "vz/Date.h"

/// Says how long ago something was, in hours or days.
inline std::string timeAgo(int64_t time)
{
    constexpr int64_t TEXT_DAYS_AGO = 91200021;
    int64_t passed = vz::Clock::get().serverTime() - time;
    if (passed >= vz::DAY)
        return text(TEXT_DAYS_AGO, {passed / vz::DAY});
    return text(WORD_HOURS_AGO, {std::max<int64_t>(1, passed / vz::HOUR)});
}
