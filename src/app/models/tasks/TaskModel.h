#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/chests.h"
#include "message/login.pb.h"
#include "message/task.pb.h"
#include <vector>

namespace table {
class TaskInfo;
}

/// What there is to do today and once in a life, and what the player has done of it.
class TaskModel : public ModelBase
{
public:
    enum Tab { Achievements = 0, Daily = 1 }; // the class of their rows
    enum Status { Open = 1, Complete = 2, Claimed = 3 };

    struct Entry
    {
        const table::TaskInfo* config;
        int64_t progress;
        int64_t status;
    };
    /// A box for the points of the day.
    struct Box : Chest
    {
        bool isReached;
        bool isClaimed;
    };

    TaskModel();

    /// What can be claimed first, then what is left to do.
    static std::vector<Entry> getTasksByTab(Tab tab);
    /// Something of the tab can be claimed.
    static bool hasDot(Tab tab);
    static std::vector<Box> boxes();

    void TaskGetAwardReq(int64_t task);
    void TaskGetAwardAllReq(Tab tab);
    void TaskScoreAwardReq(int64_t box);

private:
    void claimed(const msg::TaskGetAwardRes& reply);
    void allClaimed(const msg::TaskGetAwardAllRes& reply);
    void boxOpened(const msg::TaskScoreAwardRes& reply);

    Tab tab_ = Daily; // of the last request for all
};
