#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"
#include <numeric>
#include <set>

/// Effects that change other effects, or link units.
namespace logic {
namespace {

/// Removes lasting effects by kind, or single ones by entry.
class EffectDispel : public Effect
{
    enum { KIND, MAXIMUM = 9, FIRST_ENTRY, SECOND_ENTRY };

    void apply() override
    {
        constexpr int BY_ENTRY = 4; // the other kinds are those of `DurativeEffect`: all effects, buffs, debuffs
        if (args[KIND] != BY_ENTRY) {
            const int most = whole(std::ceil(args[MAXIMUM])); // a fraction at some levels of the spell
            target->ClearDuEffectByType(whole(args[KIND]), most);
            return;
        }
        for (double entry : {args[FIRST_ENTRY], args[SECOND_ENTRY]})
            if (entry != 0)
                target->ClearEffectByEntryForce(entryOf(entry));
    }
};

const Register dispel = effectType<EffectDispel>(19, [](const EffectRow& row, const Resources::Report& report) {
    const double kind = row.arg[0];
    return hasNoFault({{row.duration != 0, "duration ~= 0"},
                       {kind != 1 && kind != 2 && kind != 3 && kind != 4, "arg0 not in (1,2,3,4)"},
                       {row.arg[9] < 0, "arg9 < 0"}},
                      report);
});

/// Copies itself to the units that the target damages.
class Infect : public Effect
{
    enum { FIRST_EFFECT = 1, LAST_EFFECT = 5, CHANCE = 9 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_DAMAGE);
        listen(EVENT_REMOVE_EFFECT);
    }

    /// Adds the row's effects to the target. By the game's rules, only the last one ends together with the infection;
    /// the others run their own course.
    void apply() override
    {
        for (size_t i = FIRST_EFFECT; i <= LAST_EFFECT; ++i)
            if (args[i] > 0)
                if (Effect* added = addEffectByEntry(args[i], target, source, casting, ei->level))
                    lastAdded_ = added;
    }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        const std::pair pair(event.casting->guid, event.target->guid);
        if (event.source != target || event.overTime || event.target->Died() || infected_.contains(pair) ||
            !happen(args[CHANCE]))
            return;
        infected_.insert(pair); // before adding the copy, which may deal damage immediately
        addEffectByEntry(static_cast<double>(ei->entry), event.target, target, casting, ei->level);
    }

    void OnRemoveEffect(event::RemoveEffect& event) override
    {
        if (!lastAdded_ || event.effect != lastAdded_)
            return;
        lastAdded_ = nullptr;
        end();
    }

    void remove() override
    {
        if (Effect* added = std::exchange(lastAdded_, nullptr))
            added->end();
    }

    Effect* lastAdded_ = nullptr;            // the effect that ends together with this one
    std::set<std::pair<int, int>> infected_; // casting and unit
};

const Register infect = effectType<Infect>(36, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration < 0, "duration < 0"}}, report);
});

/// Linked units share every change of hp, in proportion to their maximum hp.
class Link : public Effect
{
    enum { MORE_HP = 9 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_LINK_HP);
        listen(EVENT_DIED_FORCE);
    }

    Units linked() const override { return linked_; }

    /// Units are linked one after the other, each by an effect of its own. By the game's rules, an effect only knows
    /// the units that were linked before its target, so the last one knows them all.
    void apply() override
    {
        if (args[MORE_HP] != 0) {
            maxHpScale_ = args[MORE_HP];
            update(target, UNIT_ATTR_MAX_HP, 0, maxHpScale_);
        }
        // By the game's rules, enemies aren't linked with one another: their partners are looked for on the other side.
        const int side = aimsAtOwnSide(ei->target) ? target->side : target->OtherSide();
        for (Unit* unit : battle->team(side).units)
            if (unit && unit != target && !unit->Died() && isLinkedBySource(unit))
                linked_.push_back(unit);
        linked_.push_back(target);
        balanceHp();
        env->showEffect(this);
    }

    /// A link that ended in this tick still counts.
    bool isLinkedBySource(const Unit* unit) const
    {
        return std::any_of(unit->effects.begin(), unit->effects.end(), [&](const Effect* effect) {
            return effect->ei->effect_type == ei->effect_type && effect->source == source;
        });
    }

    bool isLinked(const Unit* unit) const { return linked_.size() >= 2 && linked_.contains(unit); }

    /// Divides an amount among the linked units, in the order of the list.
    std::array<double, Units::MAXIMUM> shares(double amount) const
    {
        std::array<double, Units::MAXIMUM> shares{};
        double total = 0;
        for (size_t i = 0; i < linked_.size(); ++i)
            total += shares[i] = get(linked_[i], UNIT_ATTR_MAX_HP);
        total = std::max(total, 1.0);
        for (double& share : shares)
            share = std::floor(share / total * amount);
        return shares;
    }

    void balanceHp()
    {
        if (linked_.size() < 2)
            return;
        std::array<double, Units::MAXIMUM> hp{};
        for (size_t i = 0; i < linked_.size(); ++i)
            hp[i] = get(linked_[i], UNIT_ATTR_HP);
        const auto even = shares(std::accumulate(hp.begin(), hp.end(), 0.0));
        for (size_t i = 0; i < linked_.size(); ++i) {
            const double change = even[i] - hp[i];
            if (change >= 0)
                linked_[i]->Heal(change, source, casting, this, {.is_exact = true, .not_show_num = true});
            else
                linked_[i]->Damage(
                    -change, source, casting, this,
                    {.skip_damage_layer = true, .skip_absorb = true, .is_link = true, .not_show_num = true});
        }
    }

    /// Divides damage or healing among the linked units. Every effect that knows the unit does so, the newest first. If
    /// A, B and C were linked in this order, C's effect divides a hit on A among all three, and then B's effect divides
    /// A's part between A and B.
    void OnLinkHp(event::LinkHp& event) override
    {
        if (!isLinked(event.target))
            return;
        const auto parts = shares(event.value);
        double own = 0;
        // `is_exact` and `is_link` keep the partners' parts from being divided again.
        for (size_t i = 0; i < linked_.size(); ++i) {
            if (linked_[i] == event.target)
                own = parts[i];
            else if (parts[i] > 0)
                linked_[i]->Heal(parts[i], event.source, casting, event.effect, {.is_exact = true});
            else if (parts[i] < 0)
                linked_[i]->Damage(
                    -parts[i], event.source, casting, event.effect,
                    {.skip_damage_layer = true, .skip_absorb = true, .is_link = true, .not_show_hit = true});
        }
        event.value = own;
    }

    void OnDiedForce(event::DiedForce& event) override
    {
        if (!isLinked(event.unit))
            return;
        for (Unit* unit : linked_)
            if (!unit->Died())
                unit->KilledForce(event.killer, casting);
    }

    void remove() override
    {
        if (maxHpScale_ != 0)
            update(target, UNIT_ATTR_MAX_HP, 0, -std::exchange(maxHpScale_, 0));
    }

    Units linked_; // the partners in the order of their places, then the target
    double maxHpScale_ = 0;
};

const Register link = effectType<Link>(41, checkLasting);

/// Adds effects to all units in the target's life link, as if the target had cast them.
class OnLinked : public Effect
{
    enum { FIRST_EFFECT, LAST_EFFECT = 5 };

    void apply() override
    {
        for (size_t i = 0; i < target->effects.size(); ++i) {
            const Effect* link = target->effects[i];
            if (!link->valid || link->ei->effect_type != LIFE_LINK)
                continue;
            for (Unit* unit : link->linked())
                for (size_t arg = FIRST_EFFECT; arg <= LAST_EFFECT && !unit->Died(); ++arg)
                    if (args[arg] != 0)
                        addEffectByEntry(args[arg], unit, target, casting, ei->level);
            break;
        }
    }
};

const Register onLinked = effectType<OnLinked>(47, [](const EffectRow& row, const Resources::Report& report) {
    const bool isEmpty = std::all_of(row.arg.begin(), row.arg.begin() + 6, [](double entry) { return entry == 0; });
    return hasNoFault({{row.duration != 0, "duration ~= 0"}, {isEmpty, "all of arg0/1/2/3/4/5 are 0"}}, report);
});

/// Explodes when the target casts a skill or an ultimate, or when the duration ends.
class Bomb : public Effect
{
    enum { SET_OFF, FIRST_EFFECT, LAST_EFFECT = 3, BY_TIME };
    enum { BY_SKILL = 1, BY_SUPER, BY_BOTH };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_WHEN_ACTION_INSERT);
        if (args[BY_TIME] != 0)
            listen(EVENT_BEFORE_ACTION);
    }

    void OnWhenActionInsert(event::WhenActionInsert& event) override
    {
        const int by = event.spell->clas == SPELL_CLASS_SKILL   ? BY_SKILL
                       : event.spell->clas == SPELL_CLASS_SUPER ? BY_SUPER
                                                                : 0;
        if (event.unit == target && by != 0 && (args[SET_OFF] == by || args[SET_OFF] == BY_BOTH))
            explode();
    }

    void OnBeforeAction(event::BeforeAction& event) override
    {
        if (event.unit != target)
            return;
        if (duration <= 1)
            explode();
        else
            ChangeEffectShow(buff_effect_id + 1); // the next animation: each shows another number of turns
    }

    void explode()
    {
        for (size_t i = FIRST_EFFECT; i <= LAST_EFFECT; ++i)
            if (args[i] != 0)
                addEffectByEntry(args[i], target, source, casting, ei->level);
        end();
    }
};

const Register bomb = effectType<Bomb>(57, checkLasting);

}
}
