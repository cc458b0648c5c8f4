/*
 * Builds a scrolling page out of rows that are stacked from top to bottom. The `add…` functions
 * create the sections in reading order, but only collect their nodes in `rows_`. `build` then sums
 * up the heights, sizes the scrolled content and puts each row in its place. The rows depend on
 * `width_`, which therefore has to be set before the first section. A hero whom nobody owns gets
 * initial attributes and no active friendships.
 */
#include "app/views/heroes/HeroFacts.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/models/heroes/gains.h"
#include "app/rules/equipment.h"
#include "app/views/common/gear.h"
#include "app/views/heroes/GrowthPanel.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/spells.pb.h"
#include "vz/zip.h"

namespace heroes {

using vz::Size;

namespace {

enum Text : int64_t { TEXT_SPELLS = 990519, TEXT_FRIENDSHIPS = 990520, TEXT_STORY = 990521 };

constexpr float EDGE = 22;

}

void HeroFacts::build()
{
    auto paper = kit::card(*this, {.at = center()}, size);
    // Must come before the sections, since they wrap their texts and size their nodes by it.
    width_ = size.w - 2 * EDGE;
    addAttributes();
    addSpells();
    addFriendships();
    addStory();
    auto view = paper->add<vz::ScrollView>({.at = {0, 12}, .anchor = {0, 0}}, Size{size.w, size.h - 24});
    // The 10 to begin with remain as space below the last row.
    float height = 10;
    for (auto& [node, gap] : rows_)
        height += node->size.h + gap;
    // The content is never lower than the view, so a short page begins at the top: rows of 300 in
    // a view of 500 get a content of 500, and the spare 200 lie below them.
    view->setContentSize({size.w, std::max(view->size.h, height)});
    float y = view->content()->size.h;
    for (auto& [node, gap] : rows_) {
        // Positions are counted from the bottom, so `y` falls. From 500, a gap of 14 puts the top
        // of a row at 486, and a row 30 high leaves 456 for the next one.
        y -= gap;
        view->content()->add({.at = {EDGE, y}, .anchor = {0, 1}}, node);
        y -= node->size.h;
    }
}

void HeroFacts::addRow(const vz::Ptr<Node>& node, float gap)
{
    // The row can't be placed yet, because its position depends on the height of all rows
    // together.
    rows_.emplace_back(node, gap);
}

void HeroFacts::addTitle(const std::string& words)
{
    addRow(vz::make<vz::Label>(words, vz::TextStyle{.size = 21, .color = style::COST, .face = vz::Face::Serif}), 14);
}

using AttributeTexts = std::vector<std::pair<std::string, std::string>>; // names and values

/// The values that the hero has before any training.
static void appendInitialValues(AttributeTexts& list, const HeroModel& hero)
{
    // These values come straight from the table's row for the hero's grade. Without such a row the
    // list keeps just what `attributesOf` put in before.
    auto row = app.configUtils->getHeroUpgradeInfo(hero.qualityInfo().sub_entry(), hero.grade());
    if (!row)
        return;
    auto classes = app.configUtils->getHeroGrowthClass(); // tell which attribute each value of the row belongs to
    for (auto [attrClass, value] : vz::zip(classes, row->attr_base()))
        if (value > 0)
            list.emplace_back(bonusName(attrClass), bonusValueText(attrClass, value));
}

static void appendPresentValues(AttributeTexts& list, const HeroModel& hero)
{
    constexpr int CLASSES_PER_ATTRIBUTE = 1000; // a bonus's class begins with the attribute's id: 7000 raises 7
    for (auto& [id, value] : hero.getAttrValues()) {
        auto attribute = app.configUtils->getAttributeInfoById(id);
        bool isHidden = !attribute || attribute->show_value_ratio() == 0; // players never see some of them
        if (!isHidden && value > 0)
            list.emplace_back(attributeName(id), bonusValueText(id * CLASSES_PER_ATTRIBUTE, value));
    }
}

/// The hero's level, power and attributes. A hero whom nobody owns shows the initial values.
static AttributeTexts attributesOf(const HeroModel& hero)
{
    AttributeTexts list;
    list.emplace_back(text(WORD_LEVEL), std::to_string(hero.level()));
    // A power of 0 is left out instead of being shown as a value.
    if (hero.ability() > 0)
        list.emplace_back(text(WORD_POWER), std::to_string(hero.ability()));
    bool hasOwner = hero.whose() != HeroModel::Preview;
    hasOwner ? appendPresentValues(list, hero) : appendInitialValues(list, hero);
    return list;
}

void HeroFacts::addAttributes()
{
    auto values = attributesOf(hero_);
    constexpr float ROW = 40;
    float half = width_ / 2;
    // Two values share a row, and an odd last one gets a row of its own: 5 values need (5 + 1) / 2
    // = 3 rows.
    auto rows = (values.size() + 1) / 2;
    auto table = vz::make<Node>(Size{width_, ROW * static_cast<float>(rows)});
    for (size_t i = 0; i < values.size(); i++) {
        // Fills from left to right, then downwards: the value with index 3 goes to column 1 of row
        // 1.
        auto column = static_cast<float>(i % 2), row = static_cast<float>(i / 2);
        // This is the middle of the row, counted down from the top edge. In a table of 3 rows, 120
        // high, the first is at 120 - 40 * .5 = 100.
        vz::Vec2 at{half * column, table->size.h - ROW * (row + .5f)};
        table->add<vz::ColorRect>({.at = at, .anchor = {0, .5f}}, Size{half - 10, 34}, vz::Color(0xc99b58, 64));
        auto name = kit::label(*table, {.at = at + vz::Vec2{10, 0}, .anchor = {0, .5f}}, values[i].first,
                               style::PAPER.colored(style::INK_LABEL));
        name->shrinkTo(half / 2 - 10, 12);
        kit::label(*table, {.at = at + vz::Vec2{half - 20, 0}, .anchor = {1, .5f}}, values[i].second,
                   style::PAPER.sized(19));
    }
    addRow(table, 4);
}

void HeroFacts::addSpells()
{
    auto row = app.configUtils->getHeroSpellInfo(hero_.qualityInfo().sub_entry());
    if (!row)
        return;
    addTitle(text(TEXT_SPELLS));
    constexpr int SLOTS[] = {SpellTips::Skill, SpellTips::Ultimate, SpellTips::Passive}; // in the order of the table
    constexpr int COUNT = std::size(SLOTS);
    // The smaller count keeps the index inside both `SLOTS` and the spells of the row.
    for (int i = 0; i < std::min(COUNT, row->spell_size()); i++) {
        // The hero counts spells from 1, the row from 0. If the hero has none in this place, the
        // result is 0 and the table's spell is shown.
        int64_t own = hero_.getSpell(i + 1); // perhaps an improved one
        auto spell = app.configUtils->getSpellInfoByEntry(own ? own : row->spell(i));
        if (spell)
            addSpell(*spell, {.hero = hero_, .spell = spell->entry(), .slot = SLOTS[i]});
    }
    // Belongs to this section, so it is reached only when the hero has a row of spells and the
    // title is there.
    addWeaponSpell();
}

/// The spell that the hero gets from an awakened weapon. Before the first awakening, the spell that it will bring.
void HeroFacts::addWeaponSpell()
{
    auto weapon = hero_.getEquip(WEAPON_SLOT);
    if (!weapon)
        return;
    int64_t level = weapon->awaken_level();
    // Level 0 looks up the first awakening to have a spell to show, while the tips below still get
    // the true level 0.
    auto step = app.configUtils->getWeaponAwakenConfigByEntry(weapon->entry(), std::max<int64_t>(1, level));
    if (auto spell = step ? app.configUtils->getSpellInfoByEntry(step->spell()) : nullptr)
        addSpell(*spell, {.hero = hero_,
                          .spell = spell->entry(),
                          .slot = SpellTips::Awakened,
                          .level = level,
                          .awaken_entry = weapon->entry()});
}

void HeroFacts::addSpell(const table::SpellInfo& spell, const SpellTips::Options& tips)
{
    auto line = vz::make<Node>(Size{width_, 66});
    auto icon = line->add<SpellItem>({.at = {32, 33}, .anchor = {.5f, .5f}}, spell, 60.f, hero_.quality());
    // Copies the options, since the callers pass temporaries that are gone by the time of a tap.
    icon->onClick = [tips] { vz::make<SpellTips>(tips)->open(); };
    kit::label(*line, {.at = {76, 50}, .anchor = {0, .5f}}, text(spell.name()), style::PAPER.colored(style::COST));
    kit::label(*line, {.at = {76, 38}, .anchor = {0, 1}}, text(spell.basic_des()),
               style::PAPER.sized(15).wrapped(width_ - 80));
    addRow(line);
}

void HeroFacts::addFriendships()
{
    auto rows = app.configUtils->getFriendShipInfoByEntry(hero_.entry());
    if (rows.empty())
        return;
    addTitle(text(TEXT_FRIENDSHIPS));
    for (auto& row : rows) {
        // Asks who owns the hero first: for a mere preview every friendship counts as closed, and
        // `getFriendShipOpen` isn't called.
        bool isOpen = hero_.whose() != HeroModel::Preview && hero_.getFriendShipOpen(row.order());
        addRow(vz::make<vz::Label>(fmt::format("{}：{}", text(row.name()), text(row.des())),
                                   style::PAPER.sized(16).colored(isOpen ? style::GAIN : style::INK).wrapped(width_)),
               6);
    }
}

void HeroFacts::addStory()
{
    addTitle(text(TEXT_STORY));
    auto tell = [this](int64_t words) {
        // An empty text adds no row, as it would leave a gap between the paragraphs.
        if (auto shown = text(words); !shown.empty())
            addRow(vz::make<vz::Label>(shown, style::PAPER.sized(16).wrapped(width_)), 6);
    };
    tell(hero_.info().introduction());
    for (int64_t words : hero_.info().description())
        tell(words);
}

}
