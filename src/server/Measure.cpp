#include "server/Measure.h"
#include "server/days.h"
#include "server/queryNumber.h"
#include "vz/Date.h"

namespace server {

static std::vector<const Measure*>& registeredMeasures()
{
    static std::vector<const Measure*> all;
    return all;
}

Measure::Measure(const char* name, int64_t (*of)(Player&, int64_t), int64_t (*period)(const Server&))
    : name(name), of(of), period_(period)
{
    registeredMeasures().push_back(this);
}

const std::vector<const Measure*>& measures()
{
    return registeredMeasures();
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
    std::vector<MeasureValue> values;
    for (auto measure : measures()) {
        int64_t period = measure->currentPeriod(player.server);
        values.push_back({measure->name, period, measure->of(player, period)});
    }
    return values;
}

std::vector<PlayerValue> highestValues(Server& server, const Measure& measure, size_t most)
{
    std::vector<WorldFile::Value> arguments{std::string(measure.name), measure.currentPeriod(server),
                                            static_cast<int64_t>(most)};
    std::string fromBest = " FROM measure WHERE name = ? AND period = ? ORDER BY value DESC, player LIMIT ?";
    auto ids = server.world.query("SELECT player" + fromBest, arguments), // a query returns only one column
        values = server.world.query("SELECT value" + fromBest, arguments);
    std::vector<PlayerValue> best;
    for (size_t i = 0; i < ids.size(); i++)
        best.push_back({ids[i], values[i]});
    return best;
}

int64_t countHigher(Server& server, const Measure& measure, const PlayerValue& value)
{
    // Of players with equal values the one with the smaller id is listed first. "player != ?4" leaves out the player's
    // own row, which may still have an older, higher value. "value >= ?3" changes nothing, but lets the database use
    // its index.
    return queryNumber(server,
                       "SELECT count(*) FROM measure WHERE name = ?1 AND period = ?2 AND value >= ?3 AND player != ?4 "
                       "AND (value > ?3 OR player < ?4)",
                       {std::string(measure.name), measure.currentPeriod(server), value.value, value.id});
}

int64_t valueOf(Server& server, const Measure& measure, int64_t id)
{
    if (isBot(id)) // the table has no bots
        return measure.of(*server.player(id), measure.currentPeriod(server));
    return queryNumber(server, "SELECT value FROM measure WHERE name = ? AND player = ? AND period = ?",
                       {std::string(measure.name), id, measure.currentPeriod(server)});
}

}
