#pragma once
#include <cstdint>

/// Settings with the hours of higher prizes: [["12:00", "14:00"], ["20:00", "22:00"]].
inline constexpr const char *TEAM_BONUS_HOURS = "TEAMSTAGE_INCREASE_TIME",
                            *ESCORT_BONUS_HOURS = "TRANSPORT_INCREASE_TIME";

/// Whether the time lies in the hours of one of these settings.
bool isBonusNow(const char* hours, int64_t serverTime);
