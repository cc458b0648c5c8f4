#include "server/wish.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "app/rules/wish.h"
#include "message/wish.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/access.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/guild.h"
#include "server/keepNewest.h"
#include "server/mail.h"
#include "server/tasks.h"
#include "server/timeFields.h"
#include "table/recruit.pb.h"
#include "vz/bits.h"
#include "vz/calendar.h"
#include "vz/ranges.h"

namespace server {

namespace {

/// What a task of the wish tree counts, and the function that must be open for it.
struct Kind
{
    int64_t counted;
    int64_t function = 0;
};

/// Null for a kind that doesn't exist yet.
const Kind* kindOf(const table::DipperTaskInfo& task)
{
    static constexpr Kind KINDS[] = {{ENERGY_SPENT},
                                     {TASK_ARENA, FUNCTION_ARENA},
                                     {TASK_ROB_HOLY, FUNCTION_ROB_HOLY_PALACE},
                                     {TASK_EXPLORE, FUNCTION_EXPLORE_PALACE},
                                     {TASK_GVE, FUNCTION_GUILD_GVE},
                                     {TASK_TOWER, FUNCTION_TOWER},
                                     {TASK_POINT_GOLD}};
    return task.typ() >= 1 && task.typ() <= std::ssize(KINDS) ? &KINDS[task.typ() - 1] : nullptr;
}

msg::DipperPlayer& ownState(Player& player)
{
    return *player.state.change<msg::DipperQueryRes>().mutable_player();
}

const table::DipperTaskInfo* rowOf(int64_t task)
{
    return tables().row<table::DipperTaskInfo>(task);
}

/// The bit in `dipper_box_stat` that says whether a box was opened. Bits count from 1, boxes from 0.
constexpr int64_t bitOf(int box)
{
    return box + 1;
}

/// The prizes in a level's boxes that the tree's growth has reached and the player hasn't opened.
Prizes prizesInUnopenedBoxes(Player& player, int64_t level, int64_t growth)
{
    Prizes prizes;
    auto boxes = rowFor(ownState(player), tables().getDipperChestInfos(), level);
    for (int box = 0; boxes && box < boxCount(*boxes); box++) {
        bool isReached = boxes->exp(box) <= growth;
        if (isReached && !vz::hasBit(player.stats().dipper_box_stat(), bitOf(box)))
            for (auto& prize : prizesOf(Setting(boxes->prize(box))))
                *prizes.Add() = prize;
    }
    return prizes;
}

int64_t growthOf(Player& player, const table::DipperTaskInfo& task, TaskDay day)
{
    return std::llround(static_cast<double>(task.exp()) * (1 + growthBonus(ownState(player), day)));
}

/// Lets the tree grow. Each level has boxes of its own: when the tree reaches the next one, this returns the prizes
/// from the boxes that the player hasn't opened.
Prizes growTree(Player& player, int64_t growth)
{
    auto levelNow = [&player] {
        auto level = treeLevelOf(player.amount(ITEM_WISH_ENTRY));
        return level ? level->level() : 0;
    };
    int64_t level = levelNow();
    player.add(ITEM_WISH_ENTRY, growth);
    Prizes prizes;
    for (; level < levelNow(); level++) {
        prizes.MergeFrom(prizesInUnopenedBoxes(player, level, player.amount(ITEM_WISH_ENTRY)));
        player.changeStats().set_dipper_box_stat(0);
    }
    return prizes;
}

int64_t endOfMonth(int64_t now)
{
    auto today = vz::localDate(now);
    return vz::midnightOf(today.year, today.month + 1, 1); // month 13 is the next January
}

/// Complete tasks let the tree grow also when the player can't claim them any more. Returns the prizes of `growTree`.
Prizes growByUnclaimed(Player& player, const auto& tasks, TaskDay day)
{
    Prizes prizes;
    for (auto& task : tasks)
        if (auto row = task.status() == TREE_TASK_COMPLETE ? rowOf(task.entry()) : nullptr)
            prizes.MergeFrom(growTree(player, growthOf(player, *row, day)));
    return prizes;
}

/// When a tree's month is over, sends what is left in its boxes by mail.
void mailUnopenedBoxes(Player& player)
{
    // The tasks and wishes of the new day aren't set up yet, so `Today` still means the tree's last day.
    constexpr auto LAST_DAY = TaskDay::Today;
    auto left = growByUnclaimed(player, player.state.get<msg::QueryMyselfRes>().dipper_tasks(), LAST_DAY);
    int64_t growth = player.amount(ITEM_WISH_ENTRY);
    if (auto level = treeLevelOf(growth))
        left.MergeFrom(prizesInUnopenedBoxes(player, level->level(), growth));
    mailUnclaimed(player, FUNCTION_WISH, std::move(left));
}

/// A tree lives for a month; then a new one is planted.
void plantNewTree(Player& player, const vz::Date& today)
{
    mailUnopenedBoxes(player);
    auto& state = ownState(player);
    state.set_dipper_days(0);
    state.set_dipper_month(today.month % 2);           // two sets of prizes take turns
    state.set_dipper_player_min_level(player.level()); // decides what is in the boxes, for the whole month
    state.set_dipper_end_time(endOfMonth(player.server.now()));
    player.add(ITEM_WISH_ENTRY, -player.amount(ITEM_WISH_ENTRY)); // the new tree begins without growth
    player.changeStats().set_dipper_box_stat(0);
    player.state.change<msg::QueryMyselfRes>().clear_dipper_tasks();
}

bool canDo(Player& player, const table::DipperTaskInfo& row)
{
    auto kind = kindOf(row);
    if (!kind || (kind->counted == TASK_GVE && !guildOf(player)))
        return false;
    return hasLevelFor(player, kind->function);
}

/// The tasks of the day or, if the player can't do any of them yet, those of the next day that has some.
std::vector<const table::DipperTaskInfo*> tasksFor(Player& player, int64_t today)
{
    constexpr int64_t DAYS = 31;
    // If the player couldn't do any of yesterday's tasks, these were today's already. They don't come twice.
    auto& yesterday = player.state.get<msg::QueryMyselfRes>().prev_dipper_tasks();
    auto isNew = [&](auto& row) { return !vz::contains(yesterday, row.entry(), &msg::DipperTask::entry); };
    for (int64_t later = 0; later < DAYS; later++) {
        int64_t day = (today - 1 + later) % DAYS + 1; // of the month
        std::vector<const table::DipperTaskInfo*> tasks;
        for (auto& row : tables().getTable<table::DipperTaskInfo>())
            if (row.day() == day && canDo(player, row) && isNew(row))
                tasks.push_back(&row);
        if (!tasks.empty())
            return tasks;
    }
    return {};
}

/// Gives the player the tasks of the day. Those of yesterday can still be claimed.
void beginDay(Player& player)
{
    auto today = vz::localDate(player.server.now());
    auto& role = player.state.change<msg::QueryMyselfRes>();
    if (hasLevelFor(player, FUNCTION_WISH))
        mailUnclaimed(player, FUNCTION_WISH, growByUnclaimed(player, role.prev_dipper_tasks(), TaskDay::Yesterday));
    if (ownState(player).dipper_end_time() <= player.server.now())
        plantNewTree(player, today);
    ownState(player).set_dipper_times(0);
    *role.mutable_prev_dipper_tasks() = role.dipper_tasks();
    role.clear_dipper_tasks();
    for (auto row : tasksFor(player, today.day)) {
        auto& task = *role.add_dipper_tasks();
        task.set_entry(row->entry());
        task.set_progress(0);
        task.set_status(TREE_TASK_OPEN);
    }
}

int query(Player& player, const msg::DipperQueryReq&, msg::DipperQueryRes& reply)
{
    *reply.mutable_player() = ownState(player);
    *reply.mutable_records() = player.server.state.get<msg::DipperQueryRes>().records();
    return 0;
}

/// Shows everybody what a player has got.
void recordPrize(Player& player, const msg::ClientPrizeEntry& prize)
{
    constexpr int KEPT = 20;
    auto& records = *player.server.state.change<msg::DipperQueryRes>().mutable_records();
    auto& record = *records.Add();
    record.set_category(prize.category());
    record.set_item(prize.refer());
    record.set_amount(prize.amount());
    record.set_local_name(player.info().nickname());
    record.set_server_name(player.server.options().name);
    keepNewest(records, KEPT);
}

/// Draws one of a pool's prizes and gives it to the player. False when the pool is empty.
bool givePrizeFrom(const auto& pool, Player& player, Prizes* given)
{
    enum Column { CATEGORY, ENTRY, LEAST, MOST, PERCENT };
    auto prizes = Setting(pool.prizes()).pairs();
    auto drawn = player.server.random.draw(prizes, [](auto& prize) { return prize.at(PERCENT); });
    if (drawn == prizes.end())
        return false;
    auto in = [&](Column column) { return static_cast<int64_t>((*drawn)[column]); };
    player.give(in(CATEGORY), in(ENTRY), player.server.random.between(in(LEAST), in(MOST)), given);
    return true;
}

/// Makes one of the day's wishes, which brings a prize. The higher the level of the player's tree, the more wishes a
/// day and the better the pool of prizes.
int makeWish(Player& player, const msg::DipperGachaReq&, msg::DipperGachaRes& reply)
{
    auto level = treeLevelOf(player.amount(ITEM_WISH_ENTRY));
    auto pool = level ? rowFor(ownState(player), tables().getDipperPrizePoolInfos(), level->level()) : nullptr;
    if (!pool)
        return proto::NOT_HERE;
    auto& state = ownState(player);
    if (state.dipper_times() >= level->times())
        return proto::LIMIT_REACHED;
    bool isFirstToday = state.dipper_times() == 0;
    if (isFirstToday) // the more days with a wish, the more each task lets the tree grow
        state.set_dipper_days(state.dipper_days() + 1);
    state.set_dipper_times(state.dipper_times() + 1);

    if (!givePrizeFrom(*pool, player, reply.mutable_prizes()))
        return proto::NOT_HERE;
    recordPrize(player, reply.prizes(0));
    count(player, TASK_WISH);
    *reply.mutable_player() = state;
    *reply.mutable_records() = player.server.state.get<msg::DipperQueryRes>().records();
    return 0;
}

/// Each bot has a tree, too.
int wishAsBot(Player& bot)
{
    if (ownState(bot).dipper_end_time() <= bot.server.now())
        plantNewTree(bot, vz::localDate(bot.server.now()));
    msg::DipperGachaRes reply;
    return makeWish(bot, {}, reply);
}
void beginBotDay(Player& bot)
{
    ownState(bot).set_dipper_times(0);
}
const BotRoutine wishing({.name = "wish", .from = 15, .every = HOUR, .act = wishAsBot, .beginDay = beginBotDay});

/// The player has left the screen, which changes nothing here.
int quit(Player&, const msg::DipperQuitReq&, msg::DipperQuitRes&)
{
    return 0;
}

int getBox(Player& player, const msg::DipperBoxAwardReq& request, msg::DipperBoxAwardRes& reply)
{
    int64_t growth = player.amount(ITEM_WISH_ENTRY);
    auto level = treeLevelOf(growth);
    auto boxes = level ? rowFor(ownState(player), tables().getDipperChestInfos(), level->level()) : nullptr;
    if (!boxes || request.index() < 0 || request.index() >= boxCount(*boxes))
        return proto::NOT_FOUND;
    auto box = static_cast<int>(request.index());
    if (growth < boxes->exp(box))
        return proto::NOT_YET;
    if (vz::hasBit(player.stats().dipper_box_stat(), bitOf(box)))
        return proto::ALREADY_DONE;
    player.changeStats().set_dipper_box_stat(vz::withBit(player.stats().dipper_box_stat(), bitOf(box)));
    player.give(prizesOf(Setting(boxes->prize(box))));
    reply.set_index(box);
    return 0;
}

int getTaskPrize(Player& player, const msg::DipperTaskAwardReq& request, msg::DipperTaskAwardRes& reply)
{
    auto row = rowOf(request.entry());
    auto& role = player.state.change<msg::QueryMyselfRes>();
    bool isOfToday = vz::contains(role.dipper_tasks(), request.entry(), &msg::DipperTask::entry);
    auto& tasks = isOfToday ? *role.mutable_dipper_tasks() : *role.mutable_prev_dipper_tasks();
    auto task = std::ranges::find(tasks, request.entry(), &msg::DipperTask::entry);
    if (!row || task == tasks.end())
        return proto::NOT_FOUND;
    if (task->status() != TREE_TASK_COMPLETE)
        return task->status() == TREE_TASK_CLAIMED ? proto::ALREADY_DONE : proto::NOT_YET;
    task->set_status(TREE_TASK_CLAIMED);
    player.give(growTree(player, growthOf(player, *row, isOfToday ? TaskDay::Today : TaskDay::Yesterday)));
    reply.set_entry(task->entry());
    return 0;
}

/// The red dot is on when a wish is left today, or a task can be claimed.
void updateRedDots(Player& player)
{
    auto level = treeLevelOf(player.amount(ITEM_WISH_ENTRY));
    auto& role = player.state.get<msg::QueryMyselfRes>();
    int64_t wishes = player.state.get<msg::DipperQueryRes>().player().dipper_times();
    auto canBeClaimed = [](auto& task) { return task.status() == TREE_TASK_COMPLETE; };
    setRedDot(player.state, proto::RED_DIPPER_TIMES,
              (level && wishes < level->times()) || std::ranges::any_of(role.dipper_tasks(), canBeClaimed) ||
                  std::ranges::any_of(role.prev_dipper_tasks(), canBeClaimed));
}

Feature feature(FUNCTION_WISH, [] {
    registerTimeFields<msg::DipperQueryRes>({"player.dipper_end_time"}, endOfMonth);
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::DipperQueryReq>(query);
    on<msg::DipperGachaReq>(makeWish);
    on<msg::DipperQuitReq>(quit);
    on<msg::DipperBoxAwardReq>(getBox);
    on<msg::DipperTaskAwardReq>(getTaskPrize);
});

}

void countForWishTree(Player& player, int64_t action, int64_t times)
{
    for (auto& task : *player.state.change<msg::QueryMyselfRes>().mutable_dipper_tasks()) {
        auto row = rowOf(task.entry());
        auto kind = row ? kindOf(*row) : nullptr;
        if (!kind || kind->counted != action || task.status() != TREE_TASK_OPEN)
            continue;
        task.set_progress(std::min(task.progress() + times, row->progress()));
        if (task.progress() >= row->progress())
            task.set_status(TREE_TASK_COMPLETE);
    }
}

}
