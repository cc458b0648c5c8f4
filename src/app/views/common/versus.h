#pragma once
#include "app/views/common/Role.h"

/// Two who are about to fight each other: the left one in blue light, the right one in red.
namespace versus {

enum class Side { Left, Right };

constexpr vz::Color colorOf(Side side)
{
    return side == Side::Left ? vz::Color(0x9fd0ff) : vz::Color(0xffb0a0);
}

/// Both colours over the place, and the light in which they meet, behind the figures.
void addGround(vz::Node& on, vz::Vec2 middle, float scale = 1);
/// Where somebody stands.
void addStand(vz::Node& on, vz::Vec2 feet, Side side, float scale = 1);
/// A figure that looks at the other side. It runs in from its edge of the screen.
Role* addFighter(vz::Node& on, vz::Vec2 feet, Side side, int64_t image, float zoom, bool runsIn = true);
/// In place of the last one, the shadow of somebody whom one might meet.
void showStranger(vz::Node& on, float zoom);
/// "VS" falls between them, in front of everything, and the ground shakes once.
void clash(vz::Node& on, vz::Vec2 middle, float scale = 1, float later = .3f);

}
