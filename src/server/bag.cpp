#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/rules/amounts.h"
#include "app/rules/composing.h"
#include "app/rules/protocol.h"
#include "message/bag.pb.h"
#include "message/dragonsoul.pb.h"
#include "message/hero.pb.h"
#include "message/player.pb.h"
#include "message/store.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/mail.h"
#include "server/prices.h"
#include "server/refusals.h"
#include "table/dragonsoul.pb.h"
#include "table/items.pb.h"
#include "table/player.pb.h"
#include "vz/at.h"
#include "vz/ranges.h"

namespace server {

namespace {

bool isValidAmount(int64_t amount)
{
    return amount >= 1 && amount <= MAX_AT_ONCE;
}

int64_t restoredItem(int64_t pellet)
{
    switch (pellet) {
    case ITEM_ENERGY_PELLET_ENTRY:
        return ITEM_ENERGY_ENTRY;
    case ITEM_VITALITY_PELLET_ENTRY:
        return ITEM_VITALITY_ENTRY;
    case ITEM_EXPLORE_ACTION_PAPER:
        return ITEM_EXPLORE_ACTION;
    case ITEM_EXPLORE_FIGHT_PAPER:
        return ITEM_EXPLORE_FIGHT;
    default:
        return 0;
    }
}

/// What one item becomes when it is used: pellets restore something, star items fall apart into star stones.
Price yieldOf(const table::ItemInfo& item)
{
    if (item.class_() == STAR_ITEM && item.arg_size() > 1)
        return {item.arg(0), item.arg(1)};
    return {restoredItem(item.entry()), vz::at(item.arg(), 0)};
}

/// The frame for the portrait that an item unlocks, or 0.
int64_t frameOf(int64_t item)
{
    for (auto& frame : tables().getTable<table::FrameInfo>())
        if (frame.active_item() == item)
            return frame.entry();
    return 0;
}

bool hasFrame(Player& player, int64_t frame)
{
    return vz::contains(player.state.get<msg::QueryAvatarRes>().frames(), frame, &msg::AvatarFrameRecord::frame_entry);
}

/// What a box drops; 0 for other items, and when the box doesn't contain what the player has chosen.
int64_t dropOf(const table::ItemInfo& item, const msg::InventoryUseReq& request)
{
    int64_t argument = vz::at(item.arg(), 0);
    if (item.class_() == ITEM_CLASS_PARCEL)
        return argument;
    if (item.class_() != ITEM_CLASS_CHOICE)
        return 0;
    auto choices = tables().getDropSelectInfoByRefer(argument);
    int64_t choice = request.args().empty() ? -1 : request.args(0);
    if (choice < 0 || choice >= std::ssize(choices))
        return 0;
    return choices[static_cast<size_t>(choice)].drop_id();
}

/// An item turns into something else, unlocks a frame, or drops prizes.
int use(Player& player, const msg::InventoryUseReq& request, msg::InventoryUseRes& reply)
{
    auto item = tables().getItemInfoByEntry(request.entry());
    int64_t amount = request.amount();
    if (!item || !isValidAmount(amount))
        return proto::NOT_FOUND;
    if (item->required_level() > player.level())
        return proto::LEVEL_TOO_LOW;
    Price gain = yieldOf(*item);
    gain.amount *= amount;
    int64_t frame = frameOf(request.entry()), drop = dropOf(*item, request);
    bool doesSomething = gain.item || frame || drop;
    if (!doesSomething)
        return proto::NOT_FOUND;
    if (frame && hasFrame(player, frame))
        return proto::ALREADY_DONE;
    if (gain.item && !fits(player, gain))
        return proto::LIMIT_REACHED;
    if (!player.pay({{request.entry(), amount}}))
        return proto::NOT_ENOUGH;

    reply.set_entry(request.entry());
    if (gain.item)
        player.give(TYPE_ITEM, gain.item, gain.amount, reply.mutable_prizes());
    if (frame) // once, however many of the item are used
        player.state.change<msg::QueryAvatarRes>().add_frames()->set_frame_entry(frame);
    if (drop) {
        Prizes prizes;
        for (int64_t i = 0; i < amount; i++)
            prizes.MergeFrom(roll(player.server, drop, player.level()));
        giveOrMail(player, FUNCTION_BAG, prizes);
        reply.mutable_prizes()->MergeFrom(prizes);
    }
    return 0;
}

int sell(Player& player, const msg::InventorySellReq& request, msg::InventorySellRes& reply)
{
    auto item = tables().getItemInfoByEntry(request.entry());
    if (!item || item->price() <= 0 || !isValidAmount(request.amount())) // without a price it can't be sold
        return proto::NOT_FOUND;
    int64_t gold = item->price() * request.amount();
    if (!fits(player, {ITEM_GOLD_ENTRY, gold}))
        return NO_ROOM;
    if (!player.pay({{request.entry(), request.amount()}}))
        return proto::NOT_ENOUGH;
    player.add(ITEM_GOLD_ENTRY, gold);
    reply.set_entry(request.entry());
    reply.set_amount(request.amount());
    return 0;
}

/// Makes an item out of its material, which may have to be made first.
bool compose(Player& player, int64_t entry, int64_t amount)
{
    auto recipe = tables().getItemCompose(entry);
    auto material = recipe ? materialOf(*recipe) : Material();
    if (material.amount <= 0) // there is no recipe
        return false;
    int64_t needed = material.amount * amount, missing = needed - player.amount(material.item);
    if (missing > 0 && !compose(player, material.item, missing))
        return false;
    if (!player.pay({{material.item, needed}}))
        return false;
    player.add(entry, amount);
    return true;
}

int make(Player& player, const msg::InventoryComposeReq& request, msg::InventoryComposeRes& reply)
{
    if (!isValidAmount(request.amount()) || !tables().getItemCompose(request.item()))
        return proto::NOT_FOUND;
    if (!compose(player, request.item(), request.amount()))
        return proto::NOT_ENOUGH;
    reply.set_item(request.item());
    reply.set_amount(request.amount());
    return 0;
}

/// Soul stones fall apart into rebirth stones.
int convertStones(Player& player, const msg::HeroStoneResolveReq& request, msg::HeroStoneResolveRes& reply)
{
    std::vector<Price> stones;
    int64_t gain = 0;
    if (request.stone_entry_size() != request.store_amount_size())
        return proto::NOT_FOUND;
    for (int i = 0; i < request.stone_entry_size(); i++) {
        auto stone = tables().getItemInfoByEntry(request.stone_entry(i));
        bool isStone = stone && stone->class_() == GHOST_ITEM && stone->arg_size() && stone->arg(0) > 0;
        if (!isStone || !isValidAmount(request.store_amount(i)))
            return proto::NOT_FOUND;
        stones.push_back({stone->entry(), request.store_amount(i)});
        gain += stone->arg(0) * request.store_amount(i);
    }
    if (!player.pay(stones))
        return proto::NOT_ENOUGH;
    player.add(ITEM_REBORN_STONE, gain);
    reply.set_amount(gain);
    return 0;
}

int makeCrystal(Player& player, const msg::DragonCrystalComposeReq& request, msg::DragonCrystalComposeRes&)
{
    auto crystal = tables().getDragonCrystalInfoByEntry(request.entry());
    if (!crystal || crystal->compose_item_num() <= 0 || !isValidAmount(request.amount()))
        return proto::NOT_FOUND;
    if (!player.pay({{crystal->compose_item_id(), crystal->compose_item_num() * request.amount()}}))
        return proto::NOT_ENOUGH;
    player.give(TYPE_DRAGON_CRYSTAL, request.entry(), request.amount());
    return 0;
}

/// Exchanges gold diamonds for the same number of diamonds.
int exchangeDiamonds(Player& player, const msg::GoldDiamondBuyDiamondReq& request, msg::GoldDiamondBuyDiamondRes&)
{
    int64_t amount = request.gold_diamond();
    if (!isValidAmount(amount) || !player.pay({{ITEM_GOLD_DIAMOND_ENTRY, amount}}))
        return proto::NOT_ENOUGH;
    player.add(ITEM_DIAMOND_ENTRY, amount);
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    on<msg::HeroStoneResolveReq>(convertStones);
    on<msg::DragonCrystalComposeReq>(makeCrystal);
    on<msg::GoldDiamondBuyDiamondReq>(exchangeDiamonds);
    on<msg::InventoryUseReq>(use);
    on<msg::InventorySellReq>(sell);
    on<msg::InventoryComposeReq>(make);
});

}

}
