#include "app/views/heroes/panels.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/Sockets.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/screens.h"
#include "app/manager/texts.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/common/BuyDialog.h"
#include "message/hero.pb.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"
#include "table/player.pb.h"
#include "table/spells.pb.h"
#include "vz/Text.h"

namespace heroes {

using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_POWER = 0,
    TEXT_STRENGTHEN = 9,
    TEXT_LEVEL = 10,
    TEXT_EVOLVE = 4001,
    TEXT_LEVEL_UP = 4002,
    TEXT_STAR_UP = 4004,
    TEXT_MOST = 4056,
};

void send(const google::protobuf::Message& request)
{
    app.sockets->send(SOCKET_GAME, request, app.roleModel->life());
}

std::string attributeName(int64_t id)
{
    auto row = app.configUtils->getAttributeInfoById(id);
    return row ? text(row->total_lang()) : "";
}

template<class Row>
std::vector<std::pair<int64_t, int64_t>> costsOf(const Row& row)
{
    std::vector<std::pair<int64_t, int64_t>> costs;
    for (int i = 0; i < std::min(row.item_size(), row.amount_size()); i++)
        costs.emplace_back(row.item(i), row.amount(i));
    costs.emplace_back(ITEM_GOLD_ENTRY, row.gold());
    return costs;
}

}

// --- level

void HeroUpgradePanel::show()
{
    showAttributes();
    showPotions();
}

void HeroUpgradePanel::showAttributes()
{
    auto whole = [this](int64_t id) { return fmt::format("{:.0f}", hero_.getAttrValueByAttrId(static_cast<int>(id))); };
    showValue(0, text(TEXT_LEVEL), std::to_string(hero_.level()));
    showValue(1, text(TEXT_POWER), std::to_string(hero_.ability()));
    int place = 2;
    for (int id : HeroModel::ATTR_IDS)
        if (place < 6 && hero_.getAttrValueByAttrId(id) >= 1)
            showValue(place++, attributeName(id), whole(id));
    auto spell = app.configUtils->getSpellInfoByEntry(hero_.getSpell(1));
    if (!spell)
        return;
    kit::label(*card, {.at = {24, 80}, .anchor = {0, .5f}}, text(spell->name()),
               {.size = 20, .color = style::COST, .face = vz::Face::Serif});
    kit::label(*card, {.at = {24, 62}, .anchor = {0, 1}}, spellText(*spell, spell->effect_des(), hero_.level()),
               style::PAPER.sized(16).wrapped(510));
}

void HeroUpgradePanel::showPotions()
{
    constexpr float STEP = 92;
    auto level = app.configUtils->getHeroLevelUpByLevel(hero_.level());
    auto needed = static_cast<float>(level ? std::max<int64_t>(1, level->exp()) : 1);
    auto bar = kit::bar(*this, {.at = {SIZE.w / 2, 194}}, kit::Bar::Experience, {520, 20});
    bar->setPercent(100 * static_cast<float>(hero_.record.xp()) / needed);
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{} / {:.0f}", hero_.record.xp(), needed),
               style::LABEL.sized(15));

    std::vector<const table::ItemInfo*> potions;
    for (auto& item : app.configUtils->getTable<table::ItemInfo>())
        if (item.class_() == EXP_ITEM && item.exp() > 0)
            potions.push_back(&item);
    std::ranges::sort(potions, {}, [](auto item) { return item->exp(); });
    float x = SIZE.w / 2 - STEP * static_cast<float>(potions.size() - 1) / 2;
    int64_t smallest = 0;
    for (auto potion : potions) {
        int64_t owned = app.roleModel->getItemNum(potion->entry());
        auto icon = add<Item>({.at = {x, 132}, .anchor = {.5f, .5f}}, Item::Data{potion->entry(), owned}, 78.f);
        icon->gray = owned == 0;
        icon->onClick = [this, entry = potion->entry()](Item&) { drink(entry, 1); };
        if (owned > 0 && !smallest)
            smallest = potion->entry();
        x += STEP;
    }
    auto player = app.configUtils->getPlayerInfo(app.roleModel->getRoleLevel());
    bool canRise = player && hero_.level() < player->hero_max_level();
    auto button = showAction(text(TEXT_LEVEL_UP), canRise && smallest, [this, smallest] { drink(smallest, 1000); });
    if (hero_.calLevelUp())
        kit::dot(*button);
    if (app.guideModel)
        app.guideModel->setCheckPoint(10190, button, FUNCTION_HERO);
}

/// As many as the next level takes, or one.
void HeroUpgradePanel::drink(int64_t item, int64_t most)
{
    auto potion = app.configUtils->getItemInfoByEntry(item);
    int64_t owned = item ? app.roleModel->getItemNum(item) : 0;
    if (!potion || owned == 0) {
        if (potion && potion->price() > 0)
            vz::make<BuyGoodsDialog>(
                BuyGoodsDialog::Options{.good = {item},
                                        .price = {ITEM_GOLD_ENTRY, static_cast<double>(potion->price())},
                                        .max_num = 99,
                                        .callBack =
                                            [item](int64_t amount) {
                                                msg::BuyExpPotionReq request;
                                                request.set_item(item);
                                                request.set_amount(amount);
                                                send(request);
                                            }})
                ->open();
        else
            app.scene->openPanel(GAIN_RESOURCE_PANEL, item, 0);
        return;
    }
    auto level = app.configUtils->getHeroLevelUpByLevel(hero_.level());
    int64_t missing = level ? std::max<int64_t>(1, level->exp() - hero_.record.xp()) : 1;
    int64_t needed = (missing + potion->exp() - 1) / potion->exp();
    hero_.levelUp(item, std::min({most, owned, needed}));
}

// --- grade

void HeroEvolutionNew::show()
{
    auto now = app.configUtils->getHeroUpgradeInfo(hero_.qualityInfo().sub_entry(), hero_.grade());
    auto next = app.configUtils->getHeroUpgradeInfo(hero_.qualityInfo().sub_entry(), hero_.grade() + 1);
    showTitle(next ? fmt::format("+{}  →  +{}", hero_.grade(), hero_.grade() + 1) : fmt::format("+{}", hero_.grade()));
    if (!now || !next) {
        kit::label(*card, {.at = card->center()}, text(TEXT_MOST), style::PAPER.sized(20));
        return;
    }
    // What the grade itself brings, at the hero's level.
    auto classes = app.configUtils->getHeroGrowthClass();
    int place = 2;
    for (int i = 0; i < std::min(now->attr_base_size(), next->attr_base_size()) && place < 6; i++) {
        auto valueOf = [&](auto& row) {
            return row.attr_base(i) +
                   (i < row.attr_grow_size() ? row.attr_grow(i) * static_cast<double>(hero_.level()) : 0);
        };
        double gain = valueOf(*next) - valueOf(*now);
        int64_t id =
            i < static_cast<int>(classes.size()) ? static_cast<int64_t>(classes[static_cast<size_t>(i)]) / 1000 : 0;
        if (gain > 0 && id)
            showValue(place++, attributeName(id),
                      fmt::format("{:.0f}", hero_.getAttrValueByAttrId(static_cast<int>(id))),
                      fmt::format("+{:.0f}", gain));
    }
    bool isEnough = showCosts(costsOf(*now));
    bool isGrown = hero_.level() >= now->require_level();
    constexpr int64_t TEXT_NEEDS = 10;
    if (!isGrown)
        kit::label(*card, {.at = {CARD.w / 2, 26}}, fmt::format("{} {}", text(TEXT_NEEDS), now->require_level()),
                   style::PAPER.sized(18).colored(style::SHORT));
    auto button = showAction(text(TEXT_EVOLVE), isEnough && isGrown, [this] { hero_.evolution(); });
    if (isEnough && isGrown)
        kit::dot(*button);
}

// --- stars

void HeroStarUpPanel::show()
{
    constexpr float STEP = 104;
    auto step = app.configUtils->getHeroStarInfo(hero_.star(), hero_.starLevel());
    showTitle(text(TEXT_STAR_UP));
    kit::stars(*card, {.at = {CARD.w / 2, CARD.h - 76}}, static_cast<int>(hero_.star()), 6, 30);
    auto steps = app.configUtils->getTable<table::HeroStarInfo>();
    if (!step || step->entry() == std::ranges::max(steps, {}, &table::HeroStarInfo::entry).entry()) {
        kit::label(*card, {.at = card->center()}, text(TEXT_MOST), style::PAPER.sized(20));
        return;
    }
    float x = CARD.w / 2 - STEP * 1.5f;
    bool isLaid = true, canLay = false;
    for (int place = 1; place <= step->star_item_size(); place++, x += STEP) {
        int64_t item = step->star_item(place - 1);
        if (!item)
            continue;
        auto icon = card->add<Item>({.at = {x, 84}, .anchor = {.5f, .5f}}, Item::Data{item}, 84.f);
        bool isThere = hero_.getStarItem(place) == item;
        isLaid &= isThere;
        if (isThere)
            continue;
        icon->showNeed(1);
        icon->gray = !icon->isEnough();
        canLay |= icon->isEnough();
        icon->onClick = [this, place, item](Item& tapped) {
            tapped.isEnough() ? lay(place, false) : app.scene->openPanel(GAIN_RESOURCE_PANEL, item, 1);
        };
    }
    bool isEnough = showCosts({{ITEM_STAR_STONE_ENTRY, step->star_stone()},
                               {hero_.entry(), step->soul_stone()},
                               {ITEM_GOLD_ENTRY, step->gold()}});
    if (!isLaid) {
        constexpr int64_t TEXT_LAY_ALL = 990003;
        auto button = showAction(text(TEXT_LAY_ALL), canLay, [this] { lay(1, true); });
        if (canLay)
            kit::dot(*button);
        return;
    }
    auto button = showAction(text(TEXT_STAR_UP), isEnough, [this] { hero_.upStar(); });
    if (isEnough)
        kit::dot(*button);
}

void HeroStarUpPanel::lay(int place, bool all)
{
    msg::HeroActiveStarItemReq request;
    request.set_hero_entry(hero_.entry());
    request.set_index(place - 1);
    request.set_onekey(all);
    send(request);
}

// --- equipment

void HeroEquipPanel::showPieces()
{
    constexpr float STEP = 118;
    float x = CARD.w / 2 - STEP * 1.5f;
    for (int position = 0; position < 4; position++, x += STEP) {
        auto equip = hero_.getEquip(position);
        auto row = equip ? app.configUtils->getEquipInfoByEntry(equip->entry()) : nullptr;
        if (!row)
            continue;
        constexpr int64_t CODES_A_QUALITY = 10;
        auto icon =
            card->add<vz::Button>({.at = {x, CARD.h - 60}}, vz::Button::Options{.picture = "", .size = {92, 92}});
        kit::framed(*icon->face(), fmt::format("image/configImage/itemIcon/{}", row->icon()),
                    std::clamp<int64_t>(equip->quality() / CODES_A_QUALITY, 1, 6));
        kit::label(*icon->face(), {.at = {84, 16}, .anchor = {1, .5f}, .z = 5}, fmt::format("+{}", equip->level()),
                   style::LABEL.sized(18));
        if (position == position_)
            kit::glow(*icon, icon->size);
        icon->onClick = [this, position] {
            position_ = position;
            after(0, [this] { HeroEquipPanel::build(); });
        };
    }
}

void HeroEquipPanel::show()
{
    constexpr int64_t ONE_KEY = 5, TEXT_ALL = 990001, TEXT_QUALITY = 990002;
    showPieces();
    auto equip = hero_.getEquip(position_);
    auto row = equip ? app.configUtils->getEquipInfoByEntry(equip->entry()) : nullptr;
    if (!row)
        return;
    kit::label(*card, {.at = {CARD.w / 2, 130}}, text(row->name()),
               {.size = 22, .color = style::COST, .face = vz::Face::Serif});
    if (auto step = app.configUtils->getEquipQualityConfig(equip->position(), equip->quality()))
        for (int i = 0; i < std::min({step->attr_class_size(), step->attr_base_size(), 2}); i++) {
            if (!step->attr_class(i))
                continue;
            double grow = i < step->attr_grow_size() ? step->attr_grow(i) : 0;
            auto text = fmt::format("{}  {:.0f}", attributeName(step->attr_class(i) / 1000),
                                    step->attr_base(i) + grow * static_cast<double>(equip->level()));
            kit::label(*card, {.at = {CARD.w * (i ? .72f : .28f), 92}}, text, style::PAPER.sized(19));
            kit::label(*card, {.at = {CARD.w * (i ? .72f : .28f), 64}}, fmt::format("+{:.0f}", grow),
                       style::PAPER.sized(17).colored(style::GAIN));
        }
    std::vector<std::pair<int64_t, int64_t>> costs;
    auto cost = app.configUtils->getEquipLevelUpCost(equip->position(), equip->level() + 1);
    if (cost)
        costs.emplace_back(ITEM_GOLD_ENTRY, cost->cost_value());
    bool isEnough = showCosts(costs) && cost;
    auto strengthen = [this, entry = hero_.entry()](int64_t levels) {
        app.roleModel->heroEquipUpLevelReq(entry, position_, levels);
    };
    showAction(
        text(TEXT_STRENGTHEN), isEnough, [strengthen] { strengthen(1); }, 90, kit::ButtonKind::Blue);
    showAction(text(TEXT_ALL), isEnough, [strengthen] { strengthen(ONE_KEY); });
    auto quality = showAction(
        text(TEXT_QUALITY), true,
        [this, entry = hero_.entry()] { app.roleModel->HeroEquipUpqualityReq(entry, position_); }, SIZE.w - 90,
        kit::ButtonKind::Blue);
    if (hero_.getHeroEquipRedPot(HERO_EQUIP_QUALITY_RED_POT, position_ + 1))
        kit::dot(*quality);
}

}
