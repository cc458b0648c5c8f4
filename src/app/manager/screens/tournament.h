#pragma once
#include "message/matches.pb.h"
#include "vz/Screens.h"
#include <memory>

/// Where the player was when he went to see a fight again, so that he comes back there.
struct MeleeReturn
{
    bool isReView = false; // he looked at the last tournament
    int tabIndex = 0;
    std::shared_ptr<msg::MatchReport> reportData = {}; // that was open
};
inline constexpr vz::Screen<MeleeReturn> MELEE_VIEW{"MeleeView"};

/// Both teams of the tournament.
inline constexpr vz::Screen<> MELEE_LINE_VIEW{"MeleeLineView"};
