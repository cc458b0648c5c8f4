#pragma once
#include <cstdint>

namespace table {
class GveInfo;
class NpcInfo;
}

// What screen and server both know of the lion on whom a guild trains.

namespace guildboss {

/// A lesson has a box for each quarter of his life, and one for the last blow.
inline constexpr int QUARTERS = 4, LAST_BLOW = QUARTERS + 1;

inline constexpr int64_t EACH_FIGHT = 442002; // the drop that every fight pays

/// Where the guild goes on tomorrow: at the furthest lesson that it has reached, or one before.
enum ResetRule : int64_t { GO_ON, GO_BACK };
int64_t lessonAfter(int64_t reached, int64_t rule);

int64_t lessons();
const table::NpcInfo* lionOf(const table::GveInfo& lesson);
/// With nobody's blows on him yet; 0 for a lesson that doesn't exist.
int64_t healthOf(int64_t lesson);
/// Percent of his life that open a box, and the pool that it draws from.
int64_t opensAt(const table::GveInfo& lesson, int box);
int64_t poolOf(const table::GveInfo& lesson, int box);

struct Hours
{
    int64_t from = 0, to = 24;
};
Hours hours();
/// Early birds may come before the first hour. Nobody begins after the last.
bool isOpen(double serverTime);

}
