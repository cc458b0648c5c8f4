#include "app/manager/screens/tournament.h"
#include "../copyBotHeroes.h"
#include "../tournament_day.h"
#include "Stop.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/models/home/Door.h"
#include "app/models/tournament/MeleeModel.h"
#include "server/tournament.h"

using namespace tournament;

static const Player::Options OPTIONS{
    .has = {{ITEM_DIAMOND_ENTRY, 12480}, {ITEM_GOLD_ENTRY, 5000000}}, .level = 57, .prepare = copyBotHeroes};

/// Opens the tournament at this time, after signing up for it by forming a team.
static Player& openTournament(Player& player, Time time, bool joins = true)
{
    advanceTo(player, SIGN_UP_OPENS);
    Door::open(FUNCTION_MELEE);
    player.waits(2);
    if (joins)
        player.taps("隊伍").waits(4).goesBack().waits(2);
    if (time != SIGN_UP_OPENS)
        advanceTo(player, time);
    return player.waits(2);
}

/// Opens the playoff at this time, with the player among the entrants.
static Player& openPlayoff(Player& player, Time time)
{
    openTournament(player, PLAYOFF_IS_DRAWN);
    auto& now = server::changeTournament(*player.server);
    int64_t self = player.role().info().id();
    auto& entrant = *server::entrantOf(now, self);
    if (!entrant.seed()) { // replaces another player
        auto& match = *now.mutable_playoff(0);
        entrant.set_seed(1);
        match.set_player1(self);
    }
    if (time != PLAYOFF_IS_DRAWN)
        advanceTo(player, time);
    player.goesBack().waits(1);
    Door::open(FUNCTION_MELEE);
    return player.waits(3);
}

static const Stop signUp{"melee", OPTIONS,
                         [](Player& player) { openTournament(player, SIGN_UP_OPENS, /*joins=*/false); }};
static const Stop signedUp{"melee_joined", OPTIONS, [](Player& player) { openTournament(player, SIGN_UP_OPENS); }};
static const Stop lineup{"melee_lineup", OPTIONS, [](Player& player) {
                             openTournament(player, SIGN_UP_OPENS, /*joins=*/false).taps("隊伍").waits(4);
                         }};
static const Stop second{
    "melee_lineup_b", OPTIONS, [](Player& player) {
        openTournament(player, SIGN_UP_OPENS, /*joins=*/false).taps("隊伍").waits(4).taps("乙隊").waits(3);
    }};
static const Stop rules{"melee_rules", OPTIONS, [](Player& player) {
                            openTournament(player, SIGN_UP_OPENS, /*joins=*/false).taps("規則").waits(1);
                        }};
static const Stop prizes{"melee_prizes", OPTIONS, [](Player& player) {
                             openTournament(player, SIGN_UP_OPENS, /*joins=*/false).taps("獎勵").waits(1);
                         }};
static const Stop group{"melee_group", OPTIONS, [](Player& player) { openTournament(player, GROUPS_BEGIN); }};
static const Stop schedule{"melee_group_list", OPTIONS,
                           [](Player& player) { openTournament(player, GROUPS_BEGIN).taps("賽程").waits(1); }};
static const Stop score{"melee_score", OPTIONS, [](Player& player) {
                            openTournament(player, GROUPS_BEGIN).tapsPicture("ui/func_stats").waits(1);
                        }};
static const Stop report{
    "melee_report", OPTIONS, [](Player& player) {
        openTournament(player, GROUPS_BEGIN).taps("賽程").waits(1).tapsPicture("ui/func_replay").waits(2);
    }};
static const Stop playoff{"melee_playoff", OPTIONS, [](Player& player) { openPlayoff(player, PLAYOFF_IS_DRAWN); }};
static const Stop middle{"melee_playoff_on", OPTIONS, [](Player& player) { openPlayoff(player, PLAYOFF_BEGINS); }};
static const Stop bet{"melee_bet", OPTIONS,
                      [](Player& player) { openPlayoff(player, PLAYOFF_IS_DRAWN).taps("下注").waits(1); }};
static const Stop bets{"melee_bets", OPTIONS, [](Player& player) {
                           openPlayoff(player, PLAYOFF_IS_DRAWN);
                           for (int64_t screen : {0, 1}) {
                               app.meleeModel->requestChipIn(0, screen, app.meleeModel->match(0, screen)->player1());
                               player.waits(1);
                           }
                           advanceTo(player, PLAYOFF_BEGINS).taps("我的注單").waits(2);
                       }};
static const Stop cheer{"melee_cheer", OPTIONS,
                        [](Player& player) { openPlayoff(player, PLAYOFF_IS_DRAWN).taps("鼓舞士氣").waits(1); }};
static const Stop places{"melee_places", OPTIONS,
                         [](Player& player) { openPlayoff(player, FINAL_IS_NEAR).taps("排名").waits(1); }};
static const Stop groups{"melee_group_review", OPTIONS,
                         [](Player& player) { openPlayoff(player, PLAYOFF_BEGINS).taps("小組回顧").waits(1); }};
static const Stop final{"melee_final", OPTIONS, [](Player& player) { openPlayoff(player, FINAL_IS_NEAR); }};
static const Stop finalReport{"melee_final_report", OPTIONS,
                              [](Player& player) { openPlayoff(player, FINAL_BEGINS).taps("戰況").waits(2); }};
static Player& openAfterFinal(Player& player)
{
    openPlayoff(player, FINAL_BEGINS);
    player.server->setTime(endTime(server::tournamentOf(*player.server).day()));
    return player.waits(3);
}
static const Stop champion{"melee_champion", OPTIONS, [](Player& player) { openAfterFinal(player); }};
static const Stop way{"melee_champion_way", OPTIONS,
                      [](Player& player) { openAfterFinal(player).taps("淘汰賽").waits(1); }};
static const Stop review{"melee_review", OPTIONS, [](Player& player) {
                             advanceTo(openAfterFinal(player), SIGN_UP_OPENS);
                             Door::open(FUNCTION_MELEE);
                             player.waits(2).taps("上屆回顧").waits(2);
                         }};
static const Stop result{"melee_result", OPTIONS, [](Player& player) {
                             openPlayoff(player, FINAL_BEGINS).taps("戰況").waits(2).taps("播放");
                             player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3);
                         }};
