/*
 * Shows the tasks of an activity with their prizes and progress, either as rows or as cards. Each
 * update stores the detail, sorts it unless its order is fixed, and refills the grid, which calls
 * cellOf for the cells. Both layouts share showAction: a ready task sends its claim through
 * claimOrBuy, while an unfinished one shows a bar and, if a matching daily task is found, a button
 * that jumps to its screen. The card panel only replaces the grid's measures and the cell.
 */
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/home/Door.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/festival/FestivalPanel.h"
#include "table/tasks.pb.h"
#include "vz/GridView.h"
#include "vz/Screens.h"

using vz::Size;

namespace {

/// The daily task that asks for the same action: it knows which screen to open. Null if there is none.
const table::TaskInfo* similarDailyTask(int64_t kind)
{
    // The first match wins. Rows whose screen cannot be opened are passed over, so a later row of
    // the same kind can still serve.
    for (auto& row : app.configUtils->getTable<table::TaskInfo>())
        if (row.require_type() == kind && canGoTo(row.where(), row.extra()))
            return &row;
    return nullptr;
}

kit::Row rowFor(const GMActivityTask& task)
{
    return task.state == GMActivityTask::Ready  ? kit::Row::Gold
           : task.state == GMActivityTask::Done ? kit::Row::Done
                                                : kit::Row::Plain;
}

/// Tasks, a row each.
class FestivalPanelTask : public FestivalPanel
{
public:
    using FestivalPanel::FestivalPanel;
    void build() override;
    void updateUI(const GMActivityDetail& detail) override;

protected:
    virtual vz::Ptr<Node> cellOf(const GMActivityTask& task, bool isFirst);
    /// The button for claiming or for going there, or a tick when it is done. Only the first task's button to claim is
    /// highlighted.
    void showAction(Node& cell, vz::Vec2 at, const GMActivityTask& task, bool isHighlighted);

    // The base is constructed first, so size is already known here. build reads these options
    // later, which lets a derived constructor replace them.
    vz::GridOptions grid_{.view = size, .cell = {596, 110}, .gap = {0, 8}, .margin = {12, 12, 12, 12}};

private:
    vz::GridView<GMActivityTask>* list_ = nullptr;
};

void FestivalPanelTask::build()
{
    // cellOf is virtual, so the same list produces rows or cards. updateUI must come after this,
    // as it refills the list.
    list_ = add<vz::GridView<GMActivityTask>>(
        {.anchor = {0, 0}}, grid_, [this](const GMActivityTask& task, int index) { return cellOf(task, index == 0); });
    updateUI(detail_);
}

/// Tasks whose prize can be claimed come first, unless the activity has a fixed order, such as the days of signing in.
void FestivalPanelTask::updateUI(const GMActivityDetail& detail)
{
    FestivalPanel::updateUI(detail);
    bool hasFixedOrder = detail_.isSorted;
    // sortByState changes only the panel's own copy, stored just before.
    if (!hasFixedOrder)
        sortByState(detail_.tasks);
    list_->refill(detail_.tasks);
}

vz::Ptr<vz::Node> FestivalPanelTask::cellOf(const GMActivityTask& task, bool isFirst)
{
    auto cell = vz::make<Node>(grid_.cell);
    kit::row(*cell, {.at = cell->center()}, cell->size, rowFor(task));
    kit::label(*cell, {.at = {22, 86}, .anchor = {0, .5f}}, task.task_memo, style::PAPER.sized(20))->shrinkTo(400, 14);
    showPrizes(*cell, {.at = {20, 39}, .anchor = {0, .5f}}, task.prizes, 62, 72);
    showAction(*cell, {cell->size.w - 92, 52}, task, isFirst);
    return cell;
}

void FestivalPanelTask::showAction(Node& cell, vz::Vec2 at, const GMActivityTask& task, bool isHighlighted)
{
    constexpr float WIDTH = 148;
    if (task.state == GMActivityTask::Done)
        return void(cell.add<vz::Sprite>({.at = at}, "ui/row_check_done"));
    if (task.state == GMActivityTask::Ready) {
        // The click works on a copy of the task, which does not depend on the list's data at that
        // time.
        kit::dot(*claimButton(cell, {.at = at}, text(WORD_CLAIM), task, isHighlighted, WIDTH,
                              [this, task] { claimOrBuy(task); }));
        return;
    }
    auto dailyTask = similarDailyTask(task.kind);
    // The bar moves up by 31 to make room for the button 15 below the given point. In a row, with
    // the point at 52, they lie at 83 and 37; without a button the bar stays at 52.
    auto bar = kit::bar(cell, {.at = at + vz::Vec2{0, dailyTask ? 31.f : 0.f}}, kit::Bar::Experience, {WIDTH, 22});
    int64_t done = task.left_progress, wanted = task.total_progress; // not what is left, in spite of its name
    // 3 of 5 gives 60 percent. A wanted amount of 0 counts as 1 here to avoid a division by zero.
    bar->setPercent(100 * static_cast<float>(done) / static_cast<float>(std::max<int64_t>(1, wanted)));
    kit::label(*bar, {.at = bar->center(), .z = 2}, fmt::format("{}/{}", done, wanted), style::LABEL.sized(17));
    // The click keeps a pointer to the table's row, so the loaded table must live as long as the
    // button.
    if (dailyTask)
        kit::button(
            cell, {.at = at - vz::Vec2{0, 15}}, text(WORD_GO), kit::ButtonKind::Small,
            [dailyTask] { jumpTo(dailyTask->where(), dailyTask->extra()); }, WIDTH);
}

/// The same on cards, three in a row.
class FestivalPanelTask1 : public FestivalPanelTask
{
public:
    explicit FestivalPanelTask1(Options options) : FestivalPanelTask(std::move(options))
    {
        // Set in the constructor because build passes the options to the list, and cellOf takes
        // the card's size from them.
        grid_ = {.view = size, .cell = {196, 232}, .columns = 3, .gap = {6, 8}, .margin = {10, 12, 10, 12}};
    }

private:
    vz::Ptr<Node> cellOf(const GMActivityTask& task, bool isFirst) override
    {
        auto cell = vz::make<Node>(grid_.cell);
        kit::row(*cell, {.at = cell->center()}, cell->size, rowFor(task));
        kit::label(*cell, {.at = {98, 196}}, task.task_memo,
                   style::PAPER.sized(17).wrapped(170).aligned(vz::Align::Center));
        showPrizes(*cell, {.at = {98, 134}, .anchor = {.5f, .5f}}, task.prizes, 56, 60);
        showAction(*cell, {98, 46}, task, isFirst);
        return cell;
    }
};

// panelOf returns these names; a change must be made in both places.
const vz::RegisterScreen<FestivalPanelTask> registration{vz::Screen<FestivalPanel::Options>{"FestivalPanelTask"}};
const vz::RegisterScreen<FestivalPanelTask1> registration1{vz::Screen<FestivalPanel::Options>{"FestivalPanelTask1"}};
}
