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

/// One instance of an effect type: what a source unit does to a target unit within a casting.
/// A type says in `Listen` which events it hears, and does its work in `apply`, `remove` and the handlers.
/// The base counts its duration down and ends it.
class Effect
{
public:
    Effect() = default;
    Effect(const Effect&) = delete;
    Effect& operator=(const Effect&) = delete;

    void Init(Unit* source, Unit* target, EffectInfo* ei, Casting* casting, Battle* battle, Effect* parent = nullptr);

    /// Called by the unit that takes the effect, and when it ends there.
    void Apply();
    void Remove();
    /// Subscribes. Types call the base first, then `listen` to events of their own.
    virtual void Listen();
    void Hangup();

    /// The kind of hp change shown with its numbers.
    virtual int GetHPChangeType() const { return HP_CHANGE_TYPE_NORMAL; }
    /// Whether its lasting show stays on a dead unit.
    virtual bool IsShowWhenDied() const { return false; }
    void RemoveEffectShow();
    void ChangeEffectShow(int show);
    /// The formation aura's extra team energy; none for every other type.
    virtual std::optional<double> getSuperValue() const { return {}; }
    /// The units that a life link binds; empty for every other type.
    virtual Units linked() const { return {}; }

    /// The next tick at which an effect that hears every tick does anything.
    virtual double nextTick() const { return NEVER; }
    static constexpr double NEVER = 1e9;
    /// Some hide their lasting show for a while.
    virtual bool isBuffVisible() const { return true; }
    /// By how much the holder is shown larger, 1 being twice its size.
    virtual double modelSize() const { return 0; }
    /// The child ends with this effect.
    void adopt(Effect* child);
    /// Ends the effect on its target.
    void ineffective();

    template<class Event>
    void hear(Event& event)
    {
        pass(event);
    }
    bool hears(int event) const { return heard_ >> event & 1; }

    Battle* battle = nullptr;
    BattleEnvironment* env = nullptr;
    int guid = 0;
    EffectInfo* ei = nullptr;
    Unit* source = nullptr;
    Unit* target = nullptr;
    Casting* casting = nullptr;
    std::array<double, 13> args{}; ///< the row's arguments; a type may change its copy
    double duration = 0;           ///< what is left of it; effects may add fractions
    Unit* pseud_source = nullptr;  ///< whose action ends count, for effects that end by source
    Unit* pseud_source_update = nullptr;
    int end_type = -1;
    int delay = 0;
    int journey = 0;
    bool valid = false; ///< a unit holds it
    bool used = false;  ///< its casting has done with it
    bool is_show = true;
    int buff_effect_id = 0;
    /// One crit and one block outcome for all stages and targets of the effect.
    bool crited = false, crit = false, blocked = false, block = false;
    double s_cm = 0, t_bm = 0;
    bool multistage = false; ///< another stage is due

    Effect* parent = nullptr;
    Effect* first_child = nullptr; ///< children in the order in which their targets took them
    Effect* last_child = nullptr;
    Effect* next_child = nullptr;

protected:
    /// The type's work when a unit takes it. False asks for the spell's hit display.
    virtual bool apply() { return true; }
    virtual void remove() {}

    /// Subscribes once in the effect's life; false when it already was.
    bool listen(int event);
    void hangup(int event);

    bool happen(double chance);
    /// The attribute as this effect sees it: in an ultimate, the caster's attack is its team's.
    double get(const Unit* unit, int attribute) const;
    /// Changes an attribute; give the layer that comes back to the call that undoes it.
    Layer update(Unit* unit, int attribute, double value, double scale, Layer layer);
    /// Puts another effect row on a living unit at once. None when it wasn't taken.
    Effect* addEffectByEntry(double entry, Unit* target, Unit* source, Casting* casting, double level,
                             Effect* parent = nullptr);
    void removeChildren();
    /// From 0.980 to 1.020.
    double drawFix();
    /// For types that act only in some spell classes: four flags for basic attack, aux, skill and ultimate.
    bool isForClass(int spellClass, size_t firstFlag) const;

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

private:
    void pass(event::BeforeAction& event) { OnBeforeAction(event); }
    void pass(event::AfterDamage& event) { OnAfterDamage(event); }
    void pass(event::AfterRound& event);
    void pass(event::BeforeDamage& event) { OnBeforeDamage(event); }
    void pass(event::AfterCast& event) { OnAfterCast(event); }
    void pass(event::AddEffect& event) { OnAddEffect(event); }
    void pass(event::RemoveEffect& event) { OnRemoveEffect(event); }
    void pass(event::BeforeRound& event) { OnBeforeRound(event); }
    void pass(event::BeforeUnitDied& event) { OnBeforeUnitDied(event); }
    void pass(event::CastDone& event);
    void pass(event::Crit& event) { OnCrit(event); }
    void pass(event::Shield& event) { OnShield(event); }
    void pass(event::Died& event);
    void pass(event::BeforeCast& event) { OnBeforeCast(event); }
    void pass(event::BeforeCastSelectTarget& event) { OnBeforeCastSelectTarget(event); }
    void pass(event::AfterAction& event);
    void pass(event::BeforeRoundAction& event) { OnBeforeRoundAction(event); }
    void pass(event::Aoe& event) { OnAoe(event); }
    void pass(event::LinkHp& event) { OnLinkHp(event); }
    void pass(event::AfterHeal& event) { OnAfterHeal(event); }
    void pass(event::TickUpdate& event) { OnTickUpdate(event); }
    void pass(event::WhenActionInsert& event) { OnWhenActionInsert(event); }
    void pass(event::Revive& event) { OnRevive(event); }
    void pass(event::Summoning& event) { OnSummoning(event); }
    void pass(event::AfterAar& event) { OnAfterAar(event); }
    void pass(event::DamageToAnger& event) { OnDamageToAnger(event); }
    void pass(event::CanAddEffect& event) { OnCanAddEffect(event); }
    void pass(event::DiedForce& event) { OnDiedForce(event); }
    void pass(event::Exile& event) { OnExile(event); }
    void pass(event::BeforeActionAux& event) { OnBeforeActionAux(event); }
    void pass(event::Ready& event) { OnReady(event); }
    void pass(event::BeforeShieldApply& event) { OnBeforeShieldApply(event); }
    void pass(event::AfterFinalDamage& event) { OnAfterFinalDamage(event); }
    void pass(event::BeforeEffect1Apply& event) { OnBeforeEffect1Apply(event); }

    void countSourceAction(Unit* ended, Unit* next);
    void movePseudoSource(Unit* died);
    /// The living unit that acts before the given one, or the target when there is none.
    Unit* actsBefore(Unit* unit) const;

    uint64_t subscribed_ = 0; ///< events that it ever subscribed to
    uint64_t heard_ = 0;      ///< those that it still hears
};

}
