#pragma once
#include <cstdint>

// The guild war, as both sides know it.

/// On the days of the score match nobody is challenged before.
inline constexpr int64_t WAR_OPENS = 9 * 3600; // seconds of the day

inline constexpr size_t WAR_LAMPS = 8; // members who fight for a guild in a match, each by his lamp

enum class WarState : int64_t { OffSeason, ScoreMatch, Preparation, Knockout };
