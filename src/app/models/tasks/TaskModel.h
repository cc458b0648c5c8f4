#pragma once
#include "app/manager/constants/tasks.h"
#include "app/models/ModelBase.h"
#include "app/rules/prizeboxes.h"
#include "message/login.pb.h"
#include "message/task.pb.h"
#include <vector>

namespace table {
class TaskInfo;
}

/// Daily tasks and achievements, with the player's progress.
class TaskModel : public ModelBase
{
public:
    enum Tab { Achievements = 0, Daily = 1 }; // the class in the table

    struct Entry
    {
        const table::TaskInfo* config;
        int64_t progress;
        int64_t status; // of TaskStatus
    };
    /// A box that the day's points open.
    struct Box : PrizeBox
    {
        bool isReached;
        bool isClaimed;
    };

    TaskModel();

    /// Claimable tasks first, then the open ones and, among the daily tasks, those that are done.
    static std::vector<Entry> getTasksByTab(Tab tab);
    /// Whether something in the tab can be claimed.
    static bool hasDot(Tab tab);
    static std::vector<Box> boxes();
    /// How far the day's points have filled the bar of boxes, from 0 to 100.
    static double boxProgress();

    void TaskGetAwardReq(int64_t task);
    void TaskGetAwardAllReq();
    void TaskScoreAwardReq(int64_t box);

private:
    void onTaskGetAwardRes(const msg::TaskGetAwardRes& reply);
    void onTaskGetAwardAllRes(const msg::TaskGetAwardAllRes& reply);
    void onTaskScoreAwardRes(const msg::TaskScoreAwardRes& reply);
};
