#pragma once

namespace server {

/// Why the server refuses, where it can say more than `proto::E` does. Each is the number of its text.
enum Refusal : int {
    NO_SUCH_TRAVELLER = 1459,
    GIANT_FELL = 3144,
    GIANT_LEFT = 3145,
    CLOSED_NOW = 4474,
    FRIENDS_FULL = 14131,
    NO_SUCH_CODE,
    CODE_USED,
    GUILD_FULL,
    TOO_MANY_APPLICATIONS,
    POST_TAKEN,
    NO_GUILD_TO_JOIN,
    HE_HAS_ALL_WICKS,
    GAVE_ENOUGH_TODAY,
    GRABBED_ENOUGH_TODAY,
    PIECE_IS_GONE,
    GOODS_CHANGED,
    TALKS_TOO_FAST,
    SIGN_UP_OVER,
    BOUT_OVER,
    TEAMS_NOT_FULL,
    SERVER_TOO_OLD, // for what the client asks for
    STRANGE_LETTERS,
    ALREADY_SHARED,
    ALREADY_DELIVERED,
    ENDED_TODAY = 48131,
    RESTS_UNTIL_MONDAY = 48917,
    POINT_JUST_TAKEN = 9504327,
    MINE_JUST_CHANGED = 9504330,
    STILL_HOLDS_A_POINT = 9504333,
    MINE_SLEEPS = 9504382,
    BOTH_TEAMS_AWAY = 9504452,
    RESTS_A_DAY = 91200105,
    NO_SUCH_NUMBER = 91100643,
};

}
