#include "app/rules/championship.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/models/logic/constants.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/championship.pb.h"
#include "save/championship.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/access.h"
#include "server/buying.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "server/growth.h"
#include "server/keepNewest.h"
#include "server/lineup.h"
#include "server/mail.h"
#include "server/paid.h"
#include "server/playerSearch.h"
#include "server/prizeboxes.h"
#include "server/rankings.h"
#include "server/refusals.h"
#include "server/timeFields.h"
#include "table/contests.pb.h"
#include "vz/Date.h"
#include "vz/bits.h"
#include <numeric>

namespace server {

namespace {

using championship::Season;

save::Championship& ownState(Player& player)
{
    return player.state.change<save::Championship>();
}

/// Whether the player has ever opened the championship. From then on the score is never 0.
bool hasJoined(Player& player)
{
    return player.state.get<save::Championship>().score() > 0;
}

/// The scores of those who have fought in that season.
const Measure scores(
    "championship",
    [](Player& who, int64_t monday) {
        auto& own = who.state.get<save::Championship>();
        return own.season() == monday && own.fights() ? own.score() : 0;
    },
    thisWeek);

Season seasonAt(int64_t time)
{
    int64_t monday = mondayOf(time);
    return {monday, dayAfter(monday, 7)};
}

int64_t roundOf(Server& server, int64_t monday)
{
    return vz::daysBetween(mondayOf(server.opened()), monday) / 7 + 1;
}

// --- levels and what they yield

/// The highest level that the score reaches. Everybody has at least the first.
const table::ChampionshipScoreLevel& levelOf(int64_t score)
{
    constexpr int64_t FIRST = 1;
    auto highest = &table::ChampionshipScoreLevel::default_instance();
    for (auto& row : tables().getTable<table::ChampionshipScoreLevel>()) {
        bool isReached = row.entry() == FIRST || score >= row.score();
        if (isReached && row.entry() > highest->entry())
            highest = &row;
    }
    return *highest;
}

int64_t leastScore()
{
    return levelOf(0).score();
}

/// For how many seconds between two times the championship was open.
int64_t openSeconds(int64_t from, int64_t to)
{
    int64_t seconds = 0;
    for (auto season = seasonAt(from); season.from < to; season = seasonAt(season.to))
        seconds += std::max<int64_t>(0, std::min(to, season.fightsTo()) - std::max(from, season.fightsFrom()));
    return seconds;
}

/// Coins grow in parts, 3600 to a coin. A level that brings 5 coins an hour brings 5 parts a second.
constexpr int64_t COIN_PARTS = HOUR;

/// Adds the coins that have grown since the last time. They grow while the championship is open, also for players who
/// are away, until the jar is full.
void addGrownCoins(Player& player)
{
    auto& own = ownState(player);
    int64_t now = player.server.now();
    auto& level = levelOf(own.score());
    int64_t parts = own.grown() + openSeconds(own.grown_until(), now) * level.amount();
    int64_t full = std::max(own.grown(), level.amount_limit() * COIN_PARTS); // who loses a level keeps what is there
    own.set_grown(std::min(parts, full));
    own.set_grown_until(now);
}

std::optional<int64_t> dropOfLevel(int64_t level)
{
    for (auto& levelAndDrop : tables().getVariable("CHAMPIONSHIP_GRADE_REWARD").pairs())
        if (static_cast<int64_t>(levelAndDrop[0]) == level)
            return static_cast<int64_t>(levelAndDrop[1]);
    return {};
}

/// Mails the prizes of each level that the player has reached for the first time.
void givePrizesForNewLevels(Player& player)
{
    constexpr int64_t MAIL = 160;
    auto& own = ownState(player);
    for (int64_t level = own.rewarded_level() + 1; level <= levelOf(own.score()).level(); level++) {
        if (auto drop = dropOfLevel(level))
            sendMail(player, {.entry = MAIL,
                              .arguments = {std::to_string(level)},
                              .prizes = roll(player.server, *drop, player.level())});
        own.set_rewarded_level(level);
    }
}

void setScore(Player& player, int64_t score)
{
    addGrownCoins(player); // the coins so far grew by the old level
    ownState(player).set_score(std::max(leastScore(), score));
}

msg::ChampionshipPlayer recordOf(Player& player)
{
    auto& own = ownState(player);
    addGrownCoins(player);
    msg::ChampionshipPlayer record;
    record.set_score_level(levelOf(own.score()).level());
    record.set_score(own.score());
    record.set_rest_fight_times(own.rest_fights());
    record.set_max_fight_times(championship::FIGHTS_A_DAY + own.bought());
    record.set_buy_cnt(own.bought());
    record.set_next_cost(CHAMPIONSHIP_FIGHTS.cost(own.bought(), 1));
    record.set_amount(own.grown() / COIN_PARTS);
    record.set_ability(powerOf(player, fightingLineup(player, LINEUP_TYPE_TOPFIGHT).units()));
    record.set_rewarded_level(own.rewarded_level());
    return record;
}

// --- the player's own

void join(Player& player)
{
    auto& own = ownState(player);
    own.set_grown_until(player.server.now());
    own.set_rest_fights(championship::FIGHTS_A_DAY);
    own.set_score(leastScore());
    own.set_season(mondayOf(player.server.now()));
}

void endAbandonedFight(Player& player);

int enter(Player& player, const msg::ChampionshipQueryReq&, msg::ChampionshipQueryRes& reply)
{
    if (!hasLevelFor(player, FUNCTION_TOP_FIGHT)) // the server's own check omits read-only requests
        return proto::NOT_YET;
    auto& own = ownState(player);
    if (!hasJoined(player)) { // in spite of being read-only, the first request joins; more of them do no harm
        join(player);
        givePrizesForNewLevels(player);
    }
    endAbandonedFight(player);
    auto season = seasonAt(player.server.now());
    *reply.mutable_player() = recordOf(player);
    reply.set_season_round(roundOf(player.server, season.from));
    reply.set_begin_time(season.from);
    reply.set_end_time(season.to);
    bool showsReview = own.past().review().fights() && !own.past().is_reviewed(); // once, of the last season
    reply.set_first_join(showsReview); // in spite of its name, true opens the review
    if (showsReview)
        *reply.mutable_review() = own.past().review();
    return 0;
}

int collectCoins(Player& player, const msg::ChampionshipGetPointReq&, msg::ChampionshipGetPointRes& reply)
{
    auto& own = ownState(player);
    if (!hasJoined(player))
        return proto::NOT_YET;
    addGrownCoins(player);
    reply.set_point(own.grown() / COIN_PARTS);
    if (!reply.point())
        return proto::NOT_YET;
    player.add(championship::COIN, reply.point());
    own.set_grown(own.grown() % COIN_PARTS);
    return 0;
}

int buyFights(Player& player, const msg::ChampionshipBuyFightTimesReq& request,
              msg::ChampionshipBuyFightTimesRes& reply)
{
    auto& own = ownState(player);
    if (!hasJoined(player))
        return proto::NOT_YET;
    if (int error = buyTimes(player, CHAMPIONSHIP_FIGHTS, own.bought(), request.buy_times()))
        return error;
    own.set_bought(own.bought() + request.buy_times());
    own.set_rest_fights(own.rest_fights() + request.buy_times());
    auto record = recordOf(player);
    reply.set_buy_cnt(record.buy_cnt());
    reply.set_next_cost(record.next_cost());
    reply.set_rest_fight_times(record.rest_fight_times());
    reply.set_max_fight_times(record.max_fight_times());
    return 0;
}

// --- fights

msg::ChampionshipReport& addReport(Player& player, Player& other)
{
    constexpr int MAXIMUM = 20;
    auto& entry = addFirst(*ownState(player).mutable_reports(), MAXIMUM);
    fillPlayerInfo(entry, other.info());
    entry.set_time(player.server.now());
    return entry;
}

/// The power of the player's strongest heroes, as many as a line-up has places.
int64_t bestPower(Player& player)
{
    constexpr size_t PLACES = 6;
    std::vector<int64_t> powers;
    for (auto& hero : player.state.get<msg::QueryMyselfHeroRes>().heroes())
        powers.push_back(hero.ability());
    std::ranges::sort(powers, std::greater());
    powers.resize(std::min(powers.size(), PLACES));
    return std::accumulate(powers.begin(), powers.end(), int64_t{0});
}

/// Somebody about as strong as the line-up that fights. A single strong hero would win against six weak ones, so the
/// opponent is never much weaker than the best line-up that the player could have.
std::shared_ptr<Player> opponentOf(Player& player)
{
    constexpr double POWER_RANGE = .1; // of the power
    constexpr size_t CANDIDATES = 8;
    const Bots::Test ANY_BOT;
    int64_t power =
        std::max(powerOf(player, fightingLineup(player, LINEUP_TYPE_TOPFIGHT).units()), bestPower(player) * 4 / 5);
    auto rivals = player.server.bots.bestMatches(player, CANDIDATES, ANY_BOT, power);
    for (auto& other : playersOfSimilarPower(player, power, POWER_RANGE, CANDIDATES))
        if (hasJoined(*other))
            rivals.push_back(other);
    return rivals.empty() ? nullptr : player.server.random.oneOf(rivals);
}

/// A fight against another player's team. `TEAM_SOURCE_SPECIFY` keeps both teams as they are now, so that nobody
/// changes his own after he has seen the opponent's.
msg::FightArg fightWith(Player& player, Player& opponent)
{
    const std::vector<int64_t> NO_MONSTERS; // the opponent's team is added below
    auto fight = fightAgainst(player, FIGHT_TYPE_TOPFIGHT, LINEUP_TYPE_TOPFIGHT, NO_MONSTERS);
    fight.mutable_attackers(0)->mutable_team_info()->set_source(logic::TEAM_SOURCE_SPECIFY);
    auto& defender = *fight.add_defenders()->mutable_team_info();
    defender = teamOf(opponent, LINEUP_TYPE_TOPFIGHT);
    defender.set_source(logic::TEAM_SOURCE_SPECIFY);
    fight.mutable_options(0)->set_fight_env(logic::FIGHT_ENV_PVP);
    return fight;
}

/// Whether the player has begun a fight some seconds ago, and not ended it. If he looks for an opponent again, the game
/// was closed before the reply arrived.
bool hasJustBegunFight(Player& player)
{
    constexpr int64_t SOME_SECONDS = 10;
    bool isFighting = player.state.get<msg::ChampionshipFightBeginRes>().has_fight_arg(); // `begin` has stored it
    return isFighting && player.server.now() - ownState(player).fight_begun() < SOME_SECONDS;
}

/// A fight counts as lost from its start, so that nobody gains by leaving.
void countAsLost(Player& player, Player& opponent)
{
    auto& own = ownState(player);
    own.set_rest_fights(own.rest_fights() - 1);
    own.set_fights(own.fights() + 1);
    own.set_fight_begun(player.server.now());
    int64_t before = own.score();
    setScore(player, before - championship::LOST);
    addReport(player, opponent).set_score_change(own.score() - before);
    own.set_opponent(opponent.info().id());
}

int beginFight(Player& player, const msg::ChampionshipFightBeginReq& request, msg::ChampionshipFightBeginRes& reply)
{
    if (hasJustBegunFight(player)) { // he gets the same fight again
        reply = player.state.get<msg::ChampionshipFightBeginRes>();
        return 0;
    }
    int64_t now = player.server.now();
    bool isOpen = seasonAt(now).isOpen(now);
    if (!isOpen || !hasJoined(player)) // players join when they open the screen, so they only see this while it rests
        return RESTS_UNTIL_MONDAY;
    if (ownState(player).rest_fights() <= 0)
        return proto::LIMIT_REACHED;
    auto opponent = opponentOf(player);
    if (!opponent)
        return proto::NOT_FOUND;
    countAsLost(player, *opponent);
    *reply.mutable_fight_arg() = fightWith(player, *opponent);
    return begin(player, request, reply);
}

/// A player who was challenged gets a report, but loses no points.
int reportChallenge(Player& player, Player& challenger, bool isWon, const std::string& fight)
{
    return player.server.change(player, [&] {
        auto& entry = addReport(player, challenger);
        entry.set_is_defence(true);
        entry.set_is_win(isWon);
        entry.set_fight_report(fight);
        return 0;
    });
}

int complete(Player& player, const msg::ChampionshipFightReq& request, msg::ChampionshipFightRes& reply)
{
    return finish<msg::ChampionshipFightBeginRes>(player, request.results(), reply, [&](bool isWon) {
        auto& own = ownState(player);
        // The report of this fight has been there since `beginFight`, as that of a defeat.
        auto report = std::ranges::find(*own.mutable_reports(), false, &msg::ChampionshipReport::is_defence);
        if (report == own.mutable_reports()->end())
            return int{proto::NOT_FOUND};
        report->set_fight_report(reply.results(0).reporter_id());
        if (auto opponent = player.server.player(own.opponent()); opponent && !isBot(*opponent))
            reportChallenge(*opponent, player, !isWon, report->fight_report());
        if (isWon) {
            if (own.fight_begun() >= own.season()) // else it is one of the season that has ended meanwhile
                own.set_wins(own.wins() + 1);
            setScore(player, own.score() - report->score_change() + championship::WON);
            report->set_is_win(true);
            report->set_score_change(championship::WON);
        }
        *reply.mutable_player() = recordOf(player); // before the prizes: the client compares `rewarded_level`
        givePrizesForNewLevels(player);
        return 0;
    });
}

/// A player who comes back without the result of a fight has left it, and has lost. But if the game was closed
/// meanwhile, the heroes have fought on by themselves.
void endAbandonedFight(Player& player)
{
    if (!player.state.get<msg::ChampionshipFightBeginRes>().has_fight_arg() || hasJustBegunFight(player))
        return;
    auto& begun = player.state.change<msg::ChampionshipFightBeginRes>();
    if (wasInterrupted(player, FIGHT_TYPE_TOPFIGHT)) {
        makeAutomatic(*begun.mutable_fight_arg());
        msg::ChampionshipFightReq withoutCommands;
        withoutCommands.add_results();
        msg::ChampionshipFightRes result;
        complete(player, withoutCommands, result);
    }
    begun.Clear();
}

int queryReports(Player& player, const msg::ChampionshipReportReq&, msg::ChampionshipReportRes& reply)
{
    *reply.mutable_reports() = ownState(player).reports();
    for (auto& entry : *reply.mutable_reports())
        if (!hasReport(player.server, entry.fight_report()))
            entry.clear_fight_report();
    return 0;
}

// --- rankings and prizes

int queryRanking(Player& player, const msg::ChampionshipLocalRankingsReq&, msg::ChampionshipLocalRankingsRes& reply)
{
    fillWithGuildNames(*reply.mutable_ladder(), player, scores);
    constexpr int64_t NO_RANK = 0;
    if (!reply.ladder().has_my_record()) // before the player's first fight
        add(*reply.mutable_ladder()->mutable_my_record(), NO_RANK,
            items(guildNameOf(player), ownState(player).score()));
    return 0;
}

/// An entry in the ranking of all servers in the group.
struct Rival
{
    int64_t score = 0;
    int64_t id = 0;               // of the player, or of the bot that is shown in another player's place
    const char* server = nullptr; // another one's name; null for this server
    int64_t district = 0;
    std::string name = {};
};

/// The ranking compares a group of servers, but there is only this one. So players of two others are made up: for each
/// of our bots, one on each server with a similar score. They exist only in the ranking.
std::vector<Rival> simulatedRivals(Server& server, int64_t monday)
{
    constexpr const char* NEIGHBOURS[] = {"星芒二區", "星芒三區"};
    constexpr size_t MAX_RIVALS = 1000; // from each server
    std::vector<Rival> rivals;
    for (auto [id, score] : bestValues(server, {scores, monday}, MAX_RIVALS)) {
        if (!isBot(id))
            continue;
        int64_t district = server.options().district;
        for (auto name : NEIGHBOURS) {
            district++;
            vz::Random luck(static_cast<uint64_t>(id + district * monday)); // the same players all week
            int64_t similar = leastScore() + (score - leastScore()) * luck.between(80, 115) / 100;
            rivals.push_back(
                {.score = similar, .id = id, .server = name, .district = district, .name = Bots::randomName(luck)});
        }
    }
    return rivals;
}

/// The player's rank among all servers of the group; 0 for who isn't ranked on this one.
int64_t rankInGroup(Player& player, int64_t monday)
{
    auto own = placeOf(player, {scores, monday});
    auto isBetter = [&own](const Rival& rival) { return rival.score > own.value; };
    return own.rank ? own.rank + std::ranges::count_if(simulatedRivals(player.server, monday), isBetter) : 0;
}

/// A row of the ranking. Simulated players look like the bot in whose place they stand, but have a name of their own.
Items columnsOf(Server& server, const Rival& rival)
{
    auto who = server.player(rival.id);
    if (!who)
        return {};
    auto& info = who->info();
    constexpr const char* NO_ID = ""; // so that nobody can open a simulated player's page
    bool isSimulated = rival.server != nullptr;
    if (isSimulated)
        return items(rival.district, NO_ID, rival.name, info.avatar(), info.frame(), rival.server, rival.score,
                     info.level());
    return items(info.district(), info.id(), info.nickname(), info.avatar(), info.frame(), server.options().name,
                 rival.score, info.level());
}

/// The best players of this server and the simulated ones of the others, in one ranking.
int queryGroupRanking(Player& player, const msg::ChampionshipRankingsReq&, msg::ChampionshipRankingsRes& reply)
{
    auto& server = player.server;
    int64_t monday = mondayOf(server.now());
    std::vector<Rival> rivals;
    for (auto [id, score] : bestValues(server, scores, SHOWN_IN_RANKING))
        rivals.push_back({.score = score, .id = id});
    std::ranges::move(simulatedRivals(server, monday), std::back_inserter(rivals));
    std::ranges::stable_sort(rivals, std::greater(), &Rival::score);
    rivals.resize(std::min(rivals.size(), SHOWN_IN_RANKING));
    auto& ladder = *reply.mutable_ladder();
    for (int64_t rank = 0; auto& rival : rivals)
        add(*ladder.add_records(), ++rank, columnsOf(server, rival));
    // The client knows the other columns of its own player.
    add(*ladder.mutable_my_record(), rankInGroup(player, monday),
        items(player.server.options().name, ownState(player).score()));
    return 0;
}

std::vector<PrizeBox> fightPrizes()
{
    return prizeBoxesOf("CHAMPIONSHIP_FIGHT_REWARD");
}

template<class Reply>
void fillFightPrizes(const save::Championship& own, Reply& reply)
{
    int64_t number = 0;
    for (auto& box : fightPrizes()) {
        auto& shown = *reply.add_info();
        shown.set_times(box.points);
        bool isClaimed = vz::hasBit(own.prizes(), ++number);
        shown.set_status(isClaimed);
    }
}

int queryPrizes(Player& player, const msg::ChampionshipRewardQueryReq&, msg::ChampionshipRewardQueryRes& reply)
{
    auto& own = ownState(player);
    own.mutable_past()->set_is_reviewed(true); // the client asks for the prizes once it has got the review
    reply.set_local_rank(own.past().review().local_rank());
    reply.set_local_reward_stat(own.past().is_local_prize_claimed());
    reply.set_group_rank(own.past().group_rank());
    reply.set_group_reward_stat(own.past().is_group_prize_claimed());
    reply.set_fight_times(own.fights());
    fillFightPrizes(own, reply);
    return 0;
}

/// Gives the prize for a number of fights this season. The client names it by that number.
int claimFightPrize(Player& player, const msg::ChampionshipActiveRewardReq& request,
                    msg::ChampionshipActiveRewardRes& reply)
{
    auto& own = ownState(player);
    auto prizes = fightPrizes();
    auto wanted = std::ranges::find(prizes, request.active_times(), &PrizeBox::points);
    int64_t number = wanted - prizes.begin() + 1; // if there is none, one too high, and `openPrizeBox` refuses it
    int64_t opened = own.prizes();
    if (int error = openPrizeBox(player, prizes, own.fights(), number, opened, reply.mutable_prizes()))
        return error;
    own.set_prizes(opened); // now with a mark for this prize
    fillFightPrizes(own, reply);
    return 0;
}

Prizes prizesOfRank(Player& player, const char* setting, int64_t rank)
{
    int64_t drop = rank ? dropOfRank(tables().getVariable(setting).pairs(), rank) : 0;
    return drop ? roll(player.server, drop, player.level()) : Prizes();
}
Prizes localPrizes(Player& player)
{
    return prizesOfRank(player, "CHAMPIONSHIP_RANK_REWARD", ownState(player).past().review().local_rank());
}
Prizes groupPrizes(Player& player)
{
    return prizesOfRank(player, "CHAMPIONSHIP_GROUP_RANK_REWARD", ownState(player).past().group_rank());
}

int claimRank(Player& player, const msg::ChampionshipLocalRankRewardReq&, msg::ChampionshipLocalRankRewardRes&)
{
    auto prizes = localPrizes(player);
    if (prizes.empty())
        return proto::NOT_YET;
    if (ownState(player).past().is_local_prize_claimed())
        return proto::ALREADY_DONE;
    ownState(player).mutable_past()->set_is_local_prize_claimed(true);
    player.give(prizes);
    return 0;
}

int claimGroupRank(Player& player, const msg::ChampionshipGroupRankRewardReq&, msg::ChampionshipGroupRankRewardRes&)
{
    auto prizes = groupPrizes(player);
    if (prizes.empty())
        return proto::NOT_YET;
    if (ownState(player).past().is_group_prize_claimed())
        return proto::ALREADY_DONE;
    ownState(player).mutable_past()->set_is_group_prize_claimed(true);
    player.give(prizes);
    return 0;
}

// --- the calendar

/// Sends what wasn't claimed, by mail: the prizes for this season's fights, and for the ranks of the one before.
void mailPrizes(Player& player)
{
    auto& own = ownState(player);
    int64_t opened = own.prizes();
    Prizes prizes = takeUnopenedBoxes(player, fightPrizes(), own.fights(), opened); // marks them in `opened`
    own.set_prizes(opened);
    if (!own.past().is_local_prize_claimed())
        prizes.MergeFrom(localPrizes(player));
    if (!own.past().is_group_prize_claimed())
        prizes.MergeFrom(groupPrizes(player));
    mailUnclaimed(player, FUNCTION_TOP_FIGHT, std::move(prizes));
    own.clear_past(); // with the ranks, so that their prizes don't come again
}

/// Players keep three quarters of what they had above the least score.
void beginSeason(Player& player)
{
    auto& own = ownState(player);
    setScore(player, leastScore() + (own.score() - leastScore()) * 3 / 4);
    own.set_fights(0);
    own.set_wins(0);
    own.set_prizes(0);
}

/// Keeps the player's results: the next season begins with a review of them, and with the prizes for the ranks.
void endSeason(Player& player)
{
    auto& own = ownState(player);
    mailPrizes(player);
    auto& past = *own.mutable_past();
    past.set_group_rank(rankInGroup(player, own.season()));
    auto& review = *past.mutable_review();
    review.set_season_round(roundOf(player.server, own.season()));
    review.set_score(own.score());
    review.set_score_level(levelOf(own.score()).level());
    review.set_local_rank(rankOf(player, {scores, own.season()}));
    review.set_fights(own.fights());
    review.set_wins(own.wins());
    bool hasRankPrizes = review.local_rank() > 0; // who has no rank here has none in the group either
    if (hasRankPrizes) {
        // They are given once a season. If a clock that was ahead has ended this one before, they count as claimed.
        bool wasPaidBefore = !markPaid(player, Mail::UNCLAIMED_PRIZES, own.season());
        past.set_is_local_prize_claimed(wasPaidBefore);
        past.set_is_group_prize_claimed(wasPaidBefore);
    }
}

/// Players who were away for longer may have missed several seasons.
void beginDay(Player& player)
{
    auto& own = ownState(player);
    if (!hasJoined(player))
        return;
    int64_t monday = mondayOf(player.server.now());
    if (!own.season() || own.season() > monday) // none in an older world, or a wrong clock's
        own.set_season(monday);
    while (own.season() < monday) {
        if (!isBot(player))
            endSeason(player);
        beginSeason(player);
        own.set_season(dayAfter(own.season(), 7));
    }
    own.set_rest_fights(championship::FIGHTS_A_DAY);
    own.set_bought(0);
}

/// The red dot is on when a fight of today is left, also for players who have never taken part, or when a prize for a
/// number of fights can be claimed. Prizes for ranks don't turn it on.
void updateRedDots(Player& player)
{
    auto& own = player.state.get<save::Championship>();
    int64_t now = player.server.now();
    bool canFight = seasonAt(now).isOpen(now) && (!hasJoined(player) || own.rest_fights() > 0);
    bool hasPrize = hasUnopenedBox(fightPrizes(), own.fights(), own.prizes());
    setRedDot(player.state, proto::RED_TOP_FIGHT, canFight || hasPrize);
}

// --- bots

/// Counts a fight of a bot, which joins the championship with its first one.
void countBotFight(Player& bot, bool isWin)
{
    auto& own = ownState(bot);
    if (!hasJoined(bot))
        join(bot);
    own.set_fights(own.fights() + 1);
    own.set_wins(own.wins() + isWin);
    // `setScore` would also add the coins that have grown, but bots don't collect any.
    own.set_score(std::max(leastScore(), own.score() + (isWin ? championship::WON : -championship::LOST)));
}

/// Computes a bot's fight against a player, who gets a report of it.
int challengeAsBot(Player& bot, Player& player)
{
    auto fight = fightBetween(bot, FIGHT_TYPE_TOPFIGHT, LINEUP_TYPE_TOPFIGHT, player, LINEUP_TYPE_TOPFIGHT);
    auto results = computeWithReport(bot.server, fight);
    if (results.empty())
        return proto::FIGHT_REFUSED;
    bool isWin = isWon(fight, results);
    countBotFight(bot, isWin);
    return reportChallenge(player, bot, !isWin, results[0].reporter_id());
}

/// Sometimes challenges a player of its strength. Otherwise it fights a few bots, whose results are only estimated.
int fightAsBot(Player& bot)
{
    constexpr int FIGHTS = 5, ONE_IN = 20;
    constexpr size_t CANDIDATES = 8;
    constexpr double POWER_RANGE = .2; // of the power
    auto& server = bot.server;
    if (!seasonAt(server.now()).isOpen(server.now()))
        return proto::NOT_YET;
    for (auto& player : playersOfSimilarPower(bot, bot.info().ability(), POWER_RANGE, CANDIDATES))
        if (hasJoined(*player) && server.botRandom.between(1, ONE_IN) == 1)
            return challengeAsBot(bot, *player);
    for (auto& rival : server.bots.similarPlayers(bot, FIGHTS)) {
        bool isWin = wouldWin(bot, *rival);
        countBotFight(bot, isWin);
        countBotFight(*rival, !isWin);
    }
    return 0;
}
const BotRoutine sparring(
    {.name = "championship", .from = 36, .every = 10 * MINUTE, .act = fightAsBot, .beginDay = beginDay, .atMost = 144});

Feature feature(FUNCTION_TOP_FIGHT, [] {
    registerTimeFields<save::Championship>({"fight_begun", "grown_until"});
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::ChampionshipQueryReq>(enter);
    on<msg::ChampionshipGetPointReq>(collectCoins);
    on<msg::ChampionshipBuyFightTimesReq>(buyFights);
    on<msg::ChampionshipFightBeginReq>(beginFight);
    on<msg::ChampionshipFightReq>(complete);
    on<msg::ChampionshipReportReq>(queryReports);
    on<msg::ChampionshipLocalRankingsReq>(queryRanking);
    on<msg::ChampionshipRankingsReq>(queryGroupRanking);
    on<msg::ChampionshipRewardQueryReq>(queryPrizes);
    on<msg::ChampionshipActiveRewardReq>(claimFightPrize);
    on<msg::ChampionshipLocalRankRewardReq>(claimRank);
    on<msg::ChampionshipGroupRankRewardReq>(claimGroupRank);
});

}

}
