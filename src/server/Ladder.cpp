#include "server/Ladder.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/models/logic/constants.h"
#include "app/rules/ladder.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/dev.pb.h"
#include "server/Feature.h"
#include "server/FightServer.h"
#include "server/Server.h"
#include "server/attempt.h"
#include "server/changes.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "server/keepNewest.h"
#include "server/lineup.h"
#include "server/mail.h"
#include "server/paid.h"
#include "server/rankings.h"
#include "server/refusals.h"
#include "server/days.h"
#include "table/contests.pb.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/bits.h"

namespace server {

namespace {

constexpr double BOT_DELAY = 3;        // seconds until a bot becomes the opponent
constexpr int64_t WON = 25, LOST = 15; // points

double now()
{
    return vz::Clock::get().now();
}

save::Ladder& ownState(Player& player)
{
    return player.state.change<save::Ladder>();
}

/// From 1 for Monday to 7 for Sunday.
int weekday(const vz::Date& date)
{
    return date.week ? date.week : 7;
}

/// Developers may try it out at any hour.
bool isOpen(Server& server)
{
    auto date = vz::localDate(server.now());
    return server.options().isDevelopment ||
           ladder::seasonAt(ladder::fightWindows(), weekday(date), date.secondsOfDay()).isOpen;
}

int64_t pointsIn(Player& who, int64_t monday)
{
    auto& own = who.state.get<save::Ladder>();
    return own.season() == monday || !own.season() ? own.points() : 0;
}
const Measure points("ladder", pointsIn, thisWeek);
/// Each day's ranking by points, for the daily prize.
const Measure daily(
    "ladder day", [](Player& who, int64_t day) { return pointsIn(who, mondayOf(day)); }, thisDay);

/// The grade for so many points. The highest grade also needs a rank; 0 means that the player has none.
int64_t gradeOf(int64_t points, int64_t rank)
{
    int64_t grade = 1;
    for (auto& row : tables().getTable<table::RealtimeInfo>())
        if (points >= row.score() && (!row.need_rank() || (rank && rank <= row.need_rank())))
            grade = std::max(grade, row.entry());
    return grade;
}
int64_t gradeOf(Player& player)
{
    int64_t own = ownState(player).points(), least = gradeOf(own, 0);
    return gradeOf(own, 1) == least ? least : gradeOf(own, rankOf(player, points)); // a rank takes long to find
}

/// Points for a win, more for several in a row; a defeat costs less than a win brings.
struct Change
{
    int64_t points, bonus;
};
Change countFight(save::Ladder& own, bool isWin)
{
    constexpr int64_t FOR_ROW = 5, ROW_FROM = 3;
    int64_t before = own.points();
    own.set_fights(own.fights() + 1);
    own.set_is_idle(false);
    own.set_wins_in_row(isWin ? own.wins_in_row() + 1 : 0);
    if (isWin) {
        own.set_wins(own.wins() + 1);
        own.set_wins_today(own.wins_today() + 1);
    }
    int64_t bonus = own.wins_in_row() >= ROW_FROM ? FOR_ROW : 0;
    own.set_points(std::max<int64_t>(0, before + (isWin ? WON + bonus : -LOST)));
    return {own.points() - before - bonus, bonus};
}

/// Gives the prizes of each grade that the player reaches for the first time.
void givePrizesForNewGrades(Player& player)
{
    constexpr int64_t MAIL = 31;
    auto& own = ownState(player);
    int64_t grade = gradeOf(player);
    for (int64_t next = std::max<int64_t>(1, own.best_grade()) + 1; next <= grade; next++)
        if (auto row = tables().row<table::RealtimeInfo>(next))
            sendMail(player, {.entry = MAIL,
                              .arguments = {text(row->name())},
                              .prizes = roll(player.server, row->grade_award(), player.level())});
    own.set_best_grade(std::max(own.best_grade(), grade));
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

Ladder::Ladder(Server& server, std::string host)
    : server_(server), fights_(std::make_unique<FightServer>(server.acceptor, std::move(host)))
{}

Ladder::~Ladder() = default;

void Ladder::queueForMatch(Player& player, int64_t test)
{
    giveUp(player);
    matchQueue_.push_back({player.info().id(), now(), test});
}

bool Ladder::giveUp(Player& player)
{
    return std::erase_if(matchQueue_, [&](auto& seeker) { return seeker.id == player.info().id(); }) > 0;
}

void Ladder::repeatResult(Player& player)
{
    auto found = latest_.find(player.info().id());
    if (found != latest_.end() && found->second.result)
        player.send(*found->second.result);
}

/// Sends the player to the opponent who is waiting already, if the connection broke before the invitation came.
bool Ladder::inviteAgain(Player& player)
{
    auto latest = latest_.find(player.info().id());
    if (latest == latest_.end() || !fights_->isWaitingFor(latest->first, latest->second.invitation.id()))
        return false;
    player.send(latest->second.invitation);
    return true;
}

void Ladder::step()
{
    fights_->step();
    std::erase_if(matchQueue_, [&](auto& seeker) { // players who have disconnected
        auto player = server_.player(seeker.id);
        return !player || player->connection.expired() || inviteAgain(*player);
    });
    if (matchQueue_.empty())
        return;
    // Whoever has waited longest comes first.
    auto seeker = matchQueue_.front();
    auto other = std::ranges::find(matchQueue_.begin() + 1, matchQueue_.end(), seeker.test, &QueuedPlayer::test);
    bool isBot = other == matchQueue_.end();
    if (isBot && now() < seeker.since + BOT_DELAY)
        return;
    std::vector players{server_.player(seeker.id)};
    if (!isBot) {
        players.push_back(server_.player(other->id));
        matchQueue_.erase(other);
    }
    matchQueue_.erase(matchQueue_.begin());
    auto meet = [&]() -> int {
        auto opponents = isBot ? server_.bots.similarBots(*players[0], 1) : std::vector{players[1]};
        if (opponents.empty())
            return proto::NOT_FOUND;
        return match(*players[0], *opponents[0], isBot, seeker.test), 0;
    };
    if (attempt("the ladder", seeker.id, meet) != proto::OK)
        for (auto& player : players)
            player->send(msg::RealtimeMatchingNotify());
}

/// How a fighter is named in the lists of battles.
static msg::RealtimeFighter fighterOf(Player& player)
{
    msg::RealtimeFighter fighter;
    fillPlayerInfo(fighter, player.info());
    fighter.set_grade(gradeOf(player));
    return fighter;
}

void Ladder::match(Player& player, Player& opponent, bool isBot, int64_t test)
{
    constexpr int MAX_SECONDS = 120;
    auto option = fightAgainst(player, FIGHT_TYPE_RT, LINEUP_TYPE_MAIN, {}).options(0);
    option.set_fight_env(logic::FIGHT_ENV_RT);
    option.set_max_tick(MAX_SECONDS * logic::LOGIC_FPS);

    std::vector<FightServer::Fighter> fighters;
    int64_t number = ++last_;
    auto join = [&](Player& who, Player& against) {
        int64_t id = who.info().id(), other = isBot ? 0 : against.info().id();
        msg::RealtimeProgress battle;
        *battle.add_fighters() = fighterOf(who);
        *battle.add_fighters() = fighterOf(against);
        auto fight = fightBetween(who, against, option);
        fighters.push_back(
            {.id = id, .district = who.info().district(), .fight = fight, .end = [=, this](auto& result) {
                 sendResult(id, number, end(id, other, battle, fight, result));
             }});
    };
    join(player, opponent);
    if (!isBot)
        join(opponent, player);

    if (test) {
        for (auto& fighter : fighters) {
            msg::RtfMatchNotify notice;
            *notice.mutable_arg() = fighter.fight;
            if (auto who = server_.player(fighter.id))
                who->send(notice);
        }
        return;
    }
    auto ticket = fights_->open(fighters);
    for (size_t seat = 0; seat < fighters.size(); seat++) {
        auto& fighter = fighters[seat];
        msg::RealtimeMatchingNotify notice;
        notice.set_success(ticket.has_value());
        if (ticket) {
            *notice.mutable_arg() = fighter.fight;
            notice.set_id(ticket->id);
            notice.set_addr(fights_->address());
            notice.set_passwd(ticket->passwords[seat]);
            latest_[fighter.id] = {number, notice};
        }
        if (auto who = server_.player(fighter.id))
            who->send(notice);
    }
}

/// Keeps the newest battles, in the order in which they were fought.
static void saveBattle(State& state, const msg::RealtimeProgress& battle)
{
    constexpr int MAXIMUM = 20;
    auto& battles = *state.change<msg::RealtimeProgressRes>().mutable_progs();
    *battles.Add() = battle;
    keepNewest(battles, MAXIMUM);
}

/// All players can watch the battles of the highest grade that anybody has reached.
static void saveIfTopGrade(Server& server, const msg::RealtimeProgress& battle)
{
    auto first = bestValues(server, points, 1);
    int64_t highest = first.empty() ? 1 : gradeOf(first[0].value, 1);
    if (std::ranges::any_of(battle.fighters(), [&](auto& fighter) { return fighter.grade() >= highest; }))
        saveBattle(server.state, battle);
}

/// Not sent to a player who is already in the next fight: the client would take it for the end of that one.
void Ladder::sendResult(int64_t id, int64_t number, const msg::RealtimeFinishNotify& result)
{
    auto player = server_.player(id);
    auto& latest = latest_[id];
    if (!player || latest.number != number)
        return;
    latest = {.number = number, .result = result}; // without the invitation, which is large
    player->send(result);
}

msg::RealtimeFinishNotify Ladder::end(int64_t id, int64_t opponent, msg::RealtimeProgress battle,
                                      const msg::FightArg& fight, msg::FightResult result)
{
    auto player = server_.player(id);
    if (!player)
        return {};
    auto other = opponent ? server_.player(opponent) : nullptr;
    bool isWin = result.result() == FIGHT_WIN;
    battle.set_is_win(isWin);
    battle.set_time(server_.now());
    saveBattle(player->state, battle);
    if (id > opponent) // both sides report the same battle
        saveIfTopGrade(server_, battle);
    Results waves;
    *waves.Add() = std::move(result);
    keepReport(server_, fight, waves);
    msg::RealtimeFinishNotify notice;
    *notice.mutable_result() = waves[0];
    server_.change(*player, [&] {
        auto change = countFight(ownState(*player), isWin);
        auto& point = *notice.add_points();
        point.set_point(ownState(*player).points());
        point.set_point_change(change.points);
        point.set_win_streak_point(change.bonus);
        point.set_grade(gradeOf(*player));
        givePrizesForNewGrades(*player);
        return 0;
    });
    auto& point = *notice.add_points();
    auto own = latest_.find(id), others = latest_.find(opponent);
    bool isCounted = own != latest_.end() && others != latest_.end() && others->second.number == own->second.number &&
                     others->second.result;
    if (isCounted) { // the opponent's own result came first
        point = others->second.result->points(0);
        return notice;
    }
    auto after = other ? other->state.get<save::Ladder>() : save::Ladder();
    auto change = other ? countFight(after, !isWin) : Change{isWin ? -LOST : WON, 0};
    point.set_point(other ? after.points() : notice.points(0).point());
    point.set_point_change(change.points);
    point.set_win_streak_point(change.bonus);
    point.set_grade(other ? gradeOf(*other) : notice.points(0).grade());
    return notice;
}

namespace {

int beginMatching(Player& player, const msg::RealtimeMatchingReq&, msg::RealtimeMatchingRes&)
{
    if (!isOpen(player.server))
        return CLOSED_NOW;
    player.server.ladder.queueForMatch(player);
    return 0;
}

int beginTest(Player& player, const msg::RtfCreateReq& request, msg::RtfCreateRes&)
{
    if (!player.server.options().isDevelopment || request.id() <= 0)
        return proto::NOT_FOUND;
    player.server.ladder.queueForMatch(player, request.id());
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

/// Bots fight each other in the same hours as players, some bouts in an evening.
int fightAsBot(Player& bot)
{
    constexpr int FIGHTS = 5;
    if (!isOpen(bot.server))
        return proto::NOT_YET;
    for (auto& rival : bot.server.bots.similarPlayers(bot, FIGHTS)) {
        bool isWin = wouldWin(bot, *rival);
        countFight(ownState(bot), isWin);
        countFight(ownState(*rival), !isWin);
        msg::RealtimeProgress battle;
        *battle.add_fighters() = fighterOf(bot);
        *battle.add_fighters() = fighterOf(*rival);
        battle.set_is_win(isWin);
        battle.set_time(bot.server.now());
        saveIfTopGrade(bot.server, battle);
    }
    return 0;
}

int queryRanking(Player& player, const msg::RealtimeLadderReq& request, msg::RealtimeLadderRes& reply)
{
    constexpr int64_t THIS_SEASON = 1;
    int64_t monday = mondayOf(player.server.now());
    Ranking ranking(points, request.catalog() == THIS_SEASON ? monday : dayAfter(monday, -7));
    auto tell = [&](Player& who, int64_t rank, int64_t value) {
        auto& row = *reply.add_players();
        row.set_guid(who.info().guid());
        fillPlayerInfo(row, who.info());
        row.set_point(value);
        row.set_grade(gradeOf(value, rank));
        row.set_rank(rank);
        row.set_ability(who.info().ability());
    };
    int64_t rank = 0;
    for (auto& [who, value] : best(player.server, ranking))
        tell(*who, ++rank, value);
    if (auto own = placeOf(player, ranking); own.rank > rank)
        tell(player, own.rank, own.value);
    return 0;
}

int queryState(Player& player, const msg::RealtimeQueryInfoReq&, msg::RealtimeQueryInfoRes& reply)
{
    auto& own = ownState(player);
    int64_t rank = rankOf(player, points);
    if (rank && (!own.highest_rank() || rank < own.highest_rank()))
        own.set_highest_rank(rank);
    *reply.mutable_progs() = player.state.get<msg::RealtimeProgressRes>().progs();
    reply.set_point(own.points());
    reply.set_grade(gradeOf(own.points(), rank));
    reply.set_daily_win_times(own.wins_today());
    reply.set_daily_win_award(own.boxes());
    reply.set_rank(rank);
    reply.set_highest_rank(own.highest_rank());
    reply.set_fight_times(own.fights());
    reply.set_win_times(own.wins());
    return 0;
}

int queryBattles(Player& player, const msg::RealtimeProgressReq& request, msg::RealtimeProgressRes& reply)
{
    constexpr int64_t OWN = 2;
    reply = (request.catalog() == OWN ? player.state : player.server.state).change<msg::RealtimeProgressRes>();
    return 0;
}

/// Each box asks for one win more than the last.
int openBox(Player& player, const msg::RealtimeDailyAwardReq& request, msg::RealtimeDailyAwardRes& reply)
{
    auto& own = ownState(player);
    auto claimed = own.boxes();
    auto box = tables().row<table::RealtimeWinAward>(request.entry());
    if (!box)
        return proto::NOT_FOUND;
    if (own.wins_today() < box->idx())
        return proto::NOT_YET;
    if (vz::hasBit(claimed, box->idx()))
        return proto::ALREADY_DONE;
    own.set_boxes(vz::withBit(claimed, box->idx()));
    auto prizes = roll(player.server, box->drop(), player.level());
    player.give(prizes);
    *reply.mutable_prizes() = prizes;
    return 0;
}

/// Players who won on their last day get what their grade earned then.
void endDay(Player& player)
{
    constexpr int64_t MAIL = 32;
    auto& own = ownState(player);
    int64_t rank = own.wins_today() ? rankOf(player, {daily, lastDayOf(player)}) : 0;
    auto grade = own.wins_today() ? tables().row<table::RealtimeInfo>(gradeOf(own.points(), rank)) : nullptr;
    if (grade && markPaid(player, MAIL, lastDayOf(player)))
        sendMail(player, {.entry = MAIL,
                          .arguments = {text(grade->name())},
                          .prizes = roll(player.server, grade->daily_award(), player.level())});
    own.set_wins_today(0);
    own.set_boxes(0);
}

/// Pays the prize for the rank, and begins the new season: with the more points, the better the player was. They alone
/// earn no prize.
void endSeason(Player& player)
{
    constexpr int64_t MAIL = 22;
    auto& own = ownState(player);
    int64_t rank = rankOf(player, {points, own.season()});
    int64_t drop = dropOfRank(tables().getVariable("REALTIME_RANK_AWARD").pairs(), rank);
    if (rank && drop && !own.is_idle() && !isBot(player) && markPaid(player, MAIL, own.season()))
        sendMail(
            player,
            {.entry = MAIL, .arguments = {std::to_string(rank)}, .prizes = roll(player.server, drop, player.level())});
    auto grade = own.points() ? tables().row<table::RealtimeInfo>(gradeOf(own.points(), rank)) : nullptr;
    own.set_last_points(own.points());
    own.set_points(grade ? grade->next_score() : 0);
    own.set_is_idle(true);
    own.set_season(dayAfter(own.season(), 7));
}

/// Players who were away for longer may have missed several seasons.
void beginDay(Player& player)
{
    auto& own = ownState(player);
    if (!isBot(player))
        endDay(player);
    int64_t monday = mondayOf(player.server.now());
    if (!own.season() || own.season() > monday) // from a wrong clock
        own.set_season(monday);
    while (own.season() < monday)
        endSeason(player);
}

/// The red dot is on when one of today's boxes has been won, or can be won now.
void updateRedDots(Player& player)
{
    auto& own = player.state.get<save::Ladder>();
    bool canWin = isOpen(player.server);
    bool waits = std::ranges::any_of(tables().getTable<table::RealtimeWinAward>(), [&](auto& box) {
        return !vz::hasBit(own.boxes(), box.idx()) && (canWin || own.wins_today() >= box.idx());
    });
    setRedDot(player.state, proto::CROSS_RED_POINT_CHANGED, proto::RED_LADDER, waits);
}

const BotRoutine sparring(
    {.name = "ladder", .from = 28, .every = 5 * MINUTE, .act = fightAsBot, .beginDay = beginDay, .atMost = 288});

Feature feature(FUNCTION_LADDER_PVP, [] {
    on<msg::RealtimeLadderReq>(queryRanking);
    on<msg::RealtimeQueryInfoReq>(queryState);
    on<msg::RealtimeProgressReq>(queryBattles);
    on<msg::RealtimeDailyAwardReq>(openBox);
    on<msg::RealtimeMatchingReq>(beginMatching);
    on<msg::RealtimeMatchingCancelReq>(cancelMatching);
    on<msg::RtfCreateReq>(beginTest);
    on<msg::RealtimeFinishQueryReq>(repeatResult);
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
});

}

}
