/*
 * Lists the tasks with a progress bar, the prizes and a button to claim them. The model holds the
 * data: the list is refilled from `getTaskData` at opening and after every `RH_TASK_DATA_UPDATE`.
 * Claiming only calls the model, so a row changes here when that event arrives.
 */
#include "app/views/relic/RHRewardPanel.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "table/contests.pb.h"
#include "table/heroes.pb.h"

namespace relic {

using vz::Size;

RHRewardPanel::RHRewardPanel(std::shared_ptr<RobHolyEquipModel> model)
    : LayerDialog(text(WORD_RELIC_TASKS), {740, 470}), model_(std::move(model))
{}

void RHRewardPanel::build()
{
    LayerDialog::build();
    list_ = bg->add<vz::GridView<Task>>({.at = {30, 28}, .anchor = {0, 0}},
                                        vz::GridOptions{.view = {680, 396}, .cell = {680, 92}, .gap = {0, 7}},
                                        [this](const Task& task, int) { return cellOf(task); });
    auto refresh = [this] { list_->refill(model_->getTaskData()); };
    listen(model_->events, RobHolyEquipModel::RH_TASK_DATA_UPDATE, refresh);
    // The event tells of later changes, so the first filling is done by hand.
    refresh();
}

vz::Ptr<vz::Node> RHRewardPanel::cellOf(const Task& task)
{
    auto cell = vz::make<Node>(Size{680, 92});
    kit::row(*cell, {.at = cell->center()}, cell->size, task.isComplete ? kit::Row::Gold : kit::Row::Plain);
    kit::label(*cell, {.at = {24, 62}, .anchor = {0, .5f}}, text(task.row->name()), style::PAPER.sized(20))
        ->shrinkTo(230, 13);
    auto bar = kit::bar(*cell, {.at = {24, 30}, .anchor = {0, .5f}}, kit::Bar::Experience, {210, 20});
    // The divisor is at least 1, which avoids a division by zero, and the result is capped: 7 of 5
    // would be 140 percent and becomes 100, though the text still reads 7/5.
    bar->setPercent(std::min(100.f, 100 * static_cast<float>(task.comp_progress) /
                                        static_cast<float>(std::max<int64_t>(1, task.row->progress()))));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{}/{}", task.comp_progress, task.row->progress()),
               style::LABEL.sized(15));
    // Four prizes stand at 290 to 506. With a width of 66 the last ends at 539, just before the
    // button, which begins at 540.
    float x = 290;
    for (auto& prize : app.role().getItemsByDropId(task.row->drop())) {
        cell->add({.at = {x, 46}}, itemOf(prize, 66));
        x += 72;
    }
    // Captures the row but not `task`, a reference that need not outlive this call.
    auto button = kit::button(
        *cell, {.at = {600, 46}}, text(WORD_CLAIM), kit::ButtonKind::SmallYellow,
        [this, row = task.row] { model_->claim(*row); }, 120);
    button->setEnabled(task.isComplete);
    return cell;
}

}
