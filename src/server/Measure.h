#pragma once
#include "server/Player.h"
#include <compare>

namespace server {

/// A number by which players are ranked and found. It is computed and indexed whenever a player is saved, so the
/// function may only read:
///
///     const Measure floors("tower", [](Player& who, int64_t) { return climbed(who).floor(); });
///     const Measure dug("mine", [](Player& who, int64_t monday) { return scoreIn(who, monday); }, thisWeek);
class Measure
{
public:
    /// Players with 0 aren't listed. For a measure that starts anew each day, week or round, `period` names the present
    /// one; the final values of the last one are kept for those who get their prizes later.
    Measure(const char* name, int64_t (*of)(Player& who, int64_t period), int64_t (*period)(const Server&) = nullptr);
    Measure(const Measure&) = delete;

    const char* const name; // unique; it is stored
    int64_t (*const of)(Player& who, int64_t period);
    int64_t currentPeriod(const Server& server) const { return period_ ? period_(server) : 0; }

private:
    int64_t (*period_)(const Server&);
};
const std::vector<const Measure*>& measures();
// For measures that start anew each day or week: the midnight that began this one.
int64_t thisDay(const Server& server);
int64_t thisWeek(const Server& server);

std::vector<MeasureValue> measuresOf(Player& player);

/// A player's id and value in a measure. The best come first; of equals the older player.
struct PlayerValue
{
    int64_t id, value;
    auto operator<=>(const PlayerValue& other) const
    {
        return std::pair(other.value, id) <=> std::pair(value, other.id);
    }
    bool operator==(const PlayerValue&) const = default;
};
std::vector<PlayerValue> highestValues(Server& server, const Measure& measure, size_t most);
/// How many players are listed before that value.
int64_t countHigher(Server& server, const Measure& measure, const PlayerValue& value);
/// 0 for a player who isn't listed.
int64_t valueOf(Server& server, const Measure& measure, int64_t id);

}
