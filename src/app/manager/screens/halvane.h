#pragma once
#include "message/crossteam.pb.h"
#include "vz/Screens.h"

/// Five against five, with an invitation to a room that is taken up at once.
inline constexpr vz::Screen<msg::GeneralTeamInviteNotify> HALVANE_VIEW{"HalvaneView"};
