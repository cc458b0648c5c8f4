#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that single out the unit that holds them.
namespace logic {
namespace {

/// The enemies' spells aim at the holder. One mark a side.
class Effect66 : public Effect
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_ADD_EFFECT);
        listen(EVENT_BEFORE_CAST_SELECT_TARGET);
        if (args[10] > 0)
            listen(EVENT_BEFORE_DAMAGE);
    }

    void OnAddEffect(event::AddEffect& event) override
    {
        if (event.effect != this && event.effect->ei->effect_type == ei->effect_type &&
            event.effect->target->side == target->side)
            ineffective();
    }

    void OnBeforeCastSelectTarget(event::BeforeCastSelectTarget& event) override
    {
        Casting& started = *event.casting;
        if (started.source->side != target->side && started.spell->can_change == 1 &&
            started.mayChangeTarget(CHANGE_TARGET_66) && !target->Died())
            started.turnEnemyRowsTo(target, CHANGE_TARGET_66);
    }

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.target == target)
            event.damage.layers[4].scale += args[10];
    }

    /// Whoever set the mark and whoever killed the holder are paid.
    void remove() override
    {
        if (!target->Died())
            return;
        source->AngerUpdate(args[9], casting);
        if (target->killer && args[11] != 0)
            target->killer->AngerUpdate(args[11], casting);
    }
};

const Register guidance = effectType<Effect66>(66, checkLasting);

/// Counts how often the same source has set it, and shows the count.
class Effect67 : public Effect
{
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
            count_ = std::min(static_cast<const Effect67*>(event.replace)->count_ + 1, whole(args[0]));
        constexpr int SHOWS = 8;
        buff_effect_id = whole(args[std::clamp(count_, 1, SHOWS)]);
        target->layer = count_;
    }

    void remove() override { target->layer = 0; }

    int count_ = 1;
};

const Register layered = effectType<Effect67>(67, [](const EffectRow& row, const Resources::Report& report) {
    const bool isEmpty = std::all_of(row.arg.begin() + 1, row.arg.begin() + 9, [](double show) { return show == 0; });
    return hasNone(
        {{row.duration <= 0, "duration <= 0"}, {row.arg[0] <= 0, "arg0 <= 0"}, {isEmpty, "all of arg1-8 are 0"}},
        report);
});

/// Damage by the count of the layered mark.
class Effect68 : public Effect
{
    bool apply() override
    {
        const double amount =
            std::min(get(target, UNIT_ATTR_MAX_HP) * args[0], get(source, UNIT_ATTR_ATTACK) * args[1]);
        target->Damage(amount * target->layer, source, casting, this, {.crit = true, .block = true});
        return false;
    }
};

const Register reader = effectType<Effect68>(68, checkInstant);

}
}
