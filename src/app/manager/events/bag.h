#pragma once
#include "message/bag.pb.h"
#include "vz/Events.h"

/// What the bag shows has changed.
inline constexpr vz::Event<> BAG_DATA_CHANGE{"BAG_DATA_CHANGE"};
/// An item has been used, whoever asked for it.
inline constexpr vz::Event<msg::InventoryUseRes> INVENTORY_USERES{"BAG_MODEL_USE_RES"};
/// A dragon crystal has been put together, and how many.
struct CrystalMade
{
    int64_t item = 0;
    int64_t amount = 0;
};
inline constexpr vz::Event<CrystalMade> DRAGON_CRYSTAL_COMPOSE_RES{"DRAGON_CRYSTAL_COMPOSE_RES"};
/// The rune that was asked about can be taken apart.
inline constexpr vz::Event<int64_t> QUERY_RUNE_DECOMPOSE_RES{"QUERY_RUNE_DECOMPOSE_RES"};
/// An open bag turns to that tab, an `ITEM_TAG_`.
inline constexpr vz::Event<int64_t> BAG_SHOW_TAB{"BAG_SHOW_TAB"};
