/*
 * Turns a spell's table row into the spell as cast at one level, and derives flags from its
 * effects.
 */
#include "app/models/logic/SpellInfo.h"
#include "app/models/logic/constants.h"
#include "app/models/logic/numbers.h"

namespace logic {

// A positive `firstRound` wins over the row's offset, and without either it is 1: 0 with an offset
// of 3 gives 3. `chance` is only a view, so its steps must outlive the spell.
SpellInfo::SpellInfo(const SpellRow& row, std::span<const RateStep> chance, double level, double firstRound,
                     Arena& arena)
    : entry(row.entry), name(row.name), clas(row.spellClass), trigger(row.trigger), energy(row.energy),
      bar(whole(row.bar)), aar(whole(row.aar)), cast_style(whole(row.cast_style)), speed(row.speed),
      firstRound(firstRound > 0   ? firstRound
                 : row.offset > 0 ? row.offset
                                  : 1),
      duration(row.duration), hp_under(row.hp_under), can_change(row.can_change), chance(chance), level(level),
      effect_infos(arena), show(row.show)
{
    for (const EffectRow* effect : row.effects) {
        effect_infos.push_back(arena.make<EffectInfo>(*effect, level));
        // One such effect is enough, whatever follows it.
        can_dodged |= effect->effect_type == DIRECT_DAMAGE;
        const bool revivesAtOnce = effect->effect_type == REVIVAL && effect->duration == 0; // others wait for a death
        is_revive |= revivesAtOnce;
    }
}

}
