#pragma once
#include "app/models/teams/TeamPVEFieldModel.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"

namespace teams {

/// The card of one side of a lane: the player or monster, with power and remaining life, and below it the heroes.
class HeadCard : public vz::Node
{
public:
    enum Side { Player, Monster };
    explicit HeadCard(Side side) : Node(vz::Size{292, 132}), side_(side) {}

    void fill(const PlayerHeadIcon::Data& head, const std::string& name, int64_t power);
    void showHp(int64_t hp, int64_t maximum, float seconds);

private:
    Side side_;
    vz::Node* content_ = nullptr;
    PlayerHeadIcon* head_ = nullptr;
    vz::ProgressBar* bar_ = nullptr;
};

/// One side of a lane: the figure on the field, the card at the screen's edge, and the heroes' icons.
struct LaneSlot
{
    vz::Vec2 home;
    Role* figure = nullptr;
    HeadCard* card = nullptr;
    std::map<int64_t, HeroIcon*> heroes; // by place in the line-up
};

/// Adds the battlefield in the background, larger than in a fight, so that three lanes have room.
void addGround(vz::Node& view, int64_t battlefield);

/// Three lanes on which players meet monsters. Two figures act out each fight; their cards show the computed result.
class DuelField : public vz::Node
{
public:
    static constexpr int LANES = TeamPVEFieldModel::LANES;
    enum Side { LEFT, RIGHT };

    explicit DuelField(vz::Size size) : Node(size) {}
    void build() override;

    void showStartBanner();
    LaneSlot& slot(Side side, int lane) { return slots_[side][lane]; }
    void showPlayer(int lane, const msg::TeamFightPlayer& player);
    /// Shows a group of monsters: the figure of its leader, and the icons of all. 0 empties the lane.
    void showMonsters(int lane, int64_t groupId);
    /// The monsters and their card slide in from the right.
    void slideIn(int lane);
    /// Icons in the order of the line-up's places; an empty place has no entry.
    void showHeroes(Side side, int lane, const std::vector<HeroIcon::Data>& heroes);
    void showLineup(Side side, int lane, const std::map<int64_t, int64_t>& heroByPlace);

    /// The two figures run into each other and push; the longer the fight took, the longer. `ended` is called when the
    /// loser has fallen.
    void duel(const TeamPVEFieldModel::FightShowInfo& info, std::function<void()> ended);
    /// Moves a figure back to its start.
    void goHome(Side side, int lane);
    void showSummary(Side side, int lane, const TeamPVEFieldModel::Summary& summary);

private:
    void setFigure(Side side, int lane, int64_t image, float zoom);
    void removeMonsters(int lane);
    float rowOf(int lane) const { return size.h - 240 - static_cast<float>(lane) * 160; }
    float reach() const; // from the middle of the screen to where figures wait
    vz::Vec2 cardAt(Side side, int lane) const;
    float cardScale() const;
    vz::Node* addClash(int lane);
    void push(const TeamPVEFieldModel::FightShowInfo& info, std::function<void()> ended);
    void playDefeat(const TeamPVEFieldModel::FightShowInfo& info, std::function<void()> ended);
    static void greyOutHeroes(LaneSlot& slot, const std::vector<int64_t>& order, float seconds);

    LaneSlot slots_[2][LANES];
};

}
