#pragma once
#include "app/models/teams/TeamPVEFieldModel.h"
#include "app/views/common/LayerDialog.h"

namespace teams {

/// What can lie behind the cards is only seen once one has been chosen.
class CardChoice : public vz::Node
{
public:
    CardChoice(std::shared_ptr<TeamPVEFieldModel> model, std::function<void()> done);
    void build() override;
    bool touched(const vz::Touch&) override { return true; }

private:
    void turn(const msg::TeamOpenCardRes& reply);

    std::shared_ptr<TeamPVEFieldModel> model_;
    std::function<void()> done_;
    std::vector<vz::Button*> cards_;
    bool isChosen_ = false;
};

/// Every fight of the whole, turn by turn; each can be watched.
class FightLog : public LayerDialog
{
public:
    FightLog(std::shared_ptr<TeamPVEFieldModel> model, std::function<void(const msg::TeamLaneFight&)> watch);
    void build() override;

private:
    void addRow(vz::Node& list, float y, const msg::TeamLaneFight& fight);

    std::shared_ptr<TeamPVEFieldModel> model_;
    std::function<void(const msg::TeamLaneFight&)> watch_;
};

}
