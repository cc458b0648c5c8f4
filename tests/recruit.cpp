#include "app/manager/screens/recruit.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/events/recruit.h"
#include "app/manager/screens/wish.h"
#include "app/models/RoleModel.h"
#include "app/models/wish/WishModel.h"
#include "app/rules/protocol.h"
#include "app/rules/wish.h"
#include "app/rules/worldcup.h"
#include "app/views/guide/GuidePanel.h"
#include "letters.h"
#include "message/login.pb.h"
#include "message/recruit.pb.h"
#include "message/wish.pb.h"
#include "save/luck.pb.h"
#include "screen.h"
#include "server/Feature.h"
#include "server/season.h"
#include "table/recruit.pb.h"
#include "tap_twice.h"
#include "vz/Date.h"
#include "vz/Stage.h"
#include "vz/ranges.h"
#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

namespace {

constexpr int COMMON_CARD = 1, DIAMOND_CARD = 2; // what RECRUIT_VIEW unfolds
constexpr int64_t COMMON_POOL = 1000, DIAMOND_POOL = 2000, AWAKENING_BOX = 4000;
enum TimedDraw { HERO, CRYSTAL };

/// Starts on this day after the server's opening, towards noon. Most events are on only on certain days.
void startOnDay(server::Player& role, int64_t day)
{
    role.server.setTime(role.server.opened() + day * vz::DAY + 40000);
}

}

/// The first draw is free, further ones cost diamonds. Without enough of them nothing is drawn.
TEST(Recruit, ChargesTheShownPrice)
{
    constexpr int64_t TEN = 2680;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, TEN + 100}}, .level = 30});
    auto closeCards = [&] {
        for (int i = 0; i < 40 && !player.sees("確定"); i++) {
            player.waits(1);
            if (player.sees("點一下"))
                player.taps("點一下");
        }
    };
    player.opens(RECRUIT_VIEW, DIAMOND_CARD).waits(1).taps("召喚1次").waits(2);
    closeCards();
    EXPECT_TRUE(player.sees("召喚結果"));
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), TEN + 100);
    player.taps("確定").waits(.5).tapsPicture("ui/btn_yellow").waits(2);
    closeCards();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
    player.taps("再10次").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
    EXPECT_TRUE(player.sees("鑽石不夠")) << player.reads();
}

/// Taps turn the cards faster. The last one hits the button for ten more, which appears at the same place.
TEST(Recruit, DrawsAgainOnlyAfterAMoment)
{
    for (auto [card, pool, pause] : {std::tuple(COMMON_CARD, COMMON_POOL, .4),
                                     {COMMON_CARD, COMMON_POOL, 1.1},
                                     {DIAMOND_CARD, DIAMOND_POOL, .4}}) {
        SCOPED_TRACE(fmt::format("{} {}", pool, pause));
        Player player({.has = {{ITEM_TAVERN_NORMAL_TICKET, 30}, {ITEM_DIAMOND_ENTRY, 10'000}}, .level = 30});
        player.opens(RECRUIT_VIEW, card).waits(2);
        auto& button = *screen::button("召喚10次");
        auto at = button.onScreen(button.center());
        auto draws = [&] { return player.role().state.get<save::Draws>().times().at(pool); };
        for (int i = 0; i < 40 && !player.sees("再10次"); i++) {
            vz::Stage::get().tap(at);
            player.waits(pause);
        }
        vz::Stage::get().tap(at);
        player.waits(1);
        EXPECT_EQ(draws(), 10);
        vz::Stage::get().tap(at);
        player.waits(1);
        EXPECT_EQ(draws(), 20) << "a second later he means it";
    }
}

/// "Ten more" appears where the player has just tapped the last hero's card away. He has hurried the cards elsewhere.
TEST(Recruit, DrawsNoMoreForASecondTapOnAHero)
{
    constexpr vz::Vec2 AGAIN{714, 50};
    Player player({.has = {{ITEM_TAVERN_DIAMONT_TICKET, 20}}, .level = 30});
    player.opens(RECRUIT_VIEW, DIAMOND_CARD).waits(2).taps(*screen::button("召喚10次")).waits(1);
    for (int i = 0; i < 100 && !player.sees("再10次"); i++) {
        bool isHeroShown = player.sees("點一下");
        vz::Stage::get().tap(isHeroShown ? AGAIN : vz::Stage::get().center());
        player.waits(.4);
    }
    vz::Stage::get().tap(AGAIN);
    player.waits(1);
    EXPECT_EQ(player.owns(ITEM_TAVERN_DIAMONT_TICKET), 10);
}

/// Where the prizes of a single draw are closed, the next one is offered.
TEST(Recruit, DrawsOnceMoreOnlyAfterAMoment)
{
    Player player({.has = {{ITEM_TAVERN_NORMAL_TICKET, 5}}, .level = 30});
    player.opens(RECRUIT_VIEW, COMMON_CARD).waits(1).taps("召喚1次").waits(3).taps("點一下").waits(1);
    auto at = tapTwice(player, "確定", 0, .5);
    EXPECT_EQ(player.owns(ITEM_TAVERN_NORMAL_TICKET), 5) << "the first draw was free";
    vz::Stage::get().tap(at);
    player.waits(1);
    EXPECT_EQ(player.owns(ITEM_TAVERN_NORMAL_TICKET), 4);
}

/// The player has opened the other pool before the reply comes.
TEST(Recruit, DrawsAgainFromTheSamePool)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 5000}, {ITEM_TAVERN_NORMAL_TICKET, 5}}, .level = 30});
    player.opens(RECRUIT_VIEW, COMMON_CARD).waits(1).server->delay(3);
    player.taps("召喚1次").waits(.5);
    app.events.dispatch(RECRUIT_ITEM_CLICKED, {DIAMOND_CARD, false});
    for (int i = 0; i < 40 && !player.waits(1).sees("再1次"); i++)
        if (player.sees("點一下"))
            player.taps("點一下");
    player.taps("再1次").waits(4);
    EXPECT_EQ(player.owns(ITEM_TAVERN_NORMAL_TICKET), 4) << "the first draw was free";
}

/// The next free draw becomes available while the player looks at its price.
TEST(Recruit, OffersAFreeDrawWithoutAPrice)
{
    constexpr const char* PRICE = "280";
    Player player({.level = 30, .prepare = [](server::Player& role) {
                       auto& pool = *role.state.change<msg::QueryGachaRes>().add_gacha_info();
                       pool.set_entry(DIAMOND_POOL);
                       pool.set_free_cd_time(role.server.now() + 10);
                   }});
    player.opens(RECRUIT_VIEW, DIAMOND_CARD).waits(2);
    EXPECT_TRUE(player.sees(PRICE));
    EXPECT_FALSE(player.waits(10).sees(PRICE));
}

/// The player's clock is ahead: the draw is offered as a free one some seconds too early.
TEST(Recruit, NeverChargesForAFreeDraw)
{
    using Steps = std::function<void(Player&)>;
    for (auto& [button, open] : std::initializer_list<std::pair<const char*, Steps>>{
             {"召喚1次", [](auto& player) { player.opens(RECRUIT_VIEW, DIAMOND_CARD); }},
             {"開啟1次", [](auto& player) { player.opens(AWAKEN_BOX_VIEW); }}}) {
        Player player({.has = {{ITEM_DIAMOND_ENTRY, 500}}, .level = 30, .prepare = [](server::Player& role) {
                           for (int64_t entry : {DIAMOND_POOL, AWAKENING_BOX}) {
                               auto& pool = *role.state.change<msg::QueryGachaRes>().add_gacha_info();
                               pool.set_entry(entry);
                               pool.set_free_cd_time(role.server.now() + 10);
                           }
                       }});
        open(player);
        player.server->setTime(player.server->now() - 5);
        for (int draws : {0, 1}) {
            player.waits(draws ? 5 : 10).taps(button).waits(1);
            EXPECT_EQ(player.role().state.get<save::Draws>().times().size(), draws) << button;
            EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 500) << button;
        }
    }
}

/// The free draw of a day leaves nine behind the last ten.
TEST(Recruit, SaysWhenLessThanTenDrawsAreLeft)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 9000}}, .level = 30});
    player.changes(
        [](server::Player& role) { (*role.state.change<save::Draws>().mutable_today())[DIAMOND_POOL] = 41; });
    player.opens(RECRUIT_VIEW, DIAMOND_CARD).waits(1).tapsPicture("ui/btn_yellow").waits(1);
    EXPECT_TRUE(player.sees("剩下的次數不夠十次了")) << player.reads();
}

TEST(Turntable, SellsNoDiamondsForSpinsBeyondTheLimit)
{
    constexpr int64_t WHEEL_DAY = 4;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}}, .level = 60, .prepare = [](server::Player& role) {
                       startOnDay(role, WHEEL_DAY);
                   }});
    player.changes([](server::Player& role) {
        auto& wheel = role.state.change<save::Turntable>();
        wheel.set_round(server::seasonOf(role.server, activity_type::AC_TURNTABLE).from);
        wheel.set_today(95);
    });
    player.opens(TURNTABLE_VIEW).waits(1).tapsPicture("ui/btn_yellow").waits(1);
    EXPECT_TRUE(player.sees("剩下的次數不夠十次了")) << player.reads();
}

/// A red dot shows unused tickets, even when the free draws are used up.
TEST(Recruit, ShowsARedDotForTickets)
{
    Player player({.has = {{ITEM_TAVERN_NORMAL_TICKET, 0}, {ITEM_TAVERN_DIAMONT_TICKET, 0}}});
    auto hasRedDot = [] { return app.roleModel->getRedPointState(FUNCTION_CARD) > 0; };
    player.changes([](server::Player& role) {
        for (int64_t pool : {COMMON_POOL, DIAMOND_POOL, AWAKENING_BOX}) { // uses up the free draws
            auto& state = *role.state.change<msg::QueryGachaRes>().add_gacha_info();
            state.set_entry(pool);
            state.set_free_cd_time(role.server.now() + 3600);
        }
    });
    player.opens(RECRUIT_VIEW, DIAMOND_CARD);
    ASSERT_FALSE(hasRedDot());
    player.changes([](server::Player& role) { role.add(ITEM_TAVERN_DIAMONT_TICKET, 1); });
    EXPECT_TRUE(hasRedDot());
    player.taps("召喚1次").waits(2);
    EXPECT_FALSE(hasRedDot());
    player.changes([](server::Player& role) { role.add(ITEM_TAVERN_NORMAL_TICKET, 9); });
    EXPECT_FALSE(hasRedDot()) << "nine tickets come by themselves, so they show no dot";
    player.changes([](server::Player& role) { role.add(ITEM_TAVERN_NORMAL_TICKET, 1); });
    EXPECT_TRUE(hasRedDot());
    player.changes([](server::Player& role) {
        role.add(ITEM_TAVERN_NORMAL_TICKET, -10);
        role.add(ITEM_TAVERN_DIAMONT_TICKET, 1);
        (*role.state.change<save::Draws>().mutable_today())[DIAMOND_POOL] = 1000;
    });
    EXPECT_FALSE(hasRedDot()) << "no draws are left today";
}

/// The box takes matches before diamonds, and pays the guaranteed prize when its counter has run down.
TEST(AwakenBox, TakesMatchesBeforeDiamonds)
{
    constexpr vz::Screen<> BOX{"AwakenBoxView"};
    constexpr int64_t CRYSTAL = 411;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 800}, {ITEM_TAVERN_AWAKE_PIECE, 10}}, .level = 40});
    auto openBox = [&](const char* words) {
        player.taps(words).waits(3);
        if (player.sees("點一下"))
            player.taps("點一下").waits(1);
    };
    player.opens(BOX);
    openBox("開啟10次");
    EXPECT_EQ(player.owns(ITEM_TAVERN_AWAKE_PIECE), 0);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 800);
    EXPECT_GT(player.owns(CRYSTAL), 0) << "guaranteed after five";
    openBox("開啟10次");
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
    openBox("開啟10次");
    EXPECT_TRUE(player.sees("鑽石不夠")) << player.reads();
}

/// The prizes lie over the button, so the second of two taps that close them hits it.
TEST(AwakenBox, TakesNoMatchesForATapTooMany)
{
    Player player({.has = {{ITEM_TAVERN_AWAKE_PIECE, 20}}, .level = 40});
    player.opens(AWAKEN_BOX_VIEW);
    auto& button = *screen::button("開啟10次");
    auto at = button.onScreen(button.center());
    for (double pause : {3., .5, 1.}) {
        vz::Stage::get().tap(at);
        player.waits(pause);
    }
    EXPECT_EQ(player.owns(ITEM_TAVERN_AWAKE_PIECE), 10);
    vz::Stage::get().tap(at);
    player.waits(1);
    EXPECT_EQ(player.owns(ITEM_TAVERN_AWAKE_PIECE), 0) << "a second later he means it";
}

TEST(AwakenBox, SaysFromWhichLevelItsPrizesAreOfUse)
{
    for (int64_t level : {39, 40}) {
        Player player({.level = level});
        player.opens(AWAKEN_BOX_VIEW);
        EXPECT_EQ(player.sees("覺醒石 40級可用"), level < 40) << player.reads();
        EXPECT_TRUE(player.sees("覺醒晶 75級可用")) << "equipment takes it from step 13 on";
    }
}

/// Finished tasks make the tree grow. Unclaimed prizes of a level are paid when it grows beyond.
TEST(WishTree, GrowsByTasksAndPaysAllPrizes)
{
    constexpr vz::Screen<> TREE{"WishView"}, TASKS{"wish.WishTaskView"};
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}, {ITEM_GOLD_ENTRY, 0}}, .level = 40});
    player.changes([](server::Player& role) {
        role.add(ITEM_WISH_ENTRY, 300);
        for (auto& task : *role.state.change<msg::QueryMyselfRes>().mutable_dipper_tasks())
            task.set_status(TREE_TASK_COMPLETE);
    });
    player.opens(TREE).taps("許願").waits(2);
    EXPECT_TRUE(player.sees("0/1")) << player.reads();
    player.taps("點一下").waits(1).opens(TASKS).taps("領取").waits(1);
    EXPECT_GE(player.owns(ITEM_WISH_ENTRY), 350);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 30) << "the unclaimed prize of the first level";
    EXPECT_TRUE(player.sees("許願樹長到2級")) << player.reads();
}

/// The tree is unlocked long before most modes, so its tasks must be possible at that level.
TEST(WishTree, HasPossibleTasksForNewPlayers)
{
    enum { ENERGY = 1, ARENA = 2, TOWER = 6, GOLD = 7 };
    Player player({.level = 15});
    for (int day = 0; day < 7; day++) { // each day has other tasks
        auto& tasks = player.role().state.get<msg::QueryMyselfRes>().dipper_tasks();
        EXPECT_EQ(tasks.size(), 3) << "day " << day;
        for (auto& row : app.configUtils->getTable<table::DipperTaskInfo>())
            EXPECT_TRUE(!vz::contains(tasks, row.entry(), &msg::DipperTask::entry) || row.typ() == ENERGY ||
                        row.typ() == ARENA || row.typ() == GOLD)
                << row.entry();
        player.server->setTime(player.server->now() + vz::DAY);
        player.waits(3);
    }
    int64_t most = setting("TOWER_FIGHT_CLEAN_PROGRESS") + 1; // a day, for whoever can't win the tower's next floor
    for (auto& row : app.configUtils->getTable<table::DipperTaskInfo>())
        EXPECT_TRUE(row.typ() != TOWER || row.progress() <= most) << row.entry();
}

/// Yesterday's finished tasks can be claimed today, once.
TEST(WishTree, PaysYesterdaysTasksOnce)
{
    Player player({.level = 40});
    player.changes([](server::Player& role) {
        for (auto& task : *role.state.change<msg::QueryMyselfRes>().mutable_dipper_tasks())
            task.set_status(TREE_TASK_COMPLETE);
    });
    player.server->setTime(player.server->now() + vz::DAY);
    player.waits(5).taps("確定").opens(WISH_TASK_VIEW);
    ASSERT_TRUE(player.sees("昨天"));
    for (size_t i = 0; i < app.roleModel->getPrevDipperTasks().size(); i++)
        player.taps("領取").waits(2);
    EXPECT_FALSE(player.sees("昨天")) << player.reads();
}

/// After that, the tree grows by them when the player comes back, once. But it doesn't grow before it is open to him.
TEST(WishTree, GrowsByTasksOfBeforeYesterday)
{
    for (int64_t level : {40, 12}) {
        Player player({.level = level});
        player.changes([](server::Player& role) {
            for (auto& task : *role.state.change<msg::QueryMyselfRes>().mutable_dipper_tasks())
                task.set_status(TREE_TASK_COMPLETE);
        });
        std::vector<int64_t> growth;
        for (int day = 0; day < 3; day++) {
            player.changes([](server::Player& role) { server::notifyFeatures(server::Moment::NewDay, role); });
            growth.push_back(player.role().amount(ITEM_WISH_ENTRY));
        }
        EXPECT_EQ(growth[0], 0);
        EXPECT_EQ(growth[1] > 0, level == 40);
        EXPECT_EQ(growth[2], growth[1]);
    }
}

TEST(WishTree, ReadsPrizesWithFewerNumbers)
{
    auto prizes = WishModel::parseJsonPrizes("[[20,452,1],[20,1,2,5,75],[20,1]]");
    ASSERT_EQ(prizes.size(), 2u);
    EXPECT_FALSE(prizes[0].max_num || prizes[0].rateNum);
    EXPECT_EQ(prizes[1].max_num, 5);
    EXPECT_EQ(prizes[1].rateNum, 75);
}

/// On the first of a month there is a new tree.
TEST(WishTree, PaysTheLastDaysTasksOfAMonth)
{
    const int64_t LAST_OF_JUNE = Player::Options().time + 9 * vz::DAY;
    Player player({.level = 40, .time = LAST_OF_JUNE});
    player.changes([](server::Player& role) {
        role.add(ITEM_WISH_ENTRY, 300);
        for (auto& task : *role.state.change<msg::QueryMyselfRes>().mutable_dipper_tasks())
            task.set_status(TREE_TASK_COMPLETE);
    });
    player.server->setTime(LAST_OF_JUNE + vz::DAY);
    player.waits(5);
    EXPECT_EQ(player.role().amount(ITEM_WISH_ENTRY), 0);
    EXPECT_GT(countMails(player, UNCLAIMED_PRIZES_MAIL), 0);
}

/// Names with markup or placeholders are shown as they are.
TEST(WishTree, ShowsSpecialCharactersInNames)
{
    Player player({.level = 40});
    auto& record = *player.server->state.change<msg::DipperQueryRes>().add_records();
    record.set_local_name("貓#ff0000%{2}");
    record.set_item(ITEM_DIAMOND_ENTRY);
    record.set_amount(5);
    EXPECT_TRUE(player.opens(WISH_VIEW).waits(1).sees("貓#ff0000%{2}")) << player.reads();
}

/// The tutorial leads from the home screen to the first recruitment, and to the line-up, also on a slow connection.
TEST(Recruit, TutorialTeachesTheFirstRecruitment)
{
    constexpr int64_t AFTER_THE_FIRST_FIGHT = 50, FIRST_HERO = 2091;
    Player player({.prepare = [](server::Player& role) { role.changeStats().set_last_guide_id(AFTER_THE_FIRST_FIGHT); },
                   .hasTutorial = true});
    player.server->delay(3);
    for (int i = 0; i < 60 && app.scene->getTopViewName() != "LineView"; i++) {
        player.waits(1);
        auto lesson = dynamic_cast<guide::GuidePanel*>(vz::Stage::get().root->find(
            [](vz::Node& node) { return dynamic_cast<guide::GuidePanel*>(&node) != nullptr; }));
        if (lesson && lesson->window().w > 0)
            vz::Stage::get().tap(lesson->window().center());
        else if (player.sees("點一下畫面"))
            player.taps("點一下畫面");
        else
            vz::Stage::get().tap(vz::Stage::get().center());
    }
    EXPECT_TRUE(player.role().hero(FIRST_HERO));
    EXPECT_EQ(app.scene->getTopViewName(), "LineView") << player.reads();
}

/// Ten draws give 100 points: the minimum for a ranking prize, and enough for one box.
TEST(TimedDraw, MailsRankingPrizeAndUnclaimedBoxes)
{
    constexpr int64_t WEEK = 7 * vz::DAY;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 2680}}, .level = 30});
    player.opens(TIMED_HERO_VIEW).waits(1).taps("召喚10次").waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
    constexpr int64_t RECRUIT_ONCE = 4; // today's task
    auto& tasks = player.role().state.get<msg::QueryMyselfActivityRes>().tasks();
    EXPECT_EQ(std::ranges::find(tasks, RECRUIT_ONCE, &msg::TaskRecord::entry)->status(), TASK_COMPLETE);
    constexpr int64_t RANKING_MAIL = 81;
    player.changes([](server::Player& role) {
        auto& wheel = role.state.change<save::Turntable>();
        wheel.set_round(server::seasonOf(role.server, activity_type::AC_TURNTABLE).from);
        wheel.set_spins(15); // enough for two boxes, one of which was claimed
        wheel.set_boxes(1);
    });
    player.server->setTime(player.server->now() + WEEK);
    player.waits(14);
    EXPECT_EQ(countMails(player, RANKING_MAIL), 1);
    EXPECT_EQ(countMails(player, UNCLAIMED_PRIZES_MAIL), 2) << "of the box and the task";
    player.server->setTime(player.server->now() + WEEK);
    player.waits(14);
    EXPECT_EQ(countMails(player, RANKING_MAIL), 1) << "only once";
    EXPECT_EQ(countMails(player, UNCLAIMED_PRIZES_MAIL), 3) << "the turntable has ended, too";
}

/// Also when the player didn't have the hero before.
TEST(TimedDraw, AnnouncesWhoGotTheHero)
{
    Player player({.level = 30, .prepare = [](server::Player& role) {
                       constexpr int64_t SURE = 1000;
                       auto& record = (*role.state.change<save::TimedDraws>().mutable_kinds())[HERO];
                       record.set_round(server::seasonOf(role.server, activity_type::AC_SHENJIANG).from);
                       record.set_since(SURE);
                   }});
    player.opens(TIMED_HERO_VIEW).waits(1).taps("召喚1次").waits(1);
    auto& state = player.server->state;
    auto isAnnouncement = [&](auto& line) {
        return line.message_entry() == NOTICE_ENTRY_GET_HERO && line.args(0) == player.role().info().nickname();
    };
    EXPECT_TRUE(std::ranges::any_of(state.keys<save::Talk>(), [&](int64_t channel) {
        return std::ranges::any_of(state.get<save::Talk>(channel).lines(), isAnnouncement);
    }));
    auto isListed = [&] {
        msg::TimedHeroQueryRes reply;
        server::handlerOf(msg::TimedHeroQueryReq())->call(player.role(), msg::TimedHeroQueryReq(), &reply);
        return std::ranges::any_of(reply.record(),
                                   [&](auto& record) { return record.nick_name() == player.role().info().nickname(); });
    };
    EXPECT_TRUE(isListed());
    player.server->setTime(player.server->now() + 14 * vz::DAY);
    EXPECT_FALSE(isListed()) << "the next round has another hero";
}

/// The list has thirty places, which everybody may have who was lucky in the round before.
TEST(TimedDraw, ListsTheLuckiestOfThisRound)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 60, .prepare = [](server::Player& role) {
                       auto& server = role.server;
                       for (int i = 0; i < 30; i++) {
                           auto& find = *server.state.change<save::Luck>().add_finds();
                           find.set_round(server::seasonOf(server, activity_type::AC_SHENJIANG).from);
                           find.mutable_row()->set_draws(1);
                       }
                       server.setTime(server.opened() + 8 * vz::DAY);
                       auto& record = (*role.state.change<save::TimedDraws>().mutable_kinds())[CRYSTAL];
                       record.set_round(server::seasonOf(server, activity_type::AC_LONGJING).from);
                       record.set_since(99); // the hundredth draw brings the main prize
                   }});
    msg::TimedHeroGachaReq request;
    request.set_typ(CRYSTAL);
    msg::TimedHeroGachaRes drawn;
    player.changes(
        [&](server::Player& role) { EXPECT_EQ(server::handlerOf(request)->call(role, request, &drawn), proto::OK); });
    msg::TimedHeroLuckyLadderRes luckiest;
    server::handlerOf(msg::TimedHeroLuckyLadderReq())->call(player.role(), msg::TimedHeroLuckyLadderReq(), &luckiest);
    EXPECT_TRUE(vz::contains(luckiest.rows(), player.role().info().nickname(), &msg::TimedHeroLuckyRow::nickname));
}

/// Heroes and crystals are drawn with the same request, but from different levels on.
TEST(TimedDraw, RefusesCrystalsBeforeTheirLevel)
{
    Player player({.level = 30,
                   .prepare = [](server::Player& role) { role.server.setTime(role.server.opened() + 8 * vz::DAY); }});
    msg::TimedHeroGachaReq request;
    request.set_typ(CRYSTAL);
    msg::TimedHeroGachaRes reply;
    EXPECT_EQ(server::handlerOf(request)->call(player.role(), request, &reply), proto::LEVEL_TOO_LOW);
}

constexpr int64_t CUP_DAY = 8; // on which there are matches

/// Bets are paid on the day after the match, with a smaller prize for wrong ones.
TEST(WorldCup, PaysBetsOnTheNextDay)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 5000}}, .level = 30, .prepare = [](server::Player& role) {
                       startOnDay(role, CUP_DAY);
                   }});
    player.opens(WORLDCUP_VIEW).waits(1).taps("支持").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 5000) << "the bet isn't confirmed yet";
    player.taps("確定").waits(1);
    int64_t left = player.owns(ITEM_DIAMOND_ENTRY);
    EXPECT_LT(left, 5000);
    auto& stakes = player.role().state.change<save::Stakes>();
    ASSERT_EQ(stakes.all_size(), 1);
    int64_t hero = stakes.all(0).hero();
    player.server->setTime(player.server->now() + vz::DAY);
    player.waits(14);
    auto& stake = player.role().state.get<save::Stakes>().all(0);
    EXPECT_EQ(stake.hero(), hero);
    EXPECT_EQ(stake.state(), stake.will_win() ? BET_WON : BET_LOST);
    EXPECT_GE(player.owns(ITEM_DIAMOND_ENTRY), left + stake.gain());
}

/// Otherwise players could find out the results on a server of their own.
TEST(WorldCup, DiffersBetweenServers)
{
    auto cupOf = [](uint64_t seed) {
        Player player({.level = 30,
                       .prepare = [](server::Player& role) { role.server.setTime(role.server.opened() + 4 * vz::DAY); },
                       .world = {.seed = seed}});
        msg::WorldcapConfigQueryRes cup;
        server::handlerOf(msg::WorldcapConfigQueryReq())->call(player.role(), msg::WorldcapConfigQueryReq(), &cup);
        EXPECT_GT(cup.list_size(), 16);
        return cup.SerializeAsString();
    };
    EXPECT_NE(cupOf(7), cupOf(99));
}

/// The goods of both stores are in one list. The dialog offers at most as many as the player can pay.
TEST(WorldCup, SellsTheGoodsOfBothStores)
{
    constexpr int64_t PRICES = 24 + 40 + 54;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, PRICES + 12}}, .level = 30, .prepare = [](server::Player& role) {
                       startOnDay(role, CUP_DAY);
                   }});
    player.opens(WORLDCUP_VIEW).waits(1).taps("商店").waits(1);
    for (auto [price, most] : {std::pair("24", "最多5"), {"40", "最多2"}, {"54", "最多1"}}) {
        EXPECT_TRUE(player.taps(price).waits(1).sees(most)) << player.reads();
        player.tapsPicture("ui/btn_yellow").waits(2);
    }
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 12);
    for (auto left : {"剩餘 4/5", "剩餘 1/2"})
        EXPECT_TRUE(player.sees(left)) << player.reads();
    EXPECT_TRUE(player.taps("84").waits(1).tapsPicture("ui/btn_yellow").waits(.5).sees("鑽石不夠"));
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 12);
}

/// Loading the matches again after reconnecting must not change the open tab.
TEST(WorldCup, KeepsTheTabAfterReconnecting)
{
    Player player({.level = 30, .prepare = [](server::Player& role) { startOnDay(role, CUP_DAY); }});
    player.opens(WORLDCUP_VIEW).waits(1);
    ASSERT_TRUE(player.sees("今天還能支持"));
    player.taps("商店").waits(1).server->cut();
    EXPECT_FALSE(player.waits(14).sees("今天還能支持")) << player.reads();
}

/// The connection breaks after the server has drawn. The screen must then show the new number of attempts.
TEST(Recruit, ShowsTheServersStateAfterReconnecting)
{
    auto textsAfterLostDraw = [](int day, const vz::Screen<>& view, const char* button) {
        Player player({.has = {{ITEM_DIAMOND_ENTRY, 5000}}, .level = 30, .prepare = [day](server::Player& role) {
                           role.changeInfo().set_vip(9);
                           startOnDay(role, day);
                       }});
        player.opens(view).waits(1);
        player.server->delay(3);
        std::string_view(button).starts_with("ui/") ? player.tapsPicture(button) : player.taps(button);
        player.waits(.5).server->cut();
        player.server->delay(0);
        return player.waits(14).reads();
    };
    EXPECT_THAT(textsAfterLostDraw(7, SHAKE_DIAMOND_VIEW, "ui/btn_yellow"), HasSubstr("剩餘次數：4/5"));
    EXPECT_THAT(textsAfterLostDraw(4, TURNTABLE_VIEW, "轉1次"), HasSubstr("剩餘次數：99"));
    EXPECT_THAT(textsAfterLostDraw(3, TIMED_HERO_VIEW, "召喚1次"), Not(HasSubstr("免費")));
    EXPECT_THAT(textsAfterLostDraw(3, AWAKEN_BOX_VIEW, "開啟1次"), HasSubstr("479/480"));
}
