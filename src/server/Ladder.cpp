#include "server/Ladder.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/fights.h"
#include "app/manager/protocol.h"
#include "app/models/logic/constants.h"
#include "message/dev.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/fights.h"
#include "server/lineups.h"
#include "table/contests.pb.h"
#include "vz/Clock.h"
#include "vz/bits.h"

namespace server {

namespace {

constexpr double PATIENCE = 3; // seconds until a resident steps in

double now()
{
    return vz::Clock::get().now();
}

save::Ladder& standing(Player& player)
{
    return player.state.get<save::Ladder>();
}

msg::FightArg fightBetween(Player& player, Player& opponent, const msg::Option& option)
{
    msg::FightArg fight;
    fight.set_fight_type(FIGHT_TYPE_RT);
    for (auto [team, of] : {std::pair(fight.add_attackers(), &player), std::pair(fight.add_defenders(), &opponent)}) {
        *team->mutable_team_info() = teamOf(*of, LINEUP_TYPE_MAIN);
        team->mutable_team_info()->set_source(logic::TEAM_SOURCE_SPECIFY);
    }
    *fight.add_options() = option;
    return fight;
}

}

int64_t ladderGrade(int64_t points)
{
    int64_t grade = 1;
    for (auto& row : app.configUtils->getTable<table::RealtimeInfo>())
        if (points >= row.score() && row.need_rank() == 0)
            grade = std::max(grade, row.entry());
    return grade;
}

Ladder::Ladder(Server& server) : server_(server), fights_(server.random) {}

void Ladder::seek(Player& player, int64_t test)
{
    giveUp(player);
    seekers_.push_back({player.info().id(), now(), test});
}

bool Ladder::giveUp(Player& player)
{
    return std::erase_if(seekers_, [&](auto& seeker) { return seeker.id == player.info().id(); }) > 0;
}

void Ladder::repeatResult(Player& player)
{
    auto found = results_.find(player.info().id());
    if (found != results_.end())
        player.tell(found->second);
}

void Ladder::step()
{
    fights_.step();
    if (seekers_.empty())
        return;
    // Who has waited longest comes first.
    auto seeker = seekers_.front();
    auto other = std::ranges::find(seekers_.begin() + 1, seekers_.end(), seeker.test, &Seeker::test);
    bool isResident = other == seekers_.end();
    if (isResident && now() < seeker.since + PATIENCE)
        return;
    auto player = server_.player(seeker.id);
    std::vector<std::shared_ptr<Player>> opponents;
    if (player)
        opponents = isResident ? server_.residents.someNear(*player, 1) : std::vector{server_.player(other->id)};
    if (!isResident)
        seekers_.erase(other);
    seekers_.erase(seekers_.begin());
    if (!opponents.empty() && opponents.front())
        match(*player, *opponents.front(), isResident, seeker.test);
}

/// How a fighter is named in the lists of battles.
static msg::RealtimeFighter fighterOf(Player& player)
{
    msg::RealtimeFighter fighter;
    fighter.set_name(player.info().nickname());
    fighter.set_level(player.level());
    fighter.set_avatar(player.info().avatar());
    fighter.set_frame(player.info().frame());
    fighter.set_grade(ladderGrade(standing(player).points()));
    return fighter;
}

void Ladder::match(Player& player, Player& opponent, bool isResident, int64_t test)
{
    constexpr int MOST_SECONDS = 120;
    auto option = fightAgainst(player, FIGHT_TYPE_RT, LINEUP_TYPE_MAIN, {}).options(0);
    option.set_fight_env(logic::FIGHT_ENV_RT);
    option.set_max_tick(MOST_SECONDS * logic::LOGIC_FPS);

    std::vector<FightServer::Fighter> fighters;
    auto join = [&](Player& who, Player& against) {
        int64_t id = who.info().id(), other = isResident ? 0 : against.info().id();
        msg::RealtimeProgress battle;
        *battle.add_fighters() = fighterOf(who);
        *battle.add_fighters() = fighterOf(against);
        auto fight = fightBetween(who, against, option);
        fighters.push_back(
            {.id = id,
             .district = who.info().district(),
             .fight = fight,
             .end = [this, id, other, battle, fight](auto& result) { end(id, other, battle, fight, result); }});
    };
    join(player, opponent);
    if (!isResident)
        join(opponent, player);

    if (test) {
        for (auto& fighter : fighters) {
            msg::RtfMatchNotify notice;
            *notice.mutable_arg() = fighter.fight;
            if (auto who = server_.player(fighter.id))
                who->tell(notice);
        }
        return;
    }
    auto ticket = fights_.open(fighters);
    for (auto& fighter : fighters) {
        msg::RealtimeMatchingNotify notice;
        notice.set_success(ticket.has_value());
        if (ticket) {
            results_.erase(fighter.id);
            *notice.mutable_arg() = fighter.fight;
            notice.set_id(ticket->id);
            notice.set_addr(fights_.address());
            notice.set_passwd(ticket->password);
        }
        if (auto who = server_.player(fighter.id))
            who->tell(notice);
    }
}

/// The newest last.
static void keep(State& state, const msg::RealtimeProgress& battle)
{
    constexpr int MOST = 20;
    auto& battles = *state.get<msg::RealtimeProgressRes>().mutable_progs();
    *battles.Add() = battle;
    if (battles.size() > MOST)
        battles.erase(battles.begin());
}

/// Points for a win, more for several in a row; a defeat costs less than a win brings.
void Ladder::end(int64_t id, int64_t opponent, msg::RealtimeProgress battle, const msg::FightArg& fight,
                 msg::FightResult result)
{
    constexpr int64_t WON = 25, LOST = 15, FOR_ROW = 5, ROW_FROM = 3;
    auto player = server_.player(id);
    if (!player)
        return;
    auto other = opponent ? server_.player(opponent) : nullptr;
    bool isWin = result.result() == FIGHT_WIN;
    battle.set_is_win(isWin);
    battle.set_time(server_.now());
    keep(player->state, battle);
    keep(server_.state, battle);
    Results waves;
    *waves.Add() = std::move(result);
    keepReport(server_, fight, waves);
    msg::RealtimeFinishNotify notice;
    *notice.mutable_result() = waves[0];
    server_.change(*player, [&] {
        auto& own = standing(*player);
        int64_t before = own.points();
        own.set_fights(own.fights() + 1);
        own.set_wins_in_row(isWin ? own.wins_in_row() + 1 : 0);
        if (isWin) {
            own.set_wins(own.wins() + 1);
            own.set_wins_today(own.wins_today() + 1);
        }
        int64_t bonus = own.wins_in_row() >= ROW_FROM ? FOR_ROW : 0;
        own.set_points(std::max<int64_t>(0, before + (isWin ? WON + bonus : -LOST)));
        auto& point = *notice.add_points();
        point.set_point(own.points());
        point.set_point_change(own.points() - before - bonus);
        point.set_win_streak_point(bonus);
        point.set_grade(ladderGrade(own.points()));
        return 0;
    });
    auto& point = *notice.add_points();
    int64_t points = other ? standing(*other).points() : notice.points(0).point();
    point.set_point(points);
    point.set_point_change(isWin ? -LOST : WON);
    point.set_grade(ladderGrade(points));
    results_[id] = notice;
    player->tell(notice);
}

namespace {

int beginMatching(Player& player, const msg::RealtimeMatchingReq&, msg::RealtimeMatchingRes&)
{
    player.server.ladder.seek(player);
    return 0;
}

int beginTest(Player& player, const msg::RtfCreateReq& request, msg::RtfCreateRes&)
{
    if (!player.server.options().isDevelopment || request.id() <= 0)
        return proto::NOT_FOUND;
    player.server.ladder.seek(player, request.id());
    return 0;
}

int cancelMatching(Player& player, const msg::RealtimeMatchingCancelReq&, msg::RealtimeMatchingCancelRes& reply)
{
    reply.set_fail(!player.server.ladder.giveUp(player));
    return 0;
}

void repeatResult(Player& player, const msg::RealtimeFinishQueryReq&)
{
    player.server.ladder.repeatResult(player);
}

// --- seasons

using Points = int64_t (save::Ladder::*)() const;

/// Everybody who has points, the best first.
std::vector<std::shared_ptr<Player>> ranking(Server& server, Points points)
{
    std::vector<std::shared_ptr<Player>> players;
    for (auto& [account, player] : server.players())
        if ((standing(*player).*points)() > 0)
            players.push_back(player);
    std::ranges::stable_sort(players, std::greater(), [points](auto& player) { return (standing(*player).*points)(); });
    return players;
}

int tellRanking(Player& player, const msg::RealtimeLadderReq& request, msg::RealtimeLadderRes& reply)
{
    constexpr int64_t THIS_SEASON = 1;
    constexpr size_t SHOWN = 100;
    Points points = request.catalog() == THIS_SEASON ? &save::Ladder::points : &save::Ladder::last_points;
    auto players = ranking(player.server, points);
    for (size_t i = 0; i < std::min(players.size(), SHOWN); i++) {
        auto& other = *players[i];
        auto& row = *reply.add_players();
        row.set_guid(other.info().guid());
        row.set_level(other.level());
        row.set_nickname(other.info().nickname());
        row.set_avatar(other.info().avatar());
        row.set_frame(other.info().frame());
        row.set_point((standing(other).*points)());
        row.set_grade(ladderGrade(row.point()));
        row.set_rank(static_cast<int64_t>(i) + 1);
        row.set_ability(other.info().ability());
    }
    return 0;
}

int tellStanding(Player& player, const msg::RealtimeQueryInfoReq&, msg::RealtimeQueryInfoRes& reply)
{
    auto& own = standing(player);
    auto players = ranking(player.server, &save::Ladder::points);
    auto place = std::ranges::find_if(players, [&](auto& other) { return other.get() == &player; });
    int64_t rank = place == players.end() ? 0 : place - players.begin() + 1;
    if (rank && (!own.highest_rank() || rank < own.highest_rank()))
        own.set_highest_rank(rank);
    *reply.mutable_progs() = player.state.get<msg::RealtimeProgressRes>().progs();
    reply.set_point(own.points());
    reply.set_grade(ladderGrade(own.points()));
    reply.set_daily_win_times(own.wins_today());
    reply.set_daily_win_award(own.boxes());
    reply.set_rank(rank);
    reply.set_highest_rank(own.highest_rank());
    reply.set_fight_times(own.fights());
    reply.set_win_times(own.wins());
    return 0;
}

int tellBattles(Player& player, const msg::RealtimeProgressReq& request, msg::RealtimeProgressRes& reply)
{
    constexpr int64_t OWN = 2;
    reply = (request.catalog() == OWN ? player.state : player.server.state).get<msg::RealtimeProgressRes>();
    return 0;
}

/// Each box asks for one win more than the last.
int openBox(Player& player, const msg::RealtimeDailyAwardReq& request, msg::RealtimeDailyAwardRes& reply)
{
    auto& own = standing(player);
    auto claimed = own.boxes();
    for (auto& box : app.configUtils->getTable<table::RealtimeWinAward>()) {
        if (box.entry() != request.entry())
            continue;
        if (own.wins_today() < box.idx())
            return proto::NOT_YET;
        if (vz::hasBit(claimed, box.idx()))
            return proto::ALREADY_DONE;
        own.set_boxes(vz::withBit(claimed, box.idx()));
        auto prizes = roll(player.server, box.drop(), player.level());
        player.give(prizes);
        *reply.mutable_prizes() = prizes;
        return 0;
    }
    return proto::NOT_FOUND;
}

/// On Monday a season begins; the better a player was, the higher he starts.
void beginDay(Player& player)
{
    auto& own = standing(player);
    own.set_wins_today(0);
    own.set_boxes(0);
    if (app.timeUtils.getTodayWeekNum() != 1)
        return;
    own.set_last_points(own.points());
    for (auto& row : app.configUtils->getTable<table::RealtimeInfo>())
        if (row.entry() == ladderGrade(own.last_points()))
            own.set_points(row.next_score());
}

Feature feature([] {
    on<msg::RealtimeLadderReq>(tellRanking);
    on<msg::RealtimeQueryInfoReq>(tellStanding);
    on<msg::RealtimeProgressReq>(tellBattles);
    on<msg::RealtimeDailyAwardReq>(openBox);
    on<msg::RealtimeMatchingReq>(beginMatching);
    on<msg::RealtimeMatchingCancelReq>(cancelMatching);
    on<msg::RtfCreateReq>(beginTest);
    on<msg::RealtimeFinishQueryReq>(repeatResult);
    at(Moment::NewDay, beginDay);
});

}

}
