#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include <algorithm>

/// The formation auras. Of each vocation, a side only has one active aura: the strongest whose provider lives.
namespace logic {
namespace {

class Aureole : public Effect
{
    enum { SCALE = 9, VALUE };                              // of the auras
    static constexpr bool NOTICE = true, NO_NOTICE = false; // whether players are told that an attribute has risen

    struct Entry
    {
        Unit* provider;
        EffectInfo* row;
    };
    struct Group
    {
        int vocation;
        size_t strength;              // the argument that ranks its auras
        std::vector<Entry> entries{}; // from the weakest to the strongest
        size_t active = 0;            // position from 1; 0 for none
    };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_DIED);
        listen(EVENT_REVIVE);
        listen(EVENT_SUMMONING);
        listen(EVENT_EXILE);
    }

    Group* groupOf(const Unit* unit)
    {
        const auto found = std::ranges::find(groups_, unit->vocation_id, &Group::vocation);
        return unit->side == target->side && found != groups_.end() ? &*found : nullptr;
    }

    void apply() override
    {
        for (Unit* unit : target->team()->units)
            if (unit && unit->aureole && !unit->aureole->effect_infos.empty())
                if (Group* group = groupOf(unit))
                    group->entries.push_back({unit, unit->aureole->effect_infos[0]});
        for (Group& group : groups_) { // the strongest comes last; of equal ones, that of the unit on the lowest place
            std::ranges::stable_sort(group.entries, [&](const Entry& a, const Entry& b) {
                const double strengthA = a.row->args[group.strength], strengthB = b.row->args[group.strength];
                return strengthA != strengthB ? strengthA < strengthB : a.provider->place > b.provider->place;
            });
        }
        for (Group& group : groups_)
            if (!group.entries.empty())
                activate(group, group.entries.size(), NOTICE);
    }

    /// Gives the aura to its targets. What a former aura gave them stays until that one's own row ends it.
    void activate(Group& group, size_t position, bool hasNotice)
    {
        const Entry& entry = group.entries[position - 1];
        for (Unit* unit : battle->Select(entry.row->target, entry.provider))
            addEffect(entry, unit, hasNotice);
        group.active = position;
    }

    void addEffect(const Entry& entry, Unit* unit, bool hasNotice)
    {
        const EffectType* type = findEffectType(entry.row->effect_type);
        if (!type)
            return battle->logBattleError("[EFFECT AUREOLE]: cannot found effect type {}", entry.row->effect_type);
        Effect* effect = type->make(battle->arena);
        effect->Init(entry.provider, unit, entry.row, casting, battle);
        effect->is_show = hasNotice;
        unit->AddEffect(effect);
    }

    /// When the provider of an active aura dies, the next weaker one of that vocation becomes active.
    void OnDied(event::Died& event) override
    {
        Group* group = groupOf(event.unit);
        if (!group || group->active == 0 || group->entries[group->active - 1].provider != event.unit)
            return;
        for (size_t next = group->active - 1; next > 0; --next)
            if (!group->entries[next - 1].provider->Died())
                return activate(*group, next, NO_NOTICE); // weaker than the last one: no gain to report
        group->active = 0;
    }

    /// If the revived unit provides a stronger aura than the active one of its vocation, this aura becomes active, and
    /// the unit also gets the active auras of the other vocations. By the game's rules, any other revived unit gets
    /// none.
    void OnRevive(event::Revive& event) override
    {
        Group* group = groupOf(event.unit);
        if (!group)
            return;
        for (size_t next = group->active + 1; next <= group->entries.size(); ++next) {
            if (group->entries[next - 1].provider == event.unit) {
                activate(*group, next, NOTICE);
                return giveActiveAuras(event.unit, group);
            }
        }
    }

    void OnSummoning(event::Summoning& event) override
    {
        if (event.unit->side == target->side)
            giveActiveAuras(event.unit);
    }

    void OnExile(event::Exile& event) override
    {
        if (event.unit->side == target->side && event.in_or_out == 0) // it is back
            giveActiveAuras(event.unit);
    }

    /// Gives the active auras to a unit that joins the side later. It doesn't get the control aura: that stays with the
    /// units that were there when it became active.
    void giveActiveAuras(Unit* unit, const Group* skipped = nullptr)
    {
        for (const Group& group : groups_)
            if (&group != skipped && group.vocation != VOCATION_CONTROL && group.active != 0)
                addEffect(group.entries[group.active - 1], unit, NOTICE);
    }

    /// The control aura adds energy to each action.
    std::optional<double> getSuperValue() const override
    {
        const Group& control = *std::ranges::find(groups_, VOCATION_CONTROL, &Group::vocation);
        return control.active == 0 ? 0 : control.entries[control.active - 1].row->args[VALUE];
    }

    std::array<Group, 4> groups_{
        {{VOCATION_ATTACK, VALUE}, {VOCATION_DEFENCE, VALUE}, {VOCATION_CONTROL, VALUE}, {VOCATION_SUPPORT, SCALE}}};
};

const Register aureole = effectType<Aureole>(63, checkLasting);

}
}
