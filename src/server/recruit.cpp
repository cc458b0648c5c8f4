#include "app/rules/recruit.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/recruit.pb.h"
#include "save/save.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/chat.h"
#include "server/refusals.h"
#include "server/tasks.h"
#include "server/timeFields.h"

namespace server {

namespace {

/// A pool, and the class of `gacha_order` that tells from which group each draw comes.
struct Pool
{
    int64_t entry, order;
};
constexpr Pool COMMON{1000, 1}, DIAMOND{2000, 2}, AWAKENING{4000, 3};

save::Draws& ownDraws(Player& player)
{
    return player.state.change<save::Draws>();
}

int64_t timesOf(const google::protobuf::Map<int64_t, int64_t>& times, const Pool& pool)
{
    auto found = times.find(pool.entry);
    return found == times.end() ? 0 : found->second;
}

// --- what a draw gives

std::vector<const table::GachaOrder*> drawSequence(const Pool& pool)
{
    std::vector<const table::GachaOrder*> places;
    for (auto& row : tables().getTable<table::GachaOrder>())
        if (row.class_() == pool.order)
            places.push_back(&row);
    std::ranges::sort(places, {}, &table::GachaOrder::order);
    return places;
}

int64_t dropOf(Player& player, const table::GachaOrder& place)
{
    auto groups = Setting(place.weight()).pairs();
    std::erase_if(groups, [](auto& group) { return group.size() != 2; });
    auto group = player.server.random.draw(groups, [](auto& pair) { return pair[1]; });
    if (group == groups.end())
        return 0;
    std::vector<const table::GachaGroup*> members;
    for (auto& row : tables().getTable<table::GachaGroup>())
        if (row.gacha_group() == static_cast<int64_t>((*group)[0]))
            members.push_back(&row);
    auto member = player.server.random.draw(members, &table::GachaGroup::weight);
    return member == members.end() ? 0 : (*member)->drop_id();
}

/// The number of draws until the next one of that kind, which is sure to give something good.
int64_t drawsUntilSpecial(Player& player, const Pool& pool, int64_t kind)
{
    auto places = drawSequence(pool);
    auto done = static_cast<size_t>(timesOf(player.state.get<save::Draws>().times(), pool));
    for (size_t more = 0; more < places.size(); more++)
        if (places[(done + more) % places.size()]->special() == kind)
            return static_cast<int64_t>(more) + 1;
    return 0;
}

void draw(Player& player, const Pool& pool, const table::GachaInfo& row, int64_t count, Prizes* prizes)
{
    auto places = drawSequence(pool);
    for (; count > 0 && !places.empty(); count--) {
        int64_t& times = (*ownDraws(player).mutable_times())[pool.entry];
        int64_t drop = times == 0 && row.first_drop()
                           ? row.first_drop()
                           : dropOf(player, *places[static_cast<size_t>(times) % places.size()]);
        times++;
        (*ownDraws(player).mutable_today())[pool.entry]++;
        for (auto& prize : roll(player.server, drop, player.level())) {
            player.give(prize.category(), prize.refer(), prize.amount(), prizes);
            if (prize.category() == TYPE_HERO)
                if (auto hero = player.hero(prize.refer()))
                    announceHero(player, NOTICE_ENTRY_GET_HERO, *hero);
        }
        player.give(roll(player.server, row.extra_drop_id(), player.level()));
    }
}

// --- recruiting heroes

/// Of a pool, only the time of the next free draw is saved. The rest is computed.
msg::GachaPoolState stateOf(Player& player, const Pool& pool)
{
    auto& kept = player.state.get<msg::QueryGachaRes>().gacha_info();
    auto found = std::ranges::find(kept, pool.entry, &msg::GachaPoolState::entry);
    int64_t free = found == kept.end() ? 0 : found->free_cd_time();
    msg::GachaPoolState state;
    state.set_entry(pool.entry);
    state.set_free_cd_time(free > player.server.now() ? free : 0);
    state.set_rest_num(drawsUntilSpecial(player, pool, 1));
    state.set_luck(0);
    state.set_dmd_num(timesOf(player.state.get<save::Draws>().today(), pool));
    return state;
}

void useFreeDraw(Player& player, const Pool& pool, const table::GachaInfo& row)
{
    auto& kept = *player.state.change<msg::QueryGachaRes>().mutable_gacha_info();
    auto found = std::ranges::find(kept, pool.entry, &msg::GachaPoolState::entry);
    auto& state = found == kept.end() ? *kept.Add() : *found;
    state.set_entry(pool.entry);
    state.set_free_cd_time(player.server.now() + row.free_cd_time());
}

int queryPools(Player& player, const msg::QueryGachaReq&, msg::QueryGachaRes& reply)
{
    for (auto& pool : {COMMON, DIAMOND})
        *reply.add_gacha_info() = stateOf(player, pool);
    return 0;
}

Price priceOf(Player& player, const table::GachaInfo& row, bool ten)
{
    auto [item, amount] = priceOfDraw(row, ten, player.amount(row.rep_type()));
    return {item, amount};
}

int recruit(Player& player, const msg::GachaReq& request, msg::GachaRes& reply)
{
    const Pool& pool = request.gacha_entry() == DIAMOND.entry ? DIAMOND : COMMON;
    auto row = tables().getGachaInfoConfigByEntry(request.gacha_entry());
    if (!row || row->entry() != pool.entry)
        return proto::NOT_FOUND;
    int64_t count = request.ten() ? 10 : 1;
    int64_t left = player.privilege(VIP_DIAMOND_DRAWS) - timesOf(ownDraws(player).today(), pool);
    if (&pool == &DIAMOND && left < count)
        return left > 0 ? int{LESS_THAN_TEN_LEFT} : int{proto::LIMIT_REACHED};
    if (count == 1 && stateOf(player, pool).free_cd_time() == 0)
        useFreeDraw(player, pool, *row);
    else if (request.free()) // the player's clock is ahead
        return proto::NOT_YET;
    else if (!player.pay({priceOf(player, *row, request.ten())}))
        return proto::NOT_ENOUGH;

    draw(player, pool, *row, count, reply.mutable_prizes());
    if (reply.prizes().empty())
        return proto::NOT_HERE;
    if (&pool == &DIAMOND)
        for (auto& gift : tables().getVariable("CALL_GIVEBACK_ITEM").pairs())
            if (gift.size() == 3)
                player.give(static_cast<int64_t>(gift[0]), static_cast<int64_t>(gift[1]),
                            static_cast<int64_t>(gift[2]) * count);
    server::count(player, TASK_RECRUIT, count);
    auto after = stateOf(player, pool);
    reply.set_free_cd_time(after.free_cd_time());
    reply.set_rest_num(after.rest_num());
    reply.set_luck(after.luck());
    reply.set_dmd_num(after.dmd_num());
    return 0;
}

// --- the awakening box

template<class Reply>
void fillBox(Player& player, Reply& reply)
{
    reply.set_free_cd_time(stateOf(player, AWAKENING).free_cd_time());
    reply.set_rest_num_1(drawsUntilSpecial(player, AWAKENING, 1));
    reply.set_rest_num_2(drawsUntilSpecial(player, AWAKENING, 2));
    reply.set_rest_times(player.privilege(AWAKE_BOX_VIP_ENTRY) - timesOf(ownDraws(player).today(), AWAKENING));
    reply.set_pay_times(ownDraws(player).awakenings_paid());
}

int queryBox(Player& player, const msg::QueryAwakenBoxReq&, msg::QueryAwakenBoxRes& reply)
{
    fillBox(player, reply);
    return 0;
}

int openBox(Player& player, const msg::AwakenBoxReq& request, msg::AwakenBoxRes& reply)
{
    auto row = tables().getGachaInfoConfigByEntry(AWAKENING.entry);
    int64_t count = request.ten() ? 10 : 1;
    if (!row)
        return proto::NOT_HERE;
    if (timesOf(ownDraws(player).today(), AWAKENING) + count > player.privilege(AWAKE_BOX_VIP_ENTRY))
        return proto::LIMIT_REACHED;
    if (count == 1 && stateOf(player, AWAKENING).free_cd_time() == 0) {
        useFreeDraw(player, AWAKENING, *row);
    } else if (request.free()) {
        return proto::NOT_YET;
    } else if (!player.pay({{row->rep_type(), row->rep_num() * count}})) {
        auto tiers = tables().getVariable("AWAKEN_BOX_COST").pairs();
        int64_t paid = ownDraws(player).awakenings_paid();
        if (tiers.empty() || !player.pay({{row->cost_type(), priceOfMore(tiers, paid, count)}}))
            return proto::NOT_ENOUGH;
        ownDraws(player).set_awakenings_paid(paid + count);
    }
    draw(player, AWAKENING, *row, count, reply.mutable_prizes());
    if (reply.prizes().empty())
        return proto::NOT_HERE;
    fillBox(player, reply);
    return 0;
}

bool isLimitReached(Player& player, const Pool& pool)
{
    return &pool != &COMMON && timesOf(player.state.get<save::Draws>().today(), pool) >=
                                   player.privilege(&pool == &DIAMOND ? VIP_DIAMOND_DRAWS : AWAKE_BOX_VIP_ENTRY);
}

/// The red dot is on when a draw is free, or tickets can pay for it. Tickets for common draws are frequent, so those
/// only count when there are enough for ten.
void updateRedDots(Player& player)
{
    auto waits = [&](const Pool& pool) {
        auto row = tables().getGachaInfoConfigByEntry(pool.entry);
        if (!row || isLimitReached(player, pool))
            return false;
        auto [item, amount] = priceOf(player, *row, &pool == &COMMON);
        return (row->free_cd_time() > 0 && stateOf(player, pool).free_cd_time() == 0) ||
               (item != ITEM_DIAMOND_ENTRY && player.amount(item) >= amount);
    };
    setRedDot(player.state, proto::RED_POINT_CHANGED, proto::RED_GACHA, waits(COMMON) || waits(DIAMOND));
    setRedDot(player.state, proto::RED_POINT_CHANGED, proto::RED_AWAKEN_BOX, waits(AWAKENING));
}

void beginDay(Player& player)
{
    ownDraws(player).clear_today();
    ownDraws(player).clear_awakenings_paid();
}

Feature feature(ALWAYS_OPEN, [] {
    registerTimeFields<msg::QueryGachaRes>({"gacha_info.free_cd_time"}, [](int64_t now) {
        return now + longestOf(tables().getTable<table::GachaInfo>(), &table::GachaInfo::free_cd_time);
    });
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::QueryGachaReq>(queryPools);
    on<msg::GachaReq>(recruit);
    on<msg::QueryAwakenBoxReq>(queryBox);
});
Feature awakening(FUNCTION_AWAKEN_BOX, [] { on<msg::AwakenBoxReq>(openBox); });

}

}
