#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/lineup.pb.h"
#include "message/tournament.pb.h"
#include "server/Feature.h"
#include "server/changes.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "server/growth.h"
#include "server/lineup.h"
#include "server/mail.h"
#include "server/playerSearch.h"
#include "server/rankings.h"
#include "server/refusals.h"
#include "server/tournament.h"
#include "vz/Date.h"
#include "vz/ranges.h"

// What players and bots do at the tournament: look, sign up, cheer, bet and worship the champion.
//
// The tournament's messages leave open what is in their records. `write` fills them with the messages that
// matches.proto defines for that.

namespace server {

using namespace tournament;

namespace {

/// Gives back the stakes that are still open. To be called after `settleBets`, which has paid for all other bets. These
/// were made at a tournament that was called off: a wrong clock had begun it too early, or it couldn't go on.
void returnStakes(Player& player)
{
    auto& stakes = player.state.get<save::MatchPlayer>().stakes();
    int64_t open = std::ranges::count(stakes, false, &save::MatchPlayer::Stake::is_claimed);
    if (!open)
        return;
    Prizes gold;
    *gold.Add() = makePrize(ITEM_GOLD_ENTRY, open * betTerms().stake);
    mailUnclaimed(player, FUNCTION_MELEE, gold);
}

/// Begins a new record for the tournament of that day. The bets in the old one are settled first.
void beginRecord(Player& player, int64_t day)
{
    settleBets(player);
    returnStakes(player);
    auto& own = player.state.change<save::MatchPlayer>();
    save::MatchPlayer fresh;
    fresh.set_day(day);
    fresh.set_worships(own.worships()); // today's: `beginDay` resets them
    fresh.set_joined(own.joined());     // perhaps the player has signed up for the next tournament already
    own = fresh;
}

/// What the player has done at the last tournament that had a playoff. When there has been a newer one, a new record
/// begins.
save::MatchPlayer& ownState(Player& player)
{
    int64_t day = playoffOf(player.server).day();
    if (player.state.get<save::MatchPlayer>().day() != day)
        beginRecord(player, day);
    return player.state.change<save::MatchPlayer>();
}

msg::Fighter describeFighter(Server& server, int64_t id)
{
    msg::Fighter fighter;
    fighter.set_id(id);
    auto who = server.player(id);
    if (!who)
        return fighter;
    fillPlayerInfo(fighter, who->info());
    fighter.set_ability(powerOf(*who, fightingLineup(*who, LINEUP_TYPE_MATCH_A).units()) +
                        powerOf(*who, fightingLineup(*who, LINEUP_TYPE_MATCH_B).units()));
    return fighter;
}

// --- tables

bool isOver(const save::Match& match)
{
    return match.winner() != 0;
}

/// The player's own matches.
template<class Records>
void fillGroupTable(Player& player, Records& records)
{
    auto& now = tournamentOf(player.server);
    int64_t self = player.info().id();
    for (int64_t i = 0; i < now.matches(); i++) {
        auto& match = groupMatch(player.server, i);
        bool isFirst = match.player1() == self;
        if (!isFirst && match.player2() != self)
            continue;
        msg::GroupMatch shown;
        shown.set_id(i + 1);
        shown.set_round(match.round() + 1);
        shown.set_time(groupRoundTime(now.day(), match.round()));
        *shown.mutable_foe() = describeFighter(player.server, isFirst ? match.player2() : match.player1());
        shown.set_score(isFirst ? match.score1() : match.score2());
        shown.set_foe_score(isFirst ? match.score2() : match.score1());
        shown.set_is_over(isOver(match));
        write(*records.Add(), shown);
    }
}

int queryGroups(Player& player, const msg::MatchGroupTableReq&, msg::MatchGroupTableRes& reply)
{
    fillGroupTable(player, *reply.mutable_group_table());
    return 0;
}

/// The ranking of the player's own group. Players who don't take part see the best entrants of all groups instead.
int queryGroupRanking(Player& player, const msg::MatchGroupLadderReq&, msg::MatchGroupLadderRes& reply)
{
    auto& now = tournamentOf(player.server);
    if (!now.matches()) // the groups haven't been drawn yet
        return 0;
    auto self = entrantOf(now, player.info().id());
    auto isShown = [self](const save::MatchEntrant& entrant) {
        return self ? entrant.group() == self->group() : entrant.overall() <= PLAYOFF_SIZE;
    };
    std::vector<save::MatchEntrant> rows;
    std::ranges::copy_if(now.entrants(), std::back_inserter(rows), isShown);
    std::ranges::stable_sort(rows, {}, &save::MatchEntrant::overall);
    for (auto& entrant : rows) {
        msg::GroupPlace place;
        *place.mutable_who() = describeFighter(player.server, entrant.id());
        place.set_rank(self ? entrant.rank() : entrant.overall());
        place.set_wins(entrant.wins());
        place.set_losses(entrant.losses());
        place.set_score(entrant.score());
        place.set_overall(entrant.overall());
        write(*reply.add_records(), place);
    }
    return 0;
}

// --- cheers

/// Whether players now cheer for the finalists: the final counts its cheers separately.
bool isFinalNear(Server& server)
{
    return phaseOf(server) >= FINAL_SOON || playoffMatch(tournamentOf(server), FINAL_ROUND, 0);
}

/// 0 for players who don't take part.
int64_t moraleOf(const save::MatchEntrant* entrant, bool isFinal)
{
    if (!entrant)
        return 0;
    return isFinal ? entrant->final_morale() : entrant->morale();
}

void setMorale(save::MatchEntrant& entrant, bool isFinal, int64_t morale)
{
    isFinal ? entrant.set_final_morale(morale) : entrant.set_morale(morale);
}

/// Tells clients whose red packet they can grab. A heap is all the packets that one player has thrown.
msg::MatchPacket describePacket(Server& server, const save::MatchHeap& heap)
{
    msg::MatchPacket packet;
    packet.set_owner(heap.owner());
    packet.set_final(heap.final());
    if (auto owner = server.player(heap.owner()))
        packet.set_name(owner->info().nickname());
    return packet;
}

/// Lets the others load again which packets they may grab.
void notifyOthers(Server& server, int64_t self, const msg::MatchRedPacketNotify& notify)
{
    for (auto& player : server.onlinePlayers())
        if (player->info().id() != self)
            player->send(notify);
}

/// Throws red packets into the crowd, which all others may grab.
void throwPackets(Server& server, save::Tournament& now, int64_t owner, bool isFinal, int64_t count)
{
    auto& heaps = *now.mutable_heaps();
    auto heap =
        std::ranges::find_if(heaps, [&](auto& each) { return each.owner() == owner && each.final() == isFinal; });
    if (heap == heaps.end()) {
        heaps.Add();
        heap = heaps.end() - 1;
        heap->set_owner(owner);
        heap->set_final(isFinal);
    }
    heap->set_left(heap->left() + count);
    msg::NewPacket news;
    *news.mutable_packet() = describePacket(server, *heap);
    msg::MatchRedPacketNotify notify;
    write(notify, news);
    notifyOthers(server, owner, notify);
}

/// Players cheer for themselves, until the final begins.
int cheer(Player& player, const msg::MatchInspireReq& request, msg::MatchInspireRes& reply)
{
    auto& server = player.server;
    auto& now = changeTournament(server);
    if (!isStillInPlayoff(now, player.info().id()) || phaseOf(server) < PLAYOFF_SOON || phaseOf(server) > FINAL_SOON)
        return proto::NOT_YET;
    auto& entrant = *entrantOf(now, player.info().id());
    bool isFinal = isFinalNear(server);
    auto rule = cheeringOf(isFinal);
    int64_t morale = moraleOf(&entrant, isFinal), times = request.amount();
    if (times < 1 || times > (rule.maxMorale - morale) / rule.moralePerCheer)
        return proto::LIMIT_REACHED;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, rule.price(morale, times)}}))
        return proto::NOT_ENOUGH;
    morale += times * rule.moralePerCheer;
    setMorale(entrant, isFinal, morale);
    throwPackets(server, now, entrant.id(), isFinal, times * rule.redPackets);
    reply.set_morale(morale);
    reply.set_morale_diamond(rule.price(morale));
    reply.set_morale_max(rule.maxMorale);
    return 0;
}

bool hasGrabbed(Player& player, const save::MatchHeap& heap)
{
    return vz::contains(heap.final() ? ownState(player).grabbed_final() : ownState(player).grabbed(), heap.owner());
}

bool canGrab(Player& player, const save::MatchHeap& heap)
{
    return heap.left() > 0 && heap.owner() != player.info().id() && !hasGrabbed(player, heap);
}

bool hasGrabbedAll(Player& player)
{
    return ownState(player).grabbed_size() + ownState(player).grabbed_final_size() >= MAX_RED_PACKETS;
}

int grab(Player& player, const msg::MatchRedPacketReq& request, msg::MatchRedPacketRes& reply)
{
    auto& heaps = *changeTournament(player.server).mutable_heaps();
    auto heap = std::ranges::find_if(heaps, [&](auto& each) {
        return each.owner() == request.owner() && each.final() == request.final() && canGrab(player, each);
    });
    if (heap == heaps.end())
        return proto::NOT_FOUND;
    if (hasGrabbedAll(player))
        return proto::LIMIT_REACHED;
    heap->set_left(heap->left() - 1);
    if (heap->left() == 0) {
        const msg::MatchRedPacketNotify WITHOUT_NEW_PACKET;
        notifyOthers(player.server, player.info().id(), WITHOUT_NEW_PACKET);
    }
    auto& own = ownState(player);
    heap->final() ? own.add_grabbed_final(heap->owner()) : own.add_grabbed(heap->owner());
    *reply.mutable_prizeentries() = roll(player.server, cheeringOf(heap->final()).prizeDrop, player.level());
    player.give(reply.prizeentries());
    return 0;
}

// --- the playoff

enum class Entrants { All, OfPlayoff };

/// The entrants, the best first. Those who are out since the same round are ordered by the ranking of the groups.
/// Entrants without a final place, such as those who missed the playoff, follow after all others.
std::vector<const save::MatchEntrant*> rankedEntrants(const save::Tournament& tournament, Entrants which)
{
    std::vector<const save::MatchEntrant*> order;
    for (auto& entrant : tournament.entrants())
        if (which == Entrants::All || entrant.seed())
            order.push_back(&entrant);
    std::ranges::stable_sort(order, {}, [](auto entrant) {
        return std::pair(entrant->place() ? entrant->place() : PLAYOFF_SIZE + 1, entrant->overall());
    });
    return order;
}

/// All matches of the playoff, the player's own morale, and the red packets that the player can grab.
msg::PlayoffTable playoffTable(Player& player)
{
    auto& server = player.server;
    auto& playoff = playoffOf(server);
    msg::PlayoffTable table;
    // Clients list those who have come equally far in this order.
    for (auto entrant : rankedEntrants(playoff, Entrants::OfPlayoff))
        *table.add_fighters() = describeFighter(server, entrant->id());
    for (auto& match : playoff.playoff()) {
        auto& shown = *table.add_matches();
        shown.set_match_index(match.round());
        shown.set_screen_index(match.screen()); // its place in the round
        shown.set_player1(match.player1());
        shown.set_player2(match.player2());
        shown.set_winner(match.winner());
        shown.set_time(playoffRoundTime(playoff.day(), match.round()));
        shown.set_backers1(match.backers1());
        shown.set_backers2(match.backers2());
    }
    auto rule = cheeringOf(/*isFinal=*/false); // `finalInfo` has the cheers for the final
    table.set_morale(moraleOf(entrantOf(playoff, player.info().id()), /*isFinal=*/false));
    table.set_morale_diamond(rule.price(table.morale()));
    table.set_morale_max(rule.maxMorale);
    table.set_is_in(isStillInPlayoff(playoff, player.info().id()));
    // Only the present tournament has packets. `playoff` may still be that of the last one.
    for (auto& heap : tournamentOf(server).heaps())
        if (!hasGrabbedAll(player) && canGrab(player, heap))
            *table.add_packets() = describePacket(server, heap);
    return table;
}

/// The fighters are both finalists and, once the final is over, the third.
msg::FinalInfo finalInfo(Player& player)
{
    auto& server = player.server;
    auto& playoff = playoffOf(server);
    msg::FinalInfo info;
    auto match = playoffMatch(playoff, FINAL_ROUND, 0);
    if (!match)
        return info;
    info.set_player1(match->player1());
    info.set_player2(match->player2());
    info.set_winner(match->winner());
    info.set_time(playoffRoundTime(playoff.day(), FINAL_ROUND));
    auto &one = *entrantOf(playoff, match->player1()), &other = *entrantOf(playoff, match->player2());
    info.set_player1_morale(one.final_morale());
    info.set_player2_morale(other.final_morale());
    auto rule = cheeringOf(/*isFinal=*/true);
    info.set_morale_diamond(rule.price(moraleOf(entrantOf(playoff, player.info().id()), /*isFinal=*/true)));
    info.set_morale_max(rule.maxMorale);
    info.add_likes(one.likes());
    info.add_likes(other.likes());
    info.set_liked(ownState(player).liked());
    for (int64_t id : {match->player1(), match->player2()})
        *info.add_fighters() = describeFighter(server, id);
    constexpr size_t THIRD = 2;
    if (match->winner())
        *info.add_fighters() = describeFighter(server, rankedEntrants(playoff, Entrants::OfPlayoff)[THIRD]->id());
    return info;
}

msg::MatchBet shownBet(const save::MatchPlayer::Stake& stake)
{
    msg::MatchBet bet;
    bet.set_match_index(stake.match_index());
    bet.set_screen_index(stake.screen_index());
    bet.set_bet_player(stake.backed());
    return bet;
}

template<class Bets>
void fillBets(Player& player, Bets& bets)
{
    for (auto& stake : ownState(player).stakes())
        *bets.Add() = shownBet(stake);
}

int queryPlayoff(Player& player, const msg::MatchMasterTableReq&, msg::MatchMasterTableRes& reply)
{
    write(*reply.mutable_master_table(), playoffTable(player));
    fillBets(player, *reply.mutable_bets());
    return 0;
}

int queryFinal(Player& player, const msg::MatchMasterResultReq&, msg::MatchMasterResultRes& reply)
{
    write(*reply.mutable_final_info(), finalInfo(player));
    return 0;
}

// --- coming in

msg::Champion championOf(Server& server)
{
    msg::Champion champion;
    if (int64_t id = server.state.get<save::TournamentClock>().champion())
        *champion.mutable_who() = describeFighter(server, id);
    return champion;
}

int queryState(Player& player, const msg::MatchStateReq&, msg::MatchStateRes& reply)
{
    reply.set_match_state(phaseOf(player.server));
    write(*reply.mutable_player_info(), championOf(player.server));
    return 0;
}

/// All that the tournament's screen needs when it opens.
int enter(Player& player, const msg::MatchEnterReq&, msg::MatchEnterRes& reply)
{
    auto& server = player.server;
    auto& clock = server.state.get<save::TournamentClock>();
    auto phase = phaseOf(server);
    bool isOn = clock.day() != 0;
    reply.set_match_state(phase);
    reply.set_worship(ownState(player).worships());
    reply.set_is_join(isOn && entrantOf(tournamentOf(server), player.info().id()));
    *reply.mutable_lineup1() = savedLineup(player, LINEUP_TYPE_MATCH_A).units();
    *reply.mutable_lineup2() = savedLineup(player, LINEUP_TYPE_MATCH_B).units();
    reply.set_lineup1_ability(powerOf(player, reply.lineup1()));
    reply.set_lineup2_ability(powerOf(player, reply.lineup2()));
    if (isOn)
        fillGroupTable(player, *reply.mutable_group_table());
    if (phase >= PLAYOFF_SOON) { // also between two tournaments: then the last playoff is shown
        fillBets(player, *reply.mutable_bets());
        write(*reply.mutable_master_table(), playoffTable(player));
        write(*reply.mutable_master_final_info(), finalInfo(player));
    }
    msg::TournamentDay day;
    day.set_day(isOn ? clock.day() : vz::startOfDay(clock.next()));
    day.set_entrants(isOn ? tournamentOf(server).entrants_size() : 0);
    *day.mutable_champion() = championOf(server);
    write(reply, day);
    return 0;
}

int join(Player& player, const msg::MatchJoinReq&, msg::MatchJoinRes&)
{
    int error = signUpForTournament(player);
    if (!error)
        ownState(player).set_joined(tournamentOf(player.server).day());
    return error;
}

// --- teams

/// For players without teams these are the halves of their main line-up.
int queryTeams(Player& player, const msg::QueryMatchLineupReq&, msg::QueryMatchLineupRes& reply)
{
    std::array teams{savedLineup(player, LINEUP_TYPE_MATCH_A), savedLineup(player, LINEUP_TYPE_MATCH_B)};
    auto isEmpty = [](auto& team) { return std::ranges::all_of(team.units(), [](int64_t hero) { return hero == 0; }); };
    if (std::ranges::all_of(teams, isEmpty))
        teams = halvesOf(player);
    *reply.mutable_lineup_a() = withSpells(player, teams[0], LINEUP_TYPE_MATCH_A);
    *reply.mutable_lineup_b() = withSpells(player, teams[1], LINEUP_TYPE_MATCH_B);
    return 0;
}

int saveTeams(Player& player, const msg::MatchLineupReq& request, msg::MatchLineupRes& reply)
{
    std::vector<int64_t> all(request.units_a().begin(), request.units_a().end());
    all.insert(all.end(), request.units_b().begin(), request.units_b().end());
    std::erase(all, 0);
    std::ranges::sort(all);
    if (std::ranges::adjacent_find(all) != all.end()) // no hero fights in both
        return proto::NOT_FOUND;
    auto count = [](auto& units) { return std::ranges::count_if(units, [](int64_t hero) { return hero != 0; }); };
    if (count(request.units_a()) != TEAM_SIZE || count(request.units_b()) != TEAM_SIZE)
        return proto::NOT_YET;
    if (!setLineup(player, LINEUP_TYPE_MATCH_A, request.units_a(), request.supers_a(), request.spell_a()) ||
        !setLineup(player, LINEUP_TYPE_MATCH_B, request.units_b(), request.supers_b(), request.spell_b()))
        return proto::NOT_FOUND;
    msg::TeamPowers powers;
    powers.set_ability_a(powerOf(player, request.units_a()));
    powers.set_ability_b(powerOf(player, request.units_b()));
    write(reply, powers);
    return 0;
}

// --- reports

/// `standing` has a bit for each place whose hero is alive at the end.
msg::MatchReport::Side sideOf(const msg::FightTeamInfo& team, int64_t standing, const MatchPoints& points)
{
    msg::MatchReport::Side side;
    for (auto& unit : team.units()) {
        auto& hero = *side.add_heroes();
        hero.set_entry(unit.refer());
        hero.set_quality(unit.quality());
        hero.set_stands(standing >> unit.position() & 1);
    }
    side.set_base(points.forResult);
    side.set_more(points.forHeroes);
    return side;
}

enum class Score { Points, FightsWon };

/// What a fight brings each side: points in the groups, and in the playoff 1 for the winner.
std::pair<MatchPoints, MatchPoints> scoresOf(const save::MatchFight& fight, Score score)
{
    if (score == Score::Points)
        return pointsOf(fight);
    return std::pair(MatchPoints{fight.is_won()}, MatchPoints{!fight.is_won()});
}

/// Lets players watch a fight. Its report is only made when somebody asks for it, and again when the server has dropped
/// it since.
void makeFightReport(Server& server, const msg::FightArg& input, save::MatchFight& fight)
{
    if (hasReport(server, fight.report()))
        return;
    auto results = computeWithReport(server, input);
    fight.set_report(results.empty() ? "" : results[0].reporter_id());
}

msg::MatchReport reportOf(Server& server, const save::Tournament& tournament, save::Match& match, Score score)
{
    msg::MatchReport report;
    *report.mutable_left() = describeFighter(server, match.player1());
    *report.mutable_right() = describeFighter(server, match.player2());
    report.set_has_points(score == Score::Points);
    bool isDraw = score == Score::Points && match.score1() == match.score2();
    report.set_winner(isDraw ? 0 : match.winner());
    for (auto& fight : *match.mutable_fights()) {
        auto input = inputOf(server, tournament, fight);
        makeFightReport(server, input, fight);
        auto& shown = *report.add_fights();
        shown.set_report_id(fight.report());
        // The kind of a fight says which teams are in it: both first ones, both second ones, or the two that have won.
        shown.set_teams(static_cast<msg::MatchReport::Fight::Teams>(fight.kind()));
        shown.set_is_won(fight.is_won());
        auto [left, right] = scoresOf(fight, score);
        *shown.mutable_left() = sideOf(input.attackers(0).team_info(), fight.standing1(), left);
        *shown.mutable_right() = sideOf(input.defenders(0).team_info(), fight.standing2(), right);
    }
    return report;
}

int queryGroupReport(Player& player, const msg::MatchGroupReportReq& request, msg::MatchGroupReportRes& reply)
{
    auto& now = tournamentOf(player.server);
    int64_t number = request.table_id(); // of a match, from 1
    if (number < 1 || number > now.matches())
        return proto::NOT_FOUND;
    auto& match = changeGroupMatch(player.server, number - 1);
    if (!isOver(match))
        return proto::NOT_YET;
    write(reply, reportOf(player.server, now, match, Score::Points));
    return 0;
}

int queryPlayoffReport(Player& player, const msg::MatchMasterReportReq& request, msg::MatchMasterReportRes& reply)
{
    auto& playoff = changePlayoff(player.server);
    auto match = playoffMatch(playoff, request.match_index(), request.screen_index());
    if (!match)
        return proto::NOT_FOUND;
    if (!isOver(*match))
        return proto::NOT_YET;
    write(reply, reportOf(player.server, playoff, *match, Score::FightsWon));
    return 0;
}

// --- bets

/// Backs one of the two players of a match: one bet for each match, and only a few in a round.
int bet(Player& player, const msg::MatchBetReq& request, msg::MatchBetRes& reply)
{
    auto& now = changeTournament(player.server);
    auto match = playoffMatch(now, request.match_index(), request.screen_index());
    bool isFirst = match && request.bet_player() == match->player1();
    if (!match || (!isFirst && request.bet_player() != match->player2()))
        return proto::NOT_FOUND;
    if (isOver(*match))
        return BOUT_OVER;
    auto& stakes = *ownState(player).mutable_stakes();
    // `match_index` is the round, `screen_index` the match in it.
    auto isInRound = [&](auto& stake) { return stake.match_index() == request.match_index(); };
    auto isOnMatch = [&](auto& stake) { return isInRound(stake) && stake.screen_index() == request.screen_index(); };
    if (std::ranges::any_of(stakes, isOnMatch))
        return proto::ALREADY_DONE;
    auto terms = betTerms();
    if (std::ranges::count_if(stakes, isInRound) >= terms.mostPerRound)
        return proto::LIMIT_REACHED;
    if (!player.pay({{ITEM_GOLD_ENTRY, terms.stake}}))
        return proto::NOT_ENOUGH;
    auto& stake = *stakes.Add();
    stake.set_id(stakes.size());
    stake.set_match_index(request.match_index());
    stake.set_screen_index(request.screen_index());
    stake.set_backed(request.bet_player());
    isFirst ? match->set_backers1(match->backers1() + 1) : match->set_backers2(match->backers2() + 1);
    *reply.mutable_bet() = shownBet(stake);
    return 0;
}

/// The newest bet comes first.
int queryBets(Player& player, const msg::MatchBetQueryReq&, msg::MatchBetQueryRes& reply)
{
    using Stake = msg::MatchStakes::Stake;
    auto& playoff = playoffOf(player.server);
    msg::MatchStakes all;
    for (int i = ownState(player).stakes_size() - 1; i >= 0; i--) {
        auto& stake = ownState(player).stakes(i);
        auto match = playoffMatch(playoff, stake.match_index(), stake.screen_index());
        if (!match) // the clock was set back, and that day's tournament is played again
            continue;
        auto& shown = *all.add_stakes();
        shown.set_id(stake.id());
        shown.set_match_index(stake.match_index());
        *shown.mutable_backed() = describeFighter(player.server, stake.backed());
        *shown.mutable_foe() =
            describeFighter(player.server, match->player1() == stake.backed() ? match->player2() : match->player1());
        shown.set_state(!isOver(*match)                     ? Stake::OPEN
                        : match->winner() == stake.backed() ? Stake::RIGHT
                                                            : Stake::WRONG);
        shown.set_is_claimed(stake.is_claimed());
    }
    write(reply, all);
    return 0;
}

/// Pays for a bet. A wrong one brings something, too.
int claim(Player& player, const msg::MatchBetPrizeReq& request, msg::MatchBetPrizeRes& reply)
{
    auto& stakes = *ownState(player).mutable_stakes();
    auto stake = std::ranges::find(stakes, request.bet_id(), &save::MatchPlayer::Stake::id);
    auto match = stake == stakes.end()
                     ? nullptr
                     : playoffMatch(playoffOf(player.server), stake->match_index(), stake->screen_index());
    if (!match)
        return proto::NOT_FOUND;
    if (!isOver(*match))
        return proto::NOT_YET;
    if (stake->is_claimed())
        return proto::ALREADY_DONE;
    stake->set_is_claimed(true);
    auto terms = betTerms();
    Prizes prizes;
    player.give(TYPE_ITEM, ITEM_GOLD_ENTRY, match->winner() == stake->backed() ? terms.right : terms.wrong, &prizes);
    msg::StakePrize prize;
    prize.set_id(stake->id());
    *prize.mutable_prizes() = prizes;
    write(reply, prize);
    return 0;
}

// --- honour

template<class Reply>
void fillLikes(Player& player, Reply& reply)
{
    auto& playoff = playoffOf(player.server);
    if (auto match = playoffMatch(playoff, FINAL_ROUND, 0))
        for (int64_t id : {match->player1(), match->player2()})
            reply.add_likes(entrantOf(playoff, id)->likes());
}

int like(Player& player, const msg::MatchLikeReq& request, msg::MatchLikeRes& reply)
{
    auto& playoff = changePlayoff(player.server);
    auto match = playoffMatch(playoff, FINAL_ROUND, 0);
    if (!match || (request.owner() != match->player1() && request.owner() != match->player2()))
        return proto::NOT_FOUND;
    if (ownState(player).liked())
        return proto::ALREADY_DONE;
    ownState(player).set_liked(request.owner());
    auto& liked = *entrantOf(playoff, request.owner());
    liked.set_likes(liked.likes() + 1);
    fillLikes(player, reply);
    return 0;
}

int queryLikes(Player& player, const msg::MatchQueryLikeReq&, msg::MatchQueryLikeRes& reply)
{
    fillLikes(player, reply);
    return 0;
}

/// Once a day players worship the champion, and get a prize for it.
int worship(Player& player, const msg::MatchWorshipReq&, msg::MatchWorshipRes& reply)
{
    if (phaseOf(player.server) != CHAMPION)
        return proto::NOT_YET;
    if (ownState(player).worships())
        return proto::ALREADY_DONE;
    ownState(player).set_worships(1);
    *reply.mutable_prizeentries() = roll(player.server, setting("MATCH_WORSHIP_AWARD"), player.level());
    player.give(reply.prizeentries());
    reply.set_worship(1);
    return 0;
}

/// The final ranking of the last tournament that is over.
int queryRanking(Player& player, const msg::MatchLadderReq&, msg::MatchLadderRes& reply)
{
    auto& all = player.server.state.get<save::Tournaments>();
    auto& last = all.now().champion() ? all.now() : all.last();
    constexpr int64_t NO_VALUE = 0; // their order alone tells the ranks
    std::vector<Place> places;
    for (auto entrant : rankedEntrants(last, Entrants::All))
        if (auto who = player.server.player(entrant->id()))
            places.push_back({who.get(), NO_VALUE});
    auto columns = [](const Place& place) {
        auto& info = place.who->info();
        return items(info.level(), info.ability(), guildNameOf(*place.who));
    };
    // Without the guild: the client knows the player's own.
    auto ownColumns = [](const Place& place) { return items(place.who->level(), place.who->info().ability()); };
    fill(*reply.mutable_ladder(), player, places, columns, ownColumns);
    return 0;
}

/// Bets on a tournament that is over, and that weren't claimed, are paid by mail. The player can worship again.
void beginDay(Player& player)
{
    settleBets(player);
    player.state.change<save::MatchPlayer>().set_worships(0);
}

/// Whether a match on which the player has bet is over, so that the bet can be claimed. It pays also if it was wrong.
bool hasUnclaimedBet(Player& player)
{
    auto& own = player.state.get<save::MatchPlayer>();
    auto& playoff = playoffOf(player.server);
    return own.day() == playoff.day() && std::ranges::any_of(own.stakes(), [&](auto& stake) {
               auto match = playoffMatch(playoff, stake.match_index(), stake.screen_index());
               return !stake.is_claimed() && match && isOver(*match);
           });
}

/// The red dot is on when the player can sign up, claim a bet, or worship the champion.
void updateRedDots(Player& player)
{
    auto& own = player.state.get<save::MatchPlayer>();
    auto phase = phaseOf(player.server);
    bool canSignUp = phase == SIGN_UP && own.joined() != player.server.state.get<save::TournamentClock>().day();
    bool isPaidByMail = phase > FINAL; // `settleBets` then sends what wasn't claimed
    bool canClaimBet = phase >= PLAYOFF && !isPaidByMail && hasUnclaimedBet(player);
    bool canWorship = phase == CHAMPION && !own.worships();
    setRedDot(player.state, proto::RED_MATCH, canSignUp || canClaimBet || canWorship);
}

// --- bots

/// A bot signs up if there is a player of about its level. Without such a player, only one bot in four signs up.
int signUpAsBot(Player& bot)
{
    constexpr int64_t AT_MOST = GROUP_COUNT * GROUP_SIZE * 3 / 4; // bots fill the rest when sign-up is over
    constexpr size_t ONE_IS_ENOUGH = 1;
    auto& server = bot.server;
    bool hasEqual = !playersOfSimilarLevel(bot, ONE_IS_ENOUGH).empty();
    if (tournamentOf(server).entrants_size() >= AT_MOST)
        return proto::NOT_YET;
    if (!hasEqual && server.botRandom.between(1, 4) > 1)
        return proto::NOT_YET;
    return signUpForTournament(bot);
}

/// Adds a backer to one of the players of a match that isn't over, mostly to the stronger one.
void addBacker(Server& server, save::Tournament& now)
{
    std::vector<save::Match*> open;
    for (auto& match : *now.mutable_playoff())
        if (!isOver(match))
            open.push_back(&match);
    if (open.empty())
        return;
    auto& match = *server.botRandom.oneOf(open);
    auto one = server.player(match.player1()), other = server.player(match.player2());
    bool isForFirst = one && other && wouldWin(*one, *other); // drawn by chance, in favour of the stronger one
    if (isForFirst)
        match.set_backers1(match.backers1() + 1);
    else
        match.set_backers2(match.backers2() + 1);
}

void takePacketsAsBots(Server& server, save::Tournament& now)
{
    for (auto& heap : *now.mutable_heaps())
        heap.set_left(std::max<int64_t>(0, heap.left() - server.botRandom.between(0, 2)));
}

void likeFinalistAsBots(Server& server, save::Tournament& now)
{
    auto match = playoffMatch(now, FINAL_ROUND, 0);
    if (!match)
        return;
    auto& liked = *entrantOf(now, server.botRandom.between(0, 1) ? match->player1() : match->player2());
    liked.set_likes(liked.likes() + server.botRandom.between(1, 5));
}

/// Now and then one of the bots that are still in the playoff cheers for itself.
void cheerAsBot(Server& server, save::Tournament& now)
{
    constexpr int64_t ONE_IN = 3;
    std::vector<save::MatchEntrant*> bots;
    for (auto& entrant : *now.mutable_entrants())
        if (isBot(entrant.id()) && isStillInPlayoff(now, entrant.id()))
            bots.push_back(&entrant);
    if (bots.empty() || server.botRandom.between(1, ONE_IN) > 1)
        return;
    auto& entrant = *server.botRandom.oneOf(bots);
    bool isFinal = isFinalNear(server);
    auto rule = cheeringOf(isFinal);
    setMorale(entrant, isFinal, std::min(rule.maxMorale, moraleOf(&entrant, isFinal) + rule.moralePerCheer));
    throwPackets(server, now, entrant.id(), isFinal, rule.redPackets);
}

/// What a bot does in the present phase: it signs up, and during the playoff it is one of the crowd, which grabs
/// packets, bets, cheers and likes.
int actInPhase(Player& bot)
{
    auto& server = bot.server;
    auto phase = phaseOf(server);
    if (phase == SIGN_UP)
        return signUpAsBot(bot);
    if (phase < PLAYOFF_SOON || phase > FINAL)
        return proto::NOT_YET;
    auto& now = changeTournament(server);
    takePacketsAsBots(server, now);
    if (phase == FINAL) {
        likeFinalistAsBots(server, now);
    } else {
        addBacker(server, now);
        cheerAsBot(server, now);
    }
    return 0;
}

/// After an outage, the tournament is behind, and the bots have missed turns. In each of these, the tournament takes a
/// step. Once it has caught up, bots act in it again.
int takePartAsBot(Player& bot)
{
    bool wasBehind = stepTournament(bot.server);
    return wasBehind ? int{proto::NOT_YET} : actInPhase(bot);
}
const BotRoutine
    takingPart({.name = "tournament", .from = 35, .every = 3 * MINUTE, .act = takePartAsBot, .atMost = 300});

/// The clock was ahead, so a tournament may have begun too early. It is called off.
void resetSchedule(Server& server)
{
    auto& clock = server.state.change<save::TournamentClock>();
    clock.clear_next();
    clock.clear_day();
}

Feature feature(FUNCTION_MELEE, [] {
    onClockCorrected(resetSchedule);
    at(Moment::NewDay, beginDay);
    at(Moment::SignedIn, settleBets); // for players who were away at the end
    at(Moment::Settled, updateRedDots);
    on<msg::MatchStateReq>(queryState);
    on<msg::MatchEnterReq>(enter);
    on<msg::MatchJoinReq>(join);
    on<msg::QueryMatchLineupReq>(queryTeams);
    on<msg::MatchLineupReq>(saveTeams);
    on<msg::MatchGroupTableReq>(queryGroups);
    on<msg::MatchGroupLadderReq>(queryGroupRanking);
    on<msg::MatchGroupReportReq>(queryGroupReport);
    on<msg::MatchMasterTableReq>(queryPlayoff);
    on<msg::MatchMasterReportReq>(queryPlayoffReport);
    on<msg::MatchMasterResultReq>(queryFinal);
    on<msg::MatchInspireReq>(cheer);
    on<msg::MatchRedPacketReq>(grab);
    on<msg::MatchBetReq>(bet);
    on<msg::MatchBetQueryReq>(queryBets);
    on<msg::MatchBetPrizeReq>(claim);
    on<msg::MatchLikeReq>(like);
    on<msg::MatchQueryLikeReq>(queryLikes);
    on<msg::MatchWorshipReq>(worship);
    on<msg::MatchLadderReq>(queryRanking);
});

}

}
