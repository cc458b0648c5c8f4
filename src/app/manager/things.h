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

namespace table {
class SpellInfo;
}

Thing thingOf(int64_t entry, int64_t category = TYPE_ITEM);
inline Thing thingOf(const msg::ClientPrizeEntry& prize)
{
    return thingOf(prize.refer(), prize.category());
}

std::string spellPicture(const table::SpellInfo& spell);
/// One of a spell's descriptions, with its numbers; the first grows with the level.
std::string spellText(const table::SpellInfo& spell, int64_t description, int64_t level = 0);
