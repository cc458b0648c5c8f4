#include "app/views/campaign/LevelView3.h"
#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/festival.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/battle.h"
#include "app/models/RoleModel.h"
#include "app/models/battle/Fights.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/views/campaign/BottomInfoPanel.h"
#include "app/views/campaign/ChapterGround.h"
#include "app/views/campaign/ClearsPanel.h"
#include "app/views/campaign/NewChapterOpenTip.h"
#include "app/views/campaign/StageDetailPanel.h"
#include "app/views/campaign/StageScrollPanel.h"
#include "app/views/common/LevelUpPanel.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "message/login.pb.h"
#include "table/functions.pb.h"
#include "table/player.pb.h"
#include "table/stages.pb.h"
#include "vz/Audio.h"

static const vz::RegisterScreen<campaign::LevelView3> registration{LEVEL_VIEW};
static const Door door{FUNCTION_LEVEL, LEVEL_VIEW};
static const Door journey{FUNCTION_GATES, LEVEL_VIEW};
static const Door dreams{FUNCTION_ELITE, LEVEL_VIEW, {.levelType = LevelModel::Elite}};
static const Door dailyStages{FUNCTION_RESOURCE, LEVEL_VIEW, {.levelType = LevelModel::Daily}};

namespace campaign {

using vz::Size;

namespace {

constexpr double TOUCH_BLOCKED_SECONDS = 1;

enum GuideStep : int64_t { GUIDE_STAR_BOX = 10005, GUIDE_AFTER_BOX = 10010, GUIDE_DREAMS = 20990 };

/// Stages after which the tutorial continues on the home screen, with the step.
constexpr std::pair<int64_t, int64_t> GUIDE_STEPS_AFTER_STAGES[] = {
    {10020, 10090}, {10030, 10010}, {10040, 20070}, {11040, 20000}};
}

void LevelView3::build()
{
    kind_ = initialKind();
    wanted_ = param_.stage_entry;
    enableTouch(false); // while everything slides in
    after(TOUCH_BLOCKED_SECONDS, [this] { enableTouch(true); });

    if (isDaily())
        showTower();
    addParts();
    showHeader();
    showLevel();
    listenToReplies();
    listenToPlayer();
    if (isDaily())
        showKind(kind_);
    else
        showTabs(); // the chosen tab shows its stages
}

void LevelView3::addParts()
{
    map_ = add<StageScrollPanel>({.anchor = {0, 0}, .z = 1}, size);
    details_ =
        add<StageDetailPanel>({.at = {size.w - 8, BottomInfoPanel::HEIGHT + 12}, .anchor = {1, 0}, .z = 2}, param_);
    footer_ = add<BottomInfoPanel>({.anchor = {0, 0}, .z = 3}, size.w);
    map_->onChoose = [this](const Stage& stage, vz::Vec2 at) {
        details_->show(stage);
        lookAt(at.x);
    };
    footer_->onChapter = [this](int64_t chapter) { showChapter(chapter); };
}

/// The kind of the wanted stage. Without one it is `levelType`, which is only asked for when it is unlocked.
int64_t LevelView3::initialKind() const
{
    int64_t kindOfStage = app.levelModel->getLevelTypeByStageEntry(param_.stage_entry);
    if (kindOfStage == LevelModel::Elite && !app.roleModel->conditionsTest(FUNCTION_ELITE)) // tells the player why
        return LevelModel::Normal;
    int64_t kind = kindOfStage ? kindOfStage : param_.levelType;
    return kind == LevelModel::Elite || kind == LevelModel::Daily ? kind : LevelModel::Normal;
}

/// Slides tabs, level and chapters in, then goes on with the tutorial. A chapter that has opened lately is announced.
void LevelView3::onFocus()
{
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_STAGE);
    slideTop(/*in=*/true);
    footer_->comeAction([this] { continueTutorial(); });
    bool returnsFromOtherScreen = !std::exchange(isNew_, false);
    if (returnsFromOtherScreen)
        refresh();
    if (!isDaily())
        app.levelModel->newChapterOpenTipCall(kind_);
}

double LevelView3::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_LEVEL);
    return BaseView::onLoseFocus();
}

/// With these the screen opens again, after another one.
std::any LevelView3::arguments() const
{
    if (param_.stage_entry == map_->chosen())
        return LEVEL_VIEW.with(param_); // with the item that the player wants from there
    return LEVEL_VIEW.with({.levelType = kind_, .stage_entry = map_->chosen()});
}

void LevelView3::listenToReplies()
{
    listen(app.events, INTO_FIGHT_FORM_LEVEL_EVENT, [this](const msg::StageChallengeRes& reply) {
        fight(reply);
        return vz::Pass::Stop; // else the model would open it, too
    });
    listen(app.events, OPEN_LEVEL_SWEEP_PANEL_EVENT, &LevelView3::showSweep);
    listen(app.events, OPEN_REVIEW_PASS_PANEL_EVENT, &LevelView3::showClears);
    listen(app.events, GAIN_CHAPTER_BOX_SUCCESS_EVENT, &LevelView3::showBox);
    listen(app.events, LEVEL_ONE_GET_BOX_SECCES_EVENT, [this](const msg::StageBoxOnekeyRes& reply) {
        refreshSoon();
        if (!reply.prizes().empty())
            RewardsPanel::show(prizesOf(reply));
    });
}

void LevelView3::listenToPlayer()
{
    for (auto event : {&STAGE_CHANGED, &CHAPTER_CHANGED, &PLAYER_STATS_CHANGED, &DAILY_STAGE_INFO_CHANGED,
                       &UPDATE_AFTER_BUY_DAILY_CHALLENGE_TIME})
        listen(app.events, *event, &LevelView3::refreshSoon);
    listen(app.events, PLAYER_INFO_CHANGED, [this] { showLevel(); });
    for (auto event : {&RED_POINT_CHANGED, &UPDATE_N_ACTIVITY_TIP_EVENT})
        listen(app.events, *event, &LevelView3::showDots);
    listen(app.events, NEW_CHAPTER_OPEN_TIP_EVENT, &LevelView3::announceChapter);
    listen(app.events, TEAM_UP_SHOW_PANEL_CLOSE_EVENT, [this] { // the celebration of a new level is over
        continueTutorial();
        if (!waitingTip_.empty())
            announceChapter(std::exchange(waitingTip_, {}));
    });
}

// --- above the map

/// Adds the header. When the player goes back, it calls `backPreCall`, slides out at the same time as everything else
/// at the map's edges, and then calls `backCall`.
void LevelView3::showHeader()
{
    constexpr double STAYS = .05; // seconds for which the map is still seen after that
    auto leave = [this] { after(STAYS, [this] { pop(); }); };
    auto header = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = functionName(isDaily() ? FUNCTION_RESOURCE : FUNCTION_LEVEL),
                             .resType = {ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY},
                             .backCall = leave}));
    header->backPreCall = [this] {
        footer_->backAction();
        slideTop(/*in=*/false);
        return true; // the player may go back
    };
}

void LevelView3::slideTop(bool in)
{
    constexpr float AWAY = 130, SECONDS = .15f;
    for (Node* part : std::initializer_list<Node*>{tabs_, level_}) {
        if (!part)
            continue;
        part->position.y += in ? AWAY : 0;
        part->run(vz::moveBy({0, in ? -AWAY : AWAY}, SECONDS, vz::Ease::SineIn));
    }
}

void LevelView3::showTabs()
{
    auto functionOf = [](int64_t kind) { return kind == LevelModel::Elite ? FUNCTION_ELITE : FUNCTION_GATES; };
    tabs_ = add<vz::TabGroup<int64_t>>({.at = {272, size.h - 56}, .z = 101}, vz::TabGroup<int64_t>::Options{.gap = 10},
                                       [functionOf](int64_t kind, int) {
                                           return vz::make<vz::Button>(
                                               vz::Button::Options{.picture = "ui/tab_off",
                                                                   .size = {120, 46},
                                                                   .title = functionName(functionOf(kind)),
                                                                   .style = style::TAB_OFF,
                                                                   .sound = UI_EFFECT_MUSIC::UI_SWITCH_B});
                                       });
    tabs_->onLook = kit::styleTab;
    tabs_->beforeChange = [](int64_t kind) {
        return kind != LevelModel::Elite || app.roleModel->conditionsTest(FUNCTION_ELITE, RoleModel::PreviewIfLocked);
    };
    tabs_->onChange = [this](int64_t kind) { showKind(kind); };
    int chosen = kind_ == LevelModel::Elite ? 1 : 0;
    tabs_->fill({LevelModel::Normal, LevelModel::Elite}, chosen);
    showDots();
}

/// Updates the red dots, and the tag that is shown while stages give more than usual.
void LevelView3::showDots()
{
    if (!tabs_)
        return;
    constexpr std::pair<int, int> KINDS[] = {{FUNCTION_GATES, ACTIVITY_NORLEVEL}, {FUNCTION_ELITE, ACTIVITY_ELILEVEL}};
    for (int i = 0; i < 2; i++) {
        auto& tab = *tabs_->tab(i);
        auto [function, drops] = KINDS[i];
        constexpr int MARKS = 40; // lowest z of dots and tags
        for (auto& child : std::vector(tab.children()))
            if (child->z >= MARKS)
                child->remove();
        if (app.roleModel->getRedPointState(function) > 0)
            kit::dot(tab);
        if (int64_t times = app.roleModel->getActivityDropValueByType(drops);
            times > 1 && app.roleModel->isOpen(function))
            kit::tag(tab, {.at = {tab.size.w / 2, -6}, .z = MARKS},
                     fmt::format("{}{}{}", text(WORD_DROPS), times, text(WORD_TIMES_AS_MUCH)), "green");
    }
}

void LevelView3::showLevel()
{
    if (level_)
        level_->remove();
    level_ = add<vz::Node>({.at = {20, size.h - 90}, .anchor = {0, .5f}, .z = 2}, Size{240, 30});
    auto name = kit::label(*level_, {.at = {0, 15}, .anchor = {0, .5f}},
                           fmt::format("{}{}", text(WORD_LV), app.roleModel->getRoleLevel()));
    auto row = app.configUtils->getPlayerInfo(app.roleModel->getRoleLevel());
    auto needed = row ? row->need_exp() : 0, has = app.roleModel->getRoleExp();
    auto bar = kit::bar(*level_, {.at = {name->size.w + 8, 15}, .anchor = {0, .5f}}, kit::Bar::Experience, {168, 20});
    bar->setPercent(needed > 0 ? std::min(100.f, 100 * static_cast<float>(has) / static_cast<float>(needed)) : 100);
    kit::label(*bar, {.at = bar->center(), .z = 5}, needed > 0 ? fmt::format("{}/{}", has, needed) : "max",
               style::LABEL.sized(16));
}

// --- the map

void LevelView3::showKind(int64_t kind)
{
    kind_ = kind;
    footer_->updateListByType(kind, wanted_);
}

void LevelView3::showTower()
{
    auto tower = showBg("ui/bg_tower");
    tower->setPlace({.at = {-338, 420}, .anchor = {0, .5f}, .scale = 1.3f});
}

void LevelView3::showGround(int64_t background)
{
    constexpr float FADING = .3f;
    if (std::exchange(background_, background) == background)
        return;
    auto before =
        std::exchange(ground_, add<ChapterGround>({.at = map_->position, .anchor = {0, 0}, .z = -1}, background));
    if (!before)
        return;
    ground_->opacity = 0;
    ground_->run(vz::fadeIn(FADING));
    before->run(seq(vz::wait(FADING), vz::removeSelf()));
}

void LevelView3::showChapter(int64_t chapter)
{
    if (auto row = isDaily() ? nullptr : app.configUtils->getChapterInfo(chapter))
        showGround(row->background());
    map_->show(chapter, std::exchange(wanted_, 0));
}

/// Scrolls the landscape with the chosen stage: on narrow screens the details would hide the end of the road.
void LevelView3::lookAt(float x)
{
    constexpr float ROAD = 842, SECONDS = .2f;
    constexpr int LOOKING = 1; // a tag: the next movement replaces one that hasn't ended
    float seen = size.w - details_->size.w - 8;
    vz::Vec2 to{std::clamp(seen / 2 - x, std::min(0.f, seen - ROAD), 0.f), 0};
    for (Node* part : std::initializer_list<Node*>{map_, ground_})
        if (part)
            part->run(vz::moveTo(to, SECONDS, vz::Ease::SineOut), LOOKING);
}

/// Refreshes only once when several changes come together.
void LevelView3::refreshSoon()
{
    if (!refreshing_.isRunning())
        refreshing_ = nextFrame([this] { refresh(); });
}

void LevelView3::refresh()
{
    // The box to which the tutorial points stays where it is.
    bool isPointedAt = footer_->getCanAwardBox() && app.guideModel->getLastGuideId() == GUIDE_STAR_BOX;
    if (!isPointedAt)
        footer_->refresh();
    map_->refresh();
    setGuidePoints();
}

void LevelView3::setGuidePoints()
{
    if (tabs_ && app.roleModel->isOpen(FUNCTION_ELITE))
        app.guideModel->setCheckPoint(GUIDE_DREAMS, tabs_->tab(1), FUNCTION_LEVEL);
    if (auto box = footer_->getCanAwardBox())
        app.guideModel->setCheckPoint(GUIDE_STAR_BOX, box, FUNCTION_LEVEL);
}

// --- fights

/// Opens the battle. Afterwards this screen opens again: at the furthest stage if that was fought, else at the same
/// one.
void LevelView3::fight(const msg::StageChallengeRes& reply)
{
    param_.levelType = kind_;
    param_.stage_entry = app.levelModel->getLastStageEntry(kind_) == reply.stage_entry() ? 0 : reply.stage_entry();
    auto fight = LevelModel::fightOf(reply);
    fight.back = {LEVEL_VIEW, param_};
    openFight(std::move(fight));
}

void LevelView3::showClears(const msg::StageRecordRes& clears)
{
    vz::make<ClearsPanel>(clears, LevelViewParam{.levelType = kind_, .stage_entry = clears.stage_entry()})->open(this);
}

// --- sweeps and boxes

/// Shows what sweeps have brought. The panel stays open for further sweeps, and lists their results as well.
void LevelView3::showSweep(const StageSweep& sweep)
{
    auto stage = app.levelModel->stage(sweep.stage_entry);
    if (!stage)
        return;
    bool hasEnough = countWantedItem(sweep); // of the item for which the player has come here
    bool tellsSo = hasEnough && param_.isShowTip;
    refreshSoon();
    if (!sweep_) {
        auto panel = vz::make<SweepPanel>(*stage, param_);
        panel->open(this);
        sweep_ = panel;
    }
    sweep_->sweepAgain(sweep, tellsSo); // adds the results
}

/// Counts the item that the player is looking for. True when there is enough of it now.
bool LevelView3::countWantedItem(const StageSweep& sweep)
{
    if (!param_.isWantedFrom(sweep.stage_entry) || param_.needCount <= 0)
        return false;
    for (auto& result : sweep.results)
        for (auto& prize : result.prizes())
            if (prize.refer() == param_.item_entry && prize.category() == TYPE_ITEM)
                param_.needCount = std::max<int64_t>(0, param_.needCount - prize.amount());
    return param_.needCount == 0;
}

void LevelView3::showBox(const msg::StageChapterRewardRes& reply)
{
    refreshSoon();
    if (reply.prizes().empty())
        return;
    vz::Ref<LevelView3> self(this);
    RewardsPanel::show(prizesOf(reply), [self] {
        if (!self) // the game has left this screen meanwhile, for example for a fight
            return;
        constexpr double FRAME = .04; // the screen is seen without the panel before the tutorial's next step covers it
        self->after(FRAME, [] { app.guideModel->check(GUIDE_AFTER_BOX); });
    });
}

/// Shows the tutorial's next step on this screen, if one is due: first those after won stages, then the one that points
/// at a star box, then the one that points at the elite stages.
void LevelView3::continueTutorial()
{
    setGuidePoints();
    app.guideModel->skipWonSteps();
    for (auto [stage, step] : GUIDE_STEPS_AFTER_STAGES)
        if (app.roleModel->hasCleared(stage) && app.guideModel->check(step))
            return;
    if (app.guideModel->check(GUIDE_STAR_BOX))
        return;
    if (!footer_->getCanAwardBox()) // there is nothing to point at
        app.guideModel->skipStep(GUIDE_STAR_BOX);
    app.guideModel->check(GUIDE_DREAMS);
}

/// Announces a new chapter, but not over the celebration of a new level.
void LevelView3::announceChapter(const std::string& words)
{
    if (app.roleModel->getLevelUpFlag())
        waitingTip_ = words;
    else
        add<NewChapterOpenTip>({.at = center(), .z = 200}, words);
}

}
