#pragma once
#include "vz/Screens.h"

/// Shows ways to make the team stronger.
inline constexpr vz::Screen<> POWER_HELP_PANEL{"PowerHelpPanel"};

/// The player's profile and settings.
inline constexpr vz::Screen<> PLAYER_INFO_SET_PANEL{"PlayerInfoSetPanel"};

/// Links a phone number to the account.
inline constexpr vz::Screen<> CELL_PHONE_DIALOG{"CellPhoneDialog"};
