#include "server/mine.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/rules/mine.h"
#include "app/rules/openHours.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/mine.pb.h"
#include "save/mine.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "server/keepNewest.h"
#include "server/lineup.h"
#include "server/mail.h"
#include "server/paid.h"
#include "server/playerSearch.h"
#include "server/prices.h"
#include "server/rankings.h"
#include "server/refusals.h"
#include "server/tasks.h"
#include "server/timeFields.h"
#include "server/weeks.h"
#include "table/contests.pb.h"
#include "table/monsters.pb.h"
#include "vz/Date.h"
#include "vz/ranges.h"

// All players share the mines. A mine has rooms of several kinds, and each room some points.

namespace server {

namespace {

constexpr int64_t SWITCHES_A_DAY = 10;

/// A point whose guards were beaten. A player's team holds it, or it is free for the next team: then `holder` is 0.
using Point = save::MinePoint;

auto& points(Server& server)
{
    return *server.state.change<save::Mines>().mutable_points();
}

auto& ownState(Player& player)
{
    return player.state.change<save::Miner>();
}

/// For reading. Creates nothing for players who have never been there.
auto& savedState(Player& player)
{
    return player.state.get<save::Miner>();
}

/// Null as long as the point's guards hold it.
Point* pointAt(Server& server, int64_t id)
{
    auto found = points(server).find(id);
    return found == points(server).end() ? nullptr : &found->second;
}

/// A point's id is that of its room times 100, plus its place there.
int64_t roomOf(int64_t point)
{
    return point / 100;
}

/// The row of `mine_info` for a room, whose id is that row times 10, plus a number.
int64_t kindOf(int64_t room)
{
    return room / 10;
}

/// The row of `mineral_info` for a point: all rooms of a kind have the same points.
int64_t entryOf(int64_t point)
{
    return kindOf(roomOf(point)) * 100 + point % 100;
}

const table::MineralInfo* rowOf(int64_t point)
{
    return tables().getMinePointInfoByEntry(entryOf(point));
}

/// The ids of all points in a room. The number of a row is the kind of room times 100, plus the point's place.
std::vector<int64_t> pointsOf(int64_t room)
{
    std::vector<int64_t> ids;
    for (auto& row : tables().getTable<table::MineralInfo>()) {
        int64_t kind = row.entry() / 100, place = row.entry() % 100;
        if (kind == kindOf(room))
            ids.push_back(room * 100 + place);
    }
    return ids;
}

std::vector<int64_t> heldBy(Player& player)
{
    std::vector<int64_t> ids;
    for (auto& [id, point] : points(player.server))
        if (point.holder() == player.info().id())
            ids.push_back(id);
    std::ranges::sort(ids);
    return ids;
}

bool areAllTeamsAway(Player& player)
{
    return heldBy(player).size() >= std::size(MINE_LINEUPS);
}

bool isOpen(Server& server)
{
    return modes::mineHours(vz::localDate(server.now())) == modes::MineHours::Open;
}

// --- what a point yields

/// The prizes in a setting, multiplied, as messages hold them.
Prizes prizesIn(std::string_view setting, int64_t times = 1)
{
    auto prizes = prizesOf(Setting(setting), times);
    return Prizes(prizes.begin(), prizes.end());
}

struct Output
{
    Prizes prizes;
    int64_t score = 0;
};

/// What a point has yielded, whether or not its holder is online. After some hours all carts are full.
Output outputOf(Server& server, int64_t id, const Point& point)
{
    constexpr int64_t TIME_UNTIL_FULL = 6 * HOUR;
    int64_t interval = setting("MINING_AWARD_SECOND");
    auto row = rowOf(id);
    if (interval <= 0 || !row)
        return {};
    int64_t times = std::min(server.now() - point.since(), TIME_UNTIL_FULL) / interval;
    return times > 0 ? Output{prizesIn(row->mineral_award(), times), times * row->mineral_score()} : Output{};
}

// --- energy

void recoverEnergy(Player& player)
{
    constexpr int64_t MAXIMUM = 120, RECOVERY_TIME = 6 * MINUTE;
    auto& own = ownState(player);
    int64_t now = player.server.now();
    bool isFirstVisit = !own.energy_time();
    if (isFirstVisit)
        own.set_energy(MAXIMUM);
    if (own.energy() >= MAXIMUM)
        return own.set_energy_time(now);
    int64_t recovered = std::max<int64_t>(0, now - own.energy_time()) / RECOVERY_TIME;
    own.set_energy(std::min(MAXIMUM, own.energy() + recovered));
    // Minutes that haven't brought any energy yet count next time.
    own.set_energy_time(own.energy_time() + recovered * RECOVERY_TIME);
}

// --- rooms

/// The level of the guards at the first point of rooms of this kind.
int64_t guardLevel(int64_t kind)
{
    auto row = tables().getMinePointInfoByEntry(kind * 100 + 1);
    auto group = row ? tables().getNpcGroupInfo(row->defence_group()) : nullptr;
    for (int i = 0; group && i < group->npc_size(); i++)
        if (auto guard = tables().getNpcInfoByNpcEntry(group->npc(i)))
            return guard->level();
    return 0;
}

/// The two best kinds of rooms whose guards the player can beat. In each pair, the level of the guards comes first.
std::vector<std::pair<int64_t, int64_t>> bestKindsFor(Player& player)
{
    constexpr int64_t LEVELS_ABOVE = 2; // guards may be that much above the player
    std::vector<std::pair<int64_t, int64_t>> kinds;
    for (auto& row : tables().getTable<table::MineInfo>())
        kinds.emplace_back(guardLevel(row.entry()), row.entry());
    std::ranges::sort(kinds);
    while (kinds.size() > 1 && kinds.back().first > player.level() + LEVELS_ABOVE)
        kinds.pop_back();
    if (kinds.size() > 2)
        kinds.erase(kinds.begin(), kinds.end() - 2);
    return kinds;
}

/// Chooses a room that suits the player or bot, but not the room `except`.
int64_t chooseRoom(Player& player, int64_t except = 0)
{
    constexpr int64_t ROOMS_OF_EACH_KIND = 4;
    std::vector<int64_t> rooms;
    for (auto [level, kind] : bestKindsFor(player))
        for (int64_t room = kind * 10 + 1; room <= kind * 10 + ROOMS_OF_EACH_KIND; room++)
            if (room != except)
                rooms.push_back(room);
    auto& random = player.server.botRandom; // not `server.random`: this mustn't change what the player draws next
    return rooms.empty() ? 0 : random.oneOf(rooms);
}

/// From now on a team of this player holds the point. For a while nobody may attack it.
void occupyBy(Player& player, int64_t id, int64_t lineup)
{
    int64_t now = player.server.now();
    Point point;
    point.set_holder(player.info().id());
    point.set_lineup(lineup);
    point.set_since(now);
    auto row = rowOf(id);
    point.set_until(now + (row ? row->protect_second() : 0));
    points(player.server)[id] = point;
}

void notifyRoom(Server& server, int64_t room, Player* except = nullptr);

/// Frees points that bots have held until their carts were full, and those that nobody has taken after a fight. Their
/// guards come back.
void freeExpiredPoints(Server& server)
{
    constexpr int64_t HOLDING_TIME = 6 * HOUR, FREE_TIME = HOUR / 2;
    auto isExpired = [now = server.now()](const Point& point) {
        if (!point.holder())
            return point.until() + FREE_TIME < now;
        return isBot(point.holder()) && point.since() + HOLDING_TIME < now;
    };
    std::vector<int64_t> over;
    for (auto& [id, point] : points(server))
        if (isExpired(point))
            over.push_back(id);
    for (int64_t id : over) {
        points(server).erase(id);
        notifyRoom(server, roomOf(id));
    }
}

/// When somebody first comes to a room, bots take some of its points.
void placeBots(Player& player, int64_t room)
{
    constexpr size_t BOTS = 3;
    auto ids = pointsOf(room);
    if (ids.empty() || std::ranges::any_of(ids, [&](int64_t id) { return pointAt(player.server, id); }))
        return;
    for (auto& other : player.server.bots.similarBots(player, BOTS)) {
        int64_t id = player.server.botRandom.oneOf(ids);
        if (pointAt(player.server, id) || areAllTeamsAway(*other))
            continue;
        // The bot's first team may also hold a point in another room. No player sees both rooms at once.
        occupyBy(*other, id, LINEUP_MINING_A);
        auto& point = *pointAt(player.server, id); // as if held for some time, and no longer protected
        point.set_since(point.since() - player.server.botRandom.between(10 * MINUTE, 3 * HOUR));
        point.set_until(point.since());
    }
}

/// For a while nobody may attack a point that is held, and only the winner may occupy one that is free.
bool isProtected(const Server& server, const Point& point)
{
    return point.until() > server.now();
}

/// What the player sees of a point.
msg::MineralInfo pointInfo(Player& player, int64_t id)
{
    msg::MineralInfo info;
    info.set_mineral_id(id);
    info.set_mineral_entry(entryOf(id));
    info.set_status(MINE_GUARDED);
    auto point = pointAt(player.server, id);
    if (!point)
        return info;
    int64_t self = player.info().id();
    bool isFree = point->holder() == 0;
    info.set_status(isFree ? MINE_FREE : MINE_OCCUPIED);
    info.set_isoccupy(point->holder() == self);
    info.set_canchoice(isFree && (point->winner() == self || !isProtected(player.server, *point)));
    info.set_prototect_time(point->until());
    info.set_occupy_time(point->since());
    if (point->holder() == self)
        info.set_occupy_lineup(point->lineup());
    return info;
}

/// Updates what the player sees of the room. The client is notified of the differences.
msg::MiningQueryRes& updateView(Player& player)
{
    auto& own = ownState(player);
    auto& seen = player.state.change<msg::MiningQueryRes>();
    recoverEnergy(player);
    seen.set_energy(own.energy());
    seen.set_score(own.score());
    auto& room = *seen.mutable_room_info();
    room.set_room_id(own.room());
    room.set_room_entry(kindOf(own.room()));
    room.set_refrest_num(std::max<int64_t>(0, SWITCHES_A_DAY - own.switches()));
    room.set_refrest_time(own.switch_from());
    room.clear_minerals();
    for (int64_t id : pointsOf(own.room()))
        *room.add_minerals() = pointInfo(player, id);
    return seen;
}

/// Called when something has happened in the player's room, and when the player signs in again after a lost connection:
/// then the client may have missed something.
void updateViewIfThere(Player& player)
{
    if (savedState(player).is_there())
        updateView(player);
}

/// Shows everybody in the room what has happened, except the player who has done it.
void notifyRoom(Server& server, int64_t room, Player* except)
{
    auto others = server.onlinePlayers();
    std::erase_if(others, [&](auto& each) {
        return each.get() == except || !savedState(*each).is_there() || savedState(*each).room() != room;
    });
    server.forEachInTurn(others, [](Player& player) { // a little later, when the player may have left
        player.server.change(player, [&] {
            updateViewIfThere(player);
            return 0;
        });
    });
}

int enter(Player& player, const msg::MiningQueryReq&, msg::MiningQueryRes& reply)
{
    auto& own = ownState(player);
    freeExpiredPoints(player.server);
    if (auto held = heldBy(player); !held.empty()) // where the player's teams are
        own.set_room(roomOf(held[0]));
    if (!own.room())
        own.set_room(chooseRoom(player));
    placeBots(player, own.room());
    own.set_is_there(true);
    reply = updateView(player);
    return 0;
}

void leave(Player& player, const msg::MiningQuitReq&)
{
    ownState(player).set_is_there(false);
}

int switchRoom(Player& player, const msg::MiningRoomSwitchReq&, msg::MiningRoomSwitchRes& reply)
{
    auto& own = ownState(player);
    if (!heldBy(player).empty())
        return STILL_HOLDS_A_POINT;
    if (player.server.now() <= own.switch_from())
        return MINE_JUST_CHANGED;
    if (own.switches() >= SWITCHES_A_DAY)
        return proto::LIMIT_REACHED;
    own.set_switches(own.switches() + 1);
    own.set_switch_from(player.server.now() + setting("MINING_SWITCH_INTERVAL"));
    own.set_room(chooseRoom(player, own.room()));
    freeExpiredPoints(player.server);
    placeBots(player, own.room());
    auto& seen = updateView(player);
    reply.set_energy(seen.energy());
    reply.set_score(seen.score());
    *reply.mutable_room_info() = seen.room_info();
    return 0;
}

int queryEnergy(Player& player, const msg::MiningEnergyQueryReq&, msg::MiningEnergyQueryRes& reply)
{
    recoverEnergy(player);
    reply.set_energy(ownState(player).energy());
    return 0;
}

// --- points

msg::MineHolder describeHolder(Player& who)
{
    msg::MineHolder holder;
    fillPlayerInfo(holder, who.info());
    return holder;
}

bool isInRoom(Player& player, int64_t id)
{
    return roomOf(id) == ownState(player).room() && vz::contains(pointsOf(ownState(player).room()), id);
}

int queryPoint(Player& player, const msg::MineralDetailQueryReq& request, msg::MineralDetailQueryRes& reply)
{
    int64_t id = request.mineral_id();
    if (!isInRoom(player, id))
        return proto::NOT_FOUND;
    auto& detail = *reply.mutable_mineral_detail();
    detail.set_mineral_id(id);
    auto point = pointAt(player.server, id);
    auto holder = point && point->holder() ? player.server.player(point->holder()) : nullptr;
    if (!holder)
        return 0; // its guards are there, or nobody
    *detail.mutable_player() = describeHolder(*holder);
    *detail.mutable_lineups() = publicTeam(*holder, point->lineup());
    for (auto& hero : detail.lineups().hero())
        detail.set_ability(detail.ability() + hero.ability());
    detail.set_occupy_time(point->since());
    if (holder.get() != &player)
        return 0; // others don't see what it has yielded
    auto output = outputOf(player.server, id, *point);
    detail.set_award_score(output.score);
    *detail.mutable_award_prizes() = output.prizes;
    return 0;
}

enum Defence : bool { LOST, HELD };

void addReport(Player& holder, Player& attacker, int64_t id, Defence result, const std::string& fight,
               const Prizes& lost = {})
{
    constexpr int MAXIMUM = 20;
    auto& own = ownState(holder);
    auto& report = *own.add_reports();
    report.set_report_id(fight);
    report.set_result(result);
    report.set_is_new(true);
    *report.mutable_attacker() = describeHolder(attacker);
    report.set_time(holder.server.now());
    report.set_mineral_entry(entryOf(id));
    *report.mutable_lost() = lost;
    keepNewest(*own.mutable_reports(), MAXIMUM);
}

/// Tells a holder whose team has beaten off an attack.
void reportDefence(Player& holder, Player& attacker, int64_t id, const std::string& fight)
{
    holder.server.change(holder, [&] {
        addReport(holder, attacker, id, HELD, fight);
        return 0;
    });
}

/// Gives the beaten holder what the team has dug so far, except for the winner's share, which is returned.
Prizes shareOutput(Player& holder, Player& attacker, int64_t id, const Point& point, const std::string& fight)
{
    constexpr int64_t ROBBED_SHARE = 30; // percent
    Prizes lost;
    if (isBot(holder)) // bots get nothing for what they dig, so there is nothing to take
        return lost;
    auto output = outputOf(holder.server, id, point);
    holder.server.change(holder, [&] {
        for (auto& prize : output.prizes) {
            int64_t taken = prize.amount() * ROBBED_SHARE / 100;
            holder.give(prize.category(), prize.refer(), prize.amount() - taken);
            if (taken > 0) {
                auto& robbed = *lost.Add() = prize;
                robbed.set_amount(taken);
            }
        }
        ownState(holder).set_score(ownState(holder).score() + output.score);
        addReport(holder, attacker, id, LOST, fight, lost);
        return 0;
    });
    return lost;
}

/// The point waits for the winner's team as long as it is protected, and after that for anybody's.
void reserveFor(Player& winner, int64_t id, const table::MineralInfo& row)
{
    Point point;
    point.set_winner(winner.info().id());
    point.set_until(winner.server.now() + row.protect_second());
    points(winner.server)[id] = point;
}

/// 0, or why the player can't attack the point. `isForced`: the player is ready to pay if it is protected.
int attackError(Player& player, int64_t id, bool isForced)
{
    auto point = pointAt(player.server, id);
    if (!isInRoom(player, id) || (point && point->holder() == player.info().id()))
        return proto::NOT_FOUND;
    if (!isOpen(player.server))
        return MINE_SLEEPS;
    // A free point has nobody to fight. The client only offers an attack there until it learns that the point is free.
    // Its winner first has to send a team there. For the others it is protected until he has had time for that.
    bool isFree = point && !point->holder();
    if (isFree)
        return point->winner() == player.info().id() ? int{proto::NOT_YET} : int{POINT_PROTECTED};
    if (areAllTeamsAway(player))
        return BOTH_TEAMS_AWAY;
    return point && isProtected(player.server, *point) && !isForced ? POINT_PROTECTED : 0;
}

int64_t scoreFor(const table::MineInfo& room, bool isWin, bool againstPlayer)
{
    if (againstPlayer)
        return isWin ? room.score_pvp_success() : room.score_pvp_fail();
    return isWin ? room.score_pve_success() : room.score_pve_fail();
}

/// Gives the winner the prizes of the fight, and a part of what a beaten player's team has dug. Then the point waits
/// for the winner's team.
Prizes winPoint(Player& winner, Player* holder, int64_t id, const table::MineralInfo& row, const std::string& fight)
{
    auto prizes = roll(winner.server, row.fight_award(), winner.level());
    winner.give(prizes);
    if (holder)
        for (auto& prize : shareOutput(*holder, winner, id, *pointAt(winner.server, id), fight))
            winner.give(prize.category(), prize.refer(), prize.amount(), &prizes);
    reserveFor(winner, id, row);
    return prizes;
}

/// Takes the energy for an attack, and the extra price for a point that is still protected. False if the player hasn't
/// got enough.
bool payForAttack(Player& player, const table::MineInfo& room, const table::MineralInfo& row, const Point* point)
{
    auto& own = ownState(player);
    if (own.energy() < row.need_energy())
        return false;
    if (point && isProtected(player.server, *point) && !player.pay(pricesIn(room.pvp_force_need())))
        return false;
    own.set_energy(own.energy() - row.need_energy());
    return true;
}

/// The player's main team fights for a point, against its guards or another player's team.
int attack(Player& player, const msg::MineralAttackReq& request, msg::MineralAttackRes& reply)
{
    int64_t id = request.mineral_id();
    if (int error = attackError(player, id, request.force()))
        return error;
    auto& own = ownState(player);
    auto room = tables().getMineRoomInfoByEntry(kindOf(own.room()));
    auto row = rowOf(id);
    recoverEnergy(player);
    if (!room || !row)
        return proto::NOT_FOUND;
    auto point = pointAt(player.server, id);
    if (!payForAttack(player, *room, *row, point))
        return proto::NOT_ENOUGH;
    auto holder = point ? player.server.player(point->holder()) : nullptr;
    auto fight = holder ? fightBetween(player, FIGHT_TYPE_MINE_PVP, LINEUP_TYPE_MAIN, *holder, point->lineup())
                        : autoFight(player, FIGHT_TYPE_MINE_PVE, {row->defence_group()});
    auto results = computeWithReport(player.server, fight);
    if (results.empty())
        return proto::FIGHT_REFUSED; // a refusal also undoes the payment
    bool isWin = isWon(fight, results);
    count(player, LAMP_OIL_SPENT, row->need_energy()); // what players call the energy of the mines
    reply.set_award_score(scoreFor(*room, isWin, holder != nullptr));
    own.set_score(own.score() + reply.award_score());
    if (isWin)
        *reply.mutable_award_prizes() = winPoint(player, holder.get(), id, *row, results[0].reporter_id());
    else if (holder && !isBot(*holder))
        reportDefence(*holder, player, id, results[0].reporter_id());
    reply.set_energy(own.energy());
    reply.set_score(own.score());
    *reply.mutable_mineral() = pointInfo(player, id);
    *reply.mutable_results() = results;
    reply.set_fight_result(isWin);
    updateView(player);
    notifyRoom(player.server, own.room(), &player);
    return 0;
}

/// Sends one of the player's mining teams to a free point.
int occupy(Player& player, const msg::MineralOccupyReq& request, msg::MineralOccupyRes& reply)
{
    int64_t id = request.mineral_id();
    auto point = pointAt(player.server, id);
    if (!isInRoom(player, id) || !vz::contains(MINE_LINEUPS, request.lineup()))
        return proto::NOT_FOUND;
    if (!point) // its guards must be beaten first
        return proto::NOT_YET;
    if (!pointInfo(player, id).canchoice())
        return POINT_PROTECTED;
    for (int64_t held : heldBy(player))
        if (pointAt(player.server, held)->lineup() == request.lineup())
            return proto::ALREADY_DONE; // the team holds another point
    // Here the main line-up doesn't stand in for one that was never saved, or its heroes could be at both points.
    auto& team = savedLineup(player, request.lineup()).units();
    if (std::ranges::all_of(team, [](int64_t hero) { return hero == 0; }))
        return proto::NOT_ENOUGH;
    if (isGuarding(player, team, request.lineup()))
        return proto::ALREADY_DONE;
    occupyBy(player, id, request.lineup());
    *reply.mutable_mineral() = pointInfo(player, id);
    updateView(player);
    notifyRoom(player.server, ownState(player).room(), &player);
    return 0;
}

int abandon(Player& player, const msg::MineralAbandonReq& request, msg::MineralAbandonRes& reply)
{
    int64_t id = request.mineral_id();
    auto point = pointAt(player.server, id);
    if (!point || point->holder() != player.info().id())
        return proto::NOT_FOUND;
    auto output = outputOf(player.server, id, *point);
    player.give(output.prizes);
    *reply.mutable_award_prizes() = output.prizes;
    reply.set_award_score(output.score);
    ownState(player).set_score(ownState(player).score() + output.score);
    point->Clear();
    point->set_until(player.server.now()); // anybody can take it at once
    *reply.mutable_mineral() = pointInfo(player, id);
    updateView(player);
    notifyRoom(player.server, roomOf(id), &player);
    return 0;
}

int queryReports(Player& player, const msg::NewMineralDefanceReportQueryReq&,
                 msg::NewMineralDefanceReportQueryRes& reply)
{
    auto& own = ownState(player);
    reply.mutable_reports()->Assign(own.reports().rbegin(), own.reports().rend());
    for (auto& report : *reply.mutable_reports())
        if (!hasReport(player.server, report.report_id())) // too old to be watched
            report.clear_report_id();
    for (auto& report : *own.mutable_reports())
        report.clear_is_new();
    return 0;
}

// --- the week's ranking

const Measure dug(
    "mine",
    [](Player& who, int64_t monday) {
        constexpr int64_t MIN_LEVEL = 36, MAX_PER_DAY = 1500;
        if (isBot(who))
            return who.level() < MIN_LEVEL ? 0 : simulatedPoints(who, monday, MAX_PER_DAY);
        return pointsIn(who.state.get<save::Miner>(), monday);
    },
    thisWeek);

int queryRanking(Player& player, const msg::MiningLadderQueryReq& request, msg::MiningLadderQueryRes& reply)
{
    constexpr int64_t THIS_WEEK = 1;
    int64_t monday = mondayOf(player.server.now());
    if (request.ladder_kind() != THIS_WEEK)
        monday = dayAfter(monday, -7);
    reply.set_ladder_kind(request.ladder_kind());
    fillWithGuildNames(*reply.mutable_ladder(), player, {dug, monday});
    return 0;
}

/// The prize for last week's place comes by mail, once: the second time `markPaid` is false.
void endWeek(Player& player, int64_t monday)
{
    constexpr int64_t MAIL = 25;
    int64_t place = rankOf(player, {dug, monday});
    for (auto& band : tables().getMineRankAwards())
        if (place >= band.rank_min() && place <= band.rank_max() && markPaid(player, MAIL, monday))
            return sendMail(player,
                            {.entry = MAIL, .arguments = {std::to_string(place)}, .prizes = prizesIn(band.award())});
}

void beginDay(Player& player)
{
    auto& own = ownState(player);
    own.set_switches(0);
    beginWeekIfNew(own, player.server.now(), [&player](int64_t monday) { endWeek(player, monday); });
}

void updateRedDots(Player& player)
{
    setRedDot(player.state, proto::RED_MINING_REPORT,
              std::ranges::any_of(player.state.get<save::Miner>().reports(), &msg::MineDefenceReport::is_new));
}

// --- bots

/// A bot tries to take the point. If a player holds it, the fight is computed.
int attackAsBot(Player& bot, int64_t id, int64_t lineup)
{
    auto& server = bot.server;
    auto point = pointAt(server, id);
    auto row = rowOf(id);
    if (!row || (point && (isProtected(server, *point) || point->holder() == bot.info().id())))
        return proto::NOT_YET;
    auto holder = point && point->holder() ? server.player(point->holder()) : nullptr;
    if (!holder || isBot(*holder)) { // no player is concerned, so a guess is enough
        if (holder && !wouldWin(bot, *holder))
            return proto::NOT_YET;
        occupyBy(bot, id, lineup);
        return 0;
    }
    auto fight = fightBetween(bot, FIGHT_TYPE_MINE_PVP, LINEUP_TYPE_MAIN, *holder, point->lineup());
    auto results = computeWithReport(server, fight);
    if (results.empty())
        return proto::FIGHT_REFUSED;
    if (isWon(fight, results)) {
        shareOutput(*holder, bot, id, *point, results[0].reporter_id());
        occupyBy(bot, id, lineup);
        return 0;
    }
    point->set_until(server.now() + row->protect_second()); // so that the next bot doesn't come at once
    reportDefence(*holder, bot, id, results[0].reporter_id());
    return 0;
}

/// A point that one of these players holds; 0 for none. Each player is attacked with a chance of one in four. If that
/// hits several of them, the last one counts.
int64_t chooseHeldPoint(const Players& players, vz::Random& random)
{
    constexpr int64_t ONE_IN = 4;
    int64_t chosen = 0;
    for (auto& player : players)
        if (auto held = heldBy(*player); !held.empty() && random.between(1, ONE_IN) == 1)
            chosen = random.oneOf(held);
    return chosen;
}

/// The point that a bot attacks, or 0 for none. Sometimes a player of about its level holds it. Otherwise the bot goes
/// to a room where such a player is, and attacks only guards or bots there: `chooseHeldPoint` alone decides how often
/// players are attacked.
int64_t chooseTarget(Player& bot)
{
    constexpr size_t LOOKS_AT = 30;
    auto& random = bot.server.botRandom;
    int64_t room = chooseRoom(bot); // unless there are players in another one
    auto miners = playersOfSimilarLevel(bot, LOOKS_AT);
    std::erase_if(miners, [](auto& player) { return !savedState(*player).room(); });
    if (!miners.empty())
        room = savedState(*miners.back()).room(); // they come in random order
    if (int64_t held = chooseHeldPoint(miners, random))
        return held;
    auto ids = pointsOf(room);
    if (ids.empty())
        return 0;
    int64_t id = random.oneOf(ids);
    auto point = pointAt(bot.server, id);
    bool isHeldByPlayer = point && point->holder() && !isBot(point->holder());
    return isHeldByPlayer ? 0 : id;
}

int mineAsBot(Player& bot)
{
    auto& server = bot.server;
    freeExpiredPoints(server);
    if (!isOpen(server) || areAllTeamsAway(bot))
        return proto::NOT_YET;
    int64_t id = chooseTarget(bot);
    if (!id)
        return proto::NOT_FOUND;
    auto held = heldBy(bot);
    bool isFirstTeamFree = held.empty() || pointAt(server, held[0])->lineup() != LINEUP_MINING_A;
    int error = attackAsBot(bot, id, isFirstTeamFree ? LINEUP_MINING_A : LINEUP_MINING_B);
    if (!error)
        notifyRoom(server, roomOf(id));
    return error;
}
const BotRoutine mining({.name = "mine", .from = 36, .every = 15 * MINUTE, .act = mineAsBot, .atMost = 60});

/// Frees points with times from a wrong clock: held from the future on, or protected for more than a day.
void freeMistimedPoints(Server& server)
{
    int64_t now = server.now();
    eraseIf(*server.state.change<save::Mines>().mutable_points(),
            [now](auto& point) { return point.second.since() > now || point.second.until() > now + vz::DAY; });
}

Feature feature(FUNCTION_MINE_NORMAL, [] {
    onClockCorrected(freeMistimedPoints);
    registerTimeFields<save::Miner>({"energy_time"});
    registerTimeFields<save::Miner>({"switch_from"},
                                    [](int64_t now) { return now + setting("MINING_SWITCH_INTERVAL"); });
    at(Moment::SignedIn, updateViewIfThere);
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::MiningQueryReq>(enter);
    on<msg::MiningQuitReq>(leave);
    on<msg::MiningRoomSwitchReq>(switchRoom);
    on<msg::MiningEnergyQueryReq>(queryEnergy);
    on<msg::MineralDetailQueryReq>(queryPoint);
    on<msg::MineralAttackReq>(attack);
    on<msg::MineralOccupyReq>(occupy);
    on<msg::MineralAbandonReq>(abandon);
    on<msg::NewMineralDefanceReportQueryReq>(queryReports);
    on<msg::MiningLadderQueryReq>(queryRanking);
});

}

bool isGuarding(Player& player, const google::protobuf::RepeatedField<int64_t>& units, int64_t lineup)
{
    return std::ranges::any_of(heldBy(player), [&](int64_t id) {
        int64_t other = pointAt(player.server, id)->lineup();
        auto& team = lineupOf(player, other).units();
        return other != lineup &&
               std::ranges::any_of(units, [&](int64_t hero) { return hero && vz::contains(team, hero); });
    });
}

}
