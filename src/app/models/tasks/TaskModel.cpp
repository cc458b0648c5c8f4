#include "app/models/tasks/TaskModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/manager/gained.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/rules/prize.h"
#include "table/tasks.pb.h"
#include "vz/bits.h"
#include "vz/ranges.h"

namespace {

/// Replies have the player's experience apart from the prizes. It is shown as the first of them.
void showRewards(Prizes prizes, int64_t experience = 0)
{
    if (experience > 0)
        prizes.insert(prizes.begin(), makePrize(ITEM_EXP_FLAG, experience));
    showGained(prizes);
}

const msg::TaskRecord* recordOf(int64_t task)
{
    auto& records = app.roleModel->getTasks();
    auto found = records.find(task);
    return found == records.end() ? nullptr : &found->second;
}

/// Whether a task is shown. A chain shows one task at a time: claiming it brings the next. A task that must be done in
/// some place is only shown as open if that place is in the game.
bool isListed(const table::TaskInfo& row, const msg::TaskRecord& record)
{
    switch (record.status()) {
    case TASK_COMPLETE:
        return true;
    case TASK_CLAIMED:
        return row.child() == 0;
    case TASK_OPEN: {
        bool hasPlace = row.where() != "0";
        if (hasPlace && !canGoTo(row.where(), row.extra()))
            return false;
        // Null for the first task of a chain, and for one that the server no longer sends because it was claimed.
        auto previous = recordOf(row.parent());
        return !previous || previous->status() == TASK_CLAIMED;
    }
    default:
        return false;
    }
}

/// Adds the earlier steps of a chain that the server doesn't send any more: they have been claimed.
void addClaimedSteps(std::vector<TaskModel::Entry>& entries, const table::TaskInfo* step)
{
    while (step && step->parent()) {
        step = app.configUtils->getTaskInfo(step->parent());
        bool isMissing = step && !recordOf(step->entry()) && !vz::contains(entries, step, &TaskModel::Entry::config);
        if (isMissing && step->valid() == 1)
            entries.push_back({step, step->progress(), TASK_CLAIMED});
    }
}

}

TaskModel::TaskModel()
{
    onMessage(&TaskModel::onTaskGetAwardRes);
    onMessage(&TaskModel::onTaskGetAwardAllRes);
    onMessage(&TaskModel::onTaskScoreAwardRes);
}

/// Claimable tasks come first, then the open ones, then those that have been claimed.
static int groupOf(const TaskModel::Entry& entry)
{
    if (entry.status == TASK_COMPLETE)
        return 0;
    return entry.status == TASK_OPEN ? 1 : 2;
}

std::vector<TaskModel::Entry> TaskModel::getTasksByTab(Tab tab)
{
    std::vector<Entry> entries;
    for (auto& [entry, record] : app.roleModel->getTasks()) {
        auto row = app.configUtils->getTaskInfo(entry);
        if (!row || row->class_() != tab)
            continue;
        if (row->valid() == 1 && isListed(*row, record))
            entries.push_back({row, record.progress(), record.status()});
        if (tab == Daily)
            addClaimedSteps(entries, row);
    }
    std::ranges::stable_sort(entries, {},
                             [](const Entry& entry) { return std::pair(groupOf(entry), entry.config->sort()); });
    return entries;
}

bool TaskModel::hasDot(Tab tab)
{
    auto isReady = [](const Box& box) { return box.isReached && !box.isClaimed; };
    if (tab == Daily && std::ranges::any_of(boxes(), isReady))
        return true;
    return std::ranges::any_of(app.roleModel->getTasks(), [&](auto& task) {
        auto row = app.configUtils->getTaskInfo(task.first);
        return row && row->class_() == tab && task.second.status() == TASK_COMPLETE;
    });
}

std::vector<TaskModel::Box> TaskModel::boxes()
{
    auto& daily = app.roleModel->getDailyStats();
    std::vector<Box> boxes;
    for (auto& box : prizeBoxesOf("TASK_SCORE_AWARD")) {
        bool isClaimed = vz::hasBit(daily.task_score_status(), std::ssize(boxes) + 1);
        boxes.push_back({box, daily.task_score() >= box.points, isClaimed});
    }
    return boxes;
}

double TaskModel::boxProgress()
{
    return progressPercent(app.roleModel->getDailyStats().task_score(), prizeBoxesOf("TASK_SCORE_AWARD"));
}

// --- claiming

void TaskModel::TaskGetAwardReq(int64_t task)
{
    ask(&msg::TaskGetAwardReq::set_task_entry, task);
}

/// Claims the prizes of all daily tasks. For achievements there is no such request.
void TaskModel::TaskGetAwardAllReq()
{
    send(msg::TaskGetAwardAllReq());
}

void TaskModel::TaskScoreAwardReq(int64_t box)
{
    ask(&msg::TaskScoreAwardReq::set_index, box);
}

void TaskModel::onTaskGetAwardRes(const msg::TaskGetAwardRes& reply)
{
    app.roleModel->markTaskClaimed(reply.task_entry());
    showRewards(prizesOf(reply), reply.player_xp());
}

void TaskModel::onTaskGetAwardAllRes(const msg::TaskGetAwardAllRes& reply)
{
    app.roleModel->markTasksClaimed(Daily);
    showRewards(prizesOf(reply), reply.player_xp());
}

void TaskModel::onTaskScoreAwardRes(const msg::TaskScoreAwardRes& reply)
{
    showRewards(prizesOf(reply));
}
