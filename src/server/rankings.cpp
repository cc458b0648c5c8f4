#include "server/rankings.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/rankings.h"
#include "message/ranking.pb.h"
#include "save/rankings.pb.h"
#include "server/Feature.h"
#include "server/attempt.h"
#include "server/days.h"
#include "server/keepNewest.h"
#include "server/sortedByKey.h"
#include "vz/Date.h"
#include "vz/ranges.h"
#include <fmt/format.h>
#include <unordered_map>

namespace server {

const Measure POWER("power", [](Player& who, int64_t) { return who.info().ability(); });

namespace {

/// The columns with which every record of a ranking begins, after the rank. The second parameter is the player who
/// reads the ranking.
Items firstColumns(Player& who, Player&)
{
    auto& info = who.info();
    return items(info.district(), info.id(), info.nickname(), info.avatar(), info.frame());
}

Items firstColumns(const save::Guild& guild, Player& reader)
{
    auto& record = guild.record();
    return items(reader.info().district(), record.id(), record.name(), record.badge());
}

}

// --- players

static std::string keyOf(const Measure& measure, int64_t period)
{
    return fmt::format("{} {}", measure.name, period);
}

static bool isPresent(const Server& server, const Ranking& ranking)
{
    return ranking.period == Ranking::PRESENT || ranking.period == ranking.measure.currentPeriod(server);
}

/// The present ranking: players by an index of the database, in which the bots aren't, and all bots.
static std::vector<PlayerValue> presentValues(Server& server, const Measure& measure, size_t most)
{
    auto values = highestValues(server, measure, most);
    int64_t period = measure.currentPeriod(server);
    for (auto& bot : server.bots.all())
        if (int64_t value = measure.of(*bot, period); value > 0)
            values.push_back({bot->info().id(), value});
    std::ranges::sort(values); // the highest first
    return values;
}

static std::vector<PlayerValue> pastValues(Server& server, const Ranking& ranking)
{
    std::vector<PlayerValue> values;
    auto& all = server.state.get<save::PastRankings>().all();
    if (auto past = all.find(keyOf(ranking.measure, ranking.period)); past != all.end())
        for (int i = 0; i < past->second.players_size(); i++)
            values.push_back({past->second.players(i), past->second.values(i)});
    return values;
}

std::vector<PlayerValue> bestValues(Server& server, const Ranking& ranking, size_t most)
{
    auto values =
        isPresent(server, ranking) ? presentValues(server, ranking.measure, most) : pastValues(server, ranking);
    // The highest value comes first, so the list ends before the first one that is too low for this ranking.
    auto end = std::ranges::find_if(values, [&](auto& each) { return each.value < ranking.least; });
    values.resize(std::min(most, static_cast<size_t>(end - values.begin())));
    return values;
}

std::vector<Place> best(Server& server, const Ranking& ranking, size_t most)
{
    std::vector<Place> places;
    for (auto [id, value] : bestValues(server, ranking, most))
        if (auto who = server.player(id))
            places.push_back({who.get(), value});
    return places;
}

static OwnPlace pastPlaceOf(Player& player, const Ranking& ranking)
{
    auto values = pastValues(player.server, ranking);
    auto own = std::ranges::find(values, player.info().id(), &PlayerValue::id);
    if (own == values.end() || own->value < ranking.least)
        return {};
    return {own - values.begin() + 1, own->value};
}

/// Counts who is better: players by an index of the database, bots one by one.
static OwnPlace presentPlaceOf(Player& player, const Ranking& ranking)
{
    auto& server = player.server;
    auto& measure = ranking.measure;
    int64_t period = measure.currentPeriod(server);
    PlayerValue own{player.info().id(), measure.of(player, period)};
    if (own.value < ranking.least)
        return {};
    auto isBefore = [&](auto& bot) { return PlayerValue{bot->info().id(), measure.of(*bot, period)} < own; };
    int64_t playersBefore = countHigher(server, measure, own),
            botsBefore = std::ranges::count_if(server.bots.all(), isBefore);
    return {playersBefore + botsBefore + 1, own.value};
}

OwnPlace placeOf(Player& player, const Ranking& ranking)
{
    return isPresent(player.server, ranking) ? presentPlaceOf(player, ranking) : pastPlaceOf(player, ranking);
}

void saveRanking(Server& server, const Measure& measure, int64_t period)
{
    constexpr size_t RANKS_WITH_PRIZES = 1000; // lower ranks bring no prizes
    auto values = bestValues(server, measure, RANKS_WITH_PRIZES);
    // If the clock was set back, this period ends for the second time. Players who have no value in it any more keep
    // the one from the first time.
    for (auto& before : pastValues(server, {measure, period}))
        if (!vz::contains(values, before.id, &PlayerValue::id))
            values.push_back(before);
    std::ranges::sort(values); // the highest first
    values.resize(std::min(values.size(), RANKS_WITH_PRIZES));
    auto& past = (*server.state.change<save::PastRankings>().mutable_all())[keyOf(measure, period)];
    past.Clear();
    past.set_noted(server.now());
    for (auto [id, value] : values) {
        past.add_players(id);
        past.add_values(value);
    }
}

static void dropOldRankings(Server& server, int64_t day)
{
    constexpr int64_t KEPT = 100; // days, for players who stay away
    auto& all = *server.state.change<save::PastRankings>().mutable_all();
    eraseIf(all, [&](auto& past) { return past.second.noted() < dayAfter(day, -KEPT); });
}

void saveRankings(Server& server, int64_t day)
{
    dropOldRankings(server, day);
    std::map<const Measure*, int64_t> newPeriods;
    for (auto measure : measures())
        newPeriods[measure] = measure->currentPeriod(server);
    // In the day's last second, rankings are still those of the periods that have ended.
    int64_t lastSecond = dayAfter(day, 1) - 1;
    server.runAsOf(lastSecond, ANY_SEED, [&] {
        for (auto measure : measures()) {
            int64_t period = measure->currentPeriod(server); // 0: the measure has none, or had none then
            bool hasEnded = period != 0 && period != newPeriods[measure];
            if (!hasEnded)
                continue;
            // An error in one ranking mustn't keep the others from being saved, nor the new day from beginning.
            catchErrors(measure->name, NO_PLAYER, [&] { saveRanking(server, *measure, period); });
        }
    });
}

// --- guilds

std::vector<GuildPlace> best(Server& server, const std::function<int64_t(const save::Guild&)>& measure)
{
    std::vector<GuildPlace> places;
    for (auto [id, guild] : guilds(server))
        if (int64_t value = measure(*guild); value > 0)
            places.push_back({guild, value});
    std::ranges::stable_sort(places, std::greater(), &GuildPlace::value);
    return places;
}

std::vector<GuildPlace> bestGuildsBySum(Server& server, const Measure& measure)
{
    std::unordered_map<int64_t, int64_t> values; // all at once: asking for each member takes ten times as long
    for (auto [id, value] : presentValues(server, measure, SIZE_MAX))
        values[id] = value;
    return best(server, [&](const save::Guild& guild) {
        int64_t sum = 0;
        for (auto& [id, job] : guild.jobs())
            if (auto known = values.find(id); known != values.end())
                sum += known->second;
        return sum;
    });
}

int64_t sumOf(Server& server, const save::Guild& guild, const Measure& measure)
{
    int64_t sum = 0;
    for (auto& [id, job] : guild.jobs())
        sum += valueOf(server, measure, id);
    return sum;
}

// --- what is shown

int64_t simulatedPoints(Player& bot, int64_t midnight, int64_t mostPerDay)
{
    constexpr int64_t WEEK = 7;
    int64_t days = std::clamp<int64_t>((bot.server.now() - midnight) / vz::DAY + 1, 0, WEEK);
    vz::Random luck(static_cast<uint64_t>(bot.info().id() + midnight));
    int64_t zeal = luck.between(mostPerDay / 10, mostPerDay); // some bots do more than others on all of these days
    int64_t sum = 0;
    for (int64_t day = 0; day < days; day++)
        sum += luck.between(zeal / 2, zeal);
    return sum;
}

/// Fills in the rows of the best, which everybody sees.
template<class Who>
static void fillFirst(msg::Ladder& ladder, Player& player, const std::vector<Placed<Who>>& places,
                      const Describe<Who>& describe)
{
    for (size_t i = 0; i < std::min(places.size(), SHOWN_IN_RANKING); i++) {
        auto columns = firstColumns(*places[i].who, player);
        std::ranges::move(describe(places[i]), std::back_inserter(columns));
        add(*ladder.add_records(), static_cast<int64_t>(i) + 1, columns);
    }
}

void fill(msg::Ladder& ladder, Player& player, const Ranking& ranking, const Describe<Player>& describe,
          const Describe<Player>& describeOwn)
{
    fillFirst(ladder, player, best(player.server, ranking), describe);
    if (auto [rank, value] = placeOf(player, ranking); rank)
        add(*ladder.mutable_my_record(), rank, describeOwn({&player, value}));
}

template<class Who>
void fill(msg::Ladder& ladder, Player& player, const std::vector<Placed<Who>>& places, const Describe<Who>& describe,
          const Describe<Who>& describeOwn)
{
    fillFirst(ladder, player, places, describe);
    const Who* self; // the player, or the player's guild in a ranking of guilds
    if constexpr (std::is_same_v<Who, Player>)
        self = &player;
    else
        self = guildOf(player);
    if (int64_t rank = rankOf(places, self))
        add(*ladder.mutable_my_record(), rank, describeOwn(places[static_cast<size_t>(rank) - 1]));
}
template void fill(msg::Ladder&, Player&, const std::vector<Place>&, const Describe<Player>&, const Describe<Player>&);
template void fill(msg::Ladder&, Player&, const std::vector<GuildPlace>&, const Describe<const save::Guild>&,
                   const Describe<const save::Guild>&);

void fillWithGuildNames(msg::Ladder& ladder, Player& player, const Ranking& ranking)
{
    fill(
        ladder, player, ranking,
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

const Measure gold("gold", [](Player& who, int64_t) {
    constexpr int64_t MAXIMUM = 200'000; // bots collect no gold, so theirs is made up
    return isBot(who) ? simulatedPoints(who, vz::startOfDay(who.server.now()), MAXIMUM) : who.amount(ITEM_GOLD_ENTRY);
});

const Measure signedDays("signed", [](Player& who, int64_t) { // bots don't sign in, so theirs are made up
    return isBot(who) ? who.info().id() % who.server.openDays() + 1 : who.state.get<save::SignIn>().signed_();
});

const Measure energy("energy",
                     [](Player& who, int64_t) { return isBot(who) ? who.level() : who.amount(ITEM_ENERGY_ENTRY); });

void fillBy(const Measure& measure, msg::Ladder& ladder, Player& player)
{
    auto ownColumns = [](const Place& place) { return items(place.who->info().level(), place.value); };
    auto columns = [](const Place& place) {
        return items(place.who->info().level(), place.value, guildNameOf(*place.who));
    };
    fill(ladder, player, measure, columns, ownColumns);
}

/// Guilds by the power of all their members.
void fillGuilds(msg::Ladder& ladder, Player& player)
{
    auto columns = [](const GuildPlace& place) {
        auto members = place.who->jobs_size();
        // Two that this ranking shows, then the two with which all rankings of guilds end.
        return items(members, place.value, members, place.who->record().level());
    };
    auto ownColumns = [](const GuildPlace& place) {
        // `fill` adds the badge to the other rows, but not to this one.
        return items(place.who->record().badge(), place.who->jobs_size(), place.value);
    };
    fill(ladder, player, bestGuildsBySum(player.server, POWER), columns, ownColumns);
}

int queryTownRanking(Player& player, const msg::ExtraLadderReq& request, msg::ExtraLadderRes& reply)
{
    auto& ladder = *reply.mutable_ladder();
    switch (request.ladder_type()) {
    case EXTRA_GUILDS:
        fillGuilds(ladder, player);
        break;
    case EXTRA_GOLD:
        fillBy(gold, ladder, player);
        break;
    case EXTRA_SIGNED_DAYS:
        fillBy(signedDays, ladder, player);
        break;
    case EXTRA_ENERGY:
        fillBy(energy, ladder, player);
        break;
    default: // EXTRA_POWER, or a number that no client has
        fillBy(POWER, ladder, player);
    }
    return 0;
}

Feature feature(ALWAYS_OPEN, [] { on<msg::ExtraLadderReq>(queryTownRanking); });

}

}
