#pragma once
#include "app/config/Setting.h"

namespace table {
class TaskInfo;
}

/// A box of a progress bar: the points that open it, and the drop with its contents.
struct PrizeBox
{
    int64_t points = 0;
    int64_t drop = 0;
};

/// Reads boxes from a setting: [[50, drop], [150, drop]]. `ScoreBarNode` shows them, the server's `openPrizeBox` opens
/// them. The opened ones are stored as a bit mask (`vz::hasBit`).
std::vector<PrizeBox> prizeBoxesOf(const char* setting);
/// The same from a column of a table: prizeBoxesOf(Setting(row->progress_award())).
std::vector<PrizeBox> prizeBoxesOf(const Setting& pairs);

/// Daily points for a task, at a player's level.
int64_t pointsOf(const table::TaskInfo& task, int64_t level);

/// The progress to show, 0 to 100. All sections between two boxes are equally long, no matter how many points they
/// need.
double progressPercent(int64_t points, const std::vector<PrizeBox>& boxes);
