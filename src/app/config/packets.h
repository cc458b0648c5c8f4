#pragma once
#include "table/guild.pb.h"
#include <algorithm>
#include <cmath>

/// What a red packet holds in a guild of that level. A member's own never holds more than he has paid for it, or
/// friends would grow rich by giving to each other.
inline int64_t packetValue(const table::GuildRedPacketsInfo& kind, const table::GuildLevelInfo* level)
{
    auto value =
        std::llround(static_cast<double>(kind.red_packet_value()) * (level ? level->redpacket_value_scale() : 1));
    return kind.cost() > 0 ? std::min<int64_t>(value, kind.cost()) : value;
}

/// Every member's share of one of the guild's own packets: all get the same.
inline int64_t welfareShare(const table::GuildRedPacketsInfo& kind, const table::GuildLevelInfo* level)
{
    int64_t shares = std::max<int64_t>(1, level ? level->redpacket_num() : 1);
    return std::max<int64_t>(1,
                             std::llround(static_cast<double>(packetValue(kind, level)) / static_cast<double>(shares)));
}
