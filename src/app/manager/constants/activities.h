#pragma once

/// The server's kinds of activity, `ac_type`.
namespace activity_type {
enum Kind : int {
    AC_SHAKE_DIAMOND = 1,
    AC_N_ACTIVITY = 2, // multiple drops
    AC_EXCHANGE = 3,
    AC_TASK = 4,
    AC_DISCOUNT = 5,
    AC_TURNTABLE = 6,
    AC_SHENJIANG = 7, // heroes for a limited time
    AC_HAPPYBUY = 8,
    AC_LONGJING = 9, // dragon crystals for a limited time
};
}

/// Tabs of the activity hub.
namespace ACTIVITY_ID {
enum Tab : int {
    GOLD = 1,
    CHECKIN,
    ENERGY,
    LOGIN_AWARD,
    FUND,
    PARADISEBOX,
    NORLEVEL,
    ELILEVEL,
    TRANSPORT,
    TEAM,
    TRIALSDROP,
    ARENAPOINTS,
    RECHARGE,
    MONTHCARD,
    LUCKWISH,
    HONOR_SIGN,
    ZZ_SIGN,
    GIFTPACKAGE,
    LOGIN_AWARD2,
    RESOURCE_REGAIN,
};
}

/// The check-in of a day. A signed one can be signed once more when the player's VIP level comes to multiply its prize.
/// A complete one can't.
enum Checkin : int { CHECKIN_OPEN, CHECKIN_SIGNED, CHECKIN_COMPLETE };
/// A box for the points of paid gifts.
enum HonorBox : int { HONOR_BOX_SHUT, HONOR_BOX_READY, HONOR_BOX_CLAIMED };
/// A day of the accumulated login.
enum LoginDay : int { LOGIN_TO_COME = 1, LOGIN_CLAIMABLE, LOGIN_CLAIMED };

/// Sources whose drops are multiplied
enum MultipleDrop : int {
    ACTIVITY_PARADISEBOX = 1,
    ACTIVITY_NORLEVEL,
    ACTIVITY_ELILEVEL,
    ACTIVITY_TRANSPORT,
    ACTIVITY_TEAM,
    ACTIVITY_TRIALSDROP,
    ACTIVITY_ARENAPOINTS,
};

/// The hub that shows an activity. 3 is the hub of returning players.
enum ActivityPlace : int { ACTIVITY_POS_NORMAL = 1, ACTIVITY_POS_FESTIVAL = 2 };

/// The type of tasks that count today's payments.
inline constexpr int ACTIVITY_TASK_RECHARGE_ACCUMULATE_DAILY = 2;
inline constexpr const char* N_ACTIVITY_FLAG = "nActivityFlag";

/// Temporary bonuses of exploration: half the cost, or double points.
enum ExploreBonus : int { EXPLORE_HALF_TIME = 1, EXPLORE_DOUBLE_SCORE_TIME = 2 };

/// Where players meet a creature of the bestiary.
enum PokedexSource : int { LINE_NUM = 61, PARADISE_NUM = 100, GVE_NUM = 204 };

/// Escorted goods.
enum TransportGoods : int { TRANSPORT_CATALOG_GOLD = 0, TRANSPORT_CATALOG_AGENTIA = 1, TRANSPORT_AGENTIA = 101 };

/// The draw whose pool isn't shown.
inline constexpr int MYSTERY_ENTRY = 3000;
