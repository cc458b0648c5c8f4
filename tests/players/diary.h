#pragma once
#include "vz/Json.h"

namespace server {
class Player;
}

namespace players {

/// What the player owns and how far he is, to see what piles up, runs dry or stands still:
///     {"owned": {"20": 1350}, "progress": {"QueryMyselfHeroRes.heroes.level": [34, 1280, 61]}}
/// `progress` has the number, the sum and the maximum of each field in his saved state.
vz::Json describeState(server::Player& player);

}
