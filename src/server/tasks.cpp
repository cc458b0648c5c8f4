#include "server/tasks.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/protocol.h"
#include "message/task.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/access.h"
#include "server/campaign.h"
#include "server/carnival.h"
#include "server/festival.h"
#include "server/mail.h"
#include "server/prizeboxes.h"
#include "server/wish.h"
#include "table/tasks.pb.h"
#include "vz/Json.h"

namespace server {

namespace {

constexpr int64_t DAILY = 1; // class of a task that begins anew every day

auto& tasks(Player& player)
{
    return *player.state.change<msg::QueryMyselfActivityRes>().mutable_tasks();
}

using Tasks = google::protobuf::RepeatedPtrField<msg::TaskRecord>;

msg::TaskRecord* taskOf(Tasks& tasks, int64_t entry)
{
    auto found = std::ranges::find(tasks, entry, &msg::TaskRecord::entry);
    return found == tasks.end() ? nullptr : &*found;
}

/// Sets how far the player has come with a task. False when nothing has changed.
bool setProgress(msg::TaskRecord& task, const table::TaskInfo& row, int64_t amount)
{
    if (task.status() == TASK_CLAIMED)
        return false;
    // A task that is followed by another one counts on beyond its goal, because the next one goes on from there.
    bool hasNext = row.child() != 0;
    int64_t counted = hasNext ? amount : std::min(amount, row.progress());
    bool completes = task.status() == TASK_OPEN && amount >= row.progress();
    if (task.progress() == counted && !completes)
        return false;
    task.set_progress(counted);
    if (completes)
        task.set_status(TASK_COMPLETE);
    return true;
}

/// `parent` is the task before it in a chain, which only shows one at a time; null when the player doesn't have it.
bool isUnlocked(Player& player, const table::TaskInfo& row, const msg::TaskRecord* parent)
{
    bool isParentClaimed = !row.parent() || (parent && parent->status() == TASK_CLAIMED);
    return row.valid() == 1 && row.player_level() <= player.level() && row.vip_level() <= player.info().vip() &&
           isParentClaimed;
}

bool countSame(const table::TaskInfo& one, const table::TaskInfo& other)
{
    return one.class_() == other.class_() && one.require_type() == other.require_type() &&
           std::ranges::equal(one.arg(), other.arg());
}

/// The task goes on from what others have counted that ask for the same: the step before it in a chain, or any that
/// appeared at a lower level.
msg::TaskRecord& addTask(Tasks& all, const table::TaskInfo& row)
{
    int64_t counted = 0;
    for (auto& other : all)
        if (auto known = tables().getTaskInfo(other.entry()); known && countSame(*known, row))
            counted = std::max(counted, other.progress());
    auto& task = *all.Add();
    task.set_entry(row.entry());
    task.set_status(TASK_OPEN);
    task.set_progress(0);
    setProgress(task, row, counted);
    return task;
}

/// Adds the tasks that the player has unlocked, and updates those that ask for a state, such as a level.
void renew(Player& player)
{
    // This changes a copy. Mostly nothing changes, and then the player's state needn't be saved.
    Tasks all = player.state.get<msg::QueryMyselfActivityRes>().tasks();
    bool hasChanged = false;
    for (auto& row : tables().getTable<table::TaskInfo>()) {
        auto task = taskOf(all, row.entry());
        if (!task) {
            auto parent = row.parent() ? taskOf(all, row.parent()) : nullptr;
            if (!isUnlocked(player, row, parent))
                continue;
            task = &addTask(all, row);
            hasChanged = true;
        }
        if (auto now = presentValue(player, row.require_type(), row.arg().empty() ? 0 : row.arg(0)))
            hasChanged |= setProgress(*task, row, *now);
    }
    if (hasChanged)
        tasks(player).Swap(&all);
}

/// Sends by mail what the player has earned with the tasks of the day that is over, and not claimed.
void mailPrizesLeft(Player& player)
{
    if (!hasLevelFor(player, FUNCTION_TASK)) // he hasn't heard of them yet
        return;
    Prizes left;
    int64_t experience = 0;
    int64_t points = player.daily().task_score(), opened = player.daily().task_score_status();
    bool hasPlayed = points > 0;
    for (auto& task : tasks(player)) {
        auto row = tables().getTaskInfo(task.entry());
        if (!row || row->class_() != DAILY || task.status() != TASK_COMPLETE)
            continue;
        hasPlayed |= row->require_type() != TASK_LOGIN;
        left.MergeFrom(roll(player.server, row->drops(), player.level()));
        experience += row->player_xp();
        points += pointsOf(*row, player.level());
    }
    if (!hasPlayed) // the task of coming is also complete on days on which the player stays away
        return;
    // A new level waits for the next experience: while the player signs in, nothing could announce what it opens.
    player.changeInfo().set_xp(player.info().xp() + experience);
    left.MergeFrom(takeUnopenedBoxes(player, prizeBoxesOf("TASK_SCORE_AWARD"), points, opened));
    mailUnclaimed(player, FUNCTION_TASK, std::move(left));
}

void beginDay(Player& player)
{
    mailPrizesLeft(player);
    auto& all = tasks(player);
    auto over = std::remove_if(all.begin(), all.end(), [](auto& task) {
        auto row = tables().getTaskInfo(task.entry());
        return row && row->class_() == DAILY;
    });
    all.erase(over, all.end());
    player.changeDaily().set_task_score(0);
    player.changeDaily().set_task_score_status(0);
    renew(player);
    count(player, TASK_LOGIN);
}

/// Gives the prizes of a completed task. Its experience is only added up: the caller gives it at the end, so that a new
/// level doesn't change the prizes of other tasks that are claimed with this one.
int claim(Player& player, msg::TaskRecord* task, Prizes& prizes, int64_t& experience)
{
    auto row = task ? tables().getTaskInfo(task->entry()) : nullptr;
    if (!row)
        return proto::NOT_FOUND;
    if (task->status() != TASK_COMPLETE)
        return task->status() == TASK_CLAIMED ? proto::ALREADY_DONE : proto::NOT_YET;
    task->set_status(TASK_CLAIMED);
    player.changeDaily().set_task_score(player.daily().task_score() + pointsOf(*row, player.level()));
    auto fallen = roll(player.server, row->drops(), player.level());
    giveOrMail(player, FUNCTION_TASK, fallen);
    prizes.MergeFrom(fallen);
    experience += row->player_xp();
    return 0;
}

int getPrize(Player& player, const msg::TaskGetAwardReq& request, msg::TaskGetAwardRes& reply)
{
    int64_t experience = 0;
    if (int error = claim(player, taskOf(tasks(player), request.task_entry()), *reply.mutable_prizes(), experience))
        return error;
    reply.set_task_entry(request.task_entry());
    reply.set_player_xp(experience);
    player.addExperience(experience);
    return 0;
}

/// Claims all of today's tasks, and the boxes that they open. Achievements have no such button.
int getAllPrizes(Player& player, const msg::TaskGetAwardAllReq&, msg::TaskGetAwardAllRes& reply)
{
    int64_t experience = 0;
    for (auto& task : tasks(player))
        if (auto row = tables().getTaskInfo(task.entry());
            row && row->class_() == DAILY && task.status() == TASK_COMPLETE)
            claim(player, &task, *reply.mutable_prizes(), experience);
    auto& daily = player.changeDaily();
    int64_t opened = daily.task_score_status(); // gets a mark for each box that is opened now
    auto found = takeUnopenedBoxes(player, prizeBoxesOf("TASK_SCORE_AWARD"), daily.task_score(), opened);
    daily.set_task_score_status(opened);
    player.give(found);
    reply.mutable_prizes()->MergeFrom(found);
    reply.set_player_xp(experience);
    player.addExperience(experience);
    return 0;
}

/// Opens one of the boxes for the points of today's tasks.
int getScorePrize(Player& player, const msg::TaskScoreAwardReq& request, msg::TaskScoreAwardRes& reply)
{
    auto& daily = player.changeDaily();
    int64_t opened = daily.task_score_status();
    int error = openPrizeBox(player, prizeBoxesOf("TASK_SCORE_AWARD"), daily.task_score(), request.index() + 1, opened,
                             reply.mutable_prizes());
    daily.set_task_score_status(opened);
    return error;
}

Feature feature(FUNCTION_TASK, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, renew);
    on<msg::TaskGetAwardReq>(getPrize);
    on<msg::TaskGetAwardAllReq>(getAllPrizes);
    on<msg::TaskScoreAwardReq>(getScorePrize);
});

}

std::optional<int64_t> presentValue(Player& player, int64_t kind, int64_t argument)
{
    switch (kind) {
    case TASK_PLAYER_LEVEL:
        return player.level();
    case TASK_POWER:
        return player.info().ability();
    case TASK_HERO_NUMBER:
        return player.state.get<msg::QueryMyselfHeroRes>().heroes_size();
    case TASK_STAGE_ENTRY:
        return isPassed(player, argument);
    default:
        return {};
    }
}

void count(Player& player, int64_t kind, int64_t times, int64_t argument)
{
    countForWishTree(player, kind, times);
    countCarnival(player, kind, times, argument);
    countActivities(player, kind, times);
    bool asksForState = presentValue(player, kind).has_value(); // such as a level
    if (asksForState)
        return; // `renew` updates these tasks
    for (auto& task : tasks(player)) {
        auto row = tables().getTaskInfo(task.entry());
        if (row && asksFor(*row, kind, argument))
            setProgress(task, *row, task.progress() + times);
    }
}

}
