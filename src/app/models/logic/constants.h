#pragma once

/// Constants of fights. The numbers are used in table rows, fight inputs and results.
namespace logic {

enum GlobalMode { MODE_GLOBAL_AUTO = 1, MODE_GLOBAL_MANUAL = 2 };
enum Side { SIDE_ATTACKER = 1, SIDE_DEFENDER = 2 };
enum OpFlag { OP_FLAG_SPELL = 0, OP_FLAG_MODE = 1, OP_FLAG_SURRENDER = 2 };

enum TeamSource {
    TEAM_SOURCE_PLAYER = 0,
    TEAM_SOURCE_ARENA_ROBOT = 1,
    TEAM_SOURCE_NPC = 2,
    TEAM_SOURCE_NPC_GROUP = 3,
    TEAM_SOURCE_SPECIFY = 4
};

inline constexpr int TEAM_MAX_UNIT_SIZE = 6;

enum FightResultCode { FIGHT_FAIL = 1, FIGHT_WIN = 2, FIGHT_SKIP = 3 };
enum FightFlag { FIGHT_FLAG_ATTACKER_WIN_WHEN_ALL_DIED = 1, FIGHT_FLAG_MORE_DAMAGE_WIN = 2 };
enum Vocation { VOCATION_ATTACK = 1, VOCATION_DEFENCE = 2, VOCATION_SUPPORT = 3, VOCATION_CONTROL = 4 };
enum Gender { GENDER_MAN = 1, GENDER_WOMAN = 2 };
enum FightEnv { FIGHT_ENV_PVE = 1, FIGHT_ENV_PVP = 2, FIGHT_ENV_RT = 3 };
enum UnitType { UNIT_TYPE_NORMAL = 1, UNIT_TYPE_SUMMONING = 2 };

/// The types of fights have numbers above that of their class.
inline constexpr int FIGHT_CLASS_BATCH = 65536;
inline constexpr int FIGHT_CLASS_WHEEL = 131072;
/// Whether attackers are healed between the waves of such a fight, if it is against the game's own teams.
constexpr bool healsBetweenWaves(int fightType)
{
    return fightType > FIGHT_CLASS_WHEEL;
}

inline constexpr int LOGIC_FPS = 30;
inline constexpr int MAX_TICK = 180 * LOGIC_FPS;     ///< the time limit of a wave without one of its own
inline constexpr int MAX_OVER_TICK = 10 * LOGIC_FPS; ///< how long castings may still run after the time limit
inline constexpr int MAX_BEFORE_FIGHT_SPELL_OVER_TICK = 5 * LOGIC_FPS; ///< when round 1 begins at the latest

enum SpellClass {
    SPELL_CLASS_GOD = 0,
    SPELL_CLASS_SKILL = 1,
    SPELL_CLASS_AUX = 2,
    SPELL_CLASS_PAS = 3,
    SPELL_CLASS_SUPER = 5,
    SPELL_CLASS_AUREOLE = 6,
    SPELL_CLASS_STRIKE = 100
};

enum SpellTrigger {
    SPELL_TRIGGER_BY_ANGER = 1,
    SPELL_TRIGGER_BY_SKILL = 2,
    SPELL_TRIGGER_BY_ROUND = 3,
    SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION = 4,
    SPELL_TRIGGER_BEFORE_FIGHT = 5
};
constexpr bool isCastBeforeFight(int trigger)
{
    return trigger == SPELL_TRIGGER_BEFORE_FIGHT || trigger == SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION;
}

/// States of a unit; the first six are also the phases of a casting.
enum UnitState {
    UNIT_STATE_IDLE = 0,
    UNIT_STATE_SPRINT = 1, ///< the run to the target
    UNIT_STATE_BAR = 2,    ///< before the strike
    UNIT_STATE_CAST = 3,   ///< until all effects have landed
    UNIT_STATE_AAR = 4,    ///< after the strike
    UNIT_STATE_RESET = 5,  ///< the way back
    UNIT_STATE_ZOMBIE = 6, ///< dead, but going to be revived
    UNIT_STATE_DEATH = 7
};

/// An interrupted unit runs back (`RESET`), or stays where it is, for another casting or dead (`IDLE`).
enum InterruptState { INTERRUPT_STATE_NONE = 0, INTERRUPT_STATE_RESET = 1, INTERRUPT_STATE_IDLE = 2 };
enum SpellIndex { SPELL_INDEX_SKILL = 1, SPELL_INDEX_SUPER = 2, SPELL_INDEX_AUX = 3 };

/// A target code says whom an effect row hits: the thousands which side, the hundreds how many units (9: all), and the
/// rest how they are chosen.
inline constexpr int SAME_AS_FIRST_ROW = 9999; ///< the targets of the casting's first row
constexpr bool aimsAtEnemies(int targetCode)
{
    return targetCode / 1000 == 1;
}
constexpr bool aimsAtOwnSide(int targetCode)
{
    return targetCode / 1000 == 2;
}
constexpr int areaWidth(int targetCode)
{
    return targetCode % 1000 / 100;
}

/// Priorities of effects that redirect a casting: the smaller number wins.
enum ChangeTarget {
    CHANGE_TARGET_FIXED = -1,
    CHANGE_TARGET_CHAOS = 0,
    CHANGE_TARGET_ASSISTANCE = 1,
    CHANGE_TARGET_38 = 2, ///< another target code
    CHANGE_TARGET_TAUNT = 3,
    CHANGE_TARGET_66 = 4 ///< a marked enemy
};

enum CastingType {
    CASTING_TYPE_ROUND = 1,
    CASTING_TYPE_INSERT = 2,
    CASTING_TYPE_BEFORE_FIGHT = 3,
    CASTING_TYPE_OTHER = 4
};

enum HpChangeType {
    HP_CHANGE_TYPE_NORMAL = -1,
    HP_CHANGE_TYPE_FIRING = 0,
    HP_CHANGE_TYPE_BLEED = 1,
    HP_CHANGE_TYPE_POISONING = 2,
    HP_CHANGE_TYPE_REBOUND = 3
};

/// What the duration of an effect counts: actions of its target, those of its source, or rounds.
enum EffectDurationEnd {
    EFFECT_DURATION_END_BY_TARGET = 0,
    EFFECT_DURATION_END_BY_SOURCE = 1,
    EFFECT_DURATION_END_BY_ROUND = 2
};

enum DurativeEffect { DURATIVE_EFFECT_ALL_BUFF = 1, DURATIVE_EFFECT_BUFF = 2, DURATIVE_EFFECT_DEBUFF = 3 };

/// Numbers of effect types that the code refers to.
enum EffectNumber {
    DIRECT_DAMAGE = 1,
    DIRECT_HEALING = 2,
    DAMAGE_OVER_TIME = 4,
    REFLECTED_DAMAGE = 18,
    REVIVAL = 27,
    LIFE_LINK = 41,
    CAST_ON_LINKED = 47,
    DEATH = 61,
    AFTER_CASTING = 69
};
/// Direct damage and healing can come in several stages, each with its delay. All other effects act at once.
constexpr bool actsInStages(int effectType)
{
    return effectType == DIRECT_DAMAGE || effectType == DIRECT_HEALING;
}

enum UnitAttr {
    UNIT_ATTR_MAX_HP = 1,
    UNIT_ATTR_ATTACK = 2,
    UNIT_ATTR_DEFENCE = 3,
    UNIT_ATTR_AGILITY = 4,
    UNIT_ATTR_INITIAL_ANGER = 10,
    UNIT_ATTR_STRIKE_ANGER = 11,
    UNIT_ATTR_SPELL_ANGER = 12,
    UNIT_ATTR_ROUND_ANGER = 13,
    UNIT_ATTR_KILL_ANGER = 14,
    UNIT_ATTR_HURT_ANGER_RATIO = 15,
    UNIT_ATTR_STRIKED_ANGER = 16,
    UNIT_ATTR_MAX_ANGER = 17,
    UNIT_ATTR_TEAM_ANGER = 18,
    UNIT_ATTR_CRIT_PROB = 20,
    UNIT_ATTR_ANTI_CRIT_PROB = 21,
    UNIT_ATTR_CRIT_MUL = 22,
    UNIT_ATTR_BLOCK_PROB = 23,
    UNIT_ATTR_ANTI_BLOCK_PROB = 24,
    UNIT_ATTR_BLOCK_MUL = 25,
    UNIT_ATTR_GIVE_DMG_MUL = 26,
    UNIT_ATTR_GET_DMG_MUL = 27,
    UNIT_ATTR_IGNORE_DEFENCE_MUL = 28,
    UNIT_ATTR_GIVE_HEAL_MUL = 29,
    UNIT_ATTR_GET_HEAL_MUL = 30,
    UNIT_ATTR_DODGE_PROB = 31,
    UNIT_ATTR_ANGER_ADD_MUL = 33,
    UNIT_ATTR_GIVE_DOT_MUL = 34,
    UNIT_ATTR_ANGER_SUB_MUL = 35,
    UNIT_ATTR_KILL_TEAM_ANGER = 36,
    UNIT_ATTR_FRIEND_ANGER = 37,
    UNIT_ATTR_ANGER_CUS_MUL = 38,
    UNIT_ATTR_HP = 41,
    UNIT_ATTR_HP_PERCENT = 42,
    UNIT_ATTR_HP_LOST_PERCENT = 43,
    UNIT_ATTR_ANGER = 51,
    UNIT_ATTR_LOST_ANGER = 52,
    UNIT_ATTR_END = 53,
    UNIT_ATTR_USER_DEFINE = 200
};

/// Events that effects can listen to. Their data is in events.h.
enum EventId {
    EVENT_BEFORE_ACTION = 1,
    EVENT_AFTER_DAMAGE = 2,
    EVENT_AFTER_ROUND = 3,
    EVENT_BEFORE_DAMAGE = 4,
    EVENT_AFTER_CAST = 5,
    EVENT_ADD_EFFECT = 6,
    EVENT_REMOVE_EFFECT = 7,
    EVENT_BEFORE_ROUND = 8,
    EVENT_BEFORE_UNIT_DIED = 9,
    EVENT_CAST_DONE = 11,
    EVENT_CRIT = 12,
    EVENT_SHIELD = 13,
    EVENT_DIED = 14,
    EVENT_BEFORE_CAST = 15,
    EVENT_BEFORE_CAST_SELECT_TARGET = 16,
    EVENT_AFTER_ACTION = 17,
    EVENT_BEFORE_ROUND_ACTION = 18,
    EVENT_AOE = 20,
    EVENT_LINK_HP = 21,
    EVENT_AFTER_HEAL = 22,
    EVENT_TICK_UPDATE = 23,
    EVENT_WHEN_ACTION_INSERT = 24,
    EVENT_REVIVE = 25,
    EVENT_SUMMONING = 26,
    EVENT_AFTER_AAR = 28, ///< a casting is over, and the caster goes back
    EVENT_DAMAGE_TO_ANGER = 29,
    EVENT_CAN_ADD_EFFECT = 30,
    EVENT_DIED_FORCE = 31,
    EVENT_EXILE = 32,
    EVENT_BEFORE_ACTION_AUX = 33,
    EVENT_READY = 34,
    EVENT_BEFORE_SHIELD_APPLY = 35,
    EVENT_AFTER_FINAL_DAMAGE = 36,
    EVENT_BEFORE_EFFECT1_APPLY = 37,
    EVENT_END = 38
};

}
