#include "server/playerSearch.h"
#include "server/queryNumber.h"
#include "vz/trim.h"
#include <cmath>

namespace server {

namespace {

Players loadPlayers(Server& server, const std::vector<int64_t>& ids)
{
    Players players;
    for (int64_t id : ids)
        if (auto player = server.player(id))
            players.push_back(std::move(player));
    return players;
}

/// Random players other than `who`, with a value of the column in that range. Loading all of them would take too long,
/// so these are neighbours in the index of that column, from a random place on.
Players randomInRange(Player& who, const std::string& column, int64_t least, int64_t most, size_t count)
{
    auto& server = who.server;
    std::string inRange = "FROM player WHERE " + column + " BETWEEN ? AND ? AND id != ?";
    std::vector<WorldFile::Value> values{least, most, who.info().id()};
    int64_t found = queryNumber(server, "SELECT count(*) " + inRange, values);
    if (!found)
        return {};
    auto neighboursFrom = [&](int64_t offset, int64_t limit) {
        auto all = values;
        all.insert(all.end(), {limit, offset});
        return server.world.query("SELECT id " + inRange + " ORDER BY " + column + ", id LIMIT ? OFFSET ?", all);
    };
    auto& random = server.botRandom; // not `server.random`: this mustn't change what the player draws next
    int64_t first = random.between(0, found - 1), wanted = static_cast<int64_t>(count);
    auto ids = neighboursFrom(first, wanted);
    // If there are too few up to the end, it goes on from the beginning, but only up to where it began.
    if (int64_t missing = std::min(wanted - std::ssize(ids), first); missing > 0)
        std::ranges::copy(neighboursFrom(0, missing), std::back_inserter(ids));
    std::shuffle(ids.begin(), ids.end(), std::mt19937_64(random.between(0, INT64_MAX)));
    return loadPlayers(server, ids);
}
}

std::string searchKey(std::string_view name)
{
    auto key = vz::trimmed(name);
    for (char& letter : key)
        if ('A' <= letter && letter <= 'Z') // as `lower` in SQL
            letter += 'a' - 'A';
    return key;
}

Players playersNamed(Server& server, const std::string& word, size_t most)
{
    return loadPlayers(server,
                       server.world.query("SELECT id FROM player WHERE instr(lower(name), ?1) OR CAST(id AS TEXT) = ?1 "
                                          "ORDER BY CAST(id AS TEXT) = ?1 DESC, lower(name) = ?1 DESC LIMIT ?2",
                                          {word, static_cast<int64_t>(most)}));
}

Players randomOthers(Player& player, size_t most)
{
    return randomInRange(player, "id", 0, INT64_MAX, most);
}

Players playersOfSimilarLevel(Player& who, size_t most)
{
    constexpr int64_t LEVEL_RANGE = 8;
    return randomInRange(who, "level", who.level() - LEVEL_RANGE, who.level() + LEVEL_RANGE, most);
}

Players playersOfSimilarPower(Player& who, int64_t power, double part, size_t most)
{
    double difference = static_cast<double>(power) * part;
    return randomInRange(who, "power", power - std::llround(difference), power + std::llround(difference), most);
}

int64_t highestLevel(Server& server)
{
    return queryNumber(server, "SELECT max(level) FROM player");
}

std::set<int64_t> levelsOfPlayers(Server& server)
{
    auto levels = server.world.query("SELECT DISTINCT level FROM player");
    return {levels.begin(), levels.end()};
}
}
