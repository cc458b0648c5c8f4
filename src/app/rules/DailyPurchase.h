#pragma once
#include "app/manager/constants/stores.h"
#include <cstdint>

/// Something of which players can buy more each day, for diamonds: fights, sweeps, resets. Client and server share the
/// rule: `BuyTimesDialog` sells it, the server's `buyTimes` takes the diamonds.
struct DailyPurchase
{
    int64_t privilege;                          // how many can be bought a day, by VIP level
    const char* prices;                         // the setting with the prices; nothing beyond its list can be bought
    enum Form { Tiers, Numbered } form = Tiers; // pairs of price and count, or of number and price

    /// How many can be bought in a day, at a VIP level.
    int64_t most(int64_t vip) const;
    /// The price of `more` after those bought today.
    int64_t cost(int64_t bought, int64_t more) const;
};

inline constexpr DailyPurchase ARENA_FIGHTS{1170, "ARENA_BUY_FIGHT_TIMES_COST"};
inline constexpr DailyPurchase TOWER_RESETS{TOWER_VIP_ENTRY, "TOWER_REFRESH_COST"};
inline constexpr DailyPurchase DAILY_STAGE_FIGHTS{DAILY_VIP_ENTRY, "DAILY_STAGE_VIP", DailyPurchase::Numbered};
inline constexpr DailyPurchase TEAM_STAGE_FIGHTS{1340, "TEAMSTAGE_BUY_TIMES"};
inline constexpr DailyPurchase TEMPLE_SWEEPS{1130, "TEMPLE_SWEEP_TIMES_COST"};
inline constexpr DailyPurchase GUILD_BOSS_FIGHTS{GVE_VIP_ENTRY, "GVE_BUY_FIGHT_COST"};
inline constexpr DailyPurchase CHAMPIONSHIP_FIGHTS{1450, "CHAMPIONSHIP_BUY_FIGHT_COST"};
inline constexpr DailyPurchase FINAL_BATTLE_FIGHTS{1521, "FINAL_BATTLE_BUY_COST"};
inline constexpr DailyPurchase GOLD_PURCHASES{GOLD_POINT_VIP_ENTRY, "BUY_GOLD_COST"};
inline constexpr DailyPurchase ENERGY_PELLETS{VIP_BUY_ENERGY_LIMITED, "BUY_ENERGY_COST"};
inline constexpr DailyPurchase VITALITY_PELLETS{VIP_BUY_VITALITY_LIMITED, "BUY_POWER_COST"};
