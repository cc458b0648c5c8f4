#pragma once
#include "app/manager/screens.h"

/// The tab that it opens with, an `ITEM_TAG_`; the first when there is nothing in it.
inline constexpr vz::Screen<int64_t> BAG_TAB_VIEW{"BagView"};
inline constexpr vz::Screen<> TASK_VIEW{"TaskView"};
/// The kind that it opens with, RANKING_ABILITY and so on; 0 the first.
inline constexpr vz::Screen<int64_t> RANKING_VIEW{"RankingView"};
/// Ties a phone number to the account.
inline constexpr vz::Screen<> CELL_PHONE_DIALOG{"CellPhoneDialog"};
