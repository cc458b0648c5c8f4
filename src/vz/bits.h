#pragma once
#include <cstdint>

namespace vz {

/// Whether the bit at a position is set. Positions count from 1; 0 is never set. Messages store such masks as int64.
constexpr bool hasBit(int64_t mask, int64_t position)
{
    return position >= 1 && position <= 64 && (static_cast<uint64_t>(mask) >> (position - 1) & 1);
}
constexpr int64_t withBit(int64_t mask, int64_t position)
{
    return position >= 1 && position <= 64
               ? static_cast<int64_t>(static_cast<uint64_t>(mask) | uint64_t{1} << (position - 1))
               : mask;
}

}
