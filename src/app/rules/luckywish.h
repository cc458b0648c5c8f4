#pragma once
#include "message/activity.pb.h"
#include "vz/zip.h"

// Rules of the daily guess that client and server share.

inline constexpr int WISHES_UNTIL = 23 * 3600; // seconds of the day, before the draw
inline constexpr int WISH_HEROES = 3;

/// How many of yesterday's guesses were right.
inline int rightGuesses(const msg::LotteryQueryRes& wish)
{
    int count = 0;
    for (auto [guessed, drawn] : vz::zip(wish.yesterday_numbers(), wish.winning_numbers()))
        count += guessed == drawn;
    return count;
}
