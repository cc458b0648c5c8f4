#pragma once
#include "message/bag.pb.h"
#include "vz/Events.h"

inline constexpr vz::Event<> BAG_DATA_CHANGE{"BAG_DATA_CHANGE"};
/// An item was used, no matter from which screen.
inline constexpr vz::Event<msg::InventoryUseRes> INVENTORY_USERES{"BAG_MODEL_USE_RES"};
/// Dragon crystals were crafted.
struct CrystalMade
{
    int64_t item = 0;
    int64_t amount = 0;
};
inline constexpr vz::Event<CrystalMade> DRAGON_CRYSTAL_COMPOSE_RES{"DRAGON_CRYSTAL_COMPOSE_RES"};
/// The rune in question can be taken apart.
inline constexpr vz::Event<int64_t> QUERY_RUNE_DECOMPOSE_RES{"QUERY_RUNE_DECOMPOSE_RES"};
/// Asks an open bag to show a tab, one of `ItemTag`.
inline constexpr vz::Event<int64_t> BAG_SHOW_TAB{"BAG_SHOW_TAB"};
