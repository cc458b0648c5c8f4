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
#include "server/changes.h"
#include "server/guild.h"
#include "server/prices.h"
#include "server/timeFields.h"
#include "table/functions.pb.h"
#include "table/stores.pb.h"
#include "vz/Json.h"
#include "vz/Text.h"
#include "vz/calendar.h"
#include "vz/zip.h"

namespace server {

namespace {

/// How a store changes its goods: [[mode], [1, "12:00", "24:00"], [2, 0], [3, kind, refreshes a day], ...]
class Rule
{
public:
    explicit Rule(const table::StoreInfo& store) : parts_(vz::readJson(store.refresh_rule())) {}

    bool hasButton() const { return number(0, 0) == 0 || number(0, 0) == 2; }

    int64_t refreshesADay(Player& player) const
    {
        if (!part(3, 2))
            return 999;
        return number(3, 1) == 1 ? player.privilege(static_cast<int>(number(3, 2))) : number(3, 2);
    }

    /// A free refresh comes every so many seconds, counted from midnight; so many wait at most.
    int64_t freeRefreshInterval() const { return number(4, 1); }
    int64_t maxFreeRefreshes() const { return number(4, 2); }

    /// When the goods last changed by themselves; at midnight where the rule names no time.
    int64_t lastChange(int64_t now) const
    {
        int64_t midnight = vz::startOfDay(now), last = midnight;
        for (size_t i = 1; auto time = part(1, i); i++) {
            auto clock = time->is_string() ? vz::split(time->get<std::string>(), ":") : std::vector<std::string>();
            if (clock.size() != 2)
                continue;
            double minutes = vz::toNumber(clock[0]).value_or(0) * 60 + vz::toNumber(clock[1]).value_or(0);
            if (int64_t moment = vz::momentOn(midnight, static_cast<int64_t>(minutes) * 60); moment <= now)
                last = std::max(last, moment);
        }
        return last;
    }

private:
    const vz::Json* part(size_t which, size_t place) const
    {
        bool isThere =
            parts_.is_array() && which < parts_.size() && parts_[which].is_array() && place < parts_[which].size();
        return isThere ? &parts_[which][place] : nullptr;
    }
    int64_t number(size_t which, size_t place) const
    {
        auto value = part(which, place);
        return value && value->is_number() ? value->get<int64_t>() : 0;
    }

    vz::Json parts_;
};

/// Draws the goods by weight, nothing twice. When there is room for all of them, they keep the order of the rows.
void fill(Player& player, const table::StoreInfo& store, save::Shelf& shelf)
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

/// Whether the goods are still those of the current period. New rows in the table can also have moved the numbers of
/// another store's goods onto the shelf.
bool isFresh(Player& player, const table::StoreInfo& store, const save::Shelf& shelf)
{
    return shelf.filled() >= Rule(store).lastChange(player.server.now()) &&
           std::ranges::all_of(shelf.slots(), [&](auto& slot) {
               auto goods = tables().getStoreGoodsInfo(slot.goods());
               return goods && goods->store() == store.entry();
           });
}

save::Shelf& shelfOf(Player& player, const table::StoreInfo& store)
{
    auto& shelf = (*player.state.change<save::Shelves>().mutable_stores())[store.entry()];
    if (shelf.filled() < vz::startOfDay(player.server.now()))
        shelf.set_paid(0);
    if (shelf.slots().empty() || !isFresh(player, store, shelf))
        fill(player, store, shelf);
    return shelf;
}

template<class Reply>
void fillGoods(Player& player, const table::StoreInfo& store, Reply& reply)
{
    auto& shelf = shelfOf(player, store);
    reply.set_store_entry(store.entry());
    for (int i = 0; i < shelf.slots_size(); i++) {
        auto& slot = *reply.add_result();
        slot.set_goods_idx(i + 1);
        slot.set_goods_entry(shelf.slots(i).goods());
        slot.set_sell_cnt(shelf.slots(i).sold());
    }
    auto tiers = Setting(store.refresh_cost()).pairs();
    reply.set_next_refresh_cost(tiers.empty() ? 0 : priceOfMore(tiers, shelf.paid(), 1));
    reply.set_rest_pay_refresh_times(std::max<int64_t>(0, Rule(store).refreshesADay(player) - shelf.paid()));
}

/// Two stores have free refreshes, which are saved in the player's statistics.
struct FreeRefreshes
{
    int store;
    int64_t (msg::RoleStats::*count)() const;
    void (msg::RoleStats::*setCount)(int64_t);
    int64_t (msg::RoleStats::*since)() const;
    void (msg::RoleStats::*setSince)(int64_t);
};
constexpr FreeRefreshes FREE[]{
    {STORE_JIANG_HUN_ENTRY, &msg::RoleStats::soul_store_free_cnt, &msg::RoleStats::set_soul_store_free_cnt,
     &msg::RoleStats::last_soul_store_retime, &msg::RoleStats::set_last_soul_store_retime},
    {STORE_SHEN_HUN_ENTRY, &msg::RoleStats::star_store_free_cnt, &msg::RoleStats::set_star_store_free_cnt,
     &msg::RoleStats::last_star_store_retime, &msg::RoleStats::set_last_star_store_retime},
};

void gainFreeRefreshes(Player& player)
{
    int64_t now = player.server.now();
    for (auto& free : FREE) {
        auto store = tables().getStoreInfoByEntry(free.store);
        if (!store)
            continue;
        Rule rule(*store);
        int64_t since = std::invoke(free.since, player.stats());
        if (rule.freeRefreshInterval() <= 0)
            continue;
        auto momentsUntil = [&](int64_t time) { // since the day of the last gain
            int64_t passed = time - vz::startOfDay(since) - 1;
            return passed < 0 ? -1 : passed / rule.freeRefreshInterval();
        };
        int64_t gained = since ? momentsUntil(now) - momentsUntil(since) : rule.maxFreeRefreshes();
        if (since && gained <= 0)
            continue;
        int64_t count = std::min(rule.maxFreeRefreshes(), std::invoke(free.count, player.stats()) + gained);
        std::invoke(free.setCount, player.changeStats(), count);
        std::invoke(free.setSince, player.changeStats(), now);
    }
}

bool takeFreeRefresh(Player& player, int64_t store)
{
    auto free = std::ranges::find(FREE, store, &FreeRefreshes::store);
    int64_t count = free == std::end(FREE) ? 0 : std::invoke(free->count, player.stats());
    if (count > 0)
        std::invoke(free->setCount, player.changeStats(), count - 1);
    return count > 0;
}

// --- stores whose goods depend on what a player has reached

int64_t arenaRank(Player& player)
{
    return player.state.get<msg::ArenaEnterRes>().player().snapshot_rank();
}

/// How often the player has drawn from the awakening box.
int64_t awakeningDraws(Player& player)
{
    constexpr int64_t POOL = 4000;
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

/// The number under which each store tells the client what the player has reached, and its dot.
struct PrizeStore
{
    int64_t entry, key;
    int64_t (*reached)(Player&);
    int dot;
};
constexpr PrizeStore PRIZE_STORES[]{
    {STORE_JING_JI_CHANG_REWARD_ENTRY, 10, arenaRank, proto::RED_ARENA_STORE},
    {STORE_QUENMARO_REWARD_ENTRY, 11, pagodaFloor, proto::RED_PAGODA_STORE},
    {STORE_MI_JING_REWARD_ENTRY, 13, explorationSteps, proto::RED_RUIN_AWARD_STORE},
    {STORE_JUE_XING_REWARD_ENTRY, 14, awakeningDraws, proto::RED_AWAKEN_AWARD_STORE},
    {STORE_TOWER_REWARD_ENTRY, 15, towerFloor, proto::RED_TOWER_AWARD_STORE},
};

/// Goods that the player could buy now.
int64_t countAffordable(Player& player, const table::StoreInfo& store)
{
    auto& shelves = player.state.get<save::Shelves>().stores();
    auto shelf = shelves.find(store.entry());
    bool isOfToday = shelf != shelves.end() && isFresh(player, store, shelf->second);
    int64_t count = 0;
    for (auto& goods : tables().getStoreInfoByStoreType(store.entry())) {
        int64_t sold = 0;
        if (isOfToday)
            for (auto& slot : shelf->second.slots())
                sold += slot.goods() == goods.entry() ? slot.sold() : 0;
        bool isLeft = goods.limit() == 0 || sold < goods.limit();
        bool canPay = true;
        for (auto [item, price] : vz::zip(goods.price_item(), goods.price()))
            canPay &= player.amount(item) >= price;
        count += isLeft && canPay;
    }
    return count;
}

void updateRedDots(Player& player)
{
    for (auto& shop : PRIZE_STORES)
        if (auto store = tables().getStoreInfoByEntry(shop.entry))
            setRedDot(player.state, proto::RED_POINT_CHANGED, shop.dot, countAffordable(player, *store));
}

int query(Player& player, const msg::StoreQueryReq& request, msg::StoreQueryRes& reply)
{
    auto store = tables().getStoreInfoByEntry(request.store_entry());
    if (!store)
        return proto::NOT_FOUND;
    fillGoods(player, *store, reply);
    for (auto& shop : PRIZE_STORES) {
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
    auto function = tables().getFunctionByEntry(store.function_id());
    return !function || player.level() >= function->player_level();
}

int refresh(Player& player, const msg::StoreRefreshReq& request, msg::StoreRefreshRes& reply)
{
    auto store = tables().getStoreInfoByEntry(request.store_entry());
    auto tiers = store ? Setting(store->refresh_cost()).pairs() : std::vector<Setting::Numbers>();
    if (tiers.empty() || !Rule(*store).hasButton())
        return proto::NOT_FOUND;
    if (!isOpen(player, *store))
        return proto::LEVEL_TOO_LOW;
    auto& shelf = shelfOf(player, *store);
    gainFreeRefreshes(player); // one may be due in this second
    if (!takeFreeRefresh(player, store->entry())) {
        if (shelf.paid() >= Rule(*store).refreshesADay(player))
            return proto::LIMIT_REACHED;
        bool hasToken = store->rep_cost_item() && player.pay({{store->rep_cost_item(), 1}});
        auto cost = priceOfMore(tiers, shelf.paid(), 1);
        if (!hasToken && !player.pay({{store->refresh_cost_item(), cost}}))
            return proto::NOT_ENOUGH;
        shelf.set_paid(shelf.paid() + 1);
    }
    fill(player, *store, shelf);
    fillGoods(player, *store, reply);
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
