/*
 * Shows what the hero's next grade brings and requires, and starts the rise. `show` fetches the
 * rows of the present and the following grade and takes the attributes, the costs and the required
 * level from them. The next spell comes from a separate search through all of the hero's grades,
 * since it may be several grades away. At the highest grade the panel still lists attributes, but
 * offers no button.
 */
#include "app/views/heroes/HeroEvolutionNew.h"
#include "app/config/ConfigUtils.h"
#include "app/config/Setting.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/heroes.h"
#include "app/manager/screens/heroes.h"
#include "app/models/heroes/gains.h"
#include "app/rules/attributes.h"
#include "app/views/common/gear.h"
#include "table/growth.pb.h"
#include "table/spells.pb.h"

namespace heroes {

namespace {

enum Text : int64_t { TEXT_EVOLVE = 4001, TEXT_NEEDS_LEVEL = 990111 };
// Arguments of CAPACITY_DIALOG: it lists the grades of a hero. Only its list of a team spell's levels needs a level.
constexpr int LIST_GRADES = 1;
constexpr int64_t NO_LEVEL = 0;

}

void HeroEvolutionNew::show()
{
    int64_t key = hero().qualityInfo().sub_entry();
    auto now = app.configUtils->getHeroUpgradeInfo(key, hero().grade());
    auto next = app.configUtils->getHeroUpgradeInfo(key, hero().grade() + 1);
    showTitle(next ? fmt::format("+{}  →  +{}", hero().grade(), hero().grade() + 1)
                   : fmt::format("+{}", hero().grade()));
    kit::button(
        *card, {.at = {CARD.w - 60, CARD.h - 34}}, text(WORD_AT_A_GLANCE), kit::ButtonKind::Small,
        [entry = hero().entry()] { app.scene->openPanel(CAPACITY_DIALOG, LIST_GRADES, entry, NO_LEVEL); }, 84);
    showNextSpell();
    if (now)
        showAttributes(*now, next);
    if (!now || !next)
        return showHighestReached();
    // What a rise costs and which level it needs are in the row of the grade that the hero leaves,
    // not in that of the grade to come.
    bool canPay = showCosts(costsOf(*now));
    bool hasLevel = hero().level() >= now->require_level();
    if (!hasLevel)
        showLimit(text(TEXT_NEEDS_LEVEL, {now->require_level()}));
    bool canEvolve = canPay && hasLevel;
    auto button = showAction(text(TEXT_EVOLVE), canEvolve, [this] {
        lockTouchesUntilResult();
        hero().evolution();
    });
    if (canEvolve)
        kit::dot(*button);
}

/// The attributes that the next grade raises, or at the highest one those that it has raised.
void HeroEvolutionNew::showAttributes(const table::HeroUpgrade& now, const table::HeroUpgrade* next)
{
    // Which attribute each place in a row's `attr_base` and `attr_grow` stands for.
    auto classes = app.configUtils->getHeroGrowthClass();
    // A base of 50 and a growth of 2.5 make 75 at level 10. Numbers missing from the shorter list
    // count as 0.
    auto valueOf = [&](auto& row, int i) { // at the hero's level
        return (i < row.attr_base_size() ? row.attr_base(i) : 0) +
               (i < row.attr_grow_size() ? row.attr_grow(i) * static_cast<double>(hero().level()) : 0);
    };
    constexpr int PLACES_FREE = 6; // the next spell is below
    int place = BELOW_TITLE;
    // Attributes that don't fit above the spell are left out, so the order of the classes decides
    // which ones are seen.
    for (int i = 0; i < static_cast<int>(classes.size()) && place < PLACES_FREE; i++) {
        int id = static_cast<int>(attributeOfClass(classes[static_cast<size_t>(i)]));
        // Rounds down so as not to promise too much: from 75 to 90.5 shows +15. A gain of 0.8
        // becomes 0, and the attribute is skipped without using up a place.
        double gain = std::floor(next ? valueOf(*next, i) - valueOf(now, i) : valueOf(now, i));
        if (gain > 0 && id)
            showValue(place++, attributeName(id), vz::numberText(std::ceil(hero().getAttrValueByAttrId(id))),
                      next ? fmt::format("+{:.0f}", gain) : "");
    }
}

void HeroEvolutionNew::showNextSpell()
{
    // Stops at the first row above the present grade that has a spell. This is the nearest one
    // only as long as the rows come in rising order of grade.
    for (auto& row : app.configUtils->getHeroUpgradeByEntry(hero().qualityInfo().sub_entry())) {
        auto spell = row.grade() > hero().grade() ? spellOf(row).spell : nullptr;
        if (!spell)
            continue;
        card->add<SpellItem>({.at = {46, 66}}, *spell, 52.f);
        kit::label(*card, {.at = {82, 80}, .anchor = {0, .5f}}, text(WORD_SPELL_AT_STEP, {row.grade()}),
                   style::PAPER.sized(16).colored(style::INK_LABEL));
        kit::label(*card, {.at = {82, 56}, .anchor = {0, .5f}}, text(spell->name()),
                   {.size = 19, .color = style::COST, .face = vz::Face::Serif});
        return;
    }
}

}
