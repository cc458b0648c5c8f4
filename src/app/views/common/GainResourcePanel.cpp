#include "app/views/common/GainResourcePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/campaign.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/store.h"
#include "app/manager/soulstones.h"
#include "app/manager/texts.h"
#include "app/models/RoleModel.h"
#include "app/models/campaign/LevelModel.h"
#include "app/models/home/Door.h"
#include "app/views/common/Item.h"
#include "app/views/common/SoulStoneExchangeDialog.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/stores.pb.h"
#include "vz/GridView.h"
#include "vz/ranges.h"

static const vz::Shows<GainResourcePanel> shows{GAIN_RESOURCE_PANEL};

namespace {

enum Text { TEXT_WAYS = 2301, TEXT_GO = 48172, TEXT_MAKE = 990129, TEXT_EXCHANGE = 990522 };

constexpr vz::Size WINDOW{520, 480};
constexpr vz::Size ROW{440, 74};

using Way = const table::AccessConfig*;

/// As the exchange names the stones.
int64_t stonesFor(int64_t soulStone)
{
    int64_t stone = stoneForAll(soulStone);
    return stone == SSR_SOUL_STONE_ENTRY ? FUNCTION_SSR_STONE : stone == UR_SOUL_STONE_ENTRY ? FUNCTION_UR_STONE : 0;
}

std::vector<Way> waysTo(int64_t item)
{
    std::vector<Way> ways;
    auto info = app.configUtils->getItemInfoByEntry(item);
    if (!info)
        return ways;
    for (auto& way : Setting(info->access()).pairs()) {
        if (way.size() < 2)
            continue;
        auto row = app.configUtils->getAccessConfig(way[0], way[1]);
        if (row && Door::has(row->functionid()) && !app.role().isFunctionBlack(row->functionid()))
            ways.push_back(row);
    }
    return ways;
}

/// How many of the missing ones can be made of what the player has.
int64_t makeable(int64_t item, int64_t missing)
{
    auto recipe = app.configUtils->getItemCompose(item);
    if (missing <= 0 || !recipe || recipe->material().empty() || recipe->amount().empty() || recipe->amount(0) <= 0)
        return 0;
    return std::min(missing, app.role().getItemNum(recipe->material(0)) / recipe->amount(0));
}

/// The first store that may have the item among its goods.
int64_t storeWith(int64_t item)
{
    for (auto& store : app.configUtils->getTable<table::StoreInfo>())
        if (store.is_display() && app.role().isOpen(store.function_id()) &&
            std::ranges::any_of(app.configUtils->getStoreInfoByStoreType(store.entry()),
                                [item](auto& goods) { return goods.item() == item && goods.weight() > 0; }))
            return store.entry();
    return 0;
}

}

GainResourcePanel::GainResourcePanel(int64_t item, int64_t needed)
    : LayerDialog(text(TEXT_WAYS), WINDOW), item_(item), needed_(needed)
{}

void GainResourcePanel::build()
{
    LayerDialog::build();
    showItem();
    showWays();
}

void GainResourcePanel::showItem()
{
    auto card = kit::card(*bg, {.at = {WINDOW.w / 2, WINDOW.h - 98}}, {WINDOW.w - 64, 110});
    auto thing = thingOf(item_);
    auto icon = card->add<Item>({.at = {62, 55}}, Item::Data{item_}, 82.f);
    icon->enableInfoDialog(false);
    kit::label(*card, {.at = {118, 74}, .anchor = {0, .5f}}, thing.name,
               style::PAPER.sized(22).colored(style::qualityInk(static_cast<int>(thing.quality))));
    int64_t owned = app.role().getItemNum(item_);
    auto amount = needed_ ? fmt::format("{} / {}", owned, needed_) : std::to_string(owned);
    kit::label(*card, {.at = {118, 40}, .anchor = {0, .5f}}, amount,
               style::PAPER.sized(20).colored(owned < needed_ ? style::SHORT : style::INK_LABEL));
    if (int64_t amount = makeable(item_, needed_ - owned))
        kit::button(
            *card, {.at = {card->size.w - 74, 55}}, text(TEXT_MAKE), kit::ButtonKind::SmallYellow,
            [this, amount] {
                close();
                app.roleModel->inventoryComposeReq(item_, amount);
            },
            110);
    auto info = app.configUtils->getItemInfoByEntry(item_);
    if (info && info->class_() == GHOST_ITEM && SoulStoneExchangeDialog::isPossible(stonesFor(item_)))
        kit::button(
            *card, {.at = {card->size.w - 74, 55}}, text(TEXT_EXCHANGE), kit::ButtonKind::Small,
            [this] {
                close();
                vz::make<SoulStoneExchangeDialog>(item_, needed_, stonesFor(item_))->open();
            },
            110);
}

void GainResourcePanel::showWays()
{
    auto list = bg->add<vz::GridView<Way>>(
        {.at = {(WINDOW.w - ROW.w) / 2, 30}, .anchor = {0, 0}},
        vz::GridOptions{.view = {ROW.w, WINDOW.h - 190}, .cell = ROW, .gap = {0, 6}},
        [this](const Way& way, int) -> vz::Ptr<vz::Node> {
            auto cell = vz::make<vz::Node>(ROW);
            bool isOpen = app.role().isOpen(way->functionid());
            kit::row(*cell, {.at = cell->center()}, ROW, isOpen ? kit::Row::Plain : kit::Row::Done);
            cell->add<vz::Sprite>({.at = {44, ROW.h / 2}},
                                  fmt::format("image/configImage/functionIcon/{}", way->functionid()))
                ->size = {52, 52};
            kit::label(*cell, {.at = {82, 48}, .anchor = {0, .5f}}, text(way->title()), style::PAPER.sized(19))
                ->shrinkTo(220, 12);
            kit::label(*cell, {.at = {82, 24}, .anchor = {0, .5f}}, text(way->content()),
                       style::PAPER.sized(15).colored(style::INK_LABEL))
                ->shrinkTo(220, 11);
            auto go = kit::button(
                *cell, {.at = {ROW.w - 72, ROW.h / 2}}, text(TEXT_GO), kit::ButtonKind::Small,
                [this, way] {
                    if (!app.role().conditionsTest(way->functionid()))
                        return;
                    close();
                    goTo(way->functionid());
                },
                110);
            go->gray = !isOpen;
            return cell;
        });
    list->fill(waysTo(item_));
}

/// The campaign opens at the furthest stage that has the item, the stores at the one that sells it.
void GainResourcePanel::goTo(int64_t function)
{
    constexpr int64_t STORES[] = {FUNCTION_SOUL_SHOP,          FUNCTION_STAR_SHOP, FUNCTION_GEM_SHOP,
                                  FUNCTION_GUILD_STORE,        FUNCTION_BOT_SHOP,  FUNCTION_SPIRIT_SHOP,
                                  FUNCTION_DRAGON_CRYSTAL_SHOP};
    if (vz::contains(STORES, function))
        return app.scene->pushView(STORE_VIEW, {storeWith(item_), {item_}});
    if (function != FUNCTION_GATES && function != FUNCTION_ELITE)
        return void(Door::open(function));
    int64_t kind = function == FUNCTION_ELITE ? LevelModel::Elite : LevelModel::Normal;
    app.scene->pushView(LEVEL_VIEW, {.levelType = kind,
                                     .stage_entry = app.levelModel->stageWith(item_, kind),
                                     .item_entry = item_,
                                     .needCount = std::max<int64_t>(0, needed_ - app.role().getItemNum(item_))});
}
