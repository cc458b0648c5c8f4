#pragma once
#include "vz/Screens.h"

struct LevelViewParam
{
    int64_t levelType = 1;   // 1 the journey, 2 dreams, 4 daily stages
    int64_t stage_entry = 0; // that is looked for; 0: the furthest
    int64_t item_entry = 0;  // wanted from there, and how many more
    int64_t needCount = 0;
    bool isShowTip = true; // says when the player has got them

    bool isWantedFrom(int64_t stage) const { return item_entry > 0 && stage > 0 && stage == stage_entry; }
};
inline constexpr vz::Screen<LevelViewParam> LEVEL_VIEW{"LevelView3"};
