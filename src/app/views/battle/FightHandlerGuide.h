#pragma once
#include "app/manager/events/guide.h"
#include "app/views/battle/FightHandlerBase.h"

namespace battle {

/// The first fight of all, as a lesson: nothing happens before its time, one hero teaches the skill, one the ultimate,
/// and the foe has the last word.
class FightHandlerGuide : public FightHandlerBase
{
public:
    using FightHandlerBase::FightHandlerBase;

    bool showAoyiMovie(const logic::Casting&) const override { return true; }
    std::vector<int64_t> getAoyiSequence() const override;
    void beforeFightEnd() override { removeAutoGuide(); }
    void onBeginFight() override;
    void onBeforeUpdateAllSp() override;
    void onAttackerIconUpdate(BattleHeroIcon& icon) override;
    void onRoleSpellStart(BattleCastShow& show) override;
    void onRoleActionComplete(BattleRole& role, BattleCastShow& show) override;
    void onGuideStepStart(const GuideStep& step) override;
    vz::Pass onGuideStepComplete(const GuideStep& step) override;

private:
    int talvoCasts_ = 0;
    bool skillGuideDone_ = false;
    bool ultimateGuideDone_ = false;
    bool ultimateUnlocked_ = false; // the team's energy may be full
};

/// Campaign fights. In the first chapter they go on with the lesson.
class FightHandlerLevel : public FightHandlerBase
{
public:
    using FightHandlerBase::FightHandlerBase;

    void beforeFightEnd() override;
    void onBeginFight() override;
    void onBeforeUpdateAllSp() override;
    void onBeforeRoleDie(logic::Unit& unit, logic::Unit* killer) override;
    void onTeamSPStateChange(bool isFull) override;
    void onRoleSpellStart(BattleCastShow& show) override;
    void onRoleActionComplete(BattleRole& role, BattleCastShow& show) override;
    void onAttackerUnitCanSpell1Change(BattleHeroIcon& icon, bool canSkill) override;
    vz::Pass onGuideStepComplete(const GuideStep& step) override;

private:
    /// A stage of the first chapter.
    bool isFirstChapter(int64_t from, int64_t to) const;
    bool teaches() const;
    void introduceEnergy();
    bool isNearlyWon() const;
    void teachInTime();
    void fillAngerOfFirst();
    void fillEnergy();
    int64_t heroToLearn() const;

    bool skillGuideDone_ = false;
    bool ultimateGuideDone_ = false;
    int defenderAttacks_ = 0;
};

}
