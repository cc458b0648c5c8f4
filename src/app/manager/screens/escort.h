#pragma once
#include "vz/Screens.h"

/// With its reports open, or as it comes.
inline constexpr vz::Screen<bool> TRANSPORT_VIEW{"TransportView"};
