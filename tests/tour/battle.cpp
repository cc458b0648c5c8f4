#include "Stop.h"
#include "app/manager/constants/fights.h"
#include "app/manager/screens.h"
#include "app/models/logic/constants.h"
#include "server/fights.h"
#include "server/lineups.h"
#include "vz/Stage.h"

/// A team of these heroes, as the player would have them.
static msg::FightTeamArg teamOf(Player& player, const std::vector<int64_t>& heroes)
{
    player.changes([&](server::Player& role) {
        auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
        units.Clear();
        for (int64_t entry : heroes) {
            auto& hero = role.hero(entry) ? *role.hero(entry) : role.addHero(entry);
            hero.set_level(60);
            hero.set_grade(6);
            units.Add(entry);
        }
    });
    msg::FightTeamArg team;
    *team.mutable_team_info() = server::teamOf(player.role(), LINEUP_TYPE_MAIN);
    team.mutable_team_info()->set_source(logic::TEAM_SOURCE_SPECIFY);
    return team;
}

static FightParamPtr duel(Player& player)
{
    auto param = std::make_shared<FightParam>();
    param->fight_arg = server::fightAgainst(player.role(), FIGHT_TYPE_TEST, LINEUP_TYPE_MAIN, {});
    *param->fight_arg.add_defenders() = teamOf(player, {3161, 2071, 3051, 3201, 4201, 3101});
    *param->fight_arg.mutable_attackers(0) = teamOf(player, {3011, 1031, 2091, 3021, 4011, 3131});
    param->fight_arg.mutable_defenders(0)->mutable_team_info()->set_name("赤焰魔軍");
    param->stage_entry = ARENA_STAGE_ENTRY;
    return param;
}

static const Stop fight{"battle", [](Player& player) { player.opens(BATTLE_VIEW, duel(player)).waits(12); }};

static const Stop ultimate{"battle_ultimate", [](Player& player) {
                               player.opens(BATTLE_VIEW, duel(player)).waits(6);
                               player.tapsPicture("fight_btn_text_manual.png").tapsPicture("word/ultimate").waits(1.5);
                           }};

static const Stop won{"battle_won", [](Player& player) {
                          player.opens(BATTLE_VIEW, duel(player)).waits(8);
                          player.tapsPicture("fight_btn_text_pass.png").waits(10);
                      }};

/// As everybody begins.
static const Stop campaign{"battle_campaign", {.name = "新人"}, [](Player& player) { player.taps("挑戰").waits(7); }};

static void winFirstStage(Player& player)
{
    player.taps("挑戰").waitsFor([&] { return player.sees("繼續"); }, 240).waits(4);
}
static const Stop campaignWon{"battle_campaign_won", {.name = "新人"}, winFirstStage};

static const Stop statistics{"battle_statistics", [](Player& player) {
                                 player.opens(BATTLE_VIEW, duel(player)).waits(20);
                                 player.tapsPicture("fight_btn_text_pass.png").waits(10).taps("詳情").waits(1);
                             }};

/// The very first minutes, tapped through like somebody who wants to play.
static void learn(Player& player, const std::function<bool()>& moment)
{
    for (int i = 0; i < 200 && !moment(); i++) {
        player.waits(1);
        for (float x = 196; x < 900; x += 128)
            vz::Stage::get().tap({x, 80});
    }
}
static const Stop lesson{"guide_lesson", {.name = "新人", .learns = true}, [](Player& player) {
                             learn(player, [&] { return player.sees("頭像發光了"); });
                         }};
static const Stop town{"guide_town", {.name = "新人", .learns = true}, [](Player& player) {
                           learn(player, [] { return app.scene->getTopViewName() == HOME_VIEW.name; });
                           player.waits(2);
                       }};
