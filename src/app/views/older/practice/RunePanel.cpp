#include "app/views/older/practice/RunePanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/models/RoleModel.h"
#include "app/rules/practice.h"
#include "app/views/common/requestNowAndAfterReconnect.h"
#include "app/views/heroes/ChoiceDialog.h"
#include "app/views/older/practice/runes.h"
#include "vz/at.h"

namespace practice {

namespace {

enum Text : int64_t {
    TEXT_CHANGE = 992005,
    TEXT_TAKE_OFF = 992006,
    TEXT_REDRAW = 992007,
    TEXT_MASTERY = 992010,
    TEXT_POWER = 992011,
    TEXT_DIAMONDS = 992012,
    TEXT_NONE = 992013,
    TEXT_NEEDED = 992014,
    TEXT_BLANK = 992015,
    TEXT_LOCKED = 992016,
};

/// The item that belongs to a place.
int64_t runeItemAt(int place)
{
    auto rune = app.configUtils->rows<table::RuneInfo>("position", place).first();
    return rune ? rune->item() : 0;
}

}

std::string wordsOf(const AttributeBonuses& bonuses, std::string_view between)
{
    std::string words;
    for (auto [kind, value] : bonuses)
        words.append(words.empty() ? "" : between).append(heroes::bonusText(kind, value));
    return words;
}

void RunePanel::build()
{
    GrowthPanel::build();
    requestNowAndAfterReconnect(*this, [this] { model.queryRuneAbility(hero().entry()); });
}

void RunePanel::show()
{
    showPlaces();
    showMasteriesAndPower();
    auto rune = model.getRune(hero().entry(), place_);
    if (!rune) {
        kit::label(*card, {.at = {CARD.w / 2, 100}}, text(TEXT_BLANK), style::PAPER.sized(20));
        showAction(text(WORD_SET_IN), ALWAYS, [this] { chooseRune(); });
        return;
    }
    showAttributes(*rune);
    bool isUndecided = model.getRedrawnRune(rune->id()); // redrawn, but neither kept nor dropped yet
    isUndecided ? showDecision(*rune) : showRedrawing(*rune);
}

void RunePanel::showPlaces()
{
    constexpr float ICON = 58, STEP = 66;
    for (int place = 0; place < RUNE_PLACES; place++) {
        auto icon = card->add<Item>({.at = {44 + STEP * static_cast<float>(place), CARD.h - 42}, .anchor = {.5f, .5f}},
                                    Item::Data{runeItemAt(place)}, ICON);
        icon->gray = !model.getRune(hero().entry(), place);
        icon->setSelected(place == place_);
        icon->onClick = [this, place](Item&) {
            place_ = place;
            locks_ = 0;
            nextFrame([this] { refresh(); }); // it rebuilds this icon
        };
    }
}

void RunePanel::showMasteriesAndPower()
{
    kit::button(
        *card, {.at = {CARD.w - 50, CARD.h - 42}}, text(TEXT_MASTERY), kit::ButtonKind::Small,
        [this] { openMasteryList(); }, 80);
    kit::label(*card, {.at = {CARD.w - 20, 22}, .anchor = {1, .5f}},
               text(TEXT_POWER, {model.getRuneAbility(hero().entry())}), style::PAPER.colored(style::COST));
}

static std::string attributeText(const msg::RuneRecord& rune, int attribute)
{
    return heroes::bonusText(rune.attr_class(attribute), static_cast<double>(vz::at(rune.attr_value(), attribute)));
}

static void showStars(vz::Node& card, vz::Vec2 at, int64_t count)
{
    constexpr int NO_EMPTY_STARS = 0;
    kit::stars(card, {.at = at}, static_cast<int>(count), NO_EMPTY_STARS, 14);
}

/// A locked attribute stays as it is when the rune is redrawn.
void RunePanel::setLocked(int attribute, bool locked)
{
    int64_t bit = int64_t{1} << attribute;
    locks_ = locked ? locks_ | bit : locks_ & ~bit;
    nextFrame([this] { refresh(); }); // it rebuilds the box that was tapped
}

/// Lists the rune's attributes. Each can be locked before the rune is redrawn; afterwards the new ones stand beside the
/// old ones.
void RunePanel::showAttributes(const msg::RuneRecord& rune)
{
    auto redrawn = model.getRedrawnRune(rune.id());
    float y = CARD.h - 92;
    for (int i = 0; i < rune.attr_class_size(); i++, y -= 32) {
        int64_t stars = vz::at(rune.star(), i);
        auto lock = kit::check(*card, {.at = {22, y}}, attributeText(rune, i), isLocked(i),
                               [this, i](bool on) { setLocked(i, on); });
        lock->touchable = !redrawn;
        showStars(*card, {236, y}, stars);
        if (redrawn && i < redrawn->attr_class_size())
            showRedrawn(*redrawn, i, stars, y);
    }
    if (!redrawn)
        kit::label(*card, {.at = {300, CARD.h - 92}, .anchor = {0, .5f}}, text(TEXT_LOCKED),
                   style::PAPER.sized(15).colored(style::INK_LABEL));
}

/// A redrawn attribute beside the old one, green if it has more stars.
void RunePanel::showRedrawn(const msg::RuneRecord& redrawn, int attribute, int64_t oldStars, float y)
{
    int64_t stars = vz::at(redrawn.star(), attribute);
    kit::label(*card, {.at = {300, y}, .anchor = {0, .5f}}, attributeText(redrawn, attribute),
               style::PAPER.colored(stars > oldStars ? style::GAIN : style::COST));
    showStars(*card, {464, y}, stars);
}

void RunePanel::showDecision(const msg::RuneRecord& rune)
{
    int64_t id = rune.id();
    showAction(
        text(WORD_KEEP_OLD), ALWAYS, [this, id] { model.runeRefreshConfirmReq(id, /*ok=*/false); }, SIZE.w * .26f,
        kit::ButtonKind::Blue);
    showAction(
        text(WORD_KEEP_NEW), ALWAYS, [this, id] { model.runeRefreshConfirmReq(id, /*ok=*/true); }, SIZE.w * .74f);
}

/// Three buttons: take the rune off, change it for another one, or redraw its attributes.
void RunePanel::showRedrawing(const msg::RuneRecord& rune)
{
    constexpr float WIDTH = 156;
    constexpr int64_t ALL_LOCKED = (1 << RUNE_ATTRIBUTES) - 1;
    kit::check(
        *card, {.at = {CARD.w - 130, -46}}, text(TEXT_DIAMONDS), paysDiamonds_,
        [this](bool on) {
            paysDiamonds_ = on;
            nextFrame([this] { refresh(); }); // it rebuilds this box
        },
        style::LABEL);
    auto [item, amount] = redrawingPrice(locks_, paysDiamonds_);
    bool canPay = showCosts({{item, amount}});
    bool canRedraw = canPay && locks_ != ALL_LOCKED; // at least one attribute has to change
    showAction(
        text(TEXT_TAKE_OFF), ALWAYS, [this] { model.runeUnsetReq(hero().entry(), place_); }, SIZE.w * .17f,
        kit::ButtonKind::Blue, WIDTH);
    showAction(
        text(TEXT_CHANGE), ALWAYS, [this] { chooseRune(); }, SIZE.w * .5f, kit::ButtonKind::Blue, WIDTH);
    showAction(
        text(TEXT_REDRAW), canRedraw, [this, id = rune.id()] { model.runeRefreshReq(id, locks_, paysDiamonds_); },
        SIZE.w * .83f, kit::ButtonKind::Yellow, WIDTH);
}

/// The runes of a kind that no hero wears, the best first.
static std::vector<const msg::RuneRecord*> spareRunes(int64_t item)
{
    std::vector<const msg::RuneRecord*> spare;
    for (auto& [id, rune] : app.roleModel->getRunes())
        if (!rune.hero_entry() && rune.item_entry() == item)
            spare.push_back(&rune);
    std::ranges::sort(spare, std::greater(), [](auto rune) { return starsOf(*rune); });
    return spare;
}

/// A rune that can be set in, as a row of the dialog.
static heroes::ChoiceDialog::Row rowOf(int64_t item, const std::string& words, std::function<void()> setIn)
{
    auto info = displayInfo(item);
    return {.icon = vz::make<Item>(Item::Data{item}, 64.f),
            .name = info.name,
            .quality = static_cast<int>(info.quality),
            .words = words,
            .action = text(WORD_SET_IN),
            .act = std::move(setIn)};
}

/// Offers the spare runes for the chosen place, the best first. At the end comes a blank one if the player has any: its
/// attributes are drawn when it is set in.
void RunePanel::chooseRune()
{
    auto list = [this, entry = hero().entry(), place = place_] {
        constexpr int64_t BLANK = 0; // instead of an id: the server first makes a rune from the item
        int64_t item = runeItemAt(place);
        auto setIn = [this, item, entry, place](int64_t id) { model.runeSetReq(id, item, entry, place); };
        std::vector<heroes::ChoiceDialog::Row> rows;
        for (auto rune : spareRunes(item))
            rows.push_back(rowOf(item, wordsOf(bonusesOf(*rune), "  "), [setIn, id = rune->id()] { setIn(id); }));
        if (app.roleModel->getItemNum(item) > 0)
            rows.push_back(rowOf(item, text(TEXT_BLANK), [setIn] { setIn(BLANK); }));
        return rows;
    };
    vz::make<heroes::ChoiceDialog>(text(WORD_RUNES), list, text(TEXT_NONE))->open();
}

static std::vector<const msg::RuneRecord*> wornRunes(const SlayersModel& model, int64_t hero)
{
    std::vector<const msg::RuneRecord*> worn;
    for (int place = 0; place < RUNE_PLACES; place++)
        if (auto rune = model.getRune(hero, place))
            worn.push_back(rune);
    return worn;
}

/// Lists the levels of rune mastery. Each gives bonuses once enough attributes on the hero's runes have enough stars.
void RunePanel::openMasteryList()
{
    int64_t anyRune = runeItemAt(0); // its icon stands for runes in general
    auto list = [this, anyRune, entry = hero().entry()] {
        std::vector<heroes::ChoiceDialog::Row> rows;
        for (auto& step : runeMasteries(wornRunes(model, entry)))
            rows.push_back({.icon = vz::make<Item>(Item::Data{anyRune}, 64.f),
                            .name = fmt::format("{}　{}/{}", text(TEXT_NEEDED, {step.needed, step.stars}), step.count,
                                                step.needed),
                            .words = wordsOf(step.bonuses, "  "),
                            .isGray = !step.isReached()});
        return rows;
    };
    vz::make<heroes::ChoiceDialog>(text(TEXT_MASTERY), list)->open();
}

}
