#include "app/manager/screens/explore.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleModel.h"
#include "app/rules/engine.h"
#include "app/views/common/Role.h"
#include "befriend.h"
#include "letters.h"
#include "message/friends.pb.h"
#include "save/explore.pb.h"
#include "server/friends.h"
#include "table/towers.pb.h"
#include "tap_twice.h"
#include "vz/Date.h"
#include "vz/Stage.h"
#include "vz/Storage.h"
#include <gtest/gtest.h>

namespace {

constexpr double HOUR = 3600, DAY = 24 * HOUR;
constexpr int64_t DUST = 39;

auto& own(Player& player)
{
    return player.role().state.change<save::Explorer>();
}

std::map<int64_t, const save::ExploreBoss&> bosses(Player& player)
{
    std::map<int64_t, const save::ExploreBoss&> bosses;
    for (int64_t id : player.server->state.keys<save::ExploreBoss>())
        bosses.emplace(id, player.server->state.get<save::ExploreBoss>(id));
    return bosses;
}

int64_t healthOf(const save::ExploreBoss& boss)
{
    int64_t health = 0;
    for (auto& unit : boss.info().boss_npc_hp().deltas())
        health += unit.hp();
    return health;
}

Player::Options playerOptions(int64_t vitality = 40, int64_t tickets = 10)
{
    return {.has = {{ITEM_VITALITY_ENTRY, vitality}, {ITEM_EXPLORE_FIGHT, tickets}, {ITEM_DIAMOND_ENTRY, 0}},
            .level = 55};
}

/// Explores until the first boss appears.
Player& exploreToBoss(Player& player)
{
    return player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(4);
}

}

TEST(Explore, CountsAFightOnce)
{
    Player player(playerOptions());
    exploreToBoss(player);
    EXPECT_EQ(player.owns(ITEM_VITALITY_ENTRY), 39);
    ASSERT_EQ(bosses(player).size(), 1) << player.reads();
    EXPECT_TRUE(player.sees("打瞌睡的石堆")) << player.reads();
    auto& boss = bosses(player).begin()->second;
    int64_t before = healthOf(boss);

    player.taps("普通攻擊").waits(2);
    int64_t damage = own(player).today().damage(), points = own(player).points();
    EXPECT_EQ(player.owns(ITEM_EXPLORE_FIGHT), 9);
    EXPECT_GT(damage, 0);
    EXPECT_GT(points, 0);
    EXPECT_EQ(before - healthOf(boss), damage);
    player.tapsPicture("fight_btn_text_pass.png").waits(4).taps("繼續").waits(3);
    EXPECT_EQ(app.scene->getTopViewName(), EXPLORE_VIEW.name);
    EXPECT_EQ(own(player).points(), points);
    EXPECT_EQ(player.logged().find("error"), std::string::npos) << player.logged();
}

/// The second tap comes when the attack has been counted and its recording is still being loaded.
TEST(Explore, AttacksOnceForTwoTapsOnASlowConnection)
{
    Player player(playerOptions());
    exploreToBoss(player);
    tapTwice(player, "普通攻擊", .3, .4);
    EXPECT_EQ(player.owns(ITEM_EXPLORE_FIGHT), 9);
}

/// Below the button that closes the fight's result, there is then the one for another attack.
TEST(Explore, AttacksNoMoreForTapsOnTheResult)
{
    Player player(playerOptions());
    exploreToBoss(player).taps("普通攻擊").waits(2).tapsPicture("fight_btn_text_pass.png").waits(4);
    auto goOn = screen::button("繼續");
    ASSERT_TRUE(goOn);
    auto at = goOn->onScreen(goOn->center());
    for (int tap = 0; tap < 3; tap++) {
        vz::Stage::get().tap(at);
        player.waits(.4);
    }
    EXPECT_TRUE(player.waits(2).sees("普通攻擊")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_EXPLORE_FIGHT), 9);
}

TEST(Explore, CannotBeLeftWhileAFightBegins)
{
    Player player(playerOptions());
    exploreToBoss(player);
    player.server->delay(5);
    player.taps("普通攻擊").waits(.5).goesBack().waits(1.5).goesBack().waits(10);
    EXPECT_EQ(app.scene->getTopViewName(), BATTLE_VIEW.name) << player.reads();
}

/// A boss's level raises its rates of critical hits, blocks and damage.
TEST(Explore, StrengthensBossesByLevel)
{
    constexpr int64_t LEVEL = 50;
    Player player(playerOptions());
    exploreToBoss(player);
    auto& state = player.server->state;
    state.change<save::ExploreBoss>(bosses(player).begin()->first).mutable_info()->set_boss_level(LEVEL);
    player.taps("普通攻擊").waits(2);
    msg::FightArg fight;
    fight.ParseFromString(state.get<save::FightReport>(state.get<save::FightReports>().last()).fight());
    auto attributesOfBoss = [&fight] {
        logic::BattleEnvironment silent(battleResources());
        logic::Engine engine(silent);
        std::string error;
        auto battle = createBattle(engine, fight.attackers(0), fight.defenders(0), fight.options(0), error);
        for (int tick = 0; tick < 3; tick++)
            engine.tick(*battle);
        auto& units = battle->team(logic::SIDE_DEFENDER).units;
        auto first = *std::ranges::find_if(units, [](auto unit) { return unit != nullptr; });
        std::vector<double> values;
        for (int attribute :
             {logic::UNIT_ATTR_CRIT_PROB, logic::UNIT_ATTR_ANTI_CRIT_PROB, logic::UNIT_ATTR_BLOCK_PROB,
              logic::UNIT_ATTR_ANTI_BLOCK_PROB, logic::UNIT_ATTR_GIVE_DMG_MUL, logic::UNIT_ATTR_GET_DMG_MUL})
            values.push_back(first->Get(attribute));
        return values;
    };
    auto strengthened = attributesOfBoss();
    fight.mutable_defenders(0)->clear_effects();
    auto basic = attributesOfBoss();
    auto row = tables().row<table::ExploreLevelHpInfo>(LEVEL);
    double more[] = {row->critprob_scale(),      row->anticritprob_scale(), row->blockprob_scale(),
                     row->antiblockprob_scale(), row->givedmgmul_scale(),   row->getdmgmul_scale()};
    for (size_t i = 0; i < basic.size(); i++)
        EXPECT_NEAR(strengthened[i], basic[i] + more[i], 1e-9) << i;
}

/// Manual and automatic exploration give the same results, and a full stack of gold changes nothing.
TEST(Explore, FindsTheSameInEachMode)
{
    constexpr int64_t STEPS = 8, SPIRIT_ITEM = 200131;
    struct Found
    {
        std::vector<int64_t> bosses;
        int64_t dust, spirits;
        bool operator==(const Found&) const = default;
    };
    enum Way { Manual, Automatic, FullGold };
    std::vector<Found> found;
    for (auto way : {Manual, Automatic, FullGold}) {
        bool isAuto = way == Automatic;
        auto options = playerOptions(STEPS);
        if (way == FullGold)
            options.has.push_back({ITEM_GOLD_ENTRY, 2'000'000'000});
        Player player(options);
        int64_t dust = player.owns(DUST), spirits = player.owns(SPIRIT_ITEM);
        player.opens(EXPLORE_VIEW, {}).waits(1);
        if (isAuto)
            player.taps("自動探索").waits(.5);
        int taps = 0;
        for (int i = 0; i < 10 * STEPS && own(player).steps() < STEPS; i++) {
            if (player.sees("先去打幾個"))
                player.taps("確定");
            else if (player.sees("普通攻擊"))
                player.goesBack();
            else if (player.sees("積分獎勵"))
                player.tapsPicture("ui/func_explore"), taps++;
            player.waits(3);
        }
        player.waits(5);
        EXPECT_EQ(taps == STEPS, !isAuto) << taps;
        EXPECT_EQ(own(player).steps(), STEPS) << player.reads();
        Found all{{}, player.owns(DUST) - dust, player.owns(SPIRIT_ITEM) - spirits};
        for (auto& [id, boss] : bosses(player))
            if (boss.info().boss_owner() == player.role().info().id())
                all.bosses.push_back(boss.info().boss_entry());
        std::ranges::sort(all.bosses);
        found.push_back(all);
    }
    EXPECT_EQ(found[Manual], found[Automatic]);
    EXPECT_EQ(found[Manual], found[FullGold]);
    EXPECT_FALSE(found[0].bosses.empty());
}

TEST(Explore, PaysTheFinderWhenOthersDefeatASharedBoss)
{
    Player player(playerOptions());
    exploreToBoss(player).taps("普通攻擊").waits(2);
    auto& boss = bosses(player).begin()->second;
    ASSERT_GT(healthOf(boss), 0);
    player.tapsPicture("fight_btn_text_pass.png").waits(4).taps("繼續").waits(3);
    ASSERT_TRUE(player.sees("要請朋友一起來嗎")) << player.reads();
    player.taps("確定").waits(1);
    EXPECT_TRUE(boss.info().is_share_friends()) << player.reads();
    EXPECT_GT(boss.guests_size(), 0);
    int mails = player.role().state.get<save::Letters>().unread_size();
    for (int i = 0; i < 12 && healthOf(boss) > 0; i++)
        player.waits(600);
    EXPECT_EQ(healthOf(boss), 0);
    EXPECT_EQ(player.role().state.get<save::Letters>().unread_size(), mails + 1);
    player.waits(HOUR);
    EXPECT_EQ(player.role().state.get<save::Letters>().unread_size(), mails + 1);
}

TEST(Explore, ShowsBossesSharedByFriends)
{
    Player player(playerOptions());
    player.changes([](server::Player& role) {
        for (auto& bot : role.server.bots.all())
            befriend(role, *bot);
    });
    auto hasBoss = [&] { return !bosses(player).empty(); };
    for (int i = 0; i < 30 && !hasBoss(); i++)
        player.waits(600);
    ASSERT_TRUE(hasBoss());
    player.opens(EXPLORE_VIEW, {}).waits(1).taps("大傢伙").waits(1).taps("普通攻擊").waits(2);
    EXPECT_GT(own(player).points(), 0) << player.reads();
    auto all = bosses(player);
    auto fought = std::ranges::find_if(all, [&](auto& boss) { return boss.second.fights() > 0; });
    ASSERT_TRUE(fought != all.end());
    EXPECT_TRUE(server::isBot(fought->second.info().boss_owner()));
}

/// A friend shares a boss while the player is offline for a moment.
TEST(Explore, ListsBossesSharedDuringADisconnection)
{
    Player player(playerOptions());
    exploreToBoss(player).goesBack().waits(3).taps("大傢伙").waits(1);
    ASSERT_EQ(bosses(player).size(), 1);
    player.server->cut();
    player.changes([](server::Player& role) {
        auto& state = role.server.state;
        int64_t found = state.keys<save::ExploreBoss>().front();
        auto shared = state.get<save::ExploreBoss>(found);
        shared.mutable_info()->set_boss_id(found + 1);
        shared.mutable_info()->set_boss_owner_name("遠方的朋友");
        shared.mutable_info()->set_boss_owner(role.server.bots.all()[5]->info().id());
        state.change<save::ExploreBoss>(found + 1) = shared;
        role.state.change<save::Explorer>().add_bosses(found + 1);
    });
    player.waits(20);
    EXPECT_TRUE(player.sees("遠方的朋友")) << player.reads();
}

TEST(Explore, PaysPrizesForPointsOnceAndResetsWeekly)
{
    Player player(playerOptions());
    player.changes([](server::Player& role) {
        auto& explorer = role.state.change<save::Explorer>();
        explorer.set_points(6500);
        explorer.mutable_today()->set_points(6500);
    });
    player.opens(EXPLORE_VIEW, {}).waits(2).taps("積分獎勵").waits(1);
    int64_t dust = player.owns(DUST);
    player.taps("領取").waits(1).taps("點一下").waits(1);
    EXPECT_EQ(own(player).claimed_size(), 1) << player.reads();
    int64_t once = player.owns(DUST);
    EXPECT_GT(once, dust);

    // Unclaimed prizes come by mail on Monday, those for the daily ranking every night.
    int64_t today = vz::localDate(player.server->now()).week, untilMonday = (8 - today) % 7 ? (8 - today) % 7 : 7;
    player.waits(DAY);
    EXPECT_EQ(countMails(player, EXPLORE_RANK_MAIL), 1) << player.reads();
    EXPECT_EQ(own(player).today().points(), 0);
    for (int64_t day = 1; day < untilMonday; day++)
        player.waits(DAY);
    EXPECT_EQ(countMails(player, UNCLAIMED_PRIZES_MAIL), 1);
    EXPECT_EQ(countMails(player, EXPLORE_RANK_MAIL), 1);
    EXPECT_EQ(own(player).points(), 0);
    EXPECT_EQ(own(player).claimed_size(), 0);
}

TEST(Explore, ReturnsToTheRankingsAfterADuel)
{
    Player player(playerOptions());
    auto rival = player.server->bots.bestMatches(player.role(), 1).front();
    player.opens(EXPLORE_VIEW, {}).waits(1);
    auto& today = *rival->state.change<save::Explorer>().mutable_today();
    today.set_day(own(player).today().day());
    today.set_points(5000);
    player.taps("排行榜").waits(1).taps(rival->info().nickname()).waits(1).taps("切磋").waits(4);
    player.tapsPicture("fight_btn_text_pass.png").waits(4).taps("繼續").waits(3);
    EXPECT_EQ(app.scene->getTopViewName(), EXPLORE_VIEW.name);
    EXPECT_TRUE(player.sees("排行榜") && player.sees("切磋")) << player.reads();
}

TEST(Explore, ShowsTheBossesSkills)
{
    Player player(playerOptions());
    exploreToBoss(player);
    auto figure = app.scene->find([](vz::Node& node) {
        auto role = dynamic_cast<Role*>(&node);
        return role && role->onClick && role->isSeen();
    });
    ASSERT_TRUE(figure);
    player.taps(*figure).waits(1);
    EXPECT_TRUE(player.sees("苔巨人") && player.sees("坐下")) << player.reads();
    player.goesBack().waits(1);
    EXPECT_TRUE(player.sees("普通攻擊")) << player.reads();
}

TEST(Explore, OffersMissingTicketsAndVitality)
{
    Player player(playerOptions(1, 0));
    exploreToBoss(player).taps("普通攻擊").waits(1);
    EXPECT_TRUE(player.sees("補充挑戰券")) << player.reads();
    player.goesBack().goesBack().waits(2).tapsPicture("ui/func_explore").waits(1);
    EXPECT_TRUE(player.sees("補充活力")) << player.reads();
    player.goesBack().waits(1);
    EXPECT_TRUE(player.sees("自動探索")) << player.reads();
    EXPECT_EQ(own(player).steps(), 1);
}

/// The reply is lost and comes again, after the client has loaded the new number.
TEST(Explore, CountsBoughtTicketsOnce)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 55});
    player.opensPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::TICKETS}).server->delay(2);
    player.taps("確定").waits(.5).server->cut();
    player.server->delay(0);
    player.waits(10);
    EXPECT_TRUE(player.sees("今天已買 1")) << player.reads();

    msg::ExploreBossBuyItemFightRes older; // of a server that doesn't send the day's number
    older.add_award()->set_amount(2);
    player.role().send(older);
    player.waits(.5);
    EXPECT_EQ(app.roleModel->getDailyStats().buy_explore_fight_times(), 3);
}

TEST(Explore, StopsAutomaticExplorationOnASlowConnection)
{
    auto options = playerOptions();
    options.level = 70;
    options.prepare = [](server::Player& role) { role.state.change<save::Explorer>().set_steps(1); };
    options.world.seed = 21; // no boss comes
    Player player(options);
    player.opens(EXPLORE_VIEW, {}).waits(1).taps("自動探索").waits(.5).server->delay(1);
    player.tapsPicture("ui/func_explore").waitsFor([&] { return own(player).steps() == 3; }).waits(.5);
    vz::Stage::get().tap({300, 300}); // anywhere, before the reply comes: no further step may follow
    player.waits(12);
    EXPECT_EQ(own(player).steps(), 3) << player.reads();
}

TEST(Explore, CanGoOnAfterALostConnection)
{
    Player player(playerOptions());
    player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore");
    player.server->cut();
    player.waits(30);
    int64_t steps = own(player).steps();
    if (player.sees("普通攻擊"))
        player.goesBack().waits(2);
    player.tapsPicture("ui/func_explore").waits(5);
    EXPECT_EQ(own(player).steps(), steps + 1) << player.reads();
}
