#include "server/strength.h"
#include "save/strength.pb.h"
#include "server/Feature.h"

namespace server {

int64_t recentPower(Player& player)
{
    return std::max(player.info().ability(), player.state.get<save::Strength>().power());
}

/// Keeps the highest power so far.
static void notePower(Player& player)
{
    if (int64_t power = recentPower(player); power > player.state.get<save::Strength>().power())
        player.state.change<save::Strength>().set_power(power);
}

/// When a line-up stays weaker, its recent power follows slowly.
static void forgetSomePower(Player& player)
{
    constexpr int64_t PERCENT_KEPT = 95;
    auto& kept = player.state.change<save::Strength>();
    kept.set_power(kept.power() * PERCENT_KEPT / 100);
}

static const Feature powers(ALWAYS_OPEN, [] {
    at(Moment::Changed, notePower);
    at(Moment::NewDay, forgetSomePower);
});

}
