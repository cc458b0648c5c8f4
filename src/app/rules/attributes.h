#pragma once
#include <cstdint>

/// The attribute that a bonus of this class raises. A class is the attribute's id times 1000, plus the kind of bonus.
constexpr int64_t attributeOfClass(int64_t bonusClass)
{
    return bonusClass / 1000;
}
