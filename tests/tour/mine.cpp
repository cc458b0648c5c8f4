/*
 * Pictures the mine's map, its points in different hands, the ranking, the reports and a fight.
 * All stops go through openMine, which visits the mine once to learn the ids of its points,
 * leaves, rewrites the points on the server and opens it again. The place given to openMine
 * decides which point is shown.
 */
#include "app/manager/screens/mine.h"
#include "../advance_time.h"
#include "../copyBotHeroes.h"
#include "Stop.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/models/mine/MineModel.h"
#include "save/mine.pb.h"

static const Player::Options OPTIONS{.has = {{ITEM_DIAMOND_ENTRY, 12480}}, .level = 57, .prepare = copyBotHeroes};

/// Opens the mine, where the player holds point 4 and has just won point 6, counted from 0; and one of these points.
static Player& openMine(Player& player, int64_t place = 0)
{
    // The first visit fills the model with the room's minerals. They are copied, as the ids are
    // still needed after the screen is closed, and there must be at least nine.
    advanceToNoon(player).opens(MINE_VIEW, 0).waits(2);
    auto minerals = app.mineModel->roomData().minerals();
    // The points are changed while the mine is closed, so the second opening shows the new state.
    // The mining line-up gets the main line-up's heroes, because point 4 is held with it.
    player.goesBack().waits(1).changes([&](server::Player& role) {
        *server::lineupOf(role, LINEUP_MINING_A).mutable_units() = server::lineupOf(role, LINEUP_TYPE_MAIN).units();
        auto& points = *role.server.state.change<save::Mines>().mutable_points();
        auto& held = points[minerals[4].mineral_id()];
        held.set_holder(role.info().id());
        held.set_lineup(LINEUP_MINING_A);
        held.set_since(role.server.now() - 5000);
        auto& won = points[minerals[6].mineral_id()];
        // Removes any earlier holder, so that only the winner and the time limit of 500 are set.
        won.Clear();
        won.set_winner(role.info().id());
        won.set_until(role.server.now() + 500);
        // Point 7 belongs to the bot that matches the player best.
        auto& other = points[minerals[7].mineral_id()];
        other.set_holder(role.server.bots.bestMatches(role, 1)[0]->info().id());
        other.set_since(role.server.now() - 600);
        other.set_until(role.server.now() + 400);
        // Without a record, point 8 has no holder among the players.
        points.erase(minerals[8].mineral_id());
    });
    // Place 0 stands for the map alone, so point 0 can't be chosen here.
    return player.opens(MINE_VIEW, place ? minerals[static_cast<int>(place)].mineral_id() : 0).waits(3);
}

static const Stop map{"mine", OPTIONS, [](Player& player) { openMine(player).waits(1.7); }};
static const Stop guards{"mine_point", OPTIONS, [](Player& player) { openMine(player, 8).waits(1); }};
static const Stop enemy{"mine_enemy", OPTIONS, [](Player& player) { openMine(player, 7).waits(1); }};
static const Stop own{"mine_own", OPTIONS, [](Player& player) { openMine(player, 4).waits(1); }};
static const Stop won{"mine_won", OPTIONS, [](Player& player) { openMine(player, 6).waits(1); }};
static const Stop line{"mine_lineup", OPTIONS, [](Player& player) { openMine(player, 6).taps("駐守").waits(4); }};
static const Stop rank{"mine_rank", OPTIONS, [](Player& player) { openMine(player).taps("排行榜").waits(2); }};
static const Stop reports{"reports_mine", OPTIONS, [](Player& player) {
                              openMine(player).goesBack().waits(1);
                              // The bots act for nine hours, 32400 seconds, while the mine is
                              // closed, and the reports are read after it is opened again.
                              player.server->bots.catchUp(player.server->now() + 9 * 3600);
                              player.opens(MINE_VIEW, 0).waits(2).taps("戰報").waits(2);
                          }};
static const Stop result{"mine_result", OPTIONS, [](Player& player) {
                             // The fight is played through until 繼續 appears.
                             openMine(player, 8).taps("挑戰").waitsFor([&] { return player.sees("繼續"); }, 600);
                             player.waits(4);
                         }};
