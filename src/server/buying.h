#pragma once
#include "app/rules/MoreTimes.h"
#include "server/Player.h"

namespace server {

/// Takes the diamonds for more of something. 0, or why not; then the feature counts them:
///
///     if (int no = buyTimes(player, ARENA_FIGHTS, own.buy_fight_times(), request.amount()))
///         return no;
///     own.set_buy_fight_times(own.buy_fight_times() + request.amount());
int buyTimes(Player& player, const MoreTimes& what, int64_t bought, int64_t more);

}
