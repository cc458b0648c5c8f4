#include "app/models/logic/SpellInfo.h"
#include "app/models/logic/constants.h"
#include "app/models/logic/numbers.h"

namespace logic {

EffectInfo::EffectInfo(const EffectRow& row, double level)
    : entry(row.entry), spell_id(row.spell_id), effect_type(row.effect_type), target(whole(row.target)),
      live_by_giver(row.live_by_giver), speed(row.speed), duration(whole(row.duration)),
      duration_end_type(row.duration_end_type), delay(whole(row.delay)), chance(row.chance), max_stack(row.max_stack),
      debuff(row.debuff), control(row.control), can_cleanup(row.can_cleanup), dead_keep(row.dead_keep),
      remove_by_giverdeath(row.remove_by_giverdeath), perdamage_delay(row.stages), args(row.arg), level(level),
      show(row.show)
{
    constexpr size_t GROWING = 9;
    for (size_t i = 0; i < row.arg_add.size(); ++i)
        args[GROWING + i] += row.arg_add[i] * level;
}

SpellInfo::SpellInfo(const SpellRow& row, std::span<const RateStep> chance, double level, double offset, Arena& arena)
    : entry(row.entry), name(row.name), clas(row.spellClass), trigger(row.trigger), energy(row.energy),
      bar(whole(row.bar)), aar(whole(row.aar)), cast_style(whole(row.cast_style)), speed(row.speed),
      offset(offset > 0       ? offset
             : row.offset > 0 ? row.offset
                              : 1),
      duration(row.duration), hp_under(row.hp_under), can_change(row.can_change), chance(chance), level(level),
      effect_infos(arena), show(row.show)
{
    for (const EffectRow* effect : row.effects) {
        effect_infos.push_back(arena.make<EffectInfo>(*effect, level));
        can_dodged |= effect->effect_type == 1;
        is_revive |= effect->effect_type == 27 && effect->duration == 0;
    }
}

}
