#include "server/fights.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/Sockets.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/campaign.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/rankings.h"
#include "app/models/RoleModel.h"
#include "app/models/battle/Fights.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/heroes/OtherHeroesModel.h"
#include "app/models/home/Door.h"
#include "app/rules/engine.h"
#include "app/rules/protocol.h"
#include "app/views/battle/BattleBG.h"
#include "app/views/battle/BattleView.h"
#include "app/views/result/bestUpgrade.h"
#include "battle_view.h"
#include "message/campaign.pb.h"
#include "message/escort.pb.h"
#include "message/mine.pb.h"
#include "message/team.pb.h"
#include "save/duels.pb.h"
#include "save/escort.pb.h"
#include "save/mine.pb.h"
#include "save/teams.pb.h"
#include "server/Feature.h"
#include "server/campaign.h"
#include "table/stages.pb.h"
#include "team_fight.h"
#include "vz/Audio.h"
#include "vz/Effect.h"
#include "vz/Stage.h"
#include <gmock/gmock.h>
#include <set>

namespace {

/// Three waves of enemies.
const std::vector<Heroes> WAVES(3, {3161, 2071, 3051});

constexpr int64_t BRIDGE = 10050; // a stage

/// Computes the fight again with only the engine and the recorded commands. Returns the result of the last wave.
msg::FightResult computeAgain(const msg::FightArg& fight, const std::vector<msg::FightResult>& waves)
{
    logic::BattleEnvironment silent(battleResources());
    logic::Engine engine(silent);
    std::string error;
    msg::FightResult before;
    for (size_t wave = 0; wave < waves.size(); wave++) {
        auto attacker = fight.attackers(0);
        auto option = fight.options(0);
        option.set_reporter_mode(true);
        option.set_round(static_cast<int>(wave) + 1);
        *option.mutable_commands() = waves[wave].commands();
        if (wave > 0) {
            *attacker.mutable_deltas() = before.attacker_deltas();
            *option.mutable_except_units() = before.except_units();
            option.set_max_star(before.star());
        }
        auto battle = createBattle(engine, attacker, fight.defenders(static_cast<int>(wave)), option, error);
        engine.run(*battle);
        before = resultOf(*battle);
    }
    return before;
}

void expectSameEnd(const msg::FightResult& shown, const msg::FightResult& computed)
{
    EXPECT_EQ(shown.result(), computed.result());
    EXPECT_EQ(shown.tick(), computed.tick());
    EXPECT_EQ(shown.star(), computed.star());
    ASSERT_EQ(shown.attacker_deltas_size(), computed.attacker_deltas_size());
    for (int i = 0; i < shown.attacker_deltas_size(); i++)
        EXPECT_EQ(shown.attacker_deltas(i).SerializeAsString(), computed.attacker_deltas(i).SerializeAsString());
}

/// The result of the last wave, to compare it with another one.
std::string lastWave(const FightEnd& end)
{
    return end.fightResults.back().SerializeAsString();
}

}

TEST(Fights, GiveTheEnginesResultInEachMode)
{
    Player player({.level = 60});
    auto param = testFight(player, WAVES);

    struct Way
    {
        const char* name;
        std::function<void()> control;
    };
    auto press = [&](const char* button) { battleView()->controls().option(button)->click(); };
    for (auto& way : std::vector<Way>{{"to the end", [] {}},
                                      {"by itself", [&] { press("auto"); }},
                                      {"faster", [&] { press("speed"); }},
                                      {"skipped",
                                       [&] {
                                           player.waits(9);
                                           press("toend");
                                       }},
                                      {"by hand", [&] {
                                           for (int i = 0; i < 60 && app.scene->getView(BATTLE_VIEW.name); i++) {
                                               player.waits(1);
                                               if (battleView()->isFighting())
                                                   for (auto head : battleView()->controls().heads())
                                                       head->use(i % 2 ? battle::BattleHeroIcon::Skill
                                                                       : battle::BattleHeroIcon::Ultimate);
                                           }
                                       }}}) {
        SCOPED_TRACE(way.name);
        EndListener ending;
        player.opens(BATTLE_VIEW, param).waits(4);
        way.control();
        player.waitsFor([&] { return ending.end.has_value(); }, 600);
        expectSameEnd(ending.end->fightResults.back(), computeAgain(param->fight_arg, battleView()->model().results()));
        ending.end->leave();
        player.waits(1);
        EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name);
    }
}

/// A hero is still running at an enemy when the rest of the wave is skipped.
TEST(Fights, GoOnWhenSkippedDuringARun)
{
    Player player({.level = 60});
    player.opens(BATTLE_VIEW, testFight(player, WAVES)).waitsFor([] { return battleView()->isFighting(); });
    auto& field = battleView()->field();
    field.getRoleBySideAndPlace(logic::SIDE_ATTACKER, 1)
        ->setAction(battle::transfer({.to = field.getStartPosition(logic::SIDE_DEFENDER, 1), .time = .2f}));
    battleView()->directToEnd();
    player.waitsFor([] { return battleView()->model().wave() == 2 && battleView()->isFighting(); });
}

TEST(Fights, CannotBeLeftForOtherFights)
{
    Player player({.level = 60});
    EndListener ending;
    player.opens(BATTLE_VIEW, testFight(player)).waits(4);
    auto fight = battleView();
    for (auto& otherFight : std::vector<std::function<void()>>{
             [] { app.role().reportFight({"1"}, ARENA_STAGE_ENTRY, {}); }, [] { app.chatModel->requestPK("1"); },
             [others = std::make_shared<OtherHeroesModel>()] { others->requestPlayerDetailInfo(1, 1, 3011); }}) {
        otherFight();
        player.waits(.5);
        EXPECT_TRUE(player.sees("先打完這場"));
        player.waits(4);
        EXPECT_EQ(battleView(), fight);
    }
    player.waitsFor([&] { return ending.end.has_value(); }, 600);
    EXPECT_FALSE(tellsPlayerToFinishFight());
}

TEST(Fights, AreNotReplacedByAReplayThatComesLate)
{
    Player player({.level = 60});
    auto& self = player.role();
    auto fight = server::fightBetween(self, FIGHT_TYPE_PK, LINEUP_TYPE_MAIN, self, LINEUP_TYPE_MAIN);
    auto report = server::computeWithReport(*player.server, fight)[0].reporter_id();
    player.server->delay(1);
    player.fights().waits(.1);
    app.role().reportFight({report}, COMPETE_STAGE_ENTRY, {});
    player.waits(3);
    EXPECT_FALSE(battleView()->model().isRecorded());
}

/// A fight only needs the server at its end.
TEST(Fights, CanBeControlledWhileTheGameReconnects)
{
    Player player({.level = 60});
    player.opens(BATTLE_VIEW, testFight(player)).waitsFor([] { return battleView()->isFighting(); });
    player.server->refuseConnections(true);
    player.server->cut();
    player.waits(3).tapsPicture("fight_btn_text_manual.png");
    EXPECT_TRUE(battleView()->model().isAuto());
}

TEST(Fights, BetweenPlayersAreDecidedByHpAtTheTimeLimit)
{
    Player player({.level = 60});
    constexpr int SECONDS = 3;
    auto healthy = setTeam(player, {3011}), hurt = setTeam(player, {3161});
    auto& wound = *hurt.add_deltas();
    wound.set_pos(1);
    wound.set_refer(3161);
    auto& health = *wound.add_deltas();
    health.set_attr(logic::UNIT_ATTR_HP);
    health.set_scale(.6);
    for (bool isHealthy : {true, false}) {
        auto &attacker = isHealthy ? healthy : hurt, &defender = isHealthy ? hurt : healthy;
        auto fight =
            server::fightBetween(FIGHT_TYPE_ARENA, attacker.team_info(), defender.team_info(), player.server->random);
        *fight.mutable_attackers(0) = attacker;
        *fight.mutable_defenders(0) = defender;
        fight.mutable_options(0)->set_max_tick(SECONDS * logic::LOGIC_FPS);
        auto results = server::computeFight(fight);
        ASSERT_EQ(results.size(), 1);
        EXPECT_EQ(results[0].result(), isHealthy ? FIGHT_WIN : FIGHT_FAIL);
    }
}

/// However well both sides heal.
TEST(Fights, BetweenEqualPlayersEndBeforeTheTimeLimit)
{
    Player player({.level = 90}); // bots have all levels up to his
    auto bots = player.server->bots.all();
    std::ranges::stable_sort(bots, {}, [](auto& bot) { return bot->level(); });
    int64_t longest = 0;
    for (size_t i = 1; i < bots.size(); i++) {
        auto fight = server::fightBetween(*bots[i - 1], FIGHT_TYPE_ARENA, LINEUP_TYPE_MAIN, *bots[i], LINEUP_TYPE_MAIN);
        longest = std::max(longest, server::computeFight(fight)[0].tick());
    }
    EXPECT_LT(longest, logic::MAX_TICK);
}

/// Some modes ask the server before their screen opens. The fight that the player has left doesn't count meanwhile.
TEST(Fights, HaveNoResultOnceLeft)
{
    Player player({.level = 60});
    auto fight = testFight(player);
    fight->back = [] {}; // no answer comes
    EndListener ending;
    player.opens(BATTLE_VIEW, fight).waitsFor([] { return battleView()->isFighting(); });
    battleView()->stopFight();
    battleView()->directToEnd();
    player.waits(5);
    EXPECT_FALSE(ending.end);
    player.waits(6);
    EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name);
}

TEST(Fights, CanBeReplayedWithAllWaves)
{
    Player player({.level = 60});
    EndListener ending;
    player.opens(BATTLE_VIEW, testFight(player, WAVES)).waitsFor([&] { return ending.end.has_value(); }, 600).waits(3);
    auto first = *std::exchange(ending.end, {});
    ASSERT_GT(first.fightResults.size(), 1u);
    player.taps("再看一次").waitsFor([&] { return ending.end.has_value(); }, 600);
    ASSERT_EQ(ending.end->fightResults.size(), first.fightResults.size());
    EXPECT_EQ(lastWave(*ending.end), lastWave(first));
}

/// The server only keeps the newest reports. Lists must not offer the replay of a fight whose report is deleted.
TEST(Fights, AreNotOfferedForReplayWithoutAReport)
{
    constexpr const char* DELETED = "1";
    Player player;
    auto& state = player.role().state;
    state.change<save::Escort>().mutable_log()->add_log_def()->set_reporter_id(DELETED);
    state.change<save::Miner>().add_reports()->set_report_id(DELETED);
    auto& team = *state.change<save::TeamFights>().add_log();
    team.mutable_row()->set_record_id(1);
    team.mutable_result()->add_fight_result()->set_report_id(DELETED);
    auto ask = [&](const google::protobuf::Message& request, auto reply) {
        EXPECT_EQ(server::handlerOf(request)->call(player.role(), request, &reply), 0);
        return reply;
    };
    msg::TeamFightRecordReq record;
    record.set_record_id(1);
    EXPECT_EQ(ask(msg::TransportLogReq(), msg::TransportLogRes()).log_def(0).reporter_id(), "");
    auto defences = ask(msg::NewMineralDefanceReportQueryReq(), msg::NewMineralDefanceReportQueryRes());
    EXPECT_EQ(defences.reports(0).report_id(), "");
    EXPECT_EQ(ask(record, msg::TeamFightRecordRes()).fight_result().fight_result(0).report_id(), "");
}

TEST(Fights, PlayTheirMusicUntilTheEnd)
{
    Player player({.level = 60});
    auto fight = testFight(player);
    fight->fight_arg.set_fight_type(FIGHT_TYPE_BOUNTY);
    fight->stage_entry = 0; // not a stage with its own music
    auto& music = vz::Audio::get().music();
    auto town = music;
    player.opens(BATTLE_VIEW, fight).waits(5);
    EXPECT_EQ(music, UI_EFFECT_MUSIC::COMBAT_GENERIC);
    battleView()->model().exitAtOnce();
    player.waits(1).opens(BATTLE_VIEW, testFight(player)).waitsFor([&] { return player.sees("繼續"); }, 240);
    EXPECT_EQ(music, "");
    player.waits(4).taps("繼續").waits(1);
    EXPECT_EQ(music, town);
}

/// Loses against the campaign's last stage.
static Player& loses(Player& player)
{
    constexpr int64_t LAST_STAGE = 28010;
    return player.fights(LAST_STAGE).waitsFor([&] { return player.sees("繼續"); }, 240).waits(3);
}

TEST(Fights, SuggestAnUpgradeAfterADefeat)
{
    Player player({.level = 100, .prepare = server::passAllStages});
    loses(player).taps("夠用").waits(1); // the suggested upgrade, for which the player has enough
    EXPECT_EQ(app.scene->getTopViewName(), HERO_VIEW.name);
    player.goesBack().waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), LEVEL_VIEW.name);
}

TEST(Fights, SuggestTheLastUpgradesOfEquipment)
{
    constexpr int64_t HERO = 3011, INGOT = 10510, GRIT = 10590, FIRST_ORANGE = 50;
    Player player({.has = {{ITEM_GOLD_ENTRY, 1'000'000}, {INGOT, 21}, {GRIT, 60}},
                   .level = 65,
                   .prepare = [](server::Player& role) {
                       for (auto& piece : *role.changeHero(HERO)->mutable_equips()) {
                           piece.set_quality(FIRST_ORANGE);
                           piece.set_level(130); // the highest
                       }
                   }});
    EXPECT_TRUE(result::bestUpgrade({{.hero_entry = HERO}}));
}

/// Otherwise a new player who has improved everybody as far as his level allows doesn't know how to go on.
TEST(Fights, SuggestSweepsWhenNobodyCanBeImproved)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 0}}, .level = 100, .prepare = server::passAllStages});
    loses(player).taps("打過的關卡").waits(1.5).taps("掃蕩").waits(1);
    EXPECT_TRUE(player.sees("掃蕩次數")) << player.reads();
}

/// The arena has to load before the suggested screen can open.
TEST(Fights, OpenASuggestionOnceAfterTwoTaps)
{
    Player player({.level = 40, .prepare = [](server::Player& role) {
                       auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
                       units.Clear();
                       units.Add(role.addHero(2071).entry());
                   }});
    jumpTo("jumpToArena");
    player.waits(2).taps("挑戰").waits(3).tapsPicture("fight_btn_text_pass.png").waits(3);
    player.server->delay(3);
    player.taps("夠用").waits(.5).taps("夠用");
    player.waitsFor([] { return app.scene->getTopViewName() == HERO_VIEW.name; }).waits(.5);
    EXPECT_FALSE(player.sees("你已經在這裡了")) << player.reads();
}

TEST(Fights, LeadToWaysOfGettingStrongerAfterADefeat)
{
    Player player({.level = 100, .prepare = server::passAllStages});
    loses(player).taps("怎麼變強").waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), LEVEL_VIEW.name);
    EXPECT_TRUE(player.sees("前往"));
}

/// Objects that fall from above must appear before the ultimate's hits end it.
TEST(Fights, ShowFallingObjectsOfAnUltimateInTime)
{
    constexpr int64_t ARROWS = 3021, SWORDS = 2031;
    for (int64_t hero : {ARROWS, SWORDS}) {
        SCOPED_TRACE(hero);
        Player player({.level = 60});
        player.opens(BATTLE_VIEW, testFight(player, {ENEMY_HEROES}, {hero})).waitsFor([] {
            return battleView()->isFighting();
        });
        battleView()->refillTeam();
        battleView()->changeAuto();
        std::set<const vz::Node*> falling;
        for (int frame = 0; frame < 240; frame++) {
            player.step(1 / 30.);
            for (auto& child : battleView()->field().layer()->children())
                if (child->position.y > vz::Stage::get().size.h && dynamic_cast<battle::BattleBaseEffect*>(child.get()))
                    falling.insert(child.get());
        }
        EXPECT_GT(falling.size(), 5);
    }
}

/// With this ultimate the tutorial's boss wins the very first fight. In later ones the player can answer it.
TEST(Fights, GoOnAfterTheUltimateOfTheTutorialsBoss)
{
    constexpr int64_t ULTIMATE = 706103;
    Player player({.level = 60});
    auto param = testFight(player, {});
    auto& enemies = *param->fight_arg.add_defenders()->mutable_team_info();
    enemies.set_source(logic::TEAM_SOURCE_NPC_GROUP);
    enemies.set_refer(app.configUtils->getStageInfoByEntry(BRIDGE)->group(0)); // no other of them has an ultimate
    player.opens(BATTLE_VIEW, param).waitsFor([] { return battleView()->isFighting(); });

    auto& fight = *battleView()->model().battle();
    for (auto unit : fight.warriors.list)
        for (int attribute : {logic::UNIT_ATTR_MAX_HP, logic::UNIT_ATTR_HP})
            unit->Set(attribute, 1e9); // nobody falls
    fight.team(logic::SIDE_DEFENDER).setEnergy(fight.env.res.teamAngerLimit);
    player.waitsFor([&] {
        return std::ranges::any_of(fight.pending, [](auto casting) {
            return casting->spell->entry == ULTIMATE && casting->state >= logic::UNIT_STATE_CAST;
        });
    });
    battleView()->refillTeam();
    battleView()->controls().heads()[0]->use(battle::BattleHeroIcon::Ultimate);
    player.waits(3);
    EXPECT_TRUE(battleView()->isFighting());
}

TEST(Fights, KeepAllUnitsOnTheScreen)
{
    Player player({.level = 60});
    player.opens(BATTLE_VIEW, testFight(player)).waitsFor([] { return battleView()->isFighting(); });
    battleView()->changeAuto();
    auto& field = battleView()->field();
    float outside = -1000;
    for (int frame = 0; frame < 30 * 30 && battleView()->isFighting(); frame++) {
        player.step(1 / 30.);
        for (auto& [rid, role] : field.getAllRoles())
            if (auto unit = role->unit(); !field.ignoresCameraLimits && !unit->Died()) {
                float aside = std::abs(field.getStartPosition(unit->side, unit->place).x - field.focus().x);
                outside = std::max(outside, aside * field.focusScale() - field.center().x);
            }
    }
    EXPECT_LT(outside, -50);
}

TEST(Fights, OfTheCampaignPayOnceAndCanBeReplayed)
{
    Player player;
    EndListener ending;
    auto gold = player.owns(ITEM_GOLD_ENTRY);
    player.fights().waitsFor([&] { return ending.end.has_value(); }, 400).waits(4);
    auto won = *ending.end;
    EXPECT_TRUE(won.isWin());
    EXPECT_NE(won.names[1], "") << "shared reports name the enemies";
    EXPECT_GT(player.owns(ITEM_GOLD_ENTRY), gold);

    ending.end.reset();
    auto& world = player.server->state;
    for (int64_t report : world.keys<save::FightReport>()) // other players have fought many times meanwhile
        world.remove<save::FightReport>(report);
    player.taps("再看一次").waitsFor([&] { return ending.end.has_value(); }, 400);
    EXPECT_EQ(lastWave(*ending.end), lastWave(won));
    auto paid = player.owns(ITEM_GOLD_ENTRY);
    player.waits(4).taps("繼續").waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), LEVEL_VIEW.name);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), paid);
}

/// On a slow connection the player changes the line-up before the fight opens.
TEST(Fights, AreFoughtByTheTeamThatHasBegunThem)
{
    constexpr int64_t STAGE = 14030;
    Player player({.level = 60, .prepare = server::passAllStages});
    setTeam(player, {3011});
    player.server->delay(1);
    player.fights(STAGE).waits(.3);
    setTeam(player, OUR_HEROES);
    EndListener ending;
    player.waitsFor([&] { return ending.end.has_value(); }, 400);
    EXPECT_EQ(battleView()->model().results().back().tick(), ending.end->fightResults.back().tick());
}

/// The fight on the first bridge is won although everybody falls.
TEST(Fights, OnTheBridgeAreAlsoWonInReplays)
{
    Player player({.prepare = server::passAllStages});
    EndListener ending;
    player.fights(BRIDGE).waitsFor([&] { return ending.end.has_value(); }, 400).waits(4);
    ASSERT_TRUE(std::exchange(ending.end, {})->isWin());
    player.taps("再看一次").waitsFor([&] { return ending.end.has_value(); }, 400);
    EXPECT_TRUE(ending.end->isWin());
}

TEST(Fights, AreReproducibleFromRecordedCommands)
{
    Player player;
    auto fight = server::fightAgainst(player.role(), FIGHT_TYPE_LEVEL, LINEUP_TYPE_MAIN,
                                      {app.configUtils->getStageInfoByEntry(BRIDGE)->group(0)});
    server::Results commands;
    auto& command = *commands.Add()->add_commands();
    command.set_guid(1);
    command.set_spell(1);
    command.set_flag(logic::OP_FLAG_MODE);
    command.set_mode(logic::MODE_GLOBAL_AUTO);
    auto fought = server::recomputeFight(fight, commands);
    ASSERT_EQ(fought.size(), 1);
    EXPECT_NE(fought[0].tick(), server::computeFight(fight)[0].tick());
    EXPECT_EQ(server::recomputeFight(fight, fought)[0].SerializeAsString(), fought[0].SerializeAsString());
}

TEST(Fights, AcceptCommandsOnlyForTheOwnTeam)
{
    Player player({.level = 60});
    auto stages = tables().getTable<table::StageInfo>();
    auto fight =
        server::fightAgainst(player.role(), FIGHT_TYPE_LEVEL, LINEUP_TYPE_MAIN, {stages[stages.size() / 4].group(0)});
    for (auto environment : {logic::FIGHT_ENV_PVE, logic::FIGHT_ENV_PVP}) {
        fight.mutable_options(0)->set_fight_env(environment);
        auto fought = server::computeFight(fight);
        server::Results claimed;
        for (int team : {1, 2}) { // one of the two is the enemies' team
            auto& wait = *(claimed.empty() ? claimed.Add() : &claimed[0])->add_commands();
            wait.set_guid(team);
            wait.set_spell(team);
            wait.set_flag(logic::OP_FLAG_MODE);
            wait.set_mode(logic::MODE_GLOBAL_MANUAL);
        }
        auto commands = server::recomputeFight(fight, claimed);
        EXPECT_EQ(commands[0].commands_size(), 1);
        EXPECT_EQ(commands[0].tick(), fought[0].tick());
    }
}

TEST(Fights, AllowTutorialCommandsOnlyInTheFirstChapter)
{
    Player player;
    auto acceptsLesson = [&](int64_t stage) {
        auto fight = server::fightAgainst(player.role(), FIGHT_TYPE_LEVEL, LINEUP_TYPE_MAIN,
                                          {app.configUtils->getStageInfoByEntry(stage)->group(0)});
        server::Results claimed;
        auto& lesson = *claimed.Add()->add_commands();
        constexpr int TUTORIAL = 3; // the first flag that the engine doesn't know
        lesson.set_flag(TUTORIAL);
        lesson.set_mode(static_cast<int>(TutorialCommand::HoldStrikes));
        return server::recomputeFight(fight, claimed)[0].tick() != server::computeFight(fight)[0].tick();
    };
    EXPECT_TRUE(acceptsLesson(10030));
    EXPECT_FALSE(acceptsLesson(11010));
}

/// A recorded fight leads back to the screen that opened it.
TEST(Fights, ReturnToTheScreenThatOpenedThem)
{
    Player player({.level = 40});
    auto& other = player.server->bots.all()[3]->info();
    app.chatModel->requestOtherInfo(other.id(), other.district(), {.back = RANKING_VIEW});
    app.chatModel->requestPK(other.guid());
    player.waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; }).waits(4);
    player.tapsPicture("fight_btn_text_pass.png").waits(3).taps("繼續").waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), RANKING_VIEW.name);
}

TEST(Fights, EndWhenTheServerDoesNotReply)
{
    Player player;
    int cancelled = 0;
    struct Listener : vz::Owner
    {
    } listener;
    listener.listen(app.events, FIGHT_CANCEL, [&] { cancelled++; });
    player.fights().waits(5);
    player.server->delay(1000);
    player.waitsFor([&] { return cancelled > 0; }, 400);
    player.waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), LEVEL_VIEW.name);
    EXPECT_EQ(cancelled, 1);
}

/// The request with the result was sent twice, and the server refused the second one. The replay must still be offered.
TEST(Fights, KeepTheirResultAfterARefusedRepetition)
{
    Player player;
    player.fights().waitsFor([&] { return player.sees("繼續"); }, 400).waits(4);
    msg::MessageHead head;
    head.set_status(proto::NOT_FOUND);
    app.sockets->events.dispatch(EVENT_DATA_ERROR, {SOCKET_GAME, head, msg::StageCompletedRes::default_instance(), {}});
    player.waits(1).taps("再看一次"); // throws if the result is gone
}

TEST(Fights, CenterTheLandmarkOfTheBackground)
{
    struct Case
    {
        int64_t ground;
        float landmark; // position as part of the pictures' width; 0: at 490
    };
    constexpr Case CITY_GATE{100001, .5f}, IRON_VALLEY{100105, 0};
    Player player({.signsIn = false});
    auto usual = vz::Stage::get().size;
    for (auto& [id, landmark] : {CITY_GATE, IRON_VALLEY}) {
        std::set<float> moving; // distances of effects from the middle, such as wheels beside the landmark
        for (float width : {960.f, usual.w, 1560.f}) {
            SCOPED_TRACE(fmt::format("{} {}", id, width));
            vz::Stage::get().size.w = width;
            auto ground = vz::make<battle::BattleBGMultiLayer>(battle::BackgroundOptions{.id = id});
            std::set<float> now;
            for (auto& layer : ground->children()) {
                float left = width, right = 0, nearest = width;
                for (auto& copy : layer->children()) {
                    if (dynamic_cast<vz::Effect*>(copy.get())) {
                        now.insert(copy->onScreen({0, 0}).x - width / 2);
                        continue;
                    }
                    float from = copy->onScreen({0, 0}).x, to = copy->onScreen({copy->size.w, 0}).x;
                    left = std::min({left, from, to});
                    right = std::max({right, from, to});
                    float stands = landmark > 0 ? landmark * copy->size.w : 490;
                    nearest = std::min(nearest, std::abs(copy->onScreen({stands, 0}).x - width / 2));
                }
                EXPECT_LE(left, 0);
                EXPECT_GE(right, width);
                constexpr int GROUND = 3;
                EXPECT_TRUE(layer->z == GROUND || nearest < 5) << nearest;
            }
            EXPECT_FALSE(now.empty());
            EXPECT_EQ(now, moving.empty() ? now : moving);
            moving = now;
        }
    }
    vz::Stage::get().size = usual;
}

TEST(Fights, CanBeReadFromLenientJson)
{
    auto fight = readFight(R"({"attacker": {"team_info": {"refer": "7", "level": {}, "units": [{"name": ""}, 5]}},
                               "defender": [], "option": {"revision": "12", "commands": {}, "except_units": ["x"]}})");
    ASSERT_TRUE(fight);
    EXPECT_EQ(fight->attackers(0).team_info().refer(), 7);
    EXPECT_EQ(fight->options(0).revision(), 12);
}
