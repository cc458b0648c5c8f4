#pragma once
#include "vz/zip.h"
#include <cstdint>
#include <map>

/// Bonuses by attribute class.
using AttributeBonuses = std::map<int64_t, double>;

/// Adds the bonuses of a table's row, or of a record. One list has their classes, 0 for none, the other their values.
void addBonuses(AttributeBonuses& bonuses, const auto& classes, const auto& values, double factor = 1)
{
    for (auto [kind, value] : vz::zip(classes, values))
        if (kind)
            bonuses[kind] += static_cast<double>(value) * factor;
}

/// The attribute that a bonus of this class raises. A class is the attribute's id times 1000, plus the kind of bonus.
constexpr int64_t attributeOfClass(int64_t bonusClass)
{
    return bonusClass / 1000;
}
