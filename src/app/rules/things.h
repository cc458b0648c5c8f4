#pragma once
#include "app/config/Setting.h"
#include "app/manager/constants/prizes.h"
#include "message/common.pb.h"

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

/// Whatever is won, bought or given, on its way to the player.
using Prizes = std::vector<msg::ClientPrizeEntry>;
/// A message's list of them, whatever its name.
inline Prizes prizesOf(const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& list)
{
    return {list.begin(), list.end()};
}
/// The prizes of any reply that has some.
template<class Reply>
auto prizesOf(const Reply& reply) -> decltype(prizesOf(reply.prizes()))
{
    return prizesOf(reply.prizes());
}
/// Triples of a setting: kind, thing, amount.
Prizes prizesOf(const Setting& setting, int64_t times = 1);

std::string spellPicture(const table::SpellInfo& spell);
/// One of a spell's descriptions, with its numbers; the first grows with the level.
std::string spellText(const table::SpellInfo& spell, int64_t description, int64_t level = 0);
