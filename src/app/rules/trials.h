#pragma once

inline constexpr int64_t TRIAL_WON = 100; // percent of a difficulty
