#pragma once
#include "app/manager/constants/fights.h"
#include <cstdint>

namespace table {
class TempleInfo;
}

/// What screen and server both know of the temple.
namespace temple {

/// The number of the fights that the tower had before it had chapters.
inline constexpr int FIGHT = FIGHT_TYPE_PAGODA;

/// None beyond the top, nor for the ground.
const table::TempleInfo* floorRow(int64_t floor);
int64_t top();
/// Its leader leaves one.
inline bool hasBox(int64_t floor)
{
    return floor % 5 == 0;
}

}
