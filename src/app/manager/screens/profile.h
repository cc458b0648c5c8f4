#pragma once
#include "vz/Screens.h"

/// What makes a team stronger, and where.
inline constexpr vz::Screen<> POWER_HELP_PANEL{"PowerHelpPanel"};

/// Who the player is, with his settings.
inline constexpr vz::Screen<> PLAYER_INFO_SET_PANEL{"PlayerInfoSetPanel"};

/// Ties a phone number to the account.
inline constexpr vz::Screen<> CELL_PHONE_DIALOG{"CellPhoneDialog"};
