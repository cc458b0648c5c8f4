#include "app/rules/championship.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/championship.h"
#include "app/models/championship/TopFightModel.h"
#include "app/models/home/Door.h"
#include "app/models/mail/MailModelNew.h"
#include "companion.h"
#include "message/championship.pb.h"
#include "save/championship.pb.h"
#include "save/duels.pb.h"
#include "server/Feature.h"
#include "server/fights.h"
#include "server/lineup.h"
#include "server/season.h"
#include <gtest/gtest.h>

namespace {

auto& standing(Player& player)
{
    return player.role().state.change<save::Championship>();
}

void goesOnAt(Player& player, int64_t time)
{
    player.server->setTime(time);
    vz::Clock::get().setServerTime(static_cast<double>(time));
    player.waits(15); // a new day begins with everything anew
    if (player.sees("新的一天"))
        player.goesBack().waits(1);
}

/// So many days after this week's Monday.
int64_t hourOf(Player& player, int day, int hour)
{
    return vz::startOfDay(server::mondayOf(player.server->now()) + day * vz::DAY + vz::DAY / 2) + hour * vz::HOUR;
}

/// On a Wednesday's noon, on the mountain.
Player& climbs(Player& player)
{
    goesOnAt(player, hourOf(player, 9, 12));
    Door::open(FUNCTION_TOP_FIGHT);
    player.waits(2);
    return player;
}

/// Prizes that he had left lying there.
int64_t lettersOf(Player& player)
{
    constexpr int64_t LEFT_BEHIND = 80;
    return std::ranges::count_if(player.role().state.get<save::Letters>().unread(), [](auto& letter) {
        return letter.entry() == LEFT_BEHIND &&
               MailModelNew::getShowText(letter).body.find("「巔峰賽」") != std::string::npos;
    });
}

const Player::Options CLIMBER{.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 40, .prepare = practised};

}

TEST(Championship, AFightLeadsBackWithItsPoints)
{
    Player player(CLIMBER);
    climbs(player);
    ASSERT_TRUE(player.sees("山腳") && player.sees("5/5")) << player.reads();
    player.taps("開始挑戰").waitsFor([] { return app.scene->getTopViewName() == "BattleView"; });
    EXPECT_EQ(standing(player).rest_fights(), 4);
    player.waitsFor([&] { return player.sees("繼續"); }, 900).waits(4);
    auto& report = standing(player).reports(0);
    int64_t change = report.is_win() ? championship::WON : 0; // nobody falls below the first step
    EXPECT_TRUE(player.sees(fmt::format("{}（{:+}）", 1000 + change, change))) << player.reads();
    player.taps("繼續").waits(4);
    EXPECT_EQ(app.scene->getTopViewName(), TOP_FIGHT_VIEW.name);
    EXPECT_TRUE(player.sees("4/5") && player.sees(std::to_string(1000 + change))) << player.reads();

    // Whoever sees it again sees the same fight.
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
    EXPECT_TRUE(player.sees(report.name())) << player.reads(); // back at the list
}

TEST(Championship, WhoLeavesHasLost)
{
    Player player(CLIMBER);
    climbs(player);
    player.changes([](auto& role) { role.state.template change<save::Championship>().set_score(1300); });
    player.taps("開始挑戰").waitsFor([] { return app.scene->getTopViewName() == "BattleView"; }).waits(12);
    player.restartsGame().signsIn().waits(2).opens(TOP_FIGHT_VIEW).waits(2);
    EXPECT_TRUE(player.sees(std::to_string(1300 - championship::LOST)) && player.sees("4/5")) << player.reads();
    EXPECT_FALSE(standing(player).reports(0).is_win());
}

/// Who puts his phone away in the last evening's fight, and goes on after midnight.
TEST(Championship, AFightThatOutlastsItsSeasonCounts)
{
    Player player(CLIMBER);
    climbs(player);
    Companion climber(*player.server, "小華", 40);
    *server::lineupOf(*climber.self, LINEUP_TYPE_TOPFIGHT).mutable_units() = server::lineupOf(*climber.self, 0).units();
    climber.ask<msg::ChampionshipQueryRes>(msg::ChampionshipQueryReq());
    auto& own = climber.self->state.change<save::Championship>();
    own.set_score(1300);
    player.server->setTime(hourOf(player, 6, 22));
    climber.ask<msg::ChampionshipFightBeginRes>(msg::ChampionshipFightBeginReq());
    auto& fight = *climber.self->state.change<msg::ChampionshipFightBeginRes>().mutable_fight_arg();
    for (auto& hero : *fight.mutable_attackers(0)->mutable_team_info()->mutable_units())
        for (auto& attribute : *hero.mutable_attrs())
            attribute.set_value(attribute.value() * 1000);
    player.server->setTime(hourOf(player, 7, 0) + 60);
    climber.steps();
    msg::ChampionshipFightReq end;
    end.add_results();
    auto reply = climber.ask<msg::ChampionshipFightRes>(end);
    ASSERT_EQ(reply.results_size(), 1);
    EXPECT_EQ(reply.results(0).result(), FIGHT_WIN);
    int64_t kept = 1000 + (300 - championship::LOST) * 3 / 4;
    EXPECT_EQ(own.score(), kept + championship::LOST + championship::WON);
    EXPECT_EQ(own.wins(), 0) << "in the new season";
}

/// The answer with the opponent may get lost: the same one waits for who asks again at once.
TEST(Championship, ALostAnswerCostsNoSecondFight)
{
    Player player(CLIMBER);
    climbs(player);
    app.topFightModel->toMatchingRqst();
    player.waits(.5);
    auto first = app.topFightModel->matched().defenders(0).team_info().name();
    app.topFightModel->toMatchingRqst();
    player.waits(.5);
    EXPECT_EQ(app.topFightModel->matched().defenders(0).team_info().name(), first);
    EXPECT_EQ(standing(player).rest_fights(), 4);
    player.waits(10);
    app.topFightModel->toMatchingRqst();
    player.waits(.5);
    EXPECT_EQ(standing(player).rest_fights(), 3);
}

/// They would be gone before the next season begins.
TEST(Championship, NobodyPaysForFightsWhileTheMountainRests)
{
    Player player(CLIMBER);
    goesOnAt(player, hourOf(player, 13, 23));
    Door::open(FUNCTION_TOP_FIGHT);
    player.waits(2).tapsPicture("ui/plus").waits(1);
    EXPECT_TRUE(player.sees("星期一早上九點開打")) << player.reads();
    EXPECT_FALSE(player.sees("要再買幾次嗎")) << player.reads();
}

TEST(Championship, WhoHasNotFoughtSeesHisPointsAmongTheRanked)
{
    Player player(CLIMBER);
    climbs(player).tapsPicture("ui/func_rank").waits(2);
    EXPECT_NE(player.reads().find("團長1\n\n1000"), std::string::npos) << player.reads(); // name, no guild, points
}

TEST(Championship, CoinsGrowWhileTheMountainIsOpen)
{
    struct
    {
        int fromDay, fromHour, toDay, toHour;
        int64_t hours; // that yield something
    } constexpr TIMES[] = {{1, 12, 1, 15, 3}, {6, 20, 7, 8, 3}, {6, 20, 7, 10, 4}, {1, 0, 4, 0, 40}};
    for (auto& time : TIMES) {
        SCOPED_TRACE(time.hours);
        Player player(CLIMBER);
        climbs(player).goesBack().waits(1);
        goesOnAt(player, hourOf(player, 7 + time.fromDay, time.fromHour));
        standing(player).set_grown(0);
        standing(player).set_grown_until(player.server->now());
        int64_t yield = 750;
        goesOnAt(player, hourOf(player, time.toDay, time.toHour));
        player.opens(TOP_FIGHT_VIEW).waits(1);
        EXPECT_NEAR(app.topFightModel->amount(), static_cast<double>(time.hours * yield), 5) << player.reads();
        if (!app.topFightModel->canFight())
            continue;
        player.waits(2).taps("領取").waits(2);
        EXPECT_NEAR(player.owns(championship::COIN), time.hours * yield, 5);
        EXPECT_LT(app.topFightModel->amount(), 5);
    }
}

/// Each prize is paid once: to who fetches it, or else by letter.
TEST(Championship, ASeasonEndsWithItsPrizes)
{
    for (bool fetches : {true, false}) {
        SCOPED_TRACE(fetches);
        Player player(CLIMBER);
        climbs(player);
        player.changes([](auto& role) {
            auto& own = role.state.template change<save::Championship>();
            own.set_score(90000);
            own.set_fights(16);
            own.set_wins(12);
        });
        player.goesBack().waits(1).opens(TOP_FIGHT_VIEW).waits(2);
        if (fetches)
            player.tapsPicture("ui/func_gift").waits(1).taps("領取").waits(2).goesBack().waits(1);
        int64_t stones = player.owns(411);
        EXPECT_EQ(stones, fetches ? 10 : 0); // for fifteen fights
        player.goesBack().waits(1).goesBack().waits(1);
        goesOnAt(player, hourOf(player, 7, 12));
        EXPECT_EQ(lettersOf(player), 1); // what was left of the fights
        EXPECT_EQ(standing(player).score(), 1000 + 89000 * 3 / 4);
        player.opens(TOP_FIGHT_VIEW).waits(2);
        EXPECT_TRUE(player.sees("打了16場，贏了12場") && player.sees("本服第1名")) << player.reads();
        player.taps("再爬一次").waits(1);
        int64_t coins = player.owns(championship::COIN);
        if (fetches) {
            player.tapsPicture("ui/func_gift").waits(1).taps("領取").waits(2);
            app.topFightModel->getLocalRankReward();
            app.topFightModel->getLocalRankReward(); // once more
            player.waits(1);
            EXPECT_EQ(player.owns(championship::COIN), coins + 60000);
        }
        player.goesBack().waits(1).goesBack().waits(1);
        goesOnAt(player, hourOf(player, 7, 12));
        int64_t letters = fetches ? 1 : 2; // he has had both places' prizes, or finds them here
        EXPECT_EQ(lettersOf(player), letters);
        goesOnAt(player, hourOf(player, 7, 12));
        EXPECT_EQ(lettersOf(player), letters) << "paid again";
    }
}

/// A clock that was ahead for a while has ended it before, and he has fetched his prize.
TEST(Championship, ASeasonThatEndsTwiceIsPaidOnce)
{
    Player player(CLIMBER);
    climbs(player).goesBack().waits(1);
    int64_t now = player.server->now(), afterwards = hourOf(player, 7, 12), coins = 0;
    for (int64_t time : {now, now + vz::HOUR}) {
        goesOnAt(player, time);
        player.changes([](auto& role) {
            auto& own = role.state.template change<save::Championship>();
            own.set_score(90000);
            own.set_fights(1);
        });
        player.waits(1);
        goesOnAt(player, afterwards);
        EXPECT_EQ(standing(player).past().review().local_rank(), 1);
        player.changes([&](server::Player& role) {
            msg::ChampionshipLocalRankRewardRes reply;
            coins -= role.amount(championship::COIN);
            server::handlerOf(msg::ChampionshipLocalRankRewardReq())
                ->call(role, msg::ChampionshipLocalRankRewardReq(), &reply);
            coins += role.amount(championship::COIN);
        });
    }
    EXPECT_EQ(coins, 60000);
    EXPECT_EQ(lettersOf(player), 1) << "which brings his place among all servers, left there the first time";
}

/// The server's clock was a year ahead for a while.
TEST(Championship, NobodyStaysInASeasonThatIsStillToCome)
{
    Player player(CLIMBER);
    climbs(player);
    int64_t year = hourOf(player, 52 * 7, 0);
    standing(player).set_season(year);
    player.role().state.change<save::Ladder>().set_season(year);
    player.goesBack().waits(1);
    goesOnAt(player, hourOf(player, 3, 12));
    EXPECT_EQ(standing(player).season(), hourOf(player, 0, 0));
    EXPECT_EQ(player.role().state.get<save::Ladder>().season(), hourOf(player, 0, 0));
}

TEST(Championship, OthersClimbToo)
{
    Player player(CLIMBER);
    climbs(player);
    player.server->bots.catchUp(player.server->now() + 6 * vz::HOUR);
    player.taps("排行榜").waits(2);
    EXPECT_TRUE(player.sees("本服獎勵") && !player.sees("還沒有")) << player.reads();
    int64_t best = 0;
    for (auto& who : player.server->bots.all())
        best = std::max(best, who->state.get<save::Championship>().score());
    EXPECT_GT(best, 1000);
    EXPECT_TRUE(player.sees(std::to_string(best))) << player.reads();
}
