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
#include "server/days.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "server/keepNewest.h"
#include "server/lineup.h"
#include "server/mail.h"
#include "server/paid.h"
#include "server/rankings.h"
#include "server/refusals.h"
#include "table/contests.pb.h"
#include "vz/Clock.h"
#include "vz/bits.h"

namespace server {

namespace {

constexpr double BOT_DELAY = 3;                      // seconds until a bot becomes the opponent
constexpr int64_t WIN_POINTS = 25, LOSS_POINTS = 15; // what a fight brings and costs
constexpr int64_t UNRANKED = 0, FIRST_RANK = 1;
constexpr int64_t LOWEST_GRADE = 1;

double now()
{
    return vz::Clock::get().now();
}

save::Ladder& ownState(Player& player)
{
    return player.state.change<save::Ladder>();
}

/// Developers may try it out at any hour.
bool isOpen(Server& server)
{
    return server.options().isDevelopment || ladder::seasonAt(server.now()).isOpen;
}

/// The player's points in the season that began on that Monday.
int64_t pointsIn(Player& who, int64_t monday)
{
    auto& own = who.state.get<save::Ladder>();
    bool isFirstSeason = !own.season(); // its Monday isn't noted yet
    return own.season() == monday || isFirstSeason ? own.points() : 0;
}
const Measure seasonRanking("ladder", pointsIn, thisWeek);
/// The same ranking at the end of each day, for the daily prize.
const Measure dailyRanking(
    "ladder day", [](Player& who, int64_t day) { return pointsIn(who, mondayOf(day)); }, thisDay);

/// The grade for these points. The highest one also needs one of the best ranks.
int64_t gradeOf(int64_t points, int64_t rank)
{
    int64_t grade = LOWEST_GRADE;
    for (auto& row : tables().getTable<table::RealtimeInfo>())
        if (points >= row.score() && (!row.need_rank() || (rank && rank <= row.need_rank())))
            grade = std::max(grade, row.entry());
    return grade;
}
int64_t gradeOf(Player& player)
{
    int64_t points = ownState(player).points();
    bool needsRank = gradeOf(points, FIRST_RANK) != gradeOf(points, UNRANKED);
    return gradeOf(points, needsRank ? rankOf(player, seasonRanking) : UNRANKED); // a rank takes long to find
}

struct PointChange
{
    int64_t points; // without the bonus
    int64_t bonus;  // for several wins in a row
};
/// Counts a fight for one of its players. Returns how the points have changed.
PointChange countFight(save::Ladder& own, bool isWin)
{
    constexpr int64_t ROW_BONUS = 5, ROW_LENGTH = 3; // from the third win on
    int64_t before = own.points();
    own.set_fights(own.fights() + 1);
    own.set_is_idle(false); // so the player can get a prize at the end of this season
    own.set_wins_in_row(isWin ? own.wins_in_row() + 1 : 0);
    if (isWin) {
        own.set_wins(own.wins() + 1);
        own.set_wins_today(own.wins_today() + 1);
    }
    int64_t bonus = own.wins_in_row() >= ROW_LENGTH ? ROW_BONUS : 0;
    own.set_points(std::max<int64_t>(0, before + (isWin ? WIN_POINTS + bonus : -LOSS_POINTS)));
    return {own.points() - before - bonus, bonus};
}

/// Gives the prizes of each grade that the player reaches for the first time.
void givePrizesForNewGrades(Player& player)
{
    constexpr int64_t MAIL = 31;
    auto& own = ownState(player);
    int64_t grade = gradeOf(player);
    for (int64_t next = std::max(LOWEST_GRADE, own.best_grade()) + 1; next <= grade; next++)
        if (auto row = tables().row<table::RealtimeInfo>(next))
            sendMail(player, {.entry = MAIL,
                              .arguments = {text(row->name())},
                              .prizes = roll(player.server, row->grade_award(), player.level())});
    own.set_best_grade(std::max(own.best_grade(), grade));
}

msg::Option liveFightOption(Player& player)
{
    const std::vector<int64_t> nobody{}; // this fight is only made for its options
    auto option = fightAgainst(player, FIGHT_TYPE_RT, LINEUP_TYPE_MAIN, nobody).options(0);
    option.set_fight_env(logic::FIGHT_ENV_RT);
    // When the last heroes of both sides fall at once, the attacker usually loses. Here nobody has attacked the other,
    // so more damage wins.
    option.set_flag(logic::FIGHT_FLAG_MORE_DAMAGE_WIN);
    return option;
}

msg::FightArg liveFight(Player& player, Player& opponent, const msg::Option& option)
{
    msg::FightArg fight;
    fight.set_fight_type(FIGHT_TYPE_RT);
    for (auto [team, of] : {std::pair(fight.add_attackers(), &player), std::pair(fight.add_defenders(), &opponent)}) {
        *team->mutable_team_info() = teamOf(*of, LINEUP_TYPE_MAIN);
        team->mutable_team_info()->set_source(logic::TEAM_SOURCE_SPECIFY); // clients don't ask for another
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
    giveUp(player); // the player may be in the queue already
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

/// Sends the last invitation again if its opponent is still waiting: the connection broke before it came. False when
/// the player needs a new opponent.
bool Ladder::inviteAgain(Player& player)
{
    auto latest = latest_.find(player.info().id());
    if (latest == latest_.end() || !fights_->isWaitingFor(latest->first, latest->second.invitation.id()))
        return false;
    player.send(latest->second.invitation);
    return true;
}

/// Takes the players of the next fight out of the queue: whoever has waited longest, and another player with the same
/// test number. When none has come for a while, the first one is alone and meets a bot. Empty as long as nobody can
/// fight.
std::vector<Ladder::QueuedPlayer> Ladder::takeNextPlayers()
{
    auto& queue = matchQueue_;
    if (queue.empty())
        return {};
    auto seeker = queue.front();
    auto other = std::ranges::find(queue.begin() + 1, queue.end(), seeker.test, &QueuedPlayer::test);
    bool isAlone = other == queue.end();
    if (isAlone && now() < seeker.since + BOT_DELAY)
        return {};
    std::vector taken{seeker};
    if (!isAlone) {
        taken.push_back(*other);
        queue.erase(other);
    }
    queue.erase(queue.begin());
    return taken;
}

void Ladder::step()
{
    fights_->step();
    // Whoever has gone offline, or still has an invitation, no longer seeks an opponent.
    std::erase_if(matchQueue_, [this](auto& seeker) {
        auto player = server_.player(seeker.id);
        bool isOffline = !player || player->connection.expired();
        return isOffline || inviteAgain(*player);
    });
    auto next = takeNextPlayers();
    if (next.empty())
        return;
    std::vector<std::shared_ptr<Player>> players;
    for (auto& each : next)
        players.push_back(server_.player(each.id));
    bool isAgainstBot = players.size() == 1;
    auto openFight = [&]() -> int {
        auto opponents = isAgainstBot ? server_.bots.similarBots(*players[0], 1) : std::vector{players[1]};
        if (opponents.empty())
            return proto::NOT_FOUND;
        match(*players[0], *opponents[0], isAgainstBot, next[0].test);
        return proto::OK;
    };
    // An exception is logged, and only ends this search.
    bool hasFailed = attempt("the ladder", next[0].id, openFight) != proto::OK;
    if (hasFailed)
        for (auto& player : players)
            player->send(msg::RealtimeMatchingNotify()); // not a success: the search ends
}

/// How a fighter is named in the lists of battles.
static msg::RealtimeFighter fighterOf(Player& player)
{
    msg::RealtimeFighter fighter;
    fillPlayerInfo(fighter, player.info());
    fighter.set_grade(gradeOf(player));
    return fighter;
}

static msg::RealtimeProgress battleBetween(Player& player, Player& opponent)
{
    msg::RealtimeProgress battle;
    *battle.add_fighters() = fighterOf(player);
    *battle.add_fighters() = fighterOf(opponent);
    return battle;
}

/// The developers' clients run these fights by themselves.
static void sendTestFights(Server& server, const std::vector<FightServer::Fighter>& fighters)
{
    for (auto& fighter : fighters) {
        msg::RtfMatchNotify notice;
        *notice.mutable_arg() = fighter.fight;
        if (auto player = server.player(fighter.id))
            player->send(notice);
    }
}

/// Tells a player where the fight takes place. Without a ticket, it couldn't be opened, and the search ends.
static msg::RealtimeMatchingNotify invitationTo(const std::optional<FightServer::Ticket>& ticket, size_t seat,
                                                const msg::FightArg& fight, const std::string& address)
{
    msg::RealtimeMatchingNotify notice;
    notice.set_success(ticket.has_value());
    if (ticket) {
        *notice.mutable_arg() = fight;
        notice.set_id(ticket->id);
        notice.set_addr(address);
        notice.set_passwd(ticket->passwords[seat]);
    }
    return notice;
}

/// Opens a fight between two players, or a player and a bot, and sends the players their invitations.
void Ladder::match(Player& player, Player& opponent, bool isAgainstBot, int64_t test)
{
    auto option = liveFightOption(player);
    std::vector<FightServer::Fighter> fighters;
    int64_t number = ++last_; // for `onEnd`, which is made before the fight gets its ticket
    // Each player's client shows the player as the attacker. So each gets a fight, and in the end a result, of their
    // own.
    auto addFighter = [&](Player& who, Player& against) {
        int64_t id = who.info().id(), other = isAgainstBot ? 0 : against.info().id();
        auto battle = battleBetween(who, against);
        auto fight = liveFight(who, against, option);
        auto onEnd = [=, this](const msg::FightResult& result) {
            auto notice = countResult(id, other, battle, fight, result);
            sendResult(id, number, notice);
        };
        fighters.push_back({.id = id, .district = who.info().district(), .fight = fight, .onEnd = std::move(onEnd)});
    };
    addFighter(player, opponent);
    if (!isAgainstBot)
        addFighter(opponent, player);
    if (test)
        return sendTestFights(server_, fighters);

    auto ticket = fights_->open(fighters);
    for (size_t seat = 0; seat < fighters.size(); seat++) {
        auto& fighter = fighters[seat];
        auto notice = invitationTo(ticket, seat, fighter.fight, fights_->address());
        if (ticket)
            latest_[fighter.id] = {number, notice};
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
    auto best = bestValues(server, seasonRanking, 1);
    int64_t highest = best.empty() ? LOWEST_GRADE : gradeOf(best[0].value, FIRST_RANK);
    if (std::ranges::any_of(battle.fighters(), [&](auto& fighter) { return fighter.grade() >= highest; }))
        saveBattle(server.state, battle);
}

/// Sends the result of the fight with that number. A player who is already in the next one doesn't get it: the client
/// would take it for the end of that one.
void Ladder::sendResult(int64_t id, int64_t number, const msg::RealtimeFinishNotify& result)
{
    auto player = server_.player(id);
    auto& latest = latest_[id];
    if (!player || latest.number != number)
        return;
    latest = {.number = number, .result = result}; // without the invitation, which is large
    player->send(result);
}

static msg::RealtimePointRecord pointRecord(int64_t points, const PointChange& change, int64_t grade)
{
    msg::RealtimePointRecord record;
    record.set_point(points);
    record.set_point_change(change.points);
    record.set_win_streak_point(change.bonus);
    record.set_grade(grade);
    return record;
}

/// The result that the opponent has got for the same fight. Null when it hasn't been made yet.
template<class Fights>
static const msg::RealtimeFinishNotify* resultOfOpponent(const Fights& latest, int64_t id, int64_t opponent)
{
    auto own = latest.find(id), others = latest.find(opponent);
    bool isSameFight = own != latest.end() && others != latest.end() && own->second.number == others->second.number;
    return isSameFight && others->second.result ? &*others->second.result : nullptr;
}

/// The opponent's points after a fight that has just been counted for the player. `own` are the player's points.
msg::RealtimePointRecord Ladder::pointsOfOpponent(int64_t id, int64_t opponent, bool isWin,
                                                  const msg::RealtimePointRecord& own) const
{
    if (auto counted = resultOfOpponent(latest_, id, opponent))
        return counted->points(0);
    auto who = opponent ? server_.player(opponent) : nullptr;
    if (!who) // a bot, which is shown with the player's own points
        return pointRecord(own.point(), {isWin ? -LOSS_POINTS : WIN_POINTS, 0}, own.grade());
    auto after = who->state.get<save::Ladder>(); // a copy: the fight is counted for the opponent in a moment
    auto change = countFight(after, !isWin);
    return pointRecord(after.points(), change, gradeOf(*who));
}

/// Saves the battle and its report, counts the player's points, gives the prizes for new grades, and returns the result
/// for the client. It is called once for each player of a fight. `opponent` is 0 for a bot.
msg::RealtimeFinishNotify Ladder::countResult(int64_t id, int64_t opponent, msg::RealtimeProgress battle,
                                              const msg::FightArg& fight, msg::FightResult result)
{
    auto player = server_.player(id);
    if (!player)
        return {};
    bool isWin = result.result() == FIGHT_WIN;
    battle.set_is_win(isWin);
    battle.set_time(server_.now());
    saveBattle(player->state, battle);
    if (id > opponent) // only in one of the two calls, so that players don't see the battle twice in the list
        saveIfTopGrade(server_, battle);
    Results waves;
    *waves.Add() = std::move(result);
    keepReport(server_, fight, waves); // also gives the result the id under which the fight can be watched again
    msg::RealtimeFinishNotify notice;
    *notice.mutable_result() = waves[0];
    server_.change(*player, [&] {
        auto change = countFight(ownState(*player), isWin);
        *notice.add_points() = pointRecord(ownState(*player).points(), change, gradeOf(*player));
        givePrizesForNewGrades(*player);
        return 0;
    });
    *notice.add_points() = pointsOfOpponent(id, opponent, isWin, notice.points(0));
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
    bool isTooLate = !player.server.ladder.giveUp(player); // an opponent has been found
    reply.set_fail(isTooLate);
    return 0;
}

/// The client asks when it has waited for the result in vain.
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
    for (auto& rival : bot.server.bots.similarBots(bot, FIGHTS)) {
        bool isWin = wouldWin(bot, *rival);
        countFight(ownState(bot), isWin);
        countFight(ownState(*rival), !isWin);
        auto battle = battleBetween(bot, *rival);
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
    Ranking ranking(seasonRanking, request.catalog() == THIS_SEASON ? monday : dayAfter(monday, -7));
    auto addRow = [&](Player& who, int64_t rank, int64_t value) {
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
        addRow(*who, ++rank, value);
    if (auto own = placeOf(player, ranking); own.rank > rank) // below those that are listed
        addRow(player, own.rank, own.value);
    return 0;
}

/// Notes the best rank that the player has ever seen here. It isn't noted after each fight, because a rank takes long
/// to find.
void noteHighestRank(save::Ladder& own, int64_t rank)
{
    bool isBest = own.highest_rank() == UNRANKED || rank < own.highest_rank();
    if (rank != UNRANKED && isBest)
        own.set_highest_rank(rank);
}

int queryState(Player& player, const msg::RealtimeQueryInfoReq&, msg::RealtimeQueryInfoRes& reply)
{
    auto& own = ownState(player);
    int64_t rank = rankOf(player, seasonRanking);
    noteHighestRank(own, rank);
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

/// The player's own battles, or those that everybody can watch.
int queryBattles(Player& player, const msg::RealtimeProgressReq& request, msg::RealtimeProgressRes& reply)
{
    constexpr int64_t OWN = 2;
    reply = (request.catalog() == OWN ? player.state : player.server.state).get<msg::RealtimeProgressRes>();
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

/// What is in the boxes that the player has won today and not opened.
Prizes unopenedBoxes(Player& player)
{
    auto& own = ownState(player);
    Prizes prizes;
    for (auto& box : tables().getTable<table::RealtimeWinAward>())
        if (own.wins_today() >= box.idx() && !vz::hasBit(own.boxes(), box.idx()))
            prizes.MergeFrom(roll(player.server, box.drop(), player.level()));
    return prizes;
}

/// Players who won on their last day get what their grade earned then, and what they haven't claimed.
void endDay(Player& player)
{
    constexpr int64_t MAIL = 32;
    auto& own = ownState(player);
    mailUnclaimed(player, FUNCTION_LADDER_PVP, unopenedBoxes(player));
    if (own.wins_today()) {
        int64_t day = lastDayOf(player), rank = rankOf(player, {dailyRanking, day});
        auto grade = tables().row<table::RealtimeInfo>(gradeOf(own.points(), rank));
        if (grade && markPaid(player, MAIL, day))
            sendMail(player, {.entry = MAIL,
                              .arguments = {text(grade->name())},
                              .prizes = roll(player.server, grade->daily_award(), player.level())});
    }
    own.set_wins_today(0);
    own.set_boxes(0);
}

/// Pays the prize for the rank, and begins the new season with some points for the grade. Players who don't fight in
/// the new season get no prize at its end, in spite of these points.
void endSeason(Player& player)
{
    constexpr int64_t MAIL = 22;
    auto& own = ownState(player);
    int64_t rank = rankOf(player, {seasonRanking, own.season()});
    int64_t drop = dropOfRank(tables().getVariable("REALTIME_RANK_AWARD").pairs(), rank);
    bool earnsPrize = rank && drop && !own.is_idle() && !isBot(player);
    if (earnsPrize && markPaid(player, MAIL, own.season()))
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
    if (!isBot(player)) // bots get no daily prizes, and open no boxes
        endDay(player);
    int64_t monday = mondayOf(player.server.now());
    if (!own.season() || own.season() > monday) // the player's first, or one from a wrong clock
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
    setRedDot(player.state, proto::RED_LADDER, waits);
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
