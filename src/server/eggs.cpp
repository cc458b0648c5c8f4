#include "app/rules/eggs.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/prizes.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/activity.pb.h"
#include "save/flip.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/chat.h"
#include "server/festival.h"
#include "vz/bits.h"
#include <fmt/format.h>

namespace server {

namespace {

constexpr int64_t ALL_BROKEN = (1 << EGGS) - 1;

std::optional<Running> eggActivity(Player& player)
{
    return runningFor(player, Activity::Eggs);
}

const Activity::Row& rowOf(const Running& running, Activity::EggRow row)
{
    return running.activity->rows[row];
}

/// The player's eggs; none when they are left from an earlier activity. A copy, so that queries change nothing.
save::GoldenEggs savedEggs(Player& player, const Running& running)
{
    auto& eggs = player.state.get<save::GoldenEggs>();
    return eggs.since() == running.window.from ? eggs : save::GoldenEggs();
}

void saveEggs(Player& player, const Running& running, save::GoldenEggs eggs)
{
    eggs.set_since(running.window.from);
    player.state.change<save::GoldenEggs>() = eggs;
}

std::string textOf(const Price& thing)
{
    return fmt::format("{}:{}:{}", TYPE_ITEM, thing.item, thing.amount);
}

template<class Reply>
void showBrokenEggs(const save::GoldenEggs& eggs, Reply& reply)
{
    for (int64_t egg = 1; egg <= EGGS; egg++)
        reply.add_eggs(vz::hasBit(eggs.broken(), egg));
}

msg::HitGoldenEggsActivity describe(const Running& running)
{
    constexpr int64_t HUNDREDTHS = 100; // in which the activity's file gives amounts of money
    auto& blow = rowOf(running, Activity::BLOW);
    auto& hammer = rowOf(running, Activity::HAMMER);
    msg::HitGoldenEggsActivity info;
    info.set_recharge_amount(hammer.goal / HUNDREDTHS); // what players pay for one hammer
    info.set_max_times(hammer.times);
    info.set_recharge_get_item(textOf(hammer.gets[0]));
    info.set_get_item(textOf(blow.gets[0]));
    info.set_cost_item(textOf(blow.gives[0]));
    info.mutable_sw()->set_start_time(running.window.from);
    info.mutable_sw()->set_end_time(running.window.to);
    return info;
}

/// What the player has paid, in the unit by which the client counts the earned hammers: 6 for each, whatever one costs.
int64_t paymentForClient(int64_t paid, int64_t priceOfHammer)
{
    constexpr int64_t FOR_A_HAMMER = 6;
    return paid * FOR_A_HAMMER / priceOfHammer;
}

int query(Player& player, const msg::HitGoldenEggsQueryReq&, msg::HitGoldenEggsQueryRes& reply)
{
    auto running = eggActivity(player);
    if (!running)
        return proto::NOT_HERE;
    auto mine = savedEggs(player, *running);
    auto earned = progressOf(player, *running, Activity::HAMMER);
    showBrokenEggs(mine, reply);
    reply.set_times(earned.waiting);
    int64_t paid = earned.done, priceOfHammer = rowOf(*running, Activity::HAMMER).goal;
    reply.set_recharge_amount(paymentForClient(paid, priceOfHammer)); // in `info`, this name stands for the price
    reply.set_receive_times(mine.claims());
    reply.set_award_times(mine.units()); // usual prizes that were won, a double one as two
    *reply.mutable_info() = describe(*running);
    return 0;
}

/// Takes the hammers that the player has earned by paying.
int claim(Player& player, const msg::HitGoldenEggsReceiveReq&, msg::HitGoldenEggsReceiveRes& reply)
{
    auto running = eggActivity(player);
    if (!running)
        return proto::NOT_HERE;
    if (!progressOf(player, *running, Activity::HAMMER).waiting)
        return proto::NOT_YET;
    *reply.mutable_prizes() = takeEarned(player, *running);
    player.give(reply.prizes());
    auto mine = savedEggs(player, *running);
    mine.set_claims(mine.claims() + 1);
    saveEggs(player, *running, mine);
    reply.set_times(0);
    return 0;
}

// --- breaking them

/// How many times the usual prize a blow brings.
int64_t drawMultiplier(const Activity::Row& blow, vz::Random& random)
{
    return random.draw(blow.chances, &Activity::Row::Chance::percent)->times;
}

void announceMultiplier(Player& player, const Activity::Row& blow, int64_t times)
{
    constexpr int64_t MAX_ANNOUNCED_PERCENT = 10;
    auto chance = std::ranges::find(blow.chances, times, &Activity::Row::Chance::times);
    if (times > 1 && chance->percent <= MAX_ANNOUNCED_PERCENT)
        announce(player.server, NOTICE_EGG, {player.info().nickname(), std::to_string(times), textOf(blow.gets[0])});
}

int breakEgg(Player& player, const msg::HitGoldenEggsPlayReq& request, msg::HitGoldenEggsPlayRes& reply)
{
    auto running = eggActivity(player);
    if (!running)
        return proto::NOT_HERE;
    if (request.postion() < 0 || request.postion() >= EGGS)
        return proto::NOT_FOUND;
    int64_t egg = request.postion() + 1;
    auto mine = savedEggs(player, *running);
    if (vz::hasBit(mine.broken(), egg))
        return proto::ALREADY_DONE;
    auto& blow = rowOf(*running, Activity::BLOW);
    if (!player.pay(blow.gives))
        return proto::NOT_ENOUGH;
    int64_t times = drawMultiplier(blow, player.server.random), broken = vz::withBit(mine.broken(), egg);
    player.give(TYPE_ITEM, blow.gets[0].item, blow.gets[0].amount * times, reply.mutable_prizes());
    mine.set_broken(broken == ALL_BROKEN ? 0 : broken); // all are broken: there are three new ones
    mine.set_units(mine.units() + times);
    saveEggs(player, *running, mine);
    showBrokenEggs(mine, reply);
    reply.set_get_times(mine.units());
    announceMultiplier(player, blow, times);
    return 0;
}

/// Players only see the announcement: the bot gets nothing.
int breakEggAsBot(Player& bot)
{
    auto running = eggActivity(bot);
    if (!running)
        return proto::NOT_HERE;
    auto& blow = rowOf(*running, Activity::BLOW);
    announceMultiplier(bot, blow, drawMultiplier(blow, bot.server.botRandom));
    return 0;
}
const BotRoutine smashing({.name = "eggs", .from = 8, .every = 3 * MINUTE, .act = breakEggAsBot, .atMost = 5});

/// The red dot is on when a hammer can be claimed or used.
void updateRedDots(Player& player)
{
    auto running = eggActivity(player);
    bool hasHammer = running && (progressOf(player, *running, Activity::HAMMER).waiting ||
                                 player.amount(rowOf(*running, Activity::BLOW).gives[0].item));
    setRedDot(player.state, proto::RED_HIT_GOLDEN_EGGS, hasHammer);
}

Feature feature(FUNCTION_Egg, [] {
    at(Moment::Settled, updateRedDots);
    on<msg::HitGoldenEggsQueryReq>(query);
    on<msg::HitGoldenEggsReceiveReq>(claim);
    on<msg::HitGoldenEggsPlayReq>(breakEgg);
});

}

}
