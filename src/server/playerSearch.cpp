#include "server/playerSearch.h"
#include "server/Server.h"
#include "server/season.h"
#include "vz/Date.h"
#include <cmath>

namespace server {

namespace {

int64_t queryNumber(Server& server, const std::string& query, const std::vector<WorldFile::Value>& values = {})
{
    auto answer = server.world.query(query, values);
    return answer.empty() ? 0 : answer[0];
}

Players loadPlayers(Server& server, const std::vector<int64_t>& ids)
{
    Players players;
    for (int64_t id : ids)
        if (auto player = server.player(id))
            players.push_back(std::move(player));
    return players;
}

/// Some players with a value in that range, from a random place on.
Players randomInRange(Player& who, const std::string& column, int64_t least, int64_t most, size_t count)
{
    auto& server = who.server;
    std::string those = "FROM player WHERE " + column + " BETWEEN ? AND ? AND id != ?";
    std::vector<WorldFile::Value> values{least, most, who.info().id()};
    int64_t all = queryNumber(server, "SELECT count(*) " + those, values), wanted = static_cast<int64_t>(count);
    if (!all)
        return {};
    int64_t first = server.botRandom.between(0, all - 1);
    auto ask = [&](int64_t from, int64_t many) {
        auto some = values;
        some.insert(some.end(), {many, from});
        return server.world.query("SELECT id " + those + " ORDER BY " + column + ", id LIMIT ? OFFSET ?", some);
    };
    auto ids = ask(first, wanted);
    if (int64_t rest = std::min(wanted - std::ssize(ids), first); rest > 0)
        std::ranges::copy(ask(0, rest), std::back_inserter(ids));
    std::shuffle(ids.begin(), ids.end(), std::mt19937_64(server.botRandom.between(0, INT64_MAX)));
    return loadPlayers(server, ids);
}

auto& all()
{
    static std::vector<const Measure*> measures;
    return measures;
}

}

Players playersNamed(Server& server, const std::string& word, size_t most)
{
    return loadPlayers(
        server, server.world.query("SELECT id FROM player WHERE instr(name, ?1) OR CAST(id AS TEXT) = ?1 LIMIT ?2",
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

// --- measures

Measure::Measure(const char* name, int64_t (*of)(Player&, int64_t), int64_t (*period)(const Server&))
    : name(name), of(of), period_(period)
{
    all().push_back(this);
}

const std::vector<const Measure*>& measures()
{
    return all();
}

int64_t thisDay(const Server& server)
{
    return vz::startOfDay(server.now());
}

int64_t thisWeek(const Server& server)
{
    return mondayOf(server.now());
}

std::vector<MeasureValue> measuresOf(Player& player)
{
    std::vector<MeasureValue> all;
    for (auto measure : measures()) {
        int64_t period = measure->currentPeriod(player.server);
        all.push_back({measure->name, period, measure->of(player, period)});
    }
    return all;
}

std::vector<Value> highestValues(Server& server, const Measure& measure, size_t most)
{
    std::vector<WorldFile::Value> which{std::string(measure.name), measure.currentPeriod(server),
                                        static_cast<int64_t>(most)};
    std::string those = " FROM measure WHERE name = ? AND period = ? ORDER BY value DESC, player LIMIT ?";
    auto ids = server.world.query("SELECT player" + those, which),
         values = server.world.query("SELECT value" + those, which);
    std::vector<Value> leaders;
    for (size_t i = 0; i < ids.size(); i++)
        leaders.push_back({ids[i], values[i]});
    return leaders;
}

int64_t countHigher(Server& server, const Measure& measure, const Value& value)
{
    // "value >= ?3" is there for the index, which the last condition can't use.
    return queryNumber(server,
                       "SELECT count(*) FROM measure WHERE name = ? AND period = ? AND value >= ?3 AND player != ?4 "
                       "AND (value > ?3 OR player < ?4)",
                       {std::string(measure.name), measure.currentPeriod(server), value.value, value.id});
}

int64_t valueOf(Server& server, const Measure& measure, int64_t id)
{
    if (isBot(id))
        return measure.of(*server.player(id), measure.currentPeriod(server));
    return queryNumber(server, "SELECT value FROM measure WHERE name = ? AND player = ? AND period = ?",
                       {std::string(measure.name), id, measure.currentPeriod(server)});
}

}
