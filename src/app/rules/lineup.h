#pragma once
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"

/// The size of a line-up at a player's level, and the next level at which it grows.
struct LineupSize
{
    int64_t now = 0, sinceLevel = 0, next = 0, nextLevel = 0;
};
inline LineupSize lineupSizeAt(int64_t level)
{
    LineupSize size;
    for (auto& step : tables().getVariable("PLAYER_LINEUP_MAX_NUM").pairs()) {
        if (step.size() < 2)
            continue;
        auto from = static_cast<int64_t>(step[0]), heroes = static_cast<int64_t>(step[1]);
        if (from > level) {
            size.next = heroes;
            size.nextLevel = from;
            break;
        }
        size.now = heroes;
        size.sinceLevel = from;
    }
    return size;
}
