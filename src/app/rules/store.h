#pragma once
#include <cstdint>
#include <string>
#include <vector>

/// When a store changes its goods, and how often players may have them changed.
struct RefreshRule
{
    /// Reads the column `refresh_rule`.
    explicit RefreshRule(const std::string& column = "");

    enum Mode { ByTimeAndButton, ByTime, ByButton, Never } mode = Never;
    std::vector<std::string> times; // of day, at which the goods change by themselves; none: at midnight
    int64_t limit = 0;              // how often a day players can pay for other goods; 0: always
    bool isLimitPrivilege = false;  // then `limit` is the number of the VIP privilege that says how often
    int64_t freeInterval = 0;       // seconds between free refreshes, counted from midnight; 0: there are none
    int64_t maxFree = 0;            // how many of them wait at most

    bool hasButton() const { return mode == ByTimeAndButton || mode == ByButton; }
};

/// What a player has reached, which the prize stores show: the keys of `StoreRoleArg`.
enum StoreArgument : int {
    ARENA_RANK = 10,
    PAGODA_FLOOR = 11,
    EXPLORATION_STEPS = 13,
    AWAKENING_DRAWS = 14,
    TOWER_FLOOR = 15,
};
