#include "app/views/battle/FightHandlerGuide.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/rules/stars.h"
#include "app/views/battle/BattleView.h"

namespace battle {

using logic::SIDE_ATTACKER;
using logic::SIDE_DEFENDER;

namespace {

/// Steps of the tutorial: lessons on skills and ultimates, in the first fight and then in the campaign.
enum Step : int64_t {
    SKILL_STORY = 9010,
    SKILL_TAP = 9020,
    ULTIMATE_STORY = 9030,
    ULTIMATE_SWIPE = 9050,
    LAST_WORDS = 9060,
    CAMPAIGN_TAP = 9901,
    CAMPAIGN_SWIPE = 9906,
    OTHER_CAMPAIGN_SWIPE = 9904, // only comes where the table of steps names it as the next one
};

bool isStepDue(int64_t step)
{
    return app.guideModel->getLastGuideId() == step; // despite its name, it gives the due step
}

/// Makes a step due and shows it. Returns false if the tutorial is off.
bool beginStep(int64_t step)
{
    app.guideModel->setLastGuideId(step);
    return app.guideModel->check(step);
}

void fillAnger(logic::Unit& unit)
{
    unit.Set(logic::UNIT_ATTR_ANGER, unit.Get(logic::UNIT_ATTR_MAX_ANGER));
}

}

// --- the first fight: Talvo strikes, then the player learns to use a skill; Mirette strikes, then the player learns to
// use an ultimate; the boss answers it, and wins

/// The heroes in the order of their ultimates ("Aoyi"). The player hasn't chosen one yet, so it is that of their
/// places.
std::vector<int64_t> FightHandlerGuide::getAoyiSequence() const
{
    std::vector<int64_t> heroes;
    for (auto unit : view_.model().battle()->team(SIDE_ATTACKER).units)
        if (unit)
            heroes.push_back(heroOf(*unit));
    return heroes;
}

void FightHandlerGuide::onBeginFight()
{
    constexpr double HALF = 500;
    constexpr float FAR = .85f;
    auto battle = view_.model().battle();
    for (auto unit : battle->team(SIDE_ATTACKER).units)
        if (unit)
            unit->Set(logic::UNIT_ATTR_ANGER, HALF);
    battle->round_recover_super = 0; // the tutorial gives the energy
    view_.field().baseZoom = FAR;
    view_.isCastingLocked = true;
}

/// Keeps the energy of both teams just below full, so that nobody uses an ultimate too early: the player not before the
/// lesson on ultimates, the boss not before the player.
void FightHandlerGuide::onBeforeUpdateAllSp()
{
    constexpr double NEARLY_FULL = .9;
    auto battle = view_.model().battle();
    double most = battle->env.res.teamAngerLimit * NEARLY_FULL;
    auto limitEnergy = [&](int side) {
        auto& team = battle->team(side);
        if (team.energy > most)
            team.setEnergy(most);
    };
    if (!ultimateUnlocked_)
        limitEnergy(SIDE_ATTACKER);
    if (!ultimateGuideDone_)
        limitEnergy(SIDE_DEFENDER);
    FightHandlerBase::onBeforeUpdateAllSp();
}

/// Only Talvo may get ready for a skill: the lesson begins there.
void FightHandlerGuide::onAttackerIconUpdate(BattleHeroIcon& icon)
{
    auto& unit = *icon.unit();
    double most = unit.Get(logic::UNIT_ATTR_MAX_ANGER) - 1;
    if (heroOf(unit) != HERO_ENTRY_TALVO && unit.Get(logic::UNIT_ATTR_ANGER) > most)
        unit.Set(logic::UNIT_ATTR_ANGER, most);
}

/// Lets the boss's team answer the player's ultimate at once: with ultimates, which take the team's energy, or with
/// skills, which take a unit's own anger.
void FightHandlerGuide::letBossAnswer()
{
    auto battle = view_.model().battle();
    auto& foes = battle->team(SIDE_DEFENDER);
    foes.setEnergy(battle->env.res.teamAngerLimit);
    for (auto unit : foes.units)
        if (unit)
            fillAnger(*unit);
}

/// Follows the fight's plan: after Talvo's first strike comes the lesson on skills, after Mirette's ultimate the boss's
/// answer, and with that answer the tutorial's last words.
void FightHandlerGuide::onRoleSpellStart(BattleCastShow& show)
{
    auto& caster = *show.casting.source;
    if (heroOf(caster) == HERO_ENTRY_TALVO && ++talvoCasts_ == 1)
        ableSidesStrikes(false); // nobody else acts before the lesson on skills
    if (heroOf(caster) == HERO_ENTRY_MIRETTE && show.casting.spell->clas == logic::SPELL_CLASS_SUPER)
        letBossAnswer();
    bool isBossesAnswer = caster.side == SIDE_DEFENDER && ultimateGuideDone_;
    if (isBossesAnswer && beginStep(LAST_WORDS))
        view_.logicPauses.insert(LESSON);
}

/// After a strike of Talvo the player learns to use Talvo's skill, and after a strike of Mirette to use Mirette's
/// ultimate. After that ultimate the player has nothing left to do, so the controls go.
void FightHandlerGuide::onRoleActionComplete(BattleRole& role, BattleCastShow& show)
{
    auto& unit = *role.unit();
    bool isTalvo = heroOf(unit) == HERO_ENTRY_TALVO, isMirette = heroOf(unit) == HERO_ENTRY_MIRETTE;
    if (isTalvo && talvoCasts_ == 1 && !skillGuideDone_)
        beginSkillLesson(unit);
    else if (isMirette && skillGuideDone_ && !ultimateGuideDone_)
        beginUltimateLesson();
    else if (isMirette && show.casting.spell->clas == logic::SPELL_CLASS_SUPER)
        view_.controls().slideOut();
}

/// Begins the lesson on skills with a story; then the player has to tap Talvo's portrait. The fight waits meanwhile.
void FightHandlerGuide::beginSkillLesson(logic::Unit& talvo)
{
    view_.isCastingLocked = false;
    fillAnger(talvo);
    if (auto head = view_.controls().getAttackerHeadByHeroEntry(HERO_ENTRY_TALVO))
        app.guideModel->setCheckPoint(SKILL_TAP, head, FUNCTION_FIGHT);
    if (beginStep(SKILL_STORY)) {
        skillGuideDone_ = true; // despite its name: the lesson has begun
        view_.logicPauses.insert(LESSON);
    } else { // the tutorial is off: the others needn't wait for the lesson
        ableSidesStrikes(true);
    }
}

/// Begins the lesson on ultimates with a story; then the player has to swipe over Mirette's portrait. `guideAoyi` makes
/// the fight wait meanwhile.
void FightHandlerGuide::beginUltimateLesson()
{
    view_.isCastingLocked = false;
    app.guideModel->setLastGuideId(ULTIMATE_STORY); // makes this step due
    bool begins = guideAoyi(HERO_ENTRY_MIRETTE, ULTIMATE_STORY, ULTIMATE_SWIPE);
    if (begins)
        ultimateGuideDone_ = true; // despite its name: the lesson has begun
    // Otherwise the fight just goes on: nobody's attacks have been held back for this lesson.
}

/// Fills the energy for the ultimate that the player is about to use.
void FightHandlerGuide::onGuideStepStart(const GuideStep& step)
{
    if (step.id != ULTIMATE_SWIPE)
        return;
    ultimateUnlocked_ = true;
    auto battle = view_.model().battle();
    battle->team(SIDE_ATTACKER).setEnergy(battle->env.res.teamAngerLimit);
}

/// Casts the spell that the player has just learned to use, and lets the fight go on.
vz::Pass FightHandlerGuide::onGuideStepComplete(const GuideStep& step)
{
    if (step.id == LAST_WORDS)
        view_.logicPauses.erase(LESSON);
    auto head = dynamic_cast<BattleHeroIcon*>(step.node.get());
    if (!head || (step.id != SKILL_TAP && step.id != ULTIMATE_SWIPE))
        return vz::Pass::On;
    view_.logicPauses.erase(LESSON);
    ableSidesStrikes(true);
    bool isSkill = step.id == SKILL_TAP;
    head->use(isSkill ? BattleHeroIcon::Skill : BattleHeroIcon::Ultimate);
    view_.isCastingLocked = isSkill; // until the next lesson
    for (auto other : view_.controls().heads())
        other->hidesUltimate = false; // during the lesson only one portrait showed that it was ready
    return vz::Pass::Stop;
}

// --- the campaign

bool FightHandlerLevel::isStage(int64_t number) const
{
    constexpr int64_t NORMAL_STAGES = 1; // the elite stages have a catalog of their own
    auto& stage = view_.model().stage();
    bool isFirstChapter = stage.catalog == NORMAL_STAGES && stage.chapter == 1;
    return isFirstChapter && stage.index == number;
}

bool FightHandlerLevel::isTutorialOn() const
{
    return app.guideModel->getEnabled() && !view_.model().isRecorded();
}

/// Begins a lesson, for which the fight waits. Returns false when the lesson isn't due.
bool FightHandlerLevel::beginLesson(int64_t step)
{
    app.guideModel->advanceTo(step); // past earlier steps: the player is here already
    if (!app.guideModel->check(step))
        return false;
    view_.logicPauses.insert(LESSON);
    return true;
}

void FightHandlerLevel::onBeginFight()
{
    constexpr int64_t ENERGY_STEP = 9902, SPEED_STEP = 9907, SKILL_INTRO = 900041;
    if (isBeforeEnergy())
        view_.controls().lockEnergyBall();
    if (view_.model().wave() > 1 || view_.model().isRecorded())
        return;
    auto& guide = *app.guideModel;
    if (isStage(SKILL_STAGE)) {
        beginLesson(SKILL_INTRO);
    } else if (isStage(ENERGY_STAGE)) {
        guide.setCheckPoint(ENERGY_STEP, &view_.controls().ball(), FUNCTION_FIGHT);
        if (beginLesson(ENERGY_STEP))
            introduceEnergy();
    } else if (isStage(BRIDGE)) {
        guide.setCheckPoint(SPEED_STEP, view_.controls().option("speed"), FUNCTION_FIGHT);
        beginLesson(SPEED_STEP);
    }
}

/// Introduces the team's energy: the ball bursts and fills again.
void FightHandlerLevel::introduceEnergy()
{
    constexpr double BURSTING = .5;
    auto gathered = static_cast<int64_t>(view_.model().battle()->team(SIDE_ATTACKER).energy);
    view_.model().applyTutorialCommand(TutorialCommand::SetEnergy, 0);
    view_.controls().burstEnergyBall();
    view_.delay(BURSTING, [this, gathered] {
        // Against weak enemies the lesson on ultimates may have begun meanwhile, and filled the energy.
        if (!ultimateGuideDone_)
            view_.model().applyTutorialCommand(TutorialCommand::SetEnergy, gathered);
    });
}

/// Is called every frame. Until the fourth stage introduces the team's energy, that energy stays at 0. If the player is
/// about to win a stage with a lesson before the lesson has come, it begins now.
void FightHandlerLevel::onBeforeUpdateAllSp()
{
    if (isBeforeEnergy() && view_.model().battle()->team(SIDE_ATTACKER).energy > 0)
        view_.model().applyTutorialCommand(TutorialCommand::SetEnergy, 0);
    bool hasLesson = (isStage(SKILL_STAGE) || isStage(ENERGY_STAGE)) && isTutorialOn();
    if (hasLesson && view_.isFighting() && isNearlyWon())
        beginLessonEarly();
    FightHandlerBase::onBeforeUpdateAllSp();
}

/// Whether the lesson on skills comes after this attack of the enemies. Breno is the hero with whom it is given.
bool FightHandlerLevel::isSkillLessonDue() const
{
    constexpr int64_t LAST_LEVEL = 3; // of players who get this lesson
    if (!isStage(SKILL_STAGE) || skillGuideDone_ || !isStepDue(CAMPAIGN_TAP))
        return false;
    auto breno = view_.controls().getAttackerHeadByHeroEntry(HERO_ENTRY_BRENO);
    return breno && !breno->unit()->Died() && app.role().getRoleLevel() <= LAST_LEVEL;
}

/// Whether the lesson on ultimates comes after this attack of the enemies: it is their second one.
bool FightHandlerLevel::isUltimateLessonDue() const
{
    constexpr int64_t LAST_LEVEL = 4; // of players who get this lesson
    if (!isStage(ENERGY_STAGE) || ultimateGuideDone_ || !isStepDue(CAMPAIGN_SWIPE))
        return false;
    return defenderAttacks_ == 2 && app.role().getRoleLevel() <= LAST_LEVEL;
}

/// If a lesson comes after this attack of the enemies, nobody else attacks before it. The lesson allows attacks again.
void FightHandlerLevel::onRoleSpellStart(BattleCastShow& show)
{
    if (show.casting.source->side != SIDE_DEFENDER || !isTutorialOn())
        return;
    if (isStage(ENERGY_STAGE))
        defenderAttacks_++;
    if (isSkillLessonDue() || isUltimateLessonDue())
        ableSidesStrikes(false);
}

/// After the enemies' attack the player gets what the lesson's spell needs, which begins the lesson. Players who have
/// had the lesson in an earlier fight get it as well.
void FightHandlerLevel::onRoleActionComplete(BattleRole& role, BattleCastShow&)
{
    if (role.unit()->side != SIDE_DEFENDER)
        return;
    if (isStage(SKILL_STAGE) && !skillGuideDone_)
        fillPupilsAnger();
    if (isStage(ENERGY_STAGE) && !ultimateGuideDone_ && defenderAttacks_ == 2)
        fillEnergy();
}

/// Whether the enemies are about to fall. Then the lesson comes at once, so that strong players don't win before it.
bool FightHandlerLevel::isNearlyWon() const
{
    constexpr double BLOWS = 2; // attacks of every hero
    auto sum = [this](int side, int attribute) {
        double all = 0;
        for (auto unit : view_.model().battle()->team(side).units)
            all += unit ? unit->Get(attribute) : 0;
        return all;
    };
    return sum(SIDE_DEFENDER, logic::UNIT_ATTR_HP) < BLOWS * sum(SIDE_ATTACKER, logic::UNIT_ATTR_ATTACK);
}

void FightHandlerLevel::beginLessonEarly()
{
    if (isStepDue(CAMPAIGN_TAP) && !skillGuideDone_)
        fillPupilsAnger();
    if (isStepDue(CAMPAIGN_SWIPE) && !ultimateGuideDone_)
        fillEnergy();
}

/// Lets the hero with whom skills are taught use one.
void FightHandlerLevel::fillPupilsAnger()
{
    auto head = view_.controls().getAttackerHeadByHeroEntry(HERO_ENTRY_BRENO);
    if (head && head->unit()->Get(logic::UNIT_ATTR_ANGER) < head->unit()->Get(logic::UNIT_ATTR_MAX_ANGER))
        view_.model().applyTutorialCommand(TutorialCommand::FillAnger, head->unit()->guid);
}

void FightHandlerLevel::fillEnergy()
{
    auto battle = view_.model().battle();
    if (battle->team(SIDE_ATTACKER).energy < battle->env.res.teamAngerLimit)
        view_.model().applyTutorialCommand(TutorialCommand::SetEnergy,
                                           static_cast<int64_t>(battle->env.res.teamAngerLimit));
}

/// Begins the lesson on skills as soon as Breno, the hero with whom it is given, can use one.
void FightHandlerLevel::onAttackerUnitCanSpell1Change(BattleHeroIcon& icon, bool canSkill)
{
    bool isBreno = heroOf(*icon.unit()) == HERO_ENTRY_BRENO;
    if (!isStage(SKILL_STAGE) || skillGuideDone_ || !isBreno || !canSkill)
        return;
    app.guideModel->setCheckPoint(CAMPAIGN_TAP, &icon, FUNCTION_FIGHT);
    bool begins = isTutorialOn() && app.guideModel->check(CAMPAIGN_TAP);
    if (begins) {
        removeAutoGuide(); // the arrow that shows how to cast: now the lesson does
        view_.logicPauses.insert(LESSON);
        skillGuideDone_ = true;
    } else { // there is no lesson, so nobody has to wait for it with attacks
        ableSidesStrikes(true);
    }
}

/// The hero with whom ultimates are taught: Breno, the player's first hero. If Breno can't use an ultimate now, it is
/// the hero whose turn it is to use one.
int64_t FightHandlerLevel::lessonHero() const
{
    auto breno = view_.controls().getAttackerHeadByHeroEntry(HERO_ENTRY_BRENO);
    auto battle = view_.model().battle();
    auto next = battle->round.CurrentSuperUnit(battle->team(SIDE_ATTACKER)).unit;
    bool canBreno = breno && !breno->unit()->Died() && breno->unit()->CanSuper();
    if (canBreno || !next)
        return HERO_ENTRY_BRENO;
    return heroOf(*next);
}

/// Begins the lesson on ultimates as soon as the team's energy is full.
void FightHandlerLevel::onTeamSPStateChange(bool isFull)
{
    if (!isStage(ENERGY_STAGE) || !isFull || ultimateGuideDone_)
        return;
    // The lesson is a single step: the swipe over the hero's portrait.
    bool begins = guideAoyi(lessonHero(), CAMPAIGN_SWIPE, CAMPAIGN_SWIPE);
    if (begins) {
        removeAutoGuide(); // the arrow that shows how to cast: now the lesson does
        ultimateGuideDone_ = true;
    } else { // there is no lesson, so nobody has to wait for it with attacks
        ableSidesStrikes(true);
    }
}

/// Casts the spell that the player has just learned to use, and lets the fight go on.
vz::Pass FightHandlerLevel::onGuideStepComplete(const GuideStep& step)
{
    if (FightHandlerBase::onGuideStepComplete(step) == vz::Pass::Stop)
        return vz::Pass::Stop;
    view_.logicPauses.erase(LESSON);
    bool isSwipe = step.id == CAMPAIGN_SWIPE || step.id == OTHER_CAMPAIGN_SWIPE;
    auto head = dynamic_cast<BattleHeroIcon*>(step.node.get());
    if (!head || (step.id != CAMPAIGN_TAP && !isSwipe))
        return vz::Pass::On;
    ableSidesStrikes(true);
    head->use(isSwipe ? BattleHeroIcon::Ultimate : BattleHeroIcon::Skill);
    return vz::Pass::Stop;
}

/// In the fight on the bridge this hero doesn't die: the fight ends as if its time were over.
void FightHandlerLevel::onBeforeRoleDie(logic::Unit& unit, logic::Unit*)
{
    if (!isStage(BRIDGE) || view_.model().wave() > 1 || unit.side != SIDE_ATTACKER || heroOf(unit) != HERO_ENTRY_TALVO)
        return;
    unit.Set(logic::UNIT_ATTR_HP, 1);
    unit.state = logic::UNIT_STATE_IDLE;
    auto battle = view_.model().battle();
    battle->ticks = battle->max_tick + logic::MAX_OVER_TICK;
}

/// The fight on the bridge counts as won, whatever happens in it.
void FightHandlerLevel::beforeFightEnd()
{
    FightHandlerBase::beforeFightEnd();
    if (isStage(BRIDGE))
        view_.model().winWave(MAX_STARS);
}
}
