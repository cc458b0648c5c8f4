#pragma once
#include <cstdint>

// Rules of the guild war that client and server share.

/// On the days of the score match there are no challenges before this time.
inline constexpr int64_t WAR_OPENS = 9 * 3600; // seconds of the day

inline constexpr size_t WAR_LAMPS = 8; // members who fight for a guild in a match, one for each lamp

enum class WarState : int64_t { OffSeason, ScoreMatch, Preparation, Knockout };
