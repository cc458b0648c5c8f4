#include "app/rules/store.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/stores.h"
#include "app/rules/amounts.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/arena.pb.h"
#include "message/store.pb.h"
#include "message/tower.pb.h"
#include "save/explore.pb.h"
#include "save/pagoda.pb.h"
#include "save/save.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/access.h"
#include "server/changes.h"
#include "server/guild.h"
#include "server/prices.h"
#include "server/timeFields.h"
#include "table/stores.pb.h"
#include "vz/Text.h"
#include "vz/calendar.h"
#include "vz/zip.h"

namespace server {

namespace {

// --- the goods on a shelf

int64_t paidRefreshesADay(Player& player, const table::StoreInfo& store)
{
    constexpr int64_t UNLIMITED = 999;
    RefreshRule rule(store.refresh_rule());
    if (!rule.limit)
        return UNLIMITED;
    return rule.isLimitPrivilege ? player.privilege(static_cast<int>(rule.limit)) : rule.limit;
}

/// When the goods last changed by themselves.
int64_t lastChange(const table::StoreInfo& store, int64_t now)
{
    int64_t midnight = vz::startOfDay(now), last = midnight;
    for (auto& time : RefreshRule(store.refresh_rule()).times) {
        auto clock = vz::split(time, ":");
        if (clock.size() != 2)
            continue;
        double minutes = vz::toNumber(clock[0]).value_or(0) * 60 + vz::toNumber(clock[1]).value_or(0);
        if (int64_t moment = vz::momentOn(midnight, static_cast<int64_t>(minutes) * 60); moment <= now)
            last = std::max(last, moment);
    }
    return last;
}

/// Draws new goods by weight, nothing twice. When there is room for all of them, they keep the order of the rows.
void restock(Player& player, const table::StoreInfo& store, save::Shelf& shelf)
{
    shelf.clear_slots();
    shelf.set_filled(player.server.now());
    std::vector<const table::StoreGoodsInfo*> left;
    for (auto& goods : tables().getStoreInfoByStoreType(store.entry()))
        if (goods.weight() > 0)
            left.push_back(&goods);
    while (!left.empty() && shelf.slots_size() < store.goods_amount()) {
        auto goods = player.server.random.draw(left, &table::StoreGoodsInfo::weight);
        shelf.add_slots()->set_goods((*goods)->entry());
        left.erase(goods);
    }
    if (left.empty())
        std::sort(shelf.mutable_slots()->begin(), shelf.mutable_slots()->end(),
                  [](auto& a, auto& b) { return a.goods() < b.goods(); });
}

/// Whether the goods on the shelf are still those of the current period. They are saved by their numbers, which may
/// belong to goods of another store since an update: then they aren't fresh either.
bool isFresh(Player& player, const table::StoreInfo& store, const save::Shelf& shelf)
{
    return shelf.filled() >= lastChange(store, player.server.now()) &&
           std::ranges::all_of(shelf.slots(), [&](auto& slot) {
               auto goods = tables().getStoreGoodsInfo(slot.goods());
               return goods && goods->store() == store.entry();
           });
}

/// The player's shelf in a store, with new goods if it is time for them.
save::Shelf& freshShelf(Player& player, const table::StoreInfo& store)
{
    auto& shelf = (*player.state.change<save::Shelves>().mutable_stores())[store.entry()];
    if (shelf.filled() < vz::startOfDay(player.server.now()))
        shelf.set_paid(0); // refreshes of another day
    if (shelf.slots().empty() || !isFresh(player, store, shelf))
        restock(player, store, shelf);
    return shelf;
}

/// Fills in the fields that both replies with a store's goods have.
template<class Reply>
void describeShelf(Player& player, const table::StoreInfo& store, Reply& reply)
{
    auto& shelf = freshShelf(player, store);
    reply.set_store_entry(store.entry());
    for (int i = 0; i < shelf.slots_size(); i++) {
        auto& slot = *reply.add_result();
        slot.set_goods_idx(i + 1);
        slot.set_goods_entry(shelf.slots(i).goods());
        slot.set_sell_cnt(shelf.slots(i).sold());
    }
    auto tiers = Setting(store.refresh_cost()).pairs();
    reply.set_next_refresh_cost(tiers.empty() ? 0 : priceOfMore(tiers, shelf.paid(), 1));
    reply.set_rest_pay_refresh_times(std::max<int64_t>(0, paidRefreshesADay(player, store) - shelf.paid()));
}

// --- free refreshes

/// Two stores have free refreshes. How many the player has, and when the last one came, is in the statistics.
struct FreeRefreshes
{
    int store;
    int64_t (msg::RoleStats::*count)() const;
    void (msg::RoleStats::*setCount)(int64_t);
    int64_t (msg::RoleStats::*gainedAt)() const;
    void (msg::RoleStats::*setGainedAt)(int64_t);
};
constexpr FreeRefreshes FREE[]{
    {STORE_JIANG_HUN_ENTRY, &msg::RoleStats::soul_store_free_cnt, &msg::RoleStats::set_soul_store_free_cnt,
     &msg::RoleStats::last_soul_store_retime, &msg::RoleStats::set_last_soul_store_retime},
    {STORE_SHEN_HUN_ENTRY, &msg::RoleStats::star_store_free_cnt, &msg::RoleStats::set_star_store_free_cnt,
     &msg::RoleStats::last_star_store_retime, &msg::RoleStats::set_last_star_store_retime},
};

/// How many free refreshes a player gets from one time until just before another: one at midnight, and one after each
/// interval from then on. A day has a whole number of intervals, so this also fits the days after.
int64_t freeRefreshesBetween(int64_t from, int64_t to, int64_t interval)
{
    int64_t midnight = vz::startOfDay(from);
    // How many come from midnight until just before `time`. Rounds up, since the first comes at midnight itself.
    auto countBefore = [&](int64_t time) { return (time - midnight + interval - 1) / interval; };
    return countBefore(to) - countBefore(from);
}

/// Adds the free refreshes that have come since the last time, up to the most that a player can keep.
void gainFreeRefreshes(Player& player)
{
    int64_t now = player.server.now();
    for (auto& free : FREE) {
        auto store = tables().getStoreInfoByEntry(free.store);
        RefreshRule rule(store ? store->refresh_rule() : "");
        if (rule.freeInterval <= 0)
            continue;
        int64_t last = std::invoke(free.gainedAt, player.stats());
        // New players begin with all that they can keep.
        int64_t gained = last ? freeRefreshesBetween(last, now, rule.freeInterval) : rule.maxFree;
        if (gained <= 0)
            continue;
        int64_t count = std::min(rule.maxFree, std::invoke(free.count, player.stats()) + gained);
        std::invoke(free.setCount, player.changeStats(), count);
        std::invoke(free.setGainedAt, player.changeStats(), now);
    }
}

/// Uses up a free refresh of this store; false when the player has none.
bool takeFreeRefresh(Player& player, int64_t store)
{
    auto free = std::ranges::find(FREE, store, &FreeRefreshes::store);
    int64_t count = free == std::end(FREE) ? 0 : std::invoke(free->count, player.stats());
    if (count > 0)
        std::invoke(free->setCount, player.changeStats(), count - 1);
    return count > 0;
}

// --- prize stores. They also show what the player has reached

int64_t arenaRank(Player& player)
{
    return player.state.get<msg::ArenaEnterRes>().player().snapshot_rank();
}

int64_t awakeningDraws(Player& player)
{
    constexpr int64_t POOL = 4000; // of the awakening box, in `gacha_info`
    auto& drawn = player.state.get<save::Draws>().times();
    return drawn.contains(POOL) ? drawn.at(POOL) : 0;
}

int64_t towerFloor(Player& player)
{
    return player.state.get<msg::TowerQueryRes>().info().can_clean_fight_progress();
}

int64_t pagodaFloor(Player& player)
{
    return player.state.get<save::Pagoda>().best();
}

int64_t explorationSteps(Player& player)
{
    return player.state.get<save::Explorer>().steps();
}

/// A prize store, what it shows of the player, and its red dot.
struct PrizeStore
{
    int64_t entry;
    StoreArgument key; // by which the client finds the value
    int64_t (*reached)(Player&);
    proto::NOTIFY_RP dot;
};
constexpr PrizeStore PRIZE_STORES[]{
    {STORE_JING_JI_CHANG_REWARD_ENTRY, ARENA_RANK, arenaRank, proto::RED_ARENA_STORE},
    {STORE_QUENMARO_REWARD_ENTRY, PAGODA_FLOOR, pagodaFloor, proto::RED_PAGODA_STORE},
    {STORE_MI_JING_REWARD_ENTRY, EXPLORATION_STEPS, explorationSteps, proto::RED_RUIN_AWARD_STORE},
    {STORE_JUE_XING_REWARD_ENTRY, AWAKENING_DRAWS, awakeningDraws, proto::RED_AWAKEN_AWARD_STORE},
    {STORE_TOWER_REWARD_ENTRY, TOWER_FLOOR, towerFloor, proto::RED_TOWER_AWARD_STORE},
};

int64_t soldFrom(const save::Shelf& shelf, const table::StoreGoodsInfo& goods)
{
    auto slot = std::ranges::find(shelf.slots(), goods.entry(), &save::Shelf::Slot::goods);
    return slot == shelf.slots().end() ? 0 : slot->sold();
}

int64_t countAffordable(Player& player, const table::StoreInfo& store)
{
    static const save::Shelf RESTOCKED; // nothing has been bought from it yet
    auto& shelves = player.state.get<save::Shelves>().stores();
    auto found = shelves.find(store.entry());
    auto& shelf = found != shelves.end() && isFresh(player, store, found->second) ? found->second : RESTOCKED;
    return std::ranges::count_if(tables().getStoreInfoByStoreType(store.entry()), [&](auto& goods) {
        bool canPay = true;
        for (auto [item, price] : vz::zip(goods.price_item(), goods.price()))
            canPay &= player.amount(item) >= price;
        return canPay && (goods.limit() == 0 || soldFrom(shelf, goods) < goods.limit());
    });
}

/// The client turns off the dot of a store that the player has visited, until this number rises.
void updateRedDots(Player& player)
{
    for (auto& shop : PRIZE_STORES)
        if (auto store = tables().getStoreInfoByEntry(shop.entry))
            setRedDot(player.state, shop.dot, countAffordable(player, *store));
}

// --- requests

int query(Player& player, const msg::StoreQueryReq& request, msg::StoreQueryRes& reply)
{
    auto store = tables().getStoreInfoByEntry(request.store_entry());
    if (!store)
        return proto::NOT_FOUND;
    describeShelf(player, *store, reply);
    for (auto& shop : PRIZE_STORES) { // all of them: the client finds the one of this store by its key
        auto& arg = *reply.add_args();
        arg.set_key(shop.key);
        arg.set_arg(shop.reached(player));
    }
    return 0;
}

bool isOpen(Player& player, const table::StoreInfo& store)
{
    if (store.function_id() == FUNCTION_GUILD_STORE && !guildOf(player))
        return false;
    return hasLevelFor(player, store.function_id());
}

/// Puts new goods on the shelf: by a free refresh if the player has one, else for a token or the price, which rises.
int refresh(Player& player, const msg::StoreRefreshReq& request, msg::StoreRefreshRes& reply)
{
    auto store = tables().getStoreInfoByEntry(request.store_entry());
    auto tiers = store ? Setting(store->refresh_cost()).pairs() : std::vector<Setting::Numbers>();
    if (tiers.empty() || !RefreshRule(store->refresh_rule()).hasButton())
        return proto::NOT_FOUND;
    if (!isOpen(player, *store))
        return proto::LEVEL_TOO_LOW;
    auto& shelf = freshShelf(player, *store);
    gainFreeRefreshes(player); // one may be due in this second
    if (!takeFreeRefresh(player, store->entry())) {
        if (shelf.paid() >= paidRefreshesADay(player, *store))
            return proto::LIMIT_REACHED;
        bool isPaidByToken = store->rep_cost_item() && player.pay({{store->rep_cost_item(), 1}});
        auto cost = priceOfMore(tiers, shelf.paid(), 1);
        if (!isPaidByToken && !player.pay({{store->refresh_cost_item(), cost}}))
            return proto::NOT_ENOUGH;
        shelf.set_paid(shelf.paid() + 1);
    }
    restock(player, *store, shelf);
    describeShelf(player, *store, reply);
    return 0;
}

int buy(Player& player, const msg::StoreBuyGoodsReq& request, msg::StoreBuyGoodsRes& reply)
{
    int64_t quantity = request.has_quantity() ? request.quantity() : 1;
    auto store = tables().getStoreInfoByEntry(request.store_entry());
    if (!store || quantity < 1 || quantity > GOODS_AT_ONCE)
        return proto::NOT_FOUND;
    if (!isOpen(player, *store))
        return proto::LEVEL_TOO_LOW;
    // In that place there may be something else by now: the client has to query the goods again.
    auto& shelf = (*player.state.change<save::Shelves>().mutable_stores())[store->entry()];
    if (!isFresh(player, *store, shelf) || request.goods_idx() < 1 || request.goods_idx() > shelf.slots_size())
        return proto::GOODS_CHANGED;
    auto& slot = *shelf.mutable_slots(static_cast<int>(request.goods_idx()) - 1);
    auto goods = tables().getStoreGoodsInfo(slot.goods());
    if (!goods)
        return proto::NOT_FOUND;
    if (goods->limit() > 0 && slot.sold() + quantity > goods->limit())
        return proto::LIMIT_REACHED;
    if (goods->drop_type() == TYPE_ITEM && !fits(player, {goods->item(), goods->amount() * quantity}))
        return proto::LIMIT_REACHED;
    if (!player.pay(pricesIn(goods->price_item(), goods->price(), quantity)))
        return proto::NOT_ENOUGH;
    player.give(goods->drop_type(), goods->item(), goods->amount() * quantity);
    slot.set_sold(slot.sold() + quantity);
    reply.set_store_entry(store->entry());
    reply.set_goods_idx(request.goods_idx());
    reply.set_quantity(quantity);
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    registerTimeFields<save::Shelves>({"stores.value.filled"});
    registerTimeFields<msg::QueryMyselfRes>(
        {"player_stats.last_soul_store_retime", "player_stats.last_star_store_retime"});
    at(Moment::Changed, gainFreeRefreshes);
    at(Moment::Settled, updateRedDots);
    on<msg::StoreQueryReq>(query);
    on<msg::StoreRefreshReq>(refresh);
    on<msg::StoreBuyGoodsReq>(buy);
});

}

}
