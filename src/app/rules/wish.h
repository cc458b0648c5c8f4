#pragma once
#include "message/wish.pb.h"

namespace table {
class DipperChestInfo;
class DipperLevelInfo;
}

// Rules of the wish tree that client and server share.

/// How far the player is with a task of the tree.
enum TreeTask : int64_t { TREE_TASK_OPEN, TREE_TASK_COMPLETE, TREE_TASK_CLAIMED };

/// Tasks can still be claimed on the day after.
enum class TaskDay { Today, Yesterday };
/// How much more a task of that day lets the tree grow, as a fraction. Each day with a wish adds to it.
double growthBonus(const msg::DipperPlayer& player, TaskDay day);

const table::DipperLevelInfo* treeLevelOf(int64_t growth);

int boxCount(const table::DipperChestInfo& boxes);

/// The row for the player's month and level and for a level of the tree; null when there is none.
template<class Rows>
auto rowFor(const msg::DipperPlayer& player, const Rows& rows, int64_t level) -> decltype(&*rows.begin())
{
    for (auto& row : rows)
        if (row.month() == player.dipper_month() && row.level() == level &&
            row.player_level_min() <= player.dipper_player_min_level() && // his level, in spite of its name
            player.dipper_player_min_level() <= row.player_level_max())
            return &row;
    return nullptr;
}
