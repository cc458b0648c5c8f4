#pragma once

/// Steps of the tutorial: the last one of the first fight, after which the town opens, and one that never plays.
inline constexpr int GUIDE_FORCE_START = 9060;
inline constexpr int GUIDE_FORCE_END = 999999;
/// At this step the relic screen selects this relic.
inline constexpr int RH_LEFT_PANEL_GUIDE_ID = 24030;
inline constexpr int RH_LEFT_PANEL_GUIDE_ENTRY = 1;

inline constexpr int GUIDE_ZORDER = 10000;
/// The storage key, for each role, of the supplementary steps that were played.
inline constexpr const char* STORAGE_GUIDE_SUPPLE_KEY = "GUIDE_SUPPLE";
