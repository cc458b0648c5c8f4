#include "server/powerrace.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/rules/powerrace.h"
#include "save/powerrace.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/days.h"
#include "server/mail.h"
#include "server/rankings.h"
#include "table/functions.pb.h"
#include "vz/Text.h"

namespace server {

namespace {

/// When the race ends; nothing when there is none.
std::optional<int64_t> endOfRace(Server& server)
{
    if (int64_t last = lastDayOfPowerRace())
        return vz::momentOn(dayAfter(server.opened(), last - 1), POWER_RACE_ENDS);
    return {};
}

/// One mail for the player's place, if it is one of the best, and one for all goals that were reached.
void pay(Player& player, int64_t rank, int64_t power, int64_t bestPower)
{
    constexpr int64_t FOR_PLACE = 36, FOR_GOALS = 37;
    auto send = [&](int64_t mail, const std::string& what, Prizes prizes) {
        if (!prizes.empty())
            sendMail(player, {.entry = mail, .arguments = {what}, .prizes = std::move(prizes)});
    };
    Prizes forPlace, forGoals;
    if (power >= setting("ABILITY_RANK_MIN_VALUE"))
        for (auto& pair : tables().getVariable("ABILITY_RANK_AWARD").pairs()) // of a rank and its drop
            if (static_cast<int64_t>(pair[0]) == rank)
                forPlace = roll(player.server, static_cast<int64_t>(pair[1]), player.level());
    for (auto& pair : tables().getVariable("ABILITY_VALUE_AWARD").pairs()) // of a power and its drop
        if (static_cast<double>(bestPower) >= pair[0])
            forGoals.MergeFrom(roll(player.server, static_cast<int64_t>(pair[1]), player.level()));
    send(FOR_PLACE, std::to_string(rank), std::move(forPlace));
    auto shortPower = vz::numberSwitch(static_cast<double>(bestPower)); // such as "123萬"
    send(FOR_GOALS, shortPower, std::move(forGoals));
}

/// A goal stays reached if the player chooses weaker heroes before the race ends.
void savePower(Player& player)
{
    int64_t power = player.info().ability();
    if (power > player.state.get<save::PowerRace>().best_power())
        player.state.change<save::PowerRace>().set_best_power(power);
}

/// Pays the player once, on the first visit after the race.
void endRace(Player& player)
{
    savePowerRaceIfOver(player.server);
    auto function = tables().getFunctionByEntry(FUNCTION_POWER_RANKING);
    int64_t ended = player.server.state.get<save::PowerRace>().ended();
    bool isPaid = player.state.get<save::PowerRace>().is_over(); // the player's own record, not that of the server
    if (!ended && endOfRace(player.server))
        savePower(player);
    if (!function || !ended || isPaid)
        return;
    player.state.change<save::PowerRace>().set_is_over(true);
    if (player.info().created() > ended || player.level() < function->player_level())
        return;
    // The player may have become stronger or weaker since the end. The final ranking knows the power then, but only
    // that of the best thousand.
    auto [rank, power] = placeOf(player, {POWER, ended});
    int64_t finalPower = rank ? power : player.info().ability();
    pay(player, rank, finalPower, std::max(finalPower, player.state.get<save::PowerRace>().best_power()));
}

Feature feature(ALWAYS_OPEN, [] { at(Moment::Changed, endRace); });

}

void savePowerRaceIfOver(Server& server)
{
    auto end = endOfRace(server);
    if (!end || server.now() < *end || server.state.get<save::PowerRace>().is_over())
        return;
    auto& race = server.state.change<save::PowerRace>();
    race.set_is_over(true);
    race.set_ended(*end);
    // Bots grow stronger also while the server is off. So that they don't overtake players, who can't play then, the
    // ranking is taken at the latest at the end of the last day on which the server ran.
    int64_t endOfLastDay = dayAfter(server.state.get<save::World>().day(), 1) - 1;
    server.runAsOf(std::min(*end, endOfLastDay), ANY_SEED, [&] { saveRanking(server, POWER, *end); });
}

}
