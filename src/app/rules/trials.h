#pragma once
#include "message/trials.pb.h"

// Rules of the daily trials that client and server share.

inline constexpr int64_t TRIAL_KINDS = 4; // they count from 1
inline constexpr int64_t TRIAL_WON = 100; // percent of a difficulty

/// Whether the player has ever won a trial on this difficulty.
inline bool hasWonTrial(const msg::TrialRecord& record, int64_t difficulty)
{
    return difficulty < record.difficulty() || (difficulty == record.difficulty() && record.progress() >= TRIAL_WON);
}
