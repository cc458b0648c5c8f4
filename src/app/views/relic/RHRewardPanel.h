/*
 * Declares a dialog whose list is filled from the shared model and refilled when the model reports
 * new data.
 */
#pragma once
#include "app/models/relic/RobHolyEquipModel.h"
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"

namespace relic {

/// Tasks of this mode, with their prizes.
class RHRewardPanel : public LayerDialog
{
public:
    explicit RHRewardPanel(std::shared_ptr<RobHolyEquipModel> model);
    void build() override;

private:
    using Task = RobHolyEquipModel::Task;
    vz::Ptr<Node> cellOf(const Task& task);

    std::shared_ptr<RobHolyEquipModel> model_;
    // Null until `build` has added the list to `bg`.
    vz::GridView<Task>* list_ = nullptr;
};

}
