#pragma once
#include "message/hero.pb.h"
#include "vz/Events.h"
#include <optional>

/// The player has enough soul stones for a new hero.
inline constexpr vz::Event<> HEROE_CARDS_ENOUGH{"HEROE_CARDS_ENOUGH"};

/// The player has tapped a slot of the hero's equipment or artifacts. Its panel opens, on the given tab if there is
/// one.
struct SlotClick
{
    int position = 0; // from 0
    std::optional<int> tab_index = {};
};
inline constexpr vz::Event<SlotClick> EQUIP_ITEM_CLICK{"EQUIP_ITEM_CLICK"};
inline constexpr vz::Event<SlotClick> ARTIFACT_ITEM_CLICK{"ARTIFACT_ITEM_CLICK"};

/// A group of equipment has reached the next mastery, which depends on its weakest piece.
struct MasterRise
{
    int master_type; // of MasterTrack
    int64_t curLevel;
};
inline constexpr vz::Event<MasterRise> HERO_EQUIP_MASTER_CHANGED{"HERO_EQUIP_MASTER_CHANGED"};

/// Clears the texts that were collected for the next message about gained attributes.
inline constexpr vz::Event<> EQUIP_CLEAR_EVENT_TXT{"EQUIP_CLEAR_EVENT_TXT"};
/// The server has refused a request of the hero screens.
inline constexpr vz::Event<> HERO_VIEW_SOCKECT_ERROR{"HERO_VIEW_SOCKECT_ERROR"};

// Replies to the requests of the hero screens.
inline constexpr vz::Event<int> ARTIFACT_SET_RES{"ARTIFACT_SET_RES"}; // carries the slot of the last request
inline constexpr vz::Event<int> ARTIFACT_CHANGE_RES{"ARTIFACT_CHANGE_RES"};
inline constexpr vz::Event<> ARTIFACT_UNSET_RES{"ARTIFACT_UNSET_RES"};
inline constexpr vz::Event<> ARTIFACT_UP_RES{"ARTIFACT_UP_RES"};
inline constexpr vz::Event<> ACTIVE_STAR_ITEM_RES{"ACTIVE_STAR_ITEM_RES"};
inline constexpr vz::Event<msg::HeroEquipDownStarQueryRes> AWAKENING_REFUND{"AWAKENING_REFUND"};
inline constexpr vz::Event<msg::TalentUpgradeRes> HERO_TALENT_UP{"HERO_TALENT_UP"};
inline constexpr vz::Event<msg::HeroAdvanceRes> HERO_ADVANCE_RES{"HERO_ADVANCE_RES"};
inline constexpr vz::Event<> HERO_TALENT_UP_CONFIRM{"HERO_TALENT_UP_CONFIRM"};
/// Runes, training, spells or magic of a hero have changed.
inline constexpr vz::Event<> PRACTICE_CHANGED{"PRACTICE_CHANGED"};
/// Blocks all touches (true) while a growth step with a full-screen animation is requested. The reply or the refusal
/// ends it.
inline constexpr vz::Event<bool> HERO_VIEW_SHOW_TOUCH_LAYER{"HERO_VIEW_SHOW_TOUCH_LAYER"};
