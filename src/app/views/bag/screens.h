#pragma once
#include "vz/Screens.h"

namespace bag {

/// The item of a dialog, and how many the player has.
struct BagItemRef
{
    int64_t entry = 0;
    int64_t amount = 10;
    bool isMagic = false; // soul stones
};

inline constexpr vz::Screen<BagItemRef> USE_DIALOG{"UseDialog"};
/// For boxes from which the player picks one prize.
inline constexpr vz::Screen<BagItemRef> BOX_USE_DIALOG{"BoxUseDialog"};
inline constexpr vz::Screen<BagItemRef> SELL_DIALOG{"SellDialog"};
/// Composes gems and dragon crystals.
inline constexpr vz::Screen<BagItemRef> COMPOSE_DIALOG{"ComposeDialog"};
/// Composes all other items, after a confirmation.
inline constexpr vz::Screen<BagItemRef> COMPOUND_DIALOG{"CompoundDialog"};
inline constexpr vz::Screen<BagItemRef> DISINTEGRATE_DIALOG{"DisintegrateDialog"};
inline constexpr vz::Screen<> GOLD_DIAMOND_EXCHANGE_DIALOG{"GoldDiamondExchangeDialog"};

}
