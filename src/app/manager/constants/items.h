#pragma once
#include "app/manager/constants/prizes.h"

/// Items that the code knows by name. Currencies are items too.
enum ItemEntry : int {
    ITEM_GOLD_ENTRY = 1,
    ITEM_ENERGY_ENTRY = 2,
    ITEM_DIAMOND_ENTRY = 3,
    ITEM_STAR_STONE_ENTRY = 4,
    ITEM_FOSTER_ENTRY = 5,
    ITEM_SPELL_POINT_ENTRY = 6,
    SPELL_POINT_ENTRY = 6,
    ITEM_VITALITY_ENTRY = 7,
    ITEM_JJC_TOKEN_ENTRY = 10,
    ITEM_PAGODA_COIN_ENTRY = 11,
    ITEM_EXPLORE_ACTION = 12,
    ITEM_EXPLORE_FIGHT = 13,
    ITEM_BOT_MONEY = 14,
    ITEM_WISH_ENTRY = 15,
    ITEM_GUILD_MONEY = 16,
    ITEM_HALVANE_COIN_ENTRY = 17,
    ITEM_REBORN_STONE = 18,
    ITEM_LUCKY_PANEL_COIN = 19,
    ITEM_GUILD_TOKEN = 21,
    ITEM_TALENT_ENTRY = 22,
    ITEM_HERO_QUALITY_ENTRY = 25,
    ITEM_GOLD_DIAMOND_ENTRY = 26,
    ITEM_DRAGON_COIN_ENTRY = 28,
    ITEM_TOWER_TICKET_ENTRY = 40,
    MINE_ENERGY_ITEM_ENTRY = 41,
    ITEM_ENERGY_PELLET_ENTRY = 201,
    ITEM_VITALITY_PELLET_ENTRY = 202,
    ITEM_EXPLORE_ACTION_PAPER = 203,
    ITEM_EXPLORE_FIGHT_PAPER = 204,
    ITEM_TAVERN_AWAKE_PIECE = 410,
    ITEM_AWAKEN_STONE_ENTRY = 411,
    ITEM_TAVERN_NORMAL_TICKET = 451,
    ITEM_TAVERN_DIAMONT_TICKET = 452,
    ITEM_ADVANCE_ENTRY = 700,
    MINE_SCORE_ITEM_ENTRY = 8888,
    REFINE_ITEM_ENTRY = 9999,
    OMNIPOTENT_SOUL_STONE_ENTRY = 400021,
    SSR_SOUL_STONE_ENTRY = 400022,
    UR_SOUL_STONE_ENTRY = 400023,
};

/// Stands for the player's experience in prizes, instead of an item.
inline constexpr int ITEM_EXP_FLAG = -1;

/// The `class` of an item.
enum ItemClass : int {
    GHOST_ITEM = 1, // soul stones
    ITEM_SOUL_CLASS = 1,
    EXP_ITEM = 2,
    EVOLUTION_ITEM = 3,
    UNIVERSAL = 4,
    STAR_ITEM = 5,
    FAME_ITEM = 7,
    SPIRIT_ITEM = 12,
    ITEM_AWAKEN_CLASS = 21,
    MEDAL_ITEM = 22,
    MANUAL_ITEM = 23,
    ITEM_CLASS_PARCEL = 30, // opened for its contents
    ITEM_CLASS_CHOICE = 31, // the player chooses one of several
    ITEM_CLASS_SUPPLY = 32, // consumable; `arg` says what it gives
    ITEM_CLASS_RUNES = 50,  // gems, which are set into artifacts
    ITEM_CLASS_DRAGON_CRYSTAL = 51,
    DRAGON_EXP_ITEM = 52,
    ITEM_CLASS_ARTIFACT_CHIP = 53,
    ITEM_CLASS_RESOURCE = 100,
};

/// Classes that light the bag's red dot, and those whose prizes the bag shows after use.
inline constexpr int BAG_RED_ITEM_CLASS[] = {ITEM_CLASS_PARCEL, ITEM_CLASS_CHOICE};
inline constexpr int BAG_VIEW_REWARDS_CLASS[] = {ITEM_CLASS_PARCEL, ITEM_CLASS_CHOICE, ITEM_CLASS_SUPPLY, STAR_ITEM};

/// The `tag` of an item: the tab of the bag.
enum ItemTag : int {
    ITEM_TAG_CONSUMABLES = 1,
    ITEM_TAG_SOUL_STONE = 2,
    ITEM_TAG_MATERIAL = 3,
    ITEM_TAG_ARTIFACT = 4,
    ITEM_TAG_RUNES = 5,
    ITEM_TAG_FUSHI = 6, // gemstones
    ITEM_TAG_DRAGON_CRYSTAL = 7,
};

/// Whether an artifact, spirit or jewel was put on or taken off.
namespace OPTION {
enum Kind : int { REMOVE = 0, SET = 1 };
}
