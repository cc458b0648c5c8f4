#pragma once

/// Sounds and music by what they accompany. The list of sounds says which file serves a name.
namespace UI_EFFECT_MUSIC {
inline constexpr const char* CLOSE = "CLOSE";
inline constexpr const char* OPEN = "OPEN";
inline constexpr const char* COMMOM_BUTTON = "COMMOM_BUTTON";
inline constexpr const char* START_GAME_BUTTON = "START_GAME_BUTTON";
inline constexpr const char* SOUND_INIT = "SOUND_INIT";
inline constexpr const char* UI_TAB_A = "UI_TAB_A";
inline constexpr const char* UI_PAGE = "UI_PAGE";
inline constexpr const char* UI_CARD_A = "UI_CARD_A";
inline constexpr const char* UI_SHUFFLE = "UI_SHUFFLE";
inline constexpr const char* UI_UP01 = "UI_UP01";
inline constexpr const char* UI_POWER_UP = "UI_POWER_UP";
inline constexpr const char* UI_HINT = "UI_HINT";
inline constexpr const char* UI_SIGN = "UI_SIGN";
inline constexpr const char* UI_STONE = "UI_STONE";
inline constexpr const char* UI_DICE = "UI_DICE";
inline constexpr const char* UI_BOX2 = "UI_BOX2";
inline constexpr const char* UI_BATTLE = "UI_BATTLE";
inline constexpr const char* UI_ENEMY = "UI_ENEMY";
inline constexpr const char* UI_GUNDONG = "UI_GUNDONG";
inline constexpr const char* UI_HERO01 = "UI_HERO01";
inline constexpr const char* UI_ISLAND = "UI_ISLAND";
inline constexpr const char* UI_NEWPALY = "UI_NEWPALY";
inline constexpr const char* UI_PRO_STANDBY = "UI_PRO_STANDBY";
inline constexpr const char* UI_SWITCH_B = "UI_SWITCH_B";
inline constexpr const char* UI_TRESURE = "UI_TRESURE";
inline constexpr const char* UI_Treasure = "UI_Treasure";
inline constexpr const char* UI_Diamond = "UI_Diamond";
inline constexpr const char* PRO_STANDBY = "PRO_STANDBY";
inline constexpr const char* PLAYER_ICON = "PLAYER_ICON";
inline constexpr const char* HERO_BLINK = "HERO_BLINK";
inline constexpr const char* STAR = "STAR";
inline constexpr const char* STAR_ITEM_EUQIP = "STAR_ITEM_EUQIP";
inline constexpr const char* OPEN_BOX = "OPEN_BOX";
inline constexpr const char* GOLD = "GOLD";
inline constexpr const char* DIAMOND = "DIAMOND";
inline constexpr const char* ENERGY = "ENERGY";
inline constexpr const char* MIDAS = "MIDAS";
inline constexpr const char* RECRUIT = "RECRUIT";
inline constexpr const char* RECRUIT_KAPAI = "RECRUIT_KAPAI";
inline constexpr const char* TAVERN_SENIOR = "TAVERN_SENIOR";
inline constexpr const char* TAVERN_SUPREME = "TAVERN_SUPREME";
inline constexpr const char* TRIAL = "TRIAL";
inline constexpr const char* DELIVERY = "DELIVERY";
inline constexpr const char* FINISH = "FINISH";
inline constexpr const char* VICTORY = "VICTORY";
inline constexpr const char* FAILURE = "FAILURE";
inline constexpr const char* GUILD_DAY = "GUILD_DAY";
inline constexpr const char* GUILD_NIGHT = "GUILD_NIGHT";
inline constexpr const char* CITY_DAWN = "CITY_DAWN";
inline constexpr const char* CITY_DAY = "CITY_DAY";
inline constexpr const char* CITY_DUSK = "CITY_DUSK";
inline constexpr const char* CITY_NIGHT = "CITY_NIGHT";
inline constexpr const char* SCENE_LOGIN = "SCENE_LOGIN";
inline constexpr const char* SCENE_STAGE = "SCENE_STAGE";
inline constexpr const char* SCENE_TRIAL = "SCENE_TRIAL";
inline constexpr const char* COMBAT_GENERIC = "COMBAT_GENERIC";
inline constexpr const char* COMBAT_ELITE = "COMBAT_ELITE";
inline constexpr const char* COMBAT_COMPETITION = "COMBAT_COMPETITION";
inline constexpr const char* COMBAT_ISLAND = "COMBAT_ISLAND";
}

/// The sound pack that is downloaded on its own.
inline constexpr const char* MUSIC_BIG_RES_NAME = "newSoundRes.xj";
