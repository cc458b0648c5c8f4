#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/festival.h"
#include "app/manager/screens/comeback.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/views/comeback/CallBackBindPanel.h"
#include "app/views/comeback/CallBackGetCashPanel.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/SmoothView.h"
#include "app/views/common/stage.h"
#include "app/views/festival/FestivalHost.h"
#include "table/functions.pb.h"
#include "vz/TabGroup.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_GREETING = 48812,
    TEXT_KEPT = 48813,
    TEXT_BIND = 500000425,
    TEXT_CASH = 500000469,
};

constexpr int64_t COOK = 2061, HEALER = 2011; // the two figures behind the table

/// The hub for returning players: tabs on the left, their pages on the right, and a figure between them.
class CallBackView : public SmoothView
{
public:
    void build() override;
    void onFocus() override;

private:
    struct Tab
    {
        std::string key; // key of an activity; empty for a page of its own, which `panel` creates
        std::string title;
        vz::Ptr<Node> (*panel)() = nullptr;
        int64_t keeper = 0;
        std::string says = {};
    };
    void addTable(Node& content);
    void addWindow(Node& content);
    void createColumn(Node& content);
    std::vector<Tab> availableTabs() const;
    void fill();
    void choose(const Tab& tab);
    void showDots();

    Node *left_ = nullptr, *own_ = nullptr;
    vz::Ptr<Node> (*panel_)() = nullptr; // creates the page in `own_`
    vz::ScrollView* column_ = nullptr;
    vz::TabGroup<Tab>* tabs_ = nullptr;
    std::vector<std::pair<std::string, vz::Sprite*>> dots_; // by key
    FestivalHost* host_ = nullptr;
    Headline headline_;
};

const vz::RegisterScreen<CallBackView> registration{CALL_BACK_VIEW};
const Door door{FUNCTION_CALLBACK, CALL_BACK_VIEW};

constexpr Size TAB{166, 60};

void CallBackView::addTable(Node& content)
{
    constexpr float WIDTH = 340;
    auto table = content.add<vz::Sprite>({.at = {336, 152}, .anchor = {.5f, 1}, .z = 1}, "ui/comeback_table");
    table->size = {WIDTH, table->size.h * WIDTH / std::max(1.f, table->size.w)};
}

void CallBackView::build()
{
    showBg("ui/bg_comeback");
    auto content = addDesignNode(*this);
    headline_.keeper = content->add<Keeper>({.at = {334, 76}});
    addTable(*content);
    addWindow(*content);
    createColumn(*content);
    auto function = app.configUtils->getFunctionByEntry(FUNCTION_CALLBACK);
    attach(
        vz::make<PublicPanel>(PublicPanel::Options{.pageName = function ? text(function->name()) : "",
                                                   .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY},
                                                   .hideBg = true}))
        ->showEnterAction();

    auto& events = host_->model().events;
    listen(events, FestivalActivityModel::FESTIVAL_UPDATE_WHOLE, &CallBackView::fill);
    listen(events, FestivalActivityModel::FESTIVAL_UPDATE_RED_POINT, &CallBackView::showDots);
    listen(app.events, UPDATE_FESTIVAL_OPEN_CHANGE_EVENT, [this](int pos) {
        // The festival as a whole has a hub of its own. Anything else may be an activity of this hub.
        if (pos != WHOLE_FESTIVAL)
            fill();
    });
}

/// The window with the title, the time left, and one place for all pages: the hub's own ones and those of activities.
void CallBackView::addWindow(Node& content)
{
    kit::panel(content, {.at = {808, 287}, .z = 2}, {644, 562});
    headline_.title = kit::label(content, {.at = {516, 520}, .anchor = {0, .5f}, .z = 3}, "",
                                 style::TITLE.sized(28).colored(vz::Color(0xffe98a)));
    headline_.time = kit::label(content, {.at = {1098, 520}, .anchor = {1, .5f}, .z = 3}, "",
                                style::LABEL.colored(vz::Color(0xd4deff)));
    vz::Place page{.at = {498, 18}, .anchor = {0, 0}, .z = 3};
    own_ = content.add<Node>(page, comeback::PANEL);
    host_ = content.add<FestivalHost>(page, FestivalDefine::ACTIVITY_POS_RETURNING, comeback::PANEL);
    host_->onShow = [this](const GMActivityDetail* detail) {
        if (detail)
            headline_.show(detail);
    };
    host_->showRules(content, {.at = {458, 540}, .z = 2});
}

/// The column for the tabs, from the lower edge of the screen to the header, and as far as possible to its left edge.
void CallBackView::createColumn(Node& content)
{
    constexpr float RIGHT = 176; // the right side of the column
    constexpr float HEADER = 66;
    constexpr float MARGIN = 14; // how far the column reaches beyond the content at most
    left_ = content.add<Node>({.anchor = {0, 0}, .z = 4}, Size{187, 574});
    Vec2 corner = content.fromScreen({0, 0}); // the screen is larger than the content
    float screenLeft = corner.x, bottom = corner.y;
    float top = content.fromScreen({0, size.h - HEADER}).y;
    float columnLeft = std::max(screenLeft, -MARGIN);
    left_->add<vz::ColorRect>({.at = {columnLeft, bottom}, .anchor = {0, 0}},
                              Size{RIGHT + 4 - columnLeft, top - bottom}, vz::Color(0x2c3a7c));
    if (screenLeft < columnLeft) // wide screens also show what is beside the column
        kit::edge(*left_, columnLeft - 7, bottom, top);
    kit::edge(*left_, RIGHT, bottom, top);
    column_ = left_->add<vz::ScrollView>({.at = {14, 0}, .anchor = {0, 0}}, Size{TAB.w + 12, 550});
}

void CallBackView::onFocus()
{
    SmoothView::onFocus();
    host_->onFocus();
    left_->position.x = -size.w;
    left_->run(vz::moveTo({}, .3f));
}

/// The hub's own two tabs, then one for each activity that the player has unlocked.
std::vector<CallBackView::Tab> CallBackView::availableTabs() const
{
    std::vector<Tab> tabs{
        {.title = text(TEXT_BIND), .panel = comeback::makeBindPanel, .keeper = COOK, .says = text(TEXT_GREETING)},
        {.title = text(TEXT_CASH), .panel = comeback::makeCashPanel, .keeper = HEALER, .says = text(TEXT_KEPT)}};
    for (auto& activity : host_->model().getLeftSimpleData())
        if (activity.isUnlocked())
            tabs.push_back({.key = activity.keyName, .title = activity.short_title});
    return tabs;
}

/// Makes the tabs anew, since activities come and go, and selects the first.
void CallBackView::fill()
{
    constexpr float GAP = 20;
    auto tabs = availableTabs();
    auto& content = *column_->content();
    content.removeChildren();
    dots_.clear();
    column_->setContentSize({TAB.w, std::max(column_->size.h, (TAB.h + GAP) * static_cast<float>(tabs.size()))});
    tabs_ = content.add<vz::TabGroup<Tab>>({.at = {0, content.size.h - 8}},
                                           vz::TabGroup<Tab>::Options{.column = true, .gap = GAP},
                                           [](const Tab& tab, int) { return kit::sideTab(tab.title, TAB.w); });
    tabs_->onLook = kit::styleTab;
    tabs_->onChange = [this](const Tab& tab) { choose(tab); };
    tabs_->fill(tabs);
    for (int i = 0; i < tabs_->count(); i++)
        dots_.emplace_back(tabs[static_cast<size_t>(i)].key, kit::dot(*tabs_->tab(i)));
    showDots();
    host_->model().reqRedPointInfo();
}

/// Shows the tab's page, which is either one of the two own ones or that of an activity.
void CallBackView::choose(const Tab& tab)
{
    bool isNew = tab.panel != panel_; // otherwise what the player has chosen there stays
    panel_ = tab.panel;
    if (isNew)
        own_->removeChildren();
    host_->show(tab.key); // nothing, if the page is one of the hub's own
    if (!tab.panel)
        return;
    if (isNew)
        own_->add({.anchor = {0, 0}}, tab.panel());
    GMActivityDetail own{.title = tab.title,
                         .end_time = host_->model().getOneTimeInfo().end_time(),
                         .keeper = tab.keeper,
                         .says = tab.says};
    headline_.show(&own);
}

void CallBackView::showDots()
{
    bool hasDot = false; // the hub's icon in the town
    for (auto& [key, dot] : dots_) {
        dot->visible = host_->model().getRedPotByKeyName(key);
        hasDot |= dot->visible;
    }
    app.roleModel->setHomeUIActivityRed(FUNCTION_CALLBACK, hasDot);
}

}
