#pragma once
#include "app/models/explore/ExploreModel.h"
#include "app/views/common/Role.h"
#include "vz/GridView.h"
#include <span>

namespace explore {

using Boss = ExploreModel::Boss;

enum Text : int64_t {
    TEXT_BEATEN = 3156,
    TEXT_GONE = 3145,
    TEXT_LEFT = 3157,
    TEXT_FINDER = 3154,
    TEXT_ME = 3155,
    TEXT_NORMAL = 3141,
    TEXT_SUPER = 4311,
    TEXT_BOSSES = 4297,
};

inline constexpr vz::Color PALE{0xd4deff}, GOLD{0xffe98a}, GOOD{0x8be07a};

/// How the table describes a boss.
struct BossDetails
{
    std::string name;
    int64_t quality = 3; // of card and name
    int64_t hero = 0;    // the hero whose figure it has
};
BossDetails bossDetailsOf(const Boss& boss);
/// The boss's figure. A tap shows its entry in the bestiary, if there is one.
Role* showFigure(vz::Node& on, const vz::Place& place, const BossDetails& details, float zoom);

/// A boss's life, finder and remaining time, updated continuously.
class BossHealthBar : public vz::Node
{
public:
    BossHealthBar(const ExploreModel& model, const Boss& boss, vz::Size bar);
    void build() override;
    /// Called as soon as the boss can't be fought any more: at once if that is so already.
    std::function<void()> onOver;

private:
    void refresh();

    const ExploreModel& model_;
    Boss boss_;
    vz::ProgressBar* bar_ = nullptr;
    vz::Label *health_ = nullptr, *left_ = nullptr;
    bool isOver_ = false;
};

/// A boss's card: figure, name, life and remaining time. Below is room for buttons.
class BossCard : public vz::Node
{
public:
    /// `isNext`: highlighted.
    BossCard(const ExploreModel& model, const Boss& boss, bool isNext);
    void build() override;

    BossHealthBar* healthBar() const { return healthBar_; }
    static vz::GridOptions row(float width);

private:
    const ExploreModel& model_;
    Boss boss_;
    bool isNext_;
    BossHealthBar* healthBar_ = nullptr;
};
/// The cards slide in from the right, one after the other.
void playEntrance(vz::ScrollView& row);

/// Shows what an attack costs now.
void showCost(vz::Node& on, const vz::Place& place, ExploreAttack attack, float size);
/// Starts an attack. If it isn't possible, says why, or offers tickets.
void attack(ExploreModel& model, ExploreAttack attack, const Boss& boss, bool isFromList);

/// The player's tickets, with a button to get more.
class Tickets : public vz::Node
{
public:
    Tickets() : Node(vz::Size{160, 40}) {}
    void build() override;

private:
    void refresh();
    vz::Label* label_ = nullptr;
};

/// One of the two daily bonus times. It is highlighted while it lasts; touching it shows details.
class BonusTime : public vz::Node
{
public:
    explicit BonusTime(ExploreBonus bonus) : Node(vz::Size{190, 66}), bonus_(bonus) { touchable = true; }
    void build() override;
    bool touched(const vz::Touch& touch) override;

private:
    bool isOn() const;
    void refresh();
    void showTip();

    ExploreBonus bonus_;
    vz::Node *light_ = nullptr, *tip_ = nullptr;
    vz::Sprite *ring_ = nullptr, *icon_ = nullptr;
    vz::Label *name_ = nullptr, *hours_ = nullptr;
};

/// A button for the line-up of this mode, with its red dot.
vz::Button* lineupButton(vz::Node& on, const vz::Place& place, const Boss* against = nullptr);

/// Places for three heroes of the line-up.
struct Stand
{
    vz::Vec2 at;
    float zoom;
    bool looksLeft;
};
std::vector<Role*> showTeam(vz::Node& on, std::span<const Stand> stands);

}
