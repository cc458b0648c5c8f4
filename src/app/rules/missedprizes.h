#pragma once
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "message/activity.pb.h"
#include "table/rewards.pb.h"
#include <cmath>

/// Some kinds of missed prizes: keys of `ResourceGetbackInfo`.
enum MissedKind : int { MISSED_ENERGY = 1, MISSED_VITALITY = 2, MISSED_GUILD_TRAINING = 14 };

/// Whether points were missed that come back by themselves, and not fights.
inline bool isEnergyOrVitality(int64_t missedKind)
{
    return missedKind == MISSED_ENERGY || missedKind == MISSED_VITALITY;
}

/// How much of a missed prize the player gets: all of it for diamonds, half of it for gold.
inline int64_t recoveredAmount(int64_t missed, bool isDiamond)
{
    return isDiamond ? missed : missed / 2;
}

/// The price of a kind of missed prizes, in diamonds or gold.
inline int64_t missedPrizesPrice(const msg::ResourceRecoveryRow& missed, bool isDiamond)
{
    auto kind = tables().row<table::ResourceGetbackInfo>(missed.entry());
    if (!kind)
        return 0;
    double each = isDiamond ? kind->cost_diamond() : kind->cost_money();
    return static_cast<int64_t>(std::ceil(each * static_cast<double>(missed.num())));
}
