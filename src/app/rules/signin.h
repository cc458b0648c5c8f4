#pragma once
#include "app/rules/prizeboxes.h"

// Honour gifts come with the payment for certain products. They bring points, which open boxes every week.

struct HonorGift
{
    int64_t product; // its place on the recharge screen, from 1
    int64_t points;
    int64_t content; // the row of `honor_signin_drop` from which the server draws it
    int64_t timesADay;
};

/// The gifts and boxes for players of that level.
std::vector<HonorGift> honorGifts(int64_t level);
std::vector<PrizeBox> honorBoxes(int64_t level);
