/*
 * Compares the hero's spirit with its next grade and offers the upgrade for a price. Each update
 * starts from the model: the hero's spirit leads to its table row, and that row's
 * `next_grade_entry` to the row of the next grade. The button only sends a request, so a new grade
 * shows when `updateUI` runs again.
 */
#include "app/views/spirit/SpiritUpGradePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/views/common/kit.h"
#include "app/views/common/stripe.h"
#include "app/views/spirit/spiritCard.h"
#include "app/views/spirit/texts.h"
#include "table/spells.pb.h"
#include "table/spirit.pb.h"

namespace spirit {

using vz::Size;

SpiritUpGradePanel::SpiritUpGradePanel(SpiritModel& model) : SpiritPanel(model, text(TEXT_GRADE_UP), {660, 532}) {}

/// A new grade doesn't change the attributes, only the spell and the number of jewels.
void SpiritUpGradePanel::updateUI()
{
    sheet->removeChildren();
    auto spirit = SpiritModel::getHeroElementSprite(model.hero_entry);
    auto now = rowOf(spirit);
    // An entry of 0 means that there is no higher grade. The panel then closes, as it does when
    // the hero has no spirit.
    auto next = now && now->next_grade_entry() ? app.configUtils->getSpiritInfoById(now->next_grade_entry()) : nullptr;
    if (!next)
        return close();
    auto card = kit::card(*sheet, {.at = {330, 296}}, {604, 380});
    // `zoom` enlarges the light and the figure but not the name: with 1.25 the light is 300 wide
    // instead of 240.
    auto side = [&](const table::ElementSprite& row, float x, float zoom) {
        card->add<vz::Sprite>({.at = {x, 296}}, "ui/light_round_gold")->size = Size{240, 240} * zoom;
        figure(*card, {.at = {x, 230}, .scale = .85f * zoom}, row.kind());
        kit::label(*card, {.at = {x, 203}}, fullName(row), nameStyle(row.quality(), 24));
    };
    side(*now, 132, 1);
    side(*next, 472, 1.25f);
    card->add<vz::Sprite>({.at = {302, 282}, .scale = 1.2f}, "ui/arrow");

    constexpr float WORDS = 212;
    // Top edge of the next stripe. The spell's stripe starts at 182 and moves this to 182 - (48 +
    // 4) = 130 for the slots; without a spell the slots start at 182.
    float y = 182;
    auto line = [&](const std::string& name, const std::string& before, const std::string& after, float height) {
        auto row = stripe(*card, {.at = {24, y}, .anchor = {0, 1}}, {556, height});
        float middle = height / 2;
        kit::label(*row, {.at = {12, middle}, .anchor = {0, .5f}}, name, style::PAPER.colored(style::INK_LABEL));
        kit::label(*row, {.at = {80, middle}, .anchor = {0, .5f}}, before, style::PAPER.sized(16).wrapped(WORDS));
        row->add<vz::Sprite>({.at = {313, middle}, .scale = .36f}, "ui/arrow");
        kit::label(*row, {.at = {340, middle}, .anchor = {0, .5f}}, after,
                   style::PAPER.sized(16).colored(style::GAIN).wrapped(WORDS));
        y -= height + 4;
    };
    // Both texts describe the spell of the present grade; only the level differs.
    if (auto spell = app.configUtils->getSpellInfoByEntry(now->base_skill_entry()))
        line(text(TEXT_SKILL), spellText(*spell, spell->effect_des(), now->base_skill_level()),
             spellText(*spell, spell->effect_des(), next->base_skill_level()), 48);
    line(text(TEXT_SLOTS), std::to_string(now->hole_open_num()), std::to_string(next->hole_open_num()), 28);
    constexpr float PRICE_ICON = 72;
    showPrice(*card, {302, 52}, now->up_grade_need(), PRICE_ICON);
    // The spirit is looked up again at the time of payment, so the handler doesn't depend on the
    // pointer from this build.
    payButton(*sheet, {330, 66}, text(TEXT_GRADE_UP), now->up_grade_need(), [this] {
        if (auto spirit = SpiritModel::getHeroElementSprite(model.hero_entry))
            model.upgradeGradeSpiritReq(model.hero_entry, spirit->id());
    });
}

}
