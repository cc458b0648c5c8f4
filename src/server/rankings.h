#pragma once
#include "server/Server.h"
#include "server/finds.h"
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
using GuildPlace = Placed<const save::Guild>;

extern const Measure POWER;

/// Players and residents by a measure, the best first: as they stand, or as a day, a week or a round has ended.
///
///     int tellRanking(Player& player, const msg::TowerLadderReq&, msg::TowerLadderRes& reply)
///     {
///         auto columns = [](const Place& place) { return items(place.value, place.who->info().ability()); };
///         fill(*reply.mutable_ladder(), player, floors, columns, columns);
///         return 0;
///     }
struct Ranking
{
    static constexpr int64_t PRESENT = -1;
    Ranking(const Measure& measure, int64_t period = PRESENT, int64_t least = 1)
        : measure(measure), period(period), least(least)
    {}

    const Measure& measure;
    int64_t period;
    int64_t least; // who has less isn't listed
};
inline constexpr size_t SHOWN_IN_RANKING = 100;
std::vector<Place> best(Server& server, const Ranking& ranking, size_t most = SHOWN_IN_RANKING);
/// The same by their numbers: nobody has to be looked up.
std::vector<Value> bestNumbers(Server& server, const Ranking& ranking, size_t most);
struct OwnPlace
{
    int64_t rank = 0, value = 0; // from 1; 0 for who isn't listed
};
OwnPlace placeOf(Player& player, const Ranking& ranking);
inline int64_t rankOf(Player& player, const Ranking& ranking)
{
    return placeOf(player, ranking).rank;
}
/// For what ends at another hour than midnight: notes who stands where, under the name of that period.
void noteRanking(Server& server, const Measure& measure, int64_t period);
/// To be called when a day has passed, before anybody begins the next: what has ended is noted, so that everybody is
/// paid by it, whenever he comes. `day` is the midnight that began it.
void noteRankings(Server& server, int64_t day);

std::vector<GuildPlace> best(Server& server, const std::function<int64_t(const save::Guild&)>& measure);
/// By what the members of each have together.
std::vector<GuildPlace> bestTogether(Server& server, const Measure& measure);
/// What the members of a guild have together.
int64_t sumOf(Server& server, const save::Guild& guild, const Measure& measure);

/// Points of a resident in a week that began then, up to now: they follow from who he is. `most` are those of a day.
int64_t gatheredBy(Player& resident, int64_t monday, int64_t most);

/// From 1; 0 for who isn't listed.
template<class Who>
int64_t placeOf(const std::vector<Placed<Who>>& places, const std::type_identity_t<Who>* who)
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
void fill(msg::Ladder& ladder, Player& player, const Ranking& ranking, const Describe<Player>& more,
          const Describe<Player>& own);
/// For places from elsewhere; all of them, so that the own one is found.
template<class Who>
void fill(msg::Ladder& ladder, Player& player, const std::vector<Placed<Who>>& places, const Describe<Who>& more,
          const Describe<Who>& own);
/// The commonest ranking of players: guild, points and level, and of the own record guild and points.
void fillWithGuilds(msg::Ladder& ladder, Player& player, const Ranking& ranking);
/// One record of a ranking that has its places from elsewhere.
void add(msg::LadderRecord& record, int64_t rank, const Items& items);

}
