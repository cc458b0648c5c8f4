/*
 * Works out the exploration's bonus hours, attack costs, boss strength and point prizes from
 * settings and tables. Times pass through exploreTimeOfDay before they are compared with the
 * hours, and the price of an attack depends on that result. Hit points are a boss's base health
 * times the scale of a level; exploreLevelFor goes the opposite way, from hit points to a level.
 */
#include "app/rules/explore.h"
#include "app/config/Configs.h"
#include "app/config/tables.h"
#include "table/towers.pb.h"
#include "vz/Date.h"
#include <algorithm>
#include <iterator>

namespace {

using Level = table::ExploreLevelHpInfo;

Setting::Texts hoursOf(ExploreBonus bonus)
{
    return tables()
        .getVariable(bonus == EXPLORE_HALF_TIME ? "EXPLORE_HALF_COIN_TIME" : "EXPLORE_DOUBLE_SCORE_TIME")
        .texts();
}

int64_t baseHealth(const table::ExploreEventInfo& boss)
{
    constexpr int HEALTH = 2; // column of `arg`, after the kind and the group of monsters
    return boss.arg_size() > HEALTH ? boss.arg(HEALTH) : 0;
}

}

ExploreHours exploreHours(ExploreBonus bonus)
{
    auto texts = hoursOf(bonus);
    // Fills a short or missing setting up with empty texts, so that both indexes below exist.
    texts.resize(2);
    return {vz::timeOfDay(texts[0]).value_or(0), vz::timeOfDay(texts[1]).value_or(0)};
}

int64_t exploreTimeOfDay(int64_t serverTime)
{
    constexpr int64_t TAIWAN = 8 * vz::HOUR; // ahead of Greenwich
    // 20:00 UTC is second 72000; with 28800 added and a day of 86400 taken off, it is 14400, or
    // 4:00.
    return (serverTime + TAIWAN) % vz::DAY;
}

bool isInExploreHours(ExploreBonus bonus, int64_t serverTime)
{
    auto [from, to] = exploreHours(bonus);
    if (from >= to)
        return false; // both are 0 if the setting is missing: then there is no bonus
    int64_t now = exploreTimeOfDay(serverTime);
    return from <= now && now <= to;
}

int64_t exploreFightCost(int64_t attack, int64_t serverTime)
{
    return attack == EXPLORE_SUPER && !isInExploreHours(EXPLORE_HALF_TIME, serverTime) ? 2 : 1;
}

int64_t exploreHealth(const table::ExploreEventInfo& boss, int64_t level)
{
    auto row = tables().row<Level>(level);
    return row ? static_cast<int64_t>(static_cast<double>(baseHealth(boss)) * row->hp_scale()) : 0;
}

double exploreAttackScale(int64_t level)
{
    auto row = tables().row<Level>(level);
    return row ? row->attack_scale() : 1;
}

// Needs rows sorted by rising scale. With 100, 200 and 400 hit points and a health of 250, the
// middle row 1 fits and row 2 doesn't, so `least` ends at 2.
int64_t exploreLevelFor(const table::ExploreEventInfo& boss, double health)
{
    // A binary search, as hit points rise with the level.
    auto levels = tables().getTable<Level>();
    size_t least = 0, most = levels.size();
    while (least < most) {
        size_t middle = (least + most) / 2;
        if (static_cast<double>(baseHealth(boss)) * levels[middle].hp_scale() <= health)
            least = middle + 1;
        else
            most = middle;
    }
    // `least` counts the rows that fit, so the last of them is one before it.
    return least ? levels[least - 1].level() : 1;
}

std::vector<const table::ExploreDropInfo*> exploreGoals(int64_t playerLevel)
{
    std::vector<const table::ExploreDropInfo*> goals;
    auto bands = tables().getExploreInfo(); // ranges of player levels, by the first level of each
    if (bands.empty())
        return goals;
    // With bands from 1, 20 and 40, level 25 finds 40 here and steps back to 20. A level below the
    // first band gets the first.
    auto higherBand = bands.upper_bound(playerLevel);
    auto ownBand = higherBand == bands.begin() ? higherBand : std::prev(higherBand);
    for (auto& row : ownBand->second)
        goals.push_back(&row);
    auto pointsNeeded = [](auto goal) { return goal->total(); };
    std::ranges::stable_sort(goals, {}, pointsNeeded);
    return goals;
}
