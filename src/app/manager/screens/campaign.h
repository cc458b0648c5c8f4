#pragma once
#include "vz/Screens.h"

struct LevelViewParam
{
    int64_t levelType = 1;   // the tab: 1 normal stages, 2 elite stages, 4 daily stages
    int64_t stage_entry = 0; // the stage to show; 0: the furthest one
    int64_t item_entry = 0;  // the item that the player wants from there, and how many more
    int64_t needCount = 0;
    bool isShowTip = true; // tells the player when there are enough

    bool isWantedFrom(int64_t stage) const { return item_entry > 0 && stage > 0 && stage == stage_entry; }
};
inline constexpr vz::Screen<LevelViewParam> LEVEL_VIEW{"LevelView3"};
