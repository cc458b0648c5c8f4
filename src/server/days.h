#pragma once
#include "vz/calendar.h"

namespace server {

class Player;

using vz::dayAfter;
/// The midnight that began the week of a time.
int64_t mondayOf(int64_t time);

/// For `Moment::NewDay`: the midnight that began the player's last day before this one; for a new player, yesterday's.
int64_t lastDayOf(Player& player);

}
