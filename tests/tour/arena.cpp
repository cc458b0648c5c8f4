#include "../duel.h"
#include "../field.h"
#include "Stop.h"
#include "app/manager/events/ladder.h"
#include "app/manager/screens/ladder.h"
#include "app/models/arena/ArenaModel.h"
#include "app/models/home/Door.h"

static void enters(Player& player)
{
    jumpTo("jumpToArena");
    player.waits(2);
}

static const Player::Options FIGHTER{.has = {{3, 5000}}, .level = 40};

static const Stop arena{"arena", FIGHTER, enters};
static const Stop buying{"arena_buy", FIGHTER, [](Player& player) {
                             enters(player);
                             app.arenaModel->addChallengeNumBtnCall();
                             player.waits(1);
                         }};
static const Stop rules{"arena_rules", FIGHTER, [](Player& player) {
                            enters(player);
                            player.taps("?").waits(1);
                        }};
static const Stop ranks{"arena_ranks", FIGHTER, [](Player& player) {
                            enters(player);
                            player.taps("獎勵").waits(1.5);
                        }};
static const Stop fight{"arena_fight", FIGHTER, [](Player& player) {
                            enters(player);
                            player.taps("挑戰").waits(6);
                        }};
static const Stop won{"arena_won", FIGHTER, [](Player& player) {
                          teamOf(player, {4011, 3021, 1031, 3131, 2091});
                          enters(player);
                          player.taps("挑戰").waits(3).tapsPicture("fight_btn_text_pass.png").waits(4);
                      }};
static const Stop score{"arena_score", FIGHTER, [](Player& player) {
                            enters(player);
                            player.taps("積分").waits(1.5);
                        }};
static const Stop reports{
    "arena_reports", FIGHTER, [](Player& player) {
        enters(player);
        player.taps("挑戰").waits(3).tapsPicture("fight_btn_text_pass.png").waits(3).taps("繼續").waits(3);
        player.tapsPicture("ui/func_replay").waits(1);
    }};
static const Stop sweep{
    "arena_sweep",
    {.has = {{3, 5000}}, .level = 40, .prepare = [](server::Player& role) { role.changeInfo().set_vip(8); }},
    [](Player& player) {
        teamOf(player, OURS);
        enters(player);
        player.taps("挑戰").waits(3).tapsPicture("fight_btn_text_pass.png").waits(3);
        player.taps("繼續").waits(3).taps("連打").waits(1.5);
    }};
static const Stop ladder{"ladder", FIGHTER, [](Player& player) { player.opens(LADDER_PVP_VIEW).waits(1); }};
static const Stop ladderRanking{"ladder_ranking", FIGHTER, [](Player& player) {
                                    player.opens(LADDER_PVP_VIEW).tapsPicture("ui/func_rank").waits(1);
                                    player.taps("賽季獎勵").waits(1);
                                }};
static const Stop places{"ladder_places", FIGHTER, [](Player& player) {
                             for (int day = 0; day < 3; day++) { // the season begins on one of them
                                 player.server->setTime(player.server->now() + 86400);
                                 player.waits(14).taps("確定").waits(2);
                             }
                             player.opens(LADDER_PVP_VIEW).tapsPicture("ui/func_rank").waits(1);
                         }};
static const Stop grades{"ladder_grades", FIGHTER,
                         [](Player& player) { player.opens(LADDER_PVP_VIEW).taps("段位").waits(1); }};

/// On a Tuesday evening, when there are fights.
static Player& seeks(Player& player)
{
    constexpr int64_t TUESDAY = 2;
    int64_t day = vz::startOfDay(player.server->now()) + 36 * vz::HOUR;
    while (vz::localDate(day).week != TUESDAY)
        day += 24 * vz::HOUR;
    comesTo(player, vz::startOfDay(day) + 20 * vz::HOUR + vz::HOUR / 2);
    return player.opens(LADDER_PVP_VIEW).waits(1);
}
static const Stop open{"ladder_open", FIGHTER, [](Player& player) { seeks(player); }};
static const Stop seeking{"ladder_seeking", FIGHTER, [](Player& player) { seeks(player).taps("開始").waits(1.5); }};
static const Stop found{"ladder_found", FIGHTER, [](Player& player) {
                            seeks(player).taps("開始").waits(1);
                            player.waitsFor([&] { return !player.sees("正在找對手"); }).waits(1);
                        }};
static const Stop lost{"ladder_lost", FIGHTER, [](Player& player) {
                           seeks(player).taps("開始").waits(8);
                           player.tapsPicture("fight_btn_text_surrender.png").taps("確定").waits(4);
                       }};
static const Stop fought{"ladder_battles", FIGHTER, [](Player& player) {
                             lost.way(player);
                             player.taps("確定").waits(3);
                         }};
static const Stop battles{"ladder_all_battles", FIGHTER, [](Player& player) {
                              fought.way(player);
                              player.taps("全部").waits(1);
                          }};
static const Stop card{"arena_card", FIGHTER, [](Player& player) {
                           enters(player);
                           player.taps("排名：1").waits(2);
                       }};
