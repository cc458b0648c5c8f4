#pragma once
#include "message/crossteam.pb.h"
#include "vz/Screens.h"
#include <optional>

/// Five against five, with an invitation to a room that is taken up at once.
inline constexpr vz::Screen<msg::GeneralTeamInviteNotify> HALVANE_VIEW{"HalvaneView"};
/// How such a fight went, and what it has brought; nothing when it is only seen again.
inline constexpr vz::Screen<msg::FinalBattleReport, std::optional<msg::FinalBattleReward>> HALVANE_BATTLE_VIEW{
    "HalvaneBattleView"};
