#include "server/carnival.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/carnival.h"
#include "app/rules/protocol.h"
#include "message/carnival.pb.h"
#include "save/save.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/mail.h"
#include "server/tasks.h"
#include "table/tasks.pb.h"
#include "vz/Date.h"

namespace server {

namespace {

void mailUnclaimedPrizes(Player& player);

auto& records(Player& player)
{
    return *player.state.change<msg::QueryMyselfActivityRes>().mutable_carnival();
}

msg::CarnivalTaskData* recordOf(Player& player, int64_t entry)
{
    for (auto& record : records(player))
        if (record.carnival_entry() == entry)
            return &record;
    return nullptr;
}

const table::CarnivalInfo* rowOf(int64_t entry)
{
    return tables().row<table::CarnivalInfo>(entry);
}

/// The player's day now: 1 is the one on which he was created.
int64_t presentDay(Player& player)
{
    return player.info().create_day();
}

Carnival currentCarnival(Player& player)
{
    return carnivalOf(tables(), presentDay(player));
}

bool isOffer(const table::CarnivalInfo& row)
{
    return row.require_type() == TASK_BARGAIN;
}

/// The row of a task or offer in that state; null for one in another.
const table::CarnivalInfo* rowIfIn(int64_t state, const msg::CarnivalTaskData& record)
{
    return record.stats() == state ? rowOf(record.carnival_entry()) : nullptr;
}

/// Tasks count until the last day of their carnival.
bool isRunning(Player& player, const table::CarnivalInfo& row)
{
    auto carnival = currentCarnival(player);
    return carnival.hasDay(row.open_day()) && presentDay(player) <= carnival.last;
}

/// Sets how far an open task has been done, if it still counts.
void setProgress(Player& player, msg::CarnivalTaskData& record, const table::CarnivalInfo& row, int64_t progress)
{
    bool isTooLate = isMissed(row, presentDay(player)); // signing in and paying only count on the task's own day
    if (isOffer(row) || !isRunning(player, row) || isTooLate)
        return;
    record.set_progress(std::min(progress, row.progress()));
    if (progress >= row.progress())
        record.set_stats(TASK_COMPLETE);
}

/// Completes the tasks for which the player only has to sign in on that day.
void countSignIn(Player& player)
{
    bool isAway = player.connection.expired(); // his day can begin all the same
    if (isAway)
        return;
    for (auto& record : records(player))
        if (auto row = rowIfIn(TASK_OPEN, record); row && row->require_type() == TASK_LOGIN)
            setProgress(player, record, *row, 1);
}

/// How often the player has upgraded the heroes that he has.
int64_t upgradesOf(Player& player)
{
    int64_t upgrades = 0;
    for (auto& hero : player.state.get<msg::QueryMyselfHeroRes>().heroes())
        upgrades += hero.grade();
    return upgrades;
}

/// Opens the tasks and offers of the player's new day.
void beginDay(Player& player)
{
    auto& info = player.changeInfo();
    info.set_create_day(vz::daysBetween(info.created(), player.server.now()) + 1);
    mailUnclaimedPrizes(player);
    for (auto& row : tables().getTable<table::CarnivalInfo>()) {
        if (row.open_day() > presentDay(player) || recordOf(player, row.entry()))
            continue;
        auto& record = *records(player).Add();
        record.set_carnival_entry(row.entry());
        record.set_progress(0);
        record.set_stats(TASK_OPEN);
        if (row.require_type() == TASK_HERO_UPGRADE) // earlier ones count, too: no hero reaches the same grade again
            setProgress(player, record, row, upgradesOf(player));
    }
    countSignIn(player);
}

/// Updates the tasks that ask what the player has reached, such as a level. This runs after each request. `records`
/// copies all tasks and saves them, so it is only called for a task that has changed.
void updateLevelTasks(Player& player)
{
    auto& known = player.state.get<msg::QueryMyselfActivityRes>().carnival();
    for (int i = 0; i < known.size(); i++) {
        auto row = rowIfIn(TASK_OPEN, known[i]);
        auto reached = row ? presentValue(player, row->require_type()) : std::nullopt;
        bool isDone = reached && *reached >= row->progress(), hasMoved = reached && *reached != known[i].progress();
        if (isDone || hasMoved)
            setProgress(player, records(player)[i], *row, *reached);
    }
}

/// Prizes can be claimed for some days after the tasks have ended.
int getPrize(Player& player, const msg::CarnivalGetAwardReq& request, msg::CarnivalGetAwardRes& reply)
{
    auto record = recordOf(player, request.entry());
    auto row = rowOf(request.entry());
    if (!record || !row)
        return proto::NOT_FOUND;
    if (record->stats() == TASK_CLAIMED)
        return proto::ALREADY_DONE;
    if (record->stats() != TASK_COMPLETE)
        return proto::NOT_YET;
    auto carnival = currentCarnival(player);
    bool isOfEarlierCarnival = row->open_day() < carnival.first;
    bool isTooLate = isOfEarlierCarnival || presentDay(player) > carnival.end;
    if (isTooLate) // the prize comes by mail. This has no error code of its own
        return proto::NOT_YET;
    if (player.info().vip() < row->vip_level())
        return proto::LEVEL_TOO_LOW;
    record->set_stats(TASK_CLAIMED);
    *reply.mutable_prize() = roll(player.server, row->drops(), player.level());
    giveOrMail(player, FUNCTION_CARNIVAL, reply.prize());
    reply.set_entry(request.entry());
    return 0;
}

int buyItem(Player& player, const msg::CarnivalBuyItemReq& request, msg::CarnivalBuyItemRes&)
{
    auto record = recordOf(player, request.entry());
    auto row = rowOf(request.entry());
    if (!record || !row || !isOffer(*row) || row->arg_size() < OFFER_ARGUMENTS)
        return proto::NOT_FOUND;
    if (record->stats() == TASK_CLAIMED)
        return proto::ALREADY_DONE;
    if (!isRunning(player, *row))
        return proto::NOT_HERE;
    if (player.info().vip() < row->arg(OFFER_VIP))
        return proto::LEVEL_TOO_LOW;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, row->arg(OFFER_PRICE)}}))
        return proto::NOT_ENOUGH;
    record->set_progress(row->progress());
    record->set_stats(TASK_CLAIMED);
    player.give(roll(player.server, row->drops(), player.level()));
    return 0;
}

// --- prizes for the number of tasks that are done, the last of which is the great prize

/// How many tasks of a carnival the player has claimed.
int64_t progressIn(Player& player, const Carnival& carnival)
{
    return std::ranges::count_if(records(player), [&](auto& record) {
        auto row = rowIfIn(TASK_CLAIMED, record);
        return row && !isOffer(*row) && carnival.hasDay(row->open_day());
    });
}

int64_t& claimedProgress(Player& player, const Carnival& carnival)
{
    return (*player.state.change<save::Carnival>().mutable_claimed())[carnival.kind];
}

int query(Player& player, const msg::CarnivalShopQueryReq&, msg::CarnivalShopQueryRes& reply)
{
    constexpr int64_t HAS_PROGRESS_PRIZES = 1;
    auto carnival = currentCarnival(player);
    for (int64_t day = carnival.first; day <= carnival.last; day++)
        reply.add_carnival_shop(std::ranges::count_if(records(player), [&](auto& record) { // offers bought
            auto row = rowIfIn(TASK_CLAIMED, record);
            return row && isOffer(*row) && row->open_day() == day;
        }));
    reply.set_progress(progressIn(player, carnival));
    reply.set_status(claimedProgress(player, carnival));
    reply.set_switch_(HAS_PROGRESS_PRIZES);
    return 0;
}

/// Draws the prizes of all thresholds that the player has reached since he last claimed them.
Prizes takeProgressPrizes(Player& player, const Carnival& carnival)
{
    int64_t reached = progressIn(player, carnival);
    int64_t& claimed = claimedProgress(player, carnival);
    Prizes prizes;
    auto give = [&](int64_t drop) { prizes.MergeFrom(roll(player.server, drop, player.level())); };
    auto isNew = [&](int64_t threshold) { return claimed < threshold && threshold <= reached; };
    for (auto& tier : tables().getVariable("CARNIVAL_TASK_PRIZE").pairs()) // progress and drop
        if (tier.size() == 2 && isNew(static_cast<int64_t>(tier[0])))
            give(static_cast<int64_t>(tier[1]));
    if (isNew(valueOf(tables(), "CARNIVAL_MAX_PROGRESS", carnival))) // the great prize
        give(valueOf(tables(), "CARNIVAL_PROGRESS_PRIZE", carnival));
    if (!prizes.empty())
        claimed = reached;
    return prizes;
}

int getProgressPrize(Player& player, const msg::CarnivalProgressAwardReq&, msg::CarnivalProgressAwardRes& reply)
{
    auto carnival = currentCarnival(player);
    if (presentDay(player) > carnival.end)
        return proto::NOT_HERE;
    *reply.mutable_prizes() = takeProgressPrizes(player, carnival);
    player.give(reply.prizes());
    return reply.prizes().empty() ? proto::NOT_YET : 0;
}

/// Claims the same prizes as `getProgressPrize`, for the older dialogs.
int getTotalPrize(Player& player, const msg::CarnivalTotalAwardReq&, msg::CarnivalTotalAwardRes&)
{
    msg::CarnivalProgressAwardRes reply;
    return getProgressPrize(player, {}, reply);
}

/// What was earned and not claimed comes by mail once a carnival is over.
void mailUnclaimedPrizes(Player& player)
{
    constexpr int64_t MAIL = 24;
    for (auto& carnival : carnivals(tables())) {
        if (presentDay(player) <= carnival.end)
            continue;
        Prizes prizes;
        for (auto& record : records(player)) {
            auto row = rowIfIn(TASK_COMPLETE, record);
            if (!row || !carnival.hasDay(row->open_day()) || row->vip_level() > player.info().vip())
                continue;
            record.set_stats(TASK_CLAIMED);
            prizes.MergeFrom(roll(player.server, row->drops(), player.level()));
        }
        prizes.MergeFrom(takeProgressPrizes(player, carnival));
        if (!prizes.empty())
            sendMail(player, {.entry = MAIL, .prizes = prizes});
    }
}

Feature feature({FUNCTION_CARNIVAL, FUNCTION_CARNIVAL_2}, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::SignedIn, countSignIn);
    at(Moment::Settled, updateLevelTasks);
    on<msg::CarnivalGetAwardReq>(getPrize);
    on<msg::CarnivalBuyItemReq>(buyItem);
    on<msg::CarnivalShopQueryReq>(query);
    on<msg::CarnivalProgressAwardReq>(getProgressPrize);
    on<msg::CarnivalTotalAwardReq>(getTotalPrize);
});

}

void countCarnival(Player& player, int64_t kind, int64_t times, int64_t argument)
{
    bool asksForState = presentValue(player, kind).has_value(); // such as a level: `updateLevelTasks` completes these
    if (kind == TASK_LOGIN || asksForState)                     // `countSignIn` completes those for signing in
        return;
    for (auto& record : records(player))
        if (auto row = rowIfIn(TASK_OPEN, record); row && asksFor(*row, kind, argument))
            setProgress(player, record, *row, record.progress() + times);
}

}
