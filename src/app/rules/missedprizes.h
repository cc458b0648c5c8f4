#pragma once
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "message/activity.pb.h"
#include "table/rewards.pb.h"
#include <cmath>

/// The price of getting all missed prizes of a kind afterwards, in diamonds; or half of them, in gold.
inline int64_t missedPrizesPrice(const msg::ResourceRecoveryRow& missed, bool isDiamond)
{
    auto kind = tables().row<table::ResourceGetbackInfo>(missed.entry());
    if (!kind)
        return 0;
    double each = isDiamond ? kind->cost_diamond() : kind->cost_money();
    return static_cast<int64_t>(std::ceil(each * static_cast<double>(missed.num())));
}
