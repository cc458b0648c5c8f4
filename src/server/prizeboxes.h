#pragma once
#include "app/rules/prizeboxes.h"
#include "server/Player.h"

namespace server {

/// Opens a box of a progress bar, by number from 1, and gives what is in it. Returns 0, or the error code.
///
///     int64_t opened = mine.boxes();
///     int error = openPrizeBox(player, prizeBoxesOf("TURNTABLE_BOXES"), mine.points(), request.grade(), opened);
///     mine.set_boxes(opened);
///     return error;
int openPrizeBox(Player& player, const std::vector<PrizeBox>& boxes, int64_t points, int64_t number, int64_t& opened,
                 Prizes* prizes = nullptr);
/// Whether a box was reached and not opened.
bool hasUnopenedBox(const std::vector<PrizeBox>& boxes, int64_t points, int64_t opened);
/// Opens all boxes that were reached and not opened, and returns what was in them, for the caller to give or to mail.
Prizes takeUnopenedBoxes(Player& player, const std::vector<PrizeBox>& boxes, int64_t points, int64_t& opened);

}
