/*
 * Pictures the line-up editor and the panels that open from it: the order of ultimates, the team
 * spells and the damage of the ultimates. Most stops start from openLineup, which sets up the
 * heroes on the server and then opens the screen, and they go on by tapping labels or pictures.
 * The best line-ups are a panel of their own and need no team.
 */
#include "app/manager/screens/lineup.h"
#include "../team_fight.h"
#include "Stop.h"
#include "vz/Stage.h"

/// Opens the line-up with six heroes.
static void openLineup(Player& player)
{
    setTeam(player, {3011, 2091, 4201, 3021, 1031, 3131});
    // The units in the player's info are overwritten with those of the main line-up, so both name
    // the same heroes in the same order. This has to happen before the screen opens below.
    player.changes([](server::Player& role) {
        *role.changeInfo().mutable_units() = server::lineupOf(role, LINEUP_TYPE_MAIN).units();
    });
    player.opens(LINE_VIEW, {}).waits(2);
}

static const Stop editor{"lineup", {.level = 40}, openLineup};
static const Stop order{"lineup_order", {.level = 40}, [](Player& player) {
                            openLineup(player);
                            player.taps("奧義").waits(1);
                        }};
static const Stop held{"lineup_tip", {.level = 40}, [](Player& player) {
                           openLineup(player);
                           // A tap would end at once, so the touch is held for .8 before it is
                           // released at the same point. The picture is taken .5 after the
                           // release.
                           vz::Stage::get().touch(vz::Touch::Began, {560, 90});
                           player.waits(.8);
                           vz::Stage::get().touch(vz::Touch::Ended, {560, 90});
                           player.waits(.5);
                       }};
static const Stop newSpell{"team_spells_new", {.level = 40}, [](Player& player) {
                               openLineup(player);
                               player.tapsPicture("ui/func_spell").waits(1);
                           }};
// The player owns 500 of item 31 here, unlike in the stops around it.
static const Stop spells{"team_spells", {.has = {{31, 500}}, .level = 40}, [](Player& player) {
                             openLineup(player);
                             player.tapsPicture("ui/func_spell").waits(1).taps("免費升級").waits(4);
                         }};
static const Stop allSpells{
    "team_spells_all", {.level = 40}, [](Player& player) {
        openLineup(player);
        player.tapsPicture("ui/func_spell").waits(1).taps("免費升級").waits(4).taps("總覽").waits(1);
    }};
static const Stop lockedSpell{"team_spells_locked", {.level = 40}, [](Player& player) {
                                  openLineup(player);
                                  player.tapsPicture("ui/func_spell").waits(1).taps("放天燈").waits(1);
                              }};
static const Stop best{"best_lines", {.level = 40}, [](Player& player) { player.opensPanel(BEST_LINE_VIEW).waits(3); }};
static const Stop damage{"ultimate_damage", {.level = 40}, [](Player& player) {
                             openLineup(player);
                             player.taps("奧義").waits(1).taps("團隊奧義傷害");
                         }};
