#pragma once
#include "vz/Screens.h"

/// True: opens the list of reports, too.
inline constexpr vz::Screen<bool> TRANSPORT_VIEW{"TransportView"};
