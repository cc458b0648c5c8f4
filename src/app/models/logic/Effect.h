#pragma once
#include "app/models/logic/Attributes.h"
#include "app/models/logic/SpellInfo.h"
#include "app/models/logic/Units.h"
#include "app/models/logic/events.h"
#include <array>
#include <cstdint>
#include <optional>

namespace logic {

class Battle;
class BattleEnvironment;

/// One instance of an effect type: what a source unit does to a target unit within a casting. A type subscribes to
/// events in `Listen`, and does its work in `apply`, `remove` and the event handlers. This base class counts the
/// duration down and ends the effect.
class Effect
{
public:
    Effect() = default;
    Effect(const Effect&) = delete;
    Effect& operator=(const Effect&) = delete;

    void Init(Unit* source, Unit* target, EffectInfo* ei, Casting* casting, Battle* battle, Effect* parent = nullptr);

    /// Called when the target gets the effect, and when the effect ends.
    void Apply();
    void Remove();
    /// Subscribes to the events that count the duration down and end the effect. Overrides call the base first, then
    /// `listen` for their own events.
    virtual void Listen();
    /// Ends all subscriptions, for good.
    void Hangup();

    /// How the numbers of its hp changes are shown.
    virtual int GetHPChangeType() const { return HP_CHANGE_TYPE_NORMAL; }
    /// Whether its buff animation stays on a dead unit.
    virtual bool IsShowWhenDied() const { return false; }
    void RemoveEffectShow();
    /// Replaces the buff animation. Does nothing for a number that isn't above 0.
    void ChangeEffectShow(int animation);
    /// What a formation aura adds to the energy of each action; empty for every other type.
    virtual std::optional<double> getSuperValue() const { return {}; }
    /// The units that a life link binds; empty for every other type.
    virtual Units linked() const { return {}; }

    /// For effects that listen to every tick: the next tick in which they do anything.
    virtual double nextTick() const { return NEVER; }
    static constexpr double NEVER = 1e9;
    /// False while the type hides its buff animation.
    virtual bool isBuffVisible() const { return true; }
    /// By how much the target is enlarged; 1 is twice its size.
    virtual double modelSize() const { return 0; }
    /// Makes the child end with this effect.
    void adopt(Effect* child);
    void end();

    template<class Event>
    void notify(Event& event)
    {
        handle(event);
    }
    bool listensTo(int event) const { return activeEvents_ >> event & 1; }

    Battle* battle = nullptr;
    BattleEnvironment* env = nullptr;
    int guid = 0;
    EffectInfo* ei = nullptr;
    Unit* source = nullptr;
    Unit* target = nullptr;
    Casting* casting = nullptr;
    std::array<double, 13> args{}; ///< the row's arguments; a type may change its copy
    double duration = 0;           ///< what is left of it; effects may add fractions
    /// For effects that end by source: the unit whose actions are counted, and the one that takes its place after the
    /// running action. The source's place is taken when it dies.
    Unit *pseud_source = nullptr, *pseud_source_update = nullptr;
    int end_type = -1;
    int delay = 0;      ///< ticks until it lands
    int journey = 0;    ///< the same at the start
    bool valid = false; ///< a unit holds it
    bool used = false;  ///< its casting has finished with it
    bool is_show = true;
    int buff_effect_id = 0;
    /// Crit and block are drawn once for all stages of the effect.
    bool crited = false; ///< it is drawn, whatever the outcome
    bool isCrit = false, isBlockDrawn = false, isBlocked = false;
    double s_cm = 0, t_bm = 0; ///< the bonus of the crit, the reduction of the block
    bool multistage = false;   ///< another stage is due

    Effect* parent = nullptr;
    Effect* first_child = nullptr; ///< children in the order in which their targets took them
    Effect* last_child = nullptr;
    Effect* next_child = nullptr;

protected:
    /// The type's work when the target gets the effect. Types without any don't count as a blow.
    virtual void apply() { isBlow_ = false; }
    virtual void remove() {}

    /// Subscribes to an event, unless the effect has ever done so before.
    void listen(int event);
    void hangup(int event);

    bool happen(double chance);
    /// An attribute's value for this effect: in an ultimate, the caster's attack is that of its team.
    double get(const Unit* unit, int attribute) const;
    /// Changes an attribute. To undo the change, pass the negative amounts and the returned layer.
    Layer update(Unit* unit, int attribute, double value, double scale, Layer layer = 1);
    /// Immediately adds the effect of another row to a living unit. Null when the unit refused it.
    Effect* addEffectByEntry(double entry, Unit* target, Unit* source, Casting* casting, double level,
                             Effect* parent = nullptr);
    void removeChildren();
    /// A random factor from 0.980 to 1.020.
    double drawVariation();
    /// For types that only work in some spell classes. Four arguments, from `firstFlag` on, are the flags for basic
    /// attack, aux, skill and ultimate.
    bool isForSpellClass(int spellClass, size_t firstFlag) const;
    /// For `OnAfterAction`, in effects that end by source: whether the duration counts this action.
    bool isActionCounted(const Unit* ended) const;

    virtual void OnBeforeAction(event::BeforeAction&) {}
    virtual void OnAfterDamage(event::AfterDamage&) {}
    virtual void OnAfterRound(event::AfterRound&) {}
    virtual void OnBeforeDamage(event::BeforeDamage&) {}
    virtual void OnAfterCast(event::AfterCast&) {}
    virtual void OnAddEffect(event::AddEffect&) {}
    virtual void OnRemoveEffect(event::RemoveEffect&) {}
    virtual void OnBeforeRound(event::BeforeRound&) {}
    virtual void OnBeforeUnitDied(event::BeforeUnitDied&) {}
    virtual void OnCastDone(event::CastDone&) {}
    virtual void OnCrit(event::Crit&) {}
    virtual void OnShield(event::Shield&) {}
    virtual void OnDied(event::Died&) {}
    virtual void OnBeforeCast(event::BeforeCast&) {}
    virtual void OnBeforeCastSelectTarget(event::BeforeCastSelectTarget&) {}
    virtual void OnAfterAction(event::AfterAction&) {}
    virtual void OnBeforeRoundAction(event::BeforeRoundAction&) {}
    virtual void OnAoe(event::Aoe&) {}
    virtual void OnLinkHp(event::LinkHp&) {}
    virtual void OnAfterHeal(event::AfterHeal&) {}
    virtual void OnTickUpdate(event::TickUpdate&) {}
    virtual void OnWhenActionInsert(event::WhenActionInsert&) {}
    virtual void OnRevive(event::Revive&) {}
    virtual void OnSummoning(event::Summoning&) {}
    virtual void OnAfterAar(event::AfterAar&) {}
    virtual void OnDamageToAnger(event::DamageToAnger&) {}
    virtual void OnCanAddEffect(event::CanAddEffect&) {}
    virtual void OnDiedForce(event::DiedForce&) {}
    virtual void OnExile(event::Exile&) {}
    virtual void OnBeforeActionAux(event::BeforeActionAux&) {}
    virtual void OnReady(event::Ready&) {}
    virtual void OnBeforeShieldApply(event::BeforeShieldApply&) {}
    virtual void OnAfterFinalDamage(event::AfterFinalDamage&) {}
    virtual void OnBeforeEffect1Apply(event::BeforeEffect1Apply&) {}

    bool isBlow_ = true; ///< counts in the player's combo

private:
    void handle(event::BeforeAction& event) { OnBeforeAction(event); }
    void handle(event::AfterDamage& event) { OnAfterDamage(event); }
    void handle(event::AfterRound& event);
    void handle(event::BeforeDamage& event) { OnBeforeDamage(event); }
    void handle(event::AfterCast& event) { OnAfterCast(event); }
    void handle(event::AddEffect& event) { OnAddEffect(event); }
    void handle(event::RemoveEffect& event) { OnRemoveEffect(event); }
    void handle(event::BeforeRound& event) { OnBeforeRound(event); }
    void handle(event::BeforeUnitDied& event) { OnBeforeUnitDied(event); }
    void handle(event::CastDone& event);
    void handle(event::Crit& event) { OnCrit(event); }
    void handle(event::Shield& event) { OnShield(event); }
    void handle(event::Died& event);
    void handle(event::BeforeCast& event) { OnBeforeCast(event); }
    void handle(event::BeforeCastSelectTarget& event) { OnBeforeCastSelectTarget(event); }
    void handle(event::AfterAction& event);
    void handle(event::BeforeRoundAction& event) { OnBeforeRoundAction(event); }
    void handle(event::Aoe& event) { OnAoe(event); }
    void handle(event::LinkHp& event) { OnLinkHp(event); }
    void handle(event::AfterHeal& event) { OnAfterHeal(event); }
    void handle(event::TickUpdate& event) { OnTickUpdate(event); }
    void handle(event::WhenActionInsert& event) { OnWhenActionInsert(event); }
    void handle(event::Revive& event) { OnRevive(event); }
    void handle(event::Summoning& event) { OnSummoning(event); }
    void handle(event::AfterAar& event) { OnAfterAar(event); }
    void handle(event::DamageToAnger& event) { OnDamageToAnger(event); }
    void handle(event::CanAddEffect& event) { OnCanAddEffect(event); }
    void handle(event::DiedForce& event) { OnDiedForce(event); }
    void handle(event::Exile& event) { OnExile(event); }
    void handle(event::BeforeActionAux& event) { OnBeforeActionAux(event); }
    void handle(event::Ready& event) { OnReady(event); }
    void handle(event::BeforeShieldApply& event) { OnBeforeShieldApply(event); }
    void handle(event::AfterFinalDamage& event) { OnAfterFinalDamage(event); }
    void handle(event::BeforeEffect1Apply& event) { OnBeforeEffect1Apply(event); }

    void countActingUnit();
    void countAction(Unit* ended, Unit* next);
    Unit* countedAfter(Unit* next);
    void replaceCountedUnit(Unit* died);
    /// The living unit before this one in the action order, or the target when there is none.
    Unit* previousInOrder(Unit* unit) const;

    uint64_t subscribed_ = 0;   ///< events that it ever subscribed to
    uint64_t activeEvents_ = 0; ///< those that it still listens to
};

}
