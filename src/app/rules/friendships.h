#pragma once
#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

namespace msg {
class HeroRecord;
}
namespace table {
class FriendshipInfo;
}

// Rules of friendships that client and server share: goals of a hero, which grant attributes once they are activated.

/// `owns` tells whether the player has a hero, `wears` whether this hero wears an artifact.
bool isGoalReached(const table::FriendshipInfo& friendship, const msg::HeroRecord& hero,
                   const std::function<bool(int64_t hero)>& owns, const std::function<bool(int64_t artifact)>& wears);
/// The quality that a piece of equipment needs; 0 for other goals.
int64_t equipQualityGoal(const table::FriendshipInfo& friendship);
/// The attributes that it grants, by class.
std::vector<std::pair<int64_t, double>> bonusesOf(const table::FriendshipInfo& friendship);
bool isActive(const table::FriendshipInfo& friendship, const msg::HeroRecord& hero);
