#pragma once
#include "message/crossteam.pb.h"
#include "vz/Screens.h"
#include <optional>

/// The mode of five against five. With an invitation the player joins its room at once.
inline constexpr vz::Screen<msg::GeneralTeamInviteNotify> HALVANE_VIEW{"HalvaneView"};
/// The report of such a fight, with its prizes; none in a replay.
inline constexpr vz::Screen<msg::FinalBattleReport, std::optional<msg::FinalBattleReward>> HALVANE_BATTLE_VIEW{
    "HalvaneBattleView"};
