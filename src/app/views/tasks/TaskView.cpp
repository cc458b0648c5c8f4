#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/guide.h"
#include "app/manager/events/home.h"
#include "app/manager/screens/tasks.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/tasks/ScoreBar.h"
#include "app/views/tasks/TaskItem.h"
#include "table/tasks.pb.h"
#include "vz/GridView.h"
#include "vz/TabGroup.h"
#include "vz/ranges.h"
#include "vz/runInstead.h"

namespace tasks {

namespace {

enum Text { TEXT_DAILY = 2169, TEXT_ACHIEVEMENTS = 2170, TEXT_NO_DAILY = 2171, TEXT_NO_ACHIEVEMENT = 2172 };
enum GuideStep { GUIDE_ACHIEVEMENTS = 20090, GUIDE_CLAIM = 20100 };

constexpr float SLIDE_OUT_DISTANCE = 120; // how far tabs and boxes slide out
constexpr float TABS_Y = 520;
constexpr float LIST_OFFSET = 48; // without the boxes, the cards move down by this

}

/// Daily tasks, with boxes for the day's points, and achievements.
class TaskView : public BaseView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;

private:
    using Tab = TaskModel::Tab;
    using List = vz::GridView<TaskModel::Entry>;

    void showTabs();
    void openTab(Tab tab);
    void createTasks();
    vz::Ptr<vz::Node> cellOf(const TaskModel::Entry& task, int index);
    static void guideToClaim(const TaskItem& achievement);
    void showEmpty();
    void tasksStatusDeal();
    void taskRemoveAction(const std::vector<int>& leaving);
    void insertNewTask();
    int placeOf(int64_t task) const;
    void showDots(const TaskDots& dots);
    void outAction();

    Tab curTab_ = Tab::Daily;
    TaskModel model_;
    PublicPanel* header_ = nullptr;
    vz::Ref<vz::Node> title_;
    vz::Node* page_ = nullptr; // tabs and cards
    vz::TabGroup<Tab>* tabs_ = nullptr;
    std::map<Tab, vz::Sprite*> dots_;
    List* list_ = nullptr;
    vz::Label* empty_ = nullptr;
    ScoreBar* scores_ = nullptr;
};

static const vz::RegisterScreen<TaskView> registration{TASK_VIEW};
static const Door door{FUNCTION_TASK, TASK_VIEW};

void TaskView::build()
{
    showBg("ui/home_day");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -99}, size, vz::Color(0x14123a, 150));
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{
        .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY}, .backCall = [this] { outAction(); }}));
    page_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    kit::field(*page_, {.at = {size.w / 2, 330}}, {size.w - 16, 392});
    list_ = page_->add<List>({.at = {12, 138}, .anchor = {0, 0}},
                             vz::GridOptions{.view = {size.w - 24, 384},
                                             .cell = TaskItem::SIZE,
                                             .gap = {10, 0},
                                             .margin = {.left = 12, .right = 12, .top = 12, .bottom = 12},
                                             .way = vz::ScrollView::Way::Sideways,
                                             .atOnce = 4},
                             [this](const TaskModel::Entry& task, int index) { return cellOf(task, index); });
    empty_ = kit::label(*page_, {.at = {size.w / 2, 330}}, "", style::LABEL.sized(24));
    scores_ = add<ScoreBar>({.at = {0, -SLIDE_OUT_DISTANCE}, .anchor = {0, 0}, .z = 2}, size.w, model_);
    showTabs();

    listen(app.events, TASK_CHANGED, &TaskView::tasksStatusDeal);
    listen(app.events, TASK_RED_POINT, &TaskView::showDots);
    // Back in the town, the player may open this screen again before it is removed. Then its list has to be current.
    listen(app.events, HOME_VIEW_ON_FOCUS, &TaskView::createTasks);
}

// --- tabs

void TaskView::showTabs()
{
    tabs_ = page_->add<vz::TabGroup<Tab>>(
        {.at = {30, TABS_Y}, .z = 1}, vz::TabGroup<Tab>::Options{.gap = 16}, [this](Tab tab, int) {
            auto made = kit::topTab(text(tab == Tab::Daily ? TEXT_DAILY : TEXT_ACHIEVEMENTS), 160);
            dots_[tab] = kit::dot(*made);
            return made;
        });
    tabs_->onLook = kit::styleTab;
    tabs_->onChange = [this](Tab tab) { openTab(tab); };
    tabs_->fill({Tab::Daily, Tab::Achievements});
    showDots({.taskFlag = TaskModel::hasDot(Tab::Daily), .achievementFlag = TaskModel::hasDot(Tab::Achievements)});
    app.guideModel->setCheckPoint(GUIDE_ACHIEVEMENTS, tabs_->tab(1), FUNCTION_TASK);
    app.guideModel->check(GUIDE_ACHIEVEMENTS);
}

void TaskView::openTab(Tab tab)
{
    curTab_ = tab;
    list_->scrollTo(0);
    bool isDaily = tab == Tab::Daily;
    constexpr float TITLE_SCALE = .94f; // a little smaller than the titles of other screens
    if (title_)
        title_->remove();
    title_ = kit::title(*header_, {.at = {4, PublicPanel::HEIGHT / 2}, .anchor = {0, .5f}, .scale = TITLE_SCALE},
                        text(isDaily ? TEXT_DAILY : TEXT_ACHIEVEMENTS));
    auto slide = vz::moveTo({0, isDaily ? 0 : -SLIDE_OUT_DISTANCE}, isDaily ? .3f : .15f, vz::Ease::SineIn);
    runInstead(*scores_, isDaily ? seq(vz::show(), std::move(slide)) : seq(std::move(slide), vz::hide()));
    runInstead(*page_, vz::moveTo({0, isDaily ? 0 : -LIST_OFFSET}, .3f, vz::Ease::SineIn));
    createTasks();
}

void TaskView::showDots(const TaskDots& dots)
{
    dots_[Tab::Daily]->visible = dots.taskFlag;
    dots_[Tab::Achievements]->visible = dots.achievementFlag;
}

// --- the list

void TaskView::createTasks()
{
    list_->refill(TaskModel::getTasksByTab(curTab_));
    showEmpty();
}

void TaskView::showEmpty()
{
    empty_->setText(text(curTab_ == Tab::Daily ? TEXT_NO_DAILY : TEXT_NO_ACHIEVEMENT));
    empty_->visible = list_->count() == 0;
}

vz::Ptr<vz::Node> TaskView::cellOf(const TaskModel::Entry& task, int index)
{
    auto cell = vz::make<TaskItem>(task, model_);
    cell->opacity = 0;
    bool isFirstAchievement = curTab_ == Tab::Achievements && index == 0;
    cell->run(seq(vz::fadeIn(.2f), vz::call([cell = cell.get(), isFirstAchievement] {
                      if (isFirstAchievement)
                          guideToClaim(*cell);
                  })));
    return cell;
}

/// The tutorial points at the button of a completed achievement.
void TaskView::guideToClaim(const TaskItem& achievement)
{
    if (achievement.getTaskStatu() != TASK_COMPLETE)
        return app.guideModel->skipStep(GUIDE_CLAIM);
    app.guideModel->setCheckPoint(GUIDE_CLAIM, achievement.getRewardBtn(), FUNCTION_TASK);
    app.guideModel->check(GUIDE_CLAIM);
}

int TaskView::placeOf(int64_t task) const
{
    for (int i = 0; i < list_->count(); i++)
        if (list_->record(i).config->entry() == task)
            return i;
    return -1;
}

/// Updates the cards. Those of claimed tasks fly off. Then `insertNewTask` adds the cards that the list lacks.
void TaskView::tasksStatusDeal()
{
    auto now = TaskModel::getTasksByTab(curTab_);
    std::vector<int> leaving;
    for (int i = 0; i < list_->count(); i++) {
        auto cell = list_->cell<TaskItem>(i);
        if (!cell)
            continue;
        auto task = std::ranges::find(now, list_->record(i).config, &TaskModel::Entry::config);
        bool isGone = task == now.end(); // it was claimed, and the next one of its chain takes its place
        int64_t status = isGone ? int64_t{TASK_CLAIMED} : task->status;
        // Other claimed tasks stay in the list, as its last ones: their cards come back there.
        bool isClaimedNow = status == TASK_CLAIMED && cell->getTaskStatu() != TASK_CLAIMED;
        if (isGone || isClaimedNow)
            leaving.push_back(i);
        cell->setStatu(status, isGone ? 0 : task->progress);
    }
    if (!leaving.empty())
        taskRemoveAction(leaving);
}

/// The cards fly off one after the other, beginning with the last.
void TaskView::taskRemoveAction(const std::vector<int>& leaving)
{
    auto count = static_cast<int>(leaving.size());
    for (int k = 0; k < count; k++) {
        int place = leaving[static_cast<size_t>(k)], cardsBefore = count - k - 1;
        auto cell = list_->cell<TaskItem>(place);
        int64_t entry = list_->record(place).config->entry();
        cell->stopActions();
        cell->opacity = 1;
        cell->run(seq(vz::wait(.1f * static_cast<float>(cardsBefore)), vz::moveBy({0, size.h}, .15f, vz::Ease::SineIn),
                      vz::call([this, entry, isLast = k == 0] {
                          list_->removeAt(placeOf(entry)); // its place may have changed meanwhile
                          if (isLast)
                              insertNewTask();
                      })));
    }
}

/// Adds a card for each task that has none: the next ones of their chains, and claimed ones that stay in the list.
void TaskView::insertNewTask()
{
    auto now = TaskModel::getTasksByTab(curTab_);
    for (int i = 0; i < static_cast<int>(now.size()); i++)
        if (placeOf(now[static_cast<size_t>(i)].config->entry()) < 0)
            list_->insert(now[static_cast<size_t>(i)], i);
    showEmpty();
}

// --- coming and going

void TaskView::onFocus()
{
    header_->showEnterAction();
    tabs_->position.y = TABS_Y + SLIDE_OUT_DISTANCE;
    runInstead(*tabs_, vz::moveTo({tabs_->position.x, TABS_Y}, .3f, vz::Ease::SineIn));
}

double TaskView::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_TASK);
    return 0; // seconds to wait: when the player leaves, everything has already slid out in `outAction`
}

/// Everything slides out, then the screen closes.
void TaskView::outAction()
{
    runInstead(*scores_, vz::moveTo({0, -SLIDE_OUT_DISTANCE}, .15f, vz::Ease::SineIn));
    runInstead(*tabs_, seq(vz::moveBy({0, SLIDE_OUT_DISTANCE}, .15f, vz::Ease::SineIn), vz::call([this] { pop(); })));
}

}
