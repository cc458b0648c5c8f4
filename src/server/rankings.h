#pragma once
#include "server/Measure.h"
#include "server/Server.h"
#include "server/guild.h"

namespace server {

/// A player or a guild, with its value in the ranking.
template<class Who>
struct Placed
{
    Who* who;
    int64_t value;
};
using Place = Placed<Player>;
using GuildPlace = Placed<const save::Guild>;

extern const Measure POWER;

/// A ranking of players and bots by a measure, the best first: the present one, or the final one of a day, a week or a
/// round.
///
///     int tellRanking(Player& player, const msg::TowerLadderReq&, msg::TowerLadderRes& reply)
///     {
///         auto columns = [](const Place& place) { return items(place.value, place.who->info().ability()); };
///         fill(*reply.mutable_ladder(), player, floors, columns);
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
    int64_t least; // the least value that is listed
};
inline constexpr size_t SHOWN_IN_RANKING = 100;
std::vector<Place> best(Server& server, const Ranking& ranking, size_t most = SHOWN_IN_RANKING);
/// The same, by number: no player has to be loaded.
std::vector<PlayerValue> bestValues(Server& server, const Ranking& ranking, size_t most);
struct OwnPlace
{
    int64_t rank = 0, value = 0; // from 1; 0 for who isn't listed
};
OwnPlace placeOf(Player& player, const Ranking& ranking);
inline int64_t rankOf(Player& player, const Ranking& ranking)
{
    return placeOf(player, ranking).rank;
}
/// The seed for `Server::runAsOf` where ranks are computed. They don't depend on random numbers.
inline constexpr uint64_t ANY_SEED = 0;
/// Stores the present ranking as the final one of a period. For periods that end at another hour than midnight.
void saveRanking(Server& server, const Measure& measure, int64_t period);
/// Stores the final rankings of everything that ended with a day, which began at midnight `day`. To be called before
/// the next day begins for anybody, so that everybody gets the right prize, however late they come.
void saveRankings(Server& server, int64_t day);

std::vector<GuildPlace> best(Server& server, const std::function<int64_t(const save::Guild&)>& measure);
/// Guilds by the sum of their members' values.
std::vector<GuildPlace> bestGuildsBySum(Server& server, const Measure& measure);
int64_t sumOf(Server& server, const save::Guild& guild, const Measure& measure);

/// A bot's points since that midnight, of a week at most. They follow from its id, so they aren't stored.
int64_t simulatedPoints(Player& bot, int64_t midnight, int64_t mostPerDay);

/// From 1; 0 for who isn't listed.
template<class Who>
int64_t rankOf(const std::vector<Placed<Who>>& places, const std::type_identity_t<Who>* who)
{
    auto found = std::ranges::find(places, who, &Placed<Who>::who);
    return found == places.end() ? 0 : found - places.begin() + 1;
}

/// The columns of a row, as `msg::Ladder` holds them.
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
/// Fills in the first hundred rows and the player's own. The first columns are the same everywhere: rank, district, id,
/// name, avatar and frame, for guilds rank, district, id, name and badge. `more` gives the columns after them. The
/// player's own row has only the rank and what `own` gives.
void fill(msg::Ladder& ladder, Player& player, const Ranking& ranking, const Describe<Player>& more,
          const Describe<Player>& own);
/// For a ranking that is made in another way. Give all places, so that the player's own is found.
template<class Who>
void fill(msg::Ladder& ladder, Player& player, const std::vector<Placed<Who>>& places, const Describe<Who>& more,
          const Describe<Who>& own);
/// With the same columns in the player's own row.
inline void fill(msg::Ladder& ladder, Player& player, const Ranking& ranking, const Describe<Player>& columns)
{
    fill(ladder, player, ranking, columns, columns);
}
inline void fill(msg::Ladder& ladder, Player& player, const std::vector<Place>& places, const Describe<Player>& columns)
{
    fill(ladder, player, places, columns, columns);
}
/// The most common ranking of players: the columns are guild, points and level, and in the player's own row guild and
/// points.
void fillWithGuildNames(msg::Ladder& ladder, Player& player, const Ranking& ranking);
/// Fills in one row of a ranking that is made in another way.
void add(msg::LadderRecord& record, int64_t rank, const Items& items);

}
