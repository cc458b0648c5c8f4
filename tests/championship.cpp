#include "app/rules/championship.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/championship.h"
#include "app/manager/screens/login.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleModel.h"
#include "app/models/championship/TopFightModel.h"
#include "app/models/home/Door.h"
#include "app/models/mail/MailModelNew.h"
#include "battle_view.h"
#include "letters.h"
#include "message/championship.pb.h"
#include "other_player.h"
#include "save/championship.pb.h"
#include "save/duels.pb.h"
#include "save/strength.pb.h"
#include "screen.h"
#include "server/Feature.h"
#include "server/days.h"
#include "server/fights.h"
#include "server/lineup.h"
#include "table/player.pb.h"
#include "tap_twice.h"
#include "vz/Clock.h"
#include <gtest/gtest.h>

namespace {

constexpr int64_t START_SCORE = 1000; // no score falls below it
constexpr int64_t RANK_PRIZE = 60000; // coins for the best player of this server

/// A new season keeps three quarters of what a player had above the start.
constexpr int64_t scoreInNextSeason(int64_t score)
{
    return START_SCORE + (score - START_SCORE) * 3 / 4;
}

auto& progress(Player& player)
{
    return player.role().state.change<save::Championship>();
}

void setTime(Player& player, int64_t time)
{
    player.server->setTime(time);
    vz::Clock::get().setServerTime(static_cast<double>(time));
    player.waits(15); // the client loads everything again on a new day
    if (player.sees("新的一天"))
        player.goesBack().waits(1);
}

enum Day { MONDAY, THURSDAY = 3, SUNDAY = 6, NEXT_MONDAY, NEXT_WEDNESDAY = 9, NEXT_SUNDAY = 13 };

/// An hour of a day, counted from this week's Monday.
int64_t timeOf(Player& player, int day, int hour)
{
    return vz::startOfDay(server::mondayOf(player.server->now()) + day * vz::DAY + vz::DAY / 2) + hour * vz::HOUR;
}

/// Opens the championship next Wednesday at noon.
Player& openChampionship(Player& player)
{
    setTime(player, timeOf(player, NEXT_WEDNESDAY, 12));
    Door::open(FUNCTION_TOP_FIGHT);
    player.waits(2);
    return player;
}

/// The number of mails with unclaimed prizes of the championship.
int64_t unclaimedPrizeMails(Player& player)
{
    return std::ranges::count_if(player.role().state.get<save::Letters>().unread(), [](auto& mail) {
        return mail.entry() == UNCLAIMED_PRIZES_MAIL &&
               MailModelNew::getShowText(mail).body.find("「巔峰賽」") != std::string::npos;
    });
}

const Player::Options STRONG_PLAYER{.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 40, .prepare = copyBotHeroes};

}

TEST(Championship, CountsAFightAndReplaysIt)
{
    Player player(STRONG_PLAYER);
    openChampionship(player);
    ASSERT_TRUE(player.sees("山腳") && player.sees("5/5")) << player.reads();
    player.taps("開始挑戰").waitsFor([] { return app.scene->getTopViewName() == "BattleView"; });
    EXPECT_EQ(progress(player).rest_fights(), 4);
    player.waitsFor([&] { return player.sees("繼續"); }, 900).waits(4);
    auto& report = progress(player).reports(0);
    int64_t change = report.is_win() ? championship::WON : 0;
    EXPECT_TRUE(player.sees(fmt::format("{}（{:+}）", START_SCORE + change, change))) << player.reads();
    tapTwice(player, "繼續", 0, .5); // the second tap meets the button for the next fight
    player.waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), TOP_FIGHT_VIEW.name);
    EXPECT_TRUE(player.sees("4/5") && player.sees(std::to_string(START_SCORE + change))) << player.reads();

    // The replay must be the same fight.
    auto& stored = player.server->state.get<save::FightReport>(std::stoll(report.fight_report()));
    ASSERT_EQ(stored.id(), report.fight_report());
    msg::FightArg fight;
    msg::FightResult result;
    fight.ParseFromString(stored.fight());
    result.ParseFromString(stored.result());
    server::Results claimed;
    *claimed.Add() = result;
    auto again = server::recomputeFight(fight, claimed)[0];
    EXPECT_EQ(again.attacker_stats(0).SerializeAsString(), result.attacker_stats(0).SerializeAsString());
    EXPECT_EQ(again.result(), result.result());
    player.taps("戰況").waits(2).tapsPicture("ui/func_replay").waits(3);
    ASSERT_EQ(app.scene->getTopViewName(), "BattleView") << player.reads();
    player.waitsFor([&] { return player.sees("繼續"); }, 900).waits(4).taps("繼續").waits(5);
    EXPECT_TRUE(player.sees(report.name())) << player.reads(); // back at the list of reports
}

/// The season's first fights begin while the player waits for them.
TEST(Championship, OffersFightsAsSoonAsTheyBegin)
{
    constexpr const char* START = "開始挑戰";
    Player player(STRONG_PLAYER);
    setTime(player, timeOf(player, NEXT_MONDAY, championship::OPENS_AT) - 30);
    Door::open(FUNCTION_TOP_FIGHT);
    player.waits(2);
    ASSERT_TRUE(screen::button(START)) << player.reads();
    EXPECT_TRUE(screen::button(START)->gray);
    player.waits(20);
    EXPECT_FALSE(screen::button(START)->gray);
}

/// One line-up has all heroes, the other a single one. Neither the main one nor the championship's brings weak
/// opponents.
TEST(Championship, FindsOpponentsAsStrongAsThePlayer)
{
    for (bool fightsAlone : {false, true}) {
        Player player(STRONG_PLAYER);
        openChampionship(player);
        auto power = static_cast<double>(player.role().info().ability());
        player.changes([fightsAlone](server::Player& role) {
            auto& main = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
            server::Heroes all(main), one(main);
            std::fill(one.begin() + 1, one.end(), 0);
            server::setLineup(role, LINEUP_TYPE_TOPFIGHT, fightsAlone ? one : all, {}, 0);
            main = fightsAlone ? all : one;
            *role.changeInfo().mutable_units() = main;
            role.state.change<save::Strength>().Clear();
        });
        player.taps("開始挑戰").waits(2);
        auto opponent = player.server->player(progress(player).opponent());
        ASSERT_TRUE(opponent);
        EXPECT_NEAR(static_cast<double>(opponent->info().ability()) / power, 1, .35) << fightsAlone;
    }
}

TEST(Championship, CountsAnAbandonedFightAsLost)
{
    Player player(STRONG_PLAYER);
    openChampionship(player);
    player.changes([](auto& role) { role.state.template change<save::Championship>().set_score(1300); });
    player.taps("開始挑戰").waitsFor([] { return app.scene->getTopViewName() == "BattleView"; }).waits(12);
    player.goesBack().taps("離開").waits(2);
    player.restartsGame().signsIn().waits(2).opens(TOP_FIGHT_VIEW).waits(2);
    EXPECT_TRUE(player.sees(std::to_string(1300 - championship::LOST)) && player.sees("4/5")) << player.reads();
    EXPECT_FALSE(progress(player).reports(0).is_win());
}

/// The player is called away, and his phone closes the game.
TEST(Championship, LetsTheHeroesFightOnWhenTheGameIsClosed)
{
    Player player(STRONG_PLAYER);
    openChampionship(player);
    player.taps("開始挑戰").waitsFor([] { return app.scene->getTopViewName() == "BattleView"; }).waits(12);
    player.changes([](server::Player& role) { // the opponent turns out to be weak
        auto& fight = *role.state.change<msg::ChampionshipFightBeginRes>().mutable_fight_arg();
        fight.mutable_defenders(0)->mutable_team_info()->mutable_units()->DeleteSubrange(1, 5);
    });
    player.restartsGame().signsIn().waits(2).opens(TOP_FIGHT_VIEW).waits(2);
    EXPECT_TRUE(progress(player).reports(0).is_win());
    EXPECT_FALSE(progress(player).reports(0).fight_report().empty());
    EXPECT_EQ(progress(player).score(), 1000 + championship::WON);
}

/// The connection is lost for longer than the client tries to come back outside of fights.
TEST(Championship, CountsAFightDespiteALongLostConnection)
{
    Player player(STRONG_PLAYER);
    openChampionship(player);
    player.taps("開始挑戰").waitsFor([] { return app.scene->getTopViewName() == "BattleView"; });
    player.server->refuseConnections(true);
    player.server->cut();
    player.waits(45).server->refuseConnections(false);
    player.waitsFor([&] { return player.sees("繼續"); }, 900);
    EXPECT_FALSE(progress(player).reports(0).fight_report().empty());
}

/// The connection breaks while the player waits for an opponent.
TEST(Championship, BeginsTheFightAlsoWhenTheReplyIsLate)
{
    Player player(STRONG_PLAYER);
    openChampionship(player);
    player.server->delay(1);
    player.taps("開始挑戰").waits(.3);
    player.server->refuseConnections(true);
    player.server->cut();
    player.server->delay(0);
    player.waits(12);
    player.server->refuseConnections(false);
    player.waitsFor([] { return app.scene->getTopViewName() == "BattleView"; });
    EXPECT_EQ(progress(player).fights(), 1);
}

/// The notice of a new day opens while the player waits for an opponent.
TEST(Championship, GoesOnAfterTheNewDaysNotice)
{
    for (double pause : {0., 5.}) { // closes it during the search, or during the fight
        Player player(STRONG_PLAYER);
        openChampionship(player).taps("開始挑戰").opensPanel(NEW_DAY_DIALOG).waits(pause).taps("確定").waits(5);
        EXPECT_TRUE(battleView()) << pause;
    }
}

/// The level also unlocks something, and its announcement on the home screen would end the fight.
TEST(Championship, ShowsALevelUpAfterTheFight)
{
    Player player(STRONG_PLAYER);
    openChampionship(player).taps("開始挑戰").changes([](server::Player& role) {
        role.addExperience(app.configUtils->getPlayerInfo(role.level())->need_exp());
    });
    EXPECT_FALSE(player.waits(1).sees("升級"));
    player.waitsFor([] { return battleView(); });
    battleView()->model().exitAtOnce();
    EXPECT_TRUE(player.waits(1).sees("升級"));
}

/// A replay that comes during the search would close its screen.
TEST(Championship, BeginsTheFightDespiteALateReplay)
{
    Player player(STRONG_PLAYER);
    openChampionship(player);
    auto& self = player.role();
    auto fight = server::fightBetween(self, FIGHT_TYPE_PK, LINEUP_TYPE_MAIN, self, LINEUP_TYPE_MAIN);
    auto report = server::computeWithReport(*player.server, fight)[0].reporter_id();
    player.server->delay(1);
    player.taps("開始挑戰");
    app.role().reportFight({report}, COMPETE_STAGE_ENTRY, {});
    player.waitsFor([] { return battleView(); });
    EXPECT_FALSE(battleView()->model().isRecorded());
}

/// On a slow line, a search right after another request wouldn't be sent.
TEST(Championship, SearchesOnlyWhenTheRequestCanBeSent)
{
    Player player(STRONG_PLAYER);
    openChampionship(player).goesBack();
    progress(player).set_grown(100 * vz::HOUR);
    player.opens(TOP_FIGHT_VIEW).waits(2);
    player.server->delay(3);
    player.taps("領取").taps("開始挑戰").waits(.2);
    EXPECT_FALSE(player.sees("正在找對手"));
    player.waits(5).taps("點一下畫面繼續").waits(1).taps("開始挑戰").waits(5);
    EXPECT_EQ(progress(player).fights(), 1);
}

/// The fight begins on the last evening of the season and is finished after midnight.
TEST(Championship, CountsAFightThatEndsAfterTheSeason)
{
    Player player(STRONG_PLAYER);
    openChampionship(player);
    OtherPlayer climber(*player.server, "小華", 40);
    *server::lineupOf(*climber.self, LINEUP_TYPE_TOPFIGHT).mutable_units() = server::lineupOf(*climber.self, 0).units();
    climber.ask<msg::ChampionshipQueryRes>(msg::ChampionshipQueryReq());
    auto& own = climber.self->state.change<save::Championship>();
    own.set_score(1300);
    player.server->setTime(timeOf(player, SUNDAY, 22));
    climber.ask<msg::ChampionshipFightBeginRes>(msg::ChampionshipFightBeginReq());
    auto& fight = *climber.self->state.change<msg::ChampionshipFightBeginRes>().mutable_fight_arg();
    for (auto& hero : *fight.mutable_attackers(0)->mutable_team_info()->mutable_units())
        for (auto& attribute : *hero.mutable_attrs())
            attribute.set_value(attribute.value() * 1000);
    player.server->setTime(timeOf(player, NEXT_MONDAY, 0) + 60);
    climber.step();
    msg::ChampionshipFightReq end;
    end.add_results();
    auto reply = climber.ask<msg::ChampionshipFightRes>(end);
    ASSERT_EQ(reply.results_size(), 1);
    EXPECT_EQ(reply.results(0).result(), FIGHT_WIN);
    // The defeat that was counted at the beginning is taken back.
    EXPECT_EQ(own.score(), scoreInNextSeason(1300 - championship::LOST) + championship::LOST + championship::WON);
    EXPECT_EQ(own.wins(), 0) << "the win counts for the old season";
}

/// The reply with the opponent may get lost, so a repeated request returns the same one for some seconds.
TEST(Championship, ReturnsTheSameOpponentAfterALostReply)
{
    Player player(STRONG_PLAYER);
    openChampionship(player);
    app.topFightModel->toMatchingRqst();
    player.waits(.5);
    auto first = app.topFightModel->matched().defenders(0).team_info().name();
    app.topFightModel->toMatchingRqst();
    player.waits(.5);
    EXPECT_EQ(app.topFightModel->matched().defenders(0).team_info().name(), first);
    EXPECT_EQ(progress(player).rest_fights(), 4);
    player.waits(10);
    app.topFightModel->toMatchingRqst();
    player.waits(.5);
    EXPECT_EQ(progress(player).rest_fights(), 3);
}

/// Who only comes back on Saturday would find the jar full all the same.
TEST(Championship, PaysCoinsAlsoBetweenSeasons)
{
    Player player(STRONG_PLAYER);
    openChampionship(player).goesBack();
    setTime(player, timeOf(player, SUNDAY, 23) + 60);
    Door::open(FUNCTION_TOP_FIGHT);
    player.waits(2).taps("領取").waits(1);
    EXPECT_GT(player.owns(championship::COIN), 0) << player.reads();
}

/// Bought fights would expire before the next season begins.
TEST(Championship, SellsNoFightsBetweenSeasons)
{
    Player player(STRONG_PLAYER);
    setTime(player, timeOf(player, NEXT_SUNDAY, 23));
    Door::open(FUNCTION_TOP_FIGHT);
    player.waits(2).tapsPicture("ui/plus").waits(1);
    EXPECT_TRUE(player.sees("星期一早上九點開打")) << player.reads();
    EXPECT_FALSE(player.sees("要再買幾次嗎")) << player.reads();
}

TEST(Championship, ShowsTheScoreBeforeTheFirstFight)
{
    Player player(STRONG_PLAYER);
    openChampionship(player).tapsPicture("ui/func_rank").waits(2);
    EXPECT_NE(player.reads().find("旅人1\n\n1000"), std::string::npos) << player.reads(); // name, no guild, points
}

TEST(Championship, ShowsARedDotOnlyForRanksWithAPrize)
{
    Player player(STRONG_PLAYER);
    openChampionship(player);
    for (auto [rank, hasPrize] : {std::pair(100, true), {5000, false}}) {
        player.goesBack().waits(1);
        progress(player).mutable_past()->mutable_review()->set_local_rank(rank);
        progress(player).mutable_past()->set_group_rank(5000);
        player.opens(TOP_FIGHT_VIEW).waits(2);
        EXPECT_EQ(screen::topmost(screen::showsPicture("ui/dot")) != nullptr, hasPrize) << rank;
    }
}

TEST(Championship, PromisesNoPrizeForALowPlace)
{
    Player player(STRONG_PLAYER);
    openChampionship(player);
    for (auto [rank, place, hasPrize] :
         {std::tuple(300, "本服第300名", true), {301, "本服第301名", false}, {0, "沒有名次", false}}) {
        player.goesBack().waits(1);
        auto& past = *progress(player).mutable_past();
        past.set_is_reviewed(false);
        past.mutable_review()->set_fights(1);
        past.mutable_review()->set_local_rank(rank);
        player.opens(TOP_FIGHT_VIEW).waits(2);
        EXPECT_TRUE(player.sees(place)) << player.reads();
        EXPECT_EQ(player.sees("別忘了拿"), hasPrize) << rank;
        player.taps("再爬一次").waits(1);
    }
}

TEST(Championship, EarnsCoinsDuringOpeningHours)
{
    struct
    {
        int fromDay, fromHour, toDay, toHour;
        int64_t hours; // hours that count
    } constexpr TIMES[] = {{1, 12, 1, 15, 3}, {6, 20, 7, 8, 3}, {6, 20, 7, 10, 4}, {1, 0, 4, 0, 40}};
    constexpr int64_t COINS_AN_HOUR = 750;
    for (auto& time : TIMES) {
        SCOPED_TRACE(time.hours);
        Player player(STRONG_PLAYER);
        openChampionship(player).goesBack().waits(1);
        setTime(player, timeOf(player, NEXT_MONDAY + time.fromDay, time.fromHour));
        progress(player).set_grown(0);
        progress(player).set_grown_until(player.server->now());
        setTime(player, timeOf(player, time.toDay, time.toHour));
        player.opens(TOP_FIGHT_VIEW).waits(1);
        EXPECT_NEAR(app.topFightModel->amount(), static_cast<double>(time.hours * COINS_AN_HOUR), 5) << player.reads();
        if (!app.topFightModel->canFight())
            continue;
        player.waits(2).taps("領取").waits(2);
        EXPECT_NEAR(player.owns(championship::COIN), time.hours * COINS_AN_HOUR, 5);
        EXPECT_LT(app.topFightModel->amount(), 5);
    }
}

/// Each prize is paid once, either when it is claimed or by mail.
TEST(Championship, PaysEachPrizeOfASeasonOnce)
{
    for (bool claims : {true, false}) {
        SCOPED_TRACE(claims);
        Player player(STRONG_PLAYER);
        openChampionship(player);
        player.changes([](auto& role) {
            auto& own = role.state.template change<save::Championship>();
            own.set_score(90000);
            own.set_fights(16);
            own.set_wins(12);
        });
        player.goesBack().waits(1).opens(TOP_FIGHT_VIEW).waits(2);
        if (claims)
            player.tapsPicture("ui/func_gift").waits(1).taps("領取").waits(2).goesBack().waits(1);
        int64_t stones = player.owns(ITEM_AWAKEN_STONE_ENTRY);
        EXPECT_EQ(stones, claims ? 10 : 0); // the prize for 15 fights
        player.goesBack().waits(1).goesBack().waits(1);
        setTime(player, timeOf(player, NEXT_MONDAY, 12));
        EXPECT_EQ(unclaimedPrizeMails(player), 1); // unclaimed prizes for fights
        EXPECT_EQ(progress(player).score(), scoreInNextSeason(90000));
        player.opens(TOP_FIGHT_VIEW).waits(2);
        EXPECT_TRUE(player.sees("打了16場，贏了12場") && player.sees("本服第1名")) << player.reads();
        player.taps("再爬一次").waits(1);
        int64_t coins = player.owns(championship::COIN);
        if (claims) {
            player.tapsPicture("ui/func_gift").waits(1).taps("領取").waits(2);
            app.topFightModel->getLocalRankReward();
            app.topFightModel->getLocalRankReward(); // a second claim
            player.waits(1);
            EXPECT_EQ(player.owns(championship::COIN), coins + RANK_PRIZE);
        }
        player.goesBack().waits(1).goesBack().waits(1);
        setTime(player, timeOf(player, NEXT_MONDAY, 12));
        int64_t mails = claims ? 1 : 2; // the other one has the prizes for both ranks
        EXPECT_EQ(unclaimedPrizeMails(player), mails);
        setTime(player, timeOf(player, NEXT_MONDAY, 12));
        EXPECT_EQ(unclaimedPrizeMails(player), mails) << "prizes were paid again";
    }
}

TEST(Championship, ReviewsTheLastSeasonOnceThePlayerCanSeeIt)
{
    Player player(STRONG_PLAYER);
    openChampionship(player).changes(
        [](server::Player& role) { role.state.change<save::Championship>().set_fights(16); });
    player.goesBack().waits(1);
    setTime(player, timeOf(player, NEXT_MONDAY, 12));
    player.server->delay(5);
    player.opens(TOP_FIGHT_VIEW).opens(STORE_VIEW, 0).goesBack().waits(1);
    player.server->cut(); // the reply is lost
    player.server->delay(0);
    player.waits(15);
    EXPECT_TRUE(player.sees("打了16場")) << player.reads();
    player.taps("再爬一次").waits(1);
    EXPECT_FALSE(player.sees("打了16場")) << player.reads();
    player.goesBack().waits(1).opens(TOP_FIGHT_VIEW).waits(2);
    EXPECT_FALSE(player.sees("打了16場")) << player.reads();
}

/// The clock was ahead, so the season has already ended once and the prize was claimed.
TEST(Championship, PaysOnceWhenASeasonEndsTwice)
{
    Player player(STRONG_PLAYER);
    openChampionship(player).goesBack().waits(1);
    int64_t now = player.server->now(), afterwards = timeOf(player, NEXT_MONDAY, 12), coins = 0;
    for (int64_t time : {now, now + vz::HOUR}) {
        setTime(player, time);
        player.changes([](auto& role) {
            auto& own = role.state.template change<save::Championship>();
            own.set_score(90000);
            own.set_fights(1);
        });
        player.waits(1);
        setTime(player, afterwards);
        EXPECT_EQ(progress(player).past().review().local_rank(), 1);
        player.changes([&](server::Player& role) {
            msg::ChampionshipLocalRankRewardRes reply;
            coins -= role.amount(championship::COIN);
            server::handlerOf(msg::ChampionshipLocalRankRewardReq())
                ->call(role, msg::ChampionshipLocalRankRewardReq(), &reply);
            coins += role.amount(championship::COIN);
        });
    }
    EXPECT_EQ(coins, RANK_PRIZE);
    EXPECT_EQ(unclaimedPrizeMails(player), 1) << "the unclaimed prize for the rank among all servers";
}

/// The server's clock was a year ahead for some time.
TEST(Championship, LeavesASeasonOfTheFuture)
{
    Player player(STRONG_PLAYER);
    openChampionship(player);
    int64_t nextYear = timeOf(player, 52 * 7, 0);
    progress(player).set_season(nextYear);
    player.role().state.change<save::Ladder>().set_season(nextYear);
    player.goesBack().waits(1);
    setTime(player, timeOf(player, THURSDAY, 12));
    EXPECT_EQ(progress(player).season(), timeOf(player, MONDAY, 0));
    EXPECT_EQ(player.role().state.get<save::Ladder>().season(), timeOf(player, MONDAY, 0));
}

TEST(Championship, RanksBotsToo)
{
    Player player(STRONG_PLAYER);
    openChampionship(player);
    player.server->bots.catchUp(player.server->now() + 6 * vz::HOUR);
    player.taps("排行榜").waits(2);
    EXPECT_TRUE(player.sees("本服獎勵") && !player.sees("還沒有")) << player.reads();
    int64_t best = 0;
    for (auto& who : player.server->bots.all())
        best = std::max(best, who->state.get<save::Championship>().score());
    EXPECT_GT(best, START_SCORE);
    EXPECT_TRUE(player.sees(std::to_string(best))) << player.reads();
}
