#pragma once
#include <cstdint>
#include <vector>

/// The bonus that the heroes of an expedition add to its base prizes. The client shows it in advance, the server pays
/// it.
struct ExpeditionBonus
{
    ExpeditionBonus(const std::vector<int64_t>& heroGrades, int64_t vip); // `vip` is the player's VIP level

    int64_t amountOf(int64_t item, int64_t amount) const;
    /// Items of which VIP players get more.
    static std::vector<int64_t> vipItems();
    static int64_t vipPercent(int64_t vip);

    int64_t gradeSum = 0; // of the heroes
    // In percent:
    int64_t baseShare = 100; // part of the base prizes, by the number of heroes
    int64_t gradeBonus = 0;
    int64_t vipBonus = 0;
};
