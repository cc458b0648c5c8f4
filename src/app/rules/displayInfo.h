#pragma once
#include "app/config/Setting.h"
#include "app/manager/constants/prizes.h"
#include "message/common.pb.h"

/// What all kinds of prizes have in common: items, heroes, artifacts, crystals, jewels, spirits.
struct DisplayInfo
{
    std::string name;
    int64_t quality = 1;
    std::string picture;
    std::string description;
};

namespace table {
class SpellInfo;
}

DisplayInfo displayInfo(int64_t entry, int64_t category = TYPE_ITEM);
inline DisplayInfo displayInfo(const msg::ClientPrizeEntry& prize)
{
    return displayInfo(prize.refer(), prize.category());
}

/// A list of prizes: anything that a player wins, buys or is given.
using Prizes = std::vector<msg::ClientPrizeEntry>;
/// From a message's list of prizes.
inline Prizes prizesOf(const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& list)
{
    return {list.begin(), list.end()};
}
/// From a reply with a field `prizes`.
template<class Reply>
auto prizesOf(const Reply& reply) -> decltype(prizesOf(reply.prizes()))
{
    return prizesOf(reply.prizes());
}
/// From triples of a setting: category, entry, amount.
Prizes prizesOf(const Setting& setting, int64_t times = 1);

std::string spellPicture(const table::SpellInfo& spell);
/// A description of a spell, with its numbers at that level.
std::string spellText(const table::SpellInfo& spell, int64_t description, int64_t level = 0);
