#pragma once
#include "app/manager/constants/prizes.h"
#include "message/common.pb.h"

/// So many of a thing, as lists of prizes, letters and costs hold it.
inline msg::ClientPrizeEntry makePrize(int64_t entry, int64_t amount, int64_t category = TYPE_ITEM)
{
    msg::ClientPrizeEntry prize;
    prize.set_category(category);
    prize.set_refer(entry);
    prize.set_amount(amount);
    return prize;
}
