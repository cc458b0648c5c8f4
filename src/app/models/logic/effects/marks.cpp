#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that mark the target.
namespace logic {
namespace {

/// The enemies' spells select the target. Each side can have one mark.
class Guidance : public Effect
{
    enum { SOURCE_ANGER = 9, DAMAGE, KILLER_ANGER };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_ADD_EFFECT);
        listen(EVENT_BEFORE_CAST_SELECT_TARGET);
        if (args[DAMAGE] > 0)
            listen(EVENT_BEFORE_DAMAGE);
    }

    void OnAddEffect(event::AddEffect& event) override
    {
        if (event.effect != this && event.effect->ei->effect_type == ei->effect_type &&
            event.effect->target->side == target->side)
            end();
    }

    void OnBeforeCastSelectTarget(event::BeforeCastSelectTarget& event) override
    {
        // Its priority among the effects that redirect castings; 66 is this type's number.
        constexpr int PRIORITY = CHANGE_TARGET_66;
        Casting& started = *event.casting;
        if (started.source->side != target->side && started.spell->can_change == 1 && !target->Died())
            started.redirectEnemyRows(target, PRIORITY);
    }

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.target == target)
            event.damage.layers[LAYER_TARGET].scale += args[DAMAGE];
    }

    /// When the target has died, the source and the killer get anger.
    void remove() override
    {
        if (!target->Died())
            return;
        source->AngerUpdate(args[SOURCE_ANGER], casting);
        if (target->killer && args[KILLER_ANGER] != 0)
            target->killer->AngerUpdate(args[KILLER_ANGER], casting);
    }
};

const Register guidance = effectType<Guidance>(66, checkLasting);

/// Counts how often the same source has set the mark, and shows the number.
class LayeredMark : public Effect
{
    enum { MAXIMUM }; // the next arguments: the buff animation for each count

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_ADD_EFFECT);
    }

    void OnAddEffect(event::AddEffect& event) override
    {
        if (event.effect != this)
            return;
        if (event.replace)
            count_ = std::min(static_cast<const LayeredMark*>(event.replace)->count_ + 1, whole(args[MAXIMUM]));
        constexpr int SHOWS = 8;
        buff_effect_id = whole(args[std::clamp(count_, 1, SHOWS)]);
        target->marks = count_;
    }

    void remove() override { target->marks = 0; }

    int count_ = 1;
};

const Register layered = effectType<LayeredMark>(67, [](const EffectRow& row, const Resources::Report& report) {
    const bool isEmpty = std::all_of(row.arg.begin() + 1, row.arg.begin() + 9, [](double show) { return show == 0; });
    return hasNoFault(
        {{row.duration <= 0, "duration <= 0"}, {row.arg[0] <= 0, "arg0 <= 0"}, {isEmpty, "all of arg1-8 are 0"}},
        report);
});

/// Damage that depends on the count of the layered mark.
class DamageByMark : public Effect
{
    enum { OF_HP, OF_ATTACK };

    void apply() override
    {
        const double amount =
            std::min(get(target, UNIT_ATTR_MAX_HP) * args[OF_HP], get(source, UNIT_ATTR_ATTACK) * args[OF_ATTACK]);
        target->Damage(amount * target->marks, source, casting, this, {.crit = true, .block = true});
    }
};

const Register reader = effectType<DamageByMark>(68, checkInstant);
}
}
