#include "app/models/RoleModel.h"
#include "app/models/role/RoleState.h"
#include "app/models/role/fields.h"
#include "app/models/role/rows.h"
#include "app/rules/carnival.h"
#include "app/rules/prizeboxes.h"
#include "message/carnival.pb.h"
#include "table/functions.pb.h"
#include "table/tasks.pb.h"
#include "vz/bits.h"

namespace {

enum TaskClass { Achievement, Daily }; // other classes are special tasks

const table::TaskInfo* rowOf(int64_t task)
{
    return app.configUtils->getTaskInfo(task);
}

}

void RoleModel::storeTask(const msg::TaskRecord& task)
{
    auto row = rowOf(task.entry());
    bool isSpecial = !row || row->class_() > Daily;
    (isSpecial ? state_.specialTasks : state_.tasks)[task.entry()] = task;
}

void RoleModel::updateTaskInfo(const google::protobuf::RepeatedPtrField<msg::TaskRecord>& tasks)
{
    state_.tasks.clear(); // daily tasks may be over; special ones never are
    for (auto& task : tasks)
        storeTask(task);
    app.events.dispatch(SPECIAL_TASK_RED_POINT);
    taskRedPointDeal();
}

void RoleModel::taskChanged(const Delta& delta)
{
    using Task = msg::TaskRecord;
    constexpr void (Task::*SETTERS[])(int64_t) = {&Task::set_entry, &Task::set_progress, &Task::set_status};
    Task change;
    copyFields(delta, change, SETTERS);
    if (!change.has_entry())
        return vz::logError("A task's change without the task");
    Task task;
    for (auto tasks : {&state_.tasks, &state_.specialTasks})
        if (auto known = tasks->find(change.entry()); known != tasks->end())
            task = known->second;
    task.MergeFrom(change); // what the change leaves out stays as it was
    storeTask(task);
    tasksChanged_ = true; // the red dots are updated after all changes of the notification
}

/// Whether the player has enough of the day's points for a box that he hasn't opened yet.
static bool canOpenPointsBox(const msg::DailyStats& daily)
{
    int64_t number = 1;
    for (auto& box : prizeBoxesOf("TASK_SCORE_AWARD")) {
        bool isOpened = vz::hasBit(daily.task_score_status(), number++);
        if (!isOpened && daily.task_score() >= box.points)
            return true;
    }
    return false;
}

/// Tells the screens which red dots tasks have: `taskFlag` is for daily tasks and the boxes for their points,
/// `achievementFlag` for achievements, and `flag` for any of them.
void RoleModel::taskRedPointDeal()
{
    TaskDots dots;
    for (auto& [entry, task] : state_.tasks) {
        if (task.status() != TASK_COMPLETE)
            continue;
        dots.flag = true;
        auto row = rowOf(entry);
        (row && row->class_() == Achievement ? dots.achievementFlag : dots.taskFlag) = true;
    }
    auto& daily = getDailyStats();
    if (!daily.has_task_score() || !daily.has_task_score_status()) // the server hasn't sent the day's points yet
        return;
    if (canOpenPointsBox(daily))
        dots.flag = dots.taskFlag = true;
    app.events.dispatch(TASK_RED_POINT, dots);
}

/// Whether a special task that heads a group is complete.
bool RoleModel::getSpecialTaskRedPot() const
{
    auto headsGroup = [](int64_t task) {
        return vz::contains(app.configUtils->getTable<table::TaskInfo>(), task, &table::TaskInfo::parent_task);
    };
    return std::ranges::any_of(state_.specialTasks, [&](auto& each) {
        return each.second.status() == TASK_COMPLETE && headsGroup(each.first);
    });
}

void RoleModel::markTaskClaimed(int64_t task)
{
    if (auto found = state_.tasks.find(task); found != state_.tasks.end())
        found->second.set_status(TASK_CLAIMED);
    app.events.dispatch(TASK_CHANGED);
    taskRedPointDeal();
}

void RoleModel::markTasksClaimed(int64_t taskClass)
{
    for (auto& [entry, task] : state_.tasks)
        if (auto row = rowOf(entry); row && row->class_() == taskClass && task.status() == TASK_COMPLETE)
            task.set_status(TASK_CLAIMED);
    app.events.dispatch(TASK_CHANGED);
    taskRedPointDeal();
}

/// Updates a wish task. Unlike changes of other tasks, this one always has all values.
void RoleModel::dipperTaskChanged(const Delta& delta)
{
    enum Value { TASK, PROGRESS, STATUS, COUNT };
    if (delta.data_size() < COUNT)
        return vz::logError("A wish task's change has {} values", delta.data_size());
    for (auto tasks : {&state_.dipperTasks, &state_.prevDipperTasks}) // today's, and yesterday's unclaimed ones
        for (auto& task : *tasks)
            if (task.entry() == delta.data(TASK)) {
                task.set_progress(delta.data(PROGRESS));
                task.set_status(delta.data(STATUS));
            }
}

// --- carnival

/// Replaces a carnival task: the server always sends all of its fields.
void RoleModel::carnivalChanged(const Delta& delta)
{
    using Task = msg::CarnivalTaskData;
    constexpr void (Task::*SETTERS[])(int64_t) = {&Task::set_carnival_entry, &Task::set_progress, &Task::set_stats};
    Task task;
    copyFields(delta, task, SETTERS);
    if (task.has_carnival_entry())
        state_.carnivals[task.carnival_entry()] = task;
}

const msg::CarnivalTaskData* RoleModel::getCarnivalByEntry(int64_t entry) const
{
    auto found = state_.carnivals.find(entry);
    return found == state_.carnivals.end() ? nullptr : &found->second;
}

/// Marks a carnival task as claimed.
void RoleModel::setCarnivalInfo(int64_t entry)
{
    constexpr int64_t COMPLETE = 100; // percent
    auto found = state_.carnivals.find(entry);
    if (found == state_.carnivals.end())
        return;
    found->second.set_progress(COMPLETE);
    found->second.set_stats(TASK_CLAIMED);
}

/// Notes that the player has bought something in the carnival's store for a day.
void RoleModel::setCarnivalShop(int64_t day, int64_t amount)
{
    auto bought = state_.carnivalShop.find(day);
    if (bought != state_.carnivalShop.end()) // else the day belongs to no carnival: the server has sent all its days
        bought->second += amount;
}

void RoleModel::carnivalShopQueryReq(int64_t carnival)
{
    ask(&msg::CarnivalShopQueryReq::set_type, carnival);
}

/// The first day of the carnival that runs now, or of the last one.
int64_t RoleModel::getCarnivalBegin() const
{
    return carnivalOf(*app.configUtils, getRoleCreatedDays()).first;
}
