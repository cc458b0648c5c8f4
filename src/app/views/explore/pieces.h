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
    TEXT_LINEUP = 1119,
    TEXT_LEVEL = 4053,
    TEXT_CANCEL = 2003,
    TEXT_PRIZES = 2098,
};

inline constexpr vz::Color PALE{0xd4deff}, GOLD{0xffe98a}, GOOD{0x8be07a};

/// What his row says of him.
struct Looks
{
    std::string name;
    int64_t quality = 3; // of card and name
    int64_t hero = 0;    // whose figure he has
};
Looks looksOf(const Boss& boss);
/// A tap tells who he is, if the bestiary knows him.
Role* showFigure(vz::Node& on, const vz::Place& place, const Looks& looks, float zoom);

/// His life, who found him and how long he stays, kept up.
class Condition : public vz::Node
{
public:
    Condition(const ExploreModel& model, const Boss& boss, vz::Size bar);
    void build() override;
    /// Now, if he can't be fought, or as soon as it is so.
    std::function<void()> onOver;

private:
    void refresh();

    const ExploreModel& model_;
    Boss boss_;
    vz::ProgressBar* bar_ = nullptr;
    vz::Label *health_ = nullptr, *left_ = nullptr;
    bool isOver_ = false;
};

/// One of a row: his figure over his name, his life and how long he stays. Below is room for what can be done with him.
class BossCard : public vz::Node
{
public:
    /// `isNext` shines.
    BossCard(const ExploreModel& model, const Boss& boss, bool isNext);
    void build() override;

    Condition* condition() const { return condition_; }
    static vz::GridOptions row(float width);

private:
    const ExploreModel& model_;
    Boss boss_;
    bool isNext_;
    Condition* condition_ = nullptr;
};
/// One after the other comes in from the right.
void comeIn(vz::ScrollView& row);

/// What an attack costs now.
void showCost(vz::Node& on, const vz::Place& place, ExploreAttack attack, float size);
/// Says why it can't be, or offers tickets; else goes there.
void attack(ExploreModel& model, ExploreAttack attack, const Boss& boss, bool isFromList);

/// What the player has of tickets, with a way to more.
class Tickets : public vz::Node
{
public:
    Tickets() : Node(vz::Size{160, 40}) {}
    void build() override;

private:
    void refresh();
    vz::Label* label_ = nullptr;
};

/// One of the two good times of a day. It is lit while it lasts; a finger on it shows more.
class GoodHour : public vz::Node
{
public:
    explicit GoodHour(ExploreBonus bonus) : Node(vz::Size{190, 66}), bonus_(bonus) { touchable = true; }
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

/// The way to the line-up that fights here, with its dot.
vz::Button* lineupButton(vz::Node& on, const vz::Place& place, const Boss* against = nullptr);

/// Three of the line-up, as they stand before the picture.
struct Stand
{
    vz::Vec2 at;
    float zoom;
    bool looksLeft;
};
std::vector<Role*> showTeam(vz::Node& on, std::span<const Stand> stands);

}
