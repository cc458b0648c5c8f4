#include "app/views/common/SpellTips.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/words.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/gear.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/spells.pb.h"
#include "vz/Json.h"
#include "vz/RichText.h"
#include "vz/ScrollView.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_PROGRESS = 4247,
    TEXT_CHANCES = 4278,
    TEXT_CHANCE = 4279,
    TEXT_AWAKENED = 4402,
};

constexpr int64_t SLOT_NAMES[] = {4025, 4026, 4027, 4403, 48318};
constexpr vz::Color FAINT{0x7d6a55};
constexpr Size WINDOW{560, 480};

std::string slotName(int slot)
{
    return text(SLOT_NAMES[std::clamp(slot, 1, 5) - 1]);
}

/// A word for the chance of a passive spell, such as "often". The table has the word's number, from 1; 0: none.
std::string chanceOf(const table::SpellInfo& spell)
{
    auto list = app.configUtils->getLangJson(TEXT_CHANCES); // [["sometimes", "often", ...]]
    if (!list.is_array() || list.empty())
        return "";
    auto& words = list[0];
    auto number = static_cast<size_t>(spell.chance());
    bool hasWord = number >= 1 && number <= words.size();
    return hasWord ? words[number - 1].get<std::string>() : "";
}

}

SpellDialog::SpellDialog(const std::string& title)
    : BaseConfirmDialog({.titleTxt = title, .size = WINDOW, .guide = "sage"})
{}

void SpellDialog::build()
{
    BaseConfirmDialog::build();
    removeAllBtn().setInfoBgSize(); // the parchment takes the buttons' place
}

float SpellDialog::width() const
{
    return infoWarpBg->size.w - 52;
}

void SpellDialog::addText(const std::string& words, const vz::TextStyle& style)
{
    if (!words.empty())
        addNode(vz::make<vz::Label>(words, style.wrapped(width())));
}

/// Adds the short description, then the one with numbers, unless they are equal.
void SpellDialog::addDescription(const table::SpellInfo& spell)
{
    auto effect = spellText(spell, spell.effect_des());
    if (text(spell.basic_des()) != effect)
        addText(text(spell.basic_des()));
    addText(effect, style::PAPER.colored(style::COST));
}

void SpellDialog::addNode(const vz::Ptr<Node>& node, float gap)
{
    content_.emplace_back(node, gap);
}

void SpellDialog::addLine()
{
    addNode(vz::make<vz::ColorRect>(Size{width(), 2}, vz::Color(0xc99b58)), 14);
}

void SpellDialog::finish()
{
    constexpr float EDGE = 15;
    auto view = infoWarpBg->add<vz::ScrollView>({.at = infoWarpBg->center(), .anchor = {.5f, .5f}},
                                                Size{infoWarpBg->size.w, infoWarpBg->size.h - 2 * EDGE});
    float height = 20;
    for (auto& [node, gap] : content_)
        height += node->size.h + gap;
    view->setContentSize({view->size.w, std::max(view->size.h, height)});
    view->scrolls = height > view->size.h;
    float y = view->content()->size.h;
    for (auto& [node, gap] : content_) {
        y -= gap;
        view->content()->add({.at = {26, y}, .anchor = {0, 1}}, node);
        y -= node->size.h;
    }
}

// --- a hero's

SpellTips::SpellTips(Options options) : SpellDialog(text(options.hero.info().name())), options_(std::move(options)) {}

void SpellTips::build()
{
    SpellDialog::build();
    auto spell = app.configUtils->getSpellInfoByEntry(options_.spell);
    if (!spell)
        return;
    showHead(*spell);
    addLine();
    if (options_.slot == Awakened)
        showAwakenings();
    else
        showGrades(*spell);
    finish();
}

void SpellTips::showHead(const table::SpellInfo& spell)
{
    auto head = vz::make<Node>(Size{width(), 76});
    head->add<SpellItem>({.at = {38, 38}}, spell, 72.f, options_.hero.quality());
    bool isPassive = spell.class_() == LITTLE_SPELL; // only such spells come by chance
    bool tellsChance = isPassive && options_.slot != Awakened;
    auto put = [&](float y, const std::string& words, const vz::TextStyle& style) {
        kit::label(*head, {.at = {88, y}, .anchor = {0, .5f}}, words, style);
    };
    put(tellsChance ? 64 : 54, text(spell.name()), {.size = 22, .color = style::COST, .face = vz::Face::Serif});
    put(tellsChance ? 38 : 24, slotName(options_.slot), style::PAPER.colored(style::INK_LABEL));
    if (tellsChance)
        put(14, text(TEXT_CHANCE) + chanceOf(spell), style::PAPER.sized(16));
    kit::label(*head, {.at = {head->size.w, 58}, .anchor = {1, .5f}}, progress(),
               style::PAPER.sized(17).colored(FAINT));
    addNode(head);
}

/// How far an awakened spell has come, or that the hero hasn't learned the spell yet.
std::string SpellTips::progress() const
{
    bool isAwakened = options_.level > 0, hasPassive = options_.hero.grade() > 0;
    if ((options_.slot == Awakened && !isAwakened) || (options_.slot == Passive && !hasPassive))
        return text(WORD_NOT_LEARNED);
    if (options_.slot != Awakened)
        return "";
    auto last = app.configUtils->getWeaponAwakenConfigByEntry(options_.awaken_entry).last();
    auto now = app.configUtils->getWeaponAwakenConfigByEntry(options_.awaken_entry, options_.level);
    return now ? text(TEXT_PROGRESS, {now->display_level(), last->display_level()}) : "";
}

/// The spell that a grade gives the hero, if it is one of this class; else null.
static const table::SpellInfo* spellGrantedBy(const table::HeroUpgrade& grade, int64_t spellClass)
{
    auto granted = Setting(grade.spell()).numbers(); // a spell's class and entry
    return granted.size() == 2 && static_cast<int64_t>(granted[0]) == spellClass
               ? app.configUtils->getSpellInfoByEntry(static_cast<int64_t>(granted[1]))
               : nullptr;
}

static nlohmann::json coloredPart(const std::string& words, vz::Color color)
{
    return {{"Type", "TEXT"}, {"FontSize", 18}, {"Color", colors::toText(color)}, {"Text", words}};
}

/// Describes the spell, then lists the grades that unlock or improve it. Grades that the hero hasn't reached are pale.
void SpellTips::showGrades(const table::SpellInfo& spell)
{
    addDescription(spell);
    for (auto& row : app.configUtils->getHeroUpgradeByEntry(options_.hero.qualityInfo().sub_entry())) {
        auto better = spellGrantedBy(row, spell.class_());
        if (!better)
            continue;
        bool isReached = options_.hero.grade() >= row.grade();
        auto grade = fmt::format("{}+{}  ", text(options_.hero.info().name()), row.grade());
        auto gradeColor = isReached ? style::qualityInk(static_cast<int>(options_.hero.quality())) : FAINT;
        auto gain = spellText(*better, better->levelup_des(), row.spell_level());
        auto line = vz::make<vz::RichText>(width(), style::PAPER);
        line->setElements({coloredPart(grade, gradeColor), coloredPart(gain, isReached ? style::GAIN : FAINT)});
        addNode(line, 8);
    }
}

/// Lists the steps of the weapon's awakening. A step has several levels; the first of them has its description.
void SpellTips::showAwakenings()
{
    std::vector<Awakening> steps;
    for (auto& row : app.configUtils->getWeaponAwakenConfigByEntry(options_.awaken_entry)) {
        auto spell = app.configUtils->getSpellInfoByEntry(row.spell());
        if (spell && (steps.empty() || steps.back().row->display_level() != row.display_level()))
            steps.push_back({&row, spellText(*spell, spell->effect_des(), row.spell_level()),
                             spellText(*spell, spell->levelup_des(), row.spell_level()),
                             options_.level >= row.level()});
    }
    if (steps.empty())
        return;
    auto next = std::ranges::find_if_not(steps, &Awakening::isReached);
    auto& shown = next == steps.begin() ? steps.front() : *(next - 1); // the last step that is reached, else the first
    addText(shown.effect, style::PAPER.colored(style::COST));
    for (auto& step : steps)
        addAwakening(step);
}

/// Shows a level of awakening: 1 to 5 stars for the first five levels, then 1 to 5 moons, then suns.
static void addLevelSymbols(vz::Node& header, float x, int64_t level)
{
    constexpr int64_t OF_A_KIND = 5;
    constexpr float SIDE = 22;
    const char* kind = level <= OF_A_KIND ? "star" : level <= 2 * OF_A_KIND ? "moon" : "sun";
    int64_t count = (level - 1) % OF_A_KIND + 1;
    for (int64_t i = 0; i < count; i++)
        header
            .add<vz::Sprite>({.at = {x + SIDE * static_cast<float>(i), 14}},
                             fmt::format("image/common/icon/awaken_{}", kind))
            ->size = {SIDE, SIDE};
}

void SpellTips::addAwakening(const Awakening& step)
{
    auto header = vz::make<Node>(Size{width(), 27});
    auto weapon = app.configUtils->getEquipInfoByEntry(options_.awaken_entry);
    auto name = kit::label(*header, {.at = {0, 14}, .anchor = {0, .5f}},
                           (weapon ? text(weapon->name()) : "") + text(TEXT_AWAKENED), style::PAPER);
    int64_t firstLevel = step.row->level(); // a step has several
    addLevelSymbols(*header, name->size.w + 16, firstLevel);
    auto color = step.isReached ? style::GAIN : FAINT;
    kit::label(*header, {.at = {header->size.w, 14}, .anchor = {1, .5f}},
               text(WORD_AWAKENED_STEP, {step.row->display_level()}), style::PAPER.colored(color));
    addNode(header, 19);
    addNode(vz::make<vz::Label>(step.gain, style::PAPER.sized(17).colored(color).wrapped(width())), 2);
}

// --- a monster's

NPCSpellTips::NPCSpellTips(int64_t spell, int slot) : SpellDialog(""), spell_(spell), slot_(slot)
{
    if (auto row = app.configUtils->getSpellInfoByEntry(spell))
        data.titleTxt = text(row->name());
}

void NPCSpellTips::build()
{
    SpellDialog::build();
    auto spell = app.configUtils->getSpellInfoByEntry(spell_);
    if (!spell)
        return;
    constexpr int QUALITIES[] = {5, 4, 3, 2, 6}; // for the colour, by slot
    addText(text(WORD_IN_BRACKETS, {slotName(slot_)}),
            style::PAPER.sized(20).colored(style::qualityInk(QUALITIES[std::clamp(slot_, 1, 5) - 1])));
    addLine();
    addDescription(*spell);
    finish();
}
