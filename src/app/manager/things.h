#pragma once
#include "app/manager/constants/items.h"
#include "message/common.pb.h"
#include <string>

/// What every kind of prize has: items, heroes, artifacts, crystals, jewels, spirits.
struct Thing
{
    std::string name;
    int64_t quality = 1;
    std::string picture;
    std::string description;
};

Thing thingOf(int64_t entry, int64_t category = TYPE_ITEM);
inline Thing thingOf(const msg::ClientPrizeEntry& prize)
{
    return thingOf(prize.refer(), prize.category());
}
