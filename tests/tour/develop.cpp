/*
 * Opens the developer's tools, a test fight and the older result screen. Most stops here need no
 * player options; only the last prepares strong heroes, as it has to play a fight to its end.
 */
#include "../team_fight.h"
#include "Stop.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/login.h"
#include "app/views/result/older.h"
#include "vz/Stage.h"
#include "vz/Storage.h"

static const Stop settings{"develop_settings", [](Player& player) { player.opensPanel(SETTING_DIALOG); }};
static const Stop tools{"develop_tools", [](Player& player) { player.opensPanel(DEV_TOOLS_DIALOG); }};
static const Stop fight{
    "develop_fight", [](Player& player) {
        // Both settings are stored before the battle view opens, so that they apply from its
        // start.
        vz::Storage::get().setItem("GM", true);
        vz::Storage::get().setItem("EDITOR_STORY", false); // it would be shown before the fight
        player.opens(BATTLE_VIEW, testFight(player)).waits(9).tapsPicture("fight_btn_text_rec1.png");
        vz::Stage::get().tap({330, 230});
        player.waits(.5);
    }};
static const Stop older{"develop_older", [](Player& player) { player.opensPanel(DEV_TOOLS_DIALOG).taps("從前"); }};

/// The older result screen of a fight.
static const Stop won{"result_older",
                      {.level = 30,
                       .prepare =
                           [](server::Player& role) {
                               for (int64_t hero : role.info().units())
                                   if (auto owned = hero ? role.changeHero(hero) : nullptr)
                                       owned->set_level(100), owned->set_grade(10);
                           }},
                      [](Player& player) {
                          // Has to be called before the fight, because the result panel opens at
                          // its end.
                          result::useOlderPanelNext();
                          player.fights().waits(4);
                          // Looks for the skip button in up to 12 rounds of 5, so at most 60, and
                          // stops early once the continue button is there. Both branches yield the
                          // same player, so the wait follows either way.
                          for (int i = 0; i < 12 && !player.sees("繼續"); i++)
                              (player.sees("跳過") ? player.taps("跳過") : player).waits(5);
                          player.waits(2);
                      }};
