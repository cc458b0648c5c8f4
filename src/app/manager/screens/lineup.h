#pragma once
#include "vz/Screens.h"
#include <memory>

class LineModel;

struct LineViewParam
{
    int64_t lineType = 0;               // a fight or line-up type; 0: the main line-up
    std::vector<int64_t> lineInfo = {}; // who stands there at first
    int64_t event = 0;                  // of the exploration that it is for
    int64_t stage = 0;                  // of the campaign, on whose ground they stand
};
inline constexpr vz::Screen<LineViewParam> LINE_VIEW{"LineView"};

/// Spells of the line-up that is being edited.
inline constexpr vz::Screen<std::shared_ptr<LineModel>> TEAM_SPELL_VIEW{"TeamSpellView"};

/// What others play with their team spells.
inline constexpr vz::Screen<> BEST_LINE_VIEW{"BestLineView"};

/// Where the main line-up's ultimate damage comes from.
/// Of the heroes who stand in the line-up now.
inline constexpr vz::Screen<std::vector<int64_t>> AOYI_DAMAGE_DIALOG{"AoyiDamageDialog"};
