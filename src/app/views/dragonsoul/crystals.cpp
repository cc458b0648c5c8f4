#include "app/views/dragonsoul/crystals.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/views/common/GainResourcePanel.h"
#include "app/views/common/QuantityPicker.h"
#include "app/views/common/SpellTips.h"
#include "app/views/common/gear.h"
#include "app/views/common/stripe.h"
#include "app/views/recruit/CrystalPanel.h"
#include "table/dragonsoul.pb.h"
#include "table/items.pb.h"
#include "table/spells.pb.h"
#include "vz/GridView.h"
#include "vz/Text.h"

namespace dragonsoul {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_CHOOSE = 990509,
    TEXT_LEVEL_UP = 996043,
    TEXT_STAR_UP = 996044,
    TEXT_LEVEL = 996103,
    TEXT_FEED,
    TEXT_NEEDS_PLAYER,
    TEXT_NEEDS_CRYSTAL,
    TEXT_HIGHEST,
    TEXT_ALL_STARS,
    TEXT_PUT,
    TEXT_PICK,
};

constexpr Size WINDOW{336, 510}, CARD{296, 392};
constexpr float LEFT = 16, WIDTH = CARD.w - 2 * LEFT;
constexpr vz::Color UNLOCKED{0xc83a2a};
const AttributeBonuses NO_GAIN;

std::string amountText(int64_t kind, double value)
{
    auto shown = DragonSoulModel::getShowStr(kind, value);
    return shown.value + shown.unit;
}

/// How many stars a crystal can get.
int starsOf(int64_t crystal)
{
    return static_cast<int>(app.configUtils->getDragonCrystalTotalStars(crystal));
}

/// The star that unlocks a skill; null if none does.
const table::DragonCrystalStarUp* unlockingStar(int64_t crystal, int slot)
{
    for (auto& star : app.configUtils->getDragonCrystalStarUpInfo(crystal))
        if (slot < star.skill_size() && star.skill(slot))
            return &star;
    return nullptr;
}

/// Lines such as "攻擊 2,262 +15": the present value and the gain. Returns the y below the last one.
float showAttributes(vz::Node& on, const AttributeBonuses& now, const AttributeBonuses& next, float top)
{
    constexpr float HEIGHT = 24, PITCH = 27;
    for (auto& [kind, value] : now) {
        auto after = next.find(kind);
        double more = after == next.end() ? 0 : after->second - value;
        if (value == 0 && more <= 0)
            continue;
        auto row = stripe(on, {.at = {LEFT, top}, .anchor = {0, 1}}, {WIDTH, HEIGHT});
        kit::label(*row, {.at = {12, HEIGHT / 2}, .anchor = {0, .5f}}, DragonSoulModel::getShowStr(kind, 0).name,
                   style::PAPER.sized(17).colored(style::INK_LABEL));
        auto gain =
            kit::label(*row, {.at = {WIDTH - 10, HEIGHT / 2}, .anchor = {1, .5f}},
                       more > 0 ? "+" + amountText(kind, more) : "", style::PAPER.sized(16).colored(style::GAIN));
        kit::label(*row, {.at = {WIDTH - 10 - (more > 0 ? gain->size.w + 10 : 0), HEIGHT / 2}, .anchor = {1, .5f}},
                   amountText(kind, value), style::PAPER.sized(18));
        top -= PITCH;
    }
    return top;
}

}

// --- what the panels of one crystal share

CrystalCard::CrystalCard(DragonSoulModel& model) : Node(WINDOW), model(model) {}

void CrystalCard::updateUI(const msg::DragonCrystalRecord& record)
{
    crystal = record;
    removeChildren();
    card = kit::card(*this, {.at = {168, 294}}, CARD);
    auto info = displayInfo(crystal.entry(), TYPE_DRAGON_CRYSTAL);
    card->add<Item>({.at = {62, 330}}, Item::Data{.entry = crystal.entry(), .category = TYPE_DRAGON_CRYSTAL}, 88.f);
    kit::label(
        *card, {.at = {118, 352}, .anchor = {0, .5f}}, info.name,
        vz::TextStyle{.size = 25, .color = style::qualityInk(static_cast<int>(info.quality)), .face = vz::Face::Serif})
        ->shrinkTo(164);
    kit::label(*card, {.at = {118, 326}, .anchor = {0, .5f}}, text(TEXT_LEVEL, {crystal.level()}),
               style::PAPER.colored(style::INK_LABEL));
    kit::stars(*card, {.at = {118, 302}, .anchor = {0, .5f}}, static_cast<int>(crystal.star_level()),
               starsOf(crystal.entry()), 19);
}

// --- attributes and skills

void DragonCrystalInfoCell::updateUI(const msg::DragonCrystalRecord& record)
{
    CrystalCard::updateUI(record);
    float top = showAttributes(*card, bonusesOf(crystal), NO_GAIN, 278) - 4;
    constexpr int SKILLS = 3;
    for (int slot = 0; slot < SKILLS; slot++)
        showSkill(slot, top - 47 * static_cast<float>(slot));
}

/// Shows one of the crystal's skills, as strong as it is now; or in grey, with the star that unlocks it.
void DragonCrystalInfoCell::showSkill(int slot, float top)
{
    auto now = app.configUtils->getDragonCrystalStarUpInfoByEntry(crystal.entry(), crystal.star_level());
    auto unlocking = unlockingStar(crystal.entry(), slot);
    if (!now || !unlocking)
        return;
    bool isOpen = slot < now->skill_size() && now->skill(slot);
    auto& star = isOpen ? *now : *unlocking; // the star whose row describes the skill
    auto spell = app.configUtils->getSpellInfoByEntry(star.skill(slot));
    if (!spell)
        return;
    auto icon = card->add<SpellItem>({.at = {LEFT + 21, top - 21}, .anchor = {.5f, .5f}}, *spell, 42.f);
    icon->gray = !isOpen;
    icon->onClick = [id = spell->entry(), slot] { vz::make<NPCSpellTips>(id, slot + 1)->open(); };
    kit::label(*card, {.at = {70, top - 10}, .anchor = {0, .5f}},
               text(spell->name()) + (isOpen ? "" : "  " + text(WORD_OPENS_AT_STARS, {unlocking->star_level()})),
               style::PAPER.sized(17).colored(isOpen ? UNLOCKED : style::INK_LABEL));
    if (slot < star.skill_desc__size())
        kit::label(*card, {.at = {70, top - 31}, .anchor = {0, .5f}}, text(star.skill_desc_(slot)),
                   style::PAPER.sized(15))
            ->shrinkTo(CARD.w - 82, 11);
}

// --- levels

/// Shows what the crystal can be fed with. If it can't get another level now, shows why: it has the highest one, or the
/// player's own level is too low.
void DragonCrystalUpgradePanel::updateUI(const msg::DragonCrystalRecord& record)
{
    CrystalCard::updateUI(record);
    materialIcons_.clear();
    picker_ = nullptr;
    forecast_ = card->add<Node>({.anchor = {0, 0}}, CARD);
    bool canGrow = experienceRoom(crystal, app.roleModel->getRoleLevel()) > 0;
    if (canGrow)
        return showMaterials();
    preview(/*amount=*/0);
    auto next = app.configUtils->getDragonCrystalLevelUpInfoByEntry(crystal.entry(), crystal.level() + 1);
    kit::label(*this, {.at = {168, 56}},
               next ? text(TEXT_NEEDS_PLAYER, {next->required_player_level()}) : text(TEXT_HIGHEST),
               style::LABEL.sized(20).colored(next ? style::NOT_ENOUGH_DARK : vz::Color(0xffe98a)));
}

/// The items that a crystal can be fed with. Those with the most experience come first, because the others are also
/// needed for stars.
static std::vector<const table::ItemInfo*> crystalFood()
{
    std::vector<const table::ItemInfo*> food;
    for (auto& item : app.configUtils->getItemInfoByClass(DRAGON_EXP_ITEM))
        food.push_back(&item);
    std::ranges::sort(food, std::greater(), &table::ItemInfo::exp);
    return food;
}

void DragonCrystalUpgradePanel::showMaterials()
{
    auto all = crystalFood();
    float x = CARD.w / 2 - 40 * static_cast<float>(all.size() - 1);
    for (auto item : all) {
        auto material =
            card->add<Item>({.at = {x, 102}},
                            Item::Data{.entry = item->entry(), .num = app.roleModel->getItemNum(item->entry())}, 62.f);
        material->onClick = [this](Item& material) { chooseMaterial(material.data().entry); };
        materialIcons_.push_back(material);
        x += 80;
    }
    // `chooseMaterial` sets how many the player can give at most.
    picker_ = card->add<QuantityPicker>({.at = {CARD.w / 2, 42}, .anchor = {.5f, .5f}}, /*most=*/0, CARD.w - 20);
    picker_->onChange = [this](int64_t amount) { preview(amount); };
    if (!all.empty())
        chooseMaterial(suggestedMaterial(all));
    kit::button(
        *this, {.at = {168, 52}}, text(TEXT_LEVEL_UP), kit::ButtonKind::Yellow,
        [this] {
            if (int64_t amount = picker_->quantity())
                model.levelUpCall(chosenMaterial_, amount, crystal.position(), crystal.id());
            else // the player has none: says where to get some
                vz::make<GainResourcePanel>(chosenMaterial_, amountToMaximum())->open();
        },
        180);
}

/// The last chosen item, also when it is used up: who taps on shall not feed what he needs for stars. At the beginning
/// the first one that the player has, or else the first of all.
int64_t DragonCrystalUpgradePanel::suggestedMaterial(const std::vector<const table::ItemInfo*>& food) const
{
    if (chosenMaterial_)
        return chosenMaterial_;
    for (auto item : food)
        if (app.roleModel->getItemNum(item->entry()) > 0)
            return item->entry();
    return food.front()->entry();
}

/// How many of the chosen items the crystal can take before it has the highest level that is open now.
int64_t DragonCrystalUpgradePanel::amountToMaximum() const
{
    auto item = app.configUtils->getItemInfoByEntry(chosenMaterial_);
    int64_t each = item ? std::max<int64_t>(1, item->exp()) : 1;
    return (experienceRoom(crystal, app.roleModel->getRoleLevel()) + each - 1) / each; // rounded up
}

/// Suggests the amount needed for the next level.
void DragonCrystalUpgradePanel::chooseMaterial(int64_t entry)
{
    chosenMaterial_ = entry;
    for (auto material : materialIcons_)
        material->setSelected(material->data().entry == entry);
    auto item = app.configUtils->getItemInfoByEntry(entry);
    auto level = app.configUtils->getDragonCrystalLevelUpInfoByEntry(crystal.entry(), crystal.level());
    int64_t most = std::min(app.roleModel->getItemNum(entry), amountToMaximum());
    picker_->setMaxQuantity(most);
    if (item && level && most)
        picker_->choose(std::min(most, (level->need_exp() - crystal.level_exp() + item->exp() - 1) / item->exp()));
    preview(picker_->quantity());
}

void DragonCrystalUpgradePanel::preview(int64_t amount)
{
    forecast_->removeChildren();
    auto fed = crystal;
    if (auto item = app.configUtils->getItemInfoByEntry(chosenMaterial_))
        addExperience(fed, amount * item->exp());
    auto bar = kit::bar(*forecast_, {.at = {CARD.w / 2, 268}}, kit::Bar::Experience, {WIDTH, 24});
    auto row = app.configUtils->getDragonCrystalLevelUpInfoByEntry(fed.entry(), fed.level());
    int64_t needed = row ? row->need_exp() : 0;
    bar->setPercent(needed ? 100 * static_cast<float>(fed.level_exp()) / static_cast<float>(needed) : 100);
    auto experience = fmt::format("{}/{}", fed.level_exp(), needed);
    kit::label(*bar, {.at = bar->center(), .z = 3},
               fed.level() > crystal.level() ? fmt::format("{}  {}", text(TEXT_LEVEL, {fed.level()}), experience)
                                             : experience,
               style::LABEL.sized(15));
    showAttributes(*forecast_, bonusesOf(crystal), bonusesOf(fed), 248);
}

// --- stars

/// Whether the crystal has been fed enough for the next star, which then has a price in other items.
static bool isBarFull(const msg::DragonCrystalRecord& crystal, const table::DragonCrystalStarUp& star)
{
    return crystal.star_exp() >= star.exp();
}

/// Draws the panel anew when the player has got or used an item of the price that it shows. Other items don't count:
/// drawing replaces the button, so a tap that has begun on it would be lost.
void DragonCrystalStarPanel::build()
{
    CrystalCard::build();
    listen(app.events, ITEM_INFO_CHANGED, [this](const ItemChange& change) {
        auto star = app.configUtils->getDragonCrystalStarUpInfoByEntry(crystal.entry(), crystal.star_level());
        if (!visible || !star)
            return;
        auto hasChanged = [&](int64_t item) { return change.amounts.contains(item); };
        bool hasPriceChanged = isBarFull(crystal, *star) ? std::ranges::any_of(star->star_up_item_id(), hasChanged)
                                                         : hasChanged(star->level_up_item_id());
        if (hasPriceChanged)
            updateUI(crystal);
    });
}

/// For each star, the player first feeds the crystal until the bar is full. Then he pays for the star with other items.
void DragonCrystalStarPanel::updateUI(const msg::DragonCrystalRecord& record)
{
    CrystalCard::updateUI(record);
    auto& tables = *app.configUtils;
    auto star = tables.getDragonCrystalStarUpInfoByEntry(crystal.entry(), crystal.star_level());
    auto raised = crystal;
    raised.set_star_level(crystal.star_level() + 1);
    auto next = tables.getDragonCrystalStarUpInfoByEntry(crystal.entry(), raised.star_level());
    auto bar = kit::bar(*card, {.at = {CARD.w / 2, 268}}, kit::Bar::Experience, {WIDTH, 24});
    if (!star || !next) { // it has all its stars
        bar->setPercent(100);
        showAttributes(*card, bonusesOf(crystal), NO_GAIN, 248);
        kit::label(*this, {.at = {168, 56}}, text(TEXT_ALL_STARS), style::LABEL.sized(20).colored(vz::Color(0xffe98a)));
        return;
    }
    bar->setPercent(100 * static_cast<float>(crystal.star_exp()) /
                    static_cast<float>(std::max<int64_t>(1, star->exp())));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{}/{}", crystal.star_exp(), star->exp()),
               style::LABEL.sized(15));
    showAttributes(*card, bonusesOf(crystal), bonusesOf(raised), 248);
    if (!isBarFull(crystal, *star))
        return showUpgradeCost(*star);
    // A row holds the price of the next star, but the level for its own.
    showStarUp(*star, next->required_level());
}

/// The button feeds the crystal as often as the player's food suffices. Above it is the price of all these feedings.
void DragonCrystalStarPanel::showUpgradeCost(const table::DragonCrystalStarUp& star)
{
    int64_t item = star.level_up_item_id();
    // Without enough food for a single time, the price of one is shown.
    int64_t times = std::max<int64_t>(1, starFeedings(crystal, app.role().getItemNum(item)));
    int64_t needed = times * star.level_up_item_num();
    auto dust = card->add<Item>({.at = {CARD.w / 2, 84}}, Item::Data{.entry = item, .num = 0}, 80.f);
    dust->showNeed(needed);
    dust->onClick = [item, needed](Item&) { vz::make<GainResourcePanel>(item, needed)->open(); };
    kit::button(
        *this, {.at = {168, 52}}, text(TEXT_FEED), kit::ButtonKind::Yellow,
        [this, dust, item, needed] {
            if (dust->isEnough()) // the same request raises the star once the bar is full
                model.dragonCrystalStarUpCall(crystal.position(), crystal.id());
            else
                vz::make<GainResourcePanel>(item, needed)->open();
        },
        180);
}

/// Shows the items that the next star costs, and the button to get it; or the level that the crystal needs first.
void DragonCrystalStarPanel::showStarUp(const table::DragonCrystalStarUp& star, int64_t requiredLevel)
{
    int count = std::min(star.star_up_item_id_size(), star.star_up_item_num_size());
    float x = CARD.w / 2 - 43 * static_cast<float>(count - 1);
    bool canPay = true;
    for (int i = 0; i < count; i++) {
        int64_t item = star.star_up_item_id(i), needed = star.star_up_item_num(i);
        auto price = card->add<Item>({.at = {x, 84}}, Item::Data{.entry = item, .num = 0}, 76.f);
        price->showNeed(needed);
        price->onClick = [item, needed](Item&) { vz::make<GainResourcePanel>(item, needed)->open(); };
        canPay &= price->isEnough();
        x += 86;
    }
    if (requiredLevel > crystal.level()) {
        kit::label(*this, {.at = {168, 56}}, text(TEXT_NEEDS_CRYSTAL, {requiredLevel}),
                   style::LABEL.sized(20).colored(style::NOT_ENOUGH_DARK));
        return;
    }
    kit::button(
        *this, {.at = {168, 52}}, text(TEXT_STAR_UP), kit::ButtonKind::Yellow,
        [this] { model.dragonCrystalStarUpCall(crystal.position(), crystal.id()); }, 180)
        ->setEnabled(canPay);
}

// --- all that there are

DragonCrystalIndex::DragonCrystalIndex() : Node(WINDOW) {}

void DragonCrystalIndex::build()
{
    constexpr int COLUMNS = 3;
    auto card = kit::card(*this, {.at = {168, 264}}, {CARD.w, 452});
    int place = 0;
    for (auto& row : app.configUtils->getDragonCrystalInfo()) {
        if (row.opid() != "0")
            continue; // only sold in some countries' versions
        auto column = static_cast<float>(place % COLUMNS), line = static_cast<float>(place / COLUMNS);
        bool isOwned = std::ranges::any_of(app.roleModel->getDragonCrystals(),
                                           [&](auto& each) { return each.second.entry() == row.entry(); });
        Vec2 at{54 + 94 * column, 406 - 86 * line};
        auto item =
            card->add<Item>({.at = at}, Item::Data{.entry = row.entry(), .category = TYPE_DRAGON_CRYSTAL}, 66.f);
        item->gray = !isOwned;
        item->onClick = [](Item& item) { vz::make<recruit::CrystalPanel>(item.data().entry)->open(); };
        kit::label(*card, {.at = at - Vec2{0, 42}}, text(row.name()), style::PAPER.sized(16));
        place++;
    }
}

// --- the bag

DragonCrystalBag::DragonCrystalBag(int64_t hole, Mode mode)
    : LayerDialog(text(TEXT_CHOOSE), {700, 480}), hole_(hole), mode_(mode)
{}

/// The spare crystals, the best first.
std::vector<msg::DragonCrystalRecord> DragonCrystalBag::unequipped()
{
    std::vector<msg::DragonCrystalRecord> crystals;
    for (auto& [id, crystal] : app.roleModel->getDragonCrystals())
        if (!crystal.position())
            crystals.push_back(crystal);
    auto rank = [](const msg::DragonCrystalRecord& crystal) {
        return std::tuple(displayInfo(crystal.entry(), TYPE_DRAGON_CRYSTAL).quality, crystal.star_level(),
                          crystal.level(), crystal.id());
    };
    std::ranges::sort(crystals, std::greater(), rank);
    return crystals;
}

void DragonCrystalBag::build()
{
    LayerDialog::build();
    auto paper = kit::card(*bg, {.at = {350, 220}}, {640, 380});
    auto list = paper->add<vz::GridView<msg::DragonCrystalRecord>>(
        {.at = {10, 10}, .anchor = {0, 0}},
        vz::GridOptions{.view = {620, 360}, .cell = {304, 104}, .columns = 2, .gap = {8, 8}},
        [this](auto& crystal, int) { return cellOf(crystal); });
    list->fill(unequipped());
}

vz::Ptr<vz::Node> DragonCrystalBag::cellOf(const msg::DragonCrystalRecord& crystal)
{
    auto cell = vz::make<vz::NinePatch>("ui/row_list_plain", Size{304, 104});
    auto info = displayInfo(crystal.entry(), TYPE_DRAGON_CRYSTAL);
    cell->add<Item>({.at = {52, 52}}, Item::Data{.entry = crystal.entry(), .category = TYPE_DRAGON_CRYSTAL}, 76.f);
    kit::label(*cell, {.at = {100, 82}, .anchor = {0, .5f}}, info.name,
               style::PAPER.sized(19).colored(style::qualityInk(static_cast<int>(info.quality))))
        ->shrinkTo(110);
    kit::label(*cell, {.at = {100, 54}, .anchor = {0, .5f}}, text(TEXT_LEVEL, {crystal.level()}),
               style::PAPER.sized(16).colored(style::INK_LABEL));
    kit::stars(*cell, {.at = {100, 28}, .anchor = {0, .5f}}, static_cast<int>(crystal.star_level()),
               starsOf(crystal.entry()), 15);
    constexpr int64_t TITLES[] = {TEXT_PUT, WORD_REPLACE, TEXT_PICK};
    kit::button(
        *cell, {.at = {252, 66}}, text(TITLES[mode_]), kit::ButtonKind::Small, [this, id = crystal.id()] { pick(id); },
        84);
    return cell;
}

/// Puts the crystal into the slot; or, on the screen for dismantling, only chooses it.
void DragonCrystalBag::pick(int64_t crystal)
{
    // The dragon's screen closes this bag when the server has put the crystal into the slot.
    if (mode_ == Put)
        return app.dragonSoulModel->dragonCrystalSetCall(hole_, crystal);
    if (mode_ == Replace)
        return app.dragonSoulModel->dragonCrystalReplaceCall(hole_, crystal);
    DragonSoulModel::dragonCrystalDestroyChoose(crystal);
    close();
}

}
