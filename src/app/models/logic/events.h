#pragma once
#include "app/models/logic/arithmetic.h"
#include "app/models/logic/constants.h"

/// Events that effects listen to. Handlers may change the fields marked "read back": the engine uses them afterwards.
namespace logic {

class Casting;
class Effect;
class Unit;
struct SpellInfo;

/// Each event has a struct: `Effect::OnDied` gets an `event::Died`.
namespace event {

struct BeforeAction
{
    static constexpr int ID = EVENT_BEFORE_ACTION;
    Unit* unit;
    SpellInfo* spell;
};
struct AfterDamage
{
    static constexpr int ID = EVENT_AFTER_DAMAGE;
    Unit* source;
    Unit* target;
    double damage; ///< the final amount
    Casting* casting;
    bool overTime;
    bool last_stage;
    double stage_percent;
    Effect* effect;
    double hp_delta; ///< the hp really lost
};
struct AfterRound
{
    static constexpr int ID = EVENT_AFTER_ROUND;
    int round;
};
struct BeforeDamage
{
    static constexpr int ID = EVENT_BEFORE_DAMAGE;
    Unit* source;
    Unit* target;
    SpellInfo* spell;
    DamageDelta& damage; ///< read back
    Casting* casting;
    Effect* effect;
};
struct AfterCast
{
    static constexpr int ID = EVENT_AFTER_CAST;
    Casting* casting;
};
struct AddEffect
{
    static constexpr int ID = EVENT_ADD_EFFECT;
    Effect* effect;
    Effect* replace; ///< the older effect that it replaces, or null
};
struct RemoveEffect
{
    static constexpr int ID = EVENT_REMOVE_EFFECT;
    Effect* effect;
};
struct BeforeRound
{
    static constexpr int ID = EVENT_BEFORE_ROUND;
    int round;
};
struct BeforeUnitDied
{
    static constexpr int ID = EVENT_BEFORE_UNIT_DIED;
    Unit* unit; ///< its hp is read back
};
struct CastDone
{
    static constexpr int ID = EVENT_CAST_DONE;
    Casting* casting;
};
struct Crit
{
    static constexpr int ID = EVENT_CRIT;
    Unit* source;
    Unit* target;
};
struct Shield
{
    static constexpr int ID = EVENT_SHIELD;
    Unit* source;
    Unit* target;
    Casting* casting;
    double damage;          ///< read back
    bool is_shield = false; ///< read back
};
struct Died
{
    static constexpr int ID = EVENT_DIED;
    Unit* unit;
    Unit* killer;
    Casting* casting;
    bool overTime;
};
struct BeforeCast
{
    static constexpr int ID = EVENT_BEFORE_CAST;
    Unit* unit;
    Casting* casting;
};
struct BeforeCastSelectTarget
{
    static constexpr int ID = EVENT_BEFORE_CAST_SELECT_TARGET;
    Casting* casting; ///< its target change is read back
};
struct AfterAction
{
    static constexpr int ID = EVENT_AFTER_ACTION;
    Unit* unit;
    Unit* next_unit;
};
struct BeforeRoundAction
{
    static constexpr int ID = EVENT_BEFORE_ROUND_ACTION;
    Unit* unit;
    SpellInfo* spell;
    bool insert_cast = false; ///< read back: something else was cast instead
};
struct Aoe
{
    static constexpr int ID = EVENT_AOE;
    Unit* source;
    Unit* target;
    Casting* casting;
    Effect* effect;
    double damage; ///< read back
};
struct LinkHp
{
    static constexpr int ID = EVENT_LINK_HP;
    double value; ///< read back: below 0 for damage, above for healing
    Unit* source;
    Unit* target;
    Casting* casting;
    Effect* effect;
};
struct AfterHeal
{
    static constexpr int ID = EVENT_AFTER_HEAL;
    Unit* source;
    Unit* target;
    double heal;
    Casting* casting;
    bool overTime;
    bool last_stage;
    Effect* effect;
};
struct TickUpdate
{
    static constexpr int ID = EVENT_TICK_UPDATE;
};
struct WhenActionInsert
{
    static constexpr int ID = EVENT_WHEN_ACTION_INSERT;
    Unit* unit;
    SpellInfo* spell;
};
struct Revive
{
    static constexpr int ID = EVENT_REVIVE;
    Unit* unit;
};
struct Summoning
{
    static constexpr int ID = EVENT_SUMMONING;
    Unit* unit;
};
struct AfterAar
{
    static constexpr int ID = EVENT_AFTER_AAR;
    Casting* casting;
};
struct DamageToAnger
{
    static constexpr int ID = EVENT_DAMAGE_TO_ANGER;
    Unit* source;
    Unit* target;
    Casting* casting;
    Effect* effect;
    double damage; ///< read back
};
struct CanAddEffect
{
    static constexpr int ID = EVENT_CAN_ADD_EFFECT;
    Effect* effect; ///< read back: null refuses the effect
};
struct DiedForce
{
    static constexpr int ID = EVENT_DIED_FORCE;
    Unit* unit;
    Unit* killer;
    Casting* casting;
};
struct Exile
{
    static constexpr int ID = EVENT_EXILE;
    Unit* unit;
    int in_or_out; ///< 0: the unit is back
};
struct BeforeActionAux
{
    static constexpr int ID = EVENT_BEFORE_ACTION_AUX;
    Unit* unit;
    SpellInfo* spell; ///< read back
};
struct Ready
{
    static constexpr int ID = EVENT_READY;
};
struct BeforeShieldApply
{
    static constexpr int ID = EVENT_BEFORE_SHIELD_APPLY;
    Effect* effect; ///< the shield
    Shield& event;  ///< read back: the damage to the shield
};
struct AfterFinalDamage : AfterDamage
{
    static constexpr int ID = EVENT_AFTER_FINAL_DAMAGE;
};
struct BeforeEffect1Apply
{
    static constexpr int ID = EVENT_BEFORE_EFFECT1_APPLY;
    Unit* source;
    Unit* target;
    Casting* casting;
    Effect* effect;
    double ignoredDefence; ///< read back: a share
};

}

}
