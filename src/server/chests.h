#pragma once
#include "app/rules/chests.h"
#include "server/Player.h"

namespace server {

/// Opens a chest of a progress bar, by number from 1, and gives what is in it. Returns 0, or the error code.
///
///     int64_t opened = mine.boxes();
///     int error = openChest(player, chestsOf("TURNTABLE_BOXES"), mine.points(), request.grade(), opened);
///     mine.set_boxes(opened);
///     return error;
int openChest(Player& player, const std::vector<Chest>& chests, int64_t points, int64_t number, int64_t& opened,
              Prizes* prizes = nullptr);
/// The contents of all chests that were reached and not opened. Marks them as opened.
Prizes takeUnopenedChests(Player& player, const std::vector<Chest>& chests, int64_t points, int64_t& opened);

}
