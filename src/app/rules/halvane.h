#pragma once
#include "vz/Date.h"

// Rules of the five-against-five mode that client and server share.

inline constexpr int64_t HALVANE_TEAM_KIND = 1, HALVANE_TEAM_SUBKIND = 0;
inline constexpr int HALVANE_PLACES = 5;

/// Settings of a room.
enum HalvaneRule : int64_t { HALVANE_MATCHING = 2, HALVANE_CLOSED = 3 };
/// The state of the search for an opponent. Any larger number is the second in which it began.
enum HalvaneMatching : int64_t { HALVANE_MATCHED, HALVANE_CALLED_OFF };
/// What has happened to a member.
enum class HalvaneMember : int64_t { Joined = 1, Left, Ready, NotReady, Kicked, Leads, Moved };
/// What has happened to a room in the list.
enum class HalvaneRoom : int64_t { MembersChanged = 1, Leader, Dissolved, Created, Closed, Opened };

/// An error code; like all of them it is the id of its text.
inline constexpr int HALVANE_NOT_OPEN = 91100685;

namespace modes {

inline bool isHalvaneOpen(const vz::Date& date)
{
    return date.hour >= 10 && date.hour < 22;
}
inline bool doHalvanePointsCountTwice(const vz::Date& date)
{
    return (date.hour >= 12 && date.hour < 14) || (date.hour >= 18 && date.hour < 22);
}

}
