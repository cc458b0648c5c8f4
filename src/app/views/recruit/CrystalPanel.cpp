#include "app/views/recruit/CrystalPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/Item.h"
#include "app/views/common/gear.h"
#include "table/dragonsoul.pb.h"
#include "table/spells.pb.h"

namespace recruit {

using vz::Size;

namespace {

constexpr Size WINDOW{640, 500}, ROW{572, 92};

enum Text : int64_t { TEXT_TITLE = 996022, TEXT_SKILLS = 996023, TEXT_ALL_STARS = 996093 };

/// How many stars unlock that effect of a crystal.
int64_t starsFor(int slot, int64_t crystal)
{
    for (auto& step : app.configUtils->getDragonCrystalStarUpInfo(crystal))
        if (slot < step.skill_size() && step.skill(slot))
            return step.star_level();
    return 0;
}

}

CrystalPanel::CrystalPanel(int64_t crystal) : LayerDialog(text(TEXT_TITLE), WINDOW), crystal_(crystal) {}

void CrystalPanel::build()
{
    LayerDialog::build();
    auto info = displayInfo(crystal_, TYPE_DRAGON_CRYSTAL);
    bg->add<Item>({.at = {86, WINDOW.h - 96}, .anchor = {.5f, .5f}},
                  Item::Data{.entry = crystal_, .category = TYPE_DRAGON_CRYSTAL}, 84.f)
        ->enableInfoDialog(false);
    kit::label(*bg, {.at = {144, WINDOW.h - 78}, .anchor = {0, .5f}}, info.name,
               style::LABEL.sized(24).colored(style::quality(static_cast<int>(info.quality))));
    kit::label(*bg, {.at = {144, WINDOW.h - 112}, .anchor = {0, .5f}}, text(TEXT_ALL_STARS),
               style::LABEL.sized(17).colored(vz::Color(0xb9c8ff)));
    kit::label(*bg, {.at = {WINDOW.w - 40, WINDOW.h - 112}, .anchor = {1, .5f}}, text(TEXT_SKILLS),
               style::LABEL.sized(20).colored(vz::Color(0xffe98a)));

    auto full = app.configUtils->getDragonCrystalStarUpInfoByEntry(
        crystal_, app.configUtils->getDragonCrystalTotalStars(crystal_));
    for (int slot = 0; full && slot < full->skill_size(); slot++) {
        auto spell = full->skill(slot) ? app.configUtils->getSpellInfoByEntry(full->skill(slot)) : nullptr;
        if (!spell)
            continue;
        auto row = kit::row(*bg, {.at = {WINDOW.w / 2, WINDOW.h - 198 - 98 * static_cast<float>(slot)}}, ROW);
        row->add<SpellItem>({.at = {50, ROW.h / 2}, .anchor = {.5f, .5f}}, *spell, 66.f);
        auto name = kit::label(*row, {.at = {98, 68}, .anchor = {0, .5f}}, text(spell->name()), style::PAPER.sized(20));
        if (int64_t stars = starsFor(slot, crystal_))
            kit::label(*row, {.at = {112 + name->size.w, 68}, .anchor = {0, .5f}}, text(WORD_OPENS_AT_STARS, {stars}),
                       style::PAPER.sized(16).colored(style::NOT_ENOUGH));
        kit::label(*row, {.at = {98, 52}, .anchor = {0, 1}}, spellText(*spell, spell->effect_des()),
                   style::PAPER.sized(16).colored(style::INK_LABEL).wrapped(ROW.w - 116));
    }
}

}
