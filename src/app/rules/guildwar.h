#pragma once
#include <cstdint>

// The guild war, as both sides know it.

/// On the days of the score match nobody is challenged before.
inline constexpr int64_t WAR_OPENS = 9 * 3600; // seconds of the day

enum class WarState : int64_t { OffSeason, ScoreMatch, Preparation, Knockout };
