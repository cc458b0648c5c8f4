#pragma once
#include "app/views/common/kit.h"

constexpr vz::Color ON_PARCHMENT{0xf6e7c4}, ON_GOLD{0xffe38c};

/// Rounds a picture's corners by covering them with the card's colour.
inline void roundCorners(vz::Node& picture, vz::Color card)
{
    constexpr int ABOVE_ALL = 50;
    picture.add<vz::NinePatch>({.at = picture.center(), .z = ABOVE_ALL}, "ui/hem", picture.size)->tint = card;
}
