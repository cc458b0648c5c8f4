#include "app/models/dragonsoul/steps.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/rules/dragonsoul.h"
#include "table/dragonsoul.pb.h"
#include "table/items.pb.h"
#include "vz/at.h"
#include "vz/zip.h"

/// Whether the next empty hole can be filled or, when all are full, the soul can reach its next level.
bool canUpgradeSoul(const RoleModel& role, const msg::DragonSoulRecord& soul)
{
    auto& tables = *app.configUtils;
    int64_t level = soul.dragon_soul_level();
    auto holes = tables.getDragonSoulInfoByLevel(soul.entry(), level);
    if (!holes || level >= tables.getDragonSoulMaxLevel(soul.entry()))
        return false;
    if (auto hole = nextHole(soul))
        return role.getItemNum(holes->cost_item_id(*hole)) >= vz::at(holes->cost_item_num(), *hole);
    auto next = tables.getDragonSoulUpgradeInfoByLevel(soul.entry(), level);
    if (!next || next->cost_item().empty() || next->require_level() > role.getRoleLevel())
        return false;
    return std::ranges::all_of(Setting(next->cost_item()).pairs(), [&](auto& cost) {
        enum Column { CATEGORY, ITEM, AMOUNT, COLUMNS };
        return cost.size() < COLUMNS ||
               static_cast<double>(role.getItemNum(static_cast<int64_t>(cost[ITEM]))) >= cost[AMOUNT];
    });
}

bool canLevelUpCrystal(const RoleModel& role, const msg::DragonCrystalRecord& crystal)
{
    auto& tables = *app.configUtils;
    auto now = tables.getDragonCrystalLevelUpInfoByEntry(crystal.entry(), crystal.level());
    auto next = tables.getDragonCrystalLevelUpInfoByEntry(crystal.entry(), crystal.level() + 1);
    if (!now || !next || next->required_player_level() > role.getRoleLevel())
        return false;
    int64_t experience = 0;
    for (auto& item : tables.getItemInfoByClass(DRAGON_EXP_ITEM))
        experience += role.getItemNum(item.entry()) * item.exp();
    return experience >= now->need_exp();
}

bool canStarUpCrystal(const RoleModel& role, const msg::DragonCrystalRecord& crystal)
{
    auto& tables = *app.configUtils;
    auto now = tables.getDragonCrystalStarUpInfoByEntry(crystal.entry(), crystal.star_level());
    auto next = tables.getDragonCrystalStarUpInfoByEntry(crystal.entry(), crystal.star_level() + 1);
    if (!now || !next || next->required_level() == 0) // such a star can't be reached
        return false;
    if (now->exp() != crystal.star_exp()) // it needs more star experience first
        return role.getItemNum(now->level_up_item_id()) >= now->level_up_item_num();
    if (next->required_level() > crystal.level())
        return false;
    for (auto [item, amount] : vz::zip(now->star_up_item_id(), now->star_up_item_num()))
        if (role.getItemNum(item) < amount)
            return false;
    return true;
}
