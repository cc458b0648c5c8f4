#include "app/models/logic/Battle.h"
#include <algorithm>

/// The effects on a unit: which ones it accepts, and how they end.
namespace logic {

/// Direct damage and outright kills reach units that dodge, too; dodged damage then deals 0.
static bool appliesDespiteDodge(const Effect* effect)
{
    return effect->ei->effect_type == DIRECT_DAMAGE || effect->ei->effect_type == DEATH;
}

bool Unit::AddEffect(Effect* effect)
{
    Battle::ChainGuard chain(*battle); // stops effects that trigger one another without end
    if (!chain.mayContinue())
        return false;
    event::CanAddEffect question{effect};
    battle->Track(question); // another effect can refuse this one, by clearing it in the question
    const bool isRefused = !question.effect;
    if (isRefused || isMissedBy(effect))
        return false;
    Effect* replaced = nullptr;
    if (effect->ei->duration > 0 && !makeRoomFor(effect, replaced))
        return false;

    effects.push_back(effect);
    if (effect->parent)
        effect->parent->adopt(effect); // it will end with its parent
    effect->valid = true;
    effect->Listen();
    effect->Apply();
    battle->Track(event::AddEffect{effect, replaced});
    battle->env.onUnitAddEffect(this, effect);
    return true;
}

/// Whether the unit dodges the effect, or its source is blind. A dodge is drawn once for the whole casting.
bool Unit::isMissedBy(const Effect* effect)
{
    if (!effect->casting->can_dodged)
        return false;
    if (effect->source->is_blind > 0 && !appliesDespiteDodge(effect))
        return true;
    const double chance = Get(UNIT_ATTR_DODGE_PROB, effect->casting);
    Casting::Dodge& dodge = effect->casting->dodge(this);
    if (!dodge.decided && chance > 0) {
        dodge.dodged = battle->althm.Happen(chance);
        dodge.decided = true;
    }
    return dodge.dodged && !appliesDespiteDodge(effect);
}

bool Unit::makeRoomFor(const Effect* effect, Effect*& replaced)
{
    int same = 0;
    for (size_t i = 0; i < effects.size(); ++i) {
        Effect* held = effects[i];
        if (!held->valid || held->source->guid != effect->source->guid || held->ei->spell_id != effect->ei->spell_id ||
            held->ei->effect_type != effect->ei->effect_type)
            continue;
        if (effect->ei->max_stack < 2) {
            replaced = held;
            RemoveEffect(held);
            return true;
        }
        ++same;
    }
    return effect->ei->max_stack < 2 || same < effect->ei->max_stack;
}

void Unit::RemoveEffect(Effect* effect)
{
    if (!effect->valid)
        return;
    effect->Remove();
    battle->Track(event::RemoveEffect{effect});
    effect->Hangup(); // it stops listening to events
    effect->valid = false;
    if (!hasEndedEffects) {
        hasEndedEffects = true;
        battle->unit_clean.push_back(this);
    }
    battle->env.onUnitRemoveEffect(this, effect, /*alsoShared=*/false);
}

bool Unit::hasControlEffect() const
{
    return std::any_of(effects.begin(), effects.end(),
                       [](const Effect* effect) { return effect->valid && effect->ei->isControl(); });
}

void Unit::CleanEffect()
{
    effects.drop([](const Effect* effect) { return !effect->valid; });
    hasEndedEffects = false;
}

/// Removes effects that pass the test, at most `most` of them; 0: no limit. Effects that are added meanwhile stay.
template<class Test>
void Unit::removeEffects(Test test, int most)
{
    int count = 0;
    for (size_t i = 0, held = effects.size(); i < held; ++i) {
        if (!effects[i]->valid || !test(*effects[i]->ei))
            continue;
        RemoveEffect(effects[i]);
        if (++count == most)
            return;
    }
}

void Unit::ClearAllEffects()
{
    removeEffects([](const EffectInfo& ei) { return ei.can_cleanup == 1; });
}

void Unit::ClearDebuff()
{
    removeEffects([](const EffectInfo& ei) { return ei.can_cleanup == 1 && ei.debuff == 1; });
}

void Unit::ClearAllEffectsWhenDied()
{
    removeEffects([](const EffectInfo& ei) { return ei.dead_keep == 0; });
}

void Unit::ClearAllEffectsForce()
{
    removeEffects([](const EffectInfo&) { return true; });
}

void Unit::ClearDuEffectByType(int kind, int most)
{
    removeEffects(
        [&](const EffectInfo& ei) {
            return ei.duration > 0 && ei.can_cleanup == 1 &&
                   (kind == DURATIVE_EFFECT_ALL_BUFF || (kind == DURATIVE_EFFECT_BUFF && ei.debuff == 0) ||
                    (kind == DURATIVE_EFFECT_DEBUFF && ei.debuff == 1));
        },
        most);
}

void Unit::ClearEffectByEntryForce(int64_t entry)
{
    removeEffects([&](const EffectInfo& ei) { return ei.entry == entry; }, 1);
}

}
