#include "app/manager/screens/pagoda.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/rankings.h"
#include "app/manager/screens/store.h"
#include "app/models/home/Door.h"
#include "app/models/pagoda/ParadiseModel.h"
#include "app/rules/pagoda.h"
#include "app/views/pagoda/older.h"
#include "message/pagoda.pb.h"
#include "player.h"
#include "save/pagoda.pb.h"
#include "server/Feature.h"
#include "server/lineup.h"
#include "vz/Stage.h"
#include <gtest/gtest.h>

namespace {

using namespace paradise;

constexpr int64_t CHAPTER = 13, BOXES_THERE = 3, OFFERS_THERE = 3, ALL_STARS = 21; // of the first lamp

auto& tower(Player& player)
{
    return player.role().state.change<msg::PagodaEnterRes>();
}

/// Nobody in the first chapter stops him.
Player::Options champion(std::vector<server::Price> has = {})
{
    return {.has = std::move(has), .level = 60, .prepare = [](server::Player& role) {
                auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
                units.Clear();
                for (int64_t entry : {1031, 2071, 3061, 3011, 2091, 4011}) {
                    auto& hero = role.hero(entry) ? *role.changeHero(entry) : role.addHero(entry);
                    hero.set_level(100);
                    hero.set_grade(10);
                    units.Add(entry);
                }
                *role.changeInfo().mutable_units() = units;
            }};
}

/// In by the town's icon.
Player& enters(Player& player)
{
    Door::open(FUNCTION_PAGODA);
    return player.waits(3);
}

/// A request without the screens, so that a whole climb takes no time.
template<class Reply, class Request>
Reply asks(Player& player, const Request& request)
{
    Reply reply;
    player.changes([&](server::Player& role) {
        EXPECT_EQ(server::handlerOf(request)->call(role, request, &reply), 0) << Request::descriptor()->name();
    });
    return reply;
}

void fightsFor(Player& player, int64_t stars)
{
    msg::PagodaFightReq fight;
    fight.set_diff(stars);
    asks<msg::PagodaFightRes>(player, fight);
    asks<msg::PagodaFightEndRes>(player, msg::PagodaFightEndReq());
}

void choosesFirstLamp(Player& player)
{
    msg::PagodaChooseChapterReq choice;
    choice.set_chapter_entry(1);
    asks<msg::PagodaChooseChapterRes>(player, choice);
}

/// Up to the roof, a box opened on its floor, no star spent.
void climbs(Player& player)
{
    choosesFirstLamp(player);
    for (int step = 0; step < CHAPTER && tower(player).status() == INSIDE; step++) {
        auto kind = app.configUtils->getPagodaFloorInfo(tower(player).floor_entry())->catalog();
        if (isFight(kind)) {
            fightsFor(player, MAX_STARS);
            continue;
        }
        if (kind == BOX) {
            msg::PagodaBoxReq once;
            once.set_amount(1);
            EXPECT_EQ(asks<msg::PagodaBoxRes>(player, once).prize_size(), 1);
        }
        asks<msg::PagodaQuitEventRes>(player, msg::PagodaQuitEventReq());
    }
}

}

TEST(Paradise, AClimbGoesFromGuardToGuard)
{
    Player player(champion());
    enters(player).taps("進 塔").waits(2);
    EXPECT_EQ(tower(player).rest_cnt(), 1);
    EXPECT_EQ(tower(player).floor_entry(), 1);
    int64_t coins = player.owns(ITEM_PAGODA_COIN_ENTRY);
    player.taps("挑戰").waits(2).taps("挑戰").waits(2);
    player.waitsFor([&] { return tower(player).floor_entry() == 2; }, 300).waits(4).taps("繼續").waits(3);
    EXPECT_EQ(app.scene->getTopViewName(), PARADISE_VIEW.name);
    EXPECT_GT(player.owns(ITEM_PAGODA_COIN_ENTRY), coins);
    EXPECT_GT(tower(player).arg().star_rest(), 0);

    // A box, then somebody else, then stars for buffs.
    player.taps("開 箱").waits(2).taps("往上走").waits(3);
    EXPECT_EQ(tower(player).floor_entry(), 3) << player.reads();
    fightsFor(player, MAX_STARS);
    player.goesBack().waits(1);
    int64_t stars = tower(player).arg().star_rest();
    enters(player).taps("選增益").waits(2).tapsPicture("ui/star_small_on").waits(1);
    ASSERT_EQ(tower(player).arg().buffs_size(), 1) << player.reads();
    EXPECT_LT(tower(player).arg().star_rest(), stars);
    player.taps("往上走").waits(3);
    EXPECT_EQ(tower(player).floor_entry(), 5);
}

/// Else the fight that is seen wouldn't be the one that counts.
TEST(Paradise, OnlyTheFirstOfTwoQuickTapsBeginsAFight)
{
    Player player(champion());
    enters(player);
    app.paradiseModel->challengeCall(2); // nobody is here
    player.waits(1);
    app.paradiseModel->challengeCall(2);
    player.server->cut(); // nobody answers
    player.waits(15).taps("進 塔").waits(2);
    app.paradiseModel->challengeCall(1);
    app.paradiseModel->challengeCall(MAX_STARS);
    player.waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), BATTLE_VIEW.name) << player.reads();
    EXPECT_EQ(player.role().state.get<msg::PagodaFightReq>().diff(), 1);
}

/// Nobody saves himself by walking out. Only a fight that the line took away before he saw it waits for him.
TEST(Paradise, WhoLeavesAFightHasLost)
{
    Player player(champion());
    choosesFirstLamp(player);
    msg::PagodaFightReq fight;
    fight.set_diff(1);
    auto begun = asks<msg::PagodaFightRes>(player, fight);
    asks<msg::PagodaEnterRes>(player, msg::PagodaEnterReq());
    EXPECT_EQ(tower(player).status(), INSIDE);
    EXPECT_EQ(asks<msg::PagodaFightRes>(player, fight).SerializeAsString(), begun.SerializeAsString());
    player.server->setTime(player.server->now() + 30);
    asks<msg::PagodaEnterRes>(player, msg::PagodaEnterReq());
    EXPECT_EQ(tower(player).status(), DEFEATED);
}

TEST(Paradise, WhatTheServerDidBeforeTheLineBrokeIsSeen)
{
    Player player(champion());
    enters(player).taps("進 塔").waits(2);
    player.server->delay(5);
    player.taps("挑戰").waits(1);
    player.server->cut(); // the answer is lost
    player.server->delay(0);
    player.waits(15);
    EXPECT_TRUE(player.sees("第1層")) << player.reads();
}

/// The screen begins anew under the question.
TEST(Paradise, ClimbsCanBeBoughtAfterTheLineBroke)
{
    Player player(champion({{ITEM_DIAMOND_ENTRY, 5000}}));
    enters(player).tapsPicture("ui/plus").waits(1);
    player.server->cut();
    player.waits(15).taps("確定").waits(2);
    EXPECT_EQ(tower(player).buy_times_cnt(), 1) << player.reads();
}

TEST(Paradise, NobodyIsCalledAwayFromTheStairs)
{
    Player player(champion());
    enters(player);
    choosesFirstLamp(player);
    fightsFor(player, 1);
    player.goesBack().waits(1);
    enters(player).taps("開 箱").waits(2).tapsPicture("ui/close");
    vz::Stage::get().tap({1000, 36}); // the button, while he climbs
    player.waits(5);
    EXPECT_TRUE(player.sees("第4層")) << player.reads();
}

TEST(Paradise, NobodyWaitsInATowerThatIsLeft)
{
    Player player(champion());
    enters(player).taps("進 塔").waits(2).taps("挑戰").waits(2);
    EXPECT_TRUE(player.sees("第1層")) << player.reads();
    app.paradiseModel->requestGiveUp(); // his answer came when the opponents were there
    player.waits(2);
    EXPECT_FALSE(player.sees("第1層")) << player.reads();
    player.tapsPicture("ui/round").waits(1);
    EXPECT_NE(app.scene->getTopViewName(), PARADISE_VIEW.name) << "the way back is there again";
}

TEST(Paradise, SkippedFloorsGiveWhatTheWayOnFootGives)
{
    Player player(champion());
    int64_t before = player.owns(ITEM_PAGODA_COIN_ENTRY);
    climbs(player);
    ASSERT_EQ(tower(player).status(), FIRST_TOP) << tower(player).ShortDebugString();
    int64_t coins = player.owns(ITEM_PAGODA_COIN_ENTRY) - before;
    EXPECT_EQ(tower(player).arg().star_rest(), ALL_STARS);
    EXPECT_EQ(tower(player).chapters(0).stars(), ALL_STARS);
    EXPECT_EQ(tower(player).chapters(0).can_get(), READY);

    // The end of the first climb opens the next lamp.
    enters(player).taps("確定").waits(2).tapsPicture("ui/close").waits(2);
    ASSERT_EQ(tower(player).status(), OUTSIDE) << player.reads();
    EXPECT_EQ(tower(player).chapters_size(), 2);

    before = player.owns(ITEM_PAGODA_COIN_ENTRY);
    choosesFirstLamp(player);
    player.goesBack().waits(1);
    enters(player).taps("快速爬塔").waits(1).taps("出 發").waits(2);
    EXPECT_EQ(player.owns(ITEM_PAGODA_COIN_ENTRY) - before, coins);
    EXPECT_EQ(tower(player).arg().star_rest(), ALL_STARS);
    EXPECT_EQ(tower(player).arg().boxes(), BOXES_THERE);
    player.taps("開 箱").waits(1);
    EXPECT_EQ(tower(player).arg().openings(), BOXES_THERE);
    player.taps("去選增益").waits(1);
    EXPECT_EQ(tower(player).arg().offers(), OFFERS_THERE);
    player.taps("自動選").waits(2);
    EXPECT_EQ(tower(player).status(), TOP);
    EXPECT_EQ(tower(player).arg().star_rest(), ALL_STARS - OFFERS_THERE * 6);
}

/// A lantern that he has never climbed, and nobody in it who could stop him.
TEST(Paradise, WhoIsFarTooStrongNeedsNotFightHisWay)
{
    auto skips = [](Player::Options options) {
        Player player(std::move(options));
        choosesFirstLamp(player);
        return tower(player).arg().can_clean_floor();
    };
    EXPECT_EQ(skips(champion()), CHAPTER);
    EXPECT_EQ(skips({.level = 30}), 0);
}

TEST(Paradise, TheFallenGetUpForGoldThenForDiamonds)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 150'000}, {ITEM_DIAMOND_ENTRY, 50}}, .level = 60});
    choosesFirstLamp(player);
    auto falls = [&] {
        player.changes([](server::Player& role) { role.state.change<msg::PagodaEnterRes>().set_status(DEFEATED); });
        enters(player);
    };
    falls();
    player.taps("花金幣喝湯").waits(1);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 100'000);
    EXPECT_EQ(tower(player).status(), INSIDE);
    falls();
    player.taps("花金幣喝湯").waits(1);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 0);
    falls();
    player.taps("花鑽石喝湯").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
    falls();
    player.taps("花鑽石喝湯").waits(1);
    EXPECT_EQ(tower(player).status(), DEFEATED);
    player.taps("到此為止").waits(2);
    EXPECT_TRUE(player.sees("塔頂寶箱")) << player.reads();
    player.tapsPicture("ui/close").waits(2);
    EXPECT_EQ(tower(player).status(), OUTSIDE);
}

/// The line breaks in the middle of a fight, an answer is asked for twice, a day ends: the climb stands where it was.
TEST(Paradise, NothingIsLostOnTheWay)
{
    Player player(champion());
    enters(player).taps("進 塔").waits(2).taps("挑戰").waits(2).taps("挑戰").waits(3);
    ASSERT_EQ(app.scene->getTopViewName(), BATTLE_VIEW.name);
    player.restartsServer(5).waitsFor([&] { return tower(player).floor_entry() == 2; }, 300).waits(5);
    player.taps("繼續").waits(3);
    EXPECT_TRUE(player.sees("第2層")) << player.reads();
    int64_t stars = tower(player).arg().star_rest();
    EXPECT_GT(stars, 0);

    asks<msg::PagodaQuitEventRes>(player, msg::PagodaQuitEventReq());
    fightsFor(player, 2);
    int64_t coins = player.owns(ITEM_PAGODA_COIN_ENTRY);
    auto again = asks<msg::PagodaFightEndRes>(player, msg::PagodaFightEndReq());
    EXPECT_EQ(again.star_total(), 2);
    EXPECT_EQ(player.owns(ITEM_PAGODA_COIN_ENTRY), coins);

    player.waits(24 * 3600.);
    EXPECT_EQ(tower(player).floor_entry(), 4);
    EXPECT_EQ(tower(player).arg().star_rest(), stars + 2);
    EXPECT_EQ(tower(player).rest_cnt(), 2);
    enters(player);
    EXPECT_TRUE(player.sees("第4層")) << player.reads();
}

TEST(Paradise, RankingAndStoreTellHowFarOneHasCome)
{
    Player player(champion());
    climbs(player);
    player.opens(RANKING_VIEW, RANKING_PARADISE).waits(2);
    msg::PagodaLadderReq request;
    auto own = asks<msg::PagodaLadderRes>(player, request).ladder().my_record();
    ASSERT_GE(own.items_size(), 3);
    EXPECT_EQ(own.items(1), std::to_string(CHAPTER));
    EXPECT_EQ(own.items(2), std::to_string(ALL_STARS));
    EXPECT_TRUE(player.sees(std::to_string(CHAPTER))) << player.reads();
    player.goesBack().opens(STORE_VIEW, STORE_QUENMARO_REWARD_ENTRY).waits(2);
    EXPECT_TRUE(player.sees("千燈塔最高層數：13")) << player.reads();
}

/// What the tower was before it had chapters: the server tells, and the prizes for many boxes light their dot.
TEST(Paradise, TheTowerOfOldKeepsWhatItIsTold)
{
    Player player({.level = 40});
    auto model = std::make_shared<PagodaModel>();
    bool waits = false;
    vz::Owner owner;
    owner.listen(model->events, PagodaModel::PAGODA_REWARDS_RED_POINT_CHANGE, [&](bool now) { waits = now; });
    msg::PagodaEnterRes state;
    state.set_floor(7);
    state.set_total_box(4);
    for (int64_t place : {2, 1}) {
        auto& reward = *state.add_box_reward_stats();
        reward.set_idx(place);
        reward.set_is_got(false);
    }
    player.role().send(state);
    player.waits(1);
    EXPECT_EQ(model->getCurFloor(), 7);
    EXPECT_FALSE(waits);
    msg::PagodaQuitBoxRes next;
    next.set_floor(8);
    next.set_total_box(5); // as many as the first prize takes
    player.role().send(next);
    player.waits(1);
    EXPECT_EQ(model->getCurFloor(), 8);
    EXPECT_TRUE(waits);

    // [[20,2],[50,3],[100,...]]
    EXPECT_EQ(pagoda::ExtraRewardsOpenDialog::getCostNum(0, 3), 90);
    EXPECT_EQ(pagoda::ExtraRewardsOpenDialog::getCostNum(1, 2), 70);
    EXPECT_EQ(pagoda::ExtraRewardsOpenDialog::getCostNum(4, 3), 250);
    vz::make<pagoda::ExtraRewardsOpenDialog>(model, 0)->open();
    player.waits(1).taps("+10").waits(1);
    EXPECT_TRUE(player.sees("790")) << player.reads();
}
