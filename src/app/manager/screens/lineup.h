#pragma once
#include "vz/Screens.h"
#include <memory>

class LineModel;

struct LineViewParam
{
    int64_t lineType = 0;               // a fight or line-up type; 0: the main line-up
    std::vector<int64_t> lineInfo = {}; // the heroes to begin with, until the saved ones are loaded
    int64_t event = 0;                  // the exploration's event that it is for
    int64_t stage = 0;                  // the campaign's stage whose background is shown
    /// The line-up, with changes that aren't saved yet.
    std::shared_ptr<LineModel> edited = {};
};
inline constexpr vz::Screen<LineViewParam> LINE_VIEW{"LineView"};

/// The team spells of the line-up that is being edited, by default the main one.
inline constexpr vz::Screen<std::shared_ptr<LineModel>> TEAM_SPELL_VIEW{"TeamSpellView"};

/// Other players' line-ups, by team spell.
inline constexpr vz::Screen<> BEST_LINE_VIEW{"BestLineView"};

/// Shows where the ultimate damage of these heroes comes from, those of the line-up that is being edited.
inline constexpr vz::Screen<std::vector<int64_t>> AOYI_DAMAGE_DIALOG{"AoyiDamageDialog"};
