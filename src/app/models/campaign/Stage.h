#pragma once
#include "app/manager/constants/fights.h"
#include <cstdint>
#include <string>
#include <vector>

namespace table {
class DailyStageInfo;
class StageInfo;
}

/// A stage of the campaign, elite or daily: the fields that their tables share.
struct Stage
{
    explicit Stage(const table::StageInfo& row);
    explicit Stage(const table::DailyStageInfo& row);

    bool isDaily() const { return kind == RES_DUNGEON_TYPE; }
    /// "3-5", or the name of a daily stage.
    std::string place() const;
    /// `place()` and the name; for a daily stage the names of its chapter and of the stage.
    std::string title() const;

    int64_t entry;
    int64_t kind; // a LevelModel::Kind
    int64_t chapter;
    int64_t idx;  // within the chapter, from 1
    int64_t name; // ids of texts
    int64_t description = 0;
    int64_t unlock_level;
    int64_t before; // the stage that must be passed first
    int64_t relation = 0;
    int64_t energy = 0;
    int64_t ability = 0;         // the power that is recommended
    int64_t maxcount = 0;        // fights a day; 0: no limit
    int64_t drops;               // the drop of every win
    std::vector<int64_t> groups; // groups of monsters, one for each wave
    int64_t hero_icon = 0;       // the enemy whose picture is shown
    int64_t story = 0;
};
