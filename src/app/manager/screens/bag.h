#pragma once
#include "vz/Screens.h"

/// Takes the tab to show, one of `ItemTag`; the first one if that is empty.
inline constexpr vz::Screen<int64_t> BAG_VIEW{"BagView"};
