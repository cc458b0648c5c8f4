#pragma once
#include "message/matches.pb.h"
#include "vz/Screens.h"
#include <memory>

/// What was open in the tournament's screen before a replay, to return there.
struct MeleeReturn
{
    bool isReView = false; // the last tournament was shown
    int tabIndex = 0;
    std::shared_ptr<msg::MatchReport> reportData = {}; // the open report
};
inline constexpr vz::Screen<MeleeReturn> MELEE_VIEW{"MeleeView"};

/// Edits both teams for the tournament.
inline constexpr vz::Screen<> MELEE_LINE_VIEW{"MeleeLineView"};
