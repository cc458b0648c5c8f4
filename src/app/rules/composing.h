#pragma once
#include "table/items.pb.h"
#include "vz/at.h"

/// What one piece of a composed item takes.
struct Material
{
    int64_t item = 0, amount = 0;

    /// How many pieces can be made of the `owned` material.
    int64_t makes(int64_t owned) const { return amount > 0 ? owned / amount : 0; }
};

/// Rows have room for more materials, but no recipe needs them.
inline Material materialOf(const table::ItemCompose& recipe)
{
    return {vz::at(recipe.material(), 0), vz::at(recipe.amount(), 0)};
}
