#pragma once
#include "app/models/logic/BattleEnvironment.h"

namespace battle {

class BattleView;

/// Shows what the engine reports.
class Display : public logic::BattleEnvironment
{
public:
    explicit Display(BattleView& view);

    /// False while the rest of a wave is skipped: it is computed at once, and nothing of it is shown.
    void setEffective(bool effective) { isSkippingWave_ = !effective; }

    void logBattleError(std::string_view text) override;
    void onInitUnit(logic::Unit* unit) override;
    void showCasting(logic::Casting* casting) override;
    void removeCasting(logic::Casting* casting) override;
    void showHpChangeEff(const HpChange& change) override;
    void showRoleHit(logic::Unit* unit, logic::Casting* casting, logic::Effect* effect) override;
    void showSpellApplyEffect(logic::Effect* effect) override;
    void showKillUnit(logic::Unit* unit, logic::Unit* killer, logic::Casting* casting) override;
    void onRevive(logic::Unit* unit, logic::Unit* from, logic::Effect* effect) override;
    void showAttrChange(logic::Unit* unit, int attribute, bool isAdd, logic::Effect* effect) override;
    void onUnitAddEffect(logic::Unit* unit, logic::Effect* effect) override;
    void onUnitRemoveEffect(logic::Unit* unit, logic::Effect* effect, bool alsoShared) override;
    void callUnit(logic::Unit* unit, logic::Effect* effect) override;
    void showEffect(logic::Effect* effect, const logic::Units& targets) override;
    void showDragon(int64_t attackerSpell, int64_t defenderSpell) override;

private:
    void showBanner(int64_t spell, int side);

    BattleView& view_;
    bool isSkippingWave_ = false;
    int lastRoleId_ = 0;
};

}
