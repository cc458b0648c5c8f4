#pragma once
#include "app/models/relic/RobHolyEquipModel.h"
#include "app/views/common/LayerDialog.h"

namespace relic {

/// Hires a guard who protects the player's pieces for some hours.
class RHHidingRobPanel : public LayerDialog
{
public:
    explicit RHHidingRobPanel(std::shared_ptr<RobHolyEquipModel> model);
    void build() override;

private:
    void showOption(size_t option, bool isBest);

    std::shared_ptr<RobHolyEquipModel> model_;
};

}
