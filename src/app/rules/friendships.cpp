#include "app/rules/friendships.h"
#include "app/config/Setting.h"
#include "message/common.pb.h"
#include "table/heroes.pb.h"
#include "vz/at.h"
#include <algorithm>

namespace {

struct Goal
{
    enum Kind { OwnHeroes, AwakenEquip, EquipQuality, WearArtifact, None };
    Kind kind = None;
    std::vector<int64_t> about = {}; // heroes; artifacts, of which one is enough; or a slot and the level that it needs
};

/// Reads "[2,0,40]".
Goal goalOf(const table::FriendshipInfo& friendship)
{
    auto numbers = Setting(friendship.condition()).numbers();
    int kind = numbers.empty() ? Goal::None : static_cast<int>(numbers[0]);
    if (kind < Goal::OwnHeroes || kind >= Goal::None)
        return {};
    return {static_cast<Goal::Kind>(kind), {numbers.begin() + 1, numbers.end()}};
}

}

bool isGoalReached(const table::FriendshipInfo& friendship, const msg::HeroRecord& hero,
                   const std::function<bool(int64_t hero)>& owns, const std::function<bool(int64_t artifact)>& wears)
{
    auto [kind, about] = goalOf(friendship);
    if (kind == Goal::None || kind == Goal::OwnHeroes)
        return std::ranges::all_of(about, owns); // true if there is no goal, as the list is empty then
    if (kind == Goal::WearArtifact)
        return std::ranges::any_of(about, wears);
    // The other goals are about one piece of the hero's equipment.
    int64_t slot = vz::at(about, 0), level = vz::at(about, 1);
    return std::ranges::any_of(hero.equips(), [&](auto& equip) {
        return equip.position() == slot &&
               (kind == Goal::AwakenEquip ? equip.awaken_level() : equip.quality()) >= level;
    });
}

int64_t equipQualityGoal(const table::FriendshipInfo& friendship)
{
    auto [kind, about] = goalOf(friendship);
    return kind == Goal::EquipQuality ? vz::at(about, 1) : 0;
}

std::vector<std::pair<int64_t, double>> bonusesOf(const table::FriendshipInfo& friendship)
{
    constexpr double ATTRIBUTE = 0;
    std::vector<std::pair<int64_t, double>> bonuses;
    for (auto& effect : Setting(friendship.effect()).pairs()) // kind, attribute class, value
        if (effect.size() == 3 && effect[0] == ATTRIBUTE)
            bonuses.emplace_back(static_cast<int64_t>(effect[1]), effect[2]);
    return bonuses;
}

bool isActive(const table::FriendshipInfo& friendship, const msg::HeroRecord& hero)
{
    return hero.friendship() >> friendship.order() & 1;
}
