#pragma once
#include "app/manager/constants/prizes.h"
#include "message/common.pb.h"

/// An entry for lists of prizes, mails and costs.
inline msg::ClientPrizeEntry makePrize(int64_t entry, int64_t amount, int64_t category = TYPE_ITEM)
{
    msg::ClientPrizeEntry prize;
    prize.set_category(category);
    prize.set_refer(entry);
    prize.set_amount(amount);
    return prize;
}
