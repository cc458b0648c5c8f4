#pragma once
#include "app/manager/events/fight.h"
#include "app/models/teams/TeamPVEFieldModel.h"
#include "app/views/common/LayerDialog.h"

namespace teams {

/// What the result panel tells of a team fight: the player of each lane, or none, with what he brings home.
FightEnd endOf(const TeamFieldData& data, const std::vector<const msg::TeamFightPlayer*>& players);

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
    explicit FightLog(std::shared_ptr<const TeamFieldData> data);
    void build() override;

private:
    void addRow(vz::Node& list, float y, const msg::TeamLaneFight& fight);
    std::string nameOfPlayer(const msg::TeamLaneFight& fight) const;
    std::string nameOfMonster(int64_t slot) const;

    std::shared_ptr<const TeamFieldData> data_;
};

}
