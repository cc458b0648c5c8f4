#pragma once
#include "vz/Screens.h"
#include <memory>
#include <vector>

class HeroModel;

/// Heroes to leaf through, anybody's, in the order in which they are shown. Nothing can be changed.
struct HeroesToSee
{
    std::vector<std::shared_ptr<const HeroModel>> heroes;
    int64_t hero_entry = 0; // the first one to see; 0, or one who isn't there: the first of all
};
/// Another player's.
inline constexpr vz::Screen<HeroesToSee> PLAYER_PANEL{"PlayerPanel"};
/// What there is to know of a hero, owned or not.
inline constexpr vz::Screen<HeroesToSee> HAND_BOOK_VIEW{"HandBookView"};
