#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/models/heroes/gains.h"
#include "app/models/lineup/LineModel.h"
#include "app/rules/attributes.h"
#include "table/growth.pb.h"
#include "table/spells.pb.h"
#include "vz/zip.h"
#include <cmath>
#include <fmt/format.h>

namespace {

/// Fractions are shown as percentages, everything else as whole numbers, rounded up as on the heroes' screens.
std::string valueText(const table::AttributeInfo& attribute, double value)
{
    if (isFraction(attribute))
        return fmt::format("{:.1f}%", value * 100);
    return std::to_string(static_cast<int64_t>(std::ceil(value)));
}

const table::SpellInfo* spellAtLevel(const table::SpellTeamUpgrade* step)
{
    return step && step->bind_spell_size() > 1 ? app.configUtils->getSpellInfoByEntry(step->bind_spell(1)) : nullptr;
}

std::string descriptionOf(const table::SpellInfo* spell)
{
    return spell ? text(spell->basic_des()) : "";
}

void forEachBonus(const table::SpellTeamUpgrade& step,
                  const std::function<void(const table::AttributeInfo&, double value)>& call)
{
    for (auto [kind, value] : vz::zip(step.attr_class(), step.attr_value()))
        if (auto attribute = kind ? app.configUtils->getAttributeInfoById(attributeOfClass(kind)) : nullptr)
            call(*attribute, value);
}

/// By how much the spell raises the attribute at that level; empty when it doesn't.
std::string bonusText(const table::SpellTeamUpgrade& step, const table::AttributeInfo& attribute)
{
    std::string found;
    forEachBonus(step, [&](auto& raised, double value) {
        if (raised.attr_id() == attribute.attr_id() && value > 0)
            found = valueText(raised, value);
    });
    return found;
}

}

std::vector<TeamSpell> getTeamSpells()
{
    std::vector<TeamSpell> spells;
    for (auto& row : app.configUtils->getVariable("PLAYER_TEAM_SPELL").pairs())
        if (auto spell = row.size() < 2 ? nullptr : app.configUtils->getSpellInfoByEntry(static_cast<int64_t>(row[0])))
            spells.push_back({spell, static_cast<int64_t>(row[1])});
    std::ranges::stable_sort(spells, {}, &TeamSpell::level);
    return spells;
}

const TeamSpell* LineModel::getTeamSpellInfo(int64_t spell) const
{
    auto found = std::ranges::find(teamSpells_, spell, [](auto& known) { return known.spell->entry(); });
    return found == teamSpells_.end() ? nullptr : &*found;
}

int64_t LineModel::getTeamSpellLevel(int64_t spell) const
{
    int64_t level = 0;
    for (auto& known : teamSpellLevel_)
        if (known.entry() == spell)
            level = known.level();
    return level;
}

const LineModel::Step* LineModel::getTeamSpellUpgradeInfo(int64_t spell, std::optional<int64_t> level) const
{
    return app.configUtils->getSpellTeamUpgradeWithLevel(spell, level.value_or(getTeamSpellLevel(spell)));
}

std::vector<const LineModel::Step*> LineModel::getAllActiveTeamSpell() const
{
    std::vector<const Step*> active;
    for (auto& known : teamSpells_)
        if (auto step = getTeamSpellUpgradeInfo(known.spell->entry()); step && step->level() > 0)
            active.push_back(step);
    return active;
}

std::vector<LineModel::Bonus> LineModel::getAllActiveTeamSpellAttrs() const
{
    struct Sum
    {
        const table::AttributeInfo* attribute = nullptr;
        double value = 0;
    };
    std::map<int64_t, Sum> sums; // by the attribute's id
    for (auto step : getAllActiveTeamSpell())
        forEachBonus(*step, [&](auto& attribute, double value) {
            Sum& sum = sums[attribute.attr_id()];
            sum.attribute = &attribute;
            sum.value += value;
        });
    std::vector<Bonus> bonuses;
    for (auto& [id, sum] : sums)
        if (sum.value >= 0) // only losses aren't shown
            bonuses.push_back({.name = text(sum.attribute->total_lang()),
                               .value = valueText(*sum.attribute, sum.value),
                               .newValue = "",
                               .attr_id = id});
    return bonuses;
}

std::vector<LineModel::Bonus> LineModel::getTeamSpellExtraAttr(int64_t spell) const
{
    std::vector<Bonus> bonuses;
    int64_t level = getTeamSpellLevel(spell);
    auto now = getTeamSpellUpgradeInfo(spell, level);
    if (!now)
        return bonuses;
    auto next = getTeamSpellUpgradeInfo(spell, level + 1); // null at the highest level
    forEachBonus(*now, [&](auto& attribute, double value) {
        if (value >= 0) // losses aren't shown; a 0 is, since the next level may raise it
            bonuses.push_back({.name = text(attribute.total_lang()),
                               .value = valueText(attribute, value),
                               .newValue = next ? bonusText(*next, attribute) : "---",
                               .attr_id = attribute.attr_id()});
    });
    return bonuses;
}

LineModel::NextEffect LineModel::getNextTeamSpellInfo(int64_t spell) const
{
    int64_t level = getTeamSpellLevel(spell);
    auto now = spellAtLevel(getTeamSpellUpgradeInfo(spell, level));
    auto changesEffect = [&](int64_t later) {
        auto step = getTeamSpellUpgradeInfo(spell, later);
        return step && spellAtLevel(step) != now;
    };
    int64_t next = std::min(level + 1, MAX_TEAM_SPELL_LEVEL);
    while (next < MAX_TEAM_SPELL_LEVEL && !changesEffect(next))
        next++;
    return {.level = level,
            .description = descriptionOf(now),
            .nextLevel = next,
            .nextDescription = descriptionOf(spellAtLevel(getTeamSpellUpgradeInfo(spell, next)))};
}

std::string LineModel::getTeamSpellDesc(int64_t spell) const
{
    auto known = getTeamSpellInfo(spell);
    bool isLocked = known && app.role().getRoleLevel() < known->level;
    int64_t level = isLocked ? MAX_TEAM_SPELL_LEVEL : getTeamSpellLevel(spell); // a locked spell shows its best effect
    return descriptionOf(spellAtLevel(getTeamSpellUpgradeInfo(spell, level)));
}

void LineModel::RequestUpgradeTeamSpell(int64_t spell)
{
    msg::TeamSpellUpgradeReq request;
    request.set_entry(spell);
    request.set_lineup(lineTypeId_); // the reply tells the new power of this line-up
    send(request);
}

void LineModel::onTeamSpellUpgradeRes(const msg::TeamSpellUpgradeRes& reply)
{
    auto before = teamSpellLevel_;
    for (auto& known : teamSpellLevel_)
        if (known.entry() == reply.entry())
            known.set_level(reply.level());
    curAbility_ = reply.ability();
    app.events.dispatch(SHOW_ATTRSTYLETYPE, {before, teamSpellLevel_}); // the gained attributes
    app.events.dispatch(SHOW_ABILITY_TEMP);                             // the line-up's new power
    app.events.dispatch(TEAM_SPELL_UPGRADE_SUCCESS);
}
