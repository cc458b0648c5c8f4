/*
 * Draws three pages on which a hero grows: training, spells and the parts of the spirit. Each
 * show() reads the hero's practice record, fills the card with rows or columns, and adds buttons
 * that send requests through the model. The picked way to pay and the picked spirit part live in
 * the panel, not in the record, so a redraw can start from them. Both are counted from 0 here,
 * while the spirit's config rows and the training request count from 1.
 */
#include "app/views/older/practice/panels.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/rules/practice.h"
#include "app/views/common/gear.h"
#include "app/views/older/practice/DiamondStrongDialog.h"
#include "table/spells.pb.h"
#include "vz/at.h"

namespace practice {

enum Text : int64_t {
    TEXT_ONCE = 992017,
    TEXT_TEN_TIMES = 992018,
    TEXT_POWER = 992019,
    TEXT_LEARNED = 992020,
    TEXT_LEARN = 992021,
    TEXT_POINTS = 992022,
    TEXT_BUY = 992023,
    TEXT_LEVEL = 992024,
    TEXT_WAKES = 992025,
    TEXT_QUALITY = 4082, // plus the number of a quality: its name
};

using heroes::bonusName;
using heroes::bonusValueText;
using vz::Size;

// --- training

void TrainPanel::show()
{
    auto& practice = model.getPractice(hero().entry());
    float y = CARD.h - 46;
    int place = 0;
    for (auto& attribute : trainedAttributes(hero().level())) {
        int64_t now = vz::at(practice.trained(), place);
        // Tried values are complete values, so 98 tried against 100 trained gives -2. The sign is
        // always written, and the text stays empty as long as nothing has been tried.
        int64_t change = place < practice.trying_size() ? practice.trying(place) - now : 0;
        showPart(y, bonusName(attribute.kind), now, attribute.most,
                 practice.trying().empty() ? "" : fmt::format("　{:+}", change));
        place++;
        y -= 56;
    }
    practice.trying().empty() ? showTraining() : showDecision();
}

void TrainPanel::showTraining()
{
    constexpr int64_t MANY = 10;
    std::vector<Costs> costs;
    for (auto& way : trainingWays())
        costs.push_back({{way.item, way.amount}});
    bool canPay = showPaymentOptions(costs, way_);
    auto [item, amount] = costs[way_].front();
    auto train = [this](int64_t times) {
        // The inner function copies times, which is gone once the outer one returns, but reads
        // way_ through the panel when the button is tapped. Index 0 goes out as way 1.
        return [=, this] { model.heroTrainReq(hero().entry(), static_cast<int64_t>(way_) + 1, times); };
    };
    showAction(text(TEXT_ONCE), canPay, train(1), SIZE.w * .26f, kit::ButtonKind::Blue);
    showAction(text(TEXT_TEN_TIMES), app.role().getItemNum(item) >= MANY * amount, train(MANY), SIZE.w * .74f);
}

void TrainPanel::showDecision()
{
    // The pending power belongs to one hero. For another hero with an open decision the line is
    // left out, since the number would be wrong there, but both answers are still offered.
    if (model.getPendingHero() == hero().entry())
        kit::label(*card, {.at = {CARD.w / 2, -54}}, text(TEXT_POWER, {hero().ability(), model.getPendingAbility()}),
                   style::LABEL.sized(22));
    auto answer = [this](bool keeps) { return [=, this] { model.heroTrainConfirmReq(hero().entry(), keeps); }; };
    showAction(text(WORD_KEEP_OLD), true, answer(false), SIZE.w * .26f, kit::ButtonKind::Blue);
    showAction(text(WORD_KEEP_NEW), true, answer(true), SIZE.w * .74f);
}

// --- spells

void SpellPanel::build()
{
    GrowthPanel::build();
    model.syncSpellPointReq();
}

void SpellPanel::show()
{
    constexpr int SPELLS = 3;
    constexpr Size ROW{482, 74};
    int64_t points = app.role().getSpellPoint();
    auto& practice = model.getPractice(hero().entry());
    float y = CARD.h - 48;
    // Places count from 0 in the practice record and in the upgrade request, but getSpell() counts
    // from 1, so place 0 asks for spell 1. A spell without a config row is skipped before y moves
    // and leaves no gap.
    for (int place = 0; place < SPELLS; place++) {
        auto spell = app.configUtils->getSpellInfoByEntry(hero().getSpell(place + 1));
        if (!spell)
            continue;
        int64_t level = spellLevelOf(practice, place), cost = spellLevelCost(level);
        auto row = kit::row(*card, {.at = {CARD.w / 2, y}}, ROW);
        row->add<SpellItem>({.at = {44, ROW.h / 2}}, *spell, 58.f);
        kit::label(*row, {.at = {84, 49}, .anchor = {0, .5f}}, text(spell->name()), style::PAPER.sized(20));
        kit::label(*row, {.at = {84, 23}, .anchor = {0, .5f}}, text(TEXT_LEARNED, {level}),
                   style::PAPER.sized(16).colored(style::GAIN));
        // Moved before the level check, so that a spell at its highest level still takes up its
        // row, without a price or a button.
        y -= ROW.h + 6;
        if (level >= highestSpellLevel())
            continue;
        bool canPay = app.role().getGold() >= cost;
        kit::price(*row, {.at = {282, ROW.h / 2}}, displayInfo(ITEM_GOLD_ENTRY).picture, std::to_string(cost),
                   style::PAPER, canPay);
        // Learning needs gold, at least one spell point and an owned hero. The price's look
        // follows the gold alone, so it can appear payable beside a disabled button.
        kit::button(
            *row, {.at = {412, ROW.h / 2}}, text(TEXT_LEARN), kit::ButtonKind::Small,
            [this, place] { model.heroUpSpellReq(hero().entry(), place); }, 116)
            ->setEnabled(canPay && points > 0 && hero().isHeroOwned());
    }
    auto offer = app.configUtils->getVariable("SPELL_POINT_BUY").numbers();
    // Makes both indexes below exist even if the setting holds fewer numbers.
    offer.resize(2); // diamonds, points
    showCosts({{ITEM_SPELL_POINT_ENTRY, 1}});
    kit::label(*card, {.at = {CARD.w - 90, -54}}, text(TEXT_POINTS, {points}), style::LABEL.sized(20));
    auto buy = showAction(text(TEXT_BUY, {offer[1]}), app.role().getDiamond() >= offer[0],
                          [this] { model.buySpellPointReq(); });
    kit::price(*buy, {.at = {buy->size.w / 2, buy->size.h + 12}, .z = 3}, displayInfo(ITEM_DIAMOND_ENTRY).picture,
               std::to_string(static_cast<int64_t>(offer[0])), style::LABEL);
}

// --- the spirit

/// A quality's code holds the quality in tens and the step in units: "藍+2".
static std::string limitOf(int64_t quality)
{
    // Code 42 takes the text 4082 + 4 and adds "+2"; code 40 has no step and gives the name alone.
    auto words = text(TEXT_QUALITY + quality / 10);
    return quality % 10 ? fmt::format("{}+{}", words, quality % 10) : words;
}

void FightingSpiritPanel::show()
{
    constexpr Size SIDE{114, 190};
    auto& practice = model.getPractice(hero().entry());
    auto magicAt = [&](int place) { return vz::at(practice.magics(), place); };
    for (auto& row : app.configUtils->getTable<table::MagicInfo>()) {
        // Entries start at 1, places at 0. The place is the index into the record's magics and
        // also sets the column: entry 1 stands at x 74, entry 2 at 196.
        int place = static_cast<int>(row.entry()) - 1;
        int64_t level = magicLevel(magicAt(place));
        bool isOpen = isMagicOpen(row, hero().record);
        auto side = card->add<vz::Button>({.at = {74 + 122 * static_cast<float>(place), CARD.h / 2}},
                                          vz::Button::Options{.picture = "", .size = SIDE, .zooms = false});
        auto ground = kit::row(*side->face(), {.at = side->center()}, SIDE,
                               !isOpen           ? kit::Row::Done
                               : place == place_ ? kit::Row::Mine
                                                 : kit::Row::Plain);
        float middle = SIDE.w / 2;
        kit::label(*ground, {.at = {middle, 154}}, text(row.name()),
                   {.size = 24, .color = style::COST, .face = vz::Face::Serif});
        kit::label(*ground, {.at = {middle, 108}},
                   isOpen ? text(TEXT_LEVEL, {level}) : text(TEXT_WAKES, {limitOf(row.quality())}),
                   style::PAPER.sized(18));
        kit::label(*ground, {.at = {middle, 64}}, bonusName(row.attr_class()), style::PAPER.colored(style::INK_LABEL));
        kit::label(*ground, {.at = {middle, 38}}, "+" + bonusValueText(row.attr_class(), magicValue(row, level)),
                   style::PAPER.colored(style::GAIN));
        // A locked part gets no function, so a tap can't make it the picked one.
        if (isOpen)
            side->onClick = [this, place] {
                place_ = place;
                // The redraw waits for the next frame, so that this button's own click is finished
                // before the card is filled again.
                nextFrame([this] { refresh(); });
            };
    }
    auto magic = magicAt(place_);
    int64_t level = magicLevel(magic);
    // At the highest level there is nothing left to feed, so the items and the diamond button are
    // both left out.
    if (level >= highestMagic())
        return showHighestReached();
    // The goal is a total: the experience held plus what magicExpToLevel() returns for the next
    // level. With 30 held and 70 returned, the two numbers are 30 and 100.
    showExpItems(SlayersModel::getMagicMaterials(), magic.exp(),
                 magic.exp() + magicExpToLevel(place_, magic, level + 1), [this](int64_t item) { feed(item); });
    // Place 0 is picked from the start even if it is still locked, so the button needs this check
    // of its own. The function keeps a copy of magic and doesn't depend on the record staying in
    // place.
    showAction(text(WORD_WAKE_BY_DIAMONDS),
               isMagicOpen(app.configUtils->getTable<table::MagicInfo>()[place_], hero().record),
               [this, magic] { vz::make<DiamondStrongDialog>(model, hero().entry(), place_, magic)->open(); });
}

void FightingSpiritPanel::feed(int64_t item)
{
    // Sends one piece of the item per call, with the item and its count in two matching lists.
    // Nothing is sent unless the ownership check passes.
    if (app.role().heroOwnedFlagJudge(hero().entry(), true))
        model.heroMagicLevelupReq(hero().entry(), place_, 0, {item}, {1});
}

}
