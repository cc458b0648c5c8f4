#include "app/rules/guildboss.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/tasks.h"
#include "app/models/logic/constants.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/guildboss.pb.h"
#include "message/player.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/buying.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/fights.h"
#include "server/guildboss.h"
#include "server/mail.h"
#include "server/rankings.h"
#include "server/refusals.h"
#include "server/sortedByKey.h"
#include "server/tasks.h"
#include "table/guild_instance.pb.h"
#include "table/monsters.pb.h"
#include "vz/Date.h"
#include "vz/ranges.h"

namespace server {

namespace {

// The lion on which a guild trains. There is one stage a day at most: when the lion is beaten, members can still use
// up their fights, but the next stage begins tomorrow. A stage that is too long for one day goes on where it stopped.

using Boss = save::GuildBoss;

bool isBeaten(const Boss& boss)
{
    return boss.health() <= 0;
}

// --- boxes. Each has many lids, with a different prize under each, and every member opens one of them. A pick is the
// lid that a member has opened, with what was under it.

bool isReached(const Boss& boss, const table::GveInfo& stage, int box)
{
    return progressOf(boss) >= guildboss::boxOpensAtPercent(stage, box);
}

const save::GuildBossPick* pickOf(const Boss& boss, int box, int64_t member)
{
    auto his = std::ranges::find_if(
        boss.picks(), [&](auto& pick) { return pick.box() == box && pick.found().player_id() == member; });
    return his == boss.picks().end() ? nullptr : &*his;
}

/// A random prize of a box that nobody has found yet; any prize when all have been found.
const table::GvePoolInfo* drawPrize(Server& server, const Boss& boss, const table::GveInfo& stage, int box)
{
    std::vector<const table::GvePoolInfo*> all, left;
    for (auto& row : tables().getGvePoolInfo(guildboss::boxPrizePool(stage, box))) {
        all.push_back(&row);
        if (std::ranges::none_of(boss.picks(),
                                 [&](auto& pick) { return pick.box() == box && pick.slot() == row.idx(); }))
            left.push_back(&row);
    }
    return all.empty() ? nullptr : server.random.oneOf(left.empty() ? all : left);
}

constexpr int64_t ANY_LID = 0; // that is still closed

/// The lids that nobody has opened yet, from 1.
std::vector<int64_t> closedLids(const Boss& boss, const table::GveInfo& stage, int box)
{
    auto isOpen = [&](int64_t at) {
        return std::ranges::any_of(boss.picks(),
                                   [&](auto& pick) { return pick.box() == box && pick.found().index() == at; });
    };
    auto lids = std::ssize(tables().getGvePoolInfo(guildboss::boxPrizePool(stage, box)));
    std::vector<int64_t> closed;
    for (int64_t at = 1; at <= lids; at++)
        if (!isOpen(at))
            closed.push_back(at);
    return closed;
}

/// Notes what a member has found under a lid. All members can see it.
void addPick(Boss& boss, int box, int64_t lid, const table::GvePoolInfo& prize, Player& finder)
{
    auto& pick = *boss.add_picks();
    pick.set_box(box);
    pick.set_slot(prize.idx()); // which prize
    auto& found = *pick.mutable_found();
    found.set_index(lid); // 0 if all were open already
    found.set_item(prize.item());
    found.set_amount(prize.amount());
    found.set_player_id(finder.info().id());
    found.set_player_name(finder.info().nickname());
}

/// A large guild has more members than a box has lids. The last ones get a prize without opening any.
int openLid(Player& player, Boss& boss, int box, int64_t lid)
{
    auto stage = tables().getGveInfo(boss.stage());
    if (!stage || box < 1 || box > guildboss::LAST_HIT_BOX)
        return proto::NOT_FOUND;
    if (!isReached(boss, *stage, box))
        return proto::NOT_YET;
    if (pickOf(boss, box, player.info().id()))
        return proto::ALREADY_DONE;
    auto closed = closedLids(boss, *stage, box);
    if (lid == ANY_LID && !closed.empty())
        lid = player.server.random.oneOf(closed);
    if (lid != ANY_LID && !vz::contains(closed, lid))
        return proto::ALREADY_DONE;
    auto prize = drawPrize(player.server, boss, *stage, box);
    if (!prize)
        return proto::NOT_FOUND;
    addPick(boss, box, lid, *prize, player);
    return 0;
}

// --- days

void beginStage(Boss& boss, int64_t stage)
{
    boss.set_stage(stage);
    boss.set_health(guildboss::healthOf(stage));
    boss.clear_taken();
    boss.clear_picks();
    boss.clear_cleared();
}

/// Opens the boxes that players who have fought the lion haven't opened yet. Returns what each of them gets.
std::map<int64_t, Prizes> openRemainingBoxes(Server& server, Boss& boss)
{
    std::map<int64_t, Prizes> prizes;
    auto stage = tables().getGveInfo(boss.stage());
    for (auto [id, damage] : sortedByKey(boss.taken())) {
        auto member = isBot(id) ? nullptr : server.player(id);
        if (!member || !stage)
            continue;
        for (int box = 1; box <= guildboss::LAST_HIT_BOX; box++) {
            if (openLid(*member, boss, box, ANY_LID))
                continue; // not reached, or opened before
            auto& found = boss.picks().rbegin()->found();
            *prizes[id].Add() = makePrize(found.item(), found.amount());
        }
        bool isStagePrizeLeft = isBeaten(boss) && !vz::contains(boss.cleared(), id);
        if (isStagePrizeLeft)
            prizes[id].MergeFrom(roll(server, stage->clear_award(), member->level()));
    }
    return prizes;
}

void mailPrizes(Server& server, const std::map<int64_t, Prizes>& prizesByMember)
{
    constexpr int64_t FROM_THE_LION = 30;
    for (auto& [id, prizes] : prizesByMember) {
        auto member = server.player(id);
        server.change(*member, [&] { return sendMail(*member, {.entry = FROM_THE_LION, .prizes = prizes}), 0; });
    }
}

void beginDay(Server& server, Boss& boss)
{
    boss.set_fights(0);
    boss.set_bought(0);
    boss.set_buff(0);
    int64_t next = guildboss::nextStartStage(boss.reached(), boss.rule());
    if (!isBeaten(boss) && next == boss.stage())
        return; // the stage goes on
    auto prizes = openRemainingBoxes(server, boss);
    beginStage(boss, next);
    mailPrizes(server, prizes);
}

/// Stronger guilds begin with a later stage.
int64_t firstStage(Server& server, const save::Guild& guild)
{
    constexpr int64_t BEGINNER = 15, LEVELS_PER_STAGE = 3;
    int64_t levels = 0;
    for (auto& [id, job] : guild.jobs())
        if (auto member = server.player(id))
            levels += member->level();
    int64_t average = levels / std::max<int64_t>(1, std::ssize(guild.jobs()));
    return std::clamp<int64_t>(1 + (average - BEGINNER) / LEVELS_PER_STAGE, 1, guildboss::stageCount());
}

// --- notifications

bool isWatching(Player& player)
{
    return !player.state.get<save::GuildTraining>().counters().empty();
}

void notifyWatchers(Player& player, const save::Guild& guild)
{
    forEachOtherWatcher(player, guild, [](Player& member) {
        member.server.later(0, [&server = member.server, id = member.info().id()] { // when this request is done
            if (auto known = server.player(id))
                server.refresh(*known); // calls `updateCounters`
        });
    });
}

/// Fills in who is fighting the lion now; empty fields when nobody is.
template<class News>
void fillFighter(Server& server, const Boss& boss, News& news)
{
    auto who = fighterOf(server, boss);
    news.set_fight_player_name(who ? who->info().nickname() : "");
    news.set_fight_player_avatar(who ? who->info().avatar() : 0);
    news.set_fight_player_frame(who ? who->info().frame() : 0);
    news.set_fight_end_time(who ? boss.fights_until() : 0);
}

void notifyOfFighter(Player& player, const save::Guild& guild, const Boss& boss)
{
    msg::GveFightingNotify news;
    fillFighter(player.server, boss, news);
    news.set_stage(boss.stage());
    forEachOtherWatcher(player, guild, [&](Player& member) { member.send(news); });
    notifyOlderScreens(player, guild, boss);
}

/// Notes who fights the lion now, and for how many seconds at most.
void setFighter(Player& player, const save::Guild& guild, Boss& boss, int64_t seconds)
{
    // While the lion is almost beaten, the others' clients wait for the end of this fight. If the player begins it
    // again, their time to wait doesn't begin again: otherwise one player could block the lion all day.
    bool doOthersWait = guildboss::isAlmostBeaten(boss.stage(), boss.health());
    if (doOthersWait && boss.fighter() == player.info().id())
        return;
    boss.set_fighter(player.info().id());
    boss.set_fights_until(player.server.now() + seconds);
    if (player.isWithinNoticeLimit()) // a changed client may begin fights again and again
        notifyOfFighter(player, guild, boss);
}

void clearFighter(Player& player, const save::Guild& guild, Boss& boss)
{
    boss.set_fighter(0);
    boss.set_fights_until(player.server.now());
    notifyOfFighter(player, guild, boss); // this needs no limit: a fight that ends is one of the few of that day
}

// --- fights

/// The guild has beaten the lion: it gets its prize, and can go on with the next stage tomorrow.
void passStage(Player& player, save::Guild& guild, Boss& boss, const table::GveInfo& stage)
{
    boss.set_reached(std::max(boss.reached(), std::min(boss.stage() + 1, guildboss::stageCount())));
    auto& money = guildMoneyOf(guild);
    money.set_amount(money.amount() + stage.guild_money());
    addExperience(player.server, guild, stage.guild_exp());
    reloadListsOfOtherMembers(player); // their list of techs shows the guild's money
}

/// The damage that counts. Each fight has a limit, so that one strong member doesn't beat the lion alone. The guild's
/// cheers add some percent.
int64_t countedDamage(const Boss& boss, int64_t damage)
{
    auto stage = tables().getGveInfo(boss.stage());
    int64_t counted = std::clamp<int64_t>(damage, 0, stage ? stage->fight_damage_limit() : 0);
    return counted + counted * boss.buff() / 100;
}

/// Counts a fight for the player and for the guild. Returns how much health the lion has lost.
int64_t countFight(Player& player, save::Guild& guild, Boss& boss, int64_t damage)
{
    int64_t counted = countedDamage(boss, damage);
    auto& training = trainingOf(player);
    training.set_rest(training.rest() - 1);
    training.set_damage(training.damage() + counted);
    boss.set_fights(boss.fights() + 1);
    bool wasBeaten = isBeaten(boss); // members can still fight a beaten lion
    int64_t taken = std::min(counted, boss.health());
    boss.set_health(boss.health() - taken);
    (*boss.mutable_taken())[player.info().id()] += taken;
    if (isBeaten(boss) && !wasBeaten)
        passStage(player, guild, boss, *tables().getGveInfo(boss.stage()));
    notifyWatchers(player, guild);
    notifyOlderScreens(player, guild, boss);
    return taken;
}

/// A fight against the lion, with the health that others have left it. A beaten lion has its full health again.
msg::FightArg createFight(Player& player, const Boss& boss, const table::GveInfo& stage)
{
    auto fight = fightAgainst(player, FIGHT_TYPE_GVE, LINEUP_TYPE_MAIN, {stage.npc_group()});
    auto group = tables().getNpcGroupInfo(stage.npc_group());
    if (!group || isBeaten(boss))
        return fight;
    for (int place = 0; place < group->npc_size(); place++) {
        bool isLion = group->npc(place) != 0; // the other places are empty
        if (!isLion)
            continue;
        auto& lion = *fight.mutable_defenders(0)->add_deltas();
        lion.set_pos(place + 1);
        auto& health = *lion.add_deltas();
        health.set_attr(logic::UNIT_ATTR_HP);
        health.set_value(static_cast<double>(boss.health()));
    }
    return fight;
}

/// The lion's health before a fight, minus that after it.
int64_t damageIn(const msg::FightArg& fight, const msg::FightResult& result, int64_t fullHealth)
{
    auto healthIn = [](auto& units) -> std::optional<double> {
        for (auto& unit : units)
            for (auto& delta : unit.deltas())
                if (delta.attr() == logic::UNIT_ATTR_HP)
                    return delta.value();
        return {};
    };
    double before = healthIn(fight.defenders(0).deltas()).value_or(static_cast<double>(fullHealth));
    double after = healthIn(result.defender_deltas()).value_or(before);
    return std::llround(before - after);
}

int fight(Player& player, const msg::GveFightReq& request, msg::GveFightRes& reply)
{
    trainingOf(player).set_collects(false); // the prize comes when the fight ends, unlike on the older screen
    return beginBossFight(player, request, reply);
}

/// Gives the prize of a fight: at once or, on the older screen, when the player claims it there.
void giveFightPrize(Player& player, msg::GveFightCompletedRes& reply)
{
    auto& training = trainingOf(player);
    if (training.collects())
        return training.add_awards(guildboss::FIGHT_DROP);
    *reply.mutable_prizes() = roll(player.server, guildboss::FIGHT_DROP, player.level());
    player.give(reply.prizes());
}

/// A fight that has gone on over midnight, or after somebody else's last blow, is paid like any other.
int complete(Player& player, const msg::GveFightCompletedReq& request, msg::GveFightCompletedRes& reply)
{
    constexpr int64_t ALL = 10000; // the share of the damage is told in hundredths of a percent
    return finish<msg::GveFightRes>(player, request.result(), reply, [&](bool) -> int {
        auto guild = guildOf(player);
        if (!guild || trainingOf(player).rest() <= 0)
            return proto::NOT_YET;
        auto& boss = bossOf(player.server, *guild);
        int64_t fullHealth = guildboss::healthOf(player.state.get<msg::GveFightReq>().stage());
        int64_t damage = damageIn(player.state.get<msg::GveFightRes>().fight_arg(), reply.results(0), fullHealth);
        int64_t taken = countFight(player, *guild, boss, damage);
        if (fullHealth > 0)
            reply.set_damage_per(ALL * taken / fullHealth);
        if (boss.fighter() == player.info().id())
            clearFighter(player, *guild, boss);
        giveFightPrize(player, reply);
        count(player, TASK_GVE);
        return 0;
    });
}

int buyFights(Player& player, const msg::GveBuyFightTimesReq& request, msg::GveBuyFightTimesRes&)
{
    auto guild = guildOf(player);
    auto& training = trainingOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    if (!guildboss::isOpen(static_cast<double>(player.server.now())))
        return CLOSED_NOW;
    int64_t more = request.has_amount() ? request.amount() : 1;
    if (int error = buyTimes(player, GUILD_BOSS_FIGHTS, training.bought(), more))
        return error;
    training.set_bought(training.bought() + more);
    training.set_rest(training.rest() + more);
    auto& boss = bossOf(player.server, *guild);
    boss.set_bought(boss.bought() + more);
    return 0;
}

// --- the lion's state

/// How many fights the guild can have today: at least those it has had, also by members who have left since.
int64_t mostFights(const save::Guild& guild, const Boss& boss)
{
    return std::max<int64_t>(boss.fights(), guildboss::FIGHTS_A_DAY * std::ssize(guild.jobs()) + boss.bought());
}

/// Tells which boxes the player has opened. Those of earlier stages count as opened: their prizes have come by mail.
void fillOpenedBoxes(const Boss& boss, int64_t id, msg::GveEnterRes& reply)
{
    for (int64_t stage = 1; stage < boss.stage(); stage++)
        reply.add_stage_box_list(stage);
    if (vz::contains(boss.cleared(), id))
        reply.add_stage_box_list(boss.stage());
    auto& boxes = *reply.add_progress_box_records();
    boxes.set_stage(boss.stage());
    for (int box = 1; box <= guildboss::LAST_HIT_BOX; box++)
        if (pickOf(boss, box, id))
            boxes.set_status(boxes.status() | 1 << (box - 1));
}

int enter(Player& player, const msg::GveEnterReq&, msg::GveEnterRes& reply)
{
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    auto& boss = bossOf(player.server, *guild);
    int64_t id = player.info().id();
    auto& stats = *reply.mutable_stats();
    stats.set_stage(boss.stage());
    stats.set_progress(progressOf(boss));
    stats.set_buy_fight_times(trainingOf(player).bought());
    stats.set_rest_fight_times(trainingOf(player).rest());
    stats.set_rest_hp(boss.health());
    stats.set_reset_rule(boss.rule());
    stats.set_reached_stage(boss.reached());
    reply.set_fight_times(boss.fights());
    reply.set_fight_max_times(mostFights(*guild, boss));
    fillFighter(player.server, boss, reply);
    if (boss.fighter() == id) // the player has left the fight
        reply.clear_fight_player_name();
    if (isBeaten(boss))
        reply.add_today_stage_list(boss.stage());
    fillOpenedBoxes(boss, id, reply);
    describeForOlderScreen(player, boss, reply);
    return 0;
}

/// The leader and the vice leader decide with which stage the guild goes on tomorrow.
int setRule(Player& player, const msg::GveSetResetRuleReq& request, msg::GveSetResetRuleRes&)
{
    auto guild = guildOf(player);
    bool mayDecide = guild && guild->jobs().at(player.info().id()) <= VICE_LEADER;
    if (!mayDecide || request.rule() < guildboss::GO_ON || request.rule() > guildboss::GO_BACK)
        return proto::NOT_FOUND;
    bossOf(player.server, *guild).set_rule(request.rule());
    return 0;
}

// --- prizes

/// Null unless that is today's stage, the only one with boxes.
Boss* bossOfStage(Player& player, int64_t stage)
{
    auto guild = guildOf(player);
    auto boss = guild ? &bossOf(player.server, *guild) : nullptr;
    return boss && boss->stage() == stage ? boss : nullptr;
}

bool canOpenLid(Player& player, const Boss& boss, int box)
{
    auto stage = tables().getGveInfo(boss.stage());
    return stage && isReached(boss, *stage, box) && !pickOf(boss, box, player.info().id());
}

/// Lists what has been found in a box.
template<class Records>
void fillPicks(const Boss& boss, int box, Records& records)
{
    for (auto& pick : boss.picks())
        if (pick.box() == box)
            *records.Add() = pick.found();
}

constexpr int NO_BOX = 0;

/// The box that a request is about. What the message calls `progress` is the number of that box, counted from 0.
template<class Request>
int progressBoxOf(const Request& request)
{
    bool exists = request.progress() >= 0 && request.progress() < guildboss::QUARTERS;
    return exists ? static_cast<int>(request.progress()) + 1 : NO_BOX;
}

int queryProgressBox(Player& player, const msg::GveQueryProgressBoxReq& request, msg::GveQueryProgressBoxRes& reply)
{
    auto boss = bossOfStage(player, request.stage());
    int box = progressBoxOf(request);
    if (!boss || box == NO_BOX)
        return proto::NOT_FOUND;
    reply.set_can_get(canOpenLid(player, *boss, box));
    fillPicks(*boss, box, *reply.mutable_records());
    return 0;
}

int queryLastHitBox(Player& player, const msg::GveQueryKillBoxReq& request, msg::GveQueryKillBoxRes& reply)
{
    auto boss = bossOfStage(player, request.stage());
    if (!boss)
        return proto::NOT_FOUND;
    reply.mutable_records()->set_stage(boss->stage());
    reply.set_can_get(canOpenLid(player, *boss, guildboss::LAST_HIT_BOX));
    fillPicks(*boss, guildboss::LAST_HIT_BOX, *reply.mutable_records()->mutable_records());
    return 0;
}

int openLidAndGive(Player& player, Boss& boss, int box, int64_t lid)
{
    if (int error = openLid(player, boss, box, lid))
        return error;
    auto& found = boss.picks().rbegin()->found();
    player.give(TYPE_ITEM, found.item(), found.amount());
    return 0;
}

int openProgressBox(Player& player, const msg::GveGetProgressBoxReq& request, msg::GveGetProgressBoxRes& reply)
{
    auto boss = bossOfStage(player, request.stage());
    int box = progressBoxOf(request);
    if (!boss || box == NO_BOX || request.pos() < 0)
        return proto::NOT_FOUND;
    int64_t lid = request.has_pos() ? request.pos() + 1 : ANY_LID; // the message counts lids from 0, too
    if (int error = openLidAndGive(player, *boss, box, lid))
        return error;
    auto& pick = *boss->picks().rbegin();
    reply.set_item(pick.found().item());
    reply.set_amount(pick.found().amount());
    reply.set_idx(pick.slot());
    return 0;
}

int openLastHitBox(Player& player, const msg::GveGetKillBoxReq& request, msg::GveGetKillBoxRes&)
{
    auto boss = bossOfStage(player, request.stage());
    return boss && request.index() > 0 ? openLidAndGive(player, *boss, guildboss::LAST_HIT_BOX, request.index())
                                       : static_cast<int>(proto::NOT_FOUND);
}

/// The prize for a stage that the guild has passed, the same for all members.
int takeClearBox(Player& player, const msg::GveGetStageBoxReq& request, msg::GveGetStageBoxRes& reply)
{
    auto boss = bossOfStage(player, request.stage());
    auto stage = tables().getGveInfo(request.stage());
    if (!boss || !stage)
        return proto::NOT_FOUND;
    if (!isBeaten(*boss))
        return proto::NOT_YET;
    int64_t id = player.info().id();
    if (vz::contains(boss->cleared(), id))
        return proto::ALREADY_DONE;
    boss->add_cleared(id);
    *reply.mutable_prizes() = roll(player.server, stage->clear_award(), player.level());
    player.give(reply.prizes());
    return 0;
}

// --- rankings

const Measure damage("guildboss", [](Player& who, int64_t) { return who.state.get<save::GuildTraining>().damage(); });

void rankPlayers(Player& player, msg::Ladder& ladder)
{
    auto columns = [](const Place& place) { return items(place.who->level(), guildNameOf(*place.who), place.value); };
    // In the player's own row the level is missing, because the client knows it.
    auto ownColumns = [](const Place& place) { return items(guildNameOf(*place.who), place.value); };
    fill(ladder, player, damage, columns, ownColumns);
}

/// Ranks guilds by their stage, and those at the same stage by its progress. One number holds both.
void rankGuilds(Player& player, msg::Ladder& ladder)
{
    constexpr int64_t STAGE = 101; // the progress in a stage is 0 to 100 percent
    auto stageAndProgress = [&](const save::Guild& guild) -> int64_t {
        auto& boss = player.server.state.get<Boss>(guild.record().id());
        return boss.stage() ? STAGE * boss.stage() + progressOf(boss) : 0;
    };
    auto columns = [&](const GuildPlace& place) {
        auto leader = player.server.player(leaderOf(*place.who));
        return items(leader ? leader->info().nickname() : "", place.value / STAGE, place.value % STAGE,
                     place.who->jobs_size(), place.who->record().level());
    };
    auto ownColumns = [](const GuildPlace& place) {
        constexpr auto NO_LEADER = ""; // only the other rows name one
        auto& record = place.who->record();
        // `fill` begins the other rows with id, name and badge, but not the player's own.
        return items(record.id(), record.name(), record.badge(), NO_LEADER, place.value / STAGE, place.value % STAGE);
    };
    fill(ladder, player, best(player.server, stageAndProgress), columns, ownColumns);
}

int queryRanking(Player& player, const msg::GveLadderReq& request, msg::GveLadderRes& reply)
{
    constexpr int64_t GUILDS = 2;
    request.ladder_type() == GUILDS ? rankGuilds(player, *reply.mutable_ladder())
                                    : rankPlayers(player, *reply.mutable_ladder());
    return 0;
}

// --- days, dots and the open screen

void beginDay(Player& player)
{
    trainingOf(player).set_rest(guildboss::FIGHTS_A_DAY);
    trainingOf(player).set_bought(0);
    if (isBot(player))
        return; // it next needs the lion when it trains, and that begins the lion's day
    if (auto guild = guildOf(player))
        bossOf(player.server, *guild); // begins the lion's day, too
}

bool hasUnopenedBox(Player& player, const Boss& boss)
{
    for (int box = 1; box <= guildboss::LAST_HIT_BOX; box++)
        if (canOpenLid(player, boss, box))
            return true;
    return isBeaten(boss) && !vz::contains(boss.cleared(), player.info().id());
}

void updateRedDots(Player& player)
{
    int64_t guild = guildIdOf(player);
    bool canFight = guild && player.state.get<save::GuildTraining>().rest() > 0 &&
                    guildboss::isOpen(static_cast<double>(player.server.now()));
    setRedDot(player.state, proto::RED_GVE_FIGHT, canFight);
    // This runs after every request, so it only reads the lion, whose day `beginDay` has begun already.
    auto boss = guild ? &player.server.state.get<Boss>(guild) : nullptr;
    bool hasLion = boss && boss->stage() > 0; // without this test, a missing lion would count as beaten
    setRedDot(player.state, proto::RED_GVE_BOX, hasLion && hasUnopenedBox(player, *boss));
}

/// Updates the counters that the open screen shows.
void updateCounters(Player& player)
{
    auto guild = isWatching(player) ? guildOf(player) : nullptr;
    if (!guild)
        return;
    auto& boss = bossOf(player.server, *guild);
    auto& counters = *trainingOf(player).mutable_counters();
    counters.Resize(proto::GVE_FIGHT_MAX_TIMES + 1, 0);
    counters[proto::GVE_STAGE] = boss.stage();
    counters[proto::GVE_PROGRESS] = progressOf(boss);
    counters[proto::GVE_HP] = boss.health();
    counters[proto::GVE_FIGHT_TIMES] = boss.fights();
    counters[proto::GVE_FIGHT_MAX_TIMES] = mostFights(*guild, boss);
}

void subscribe(Player& player, const msg::SubscribeReq& request)
{
    if (request.msg() == proto::MSG_GVE_INFO)
        trainingOf(player).mutable_counters()->Resize(1, 0); // for `isWatching`; `updateCounters` fills in the numbers
}

void unsubscribe(Player& player, const msg::UnSubscribeReq& request)
{
    if (request.msg() == proto::MSG_GVE_INFO)
        trainingOf(player).clear_counters();
}

/// After the clock was corrected, each lion begins its day again.
void resetSchedule(Server& server)
{
    for (int64_t guild : server.state.keys<Boss>()) {
        auto& boss = server.state.change<Boss>(guild);
        boss.set_day(dayAfter(server.now(), -1));
        boss.clear_fighter();
    }
}

Feature feature(FUNCTION_GUILD_GVE, [] {
    onClockCorrected(resetSchedule);
    on<msg::GveEnterReq>(enter);
    on<msg::GveFightReq>(fight);
    on<msg::GveFightCompletedReq>(complete);
    on<msg::GveBuyFightTimesReq>(buyFights);
    on<msg::GveSetResetRuleReq>(setRule);
    on<msg::GveQueryProgressBoxReq>(queryProgressBox);
    on<msg::GveGetProgressBoxReq>(openProgressBox);
    on<msg::GveQueryKillBoxReq>(queryLastHitBox);
    on<msg::GveGetKillBoxReq>(openLastHitBox);
    on<msg::GveGetStageBoxReq>(takeClearBox);
    on<msg::GveLadderReq>(queryRanking);
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    at(Moment::Settled, updateCounters);
});
Feature openToAll(ALWAYS_OPEN, [] {
    on<msg::SubscribeReq>(subscribe);
    on<msg::UnSubscribeReq>(unsubscribe);
});

// --- bots

/// Bots leave a lid for each player who hasn't opened the box yet.
bool isLidLeftForBots(const save::Guild& guild, const Boss& boss, const table::GveInfo& stage, int box)
{
    auto lids = std::ssize(tables().getGvePoolInfo(guildboss::boxPrizePool(stage, box)));
    auto waiting = std::ranges::count_if(
        guild.jobs(), [&](auto& member) { return !isBot(member.first) && !pickOf(boss, box, member.first); });
    return lids - std::ranges::count(boss.picks(), box, &save::GuildBossPick::box) > waiting;
}

/// A bot opens its boxes and fights.
int trainAsBot(Player& bot)
{
    auto guild = guildOf(bot);
    auto& server = bot.server;
    if (!guild || !guildboss::isOpen(static_cast<double>(server.now())))
        return proto::NOT_YET;
    auto& boss = bossOf(server, *guild);
    auto stage = tables().getGveInfo(boss.stage());
    for (int box = 1; stage && box <= guildboss::LAST_HIT_BOX; box++)
        if (isLidLeftForBots(*guild, boss, *stage, box))
            openLid(bot, boss, box, ANY_LID);
    if (trainingOf(bot).rest() <= 0)
        return 0;
    setFighter(bot, *guild, boss, server.botRandom.between(40, 100));
    // A bot does 30 to 70 percent of its usual damage, because the lion is made of stone.
    countFight(bot, *guild, boss, std::llround(estimatedDamage(bot) * (.3 + .4 * server.botRandom.real())));
    return 0;
}

constexpr int64_t INTERVAL = 2 * MINUTE; // another bot each time: each of the 300 comes two or three times a day
const BotRoutine training({.name = "guildboss",
                           .from = 15,
                           .every = INTERVAL,
                           .act = trainAsBot,
                           .beginDay = beginDay,
                           .atMost = 24 * HOUR / INTERVAL});
}

save::GuildTraining& trainingOf(Player& player)
{
    return player.state.change<save::GuildTraining>();
}

Boss& bossOf(Server& server, const save::Guild& guild)
{
    auto& boss = server.state.change<Boss>(guild.record().id());
    if (!tables().getGveInfo(boss.stage())) { // the guild has none yet, or one that the tables no longer have
        beginStage(boss, firstStage(server, guild));
        boss.set_reached(boss.stage());
    }
    int64_t today = vz::startOfDay(server.now());
    if (int64_t before = boss.day(); before < today) {
        boss.set_day(today); // set first, because sending mails to members calls this again
        if (before)
            beginDay(server, boss);
    }
    return boss;
}

void removeBoss(Server& server, int64_t guild)
{
    auto prizes = openRemainingBoxes(server, server.state.change<Boss>(guild));
    server.state.remove<Boss>(guild);
    mailPrizes(server, prizes);
}

bool tookPartToday(Server& server, const save::Guild& guild, int64_t player)
{
    auto& boss = server.state.get<Boss>(guild.record().id());
    auto isHis = [player](auto& pick) { return pick.found().player_id() == player; };
    return boss.day() == vz::startOfDay(server.now()) &&
           (boss.taken().contains(player) || vz::contains(boss.cleared(), player) ||
            std::ranges::any_of(boss.picks(), isHis));
}

int64_t progressOf(const Boss& boss)
{
    int64_t whole = guildboss::healthOf(boss.stage());
    return isBeaten(boss) || whole <= 0 ? 100 : std::min<int64_t>(99, 100 * (whole - boss.health()) / whole);
}

std::shared_ptr<Player> fighterOf(Server& server, const Boss& boss)
{
    return boss.fighter() && boss.fights_until() > server.now() ? server.player(boss.fighter()) : nullptr;
}

void forEachOtherWatcher(Player& player, const save::Guild& guild, const std::function<void(Player&)>& call)
{
    for (auto& member : player.server.onlinePlayers())
        if (member.get() != &player && guild.jobs().contains(member->info().id()) && isWatching(*member))
            call(*member);
}

int beginBossFight(Player& player, const msg::GveFightReq& request, msg::GveFightRes& reply)
{
    auto guild = guildOf(player);
    auto stage = tables().getGveInfo(request.stage());
    if (!guild || !stage)
        return proto::NOT_FOUND;
    auto& boss = bossOf(player.server, *guild);
    if (request.stage() != boss.stage() || !guildboss::isOpen(static_cast<double>(player.server.now())))
        return proto::NOT_YET;
    if (trainingOf(player).rest() <= 0)
        return proto::LIMIT_REACHED;
    *reply.mutable_fight_arg() = createFight(player, boss, *stage);
    reuseSeedIfBegunBefore(player, *reply.mutable_fight_arg());
    // The others' clients hear of it, and wait for the end of this fight if the lion is almost beaten. The server
    // refuses nobody: whoever fights all the same is only too late for the last blow.
    setFighter(player, *guild, boss, stage->time());
    return begin(player, request, reply);
}

}
