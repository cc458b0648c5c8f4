#pragma once
#include "app/models/logic/Resources.h"
#include "app/models/logic/memory.h"
#include <array>
#include <span>

namespace logic {

/// An effect row at a spell level. Never changed after its creation.
struct EffectInfo : EffectFields
{
    EffectInfo(const EffectRow& row, double level)
        : EffectFields(row), level(level), perdamage_delay(row.stages), args(row.arg), show(row.show)
    {
        constexpr size_t GROWING = 9;
        for (size_t i = 0; i < row.arg_add.size(); ++i)
            args[GROWING + i] += row.arg_add[i] * level;
    }

    double level;
    std::span<const DamageStage> perdamage_delay;
    std::array<double, 13> args; ///< `arg0` to `arg12`, the last four grown with the level
    const EffectRow::Show& show;
};

/// One spell of one unit at one level.
struct SpellInfo
{
    SpellInfo(const SpellRow& row, std::span<const RateStep> chance, double level, double firstRound, Arena& arena);

    int64_t entry;
    int64_t name;
    int clas;      ///< `SPELL_CLASS_*`
    int trigger;   ///< `SPELL_TRIGGER_*`
    double energy; ///< its price in anger
    int bar;       ///< ticks from the wind-up to the strike
    int aar;       ///< ticks from the strike to the way back
    int cast_style;
    double speed;
    double firstRound; ///< in which it can be cast
    double duration;   ///< for a leader's spell: rounds in which it is cast
    double hp_under;   ///< the share of hp above which it can't be cast
    int can_change;    ///< 1: others can be made its target
    std::span<const RateStep> chance;
    double level;
    bool can_dodged = false; ///< it deals direct damage
    bool is_revive = false;  ///< it revives a unit at once
    List<EffectInfo*> effect_infos;
    int fail_cnt = 0; ///< how often in a row an aux spell wasn't drawn
    const SpellRow::Show& show;
};

}
