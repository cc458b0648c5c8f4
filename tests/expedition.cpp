#include "app/manager/screens/expedition.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/models/expedition/BotModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/expedition.h"
#include "app/views/expedition/BotInfoPanel.h"
#include "player.h"
#include "save/expedition.pb.h"
#include <gtest/gtest.h>

namespace {

constexpr double EIGHT_HOURS = 8 * 3600;
constexpr int64_t LIGHTHOUSE = 1, SECOND_SITE = 2;
constexpr int64_t LIGHTHOUSE_DROP = 6000000;

auto& runs(Player& player)
{
    return *player.role().state.change<save::Expeditions>().mutable_runs();
}

}

TEST(Expeditions, PaysThePrizesShownBefore)
{
    Player player({.level = 30, .prepare = [](server::Player& role) {
                       role.state.change<msg::QueryMyselfHeroRes>().mutable_heroes(0)->set_grade(5);
                   }});
    player.opens(BOT_VIEW).waits(1).taps("塌了一半的燈塔").waits(1).taps("一鍵派遣").waits(.5);
    int64_t first = BotModel::get().getSortedHeroList().front()->entry();
    player.taps("派遣").waits(1);
    ASSERT_EQ(runs(player).size(), 1u) << player.reads();
    EXPECT_TRUE(BotModel::get().isAway(first));

    int64_t money = player.owns(ITEM_BOT_MONEY), base = 0;
    for (auto& prize : app.roleModel->getItemsByDropId(LIGHTHOUSE_DROP))
        if (prize.refer() == ITEM_BOT_MONEY)
            base = prize.amount();
    ASSERT_GT(base, 0);
    std::vector<int64_t> grades;
    for (int64_t hero : runs(player)[LIGHTHOUSE].heroes())
        grades.push_back(player.role().hero(hero)->grade());
    player.waits(EIGHT_HOURS + 5);
    player.changes([&](server::Player& role) { role.changeHero(first)->set_grade(1); }); // as by resetting him
    player.taps("領取獎勵").waits(2);
    EXPECT_EQ(player.owns(ITEM_BOT_MONEY) - money, ExpeditionBonus(grades, 0).amountOf(ITEM_BOT_MONEY, base));
    EXPECT_TRUE(runs(player).empty());
    EXPECT_FALSE(BotModel::get().isAway(first));
}

/// On a slow connection, the player closes the site's panel before the replies come.
TEST(Expeditions, ShowsTheSitesStateAfterALateReply)
{
    Player player({.level = 30});
    player.opens(BOT_VIEW).waits(1).taps("塌了一半的燈塔").waits(1).taps("一鍵派遣").waits(.5);
    player.server->delay(3);
    player.taps("派遣").waits(.3).goesBack().waits(5);
    EXPECT_TRUE(player.sees("07:59")) << player.reads();
    player.waits(EIGHT_HOURS).taps("塌了一半的燈塔").waits(5).taps("領取獎勵").waits(.3).goesBack().waits(5);
    EXPECT_TRUE(player.sees("點一下")) << "the prizes: " << player.reads();
    EXPECT_FALSE(player.sees("回來了")) << player.reads();
}

TEST(Expeditions, KeepsHeroesAwayUntilThePrizesAreClaimed)
{
    Player player({.level = 30});
    auto& model = BotModel::get();
    model.startBot(LIGHTHOUSE, {model.getSortedHeroList().front()->entry()});
    player.waits(1);
    EXPECT_NE(player.logged().find("push: 9991000"), std::string::npos); // the notification of the device is scheduled
    int64_t away = runs(player)[LIGHTHOUSE].heroes(0);
    model.startBot(SECOND_SITE, {away}); // is refused
    player.waits(EIGHT_HOURS + 5);
    EXPECT_EQ(runs(player).size(), 1u);
    EXPECT_TRUE(model.isAway(away));

    // The items found so far are the same at each request, also after a restart.
    model.getDetailInfo(LIGHTHOUSE);
    player.waits(1);
    auto foundItems = [&] {
        std::string all;
        for (auto& prize : model.expedition(LIGHTHOUSE).found)
            all += prize.ShortDebugString();
        return all;
    };
    auto found = foundItems();
    EXPECT_FALSE(found.empty());
    player.restartsServer(5).waits(20);
    model.getDetailInfo(LIGHTHOUSE);
    player.waits(1);
    EXPECT_EQ(foundItems(), found);
}

TEST(Expeditions, FormatsTheRemainingTime)
{
    Player player;
    const std::pair<int64_t, const char*> CASES[] = {{90061, "1天 01:01:01"}, {28800, "08:00:00"}, {3599, "59:59"},
                                                     {60, "01:00"},           {42, "42秒"},        {0, ""}};
    for (auto& [seconds, words] : CASES)
        EXPECT_EQ(expedition::timeLeft(seconds), words);
}

TEST(Expeditions, RaisesPrizesByNumberAndGradeOfHeroes)
{
    Player player;
    struct
    {
        std::vector<int64_t> grades;
        int64_t vip, item, amount;
    } CASES[] = {
        {{}, 0, ITEM_BOT_MONEY, 40},                                       // no heroes: the base amount
        {{}, 9, ITEM_BOT_MONEY, 40},         {{0}, 0, ITEM_BOT_MONEY, 16}, // 40 %
        {{0, 3}, 0, ITEM_BOT_MONEY, 29},                                   // 70 % of 40, and 6 % more
        {{5, 4, 3}, 0, ITEM_GOLD_ENTRY, 49},
    };
    for (auto& each : CASES)
        EXPECT_EQ(ExpeditionBonus(each.grades, each.vip).amountOf(each.item, 40), each.amount)
            << each.grades.size() << " heroes";
}
