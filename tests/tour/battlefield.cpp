#include "app/manager/screens/battlefield.h"
#include "../field.h"
#include "Stop.h"
#include "vz/Stage.h"

static const Player::Options CAPTAIN{.level = 57, .prepare = practised};

static Player& onTheField(Player& player)
{
    player.opens(LEGEND_VIEW).taps("開始配對");
    return player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; });
}

static const Stop match{"battlefield_match", CAPTAIN,
                        [](Player& player) { player.opens(LEGEND_VIEW).taps("開始配對").waits(2); }};
static const Stop field{"battlefield", CAPTAIN, [](Player& player) { onTheField(player).waits(9); }};
/// Among the others, where heads, buffs and the last fight show.
static const Stop among{"battlefield_among", CAPTAIN, [](Player& player) {
                            onTheField(player).waits(4);
                            auto at = vz::Vec2{120, 114};
                            vz::Stage::get().touch(vz::Touch::Began, at);
                            vz::Stage::get().touch(vz::Touch::Moved, at + vz::Vec2{60, 0});
                            player.waits(5.7);
                            vz::Stage::get().touch(vz::Touch::Ended, at);
                            player.waits(.3);
                            vz::Vec2 gate{vz::Stage::get().center().x, 474}; // to the road in the middle
                            vz::Stage::get().touch(vz::Touch::Began, gate);
                            vz::Stage::get().touch(vz::Touch::Ended, gate);
                            player.waits(1);
                        }};
