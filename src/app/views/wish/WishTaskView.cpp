#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/wish.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/models/wish/WishModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/wish.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/kit.h"
#include "table/recruit.pb.h"
#include "vz/GridView.h"

namespace wish {

using vz::Size;

namespace {

enum Text : int64_t { TEXT_TODAY = 990054, TEXT_YESTERDAY, TEXT_GROWTH };

struct Task
{
    const table::DipperTaskInfo* row;
    msg::DipperTask state;
    bool isToday;
};

/// Today's tasks, and those of yesterday whose prize can still be claimed. First come the tasks whose prize waits, last
/// those whose prize has been claimed.
std::vector<Task> tasks()
{
    std::vector<Task> tasks;
    for (auto& state : app.roleModel->getDipperTasks()) {
        auto row = app.configUtils->row<table::DipperTaskInfo>(state.entry());
        if (!row)
            continue;
        // Some tasks lead to a place that isn't part of the game, so nobody can fulfil them.
        bool isImpossible = state.status() == TREE_TASK_OPEN && !canGoTo(row->where(), row->extra());
        if (!isImpossible)
            tasks.push_back({.row = row, .state = state, .isToday = true});
    }
    for (auto& state : app.roleModel->getPrevDipperTasks())
        if (auto row = app.configUtils->row<table::DipperTaskInfo>(state.entry());
            row && state.status() == TREE_TASK_COMPLETE)
            tasks.push_back({.row = row, .state = state, .isToday = false});
    std::ranges::stable_sort(tasks, {}, [](auto& task) {
        return task.state.status() == TREE_TASK_COMPLETE ? 0 : task.state.status() == TREE_TASK_OPEN ? 1 : 2;
    });
    return tasks;
}

}

/// Today's tasks for the tree. Each lets it grow.
class WishTaskView : public BaseView
{
public:
    void build() override;
    void onFocus() override { list_->refill(tasks()); } // the player may come back from a task

private:
    vz::Ptr<vz::Node> cellOf(const Task& task) const;

    Size row_{};
    vz::GridView<Task>* list_ = nullptr;
};

static const vz::RegisterScreen<WishTaskView> registration{WISH_TASK_VIEW};

void WishTaskView::build()
{
    showBg("image/common/bg/wish_tree_bg.png");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(WORD_WISH_CARE),
                                                      .resType = {ITEM_WISH_ENTRY, ITEM_DIAMOND_ENTRY}}))
        ->showEnterAction();
    constexpr float ROW = 104, GAP = 8, EDGES = 60;
    auto rows = static_cast<float>(std::max<size_t>(3, tasks().size()));
    Size window{900, std::min(size.h - 90, EDGES + rows * (ROW + GAP) - GAP)};
    auto panel = kit::panel(*this, {.at = {size.w / 2, (size.h - 66) / 2}}, window);
    row_ = {window.w - 60, ROW};
    list_ =
        panel->add<vz::GridView<Task>>({.at = {30, 30}, .anchor = {0, 0}},
                                       vz::GridOptions{.view = {row_.w, window.h - 60}, .cell = row_, .gap = {0, GAP}},
                                       [this](const Task& task, int) { return cellOf(task); });
    list_->fill(tasks());
    listen(app.events, DIPPER_TASK_CHANGED, [this] { list_->refill(tasks()); });
}

vz::Ptr<vz::Node> WishTaskView::cellOf(const Task& task) const
{
    auto cell = vz::make<Node>(row_);
    int64_t status = task.state.status();
    kit::row(*cell, {.at = cell->center()}, row_,
             status == TREE_TASK_COMPLETE  ? kit::Row::Gold
             : status == TREE_TASK_CLAIMED ? kit::Row::Done
                                           : kit::Row::Plain);
    cell->add<vz::Sprite>({.at = {60, row_.h / 2}}, displayInfo(ITEM_WISH_ENTRY).picture)->size = {64, 64};
    kit::tag(*cell, {.at = {0, row_.h - 16}, .anchor = {0, .5f}}, text(task.isToday ? TEXT_TODAY : TEXT_YESTERDAY),
             task.isToday ? "red" : "blue");
    kit::label(*cell, {.at = {112, 68}, .anchor = {0, .5f}}, text(task.row->name()), style::PAPER.sized(23));
    auto& model = WishModel::get();
    double speed = 1 + (task.isToday ? model.getAccleRate() : model.getYesAccleRate()); // today's or yesterday's bonus
    kit::label(*cell, {.at = {112, 36}, .anchor = {0, .5f}},
               text(TEXT_GROWTH, {std::llround(static_cast<double>(task.row->exp()) * speed)}),
               style::PAPER.sized(18).colored(style::GAIN));
    auto bar = kit::bar(*cell, {.at = {row_.w - 330, row_.h / 2}}, kit::Bar::Experience, {220, 24});
    bar->setPercent(100 * static_cast<float>(task.state.progress()) /
                    static_cast<float>(std::max<int64_t>(1, task.row->progress())));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{}/{}", task.state.progress(), task.row->progress()),
               style::LABEL.sized(16));
    constexpr float BUTTON_WIDTH = 150;
    vz::Vec2 at{row_.w - 112, row_.h / 2};
    if (status == TREE_TASK_CLAIMED)
        cell->add<vz::Sprite>({.at = at}, "ui/row_check_done");
    else if (status == TREE_TASK_COMPLETE)
        kit::button(
            *cell, {.at = at}, text(WORD_FETCH), kit::ButtonKind::SmallYellow,
            [entry = task.state.entry()] { WishModel::get().getTaskRewardReq(entry); }, BUTTON_WIDTH);
    else
        kit::button(
            *cell, {.at = at}, text(WORD_GO), kit::ButtonKind::Small,
            [row = task.row] { jumpTo(row->where(), row->extra()); }, BUTTON_WIDTH);
    return cell;
}

}
