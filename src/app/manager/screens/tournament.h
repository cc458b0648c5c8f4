#pragma once
#include "message/matches.pb.h"
#include "vz/Screens.h"
#include <memory>

class MeleeLineModel;

/// What was open in the tournament's screen before a replay, to return there.
struct MeleeReturn
{
    bool isReView = false; // the last tournament was shown
    int tabIndex = 0;
    std::shared_ptr<msg::MatchReport> reportData = {}; // the open report
};
inline constexpr vz::Screen<MeleeReturn> MELEE_VIEW{"MeleeView"};

/// Edits both teams for the tournament. Takes them if they have changes that aren't saved yet.
inline constexpr vz::Screen<std::shared_ptr<MeleeLineModel>> MELEE_LINE_VIEW{"MeleeLineView"};
