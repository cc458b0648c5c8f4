#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/carnival.h"
#include "app/manager/toast.h"
#include "app/models/carnival/CarnivalModel.h"
#include "app/models/home/Door.h"
#include "app/views/carnival/CarnivalOffer.h"
#include "app/views/carnival/CarnivalPreViewDialog.h"
#include "app/views/carnival/CarnivalTask.h"
#include "app/views/carnival/ProgressRewardPanel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/countDown.h"
#include "app/views/common/entrance.h"
#include "app/views/common/speech.h"
#include "table/tasks.pb.h"
#include "vz/Clock.h"
#include "vz/GridView.h"
#include "vz/TabGroup.h"

namespace carnival {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_TITLE = 4280, TEXT_PRIZES_END = 48303, TEXT_EVERY_DAY = 4000029 };

constexpr float COLUMN = 206;     // where the gold edge stands
constexpr float UNDER_TABS = 516; // where the tasks end
constexpr float GREAT = 232;      // width of the card with the great prize
constexpr float LEFT = COLUMN + 27;

}

/// The opening carnival: its days on the left, the tabs of the chosen day above, tasks and offers below.
class CarnivalViewNew : public BaseView
{
public:
    void build() override;
    void onFocus() override;

private:
    using Row = CarnivalModel::Row;
    using Tabs = vz::TabGroup<int64_t>; // their values are the numbers of days, or of tabs

    void addTabs();
    void addTaskList();
    void showDays();
    void hintAtDays();
    static bool checkDay(int64_t day);
    void showDay(int64_t day, int64_t firstTab);
    void showTab(int64_t tab);
    void showOffers(const std::vector<const Row*>& rows);
    void refresh();
    void showTime();
    void updateDots();
    float width() const { return size.w - COLUMN - 11 - 3 * 16 - GREAT; }

    CarnivalModel& model_ = CarnivalModel::get();
    int64_t day_ = 0; // the chosen one; 0 if no day has tasks
    int64_t tab_ = 1;
    Tabs* days_ = nullptr;
    Tabs* tabs_ = nullptr;
    std::map<int64_t, vz::Sprite*> dayDots_, tabDots_; // by day, and by tab of the chosen day
    vz::Label* time_ = nullptr;
    vz::GridView<const Row*>* list_ = nullptr;
    bool isNew_ = true; // the tasks still have to appear with an animation
    bool hadFocus_ = false;
    vz::Node* offers_ = nullptr;
};

static const vz::RegisterScreen<CarnivalViewNew> registration{CARNIVAL_VIEW};
static const Door door{FUNCTION_CARNIVAL, CARNIVAL_VIEW};
static const Door secondWeek{FUNCTION_CARNIVAL_2, CARNIVAL_VIEW};

void CarnivalViewNew::build()
{
    showBg("ui/home_dusk");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -99}, size, vz::Color(0x14123a, 130));
    attach(vz::make<PublicPanel>(
               PublicPanel::Options{.pageName = text(TEXT_TITLE), .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY}}))
        ->showEnterAction();
    kit::edge(*this, COLUMN, 0, size.h - 60);
    addTabs();
    addTaskList();
    time_ = kit::label(*this, {.at = {size.w - 16 - GREAT / 2, UNDER_TABS + 24}}, "", style::LABEL.sized(17));
    add<ProgressRewardPanel>({.at = {size.w - 16, 12}, .anchor = {1, 0}}, Size{GREAT, UNDER_TABS - 14});

    listen(app.events, CarnivalModel::CARNIVAL_AWARD_SHOW, [this](const Prizes& prizes) {
        // A second tap on the closing panel would hit the button of a task. New buttons ignore taps for a moment.
        auto renewButtons = [self = vz::Ref<CarnivalViewNew>(this)] {
            if (self)
                self->refresh();
        };
        RewardsPanel::show(prizes, renewButtons);
        refresh();
    });
    listen(app.events, CARNIVAL_CHANGED, &CarnivalViewNew::refresh);
    showDays();
    hintAtDays();
    showTime();
}

void CarnivalViewNew::addTabs()
{
    tabs_ = add<Tabs>({.at = {LEFT, UNDER_TABS - 2}}, Tabs::Options{.gap = 6}, [this](int64_t tab, int) {
        auto& rows = model_.getDay(day_).at(tab);
        auto made = kit::topTab(text(rows.front()->activity_name()), 140);
        tabDots_[tab] = kit::dot(*made);
        return made;
    });
    tabs_->onLook = kit::styleTab;
    tabs_->onChange = [this](int64_t tab) {
        list_->clear(); // an empty list shows its new tasks with an animation
        showTab(tab);
    };
}

void CarnivalViewNew::addTaskList()
{
    auto frame = kit::panel(*this, {.at = {LEFT - 8, 12}, .anchor = {0, 0}}, {width() + 16, UNDER_TABS - 6});
    vz::Size view{frame->size.w - 40, frame->size.h - 40};
    constexpr int IN_SIGHT = 5; // so many tasks are created at once, the others one a frame
    list_ = frame->add<vz::GridView<const Row*>>(
        {.at = {20, 20}, .anchor = {0, 0}},
        vz::GridOptions{.view = view, .cell = {view.w, CarnivalTask::HEIGHT}, .gap = {0, 6}, .atOnce = IN_SIGHT},
        [this, width = view.w](const Row* row, int) {
            auto task = vz::make<CarnivalTask>(*row, width, day_);
            return isNew_ ? withEntrance(task) : task;
        });
    offers_ = frame->add<Node>({.anchor = {0, 0}}, frame->size);
}

/// Updates the tasks: some may have been completed on other screens.
void CarnivalViewNew::onFocus()
{
    model_.shopQueryReq();              // asks for the progress towards the great prize
    if (std::exchange(hadFocus_, true)) // the first time, `build` has just shown them
        refresh();
}

// --- days

void CarnivalViewNew::showDays()
{
    auto now = model_.carnival();
    auto start = model_.getAutoShowInfo();
    std::vector<int64_t> days;
    for (int64_t day = now.first; day <= now.last; day++)
        if (!model_.getDay(day).empty())
            days.push_back(day);
    days_ = add<Tabs>({.at = {8, size.h - 84}}, Tabs::Options{.column = true, .gap = 12}, [this](int64_t day, int) {
        auto tab = kit::sideTab(text(model_.getDay(day).begin()->second.front()->day_name()), COLUMN - 8);
        dayDots_[day] = kit::dot(*tab);
        dayDots_[day]->position.x -= 14;
        if (day > CarnivalModel::today())
            tab->face()->add<vz::Sprite>({.at = {tab->size.w - 24, 12}, .z = 3}, "ui/func_lock")->size = {18, 18};
        return tab;
    });
    days_->onLook = kit::styleTab;
    days_->beforeChange = &CarnivalViewNew::checkDay;
    // The screen opens with the tab where something can be claimed; a day that the player chooses, with its first one.
    days_->onChange = [this, tab = start.tab](int64_t day) mutable { showDay(day, std::exchange(tab, 1)); };
    auto first = std::ranges::find(days, start.day);
    days_->fill(days, static_cast<int>(first == days.end() ? 0 : first - days.begin()));
}

/// Shows a bubble at the last day for a moment, which says that there is more every day.
void CarnivalViewNew::hintAtDays()
{
    if (!days_->count())
        return;
    auto last = days_->tab(days_->count() - 1);
    auto bubble =
        speech(*days_, {.at = last->position + Vec2{COLUMN / 2, -66}, .z = 5}, text(TEXT_EVERY_DAY), Bubble::Below);
    auto turn = [] { return seq(vz::rotateTo(5, .08f), vz::rotateTo(-5, .08f)); };
    bubble->run(seq(vz::repeat(3, seq(vz::repeat(3, turn()), vz::rotateTo(0, .1f), vz::wait(1))), vz::removeSelf()));
}

/// Returns false for days after tomorrow, and opens their preview instead.
bool CarnivalViewNew::checkDay(int64_t day)
{
    if (day <= CarnivalModel::today() + 1)
        return true;
    vz::make<CarnivalPreViewDialog>(day)->open();
    return false;
}

/// Shows the tabs of a day, and opens one of them. If the day lacks that one, its first tab is opened.
void CarnivalViewNew::showDay(int64_t day, int64_t firstTab)
{
    day_ = day;
    tabDots_.clear(); // the tabs that wear them are removed below
    std::vector<int64_t> tabs;
    for (auto& [tab, rows] : model_.getDay(day))
        tabs.push_back(tab);
    auto wanted = std::ranges::find(tabs, firstTab);
    tabs_->fill(tabs, static_cast<int>(wanted == tabs.end() ? 0 : wanted - tabs.begin()));
    updateDots();
}

void CarnivalViewNew::showTab(int64_t tab)
{
    tab_ = tab;
    auto rows = model_.getDay(day_).at(tab);
    bool hasOffers = CarnivalModel::isOffer(*rows.front());
    list_->visible = !hasOffers;
    offers_->removeChildren();
    if (hasOffers)
        return showOffers(rows);
    // Claimable ones first, claimed ones last.
    std::ranges::stable_sort(rows, {}, [](auto row) {
        auto status = CarnivalModel::statusOf(*row);
        return status == TASK_CLAIMED ? 2 : status == TASK_COMPLETE ? 0 : 1;
    });
    isNew_ = list_->count() == 0;
    list_->refill(rows);
}

void CarnivalViewNew::showOffers(const std::vector<const Row*>& rows)
{
    constexpr float GAP = 24;
    float all = (CarnivalOffer::SIZE.w + GAP) * static_cast<float>(rows.size()) - GAP;
    float fitting = std::min(1.f, (offers_->size.w - 2 * GAP) / all);
    float step = (CarnivalOffer::SIZE.w + GAP) * fitting;
    for (size_t i = 0; i < rows.size(); i++) {
        float x = offers_->size.w / 2 + step * (static_cast<float>(i) - static_cast<float>(rows.size() - 1) / 2);
        offers_->add<CarnivalOffer>({.at = {x, offers_->size.h / 2}, .anchor = {.5f, .5f}, .scale = fitting}, *rows[i],
                                    day_);
    }
}

/// Shows the open tab's tasks and all dots as they are now.
void CarnivalViewNew::refresh()
{
    if (day_) // otherwise no day has tasks
        showTab(tab_);
    updateDots();
}

void CarnivalViewNew::showTime()
{
    auto period = model_.getCarnivelState();
    time_->setColor(period == CarnivalModel::ENDED ? colors::RED : colors::LABEL_TEXT_YELLOW);
    if (period == CarnivalModel::ENDED)
        return time_->setText(text(WORD_EVENT_CLOSED));
    countDown(*time_, vz::Clock::get().serverTime() + model_.getRestTime(),
              text(period == CarnivalModel::TASKS ? WORD_TIME_TO_GO : TEXT_PRIZES_END) + " ", [this] { showTime(); });
}

/// Days and tabs wear a dot if they have a prize to claim or an offer that the player may buy.
void CarnivalViewNew::updateDots()
{
    for (auto& [day, dot] : dayDots_)
        dot->visible = model_.hasDayAward(day, /*isShowBuyRed=*/true).has_value();
    for (auto& [tab, dot] : tabDots_)
        dot->visible = model_.hasTypeAward(day_, tab, /*isShowBuyRed=*/true);
}

}
