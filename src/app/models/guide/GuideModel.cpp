#include "app/models/guide/GuideModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/guide.h"
#include "app/manager/events/guide.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/guide.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/stories.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/battle/scripted.h"
#include "app/models/cg/stories.h"
#include "message/login.pb.h"
#include "table/functions.pb.h"
#include "table/stages.pb.h"
#include "vz/Button.h"
#include "vz/Json.h"
#include "vz/Log.h"
#include "vz/Storage.h"

namespace {

constexpr const char* ENABLED_KEY = "GUIDE_ABLE";
constexpr int64_t GO_HOME = 100; // a `play_type`: the step leads to the home screen
enum : int { BEGUN = 1, DONE };  // reported to the server

const GuideModel::Row* rowOf(int64_t id)
{
    return app.configUtils->getNewPlayerGuideInfo(id);
}

/// Whether the step plays a story. All others point at a control.
bool isStory(const GuideModel::Row& row)
{
    return row.lua() > 0;
}

bool pointsAtControl(const GuideModel::Row& row)
{
    return row.size_x() > 0 && row.size_y() > 0;
}

/// Whether the step belongs to a side guide. `issupple` is the id of the step after which it may play; 0 in the main
/// guide.
bool isSideStep(const GuideModel::Row& row)
{
    return row.issupple() != 0;
}

}

GuideModel::GuideModel() : isEnabled_(vz::Storage::get().getItem(ENABLED_KEY) != "0")
{
    onMessage(&GuideModel::onGuideNotify);
    onRefusal<msg::SetGuideIdRes>(&GuideModel::onSetGuideIdRefused);
}

void GuideModel::guideModelInit()
{
    savedIndex_ = app.roleModel->getRoleStats().last_guide_id(); // an index, in spite of the field's name
    current_ = dueAfterLogin(savedIndex_);
}

/// The step that is due after signing in: the one after the last saved step. But a saved step that has a `jump_id`
/// stays due itself. The home screen then resumes it: `check` plays the `jump_id`, the step with which the guide goes
/// on after an interruption.
int64_t GuideModel::dueAfterLogin(int64_t savedIndex)
{
    if (savedIndex == 0)
        return 0; // the tutorial hasn't begun
    auto saved = app.configUtils->getNewPlayerGuideInfoByIndex(savedIndex);
    if (!saved)
        return OVER;
    if (saved->jump_id())
        return saved->id();
    return rowOf(saved->nextid()) ? saved->nextid() : OVER;
}

int64_t GuideModel::index2id(int64_t index)
{
    if (index == 0) // nothing has been saved yet
        return 0;
    auto row = app.configUtils->getNewPlayerGuideInfoByIndex(index);
    return row ? row->id() : OVER;
}

int64_t GuideModel::id2index(int64_t id)
{
    constexpr int64_t FIRST = 1; // for an id without a row
    auto row = rowOf(id);
    return row ? row->index() : FIRST;
}

bool GuideModel::isSideGuide(int64_t step)
{
    auto row = rowOf(step);
    return row && isSideStep(*row);
}

void GuideModel::setEnabled(bool enabled, bool saves)
{
    isEnabled_ = enabled;
    if (saves)
        vz::Storage::get().setItem(ENABLED_KEY, enabled);
}

// --- controls that steps point at

void GuideModel::setCheckPoint(int64_t step, vz::Node* node, int64_t function, Click click, vz::Node* subject)
{
    if (step <= 0) // the tutorial has no step for this control
        return;
    if (node)
        checkPoints_[step] = {node, function, std::move(click), subject};
    else
        checkPoints_.erase(step);
}

void GuideModel::unsetCheckPoint(int64_t function)
{
    std::erase_if(checkPoints_, [&](auto& entry) { return entry.second.function == function; });
}

// --- starting a step

bool GuideModel::check(int64_t step, bool resumes)
{
    auto row = rowOf(step);
    bool isOver = step == GUIDE_FORCE_END || !row;
    bool isLevelUpShown = app.roleModel->getLevelUpFlag(); // the tutorial continues after it
    if (!isEnabled_ || isOver || isLevelUpShown)
        return false;
    bool isPlayed = isSideStep(*row) ? suppleGuideCheck(*row) : guideCheck(step, resumes);
    if (isPlayed)
        closeProtection(); // it has blocked all touches until this step
    return isPlayed;
}

/// Plays a step of the main guide if it is due. `resumes` is that of `check`.
bool GuideModel::guideCheck(int64_t step, bool resumes)
{
    // A due step that only leads to the home screen is skipped when the step after it is asked for: the player is
    // there.
    auto due = rowOf(current_);
    bool onlyLeadsHome = due && due->play_type() == GO_HOME && due->nextid() == step;
    if (onlyLeadsHome && !activeStep_)
        current_ = step;

    constexpr int64_t FIRST = 10000; // due when the guide hasn't begun
    int64_t dueStep = current_ ? current_ : FIRST;
    if (step != dueStep)
        return false;
    auto row = rowOf(step);
    if (row && resumes)
        row = rowOf(row->jump_id());
    if (!row)
        return false;
    bool isShown = activeStep_ && activeStep_->id() == row->id();
    return !isShown && play(*row);
}

/// Plays a step of a side guide: only once, and only after the step that it follows. A player who has gone on in the
/// main guide without that step is past it, too.
bool GuideModel::suppleGuideCheck(const Row& row)
{
    auto wasPlayed = [this](int64_t step) { return playedSteps().contains(std::to_string(step)); };
    int64_t stepBefore = row.issupple(); // an id, in spite of the field's name
    bool isPast = !isSideGuide(stepBefore) && savedIndex_ >= id2index(stepBefore);
    return (isPast || wasPlayed(stepBefore)) && !wasPlayed(row.id()) && !activeStep_ && play(row);
}

void GuideModel::advanceTo(int64_t step)
{
    constexpr int MAX_STEPS = 300; // in case the table has a loop
    auto row = activeStep_ ? nullptr : rowOf(current_);
    for (int i = 0; row && i < MAX_STEPS; i++, row = rowOf(row->nextid()))
        if (row->id() == step) {
            current_ = step;
            return;
        }
}

void GuideModel::skipStep(int64_t step)
{
    auto row = rowOf(step);
    if (!isEnabled_ || activeStep_ || current_ != step || !row)
        return;
    saveDone(*row);
    advance(*row);
}

void GuideModel::skipWonSteps()
{
    // Steps that lead to a fight, and its stage.
    static const std::map<int64_t, int64_t> FIGHTS{
        {900041, 10030}, {9901, 10030}, {9902, 10040}, {9906, 10040}, {9907, 10050}};
    auto& stages = app.roleModel->getStages();
    for (size_t i = 0; i < FIGHTS.size(); i++) { // one can lead to the next
        auto fight = FIGHTS.find(current_);
        auto stage = fight == FIGHTS.end() ? stages.end() : stages.find(fight->second);
        bool isWon = stage != stages.end() && stage->second.star() > 0;
        if (!isWon)
            return;
        skipStep(current_);
    }
}

bool GuideModel::play(const Row& row)
{
    if (isStory(row)) {
        playStory(row);
        return true;
    }
    if (row.play_type() == GO_HOME && app.scene->getTopViewName() != HOME_VIEW.name) {
        app.scene->openView(HOME_VIEW);
        return true; // the home screen asks again
    }
    auto point = checkPoints_.find(row.id());
    bool isThere = point != checkPoints_.end() && point->second.node && point->second.node->isInScene();
    if (pointsAtControl(row) && !isThere) {
        hidePanel();
        return false;
    }
    activeStep_ = &row;
    reportStep(row, BEGUN);
    GuideStep step{.id = row.id(), .guideData = &row, .at = {}, .node = {}};
    if (isThere) {
        step.node = point->second.node;
        step.subject = point->second.subject;
    }
    hidePanel();
    auto tapped = [this](vz::Vec2 at) { onGuideStepComplete(at); };
    panel_ = app.scene->getLayerPop()->add({.z = GUIDE_ZORDER},
                                           vz::Screens::make(GUIDE_PANEL.name, GUIDE_PANEL.with(step, tapped)));
    app.events.dispatch(GUIDE_STEP_START, step);
    return true;
}

void GuideModel::playStory(const Row& row)
{
    constexpr int ABOVE_SCREEN = 9999;
    closeProtection();
    activeStep_ = &row;
    reportStep(row, BEGUN);
    auto on = app.scene->getTopView() ? app.scene->getTopView() : app.scene->getLayerPop();
    on->add({.z = ABOVE_SCREEN},
            vz::Screens::make(CG_PANEL.name, CG_PANEL.with(storyOf(row.lua()), [this, owner = ownerRef()](bool) {
                if (!owner.expired())
                    onGuideStepComplete();
            })));
}

// --- a step is done

void GuideModel::onGuideStepComplete(vz::Vec2 at)
{
    hidePanel();
    auto row = std::exchange(activeStep_, nullptr);
    if (!row)
        return closeProtection();
    auto found = checkPoints_.find(row->id());
    auto point = found == checkPoints_.end() ? CheckPoint{} : found->second;
    bool comesAgain = isSideStep(*row) && pointsAtControl(*row) && !point.node; // its screen has been closed
    if (!comesAgain)
        saveDone(*row);
    reportStep(*row, DONE);

    // A listener that handles the tap itself stops this event.
    if (app.events.dispatch(GUIDE_STEP_COMPLETE, {row->id(), row, at, point.node}))
        click(point);
    advance(*row);
}

void GuideModel::click(const CheckPoint& point) const
{
    if (!point.node)
        return; // its screen is closed
    if (point.click)
        point.click();
    else if (auto button = dynamic_cast<vz::Button*>(point.node.get()))
        button->click();
}

/// Goes on to the next step. The guide has parts: after the last step of a part it waits until a screen asks for the
/// next step.
void GuideModel::advance(const Row& row)
{
    if (isSideStep(row))
        return advanceSideGuide(row);
    auto next = rowOf(row.nextid());
    bool isLastOfPart = row.is_over() == 1, endedWithTap = !isStory(row);
    if (isLastOfPart)
        closeProtection();
    else if (next && !isSideStep(*next) && endedWithTap) // the tap may be opening the screen of the next step
        startProtection();
    current_ = row.nextid();
    if (current_ <= 0) // the guide is over, or a screen names the next step with `setLastGuideId`
        return;
    if (isLastOfPart)
        endPart(row, next);
    else
        check(current_);
}

/// Side guides don't change `current_`, the step of the main guide that is due.
void GuideModel::advanceSideGuide(const Row& row)
{
    closeProtection();
    bool isLast = row.is_over() == 1;
    if (!isLast)
        check(row.nextid());
}

/// The next part of the main guide waits until a screen asks for it. Only a side guide follows at once.
void GuideModel::endPart(const Row& last, const Row* next)
{
    if (!next) {
        saveGuideIndex(last.index() + 1); // no step has this index: the whole guide is over
    } else if (isSideStep(*next)) {
        saveGuideIndex(next->index()); // after a restart the main guide goes on behind it
        check(next->id());
    }
}

void GuideModel::hidePanel()
{
    if (panel_)
        panel_->remove();
    panel_ = {};
}

void GuideModel::startProtection()
{
    constexpr double MAXIMUM = 3;
    closeProtection();
    shade_ = app.scene->getLayerPop()->add({.anchor = {0, 0}, .z = GUIDE_ZORDER - 1},
                                           vz::make<vz::Node>(app.scene->getLayerPop()->size));
    shade_->touchable = true;
    shade_->onTouch = [](const vz::Touch&) { return true; };
    protection_ = after(MAXIMUM, [this] { closeProtection(); });
}

void GuideModel::closeProtection()
{
    protection_.stop();
    if (shade_)
        shade_->remove();
}

// --- progress

void GuideModel::setLastGuideId(int64_t step, bool saves)
{
    current_ = step;
    if (saves)
        saveGuideIndex(id2index(step));
}

void GuideModel::saveDone(const Row& row)
{
    if (row.is_save() == 1)
        saveGuideIndex(row.index());
    bool hasSideGuide = !app.configUtils->getNewPlayerGuideByIssupple(row.id()).empty(); // which waits for this step
    if (isSideStep(row) || hasSideGuide)
        saveHadSuppleGuide(row.id());
}

void GuideModel::saveGuideIndex(int64_t index)
{
    savedIndex_ = index;
    ask(&msg::SetGuideIdReq::set_last_guide_id, index); // the field has an index, in spite of its name
}

void GuideModel::onSetGuideIdRefused()
{
    toast("guide save fail", colors::ITEM_NAME_ORGIN_COLOR);
}

void GuideModel::reportStep(const Row& row, int flag)
{
    if (row.is_gm_save() <= 0) // the server doesn't follow this step
        return;
    msg::WatchGuideIdReq request;
    request.set_guide_id(row.index());
    request.set_flags(flag);
    send(request);
}

/// The steps of side guides that were played, and those that side guides follow. Both the server and the device store
/// them. What either knows counts.
std::set<std::string>& GuideModel::playedSteps()
{
    if (!playedSteps_) {
        playedSteps_.emplace();
        for (auto& copy :
             {app.roleModel->getRoleStats().play_guides(), app.roleModel->getRoleItem(STORAGE_GUIDE_SUPPLE_KEY)}) {
            auto played = vz::readJson(copy);
            if (played.is_object())
                for (auto& [step, once] : played.items())
                    playedSteps_->insert(step);
        }
    }
    return *playedSteps_;
}

void GuideModel::saveHadSuppleGuide(int64_t step)
{
    if (!playedSteps().insert(std::to_string(step)).second)
        return;
    auto all = vz::Json::object();
    for (auto& played : *playedSteps_)
        all[played] = 1;
    app.roleModel->setRoleItem(STORAGE_GUIDE_SUPPLE_KEY, all.dump());
    msg::SetPlayGuideReq request;
    request.set_guides(all.dump());
    send(request);
}

// --- steps that the server asks for

/// The server asks for one step in each notice. `ids` has the step's index, in spite of the field's name.
void GuideModel::onGuideNotify(const msg::GuideNotify& notice)
{
    if (!notice.ids().empty())
        notifiedIndex_ = notice.ids(0);
}

/// Whether the server has asked for a step that the player isn't past yet.
bool GuideModel::isNotifiedStepDue() const
{
    bool isPast = notifiedIndex_ < savedIndex_ || notifiedIndex_ < id2index(current_);
    return notifiedIndex_ > 0 && !isPast;
}

bool GuideModel::newGuideCheck()
{
    if (!isNotifiedStepDue())
        return false;
    int64_t step = index2id(std::exchange(notifiedIndex_, 0));
    if (!isSideGuide(step))
        current_ = step;
    return check(step);
}

bool GuideModel::isOnGuiding() const
{
    auto row = isEnabled_ ? rowOf(current_) : nullptr;
    return row && !isSideStep(*row);
}

bool GuideModel::isOnGuiding2() const
{
    return isNotifiedStepDue() || isOnGuiding();
}

// --- the first fight

bool GuideModel::mustPlayFight() const
{
    return isEnabled_ && savedIndex_ < id2index(GUIDE_FORCE_START);
}

void GuideModel::playFight()
{
    constexpr int64_t STAGE = 1000;
    auto stage = app.configUtils->getStageInfoByEntry(STAGE);
    if (!stage)
        return app.scene->pushView(HOME_VIEW);
    constexpr int OWN_TEAMS = 3; // the first places in the stage's list of teams; opponents have the others
    app.scene->pushView(BATTLE_VIEW, scriptedFight(*stage, FIGHT_TYPE_GUIDE, OWN_TEAMS));
}
