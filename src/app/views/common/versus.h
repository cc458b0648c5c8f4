#pragma once
#include "app/views/common/Role.h"

/// The two opponents before a fight: the left one in blue light, the right one in red.
namespace versus {

enum class Side { Left, Right };

constexpr vz::Color colorOf(Side side)
{
    return side == Side::Left ? vz::Color(0x9fd0ff) : vz::Color(0xffb0a0);
}

/// Adds the two colours over the background, and the light between them, behind the figures.
void addGround(vz::Node& on, vz::Vec2 middle, float scale = 1);
/// Adds a ring below a figure, and light behind it, which is as large for every figure.
void addStand(vz::Node& on, vz::Vec2 feet, Side side, float ringScale = 1);
/// A figure that faces the other side. With `runsIn` it runs in from its edge of the screen.
Role* addFighter(vz::Node& on, vz::Vec2 feet, Side side, int64_t image, float zoom, bool runsIn = true);
/// Shows the silhouette of a random opponent, instead of the last one.
void showUnknownOpponent(vz::Node& on, float zoom);
/// Drops "VS" between them, in front of everything, and shakes the screen once.
void showVersusLetters(vz::Node& on, vz::Vec2 middle, float scale = 1, float later = .3f);

}
