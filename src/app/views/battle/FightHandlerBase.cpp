#include "app/views/battle/FightHandlerBase.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/battle/BattleView.h"
#include "app/views/battle/FightHandlerGuide.h"
#include "app/views/battle/FightHandlerRealtime.h"
#include "app/views/battle/developer.h"
#include "message/login.pb.h"
#include "table/stages.pb.h"
#include "vz/Json.h"

namespace battle {

using logic::SIDE_ATTACKER;

static constexpr int64_t CAST_REMINDER = 9908; // a step of the tutorial

bool FightHandlerBase::isCGMode() const
{
    return view_.model().fightType() == FIGHT_TYPE_GUIDE;
}

bool FightHandlerBase::isInitOk()
{
    return view_.model().isReady();
}

static bool isRealTime(BattleView& view)
{
    auto battle = view.model().battle();
    return battle && battle->fight_env == logic::FIGHT_ENV_RT;
}

bool FightHandlerBase::showSuperStyle(const logic::Casting& casting) const
{
    return isRealTime(view_) || view_.model().traits().pausesForUltimates || casting.source->side == SIDE_ATTACKER;
}

/// Only the player's own ultimates take over the screen, and none does in a live fight.
bool FightHandlerBase::showAoyiMovie(const logic::Casting& casting) const
{
    return !isRealTime(view_) && casting.source->side == SIDE_ATTACKER;
}

std::vector<int64_t> FightHandlerBase::getAoyiSequence() const
{
    std::vector<int64_t> heroes;
    for (auto unit : view_.model().battle()->team(SIDE_ATTACKER).super_prioritys)
        heroes.push_back(heroOf(*unit));
    return heroes;
}

bool FightHandlerBase::isBossMode() const
{
    return view_.model().traits().isBoss;
}

bool FightHandlerBase::showAbilityText() const
{
    return view_.model().traits().showsPower;
}

/// The stage whose background is shown. Some modes have no background of their own: each of their fights shows that of
/// a random stage of the campaign.
static BattleStage stageOfBackground(const BattleModel& model)
{
    auto random = model.traits().usesStageGround ? app.configUtils->randomStage() : nullptr;
    if (!random)
        return model.stage();
    return BattleStage::find(FIGHT_TYPE_LEVEL, random->entry()).value_or(model.stage());
}

BackgroundOptions FightHandlerBase::getBgStyle() const
{
    auto& model = view_.model();
    auto stage = stageOfBackground(model);
    // An escort is robbed on its carrier, whose looks depend on its quality.
    auto carrier = static_cast<int64_t>(vz::numberIn(vz::readJson(model.param().resultExtraData), "quality", 1));
    return {.kind = stage.backgroundKind,
            .id = stage.background,
            .screens = std::max(1, model.waves()),
            .shift = static_cast<float>(stage.backgroundShift),
            .carrier = carrier,
            .decoration = stage.decoration};
}

/// Whether the rest of a wave can be skipped. In the campaign players can skip stages that they have won before. With a
/// high VIP level they can skip all stages but the first ones.
bool FightHandlerBase::canGoEnd() const
{
    constexpr int64_t FIRST_FOR_VIP = 11030; // a stage
    auto& model = view_.model();
    if (isRealTime(view_) || model.isRecorded())
        return false;
    if (isDeveloper())
        return true;
    if (model.fightType() != FIGHT_TYPE_LEVEL)
        return model.traits().canSkip;
    int64_t entry = model.param().stage_entry;
    bool hasWonBefore = app.roleModel->hasCleared(entry);
    if (hasWonBefore)
        return true;
    return entry >= FIRST_FOR_VIP && app.roleModel->getVip() >= setting("FIGHT_TYPE_LEVEL_VIP_JUMP", 15);
}

bool FightHandlerBase::canChangeSpeed() const
{
    return !isRealTime(view_) && !isCGMode() && view_.model().traits().canSpeedUp;
}

/// Adds the buttons with which developers try out fights. Test fights have most of them, too.
static void addDeveloperOptions(std::vector<FightOption>& list, BattleView& view)
{
    constexpr int64_t TEXT_MUSIC = 2709, TEXT_BACKGROUND = 2710, TEXT_ULTIMATE = 2711;
    if (isDeveloper() || view.model().fightType() == FIGHT_TYPE_TEST) {
        list.push_back({"sound", "", &BattleView::changeMusic, TEXT_MUSIC}); // the music's volume
        list.push_back({"bg", "", &BattleView::changeBackground, TEXT_BACKGROUND});
        if (!isRealTime(view))
            list.push_back({"super", "", &BattleView::refillTeam, TEXT_ULTIMATE}); // also full health
    }
    if (isDeveloper() && !view.handler().isCGMode()) // shows the attributes of the fighter who is tapped
        list.push_back({"rec", "image/common/other/fight_btn_text_rec1.png", &BattleView::toggleAttributes});
}

/// The buttons beside the fight, from the bottom up.
std::vector<FightOption> FightHandlerBase::getOptionList() const
{
    constexpr const char* SKIP = "image/common/other/fight_btn_text_pass.png";
    auto& model = view_.model();
    bool isRecorded = model.isRecorded(), isLive = isRealTime(view_);
    std::vector<FightOption> list;
    if (isRecorded)
        list.push_back({"pass", SKIP, &BattleView::skipReplay});
    else if (canGoEnd())
        list.push_back({"toend", SKIP, &BattleView::directToEnd});
    if (!isCGMode())
        list.push_back({"auto",
                        fmt::format("image/common/other/fight_btn_text_{}.png", model.isAuto() ? "auto" : "manual"),
                        &BattleView::changeAuto});
    if (canChangeSpeed())
        list.push_back({"speed", "image/common/other/fight_btn_text_speed1.png", &BattleView::changeSpeed});
    auto mayStop = [] { return app.roleModel->getRoleLevel() >= setting("STOP_SWITCH", 8); };
    if (!isRecorded && (isDeveloper() || (!isLive && mayStop())))
        list.push_back({"stop", "image/common/other/fight_btn_text_stop.png", &BattleView::stopFight});
    addDeveloperOptions(list, view_);
    if (isLive && !isRecorded)
        list.push_back({"surrender", "image/common/other/fight_btn_text_surrender.png", &BattleView::surrender});
    return list;
}

// --- moments

void FightHandlerBase::beforeFightEnd()
{
    view_.field().clearShake();
    auto roles = view_.field().getAllRoles();
    for (auto& [rid, role] : roles)
        if (role->unit()->Died())
            removeDead(*role);
    removeAutoGuide();
}

/// Marks the portrait of the hero who casts the next automatic ultimate.
void FightHandlerBase::onBeforeUpdateAllSp()
{
    auto& model = view_.model();
    bool isAuto = model.isAuto() && !model.isRecorded();
    auto battle = model.battle();
    view_.controls().showNextUltimate(isAuto ? battle->round.CurrentSuperUnit(battle->team(SIDE_ATTACKER)).unit
                                             : nullptr);
}

/// Whoever casts by hand ends the automatic mode.
void FightHandlerBase::onUseSpell(logic::Unit& unit, logic::SpellInfo& spell)
{
    removeAutoGuide();
    view_.model().setAuto(/*isAuto=*/false, BattleModel::Choice::Saved);
    view_.controls().showAuto(/*isAuto=*/false);
    view_.model().cast(unit, spell);
}

void FightHandlerBase::onChangeAuto(bool isAuto, BattleModel::Choice choice)
{
    view_.model().setAuto(isAuto, choice);
}

void FightHandlerBase::ableSidesStrikes(bool isAllowed)
{
    view_.model().applyTutorialCommand(isAllowed ? TutorialCommand::FreeStrikes : TutorialCommand::HoldStrikes);
}

// --- help for new players

/// Shows new players which portrait to use next: a swipe for an ultimate, a tap for a skill.
void FightHandlerBase::onFightTick()
{
    constexpr int64_t GROWN_UP = 10; // player level
    if (isCGMode())
        return; // the very first fight has lessons instead
    if (view_.isAllPause() || !view_.logicPauses.empty() || !view_.canSpell() ||
        app.roleModel->getRoleLevel() >= GROWN_UP)
        return removeAutoGuide();
    if (remindToCast())
        return;
    auto battle = view_.model().battle();
    if (view_.canTeamSpell()) { // the team has enough energy for an ultimate
        auto next = battle->round.CurrentSuperUnit(battle->team(SIDE_ATTACKER)).unit;
        if (next)
            return showTickArrow(view_.controls().getAttackerHeadByHeroEntry(heroOf(*next)), Swipe);
    }
    for (auto head : view_.controls().heads())
        if (auto unit = head->unit();
            unit && !unit->Died() && unit->spell(logic::SPELL_INDEX_SKILL) && unit->CanSkill())
            return showTickArrow(head, Tap);
    removeAutoGuide();
}

/// Explains how spells are cast, if all heroes have been ready for four seconds and the player hasn't used any. The
/// fight waits for that, which a live fight can't do.
bool FightHandlerBase::remindToCast()
{
    constexpr int PATIENCE = 4 * logic::LOGIC_FPS;
    std::vector<BattleHeroIcon*> living;
    for (auto head : view_.controls().heads())
        if (head->unit() && !head->unit()->Died())
            living.push_back(head);
    for (auto head : living)
        if (!head->unit()->CanSkill() && !head->unit()->CanSuper()) {
            ticksReady_ = 0;
            return false;
        }
    bool isDue = !living.empty() && ++ticksReady_ == PATIENCE; // only at this tick, so it isn't repeated
    if (!isDue || isRealTime(view_))
        return false;
    app.guideModel->setCheckPoint(CAST_REMINDER, living.front(), FUNCTION_FIGHT);
    if (!app.guideModel->check(CAST_REMINDER))
        return false;
    removeAutoGuide();
    view_.logicPauses.insert(LESSON);
    return true;
}

vz::Pass FightHandlerBase::onGuideStepComplete(const GuideStep& step)
{
    if (step.id != CAST_REMINDER)
        return vz::Pass::On;
    view_.logicPauses.erase(LESSON);
    if (auto head = dynamic_cast<BattleHeroIcon*>(step.node.get())) // the player has tapped this portrait
        head->use(head->unit()->CanSkill() ? BattleHeroIcon::Skill : BattleHeroIcon::Ultimate);
    return vz::Pass::Stop;
}

void FightHandlerBase::showTickArrow(BattleHeroIcon* head, Gesture gesture)
{
    constexpr float DELAY = 3;
    if (!head) {
        if (arrow_)
            arrow_->remove();
        arrowTarget_ = {};
        return;
    }
    if (arrow_ && arrowTarget_.get() == head && gesture_ == gesture)
        return;
    if (arrow_)
        arrow_->remove();
    arrowTarget_ = head;
    gesture_ = gesture;
    constexpr int ABOVE_HEADS = 90;
    auto arrow = view_.controls().heroPanel().add<vz::Sprite>(
        {.at = head->position + vz::Vec2{0, head->size.h + 26}, .z = ABOVE_HEADS},
        gesture == Swipe ? "ui/arrow_up" : "ui/arrow_down");
    arrow->visible = false;
    arrow->run(vz::seq(vz::wait(DELAY), vz::show(),
                       vz::forever(gesture == Swipe ? vz::seq(vz::moveBy({0, 55}, .8f), vz::moveBy({0, -55}, 0))
                                                    : vz::seq(vz::moveBy({0, 16}, .5f), vz::moveBy({0, -16}, .5f)))));
    arrow_ = arrow;
}

bool FightHandlerBase::guideAoyi(int64_t hero, int64_t firstStep, int64_t swipeStep)
{
    auto head = view_.controls().getAttackerHeadByHeroEntry(hero);
    if (!head)
        return false;
    app.guideModel->setCheckPoint(swipeStep, head, FUNCTION_FIGHT);
    bool begins = app.guideModel->check(firstStep);
    if (!begins)
        return false;
    for (auto other : view_.controls().heads())
        other->hidesUltimate = other != head;
    view_.logicPauses.insert(LESSON);
    return true;
}

int64_t heroOf(const logic::Unit& unit)
{
    return unit.npc ? unit.npc->hero_entry : unit.refer;
}

bool isBoss(const logic::Unit& unit)
{
    constexpr int BOSS = 13;
    return unit.npc && unit.npc->npcClass == BOSS;
}

std::unique_ptr<FightHandlerBase> createFightHandler(BattleView& view)
{
    if (view.model().fightType() == FIGHT_TYPE_GUIDE)
        return std::make_unique<FightHandlerGuide>(view);
    if (view.model().fightType() == FIGHT_TYPE_LEVEL)
        return std::make_unique<FightHandlerLevel>(view);
    if (view.model().fightType() == FIGHT_TYPE_RT)
        return std::make_unique<FightHandlerRealtime>(view);
    return std::make_unique<FightHandlerBase>(view);
}

}
