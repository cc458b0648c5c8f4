#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace table {
class DailyStageInfo;
class StageInfo;
}

/// A stage of the road, of the dreams or of the daily resources: what all of them have.
struct Stage
{
    explicit Stage(const table::StageInfo& row);
    explicit Stage(const table::DailyStageInfo& row);

    /// "3-5", or the floor of a tower.
    std::string place() const;
    /// With its name.
    std::string title() const;

    int64_t entry;
    int64_t kind; // of LevelModel
    int64_t chapter;
    int64_t idx;  // within the chapter, from 1
    int64_t name; // texts
    int64_t description = 0;
    int64_t unlock_level;
    int64_t before; // the stages that must have been passed
    int64_t relation = 0;
    int64_t energy = 0;
    int64_t ability = 0;         // that is advised
    int64_t maxcount = 0;        // fights a day; 0: no limit
    int64_t drops;               // what every win can bring
    std::vector<int64_t> groups; // of monsters, one a wave
    int64_t hero_icon = 0;       // who leads them
    int64_t story = 0;
};
