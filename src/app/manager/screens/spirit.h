#pragma once
#include "vz/Screens.h"
#include <cstdint>

struct SpiritViewData
{
    int64_t hero_entry = 0; // whom it begins with; the first without one
    int hero_tab_index = 1; // attributes, jewels, talents
};
inline constexpr vz::Screen<SpiritViewData> SPIRIT_VIEW{"SpiritView"};
