#include "server/finds.h"
#include "server/Reading.h"
#include "server/Server.h"
#include "server/season.h"
#include "vz/Date.h"

namespace server {

namespace {

/// As many as are wanted, each with the same chance.
Players someOf(Server& server, Players players, size_t most)
{
    std::shuffle(players.begin(), players.end(), std::mt19937_64(server.chance.between(0, INT64_MAX)));
    players.resize(std::min(players.size(), most));
    return players;
}

Players others(Player& player, auto isMeant)
{
    Players found;
    for (auto& [account, other] : player.server.players())
        if (other.get() != &player && isMeant(*other))
            found.push_back(other);
    return found;
}

auto& all()
{
    static std::vector<const Measure*> measures;
    return measures;
}

}

Players present(Server& server)
{
    Players found;
    for (auto& [account, player] : server.players())
        if (!player->link.expired())
            found.push_back(player);
    return found;
}

std::shared_ptr<Player> withAccount(Server& server, const std::string& account)
{
    auto found = server.players().find(account);
    return found == server.players().end() ? nullptr : found->second;
}

Players named(Server& server, const std::string& word, size_t most)
{
    Players found;
    for (auto& [account, player] : server.players()) {
        auto& info = player->info();
        if (found.size() < most && (info.nickname().find(word) != std::string::npos || std::to_string(info.id()) == word))
            found.push_back(player);
    }
    return found;
}

Players someOthers(Player& player, size_t most)
{
    return someOf(player.server, others(player, [](Player&) { return true; }), most);
}

Players nearInLevel(Player& who, size_t most)
{
    constexpr int64_t REACH = 8;
    auto isNear = [level = who.level()](Player& other) { return std::abs(other.level() - level) <= REACH; };
    return someOf(who.server, others(who, isNear), most);
}

Players nearInPower(Player& who, double part, size_t most)
{
    auto power = static_cast<double>(who.info().ability());
    auto isNear = [&](Player& other) {
        return std::abs(static_cast<double>(other.info().ability()) - power) <= part * power;
    };
    return someOf(who.server, others(who, isNear), most);
}

int64_t highestLevel(Server& server)
{
    int64_t highest = 0;
    for (auto& [account, player] : server.players())
        highest = std::max(highest, player->level());
    return highest;
}

std::set<int64_t> levelsOfPlayers(Server& server)
{
    std::set<int64_t> levels;
    for (auto& [account, player] : server.players())
        levels.insert(player->level());
    return levels;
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

std::vector<Value> leaders(Server& server, const Measure& measure, size_t most)
{
    Reading reading;
    std::vector<Value> values;
    int64_t period = measure.now(server);
    for (auto& [account, player] : server.players())
        if (int64_t value = measure.of(*player, period); value > 0)
            values.push_back({player->info().id(), value});
    std::ranges::sort(values);
    values.resize(std::min(values.size(), most));
    return values;
}

int64_t countBefore(Server& server, const Measure& measure, const Value& value)
{
    auto values = leaders(server, measure, SIZE_MAX);
    return std::ranges::lower_bound(values, value) - values.begin();
}

int64_t valueOf(Server& server, const Measure& measure, int64_t id)
{
    Reading reading;
    auto player = server.player(id);
    return player ? measure.of(*player, measure.now(server)) : 0;
}

}
