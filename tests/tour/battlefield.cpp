#include "app/manager/screens/battlefield.h"
#include "../field.h"
#include "Stop.h"

static const Player::Options CAPTAIN{.level = 57, .prepare = practised};

static Player& onTheField(Player& player)
{
    player.opens(LEGEND_VIEW).taps("開始配對");
    return player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; });
}

static const Stop match{"battlefield_match", CAPTAIN,
                        [](Player& player) { player.opens(LEGEND_VIEW).taps("開始配對").waits(2); }};
static const Stop field{"battlefield", CAPTAIN, [](Player& player) { onTheField(player).waits(9); }};
static const Stop later{"battlefield_later", CAPTAIN, [](Player& player) { onTheField(player).waits(25); }};
