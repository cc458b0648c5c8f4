#include "advance_time.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/store.h"
#include "app/models/carnival/CarnivalModel.h"
#include "app/views/carnival/CarnivalOffer.h"
#include "app/views/home/HomeView.h"
#include "letters.h"
#include "message/login.pb.h"
#include "player.h"
#include "save/save.pb.h"
#include "screen.h"
#include "server/Feature.h"
#include "server/tasks.h"
#include "time_zone.h"
#include "vz/Stage.h"
#include "vz/calendar.h"
#include <gtest/gtest.h>

static constexpr vz::Screen<> CARNIVAL{"CarnivalViewNew"};

/// A player on this day of his carnival.
static Player::Options onDay(int64_t day, int64_t diamonds)
{
    return {.has = {{ITEM_DIAMOND_ENTRY, diamonds}}, .level = 20, .prepare = [day](server::Player& role) {
                role.changeInfo().set_created(role.info().created() - (day - 1) * vz::DAY);
                server::notifyFeatures(server::Moment::NewDay, role);
            }};
}

TEST(Carnival, PaysATaskAndCountsItsProgress)
{
    Player player(onDay(2, 0));
    player.opens(CARNIVAL).tapsPicture("ui/btn_small_yellow").waits(1).taps("點一下").waits(1);
    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    EXPECT_GT(diamonds, 0);
    EXPECT_TRUE(player.sees("1/30")) << player.reads();
}

/// Whoever has upgraded his heroes as soon as he could has no fifteen upgrades left for the seventh day.
TEST(Carnival, CountsHeroesThatWereUpgradedBefore)
{
    constexpr int64_t UPGRADE_HEROES = 70201;
    auto options = onDay(7, 0);
    options.prepare = [begin = options.prepare](server::Player& role) {
        for (int64_t hero : {3021, 3031})
            role.addHero(hero).set_grade(8);
        begin(role);
    };
    Player player(options);
    EXPECT_EQ(CarnivalModel::statusOf(*tables().row<table::CarnivalInfo>(UPGRADE_HEROES)), TASK_COMPLETE);
}

/// The player's second day has only 23 hours, because clocks are put forward.
TEST(Carnival, CountsDaysByTheCalendar)
{
    LocalTimeZone zone("Europe/Berlin");
    Player player({.time = vz::midnightOf(2026, 3, 28) + 23 * vz::HOUR + vz::HOUR / 2});
    EXPECT_EQ(CarnivalModel::getDateByDay(2), 29);
    int64_t end = player.server->now() + CarnivalModel::get().getRestTime();
    EXPECT_NEAR(static_cast<double>(end), static_cast<double>(vz::midnightOf(2026, 4, 4)), 2);
}

/// The main prize can otherwise only be drawn in some weeks.
TEST(Carnival, IsNamedAsASourceUntilItEnds)
{
    constexpr int64_t MAIN_PRIZE = 3051, LAST_DAY = 14;
    for (int64_t day : {LAST_DAY, LAST_DAY + 1}) {
        Player player(onDay(day, 0));
        player.opensPanel(GAIN_RESOURCE_PANEL, MAIN_PRIZE, 0);
        EXPECT_TRUE(player.sees("他只待幾天")) << player.reads();
        EXPECT_EQ(player.sees("每天的任務"), day == LAST_DAY) << player.reads();
    }
}

/// The prizes appear at once. The red dot says that there is something to buy.
TEST(Carnival, SellsAnOfferOnce)
{
    Player player(onDay(1, 100));
    auto hasRedDot = [&model = CarnivalModel::get()] {
        return std::ranges::any_of(model.getDay(1), [&model](auto& tab) {
            return CarnivalModel::isOffer(*tab.second.front()) && model.hasTypeAward(1, tab.first, true);
        });
    };
    player.opens(CARNIVAL).taps("半價").waits(.5);
    EXPECT_TRUE(hasRedDot());
    player.server->delay(2);
    player.taps("購買").waits(.5).taps("確定").waits(1).taps("點一下").waits(6);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 40);
    EXPECT_TRUE(player.sees("已購買")) << player.reads();
    EXPECT_FALSE(hasRedDot());
}

TEST(Carnival, SaysFromWhichLevelAnOfferIsOfUse)
{
    Player player(onDay(12, 0));
    player.opens(CARNIVAL).taps("第十二天").waits(.5).taps("半價").waits(.5);
    EXPECT_TRUE(player.sees("覺醒石 40級可用")) << player.reads();
}

/// On a slow connection, the diamonds for an earlier purchase go while the player is asked about the next one.
TEST(Carnival, ShowsNoPrizesWithoutEnoughDiamonds)
{
    Player player(onDay(1, 100));
    player.opens(CARNIVAL).taps("半價").waits(.5).taps("購買").waits(.5);
    player.changes([](server::Player& role) { role.add(ITEM_DIAMOND_ENTRY, -100); }).taps("確定").waits(1);
    EXPECT_FALSE(player.sees("點一下")) << player.reads();
}

/// A claimed task moves down and the next one takes its place. A further tap at that position must not open the next
/// task's screen.
TEST(Carnival, IgnoresATapRightAfterClaiming)
{
    Player player(onDay(1, 0));
    player.opens(CARNIVAL).waits(1);
    vz::Vec2 position;
    while (CarnivalModel::get().hasDayAward(1)) {
        auto claim = app.scene->find([](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            return picture && picture->path() == "ui/btn_small_yellow";
        });
        ASSERT_TRUE(claim);
        position = claim->onScreen(claim->center());
        player.taps(*claim).waits(1);
        vz::Stage::get().tap(position); // closes the prizes
        player.waits(.5);
    }
    vz::Stage::get().tap(position);
    player.waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), CARNIVAL.name);
    player.taps("前往").waits(1);
    EXPECT_NE(app.scene->getTopViewName(), CARNIVAL.name);
}

/// A day opens with its tasks, also when the player has looked at the offers of another day.
TEST(Carnival, OpensAChosenDayWithItsFirstTab)
{
    Player player(onDay(1, 0));
    auto showsOffers = [] {
        return app.scene->find(
                   [](vz::Node& node) { return dynamic_cast<carnival::CarnivalOffer*>(&node) != nullptr; }) != nullptr;
    };
    player.opens(CARNIVAL).taps("半價").waits(.5);
    EXPECT_TRUE(showsOffers());
    player.taps("第二天").waits(.5);
    EXPECT_FALSE(showsOffers()) << player.reads();
}

/// A day has no tab when its tasks all lead to places that the game doesn't have.
TEST(Carnival, MarksTheRightDayAfterOneWithoutTasks)
{
    Player player(onDay(3, 0));
    using Tabs = std::map<int64_t, std::vector<const CarnivalModel::Row*>>;
    const_cast<Tabs&>(CarnivalModel::get().getDay(2)).clear();
    player.opens(CARNIVAL);
    auto hasDot = [](std::string_view day) {
        auto& tab = *screen::topmost(screen::shows(day))->parent()->parent();
        return screen::topmost(tab, screen::showsPicture("ui/dot")) != nullptr;
    };
    EXPECT_TRUE(hasDot("第三天"));
    EXPECT_FALSE(hasDot("第四天"));
}

TEST(Carnival, SellsNothingAfterTheLastDay)
{
    Player late(onDay(15, 1000));
    late.opens(CARNIVAL).taps("半價").waits(.5).taps("已結束").waits(.5);
    EXPECT_EQ(late.owns(ITEM_DIAMOND_ENTRY), 1000);
}

/// The icon changes also while the player stays in the town.
TEST(Carnival, MakesRoomForTheSecondOneAfterAWeek)
{
    Player player(onDay(7, 0));
    auto& town = dynamic_cast<home::HomeView&>(*app.scene->getTopView());
    ASSERT_TRUE(town.icon(FUNCTION_CARNIVAL));
    advanceTo(player, player.server->now() + vz::DAY);
    EXPECT_TRUE(town.icon(FUNCTION_CARNIVAL_2));
    EXPECT_FALSE(town.icon(FUNCTION_CARNIVAL));
}

/// A day without a sign-in has no prize for signing in.
TEST(Carnival, GivesPrizesOnlyForDaysWithASignIn)
{
    constexpr int64_t SIGN_IN = 101, PAYMENT = 102; // the first tasks of each day: how their ids end
    Player player(onDay(1, 0));
    auto completed = [&](int64_t task) { // on how many days
        auto& records = player.role().state.get<msg::QueryMyselfActivityRes>().carnival();
        return std::ranges::count_if(records, [task](auto& record) {
            return record.carnival_entry() % 10000 == task && record.stats() > TASK_OPEN;
        });
    };
    EXPECT_EQ(completed(SIGN_IN), 1);
    player.server->refuseConnections(true);
    player.server->cut();
    player.waits(1).server->setTime(player.server->now() + 24 * server::HOUR);
    player.waits(2);
    EXPECT_EQ(completed(SIGN_IN), 1);
    player.server->refuseConnections(false);
    player.waits(20);
    EXPECT_EQ(completed(SIGN_IN), 2);
    player.server->setTime(player.server->now() + 24 * server::HOUR);
    player.server->refuseConnections(true);
    player.server->cut();
    player.waits(1).server->setTime(player.server->now() + 48 * server::HOUR);
    player.server->refuseConnections(false);
    player.waits(20);
    server::count(player.role(), TASK_RECHARGE_DAILY, 600);
    EXPECT_LE(completed(SIGN_IN), 4); // not for the days without a sign-in
    EXPECT_EQ(completed(PAYMENT), 1);
}

/// The player was there the day before. What he needs for its second gift, he can still buy, also when the tasks are
/// over and only prizes are given.
TEST(Carnival, OffersEarlierGiftsForAHigherVipLevel)
{
    for (auto [day, name] : {std::pair(1, "第一天"), {14, "第十四天"}}) {
        Player player(onDay(day, 0));
        player.server->setTime(player.server->now() + vz::DAY);
        player.waits(5).taps("確定").opens(CARNIVAL).taps(name).waits(1);
        player.taps("提升VIP").waits(1);
        EXPECT_EQ(app.scene->getTopViewName(), RECHARGE_VIEW.name) << name;
    }
}

/// Unclaimed prizes come by mail at the end.
TEST(Carnival, MailsUnclaimedPrizesOnce)
{
    Player player(onDay(7, 0));
    EXPECT_EQ(countMails(player, CARNIVAL_MAIL), 0);
    player.server->setTime(player.server->now() + 24 * server::HOUR);
    player.waits(2);
    EXPECT_EQ(countMails(player, CARNIVAL_MAIL), 1);
    player.server->setTime(player.server->now() + 24 * server::HOUR);
    player.waits(2);
    EXPECT_EQ(countMails(player, CARNIVAL_MAIL), 1);
}
