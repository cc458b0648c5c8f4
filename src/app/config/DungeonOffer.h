#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

/// What a pedlar in the dungeon sells for a purchase of that number, from 1.
struct DungeonOffer
{
    int64_t min_times = 0, max_times = 0; // the purchases that it covers
    int64_t category = 0, item_id = 0;
    int64_t min_num = 0, max_num = 0; // how many there will be
    int64_t cost_num = 0;             // diamonds
    double discount = 0;              // 2.5 is a quarter of the price; 0: none is shown

    /// Nothing when the pedlar has sold all. `range` is the step's column.
    static std::optional<DungeonOffer> find(std::string_view range, int64_t purchase);
};
