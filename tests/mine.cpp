#include "app/manager/screens/mine.h"
#include "advance_time.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/models/home/Door.h"
#include "app/models/mine/MineModel.h"
#include "other_player.h"
#include "picture_range.h"
#include "save/festival.pb.h"
#include "save/mine.pb.h"
#include "save/save.pb.h"
#include "screen.h"
#include "server/calendar.h"
#include "table/contests.pb.h"
#include <gtest/gtest.h>

namespace {

constexpr int64_t UNLOCK_LEVEL = 36;

auto& miner(Player& player)
{
    return player.role().state.change<save::Miner>();
}

auto& points(Player& player)
{
    return *player.server->state.change<save::Mines>().mutable_points();
}

/// An ordinary point of the player's room that is held by guards.
int64_t guardedPoint()
{
    constexpr int64_t ORDINARY = 1;
    for (auto& point : app.mineModel->roomData().minerals())
        if (point.status() == MINE_GUARDED && MineModel::infoOf(point).kind() == ORDINARY)
            return point.mineral_id();
    return 0;
}

/// Gives a point to the player, who holds it with his first team from now on.
int64_t occupyPoint(Player& player)
{
    int64_t id = guardedPoint();
    player.changes([&](server::Player& role) {
        *server::lineupOf(role, LINEUP_MINING_A).mutable_units() = server::lineupOf(role, LINEUP_TYPE_MAIN).units();
        auto& point = points(player)[id];
        point.set_holder(role.info().id());
        point.set_lineup(LINEUP_MINING_A);
        point.set_since(role.server.now());
        point.set_until(role.server.now());
    });
    return id;
}

void skipSeconds(Player& player, int64_t seconds)
{
    player.server->setTime(player.server->now() + seconds);
    vz::Clock::get().setServerTime(static_cast<double>(player.server->now()));
}

}

TEST(Mine, PointCanBeWonAndGarrisoned)
{
    constexpr int64_t FULL = 120, PRICE = 5; // of lamp oil; a fight costs some
    Player player({.level = UNLOCK_LEVEL, .prepare = [](server::Player& role) {
                       copyBotHeroes(role);
                       server::loadActivities(role.server,
                                              "1\t燈油\t6.1-6.4\ttasks\thub\tall\t-\t\n\tLAMP_OIL 9\t1\t3×1\n");
                   }});
    advanceToNoon(player);
    Door::open(FUNCTION_MINE_NORMAL);
    player.waits(3).taps("星礦").waits(3);
    ASSERT_TRUE(app.mineModel && app.mineModel->hasRoom()) << player.reads();
    int64_t id = guardedPoint();
    player.goesBack().waits(1).opens(MINE_VIEW, id).waits(2).taps("挑戰").waits(3);
    ASSERT_EQ(app.scene->getTopViewName(), "BattleView") << player.reads();
    EXPECT_EQ(miner(player).energy(), FULL - PRICE);
    EXPECT_EQ(player.role().state.get<save::Festivals>().parts().at(1).rows().at(1).progress(), PRICE)
        << "the oil spent must count for the task";
    ASSERT_EQ(points(player)[id].winner(), player.role().info().id());
    EXPECT_FALSE(app.mineModel) << "the fight closes the screen, with which the model ends";
    // After the fight the player can station a team at the point.
    player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3).taps("繼續").waits(4);
    ASSERT_EQ(app.scene->getTopViewName(), MINE_VIEW.name) << player.reads();
    player.taps("駐守").waits(4);
    ASSERT_EQ(app.scene->getTopViewName(), "MineLineView") << player.reads();
    player.taps("駐守").waits(2); // the main team by default
    EXPECT_EQ(app.scene->getTopViewName(), MINE_VIEW.name);
    EXPECT_EQ(points(player)[id].holder(), player.role().info().id());
    EXPECT_EQ(points(player)[id].lineup(), LINEUP_MINING_A);
    EXPECT_TRUE(player.sees("我的礦點（1）")) << player.reads();
}

TEST(Mine, OpensAPointWithATap)
{
    Player player({.level = UNLOCK_LEVEL, .prepare = copyBotHeroes});
    advanceToNoon(player);
    Door::open(FUNCTION_MINE_NORMAL);
    player.waits(3).taps("星礦").waits(3);
    ASSERT_TRUE(app.mineModel && app.mineModel->hasRoom()) << player.reads();
    auto point = app.mineModel->getMinePointDataById(guardedPoint());
    player.taps(text(MineModel::infoOf(*point).name())).waits(1);
    EXPECT_TRUE(player.sees("挑戰")) << player.reads();
}

/// Lamp oil recovers every six minutes.
TEST(Mine, KnowsTheOilThatHasRecoveredOnTheOpenMap)
{
    Player player({.level = 60, .prepare = copyBotHeroes});
    advanceToNoon(player).waits(60);
    miner(player).set_energy(4);                               // a fight costs 5
    miner(player).set_energy_time(player.server->now() - 355); // the fifth comes soon, before anybody takes the point
    points(player).clear();
    player.opens(MINE_VIEW, 0).waits(10);
    auto point = app.mineModel->getMinePointDataById(guardedPoint());
    player.taps(text(MineModel::infoOf(*point).name())).waits(1).taps("挑戰").waits(3);
    EXPECT_EQ(app.scene->getTopViewName(), "BattleView") << player.reads();
}

/// Even a point at the edge of the map.
TEST(Mine, ShowsTheOpenPointBesideItsWindow)
{
    Player player({.level = UNLOCK_LEVEL, .prepare = copyBotHeroes});
    advanceToNoon(player).opens(MINE_VIEW, 0).waits(2);
    std::vector<int64_t> all;
    for (auto& point : app.mineModel->roomData().minerals())
        all.push_back(point.mineral_id());
    for (int64_t id : all)
        points(player).erase(id); // returns it to its guards
    for (int64_t id : all) {
        while (app.scene->getTopViewName() == MINE_VIEW.name)
            player.goesBack().waits(1);
        player.opens(MINE_VIEW, id).waits(2);
        auto window = horizontalRange(*app.scene, "ui/panel"), picture = horizontalRange(*app.scene, "ui/mine_point");
        if (!picture)
            picture = horizontalRange(*app.scene, "ui/mine_deep");
        ASSERT_TRUE(window && picture) << player.reads();
        EXPECT_FALSE(picture->overlaps(*window)) << id;
    }
    EXPECT_FALSE(player.sees("換礦場")) << "zoomed in, the map hides its buttons: " << player.reads();
    player.server->cut();
    EXPECT_FALSE(player.waits(15).sees("換礦場")) << "the map must keep its zoom: " << player.reads();
}

/// A point yields ore every minute.
TEST(Mine, PaysTheSameWhenThePlayerIsAway)
{
    for (bool isOpen : {true, false}) {
        SCOPED_TRACE(isOpen);
        Player player({.level = 60, .prepare = copyBotHeroes});
        advanceToNoon(player).opens(MINE_VIEW, 0).waits(2);
        int64_t id = occupyPoint(player);
        auto point = *app.mineModel->getMinePointDataById(id);
        auto prizes = prizesOf(Setting(MineModel::infoOf(point).mineral_award()));
        int64_t before = player.owns(prizes[0].refer());
        if (!isOpen)
            player.goesBack().waits(1);
        points(player)[id].set_until(player.server->now() + 10 * vz::HOUR); // prevents attacks
        skipSeconds(player, 2 * vz::HOUR);
        if (!isOpen)
            player.opens(MINE_VIEW, 0).waits(2);
        player.waits(2).taps("前往").waits(2).taps("收取").waits(2);
        int64_t gained = player.owns(prizes[0].refer()) - before;
        EXPECT_GE(gained, 120 * prizes[0].amount()) << player.reads();
        EXPECT_LE(gained, 121 * prizes[0].amount());
        EXPECT_FALSE(points(player)[id].holder());
    }
}

/// When a bot takes the point, the holder gets most of the ore, and a report about the attacker.
TEST(Mine, BotsAttackThePlayersPoint)
{
    Player player({.level = 40, .prepare = copyBotHeroes});
    advanceToNoon(player).opens(MINE_VIEW, 0).waits(2);
    int64_t id = occupyPoint(player), self = player.role().info().id();
    player.server->bots.catchUp(player.server->now() + 10 * vz::HOUR);
    player.waits(1);
    auto& reports = miner(player).reports();
    ASSERT_GT(reports.size(), 0);
    EXPECT_TRUE(reports[0].is_new());
    bool isLost = std::ranges::any_of(reports, [](auto& report) { return !report.result(); });
    EXPECT_EQ(points(player)[id].holder() != self, isLost);
    // The open map shows the same.
    for (auto& point : app.mineModel->roomData().minerals()) {
        auto held = points(player).find(point.mineral_id());
        EXPECT_EQ(point.isoccupy(), held != points(player).end() && held->second.holder() == self);
        EXPECT_EQ(point.status() == MINE_GUARDED, held == points(player).end());
    }
    player.taps("戰報").waits(2);
    EXPECT_TRUE(player.sees(reports[reports.size() - 1].attacker().name())) << player.reads();
    player.tapsPicture("ui/func_replay").waitsFor([&] { return player.sees("繼續"); }, 600).waits(3);
    player.taps("繼續").waits(4); // back to the list of reports
    EXPECT_TRUE(player.sees(reports[reports.size() - 1].attacker().name())) << player.reads();
}

TEST(Mine, WinnerGetsWhatTheHolderLoses)
{
    Player player({.level = 60, .prepare = copyBotHeroes});
    OtherPlayer holder(*player.server, "小華", 60);
    advanceToNoon(player).opens(MINE_VIEW, 0).waits(2);
    auto& room = app.mineModel->roomData();
    int64_t id = room.minerals(0).mineral_id();
    player.server->change(*holder.self, [&] {
        holder.self->state.change<save::Miner>().set_room(room.room_id());
        auto& units = *server::lineupOf(*holder.self, LINEUP_MINING_A).mutable_units(); // with one weak hero
        units.Clear();
        units.Resize(6, 0);
        units.Set(0, holder.self->state.get<msg::QueryMyselfHeroRes>().heroes(0).entry());
        return 0;
    });
    auto& point = points(player)[id];
    point.set_holder(holder.self->info().id());
    point.set_lineup(LINEUP_MINING_A);
    point.set_since(player.server->now() - 5 * vz::HOUR);
    point.set_until(point.since());
    std::map<int64_t, int64_t> before;
    for (int64_t ore : {211001, 211002, 214001})
        before[ore] = player.owns(ore);
    app.mineModel->requestAttackMinePoint(id);
    player.waits(3);
    auto& reports = holder.self->state.get<save::Miner>().reports();
    ASSERT_EQ(reports.size(), 1);
    ASSERT_GT(reports[0].lost_size(), 0);
    for (auto& lost : reports[0].lost())
        EXPECT_GE(player.owns(lost.refer()) - before[lost.refer()], lost.amount()) << lost.refer();
}

/// Two players attack a point, or send a team there, in the same moment: the second one learns why he can't.
TEST(Mine, TellsThatSomebodyElseWasFaster)
{
    Player player({.level = 60, .prepare = copyBotHeroes});
    advanceToNoon(player).opens(MINE_VIEW, 0).waits(2);
    int64_t id = guardedPoint();
    auto& point = points(player)[id];
    point.set_winner(server::Bots::FIRST_ID);
    point.set_until(player.server->now() + 500);
    app.mineModel->requestAttackMinePoint(id);
    player.waits(.5);
    EXPECT_TRUE(player.sees("受保護中")) << player.reads();
    player.waits(8);
    ASSERT_FALSE(player.sees("受保護中"));
    point.set_holder(server::Bots::FIRST_ID);
    app.mineModel->requestOccupyMinePoint(id, LINEUP_MINING_A);
    player.waits(.5);
    EXPECT_TRUE(player.sees("受保護中")) << player.reads();
}

/// The window of a point that passes from one holder to the next would still show the first one's team.
TEST(Mine, ClosesTheWindowOfAPointThatSomebodyElseHasTaken)
{
    Player player({.level = 60, .prepare = copyBotHeroes});
    OtherPlayer other(*player.server, "小華", 60);
    advanceToNoon(player).opens(MINE_VIEW, 0).waits(2);
    int64_t id = guardedPoint();
    auto& point = points(player)[id];
    point.set_lineup(LINEUP_MINING_A);
    for (int64_t holder : {server::Bots::FIRST_ID, other.self->info().id()}) {
        point.set_holder(holder);
        point.set_since(player.server->now());
        if (holder == server::Bots::FIRST_ID)
            player.goesBack().waits(1).opens(MINE_VIEW, id).waits(2);
        EXPECT_TRUE(player.sees("挑戰")) << player.reads();
    }
    player.server->cut(); // afterwards the map is up to date
    player.waits(8);
    EXPECT_FALSE(player.sees("挑戰")) << player.reads();
}

/// A point that nobody has taken goes back to its guards, also on the open map.
TEST(Mine, ShowsThatTheGuardsAreBack)
{
    Player player({.level = 60, .prepare = copyBotHeroes});
    OtherPlayer other(*player.server, "小華", 60);
    advanceToNoon(player).opens(MINE_VIEW, 0).waits(2);
    int64_t id = guardedPoint(), now = player.server->now();
    points(player)[id].set_until(now);
    player.goesBack().waits(1).opens(MINE_VIEW, 0).waits(2);
    ASSERT_EQ(app.mineModel->getMinePointDataById(id)->status(), MINE_FREE);
    points(player)[id].set_until(now - vz::HOUR);
    other.ask<msg::MiningQueryRes>(msg::MiningQueryReq()); // whoever comes to the mines next
    player.waits(1);
    EXPECT_EQ(app.mineModel->getMinePointDataById(id)->status(), MINE_GUARDED);
}

TEST(Mine, FoldsAndUnfoldsTheListOfOwnPoints)
{
    Player player({.level = UNLOCK_LEVEL, .prepare = copyBotHeroes});
    advanceToNoon(player).opens(MINE_VIEW, 0).waits(2);
    occupyPoint(player);
    player.goesBack().waits(1).opens(MINE_VIEW, 0).waits(2);
    auto height = [] { return screen::topmost(screen::shows("我的礦點"))->onScreen({}).y; };
    float unfolded = height();
    player.taps("我的礦點").waits(1);
    EXPECT_NE(height(), unfolded);
    player.taps("我的礦點").waits(1);
    EXPECT_EQ(height(), unfolded);
}

TEST(Mine, LimitsChangesOfTheRoom)
{
    Player player({.level = 60, .prepare = copyBotHeroes});
    advanceToNoon(player).opens(MINE_VIEW, 0).waits(2);
    int64_t first = app.mineModel->roomData().room_id();
    player.taps("換礦場").waits(4);
    EXPECT_NE(app.mineModel->roomData().room_id(), first);
    player.taps("換礦場").waits(.5);
    EXPECT_TRUE(player.sees("剛換過礦場")) << player.reads();
    skipSeconds(player, 301); // he may change every five minutes
    occupyPoint(player);
    player.goesBack().waits(1).opens(MINE_VIEW, 0).waits(2).taps("換礦場").waits(.5);
    EXPECT_TRUE(player.sees("你還佔著礦點")) << player.reads();
}

TEST(Mine, PaysTheWeeklyRankingByMail)
{
    constexpr int64_t RANKING_MAIL = 25;
    Player player({.level = 60});
    player.changes([](server::Player& role) { role.state.change<save::Miner>().set_score(9000); });
    player.server->setTime(player.server->now() + 7 * 24 * vz::HOUR);
    player.waits(2);
    EXPECT_EQ(miner(player).score(), 0);
    EXPECT_EQ(miner(player).last_score(), 9000);
    auto& mails = player.role().state.get<save::Letters>().unread();
    auto mail = std::ranges::find(mails, RANKING_MAIL, &msg::ClientMail::entry);
    ASSERT_NE(mail, mails.end());
    EXPECT_GT(mail->prizes(0).amount(), 0);
}

TEST(Mine, ClosesAtNight)
{
    Player player({.level = 60, .prepare = copyBotHeroes});
    advanceToNoon(player).opens(MINE_VIEW, 0).waits(2);
    skipSeconds(player, 11 * vz::HOUR); // from noon
    player.waits(2);
    EXPECT_TRUE(player.sees("礦場晚上要休息")) << player.reads();
    player.taps("確定").waits(2);
    EXPECT_NE(app.scene->getTopViewName(), MINE_VIEW.name);
    skipSeconds(player, 9 * vz::HOUR); // from 23:00
    player.opens(MINE_VIEW, 0).waits(2);
    ASSERT_TRUE(player.sees("礦場晚上要休息")) << player.reads();
    EXPECT_FALSE(player.sees("明天")) << "it opens in an hour";
}

TEST(Mine, CountsTwoQuickTapsAsOneAttack)
{
    Player player({.level = 60, .prepare = copyBotHeroes});
    advanceToNoon(player).opens(MINE_VIEW, 0).waits(2);
    int64_t id = guardedPoint(), before = miner(player).energy();
    int64_t needed = MineModel::infoOf(*app.mineModel->getMinePointDataById(id)).need_energy();
    app.mineModel->requestAttackMinePoint(id);
    app.mineModel->requestAttackMinePoint(id);
    player.waits(3);
    EXPECT_EQ(app.scene->getTopViewName(), "BattleView") << player.reads();
    EXPECT_EQ(miner(player).energy(), before - needed);
}
