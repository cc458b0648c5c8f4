#pragma once
#include "app/models/arena/ArenaModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/LayerDialog.h"

namespace arena {

/// The arena's rules, and what each rank earns every day.
class ArenaRulePanel : public LayerDialog
{
public:
    explicit ArenaRulePanel(ArenaModel& model);
    void build() override;

private:
    void showRules();
    void showPrizes();
    void addPrizes(vz::Node& on, vz::Vec2 at, const Prizes& prizes);

    ArenaModel& model_;
    vz::Ref<vz::Node> page_;
};

}
