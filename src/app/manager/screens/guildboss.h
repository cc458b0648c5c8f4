#pragma once
#include "app/manager/screens/rankings.h"

/// Takes the chapter to show, 0 for today's, and the rankings that were open above it before a duel.
inline constexpr vz::Screen<int64_t, RankingReturn> GVE_VIEW{"GveView"};

/// Older versions of the guild's activities and of its boss. Only the developers' tools still open them.
inline constexpr vz::Screen<> GUILD_LIST_VIEW{"GuildListView"};
inline constexpr vz::Screen<> GUILD_GVE_VIEW{"GuildGVEView"};
