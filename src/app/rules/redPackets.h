#pragma once
#include "table/guild.pb.h"
#include <algorithm>
#include <cmath>

/// The value of a red packet at a guild's level. A member's own packet is never worth more than a part of what it cost,
/// as the giver gets a prize for it: otherwise friends could get rich by giving packets to each other.
inline int64_t packetValue(const table::GuildRedPacketsInfo& kind, const table::GuildLevelInfo* level)
{
    constexpr double PART = .6;
    double value = static_cast<double>(kind.red_packet_value()) * (level ? level->redpacket_value_scale() : 1);
    return std::llround(kind.cost() > 0 ? std::min(value, PART * static_cast<double>(kind.cost())) : value);
}

/// Each member's share of one of the guild's own packets. All shares are equal.
inline int64_t welfareShare(const table::GuildRedPacketsInfo& kind, const table::GuildLevelInfo* level)
{
    int64_t shares = std::max<int64_t>(1, level ? level->redpacket_num() : 1);
    return std::max<int64_t>(1,
                             std::llround(static_cast<double>(packetValue(kind, level)) / static_cast<double>(shares)));
}
