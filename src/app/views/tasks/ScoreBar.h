#pragma once
#include "app/models/tasks/TaskModel.h"
#include "app/views/common/kit.h"

namespace tasks {

/// The bar at the bottom with the day's points, and the boxes that they open.
class ScoreBar : public vz::Node
{
public:
    ScoreBar(float width, TaskModel& model);
    void build() override;

private:
    void showBoxes();
    void update();
    void updateBox(size_t number, const TaskModel::Box& state);
    void tapped(size_t box);

    TaskModel& model_;
    int64_t score_ = 0;
    vz::Label* scoreLabel_ = nullptr;
    vz::ProgressBar* bar_ = nullptr;
    vz::Button* all_ = nullptr;
    vz::Sprite* allDot_ = nullptr;
    std::vector<vz::Button*> boxes_;
    std::vector<vz::Ref<vz::Node>> lights_; // behind boxes that can be opened
};

}
