#pragma once
#include "app/config/Setting.h"

namespace table {
class TaskInfo;
}

/// A chest of a progress bar: the points that open it, and the drop with its contents.
struct Chest
{
    int64_t points = 0;
    int64_t drop = 0;
};

/// Reads chests from a setting: [[50, drop], [150, drop]]. `ScoreBarNode` shows them, the server's `openChest` opens
/// them. The opened ones are stored as a bit mask (`vz::hasBit`).
std::vector<Chest> chestsOf(const char* setting);
/// The same from a column of a table: chestsOf(Setting(row->progress_award())).
std::vector<Chest> chestsOf(const Setting& pairs);

/// Daily points for a task, at a player's level.
int64_t pointsOf(const table::TaskInfo& task, int64_t level);

/// The progress to show, 0 to 100. All sections between two chests are equally long, no matter how many points they
/// need.
double progressPercent(int64_t points, const std::vector<Chest>& chests);
