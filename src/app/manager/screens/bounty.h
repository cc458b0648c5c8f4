/*
 * Declares the bounty screen, which takes the rankings' state from before a duel.
 */
#pragma once
#include "app/manager/screens/rankings.h"

inline constexpr vz::Screen<RankingReturn> BOUNTY_VIEW{"BountyView"};
