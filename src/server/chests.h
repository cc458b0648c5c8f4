#pragma once
#include "app/rules/chests.h"
#include "server/Player.h"

namespace server {

/// Opens one of the chests along a way, from 1, and gives what falls out of it. 0, or why not.
///
///     int64_t opened = mine.boxes();
///     int no = openChest(player, chestsOf("TURNTABLE_BOXES"), mine.points(), request.grade(), opened);
///     mine.set_boxes(opened);
///     return no;
int openChest(Player& player, const std::vector<Chest>& chests, int64_t points, int64_t number, int64_t& opened,
              Prizes* prizes = nullptr);
/// What lies in those that were reached and never opened. They count as open then.
Prizes emptyChests(Player& player, const std::vector<Chest>& chests, int64_t points, int64_t& opened);

}
