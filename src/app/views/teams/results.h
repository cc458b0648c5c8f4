#pragma once
#include "app/manager/events/fight.h"
#include "app/models/teams/TeamPVEFieldModel.h"
#include "app/views/common/LayerDialog.h"

namespace teams {

/// What the player of a lane has won. The message has fields of its own for each lane.
struct LanePrizes
{
    const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& prizes;
    bool isDouble;
};
LanePrizes prizesOfLane(const msg::TeamFightResult& result, int64_t lane);

/// What the result panel shows after a team fight. `players` has the player of each lane, or null.
FightEnd endOf(const TeamFieldData& data, const std::vector<const msg::TeamFightPlayer*>& players);

/// The player chooses one of several prize cards. What is behind the others is shown afterwards.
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

/// All fights of a team fight, turn by turn; each can be watched.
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
