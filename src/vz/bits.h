#pragma once
#include <cstdint>

namespace vz {

/// Whether the bit of a position is set; positions count from 1, and 0 has none.
constexpr bool hasBit(uint64_t mask, int64_t position)
{
    return position >= 1 && position <= 64 && (mask >> (position - 1) & 1);
}
constexpr uint64_t withBit(uint64_t mask, int64_t position)
{
    return position >= 1 && position <= 64 ? mask | uint64_t{1} << (position - 1) : mask;
}

}
