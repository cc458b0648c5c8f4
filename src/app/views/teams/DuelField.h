#pragma once
#include "app/models/teams/TeamPVEFieldModel.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"

namespace teams {

/// Who fights in a lane, how strong he is, and what is left of him. Below stand those who fight for him.
class HeadCard : public vz::Node
{
public:
    enum Side { Player, Monster };
    explicit HeadCard(Side side) : Node(vz::Size{292, 132}), side_(side) {}

    void fill(const PlayerHeadIcon::Data& head, const std::string& name, int64_t power);
    void showHp(int64_t hp, int64_t most, float seconds);

private:
    Side side_;
    vz::Node* content_ = nullptr;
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

/// The ground behind the roads, nearer than in a fight, so that all of them have room.
void addGround(vz::Node& view, int64_t battlefield);

/// Three roads on which players meet monsters. A duel is played by two figures; their cards and heroes follow what was
/// computed.
class DuelField : public vz::Node
{
public:
    static constexpr int LANES = TeamPVEFieldModel::LANES;
    enum Side { LEFT, RIGHT };

    explicit DuelField(vz::Size size) : Node(size) {}
    void build() override;

    /// That it begins.
    void announce();
    LaneSlot& slot(Side side, int lane) { return slots_[side][lane]; }
    void showPlayer(int lane, const msg::TeamFightPlayer& player);
    /// The group's leader stands for it; no group, nobody.
    void showMonsters(int lane, int64_t group);
    /// They come from the right, with their card.
    void slideIn(int lane);
    /// By place in the line-up, from 1; an empty place has no entry.
    void showHeroes(Side side, int lane, const std::vector<HeroIcon::Data>& heroes);
    void showLineup(Side side, int lane, const std::map<int64_t, int64_t>& heroByPlace);

    /// The two run into one another and push, the longer the fight was; `ended` comes when the loser lies there.
    void duel(const TeamPVEFieldModel::FightShowInfo& info, std::function<void()> ended);
    /// Where he began.
    void goHome(Side side, int lane);
    void showSummary(Side side, int lane, const TeamPVEFieldModel::Summary& summary);

private:
    void dress(Side side, int lane, int64_t image, float zoom);
    float rowOf(int lane) const { return size.h - 240 - static_cast<float>(lane) * 160; }
    float reach() const; // from the middle to where somebody waits
    vz::Vec2 cardAt(Side side, int lane) const;
    float cardScale() const;
    void push(const TeamPVEFieldModel::FightShowInfo& info, std::function<void()> ended);
    void fall(const TeamPVEFieldModel::FightShowInfo& info, std::function<void()> ended);
    static void grey(LaneSlot& slot, const std::vector<int64_t>& order, float seconds);

    LaneSlot slots_[2][LANES];
};

}
