#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

/// The offer of a pedlar in the dungeon for the n-th purchase, from 1.
struct DungeonOffer
{
    int64_t min_times = 0, max_times = 0; // the purchases for which it is valid
    int64_t category = 0, item_id = 0;
    int64_t min_num = 0, max_num = 0; // the range of the amount
    int64_t cost_num = 0;             // diamonds
    double discount = 0;              // 2.5 is a quarter of the price; 0: none is shown

    /// Empty when the pedlar has nothing left. `range` is the value of the step's column.
    static std::optional<DungeonOffer> find(std::string_view range, int64_t purchase);
};
