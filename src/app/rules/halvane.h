#pragma once
#include "vz/Date.h"

// Five against five: what client and server count by.

inline constexpr int64_t HALVANE_TEAM_KIND = 1, HALVANE_TEAM_SUBKIND = 0;
inline constexpr int HALVANE_PLACES = 5;

/// What can be set in a room.
enum HalvaneRule : int64_t { HALVANE_MATCHING = 2, HALVANE_CLOSED = 3 };
/// How far the search for an opponent is; anything above is the second in which it began.
enum HalvaneMatching : int64_t { HALVANE_MATCHED, HALVANE_CALLED_OFF };
/// What has happened to a member.
enum class HalvaneMember : int64_t { Joined = 1, Left, Ready, NotReady, PutOut, Leads, Moved };
/// What has happened to a room in the list.
enum class HalvaneRoom : int64_t { Count = 1, Leader, Dissolved, Created, Closed, Opened };

/// As all error codes it is the id of its text.
inline constexpr int HALVANE_RESTS = 91100685;

namespace modes {

inline bool isHalvaneOpen(const vz::Date& date)
{
    return date.hour >= 10 && date.hour < 22;
}
/// Points count twice.
inline bool hasHalvaneBonus(const vz::Date& date)
{
    return (date.hour >= 12 && date.hour < 14) || (date.hour >= 18 && date.hour < 22);
}

}
