#pragma once
#include "app/manager/screens/heroes.h"

/// The growth of heroes in earlier versions of the game: runes, training, spells, magic.
inline constexpr vz::Screen<HeroViewParam> PRACTICE_VIEW{"PracticeView"};
/// Shows where to get star stones. Takes the title; empty: the default.
inline constexpr vz::Screen<std::string> STONE_GET_PATH_DIALOG{"StoneGetPathDialog"};
