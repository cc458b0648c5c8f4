#pragma once
#include "vz/Screens.h"

/// The value of `ActivityPage::type` for the welfare hub.
inline constexpr int WELFARE_HUB = 1;

struct ActivityPage
{
    int type = 0;            // WELFARE_HUB, else the hub of activities
    int64_t activity_id = 0; // or the function of a page
    int64_t funId = 0;
};
inline constexpr vz::Screen<ActivityPage> ACTIVITY_VIEW{"ActivityView"};

// Pages of the activity hubs, created by name. Each is a node of this size. The hub puts it into its window and removes
// it again.
inline constexpr vz::Size HUB_PAGE{892, 514};

/// Sells gold for diamonds, with extra boxes for frequent buyers. Sends POINT_GOLD_SUCESS, on which the hub shows
/// flying coins.
inline constexpr vz::Screen<> ACTIVITY_GOLD_PANEL{"ActivityGoldPanel"};
inline constexpr vz::Screen<> ACTIVITY_MONTH_CARD{"ActivityMonthCard"};
inline constexpr vz::Screen<> GIFT_PACKAGE_PANEL{"GiftPackagePanel"};
