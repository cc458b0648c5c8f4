#include "app/views/tasks/ScoreBar.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/wiggle.h"

namespace tasks {

namespace {

constexpr int64_t TEXT_SCORE = 2320;

constexpr float HEIGHT = 108;
constexpr float BAR_LEFT = 150;
constexpr int SHAKING = 7; // tag of the action

}

ScoreBar::ScoreBar(float width, TaskModel& model) : Node(vz::Size{width, HEIGHT}), model_(model) {}

void ScoreBar::build()
{
    add<vz::NinePatch>({.at = {0, HEIGHT}, .anchor = {0, 1}}, "ui/bottom", vz::Size{size.w, HEIGHT});
    add<vz::Sprite>({.at = {74, 66}, .z = 3, .scale = .86f}, "ui/orb");
    kit::label(*this, {.at = {74, 82}, .z = 4}, text(TEXT_SCORE), style::LABEL.sized(17));
    scoreLabel_ = kit::label(*this, {.at = {74, 54}, .z = 4}, "0", style::LABEL.sized(34));
    float width = size.w - BAR_LEFT - 286;
    bar_ = kit::bar(*this, {.at = {BAR_LEFT + width / 2, 45}}, kit::Bar::Experience, {width, 26});
    all_ = kit::button(
        *this, {.at = {size.w - 118, 52}}, text(WORD_CLAIM_ALL), kit::ButtonKind::Yellow,
        [this] { model_.TaskGetAwardAllReq(); }, 208);
    allDot_ = kit::dot(*all_);
    showBoxes();
    listen(app.events, DAILY_STATS_CHANGED, &ScoreBar::update);
    listen(app.events, TASK_CHANGED, &ScoreBar::update);
    update();
}

void ScoreBar::showBoxes()
{
    auto boxes = TaskModel::boxes();
    auto count = static_cast<float>(boxes.size());
    for (size_t i = 0; i < boxes.size(); i++) {
        float x = BAR_LEFT + bar_->size.w * static_cast<float>(i + 1) / count - 20;
        auto box = add<vz::Button>({.at = {x, 62}, .anchor = {.5f, .5f}, .z = 2},
                                   vz::Button::Options{.picture = "ui/star_box_shut", .size = {76, 76}});
        box->onClick = [this, i] { tapped(i); };
        boxes_.push_back(box);
        lights_.emplace_back();
        kit::label(*this, {.at = {x, 14}, .z = 3}, std::to_string(boxes[i].points));
    }
}

void ScoreBar::update()
{
    auto score = app.role().getDailyStats().task_score();
    if (score != score_)
        kit::countTo(*scoreLabel_, std::exchange(score_, score), score, .5f);
    bar_->progressTo(static_cast<float>(TaskModel::boxProgress()), 1);
    bool isAny = TaskModel::hasDot(TaskModel::Daily); // a task or a box
    all_->setEnabled(isAny);
    allDot_->visible = isAny;
    auto boxes = TaskModel::boxes();
    for (size_t i = 0; i < boxes_.size(); i++)
        updateBox(i, boxes[i]);
}

/// A box that can be opened shakes in front of a light.
void ScoreBar::updateBox(size_t number, const TaskModel::Box& state)
{
    auto& box = *boxes_[number];
    auto& light = lights_[number];
    bool isReady = state.isReached && !state.isClaimed, isLit = static_cast<bool>(light);
    box.setPicture(state.isClaimed ? "ui/star_box_open" : isReady ? "ui/star_box_ready" : "ui/star_box_shut");
    if (isReady && !isLit) {
        auto rays = add<vz::Sprite>({.at = box.position, .z = 1}, "ui/fx_rays");
        rays->size = {120, 120};
        rays->run(vz::forever(vz::rotateBy(360, 6)));
        light = rays;
        box.run(wiggle(), SHAKING);
    } else if (!isReady && isLit) {
        light->remove();
        light = {};
        box.stop(SHAKING);
        box.rotation = 0;
    }
}

/// Opens the box, or shows its contents if it can't be opened.
void ScoreBar::tapped(size_t box)
{
    auto boxes = TaskModel::boxes();
    if (box >= boxes.size())
        return;
    if (boxes[box].isReached && !boxes[box].isClaimed)
        return model_.TaskScoreAwardReq(static_cast<int64_t>(box));
    vz::make<BoxRewardsDialog>(text(WORD_BOX), boxes[box].drop)->open();
}

}
