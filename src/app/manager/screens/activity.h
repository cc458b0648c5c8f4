#pragma once
#include "vz/Screens.h"

struct ActivityPage
{
    int type = 0;            // 1 welfare, else activities
    int64_t activity_id = 0; // or the function whose page it is
    int64_t funId = 0;
};
inline constexpr vz::Screen<ActivityPage> ACTIVITY_VIEW{"ActivityView"};

// Pages of the hubs for activities, made by their names. Each is a node of this size; the hub puts it into its window
// and takes it out again.
inline constexpr vz::Size HUB_PAGE{892, 514};

/// Gold for diamonds, with boxes for who buys often. Raises POINT_GOLD_SUCESS; the hub lets the coins fly.
inline constexpr vz::Screen<> ACTIVITY_GOLD_PANEL{"ActivityGoldPanel"};
inline constexpr vz::Screen<> ACTIVITY_MONTH_CARD{"ActivityMonthCard"};
inline constexpr vz::Screen<> GIFT_PACKAGE_PANEL{"GiftPackagePanel"};
