#pragma once
#include "app/models/teams/TeamPVEFieldModel.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"

namespace teams {

/// Who fights in a lane, how strong he is, and what is left of him.
class HeadCard : public vz::Node
{
public:
    enum Side { Player, Monster };
    explicit HeadCard(Side side) : Node(vz::Size{218, 92}), side_(side) {}

    void fill(const PlayerHeadIcon::Data& head, const std::string& name, int64_t power);
    void showHp(int64_t hp, int64_t most, float seconds);

private:
    Side side_;
    PlayerHeadIcon* head_ = nullptr;
    vz::ProgressBar* bar_ = nullptr;
};

/// One side of a lane: the figure on the field, the card at the edge, and the heroes who fight for it.
struct LaneSlot
{
    vz::Vec2 home;
    Role* figure = nullptr;
    HeadCard* card = nullptr;
    std::map<int64_t, HeroIcon*> heroes; // by place in the line-up
};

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
