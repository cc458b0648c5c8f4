#pragma once
#include "message/activity.pb.h"
#include <algorithm>

// What screen and server both know of the daily guess.

inline constexpr int WISHES_UNTIL = 23 * 3600; // seconds of the day, before the draw
inline constexpr int WISH_HEROES = 3;

/// How many of yesterday's guesses were right.
inline int rightGuesses(const msg::LotteryQueryRes& wish)
{
    int count = 0;
    for (int i = 0; i < std::min(wish.yesterday_numbers_size(), wish.winning_numbers_size()); i++)
        count += wish.yesterday_numbers(i) == wish.winning_numbers(i);
    return count;
}
