#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> TRANSPORT_VIEW{"TransportView"};
