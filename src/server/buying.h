#pragma once
#include "app/rules/DailyPurchase.h"
#include "server/Player.h"

namespace server {

/// Takes the diamonds for additional attempts of a kind. Returns 0, or the error code; after 0 the feature counts them
/// itself:
///
///     if (int error = buyTimes(player, ARENA_FIGHTS, own.buy_fight_times(), request.amount()))
///         return error;
///     own.set_buy_fight_times(own.buy_fight_times() + request.amount());
int buyTimes(Player& player, const DailyPurchase& what, int64_t bought, int64_t more);

}
