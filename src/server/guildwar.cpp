#include "app/rules/guildwar.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/rules/FighterQueue.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "save/guildwar.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/bouts.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "server/guild.h"
#include "server/keepNewest.h"
#include "server/mail.h"
#include "server/paid.h"
#include "server/sortedByKey.h"
#include "vz/Date.h"
#include "vz/ranges.h"
#include <set>

// A war lasts a week. Until Thursday players sign up to guard a lamp of their guild; on Friday and Saturday the guilds
// of a group blow out each other's lamps; on Sunday evening the best four fight for the first places.

namespace server {

namespace {

constexpr int64_t WAR_MIN_LEVEL = 40;
constexpr int64_t MAIL = 33; // with a prize

using War = save::GuildWar;
using People = std::vector<std::shared_ptr<Player>>;

auto& ownState(Player& player)
{
    return player.state.change<save::Warrior>();
}

const save::WarGuild* guildIn(const War& war, int64_t id)
{
    auto found = std::ranges::find(war.guilds(), id, [](auto& each) { return each.guild().id(); });
    return found == war.guilds().end() ? nullptr : &*found;
}

save::WarGuild* guildIn(War& war, int64_t id)
{
    return const_cast<save::WarGuild*>(guildIn(std::as_const(war), id));
}

template<class AnyWar>
auto sideOf(AnyWar& war, Player& player)
{
    return guildIn(war, guildIdOf(player));
}

/// The record of a guild that hasn't entered the war yet.
save::WarGuild newRecordOf(const save::Guild& guild)
{
    save::WarGuild record;
    record.mutable_guild()->set_id(guild.record().id());
    record.mutable_guild()->set_name(guild.record().name());
    record.mutable_guild()->set_badge(guild.record().badge());
    return record;
}

/// A guild that enters after the groups have been drawn joins the weakest group.
save::WarGuild& addGuild(War& war, const save::Guild& guild)
{
    if (auto known = guildIn(war, guild.record().id()))
        return *known;
    int64_t lastGroup = war.guilds().empty() ? 0 : war.guilds(war.guilds_size() - 1).group();
    auto& entered = *war.add_guilds() = newRecordOf(guild);
    entered.set_group(lastGroup);
    return entered;
}

// --- who fights

/// A bot signs up at an hour of its own, and not in every week. Bots need a lower level than players, because the first
/// wars would be empty otherwise.
bool hasSignedUp(Player& bot, int64_t monday)
{
    constexpr int64_t MIN_LEVEL = 25, PARTICIPATION = 75; // percent
    vz::Random luck(static_cast<uint64_t>(bot.info().id() + monday));
    bool comes = luck.between(1, 100) <= PARTICIPATION;
    return comes && bot.level() >= MIN_LEVEL && monday + luck.between(0, 4 * vz::DAY - 1) <= bot.server.now();
}

/// They are drawn on Friday. From then on, the bots who take part are listed among the fighters, too.
bool areGroupsDrawn(const War& war)
{
    return war.steps() > 0;
}

/// Those who have signed up and still belong to the guild.
std::vector<int64_t> signedUpFor(Server& server, War& war, int64_t id)
{
    std::vector<int64_t> people;
    auto guild = guildById(server, id);
    auto entered = guildIn(war, id);
    if (!guild)
        return people;
    for (auto [member, job] : sortedByKey(guild->jobs())) {
        bool isEarlyBot = !areGroupsDrawn(war) && isBot(member) && hasSignedUp(*server.player(member), war.week());
        bool isListed = entered && vz::contains(entered->fighters(), member);
        if (isEarlyBot || isListed)
            people.push_back(member);
    }
    return people;
}

/// The strongest first.
People fightersOf(Server& server, War& war, int64_t id)
{
    People fighters;
    for (int64_t member : signedUpFor(server, war, id))
        if (auto who = server.player(member))
            fighters.push_back(who);
    std::ranges::stable_sort(fighters, std::greater(), [](auto& who) { return who->info().ability(); });
    return fighters;
}

msg::GvgFighter describeFighter(Player& who)
{
    msg::GvgFighter fighter;
    fighter.set_id(who.info().id());
    fillPlayerInfo(fighter, who.info());
    fighter.set_ability(who.info().ability());
    return fighter;
}

// --- the week

struct Entrant
{
    int64_t power = 0;
    save::WarGuild guild;
};
/// The guild with all who fight for it, also its bots.
Entrant entrantOf(Server& server, War& war, const save::Guild& guild)
{
    auto known = guildIn(war, guild.record().id());
    Entrant entrant{.guild = known ? *known : newRecordOf(guild)};
    entrant.guild.clear_fighters(); // that list lacks the bots
    for (auto& who : fightersOf(server, war, guild.record().id())) {
        entrant.guild.add_fighters(who->info().id());
        entrant.power += who->info().ability();
    }
    return entrant;
}

/// All guilds that have fighters, the strongest first.
std::vector<Entrant> rankedEntrants(Server& server, War& war)
{
    std::vector<Entrant> entrants;
    for (auto [id, guild] : guilds(server))
        if (auto entrant = entrantOf(server, war, *guild); entrant.power > 0)
            entrants.push_back(std::move(entrant));
    std::ranges::stable_sort(entrants, std::greater(), &Entrant::power);
    return entrants;
}

/// Puts guilds that are about as strong as each other into one group, four at most. Group 0 has the strongest ones.
void drawGroups(Server& server, War& war)
{
    constexpr size_t MAX_GROUP_SIZE = 4;
    auto entrants = rankedEntrants(server, war);
    size_t groups = (entrants.size() + MAX_GROUP_SIZE - 1) / MAX_GROUP_SIZE; // rounded up
    war.clear_guilds();
    for (size_t i = 0; i < entrants.size(); i++) {
        auto& guild = *war.add_guilds() = std::move(entrants[i].guild);
        // The sizes of the groups differ by one guild at most.
        guild.set_group(static_cast<int64_t>(i * groups / entrants.size()));
    }
}

/// The first of each group, then the others, by points. Guilds with equal points keep their order, the stronger first.
std::vector<msg::GvgGuild> rankedGuilds(const War& war)
{
    std::vector<const save::WarGuild*> all;
    for (auto& guild : war.guilds())
        all.push_back(&guild);
    std::ranges::stable_sort(all, std::greater(), [](auto each) { return each->guild().point(); });
    std::vector<msg::GvgGuild> first, others;
    std::set<int64_t> groups;
    for (auto each : all) {
        bool isFirstOfGroup = groups.insert(each->group()).second;
        (isFirstOfGroup ? first : others).push_back(each->guild());
    }
    first.insert(first.end(), others.begin(), others.end());
    return first;
}

/// Adds a match between two guilds, with their strongest fighters. With fewer than four guilds one of the two can be
/// missing: it has no fighters, and the other one wins without a fight.
msg::GvgMatch& addMatch(Server& server, War& war, const msg::GvgGuild& left, const msg::GvgGuild& right)
{
    auto fillTeam = [&](const msg::GvgGuild& guild, auto& team) {
        auto fighters = fightersOf(server, war, guild.id());
        for (size_t i = 0; i < std::min(WAR_LAMPS, fighters.size()); i++)
            *team.Add() = describeFighter(*fighters[i]);
    };
    auto& match = *war.add_matches();
    *match.mutable_left() = left;
    *match.mutable_right() = right;
    fillTeam(left, *match.mutable_left_team());
    fillTeam(right, *match.mutable_right_team());
    return match;
}

/// The winner takes on the next opponent with the health that is left.
void fight(Server& server, msg::GvgMatch& match)
{
    auto rowOf = [&server](auto& team) {
        FighterQueue<Contender> row;
        for (auto& fighter : team)
            row.add(contenderOf(server.player(fighter.id())));
        return row;
    };
    auto left = rowOf(match.left_team()), right = rowOf(match.right_team());
    while (!left.empty() && !right.empty()) {
        bool isWon = fightBout(left.first(), right.first(), FIGHT_TYPE_GVG);
        match.add_left_wins(isWon);
        (isWon ? left : right).countWin();
        (isWon ? right : left).removeFirst();
    }
}

std::pair<msg::GvgGuild, msg::GvgGuild> winnerAndLoser(const msg::GvgMatch& match)
{
    return hasLeftWon(match) ? std::pair(match.left(), match.right()) : std::pair(match.right(), match.left());
}

void drawSemifinals(Server& server, War& war)
{
    auto best = rankedGuilds(war);
    // A guild whose fighters have all left since takes no place from others.
    std::erase_if(best, [&](auto& guild) { return signedUpFor(server, war, guild.id()).empty(); });
    best.resize(4); // with fewer guilds the last places are empty
    addMatch(server, war, best[0], best[3]);
    addMatch(server, war, best[1], best[2]);
}

void fightSemifinals(Server& server, War& war)
{
    for (auto& match : *war.mutable_matches())
        fight(server, match);
}

/// Notes that a player gets the prize for that place. `giveWarPrize` sends it. Bots get none.
void owePrize(Server& server, War& war, int64_t fighter, int64_t place)
{
    auto who = isBot(fighter) ? nullptr : server.player(fighter);
    if (!who)
        return;
    // It counts as paid from now on: once a wrong clock is corrected, the war of the same week may be fought again.
    bool wasPaidBefore = !markPaid(*who, MAIL, war.week());
    if (wasPaidBefore)
        return;
    auto& prize = *war.add_prizes();
    prize.set_player(fighter);
    prize.set_place(place);
}

/// Ranks all guilds behind the finalists, and owes a prize to each player who fought.
void rankAndOwePrizes(Server& server, War& war, std::vector<msg::GvgGuild> places)
{
    for (auto& guild : rankedGuilds(war))
        if (!vz::contains(places, guild.id(), &msg::GvgGuild::id))
            places.push_back(guild);
    std::erase_if(places, [](auto& guild) { return !guild.id(); }); // a finalist was missing
    war.clear_last();
    for (auto& guild : places) {
        auto& placed = *war.add_last() = guild;
        placed.set_place(war.last_size());
        for (int64_t fighter : guildIn(war, guild.id())->fighters())
            owePrize(server, war, fighter, placed.place());
    }
}

/// Fights the last two matches, for the first and the third place.
void fightFinals(Server& server, War& war)
{
    auto [finalist, beaten] = winnerAndLoser(war.matches(0)); // of the semifinals
    auto [otherFinalist, otherBeaten] = winnerAndLoser(war.matches(1));
    // The final is the last in the list, because clients of guilds without a match of their own show the last one.
    auto& forThird = addMatch(server, war, beaten, otherBeaten);
    auto& forFirst = addMatch(server, war, finalist, otherFinalist);
    forFirst.set_place(1);
    forThird.set_place(3);
    std::vector<msg::GvgGuild> places;
    for (auto match : {&forFirst, &forThird}) {
        fight(server, *match);
        auto [winner, loser] = winnerAndLoser(*match);
        places.push_back(winner);
        places.push_back(loser);
    }
    rankAndOwePrizes(server, war, std::move(places));
}

struct Step
{
    int64_t day; // after Monday
    int64_t hour;
    WarState state;
    void (*take)(Server&, War&);
};
constexpr int64_t FRIDAY = 4, SATURDAY = 5, SUNDAY = 6, NEXT_MONDAY = 7;
constexpr Step STEPS[] = {{FRIDAY, 0, WarState::ScoreMatch, drawGroups},
                          {SUNDAY, 0, WarState::KnockoutPreparation, drawSemifinals},
                          {SUNDAY, 20, WarState::Knockout, fightSemifinals},
                          {SUNDAY, 21, WarState::Knockout, fightFinals}};

int64_t timeOf(const War& war, const Step& step)
{
    return vz::momentOn(dayAfter(war.week(), step.day), step.hour * HOUR);
}

WarState stateOf(const War& war)
{
    return war.steps() ? STEPS[war.steps() - 1].state : WarState::OffSeason;
}

void notifyState(Player& player);

void beginWeek(War& war, int64_t monday)
{
    war.set_week(monday);
    war.set_steps(0);
    war.clear_guilds();
    war.clear_matches();
}

bool isStepDue(const War& war, int64_t now)
{
    return war.steps() < std::ssize(STEPS) && timeOf(war, STEPS[war.steps()]) <= now;
}

bool isWeekOver(const War& war, int64_t now)
{
    return now >= dayAfter(war.week(), NEXT_MONDAY);
}

/// Takes the steps that are due, one after the other. If the week of the war is over, the present week's war begins.
void catchUp(Server& server, War& war, int64_t now)
{
    while (true) {
        while (isStepDue(war, now)) {
            STEPS[war.steps()].take(server, war);
            war.set_steps(war.steps() + 1);
        }
        if (!isWeekOver(war, now))
            return;
        beginWeek(war, mondayOf(now));
    }
}

/// Brings the war up to date. Nothing does that at a set time, so this is called before the war is used.
void takeDueSteps(Server& server)
{
    int64_t now = server.now();
    auto& saved = server.state.get<War>();
    if (!isStepDue(saved, now) && !isWeekOver(saved, now))
        return;
    Transaction::Pause pause; // these steps stay, even when the request is refused
    auto& war = server.state.change<War>();
    bool isFirstWar = !war.week();
    if (isFirstWar)
        beginWeek(war, mondayOf(now));
    catchUp(server, war, now);
    if (!isFirstWar) // before the first one, there was no war that a client could show
        server.forEachInTurn(server.onlinePlayers(), notifyState);
}

War& warOf(Server& server)
{
    takeDueSteps(server);
    return server.state.change<War>();
}

// --- what a player sees

bool isIn(Player& player, const save::WarGuild* guild)
{
    return guild && vz::contains(guild->fighters(), player.info().id());
}

/// Players who sign up when the score match has begun can fight from the next morning on.
bool mayFight(Player& player, const War& war)
{
    return stateOf(war) == WarState::ScoreMatch && isIn(player, sideOf(war, player)) &&
           player.state.get<save::Warrior>().joined() < vz::startOfDay(player.server.now());
}

bool isOpenToday(int64_t now)
{
    return vz::localDate(now).secondsOfDay() >= WAR_OPENS;
}

bool maySignUp(Player& player, const War& war)
{
    return player.server.now() < dayAfter(war.week(), SATURDAY);
}

/// When the screen changes next for a player who hasn't signed up: on Friday the groups are drawn, and from Saturday on
/// it is too late to sign up.
int64_t nextChangeForOthers(Player& player, const War& war)
{
    int64_t day = !maySignUp(player, war) ? NEXT_MONDAY : areGroupsDrawn(war) ? SATURDAY : FRIDAY;
    return dayAfter(war.week(), day);
}

/// When the player's screen changes next.
int64_t nextStateChange(Player& player, War& war, bool isSignedUp)
{
    int64_t now = player.server.now(), today = vz::startOfDay(now);
    if (!isSignedUp)
        return nextChangeForOthers(player, war);
    if (stateOf(war) == WarState::OffSeason)
        return vz::momentOn(dayAfter(war.week(), FRIDAY), WAR_OPENS);   // when the first fights begin
    if (stateOf(war) == WarState::ScoreMatch && !mayFight(player, war)) // signed up today
        return vz::momentOn(dayAfter(today, 1), WAR_OPENS);
    if (stateOf(war) == WarState::ScoreMatch && !isOpenToday(now))
        return vz::momentOn(today, WAR_OPENS);
    bool isWarOver = war.steps() >= std::ssize(STEPS);
    return isWarOver ? dayAfter(war.week(), NEXT_MONDAY) : timeOf(war, STEPS[war.steps()]);
}

msg::GvgScoreMatchInfo scoreMatchOf(Player& player, War& war)
{
    int64_t id = guildIdOf(player);
    auto own = guildIn(war, id);
    bool isSignedUp = isIn(player, own);
    msg::GvgScoreMatchInfo match;
    match.set_is_join(isSignedUp);
    match.set_can_join(!isSignedUp && maySignUp(player, war));
    match.set_can_fight(mayFight(player, war));
    match.set_rest_fight_times(std::max<int64_t>(0, setting("GVG_FIGHT_TIMES") - ownState(player).fought()));
    auto guild = guildOf(player);
    auto& joined = *match.mutable_score_join_info()->mutable_my_guild();
    joined.set_member_join(std::ssize(signedUpFor(player.server, war, id)));
    joined.set_member_count(guild ? std::ssize(guild->jobs()) : 0);
    for (auto& each : war.guilds())
        if (own && areGroupsDrawn(war) && each.group() == own->group())
            *match.add_guilds() = each.guild();
    std::ranges::stable_sort(*match.mutable_guilds(), std::greater(), &msg::GvgGuild::point);
    return match;
}

/// All that the screen of the war shows.
template<class Record>
void describe(Player& player, Record& record)
{
    auto& server = player.server;
    auto& war = warOf(server);
    int64_t id = guildIdOf(player);
    bool isSignedUp = isIn(player, guildIn(war, id));
    record.set_state(static_cast<int64_t>(stateOf(war)));
    record.set_until(nextStateChange(player, war, isSignedUp));
    *record.mutable_matches() = war.matches();
    for (auto& attack : ownState(player).attacks())
        if (attack.time() >= war.week()) {
            auto& told = *record.add_attacks() = attack;
            if (!hasReport(server, attack.reporter_id()))
                told.clear_reporter_id();
        }
    auto last = std::ranges::find(war.last(), id, &msg::GvgGuild::id);
    if (last != war.last().end())
        record.set_last_place(last->place());
    *record.mutable_score_match_info() = scoreMatchOf(player, war);
}

void notifyState(Player& player)
{
    if (!guildIdOf(player))
        return;
    msg::GvgStateChangeNotify record;
    describe(player, record);
    player.send(record);
}

int queryWar(Player& player, const msg::GvgEnterReq&, msg::GvgEnterRes& reply)
{
    if (!guildIdOf(player))
        return proto::NOT_FOUND;
    describe(player, reply);
    return 0;
}

/// Makes room on the list of those who get the guild's prize, for another player who signs up. The list has at most as
/// many players as the guild can have members. Some may have left the guild since: then the last of them has to go.
void makeRoom(save::WarGuild& entered, const save::Guild& guild)
{
    auto& fighters = *entered.mutable_fighters();
    auto isPlayer = [](int64_t fighter) { return !isBot(fighter); };
    auto hasLeft = [&](int64_t fighter) { return isPlayer(fighter) && !guild.jobs().contains(fighter); };
    if (std::ranges::count_if(fighters, isPlayer) < maxMembers(guild))
        return;
    if (auto last = std::find_if(fighters.rbegin(), fighters.rend(), hasLeft); last != fighters.rend())
        fighters.erase(last.base() - 1);
}

/// Takes a player off the lists of all guilds.
void removeFighter(War& war, int64_t id)
{
    for (auto& guild : *war.mutable_guilds()) {
        auto& fighters = *guild.mutable_fighters();
        fighters.erase(std::remove(fighters.begin(), fighters.end(), id), fighters.end());
    }
}

int signUp(Player& player, const msg::GvgJoinReq&, msg::GvgJoinRes&)
{
    auto& war = warOf(player.server);
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    if (player.level() < WAR_MIN_LEVEL)
        return proto::LEVEL_TOO_LOW;
    if (!maySignUp(player, war))
        return proto::NOT_YET;
    auto& entered = addGuild(war, *guild);
    int64_t id = player.info().id();
    if (isIn(player, &entered))
        return proto::ALREADY_DONE;
    removeFighter(war, id); // may have signed up in another guild before, and mustn't get the prizes of both
    makeRoom(entered, *guild);
    entered.add_fighters(id);
    ownState(player).set_joined(vz::startOfDay(player.server.now()));
    // Members who have the screen of the war open see at once who has signed up.
    player.server.forEachInTurn(otherOnlineMembers(player), notifyState);
    return 0;
}

int querySignedUp(Player& player, const msg::GvgGuildJoinInfoReq&, msg::GvgGuildJoinInfoRes& reply)
{
    auto& server = player.server;
    for (auto& who : fightersOf(server, warOf(server), guildIdOf(player)))
        *reply.add_members() = describeFighter(*who);
    return 0;
}

int queryLastWar(Player& player, const msg::GvgLastBattleInfoReq&, msg::GvgLastBattleInfoRes& reply)
{
    *reply.mutable_guilds() = warOf(player.server).last();
    return 0;
}

int queryGuild(Player& player, const msg::GvgQueryGuildInfoReq& request, msg::GvgQueryGuildInfoRes& reply)
{
    auto guild = guildById(player.server, request.guild_id());
    if (!guild)
        return proto::NOT_FOUND;
    reply.set_guild_id(request.guild_id());
    reply.set_name(guild->record().name());
    reply.set_level(guild->record().level());
    if (auto leader = player.server.player(leaderOf(*guild)))
        reply.set_leader(leader->info().nickname());
    return 0;
}

// --- the score match

/// The stronger the loser, the more points.
int64_t pointsFor(Player& winner, Player& loser)
{
    constexpr double EQUAL = 15, MINIMUM = 1 / 3., MAXIMUM = 4 / 3.;
    double share = static_cast<double>(loser.info().ability()) / static_cast<double>(winner.info().ability() + 1);
    return std::llround(EQUAL * std::clamp(share, MINIMUM, MAXIMUM));
}

void addPoints(save::WarGuild& guild, int64_t points)
{
    guild.mutable_guild()->set_point(guild.guild().point() + points);
}

int queryFighters(Player& player, const msg::GvgScoreMemberReq& request, msg::GvgScoreMemberRes& reply)
{
    auto& war = warOf(player.server);
    auto own = sideOf(war, player), asked = guildIn(war, request.guild_id());
    if (!own || !asked || !areGroupsDrawn(war) || own->group() != asked->group())
        return proto::NOT_FOUND;
    reply.set_guild_id(request.guild_id());
    for (auto& who : fightersOf(player.server, war, request.guild_id())) {
        auto& fighter = *reply.add_members() = describeFighter(*who);
        fighter.set_point(pointsFor(player, *who));
        fighter.set_is_beaten(vz::contains(ownState(player).beaten(), who->info().id()));
    }
    return 0;
}

/// Notes an attack on a player's lamp, for him to watch.
void addReport(Player& attacked, Player& attacker, bool isLampOut, const std::string& report)
{
    constexpr int KEPT = 20;
    attacked.server.change(attacked, [&] { // another player than the one who asked: `change` also notifies his client
        auto& attacks = *ownState(attacked).mutable_attacks();
        auto& attack = *attacks.Add();
        attack.set_time(attacked.server.now());
        *attack.mutable_attacker() = describeFighter(attacker);
        attack.set_is_out(isLampOut);
        attack.set_reporter_id(report);
        keepNewest(attacks, KEPT);
        return 0;
    });
}

int challenge(Player& player, const msg::GvgScoreFightReq& request, msg::GvgScoreFightRes& reply)
{
    auto& server = player.server;
    auto& war = warOf(server);
    auto& mine = ownState(player);
    if (!mayFight(player, war) || !isOpenToday(server.now()))
        return proto::NOT_YET;
    auto foe = server.player(request.player_id());
    auto own = sideOf(war, player), other = foe ? sideOf(war, *foe) : nullptr;
    bool isInGroup = other && other != own && other->group() == own->group();
    if (!isInGroup || !isIn(*foe, other))
        return proto::NOT_FOUND;
    if (vz::contains(mine.beaten(), request.player_id()))
        return proto::ALREADY_DONE;
    if (mine.fought() >= setting("GVG_FIGHT_TIMES"))
        return proto::LIMIT_REACHED;
    auto fight = fightBetween(player, FIGHT_TYPE_GVG, LINEUP_TYPE_MAIN, *foe, LINEUP_TYPE_MAIN);
    auto results = computeWithReport(server, fight);
    if (results.empty())
        return proto::FIGHT_REFUSED;
    mine.set_fought(mine.fought() + 1);
    bool isWin = isWon(fight, results);
    if (!isBot(*foe))
        addReport(*foe, player, isWin, results[0].reporter_id());
    if (isWin) {
        mine.add_beaten(request.player_id());
        addPoints(*own, pointsFor(player, *foe));
    }
    *reply.mutable_fight_result() = results[0];
    *reply.mutable_prizes() = roll(server, setting("GVG_FIGHT_DROP"), player.level());
    player.give(reply.prizes());
    return 0;
}

/// A player can watch how their lamp was attacked, so that fight is computed. Between bots the result is guessed.
bool beatsGuard(Player& bot, Player& guard)
{
    if (isBot(guard))
        return wouldWin(bot, guard);
    auto fight = fightBetween(bot, FIGHT_TYPE_GVG, LINEUP_TYPE_MAIN, guard, LINEUP_TYPE_MAIN);
    auto results = computeWithReport(bot.server, fight);
    bool isOut = isWon(fight, results);
    addReport(guard, bot, isOut, results.empty() ? "" : results[0].reporter_id());
    return isOut;
}

/// Any bot attacks any lamp, if both guilds are in the same group. Each bot has three tries a day, and a player five:
/// so players matter more than bots.
void attackAnyLamp(Server& server, War& war)
{
    constexpr int64_t TRIES = 3;
    auto &own = server.botRandom.oneOf(*war.mutable_guilds()), &other = server.botRandom.oneOf(*war.mutable_guilds());
    if (&own == &other || own.group() != other.group() || own.fighters().empty() || other.fighters().empty())
        return;
    int64_t id = server.botRandom.oneOf(own.fighters());
    auto who = server.bots.find(id), foe = server.player(server.botRandom.oneOf(other.fighters()));
    int64_t& fought = (*war.mutable_fought())[id];
    bool areMembers = who && foe && guildIdOf(*who) == own.guild().id() && guildIdOf(*foe) == other.guild().id();
    if (!areMembers || fought >= TRIES)
        return;
    fought++;
    if (beatsGuard(*who, *foe))
        addPoints(own, pointsFor(*who, *foe));
}

/// Lets random bots attack: the one whose turn it is needn't be in the war.
int letBotsAttack(Player& bot)
{
    constexpr int ATTEMPTS = 5; // many come to nothing, because the two guilds aren't in the same group
    auto& server = bot.server;
    auto& war = warOf(server);
    int64_t today = vz::startOfDay(server.now());
    if (stateOf(war) != WarState::ScoreMatch || war.guilds_size() < 2 || !isOpenToday(server.now()))
        return proto::NOT_YET;
    if (war.day() != today)
        war.clear_fought();
    war.set_day(today);
    for (int i = 0; i < ATTEMPTS; i++)
        attackAnyLamp(server, war);
    return 0;
}
constexpr int64_t INTERVAL = 10 * MINUTE;
const BotRoutine fighting({.name = "guildwar",
                           .from = WAR_MIN_LEVEL,
                           .every = INTERVAL,
                           .act = letBotsAttack,
                           .atMost = 7 * vz::DAY / INTERVAL});

// --- days and prizes

void beginDay(Player& player)
{
    ownState(player).set_fought(0);
    ownState(player).clear_beaten();
}

/// Gives the player the guild's prize. It waits for everybody who fought, however long they are away.
void giveWarPrize(Player& player)
{
    auto& war = player.server.state.get<War>();
    if (!war.week())
        return; // nobody has asked for a war yet
    takeDueSteps(player.server);
    bool hasPrize = vz::contains(war.prizes(), player.info().id(), &War::Prize::player);
    if (!hasPrize)
        return; // before `warOf`, which marks the war as changed: it would be saved for nothing
    auto& prizes = *warOf(player.server).mutable_prizes();
    for (int i = prizes.size() - 1; i >= 0; i--) {
        if (prizes[i].player() != player.info().id())
            continue;
        int64_t place = prizes[i].place();
        int64_t drop = dropOfRank(tables().getVariable("GVG_RANK_PRIZE").pairs(), place);
        sendMail(
            player,
            {.entry = MAIL, .arguments = {std::to_string(place)}, .prizes = roll(player.server, drop, player.level())});
        prizes.DeleteSubrange(i, 1);
    }
}

/// Whether the player has fights left today, and an opponent whom he hasn't beaten yet.
bool hasOpponent(Player& player, const War& war)
{
    auto& own = player.state.get<save::Warrior>();
    int64_t now = player.server.now();
    if (!mayFight(player, war) || !isOpenToday(now) || own.fought() >= setting("GVG_FIGHT_TIMES"))
        return false;
    auto side = sideOf(war, player);
    return std::ranges::any_of(war.guilds(), [&](auto& other) {
        auto& members = player.server.state.get<save::Guild>(other.guild().id()).jobs();
        return &other != side && other.group() == side->group() &&
               std::ranges::any_of(other.fighters(), [&](int64_t foe) {
                   return members.contains(foe) && !vz::contains(own.beaten(), foe);
               });
    });
}

/// The red dot is on when the player can sign up, or fight.
void updateRedDots(Player& player)
{
    bool waits = false;
    if (guildIdOf(player) && player.level() >= WAR_MIN_LEVEL) {
        takeDueSteps(player.server);
        auto& war = player.server.state.get<War>();
        waits = isIn(player, sideOf(war, player)) ? hasOpponent(player, war) : maySignUp(player, war);
    }
    setRedDot(player.state, proto::RED_GUILD_WAR, waits);
}

/// After the clock was corrected, this week's war begins from the start.
void resetSchedule(Server& server)
{
    server.state.change<War>().clear_week();
    server.state.change<War>().clear_steps();
}

Feature feature(FUNCTION_GUILD_GVG, [] {
    onClockCorrected(resetSchedule);
    at(Moment::NewDay, beginDay);
    at(Moment::Changed, giveWarPrize);
    at(Moment::Settled, updateRedDots);
    on<msg::GvgEnterReq>(queryWar);
    on<msg::GvgJoinReq>(signUp);
    on<msg::GvgGuildJoinInfoReq>(querySignedUp);
    on<msg::GvgLastBattleInfoReq>(queryLastWar);
    on<msg::GvgQueryGuildInfoReq>(queryGuild);
    on<msg::GvgScoreMemberReq>(queryFighters);
    on<msg::GvgScoreFightReq>(challenge);
});

}

}
