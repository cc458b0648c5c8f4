#include "message/arena.pb.h"
#include "message/pagoda.pb.h"
#include "message/ranking.pb.h"
#include "message/tournament.pb.h"
#include "message/tower.pb.h"
#include "server/Feature.h"
#include "server/Server.h"

namespace server {

namespace {

constexpr size_t LONGEST = 100;

/// Somebody with what he is measured by. Who has nothing to show isn't listed.
struct Place
{
    Player* who;
    int64_t value;
};
using Items = std::vector<std::string>;
using Describe = std::function<Items(const Place&)>;

std::vector<Place> best(Player& player, const std::function<int64_t(Player&)>& measure)
{
    std::vector<Place> places;
    auto enter = [&](Player& who) {
        if (int64_t value = measure(who); value > 0)
            places.push_back({&who, value});
    };
    for (auto& [account, who] : player.server.players())
        enter(*who);
    for (auto& who : player.server.residents.all())
        enter(*who);
    std::ranges::sort(places, [](const Place& left, const Place& right) {
        return std::pair(-left.value, left.who->info().id()) < std::pair(-right.value, right.who->info().id());
    });
    return places;
}

void add(msg::LadderRecord& record, size_t rank, const Items& items)
{
    record.add_items(std::to_string(rank));
    for (auto& item : items)
        record.add_items(item);
}

std::string number(int64_t value)
{
    return std::to_string(value);
}

/// District, id, name, head and frame come first in every list of players.
void fill(msg::Ladder& ladder, Player& player, const std::vector<Place>& places, const Describe& more,
          const Describe& own)
{
    for (size_t i = 0; i < places.size(); i++) {
        auto& info = places[i].who->info();
        if (i < LONGEST) {
            Items items{number(info.district()), number(info.id()), info.nickname(), number(info.avatar()),
                        number(info.frame())};
            auto rest = more(places[i]);
            items.insert(items.end(), rest.begin(), rest.end());
            add(*ladder.add_records(), i + 1, items);
        }
        if (places[i].who == &player)
            add(*ladder.mutable_my_record(), i + 1, own(places[i]));
    }
}

int64_t power(Player& who)
{
    return who.info().ability();
}

Items levelAndPower(const Place& place)
{
    return {number(place.who->info().level()), number(place.value)};
}

Items levelPowerAndGuild(const Place& place)
{
    return {number(place.who->info().level()), number(place.value), place.who->stats().guild_name()};
}

/// Guilds by the power of all their members.
void fillGuilds(msg::Ladder& ladder, Player& player)
{
    struct Guild
    {
        int64_t id, members, power, level;
        std::string name;
    };
    std::map<int64_t, Guild> guilds;
    for (auto& [who, ability] : best(player, power))
        if (auto& stats = who->stats(); stats.guild_id()) {
            auto& guild = guilds[stats.guild_id()];
            guild = {stats.guild_id(), guild.members + 1, guild.power + ability, stats.guild_level(),
                     stats.guild_name()};
        }
    std::vector<Guild> order;
    for (auto& [id, guild] : guilds)
        order.push_back(guild);
    std::ranges::stable_sort(order, std::greater(), &Guild::power);
    for (size_t i = 0; i < order.size(); i++) {
        auto& guild = order[i];
        constexpr int64_t FIRST_BADGE = 1;
        if (i < LONGEST)
            add(*ladder.add_records(), i + 1,
                {number(player.info().district()), number(guild.id), guild.name, number(FIRST_BADGE),
                 number(guild.members), number(guild.power), number(guild.members), number(guild.level)});
        if (guild.id == player.stats().guild_id())
            add(*ladder.mutable_my_record(), i + 1, {number(FIRST_BADGE), number(guild.members), number(guild.power)});
    }
}

int extra(Player& player, const msg::ExtraLadderReq& request, msg::ExtraLadderRes& reply)
{
    constexpr int64_t GUILDS = 4;
    if (request.ladder_type() == GUILDS)
        fillGuilds(*reply.mutable_ladder(), player);
    else
        fill(*reply.mutable_ladder(), player, best(player, power), levelPowerAndGuild, levelAndPower);
    return 0;
}

int tournament(Player& player, const msg::MatchLadderReq&, msg::MatchLadderRes& reply)
{
    fill(*reply.mutable_ladder(), player, best(player, power), levelPowerAndGuild, levelAndPower);
    return 0;
}

/// Floors that somebody of that level has climbed. Players aren't listed before they have.
int64_t floors(Player& who, int64_t first, int64_t perLevel)
{
    return Residents::isOne(who.info().id()) ? std::max<int64_t>(0, who.level() - first) * perLevel : 0;
}

int pagoda(Player& player, const msg::PagodaLadderReq&, msg::PagodaLadderRes& reply)
{
    auto own = [](const Place& place) { return Items{number(place.value), number(place.value * 3)}; };
    auto more = [](const Place& place) {
        int64_t lost = place.who->info().id() % 5;
        return Items{number(place.value), number(place.value * 3 - lost), number(place.who->info().level())};
    };
    fill(*reply.mutable_ladder(), player, best(player, [](Player& who) { return floors(who, 24, 3); }), more, own);
    return 0;
}

int tower(Player& player, const msg::TowerLadderReq&, msg::TowerLadderRes& reply)
{
    auto own = [](const Place& place) { return Items{number(place.value), number(place.who->info().ability())}; };
    auto more = [](const Place& place) {
        auto& info = place.who->info();
        return Items{number(place.value), number(info.level()), number(info.ability())};
    };
    fill(*reply.mutable_ladder(), player, best(player, [](Player& who) { return floors(who, 30, 4); }), more, own);
    return 0;
}

Feature feature([] {
    on<msg::ExtraLadderReq>(extra);
    on<msg::MatchLadderReq>(tournament);
    on<msg::PagodaLadderReq>(pagoda);
    on<msg::TowerLadderReq>(tower);
});

}

}
