/*
 * Shows the arena and the ladder, from their plain screens to fights, rankings and reports. Most
 * stops share the same options and reach their screen through openArena or openLadderAtFightTime,
 * then tap on by the texts and pictures a player would see. Some need a history first: a finished
 * fight, a new season or a lost ladder match, which they play through before the last tap. The
 * ladder's stops build on each other by calling an earlier stop's open function.
 */
#include "../advance_time.h"
#include "../team_fight.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/ladder.h"
#include "app/manager/screens/ladder.h"
#include "app/models/arena/ArenaModel.h"
#include "app/models/home/Door.h"

static void openArena(Player& player)
{
    // The jump isn't given the player and acts on the running game, so the wait goes through the
    // player afterwards.
    jumpTo("jumpToArena");
    player.waits(2);
}

static const Player::Options OPTIONS{.has = {{ITEM_DIAMOND_ENTRY, 5000}}, .level = 40};

static const Stop arena{"arena", OPTIONS, openArena};
static const Stop buying{"arena_buy", OPTIONS, [](Player& player) {
                             openArena(player);
                             // Calls the model directly, as the screen's button for more
                             // challenges isn't tapped here.
                             app.arenaModel->addChallengeNumBtnCall();
                             player.waits(1);
                         }};
static const Stop rules{"arena_rules", OPTIONS, [](Player& player) {
                            openArena(player);
                            player.taps("?").waits(1);
                        }};
static const Stop ranks{"arena_ranks", OPTIONS, [](Player& player) {
                            openArena(player);
                            player.taps("獎勵").waits(1.5);
                        }};
static const Stop fight{"arena_fight", OPTIONS, [](Player& player) {
                            openArena(player);
                            // The fight isn't cut short, so six seconds after the tap it is shown
                            // under way.
                            player.taps("挑戰").waits(6);
                        }};
static const Stop won{"arena_won", OPTIONS, [](Player& player) {
                          // The team is set before the arena opens, so that the challenge is
                          // fought with these five heroes.
                          setTeam(player, {4011, 3021, 1031, 3131, 2091});
                          openArena(player);
                          // The first wait lets the fight start, since the picture tapped next
                          // belongs to the battle screen. The second leaves time for the result.
                          player.taps("挑戰").waits(3).tapsPicture("fight_btn_text_pass.png").waits(4);
                      }};
static const Stop score{"arena_score", OPTIONS, [](Player& player) {
                            openArena(player);
                            player.taps("積分").waits(1.5);
                        }};
static const Stop reports{
    "arena_reports", OPTIONS, [](Player& player) {
        openArena(player);
        // One fight has to be finished and its result closed with 繼續, so that there is a report to
        // list when the replay picture is tapped.
        player.taps("挑戰").waits(3).tapsPicture("fight_btn_text_pass.png").waits(3).taps("繼續").waits(3);
        player.tapsPicture("ui/func_replay").waits(1);
    }};
static const Stop sweep{"arena_sweep",
                        {.has = {{ITEM_DIAMOND_ENTRY, 5000}},
                         .level = 40,
                         .prepare = [](server::Player& role) { role.changeInfo().set_vip(8); }},
                        [](Player& player) {
                            // Fights and closes one challenge as in the reports stop, and only
                            // then taps 連打 back in the arena.
                            setTeam(player, OUR_HEROES);
                            openArena(player);
                            player.taps("挑戰").waits(3).tapsPicture("fight_btn_text_pass.png").waits(3);
                            player.taps("繼續").waits(3).taps("連打").waits(1.5);
                        }};
static const Stop ladder{"ladder", OPTIONS, [](Player& player) { player.opens(LADDER_PVP_VIEW).waits(1); }};
static const Stop ladderRanking{"ladder_ranking", OPTIONS, [](Player& player) {
                                    player.opens(LADDER_PVP_VIEW).tapsPicture("ui/func_rank").waits(1);
                                    player.taps("賽季獎勵").waits(1);
                                }};
static const Stop places{"ladder_places", OPTIONS, [](Player& player) {
                             // Goes forward one day of 86400 seconds at a time instead of three at
                             // once, so that no day is passed over, whichever of them begins the
                             // season.
                             for (int day = 0; day < 3; day++) { // the season begins on one of these days
                                 player.server->setTime(player.server->now() + 86400);
                                 // Gives the game 14 seconds to notice the new day, then closes
                                 // the message, which would otherwise cover the ladder.
                                 player.waits(14).taps("確定").waits(2);
                             }
                             player.opens(LADDER_PVP_VIEW).tapsPicture("ui/func_rank").waits(1);
                         }};
static const Stop grades{"ladder_grades", OPTIONS,
                         [](Player& player) { player.opens(LADDER_PVP_VIEW).taps("段位").waits(1); }};

/// Opens the ladder on a Tuesday evening, when there are fights.
static Player& openLadderAtFightTime(Player& player)
{
    constexpr int64_t TUESDAY = 2;
    // Noon of tomorrow. From noon, steps of 24 hours land on the next date even if the clocks
    // change by an hour in between. On a Monday the first try is already Tuesday; on a Tuesday the
    // search starts at Wednesday and ends a week ahead, so the time never goes backwards.
    int64_t day = vz::startOfDay(player.server->now()) + 36 * vz::HOUR;
    while (vz::localDate(day).week != TUESDAY)
        day += 24 * vz::HOUR;
    // Back to midnight of the day found, then 20 hours and a half: 20:30.
    advanceTo(player, vz::startOfDay(day) + 20 * vz::HOUR + vz::HOUR / 2);
    return player.opens(LADDER_PVP_VIEW).waits(1);
}
static const Stop open{"ladder_open", OPTIONS, [](Player& player) { openLadderAtFightTime(player); }};
static const Stop seeking{"ladder_seeking", OPTIONS,
                          [](Player& player) { openLadderAtFightTime(player).taps("開始").waits(1.5); }};
static const Stop found{"ladder_found", OPTIONS, [](Player& player) {
                            openLadderAtFightTime(player).taps("開始").waits(1);
                            // The wait of one second before this matters: until the text for the
                            // search has appeared, the condition would be true at once.
                            player.waitsFor([&] { return !player.sees("正在找對手"); }).waits(1);
                        }};
static const Stop lost{"ladder_lost", OPTIONS, [](Player& player) {
                           // Eight seconds have to cover both the search and the start of the
                           // fight, because the surrender button exists only in battle.
                           openLadderAtFightTime(player).taps("開始").waits(8);
                           player.tapsPicture("fight_btn_text_surrender.png").taps("確定").waits(4);
                       }};
static const Stop fought{"ladder_battles", OPTIONS, [](Player& player) {
                             // Runs the other stop's steps on this player. Its options aren't
                             // applied, so both stops must use the same ones.
                             lost.open(player);
                             player.taps("確定").waits(3);
                         }};
static const Stop battles{"ladder_all_battles", OPTIONS, [](Player& player) {
                              // Plays the whole chain: lose a fight, close its result, then switch
                              // the list to all battles.
                              fought.open(player);
                              player.taps("全部").waits(1);
                          }};
static const Stop card{"arena_card", OPTIONS, [](Player& player) {
                           openArena(player);
                           player.taps("排名：1").waits(2);
                       }};
