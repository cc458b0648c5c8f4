#include "app/views/common/GainResourcePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/campaign.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/campaign/LevelModel.h"
#include "app/models/home/Door.h"
#include "app/rules/carnival.h"
#include "app/rules/composing.h"
#include "app/rules/soulstones.h"
#include "app/views/common/Item.h"
#include "app/views/common/SoulStoneExchangeDialog.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/stores.pb.h"
#include "vz/GridView.h"
#include "vz/Text.h"
#include "vz/ranges.h"

static const vz::RegisterScreen<GainResourcePanel> registration{GAIN_RESOURCE_PANEL};

namespace {

enum Text : int64_t { TEXT_EXCHANGE = 990522, TEXT_FURTHER_ON = 990530 };

constexpr vz::Size WINDOW{520, 480};
constexpr vz::Size ROW{440, 74};

using Way = const table::AccessConfig*;

/// The `function` that `SoulStoneExchangeDialog` takes for these stones.
int64_t exchangeFunctionFor(int64_t soulStone)
{
    int64_t stone = universalStoneFor(soulStone);
    return stone == SSR_SOUL_STONE_ENTRY ? FUNCTION_SSR_STONE : stone == UR_SOUL_STONE_ENTRY ? FUNCTION_UR_STONE : 0;
}

/// Whether this way leads to the carnival of the player's first days, and that has ended.
bool isOver(const table::AccessConfig& way)
{
    int64_t day = app.role().getRoleCreatedDays();
    return way.functionid() == FUNCTION_CARNIVAL && !carnivalOf(*app.configUtils, day).hasDay(day);
}

/// The ways to get an item. Its row lists them in `access`, each as the two keys of a row of `AccessConfig`.
std::vector<Way> waysTo(int64_t item)
{
    std::vector<Way> ways;
    auto info = app.configUtils->getItemInfoByEntry(item);
    if (!info)
        return ways;
    for (auto& way : Setting(info->access()).pairs()) {
        bool hasBothKeys = way.size() >= 2;
        auto row = hasBothKeys ? app.configUtils->row<table::AccessConfig>(way[0], way[1]) : nullptr;
        if (!row)
            continue;
        bool isInGame = Door::has(row->functionid()), isHidden = app.role().isFunctionBlack(row->functionid());
        if (isInGame && !isHidden && !isOver(*row))
            ways.push_back(row);
    }
    return ways;
}

int64_t stageKindOf(int64_t function)
{
    if (function == FUNCTION_GATES)
        return LevelModel::Normal;
    return function == FUNCTION_ELITE ? int64_t{LevelModel::Elite} : 0;
}

/// The stage that drops the item, when the player hasn't reached it yet, as text.
std::string stageToReach(int64_t item, const table::AccessConfig& way)
{
    int64_t kind = stageKindOf(way.functionid());
    if (!kind || app.levelModel->reachedStageWith(item, kind))
        return "";
    auto stage = app.levelModel->firstStageWith(item, kind);
    return stage ? text(TEXT_FURTHER_ON, {stage->title()}) : "";
}

/// How many of the missing ones can be made of what the player has.
int64_t craftableAmount(int64_t item, int64_t missing)
{
    auto recipe = app.configUtils->getItemCompose(item);
    if (missing <= 0 || !recipe)
        return 0;
    auto material = materialOf(*recipe);
    return std::min(missing, material.makes(app.role().getItemNum(material.item)));
}

/// Whether this way leads to a store, including those of modes.
bool isStore(const table::AccessConfig& way)
{
    constexpr int64_t STORES[] = {FUNCTION_SOUL_SHOP,   FUNCTION_STAR_SHOP, FUNCTION_GEM_SHOP,
                                  FUNCTION_GUILD_STORE, FUNCTION_BOT_SHOP,  FUNCTION_DRAGON_CRYSTAL_SHOP};
    constexpr int64_t HAVE_ONE[] = {FUNCTION_ARENA,   FUNCTION_EXPLORE_PALACE, FUNCTION_TOP_FIGHT, FUNCTION_TOWER,
                                    FUNCTION_HALVANE, FUNCTION_PAGODA,         FUNCTION_DUNGEON};
    constexpr int64_t ITS_STORE = 1;
    return vz::contains(STORES, way.functionid()) ||
           (vz::contains(HAVE_ONE, way.functionid()) && !way.arg().empty() && way.arg(0) == ITS_STORE);
}

/// A store that can have the item: the function's own if possible, else the first.
int64_t storeWith(int64_t item, int64_t function)
{
    if (function == FUNCTION_GEM_SHOP || function == FUNCTION_BOT_SHOP)
        function = FUNCTION_BOT; // both lead to its store
    int64_t first = 0;
    auto canSellIt = [item](const table::StoreInfo& store) {
        return std::ranges::any_of(app.configUtils->getStoreInfoByStoreType(store.entry()),
                                   [item](auto& goods) { return goods.item() == item && goods.weight() > 0; });
    };
    for (auto& store : app.configUtils->getTable<table::StoreInfo>()) {
        bool isShown = store.is_display() && app.role().isOpen(store.function_id());
        if (!isShown || !canSellIt(store))
            continue;
        if (store.function_id() == function)
            return store.entry();
        first = first ? first : store.entry();
    }
    return first;
}

/// The item, or if no store has it, what it is made of.
int64_t itemForSale(int64_t item, int64_t function)
{
    auto recipe = storeWith(item, function) ? nullptr : app.configUtils->getItemCompose(item);
    return recipe ? itemForSale(materialOf(*recipe).item, function) : item;
}

/// Whether the player can go this way now. If not, tells him why. `stageAhead` names the stage that he has to reach.
bool canGo(const table::AccessConfig& way, const std::string& stageAhead)
{
    if (!app.role().conditionsTest(way.functionid())) // this tells him what is missing
        return false;
    if (!stageAhead.empty()) {
        toast(stageAhead);
        return false;
    }
    if (way.functionid() == FUNCTION_GUILD_STORE && !app.role().isInGuild()) {
        toast(WORD_GUILD_STORE_LOCKED);
        return false;
    }
    return true;
}

}

/// A way to get the item. The button calls `go`, or says what is still locked.
static vz::Ptr<vz::Node> rowOf(int64_t item, const table::AccessConfig& way, std::function<void()> go)
{
    auto cell = vz::make<vz::Node>(ROW);
    auto stageAhead = stageToReach(item, way);
    bool isOpen = app.role().isOpen(way.functionid()) && stageAhead.empty();
    constexpr auto GREY = kit::Row::Done;
    kit::row(*cell, {.at = cell->center()}, ROW, isOpen ? kit::Row::Plain : GREY);
    cell->add<vz::Sprite>({.at = {44, ROW.h / 2}}, fmt::format("image/configImage/functionIcon/{}", way.functionid()))
        ->size = {52, 52};
    kit::label(*cell, {.at = {82, 48}, .anchor = {0, .5f}}, text(way.title()), style::PAPER.sized(19))
        ->shrinkTo(220, 12);
    kit::label(*cell, {.at = {82, 24}, .anchor = {0, .5f}}, stageAhead.empty() ? text(way.content()) : stageAhead,
               style::PAPER.sized(15).colored(style::INK_LABEL))
        ->shrinkTo(220, 11);
    auto button = kit::button(
        *cell, {.at = {ROW.w - 72, ROW.h / 2}}, text(WORD_GO), kit::ButtonKind::Small,
        [&way, stageAhead, go = std::move(go)] {
            if (canGo(way, stageAhead))
                go();
        },
        110);
    button->gray = !isOpen;
    return cell;
}

GainResourcePanel::GainResourcePanel(int64_t item, int64_t needed)
    : LayerDialog(text(WORD_WAYS_TO_GET), WINDOW), item_(item), needed_(needed)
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
    auto shown = displayInfo(item_);
    auto icon = card->add<Item>({.at = {62, 55}}, Item::Data{item_}, 82.f);
    icon->enableInfoDialog(false);
    kit::label(*card, {.at = {118, 74}, .anchor = {0, .5f}}, shown.name,
               style::PAPER.sized(22).colored(style::qualityInk(static_cast<int>(shown.quality))));
    int64_t owned = app.role().getItemNum(item_);
    auto amount = vz::numberSwitch(static_cast<double>(owned));
    if (needed_)
        amount += " / " + vz::numberSwitch(static_cast<double>(needed_));
    kit::label(*card, {.at = {118, 40}, .anchor = {0, .5f}}, amount,
               style::PAPER.sized(20).colored(owned < needed_ ? style::NOT_ENOUGH : style::INK_LABEL));
    if (int64_t craftable = craftableAmount(item_, needed_ - owned)) {
        kit::button(
            *card, {.at = {card->size.w - 74, 68}}, text(WORD_MAKE), kit::ButtonKind::SmallYellow,
            [this, craftable] {
                close();
                app.roleModel->inventoryComposeReq(item_, craftable);
            },
            110);
        auto material = materialOf(*app.configUtils->getItemCompose(item_));
        kit::price(*card, {.at = {card->size.w - 74, 26}}, displayInfo(material.item).picture,
                   std::to_string(craftable * material.amount), style::PAPER.sized(20));
    }
    auto info = app.configUtils->getItemInfoByEntry(item_);
    bool isSoulStone = info && info->class_() == GHOST_ITEM; // these can't be crafted, only exchanged
    if (isSoulStone && SoulStoneExchangeDialog::isPossible(exchangeFunctionFor(item_)))
        kit::button(
            *card, {.at = {card->size.w - 74, 55}}, text(TEXT_EXCHANGE), kit::ButtonKind::Small,
            [this] {
                close();
                vz::make<SoulStoneExchangeDialog>(item_, needed_, exchangeFunctionFor(item_))->open();
            },
            110);
}

void GainResourcePanel::showWays()
{
    auto makeRow = [this](const Way& way, int) {
        auto go = [this, way] {
            close();
            goTo(*way);
        };
        return rowOf(item_, *way, go);
    };
    auto list = bg->add<vz::GridView<Way>>({.at = {(WINDOW.w - ROW.w) / 2, 30}, .anchor = {0, 0}},
                                           vz::GridOptions{.view = {ROW.w, WINDOW.h - 190}, .cell = ROW, .gap = {0, 6}},
                                           makeRow);
    list->fill(waysTo(item_));
}

/// Opens the campaign at the best stage for the item, and the stores at the one that sells it.
void GainResourcePanel::goTo(const table::AccessConfig& way)
{
    int64_t function = way.functionid();
    if (isStore(way)) {
        int64_t goods = itemForSale(item_, function);
        return app.scene->pushView(STORE_VIEW, {storeWith(goods, function), {goods}});
    }
    int64_t kind = stageKindOf(function);
    if (!kind)
        return void(Door::open(function));
    app.scene->pushView(LEVEL_VIEW, {.levelType = kind,
                                     .stage_entry = app.levelModel->reachedStageWith(item_, kind),
                                     .item_entry = item_,
                                     .needCount = std::max<int64_t>(0, needed_ - app.role().getItemNum(item_))});
}
