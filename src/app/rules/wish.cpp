#include "app/rules/wish.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/recruit.pb.h"

double growthBonus(const msg::DipperPlayer& player, TaskDay day)
{
    constexpr int64_t LONGEST_MONTH = 31;
    bool hasWishedToday = player.dipper_times() > 0;
    // Yesterday's tasks don't profit from today's wish.
    int64_t days = player.dipper_days() - (day == TaskDay::Yesterday && hasWishedToday ? 1 : 0);
    auto row = tables().getDipperAccelerateInfo(std::clamp<int64_t>(days, 0, LONGEST_MONTH));
    return row ? row->accelerate() : 0;
}

int boxCount(const table::DipperChestInfo& boxes)
{
    return std::min({static_cast<int>(boxes.prize_num()), boxes.prize_size(), boxes.exp_size()});
}

const table::DipperLevelInfo* treeLevelOf(int64_t growth)
{
    const table::DipperLevelInfo* last = nullptr;
    for (auto& level : tables().getDipperLevelInfos()) {
        last = &level;
        if (level.exp() > growth)
            break;
    }
    return last;
}
