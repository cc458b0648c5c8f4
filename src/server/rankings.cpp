#include "server/rankings.h"
#include "app/manager/constants/items.h"
#include "message/ranking.pb.h"
#include "server/Feature.h"
#include "server/inOrder.h"
#include "vz/Date.h"

namespace server {

namespace {

int64_t numberOf(Player& who)
{
    return who.info().id();
}

int64_t numberOf(save::Guild& guild)
{
    return guild.record().id();
}

/// With which every record of a ranking begins.
Items nameOf(Player& who, Player&)
{
    auto& info = who.info();
    return items(info.district(), info.id(), info.nickname(), info.avatar(), info.frame());
}

Items nameOf(save::Guild& guild, Player& reader)
{
    auto& record = guild.record();
    return items(reader.info().district(), record.id(), record.name(), record.badge());
}

template<class Who>
std::vector<Placed<Who>> sorted(std::vector<Placed<Who>> places)
{
    // To look up a number takes longer than to compare it.
    std::vector<std::tuple<int64_t, int64_t, Who*>> order;
    for (auto& [who, value] : places)
        order.emplace_back(-value, numberOf(*who), who);
    std::ranges::sort(order);
    std::ranges::transform(order, places.begin(), [](auto& each) {
        return Placed<Who>{std::get<Who*>(each), -std::get<0>(each)};
    });
    return places;
}

}

std::vector<Place> best(Server& server, const std::function<int64_t(Player&)>& measure)
{
    std::vector<Place> places;
    auto enter = [&](Player& who) {
        if (int64_t value = measure(who); value > 0)
            places.push_back({&who, value});
    };
    for (auto& [account, who] : server.players())
        enter(*who);
    for (auto& who : server.residents.all())
        enter(*who);
    return sorted(std::move(places));
}

std::vector<GuildPlace> best(Server& server, const std::function<int64_t(save::Guild&)>& measure)
{
    std::vector<GuildPlace> places;
    for (auto [id, guild] : inOrder(guilds(server)))
        if (int64_t value = measure(guild); value > 0)
            places.push_back({&guild, value});
    return sorted(std::move(places));
}

int64_t sumOf(Server& server, const save::Guild& guild, const std::function<int64_t(Player&)>& measure)
{
    int64_t sum = 0;
    for (auto [id, job] : inOrder(guild.jobs()))
        if (auto member = server.player(id))
            sum += measure(*member);
    return sum;
}

int64_t gatheredBy(Player& resident, int64_t monday, int64_t most)
{
    constexpr int64_t DAYS = 7;
    int64_t days = std::clamp<int64_t>((resident.server.now() - monday) / vz::DAY + 1, 0, DAYS);
    vz::Random luck(static_cast<uint64_t>(resident.info().id() + monday));
    int64_t zeal = luck.between(most / 10, most), sum = 0;
    for (int64_t day = 0; day < days; day++)
        sum += luck.between(zeal / 2, zeal);
    return sum;
}

template<class Who>
void fill(msg::Ladder& ladder, Player& player, const std::vector<Placed<Who>>& places, const Describe<Who>& more,
          const Describe<Who>& own)
{
    constexpr size_t LONGEST = 100;
    for (size_t i = 0; i < std::min(places.size(), LONGEST); i++) {
        auto columns = nameOf(*places[i].who, player);
        std::ranges::move(more(places[i]), std::back_inserter(columns));
        add(*ladder.add_records(), static_cast<int64_t>(i) + 1, columns);
    }
    const Who* self;
    if constexpr (std::is_same_v<Who, Player>)
        self = &player;
    else
        self = guildOf(player);
    if (int64_t rank = placeOf(places, self))
        add(*ladder.mutable_my_record(), rank, own(places[static_cast<size_t>(rank) - 1]));
}
template void fill(msg::Ladder&, Player&, const std::vector<Place>&, const Describe<Player>&, const Describe<Player>&);
template void fill(msg::Ladder&, Player&, const std::vector<GuildPlace>&, const Describe<save::Guild>&,
                   const Describe<save::Guild>&);

void fillWithGuilds(msg::Ladder& ladder, Player& player, const std::vector<Place>& places)
{
    fill(
        ladder, player, places,
        [](const Place& place) { return items(guildNameOf(*place.who), place.value, place.who->level()); },
        [](const Place& place) { return items(guildNameOf(*place.who), place.value); });
}

void add(msg::LadderRecord& record, int64_t rank, const Items& items)
{
    record.add_items(std::to_string(rank));
    for (auto& item : items)
        record.add_items(item);
}

// --- the town's own rankings

namespace {

int64_t power(Player& who)
{
    return who.info().ability();
}

void fillBy(int64_t (*measure)(Player&), msg::Ladder& ladder, Player& player)
{
    auto own = [](const Place& place) { return items(place.who->info().level(), place.value); };
    auto more = [](const Place& place) {
        return items(place.who->info().level(), place.value, guildNameOf(*place.who));
    };
    fill(ladder, player, best(player.server, measure), more, own);
}

/// What was ranked once; nobody counts what residents gather, but each has his habits.
int64_t gold(Player& who)
{
    constexpr int64_t MOST = 200'000;
    return Residents::isOne(who) ? gatheredBy(who, vz::startOfDay(who.server.now()), MOST)
                                 : who.amount(ITEM_GOLD_ENTRY);
}

int64_t signedDays(Player& who)
{
    return Residents::isOne(who) ? who.info().id() % who.server.openDays() + 1
                                 : who.state.get<save::SignIn>().signed_();
}

int64_t energy(Player& who)
{
    return Residents::isOne(who) ? who.level() : who.amount(ITEM_ENERGY_ENTRY);
}

/// Guilds by the power of all their members.
void fillGuilds(msg::Ladder& ladder, Player& player)
{
    auto ofAll = [&](save::Guild& guild) { return sumOf(player.server, guild, power); };
    auto own = [](const GuildPlace& place) {
        return items(place.who->record().badge(), place.who->jobs_size(), place.value);
    };
    auto more = [](const GuildPlace& place) {
        auto members = place.who->jobs_size();
        return items(members, place.value, members, place.who->record().level());
    };
    fill(ladder, player, best(player.server, ofAll), more, own);
}

int extra(Player& player, const msg::ExtraLadderReq& request, msg::ExtraLadderRes& reply)
{
    enum Kind : int64_t { GUILDS = 4, GOLD = 11, SIGNED_DAYS, ENERGY };
    auto& ladder = *reply.mutable_ladder();
    switch (request.ladder_type()) {
    case GUILDS:
        fillGuilds(ladder, player);
        break;
    case GOLD:
        fillBy(gold, ladder, player);
        break;
    case SIGNED_DAYS:
        fillBy(signedDays, ladder, player);
        break;
    case ENERGY:
        fillBy(energy, ladder, player);
        break;
    default:
        fillBy(power, ladder, player);
    }
    return 0;
}

Feature feature(ALWAYS_OPEN, [] { on<msg::ExtraLadderReq>(extra); });

}

}
