#pragma once
#include "player.h"
#include "screen.h"
#include "vz/Stage.h"

/// Taps a button twice, with a pause in between, while replies are late by so many seconds. Returns where it was.
inline vz::Vec2 tapTwice(Player& player, std::string_view title, double late, double pause)
{
    auto& button = *screen::topmost(screen::shows(title));
    auto at = button.onScreen(button.center());
    player.server->delay(late);
    vz::Stage::get().tap(at);
    player.waits(pause);
    vz::Stage::get().tap(at);
    player.waits(2);
    return at;
}
