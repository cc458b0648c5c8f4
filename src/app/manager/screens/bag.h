#pragma once
#include "vz/Screens.h"

/// The tab that it opens with, an `ITEM_TAG_`; the first when there is nothing in it.
inline constexpr vz::Screen<int64_t> BAG_VIEW{"BagView"};
