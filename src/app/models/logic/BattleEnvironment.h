#pragma once
#include "app/models/logic/Resources.h"
#include "app/models/logic/Units.h"
#include <string_view>

namespace logic {

class Casting;
class Effect;
class Team;
struct FightTeamArg;
struct SpellInfo;

/// Connects the engine with its surroundings: it has the prepared data rows, and hooks for everything that can be
/// shown. Here they do nothing. A hook must not change the fight.
class BattleEnvironment
{
public:
    explicit BattleEnvironment(const Resources& res) : res(res) {}
    virtual ~BattleEnvironment() = default;

    const Resources& res;

    /// Errors don't end the fight. Trace lines are only written if `isTracing` is set.
    virtual void logBattleError(std::string_view) {}
    virtual void logBattle(std::string_view) {}
    bool isTracing = false;
    /// Stores the fight's input for diagnosis, when teams can't fight or a recorded command is wrong.
    virtual void dumpInput(const std::string& /*text*/) {}

    virtual void onInitUnit(Unit*) {}
    virtual void onInitTeam(Team*, const FightTeamArg&) {}
    virtual void showCasting(Casting*) {}
    virtual void removeCasting(Casting*) {}

    struct HpChange
    {
        Unit* unit;
        double num; ///< below 0 for damage
        Effect* effect;
        bool crit = false, block = false, isDamage = false, isShield = false, isDodge = false, is_link = false;
    };
    virtual void showHpChangeEff(const HpChange&) {}
    virtual void showRoleHit(Unit* /*unit*/, Casting*, Effect*) {}
    /// Counts the effect in the player's combo.
    virtual void showSpellApplyEffect(Effect*) {}
    virtual void showKillUnit(Unit* /*unit*/, Unit* /*killer*/, Casting*) {}
    virtual void showEffectUpdate(Effect*, Unit* /*target*/, int /*attribute*/, double /*value*/) {}
    virtual void onRevive(Unit* /*unit*/, Unit* /*from*/, Effect*) {}
    virtual void showAttrChange(Unit*, int /*attribute*/, bool /*isAdd*/, Effect*) {}
    static constexpr int DAMAGE_DEALT = 48001; ///< shown like an attribute
    virtual void onUnitAddEffect(Unit*, Effect*) {}
    /// Effects that look the same share one animation. With `alsoShared` it goes even if others still last.
    virtual void onUnitRemoveEffect(Unit*, Effect*, bool /*alsoShared*/) {}
    virtual void callUnit(Unit*, Effect*) {}
    /// Shows the effect on these units, or on its own target.
    virtual void showEffect(Effect*, const Units& = {}) {}
    /// The leaders' spells of the new round, 0 for none.
    virtual void showDragon(int64_t /*attackerSpell*/, int64_t /*defenderSpell*/) {}
};

}
