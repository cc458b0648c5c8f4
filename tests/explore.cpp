#include "app/manager/screens/explore.h"
#include "app/manager/constants/items.h"
#include "message/friends.pb.h"
#include "player.h"
#include "save/explore.pb.h"
#include "table/towers.pb.h"
#include "vz/Date.h"
#include "vz/Storage.h"
#include <gtest/gtest.h>

namespace {

constexpr double HOUR = 3600, DAY = 24 * HOUR;

auto& own(Player& player)
{
    return player.role().state.get<save::Explorer>();
}

auto& bosses(Player& player)
{
    return *player.server->state.get<save::ExploreBosses>().mutable_all();
}

int64_t healthOf(const save::ExploreBoss& boss)
{
    int64_t health = 0;
    for (auto& unit : boss.info().boss_npc_hp().deltas())
        health += unit.hp();
    return health;
}

Player::Options explorer(int64_t vitality = 40, int64_t tickets = 10)
{
    return {.has = {{ITEM_VITALITY_ENTRY, vitality}, {ITEM_EXPLORE_FIGHT, tickets}, {ITEM_DIAMOND_ENTRY, 0}},
            .level = 55};
}

/// Has found the first one, who waits in front of him.
Player& finds(Player& player)
{
    return player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(4);
}

}

TEST(Explore, AFightTakesHealthOnceAndIsOnlyShown)
{
    Player player(explorer());
    finds(player);
    EXPECT_EQ(player.owns(ITEM_VITALITY_ENTRY), 39);
    ASSERT_EQ(bosses(player).size(), 1) << player.reads();
    EXPECT_TRUE(player.sees("打瞌睡的石堆")) << player.reads();
    auto& boss = bosses(player).begin()->second;
    int64_t whole = healthOf(boss);

    player.taps("普通攻擊").waits(2);
    int64_t damage = own(player).today().damage(), points = own(player).points();
    EXPECT_EQ(player.owns(ITEM_EXPLORE_FIGHT), 9);
    EXPECT_GT(damage, 0);
    EXPECT_GT(points, 0);
    EXPECT_EQ(whole - healthOf(boss), damage);
    player.tapsPicture("fight_btn_text_pass.png").waits(4).taps("繼續").waits(3);
    EXPECT_EQ(app.scene->getTopViewName(), EXPLORE_VIEW.name);
    EXPECT_EQ(own(player).points(), points);
    EXPECT_EQ(player.logged().find("error"), std::string::npos) << player.logged();
}

/// By hand, by itself, and with a purse that takes no more: the land is the same.
TEST(Explore, TheSameSeedFindsTheSameHoweverOneExplores)
{
    constexpr int64_t STEPS = 8, DUST = 39, SPARKS = 200131;
    struct Found
    {
        std::vector<int64_t> bosses;
        int64_t dust, sparks;
        bool operator==(const Found&) const = default;
    };
    std::vector<Found> found;
    for (bool isAuto : {false, true}) {
        Player player(explorer(STEPS));
        int64_t dust = player.owns(DUST), sparks = player.owns(SPARKS);
        player.opens(EXPLORE_VIEW, {}).waits(1);
        if (isAuto)
            player.taps("自動探索").waits(.5);
        for (int i = 0; i < 2 * STEPS && player.owns(ITEM_VITALITY_ENTRY) > 0; i++) {
            player.tapsPicture("ui/func_explore").waits(isAuto ? 40 : 5);
            if (player.sees("普通攻擊"))
                player.goesBack().waits(2);
            if (player.sees("先去打幾個"))
                player.taps("確定").waits(isAuto ? 40 : 5);
            if (player.sees("普通攻擊"))
                player.goesBack().waits(2);
        }
        EXPECT_EQ(own(player).steps(), STEPS) << player.reads();
        Found all{{}, player.owns(DUST) - dust, player.owns(SPARKS) - sparks};
        for (auto& [id, boss] : bosses(player))
            if (boss.info().boss_owner() == player.role().info().id())
                all.bosses.push_back(boss.info().boss_entry());
        std::ranges::sort(all.bosses);
        found.push_back(all);
    }
    EXPECT_EQ(found[0], found[1]);
    EXPECT_FALSE(found[0].bosses.empty());
}

TEST(Explore, WhoeverBeatsASharedOneTheFinderHasHisShare)
{
    Player player(explorer());
    finds(player).taps("普通攻擊").waits(2);
    auto& boss = bosses(player).begin()->second;
    if (healthOf(boss) == 0) // he was weak; others find him well
        for (auto& unit : *boss.mutable_info()->mutable_boss_npc_hp()->mutable_deltas())
            unit.set_hp(unit.max_hp());
    player.tapsPicture("fight_btn_text_pass.png").waits(4).taps("繼續").waits(3);
    if (player.sees("要請朋友一起來嗎"))
        player.taps("確定").waits(1);
    else
        player.changes([&](server::Player&) { boss.mutable_info()->set_is_share_friends(false); });
    EXPECT_TRUE(boss.info().is_share_friends()) << player.reads();
    EXPECT_GT(boss.guests_size(), 0);
    int letters = player.role().state.get<save::Letters>().unread_size();
    for (int i = 0; i < 12 && healthOf(boss) > 0; i++)
        player.waits(600);
    EXPECT_EQ(healthOf(boss), 0);
    EXPECT_EQ(player.role().state.get<save::Letters>().unread_size(), letters + 1);
    player.waits(HOUR);
    EXPECT_EQ(player.role().state.get<save::Letters>().unread_size(), letters + 1);
}

TEST(Explore, PointsEarnTheirPrizesOnceAndAWeekBeginsAnew)
{
    Player player(explorer());
    player.changes([](server::Player& role) {
        auto& explorer = role.state.get<save::Explorer>();
        explorer.set_points(6500);
        explorer.mutable_today()->set_points(6500);
    });
    player.opens(EXPLORE_VIEW, {}).waits(2).taps("積分獎勵").waits(1);
    int64_t dust = player.owns(39);
    player.taps("領取").waits(1).taps("點一下").waits(1);
    EXPECT_EQ(own(player).claimed_size(), 1) << player.reads();
    int64_t once = player.owns(39);
    EXPECT_GT(once, dust);

    // What isn't taken comes by letter on Monday, the day's rank every night.
    auto& letters = player.role().state.get<save::Letters>().unread();
    auto count = [&](int64_t entry) {
        return std::ranges::count_if(letters, [entry](auto& letter) { return letter.entry() == entry; });
    };
    int64_t today = vz::localDate(player.server->now()).week, untilMonday = (8 - today) % 7 ? (8 - today) % 7 : 7;
    player.waits(DAY);
    EXPECT_EQ(count(132), 1) << player.reads();
    EXPECT_EQ(own(player).today().points(), 0);
    for (int64_t day = 1; day < untilMonday; day++)
        player.waits(DAY);
    EXPECT_EQ(count(80), 1);
    EXPECT_EQ(count(132), 1);
    EXPECT_EQ(own(player).points(), 0);
    EXPECT_EQ(own(player).claimed_size(), 0);
}

TEST(Explore, WhoIsPoorIsOfferedMore)
{
    Player player(explorer(1, 0));
    finds(player).taps("普通攻擊").waits(1);
    EXPECT_TRUE(player.sees("補充挑戰券")) << player.reads();
    player.goesBack().goesBack().waits(2).tapsPicture("ui/func_explore").waits(1);
    EXPECT_TRUE(player.sees("補充活力")) << player.reads();
    player.goesBack().waits(1);
    EXPECT_TRUE(player.sees("自動探索")) << player.reads();
    EXPECT_EQ(own(player).steps(), 1);
}

TEST(Explore, ALostLineLocksNothing)
{
    Player player(explorer());
    player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore");
    player.server->cut();
    player.waits(30);
    int64_t steps = own(player).steps();
    if (player.sees("普通攻擊"))
        player.goesBack().waits(2);
    player.tapsPicture("ui/func_explore").waits(5);
    EXPECT_EQ(own(player).steps(), steps + 1) << player.reads();
}
