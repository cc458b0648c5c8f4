#pragma once
#include <cstdint>
#include <vector>

/// What those who go on an expedition add to its base prizes. The panel foretells with it, the server pays with it.
struct ExpeditionBonus
{
    ExpeditionBonus(const std::vector<int64_t>& grades, int64_t vip); // of all who go, and the player's VIP level

    int64_t amountOf(int64_t item, int64_t amount) const;
    /// Some items are worth more to VIP players.
    static std::vector<int64_t> vipItems();
    static int64_t vipPercent(int64_t vip);

    int64_t share = 100; // in percent, by how many go
    int64_t grades = 0;  // all together
    int64_t more = 0;    // in percent, for the grades
    int64_t vip = 0;     // in percent
};
