#include "server/tournament.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/words.h"
#include "app/models/logic/constants.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "message/lineup.pb.h"
#include "message/tournament.pb.h"
#include "server/chat.h"
#include "server/days.h"
#include "server/fights.h"
#include "server/keepNewest.h"
#include "server/lineup.h"
#include "server/mail.h"
#include "server/paid.h"
#include "server/playerSearch.h"
#include "server/refusals.h"
#include "table/functions.pb.h"
#include "vz/Date.h"
#include "vz/Log.h"
#include <bit>
#include <optional>

namespace server {

using namespace tournament;

namespace {

constexpr int64_t MIN_ENTRANTS = GROUP_COUNT * GROUP_SIZE;
constexpr int64_t GROUP_MAIL = 150, PLAYOFF_MAIL = 151, STAKES_MAIL = 152;

auto& scheduleState(Server& server)
{
    return server.state.change<save::TournamentClock>();
}

/// Tells all clients that the tournament's phase has changed, so that they ask for the new one. With a `notice`, also
/// announces that text to everybody.
void notifyPhase(Server& server, int64_t notice = 0)
{
    const std::vector<std::string> NO_ARGUMENTS;
    if (notice)
        announce(server, notice, NO_ARGUMENTS);
    for (auto& player : server.onlinePlayers())
        player->send(msg::MatchStatusNotify());
}

/// Mails the prize for a place. `markPaid` notes it, so that nobody gets the same prize twice in one tournament.
void mailPrize(Player& player, int64_t mail, const std::string& place, int64_t drop)
{
    player.server.change(player, [&] {
        if (markPaid(player, mail, tournamentOf(player.server).day()))
            sendMail(player,
                     {.entry = mail, .arguments = {place}, .prizes = roll(player.server, drop, player.level())});
        return 0; // no error: the change stays
    });
}

/// The drop for a rank, from a setting that lists ranks with their drops. Whoever is below the last rank in the list
/// gets the drop of that last rank.
int64_t dropForRank(const char* settingName, int64_t rank)
{
    auto ranks = tables().getVariable(settingName).pairs();
    if (ranks.empty())
        return 0;
    auto lastRank = static_cast<int64_t>(ranks.back()[0]);
    return dropOfRank(ranks, std::min(rank, lastRank));
}

// --- signing up

int64_t minimumLevel()
{
    auto function = tables().getFunctionByEntry(FUNCTION_MELEE);
    return function ? function->player_level() : 0;
}

/// How many levels lie between a bot and the player who is closest to it, among those who may take part.
int64_t levelsToNextPlayer(const std::set<int64_t>& levelsOfPlayers, Player& bot)
{
    int64_t distance = INT64_MAX;
    for (int64_t level : levelsOfPlayers)
        if (level >= minimumLevel())
            distance = std::min(distance, std::abs(level - bot.level()));
    return distance;
}

void addEntrant(save::Tournament& now, int64_t id)
{
    now.add_entrants()->set_id(id);
}

// --- matches and teams

// Thousands of players may take part, and a message is always saved as a whole. So the teams and the matches of the
// groups are split into messages with `BATCH_SIZE` each.
constexpr int64_t BATCH_SIZE = MIN_ENTRANTS / 2;

/// The key of the message that has the match or team with that number, from 0: the midnight that began the tournament's
/// day, plus the place of the message, from 1.
int64_t batchKey(int64_t day, int64_t number)
{
    return day + 1 + number / BATCH_SIZE;
}

int placeInBatch(int64_t number)
{
    return static_cast<int>(number % BATCH_SIZE);
}

void addGroupMatch(Server& server, save::Tournament& now, const save::Match& match)
{
    *server.state.change<save::GroupMatches>(batchKey(now.day(), now.matches())).add_matches() = match;
    now.set_matches(now.matches() + 1);
}

/// Returns the team's number, from 1.
int64_t addTeam(Server& server, save::Tournament& tournament, const std::string& team)
{
    server.state.change<save::MatchTeams>(batchKey(tournament.day(), tournament.teams())).add_teams(team);
    tournament.set_teams(tournament.teams() + 1);
    return tournament.teams();
}

/// A saved team by its number, from 1. Empty when there is none.
std::string savedTeam(const Server& server, const save::Tournament& tournament, int64_t number)
{
    if (number < 1 || number > tournament.teams())
        return "";
    return server.state.get<save::MatchTeams>(batchKey(tournament.day(), number - 1)).teams(placeInBatch(number - 1));
}

/// Removes the matches or teams of all tournaments, except for the one of `keptDay`.
template<class Batch>
void removeBatches(Server& server, std::optional<int64_t> keptDay = {})
{
    for (int64_t key : server.state.keys<Batch>())
        if (vz::startOfDay(key) != keptDay)
            server.state.remove<Batch>(key);
}

/// Older worlds have all teams in one message and all matches of the groups in another. Moves both into the batches
/// that are used now.
void splitOldMessages(Server& server)
{
    auto& old = server.state.get<save::MatchTeams>();
    bool isSplit = old.now().empty() && old.last().empty() && tournamentOf(server).groups().empty();
    if (isSplit)
        return;
    Transaction::Pause pause; // a bot's turn can cause this: if that turn is undone afterwards, this must stay
    auto& all = server.state.change<save::Tournaments>();
    for (auto& team : old.now())
        addTeam(server, *all.mutable_now(), team);
    for (auto& team : old.last())
        addTeam(server, *all.mutable_last(), team);
    for (auto& match : all.now().groups()) {
        addGroupMatch(server, *all.mutable_now(), match);
        all.mutable_now()->set_played(all.now().played() + (match.winner() != 0));
    }
    all.mutable_now()->clear_groups();
    all.mutable_last()->clear_groups(); // nobody can watch these any more
    server.state.change<save::MatchTeams>().Clear();
}

// --- fights

/// Saves a team if it has changed since it got that number. Returns the number that it has now.
int64_t saveTeam(Server& server, save::Tournament& now, int64_t number, const msg::FightTeamInfo& team)
{
    auto bytes = team.SerializeAsString();
    bool isSaved = number && savedTeam(server, now, number) == bytes;
    return isSaved ? number : addTeam(server, now, bytes);
}

/// Players fight with their teams as they are at that moment.
void updateTeams(Server& server, save::Tournament& now, save::MatchEntrant& entrant)
{
    auto player = server.player(entrant.id());
    if (!player)
        return;
    if (isBot(*player))
        formTeams(*player);
    entrant.set_team_a(saveTeam(server, now, entrant.team_a(), teamOf(*player, LINEUP_TYPE_MATCH_A)));
    entrant.set_team_b(saveTeam(server, now, entrant.team_b(), teamOf(*player, LINEUP_TYPE_MATCH_B)));
}

/// A number in which the bit of each place is set whose hero is still alive.
int64_t survivorBits(const google::protobuf::RepeatedPtrField<msg::FightUnitStat>& units)
{
    int64_t bits = 0;
    for (auto& unit : units)
        if (unit.pos() > 0 && unit.hp() > 0) // 0 is the team's leader, who is no hero
            bits |= int64_t{1} << unit.pos();
    return bits;
}

void addMoraleBonus(msg::FightTeamInfo& team, int64_t morale)
{
    double factor = 1 + static_cast<double>(moraleBonus(morale)) / 100;
    for (auto& unit : *team.mutable_units())
        for (auto& attribute : *unit.mutable_attrs())
            if (attribute.type() == logic::UNIT_ATTR_MAX_HP || attribute.type() == logic::UNIT_ATTR_ATTACK)
                attribute.set_value(attribute.value() * factor);
}

/// Computes a fight and adds it to the match, with its result. `is_won` means that the first player has won.
void playFight(Server& server, const save::Tournament& now, save::Match& match, save::MatchFight fight)
{
    fight.set_chance(server.random.between(0, INT64_MAX)); // the seed: who watches the fight later sees the same one
    auto input = inputOf(server, now, fight);
    auto results = computeFight(input);
    if (results.empty()) { // there was no fight, because a side has no heroes: that side loses
        fight.set_is_won(!input.attackers(0).team_info().units().empty());
    } else {
        fight.set_is_won(isWon(input, results));
        fight.set_standing1(survivorBits(results[0].attacker_stats()));
        fight.set_standing2(survivorBits(results[0].defender_stats()));
    }
    *match.add_fights() = fight;
}

/// A fight between the first teams of both players, or between the second ones.
save::MatchFight makeFight(const save::MatchEntrant& one, const save::MatchEntrant& other, int64_t kind)
{
    save::MatchFight fight;
    bool isA = kind == msg::MatchReport::Fight::A;
    fight.set_kind(kind);
    fight.set_team1(isA ? one.team_a() : one.team_b());
    fight.set_team2(isA ? other.team_a() : other.team_b());
    return fight;
}

// --- the groups. Functions with a round are steps of the schedule, and return whether they are done.

/// Bots take the places that are left, until every group is full: first those who are closest in level to a player.
/// False when there are too few of them.
bool fillWithBots(Server& server, save::Tournament& now)
{
    int64_t groups = (now.entrants_size() + GROUP_SIZE - 1) / GROUP_SIZE; // the last one may not be full
    int64_t wanted = std::max(MIN_ENTRANTS, groups * GROUP_SIZE);
    std::vector<std::pair<int64_t, std::shared_ptr<Player>>> candidates;
    auto levels = levelsOfPlayers(server);
    for (auto& bot : server.bots.all())
        candidates.emplace_back(levelsToNextPlayer(levels, *bot), bot);
    std::ranges::stable_sort(candidates, {}, [](auto& each) { return each.first; });
    for (auto& [distance, bot] : candidates)
        if (now.entrants_size() < wanted && !entrantOf(now, bot->info().id())) {
            formTeams(*bot);
            if (hasTeams(*bot))
                addEntrant(now, bot->info().id());
        }
    return now.entrants_size() == wanted;
}

std::vector<size_t> shuffledNumbers(size_t count, vz::Random& random)
{
    std::vector<size_t> numbers(count);
    for (size_t i = 0; i < count; i++) {
        numbers[i] = i;
        std::swap(numbers[i], numbers[static_cast<size_t>(random.between(0, static_cast<int64_t>(i)))]);
    }
    return numbers;
}

using Groups = std::vector<std::vector<int64_t>>; // ids of the entrants

/// Each group gets one of the strongest entrants, one of the next strongest, and so on; chance decides which.
Groups spreadOverGroups(Server& server, save::Tournament& now)
{
    std::vector<std::pair<int64_t, int64_t>> strongest; // power, negative, and id
    for (auto& entrant : now.entrants()) {
        auto player = server.player(entrant.id());
        strongest.emplace_back(player ? -player->info().ability() : 0, entrant.id());
    }
    std::ranges::sort(strongest);
    Groups groups(strongest.size() / GROUP_SIZE);
    for (size_t from = 0; from < strongest.size(); from += groups.size()) { // takes one for each group
        auto order = shuffledNumbers(groups.size(), server.random);
        for (size_t i = 0; i < order.size() && from + i < strongest.size(); i++) {
            int64_t id = strongest[from + i].second;
            groups[order[i]].push_back(id);
            entrantOf(now, id)->set_group(static_cast<int64_t>(order[i]));
        }
    }
    return groups;
}

/// Everybody meets all others of the group, one in each round. That is the circle method: the last one keeps their
/// place, the others move on by one place each round, and those who are opposite each other meet.
void addGroupMatches(Server& server, save::Tournament& now, const Groups& groups)
{
    constexpr int64_t LAST = GROUP_SIZE - 1, ROTATING = LAST; // the last one's place; how many others there are
    for (int64_t round = 0; round < GROUP_ROUNDS; round++)
        for (auto& group : groups)
            for (int64_t pair = 0; pair < GROUP_SIZE / 2; pair++) {
                int64_t one = (round + pair) % ROTATING;
                int64_t other = pair == 0 ? LAST : (round + ROTATING - pair) % ROTATING;
                save::Match match;
                match.set_round(round);
                match.set_player1(group[static_cast<size_t>(one)]);
                match.set_player2(group[static_cast<size_t>(other)]);
                addGroupMatch(server, now, match);
            }
}

bool drawGroups(Server& server, save::Tournament& now, int64_t)
{
    addGroupMatches(server, now, spreadOverGroups(server, now));
    notifyPhase(server);
    return true;
}

/// Ranks by points, then by fights won: overall, and in each group.
void rankAll(save::Tournament& now)
{
    std::vector<save::MatchEntrant*> order;
    for (auto& entrant : *now.mutable_entrants())
        order.push_back(&entrant);
    std::ranges::sort(order, {},
                      [](auto entrant) { return std::tuple(-entrant->score(), -entrant->wins(), entrant->id()); });
    std::map<int64_t, int64_t> ranks;
    int64_t overall = 0;
    for (auto entrant : order) {
        entrant->set_overall(++overall);
        entrant->set_rank(++ranks[entrant->group()]);
    }
}

constexpr int64_t AFTER_ALL_ROUNDS = 0;

/// Tells each player their result in the groups after that round, from 1.
void notifyGroupResults(Server& server, save::Tournament& now, int64_t round)
{
    for (auto& player : server.onlinePlayers()) {
        player->send(msg::MatchGroupTableNotify()); // everybody loads the matches again
        auto entrant = entrantOf(now, player->info().id());
        if (!entrant)
            continue;
        msg::MatchGroupNotify news;
        news.set_index(round);
        news.set_win_times(entrant->wins());
        news.set_lose_times(entrant->losses());
        news.set_score(entrant->score());
        news.set_rank(entrant->rank());
        news.set_global_rank(entrant->overall());
        player->send(news);
    }
}

/// Two fights, one for each team. Their points add up and decide the match.
void playGroupMatch(Server& server, save::Tournament& now, save::Match& match)
{
    if (!entrantOf(now, match.player1()) || !entrantOf(now, match.player2())) // an error, which mustn't end the server
        return vz::logError("a tournament's match of {} and {}, who take no part in it", match.player1(),
                            match.player2());
    auto &one = *entrantOf(now, match.player1()), &other = *entrantOf(now, match.player2());
    updateTeams(server, now, one);
    updateTeams(server, now, other);
    for (auto kind : {msg::MatchReport::Fight::A, msg::MatchReport::Fight::B}) {
        playFight(server, now, match, makeFight(one, other, kind));
        auto& fight = match.fights(match.fights_size() - 1);
        auto [points, otherPoints] = pointsOf(fight);
        match.set_score1(match.score1() + points.forResult + points.forHeroes);
        match.set_score2(match.score2() + otherPoints.forResult + otherPoints.forHeroes);
        auto &winner = fight.is_won() ? one : other, &loser = fight.is_won() ? other : one;
        winner.set_wins(winner.wins() + 1);
        loser.set_losses(loser.losses() + 1);
    }
    one.set_score(one.score() + match.score1());
    other.set_score(other.score() + match.score2());
    // A match that is over has a winner. At a draw that is the first player, which makes no difference: the ranking
    // goes by points and fights.
    match.set_winner(match.score1() >= match.score2() ? match.player1() : match.player2());
}

/// Plays only some matches at a time, so that the server doesn't stall. Returns whether the round is over.
bool playGroupRound(Server& server, save::Tournament& now, int64_t round)
{
    auto isDue = [&] { return now.played() < now.matches() && groupMatch(server, now.played()).round() == round; };
    for (int64_t i = 0; i < BATCH_SIZE && isDue(); i++) {
        playGroupMatch(server, now, changeGroupMatch(server, now.played()));
        now.set_played(now.played() + 1);
    }
    if (isDue())
        return false;
    rankAll(now);
    if (round == 0) // the round took only a moment: players hear of its beginning with its results
        notifyPhase(server, NOTICE_MELEE_GROUP_MATCH_BEGAN);
    notifyGroupResults(server, now, round + 1);
    return true;
}

/// Sends everybody a prize by mail, a few at a time. `told` counts those who have theirs; returns whether all have.
bool endGroups(Server& server, save::Tournament& now, int64_t)
{
    constexpr int64_t AT_ONCE = 10;
    if (!now.told())
        notifyGroupResults(server, now, AFTER_ALL_ROUNDS);
    int64_t mails = 0;
    while (mails < AT_ONCE && now.told() < now.entrants_size()) {
        auto& entrant = now.entrants(static_cast<int>(now.told()));
        if (auto player = isBot(entrant.id()) ? nullptr : server.player(entrant.id())) {
            mailPrize(*player, GROUP_MAIL, std::to_string(entrant.overall()),
                      dropForRank("MATCH_GROUP_RANK_PRIZE", entrant.overall()));
            mails++;
        }
        now.set_told(now.told() + 1);
    }
    return now.told() == now.entrants_size();
}

// --- the playoff

void notifyPlayoffOpponents(Server& server, save::Tournament& now, int64_t round)
{
    for (auto& player : server.onlinePlayers()) {
        player->send(msg::MatchMasterTableNotify()); // everybody loads the matches again
        for (auto& match : now.playoff()) {
            bool isFirst = match.player1() == player->info().id();
            if (match.round() != round || (!isFirst && match.player2() != player->info().id()))
                continue;
            auto opponent = server.player(isFirst ? match.player2() : match.player1());
            if (!opponent)
                continue;
            msg::MatchMasterNotify news;
            news.set_index(round);
            news.set_fight_name(opponent->info().nickname());
            player->send(news);
        }
    }
}

/// The first four of each group; when there are more than eight groups, the best of those. First come all winners of a
/// group, then all second ones, and so on.
std::vector<save::MatchEntrant*> qualifiedEntrants(save::Tournament& now)
{
    std::vector<save::MatchEntrant*> best;
    for (auto& entrant : *now.mutable_entrants())
        best.push_back(&entrant);
    std::ranges::sort(best, {}, [](auto entrant) { return std::pair(entrant->rank(), entrant->overall()); });
    best.resize(PLAYOFF_SIZE);
    std::ranges::sort(best, {}, [](auto entrant) { return std::pair(entrant->rank(), entrant->group()); });
    return best;
}

/// Those who were first in their groups meet fourths, and seconds meet thirds. If there are eight groups, players of
/// the same one can only meet again in the semi-finals.
void addFirstPlayoffRound(save::Tournament& now)
{
    auto best = qualifiedEntrants(now);
    // They stand in four rows of eight: each row has a rank, and each column a group. If there are more groups, some
    // firsts stand among the seconds, and so on.
    enum Row { FIRSTS, SECONDS, THIRDS, FOURTHS };
    auto entrantAt = [&](Row row, int64_t column) {
        return best[static_cast<size_t>(row * GROUP_COUNT + column % GROUP_COUNT)];
    };
    int64_t seed = 0;
    auto meet = [&](save::MatchEntrant* one, save::MatchEntrant* other) {
        auto& match = *now.add_playoff();
        match.set_screen(now.playoff_size() - 1); // its place in the round
        match.set_player1(one->id());
        match.set_player2(other->id());
        one->set_seed(++seed);
        other->set_seed(++seed);
    };
    // Two turns of this loop fill a quarter of the playoff, with one player of each group.
    for (int64_t column = 0; column < GROUP_COUNT; column++) {
        meet(entrantAt(FIRSTS, column), entrantAt(FOURTHS, column + 4));
        meet(entrantAt(SECONDS, column + 2), entrantAt(THIRDS, column + 6));
    }
}

bool drawPlayoff(Server& server, save::Tournament& now, int64_t)
{
    // If the clock was set back, this day has had a playoff before. Its winners mustn't settle the bets on this one.
    server.state.change<save::PastPlayoffs>().mutable_days()->erase(now.day());
    addFirstPlayoffRound(now);
    notifyPhase(server);
    notifyPlayoffOpponents(server, now, 0);
    return true;
}

/// Final places are 1, 2, 4, 8, 16 and 32. Their names are texts that follow each other.
std::string nameOfPlace(int64_t place)
{
    return text(WORD_MATCH_PLACES + std::bit_width(static_cast<uint64_t>(place)) - 1);
}

/// Notes the place, and mails a player the prize for it.
void awardFinalPlace(Server& server, save::MatchEntrant& entrant, int64_t place)
{
    entrant.set_place(place);
    auto player = server.player(entrant.id());
    if (player && !isBot(*player))
        mailPrize(*player, PLAYOFF_MAIL, nameOfPlace(place), dropForRank("MATCH_PLAYOFF_RANK_PRIZE", place));
}

/// Two fights. When each side has won one, the two teams that have won fight a third.
void playPlayoffMatch(Server& server, save::Tournament& now, save::Match& match)
{
    auto &one = *entrantOf(now, match.player1()), &other = *entrantOf(now, match.player2());
    bool isFinal = match.round() == FINAL_ROUND; // cheers raise morale, and those for the final only count there
    auto play = [&](save::MatchFight fight) {
        fight.set_morale1(isFinal ? one.final_morale() : one.morale());
        fight.set_morale2(isFinal ? other.final_morale() : other.morale());
        playFight(server, now, match, fight);
        bool isWon = match.fights(match.fights_size() - 1).is_won();
        isWon ? match.set_score1(match.score1() + 1) : match.set_score2(match.score2() + 1);
        return isWon;
    };
    updateTeams(server, now, one);
    updateTeams(server, now, other);
    bool hasTeamAWon = play(makeFight(one, other, msg::MatchReport::Fight::A));
    bool hasTeamBWon = play(makeFight(one, other, msg::MatchReport::Fight::B));
    if (hasTeamAWon != hasTeamBWon) {
        save::MatchFight deciding;
        deciding.set_kind(msg::MatchReport::Fight::DECIDING);
        deciding.set_team1(hasTeamAWon ? one.team_a() : one.team_b());
        deciding.set_team2(hasTeamAWon ? other.team_b() : other.team_a());
        play(deciding);
    }
    match.set_winner(match.score1() > match.score2() ? one.id() : other.id());
}

void crownChampion(Server& server, save::Tournament& now, int64_t champion)
{
    now.set_champion(champion);
    scheduleState(server).set_champion(champion); // remains when the next tournament opens
    awardFinalPlace(server, *entrantOf(now, champion), 1);
    if (auto player = server.player(champion))
        announce(server, NOTICE_ENTRY_MATCH_NO1, {player->info().nickname()});
}

/// Plays all matches of a round, and pairs their winners for the next one.
bool playPlayoffRound(Server& server, save::Tournament& now, int64_t round)
{
    std::vector<int64_t> winners;
    for (auto& match : *now.mutable_playoff()) {
        if (match.round() != round)
            continue;
        playPlayoffMatch(server, now, match);
        winners.push_back(match.winner());
        awardFinalPlace(server, *entrantOf(now, loserOf(match)), PLAYOFF_SIZE >> round); // 32, 16, 8 and so on
    }
    for (size_t i = 0; i + 1 < winners.size(); i += 2) {
        auto& match = *now.add_playoff();
        match.set_round(round + 1);
        match.set_screen(static_cast<int64_t>(i / 2)); // its place in the round
        match.set_player1(winners[i]);
        match.set_player2(winners[i + 1]);
    }
    if (round == 0)
        notifyPhase(server, NOTICE_MELEE_ELIMINATE_MATCH_BEGAN);
    if (round == FINAL_ROUND) {
        crownChampion(server, now, winners.front());
        notifyPhase(server);
    }
    notifyPlayoffOpponents(server, now, round + 1);
    return true;
}

bool announceFinal(Server& server, save::Tournament&, int64_t)
{
    notifyPhase(server, NOTICE_MELEE_FINAL_MATCH_BEGAN);
    return true;
}

/// Notes who has won, to settle each player's bets on the next visit.
void saveWinners(Server& server, const save::Tournament& now)
{
    constexpr int64_t KEPT = 100; // days
    auto& past = *server.state.change<save::PastPlayoffs>().mutable_days();
    eraseIf(past, [&](auto& each) { return each.first < dayAfter(now.day(), -KEPT); });
    for (auto& match : now.playoff()) {
        auto& noted = *past[now.day()].add_matches();
        noted.set_round(match.round());
        noted.set_screen(match.screen());
        noted.set_winner(match.winner());
    }
}

bool settleTournament(Server& server, save::Tournament& now, int64_t)
{
    now.clear_heaps(); // red packets that nobody has grabbed
    saveWinners(server, now);
    server.forEachInTurn(server.onlinePlayers(), [](Player& player) {
        player.server.change(player, [&] {
            settleBets(player);
            return 0;
        });
    });
    return true;
}

// --- the schedule

struct Step
{
    int64_t time;
    /// False as long as a part of it is left, so that a large tournament makes nobody else wait.
    bool (*take)(Server&, save::Tournament&, int64_t round);
    int64_t round = 0;
};

std::vector<Step> scheduleOf(int64_t day)
{
    std::vector<Step> schedule{{timeOf(day, GROUPS_ARE_DRAWN), drawGroups}};
    for (int64_t round = 0; round < GROUP_ROUNDS; round++)
        schedule.push_back({groupRoundTime(day, round), playGroupRound, round});
    schedule.push_back({groupRoundTime(day, GROUP_ROUNDS), endGroups});
    schedule.push_back({timeOf(day, PLAYOFF_IS_DRAWN), drawPlayoff});
    for (int64_t round = 0; round < FINAL_ROUND; round++)
        schedule.push_back({playoffRoundTime(day, round), playPlayoffRound, round});
    schedule.push_back({timeOf(day, FINAL_IS_NEAR), announceFinal});
    schedule.push_back({playoffRoundTime(day, FINAL_ROUND), playPlayoffRound, FINAL_ROUND});
    schedule.push_back({endTime(day), settleTournament});
    return schedule;
}

int64_t signUpTime(int64_t day)
{
    return timeOf(day, SIGN_UP_OPENS);
}

/// Makes room for the tournament of a new day. The one before is kept as the last one, unless it was called off.
void archiveTournament(Server& server, int64_t newDay)
{
    auto& all = server.state.change<save::Tournaments>();
    bool wasHeld = all.now().champion() != 0;
    if (wasHeld)
        all.mutable_last()->Swap(all.mutable_now());
    all.clear_now();
    bool comesAgain = all.last().day() == newDay; // after the clock was set back
    if (comesAgain)
        all.clear_last();
    // Players can still watch the last playoff, whose fights are then computed again from the teams. Matches of the
    // groups can't be watched any more.
    removeBatches<save::MatchTeams>(server, all.last().day());
    removeBatches<save::GroupMatches>(server);
}

void openSignUp(Server& server, int64_t day)
{
    archiveTournament(server, day);
    changeTournament(server).set_day(day);
    scheduleState(server).set_day(day);
    notifyPhase(server, NOTICE_MELEE_SINE_UP);
}

/// The day of the next tournament after `day`. If the server was off and has missed several tournaments, this is the
/// latest of them; the others aren't held.
int64_t tournamentDayAfter(Server& server, int64_t day)
{
    auto next = [&server](int64_t from) { return nextTournamentDay(server.opened(), dayAfter(from, 1)); };
    int64_t found = next(day);
    while (signUpTime(next(found)) <= server.now())
        found = next(found);
    return found;
}

/// Whether a tournament takes place: there must be a player who may take part.
bool isWanted(Server& server)
{
    return highestLevel(server) >= std::max<int64_t>(1, minimumLevel());
}

/// Returns when the following one begins, on that day.
int64_t endTournament(Server& server, int64_t followingDay)
{
    scheduleState(server).set_day(0);
    notifyPhase(server);
    return signUpTime(followingDay);
}

/// Takes the next step of the present tournament, or opens one if there is none. Returns when the step after it is due.
/// `followingDay` is the day of the tournament that comes after this one.
int64_t takeStep(Server& server, int64_t followingDay)
{
    auto& clock = scheduleState(server);
    if (!clock.day()) {
        openSignUp(server, nextTournamentDay(server.opened(), server.now()));
        return timeOf(clock.day(), GROUPS_ARE_DRAWN);
    }
    auto& now = *server.state.change<save::Tournaments>().mutable_now();
    auto schedule = scheduleOf(clock.day());
    auto step = static_cast<size_t>(now.steps());
    // Before its first step, bots fill the groups.
    bool takesPlace = step > 0 || (isWanted(server) && fillWithBots(server, now));
    if (!takesPlace)
        return endTournament(server, followingDay);
    bool isDone = schedule[step].take(server, now, schedule[step].round);
    if (!isDone)
        return clock.next(); // the next part is due as well
    now.set_steps(now.steps() + 1);
    bool wasLast = step + 1 >= schedule.size();
    return wasLast ? endTournament(server, followingDay) : schedule[step + 1].time;
}

/// Takes the step that is due, as if it were that moment. If it fails it is tried again, until the following tournament
/// is due: then this one is called off.
void takeStepAsOf(Server& server, int64_t dueAt)
{
    auto& clock = scheduleState(server);
    int64_t followingDay = tournamentDayAfter(server, clock.day() ? clock.day() : vz::startOfDay(dueAt));
    auto& present = tournamentOf(server);
    // Each part of a step has random numbers of its own.
    uint64_t seed = server.seed ^ static_cast<uint64_t>(dueAt + present.played() + present.told());
    try {
        Transaction step; // undone if it fails
        server.runAsOf(dueAt, seed, [&] { clock.set_next(takeStep(server, followingDay)); });
    } catch (const std::exception& error) {
        if (signUpTime(followingDay) > server.now())
            throw; // the server tries it again later
        vz::logError("a tournament is called off, as the next one is due: {}", error.what());
        clock.set_next(endTournament(server, followingDay));
    }
}

/// When signing up begins for a tournament that players can still enter.
int64_t nextSignUp(Server& server)
{
    int64_t day = nextTournamentDay(server.opened(), server.now());
    bool isTooLate = server.now() >= timeOf(day, GROUPS_ARE_DRAWN);
    return signUpTime(isTooLate ? tournamentDayAfter(server, day) : day);
}

}

bool stepTournament(Server& server)
{
    splitOldMessages(server);
    int64_t dueAt = server.state.get<save::TournamentClock>().next();
    if (dueAt > server.now())
        return false;
    // A bot's turn can cause this step. When that turn is undone afterwards, the step must stay.
    Transaction::Pause pause;
    bool isScheduled = dueAt != 0; // not in a new world, nor after the clock was corrected
    if (isScheduled)
        takeStepAsOf(server, dueAt);
    else
        scheduleState(server).set_next(nextSignUp(server));
    return true;
}

void rescheduleTournament(Server& server)
{
    if (!scheduleState(server).day())
        scheduleState(server).clear_next(); // `stepTournament` computes it anew
}

/// The match at that place of a playoff's round; null if there is none.
static const save::Match* findMatch(const google::protobuf::RepeatedPtrField<save::Match>& playoff, int64_t round,
                                    int64_t screen)
{
    for (auto& match : playoff)
        if (match.round() == round && match.screen() == screen)
            return &match;
    return nullptr;
}

void settleBets(Player& player)
{
    auto& bets = player.state.get<save::MatchPlayer>();
    auto& days = player.server.state.get<save::PastPlayoffs>().days();
    auto past = days.find(bets.day());
    if (past == days.end() || std::ranges::all_of(bets.stakes(), &save::MatchPlayer::Stake::is_claimed))
        return;
    int64_t right = 0, wrong = 0;
    for (auto& stake : *player.state.change<save::MatchPlayer>().mutable_stakes()) {
        auto match = findMatch(past->second.matches(), stake.match_index(), stake.screen_index());
        if (stake.is_claimed() || !match)
            continue;
        stake.set_is_claimed(true);
        match->winner() == stake.backed() ? right++ : wrong++;
    }
    int64_t gold = right * betTerms().right + wrong * betTerms().wrong;
    if (!gold)
        return;
    Mail mail{.entry = STAKES_MAIL, .arguments = {std::to_string(right), std::to_string(wrong)}};
    *mail.prizes.Add() = makePrize(ITEM_GOLD_ENTRY, gold);
    sendMail(player, mail);
}

Phase phaseOf(Server& server)
{
    auto& clock = server.state.get<save::TournamentClock>();
    if (clock.day())
        return phaseAt(clock.day(), server.now());
    // Between two tournaments the champion is shown, until the day of the next one begins.
    int64_t day = nextTournamentDay(server.opened(), server.now());
    bool beginsLaterToday = day <= server.now() && server.now() < signUpTime(day);
    return clock.champion() && !beginsLaterToday ? CHAMPION : WAITING;
}

const save::Tournament& tournamentOf(Server& server)
{
    return server.state.get<save::Tournaments>().now();
}

save::Tournament& changeTournament(Server& server)
{
    return *server.state.change<save::Tournaments>().mutable_now();
}

const save::Tournament& playoffOf(Server& server)
{
    auto& all = server.state.get<save::Tournaments>();
    return all.now().playoff().empty() ? all.last() : all.now();
}

save::Tournament& changePlayoff(Server& server)
{
    auto& all = server.state.change<save::Tournaments>();
    return all.now().playoff().empty() ? *all.mutable_last() : *all.mutable_now();
}

const save::Match& groupMatch(Server& server, int64_t number)
{
    return server.state.get<save::GroupMatches>(batchKey(tournamentOf(server).day(), number))
        .matches(placeInBatch(number));
}

save::Match& changeGroupMatch(Server& server, int64_t number)
{
    auto& some = server.state.change<save::GroupMatches>(batchKey(tournamentOf(server).day(), number));
    return *some.mutable_matches(placeInBatch(number));
}

const save::MatchEntrant* entrantOf(const save::Tournament& tournament, int64_t id)
{
    auto& all = tournament.entrants();
    auto found = std::ranges::find(all, id, &save::MatchEntrant::id);
    return found == all.end() ? nullptr : &*found;
}

save::MatchEntrant* entrantOf(save::Tournament& tournament, int64_t id)
{
    return const_cast<save::MatchEntrant*>(entrantOf(std::as_const(tournament), id));
}

int64_t loserOf(const save::Match& match)
{
    return match.winner() == match.player1() ? match.player2() : match.player1();
}

bool isStillInPlayoff(const save::Tournament& tournament, int64_t id)
{
    // Entrants get a seed when the playoff is drawn, and a final place when they are out.
    auto entrant = entrantOf(tournament, id);
    return entrant && entrant->seed() && !entrant->place();
}

const save::Match* playoffMatch(const save::Tournament& tournament, int64_t round, int64_t screen)
{
    return findMatch(tournament.playoff(), round, screen);
}

save::Match* playoffMatch(save::Tournament& tournament, int64_t round, int64_t screen)
{
    return const_cast<save::Match*>(playoffMatch(std::as_const(tournament), round, screen));
}

std::array<msg::LineupRecord, 2> halvesOf(Player& player)
{
    constexpr int PLACES = 6, TAKEN[TEAM_SIZE] = {1, 3, 5}; // in the middle of the front row, and at both ends behind
    auto& main = savedLineup(player, LINEUP_TYPE_MAIN);
    std::array<msg::LineupRecord, 2> halves;
    for (auto& half : halves) {
        half.mutable_units()->Resize(PLACES, 0);
        half.set_team_spell(main.team_spell());
    }
    size_t number = 0;
    for (int64_t hero : main.units())
        if (hero) {
            halves[number / TEAM_SIZE].set_units(TAKEN[number % TEAM_SIZE], hero);
            number++;
        }
    return halves;
}

void formTeams(Player& bot)
{
    auto [a, b] = halvesOf(bot);
    *lineupOf(bot, LINEUP_TYPE_MATCH_A).mutable_units() = a.units();
    *lineupOf(bot, LINEUP_TYPE_MATCH_B).mutable_units() = b.units();
    lineupOf(bot, LINEUP_TYPE_MATCH_A).set_team_spell(a.team_spell());
    lineupOf(bot, LINEUP_TYPE_MATCH_B).set_team_spell(b.team_spell());
}

bool hasTeams(Player& player)
{
    auto isWhole = [&](int64_t entry) {
        auto heroes = std::ranges::count_if(savedLineup(player, entry).units(), [](int64_t hero) { return hero != 0; });
        return heroes == TEAM_SIZE;
    };
    return isWhole(LINEUP_TYPE_MATCH_A) && isWhole(LINEUP_TYPE_MATCH_B);
}

int signUpForTournament(Player& player)
{
    int64_t id = player.info().id();
    if (player.level() < minimumLevel())
        return proto::LEVEL_TOO_LOW;
    // After the clock was set back, the groups may be drawn already.
    if (phaseOf(player.server) != SIGN_UP || tournamentOf(player.server).matches())
        return SIGN_UP_OVER;
    if (isBot(player))
        formTeams(player);
    if (!hasTeams(player))
        return TEAMS_NOT_FULL;
    if (entrantOf(tournamentOf(player.server), id))
        return proto::ALREADY_DONE;
    auto& now = changeTournament(player.server);
    if (now.entrants_size() >= MIN_ENTRANTS && isBot(player))
        return proto::LIMIT_REACHED;
    // Bots make room for players.
    auto bot = std::ranges::find_if(*now.mutable_entrants(), [](auto& each) { return isBot(each.id()); });
    if (now.entrants_size() >= MIN_ENTRANTS && bot != now.mutable_entrants()->end())
        bot->set_id(id);
    else
        addEntrant(now, id);
    return 0;
}

msg::FightArg inputOf(Server& server, const save::Tournament& tournament, const save::MatchFight& fight)
{
    auto team = [&](int64_t number, int64_t morale) {
        msg::FightTeamInfo info;
        info.ParseFromString(savedTeam(server, tournament, number));
        addMoraleBonus(info, morale);
        return info;
    };
    vz::Random chance(static_cast<uint64_t>(fight.chance()));
    return fightBetween(FIGHT_TYPE_MATCH, team(fight.team1(), fight.morale1()), team(fight.team2(), fight.morale2()),
                        chance);
}

std::pair<MatchPoints, MatchPoints> pointsOf(const save::MatchFight& fight)
{
    auto rule = groupPoints();
    auto standing = std::popcount(static_cast<uint64_t>(fight.is_won() ? fight.standing1() : fight.standing2()));
    MatchPoints winner{rule.won, rule.eachStanding * standing};
    MatchPoints loser{rule.lost, rule.eachFallen * (TEAM_SIZE - standing)};
    return fight.is_won() ? std::pair(winner, loser) : std::pair(loser, winner);
}

}
