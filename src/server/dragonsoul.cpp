#include "app/rules/dragonsoul.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/rules/protocol.h"
#include "message/dragonsoul.pb.h"
#include "server/Feature.h"
#include "server/prices.h"
#include "table/dragonsoul.pb.h"
#include "table/items.pb.h"

namespace server {

namespace {

// --- the four souls of the old lamp dragon

auto& souls(Player& player)
{
    return *player.state.change<msg::QueryMyselfRes>().mutable_info();
}

void createSouls(Player& player)
{
    for (int entry = souls(player).size() + 1; entry <= SOULS; entry++) {
        auto& soul = *souls(player).Add();
        soul.set_entry(entry);
        for (int pos = 0; pos < SOUL_HOLES; pos++)
            soul.add_hole_info()->set_pos(pos);
    }
}

msg::DragonSoulRecord* soulOf(Player& player, int64_t entry)
{
    auto found = std::ranges::find(souls(player), entry, &msg::DragonSoulRecord::entry);
    return found == souls(player).end() ? nullptr : &*found;
}

int querySouls(Player& player, const msg::DragonSoulQueryReq&, msg::DragonSoulQueryRes& reply)
{
    *reply.mutable_info() = souls(player);
    return 0;
}

/// The holes are filled one after the other, each with an item of its own.
int fillHole(Player& player, const msg::DragonSoulSetReq& request, msg::DragonSoulSetRes& reply)
{
    auto soul = soulOf(player, request.entry());
    auto hole = soul ? nextHole(*soul) : std::nullopt;
    if (!hole || *hole != request.pos())
        return proto::NOT_FOUND;
    // `nextHole` has found the hole in this row, so there is one.
    auto row = tables().getDragonSoulInfoByLevel(soul->entry(), soul->dragon_soul_level());
    if (!player.pay({{row->cost_item_id(*hole), row->cost_item_num(*hole)}}))
        return proto::NOT_ENOUGH;
    soul->mutable_hole_info(*hole)->set_item_id(row->cost_item_id(*hole));
    *reply.mutable_info() = souls(player);
    return 0;
}

/// When all holes are full, the soul rises to its next level, and they are empty again.
int awaken(Player& player, const msg::DragonSoulUpgradeReq& request, msg::DragonSoulUpgradeRes& reply)
{
    auto soul = soulOf(player, request.entry());
    if (!soul || nextHole(*soul))
        return proto::NOT_FOUND;
    auto row = tables().getDragonSoulUpgradeInfoByLevel(soul->entry(), soul->dragon_soul_level());
    if (!row || soul->dragon_soul_level() >= tables().getDragonSoulMaxLevel(soul->entry()) ||
        row->require_level() > player.level())
        return proto::LIMIT_REACHED;
    if (!player.pay(pricesIn(row->cost_item())))
        return proto::NOT_ENOUGH;
    soul->set_dragon_soul_level(soul->dragon_soul_level() + 1);
    for (auto& hole : *soul->mutable_hole_info())
        hole.set_item_id(0);
    *reply.mutable_info() = souls(player);
    return 0;
}

// --- the crystals

auto& crystals(Player& player)
{
    return *player.state.change<msg::QueryMyselfHeroRes>().mutable_dragon_crystal();
}

msg::DragonCrystalRecord* crystalOf(Player& player, int64_t id)
{
    auto found = std::ranges::find(crystals(player), id, &msg::DragonCrystalRecord::id);
    return found == crystals(player).end() ? nullptr : &*found;
}

/// The crystal that lies in a hole; null for an empty one. Also null for 0, the position of crystals outside the holes.
msg::DragonCrystalRecord* crystalIn(Player& player, int64_t hole)
{
    auto found = std::ranges::find(crystals(player), hole, &msg::DragonCrystalRecord::position);
    return hole == 0 || found == crystals(player).end() ? nullptr : &*found;
}

/// Writes the id of the crystal in each hole; 0 for an empty one.
void listCrystalsInHoles(Player& player, google::protobuf::RepeatedField<int64_t>& ids)
{
    for (int hole = 1; hole <= CRYSTAL_HOLES; hole++) {
        auto crystal = crystalIn(player, hole);
        ids.Add(crystal ? crystal->id() : 0);
    }
}

int queryCrystals(Player& player, const msg::DragonCrystalQueryReq&, msg::DragonCrystalQueryRes& reply)
{
    listCrystalsInHoles(player, *reply.mutable_info());
    reply.set_level(player.level()); // by which the client shows how many holes are open
    return 0;
}

int setCrystal(Player& player, const msg::DragonCrystalSetReq& request, msg::DragonCrystalSetRes& reply)
{
    auto crystal = crystalOf(player, request.id());
    bool isFree = request.position() >= 1 && request.position() <= crystalHoles(player.level()).open &&
                  !crystalIn(player, request.position());
    if (!crystal || crystal->position() || !isFree)
        return proto::NOT_FOUND;
    crystal->set_position(request.position());
    listCrystalsInHoles(player, *reply.mutable_info());
    return 0;
}

int replaceCrystal(Player& player, const msg::DragonCrystalReplaceReq& request, msg::DragonCrystalReplaceRes&)
{
    auto before = crystalIn(player, request.position()), now = crystalOf(player, request.id());
    if (!before || !now || now->position())
        return proto::NOT_FOUND;
    before->set_position(0);
    now->set_position(request.position());
    return 0;
}

int removeCrystal(Player& player, const msg::DragonCrystalRemoveReq& request, msg::DragonCrystalRemoveRes&)
{
    auto crystal = crystalIn(player, request.position());
    if (!crystal)
        return proto::NOT_FOUND;
    crystal->set_position(0);
    return 0;
}

/// Food that the crystal can't use stays in the bag.
int feedCrystal(Player& player, const msg::DragonCrystalLevelUpReq& request, msg::DragonCrystalLevelUpRes&)
{
    auto crystal = crystalOf(player, request.id());
    auto food = tables().getItemInfoByEntry(request.entry());
    if (!crystal || !food || food->class_() != DRAGON_EXP_ITEM || food->exp() <= 0 || request.amount() <= 0)
        return proto::NOT_FOUND;
    int64_t wanted = (experienceRoom(*crystal, player.level()) + food->exp() - 1) / food->exp(); // rounded up
    int64_t amount = std::min(request.amount(), wanted);
    if (!amount)
        return proto::LIMIT_REACHED;
    if (!player.pay({{food->entry(), amount}}))
        return proto::NOT_ENOUGH;
    addExperience(*crystal, amount * food->exp());
    return 0;
}

/// Feeds the crystal's star some times at once, until its bar is full or the player's items are used up.
int fillStarBar(Player& player, msg::DragonCrystalRecord& crystal, const table::DragonCrystalStarUp& star,
                msg::DragonCrystalStarUpRes& reply)
{
    int64_t times = starFeedings(crystal, player.amount(star.level_up_item_id()));
    if (!times || !player.pay({{star.level_up_item_id(), times * star.level_up_item_num()}}))
        return proto::NOT_ENOUGH;
    crystal.set_star_exp(std::min(star.exp(), crystal.star_exp() + times * star.add_exp()));
    reply.set_times(times);
    return 0;
}

/// Fills the bar of the crystal's star. With a full bar, the next request raises the star.
int raiseStar(Player& player, const msg::DragonCrystalStarUpReq& request, msg::DragonCrystalStarUpRes& reply)
{
    auto crystal = crystalOf(player, request.id());
    auto now = crystal ? tables().getDragonCrystalStarUpInfoByEntry(crystal->entry(), crystal->star_level()) : nullptr;
    auto next = now ? tables().getDragonCrystalStarUpInfoByEntry(crystal->entry(), crystal->star_level() + 1) : nullptr;
    if (!next)
        return proto::NOT_FOUND;
    if (crystal->star_exp() < now->exp())
        return fillStarBar(player, *crystal, *now, reply);
    // A star's row has the crystal's level that this star requires, but the price of the star after it.
    if (next->required_level() > crystal->level())
        return proto::LIMIT_REACHED;
    if (!player.pay(pricesIn(now->star_up_item_id(), now->star_up_item_num())))
        return proto::NOT_ENOUGH;
    crystal->set_star_level(crystal->star_level() + 1);
    crystal->set_star_exp(0);
    reply.set_times(0);
    return 0;
}

/// Crystals from older worlds have no level yet.
void upgradeOldCrystals(Player& player)
{
    for (auto& crystal : crystals(player))
        if (!crystal.level())
            crystal.set_level(1);
}

Feature feature(FUNCTION_DRAGON_SOUL, [] {
    at(Moment::SignedIn, createSouls);
    at(Moment::SignedIn, upgradeOldCrystals);
    on<msg::DragonSoulQueryReq>(querySouls);
    on<msg::DragonSoulSetReq>(fillHole);
    on<msg::DragonSoulUpgradeReq>(awaken);
    on<msg::DragonCrystalQueryReq>(queryCrystals);
    on<msg::DragonCrystalSetReq>(setCrystal);
    on<msg::DragonCrystalReplaceReq>(replaceCrystal);
    on<msg::DragonCrystalRemoveReq>(removeCrystal);
    on<msg::DragonCrystalLevelUpReq>(feedCrystal);
    on<msg::DragonCrystalStarUpReq>(raiseStar);
});

}

}
