#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/bag.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/bag/BagModel.h"
#include "app/models/home/Door.h"
#include "app/views/bag/ItemAttributePanel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/rightTab.h"
#include "table/items.pb.h"
#include "vz/GridView.h"
#include "vz/Restorable.h"
#include "vz/TabGroup.h"
#include "vz/ranges.h"
#include "vz/runInstead.h"

namespace bag {

namespace {

constexpr int64_t TEXT_EMPTY = 2715;

struct Tab
{
    int64_t tag;
    int64_t title;
};
const std::vector<Tab> TABS{{ITEM_TAG_CONSUMABLES, 2016},    {ITEM_TAG_SOUL_STONE, 2017}, {ITEM_TAG_MATERIAL, 2018},
                            {ITEM_TAG_ARTIFACT, 4007},       {ITEM_TAG_RUNES, 2703},      {ITEM_TAG_FUSHI, 48576},
                            {ITEM_TAG_DRAGON_CRYSTAL, 49001}};

constexpr float TABS_WIDTH = 172;
constexpr float TABS_LEFT = TABS_WIDTH + 18; // from the right edge of the screen

}

/// The player's items, with a tab for each kind, and what can be done with the chosen one.
class BagView : public BaseView, public vz::Restorable
{
public:
    explicit BagView(int64_t tag) : wanted_(tag) {}
    void build() override;
    void left() override;
    void onFocus() override;
    int64_t choice() const override;
    void restore(int64_t place) override;

private:
    using Grid = vz::GridView<BagRecord>;
    using Key = BagRecord::Key;
    /// The list of a tab, created when the tab is first opened.
    struct Page
    {
        Grid* grid = nullptr;
        std::optional<Key> chosen;
    };

    void showFrame();
    void showTabs();
    void openTab(const Tab& tab);
    Grid* createGrid(int64_t tag);
    vz::Ptr<vz::Node> cellOf(int64_t tag, const BagRecord& record);
    void choose(int64_t tag, std::optional<Key> key);
    void setSelected(const Page& page, const Key& key, bool chosen);
    static int placeOf(const Grid& grid, const Key& key);
    static std::optional<int> removeGone(Page& page, const std::vector<BagRecord>& records);
    void refresh();
    void refresh(int64_t tag, Page& page);
    void showChosen();
    void showRewards(const msg::InventoryUseRes& reply);
    void showMade(int64_t item, int64_t amount, int64_t category);
    void outAction();

    int64_t wanted_;
    int64_t tag_ = 0;
    std::shared_ptr<BagModel> model_;
    std::map<int64_t, Page> pages_;
    PublicPanel* header_ = nullptr;
    vz::Node* content_ = nullptr;
    vz::Node* field_ = nullptr;
    ItemAttributePanel* details_ = nullptr;
    float icon_ = 0; // width of the icons
    vz::TabGroup<Tab>* tabs_ = nullptr;
};

static const vz::RegisterScreen<BagView> registration{BAG_VIEW};
static const Door door{FUNCTION_BAG, BAG_VIEW};

void BagView::build()
{
    app.BagModel = model_ = std::make_shared<BagModel>();
    listen(model_->events, BAG_DATA_CHANGE, [this] { refresh(); });
    listen(model_->events, INVENTORY_USERES, &BagView::showRewards);
    listen(app.events, INVENTORY_COMPOSE_RES,
           [this](const msg::InventoryComposeRes& made) { showMade(made.item(), made.amount(), TYPE_ITEM); });
    listen(app.events, DRAGON_CRYSTAL_COMPOSE_RES,
           [this](const CrystalMade& made) { showMade(made.item, made.amount, TYPE_DRAGON_CRYSTAL); });

    listen(app.events, BAG_SHOW_TAB, [this](int64_t tag) {
        tabs_->choose(static_cast<int>(std::ranges::find(TABS, tag, &Tab::tag) - TABS.begin()));
    });

    showBg("ui/bg_bag");
    header_ = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(WORD_BAG),
                             .resType = {ITEM_DIAMOND_ENTRY, ITEM_GOLD_ENTRY, ITEM_VITALITY_ENTRY, ITEM_ENERGY_ENTRY},
                             .backCall = [this] { outAction(); }}));
    showFrame();
    showTabs();
}

/// Ends the model together with the screen. If a new bag screen has opened meanwhile, `app.BagModel` is that screen's,
/// and stays.
void BagView::left()
{
    if (app.BagModel == model_)
        app.BagModel.reset();
    BaseView::left();
}

void BagView::showFrame()
{
    content_ = add<vz::Node>({.anchor = {0, 0}}, vz::Size{size.w - TABS_WIDTH - 14, size.h});
    kit::panel(*content_, {.at = {14, 15}, .anchor = {0, 0}}, {content_->size.w - 14, 548});
    field_ = kit::field(*content_, {.at = {378, 36}, .anchor = {0, 0}}, {content_->size.w - 396, 504});
    details_ = add<ItemAttributePanel>({.at = {40, 39}, .anchor = {0, 0}, .z = 1});
}

// --- tabs

void BagView::showTabs()
{
    tabs_ = add<vz::TabGroup<Tab>>(
        {.at = {size.w - TABS_LEFT, 552}, .z = 2}, vz::TabGroup<Tab>::Options{.column = true, .gap = 16},
        [this](const Tab& tab, int index) {
            auto made = rightTab(text(tab.title), TABS_WIDTH - 4);
            if (index == 0) { // only consumables can have a dot
                auto dot = kit::dot(*made);
                dot->visible = app.roleModel->getBagRedStatus();
                listen(app.events, BAG_RED_POINT_EVENT, [dot](bool shows) { dot->visible = shows; });
            }
            return made;
        });
    tabs_->onLook = kit::styleTab;
    tabs_->beforeChange = [this](const Tab& tab) {
        bool hasItems = !model_->getItemsByTag(tab.tag).empty();
        if (!hasItems)
            toast(TEXT_EMPTY);
        return hasItems;
    };
    tabs_->onChange = [this](const Tab& tab) { openTab(tab); };
    auto first = std::ranges::find(TABS, wanted_, &Tab::tag);
    bool isThere = first != TABS.end() && !model_->getItemsByTag(wanted_).empty();
    tabs_->fill(TABS, isThere ? static_cast<int>(first - TABS.begin()) : 0);
}

/// Creates a tab's list, in the middle of the field. The icons may be a little smaller than LARGEST, so that one more
/// column fits.
BagView::Grid* BagView::createGrid(int64_t tag)
{
    constexpr float LARGEST = 116, GAP = 16, EDGE = 12;
    constexpr int IN_SIGHT = 16; // so many icons are created at once, the others one a frame
    float room = field_->size.w - 2 * EDGE + GAP;
    int columns = static_cast<int>(std::round(room / (LARGEST + GAP)));
    icon_ = std::min(LARGEST, room / static_cast<float>(columns) - GAP);
    float side = (field_->size.w + GAP - static_cast<float>(columns) * (icon_ + GAP)) / 2;
    return field_->add<Grid>({.at = {0, 5}, .anchor = {0, 0}},
                             vz::GridOptions{.view = {field_->size.w, field_->size.h - 10},
                                             .cell = {icon_, icon_},
                                             .columns = columns,
                                             .gap = {GAP, GAP},
                                             .margin = {.left = side, .right = side, .top = 12, .bottom = 12},
                                             .atOnce = IN_SIGHT},
                             [this, tag](const BagRecord& record, int) { return cellOf(tag, record); });
}

void BagView::openTab(const Tab& tab)
{
    tag_ = tab.tag;
    auto& page = pages_[tag_];
    if (!page.grid) {
        page.grid = createGrid(tag_);
        auto& records = model_->getItemsByTag(tag_);
        if (!records.empty())
            page.chosen = records.front().key();
        page.grid->fill(records);
    }
    for (auto& [tag, each] : pages_)
        each.grid->visible = tag == tag_;
    showChosen();
}

// --- cells

vz::Ptr<vz::Node> BagView::cellOf(int64_t tag, const BagRecord& record)
{
    std::optional<int64_t> num; // none on a single artifact or rune
    if ((!record.artifact && !record.rune) || record.num > 1)
        num = record.num;
    // The tab of dragon crystals has only their pieces, which are items. Finished crystals aren't in the bag.
    auto category = record.artifact ? TYPE_ARTIFACT : TYPE_ITEM;
    auto cell = vz::make<Item>(Item::Data{record.entry, num, category}, icon_);
    if (record.artifact && record.artifact->record.level())
        kit::label(*cell, {.at = {icon_ - 12, 20}, .anchor = {1, .5f}, .z = 3},
                   fmt::format("+{}", record.artifact->record.level()), style::LABEL.sized(21));
    cell->onClick = [this, tag, key = record.key()](Item&) { choose(tag, key); };
    if (pages_[tag].chosen == record.key())
        cell->setSelected(true);
    return cell;
}

/// -1 if it isn't in the list.
int BagView::placeOf(const Grid& grid, const Key& key)
{
    for (int i = 0; i < grid.count(); i++)
        if (grid.record(i).key() == key)
            return i;
    return -1;
}

/// The chosen item's place in the open tab; -1 if none is chosen.
int64_t BagView::choice() const
{
    auto page = pages_.find(tag_);
    return page != pages_.end() && page->second.chosen ? placeOf(*page->second.grid, *page->second.chosen) : -1;
}

/// Chooses the item at the same place as before. Is only called if one was chosen.
void BagView::restore(int64_t place)
{
    if (auto& grid = *pages_[tag_].grid; place < grid.count())
        choose(tag_, grid.record(static_cast<int>(place)).key());
}

void BagView::setSelected(const Page& page, const Key& key, bool chosen)
{
    if (auto cell = page.grid->cell<Item>(placeOf(*page.grid, key)))
        cell->setSelected(chosen);
}

void BagView::choose(int64_t tag, std::optional<Key> key)
{
    auto& page = pages_[tag];
    if (page.chosen)
        setSelected(page, *page.chosen, false);
    page.chosen = key;
    if (key)
        setSelected(page, *key, true);
    if (tag == tag_)
        showChosen();
}

void BagView::showChosen()
{
    auto& records = model_->getItemsByTag(tag_);
    auto& key = pages_[tag_].chosen;
    auto record = key ? std::ranges::find(records, *key, &BagRecord::key) : records.end();
    record == records.end() ? details_->hide() : details_->show(*record);
}

// --- changes

void BagView::refresh()
{
    for (auto& [tag, page] : pages_)
        refresh(tag, page);
    showChosen();
}

/// Removes the cells of items that the player no longer has. Returns the place of the chosen one if it is among them.
std::optional<int> BagView::removeGone(Page& page, const std::vector<BagRecord>& records)
{
    std::optional<int> gap;
    for (int i = page.grid->count() - 1; i >= 0; i--) {
        auto key = page.grid->record(i).key();
        if (vz::contains(records, key, &BagRecord::key))
            continue;
        if (page.chosen == key)
            gap = i;
        page.grid->removeAt(i);
    }
    if (gap)
        page.chosen.reset();
    return gap;
}

/// Updates a tab's list. Only cells that were added, removed or changed are created again; all others stay.
void BagView::refresh(int64_t tag, Page& page)
{
    auto& grid = *page.grid;
    auto& records = model_->getItemsByTag(tag);
    auto gap = removeGone(page, records);
    for (int i = 0; i < static_cast<int>(records.size()); i++) {
        auto& record = records[static_cast<size_t>(i)];
        int place = placeOf(grid, record.key());
        if (place >= 0) {
            if (!record.looksLike(grid.record(place)))
                grid.refresh(place, record);
            continue;
        }
        grid.insert(record, i);
        if (i == 0) // a new first item shows its details at once, as the first one does when the tab opens
            choose(tag, record.key());
    }
    if (gap && !page.chosen && !records.empty()) // the item that has moved into the gap is chosen
        choose(tag, records[std::min(static_cast<size_t>(*gap), records.size() - 1)].key());
}

/// Shows what a used item has brought. Only items of these classes bring something.
void BagView::showRewards(const msg::InventoryUseRes& reply)
{
    auto item = app.roleModel->getItemInfoByEntry(reply.entry());
    int64_t kind = item && item->info ? item->info->class_() : 0;
    if (vz::contains(BAG_VIEW_REWARDS_CLASS, kind))
        RewardsPanel::show(prizesOf(reply));
}

void BagView::showMade(int64_t item, int64_t amount, int64_t category)
{
    msg::ClientPrizeEntry made;
    made.set_refer(item);
    made.set_amount(amount);
    made.set_category(category);
    RewardsPanel::show({made});
}

// --- coming and going

void BagView::onFocus()
{
    header_->showEnterAction();
    auto slideIn = [](vz::Node& node, float from, float to, float seconds, vz::Ease ease) {
        node.position.x = from;
        runInstead(node, vz::moveTo({to, node.position.y}, seconds, ease));
    };
    slideIn(*details_, -ItemAttributePanel::SIZE.w, 40, .3f, vz::Ease::BackOut);
    slideIn(*content_, size.w, 0, .3f, vz::Ease::BackOut);
    slideIn(*tabs_, size.w, size.w - TABS_LEFT, .18f, vz::Ease::SineOut);
}

/// Everything slides out, then the screen closes.
void BagView::outAction()
{
    runInstead(*content_, vz::moveBy({size.w, 0}, .15f, vz::Ease::BackIn));
    runInstead(*tabs_, vz::moveBy({TABS_LEFT, 0}, .15f));
    runInstead(*details_, seq(vz::moveBy({-400, 0}, .15f, vz::Ease::BackIn), vz::call([this] { pop(); })));
}

}
