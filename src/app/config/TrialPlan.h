#pragma once
#include "app/config/ConfigUtils.h"

/// How often a day a kind of trial can be played, and on which days of the week; Monday is 1, Sunday 7.
struct TrialPlan
{
    int64_t plays = 0;
    std::vector<int64_t> days;
    std::vector<int64_t> powers; // the power that each difficulty requires
};
/// Empty if the setting has no valid row for this kind.
TrialPlan trialPlan(ConfigUtils& tables, int64_t kind);
