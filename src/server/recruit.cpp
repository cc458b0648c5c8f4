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
#include "server/days.h"
#include "server/refusals.h"
#include "server/tasks.h"
#include "server/timeFields.h"

namespace server {

namespace {

struct Pool
{
    int64_t entry;          // in `gacha_info`
    int64_t sequence;       // class of its rows in `gacha_order`, one for each draw in turn
    int64_t dailyPrivilege; // how many draws a day the player's VIP level allows; 0: any number
};
constexpr Pool COMMON{1000, 1, 0}, DIAMOND{2000, 2, VIP_DIAMOND_DRAWS}, AWAKENING{4000, 3, AWAKE_BOX_VIP_ENTRY};

/// Prizes that certain draws of a sequence always give, by their column `special`. Only the awakening box has both.
enum GuaranteedPrize : int64_t { FIRST_GUARANTEED = 1, SECOND_GUARANTEED };

save::Draws& ownDraws(Player& player)
{
    return player.state.change<save::Draws>();
}

int64_t timesOf(const google::protobuf::Map<int64_t, int64_t>& times, const Pool& pool)
{
    auto found = times.find(pool.entry);
    return found == times.end() ? 0 : found->second;
}

int64_t drawsLeftToday(Player& player, const Pool& pool)
{
    return pool.dailyPrivilege
               ? player.privilege(pool.dailyPrivilege) - timesOf(player.state.get<save::Draws>().today(), pool)
               : INT64_MAX;
}

// --- what a draw gives

/// What each draw gives, in turn. After the last row the first one follows again.
std::vector<const table::GachaOrder*> drawSequence(const Pool& pool)
{
    std::vector<const table::GachaOrder*> sequence;
    for (auto& row : tables().getTable<table::GachaOrder>())
        if (row.class_() == pool.sequence)
            sequence.push_back(&row);
    std::ranges::sort(sequence, {}, &table::GachaOrder::order);
    return sequence;
}

/// Chooses one of the draw's groups, then a member of that group. Returns 0 when there is none.
int64_t chooseDrop(Player& player, const table::GachaOrder& draw)
{
    auto& random = player.server.random;
    auto groups = Setting(draw.weight()).pairs(); // of a group and its weight
    auto group = random.draw(groups, [](auto& pair) { return pair.at(1); });
    if (group == groups.end())
        return 0;
    std::vector<const table::GachaGroup*> members;
    for (auto& row : tables().getTable<table::GachaGroup>())
        if (row.gacha_group() == static_cast<int64_t>(group->front()))
            members.push_back(&row);
    auto member = random.draw(members, &table::GachaGroup::weight);
    return member == members.end() ? 0 : (*member)->drop_id();
}

/// 1 when the next draw gives it; 0 when the pool never does.
int64_t drawsUntil(GuaranteedPrize prize, Player& player, const Pool& pool)
{
    auto sequence = drawSequence(pool);
    auto done = static_cast<size_t>(timesOf(player.state.get<save::Draws>().times(), pool));
    for (size_t more = 0; more < sequence.size(); more++)
        if (sequence[(done + more) % sequence.size()]->special() == prize)
            return static_cast<int64_t>(more) + 1;
    return 0;
}

/// Gives what the draws bring. Each also gives `extra_drop_id`, which the client doesn't show among the prizes.
void draw(Player& player, const Pool& pool, const table::GachaInfo& row, int64_t count, Prizes* prizes)
{
    auto sequence = drawSequence(pool);
    for (; count > 0 && !sequence.empty(); count--) {
        int64_t& done = (*ownDraws(player).mutable_times())[pool.entry];
        bool isFirstEver = done == 0 && row.first_drop();
        int64_t drop =
            isFirstEver ? row.first_drop() : chooseDrop(player, *sequence[static_cast<size_t>(done) % sequence.size()]);
        done++;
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

/// When the next single draw is free, in server seconds; 0: now. Of a pool's state, only this is saved.
int64_t nextFreeDraw(Player& player, const Pool& pool)
{
    auto& saved = player.state.get<msg::QueryGachaRes>().gacha_info();
    auto found = std::ranges::find(saved, pool.entry, &msg::GachaPoolState::entry);
    return found != saved.end() && found->free_cd_time() > player.server.now() ? found->free_cd_time() : 0;
}

bool hasFreeDraw(Player& player, const Pool& pool)
{
    return nextFreeDraw(player, pool) == 0;
}

/// The next free draw comes at midnight. If it came a full day after this one, players who come at about the same time
/// each day would often be too early for it.
void useFreeDraw(Player& player, const Pool& pool, const table::GachaInfo& row)
{
    int64_t days = std::max<int64_t>(1, row.free_cd_time() / vz::DAY);
    auto& saved = *player.state.change<msg::QueryGachaRes>().mutable_gacha_info();
    auto found = std::ranges::find(saved, pool.entry, &msg::GachaPoolState::entry);
    auto& state = found == saved.end() ? *saved.Add() : *found;
    state.set_entry(pool.entry);
    state.set_free_cd_time(dayAfter(player.server.now(), days));
}

msg::GachaPoolState stateOf(Player& player, const Pool& pool)
{
    msg::GachaPoolState state;
    state.set_entry(pool.entry);
    state.set_free_cd_time(nextFreeDraw(player, pool));
    state.set_rest_num(drawsUntil(FIRST_GUARANTEED, player, pool));
    state.set_luck(0); // only the mystery pool has some, which isn't offered
    state.set_dmd_num(timesOf(player.state.get<save::Draws>().today(), pool)); // draws today
    return state;
}

int queryPools(Player& player, const msg::QueryGachaReq&, msg::QueryGachaRes& reply)
{
    for (auto& pool : {COMMON, DIAMOND})
        *reply.add_gacha_info() = stateOf(player, pool);
    return 0;
}

Price priceOf(Player& player, const table::GachaInfo& row, bool ten)
{
    int64_t ownedTickets = player.amount(row.rep_type()); // `rep_type` is the item that can pay instead of `cost_type`
    auto [item, amount] = priceOfDraw(row, ten, ownedTickets);
    return {item, amount};
}

/// The pool from which players recruit heroes, by its number; null if there is none.
const Pool* recruitingPool(int64_t entry)
{
    for (auto pool : {&COMMON, &DIAMOND})
        if (pool->entry == entry)
            return pool;
    return nullptr;
}

/// Draws heroes, one time or ten. A single draw is free now and then; others cost tickets or diamonds.
int recruit(Player& player, const msg::GachaReq& request, msg::GachaRes& reply)
{
    auto chosen = recruitingPool(request.gacha_entry());
    auto row = tables().getGachaInfoConfigByEntry(request.gacha_entry());
    if (!chosen || !row)
        return proto::NOT_FOUND;
    const Pool& pool = *chosen;
    int64_t count = request.ten() ? 10 : 1;
    if (int64_t left = drawsLeftToday(player, pool); left < count)
        return left > 0 ? int{LESS_THAN_TEN_LEFT} : int{proto::LIMIT_REACHED};
    bool isFree = count == 1 && hasFreeDraw(player, pool);
    if (isFree)
        useFreeDraw(player, pool, *row);
    else if (request.free()) // the client has offered a free draw too early, so the player mustn't pay for it
        return proto::NOT_YET;
    else if (!player.pay({priceOf(player, *row, request.ten())}))
        return proto::NOT_ENOUGH;

    draw(player, pool, *row, count, reply.mutable_prizes());
    if (reply.prizes().empty()) // the tables give this pool nothing
        return proto::NOT_HERE;
    if (&pool == &DIAMOND) // each of these draws gives a present as well
        player.give(prizesOf(tables().getVariable("CALL_GIVEBACK_ITEM"), count));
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
    reply.set_free_cd_time(nextFreeDraw(player, AWAKENING));
    reply.set_rest_num_1(drawsUntil(FIRST_GUARANTEED, player, AWAKENING));
    reply.set_rest_num_2(drawsUntil(SECOND_GUARANTEED, player, AWAKENING));
    reply.set_rest_times(drawsLeftToday(player, AWAKENING));
    reply.set_pay_times(ownDraws(player).awakenings_paid());
}

int queryBox(Player& player, const msg::QueryAwakenBoxReq&, msg::QueryAwakenBoxRes& reply)
{
    fillBox(player, reply);
    return 0;
}

/// Takes tickets first; without enough of them diamonds, and the price rises with each draw that day.
int openBox(Player& player, const msg::AwakenBoxReq& request, msg::AwakenBoxRes& reply)
{
    auto row = tables().getGachaInfoConfigByEntry(AWAKENING.entry);
    int64_t count = request.ten() ? 10 : 1;
    if (!row)
        return proto::NOT_HERE;
    if (drawsLeftToday(player, AWAKENING) < count)
        return proto::LIMIT_REACHED; // also if some are left, but not ten: the box's screen tells that itself
    bool isFree = count == 1 && hasFreeDraw(player, AWAKENING);
    if (isFree) {
        useFreeDraw(player, AWAKENING, *row);
    } else if (request.free()) { // the client has offered a free draw too early, so the player mustn't pay for it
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

/// The red dot is on when a draw is free, or tickets can pay for it. Tickets for common draws are frequent, so those
/// only count when there are enough for ten.
void updateRedDots(Player& player)
{
    auto costsNoDiamonds = [&](const Pool& pool) {
        auto row = tables().getGachaInfoConfigByEntry(pool.entry);
        if (!row || drawsLeftToday(player, pool) <= 0)
            return false;
        bool ten = &pool == &COMMON;
        auto [item, amount] = priceOf(player, *row, ten);
        return hasFreeDraw(player, pool) || (item != ITEM_DIAMOND_ENTRY && player.amount(item) >= amount);
    };
    setRedDot(player.state, proto::RED_GACHA, costsNoDiamonds(COMMON) || costsNoDiamonds(DIAMOND));
    setRedDot(player.state, proto::RED_AWAKEN_BOX, costsNoDiamonds(AWAKENING));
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
