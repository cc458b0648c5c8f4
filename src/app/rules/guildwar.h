#pragma once
#include "message/guildwar.pb.h"
#include <cstdint>

// Rules of the guild war that client and server share.

/// On the days of the score match there are no challenges before this time.
inline constexpr int64_t WAR_OPENS = 9 * 3600; // seconds of the day

inline constexpr size_t WAR_LAMPS = 8; // members who fight for a guild in a match, one for each lamp

/// Whether the left guild has won a finished match. The last fight decides; where there was none, one guild had no
/// fighters, and the other one wins.
inline bool hasLeftWon(const msg::GvgMatch& match)
{
    int fights = match.left_wins_size();
    return fights ? match.left_wins(fights - 1) : match.left_team_size() >= match.right_team_size();
}

enum class WarState : int64_t { OffSeason, ScoreMatch, KnockoutPreparation, Knockout };
