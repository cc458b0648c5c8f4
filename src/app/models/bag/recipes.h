#pragma once
#include <cstdint>

/// What can be made of several pieces of one material.
struct Recipe
{
    int64_t target = 0; // 0: nothing can be made
    int64_t cost = 0;   // materials for one
    bool isCrystal = false;

    /// How many can be made.
    int64_t times(int64_t materials) const { return cost > 0 ? materials / cost : 0; }
};

Recipe recipeFor(int64_t material);
