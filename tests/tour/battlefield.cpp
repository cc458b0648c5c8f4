/*
 * Takes a level 57 player through matching and onto the battlefield; the two stops past matching
 * share enterBattlefield, while the first ends during the matching itself.
 */
#include "app/manager/screens/battlefield.h"
#include "../copyBotHeroes.h"
#include "Stop.h"
#include "vz/Stage.h"

static const Player::Options OPTIONS{.level = 57, .prepare = copyBotHeroes};

static Player& enterBattlefield(Player& player)
{
    player.opens(LEGEND_VIEW).taps("開始配對");
    // Waits on the name of the top view rather than for a set time, so the waits of the callers
    // start counting only once the battlefield is open.
    return player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; });
}

static const Stop match{"battlefield_match", OPTIONS,
                        [](Player& player) { player.opens(LEGEND_VIEW).taps("開始配對").waits(2); }};
static const Stop field{"battlefield", OPTIONS, [](Player& player) { enterBattlefield(player).waits(9); }};
/// Moves between the other armies, so that heads, buffs and the last fight are visible.
static const Stop among{"battlefield_among", OPTIONS, [](Player& player) {
                            enterBattlefield(player).waits(4);
                            auto at = vz::Vec2{120, 114};
                            vz::Stage::get().touch(vz::Touch::Began, at);
                            // The finger goes from (120, 114) to (180, 114) and stays down for
                            // 5.7, which holds the drag to the right. It has to be lifted before
                            // the gate is touched.
                            vz::Stage::get().touch(vz::Touch::Moved, at + vz::Vec2{60, 0});
                            player.waits(5.7);
                            vz::Stage::get().touch(vz::Touch::Ended, at);
                            player.waits(.3);
                            vz::Vec2 gate{vz::Stage::get().center().x, 474}; // leads to the middle road
                            vz::Stage::get().touch(vz::Touch::Began, gate);
                            vz::Stage::get().touch(vz::Touch::Ended, gate);
                            player.waits(1);
                        }};
