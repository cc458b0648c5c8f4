#include "app/views/older/practice/RunePanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/models/RoleModel.h"
#include "app/rules/practice.h"
#include "app/views/common/requestAfterEachLogin.h"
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
    requestAfterEachLogin(*this, [this] { model.queryRuneAbility(hero().entry()); });
}

void RunePanel::show()
{
    showPlaces();
    auto rune = model.getRune(hero().entry(), place_);
    if (!rune) {
        kit::label(*card, {.at = {CARD.w / 2, 100}}, text(TEXT_BLANK), style::PAPER.sized(20));
        showAction(text(WORD_SET_IN), ALWAYS, [this] { chooseRune(); });
        return;
    }
    showAttributes(*rune);
    model.getRedrawnRune(rune->id()) ? showDecision(*rune) : showRedrawing(*rune);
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
    kit::button(
        *card, {.at = {CARD.w - 50, CARD.h - 42}}, text(TEXT_MASTERY), kit::ButtonKind::Small,
        [this] { openMasteryList(); }, 80);
    kit::label(*card, {.at = {CARD.w - 20, 22}, .anchor = {1, .5f}},
               text(TEXT_POWER, {model.getRuneAbility(hero().entry())}), style::PAPER.colored(style::COST));
}

/// Each attribute can be locked before the rune is redrawn. Afterwards the new ones stand beside the old ones.
void RunePanel::showAttributes(const msg::RuneRecord& rune)
{
    auto words = [](const msg::RuneRecord& of, int i) {
        return heroes::bonusText(of.attr_class(i), static_cast<double>(vz::at(of.attr_value(), i)));
    };
    float y = CARD.h - 92;
    auto stars = [&](float x, int64_t count) {
        constexpr int EMPTY_ONES = 0;
        kit::stars(*card, {.at = {x, y}}, static_cast<int>(count), EMPTY_ONES, 14);
    };
    auto redrawn = model.getRedrawnRune(rune.id());
    for (int i = 0; i < rune.attr_class_size(); i++, y -= 32) {
        auto box = kit::check(*card, {.at = {22, y}}, words(rune, i), locks_ >> i & 1, [this, i](bool on) {
            locks_ = on ? locks_ | 1 << i : locks_ & ~(1 << i);
            nextFrame([this] { refresh(); }); // it rebuilds this box
        });
        box->touchable = !redrawn;
        stars(236, vz::at(rune.star(), i));
        if (!redrawn || i >= redrawn->attr_class_size())
            continue;
        bool isBetter = vz::at(redrawn->star(), i) > vz::at(rune.star(), i);
        kit::label(*card, {.at = {300, y}, .anchor = {0, .5f}}, words(*redrawn, i),
                   style::PAPER.colored(isBetter ? style::GAIN : style::COST));
        stars(464, vz::at(redrawn->star(), i));
    }
    if (!redrawn)
        kit::label(*card, {.at = {300, CARD.h - 92}, .anchor = {0, .5f}}, text(TEXT_LOCKED),
                   style::PAPER.sized(15).colored(style::INK_LABEL));
}

void RunePanel::showDecision(const msg::RuneRecord& rune)
{
    auto answer = [this, id = rune.id()](bool keeps) { return [=, this] { model.runeRefreshConfirmReq(id, keeps); }; };
    showAction(text(WORD_KEEP_OLD), ALWAYS, answer(false), SIZE.w * .26f, kit::ButtonKind::Blue);
    showAction(text(WORD_KEEP_NEW), ALWAYS, answer(true), SIZE.w * .74f);
}

void RunePanel::showRedrawing(const msg::RuneRecord& rune)
{
    constexpr float WIDTH = 156;
    constexpr int64_t ALL = (1 << RUNE_ATTRIBUTES) - 1;
    kit::check(
        *card, {.at = {CARD.w - 130, -46}}, text(TEXT_DIAMONDS), paysDiamonds_,
        [this](bool on) {
            paysDiamonds_ = on;
            nextFrame([this] { refresh(); }); // it rebuilds this box
        },
        style::LABEL);
    bool canPay = showCosts({refreshCost(locks_, paysDiamonds_)}) && locks_ != ALL;
    showAction(
        text(TEXT_TAKE_OFF), ALWAYS, [this] { model.runeUnsetReq(hero().entry(), place_); }, SIZE.w * .17f,
        kit::ButtonKind::Blue, WIDTH);
    showAction(
        text(TEXT_CHANGE), ALWAYS, [this] { chooseRune(); }, SIZE.w * .5f, kit::ButtonKind::Blue, WIDTH);
    showAction(
        text(TEXT_REDRAW), canPay, [this, id = rune.id()] { model.runeRefreshReq(id, locks_, paysDiamonds_); },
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

/// Offers the spare runes that fit, the best first, then those that could be drawn.
void RunePanel::chooseRune()
{
    auto list = [this, entry = hero().entry(), place = place_] {
        std::vector<heroes::ChoiceDialog::Row> rows;
        auto add = [&](int64_t id, int64_t item, const std::string& words) {
            auto info = displayInfo(item);
            rows.push_back({.icon = vz::make<Item>(Item::Data{item}, 64.f),
                            .name = info.name,
                            .quality = static_cast<int>(info.quality),
                            .words = words,
                            .action = text(WORD_SET_IN),
                            .act = [=, this] { model.runeSetReq(id, item, entry, place); }});
        };
        int64_t runeItem = runeItemAt(place);
        for (auto rune : spareRunes(runeItem))
            add(rune->id(), runeItem, wordsOf(bonusesOf(*rune), "  "));
        constexpr int64_t NO_ID = 0; // because it isn't drawn yet
        if (app.roleModel->getItemNum(runeItem) > 0)
            add(NO_ID, runeItem, text(TEXT_BLANK));
        return rows;
    };
    vz::make<heroes::ChoiceDialog>(text(WORD_RUNES), list, text(TEXT_NONE))->open();
}

void RunePanel::openMasteryList()
{
    auto list = [this, entry = hero().entry()] {
        std::vector<const msg::RuneRecord*> worn;
        for (int place = 0; place < RUNE_PLACES; place++)
            if (auto rune = model.getRune(entry, place))
                worn.push_back(rune);
        std::vector<heroes::ChoiceDialog::Row> rows;
        for (auto& step : runeMasteries(worn))
            rows.push_back({.icon = vz::make<Item>(Item::Data{runeItemAt(0)}, 64.f),
                            .name = fmt::format("{}　{}/{}", text(TEXT_NEEDED, {step.needed, step.stars}), step.count,
                                                step.needed),
                            .words = wordsOf(step.bonuses, "  "),
                            .isGray = !step.isReached()});
        return rows;
    };
    vz::make<heroes::ChoiceDialog>(text(TEXT_MASTERY), list, "")->open();
}

}
