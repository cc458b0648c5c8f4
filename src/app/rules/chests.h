#pragma once
#include "app/config/Setting.h"

namespace table {
class TaskInfo;
}

/// One of the chests along a way: points open it, a drop says what is in it.
struct Chest
{
    int64_t points = 0;
    int64_t drop = 0;
};

/// As a setting lists them: [[50, drop], [150, drop]]. `ScoreBarNode` shows them, the server's `openChest` opens them;
/// which are open is a number with a bit for each (`vz::hasBit`).
std::vector<Chest> chestsOf(const char* setting);
/// The same in a row of a table: chestsOf(Setting(row->progress_award())).
std::vector<Chest> chestsOf(const Setting& pairs);

/// Points of the day that a task brings at a player's level.
int64_t pointsOf(const table::TaskInfo& task, int64_t level);

/// How far the way is gone, 0 to 100. Each stretch between two chests is as long, whatever it asks for.
double wayGone(int64_t points, const std::vector<Chest>& chests);
