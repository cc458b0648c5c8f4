#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/rules/refill.h"
#include "message/hero.pb.h"
#include "server/developer.h"
#include "server/timeFields.h"

namespace server {

namespace {

/// Adds the points for the time that has passed, up to `most`; more can only be bought or won. Returns since when the
/// next point has been growing, 0 when none is missing.
int64_t recover(Player& player, int64_t item, const char* interval, int64_t most, int64_t since)
{
    auto seconds = setting(interval);
    int64_t now = player.server.now(), missing = most - player.amount(item);
    if (seconds <= 0 || missing <= 0)
        return 0;
    if (since <= 0)
        return now;
    // Never less than 0: the clock may have been set back.
    int64_t points = std::clamp<int64_t>((now - since) / seconds, 0, missing);
    if (points > 0)
        player.add(item, points);
    return points == missing ? 0 : since + points * seconds;
}

/// Energy and other points that come back with time.
void recoverAll(Player& player)
{
    // `since` is the field with the time since when the next point has been growing.
    auto renew = [&](int64_t item, const char* interval, auto since, auto setSince) {
        int64_t before = std::invoke(since, player.stats());
        if (int64_t after = recover(player, item, interval, refillLimit(item), before); after != before)
            std::invoke(setSince, player.changeStats(), after);
    };
    using Stats = msg::RoleStats;
    renew(ITEM_ENERGY_ENTRY, "ENERGY_RECOVERY_TIME", &Stats::last_energy_retime, &Stats::set_last_energy_retime);
    renew(ITEM_VITALITY_ENTRY, "POWER_RECOVERY_TIME", &Stats::last_power_retime, &Stats::set_last_power_retime);
    renew(ITEM_EXPLORE_FIGHT, "EXPLORE_ATTACK_COIN_RECOVERY_TIME", &Stats::last_explore_fight_retime,
          &Stats::set_last_explore_fight_retime);
}

/// Nothing needs these points any more, so they only recover on request.
int recoverSpellPoints(Player& player, const msg::SyncSpellPointReq&, msg::SyncSpellPointRes&)
{
    auto& stats = player.changeStats();
    stats.set_last_spell_point_retime(recover(player, ITEM_SPELL_POINT_ENTRY, "SPELL_POINT_RECOVERY_TIME",
                                              setting("SPELL_POINT_MAX"), stats.last_spell_point_retime()));
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    registerTimeFields<msg::QueryMyselfRes>({"player_stats.last_energy_retime", "player_stats.last_power_retime",
                                             "player_stats.last_explore_fight_retime",
                                             "player_stats.last_spell_point_retime"});
    at(Moment::Changed, recoverAll);
    forDevelopment(recoverSpellPoints);
});

}

}
