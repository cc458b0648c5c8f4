#pragma once
#include "app/models/tasks/TaskModel.h"
#include "app/views/common/kit.h"

namespace tasks {

/// A task's card: description, progress, prizes, and a button to go there or to claim.
class TaskItem : public vz::Node
{
public:
    static constexpr vz::Size SIZE{242, 360};

    TaskItem(const TaskModel::Entry& task, TaskModel& model);
    void build() override;

    int64_t getTaskStatu() const { return task_.status; }
    void setStatu(int64_t status, int64_t progress);
    vz::Button* getRewardBtn() const { return button_; }

private:
    int64_t points() const;
    void showState();
    void showButton(bool isComplete);
    void onButton();

    TaskModel::Entry task_;
    TaskModel& model_;
    vz::Node* state_ = nullptr;
    vz::Button* button_ = nullptr;
    vz::Label* points_ = nullptr;
};

}
