#include "server/festival.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/festival.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/prizes.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "message/activity.pb.h"
#include "message/festival.pb.h"
#include "save/festival.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/access.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/keepNewest.h"
#include "server/mail.h"
#include "server/sortedByKey.h"
#include "server/tasks.h"
#include "server/timeFields.h"
#include "vz/Date.h"
#include "vz/Text.h"
#include "vz/ranges.h"
#include <fmt/ranges.h>

namespace server {

namespace {

using Part = save::Festivals::Part;

save::Festivals& festivals(Player& player)
{
    return player.state.change<save::Festivals>();
}

// --- running activities

/// The function that opens the screen with the activity.
int64_t screenFunctionOf(const Activity& activity)
{
    switch (activity.place) {
    case Activity::Hub:
        return FUNCTION_ACTIVITY;
    case Activity::Festival:
        return FUNCTION_FESTIVAL;
    case Activity::Returning:
        return FUNCTION_CALLBACK;
    case Activity::Own:
        break;
    }
    if (activity.kind == Activity::Flip)
        return FUNCTION_FLIP_CARDS;
    if (activity.kind == Activity::Eggs)
        return FUNCTION_Egg;
    return FUNCTION_HOME; // multipliers have no screen. Like the town, they are open to everybody
}

/// When a round of the activity is open to a player. A round is a year or, in activities for returning players, the
/// day on which this one came back.
Window windowOfRound(const Activity& activity, int64_t round)
{
    if (!activity.isForReturned)
        return windowOf(activity, vz::midnightOf(static_cast<int>(round), 1, 1));
    // Exchanges last a week longer than tasks, whose last prizes come by mail once they are over.
    int64_t days = activity.kind == Activity::Exchange ? 21 : 14;
    Window window{round, round ? dayAfter(round, days) : 0}; // empty for who has never come back
    if (activity.ended)
        window.to = std::min(window.to, activity.ended);
    return window;
}

Running roundOf(Player& player, const std::shared_ptr<const Activity>& activity)
{
    int64_t round = activity->isForReturned ? player.state.get<save::Festivals>().returned()
                                            : vz::localDate(player.server.now()).year;
    return {activity, windowOfRound(*activity, round), round};
}

/// All activities that have begun, also those that the player can only see at a higher level: what the player does
/// before that counts, too.
std::vector<Running> startedActivities(Player& player)
{
    std::vector<Running> all;
    for (auto& activity : calendarOf(player.server))
        if (auto round = roundOf(player, activity); round.window.isOpen(player.server.now()))
            all.push_back(std::move(round));
    return all;
}

bool isVisible(Player& player, const Running& running)
{
    return hasLevelFor(player, screenFunctionOf(*running.activity)) && hasLevelFor(player, running.activity->function);
}

/// The open activity with that number, if it is of one of these kinds.
std::optional<Running> findRunning(Player& player, int64_t id, std::initializer_list<Activity::Kind> kinds)
{
    for (auto& running : runningFor(player))
        if (running.activity->id == id && std::ranges::count(kinds, running.activity->kind))
            return running;
    return {};
}

// --- progress

/// The player's part in the activity's present round. Null when it isn't among `parts`.
const Part* findPart(const google::protobuf::Map<int64_t, Part>& parts, const Running& running)
{
    auto found = parts.find(running.activity->key);
    bool isOfThisRound = found != parts.end() && found->second.round() == running.round;
    return isOfThisRound ? &found->second : nullptr;
}

/// An activity may have been closed too early: by a wrong clock, or because the operators' file lacked it for a while.
/// Then the player goes on with the part that was archived. Null when there is none.
const Part* archivedPart(Player& player, const Running& running)
{
    auto archived = findPart(player.state.get<save::Festivals>().closed(), running);
    // The operators can also hold an activity twice in a year. The second time, players begin anew.
    bool isHeldAgain = archived && running.window.from >= archived->ended();
    return isHeldAgain ? nullptr : archived;
}

/// What the player has done in an activity; empty at first. Only for reading.
const Part& partOf(Player& player, const Running& running)
{
    static const Part NONE;
    if (auto part = findPart(player.state.get<save::Festivals>().parts(), running))
        return *part;
    auto archived = archivedPart(player, running);
    return archived ? *archived : NONE;
}

void restartDailyTasks(Part& part, const Activity& activity)
{
    for (int64_t number = 1; number <= std::ssize(activity.rows); number++)
        if (activity.rows[static_cast<size_t>(number - 1)].isDaily)
            part.mutable_rows()->erase(number);
}

/// For changing. In a new round the part begins empty. If the activity was closed too early, and goes on, the archived
/// part is restored.
Part& changePart(Player& player, const Running& running)
{
    auto& part = (*festivals(player).mutable_parts())[running.activity->key];
    if (part.round() == running.round)
        return part;
    part = partOf(player, running); // the archived part or an empty one
    // The daily tasks in an archived part are those of the day on which the activity ended.
    bool endedBeforeToday = part.ended() && part.ended() <= vz::startOfDay(player.server.now());
    if (endedBeforeToday)
        restartDailyTasks(part, *running.activity);
    part.clear_ended();
    part.set_round(running.round);
    return part;
}

/// What the player has done for a row.
save::Festivals::Row recordOf(const Part& part, int64_t number)
{
    auto found = part.rows().find(number);
    return found == part.rows().end() ? save::Festivals::Row() : found->second;
}

/// How often the player has claimed, exchanged or bought what a row gives.
int64_t timesTaken(const Part& part, int64_t number)
{
    return recordOf(part, number).times();
}

/// Rows count from 1, as the client names them.
const Activity::Row* rowOf(const Activity& activity, int64_t number)
{
    return number < 1 || number > std::ssize(activity.rows) ? nullptr : &activity.rows[static_cast<size_t>(number - 1)];
}

/// On how many days the player has to pay for the prize of that row, in a recharge activity: on three for "day 3", and
/// for the prize of all days on as many as there are such rows.
int64_t neededDays(const Activity& activity, const Activity::Row& row)
{
    if (row.what == Activity::ALL_DAYS)
        return std::ranges::count(activity.rows, TASK_RECHARGE_DAILY, &Activity::Row::task);
    auto number = row.often.substr(row.often.find_last_of(' ') + 1); // the 3 of "day 3"
    return static_cast<int64_t>(vz::toNumber(number).value_or(0));
}

/// In a recharge activity all rows ask for the same payment a day, which stands in the first one.
int64_t goalOf(const Activity& activity, const Activity::Row& row)
{
    return activity.kind == Activity::Recharge ? activity.rows[0].goal : row.goal;
}

int64_t progressOf(Player& player, const Activity& activity, const Part& part, int64_t number)
{
    auto& row = *rowOf(activity, number);
    if (activity.kind == Activity::Recharge)
        return neededDays(activity, row) <= part.paid_days() ? goalOf(activity, row) : 0;
    // A level and the like aren't counted: `presentValue` looks up how far the player is.
    return presentValue(player, row.task()).value_or(recordOf(part, number).progress());
}

/// How often the prizes of a task can be claimed now.
int64_t claimable(Player& player, const Activity& activity, const Part& part, int64_t number)
{
    constexpr Activity::Kind EARNED[] = {Activity::Tasks, Activity::Recharge, Activity::Eggs};
    auto& row = *rowOf(activity, number);
    if (!vz::contains(EARNED, activity.kind) || !goalOf(activity, row))
        return 0;
    int64_t earned = std::min(progressOf(player, activity, part, number) / goalOf(activity, row), row.times);
    return std::max<int64_t>(0, earned - timesTaken(part, number));
}

bool canExchange(Player& player, const Activity& activity, const Part& part, int64_t number)
{
    auto& row = *rowOf(activity, number);
    return activity.kind == Activity::Exchange && timesTaken(part, number) < row.times &&
           std::ranges::all_of(row.gives, [&](auto& price) { return player.amount(price.item) >= price.amount; });
}

/// Whether something can be claimed or, if exchanges count, exchanged there now.
bool hasClaimable(Player& player, const Running& running, bool countsExchanges = true)
{
    auto& activity = *running.activity;
    auto& part = partOf(player, running);
    for (int64_t number = 1; number <= std::ssize(activity.rows); number++)
        if (claimable(player, activity, part, number) > 0 ||
            (countsExchanges && canExchange(player, activity, part, number)))
            return true;
    return false;
}

// --- prizes

void add(Prizes& prizes, const Activity::Row& row, int64_t times)
{
    for (auto& thing : row.gets) {
        auto same = std::ranges::find(prizes, thing.item, &msg::ClientPrizeEntry::refer);
        auto& prize = same == prizes.end() ? *prizes.Add() : *same;
        prize.set_category(TYPE_ITEM);
        prize.set_refer(thing.item);
        prize.set_amount(prize.amount() + thing.amount * times);
    }
}

Prizes prizesOf(const Activity::Row& row, int64_t times = 1)
{
    Prizes prizes;
    add(prizes, row, times);
    return prizes;
}

enum Tasks { ALL_TASKS, DAILY_TASKS };

Prizes takeUnclaimed(Player& player, const Activity& activity, Part& part, Tasks which)
{
    Prizes prizes;
    for (int64_t number = 1; number <= std::ssize(activity.rows); number++) {
        auto& row = *rowOf(activity, number);
        int64_t times = which == DAILY_TASKS && !row.isDaily ? 0 : claimable(player, activity, part, number);
        if (!times)
            continue;
        add(prizes, row, times);
        auto& state = (*part.mutable_rows())[number];
        state.set_times(state.times() + times);
    }
    return prizes;
}

/// Restores the day on which the player last came back, if the saved one lies in the future: it is from a clock that
/// was days ahead.
void undoWrongClock(Player& player)
{
    bool isInFuture = player.state.get<save::Festivals>().returned() > player.server.now() + vz::DAY;
    if (!isInFuture)
        return;
    festivals(player).set_returned(festivals(player).returned_before());
    festivals(player).clear_returned_before();
}

/// Keeps the player's part in an activity for some days after it is closed, in case that was too early.
void archivePart(Player& player, int64_t key, const Part& part, int64_t ended)
{
    constexpr int64_t KEPT = 7; // days
    int64_t now = player.server.now();
    auto& closed = *festivals(player).mutable_closed();
    eraseIf(closed, [&](auto& each) { return each.second.closed() < dayAfter(now, -KEPT); });
    closed[key] = part;
    closed[key].set_closed(now);
    closed[key].set_ended(ended);
}

/// Sends by mail what the player has earned in an activity that is over, and archives the player's part in it.
void closeActivity(Player& player, const Activity& activity, int64_t key, int64_t ended)
{
    constexpr int64_t MAIL = 81;
    auto& part = (*festivals(player).mutable_parts())[key];
    if (auto prizes = takeUnclaimed(player, activity, part, ALL_TASKS); !prizes.empty())
        sendMail(player, {.entry = MAIL, .arguments = {activity.name}, .prizes = prizes});
    // Activities end at midnight, unless the operators remove them during the day. They may put this one back today,
    // and then the player goes on with the archived part.
    bool wasRemovedToday = ended > vz::startOfDay(player.server.now());
    if (wasRemovedToday && player.isBeginningDay) // the part still has the daily tasks of an earlier day
        restartDailyTasks(part, activity);
    archivePart(player, key, part, ended);
}

/// Closes the activities that are over for the player. One that the calendar no longer knows is only dropped.
void closeEndedActivities(Player& player)
{
    undoWrongClock(player);
    for (auto [key, part] : sortedByKey(player.state.get<save::Festivals>().parts())) {
        auto& all = calendarOf(player.server);
        auto activity = std::ranges::find(all, key, [](auto& each) { return each->key; });
        if (activity != all.end()) {
            int64_t ended = windowOfRound(**activity, part.round()).to;
            // This also keeps a future round, which a wrong clock has begun: so nothing in it can be claimed twice.
            if (player.server.now() < ended)
                continue;
            closeActivity(player, **activity, key, ended);
        }
        festivals(player).mutable_parts()->erase(key);
    }
}

/// Daily tasks begin anew. What wasn't claimed yesterday comes by mail.
void beginDay(Player& player)
{
    closeEndedActivities(player);
    Prizes prizes;
    std::vector<std::string> names;
    for (auto& running : startedActivities(player)) {
        if (partOf(player, running).rows().empty())
            continue;
        auto& part = changePart(player, running);
        auto left = takeUnclaimed(player, *running.activity, part, DAILY_TASKS);
        if (!left.empty())
            names.push_back(running.activity->name);
        prizes.MergeFrom(left);
        restartDailyTasks(part, *running.activity);
    }
    if (!prizes.empty())
        sendMail(player, {.entry = Mail::UNCLAIMED_PRIZES,
                          .arguments = {fmt::format("{}", fmt::join(names, "、"))},
                          .prizes = prizes});
}

// --- counting

void addProgress(Player& player, const Running& running, int64_t kind, int64_t times)
{
    for (int64_t number = 1; number <= std::ssize(running.activity->rows); number++) {
        auto& row = *rowOf(*running.activity, number);
        if (row.task() != kind || presentValue(player, kind)) // a level and the like aren't counted, but looked up
            continue;
        auto& state = (*changePart(player, running).mutable_rows())[number];
        state.set_progress(std::min(state.progress() + times, row.goal * row.times));
    }
}

/// Counts today as a day on which the player has signed in: once, and only when the player is online.
void countDay(Player& player, const Running& running)
{
    int64_t today = player.day();
    if (running.activity->kind != Activity::Tasks || player.connection.expired() ||
        partOf(player, running).login() == today)
        return;
    changePart(player, running).set_login(today);
    addProgress(player, running, TASK_LOGIN, 1);
}

/// Counts a payment for a recharge activity, and the day once enough has been paid on it.
void countPayment(Player& player, const Running& running, int64_t money)
{
    int64_t goal = goalOf(*running.activity, running.activity->rows[0]);
    auto& part = changePart(player, running);
    int64_t today = vz::startOfDay(player.server.now()), before = part.paid_day() == today ? part.paid() : 0;
    part.set_paid_day(today);
    part.set_paid(before + money);
    if (before < goal && part.paid() >= goal)
        part.set_paid_days(part.paid_days() + 1);
}

// --- replies and notifications

/// By this mark the client knows activities with a page of their own. Any other value is a function, which has to be
/// open.
int64_t markOf(const Activity& activity)
{
    using namespace FestivalDefine;
    if (activity.kind == Activity::Notice)
        return MARK_NOTICE;
    if (activity.place == Activity::Hub && activity.kind == Activity::Tasks && !activity.function)
        return MARK_TASK_CARDS; // the hub's own page for tasks
    if (activity.place != Activity::Returning)
        return activity.function;
    if (activity.kind == Activity::Exchange)
        return MARK_RETURN_EXCHANGE;
    auto areAll = [&](std::initializer_list<int64_t> tasks) {
        return std::ranges::all_of(activity.rows, [&](auto& row) { return vz::contains(tasks, row.task()); });
    };
    if (areAll({TASK_PLAYER_LEVEL}))
        return MARK_RETURN_LEVEL;
    if (areAll({TASK_RECHARGE, TASK_RECHARGE_DAILY}))
        return MARK_RETURN_VIP;
    return 0;
}

/// The code of the activity's picture in image/configImage/activityIcon. "001" to "005" mean the pictures 301 to 305,
/// all other codes are the picture's own number.
std::string iconOf(const Activity& activity)
{
    static const std::map<Activity::Kind, std::string> ICONS{{Activity::Tasks, "001"},
                                                             {Activity::Exchange, "002"},
                                                             {Activity::Stall, "004"},
                                                             {Activity::Recharge, "5"},
                                                             {Activity::Notice, "306"}};
    auto icon = ICONS.find(activity.kind);
    return icon == ICONS.end() ? "" : icon->second;
}

int typeOf(const Activity& activity)
{
    return activity.kind == Activity::Exchange ? activity_type::AC_EXCHANGE
           : activity.kind == Activity::Stall  ? activity_type::AC_DISCOUNT
                                               : activity_type::AC_TASK;
}

void fill(msg::ClientActivitySwitch& window, const Running& running)
{
    window.set_start_time(running.window.from);
    window.set_end_time(running.window.to);
}

int list(Player& player, const msg::ActivitySimpleDataQueryReq&, msg::ActivitySimpleDataQueryRes& reply)
{
    for (int type : {activity_type::AC_EXCHANGE, activity_type::AC_TASK, activity_type::AC_DISCOUNT}) {
        auto& group = *reply.add_simple_data();
        group.set_ac_type(type);
        for (auto& running : runningFor(player)) {
            auto& activity = *running.activity;
            if (activity.place == Activity::Own || typeOf(activity) != type)
                continue;
            auto& info = *group.add_infos();
            info.set_id(activity.id);
            info.set_short_title(activity.name);
            fill(*info.mutable_sw(), running);
            info.set_icon(iconOf(activity));
            info.set_pos(activity.place);
            info.set_sort(activity.order);
            info.set_client_mark(markOf(activity));
        }
    }
    return 0;
}

/// Fills in the fields that all three kinds of replies have.
template<class Answer>
void describe(Answer& answer, const Activity& activity)
{
    answer.set_title(activity.name);
    answer.set_short_title(activity.name);
    answer.set_icon(iconOf(activity));
    answer.set_pos(activity.place);
    answer.set_keeper(activity.keeper);
    answer.set_says(activity.says);
}

/// The money of the last day on which the player paid, and that day.
std::string paymentOf(const Part& part)
{
    return part.paid_day() ? fmt::format("0,{},0,{}", part.paid(), vz::localDate(part.paid_day()).yyyymmdd()) : "";
}

/// What the player has done for the next prize of a task. Once all are claimed, the task stays complete.
int64_t progressToNextPrize(Player& player, const Activity& activity, const Part& part, int64_t number)
{
    auto& row = *rowOf(activity, number);
    int64_t goal = goalOf(activity, row), progress = progressOf(player, activity, part, number);
    int64_t claimed = timesTaken(part, number);
    if (claimed < row.times)
        progress -= claimed * goal;
    return std::min(progress, goal);
}

void describeTask(Player& player, msg::ClientActivityTask& task, const Activity& activity, const Part& part,
                  int64_t number)
{
    auto& row = *rowOf(activity, number);
    task.set_entry(number);
    bool isRecharge = activity.kind == Activity::Recharge;
    task.set_kind(isRecharge ? int64_t{ACTIVITY_TASK_RECHARGE_ACCUMULATE_DAILY} : row.task());
    task.set_sort(number);
    *task.mutable_prizes() = prizesOf(row);
    // Money is counted in hundredths, but shown in whole units where it is one task among others.
    bool isMoneyTask = !isRecharge && (row.task() == TASK_RECHARGE || row.task() == TASK_RECHARGE_DAILY);
    int64_t unit = isMoneyTask ? 100 : 1;
    task.set_total_progress(goalOf(activity, row) / unit);
    task.set_progress(progressToNextPrize(player, activity, part, number) / unit);
    task.set_total_awards(row.times);
    task.set_awards(timesTaken(part, number));
    task.set_daily(row.isDaily);
    if (isRecharge) {
        task.set_now_arg(paymentOf(part));
        task.add_args(neededDays(activity, row));
    }
}

/// False for tasks in modes that aren't open to the player yet, and when too few days are left to sign in on.
bool canReach(Player& player, const Running& running, int64_t number)
{
    static const std::map<int64_t, int64_t> MODES{{TASK_ARENA, FUNCTION_ARENA},
                                                  {TASK_ELITE, FUNCTION_ELITE},
                                                  {TASK_EXPLORE, FUNCTION_EXPLORE_PALACE},
                                                  {TASK_BOUNTY, FUNCTION_BOUNTY},
                                                  {TASK_PAGODA, FUNCTION_PAGODA},
                                                  {TASK_RESOURCE, FUNCTION_RESOURCE},
                                                  {TASK_STAR_UP, FUNCTION_HERO_STAR_UP},
                                                  {TASK_TRANSPORT, FUNCTION_TRANSPORT},
                                                  {TASK_TRIALS, FUNCTION_DAILY_TRAIN}};
    auto& row = *rowOf(*running.activity, number);
    auto mode = MODES.find(row.task());
    if (mode != MODES.end())
        return hasLevelFor(player, mode->second);
    if (row.task() != TASK_LOGIN)
        return true;
    int64_t daysAfterToday = vz::daysBetween(player.server.now(), running.window.to) - 1;
    return progressOf(player, *running.activity, partOf(player, running), number) + daysAfterToday >= row.goal;
}

template<class Request>
int queryTasks(Player& player, const Request& request, msg::QueryActivityRes& reply)
{
    auto running = findRunning(player, request.entry(), {Activity::Tasks, Activity::Recharge, Activity::Notice});
    if (!running)
        return proto::NOT_HERE;
    auto& activity = *running->activity;
    auto& answer = *reply.mutable_activity();
    describe(answer, activity);
    answer.set_entry(activity.id);
    answer.set_sort(activity.order);
    answer.set_desc(activity.about);
    answer.set_start_time(running->window.from);
    answer.set_end_time(running->window.to);
    answer.set_client_mark(markOf(activity));
    for (int64_t number = 1; number <= std::ssize(activity.rows); number++)
        if (canReach(player, *running, number))
            describeTask(player, *answer.add_tasks(), activity, partOf(player, *running), number);
    return 0;
}

int queryExchange(Player& player, const msg::ActivityExchangeQueryReq& request, msg::ActivityExchangeQueryRes& reply)
{
    auto running = findRunning(player, request.id(), {Activity::Exchange});
    if (!running)
        return proto::NOT_HERE;
    auto& activity = *running->activity;
    auto& answer = *reply.mutable_ex();
    describe(answer, activity);
    answer.set_id(activity.id);
    answer.set_memo(activity.about);
    fill(*answer.mutable_sw(), *running);
    answer.set_client_mark(markOf(activity));
    for (int64_t number = 1; number <= std::ssize(activity.rows); number++) {
        auto& row = *rowOf(activity, number);
        auto& task = *answer.add_tasks();
        task.set_id(number);
        for (auto& price : row.gives)
            *task.add_ex_bef() = makePrize(price.item, price.amount);
        *task.mutable_ex_aft() = prizesOf(row);
        task.set_ex_limit_times(row.times);
        task.set_times(timesTaken(partOf(player, *running), number));
        task.set_sort(number);
    }
    return 0;
}

int queryStall(Player& player, const msg::ActivityMallQueryReq& request, msg::ActivityMallQueryRes& reply)
{
    auto running = findRunning(player, request.mall_entry(), {Activity::Stall});
    if (!running)
        return proto::NOT_HERE;
    auto& activity = *running->activity;
    auto& answer = *reply.mutable_goods_list();
    describe(answer, activity);
    answer.set_mall_entry(activity.id);
    answer.set_memo(activity.about);
    fill(*answer.mutable_sw(), *running);
    for (int64_t number = 1; number <= std::ssize(activity.rows); number++) {
        auto& row = *rowOf(activity, number);
        auto& goods = *answer.add_goods_list();
        goods.set_id(number);
        goods.set_entry(number);
        *goods.mutable_prizes() = prizesOf(row);
        goods.set_cost_type(TYPE_ITEM);
        goods.set_item_id(row.gives[0].item);
        goods.set_cost_amount(row.gives[0].amount);
        goods.set_prime_cost(row.priceBefore);
        goods.set_buy_limit_times(row.times);
        goods.set_goods_buy_count(timesTaken(partOf(player, *running), number));
    }
    return 0;
}

/// The red dots of the festival, or those of the other two hubs, which the client asks for together.
int queryDots(Player& player, const msg::ActivityRedPointsQueryReq& request, msg::ActivityRedPointsQueryRes& reply)
{
    auto isAskedFor = [isFestival = request.icon_type() == ACTIVITY_POS_FESTIVAL](Activity::Place place) {
        return isFestival ? place == Activity::Festival : place == Activity::Hub || place == Activity::Returning;
    };
    for (int type : {activity_type::AC_EXCHANGE, activity_type::AC_TASK}) {
        auto& dots = *reply.add_value();
        dots.set_ac_type(type);
        for (auto& running : runningFor(player)) {
            auto& activity = *running.activity;
            if (isAskedFor(activity.place) && typeOf(activity) == type && hasClaimable(player, running))
                dots.add_ac_entry(activity.id);
        }
    }
    return 0;
}

// --- claiming and buying

int claim(Player& player, const msg::FinishActivityTaskReq& request, msg::FinishActivityTaskRes& reply)
{
    auto running = findRunning(player, request.activity_entry(), {Activity::Tasks, Activity::Recharge});
    int64_t number = request.task_entry();
    auto row = running ? rowOf(*running->activity, number) : nullptr;
    if (!row)
        return running ? proto::NOT_FOUND : proto::NOT_HERE;
    auto& activity = *running->activity;
    if (!claimable(player, activity, partOf(player, *running), number))
        return timesTaken(partOf(player, *running), number) >= row->times ? proto::ALREADY_DONE : proto::NOT_YET;
    auto& part = changePart(player, *running);
    auto& state = (*part.mutable_rows())[number];
    state.set_times(state.times() + 1);
    player.give(prizesOf(*row));

    msg::ClientActivityTask task; // as in the list of tasks; the reply has only some of its fields
    describeTask(player, task, activity, part, number);
    auto& answer = *reply.mutable_task();
    answer.set_entry(number);
    answer.set_now_arg(task.now_arg());
    answer.set_progress(task.progress());
    answer.set_awards(task.awards());
    return 0;
}

/// Buys something from a row, several times at once.
int buy(Player& player, std::optional<Running> running, int64_t number, int64_t count)
{
    auto row = running ? rowOf(*running->activity, number) : nullptr;
    if (!row)
        return running ? proto::NOT_FOUND : proto::NOT_HERE;
    int64_t bought = timesTaken(partOf(player, *running), number);
    if (count < 1 || count > row->times - bought)
        return proto::LIMIT_REACHED;
    auto prices = row->gives;
    for (auto& price : prices)
        price.amount *= count;
    if (!player.pay(prices))
        return proto::NOT_ENOUGH;
    (*changePart(player, *running).mutable_rows())[number].set_times(bought + count);
    giveOrMail(player, screenFunctionOf(*running->activity), prizesOf(*row, count));
    return 0;
}

int exchange(Player& player, const msg::ActivityExchangeReq& request, msg::ActivityExchangeRes&)
{
    return buy(player, findRunning(player, request.ex_id(), {Activity::Exchange}), request.ex_task_id(), 1);
}

int buyGoods(Player& player, const msg::ActivityMallBuyReq& request, msg::ActivityMallBuyRes&)
{
    return buy(player, findRunning(player, request.mall_entry(), {Activity::Stall}), request.goods_entry(),
               request.goods_buy_count());
}

// --- all the time

/// Tells which activities with a screen of their own are open. The client asks when it signs in and when a day begins.
void updateActivityScreens(Player& player)
{
    auto& reply = player.state.change<msg::QueryMyselfActivityRes>();
    reply.clear_sw();
    reply.clear_tarot_sw();
    for (auto& activity : calendarOf(player.server)) {
        auto round = roundOf(player, activity);
        if (!round.window.isOpen(player.server.now()))
            continue;
        if (activity->kind == Activity::Eggs)
            fill(*reply.mutable_sw(), round);
        else if (activity->kind == Activity::Flip)
            fill(*reply.mutable_tarot_sw(), round);
    }
}

bool hasFestival(Player& player)
{
    return std::ranges::any_of(runningFor(player),
                               [](auto& running) { return running.activity->place == Activity::Festival; });
}

template<class List>
void setMember(List& list, int64_t value, bool isIn)
{
    list.erase(std::remove(list.begin(), list.end(), value), list.end());
    if (isIn)
        list.Add(value);
}

/// Only players who have come back after a long time see the entrance to what is kept for them, with a dot while
/// something can be claimed.
void updateReturnEntrance(Player& player, bool isVisible, bool hasDot)
{
    auto& hidden = player.state.get<msg::QueryMyselfRes>().function_blacklist();
    auto& dots = player.state.get<msg::QueryMyselfActivityRes>().function_id();
    if (bool wasVisible = !vz::contains(hidden, FUNCTION_CALLBACK); wasVisible != isVisible)
        setMember(*player.state.change<msg::QueryMyselfRes>().mutable_function_blacklist(), FUNCTION_CALLBACK,
                  !isVisible);
    if (bool hadDot = vz::contains(dots, FUNCTION_CALLBACK); hadDot != hasDot)
        setMember(*player.state.change<msg::QueryMyselfActivityRes>().mutable_function_id(), FUNCTION_CALLBACK, hasDot);
}

/// Takes the player's part out of the archive if the activity was closed too early, and goes on. The archive deletes
/// parts after some days, and then the player could claim the same prizes again.
void restoreArchivedPart(Player& player, const Running& running)
{
    bool isArchived = partOf(player, running).ended() > 0;
    if (isArchived)
        changePart(player, running); // restores it, even if nothing else is to be changed
}

/// Closes what is over, and counts the day for what is open.
void updateFestivals(Player& player)
{
    closeEndedActivities(player);
    for (auto& running : startedActivities(player)) {
        restoreArchivedPart(player, running);
        countDay(player, running);
    }
}

/// Shows the entrances to what is open, with a red dot where something can be claimed.
void updateEntrances(Player& player)
{
    std::set<Activity::Place> open, waiting;
    for (auto& running : runningFor(player)) {
        open.insert(running.activity->place);
        // The player can save for an exchange until the last day.
        if (bool isLastDay = running.window.to - player.server.now() <= vz::DAY;
            hasClaimable(player, running, isLastDay))
            waiting.insert(running.activity->place);
    }
    setRedDot(player.state, proto::ACTIVITY_FESTIVAL, waiting.contains(Activity::Festival));
    setRedDot(player.state, proto::ACTIVITY_COMMON, waiting.contains(Activity::Hub));
    updateReturnEntrance(player, open.contains(Activity::Returning), waiting.contains(Activity::Returning));
    bool isFestivalShown = player.state.get<save::Festivals>().is_told();
    if (isFestivalShown != open.contains(Activity::Festival))
        notifyFestival(player);
}

/// Each place has a function of its own, which `isVisible` checks.
Feature feature(ALWAYS_OPEN, [] {
    at(Moment::NewDay, beginDay);
    for (auto moment : {Moment::SignedIn, Moment::NewDay})
        at(moment, updateActivityScreens);
    at(Moment::Changed, updateFestivals);
    at(Moment::Settled, updateEntrances);
    on<msg::ActivitySimpleDataQueryReq>(list);
    on<msg::QueryActivityReq>(queryTasks<msg::QueryActivityReq>);
    on<msg::QueryActivityNoticeReq>(queryTasks<msg::QueryActivityNoticeReq>);
    on<msg::ActivityExchangeQueryReq>(queryExchange);
    on<msg::ActivityMallQueryReq>(queryStall);
    on<msg::ActivityRedPointsQueryReq>(queryDots);
    on<msg::FinishActivityTaskReq>(claim);
    on<msg::ActivityExchangeReq>(exchange);
    on<msg::ActivityMallBuyReq>(buyGoods);
});

}

std::vector<Running> runningFor(Player& player)
{
    auto all = startedActivities(player);
    std::erase_if(all, [&player](auto& running) { return !isVisible(player, running); });
    return all;
}

std::optional<Running> runningFor(Player& player, Activity::Kind kind)
{
    for (auto& running : runningFor(player))
        if (running.activity->kind == kind)
            return running;
    return {};
}

Progress progressOf(Player& player, const Running& running, size_t row)
{
    auto& part = partOf(player, running);
    auto number = static_cast<int64_t>(row) + 1;
    return {progressOf(player, *running.activity, part, number), timesTaken(part, number),
            claimable(player, *running.activity, part, number)};
}

Prizes takeEarned(Player& player, const Running& running)
{
    return takeUnclaimed(player, *running.activity, changePart(player, running), ALL_TASKS);
}

void countActivities(Player& player, int64_t kind, int64_t amount)
{
    bool isCountedElsewhere = kind == TASK_LOGIN; // by `countDay`
    if (isCountedElsewhere || isBot(player))      // bots claim no prizes
        return;
    for (auto& running : startedActivities(player)) {
        if (running.activity->kind == Activity::Tasks || running.activity->kind == Activity::Eggs)
            addProgress(player, running, kind, amount);
        else if (running.activity->kind == Activity::Recharge && kind == TASK_RECHARGE_DAILY)
            countPayment(player, running, amount);
    }
}

void startReturnOffers(Player& player, int64_t daysAway)
{
    constexpr int64_t MIN_DAYS_AWAY = 30;
    if (daysAway < MIN_DAYS_AWAY)
        return;
    undoWrongClock(player);
    // If the clock is days ahead now, `undoWrongClock` puts this earlier value back once it is right again.
    festivals(player).set_returned_before(festivals(player).returned());
    festivals(player).set_returned(vz::startOfDay(player.server.now()));
}

void notifyFestival(Player& player)
{
    festivals(player).set_is_told(hasFestival(player));
    msg::CelebrateFestivalNotify news;
    news.set_status(festivals(player).is_told());
    player.send(news);
}

}
