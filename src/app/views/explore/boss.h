#pragma once
#include "app/models/explore/ExploreModel.h"
#include "app/views/common/Role.h"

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
    std::function<void()> onBossOver;

private:
    void refresh();

    const ExploreModel& model_;
    Boss boss_;
    vz::ProgressBar* bar_ = nullptr;
    vz::Label *health_ = nullptr, *left_ = nullptr;
    bool isOver_ = false;
};

}
