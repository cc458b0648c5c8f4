#pragma once
#include "vz/Screens.h"
#include <cstdint>

struct SpiritViewData
{
    int64_t hero_entry = 0; // the hero to show first; 0: the first of all
    int hero_tab_index = 1; // attributes, jewels, talents
};
inline constexpr vz::Screen<SpiritViewData> SPIRIT_VIEW{"SpiritView"};
