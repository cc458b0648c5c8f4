#pragma once
#include "server/days.h"

namespace server {

// Points that start anew each week. A record holds them as `week`, `score` and `last_score`.

/// The points of the week that began on that Monday: this one or the last.
template<class Record>
int64_t pointsIn(const Record& own, int64_t monday)
{
    return own.week() == monday ? own.score() : own.week() == dayAfter(monday, 7) ? own.last_score() : 0;
}

/// Before a new week `end` may give the prizes of the old one.
template<class Record>
void beginWeekIfNew(Record& own, int64_t now, const auto& end)
{
    int64_t monday = mondayOf(now);
    if (own.week() == monday)
        return;
    if (own.score() > 0)
        end(own.week());
    own.set_last_score(dayAfter(own.week(), 7) == monday ? own.score() : 0);
    own.set_score(0);
    own.set_week(monday);
}

}
