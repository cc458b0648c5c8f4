#include "app/rules/recovery.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "message/hero.pb.h"
#include "server/developer.h"

namespace server {

namespace {

/// Adds the points for the time that has passed, up to what comes back by itself; more can only be bought or won.
/// Answers since when the next point is on its way, 0 when none is missing.
int64_t recover(Player& player, int64_t item, const char* interval, int64_t most, int64_t since)
{
    auto seconds = setting(interval);
    int64_t now = player.server.now(), missing = most - player.amount(item);
    if (seconds <= 0 || missing <= 0)
        return 0;
    if (since <= 0 || since > now)
        return now;
    int64_t points = std::min((now - since) / seconds, missing);
    player.add(item, points);
    return points == missing ? 0 : since + points * seconds;
}

void recoverAll(Player& player)
{
    auto& stats = player.changeStats();
    stats.set_last_energy_retime(recover(player, ITEM_ENERGY_ENTRY, "ENERGY_RECOVERY_TIME",
                                         recoversTo(ITEM_ENERGY_ENTRY), stats.last_energy_retime()));
    stats.set_last_power_retime(recover(player, ITEM_VITALITY_ENTRY, "POWER_RECOVERY_TIME",
                                        recoversTo(ITEM_VITALITY_ENTRY), stats.last_power_retime()));
    stats.set_last_explore_fight_retime(recover(player, ITEM_EXPLORE_FIGHT, "EXPLORE_ATTACK_COIN_RECOVERY_TIME",
                                                recoversTo(ITEM_EXPLORE_FIGHT), stats.last_explore_fight_retime()));
}

/// Nothing needs these points any more, so they come back only for who asks.
int recoverSpellPoints(Player& player, const msg::SyncSpellPointReq&, msg::SyncSpellPointRes&)
{
    auto& stats = player.changeStats();
    stats.set_last_spell_point_retime(recover(player, ITEM_SPELL_POINT_ENTRY, "SPELL_POINT_RECOVERY_TIME",
                                              setting("SPELL_POINT_MAX"), stats.last_spell_point_retime()));
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    at(Moment::Changed, recoverAll);
    forDevelopment(recoverSpellPoints);
});

}

}
