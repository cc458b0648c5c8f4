#include "app/manager/events/campaign.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/campaign.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/modes.h"
#include "app/models/RoleModel.h"
#include "app/models/campaign/LevelModel.h"
#include "app/models/home/Door.h"
#include "app/rules/displayInfo.h"
#include "battle_view.h"
#include "message/campaign.pb.h"
#include "screen.h"
#include "server/campaign.h"
#include "table/monsters.pb.h"
#include "table/player.pb.h"
#include "table/spells.pb.h"
#include "table/stages.pb.h"
#include "team_fight.h"
#include "vz/Button.h"
#include "vz/Clock.h"
#include "vz/Stage.h"
#include <gtest/gtest.h>

namespace {

constexpr int64_t CHAPTER = 12000, STAGE = 12020, DREAM = 1010010;
constexpr int64_t GOLD_STAGES = 1001, POTION_STAGES = 1002; // daily: one of the two is open each day, both on Sunday

Player::Options playerOptions(int64_t level = 60)
{
    return {.has = {{ITEM_DIAMOND_ENTRY, 1000}, {ITEM_ENERGY_ENTRY, 500}},
            .level = level,
            .prepare = server::passAllStages};
}

msg::QueryMyselfStageRes& progress(server::Player& role)
{
    return role.state.change<msg::QueryMyselfStageRes>();
}

/// Watches the fight on the screen until its end, and goes on.
Player& finishFight(Player& player)
{
    return player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3).taps("繼續").waits(3);
}

/// Sweeps the shown stage, as often as the dialog offers.
Player& sweep(Player& player)
{
    return player.taps("掃蕩").waits(1).tapsPicture("ui/btn_yellow");
}

void winDailyStages(Player& player, int64_t upTo)
{
    player.changes([upTo](server::Player& role) {
        progress(role).clear_daily_stage();
        for (int64_t stage = GOLD_STAGES; stage <= upTo; stage++)
            progress(role).add_daily_stage()->set_entry(stage);
    });
}

}

TEST(Campaign, ListsWhatCanFallAtThePlayersLevel)
{
    for (int64_t level : {20, 60}) {
        Player player({.level = level});
        int64_t drop = app.levelModel->stage(DREAM)->drops;
        std::set<int64_t> listed, fallen;
        for (auto& prize : app.roleModel->getItemsByDropId(drop))
            listed.insert(prize.refer());
        for (int i = 0; i < 500; i++)
            for (auto& prize : server::roll(*player.server, drop, level))
                fallen.insert(prize.refer());
        EXPECT_EQ(listed, fallen) << level;
    }
}

TEST(Campaign, StopsSweepingWhenTheNeededItemsAreThere)
{
    Player player(playerOptions());
    auto wanted = app.levelModel->stage(STAGE);
    int64_t item = app.roleModel->getItemsByDropId(wanted->drops).front().refer();
    int64_t before = player.owns(item);
    player.opens(LEVEL_VIEW, {.stage_entry = STAGE, .item_entry = item, .needCount = 2}).waits(1);
    sweep(player).waits(2);
    EXPECT_TRUE(player.sees("需要的東西已經收集齊了")) << player.reads();
    EXPECT_GE(player.owns(item), before + 2);
    EXPECT_GT(player.owns(ITEM_ENERGY_ENTRY), 500 - 10 * wanted->energy);
}

/// He knows where the button will be, and taps there while everything still slides in.
TEST(Campaign, TakesTheFirstTapWhenEverythingHasSlidIn)
{
    Player player(playerOptions());
    player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(2);
    auto& button = *screen::button("挑戰");
    auto at = button.onScreen(button.center());
    player.goesBack().waits(1);
    app.scene->pushView(LEVEL_VIEW, {.stage_entry = STAGE});
    int taps = 0;
    for (; app.scene->getTopViewName() == LEVEL_VIEW.name && taps < 20; taps++) {
        vz::Stage::get().tap(at);
        player.waits(.3);
    }
    EXPECT_LT(taps, 6);
}

TEST(Campaign, AllowsFurtherSweepsAfterGettingEnergy)
{
    Player player(playerOptions());
    int64_t energy = app.levelModel->stage(STAGE)->energy;
    player.changes([=](server::Player& role) { role.pay({{ITEM_ENERGY_ENTRY, 500 - energy}}); });
    sweep(player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(1)).waits(2);
    ASSERT_LT(player.owns(ITEM_ENERGY_ENTRY), energy);
    player.changes([=](server::Player& role) { role.add(ITEM_ENERGY_ENTRY, 3 * energy); });
    player.waits(1).taps("再掃蕩3次").waits(2);
    EXPECT_LT(player.owns(ITEM_ENERGY_ENTRY), energy) << player.reads();
    EXPECT_TRUE(player.sees("第4次"));
}

TEST(Campaign, ShowsSweepResultsBeforeTheLevelUp)
{
    constexpr int64_t LEVEL = 11; // the next level unlocks something, which is announced on the home screen
    Player player(playerOptions(LEVEL));
    player.changes(
        [](server::Player& role) { role.addExperience(app.configUtils->getPlayerInfo(LEVEL)->need_exp() - 1); });
    sweep(player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(1)).waits(3);
    EXPECT_TRUE(player.sees("第1次") && !player.sees("升級")) << player.reads();
    player.taps("確定").waits(1);
    EXPECT_TRUE(player.sees("升級")) << player.reads();
}

/// The level also unlocks something, and its announcement on the home screen would end the fight.
TEST(Campaign, ShowsALevelUpAfterTheFightThatBeginsMeanwhile)
{
    constexpr int64_t LEVEL = 11;
    Player player(playerOptions(LEVEL));
    player.changes([](server::Player& role) { role.addExperience(app.configUtils->getPlayerInfo(LEVEL)->need_exp()); });
    player.server->delay(1);
    player.fights(STAGE).waits(.5);
    ASSERT_TRUE(player.sees("升級"));
    player.waits(2);
    EXPECT_FALSE(player.sees("升級"));
    battleView()->model().exitAtOnce();
    player.waits(1);
    EXPECT_TRUE(player.sees("升級"));
}

/// While it waits, no lesson begins.
TEST(Campaign, ShowsALevelUpAlsoWhenTheFightIsLeftForAnotherScreen)
{
    constexpr int64_t LEVEL = 11;
    Player player(playerOptions(LEVEL));
    player.fights(STAGE).waits(1);
    player.changes([](server::Player& role) { role.addExperience(app.configUtils->getPlayerInfo(LEVEL)->need_exp()); });
    player.opens(NEW_HERO_LIST_VIEW);
    EXPECT_FALSE(player.sees("升級"));
    app.scene->popView();
    player.waits(1);
    EXPECT_TRUE(player.sees("升級"));
}

/// Further taps on a slow connection neither pay again nor start a second fight.
TEST(Campaign, IgnoresFurtherTapsOnASlowConnection)
{
    Player player(playerOptions());
    int64_t energy = 10 * app.levelModel->stage(STAGE)->energy;
    sweep(player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(1)).waits(2);
    int64_t left = player.owns(ITEM_ENERGY_ENTRY);
    player.server->delay(2);
    player.taps("再掃蕩").waits(.5).taps("再掃蕩").waits(8);
    EXPECT_EQ(player.owns(ITEM_ENERGY_ENTRY), left - energy);

    player.taps("確定").waits(1).taps("挑戰").waits(1).taps("挑戰");
    player.waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; });
    vz::Ref<vz::Node> fight(app.scene->getTopView());
    player.waits(8);
    EXPECT_TRUE(fight && fight->isInScene());
}

/// The player can look up the enemies' skills before the fight.
TEST(Campaign, ShowsTheEnemiesSkills)
{
    Player player(playerOptions());
    auto group = app.configUtils->getNpcGroupInfo(app.levelModel->stage(STAGE)->groups.front());
    int64_t enemy = 0;
    for (int64_t unit : group->npc())
        if (auto npc = unit ? app.configUtils->getNpcInfoByNpcEntry(unit) : nullptr)
            enemy = npc->hero_entry();
    player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(1);
    player.tapsPicture(displayInfo(enemy, TYPE_HERO).picture).waits(1);
    auto spell = app.configUtils->getSpellInfoByEntry(app.configUtils->getHeroSpellInfo(enemy)->spell(0));
    EXPECT_TRUE(player.sees(text(spell->name()))) << player.reads();
}

TEST(Campaign, ShowsEachStageOnItsMap)
{
    constexpr int64_t FIRST_CHAPTER = 10000; // chapters below it only provide backgrounds for fights
    Player player(playerOptions());
    for (auto& chapter : app.configUtils->getTable<table::ChapterInfo>()) {
        if (chapter.entry() < FIRST_CHAPTER)
            continue;
        auto stages = app.levelModel->stagesOf(chapter.entry());
        ASSERT_FALSE(stages.empty()) << chapter.entry();
        player.opens(LEVEL_VIEW, {.stage_entry = stages.back().entry}).waits(.1);
        for (auto& stage : stages)
            EXPECT_TRUE(player.sees(stage.place())) << chapter.entry() << " " << player.reads();
        player.goesBack();
    }
}

TEST(Campaign, LinksToTheStageWithAnItem)
{
    constexpr int64_t INGOT = 10310;
    Player player(playerOptions());
    auto stage = app.levelModel->stage(app.levelModel->reachedStageWith(INGOT, LevelModel::Normal));
    ASSERT_TRUE(stage);
    player.opensPanel(GAIN_RESOURCE_PANEL, INGOT, 5).taps("前往").waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), LEVEL_VIEW.name);
    EXPECT_TRUE(player.sees(stage->title())) << player.reads();
    // The campaign may lie below, at another stage.
    player.opens(HOME_VIEW).waits(1).opens(LEVEL_VIEW, {.stage_entry = STAGE}).opens(NEW_HERO_LIST_VIEW).waits(1);
    player.opensPanel(GAIN_RESOURCE_PANEL, INGOT, 5).taps("前往").waits(2);
    EXPECT_TRUE(player.sees(stage->title())) << player.reads();
    // Never links to a locked stage.
    player.changes([&](server::Player& role) { role.changeInfo().set_level(stage->unlock_level - 1); });
    auto open = app.levelModel->stage(app.levelModel->reachedStageWith(INGOT, LevelModel::Normal));
    ASSERT_TRUE(open);
    EXPECT_FALSE(app.levelModel->lockOf(*open)) << open->title();
}

/// Many stages have the item, but most of them bring it rarely.
TEST(Campaign, LinksToTheStageThatBringsMostOfAnItem)
{
    constexpr int64_t SILVER_GRIT = 10490, LEVEL = 65, WINS = 100;
    Player player(playerOptions(LEVEL));
    auto stage = app.levelModel->stage(app.levelModel->reachedStageWith(SILVER_GRIT, LevelModel::Normal));
    ASSERT_TRUE(stage);
    int64_t amount = 0;
    for (int64_t i = 0; i < WINS; i++)
        for (auto& prize : server::roll(*player.server, stage->drops, LEVEL))
            amount += prize.refer() == SILVER_GRIT ? prize.amount() : 0;
    EXPECT_GT(amount, 3 * WINS) << stage->title();
}

/// All stages of a dream have the hero's wicks.
TEST(Campaign, LinksToAStageThatCanBeSweptToday)
{
    constexpr int64_t WICK = 3131;
    Player player(playerOptions());
    auto linked = [] { return app.levelModel->reachedStageWith(WICK, LevelModel::Elite); };
    int64_t last = linked();
    for (auto [stars, tries] : {std::pair(2, 5), {3, 0}}) {
        player.changes([&](server::Player& role) {
            for (auto& stage : *progress(role).mutable_stages())
                if (stage.entry() == last) {
                    stage.set_star(stars);
                    stage.set_rest_cnt(tries);
                }
        });
        EXPECT_EQ(linked(), last - 10) << "the one before";
    }
}

/// If all stages with the item are locked, names the first one instead of linking to another.
TEST(Campaign, NamesTheLockedStageWithAnItem)
{
    constexpr int64_t WICK = 3131;
    Player player({.level = 30});
    ASSERT_EQ(app.levelModel->reachedStageWith(WICK, LevelModel::Elite), 0);
    player.opensPanel(GAIN_RESOURCE_PANEL, WICK, 5);
    auto dream = app.levelModel->firstStageWith(WICK, LevelModel::Elite);
    ASSERT_TRUE(dream);
    EXPECT_TRUE(player.sees("走到" + dream->title())) << player.reads();
}

TEST(Campaign, ResetsADreamForDiamonds)
{
    Player player(playerOptions());
    player.changes([](server::Player& role) {
        for (auto& stage : *progress(role).mutable_stages())
            stage.set_rest_cnt(stage.entry() == DREAM ? 0 : stage.rest_cnt());
    });
    player.opens(LEVEL_VIEW, {.stage_entry = DREAM})
        .waits(1)
        .taps("重置")
        .waits(1)
        .tapsPicture("ui/btn_yellow")
        .waits(1);
    app.levelModel->requestRest(DREAM); // as by a question that was still open at midnight
    player.waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 1000 - 30);
    EXPECT_TRUE(player.sees("今天還能打5次")) << player.reads();
}

TEST(Campaign, ClaimsStarBoxesSinglyOrTogether)
{
    Player player(playerOptions());
    player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(1).tapsPicture("ui/star_box_ready").waits(1.5);
    player.taps("點一下畫面").waits(1);
    EXPECT_EQ(std::ranges::count(app.roleModel->getChapters().at(CHAPTER).award(), true), 1);
    player.taps("全部領取").waits(1);
    EXPECT_EQ(std::ranges::count(app.roleModel->getChapters().at(CHAPTER).award(), true), 3);
}

/// The last box of a chapter is earned when the next one is already open. The back arrow has a red dot until all boxes
/// are claimed.
TEST(Campaign, ShowsARedDotForBoxesOfOtherChapters)
{
    Player player({.level = 60, .prepare = server::passAllStages});
    auto showsDot = [&] {
        return vz::Stage::get().root->find([](vz::Node& node) {
            auto arrow = dynamic_cast<vz::Button*>(&node);
            auto shows = [&](std::string_view path) {
                return arrow->find([&](vz::Node& part) {
                    auto picture = dynamic_cast<vz::Sprite*>(&part);
                    return picture && picture->path().ends_with(path);
                });
            };
            return arrow && shows("ui/arrow") && shows("ui/dot");
        }) != nullptr;
    };
    player.opens(LEVEL_VIEW, {.stage_entry = 11010});
    EXPECT_TRUE(showsDot());
    for (auto& [entry, chapter] : std::map(app.roleModel->getChapters().begin(), app.roleModel->getChapters().end())) {
        app.levelModel->requestOneGetBoxs(entry);
        player.waits(.1);
    }
    player.waits(1);
    EXPECT_FALSE(showsDot());
}

TEST(Campaign, ReturnsToTheStageAfterAFight)
{
    Player player(playerOptions());
    player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(1).taps("挑戰").waits(3);
    ASSERT_EQ(app.scene->getTopViewName(), BATTLE_VIEW.name);
    finishFight(player);
    ASSERT_EQ(app.scene->getTopViewName(), LEVEL_VIEW.name);
    EXPECT_TRUE(player.sees(app.levelModel->stage(STAGE)->title())) << player.reads();
}

/// Without other players, bots provide the recorded wins.
TEST(Campaign, ReplaysTheWinsOfOthers)
{
    Player player(playerOptions());
    player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(1).tapsPicture("ui/func_replay").waits(1);
    player.taps("觀看").waits(2);
    ASSERT_EQ(app.scene->getTopViewName(), BATTLE_VIEW.name);
    finishFight(player);
    EXPECT_EQ(app.scene->getTopViewName(), LEVEL_VIEW.name);
    EXPECT_TRUE(player.sees(app.levelModel->stage(STAGE)->title())) << player.reads();
}

/// Late in the game, power has nine digits.
TEST(Campaign, ShowsTheWholePowerOfStrongWinners)
{
    Player player(playerOptions());
    player.changes([](server::Player& role) {
        auto& clear = *role.server.state.change<msg::StageRecordRes>(STAGE).add_clears();
        clear.set_name("月下霜");
        clear.set_ability(216766036);
    });
    player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(1).tapsPicture("ui/func_replay").waits(1);
    auto power = screen::topmost(screen::shows("216766036")),
         watch = screen::topmost(screen::showsPicture("btn_small"));
    ASSERT_TRUE(power && watch) << player.reads();
    EXPECT_LE(power->onScreen({power->size.w, 0}).x, watch->onScreen({0, 0}).x);
}

/// A new win replaces only the same player's older one.
TEST(Campaign, ListsPlayersOfTheSameNameSeparately)
{
    Player player({.level = 60});
    auto& role = player.role();
    int64_t own = role.info().id(), stage = role.stats().last_stage_entry();
    auto& list = *role.server.state.change<msg::StageRecordRes>(stage).mutable_clears();
    for (int64_t id : {own + 1, own}) {
        auto& clear = *list.Add();
        clear.set_name(role.info().nickname());
        clear.set_player(id);
    }
    player.fights().waitsFor([&] { return player.sees("繼續"); }, 600);
    std::vector<int64_t> winners;
    for (auto& clear : role.server.state.get<msg::StageRecordRes>(stage).clears())
        winners.push_back(clear.player());
    EXPECT_EQ(winners, (std::vector{own, own + 1}));
}

/// The fight ends after midnight, when this tower is closed.
TEST(Campaign, UnlocksTheNextDailyStageAfterAWin)
{
    Player player(playerOptions());
    setTeam(player, OUR_HEROES);
    int64_t tower = LevelModel::isChapterOpen(POTION_STAGES) ? POTION_STAGES : GOLD_STAGES;
    auto floors = app.levelModel->stagesOf(tower);
    player.opens(LEVEL_VIEW, {.levelType = LevelModel::Daily, .stage_entry = floors[0].entry}).waits(1);
    player.taps("挑戰").waits(3);
    player.server->setTime(player.server->now() + vz::DAY);
    finishFight(player);
    ASSERT_EQ(app.scene->getTopViewName(), LEVEL_VIEW.name);
    EXPECT_TRUE(app.levelModel->isWonOnce(floors[0].entry)) << player.reads();
    EXPECT_FALSE(app.levelModel->lockOf(floors[1]));
    EXPECT_TRUE(player.sees(floors[0].title())) << player.reads();
}

/// With a changed client, a player sweeps during a fight and ends it on the next day, when this tower is closed.
TEST(Campaign, PaysNoDailyStageWithoutAChallenge)
{
    Player player(playerOptions());
    setTeam(player, OUR_HEROES);
    int64_t stage = app.levelModel->stagesOf(POTION_STAGES)[0].entry;
    player.changes([stage](server::Player& role) {
        role.changeInfo().set_vip(15);
        progress(role).add_daily_stage()->set_entry(stage); // won before, so it can be swept
    });
    auto sends = [&](auto request) {
        request.set_stage_entry(stage);
        app.sockets->send(SOCKET_GAME, request, {});
        player.waits(.5);
    };
    auto left = [&] { return progress(player.role()).daily_chapter(1).challenge_cnt(); };
    sends(msg::DailyStageChallengeReq());
    while (left() > 0)
        sends(msg::DailyStageCleanReq());
    player.server->setTime(player.server->now() + vz::DAY);
    player.waits(.5);
    int64_t whole = left();
    EXPECT_GT(whole, 0);
    msg::DailyStageCompletedReq end;
    end.add_results();
    sends(end);
    EXPECT_EQ(left(), whole);
}

/// An update brings new stages, and the player has won all others.
TEST(Campaign, UnlocksNewStages)
{
    Player player(playerOptions());
    auto& stages = *progress(player.role()).mutable_stages();
    auto isNew = [](auto& stage) { return stage.entry() > STAGE && stage.entry() < DREAM; };
    stages.erase(std::remove_if(stages.begin(), stages.end(), isNew), stages.end());
    player.role().changeStats().set_last_stage_entry(STAGE);
    player.restartsGame().signsIn();
    EXPECT_GT(app.levelModel->getLastStageEntry(LevelModel::Normal), STAGE);
}

TEST(Campaign, AnnouncesANewChapterOnce)
{
    Player player(playerOptions());
    EXPECT_TRUE(player.opens(LEVEL_VIEW, {}).sees("章開啟了"));
    player.waits(4).goesBack().waits(1);
    EXPECT_FALSE(player.opens(LEVEL_VIEW, {}).sees("章開啟了"));
}

TEST(Campaign, UnlocksDailyStagesByLevelAndWins)
{
    using Floors = std::vector<int>;
    struct
    {
        int64_t level, won;
        Floors status; // 1 passed, 2 open, 3 locked
        size_t open;   // how many can be fought
    } const CASES[] = {
        {40, 0, {2, 3, 3, 2, 2, 2, 2, 2, 2, 2, 3}, 1},
        {40, 1003, {1, 1, 1, 2, 2, 2, 2, 2, 2, 2, 3}, 4},
        {50, 1003, {1, 1, 1, 2, 3, 2, 2, 2, 2, 2, 3}, 4},
    };
    for (auto& each : CASES) {
        SCOPED_TRACE(fmt::format("level {}, won up to {}", each.level, each.won));
        Player player({.level = each.level});
        winDailyStages(player, each.won);
        player.restartsGame().signsIn();
        Floors status;
        size_t open = 0;
        for (auto& stage : app.levelModel->stagesOf(GOLD_STAGES)) {
            status.push_back(app.levelModel->getDailyStageStatus(stage.entry));
            open += !app.levelModel->lockOf(stage);
        }
        EXPECT_EQ(status, each.status);
        EXPECT_EQ(open, each.open);
    }
}

TEST(Campaign, IgnoresASecondPressOfTheBackKey)
{
    Player player(playerOptions());
    player.opens(ARENA_SELECT_VIEW);
    for (auto screen : {"LevelView3", "DungeonView", "LineView", "FameView"}) {
        player.opens(vz::Screen<>{screen}).waits(2);
        EXPECT_EQ(app.scene->getTopViewName(), screen);
        pressBackKey();
        player.waits(.1);
        pressBackKey();
        player.waits(2);
        EXPECT_EQ(app.scene->getTopViewName(), ARENA_SELECT_VIEW.name);
    }
}

TEST(Campaign, CountsDailySweepsAndSellsMore)
{
    auto options = playerOptions();
    options.prepare = [](server::Player& role) {
        role.changeInfo().set_vip(10);
        progress(role).add_daily_stage()->set_entry(GOLD_STAGES);
    };
    Player player(options);
    app.levelModel->curChapterEntry = GOLD_STAGES;
    int64_t before = app.levelModel->getDailyChallengeTime();
    if (!LevelModel::isChapterOpen(GOLD_STAGES))
        player.waits(24 * 3600).waits(5);
    player.opens(LEVEL_VIEW, {.levelType = LevelModel::Daily, .stage_entry = GOLD_STAGES}).waits(1);
    player.server->delay(3);
    player.taps("掃蕩").waits(.5).server->cut(); // the reply only comes after a reconnection
    player.server->delay(0);
    player.waits(14).taps("確定").waits(1);
    EXPECT_EQ(app.levelModel->getDailyChallengeTime(), before - 1) << player.reads();
    player.taps("購買次數").waits(1).taps("確定").waits(1);
    EXPECT_EQ(app.levelModel->getDailyChallengeTime(), before);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 1000 - 30);
}

TEST(Campaign, UnlocksTeamStagesInOrder)
{
    Door{FUNCTION_TEAM, [] {}}; // unlocks the function; the screen isn't needed
    Player player({.level = 100});
    auto& model = *app.levelModel;
    constexpr int64_t FIRST = 210010, SECOND = 211010;
    using Open = LevelModel::TeamStageOpen;
    EXPECT_EQ(model.getTeamLastStageEntry(), FIRST);
    EXPECT_EQ(model.testTeamStageOpen(FIRST), Open::Open);
    EXPECT_EQ(model.testTeamStageOpen(SECOND), Open::NotYet);
    model.teamInfo.emplace().set_last_stage(0); // all of them
    EXPECT_EQ(model.testTeamStageOpen(SECOND), Open::Open);
    EXPECT_FALSE(model.isTeamLevelFrist(SECOND));
}

TEST(Campaign, ShowsTheChaptersBackgroundInTheLineUp)
{
    Player player(playerOptions());
    for (int64_t stage : {STAGE, DREAM}) {
        player.opens(LEVEL_VIEW, {.stage_entry = stage}).waits(1).tapsPicture("ui/func_lineup").waits(1);
        auto background = fmt::format("/{}/mg", app.configUtils->getStageInfoByEntry(stage)->fight_bg());
        EXPECT_TRUE(app.scene->find([&](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            return picture && picture->isSeen() && picture->path().ends_with(background);
        })) << background;
        player.goesBack().waits(1).goesBack().waits(1);
    }
}

TEST(Campaign, CountsTheStarsOfAllStagesOfAChapter)
{
    Player player(playerOptions());
    for (int64_t stage : {int64_t(10010), int64_t(11010), STAGE}) {
        size_t all = 3 * app.configUtils->rows<table::StageInfo>("chapter", stage / 1000 * 1000).size();
        player.opens(LEVEL_VIEW, {.stage_entry = stage}).waits(1);
        EXPECT_TRUE(player.sees(fmt::format("{0} / {0}", all))) << player.reads();
        player.goesBack().waits(1);
    }
}

TEST(Campaign, LeavesNoNodesTimersOrListenersBehind)
{
    Player player(playerOptions());
    auto openAndClose = [&](int64_t kind) {
        player.opens(LEVEL_VIEW, {.levelType = kind}).waits(4).goesBack().waits(2);
        return std::pair(app.events.count(), vz::Clock::get().timers());
    };
    constexpr size_t BUBBLES = 5; // speech bubbles on the home screen come and go
    for (int64_t kind : {LevelModel::Normal, LevelModel::Elite, LevelModel::Daily}) {
        auto before = openAndClose(kind);
        size_t nodes = vz::Node::alive();
        EXPECT_EQ(openAndClose(kind), before) << kind;
        EXPECT_LE(vz::Node::alive(), nodes + BUBBLES) << kind;
    }
}
