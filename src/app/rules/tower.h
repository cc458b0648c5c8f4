#pragma once
#include "app/config/Setting.h"
#include "app/config/tables.h"
#include "message/tower.pb.h"
#include "table/towers.pb.h"
#include <algorithm>

// Rules of the endless tower that client and server share.

namespace tower {

inline constexpr int64_t TOP = 1000;

inline int64_t floorAfterReset(const msg::TowerBaseInfo& climb)
{
    return std::max<int64_t>(1, climb.can_clean_fight_progress() - setting("TOWER_FIGHT_CLEAN_PROGRESS"));
}
inline int64_t resetsLeft(const msg::TowerBaseInfo& climb)
{
    return setting("TOWER_FREE_TIMES") + climb.buy_refresh_cnt() - climb.refresh_cnt();
}

/// The monsters that guard a floor: the second of its groups. The first is always empty, the third a boss's.
inline const table::NpcGroupInfo* monstersOf(const table::TowerProgress& floor)
{
    return floor.npc_group_size() > 1 ? tables().getNpcGroupInfo(floor.npc_group(1)) : nullptr;
}

/// What a drum gives: the kinds of attributes (0 attack, 3 life, 6 defence), and by how many percent it raises them.
inline std::vector<std::pair<int64_t, double>> effectsOf(const table::TowerBuff& drum)
{
    std::vector<std::pair<int64_t, double>> effects;
    for (auto& buff : Setting(drum.buff_list()).pairs()) // kind, effect, percent
        if (buff.size() > 2)
            effects.emplace_back(static_cast<int64_t>(buff[0]), buff[2]);
    return effects;
}

/// The price of a drum: the item and its amount; empty when its row has none.
inline std::pair<int64_t, int64_t> priceOf(const table::TowerBuff& drum)
{
    auto prices = Setting(drum.cost_item()).pairs(); // category, entry, amount
    if (prices.empty() || prices[0].size() < 3)
        return {};
    return {static_cast<int64_t>(prices[0][1]), static_cast<int64_t>(prices[0][2])};
}

}
