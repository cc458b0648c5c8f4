#pragma once
#include "app/manager/screens/heroes.h"

/// Heroes with the ways in which they grew in earlier versions: runes, training, spells, spirit.
inline constexpr vz::Screen<HeroViewParam> PRACTICE_VIEW{"PracticeView"};
/// Where star stones come from; the title, or none for its own.
inline constexpr vz::Screen<std::string> STONE_GET_PATH_DIALOG{"StoneGetPathDialog"};
