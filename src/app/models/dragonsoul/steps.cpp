/*
 * Tells whether a dragon soul or crystal could be upgraded right now, from the player's items and
 * level and the config tables. The checks only read: they spend nothing and send no request, and a
 * missing table row makes the answer false. DragonSoulModel passes its own records in and shows
 * the answers as red dots.
 */
#include "app/models/dragonsoul/steps.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/rules/dragonsoul.h"
#include "table/dragonsoul.pb.h"
#include "table/items.pb.h"
#include "vz/zip.h"

/// Whether the player has all items of a price, which lists them with their amounts.
static bool canPay(const RoleModel& role, const std::string& price)
{
    enum Column { CATEGORY, ITEM, AMOUNT, COLUMNS };
    // A price without entries counts as affordable, because all_of is true for an empty list.
    // That's why canUpgradeSoul rejects an empty price text before it calls this.
    return std::ranges::all_of(Setting(price).pairs(), [&](auto& cost) {
        if (cost.size() < COLUMNS) // an incomplete entry costs nothing
            return true;
        return static_cast<double>(role.getItemNum(static_cast<int64_t>(cost[ITEM]))) >= cost[AMOUNT];
    });
}

bool canUpgradeSoul(const RoleModel& role, const msg::DragonSoulRecord& soul)
{
    auto& tables = *app.configUtils;
    int64_t level = soul.dragon_soul_level();
    auto holes = tables.getDragonSoulInfoByLevel(soul.entry(), level);
    if (!holes || level >= tables.getDragonSoulMaxLevel(soul.entry()))
        return false;
    // An empty hole comes first: while there is one, only its item and amount decide, and the
    // price of the next level isn't looked at.
    if (auto hole = nextHole(soul))
        return role.getItemNum(holes->cost_item_id(*hole)) >= holes->cost_item_num(*hole);
    auto next = tables.getDragonSoulUpgradeInfoByLevel(soul.entry(), level);
    if (!next || next->cost_item().empty() || next->require_level() > role.getRoleLevel())
        return false;
    return canPay(role, next->cost_item());
}

/// By the game's rules, the player's items must bring all of a level's experience, whatever the crystal has already.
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
    // The need is in the row of the present level, the required player level in the next one. With
    // a need of 500, three items of 100 and one of 250 bring 550, which is enough.
    return experience >= now->need_exp();
}

bool canStarUpCrystal(const RoleModel& role, const msg::DragonCrystalRecord& crystal)
{
    auto& tables = *app.configUtils;
    auto now = tables.getDragonCrystalStarUpInfoByEntry(crystal.entry(), crystal.star_level());
    auto next = tables.getDragonCrystalStarUpInfoByEntry(crystal.entry(), crystal.star_level() + 1);
    if (!now || !next || next->required_level() == 0) // a star without a required level can't be reached
        return false;
    // Only an exact match counts as full. With any other amount, the question is whether the items
    // for more star experience are there.
    bool hasExperience = crystal.star_exp() == now->exp();
    if (!hasExperience)
        return role.getItemNum(now->level_up_item_id()) >= now->level_up_item_num();
    // This compares with the crystal's own level, not with the player's as for a level-up.
    if (next->required_level() > crystal.level())
        return false;
    for (auto [item, amount] : vz::zip(now->star_up_item_id(), now->star_up_item_num()))
        if (role.getItemNum(item) < amount)
            return false;
    return true;
}
