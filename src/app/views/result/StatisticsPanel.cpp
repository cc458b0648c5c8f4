#include "app/views/result/StatisticsPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/SpellTips.h"
#include "app/views/common/heads.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "table/spells.pb.h"
#include "vz/GridView.h"
#include "vz/TabGroup.h"

namespace result {

using vz::Size;

namespace {

constexpr Size WINDOW{850, 600};
constexpr Size ROW{790, 94};
// The kit names colours after what they usually stand for.
constexpr auto GREY_ROW = kit::Row::Done;
constexpr auto RED_BAR = kit::Bar::Foe, BLUE_BAR = kit::Bar::Anger;

enum Text : int64_t {
    TEXT_OWN = 48240,
    TEXT_FOES = 48241,
    TEXT_OWN_HEAL = 48242,
    TEXT_FOES_HEAL = 48243,
    TEXT_WAVE = 48244,
    TEXT_DAMAGE = 48245,
    TEXT_INJURE = 48246,
    TEXT_BEST = 990600,
};

float shareOf(double part, double whole)
{
    return whole > 0 ? static_cast<float>(part / whole * 100) : 0;
}

/// The spells with which the hero begins. They change with his quality, but a fight's statistics don't tell that.
const table::HeroSpellInfo* spellsOfHero(int64_t hero)
{
    auto& tables = *app.configUtils;
    auto info = tables.getHeroInfoByEntry(hero);
    auto firstQuality = info ? tables.getHeroQualityInfo(hero, info->quality()) : nullptr;
    int64_t key = firstQuality ? firstQuality->sub_entry() : hero; // who has no qualities has only one set of spells
    return tables.getHeroSpellInfo(key);
}

/// Monsters have spells of their own, except those that look like a hero: they cast his.
const table::HeroSpellInfo* spellsOfMonster(const table::NpcInfo& monster)
{
    int64_t look = monster.hero_entry();
    auto own = app.configUtils->getHeroSpellInfo(look);
    return own ? own : spellsOfHero(look);
}

}

/// The most damage first. A library's sort would put heroes with equal damage in another order, and all versions of the
/// game show a fight's list alike.
void StatisticsPanel::sortByDamage(std::vector<Row>& rows)
{
    for (size_t i = 0; i < rows.size(); i++)
        for (size_t j = i + 1; j < rows.size(); j++)
            if (rows[i].damage < rows[j].damage)
                std::swap(rows[i], rows[j]);
}

/// The player's heroes are the same in all waves of a fight: each has one row. The enemies of each wave are others, and
/// get rows of their own.
StatisticsPanel::StatisticsPanel(const FightEnd& end) : LayerDialog(text(WORD_DETAILS), WINDOW)
{
    int waves = static_cast<int>(end.fightResults.size());
    for (int wave = 0; wave < waves; wave++) {
        auto& result = end.fightResults[wave];
        collect(sides_[0], result.attacker_stats(), {.addsToRows = wave > 0});
        collect(sides_[1], result.defender_stats(), {.number = waves > 1 ? wave + 1 : 0});
    }
    sortByDamage(sides_[0].rows); // the enemies stay in the order of their waves
    for (int side : {0, 1})
        for (auto& row : sides_[side].rows) {
            auto unit = std::ranges::find(end.teams[side], row.refer, &FightUnit::refer);
            row.level = unit == end.teams[side].end() ? 0 : unit->level;
        }
}

/// The row for a unit's results of this wave. Null for a hero who wasn't there in the first wave.
StatisticsPanel::Row* StatisticsPanel::rowFor(Side& side, const msg::FightUnitStat& unit, Wave wave)
{
    auto ability = static_cast<double>(unit.ability());
    if (!wave.addsToRows)
        return &side.rows.emplace_back(Row{.refer = unit.refer(), .ability = ability, .wave = wave.number});
    // `refer` is only the kind: two fighters of one kind differ in their ability.
    auto found = std::ranges::find_if(
        side.rows, [&](const Row& row) { return row.refer == unit.refer() && row.ability == ability; });
    return found == side.rows.end() ? nullptr : &*found;
}

/// Adds the results of one wave to the side's totals, and to the rows of its units.
void StatisticsPanel::collect(Side& side, const Stats& stats, Wave wave)
{
    for (auto& unit : stats) {
        // Whole numbers, so that the rows add up to the total. The shares are only shown in percent.
        double damage = std::floor(unit.damage()), injure = std::floor(unit.injure());
        side.damage += damage;
        side.injure += injure;
        side.heal += std::floor(unit.heal());
        auto row = rowFor(side, unit, wave);
        if (!row)
            continue;
        row->damage += damage;
        row->injure += injure;
        row->shares[0] += unit.super_damage();
        row->shares[1] += unit.skill_damage();
        row->shares[2] += unit.aux_damage();
    }
}

void StatisticsPanel::build()
{
    LayerDialog::build();
    using Tabs = vz::TabGroup<int>;
    auto tabs = bg->add<Tabs>({.at = {34, WINDOW.h - 96}}, Tabs::Options{.gap = 8}, [](int side, int) {
        return vz::make<vz::Button>(vz::Button::Options{.picture = "ui/tab_off",
                                                        .size = {124, 44},
                                                        .title = text(side == 0 ? TEXT_OWN : TEXT_FOES),
                                                        .style = style::TAB_OFF,
                                                        .sound = UI_EFFECT_MUSIC::UI_TAB_A});
    });
    tabs->onLook = [](vz::Button& tab, bool chosen) {
        tab.setPicture(chosen ? "ui/tab_on" : "ui/tab_off");
        tab.label()->setStyle(chosen ? style::TAB_ON : style::TAB_OFF);
    };
    tabs->onChange = [this](int side) { show(side); };
    heal_ = kit::label(*bg, {.at = {WINDOW.w - 40, WINDOW.h - 74}, .anchor = {1, .5f}}, "",
                       style::LABEL.colored(colors::GREEN4));
    kit::card(*bg, {.at = {WINDOW.w / 2, 262}}, {ROW.w + 26, 476});
    tabs->fill({0, 1});
}

void StatisticsPanel::show(int index)
{
    auto& side = sides_[index];
    heal_->setText(vz::format(text(index == 0 ? TEXT_OWN_HEAL : TEXT_FOES_HEAL),
                              vz::formatThousands(static_cast<int64_t>(side.heal)),
                              fmt::format("{:.2f}", shareOf(side.heal, side.injure))));
    if (list_)
        list_->remove();
    using List = vz::GridView<Row>;
    auto list = bg->add<List>({.at = {(WINDOW.w - ROW.w) / 2, 34}, .anchor = {0, 0}},
                              vz::GridOptions{.view = {ROW.w, 456}, .cell = ROW, .gap = {0, 4}},
                              [this, &side, index](const Row& row, int) { return cell(row, side, index == 1); });
    list->fill(side.rows);
    list_ = list;
}

vz::Ptr<vz::Node> StatisticsPanel::cell(const Row& row, const Side& side, bool isFoe) const
{
    auto& tables = *app.configUtils;
    // `refer` is the entry of a hero, or of a monster that looks like a hero.
    auto npc = tables.getHeroInfoByEntry(row.refer) ? nullptr : tables.getNpcInfoByNpcEntry(row.refer);
    int64_t hero = npc ? npc->hero_entry() : row.refer;
    auto shown = displayInfo(hero, TYPE_HERO);
    auto cell = vz::make<vz::Node>(ROW);
    kit::row(*cell, {.at = cell->center()}, ROW, isFoe ? GREY_ROW : kit::Row::Plain);
    cell->add<HeroIcon>({.at = {46, 56}}, HeroIcon::Data{.entry = hero, .level = row.level}, 60);
    kit::label(*cell, {.at = {46, 17}}, shown.name, style::PAPER.sized(15))->shrinkTo(88, 9);
    bool isBest = row.damage > 0 && row.damage == std::ranges::max(side.rows, {}, &Row::damage).damage;
    if (isBest || row.wave) // enemies of several waves show their wave
        kit::tag(*cell, {.at = {66, 84}, .z = 3, .scale = .7f},
                 row.wave ? vz::format(text(TEXT_WAVE), row.wave) : text(TEXT_BEST), isBest ? "red" : "blue");

    constexpr float LEFT = 102, WIDTH = 236;
    auto line = [&](float y, int64_t words, double amount, double whole, kit::Bar color) {
        float share = shareOf(amount, whole);
        kit::label(*cell, {.at = {LEFT, y}, .anchor = {0, .5f}},
                   vz::format(text(words), vz::formatThousands(static_cast<int64_t>(amount))), style::PAPER.sized(19))
            ->shrinkTo(164, 11);
        kit::label(*cell, {.at = {LEFT + WIDTH, y}, .anchor = {1, .5f}}, fmt::format("{:.2f}%", share),
                   style::PAPER.sized(16).colored(style::INK_LABEL));
        kit::bar(*cell, {.at = {LEFT + WIDTH / 2, y - 18}}, color, {WIDTH, 13})->setPercent(share);
    };
    line(74, TEXT_DAMAGE, row.damage, side.damage, RED_BAR);
    line(37, TEXT_INJURE, row.injure, side.injure, BLUE_BAR);
    showSpells(*cell, row, hero, npc);
    return cell;
}

/// Explains a spell: as the player's own hero casts it, or else in general.
static void explainSpell(int64_t hero, int64_t spell, int slot)
{
    if (auto own = app.role().getHeroModeByEntry(hero))
        vz::make<SpellTips>(SpellTips::Options{.hero = *own, .spell = spell, .slot = slot})->open();
    else
        vz::make<NPCSpellTips>(spell, slot)->open();
}

void StatisticsPanel::showSpells(vz::Node& cell, const Row& row, int64_t hero, const table::NpcInfo* npc)
{
    struct Kind
    {
        int64_t name; // a text
        int place;    // in the table's list of the hero's spells
        int colour;   // that of a quality
    };
    // The ultimate, the skill and the passive spell
    constexpr Kind KINDS[] = {{.name = 4025, .place = 1, .colour = 5},
                              {.name = 4026, .place = 0, .colour = 4},
                              {.name = 4027, .place = 2, .colour = 3}};
    auto& tables = *app.configUtils;
    auto spells = npc ? spellsOfMonster(*npc) : spellsOfHero(hero);
    for (int i = 0; i < 3; i++) {
        auto& kind = KINDS[i];
        float x = 398 + 144 * static_cast<float>(i);
        bool isKnown = spells && kind.place < spells->spell_size();
        auto spell = isKnown ? tables.getSpellInfoByEntry(spells->spell(kind.place)) : nullptr;
        if (!spell)
            continue;
        auto icon = cell.add<vz::Button>({.at = {x, ROW.h / 2}},
                                         vz::Button::Options{.picture = spellPicture(*spell), .size = {66, 66}});
        icon->onClick = [hero, spell, slot = i + 1] { explainSpell(hero, spell->entry(), slot); };
        kit::label(cell, {.at = {x + 40, 60}, .anchor = {0, .5f}}, text(kind.name),
                   style::PAPER.sized(19).colored(style::qualityInk(kind.colour)))
            ->shrinkTo(64, 11);
        kit::label(cell, {.at = {x + 40, 34}, .anchor = {0, .5f}},
                   fmt::format("{}%", static_cast<int>(shareOf(row.shares[i], row.damage))), style::PAPER.sized(19));
    }
}
}
