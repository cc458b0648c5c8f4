#pragma once
#include "app/models/halvane/HalvaneBattleModel.h"
#include "app/views/common/LayerDialog.h"

namespace halvane {

/// How many opponents each member has beaten; the player's team on the left.
class BattleLogPanel : public LayerDialog
{
public:
    explicit BattleLogPanel(std::vector<HalvaneBattleModel::Team> teams);
    void build() override;

private:
    std::vector<HalvaneBattleModel::Team> teams_;
};

}
