#pragma once
#include "app/manager/screens/rankings.h"

/// The lesson to look at, 0 for today's, and the rankings that were open over it before a duel.
inline constexpr vz::Screen<int64_t, RankingReturn> GVE_VIEW{"GveView"};

/// The guild's older activities, and its boss among them. Only the developers' tools still lead there.
inline constexpr vz::Screen<> GUILD_LIST_VIEW{"GuildListView"};
inline constexpr vz::Screen<> GUILD_GVE_VIEW{"GuildGVEView"};
