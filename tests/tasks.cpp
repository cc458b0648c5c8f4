/*
 * Checks how tasks count, complete, show and pay out, from the server's counters up to the
 * client's screen. A test prepares or changes the role on the server, then either taps through the
 * task screen or sends the model's requests itself, and compares the client's list of tasks, the
 * marks on the screen and the player's goods with what was prepared. Requests are answered later,
 * so a wait stands between a change and what is expected of it. Two tests need no screen: one adds
 * up the table of daily tasks, the other calculates the progress bar.
 */
#include "app/manager/constants/tasks.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/tasks.h"
#include "app/models/RoleModel.h"
#include "app/models/tasks/TaskModel.h"
#include "app/views/home/FunctionWidget.h"
#include "letters.h"
#include "player.h"
#include "server/Feature.h"
#include "server/heroes.h"
#include "server/tasks.h"
#include "table/tasks.pb.h"
#include <gtest/gtest.h>

// The ticket count starts at zero, so whatever is owned at the end came from claimed prizes.
TEST(Tasks, GivesThePrizesOfATaskAndShowsTheNextOfItsChain)
{
    Player player({.has = {{ITEM_TAVERN_NORMAL_TICKET, 0}}, .level = 12, .prepare = [](server::Player& role) {
                       server::count(role, TASK_RECRUIT, 12);
                   }});
    player.opens(TASK_VIEW).taps("成就").waits(1);
    ASSERT_TRUE(player.sees("聲音傳得很遠・一")) << player.reads();
    EXPECT_FALSE(player.sees("聲音傳得很遠・二"));
    // The tap names the button, not the task, so it may claim another finished task first. It goes
    // on until the first step's title has gone, and gives up after eight taps.
    for (int done = 0; done < 8 && player.sees("聲音傳得很遠・一"); done++)
        player.taps("領取").waits(2);
    EXPECT_GE(player.owns(ITEM_TAVERN_NORMAL_TICKET), 2);
    EXPECT_TRUE(player.sees("聲音傳得很遠・二")) << player.reads();
    EXPECT_TRUE(player.sees("12 / 50")) << "counts on from the previous task";
}

/// The player has recruited enough for several steps before he claims the first.
TEST(Tasks, CountForTheNextStepsWhatWasDoneBefore)
{
    // The steps of this chain have consecutive numbers: claiming FIRST and FIRST + 1 must bring
    // out FIRST + 2.
    constexpr int64_t FIRST = 1101;
    Player player({.level = 12, .prepare = [](server::Player& role) {
                       // The two counts add up to 12 + 45 = 57. The third step must show this
                       // whole sum, with nothing taken off for the two claimed steps.
                       server::count(role, TASK_RECRUIT, 12);
                       server::count(role, TASK_RECRUIT, 45);
                   }});
    TaskModel model;
    for (int64_t step : {FIRST, FIRST + 1}) {
        model.TaskGetAwardReq(step);
        player.waits(1);
    }
    // Must be checked before the next line, because at() fails on a missing task.
    ASSERT_TRUE(app.roleModel->getTasks().contains(FIRST + 2));
    EXPECT_EQ(app.roleModel->getTasks().at(FIRST + 2).progress(), 57);
}

/// Another achievement for raising heroes appears at a later level, beside one that has counted from the beginning.
TEST(Tasks, CountWhatWasDoneBeforeTheyAppeared)
{
    constexpr int64_t LATER = 1627, ITS_LEVEL = 20;
    Player player({.level = ITS_LEVEL - 1});
    // Counts while the player is at level 19 and the task isn't in his list yet. Level 20 brings
    // it out, and it must start with these 12.
    player.changes([](server::Player& role) { server::count(role, TASK_HERO_UPGRADE, 12); });
    ASSERT_FALSE(app.roleModel->getTasks().contains(LATER));
    player.changes([](server::Player& role) { role.changeInfo().set_level(ITS_LEVEL); }).waits(1);
    ASSERT_TRUE(app.roleModel->getTasks().contains(LATER));
    EXPECT_EQ(app.roleModel->getTasks().at(LATER).progress(), 12);
}

/// These tasks ask for certain stages, and are complete if the stage was passed before the task appeared.
TEST(Tasks, AcceptStagesPassedBefore)
{
    constexpr int64_t FIRST = 1011, SECOND = 1012, STAGE = 11070, NEXT = 14060;
    Player player({.level = 12});
    // Records the stage with three stars directly in the role's state, without a fight.
    auto pass = [&](int64_t stage) {
        player.changes([stage](server::Player& role) {
            auto& passed = *role.state.change<msg::QueryMyselfStageRes>().add_stages();
            passed.set_entry(stage);
            passed.set_star(3);
        });
    };
    auto status = [&](int64_t task) { return app.roleModel->getTasks().at(task).status(); };
    pass(STAGE);
    TaskModel model;
    model.TaskGetAwardReq(FIRST);
    player.waits(1);
    EXPECT_EQ(status(FIRST), TASK_CLAIMED);
    // The first stage isn't enough for the second task, which completes when NEXT is passed as
    // well.
    EXPECT_EQ(status(SECOND), TASK_OPEN);
    pass(NEXT);
    EXPECT_EQ(status(SECOND), TASK_COMPLETE);
}

/// Heroes don't only rise by potions, and aren't only called by drawing.
TEST(Tasks, CountLevelsFromFightsAndHeroesFromWicks)
{
    // HERO is both the item of which the player owns 80 and the hero that is called with them.
    constexpr int64_t RAISE_HEROES = 3, CALL_HERO = 4, HERO = 3021;
    Player player({.has = {{HERO, 80}}, .level = 12});
    // Raises the heroes through the line-up's experience, as after a fight, so no potion is used.
    player.changes([](server::Player& role) { server::addLineupExperience(role, 1000, 0); });
    app.roleModel->heroActiveReq(HERO);
    player.waits(1);
    for (int64_t task : {RAISE_HEROES, CALL_HERO})
        EXPECT_EQ(app.roleModel->getTasks().at(task).status(), TASK_COMPLETE) << task;
}

// With 35 points a box is ready from the start. The first tap pays its gold, while a tap on the
// opened box may show the content but must leave the amount as it was.
TEST(Tasks, OpenABoxOnceForPoints)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 0}}, .level = 12, .prepare = [](server::Player& role) {
                       role.changeDaily().set_task_score(35);
                   }});
    player.opens(TASK_VIEW).waits(1).tapsPicture("star_box_ready").waits(2);
    int64_t gold = player.owns(ITEM_GOLD_ENTRY);
    EXPECT_GT(gold, 0);
    player.tapsPicture("star_box_open").waits(1);
    EXPECT_TRUE(player.sees("寶箱")) << "shows the box's content";
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), gold);
}

/// Also without friends and a guild.
TEST(Tasks, BringEnoughPointsForAllBoxesAtEachLevel)
{
    Player player;
    auto needsOthers = [](int64_t kind) { return kind == TASK_SEND_ENERGY || kind == TASK_DONATE; };
    // Adds up what the valid daily tasks bring at this level, leaving out those that appear later
    // or need other people.
    for (int64_t level = 1; level <= 100; level++) {
        int64_t points = 0;
        for (auto& row : tables().getTable<table::TaskInfo>())
            if (row.class_() == TaskModel::Daily && row.valid() && row.player_level() <= level &&
                !needsOthers(row.require_type()))
                points += pointsOf(row, level);
        // Comparing with the last box is enough as long as the boxes are sorted by points.
        EXPECT_GE(points, TaskModel::boxes().back().points) << level;
    }
}

// The points of a task depend on the player's level, so the screen, which stays open, must replace
// the old number when experience raises the level.
TEST(Tasks, ShowTheirNewPointsAfterANewLevel)
{
    Player player({.level = 7});
    player.opens(TASK_VIEW);
    ASSERT_TRUE(player.sees("+30")) << player.reads();
    player.changes([](server::Player& role) { role.addExperience(1000); }).waits(1);
    EXPECT_FALSE(player.sees("+30")) << player.reads();
}

TEST(Tasks, TakeAllDailyPrizesAtOnce)
{
    constexpr int64_t BELOW_THIRD_BOX = 89; // the day's first task adds the missing points
    Player player(
        {.level = 30, .prepare = [](server::Player& role) { role.changeDaily().set_task_score(BELOW_THIRD_BOX); }});
    player.opens(TASK_VIEW).taps("全部領取").waits(1);
    // Exactly three: the prizes claimed together lift the score from 89 past the third box, but
    // not as far as another one.
    EXPECT_EQ(std::ranges::count(TaskModel::boxes(), true, &TaskModel::Box::isClaimed), 3);
    EXPECT_FALSE(TaskModel::hasDot(TaskModel::Daily));
}

/// Once, and nothing for a day on which the player stays away. The first box needs the points of both tasks: that of
/// coming, and that of the heroes' levels. Their experience can't be sent.
TEST(Tasks, MailWhatIsLeftAtMidnight)
{
    constexpr int64_t BELOW_FIRST_BOX = 10, DRINK = 102, EXPERIENCE = 10 + 15;
    Player player({.level = 30});
    int64_t experience = player.role().info().xp();
    player.changes([](server::Player& role) {
        role.changeDaily().set_task_score(BELOW_FIRST_BOX);
        server::count(role, TASK_HERO_LEVEL_UP, 3);
    });
    // The first midnight sends the mail. The second ends a day without any progress and must add
    // none, so one mail is expected in total.
    for (int day = 0; day < 2; day++)
        player.changes([](server::Player& role) { server::notifyFeatures(server::Moment::NewDay, role); });
    ASSERT_EQ(countMails(player, UNCLAIMED_PRIZES_MAIL), 1);
    auto& prizes = player.role().state.get<save::Letters>().unread().rbegin()->prizes();
    // The drinks of the task and of the box stay two entries instead of being merged into one.
    EXPECT_EQ(std::ranges::count(prizes, DRINK, &msg::ClientPrizeEntry::refer), 2) << "of the task and the box";
    EXPECT_EQ(player.role().info().xp() - experience, EXPERIENCE);
}

TEST(Tasks, MarkTheIconWhilePrizesAreLeft)
{
    Player player({.level = 12, .prepare = [](server::Player& role) { server::count(role, TASK_RECRUIT, 12); }});
    // Also gives false if the icon isn't found at all. The first check, which expects true, shows
    // that the search works.
    auto hasDot = [] {
        auto icon = app.scene->find([](vz::Node& node) {
            auto widget = dynamic_cast<home::FunctionWidget*>(&node);
            return widget && widget->row().entry() == FUNCTION_TASK;
        });
        return icon && icon->find([](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            return picture && picture->visible && picture->path() == "ui/dot";
        });
    };
    EXPECT_TRUE(hasDot());
    TaskModel model;
    model.TaskGetAwardAllReq();
    // A claim can bring out the next step of a chain, so the list is fetched anew before each
    // request. This relies on a claimable achievement standing first.
    for (player.waits(1); TaskModel::hasDot(TaskModel::Achievements); player.waits(1))
        model.TaskGetAwardReq(TaskModel::getTasksByTab(TaskModel::Achievements).front().config->entry());
    EXPECT_FALSE(hasDot());
    // After the restart the mark depends on what the server sends, not on what the client
    // remembered.
    player.restartsGame().signsIn();
    EXPECT_FALSE(hasDot());
}

TEST(Tasks, DivideTheProgressBarEvenly)
{
    std::vector<PrizeBox> boxes{{.points = 20}, {.points = 50}, {.points = 100}};
    // Each of the three boxes gets a third of the bar, however far apart their points are. 35 lies
    // halfway between 20 and 50, which makes (1 + 0.5) / 3 = 50 percent, and 900 stops at 100.
    for (auto [points, percent] : {std::pair(0, 0.), {35, 50}, {50, 200 / 3.}, {100, 100}, {900, 100}})
        EXPECT_NEAR(progressPercent(points, boxes), percent, 1e-9) << points;
    // Without boxes there is nothing to divide by, and the result must be 0.
    EXPECT_EQ(progressPercent(9, {}), 0);
}
