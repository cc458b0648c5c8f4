#include "app/views/older/practice/SpellPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/models/RoleBase.h"
#include "app/rules/practice.h"
#include "app/views/common/gear.h"
#include "table/spells.pb.h"

namespace practice {

using vz::Size;

enum Text : int64_t { TEXT_LEARNED = 992020, TEXT_LEARN = 992021, TEXT_POINTS = 992022, TEXT_BUY = 992023 };

void SpellPanel::build()
{
    GrowthPanel::build();
    model.syncSpellPointReq();
}

static constexpr Size ROW{482, 74};

void SpellPanel::show()
{
    constexpr int SPELLS = 3;
    float y = CARD.h - 48;
    for (int place = 0; place < SPELLS; place++)
        if (auto spell = app.configUtils->getSpellInfoByEntry(hero().getSpell(place + 1))) {
            showSpell(place, *spell, y);
            y -= ROW.h + 6;
        }
    offerPoints();
}

void SpellPanel::showSpell(int place, const table::SpellInfo& spell, float y)
{
    int64_t level = spellLevelOf(model.getPractice(hero().entry()), place), cost = spellLevelCost(level);
    auto row = kit::row(*card, {.at = {CARD.w / 2, y}}, ROW);
    row->add<SpellItem>({.at = {44, ROW.h / 2}}, spell, 58.f);
    kit::label(*row, {.at = {84, 49}, .anchor = {0, .5f}}, text(spell.name()), style::PAPER.sized(20));
    kit::label(*row, {.at = {84, 23}, .anchor = {0, .5f}}, text(TEXT_LEARNED, {level}),
               style::PAPER.sized(16).colored(style::GAIN));
    if (level >= highestSpellLevel())
        return;
    bool canPay = app.role().getGold() >= cost;
    kit::price(*row, {.at = {282, ROW.h / 2}}, displayInfo(ITEM_GOLD_ENTRY).picture, std::to_string(cost), style::PAPER,
               canPay);
    kit::button(
        *row, {.at = {412, ROW.h / 2}}, text(TEXT_LEARN), kit::ButtonKind::Small,
        [this, place] { model.heroUpSpellReq(hero().entry(), place); }, 116)
        ->setEnabled(canPay && app.role().getSpellPoint() > 0 && hero().isHeroOwned());
}

/// Each new level takes a spell point; more of them are sold for diamonds.
void SpellPanel::offerPoints()
{
    auto offer = app.configUtils->getVariable("SPELL_POINT_BUY").numbers();
    offer.resize(2); // 0 for what the setting lacks
    double diamonds = offer[0], points = offer[1];
    showCosts({{ITEM_SPELL_POINT_ENTRY, 1}});
    kit::label(*card, {.at = {CARD.w - 90, -54}}, text(TEXT_POINTS, {app.role().getSpellPoint()}),
               style::LABEL.sized(20));
    auto buy =
        showAction(text(TEXT_BUY, {points}), app.role().getDiamond() >= diamonds, [this] { model.buySpellPointReq(); });
    kit::price(*buy, {.at = {buy->size.w / 2, buy->size.h + 12}, .z = 3}, displayInfo(ITEM_DIAMOND_ENTRY).picture,
               std::to_string(static_cast<int64_t>(diamonds)), style::LABEL);
}

}
