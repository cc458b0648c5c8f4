#pragma once
#include "server/Player.h"
#include <compare>
#include <set>

namespace server {

/// Who wants to know something of many players asks here, for no more of them than he shows or needs: nobody goes through
/// all of them. Residents are none of these.
using Players = std::vector<std::shared_ptr<Player>>;

/// Those who are signed in: whoever has something to say to everybody says it to them.
Players present(Server& server);

/// Who has the word in his name, or the whole of it as his number.
Players named(Server& server, const std::string& word, size_t most);
/// Others each time, the player himself never.
Players someOthers(Player& player, size_t most);
/// Some within eight levels of somebody, others each time, himself never.
Players nearInLevel(Player& who, size_t most);
/// Some whose power differs by at most that part of it, others each time, himself never.
Players nearInPower(Player& who, double part, size_t most);
/// 0 when nobody has signed in yet.
int64_t highestLevel(Server& server);
std::set<int64_t> levelsOfPlayers(Server& server);

/// A number by which players are ranked and found. It is kept with an index whenever a player is saved, so it only reads:
///
///     const Measure floors("tower", [](Player& who, int64_t) { return climbed(who).floor(); });
///     const Measure dug("mine", [](Player& who, int64_t monday) { return scoreIn(who, monday); }, thisWeek);
class Measure
{
public:
    /// Who has 0 isn't listed. What counts for a day, a week or a round names the present one; what the last one ended
    /// with is noted for those who are paid for it later.
    Measure(const char* name, int64_t (*of)(Player& who, int64_t period), int64_t (*period)(const Server&) = nullptr);
    Measure(const Measure&) = delete;

    const char* const name; // no other's; it is saved
    int64_t (*const of)(Player& who, int64_t period);
    int64_t now(const Server& server) const { return period_ ? period_(server) : 0; }

private:
    int64_t (*period_)(const Server&);
};
const std::vector<const Measure*>& measures();
int64_t thisDay(const Server& server);
int64_t thisWeek(const Server& server);

std::vector<Measured> measuresOf(Player& player);

/// What a player, by his number, has of a measure. The better stand before the others, then the older numbers.
struct Value
{
    int64_t id, value;
    auto operator<=>(const Value& other) const
    {
        return std::pair(other.value, id) <=> std::pair(value, other.id);
    }
    bool operator==(const Value&) const = default;
};
std::vector<Value> leaders(Server& server, const Measure& measure, size_t most);
int64_t countBefore(Server& server, const Measure& measure, const Value& value);
/// 0 for who isn't listed.
int64_t valueOf(Server& server, const Measure& measure, int64_t id);

}
