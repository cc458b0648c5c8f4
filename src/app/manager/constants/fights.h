#pragma once

/// The `fight_type` of every fight. Those from 66532 to 66535 are known to the client only.
enum FightType : int {
    FIGHT_TYPE_ARENA = 65537,
    FIGHT_TYPE_TEMPLE = 65538,
    FIGHT_TYPE_GOLD = 65539,
    FIGHT_TYPE_MEDI = 65540, // potions
    FIGHT_TYPE_FEMAL_HERO = 65541,
    FIGHT_TYPE_MAN_HERO = 65542,
    FIGHT_TYPE_BOUNTY = 65543,
    FIGHT_TYPE_MATCH = 65544,
    FIGHT_TYPE_TRANSPORT = 65545,
    FIGHT_TYPE_PAGODA = 65546,
    FIGHT_TYPE_GVE = 65547,
    FIGHT_TYPE_GVG = 65548, // the guild war
    FIGHT_TYPE_TEAM = 65549,
    FIGHT_TYPE_PK = 65550,
    FIGHT_TYPE_EXPLORE = 65551,
    FIGHT_TYPE_RH = 65552, // relics
    FIGHT_TYPE_RT = 65554, // the ladder, in real time
    FIGHT_TYPE_CROSS_SERVER = 65555,
    FIGHT_TYPE_DAILY_STAGE = 65556,
    FIGHT_TYPE_DUNGEON = 65557,
    FIGHT_TYPE_TOPFIGHT = 65558,
    FIGHT_TYPE_MINE_PVE = 65559,
    FIGHT_TYPE_MINE_PVP = 65560,
    FIGHT_TYPE_HALVANE_ONE_TURN = 65561,
    FIGHT_TYPE_HALVANE = 66532,
    FIGHT_TYPE_TRY = 66533,
    FIGHT_TYPE_TEST = 66534,
    FIGHT_TYPE_GUIDE = 66535,
    FIGHT_TYPE_LEVEL = 131073, // the campaign
    FIGHT_TYPE_TOWER = 131074,
};

/// The outcome, from the attacker's side.
enum FightOutcome : int { FIGHT_FAIL = 1, FIGHT_WIN = 2 };

/// Temple and guild boss fights can be skipped once this round is over.
inline constexpr int FIGHT_SHOW_TOEND_LATER = 0;
/// The storage key of the developers' extra battle speed.
inline constexpr const char* FIGHT_SPEED_KEY = "FIGHT_SPEED_GM";

/// Rows of `stage_info` that lend their background and music to fights outside the campaign.
enum StageEntry : int {
    TOWER_ENTRY = 11,
    ARENA_STAGE_ENTRY = 16,
    COMPETE_STAGE_ENTRY = 16, // duels and replays
    MATCH_STAGE_ENTRY = 17,
    GVE_STAGE_ENTRY = 19,
    RH_ENTRY = 20,
    LEVEL_ENTRY_EXPLORE = 21,
    EXPLORE_STAGE_ENTRY = 21,
};
/// The chapter whose first stage shows escort fights.
inline constexpr int TRANSPORT_CATALOG = 18;
/// The campaign screen's kind of the daily resource stages, beside 1 normal, 2 elite and 9 team stages.
inline constexpr int RES_DUNGEON_TYPE = 4;

/// Line-ups by their id. 1 is a temporary one, 2 that of exploration.
enum LineupType : int {
    LINEUP_TYPE_MAIN = 0,
    LINEUP_TYPE_MATCH_A = 3,
    LINEUP_TYPE_MATCH_B = 4,
    LINEUP_TYPE_ARENA = 5,
    LINEUP_TYPE_TOWER = 6,
    LINEUP_TYPE_TOPFIGHT = 7,
    LINEUP_TYPE_DUNGEON = 8,
    LINEUP_MINING_A = 9,
    LINEUP_MINING_B = 10,
};

/// The `class` of a unit that isn't a hero.
enum UnitClass : int { MONSTER_CLASS = 10, ELITE_CLASS = 11, BOSS_CLASS = 12 };
