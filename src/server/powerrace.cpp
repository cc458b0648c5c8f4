#include "app/rules/powerrace.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "save/powerrace.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/letters.h"
#include "server/rankings.h"
#include "server/season.h"
#include "table/functions.pb.h"
#include "vz/Text.h"

namespace server {

namespace {

int64_t power(Player& who)
{
    return who.info().ability();
}

/// None without the function's row.
std::optional<int64_t> endOf(Server& server)
{
    auto function = tables().getFunctionByEntry(FUNCTION_POWER_RANKING);
    auto days = function ? Setting(function->start_server_days()).numbers() : Setting::Numbers();
    if (days.size() < 2)
        return {};
    return dayAfter(server.opened(), static_cast<int64_t>(days[1]) - 1) + POWER_RACE_ENDS;
}

/// One letter for his place, if it is one of the best, and one for all goals that he has reached.
void pay(Player& player, int64_t rank)
{
    constexpr int64_t FOR_PLACE = 36, FOR_GOALS = 37;
    auto send = [&](int64_t letter, const std::string& what, Prizes prizes) {
        if (!prizes.empty())
            post(player, {.entry = letter, .arguments = {what}, .prizes = std::move(prizes)});
    };
    Prizes forPlace, forGoals;
    if (power(player) >= setting("ABILITY_RANK_MIN_VALUE"))
        for (auto& pair : tables().getVariable("ABILITY_RANK_AWARD").pairs())
            if (static_cast<int64_t>(pair[0]) == rank)
                forPlace = roll(player.server, static_cast<int64_t>(pair[1]), player.level());
    for (auto& pair : tables().getVariable("ABILITY_VALUE_AWARD").pairs())
        if (static_cast<double>(power(player)) >= pair[0])
            forGoals.MergeFrom(roll(player.server, static_cast<int64_t>(pair[1]), player.level()));
    send(FOR_PLACE, std::to_string(rank), std::move(forPlace));
    send(FOR_GOALS, vz::numberSwitch(static_cast<double>(power(player))), std::move(forGoals));
}

/// Also when nobody was there that evening.
void endRace(Player& player)
{
    auto& server = player.server;
    auto& race = server.state.get<save::PowerRace>();
    auto end = endOf(server);
    if (race.is_over() || !end || server.now() < *end)
        return;
    race.set_is_over(true);
    auto function = tables().getFunctionByEntry(FUNCTION_POWER_RANKING);
    auto places = best(server, power);
    for (auto& [account, other] : server.players()) {
        if (other->level() < function->player_level())
            continue;
        int64_t rank = placeOf(places, other.get());
        if (other.get() == &player)
            pay(player, rank); // his state is being changed already
        else
            server.change(*other, [&] { return pay(*other, rank), 0; });
    }
}

Feature feature(ALWAYS_OPEN, [] { at(Moment::Changed, endRace); });

}

}
