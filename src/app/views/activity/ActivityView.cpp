#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/festival.h"
#include "app/manager/events/home.h"
#include "app/manager/events/store.h"
#include "app/manager/gained.h"
#include "app/manager/screens/activity.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/models/role/RoleState.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/SmoothView.h"
#include "app/views/common/stage.h"
#include "app/views/festival/FestivalHost.h"
#include "table/functions.pb.h"
#include "vz/Clock.h"
#include "vz/Random.h"
#include "vz/ScrollView.h"
#include "vz/TabGroup.h"

using vz::Size;
using vz::Vec2;

vz::Node* showScene(vz::Node& page)
{
    constexpr float EDGE = 5; // distance to the frame
    auto window = page.add<vz::Node>({.at = {-EDGE, -EDGE}, .anchor = {0, 0}, .z = -1},
                                     Size{page.size.w + 2 * EDGE, page.size.h + 2 * EDGE});
    window->clips = true;
    return window->add<vz::Node>({.at = {EDGE, EDGE}, .anchor = {0, 0}}, page.size);
}

vz::Node* addFooter(vz::Node& page, float height)
{
    constexpr float SIDE = 7, BELOW = 6; // distance to the frame
    auto footer = page.add<vz::Node>({.anchor = {0, 0}}, Size{page.size.w, height});
    kit::field(*footer, {.at = footer->center() - Vec2{0, BELOW / 2}}, {page.size.w + 2 * SIDE, height + BELOW});
    return footer;
}

void ActivityPanel::showTitle(const std::string& title, const std::string& more)
{
    auto name = kit::label(*this, {.at = {22, SIZE.h - 30}, .anchor = {0, .5f}}, title, style::TITLE.sized(33));
    kit::label(*this, {.at = {40 + name->size.w, SIZE.h - 32}, .anchor = {0, .5f}}, more,
               style::LABEL.sized(19).colored(vz::Color(0xd8e2ff)));
}

vz::Node* ActivityPanel::showFooter()
{
    return addFooter(*this, BOTTOM);
}

vz::Node* showPrizes(vz::Node& on, const vz::Place& place, const Prizes& prizes, float width, float step)
{
    auto count = static_cast<float>(prizes.size());
    auto line = on.add<vz::Node>(place, Size{count > 0 ? (count - 1) * step + width : 0, width});
    for (size_t i = 0; i < prizes.size(); i++)
        line->add({.at = {width / 2 + static_cast<float>(i) * step, width / 2}, .anchor = {.5f, .5f}},
                  itemOf(prizes[i], width));
    return line;
}

namespace {

constexpr int64_t TEXT_LEAVE = 9130;

struct Tab
{
    int64_t id;   // of ACTIVITY_ID
    int64_t name; // id of a text; unused when `title` is set
    int icon;
    const char* panel;
    int64_t function = 0; // opens it
    std::string title = {};
    msg::NActivityDrop drop = {};
    std::string key = {}; // key of an activity in `host_`

    bool is(const Tab& other) const { return id == other.id && key == other.key; }
};

/// The key of the prizes for logging in on several days. Their tab is always there, but the page is that of an
/// operators' activity.
constexpr const char* LOGIN_PRIZES = "task_459";

/// The tabs that are always the same, of the welfare hub or of the other one.
const std::vector<Tab>& tabsOf(int type)
{
    using namespace ACTIVITY_ID;
    static const std::vector<Tab> WELFARE{
        {RESOURCE_REGAIN, 151321, 35, "ResourceRegainPanel", FUNCTION_RESOURCE_REGAIN},
        {GOLD, 2515, 1, "ActivityGoldPanel", FUNCTION_GOLD_GIVE},
        {CHECKIN, 6001, 2, "CheckinViewNew"},
        {ENERGY, 9126, 3, "ActivityMealNew"},
        {FUND, 9127, 32, "ActivityFund"},
        {MONTHCARD, 9128, 33, "ActivityMonthCard", FUNCTION_MONTH_CARD},
        {LUCKWISH, 9129, 34, "ActivityLuckWish", FUNCTION_LUCKY_WISH},
        {GIFTPACKAGE, 48166, 4, "GiftPackagePanel", FUNCTION_GIFT_PACK},
        {.id = LOGIN_AWARD2, .name = 150961, .icon = 16, .panel = "", .function = FUNCTION_LJDL, .key = LOGIN_PRIZES},
    };
    static const std::vector<Tab> ACTIVITIES{
        {HONOR_SIGN, 150931, 31, "HonorSignPanel", FUNCTION_HONOR_SIGNIN},
        {ZZ_SIGN, 48197, 5, "ZZSignPanel", FUNCTION_SUPREME_SIGNIN},
    };
    return type == WELFARE_HUB ? WELFARE : ACTIVITIES;
}

constexpr vz::Screen<msg::NActivityDrop> DROP_PANEL{"NActivityPanel"};

bool hasRedDot(int64_t tab)
{
    auto& role = *app.roleModel;
    switch (tab) {
    case ACTIVITY_ID::GOLD:
        return role.redDot("red_gold") > 0;
    case ACTIVITY_ID::CHECKIN:
        return role.redDot(FUNCTION_SIGN) > 0;
    case ACTIVITY_ID::ENERGY:
        return role.redDot("red_energy") > 0;
    case ACTIVITY_ID::MONTHCARD:
        return role.redDot("monthCardRedPoint") > 0;
    case ACTIVITY_ID::HONOR_SIGN:
        return role.redDot("red_honor_signin") > 0;
    case ACTIVITY_ID::ZZ_SIGN:
        return role.redDot(FUNCTION_SUPREME_SIGNIN) > 0;
    // The other dots also depend on what the player has seen or done today.
    case ACTIVITY_ID::FUND:
        return role.getFundRedPotState();
    case ACTIVITY_ID::LUCKWISH:
        return role.getLuckWishRed() > 0;
    case ACTIVITY_ID::GIFTPACKAGE:
        return role.getRedPointState(FUNCTION_GIFT_PACK) > 0;
    }
    return false;
}

/// One of the two hubs: welfare, or the present activities. Tabs at the left, the chosen page beside them.
class ActivityView : public SmoothView, public Reopenable
{
public:
    explicit ActivityView(ActivityPage page) : page_(page) {}
    void build() override;
    void onFocus() override;
    bool reopened(const std::any& arguments) override;

private:
    void showHeader();
    std::vector<Tab> openTabs() const;
    void fill();
    void showTabs(const std::vector<Tab>& tabs, int start);
    void show(const Tab& tab);
    bool confirmLeaving(const Tab& tab);
    void leaveFor(const Tab& tab);
    void showDots();
    void addNoticeBackground(Node& content, Vec2 corner);
    void addHeadline(Node& content, Vec2 corner);
    void addHost(Node& content, Vec2 corner);
    void listenToHost();
    void describe(const GMActivityDetail* detail);
    void showGotNum(const msg::BuyGoldRes& reply);
    void showGoldAction(const PointedGold& gold);
    void endGoldAction();
    ResWidget* goldWidget() const;
    void flyCoin(Vec2 from, Vec2 to, float place, std::function<void()> landed);

    ActivityPage page_;
    PublicPanel* header_ = nullptr;
    Node* ground_ = nullptr;
    vz::ScrollView* column_ = nullptr;
    vz::TabGroup<Tab>* tabs_ = nullptr;
    std::vector<std::pair<Tab, vz::Sprite*>> dots_; // in the order of the tabs
    std::optional<Tab> shown_;
    int start_ = 0; // the tab that is selected whenever the tabs are rebuilt
    FestivalHost* host_ = nullptr;
    Node* noticeBackground_ = nullptr; // background for the operators' notices (MARK_NOTICE)
    Headline headline_;
};

const vz::RegisterScreen<ActivityView> registration{ACTIVITY_VIEW};
const Door welfare{FUNCTION_FULI, ACTIVITY_VIEW, {.type = WELFARE_HUB}};
const Door door{FUNCTION_ACTIVITY, ACTIVITY_VIEW};
const Door logins{FUNCTION_LJDL, ACTIVITY_VIEW, {.type = WELFARE_HUB, .funId = FUNCTION_LJDL}};
// Activities of the operators: the one with this mark.
const Door recharge{FUNCTION_LIMIT_RECHARGE, ACTIVITY_VIEW, {.funId = FUNCTION_LIMIT_RECHARGE}};
const Door exchange{FUNCTION_LIMIT_EXCHANGE, ACTIVITY_VIEW, {.funId = FUNCTION_LIMIT_EXCHANGE}};
const Door sale{FUNCTION_DOU11_SHOP, ACTIVITY_VIEW, {.funId = FUNCTION_DOU11_SHOP}};

constexpr Size TAB{184, 60};
constexpr Vec2 COLUMN{6, 14};
constexpr float KEEPER = 268; // width of the place for the figure that introduces an activity, at the left of its page

void ActivityView::build()
{
    showBg("ui/home_day");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -99}, size,
                       vz::Color(0x141238, 175)); // darkens the town in the background
    showHeader();
    auto content = addDesignNode(*this);
    kit::panel(*content, {.at = {658, 288}}, {938, 552});
    ground_ = content->add<Node>({.at = {658, 288}, .anchor = {.5f, .5f}}, ActivityPanel::SIZE);
    Vec2 corner = ground_->position - ground_->center(); // of the page
    addNoticeBackground(*content, corner);
    addHeadline(*content, corner);
    addHost(*content, corner);
    listenToHost();
    content->add<vz::NinePatch>({.at = {658, 288}, .z = 1}, "ui/panel_corners", Size{938, 552});
    column_ = content->add<vz::ScrollView>({.at = COLUMN, .anchor = {0, 0}, .z = 1}, Size{TAB.w, 544});

    listen(app.events, RED_POINT_CHANGED, &ActivityView::showDots);
    listen(app.events, RESOURCE_REGAIN_FINISH, &ActivityView::fill);
    listen(app.events, UPDATE_N_ACTIVITY_TIP_EVENT, &ActivityView::fill);
    listen(app.events, GET_BUY_GOLD_BOX_RES, [](const msg::GetBuyGoldBoxRes& reply) { showGained(prizesOf(reply)); });
    listen(app.events, POINT_GOLD_SUCESS, [this](const PointedGold& gold) {
        showGotNum(gold.goldData);
        showGoldAction(gold);
    });
    if (page_.type == WELFARE_HUB)
        fill(); // otherwise the list of activities has to be loaded first
}

void ActivityView::showHeader()
{
    if (header_)
        header_->remove();
    bool isWelfare = page_.type == WELFARE_HUB;
    auto name = app.configUtils->getFunctionByEntry(isWelfare ? FUNCTION_FULI : FUNCTION_ACTIVITY);
    std::vector<int64_t> resources{ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY};
    if (isWelfare)
        resources.insert(resources.begin(), ITEM_GOLD_ENTRY);
    header_ = attach(
        vz::make<PublicPanel>(PublicPanel::Options{.pageName = name ? text(name->name()) : "", .resType = resources}));
}

/// Adds the scenery at the left of a page that is only a notice of the operators.
void ActivityView::addNoticeBackground(Node& content, Vec2 corner)
{
    constexpr Vec2 FRAME{7, 6}; // distance from the page to the window's frame
    noticeBackground_ = content.add<Node>({.at = corner - FRAME, .anchor = {0, 0}},
                                          Size{KEEPER + 8 + FRAME.x, ActivityPanel::SIZE.h + 2 * FRAME.y});
    noticeBackground_->clips = true;
    noticeBackground_->add<vz::Sprite>({.at = Vec2{176, 226} + FRAME}, "ui/bg_post")->size = {1152, 648};
    noticeBackground_->add<vz::ColorRect>({.anchor = {0, 0}}, noticeBackground_->size, vz::Color(0x1a1450, 107));
    noticeBackground_->add<vz::NinePatch>({.at = Vec2{KEEPER / 2, ActivityPanel::SIZE.h - 36} + FRAME},
                                          "ui/ribbon_toast", Size{KEEPER, 72});
    noticeBackground_->visible = false;
}

/// Adds the figure that introduces an activity of the operators, with the activity's title and time above it.
void ActivityView::addHeadline(Node& content, Vec2 corner)
{
    headline_.keeper = content.add<Keeper>({.at = corner + Vec2{KEEPER / 2, 14}});
    headline_.title = kit::label(content, {.at = corner + Vec2{KEEPER / 2, ActivityPanel::SIZE.h - 24}, .z = 1}, "",
                                 style::TITLE.sized(30).colored(vz::Color(0xffe98a)));
    headline_.time = kit::label(content, {.at = corner + Vec2{KEEPER / 2, ActivityPanel::SIZE.h - 54}, .z = 1}, "",
                                style::LABEL.sized(16).colored(vz::Color(0xd4deff)));
}

/// Adds the host, which shows the rows of the operators' activities beside the figure.
void ActivityView::addHost(Node& content, Vec2 corner)
{
    host_ = content.add<FestivalHost>({.at = corner + Vec2{KEEPER + 8, 0}, .anchor = {0, 0}}, ACTIVITY_POS_NORMAL,
                                      Size{ActivityPanel::SIZE.w - KEEPER - 8, ActivityPanel::SIZE.h});
    host_->onShow = [this](const GMActivityDetail* detail) { describe(detail); };
    host_->showRules(content, {.at = corner + Vec2{KEEPER - 18, ActivityPanel::SIZE.h - 20}, .z = 1, .scale = .8f});
}

void ActivityView::listenToHost()
{
    auto& events = host_->model().events;
    listen(events, FestivalActivityModel::FESTIVAL_UPDATE_WHOLE, &ActivityView::fill);
    listen(events, FestivalActivityModel::FESTIVAL_UPDATE_RED_POINT, &ActivityView::showDots);
    listen(app.events, UPDATE_FESTIVAL_OPEN_CHANGE_EVENT, [this](int pos) {
        if (pos == ACTIVITY_POS_NORMAL)
            fill();
    });
}

void ActivityView::describe(const GMActivityDetail* detail)
{
    noticeBackground_->visible = detail && detail->funId == FestivalDefine::MARK_NOTICE;
    headline_.show(detail);
}

void ActivityView::onFocus()
{
    SmoothView::onFocus();
    host_->onFocus();
    showDots();
    column_->position = COLUMN - Vec2{size.w, 0};
    column_->run(vz::moveTo(COLUMN, .3f, vz::Ease::QuadOut));
}

/// Whether the hub was opened for this tab.
bool isAskedFor(const Tab& tab, const ActivityPage& page)
{
    return (page.funId && tab.function == page.funId) || (page.activity_id && tab.id == page.activity_id);
}

/// Changes to the wanted hub and page. False if nothing has changed: this hub shows the page already, or is wanted as
/// it is.
bool ActivityView::reopened(const std::any& arguments)
{
    auto wanted = std::any_cast<std::tuple<ActivityPage>>(&arguments);
    auto page = wanted ? std::get<0>(*wanted) : ActivityPage();
    bool isOtherHub = page.type != page_.type, wantsPage = page.funId || page.activity_id;
    bool isOpenAlready = !wantsPage || (shown_ && isAskedFor(*shown_, page));
    if (!isOtherHub && isOpenAlready)
        return false;
    page_ = page;
    start_ = 0;
    shown_.reset();
    if (isOtherHub)
        showHeader();
    fill();
    return true;
}

/// Whether the player may open one of the tabs that are always the same.
bool isOpen(const Tab& tab)
{
    auto& role = *app.roleModel;
    bool hasPage = !tab.key.empty() || vz::Screens::has(tab.panel);
    if (!hasPage)
        return false;
    if (tab.id == ACTIVITY_ID::RESOURCE_REGAIN && !role.getRecoveryFlag()) // nothing was missed
        return false;
    if (tab.id == ACTIVITY_ID::FUND)
        return role.isShowFund();
    bool hasConditions = tab.function && app.configUtils->getFunctionByEntry(tab.function); // in the function's row
    return !hasConditions || role.isOpen(tab.function);
}

/// The id of the tab for activities that multiply this kind of drops; 0 for kinds without a tab.
int64_t tabForDrops(int64_t kind)
{
    switch (kind) {
    case ACTIVITY_TRANSPORT:
        return ACTIVITY_ID::TRANSPORT;
    case ACTIVITY_TRIALSDROP:
        return ACTIVITY_ID::TRIALSDROP;
    default:
        return 0;
    }
}

/// The tabs of activities that multiply drops now.
std::vector<Tab> dropTabs()
{
    std::vector<Tab> tabs;
    int64_t now = vz::Clock::get().serverTime();
    for (auto& drop : app.roleModel->state().activityDrops) {
        int64_t id = tabForDrops(drop.acd_type());
        auto& time = drop.switch_();
        bool isRunning = drop.has_switch_() && time.start_time() <= now && now <= time.end_time();
        if (id && isRunning)
            tabs.push_back({.id = id,
                            .icon = static_cast<int>(id),
                            .panel = DROP_PANEL.name,
                            .title = drop.title(),
                            .drop = drop});
    }
    return tabs;
}

std::vector<Tab> ActivityView::openTabs() const
{
    std::vector<Tab> tabs;
    std::ranges::copy_if(tabsOf(page_.type), std::back_inserter(tabs), isOpen);
    if (page_.type == WELFARE_HUB)
        return tabs;
    std::ranges::copy(dropTabs(), std::back_inserter(tabs));
    for (auto& activity : host_->model().getLeftSimpleData()) // the operators' activities that are open now
        if (activity.isUnlocked())
            tabs.push_back({.icon = static_cast<int>(activity.icon),
                            .panel = "",
                            .function = activity.client_mark, // by which a `Door` finds the tab
                            .title = activity.short_title,
                            .key = activity.keyName});
    return tabs;
}

/// Rebuilds the tabs and selects the one that the hub was opened for, or else the first: the page that was shown may be
/// over. The welfare hub's tabs don't depend on the list of activities, so when that arrives, the player stays where he
/// is.
void ActivityView::fill()
{
    auto tabs = openTabs();
    auto areSame = [](auto& tab, auto& dot) { return tab.is(dot.first); };
    if (page_.type == WELFARE_HUB && shown_ && std::ranges::equal(tabs, dots_, areSame))
        return;
    for (size_t i = 0; i < tabs.size(); i++)
        if (isAskedFor(tabs[i], page_))
            start_ = static_cast<int>(i);
    int start = start_ < std::ssize(tabs) ? start_ : 0;
    showTabs(tabs, start);
    host_->model().reqRedPointInfo();

    constexpr int IN_SIGHT = 5;
    if (start >= IN_SIGHT)
        column_->scrollToChild(*tabs_->tab(start));
    showDots();
}

/// Replaces the tabs in the column, and opens the page of the one at `start`.
void ActivityView::showTabs(const std::vector<Tab>& tabs, int start)
{
    constexpr float GAP = 14, TOP = 10;
    auto& content = *column_->content();
    content.removeChildren();
    dots_.clear();
    column_->setContentSize({TAB.w, std::max(column_->size.h, TOP + (TAB.h + GAP) * static_cast<float>(tabs.size()))});
    tabs_ = content.add<vz::TabGroup<Tab>>(
        {.at = {0, content.size.h - TOP}}, vz::TabGroup<Tab>::Options{.column = true, .gap = GAP},
        [](const Tab& tab, int) {
            return kit::sideTab(tab.title.empty() ? text(tab.name) : tab.title, TAB.w,
                                fmt::format("image/configImage/activityIcon/{}.png", tab.icon));
        });
    tabs_->onLook = kit::styleTab;
    tabs_->beforeChange = [this](const Tab& tab) { return confirmLeaving(tab); };
    tabs_->onChange = [this](const Tab& tab) { show(tab); };
    tabs_->fill(tabs, start);
    for (int i = 0; i < tabs_->count(); i++) {
        dots_.emplace_back(tabs[static_cast<size_t>(i)], kit::dot(*tabs_->tab(i)));
        dots_.back().second->position.x -= 10; // so that the column doesn't cut it off
    }
}

/// Returns false when the page has unsaved changes, and asks whether to leave it anyway.
bool ActivityView::confirmLeaving(const Tab& tab)
{
    auto panel = ground_->children().empty() ? nullptr : dynamic_cast<ActivityPanel*>(ground_->children()[0].get());
    if (!panel || !panel->hasUnsavedChanges())
        return true;
    vz::make<BaseConfirmDialog>(ConfirmDialogData{.titleTxt = text(WORD_PLEASE_CONFIRM),
                                                  .alertTxt = text(TEXT_LEAVE),
                                                  .cancelTxt = text(WORD_CANCEL),
                                                  .okFun =
                                                      [self = vz::Ref<ActivityView>(this), tab] {
                                                          if (self)
                                                              self->leaveFor(tab);
                                                      }})
        ->open();
    return false;
}

/// The tabs may have changed while the player was asked.
void ActivityView::leaveFor(const Tab& tab)
{
    auto place = std::ranges::find_if(dots_, [&](auto& each) { return each.first.is(tab); });
    if (place == dots_.end() || tab.is(*shown_))
        return;
    ground_->removeChildren(); // nothing is left to ask about
    tabs_->choose(static_cast<int>(place - dots_.begin()));
}

/// Opens the page of a tab. Those of the operators' activities have a key and are shown by `host_`, all others have a
/// panel of their own.
void ActivityView::show(const Tab& tab)
{
    bool isThere = shown_ && tab.is(*shown_) && !ground_->children().empty();
    shown_ = tab;
    if (isThere) // only the tabs were rebuilt
        return;
    ground_->removeChildren();
    host_->show(tab.key); // nothing if the key is empty
    if (tab.id != ACTIVITY_ID::GOLD)
        endGoldAction(); // coins that were bought on the gold page may still be flying
    if (!tab.key.empty())
        return;
    auto panel = vz::Screens::make(tab.panel, DROP_PANEL.name == tab.panel ? DROP_PANEL.with(tab.drop) : std::any());
    if (panel)
        ground_->add({.at = ground_->center(), .anchor = {.5f, .5f}}, panel);
}

void ActivityView::showDots()
{
    for (auto& [tab, dot] : dots_)
        dot->visible = tab.key.empty() ? hasRedDot(tab.id) : host_->model().getRedPotByKeyName(tab.key);
}

// --- bought gold

/// The player's gold in the header. Null in the other hub, which doesn't show it.
ResWidget* ActivityView::goldWidget() const
{
    return page_.type == WELFARE_HUB ? header_->getResWidgetByIndex(0) : nullptr;
}

/// Shows the player's gold as it is, without waiting for the coins that fly there.
void ActivityView::endGoldAction()
{
    if (auto gold = goldWidget()) {
        gold->setAutoUpdateClose(false); // it follows the player's gold again
        gold->setAmount(app.roleModel->getGold());
    }
}

/// Shows how much gold was bought and, after lucky purchases, the sum of their multipliers.
void ActivityView::showGotNum(const msg::BuyGoldRes& reply)
{
    int64_t total = 0, luck = 0;
    for (auto& result : reply.results()) {
        total += result.gold();
        luck += result.ratio() > 1 ? result.ratio() : 0;
    }
    auto group = add<Node>({.at = center() + Vec2{75, 0}, .anchor = {.5f, .5f}, .z = 300}, Size{300, 50});
    auto gain =
        kit::label(*group, {.at = {0, 25}, .anchor = {0, .5f}}, fmt::format("+{}", total), style::LABEL.sized(26));
    if (luck > 0)
        kit::label(*group, {.at = {gain->size.w + 12, 25}, .anchor = {0, .5f}},
                   text(WORD_CRITICAL) + text(WORD_TIMES_SIGN) + std::to_string(luck),
                   style::TITLE.sized(40).colored(vz::Color(0xfff27a)));
    group->opacity = 0;
    group->scale = {0, 0};
    group->run(seq(spawn(vz::fadeIn(.2f), vz::scaleTo(1, .2f)), spawn(vz::fadeOut(1), vz::moveBy({0, 150}, 1)),
                   vz::removeSelf()));
}

/// Lets coins fly from the button to the player's gold, which counts up with each.
void ActivityView::showGoldAction(const PointedGold& gold)
{
    auto widget = goldWidget();
    if (!widget)
        return;
    int64_t total = 0;
    for (auto& result : gold.goldData.results())
        total += result.gold();
    constexpr int64_t FEW = 10, MANY = 15; // coins, for one purchase and for ten at once
    int64_t count = gold.num == 1 ? FEW : MANY, share = total / count;
    int64_t shown = app.roleModel->getGold() - total;
    widget->setAutoUpdateClose(true); // it doesn't follow the player's gold, but rises with the coins
    widget->setAmount(shown);
    Vec2 from = fromScreen({gold.x, gold.y}), to = fromScreen(widget->onScreen({20, widget->size.h / 2}));
    for (int64_t i = 0; i < count; i++) {
        bool isLast = i + 1 == count;
        shown += share;
        flyCoin(from, to, static_cast<float>(i), [widget = vz::Ref<ResWidget>(widget), shown, isLast] {
            vz::playButtonSound(UI_EFFECT_MUSIC::MIDAS);
            if (!widget)
                return;
            // The last coin brings the present amount, which may have changed meanwhile.
            constexpr float COUNTING = .04f; // seconds in which the number runs up
            widget->changeAnimationTwo(isLast ? app.roleModel->getGold() : shown, COUNTING);
            widget->setAutoUpdateClose(!isLast);
        });
    }
}

/// A coin pops up and flies to the player's gold. `place` is its number: each follows a little after the one before.
void ActivityView::flyCoin(Vec2 from, Vec2 to, float place, std::function<void()> landed)
{
    auto random = [] { return vz::Random::get().real() - .5; };
    auto coin = add<vz::Sprite>({.at = from + Vec2{static_cast<float>(random() * 80), 75}, .z = 301},
                                "image/configImage/resIcon/1");
    coin->size = {44, 44};
    coin->opacity = 0;
    Vec2 drift{static_cast<float>(random() * -100), static_cast<float>(-25 + random() * 50)};
    coin->run(seq(vz::wait(.033f * place), spawn(vz::fadeIn(.55f), vz::moveBy(drift, .55f, vz::Ease::ExpoOut)),
                  vz::wait(.05f * place), vz::moveTo(to, .43f), vz::call(std::move(landed)), vz::removeSelf()));
}

}
