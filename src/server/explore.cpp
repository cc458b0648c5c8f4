#include "app/rules/explore.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/models/logic/constants.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/explore.pb.h"
#include "save/explore.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/fights.h"
#include "server/friends.h"
#include "server/mail.h"
#include "server/paid.h"
#include "server/rankings.h"
#include "server/refusals.h"
#include "server/sortedByKey.h"
#include "server/tasks.h"
#include "server/timeFields.h"
#include "table/monsters.pb.h"
#include "table/towers.pb.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/ranges.h"

namespace server {

namespace {

using Boss = save::ExploreBoss;
using Event = table::ExploreEventInfo;

constexpr int64_t OPENS_AT = 22; // level
constexpr double DAMAGE_PER_POINT = 400;

auto& ownState(Player& player)
{
    return player.state.change<save::Explorer>();
}

/// For reading; empty when the boss has been gone for long.
const Boss& bossById(Server& server, int64_t id)
{
    return server.state.get<Boss>(id);
}

int64_t healthOf(const Boss& boss)
{
    int64_t health = 0;
    for (auto& unit : boss.info().boss_npc_hp().deltas())
        health += unit.hp();
    return health;
}

bool isGone(const Boss& boss, Server& server)
{
    return boss.info().boss_boss_dateline() <= server.now();
}

bool canBeFought(const Boss& boss, Server& server)
{
    return healthOf(boss) > 0 && !isGone(boss, server);
}

bool isInvolved(Player& player, const Boss& boss)
{
    return boss.info().boss_owner() == player.info().id() || vz::contains(boss.guests(), player.info().id());
}

// --- what is found

/// The boss and its helpers, a group of monsters.
int64_t monstersOf(const Event& kind)
{
    return kind.arg_size() > 1 ? kind.arg(1) : 0;
}

/// The health that the boss's units have in the tables, by place, from 1.
std::map<int, double> usualHealth(const Event& kind)
{
    constexpr int HEALTH = 2; // place among a monster's attributes
    std::map<int, double> health;
    auto group = tables().getNpcGroupInfo(monstersOf(kind));
    for (int i = 0; group && i < group->npc_size(); i++) {
        auto row = group->npc(i) ? tables().getNpcInfoByNpcEntry(group->npc(i)) : nullptr;
        if (row && row->attr_base_size() > HEALTH)
            health[i + 1] = row->attr_base(HEALTH);
    }
    return health;
}

/// Gives a boss its health: the smallest lasts for one good fight, the greatest for five. Its units share it, in the
/// proportion of their usual health.
void fillHealth(const Event& kind, msg::ExploreBossInfo& boss)
{
    auto usual = usualHealth(kind);
    double sum = 0;
    for (auto [place, health] : usual)
        sum += health;
    auto whole = static_cast<double>(exploreHealth(kind, boss.boss_level()));
    double before = 0; // the usual health of all units before this one
    for (auto [place, health] : usual) {
        auto& unit = *boss.mutable_boss_npc_hp()->add_deltas();
        unit.set_pos(place);
        // Rounding the ends of each share, not the share itself, lets all shares add up to the whole.
        int64_t begin = std::llround(whole * before / sum), end = std::llround(whole * (before + health) / sum);
        unit.set_max_hp(end - begin);
        unit.set_hp(unit.max_hp());
        before += health;
    }
}

/// The bosses that the player can see, the oldest first.
std::vector<int64_t> visibleBosses(Player& player)
{
    std::vector<int64_t> known;
    for (int64_t id : player.state.get<save::Explorer>().bosses())
        if (!isGone(bossById(player.server, id), player.server))
            known.push_back(id);
    return known;
}

void addVisibleBoss(Player& player, int64_t id)
{
    auto known = visibleBosses(player);
    known.push_back(id);
    *ownState(player).mutable_bosses() = {known.begin(), known.end()};
}

/// Older worlds have all bosses in one message.
void splitOldMessage(Server& server)
{
    if (server.state.get<save::ExploreBosses>().all().empty())
        return;
    auto& all = *server.state.change<save::ExploreBosses>().mutable_all();
    for (auto& [id, boss] : all) {
        std::set<int64_t> people(boss.guests().begin(), boss.guests().end());
        people.insert(boss.info().boss_owner());
        server.state.change<Boss>(id).Swap(&boss);
        for (int64_t each : people)
            if (auto who = isBot(each) ? nullptr : server.player(each))
                addVisibleBoss(*who, id);
    }
    all.clear();
}

/// Removes the bosses whose time is over. They go in about the order in which they were found. So after some that stay,
/// the others needn't be looked at.
void removeExpiredBosses(Server& server)
{
    splitOldMessage(server);
    constexpr int MAX_REMAINING = 20;
    int remaining = 0;
    for (int64_t id : server.state.keys<Boss>())
        if (isGone(bossById(server, id), server))
            server.state.remove<Boss>(id);
        else if (++remaining > MAX_REMAINING)
            break;
}

/// The smallest boss of the same kind. The rows of its three sizes, `quality` 1 to 3, follow each other.
const Event& smallestOf(const Event& kind)
{
    auto small = tables().getExploreEventInfo(kind.entry() - kind.quality() + 1);
    return small ? *small : kind;
}

int64_t newBossId(Server& server)
{
    auto& counter = server.state.change<save::ExploreBosses>(); // in older worlds it also holds all bosses
    counter.set_last(counter.last() + 1);
    return counter.last();
}

Boss& addBoss(Player& finder, const Event& kind)
{
    constexpr int64_t LIFETIME = HOUR; // and one more for each step of quality
    auto& server = finder.server;
    removeExpiredBosses(server);
    int64_t id = newBossId(server);
    auto& boss = server.state.change<Boss>(id);
    auto& info = *boss.mutable_info();
    info.set_boss_id(id);
    info.set_boss_entry(kind.entry());
    // All three sizes of a boss have the same level. They only differ in health.
    info.set_boss_level(exploreLevelFor(smallestOf(kind), estimatedDamage(finder)));
    info.set_boss_owner(finder.info().id());
    info.set_boss_owner_name(finder.info().nickname());
    info.set_boss_create_time(server.now());
    info.set_boss_boss_dateline(server.now() + (1 + kind.quality()) * LIFETIME);
    fillHealth(kind, info);
    if (!isBot(finder))
        addVisibleBoss(finder, id);
    return boss;
}

/// Draws an event by weight; null if no event has a weight. The first one is always a sleeping boss, so that every
/// player sees what this is about.
const Event* drawEvent(Player& player)
{
    constexpr int64_t ASLEEP = 1;
    if (ownState(player).steps() == 0)
        return tables().getExploreEventInfo(ASLEEP);
    auto events = tables().getTable<Event>();
    auto found = player.server.random.draw(events, &Event::weight);
    return found == events.end() ? nullptr : &*found;
}

int explore(Player& player, const msg::ExploreBossReq&, msg::ExploreBossRes& reply)
{
    auto found = drawEvent(player);
    if (!found)
        return proto::NOT_FOUND;
    // Actions that the player still has are used before vitality.
    if (!player.pay({{ITEM_EXPLORE_ACTION, 1}}) && !player.pay({{ITEM_VITALITY_ENTRY, 1}}))
        return proto::NOT_ENOUGH;
    player.addExperience(setting("POWER_EXP_RATE"));
    ownState(player).set_steps(ownState(player).steps() + 1);
    count(player, TASK_EXPLORE);
    reply.set_entry(found->entry());
    if (found->class_() == EXPLORE_BOSS) {
        *reply.mutable_boss() = addBoss(player, *found).info();
        return 0;
    }
    *reply.mutable_award() = roll(player.server, found->arg().empty() ? 0 : found->arg(0), player.level());
    player.give(reply.award());
    return 0;
}

// --- days and weeks

/// Somebody's points and damage on that day.
save::ExploreDay dayOf(Player& who, int64_t day)
{
    auto& kept = who.state.get<save::Explorer>();
    return kept.today().day() == day ? kept.today() : save::ExploreDay();
}
const Measure points(
    "explore", [](Player& who, int64_t day) { return dayOf(who, day).points(); }, thisDay);
const Measure damages(
    "explore damage", [](Player& who, int64_t day) { return dayOf(who, day).damage(); }, thisDay);

void mailRankPrizes(Player& player, int64_t day)
{
    struct
    {
        const Measure& measure;
        const char* prizes;
        int64_t mail;
    } kinds[] = {{points, "EXPLORE_PLAYER_RANK_PRIZE", 132}, {damages, "EXPLORE_DAMAGE_RANK_PRIZE", 133}};
    for (auto& [measure, prizes, mail] : kinds) {
        int64_t rank = rankOf(player, {measure, day});
        int64_t drop = rank ? dropOfRank(tables().getVariable(prizes).pairs(), rank) : 0;
        if (drop > 0 && markPaid(player, mail, day))
            sendMail(player, {.entry = mail,
                              .arguments = {std::to_string(rank)},
                              .prizes = roll(player.server, drop, player.level())});
    }
}

/// Claims one prize that the player has earned, or with entry 0 all of them.
Prizes claimPrizes(Player& player, int64_t entry = 0)
{
    Prizes prizes;
    auto& own = ownState(player);
    for (auto goal : exploreGoals(own.level())) {
        if (goal->total() > own.points() || (entry && goal->entry() != entry) ||
            vz::contains(own.claimed(), goal->entry()))
            continue;
        own.add_claimed(goal->entry());
        prizes.MergeFrom(roll(player.server, goal->drop_id(), player.level()));
    }
    return prizes;
}

void beginWeek(Player& player, int64_t monday)
{
    auto& own = ownState(player);
    mailUnclaimed(player, FUNCTION_EXPLORE_PALACE, claimPrizes(player));
    own.set_week(monday);
    own.set_points(0);
    own.set_level(player.level()); // decides which prizes there are this week
    own.clear_claimed();
}

/// Does nothing when the day has begun already. Bots have no weeks: they get no prizes.
void beginDay(Player& player)
{
    auto& own = ownState(player);
    int64_t today = vz::startOfDay(player.server.now());
    if (own.today().day() == today)
        return;
    if (own.today().day() && !isBot(player))
        mailRankPrizes(player, own.today().day());
    own.mutable_today()->Clear();
    own.mutable_today()->set_day(today);
    int64_t monday = mondayOf(today);
    if (own.week() != monday && !isBot(player))
        beginWeek(player, monday);
}

// --- fights

/// Tells all others who know the boss about its health. The client of the fighter sees it by itself.
void notifyHealth(const Player& fighter, const Boss& boss)
{
    msg::ExploreBossHpChangeNotify news;
    *news.mutable_boss_info() = boss.info();
    if (healthOf(boss) <= 0) // so clients know a beaten boss
        news.mutable_boss_info()->mutable_boss_npc_hp()->clear_deltas();
    for (auto& player : fighter.server.onlinePlayers())
        if (player.get() != &fighter && isInvolved(*player, boss))
            player->send(news);
}

Prizes prizesOfBoss(Player& player, const Boss& boss)
{
    for (auto& pair : tables().getVariable("EXPLORE_BOSS_PRIZE").pairs())
        if (pair.size() > 1 && static_cast<int64_t>(pair[0]) == boss.info().boss_entry())
            return roll(player.server, static_cast<int64_t>(pair[1]), player.level());
    return {};
}

/// Sends the same prizes to the finder and to all who helped. The one who struck the last blow has them already.
void sendBossPrizes(Player& last, const Boss& boss)
{
    constexpr int64_t FOUND = 130, HELPED = 131;
    std::set<int64_t> all{boss.info().boss_owner()};
    for (auto& [id, damage] : boss.damage())
        all.insert(id);
    for (int64_t id : all) {
        bool isFinder = boss.info().boss_owner() == id;
        auto player = isBot(id) ? nullptr : last.server.player(id);
        if (!player || player.get() == &last)
            continue;
        last.server.change(*player, [&] {
            sendMail(*player, {.entry = isFinder ? FOUND : HELPED,
                               .arguments = {std::to_string(boss.info().boss_entry()), std::to_string(boss.fights())},
                               .prizes = prizesOfBoss(*player, boss)});
            return 0;
        });
    }
}

void countAttack(Player& player, Boss& boss, int64_t damage, int64_t attack)
{
    constexpr double SUPER_POINTS = 1.25;
    auto& own = ownState(player);
    double points = static_cast<double>(damage) / DAMAGE_PER_POINT * (attack == EXPLORE_SUPER ? SUPER_POINTS : 1);
    if (isInExploreHours(EXPLORE_DOUBLE_SCORE_TIME, player.server.now()))
        points *= 2;
    int64_t gained = std::max<int64_t>(1, std::llround(points));
    auto& today = *own.mutable_today();
    today.set_points(today.points() + gained);
    today.set_damage(today.damage() + damage);
    own.set_points(own.points() + gained);
    boss.set_fights(boss.fights() + 1);
    (*boss.mutable_damage())[player.info().id()] += damage;
}

/// The boss's level raises six of its attributes. Each bonus is a spell, whose level is the bonus in thousandths.
void addBossSpells(msg::FightTeamArg& team, const table::ExploreLevelHpInfo& row)
{
    constexpr int64_t FIRST = 800110, STEP = 10;
    int64_t spell = FIRST;
    for (double bonus : {row.critprob_scale(), row.anticritprob_scale(), row.blockprob_scale(),
                         row.antiblockprob_scale(), row.givedmgmul_scale(), row.getdmgmul_scale()}) {
        if (bonus > 0) {
            auto& effect = *team.add_effects();
            effect.set_id(spell);
            effect.set_level(std::llround(bonus * 1000));
        }
        spell += STEP;
    }
}

/// Multiplies an attribute by the scale, and adds the value.
void changeAttribute(msg::FightUnitDelta& unit, int64_t attribute, double scale, double value)
{
    auto& delta = *unit.add_deltas();
    delta.set_attr(attribute);
    delta.set_scale(scale);
    delta.set_value(value);
}

/// In a super attack all heroes strike twice as hard.
void strengthenForSuperAttack(msg::FightTeamArg& team)
{
    constexpr double SUPER_FORCE = 2;
    for (auto& unit : team.team_info().units()) {
        auto& delta = *team.add_deltas();
        delta.set_pos(unit.position());
        changeAttribute(delta, logic::UNIT_ATTR_ATTACK, SUPER_FORCE, 0);
    }
}

/// The boss begins with the health that it had after the last fight.
msg::FightArg createFight(Player& player, const Boss& boss, const Event& kind, int64_t attack)
{
    auto fight = autoFight(player, FIGHT_TYPE_EXPLORE, {monstersOf(kind)});
    if (attack == EXPLORE_SUPER)
        strengthenForSuperAttack(*fight.mutable_attackers(0));
    auto& bossTeam = *fight.mutable_defenders(0);
    if (auto row = tables().row<table::ExploreLevelHpInfo>(boss.info().boss_level()))
        addBossSpells(bossTeam, *row);
    for (auto& unit : boss.info().boss_npc_hp().deltas()) {
        auto& delta = *bossTeam.add_deltas();
        delta.set_pos(unit.pos());
        changeAttribute(delta, logic::UNIT_ATTR_MAX_HP, 0, static_cast<double>(unit.max_hp()));
        changeAttribute(delta, logic::UNIT_ATTR_HP, 0, static_cast<double>(unit.hp()));
        changeAttribute(delta, logic::UNIT_ATTR_ATTACK, exploreAttackScale(boss.info().boss_level()), 0);
    }
    return fight;
}

/// Saves the boss's health after a fight. Returns the damage.
int64_t saveBossDamage(Boss& boss, const msg::FightResult& result)
{
    int64_t damage = 0;
    for (auto& unit : *boss.mutable_info()->mutable_boss_npc_hp()->mutable_deltas())
        for (auto& after : result.defender_deltas())
            for (auto& delta : after.deltas())
                if (after.pos() == unit.pos() && delta.attr() == logic::UNIT_ATTR_HP) {
                    int64_t left = std::clamp<int64_t>(std::llround(delta.value()), 0, unit.hp());
                    damage += unit.hp() - left;
                    unit.set_hp(left);
                }
    return damage;
}

/// Counts the player's attack, and writes how it has changed the player's points and ranks.
void countAndDescribe(Player& player, Boss& boss, int64_t damage, int64_t attack, msg::ExploreBossFightRes& reply)
{
    reply.set_last_points_rank(rankOf(player, points));
    reply.set_last_damage_rank(rankOf(player, damages));
    int64_t before = ownState(player).points();
    countAttack(player, boss, damage, attack);
    reply.set_points_ex(ownState(player).points() - before);
    reply.set_points_rank(rankOf(player, points));
    reply.set_damage_rank(rankOf(player, damages));
}

int fight(Player& player, const msg::ExploreBossFightReq& request, msg::ExploreBossFightRes& reply)
{
    auto& server = player.server;
    if (!isInvolved(player, bossById(server, request.boss_id())))
        return proto::NOT_FOUND;
    auto& boss = server.state.change<Boss>(request.boss_id());
    auto kind = tables().getExploreEventInfo(boss.info().boss_entry());
    if (!kind || !canBeFought(boss, server))
        return healthOf(boss) > 0 ? GIANT_LEFT : GIANT_FELL;
    if (!player.pay({{ITEM_EXPLORE_FIGHT, exploreFightCost(request.fight_type(), server.now())}}))
        return proto::NOT_ENOUGH;
    auto results = computeWithReport(server, createFight(player, boss, *kind, request.fight_type()));
    if (results.empty())
        return proto::FIGHT_REFUSED;
    countAndDescribe(player, boss, saveBossDamage(boss, results[0]), request.fight_type(), reply);
    *reply.mutable_fight_result() = results[0];
    if (healthOf(boss) <= 0) {
        *reply.mutable_award() = prizesOfBoss(player, boss);
        player.give(reply.award());
        sendBossPrizes(player, boss);
    }
    notifyHealth(player, boss);
    return 0;
}

// --- friends

/// Lets a friend of the boss's owner fight it, too.
void invite(Player& guest, Boss& boss)
{
    boss.mutable_info()->set_is_share_friends(true);
    boss.add_guests(guest.info().id());
    addVisibleBoss(guest, boss.info().boss_id());
    msg::ExploreBossIsSharedNotify news;
    *news.mutable_boss_info() = boss.info();
    guest.send(news);
}

/// Invites all friends who can explore. If they are fewer than five, bots of about the player's strength join them.
int shareWithFriends(Player& player, const msg::ExploreBossFriendsSharedReq& request, msg::ExploreBossFriendsSharedRes&)
{
    constexpr int HELPERS = 5;
    auto& server = player.server;
    if (bossById(server, request.boss_id()).info().boss_owner() != player.info().id())
        return proto::NOT_FOUND;
    auto& boss = server.state.change<Boss>(request.boss_id());
    if (boss.info().is_share_friends() || !canBeFought(boss, server))
        return proto::NOT_YET;
    boss.mutable_info()->set_is_share_friends(true); // also when there is no friend to invite
    for (auto [id, friendship] : sortedByKey(player.state.get<save::Friends>().people())) {
        if (relationOf(player, id) != Relation::Friend)
            continue;
        auto friendOrNull = server.player(id);
        if (friendOrNull && friendOrNull->level() >= OPENS_AT)
            invite(*friendOrNull, boss);
    }
    for (auto& bot : server.bots.similarBots(player, HELPERS))
        if (boss.guests_size() < HELPERS && !isInvolved(*bot, boss))
            boss.add_guests(bot->info().id()); // not with `invite`: bots need no message
    return 0;
}

// --- bots

/// Takes health from the boss: `most`, or all that is left. Returns how much it was.
int64_t takeHealth(Boss& boss, int64_t most)
{
    int64_t damage = 0;
    for (auto& unit : *boss.mutable_info()->mutable_boss_npc_hp()->mutable_deltas()) {
        int64_t part = std::min(unit.hp(), most - damage);
        unit.set_hp(unit.hp() - part);
        damage += part;
    }
    return damage;
}

/// One of the bots that were invited to the boss. Null when there is none.
std::shared_ptr<Player> drawHelper(Server& server, const Boss& boss)
{
    std::vector<int64_t> guests;
    std::ranges::copy_if(boss.guests(), std::back_inserter(guests), [](int64_t id) { return isBot(id); });
    return guests.empty() ? nullptr : server.bots.find(server.botRandom.oneOf(guests));
}

/// Lets a bot that was invited to a player's boss fight it. This needn't be the bot whose turn it is.
int helpAsBot(Player& bot)
{
    auto& server = bot.server;
    for (int64_t id : server.state.keys<Boss>()) {
        auto& known = bossById(server, id);
        if (isBot(known.info().boss_owner()) || !canBeFought(known, server))
            continue;
        auto helper = drawHelper(server, known);
        if (!helper)
            continue;
        auto& boss = server.state.change<Boss>(id);
        double luck = .7 + .6 * server.botRandom.real();
        countAttack(*helper, boss, takeHealth(boss, std::llround(estimatedDamage(*helper) * luck)), EXPLORE_NORMAL);
        if (healthOf(boss) <= 0)
            sendBossPrizes(*helper, boss);
        notifyHealth(*helper, boss);
        return 0;
    }
    return proto::NOT_YET;
}
const BotRoutine
    helping({.name = "explore_help", .from = OPENS_AT, .every = 12 * MINUTE, .act = helpAsBot, .beginDay = beginDay});

/// Whether the player has been invited to enough bosses that can still be fought.
bool hasEnoughToFight(Player& player)
{
    constexpr int ENOUGH = 2;
    auto waits = [&](int64_t id) {
        auto& boss = bossById(player.server, id);
        return boss.info().boss_owner() != player.info().id() && canBeFought(boss, player.server);
    };
    return std::ranges::count_if(visibleBosses(player), waits) >= ENOUGH;
}

/// Some of the bot's friends, in any order. A bot's list has nobody else: bots block nobody, and don't note requests.
std::vector<int64_t> drawFriends(Player& bot, size_t most)
{
    std::vector<int64_t> friends;
    // Sorted before they are shuffled, so that the same seed always draws the same friends.
    for (auto [id, friendship] : sortedByKey(bot.state.get<save::Friends>().people()))
        friends.push_back(id);
    std::shuffle(friends.begin(), friends.end(), std::mt19937_64(bot.server.botRandom.between(0, INT64_MAX)));
    friends.resize(std::min(friends.size(), most));
    return friends;
}

/// Draws what a bot finds; null if that is no boss. Unlike for players, the weights of the events don't count: by
/// these, most finds are prizes, but bots look for bosses to share.
const Event* drawBossAsBot(Server& server)
{
    auto events = tables().getTable<Event>();
    if (events.empty())
        return nullptr;
    auto& found = server.botRandom.oneOf(events);
    return found.class_() == EXPLORE_BOSS ? &found : nullptr;
}

/// A bot explores once for each of some friends, and calls the friend to the boss that it finds. Friends who have
/// enough bosses to fight already are left out.
void findBossesForFriends(Player& bot)
{
    constexpr size_t MAX_CALLED = 5;
    auto& server = bot.server;
    for (int64_t id : drawFriends(bot, MAX_CALLED)) {
        auto player = server.player(id);
        if (!player || player->level() < OPENS_AT || relationOf(*player, bot.info().id()) != Relation::Friend)
            continue;
        if (hasEnoughToFight(*player))
            continue;
        auto found = drawBossAsBot(server);
        if (!found)
            continue;
        invite(*player, addBoss(bot, *found));
    }
}

/// All that a bot does here in a day, at once.
int exploreAsBot(Player& bot)
{
    beginDay(bot);
    auto& today = *ownState(bot).mutable_today();
    constexpr int64_t MIN_FIGHTS = 4, MAX_FIGHTS = 24;
    double damage = estimatedDamage(bot) * static_cast<double>(bot.server.botRandom.between(MIN_FIGHTS, MAX_FIGHTS));
    today.set_damage(today.damage() + std::llround(damage));
    today.set_points(today.points() + std::llround(damage / DAMAGE_PER_POINT));
    findBossesForFriends(bot);
    return 0;
}
const BotRoutine
    roaming({.name = "explore", .from = OPENS_AT, .every = 5 * MINUTE, .act = exploreAsBot, .atMost = 300});

// --- requests

int enter(Player& player, const msg::EnterExploreBossReq&, msg::EnterExploreBossRes& reply)
{
    // Usually done already, at `Moment::NewDay`. But if the server's clock was ahead, that moment came too early for
    // this day, and doesn't come again.
    beginDay(player);
    removeExpiredBosses(player.server);
    for (int64_t id : visibleBosses(player))
        *reply.add_boss_list() = bossById(player.server, id).info();
    auto& own = ownState(player);
    reply.set_player_level(own.level());
    reply.mutable_stats()->set_damage_value(own.today().damage());
    reply.mutable_stats()->set_total_points(own.points());
    return 0;
}

int queryPoints(Player& player, const msg::ExploreQueryPointGradeReq&, msg::ExploreQueryPointGradeRes& reply)
{
    reply.set_points_ex(ownState(player).points());
    *reply.mutable_state() = ownState(player).claimed();
    return 0;
}

/// Claims one prize for points, or all that the player has reached.
int claim(Player& player, const msg::ExploreGetPointAwardReq& request, msg::ExploreGetPointAwardRes& reply)
{
    if (!request.is_one_key() && request.points_entry() <= 0)
        return proto::NOT_FOUND;
    int had = ownState(player).claimed_size();
    constexpr int64_t ALL = 0;
    *reply.mutable_award() = claimPrizes(player, request.is_one_key() ? ALL : request.points_entry());
    if (ownState(player).claimed_size() == had)
        return proto::NOT_YET;
    player.give(reply.award());
    return 0;
}

/// Buys tickets, each of which gives the player fights when it is used.
int buyTickets(Player& player, const msg::ExploreBossBuyItemFightReq& request, msg::ExploreBossBuyItemFightRes& reply)
{
    int64_t bought = player.daily().buy_explore_fight_times(), more = request.cost_item_count();
    if (more < 1)
        return proto::NOT_FOUND;
    if (more > player.privilege(EXPLORE_PAPER_VIP_ENTRY) - bought)
        return proto::LIMIT_REACHED;
    auto prices = tables().getVariable("EXPLORE_ATTACK_COIN_COST").pairs();
    if (!player.pay({{ITEM_DIAMOND_ENTRY, priceOfMore(prices, bought, more)}}))
        return proto::NOT_ENOUGH;
    player.changeDaily().set_buy_explore_fight_times(bought + more);
    reply.set_bought_today(bought + more);
    player.give(TYPE_ITEM, ITEM_EXPLORE_FIGHT_PAPER, more, reply.mutable_award());
    return 0;
}

int queryRanking(Player& player, const msg::ExploreBossLadderReq& request, msg::ExploreBossLadderRes& reply)
{
    constexpr int64_t BY_DAMAGE = 1;
    auto columns = [](const Place& place) { return items(place.who->level(), place.value, guildNameOf(*place.who)); };
    fill(*reply.mutable_ladder(), player, request.ladder_type() == BY_DAMAGE ? damages : points, columns);
    return 0;
}

bool hasBossToFight(Player& player)
{
    return std::ranges::any_of(visibleBosses(player),
                               [&](int64_t id) { return canBeFought(bossById(player.server, id), player.server); });
}

/// The red dot is on when a prize can be claimed, or a boss can be fought.
void updateRedDots(Player& player)
{
    auto& own = player.state.get<save::Explorer>();
    auto isReady = [&](auto goal) {
        return goal->total() <= own.points() && !vz::contains(own.claimed(), goal->entry());
    };
    bool hasPoints = own.points() > 0; // without any, the search would only take time, after every request
    bool canClaim = hasPoints && std::ranges::any_of(exploreGoals(own.level()), isReady);
    bool canFight = player.amount(ITEM_EXPLORE_FIGHT) > 0 && hasBossToFight(player);
    setRedDot(player.state, proto::RED_EXPLORE, canClaim || canFight);
}

/// New players have all tickets, so that they can fight at once.
void fillTickets(Player& player)
{
    player.add(ITEM_EXPLORE_FIGHT, setting("EXPLORE_ATTACK_COIN_MAX_NUM"));
}

Feature feature(FUNCTION_EXPLORE_PALACE, [] {
    registerTimeFields<Boss>({"info.boss_create_time"});
    registerTimeFields<Boss>({"info.boss_boss_dateline"}, [](int64_t now) { return now + vz::DAY; });
    at(Moment::Created, fillTickets);
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::EnterExploreBossReq>(enter);
    on<msg::ExploreBossReq>(explore);
    on<msg::ExploreBossFightReq>(fight);
    on<msg::ExploreBossFriendsSharedReq>(shareWithFriends);
    on<msg::ExploreQueryPointGradeReq>(queryPoints);
    on<msg::ExploreGetPointAwardReq>(claim);
    on<msg::ExploreBossBuyItemFightReq>(buyTickets);
    on<msg::ExploreBossLadderReq>(queryRanking);
});

}

}
