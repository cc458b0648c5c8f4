#include "app/rules/tournament.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/models/tournament/MeleeModel.h"
#include "copyBotHeroes.h"
#include "letters.h"
#include "message/lineup.pb.h"
#include "message/tournament.pb.h"
#include "other_player.h"
#include "save/save.pb.h"
#include "screen.h"
#include "server/Feature.h"
#include "server/fights.h"
#include "server/tournament.h"
#include "tournament_day.h"
#include <gtest/gtest.h>

using namespace tournament;

namespace {

const Player::Options STRONG_PLAYER{
    .has = {{ITEM_DIAMOND_ENTRY, 5000}, {ITEM_GOLD_ENTRY, 1000000}}, .level = 57, .prepare = copyBotHeroes};

auto& tournamentOf(Player& player)
{
    return server::changeTournament(*player.server);
}

// Rows of `mail_info`.
constexpr int64_t GROUP_MAIL = 150, PLAYOFF_MAIL = 151, STAKES_MAIL = 152;

std::vector<msg::ClientMail> mails(Player& player, int64_t entry)
{
    std::vector<msg::ClientMail> found;
    for (auto& mail : player.role().state.get<save::Letters>().unread())
        if (mail.entry() == entry)
            found.push_back(mail);
    return found;
}

/// While this column is missing, no player can be loaded.
void breakDatabase(server::Server& server)
{
    server.world.query("ALTER TABLE player RENAME COLUMN token TO lost");
}
void mendDatabase(server::Server& server)
{
    server.world.query("ALTER TABLE player RENAME COLUMN lost TO token");
}

/// Puts the player into the play-off. Returns his id.
int64_t openOwnPlayoff(Player& player)
{
    advanceTo(player, SIGN_UP_OPENS);
    advanceTo(player, PLAYOFF_IS_DRAWN);
    auto& match = *tournamentOf(player).mutable_playoff(0);
    int64_t self = player.role().info().id();
    server::entrantOf(tournamentOf(player), match.player1())->set_id(self);
    match.set_player1(self);
    Door::open(FUNCTION_MELEE);
    player.waits(2);
    return self;
}

}

TEST(Tournament, RunsAWholeDay)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    Door::open(FUNCTION_MELEE);
    player.waits(2);
    ASSERT_EQ(app.scene->getTopViewName(), MELEE_VIEW.name) << player.reads();
    player.taps("隊伍").waits(4); // is filled with the main line-up, in two halves
    ASSERT_EQ(app.scene->getTopViewName(), MELEE_LINE_VIEW.name);
    player.goesBack().waits(2);
    EXPECT_TRUE(player.sees("已報名")) << player.reads();
    int64_t self = player.role().info().id();
    ASSERT_TRUE(server::entrantOf(tournamentOf(player), self));

    advanceTo(player, GROUPS_BEGIN);
    EXPECT_EQ(tournamentOf(player).entrants_size(), GROUP_COUNT * GROUP_SIZE);
    EXPECT_TRUE(player.sees("調整隊伍")) << player.reads();
    advanceTo(player, PLAYOFF_IS_DRAWN);
    auto& entrant = *server::entrantOf(tournamentOf(player), self);
    EXPECT_EQ(entrant.wins() + entrant.losses(), 2 * GROUP_ROUNDS);
    ASSERT_EQ(mails(player, GROUP_MAIL).size(), 1);
    EXPECT_EQ(mails(player, GROUP_MAIL)[0].body(), std::to_string(entrant.overall()));
    EXPECT_TRUE(player.sees("分區賽")) << player.reads();

    advanceTo(player, FINAL_BEGINS);
    ASSERT_TRUE(tournamentOf(player).champion());
    EXPECT_EQ(mails(player, PLAYOFF_MAIL).size(), entrant.seed() ? 1 : 0);
    player.server->cut(); // the last phase begins while the player has no connection
    player.server->setTime(endTime(tournamentOf(player).day()));
    player.waits(10);
    EXPECT_TRUE(player.sees("膜拜")) << player.reads();
    int64_t gold = player.owns(ITEM_GOLD_ENTRY);
    player.taps("膜拜").waits(2);
    EXPECT_GT(player.owns(ITEM_GOLD_ENTRY), gold);
}

/// One entrant can't be loaded from the database for a while.
TEST(Tournament, ContinuesAfterAnError)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    auto& server = *player.server;
    tournamentOf(player).add_entrants()->set_id(5);
    breakDatabase(server);
    server.setTime(timeOf(nextTournamentDay(server.opened(), server.now()), GROUPS_ARE_DRAWN) + 1);
    EXPECT_THROW(server.step(), std::runtime_error);
    EXPECT_LT(tournamentOf(player).entrants_size(), GROUP_COUNT * GROUP_SIZE)
        << "the bots that were to fill the groups must be undone";
    mendDatabase(server);
    player.waits(1);
    EXPECT_EQ(tournamentOf(player).entrants_size(), GROUP_COUNT * GROUP_SIZE);
    EXPECT_EQ(tournamentOf(player).matches(), GROUP_COUNT * GROUP_ROUNDS * GROUP_SIZE / 2);
}

/// One entrant can never be loaded: the tournament is given up when the next one begins.
TEST(Tournament, StartsTheNextAfterAPermanentError)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    auto& server = *player.server;
    int64_t first = tournamentOf(player).day();
    tournamentOf(player).add_entrants()->set_id(5);
    breakDatabase(server);
    server.setTime(timeOf(nextTournamentDay(server.opened(), first + 36 * vz::HOUR), SIGN_UP_OPENS) + 1);
    while (server::stepTournament(server))
        continue;
    mendDatabase(server);
    EXPECT_GT(tournamentOf(player).day(), first);
    EXPECT_EQ(server::phaseOf(server), SIGN_UP);
}

/// With any number of entrants, each has seven opponents and the best 32 reach the play-off.
TEST(Tournament, AcceptsAnyNumberOfEntrants)
{
    constexpr size_t ENTRANTS = GROUP_COUNT * GROUP_SIZE + 2;
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    tournamentOf(player).clear_entrants();
    for (auto& other : player.server->bots.all()) {
        server::formTeams(*other);
        if (tournamentOf(player).entrants_size() < static_cast<int>(ENTRANTS) && server::hasTeams(*other))
            tournamentOf(player).add_entrants()->set_id(other->info().id());
    }
    ASSERT_EQ(tournamentOf(player).entrants_size(), ENTRANTS);
    advanceTo(player, FINAL_BEGINS);
    EXPECT_EQ(tournamentOf(player).entrants_size(),
              (GROUP_COUNT + 1) * GROUP_SIZE); // the last group has been filled with bots
    for (auto& entrant : tournamentOf(player).entrants())
        EXPECT_EQ(entrant.wins() + entrant.losses(), 2 * GROUP_ROUNDS);
    EXPECT_EQ(std::ranges::count_if(tournamentOf(player).entrants(), [](auto& entrant) { return entrant.seed() > 0; }),
              PLAYOFF_SIZE);
    EXPECT_TRUE(tournamentOf(player).champion());
}

/// The result must depend only on the seed, not on when the server computes the rounds.
TEST(Tournament, HasTheSameResultForTheSameSeed)
{
    std::string tables[2];
    for (auto& table : tables) {
        Player player(STRONG_PLAYER);
        advanceTo(player, SIGN_UP_OPENS);
        if (&table != tables)
            advanceTo(player, PLAYOFF_BEGINS); // in the other run everything is computed at once
        advanceTo(player, FINAL_BEGINS);
        for (auto& entrant : tournamentOf(player).entrants())
            table += fmt::format("{} {} {} {}\n", entrant.id(), entrant.group(), entrant.score(), entrant.place());
    }
    EXPECT_EQ(tables[0], tables[1]);
    EXPECT_NE(tables[0], "");
}

TEST(Tournament, PlaysItsFightsAgain)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    advanceTo(player, FINAL_BEGINS);
    auto& server = *player.server;
    int fights = 0;
    std::vector<save::Match> matches(tournamentOf(player).playoff().begin(), tournamentOf(player).playoff().end());
    for (int64_t i = 0; i < tournamentOf(player).matches(); i++)
        matches.push_back(server::groupMatch(server, i));
    for (auto& match : matches)
        for (auto& fight : match.fights()) {
            auto input = server::inputOf(server, tournamentOf(player), fight);
            ASSERT_EQ(input.attackers(0).team_info().units_size(), TEAM_SIZE);
            if (++fights % 20)
                continue; // recomputes only some of them
            auto results = server::computeFight(input);
            ASSERT_FALSE(results.empty());
            EXPECT_EQ(server::isWon(input, results), fight.is_won());
        }
    EXPECT_GE(fights, 2 * GROUP_COUNT * GROUP_ROUNDS * GROUP_SIZE / 2 + 2 * (PLAYOFF_SIZE - 1));

    msg::MatchGroupReportReq request;
    request.set_table_id(1); // the first match
    for (bool isDraw : {false, true}) {
        auto& match = server::changeGroupMatch(server, 0);
        match.set_score2(match.score1() - !isDraw);
        msg::MatchGroupReportRes reply;
        server::handlerOf(request)->call(player.role(), request, &reply);
        EXPECT_EQ(withFields<msg::MatchReport>(reply).winner(), isDraw ? 0 : match.winner());
    }

    Door::open(FUNCTION_MELEE);
    player.waits(2).taps("戰況").waits(2).taps("播放").waits(3);
    ASSERT_EQ(app.scene->getTopViewName(), "BattleView") << player.reads();
    player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3).taps("繼續").waits(4);
    EXPECT_EQ(app.scene->getTopViewName(), MELEE_VIEW.name);
    EXPECT_TRUE(player.sees("播放")) << player.reads(); // back in the report
}

/// Also once the playoff would begin with the final.
TEST(Tournament, ReturnsToTheSectionWhoseFightWasPlayedAgain)
{
    constexpr int SECOND_SECTION = 2;
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    advanceTo(player, FINAL_IS_NEAR);
    player.opens(MELEE_VIEW, {.tabIndex = SECOND_SECTION}).waits(2);
    EXPECT_TRUE(player.sees("第二區")) << player.reads();
}

/// Several players are out since the same round. The list of places and the podium have them in the ranking's order.
TEST(Tournament, NamesTheSameRankOnEachScreen)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    advanceTo(player, FINAL_BEGINS);
    Door::open(FUNCTION_MELEE);
    player.waits(2);
    msg::MatchLadderRes ranking;
    server::handlerOf(msg::MatchLadderReq())->call(player.role(), msg::MatchLadderReq(), &ranking);
    auto idAt = [&](int row) { return ranking.ladder().records(row).items(2); };
    auto& listed = app.meleeModel->playoff().fighters();
    ASSERT_EQ(listed.size(), PLAYOFF_SIZE);
    for (int row = 0; row < listed.size(); row++)
        EXPECT_EQ(std::to_string(listed[row].id()), idAt(row));
    constexpr int THIRD = 2;
    EXPECT_EQ(std::to_string(app.meleeModel->final().fighters(THIRD).id()), idAt(THIRD));
}

/// On a slow line, the player doesn't wait for the tournament and starts a stage of the campaign.
TEST(Tournament, DoesNotCoverAFight)
{
    Player player(STRONG_PLAYER);
    player.server->delay(3);
    Door::open(FUNCTION_MELEE);
    player.waits(1).fights().waits(8);
    EXPECT_EQ(app.scene->getTopViewName(), "BattleView");
}

/// Formerly all teams and all matches were saved in one message each.
TEST(Tournament, ContinuesInAnOlderWorld)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    advanceTo(player, PLAYOFF_IS_DRAWN);
    auto& server = *player.server;
    auto fight = server::groupMatch(server, 100).fights(1);
    auto input = server::inputOf(server, tournamentOf(player), fight).SerializeAsString();
    int64_t teams = tournamentOf(player).teams(), matches = tournamentOf(player).matches();
    for (int64_t key : server.state.keys<save::MatchTeams>()) {
        auto some = server.state.get<save::MatchTeams>(key).teams();
        server.state.change<save::MatchTeams>().mutable_now()->MergeFrom(some);
        server.state.remove<save::MatchTeams>(key);
    }
    for (int64_t i = 0; i < matches; i++)
        *tournamentOf(player).add_groups() = server::groupMatch(server, i);
    for (int64_t key : server.state.keys<save::GroupMatches>())
        server.state.remove<save::GroupMatches>(key);
    tournamentOf(player).clear_teams(), tournamentOf(player).clear_matches(), tournamentOf(player).clear_played();

    player.restartsServer(60).waits(2);
    auto& again = *player.server;
    EXPECT_EQ(tournamentOf(player).teams(), teams);
    EXPECT_EQ(tournamentOf(player).matches(), matches);
    EXPECT_EQ(tournamentOf(player).played(), matches);
    EXPECT_EQ(
        server::inputOf(again, tournamentOf(player), server::groupMatch(again, 100).fights(1)).SerializeAsString(),
        input);
    advanceTo(player, FINAL_BEGINS);
    EXPECT_TRUE(tournamentOf(player).champion());
}

TEST(Tournament, PaysBetsAndRedPacketsOnce)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    advanceTo(player, PLAYOFF_IS_DRAWN);
    Door::open(FUNCTION_MELEE);
    player.waits(2);
    auto terms = betTerms();
    int64_t gold = player.owns(ITEM_GOLD_ENTRY);
    auto bet = [&](int64_t screen, bool first) {
        auto& match = *app.meleeModel->match(0, screen);
        app.meleeModel->requestChipIn(0, screen, first ? match.player1() : match.player2());
    };
    for (int64_t screen : {0, 1, 2, 3}) // one more bet than a round allows; on a slow line they come together
        bet(screen, true);
    bet(0, false);
    player.waits(1);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), gold - terms.mostPerRound * terms.stake);

    // Players who still take part give red packets, which others may take.
    auto& bot = *server::entrantOf(tournamentOf(player), tournamentOf(player).playoff(0).player1());
    auto& heap = *tournamentOf(player).add_heaps();
    heap.set_owner(bot.id());
    heap.set_left(3);
    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    for (int i = 0; i < 2; i++) {
        msg::MatchPacket packet;
        packet.set_owner(bot.id());
        app.meleeModel->requestGetRedPacket(packet);
        player.waits(1);
    }
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds + 10);

    auto hasDot = [] { return app.roleModel->getRedPointState(FUNCTION_MELEE) > 0; };
    EXPECT_FALSE(hasDot());
    advanceTo(player, FINAL_IS_NEAR);
    EXPECT_TRUE(hasDot()) << "winnings can be collected";
    int64_t expected = gold - terms.mostPerRound * terms.stake, rest = 0;
    for (int64_t screen = 0; screen < terms.mostPerRound; screen++) {
        auto& match = *server::playoffMatch(tournamentOf(player), 0, screen);
        (screen == 0 ? expected : rest) += match.winner() == match.player1() ? terms.right : terms.wrong;
    }
    app.meleeModel->rqstChipInReward(1);
    player.waits(1);
    app.meleeModel->rqstChipInReward(1);
    player.waits(1);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), expected);
    player.server->setTime(endTime(tournamentOf(player).day()));
    player.waits(1);
    ASSERT_EQ(mails(player, STAKES_MAIL).size(), 1);
    EXPECT_EQ(mails(player, STAKES_MAIL)[0].prizes(0).amount(), rest);
    app.meleeModel->rqstChipInReward(2);
    player.restartsServer(60).waits(2);
    EXPECT_EQ(mails(player, STAKES_MAIL).size(), 1);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), expected);
}

/// Two taps on a slow line. With two dialogs, each prize would be shown twice.
TEST(Tournament, OpensTheListOfBetsOnce)
{
    constexpr const char* EMPTY = "還沒下過注";
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    advanceTo(player, PLAYOFF_IS_DRAWN);
    Door::open(FUNCTION_MELEE);
    player.waits(2).server->delay(2);
    player.taps("我的注單").taps("我的注單").waits(4);
    EXPECT_TRUE(player.sees(EMPTY)) << player.reads();
    EXPECT_FALSE(player.goesBack().waits(1).sees(EMPTY));
}

/// The button for red packets only has a dot as long as there is one to grab.
TEST(Tournament, OffersNoRedPacketThatSomebodyElseHasTaken)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    advanceTo(player, PLAYOFF_IS_DRAWN);
    OtherPlayer other(*player.server, "小華", 57);
    auto& heap = *tournamentOf(player).add_heaps();
    heap.set_owner(tournamentOf(player).playoff(0).player1());
    heap.set_left(1);
    Door::open(FUNCTION_MELEE);
    player.waits(2);
    ASSERT_EQ(app.meleeModel->playoff().packets_size(), 1);
    msg::MatchRedPacketReq grab;
    grab.set_owner(heap.owner());
    other.ask<msg::MatchRedPacketRes>(grab);
    player.waits(1);
    EXPECT_TRUE(app.meleeModel->playoff().packets().empty());
}

/// They find the mail the same evening, not only on the next day. Winners of the same day, which came before while the
/// clock was wrong, don't count.
TEST(Tournament, PaysBetsOfPlayersWhoMissedTheEnd)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    auto& past = *player.server->state.change<save::PastPlayoffs>().mutable_days();
    past[tournamentOf(player).day()].add_matches()->set_winner(1);
    advanceTo(player, PLAYOFF_IS_DRAWN);
    Door::open(FUNCTION_MELEE);
    player.waits(2);
    app.meleeModel->requestChipIn(0, 0, app.meleeModel->match(0, 0)->player1());
    player.waits(1).restartsGame().signsIn();
    EXPECT_TRUE(mails(player, STAKES_MAIL).empty()) << "the match hasn't been played yet";
    player.restartsGame();
    player.server->setTime(endTime(tournamentOf(player).day()));
    player.waits(1).signsIn();
    EXPECT_EQ(mails(player, STAKES_MAIL).size(), 1);
}

/// A wrong clock had begun it too early.
TEST(Tournament, ReturnsTheStakesWhenItIsCalledOff)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    advanceTo(player, PLAYOFF_IS_DRAWN);
    Door::open(FUNCTION_MELEE);
    player.waits(2);
    app.meleeModel->requestChipIn(0, 0, app.meleeModel->match(0, 0)->player1());
    player.waits(1);
    server::notifyClockCorrected(*player.server);
    advanceTo(player, SIGN_UP_OPENS);
    for (int i = 0; i < 2; i++) {
        Door::open(FUNCTION_MELEE);
        player.waits(2).goesBack().waits(1);
    }
    ASSERT_EQ(mails(player, UNCLAIMED_PRIZES_MAIL).size(), 1);
    EXPECT_EQ(mails(player, UNCLAIMED_PRIZES_MAIL)[0].prizes(0).amount(), betTerms().stake);
}

TEST(Tournament, StrengthensEncouragedTeams)
{
    Player player(STRONG_PLAYER);
    int64_t self = openOwnPlayoff(player);
    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    constexpr int64_t MAXIMUM = 30;
    app.meleeModel->requestEmbrave(6);
    player.waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds - 5 * 10 - 20) << "the sixth time costs more";
    EXPECT_EQ(app.meleeModel->morale(), MAXIMUM);
    app.meleeModel->requestEmbrave(5);
    player.waits(1);
    EXPECT_EQ(app.meleeModel->morale(), MAXIMUM);
    save::MatchFight fight;
    fight.set_team1(1);
    fight.set_team2(2);
    constexpr int ATTACK = 2;
    auto attack = [&] {
        auto input = server::inputOf(*player.server, tournamentOf(player), fight);
        for (auto& attribute : input.attackers(0).team_info().units(0).attrs())
            if (attribute.type() == ATTACK)
                return attribute.value();
        return 0.0;
    };
    double before = attack();
    fight.set_morale1(MAXIMUM);
    EXPECT_NEAR(attack(), before * 1.06, before * 1e-9);

    // After the semifinal there is only the final to cheer for.
    int64_t day = tournamentOf(player).day();
    player.server->setTime(playoffRoundTime(day, FINAL_ROUND - 1) + 1);
    player.waits(1);
    auto& finalist = *server::entrantOf(tournamentOf(player), self);
    finalist.set_place(0);
    server::playoffMatch(tournamentOf(player), FINAL_ROUND, 0)->set_player1(self);
    app.meleeModel->requestMeleeEnterData();
    player.waits(1);
    app.meleeModel->requestEmbrave(1);
    player.waits(1);
    EXPECT_EQ(app.meleeModel->morale(), 5);
    EXPECT_EQ(finalist.final_morale(), 5);
}

/// On a slow line the dialog opens again only when the cheer before has been answered, and shows the new price.
TEST(Tournament, DropsNoCheer)
{
    Player player(STRONG_PLAYER);
    int64_t self = openOwnPlayoff(player);
    server::entrantOf(tournamentOf(player), self)->set_morale(20);
    app.meleeModel->requestMeleeEnterData();
    player.waits(1).server->delay(3);
    auto taps = [&](double pause) {
        screen::tap(*screen::button("鼓舞士氣"));
        player.waits(pause);
    };
    for (double pause : {.6, .6, .6, 4., .6}) // opens the dialog, cheers, taps twice too early, opens it again
        taps(pause);
    EXPECT_EQ(player.reads().find("\n10\n"), std::string::npos) << "the price of the cheer before";
    taps(4);
    EXPECT_EQ(app.meleeModel->morale(), 30);
}

/// Each round uses the players' line-ups at that moment.
TEST(Tournament, AllowsNewLineupsInThePlayoff)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    Door::open(FUNCTION_MELEE);
    player.waits(2).taps("隊伍").waits(4).goesBack().waits(2);
    advanceTo(player, PLAYOFF_IS_DRAWN);
    int64_t self = player.role().info().id();
    auto& entrant = *server::entrantOf(tournamentOf(player), self);
    if (!entrant.seed()) { // puts the player into the play-off
        entrant.set_seed(1);
        tournamentOf(player).mutable_playoff(0)->set_player1(self);
    }
    player.goesBack().waits(1);
    Door::open(FUNCTION_MELEE);
    player.waits(3).taps("隊伍").waits(4);
    EXPECT_EQ(app.scene->getTopViewName(), MELEE_LINE_VIEW.name);
    player.goesBack().waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), MELEE_VIEW.name);
}

TEST(Tournament, CountsOnlyTheFirstLike)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    advanceTo(player, FINAL_IS_NEAR);
    Door::open(FUNCTION_MELEE);
    player.waits(3);
    auto& final = app.meleeModel->final();
    int64_t first = final.player1(), second = final.player2();
    ASSERT_TRUE(first && second);
    for (int64_t finalist : {first, second})
        app.meleeModel->clickGoodReq(finalist);
    player.waits(2);
    EXPECT_EQ(final.liked(), first);
}

TEST(Tournament, RefusesInvalidTeams)
{
    Player player(STRONG_PLAYER);
    advanceTo(player, SIGN_UP_OPENS);
    Door::open(FUNCTION_MELEE);
    player.waits(2);
    auto heroes = player.role().state.get<msg::QueryMyselfHeroRes>().heroes();
    constexpr int NONE = -1;
    // Sends both teams, given by the heroes' places in the list. Whether the server has taken them.
    auto send = [&](std::initializer_list<int> one, std::initializer_list<int> other) {
        msg::MatchLineupReq request;
        auto fill = [&](auto& units, auto& places) {
            for (int place : places)
                units.Add(place == NONE ? 0 : heroes[place].entry());
        };
        fill(*request.mutable_units_a(), one);
        fill(*request.mutable_units_b(), other);
        app.sockets->send(SOCKET_GAME, request, app.meleeModel->ownerRef());
        player.waits(1);
        return server::hasTeams(player.role());
    };
    EXPECT_FALSE(send({0, 1, 2, NONE, NONE, NONE}, {2, 3, 4, NONE, NONE, NONE}));    // one hero in both teams
    EXPECT_FALSE(send({0, 1, NONE, NONE, NONE, NONE}, {2, 3, 4, NONE, NONE, NONE})); // one hero too few
    EXPECT_TRUE(send({0, 1, 2, NONE, NONE, NONE}, {3, 4, 5, NONE, NONE, NONE}));

    msg::SetLineupReq all; // the general request for line-ups
    all.set_lineup(LINEUP_TYPE_MATCH_A);
    for (int place = 0; place < 6; place++)
        all.add_units(heroes[place].entry());
    app.sockets->send(SOCKET_GAME, all, app.meleeModel->ownerRef());
    player.waits(1);
    EXPECT_TRUE(server::hasTeams(player.role()));
}
