#pragma once
#include "app/manager/events/guide.h"
#include "app/views/battle/FightHandlerBase.h"

namespace battle {

/// The very first fight, as a tutorial. The engine waits for each step: one hero shows the skill, another the ultimate,
/// and the boss wins in the end.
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
    void letBossAnswer();
    void beginSkillLesson(logic::Unit& talvo);
    void beginUltimateLesson();

    int talvoCasts_ = 0;
    bool skillGuideDone_ = false;    // the lesson on skills has begun
    bool ultimateGuideDone_ = false; // the lesson on ultimates has begun
    bool ultimateUnlocked_ = false;  // the team's energy can be used
};

/// Campaign fights. In the first chapter they continue the tutorial.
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
    enum Stage { SKILL_STAGE = 3, ENERGY_STAGE, BRIDGE };
    /// Whether this is the stage with that number of the first chapter.
    bool isStage(int64_t number) const;
    /// In the first stages the team has no energy yet.
    bool isBeforeEnergy() const { return isStage(1) || isStage(2) || isStage(SKILL_STAGE); }
    bool isTutorialOn() const;
    bool beginLesson(int64_t step);
    bool isSkillLessonDue() const;
    bool isUltimateLessonDue() const;
    void introduceEnergy();
    bool isNearlyWon() const;
    void beginLessonEarly();
    void fillPupilsAnger();
    void fillEnergy();
    int64_t lessonHero() const;

    bool skillGuideDone_ = false;    // the lesson on skills has begun
    bool ultimateGuideDone_ = false; // the lesson on ultimates has begun
    int defenderAttacks_ = 0;
};

}
