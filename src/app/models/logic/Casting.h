#pragma once
#include "app/models/logic/Unit.h"
#include "app/models/logic/Units.h"
#include <optional>

namespace logic {

/// Redirects a casting while it selects its targets. Effect rows without a list select theirs by their target code.
struct TargetChange
{
    int priority;                         ///< `CHANGE_TARGET_*`
    std::span<std::optional<Units>> rows; ///< by position in `effect_infos`: `Casting::makeRowLists`
    Unit* fixed = nullptr;                ///< the given target of the casting, for all rows
};

/// One spell being cast by one unit: the way there, the wind-up, the effects until each has landed, the way back.
class Casting
{
public:
    Casting(int guid, Unit* source, SpellInfo* spell, int ctype, Unit* target, Battle* battle);

    /// Chooses the targets. False when there is no main target: the casting doesn't start.
    bool Init();
    /// An inserted ultimate that isn't yet on its way back.
    bool IsPriority() const { return ctype == CASTING_TYPE_INSERT && spell->clas == SPELL_CLASS_SUPER && !isOver(); }
    /// Whether the unit is a target, of one row when one is given.
    bool IsTarget(const Unit* unit, const EffectInfo* row = nullptr) const;
    /// Whether the unit may still be hit: the screen keeps such units in the light.
    bool IsProbableTarget(const Unit* unit) const;
    /// Whether the caster is on its way back, or has finished.
    bool isOver() const { return state == UNIT_STATE_RESET || state == UNIT_STATE_IDLE; }
    bool isLogicComplete() const { return isOver() || state >= UNIT_STATE_ZOMBIE; }
    /// Whether the caster has been walking back for long enough that the next unit of its side can act.
    bool letsFriendsAct() const
    {
        const bool isBack = state == UNIT_STATE_IDLE;
        const int walked = journey - delay; // ticks
        return isBack || (state == UNIT_STATE_RESET && walked >= TICKS_BACK);
    }
    /// 0: the main target; otherwise the first target of the first row. For other users of the engine.
    Unit* GetTargetByIndex(int index) const;
    void Update();
    /// The number of next updates that would only count down, and a way to do so many at once.
    int idleTicks() const;
    void skipTicks(int count);
    void Interrupt(int interruption);

    /// Changes an attribute of one target for this casting alone.
    void UpdateDelta(const Unit* target, int attribute, double value, double scale);
    const Scaled* delta(const Unit* target, int attribute) const;
    /// Whether an effect with this priority can redirect the casting now.
    bool mayChangeTarget(int priority) const { return !change_target || change_target->priority >= priority; }
    /// A place for each row's list, null at first, to be filled and put into a `TargetChange`.
    std::span<std::optional<Units>> makeRowLists();

    /// Redirects all rows that aim at the caster's enemies to this unit, if an effect with this priority can do so now.
    void redirectEnemyRows(Unit* unit, int priority);

    /// One dodge roll for all effects of this casting on one target.
    struct Dodge
    {
        int guid;
        bool dodged = false;
        bool decided = false;
    };
    Dodge& dodge(const Unit* target);
    bool isDodgedBy(const Unit* target) const;

    Battle* battle;
    int guid;
    Unit* source;
    SpellInfo* spell;
    int ctype;
    bool valid = true;
    List<EffectInfo*> effect_infos;
    std::span<Units> targets_group; ///< by position in `effect_infos`; empty for a row without targets
    Unit* mark = nullptr;           ///< the main target
    List<Effect*> effects;          ///< those still to arrive, or with another stage
    bool not_recover_anger = false;
    Scaled damage; ///< a layer on every hit of this casting
    int state = UNIT_STATE_IDLE;
    int intr_state = INTERRUPT_STATE_NONE;
    int delay = 0;        ///< ticks that are left of the present phase
    int journey = 0;      ///< ticks that it takes in all
    int cast_tick = 0;    ///< ticks since the strike
    bool isPause = false; ///< by an ultimate
    bool can_dodged;
    std::optional<TargetChange> change_target;
    std::optional<double> trueDamage; ///< dealt by its effects of that type; set by the effect that started it
    Unit* helper = nullptr;           ///< a guard that takes the blow for the recipient
    Unit* recipient = nullptr;        ///< the guarded unit, at which the casting was aimed
    Effect* helper_effect = nullptr;  ///< makes the helper step in
    bool trigger33 = false;           ///< an extra casting after another one
    Unit* revive_unit = nullptr;      ///< the last unit that it has revived

private:
    struct Delta
    {
        int guid;
        int attribute;
        Scaled layer;
    };

    struct Point
    {
        double x, y;
    };

    static constexpr int TICKS_BACK = 2; ///< see `letsFriendsAct`

    void gatherRows();
    void gatherOtherBeforeFightSpells();
    void gatherOtherLeaderSpells();
    void gather(const SpellInfo& spell);
    void chooseTargets();
    void beginMove();
    Point sprintGoal() const;
    void cast();
    void updateCast();
    void land(Effect* effect);
    void finishCast();
    void enterPhase(int phase, int ticks);
    void reset();
    /// While the caster runs, its position is already the goal; this sets the point that it has reached.
    void calCurPosition();
    /// Drops the effects that are lost when their caster is interrupted before they land.
    void dropEffectsOnTheWay();
    void endCasting();

    List<Delta> deltas_;
    List<Dodge> dodges_;
};

}
