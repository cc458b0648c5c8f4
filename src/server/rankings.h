#pragma once
#include "server/Server.h"
#include "server/guild.h"

namespace server {

/// A player, or a guild, with what it is measured by.
template<class Who>
struct Placed
{
    Who* who;
    int64_t value;
};
using Place = Placed<Player>;
using GuildPlace = Placed<save::Guild>;

/// Players and residents by a measure, the best first. Who has nothing to show isn't listed. A ranking is made when it
/// is asked for; nothing of it is saved:
///
///     int tellRanking(Player& player, const msg::TowerLadderReq&, msg::TowerLadderRes& reply)
///     {
///         auto columns = [](const Place& place) { return items(place.value, place.who->info().ability()); };
///         fill(*reply.mutable_ladder(), player, best(player.server, floors), columns, columns);
///         return 0;
///     }
std::vector<Place> best(Server& server, const std::function<int64_t(Player&)>& measure);
std::vector<GuildPlace> best(Server& server, const std::function<int64_t(save::Guild&)>& measure);
/// What the members of a guild have together.
int64_t sumOf(Server& server, const save::Guild& guild, const std::function<int64_t(Player&)>& measure);

/// Points of a resident in a week that began then, up to now: they follow from who he is. `most` are those of a day.
int64_t gatheredBy(Player& resident, int64_t monday, int64_t most);

/// From 1; 0 for who isn't listed.
template<class Who>
int64_t placeOf(const std::vector<Placed<Who>>& places, const Who* who)
{
    auto found = std::ranges::find(places, who, &Placed<Who>::who);
    return found == places.end() ? 0 : found - places.begin() + 1;
}

/// Numbers and texts as a ladder has them.
using Items = std::vector<std::string>;
template<class... Values>
Items items(const Values&... values)
{
    auto item = [](const auto& value) {
        if constexpr (std::is_arithmetic_v<std::decay_t<decltype(value)>>)
            return std::to_string(value);
        else
            return std::string(value);
    };
    return {item(values)...};
}

template<class Who>
using Describe = std::type_identity_t<std::function<Items(const Placed<Who>&)>>;
/// The first hundred, and the own record. Rank, district, id, name, head and frame come by themselves in each record,
/// for guilds rank, district, id, name and badge; `more` gives the columns behind them. The own record has but the
/// rank and what `own` gives.
template<class Who>
void fill(msg::Ladder& ladder, Player& player, const std::vector<Placed<Who>>& places, const Describe<Who>& more,
          const Describe<Who>& own);
/// The commonest ranking of players: guild, points and level, and of the own record guild and points.
void fillWithGuilds(msg::Ladder& ladder, Player& player, const std::vector<Place>& places);
/// One record of a ranking that has its places from elsewhere.
void add(msg::LadderRecord& record, int64_t rank, const Items& items);

}
