#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/guide.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/models/store/StoreModel.h"
#include "app/rules/protocol.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/ItemInfoDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/store/HighlightDialog.h"
#include "app/views/store/RefreshBar.h"
#include "app/views/store/StoreItem.h"
#include "table/items.pb.h"
#include "vz/GridView.h"
#include "vz/Stage.h"
#include "vz/Storage.h"
#include "vz/TabGroup.h"
#include "vz/ranges.h"

namespace store {

namespace {

constexpr int64_t TEXT_MARK = 49030;

enum GuideStep { GUIDE_BUY = 19020, GUIDE_BACK = 19030, GUIDE_ARENA_STORE = 20300, GUIDE_PAGODA_STORE = 20550 };

/// A group of stores, which share a tab.
struct StoreGroup
{
    int64_t name;
    int64_t function; // opens it
    std::vector<const table::StoreInfo*> stores;
};

/// In the order of their first stores. Most stores belong to the mode in which players earn their currency. A function
/// without a door isn't in the game yet, and neither are its stores.
std::vector<StoreGroup> storeGroups()
{
    std::vector<const table::StoreInfo*> stores;
    for (auto& store : app.configUtils->getTable<table::StoreInfo>())
        if (store.is_display() && Door::has(store.function_id()))
            stores.push_back(&store);
    std::ranges::stable_sort(stores, {}, [](auto store) { return store->idx(); });
    std::vector<StoreGroup> groups;
    for (auto store : stores) {
        auto group = std::ranges::find(groups, store->parent(), &StoreGroup::name);
        if (group == groups.end())
            group = groups.insert(groups.end(), {store->parent(), store->function_id(), {}});
        group->stores.push_back(store);
    }
    return groups;
}

/// Whether the function is open to the player. If it isn't, a message tells him why.
bool isOpenOrExplain(int64_t function)
{
    return app.role().conditionsTest(function).isOpen;
}

void showLock(vz::Button& tab)
{
    constexpr float ROOM = 24;
    tab.face()->add<vz::Sprite>({.at = {ROOM, tab.size.h / 2}, .z = 2}, "ui/func_lock")->size = {22, 22};
    tab.label()->position.x += ROOM / 2;
    tab.label()->shrinkTo(tab.size.w - 2 * ROOM - 8, 11);
}

/// Prize stores, with the names of their red dots. A dot goes out when the player has looked at the store.
struct PrizeStore
{
    int64_t store;
    std::string dot;
};
const PrizeStore PRIZE_STORES[]{
    {STORE_JING_JI_CHANG_REWARD_ENTRY, "red_arena_store"}, {STORE_QUENMARO_REWARD_ENTRY, "red_temple_store"},
    {STORE_MI_JING_REWARD_ENTRY, "red_mijing_store"},      {STORE_JUE_XING_REWARD_ENTRY, "red_juexing_store"},
    {STORE_TOWER_REWARD_ENTRY, "red_tower_store"},
};

/// Whether a red dot can tell of something new in the store. The guild's store has the dot of its function.
bool canHaveDot(int64_t store)
{
    return store == STORE_GUILD_HALF_PRICE_ENTRY || vz::contains(PRIZE_STORES, store, &PrizeStore::store);
}

}

/// All stores: groups on the left, the stores of a group above, their goods in two rows that scroll sideways, and the
/// refresh bar below.
class StoreView : public BaseView, public Reopenable
{
public:
    explicit StoreView(StoreViewParam param) : wanted_(std::move(param)) {}
    void build() override;
    void left() override;
    bool reopened(const std::any& arguments) override;
    void onFocus() override;
    double onLoseFocus() override;

private:
    using Groups = vz::TabGroup<StoreGroup>;
    using Stores = vz::TabGroup<const table::StoreInfo*>;
    using Slot = msg::StoreGoodsData;

    static constexpr float COLUMN = 192;        // x of the golden edge
    static constexpr float SHELF = COLUMN + 11; // x of the goods
    static constexpr float FOOTER = 68;         // height of the bar at the bottom
    static constexpr float UNDER_TABS = 522;    // upper edge of the goods

    void createStoreTabs();
    void listenToStores();
    void showGroups();
    void showArrows(bool hasGroupsAbove);
    bool hasWanted(const StoreGroup& group) const;
    int firstGroup(const std::vector<StoreGroup>& groups) const;
    int firstStore(const StoreGroup& group) const;
    static bool checkOpen(const StoreGroup& group);
    void showStores(const StoreGroup& group);
    void setGuideSteps(const StoreGroup& group);
    void showMoney(int64_t money);
    void openStore(const table::StoreInfo& store);
    std::vector<Slot> sortedGoods() const;
    vz::GridOptions layoutFor(size_t goods) const;
    void createGoods();
    void scrollToWanted();
    vz::Ptr<vz::Node> goodsCell(const Slot& slot, int index);
    bool isWanted(int64_t item) const;
    void markGoods(const StoreHighlight& mark);
    void openMarks();
    void updateDots();
    void outAction();

    StoreViewParam wanted_;
    StoreModel model_;
    const table::StoreInfo* store_ = nullptr;
    PublicPanel* header_ = nullptr;
    vz::Node* column_ = nullptr;
    Groups* groups_ = nullptr;
    Stores* stores_ = nullptr;
    vz::GridView<Slot>* goods_ = nullptr;
    std::vector<Slot> shown_;
    vz::Node* shelf_ = nullptr;
    RefreshBar* bar_ = nullptr;
    vz::Button* markButton_ = nullptr; // opens the list of items that the player can mark
    vz::Timer changeTimer_;
    std::map<vz::Node*, vz::Sprite*> dots_; // by tab
    bool hasMarkDialog_ = false;
};

static const vz::RegisterScreen<StoreView> registration{STORE_VIEW};
static const Door door{FUNCTION_SHOP, STORE_VIEW};
static const Door wicks{FUNCTION_SOUL_SHOP, STORE_VIEW, STORE_JIANG_HUN_ENTRY};
static const Door stars{FUNCTION_STAR_SHOP, STORE_VIEW, STORE_SHEN_HUN_ENTRY};
static const Door guild{FUNCTION_GUILD_STORE, STORE_VIEW, STORE_GUILD_HALF_PRICE_ENTRY};

void StoreView::build()
{
    showBg("ui/home_day");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -99}, size, vz::Color(0x14123a, 150));
    header_ = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(WORD_STORES), .backCall = [this] { outAction(); }}));
    app.guideModel->setCheckPoint(GUIDE_BACK, header_->backBtn(), FUNCTION_SHOP);
    kit::edge(*this, COLUMN, 0, size.h - 60);

    shelf_ = add<vz::Node>({.at = {SHELF, 0}, .anchor = {0, 0}, .z = 1}, vz::Size{size.w - SHELF, size.h});
    for (float y : {UNDER_TABS - 208, UNDER_TABS - 438})
        shelf_->add<vz::NinePatch>({.at = {-8, y}, .anchor = {0, 1}}, "ui/row_shelf",
                                   vz::Size{shelf_->size.w + 40, 34});
    createStoreTabs();
    markButton_ = kit::button(
        *this, {.at = {size.w - 86, UNDER_TABS + 25}, .z = 2}, text(TEXT_MARK), kit::ButtonKind::Small,
        [this] { openMarks(); }, 144);
    markButton_->visible = false;
    bar_ = add<RefreshBar>({.at = {SHELF, 0}, .anchor = {0, 0}, .z = 2}, model_);
    listenToStores();
    showGroups();
}

void StoreView::createStoreTabs()
{
    stores_ = add<Stores>({.at = {COLUMN + 34, UNDER_TABS - 2}}, Stores::Options{.gap = 6},
                          [this](const table::StoreInfo* store, int) {
                              auto tab = kit::topTab(text(store->name()));
                              dots_[tab.get()] = kit::dot(*tab);
                              if (!app.role().isOpen(store->function_id()))
                                  showLock(*tab);
                              return tab;
                          });
    stores_->onLook = kit::styleTab;
    stores_->beforeChange = [](auto store) { return isOpenOrExplain(store->function_id()); };
    stores_->onChange = [this](auto store) { openStore(*store); };
}

void StoreView::listenToStores()
{
    for (auto& event : {STORE_QUERY_SUCESS, STORE_REFRESH_SUCESS})
        listen(app.events, event, [this](int64_t store) { // other screens can ask for other stores
            if (store_ && store_->entry() == store)
                createGoods();
        });
    listen(app.events, PLAYER_INFO_CHANGED,
           [this](const FieldValues& before) { // a new VIP level may refresh more often
               if (before.contains(proto::PLAYER_VIP) && store_)
                   model_.StoreQueryReq(store_->entry());
           });
    listen(app.events, RED_POINT_CHANGED, &StoreView::updateDots);
    listen(app.events, STORE_HIGHLIGHT_ITEM, &StoreView::markGoods);
}

void StoreView::left()
{
    if (hasMarkDialog_)
        app.events.dispatch(CLOSE_ITEM_INFO_DIALOG_EVENT); // also closes the dialog for marks
    BaseView::left();
}

/// Called when this screen is to be opened again while it is open: switches to the wanted store, and highlights the
/// wanted items. Returns false if it already shows what is wanted.
bool StoreView::reopened(const std::any& arguments)
{
    auto given = std::any_cast<std::tuple<StoreViewParam>>(&arguments);
    auto wanted = given ? std::get<0>(*given) : StoreViewParam();
    if (!wanted.storeEntry || !store_)
        return false;
    bool isShown = wanted.storeEntry == store_->entry();
    if (isShown && wanted.selectItems.empty())
        return false;
    wanted_ = wanted;
    shown_.clear(); // so that the goods are built anew, and scroll to the wanted items
    int wantedGroup = firstGroup(storeGroups());
    if (isShown)
        createGoods();
    else if (wantedGroup == groups_->chosen())
        showStores(groups_->value()); // another store of the same group
    else
        groups_->choose(wantedGroup);
    return true;
}

// --- groups

void StoreView::showGroups()
{
    constexpr float HEIGHT = 60, GAP = 16, TOP = 22;
    auto groups = storeGroups();
    float height = size.h - 62, content = TOP * 2 + (HEIGHT + GAP) * static_cast<float>(groups.size());
    column_ = add<vz::Node>({.anchor = {0, 0}}, vz::Size{COLUMN, height});
    auto view = column_->add<vz::ScrollView>({.anchor = {0, 0}}, column_->size);
    view->setContentSize({COLUMN, std::max(height, content)});
    groups_ = view->content()->add<Groups>(
        {.at = {8, view->content()->size.h - TOP}}, Groups::Options{.column = true, .gap = GAP},
        [this](const StoreGroup& group, int) {
            auto tab = kit::sideTab(text(group.name), COLUMN - 8,
                                    fmt::format("image/configImage/functionIcon/{}", group.function));
            dots_[tab.get()] = kit::dot(*tab);
            dots_[tab.get()]->position.x -= 14;
            return tab;
        });
    groups_->onLook = kit::styleTab;
    groups_->beforeChange = &StoreView::checkOpen;
    // The tab changes its look at once, and its stores follow on the next frame. A new timer ends the old one, so that
    // only the last tap counts.
    groups_->onChange = [this](const StoreGroup& group) {
        changeTimer_ = nextFrame([this, group] { showStores(group); });
    };
    if (groups.empty())
        return;
    int first = firstGroup(groups);
    groups_->fill(groups, first);
    view->scrollToChild(*groups_->tab(first));
    bool isFirstTabCutOff = view->offset() > TOP;
    if (content > height)
        showArrows(isFirstTabCutOff);
}

/// Whether the store for which this screen was opened is in the group.
bool StoreView::hasWanted(const StoreGroup& group) const
{
    return vz::contains(group.stores, wanted_.storeEntry, [](auto store) { return store->entry(); });
}

/// The group of the wanted store if it is unlocked, else the first unlocked one.
int StoreView::firstGroup(const std::vector<StoreGroup>& groups) const
{
    auto isOpen = [](const StoreGroup& group) {
        return app.role().isOpen(group.function) && (group.function != FUNCTION_GUILD_STORE || app.role().isInGuild());
    };
    auto first = std::ranges::find_if(groups, [&](auto& group) { return isOpen(group) && hasWanted(group); });
    if (first == groups.end())
        first = std::ranges::find_if(groups, isOpen);
    return first == groups.end() ? 0 : static_cast<int>(first - groups.begin());
}

/// For a while, arrows show that the list of groups goes on below, and perhaps above.
void StoreView::showArrows(bool hasGroupsAbove)
{
    constexpr float TO_EDGE = 50, SWING = 20;
    auto holder = column_->add<vz::Node>({.anchor = {0, 0}, .z = 5}, column_->size);
    auto showArrow = [holder](const char* picture, float y, float swing) {
        auto arrow = holder->add<vz::Sprite>({.at = {COLUMN / 2, y}, .scale = .6f}, picture);
        arrow->opacity = 0;
        arrow->run(seq(vz::wait(1), vz::forever(seq(spawn(vz::moveBy({0, swing}, 1), vz::fadeTo(.9f, 1)),
                                                    spawn(vz::moveBy({0, -swing}, 1), vz::fadeTo(.2f, 1))))));
    };
    if (hasGroupsAbove)
        showArrow("ui/arrow_up", column_->size.h - TO_EDGE, SWING);
    showArrow("ui/arrow_down", TO_EDGE, -SWING);
    holder->run(seq(vz::wait(3), vz::fadeOut(2), vz::removeSelf()));
}

/// Returns false when the group is locked, and tells the player why.
bool StoreView::checkOpen(const StoreGroup& group)
{
    if (group.function == FUNCTION_GUILD_STORE && !app.role().isInGuild()) {
        toast(WORD_GUILD_STORE_LOCKED);
        return false;
    }
    return isOpenOrExplain(group.function);
}

// --- stores

/// The place of the wanted store within its group. If that store is locked or in another group, that of the first one.
int StoreView::firstStore(const StoreGroup& group) const
{
    auto wanted = std::ranges::find(group.stores, wanted_.storeEntry, [](auto store) { return store->entry(); });
    bool isOpen = wanted != group.stores.end() && app.role().isOpen((*wanted)->function_id());
    return isOpen ? static_cast<int>(wanted - group.stores.begin()) : 0;
}

/// Shows the tabs of the group's stores, which slide in from above, and opens one of them.
void StoreView::showStores(const StoreGroup& group)
{
    int first = firstStore(group);
    if (hasWanted(group))
        wanted_.storeEntry = 0; // from now on the player chooses
    stores_->fill(group.stores, first);
    stores_->visible = group.stores.size() > 1;
    float y = UNDER_TABS - 2;
    stores_->position.y = y + 200;
    stores_->run(seq(vz::moveTo({stores_->position.x, y}, .3f, vz::Ease::SineIn), vz::call([] {
                         for (int step : {GUIDE_ARENA_STORE, GUIDE_PAGODA_STORE})
                             app.guideModel->check(step);
                     })));
    setGuideSteps(group);
    updateDots();
}

/// The tutorial points at the tabs of two prize stores, those of the arena and of the pagoda.
void StoreView::setGuideSteps(const StoreGroup& group)
{
    for (int i = 0; i < stores_->count(); i++)
        for (auto [store, step] : {std::pair(STORE_JING_JI_CHANG_REWARD_ENTRY, GUIDE_ARENA_STORE),
                                   std::pair(STORE_QUENMARO_REWARD_ENTRY, GUIDE_PAGODA_STORE)})
            if (group.stores[static_cast<size_t>(i)]->entry() == store)
                app.guideModel->setCheckPoint(step, stores_->tab(i), FUNCTION_SHOP);
}

/// Shows gold, diamonds, and the currency of this store. A store that takes gold or diamonds shows energy in the third
/// place. Only the third place has a button to get more.
void StoreView::showMoney(int64_t money)
{
    enum Place : size_t { GOLD, DIAMONDS };
    bool isShownAnyway = money == ITEM_GOLD_ENTRY || money == ITEM_DIAMOND_ENTRY;
    int64_t third = isShownAnyway ? int64_t{ITEM_ENERGY_ENTRY} : money;
    header_->changeResGroup({ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, third});
    for (auto place : {GOLD, DIAMONDS})
        header_->getResWidgetByIndex(place)->setBtnVisible(false);
}

void StoreView::openStore(const table::StoreInfo& store)
{
    store_ = &store;
    showMoney(store.display_res());
    model_.StoreQueryReq(store.entry());
    if (canHaveDot(store.entry())) // the player now sees what the dot told of, so it goes out
        app.events.dispatch(CLOSE_STORE_OUTSIDE_RED_EVENT, store.entry());
}

// --- goods

/// The goods in the order of the server; in the store for awakening, those for the line-up come first.
std::vector<StoreView::Slot> StoreView::sortedGoods() const
{
    std::vector<Slot> slots;
    for (auto& slot : model_.getStoreGoodsDatas())
        if (app.configUtils->getStoreGoodsInfo(slot.goods_entry()))
            slots.push_back(slot);
    auto isForLineUp = [this](const Slot& slot) {
        return store_->entry() == STORE_AWAKEN_ENTRY &&
               StoreModel::isOnlineWeaponItem(app.configUtils->getStoreGoodsInfo(slot.goods_entry())->item());
    };
    std::ranges::stable_sort(slots, {}, [&](auto& slot) { return std::pair(!isForLineUp(slot), slot.goods_idx()); });
    return slots;
}

/// Few goods are spread out, more stand closer. If all fit on the shelf, they are centred.
vz::GridOptions StoreView::layoutFor(size_t goods) const
{
    constexpr size_t FEW = 6;
    constexpr float GAP = 6, CLOSE = 28, FAR = 120, MARGIN = 14;
    auto columns = static_cast<float>(std::max(FEW, goods + 1) / 2); // of two goods each
    float rest = shelf_->size.w - columns * StoreItem::SIZE.w;
    bool doAllFit = rest > columns * GAP + MARGIN;
    float gap = doAllFit ? std::min(rest / (columns + 1), goods <= FEW ? FAR : CLOSE) : GAP;
    float left = doAllFit ? (rest - gap * (columns - 1)) / 2 : MARGIN;
    return {.view = {shelf_->size.w, 462},
            .cell = StoreItem::SIZE,
            .columns = 2, // rows, since the grid scrolls sideways
            .gap = {gap, 10},
            .margin = {.left = left, .right = MARGIN, .top = 6, .bottom = 0},
            .way = vz::ScrollView::Way::Sideways,
            .atOnce = 4}; // goods that appear at once; the others follow, one a frame
}

/// Shows the goods that the server has sent. If they are the same as before, as after a free refresh that has become
/// due, only their state is updated, and they stay under the player's finger.
void StoreView::createGoods()
{
    bar_->show(*store_);
    // Marks are for goods that the player hopes to find after a refresh.
    markButton_->visible = RefreshRule(store_->refresh_rule()).hasButton();
    auto slots = sortedGoods();
    auto before = std::exchange(shown_, slots);
    bool areSame = std::ranges::equal(slots, before, {}, &Slot::goods_entry, &Slot::goods_entry);
    if (goods_ && areSame) {
        goods_->onFilled = nullptr; // it would scroll again
        return goods_->refill(slots);
    }
    if (goods_)
        goods_->remove();
    goods_ = shelf_->add<vz::GridView<Slot>>({.at = {0, FOOTER - 4}, .anchor = {0, 0}}, layoutFor(slots.size()),
                                             [this](const Slot& slot, int index) { return goodsCell(slot, index); });
    goods_->onFilled = [this] { scrollToWanted(); };
    goods_->fill(slots);
}

void StoreView::scrollToWanted()
{
    for (int i = 0; i < goods_->count(); i++)
        if (auto cell = goods_->cell<StoreItem>(i); cell && isWanted(cell->entry()))
            return goods_->scrollToChild(*cell, .2f);
}

vz::Ptr<vz::Node> StoreView::goodsCell(const Slot& slot, int index)
{
    auto cell = vz::make<StoreItem>(*app.configUtils->getStoreGoodsInfo(slot.goods_entry()), slot);
    cell->buyButton()->onClick = [this, buy = cell->buyButton()->onClick] {
        if (!model_.isLoading()) // there may be other goods in the slot by now
            buy();
    };
    if (index == 0 && store_->entry() == STORE_SOUL_ENTRY) {
        constexpr double STANDS_STILL = 1; // seconds, after which the screen has slid in and the list has scrolled
        app.guideModel->setCheckPoint(GUIDE_BUY, cell->buyButton(), FUNCTION_SHOP);
        cell->after(STANDS_STILL, [] { app.guideModel->check(GUIDE_BUY); });
    }
    if (isWanted(cell->entry()))
        cell->highlight(true);
    cell->opacity = 0;
    cell->run(vz::fadeIn(.2f));
    return cell;
}

/// Whether to highlight an item: the player has marked it, or has opened the stores to look for it. Whoever looks for
/// an item of certain kinds sees all items of the same kind highlighted.
bool StoreView::isWanted(int64_t item) const
{
    if (vz::Storage::get().isOn(highlightKey(item)) || vz::contains(wanted_.selectItems, item))
        return true;
    auto certainKinds = app.configUtils->getVariable("HIGHLIGHT_CLASS").numbers();
    auto kindOf = [](int64_t entry) {
        auto row = app.configUtils->getItemInfoByEntry(entry);
        return row ? row->class_() : -1;
    };
    int64_t kind = kindOf(item);
    bool looksForThisKind = vz::contains(wanted_.selectItems, kind, kindOf);
    return looksForThisKind && vz::contains(certainKinds, static_cast<double>(kind));
}

/// Saves that the player has marked an item, or has taken the mark away, and updates the goods.
void StoreView::markGoods(const StoreHighlight& mark)
{
    vz::Storage::get().setItem(highlightKey(mark.entry), mark.status);
    wanted_.selectItems.clear(); // from now on the player's own marks count
    bool areGoodsLoaded = goods_ != nullptr;
    if (!areGoodsLoaded)
        return;
    for (int i = 0; i < goods_->count(); i++)
        if (auto cell = goods_->cell<StoreItem>(i))
            cell->highlight(isWanted(cell->entry()));
}

void StoreView::openMarks()
{
    hasMarkDialog_ = true;
    vz::make<HighlightDialog>(store_->entry())->open(markButton_->onScreen(markButton_->center()));
}

// --- dots

/// Whether a store has something new. Prize stores have two dots, one on their group's tab and one on their own, whose
/// names differ in their `ending`.
static bool hasNews(const table::StoreInfo& store, const std::string& ending)
{
    auto& role = app.role();
    if (store.entry() == STORE_GUILD_HALF_PRICE_ENTRY)
        return role.isInGuild() && role.redDot(FUNCTION_GUILD_STORE) > 0;
    auto prizeStore = std::ranges::find(PRIZE_STORES, store.entry(), &PrizeStore::store);
    return prizeStore != std::end(PRIZE_STORES) && role.redDot(prizeStore->dot + ending) > 0;
}

/// The dots on the tabs of groups, then those on the tabs of stores.
void StoreView::updateDots()
{
    auto groups = storeGroups();
    for (int i = 0; i < groups_->count(); i++)
        dots_[groups_->tab(i)]->visible = std::ranges::any_of(groups[static_cast<size_t>(i)].stores,
                                                              [](auto store) { return hasNews(*store, "_out_side"); });
    if (!store_)
        return;
    auto& inGroup = groups_->value().stores;
    // Until the next frame, a new group's stores can be fewer than the tabs, which are still those of the last group.
    int count = std::min(stores_->count(), static_cast<int>(inGroup.size()));
    for (int i = 0; i < count; i++)
        dots_[stores_->tab(i)]->visible = hasNews(*inGroup[static_cast<size_t>(i)], "");
}

// --- coming and going

/// The groups slide in from above. The tabs of a group's stores do the same in `showStores`.
void StoreView::onFocus()
{
    header_->showEnterAction();
    column_->position.y = size.h;
    column_->run(vz::moveTo({0, 0}, .3f));
    shelf_->position.x = SHELF; // a closed screen, whose goods have slid out, may open again before it is removed
}

double StoreView::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_SHOP);
    return 0; // seconds to wait: when the player leaves, everything has already slid out in `outAction`
}

/// Everything slides out, then the screen closes.
void StoreView::outAction()
{
    column_->run(vz::moveBy({0, size.h}, .15f));
    stores_->run(vz::moveBy({0, 200}, .15f, vz::Ease::SineIn));
    shelf_->run(seq(vz::moveBy({size.w, 0}, .15f, vz::Ease::SineOut), vz::call([this] { pop(); })));
}

}
