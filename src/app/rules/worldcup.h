#pragma once
#include <cstdint>

/// How a bet on a match has ended.
enum BetState : int64_t { BET_OPEN, BET_WON, BET_LOST };
