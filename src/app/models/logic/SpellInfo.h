#pragma once
#include "app/models/logic/Resources.h"
#include "app/models/logic/memory.h"
#include <array>
#include <span>

namespace logic {

/// One effect row at one spell level. Not changed after it is made.
struct EffectInfo
{
    EffectInfo(const EffectRow& row, double level);

    int64_t entry;
    int64_t spell_id;
    int effect_type;
    int target; ///< target code of `Battle::Select`; 0 none, 9999 those of the first row
    int live_by_giver;
    double speed;
    int duration;
    int duration_end_type;
    int delay;
    double chance;
    double max_stack;
    int debuff;
    int control;
    int can_cleanup;
    int dead_keep;
    int remove_by_giverdeath;
    std::span<const DamageStage> perdamage_delay;
    std::array<double, 13> args; ///< `arg0` to `arg12`, the last four grown with the level
    double level;
    const EffectRow::Show& show;
};

/// One spell of one unit at one level.
struct SpellInfo
{
    SpellInfo(const SpellRow& row, std::span<const RateStep> chance, double level, double offset, Arena& arena);

    int64_t entry;
    int64_t name;
    int clas; ///< `SPELL_CLASS_*`
    int trigger;
    double energy;
    int bar;
    int aar;
    int cast_style;
    double speed;
    double offset;
    double duration;
    double hp_under;
    int can_change;
    std::span<const RateStep> chance;
    double level;
    bool can_dodged = false; ///< it deals direct damage
    bool is_revive = false;  ///< it brings somebody back at once
    List<EffectInfo*> effect_infos;
    int fail_cnt = 0; ///< draws of an aux spell that failed in a row
    const SpellRow::Show& show;
};

}
