#pragma once
#include "app/manager/constants/fights.h"
#include <cstdint>

namespace table {
class TempleInfo;
}

/// Rules of the temple that client and server share.
namespace temple {

/// The type of fights that the older tower had.
inline constexpr int FIGHT = FIGHT_TYPE_PAGODA;

/// Null above the top, and for floor 0.
const table::TempleInfo* floorRow(int64_t floor);
int64_t top();
inline bool hasBox(int64_t floor)
{
    return floor % 5 == 0;
}

}
