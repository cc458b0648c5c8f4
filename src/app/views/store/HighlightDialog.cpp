/*
 * Shows the items a store can offer in a grid, where a tap sets or clears a mark. Marks are read
 * from local storage, but a tap only dispatches an event, whose listener has to save the change.
 * The number of marked items is counted once in build and then adjusted with each tap. Closing
 * also goes through an event, which the dialog itself listens to.
 */
#include "app/views/store/HighlightDialog.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/events/store.h"
#include "app/views/common/Item.h"
#include "app/views/common/ItemInfoDialog.h"
#include "app/views/common/MaskLayer.h"
#include "table/items.pb.h"
#include "table/stores.pb.h"
#include "vz/GridView.h"
#include "vz/Stage.h"
#include "vz/Storage.h"

namespace store {

namespace {

enum Text { TEXT_TITLE = 49016, TEXT_COUNT = 49017 };

constexpr vz::Size WINDOW{500, 430};
constexpr vz::Size CELL{104, 128};

/// All items that can appear in the store, those of low quality first. Goods without `weight` never appear.
std::vector<const table::ItemInfo*> offersOf(int64_t store)
{
    // The key does both jobs: it sorts by quality and then by entry, and an item sold as several
    // goods is kept once. Quality and entry 3/20, 1/50, 3/7 and 3/20 again come out as 1/50, 3/7,
    // 3/20.
    std::map<std::pair<int64_t, int64_t>, const table::ItemInfo*> items;
    for (auto& goods : app.configUtils->getStoreInfoByStoreType(store))
        if (auto item = app.configUtils->getItemInfoByEntry(goods.item()); item && goods.weight())
            items[{item->quality(), item->entry()}] = item;
    std::vector<const table::ItemInfo*> sorted;
    for (auto& [order, item] : items)
        sorted.push_back(item);
    return sorted;
}

}

// The key holds no store, so a mark counts in every store that offers the item. Item 1234 gives
// "Store_Highlight_1234". Marks saved under another format would no longer be found.
std::string highlightKey(int64_t item)
{
    return fmt::format("Store_Highlight_{}", item);
}

static bool isMarked(int64_t item)
{
    return vz::Storage::get().isOn(highlightKey(item));
}

HighlightDialog::HighlightDialog(int64_t store) : Node(vz::Stage::get().size), store_(store) {}

void HighlightDialog::build()
{
    add<MaskLayer>({.anchor = {0, 0}}, vz::Color(0, 0, 0, 0))->onClick = [](vz::Vec2) {
        app.events.dispatch(CLOSE_ITEM_INFO_DIALOG_EVENT); // also closes the tips of items
    };
    listen(app.events, CLOSE_ITEM_INFO_DIALOG_EVENT, [this] { remove(); }); // also on leaving the stores

    panel_ = kit::panel(*this, {.at = center()}, WINDOW);
    // Touches between the icons end here and do not reach the mask, which would close the dialog.
    panel_->touchable = true;
    panel_->onTouch = [](const vz::Touch&) { return true; };
    kit::label(*panel_, {.at = {36, WINDOW.h - 42}, .anchor = {0, .5f}}, text(TEXT_TITLE), style::LABEL.sized(21));
    countLabel_ = kit::label(*panel_, {.at = {WINDOW.w - 36, WINDOW.h - 42}, .anchor = {1, .5f}}, "");

    constexpr int COLUMNS = 4;
    auto offers = offersOf(store_);
    // Four cells of 104 with three gaps of 4 take 428 of the 436 available.
    auto list = panel_->add<vz::GridView<const table::ItemInfo*>>(
        {.at = {34, 30}, .anchor = {0, 0}},
        vz::GridOptions{.view = {WINDOW.w - 64, WINDOW.h - 96}, .cell = CELL, .columns = COLUMNS, .gap = {4, 4}},
        [this](const table::ItemInfo* item, int) { return cellOf(*item); });
    list->fill(offers);
    count_ = static_cast<int>(std::ranges::count_if(offers, [](auto item) { return isMarked(item->entry()); }));
    showCount();
}

/// A tap marks the item, or takes the mark away.
vz::Ptr<vz::Node> HighlightDialog::cellOf(const table::ItemInfo& item)
{
    auto cell = vz::make<vz::Node>(CELL);
    auto icon = cell->add<Item>({.at = {CELL.w / 2, 78}}, Item::Data{item.entry()}, 84.f);
    icon->setSelected(isMarked(item.entry()));
    icon->onClick = [this, entry = item.entry()](Item& icon) {
        // Storage is read anew at each tap, so the change dispatched below must be saved before
        // the next one; otherwise the same step would be counted twice.
        bool marks = !isMarked(entry);
        icon.setSelected(marks);
        count_ += marks ? 1 : -1;
        showCount();
        app.events.dispatch(STORE_HIGHLIGHT_ITEM, {entry, marks}); // the store saves it
    };
    kit::label(*cell, {.at = {CELL.w / 2, 20}}, text(item.name()),
               style::LABEL.sized(16).colored(style::quality(static_cast<int>(item.quality()))))
        ->shrinkTo(CELL.w - 4, 10);
    return cell;
}

void HighlightDialog::showCount()
{
    countLabel_->setText(vz::format(text(TEXT_COUNT), count_));
}

// Needs build to have made panel_, and the dialog to be owned by a shared pointer.
void HighlightDialog::open(vz::Vec2 at)
{
    auto half = WINDOW.w / 2 + 8;
    // The panel's top lies 34 below the point, and 8 stay free at the left, right and bottom
    // edges. For y = 600 the centre is at 351; for 400 it would be 151 and is raised to 223. The
    // clamp needs a screen at least 516 wide.
    panel_->position = {std::clamp(at.x, half, size.w - half), std::max(at.y - WINDOW.h / 2 - 34, WINDOW.h / 2 + 8)};
    app.scene->getLayerPop()->attach(std::static_pointer_cast<HighlightDialog>(shared_from_this()));
}

}
