#include "app/views/battle/BattleView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/manager/events/guide.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/home.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/battle/Display.h"
#include "app/views/battle/LadderTalkingPanel.h"
#include "app/views/battle/developer.h"
#include "app/views/battle/scripts.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/result/BattleResultPanelLadderPVP.h"
#include "app/views/result/older.h"
#include "vz/Audio.h"
#include "vz/Stage.h"
#include "vz/Storage.h"

namespace battle {

static const vz::RegisterScreen<BattleView> registration{BATTLE_VIEW};

using logic::SIDE_ATTACKER;

namespace {

constexpr int FADE_TAG = 1; // a new fade replaces the running one

/// Tells the operators that a new player has finished the very first fight.
void reportFirstFight()
{
    constexpr int FIRST_FIGHT_IS_OVER = 20; // the operators' number for this step
    if (std::exchange(app.isFristFighting, false))
        app.vantorsdk->report(FIRST_FIGHT_IS_OVER);
}

/// A speed of the fight, and the levels that open it: either is enough.
struct SpeedStep
{
    double speed, level, vip;
};
/// All speeds of the game, in the order in which the button goes through them.
std::vector<SpeedStep> speedSteps()
{
    std::vector<SpeedStep> steps;
    for (auto& step : app.configUtils->getVariable("SPEED_SWITCH").pairs())
        if (step.size() > 2)
            steps.push_back({step[0], step[1], step[2]});
    return steps;
}

/// The speeds that the player may choose. Developers have one more, of their own.
std::vector<float> openSpeeds()
{
    constexpr double SLOW = .25;
    std::vector<float> speeds;
    auto& role = app.role();
    for (auto& step : speedSteps())
        if (static_cast<double>(role.getRoleLevel()) >= step.level || static_cast<double>(role.getVip()) >= step.vip)
            speeds.push_back(static_cast<float>(step.speed));
    if (isDeveloper()) {
        double own = vz::Storage::get().getNumber(FIGHT_SPEED_KEY);
        speeds.push_back(static_cast<float>(own > 0 ? own : SLOW));
    }
    return speeds;
}

}

BattleView::BattleView(FightParamPtr param) : param_(std::move(param)) {}

BattleView::~BattleView() = default;

/// Creates the field and what controls the fight. The fighters and the controls come with the opening scripts.
void BattleView::build()
{
    display_ = std::make_unique<Display>(*this);
    model_ = std::make_shared<BattleModel>(param_, *display_);
    handler_ = createFightHandler(*this);
    oldMusic_ = vz::Audio::get().music();

    speeds_ = openSpeeds();
    speedIndex_ = static_cast<int>(vz::Storage::get().getNumber(speedKey()));

    field_ = add<BattleField>({.anchor = {0, 0}});
    field_->isFirstFight = handler_->isCGMode(); // that means the very first fight
    effects_ = std::make_unique<BattleEffects>(*field_);
    uiLayer_ = add<Node>({.z = 1});
    backKeyBlocker_ = add<Node>({.at = center()});
    backKeyBlocker_->visible = false;
    onBackKey(*backKeyBlocker_, [] {});
    field_->showBackground(handler_->getBgStyle());
    listenToFight();
    model_->prepare();
    waitForData();
}

void BattleView::listenToFight()
{
    listen(app.events, FIGHT_END, &BattleView::showResult);
    listen(app.events, FIGHT_EXIT_COMPLETE, [] {
        if (app.scene->getTopViewName() == BATTLE_VIEW.name) // else the mode has opened a screen of its own
            app.scene->openView(HOME_VIEW);
    });
    listen(app.events, GUIDE_STEP_START, [this](const GuideStep& step) { handler_->onGuideStepStart(step); });
    listen(app.events, GUIDE_STEP_COMPLETE,
           [this](const GuideStep& step) { return handler_->onGuideStepComplete(step); });
}

void BattleView::waitForData()
{
    everyFrame([this](float) {
        if (!handler_->isInitOk())
            return;
        onEnterScene(); // replaces this callback, so the scripts run only once
        scriptManager_.exeScripts(openingScripts(*this));
    });
}

/// Another screen takes over: the tutorial stops pointing at this one, and time runs at its normal speed again.
double BattleView::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_FIGHT);
    vz::Stage::get().timeScale = 1;
    return 0; // seconds for which the screen is still seen
}

void BattleView::left()
{
    vz::Stage::get().timeScale = 1;
    vz::Audio::get().playMusic(""); // music that is replaced directly would go on from there in the next fight
    vz::Audio::get().playMusic(oldMusic_);
    reportFirstFight();
    BaseView::left();
}

// --- waves

void BattleView::createControls()
{
    controls_ = uiLayer_->add<BattleControls>({.anchor = {0, 0}}, *this);
    if (isDeveloper())
        attributes_ = uiLayer_->add<AttributePanel>({.at = {0, size.h - 100}, .z = 9});
    if (param_->isLive() && !param_->isReplay)
        showLadderTalk();
}

/// Prepares the controls and the camera for a wave.
void BattleView::beforeBeginFight()
{
    controls_->startWave();
    setAuto(model_->isAuto(), BattleModel::Choice::ForNow); // each wave has an engine of its own
    setSpeedShow(speedIndex_);
    field_->focusFightMode();
    constexpr double SOON = .5;
    bool skipsTowerFights = isDeveloper() && vz::Storage::get().isOn("tower_auto_fight");
    if (skipsTowerFights && model_->fightType() == FIGHT_TYPE_TOWER)
        after(SOON, [this] { directToEnd(); });
}

void BattleView::beginFight()
{
    handler_->onBeginFight();
    field_->focusAt(field_->focus(), field_->baseZoom); // the handler may have changed the zoom
    isFighting_ = true;
    progress_ = 0;
    onEnterScene(); // frames run the fight again: since the last wave they have only updated the picture
}

void BattleView::onEnterScene()
{
    everyFrame([this](float) { frame(); });
}

void BattleView::frame()
{
    if (!handler_->checkProgress()) // a live fight waits for the other player, and then for the countdown
        return;
    bool isOver = isFighting_ && !isEnginePaused() && runTicks();
    updateShow();
    if (isOver)
        endWave();
}

bool BattleView::tick()
{
    bool isOver = model_->tick();
    auto shows = castShows_; // a copy: each can end others
    for (auto& [casting, show] : shows)
        if (castShows_.contains(casting))
            show->updateShow();
    handler_->onFightTick();
    if (isOver)
        isFighting_ = false;
    return isOver;
}

/// Runs as many ticks as are due at the chosen speed. When frames come twice as often, only every other one has a tick.
/// Returns whether the wave is over.
bool BattleView::runTicks()
{
    progress_ += static_cast<float>(app.frameInterval * logic::LOGIC_FPS);
    float interval = 1 / speed_;
    bool isOver = false;
    while (!isOver && progress_ >= interval) {
        // A live fight can't go on until the players' commands have come. Its time passes all the same; later it
        // catches up, with shorter ticks.
        auto [canGo, tickLength] = handler_->beforeFightTick();
        progress_ -= interval * tickLength;
        if (!canGo)
            break;
        isOver = tick();
        if (isEnginePaused()) // since this tick, for example by an ultimate
            break;
    }
    controls_->updateSeconds();
    controls_->updateTeamInfoShow();
    return isOver;
}

void BattleView::endWave()
{
    everyFrame([this](float) { updateShow(); });
    progress_ = 0;
    handler_->beforeFightEnd();
    for (auto& [casting, show] : std::exchange(castShows_, {})) {
        show->remove();
        effects_->end(*casting); // removes effects that haven't landed
    }
    ultimatePauses.clear();
    logicPauses.clear();
    latestCasting_ = nullptr;
    scriptManager_.exeScripts(scriptsAfterWave(*this));
}

void BattleView::loseWave()
{
    if (!isFighting_)
        return;
    isFighting_ = false;
    model_->loseWave();
    endWave();
}

// --- every frame

namespace {

/// How the running castings change what the screen shows.
struct CastingState
{
    const logic::Casting* ultimate = nullptr; // holds back all fighters but its caster and targets
    bool hasFilm = false;                     // the ultimate has a backdrop of its own
    std::set<const logic::Casting*> held;     // paused by the engine
    std::set<const logic::Unit*> stiff;       // being hit
};

/// Collects what the running castings change. The handler decides which ultimates hold the others back, and which of
/// them have a film.
CastingState stateOf(const logic::Battle& battle, const FightHandlerBase& handler)
{
    CastingState state;
    for (const logic::Casting* casting : battle.pending) {
        if (casting->isPause)
            state.held.insert(casting);
        bool isSuper = casting->spell->clas == logic::SPELL_CLASS_SUPER; // an ultimate
        bool holdsOthersBack = isSuper && handler.showSuperStyle(*casting);
        if (holdsOthersBack) {
            bool hasFilm = handler.showAoyiMovie(*casting);
            state.ultimate = casting;
            state.hasFilm |= hasFilm;
        }
        if (casting->state >= logic::UNIT_STATE_SPRINT && casting->state <= logic::UNIT_STATE_CAST)
            for (auto& targets : casting->targets_group)
                state.stiff.insert(targets.begin(), targets.end());
    }
    return state;
}

/// Targets of an ultimate go on moving while it is cast, so that they are seen being hit. Whether this one waits for
/// its end all the same, like those who have no part in it.
bool isHeldBy(const logic::Casting& ultimate, const BattleRole& target)
{
    auto unit = target.unit();
    if (unit->Died() && target.isPause()) // paused already: its fall goes on after the ultimate
        return true;
    if (unit == ultimate.revive_unit) // comes back to life, and may cast its first spells at once
        return false;
    bool isStriking = target.curAction() && target.curAction()->type == RoleAction::Skill;
    return isStriking; // the strike goes on after the ultimate
}

}

void BattleView::updateShow()
{
    auto battle = model_->battle();
    if (!battle)
        return;
    auto state = isFighting_ && handler_->canSpellPause() ? stateOf(*battle, *handler_) : CastingState();
    showMask(state.ultimate && !state.hasFilm);
    effects_->update(state.ultimate, isAllPause(), state.held);
    updateFighters(state.ultimate, state.stiff);
    if (controls_)
        controls_->updateShow();
}

/// Places, scales and pauses the fighters. During an ultimate its caster and targets are in front, and all others
/// pause.
void BattleView::updateFighters(const logic::Casting* ultimate, const std::set<const logic::Unit*>& stiff)
{
    constexpr const char* GAME_PAUSE = "gamePause";
    constexpr int IN_FRONT_OF_TARGET = 2;
    float middle = field_->getCenterPosition().y;
    auto roles = field_->getAllRoles(); // a copy: the dead are removed meanwhile
    for (auto& [rid, role] : roles) {
        auto unit = role->unit();
        float scale = 1 - (role->position.y - middle) / 90 * .03f; // smaller at the back
        role->scale = {scale, scale};
        role->standStiff = stiff.contains(unit);
        role->updateShow();
        if (!role->parent())
            continue;

        bool isCaster = ultimate && unit == ultimate->source;
        bool isTarget = ultimate && !isCaster && ultimate->IsProbableTarget(unit);
        bool isPartOfUltimate = isCaster || isTarget;
        role->z = BattleField::getZOrderByY(role->position.y);
        if (isPartOfUltimate)
            role->z += BattleField::TOP_Z - BattleField::GROUND_Z;
        if (isFighting_ && latestCasting_ && latestCasting_->source == unit)
            role->z += IN_FRONT_OF_TARGET;
        bool waitsForUltimate = ultimate && !isPartOfUltimate;
        role->setPauseFlag(GAME_PAUSE, isAllPause() || waitsForUltimate || (isTarget && isHeldBy(*ultimate, *role)));
    }
}

/// Darkens all units without a part in an ultimate. Call it every frame, since the mask follows the camera.
void BattleView::showMask(bool shows)
{
    constexpr float SECONDS = .12f, DARK = .86f;
    constexpr float LARGER = 1.5f; // than the screen, so that no edge is seen while the camera moves
    auto mask = field_->mask();
    float scale = LARGER / field_->layer()->scale.x;
    mask->position = field_->layer()->fromScreen(vz::Stage::get().center());
    mask->scale = {scale, scale};
    if (shows == isMaskShown_)
        return;
    isMaskShown_ = shows;
    if (shows) {
        mask->opacity = mask->visible ? mask->opacity : 0;
        mask->visible = true;
        mask->run(vz::fadeTo(DARK, SECONDS), FADE_TAG);
    } else {
        mask->run(vz::seq(vz::fadeOut(SECONDS), vz::hide()), FADE_TAG);
    }
}

/// Hides the controls at once, or fades them in.
void BattleView::showControls(bool shows)
{
    if (shows == uiLayer_->visible)
        return;
    uiLayer_->visible = shows;
    backKeyBlocker_->visible = !shows;
    if (!shows)
        return;
    uiLayer_->opacity = 0;
    uiLayer_->run(vz::fadeIn(.2f), FADE_TAG);
}

int BattleView::activeUltimates() const
{
    return static_cast<int>(std::ranges::count_if(
        castShows_, [](auto& show) { return show.first->spell->clas == logic::SPELL_CLASS_SUPER; }));
}

// --- spells by hand

bool BattleView::canSpell() const
{
    return !isCastingLocked && !model_->isAuto() && !isPause_ && isFighting_;
}

bool BattleView::canTeamSpell() const
{
    auto battle = model_->battle();
    // Pauses and the automatic mode don't matter, unlike in `canSpell`: the ball with the energy shines all the same.
    return !isCastingLocked && battle->team(SIDE_ATTACKER).energy >= battle->env.res.teamAngerLimit;
}

bool BattleView::useSpell(BattleHeroIcon& head, BattleHeroIcon::Kind kind)
{
    constexpr const char *TAP = "1011", *SWIPE = "1012"; // sounds
    vz::Audio::get().play(kind == BattleHeroIcon::Ultimate ? SWIPE : TAP);
    if (!canSpell())
        return false;
    auto& unit = *head.unit();
    auto spell = unit.spell(kind == BattleHeroIcon::Ultimate ? logic::SPELL_INDEX_SUPER : logic::SPELL_INDEX_SKILL);
    if (!spell || !unit.CanAction(spell)) // he is stunned, silenced or the like
        return false;
    bool isReady = kind == BattleHeroIcon::Ultimate ? unit.CanSuper() : unit.CanSkill(); // has the energy, too
    handler_->onUseSpell(unit, *spell); // in any case: he may have it when the engine comes to the command
    return isReady;
}

/// Turns the automatic mode on or off. Players need a certain level to turn it on, and can't change a recorded fight.
void BattleView::changeAuto()
{
    constexpr int64_t TEXT_LOCKED = 2643, TEXT_RECORDED = 2667;
    auto firstLevel = BattleModel::autoLevel();
    bool turnsOn = !model_->isAuto();
    if (turnsOn && app.role().getRoleLevel() < firstLevel)
        return toast(text(TEXT_LOCKED, {firstLevel}));
    if (model_->isRecorded())
        return toast(TEXT_RECORDED);
    setAuto(!model_->isAuto(), BattleModel::Choice::Saved);
}

void BattleView::setAuto(bool isAuto, BattleModel::Choice choice)
{
    if (!isAuto && !model_->canManualFight()) // some fights only have the automatic mode
        return;
    handler_->onChangeAuto(isAuto, choice);
    controls_->showAuto(isAuto);
}

// --- speed

std::string BattleView::speedKey() const
{
    return fmt::format("FIGHT_SPEED_{}_{}", app.role().getRoleId(), app.role().getDistrict());
}

void BattleView::setSpeedShow(int step)
{
    int count = static_cast<int>(speeds_.size());
    speedIndex_ = count == 0 ? 1 : (std::max(step, 1) - 1) % count + 1;
    if (count > 0)
        speed_ = speeds_[speedIndex_ - 1];
    controls_->showSpeed(speedIndex_);
    vz::Stage::get().timeScale = speed_;
}

void BattleView::changeSpeed()
{
    if (isShowSpeedToast(speedIndex_ + 1)) // the player has been told what unlocks the next speed
        return;
    setSpeedShow(speedIndex_ + 1);
    vz::Storage::get().setItem(speedKey(), speedIndex_);
}

static std::string unlockText(const SpeedStep& step)
{
    constexpr int64_t TEXT_LEVEL = 2641, TEXT_VIP = 2642;
    constexpr double NEVER = 999;
    auto message = text(TEXT_LEVEL, {static_cast<int64_t>(step.level)});
    if (step.vip != NEVER)
        message += text(TEXT_VIP, {static_cast<int64_t>(step.vip)});
    return message;
}

/// If the next speed is locked, shows what unlocks it, and returns true: then the speed stays. The press after that
/// goes back to the first speed, and returns false.
bool BattleView::isShowSpeedToast(int step)
{
    bool isOpen = step <= static_cast<int>(speeds_.size());
    if (isOpen || isDeveloper())
        return false;
    auto all = speedSteps();
    bool isLocked = step <= static_cast<int>(all.size()); // else the speed before was the game's last one
    bool wasJustTold = std::exchange(hasToldLockedSpeed_, false);
    if (!isLocked || wasJustTold)
        return false;
    toast(unlockText(all[step - 1]));
    bool canGoBack = speeds_.size() > 1; // with a single speed, every press shows the text
    hasToldLockedSpeed_ = canGoBack;
    return true;
}

// --- leaving

/// Skips the rest of the wave. Some kinds of fights ask first, and only after some rounds.
void BattleView::directToEnd()
{
    constexpr int64_t TEXT_TOO_EARLY = 101;
    if (!isFighting_)
        return;
    if (!model_->traits().maySkipText || isDeveloper())
        return skipWave();
    if (model_->battle()->round.round <= FIGHT_SHOW_TOEND_LATER)
        return toast(text(TEXT_TOO_EARLY, {FIGHT_SHOW_TOEND_LATER}));
    askToSkip();
}

ConfirmDialogData BattleView::pausingQuestion(int64_t question, int64_t other, std::function<void()> act)
{
    constexpr int64_t TEXT_GO_ON = 2721;
    isPause_ = true;
    return {.titleTxt = text(WORD_TIP),
            .alertTxt = text(question),
            .okTxt = text(TEXT_GO_ON),
            .cancelTxt = text(other),
            .closeHandle = [this, act = std::move(act), owner = ownerRef()](BaseDialog::Answer answer) {
                if (owner.expired())
                    return;
                isPause_ = false;
                if (answer == false) // the button with `other`; closing the dialog is no answer
                    act();
            }};
}

void BattleView::askToSkip()
{
    auto key = fmt::format("_DirectToEnd_{}_", model_->fightType());
    if (BaseConfirmDialog::isSilencedToday(key))
        return skipWave();
    question_ = &vz::make<StorageKeyConfirm>(
                     pausingQuestion(model_->traits().maySkipText, WORD_SKIP, [this] { skipWave(); }), key)
                     ->open();
}

/// Computes the rest of the wave in one step, without showing it.
void BattleView::skipWave()
{
    if (!isFighting_)
        return;
    isFighting_ = false;
    display_->setEffective(false);
    model_->runToEnd();
    display_->setEffective(true);
    controls_->showNoTimeLeft();
    controls_->updateTeamInfoShow();
    endWave();
}

/// Leaves the fight: at once, with the stored result of a replay, or after a question.
void BattleView::stopFight()
{
    constexpr int64_t TEXT_LEAVE = 2722;
    int64_t question = model_->traits().mayLeaveText;
    if (!question) // in the very first fight and in tests
        return model_->exitAtOnce();
    if (isPause_) // the player is being asked, or leaves already
        return;
    bool hasStoredResult = model_->isRecorded() && !model_->param().results.empty();
    if (hasStoredResult) {
        isPause_ = true;
        controls_->slideOut();
        return model_->showStoredResult();
    }
    question_ = &vz::make<BaseConfirmDialog>(pausingQuestion(question, TEXT_LEAVE, [this] {
                     isPause_ = true; // until the next screen is there
                     model_->exitAtOnce();
                 }))->open();
}

void BattleView::surrender()
{
    constexpr int64_t TEXT_ASK = 9125;
    ConfirmDialogData data{.titleTxt = text(WORD_TIP), .alertTxt = text(TEXT_ASK)};
    data.okFun = [this, owner = ownerRef()] {
        if (!owner.expired())
            handler_->onSurrender();
    };
    question_ = &vz::make<BaseConfirmDialog>(std::move(data))->open();
}

/// Players who have reached one of these can skip fights in the arena.
struct SkipLimits
{
    double vip, level;
};
static SkipLimits skipLimits()
{
    auto limits = app.configUtils->getVariable("ARENA_SKIP").numbers();
    limits.resize(2);
    return {limits[0], limits[1]};
}

bool BattleView::maySkipFight() const
{
    auto limits = skipLimits();
    return model_->fightType() != FIGHT_TYPE_ARENA || static_cast<double>(app.role().getVip()) >= limits.vip ||
           static_cast<double>(app.role().getRoleLevel()) >= limits.level;
}

void BattleView::skipReplay()
{
    constexpr int64_t TEXT_LOCKED = 2718;
    if (maySkipFight())
        return stopFight();
    auto limits = skipLimits();
    toast(text(TEXT_LOCKED, {static_cast<int64_t>(limits.vip), static_cast<int64_t>(limits.level)}));
}

void BattleView::changeMusic()
{
    openVolumeDialog();
}

void BattleView::changeBackground()
{
    openBackgroundDialog(*this);
}

/// Shows or hides the attributes of the unit that is touched, for developers.
void BattleView::toggleAttributes()
{
    bool& isOn = attributes_->isRecording; // nothing is recorded, despite this name
    isOn = !isOn;
    controls_->showAttributesSwitch(isOn);
}

void BattleView::refillTeam()
{
    auto battle = model_->battle();
    auto& team = battle->team(SIDE_ATTACKER);
    for (auto unit : team.units)
        if (unit && !unit->Died()) {
            unit->Set(logic::UNIT_ATTR_ANGER, unit->Get(logic::UNIT_ATTR_MAX_ANGER));
            unit->Set(logic::UNIT_ATTR_HP, unit->Get(logic::UNIT_ATTR_MAX_HP));
        }
    team.setEnergy(battle->env.res.teamAngerLimit);
}

void BattleView::showResult(const FightEnd& end)
{
    constexpr int ABOVE_ALL_ELSE = 100000;
    vz::Stage::get().timeScale = 1;
    isFighting_ = false;
    if (question_)
        question_->close();
    clearField();
    if (!end.isWin() && field_->background())
        field_->background()->grayAll();
    vz::Place place{.at = center(), .anchor = {.5f, .5f}, .z = ABOVE_ALL_ELSE};
    if (end.fightType == FIGHT_TYPE_RT)
        add<result::BattleResultPanelLadderPVP>(place, end);
    else
        add(place, result::panelOf(end))->onShown = [this] { showRankGains(); };
    holdTouches();
}

/// The result's buttons appear where the heroes' portraits were. Taps that are still meant for these do nothing.
void BattleView::holdTouches()
{
    constexpr double STILL_TAPPING = 1.2;
    constexpr int ABOVE_RESULT = 100001;
    auto shield = add<Node>({.at = center(), .anchor = {.5f, .5f}, .z = ABOVE_RESULT}, size);
    shield->touchable = true;
    shield->onTouch = [](const vz::Touch&) { return true; };
    shield->delay(STILL_TAPPING, [shield] { shield->remove(); });
}

/// Removes the fighters, because the result is shown in their place. Some may still be fighting when the rest was
/// skipped.
void BattleView::clearField()
{
    constexpr float SECONDS = .4f, WAY = 260;
    for (auto& child : children()) // controls, emotes, the connection's quality
        if (child.get() != field_)
            child->visible = false;
    everyFrame({});
    for (auto& [casting, show] : std::exchange(castShows_, {})) {
        show->remove();
        effects_->end(*casting);
    }
    showMask(false);
    field_->texts()->removeChildren();
    for (auto& [rid, role] : field_->getAllRoles()) {
        int side = role->unit()->side;
        float way = side == SIDE_ATTACKER ? -WAY : WAY;
        role->faceAt(side); // towards its own half, where it leaves the screen
        role->run(vz::seq(vz::spawn(vz::moveBy({way, 0}, SECONDS), vz::fadeOut(SECONDS)), vz::hide()));
    }
}

/// Shows the places in rankings that a boss of the exploration has brought.
void BattleView::showRankGains()
{
    constexpr int64_t TEXT_POINTS = 4324, TEXT_DAMAGE = 4325;
    auto& ranks = param_->ranks;
    if (!ranks || param_->isReplay)
        return;
    std::vector<RankGain> gains;
    for (auto& [title, rank] : {std::pair(TEXT_POINTS, ranks->points), std::pair(TEXT_DAMAGE, ranks->damage)}) {
        bool hasRisen = rank.now < rank.before; // never with the first rank: before it, the player had 0
        if (!hasRisen)
            continue;
        bool isStillRanked = rank.now != 0; // else the new rank is shown without the places gained: there are none
        gains.push_back(
            {.name = text(title, {rank.now}), .gap_rank = rank.before - rank.now, .showAdd = isStillRanked});
    }
    if (!gains.empty())
        app.events.dispatch(SHOW_RANK_TIPS, gains);
}

/// Shows the emotes of both players, one at a time.
void BattleView::showLadderTalk()
{
    constexpr int ABOVE_ALL_ELSE = 10000;
    add<LadderTalkingPanel>({.at = {0, size.h - 156}, .anchor = {0, .5f}, .z = 2});
    listen(app.events, LADDER_TALKING_TIPS_EVENT, [this](const LadderTalk& talk) {
        if (!talk_)
            talk_ = add<LadderTips>({.at = {talk.isOwn ? 100 : size.w - 100, size.h - 190}, .z = ABOVE_ALL_ELSE}, talk);
    });
    listen(app.events, LADDER_TALKING_TIPS_CLOSE_EVENT, [this] {
        if (talk_)
            talk_->remove();
    });
}

}
