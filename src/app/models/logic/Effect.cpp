#include "app/models/logic/Effect.h"
#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"
#include <algorithm>
#include <utility>

namespace logic {

void Effect::Init(Unit* source, Unit* target, EffectInfo* ei, Casting* casting, Battle* battle, Effect* parent)
{
    this->battle = battle;
    env = &battle->env;
    guid = battle->counter();
    this->ei = ei;
    this->source = source;
    this->target = target;
    this->casting = casting;
    this->parent = parent;
    buff_effect_id = whole(ei->show.buff_effect_id);
    if (ei->speed > 0) { // it flies to the target, always from the source's own place, even if the source has left it
        const double distance =
            std::max(std::fabs(target->px - source->def_px), std::fabs(target->py - source->def_py));
        delay = whole(roundHalf(distance / ei->speed));
    } else {
        delay = ei->delay;
    }
    journey = delay;
    args = ei->args;
}

void Effect::Apply()
{
    isBlow_ = true;
    apply(); // sets `isBlow_` to false if this type does nothing when it begins
    if (isBlow_)
        env->showSpellApplyEffect(this); // counts it in the player's combo
}

void Effect::Remove()
{
    remove();
    removeChildren();
}

void Effect::removeChildren()
{
    for (Effect* child = first_child; child; child = child->next_child)
        child->end();
}

void Effect::adopt(Effect* child)
{
    (last_child ? last_child->next_child : first_child) = child;
    last_child = child;
}

void Effect::end()
{
    target->RemoveEffect(this);
}

void Effect::RemoveEffectShow()
{
    env->onUnitRemoveEffect(target, this, /*alsoShared=*/true);
    buff_effect_id = whole(ei->show.buff_effect_id); // the row's own one, for the next time
}

void Effect::ChangeEffectShow(int animation)
{
    if (animation <= 0)
        return;
    env->onUnitRemoveEffect(target, this, /*alsoShared=*/true);
    buff_effect_id = animation;
    env->onUnitAddEffect(target, this);
}

void Effect::listen(int event)
{
    const uint64_t bit = uint64_t{1} << event;
    if (subscribed_ & bit) // an effect with several stages is added again for each
        return;
    subscribed_ |= bit;
    activeEvents_ |= bit;
    battle->RegisterEvent(event, this);
}

void Effect::hangup(int event)
{
    const uint64_t bit = uint64_t{1} << event;
    battle->noteLostListeners(activeEvents_ & bit);
    activeEvents_ &= ~bit;
}

void Effect::Hangup()
{
    battle->noteLostListeners(activeEvents_); // it will remove the effect from their lists
    activeEvents_ = 0;
}

void Effect::Listen()
{
    if (ei->duration <= 0) { // lasts as long as its casting
        listen(EVENT_CAST_DONE);
        return;
    }
    duration = ei->duration;
    if (ei->duration_end_type == EFFECT_DURATION_END_BY_TARGET) {
        end_type = EFFECT_DURATION_END_BY_TARGET;
        listen(EVENT_AFTER_ACTION);
        const bool isTargetActing = battle->cur_unit == target;
        if (isTargetActing)
            ++duration; // the running action doesn't count
    } else if (ei->duration_end_type == EFFECT_DURATION_END_BY_SOURCE) {
        countActingUnit();
    } else {
        end_type = EFFECT_DURATION_END_BY_ROUND;
        listen(EVENT_AFTER_ROUND);
    }
    if (ei->remove_by_giverdeath == 1)
        listen(EVENT_DIED);
}

/// For effects that end by source. They last until the unit that is acting now has acted `duration` more times. Usually
/// that is the source, but it can also cast spells while somebody else acts. Either way, they last for whole rounds.
void Effect::countActingUnit()
{
    end_type = EFFECT_DURATION_END_BY_SOURCE;
    pseud_source = battle->cur_unit;
    ++duration; // the running action doesn't count
    listen(EVENT_AFTER_ACTION);
    listen(EVENT_DIED); // if that unit dies, another one takes its place
}

Unit* Effect::previousInOrder(Unit* unit) const
{
    Unit* before = battle->warriors.GetPre(unit);
    return before ? before : target;
}

void Effect::handle(event::AfterAction& event)
{
    OnAfterAction(event);
    if (end_type == EFFECT_DURATION_END_BY_SOURCE)
        countAction(event.unit, event.next_unit);
    else if (end_type == EFFECT_DURATION_END_BY_TARGET && event.unit == target && --duration <= 0)
        end();
}

bool Effect::isActionCounted(const Unit* ended) const
{
    const bool hasJustBegun = duration > ei->duration; // `countActingUnit` has added one for that action
    return end_type == EFFECT_DURATION_END_BY_SOURCE && ended == pseud_source && !hasJustBegun;
}

/// Counts an action that has ended, if it was one of `pseud_source`, the unit that `countActingUnit` has chosen.
void Effect::countAction(Unit* ended, Unit* next)
{
    if (!pseud_source) { // the effect began before the first turn, when nobody was acting
        // The first turn is a leader's, who isn't in the order: so this is the target.
        pseud_source = previousInOrder(ended);
        --duration; // `countActingUnit` has added one for the running action, but there was none
    }
    if (ended != pseud_source)
        return;
    if (--duration <= 0)
        end();
    else
        pseud_source = countedAfter(next);
}

/// The unit whose actions are counted from now on, when `next` begins to act: the same as before, unless it is dead.
Unit* Effect::countedAfter(Unit* next)
{
    if (pseud_source_update) // it died in its own action, and `replaceCountedUnit` has chosen another
        return std::exchange(pseud_source_update, nullptr);
    if (!pseud_source->Died())
        return pseud_source;
    // It had already died when somebody else cast this effect during its action. As it has left the order since, the
    // unit before `next` takes its place.
    return previousInOrder(next);
}

void Effect::handle(event::Died& event)
{
    OnDied(event);
    if (ei->remove_by_giverdeath == 1 && event.unit == source)
        end();
    else if (end_type == EFFECT_DURATION_END_BY_SOURCE)
        replaceCountedUnit(event.unit);
}

/// Chooses the next unit whose actions are counted, if this one was.
void Effect::replaceCountedUnit(Unit* died)
{
    if (died == pseud_source) {
        // If the unit dies in its own action, the end of that action still counts. Then `countAction` replaces it.
        const bool isActing = battle->cur_unit == died;
        if (isActing)
            pseud_source_update = previousInOrder(died);
        else
            pseud_source = previousInOrder(died);
    } else if (died == pseud_source_update) { // the replacement has died, too
        pseud_source_update = previousInOrder(died);
    }
}

void Effect::handle(event::AfterRound& event)
{
    OnAfterRound(event);
    if (end_type == EFFECT_DURATION_END_BY_ROUND && --duration <= 0)
        end();
}

void Effect::handle(event::CastDone& event)
{
    OnCastDone(event);
    if (event.casting == casting && ei->duration <= 0)
        end();
}

bool Effect::happen(double chance)
{
    return battle->althm.Happen(chance);
}

double Effect::get(const Unit* unit, int attribute) const
{
    if (attribute == UNIT_ATTR_ATTACK && unit == casting->source && casting->spell->clas == SPELL_CLASS_SUPER)
        return unit->team()->team_attack;
    return unit->Get(attribute, casting);
}

Layer Effect::update(Unit* unit, int attribute, double value, double scale, Layer layer)
{
    env->showEffectUpdate(this, unit, attribute, value);
    return unit->Update(attribute, value, scale, layer);
}

Effect* Effect::addEffectByEntry(double entry, Unit* target, Unit* source, Casting* casting, double level,
                                 Effect* parent)
{
    if (target->Died())
        return nullptr;
    EffectInfo* info = battle->GetEffectInfo(entry, level);
    if (!info) {
        battle->logBattleError("[CANNOT GET EFFECT INFO]: entry:{}", numberText(entry));
        return nullptr;
    }
    const EffectType* type = findEffectType(info->effect_type);
    if (!type) {
        battle->logBattleError("[CANNOT GET EFFECT TYPE]: effect type {}", info->effect_type);
        return nullptr;
    }
    Effect* effect = type->make(battle->arena);
    effect->Init(source, target, info, casting, battle, parent);
    return target->AddEffect(effect) ? effect : nullptr;
}

double Effect::drawVariation()
{
    return (980 + battle->althm.Intn(41)) / 1000;
}

bool Effect::isForSpellClass(int spellClass, size_t firstFlag) const
{
    switch (spellClass) {
    case SPELL_CLASS_STRIKE:
        return args[firstFlag] == 1;
    case SPELL_CLASS_AUX:
        return args[firstFlag + 1] == 1;
    case SPELL_CLASS_SKILL:
        return args[firstFlag + 2] == 1;
    case SPELL_CLASS_SUPER:
        return args[firstFlag + 3] == 1;
    default:
        return false;
    }
}

}
