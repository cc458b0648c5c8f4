#pragma once
#include "message/hero.pb.h"
#include "vz/Events.h"
#include <optional>

/// The player's soul stones have come to suffice for a new hero.
inline constexpr vz::Event<> HEROE_CARDS_ENOUGH{"HEROE_CARDS_ENOUGH"};

/// A place of the shown hero's equipment or artifacts was chosen: its panel opens, on that tab if one is named.
struct SlotClick
{
    int position = 0; // from 0
    std::optional<int> tab_index = {};
};
inline constexpr vz::Event<SlotClick> EQUIP_ITEM_CLICK{"EQUIP_ITEM_CLICK"};
inline constexpr vz::Event<SlotClick> ARTIFACT_ITEM_CLICK{"ARTIFACT_ITEM_CLICK"};

/// The weakest piece of a group has reached the next mastery.
struct MasterRise
{
    int master_type; // of MasterTrack
    int64_t curLevel;
};
inline constexpr vz::Event<MasterRise> HERO_EQUIP_MASTER_CHANGED{"HERO_EQUIP_MASTER_CHANGED"};

/// A new picture of the hero before his growth was taken: what was collected for the next notice is old.
inline constexpr vz::Event<> EQUIP_CLEAR_EVENT_TXT{"EQUIP_CLEAR_EVENT_TXT"};
/// Some request was refused.
inline constexpr vz::Event<> HERO_VIEW_SOCKECT_ERROR{"HERO_VIEW_SOCKECT_ERROR"};

// Replies to the requests of the hero screens.
inline constexpr vz::Event<int> ARTIFACT_SET_RES{"ARTIFACT_SET_RES"}; // with the slot asked for last
inline constexpr vz::Event<int> ARTIFACT_CHANGE_RES{"ARTIFACT_CHANGE_RES"};
inline constexpr vz::Event<> ARTIFACT_UNSET_RES{"ARTIFACT_UNSET_RES"};
inline constexpr vz::Event<> ARTIFACT_UP_RES{"ARTIFACT_UP_RES"};
inline constexpr vz::Event<> ACTIVE_STAR_ITEM_RES{"ACTIVE_STAR_ITEM_RES"};
inline constexpr vz::Event<msg::TalentUpgradeRes> HERO_TALENT_UP{"HERO_TALENT_UP"};
inline constexpr vz::Event<msg::HeroAdvanceRes> HERO_ADVANCE_RES{"HERO_ADVANCE_RES"};
inline constexpr vz::Event<> HERO_TALENT_UP_CONFIRM{"HERO_TALENT_UP_CONFIRM"};
/// Runes, training, spells or the spirit of some hero.
inline constexpr vz::Event<> PRACTICE_CHANGED{"PRACTICE_CHANGED"};
/// Nothing can be touched while a step is asked for that gets the whole screen; the reply or its refusal ends that.
inline constexpr vz::Event<bool> HERO_VIEW_SHOW_TOUCH_LAYER{"HERO_VIEW_SHOW_TOUCH_LAYER"};
