#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/Resources.h"
#include "app/models/logic/constants.h"
#include "app/models/logic/numbers.h"
#include <algorithm>

namespace logic {

namespace {

std::string text(int64_t number)
{
    return std::to_string(number);
}

/// Lasting effects of one type must have the same `max_stack`, and be no more than that. An `AFTER_CASTING` closes the
/// list of these effects: behind it, a spell can have others that needn't obey this rule.
bool hasValidStacks(const SpellRow& spell)
{
    std::unordered_map<int, std::pair<double, int>> stacks; // by type
    for (auto effect : spell.effects) {
        if (effect->effect_type == AFTER_CASTING)
            break;
        if (effect->duration <= 0)
            continue;
        auto [stack, isNew] = stacks.try_emplace(effect->effect_type, effect->max_stack, 0);
        auto& [maximum, count] = stack->second;
        if (maximum != effect->max_stack || ++count > effect->max_stack)
            return false;
    }
    return true;
}

void checkSpell(const Resources& res, const SpellRow& spell, const Resources::Report& report)
{
    std::string entry = text(spell.entry);
    constexpr int64_t AFTER_CHARGING = 903101; // follows when a monster has charged itself, so it needs no chance
    // `chance` is the number of a list in `spellRates`, counted from 1.
    const bool isListed = spell.chance >= 1 && spell.chance <= std::ssize(res.spellRates);
    if (spell.chance == 0) {
        if (spell.trigger == SPELL_TRIGGER_BY_ROUND && spell.entry != AFTER_CHARGING)
            report("spell info:" + entry + " trigger by round spell rate(chance) is 0");
    } else if (!isListed) {
        report("spell info:" + entry + " spell rate(chance):" + text(spell.chance) + " not found");
    }
    if (!hasValidStacks(spell))
        report("spell info:" + entry + " effect max_stack invalid");
}

/// Checks what the duration of an effect counts: actions of its target are always allowed, rounds only for spells that
/// are cast before the fight, and actions of its source only for all other spells.
void checkDuration(const Resources& res, const EffectRow& effect, const Resources::Report& report)
{
    int kind = effect.duration_end_type;
    if (kind == EFFECT_DURATION_END_BY_TARGET)
        return;
    std::string entry = text(effect.entry), start = "effect_info duration end type == " + text(kind);
    if (kind != EFFECT_DURATION_END_BY_SOURCE && kind != EFFECT_DURATION_END_BY_ROUND)
        return report(start + " invalid");
    if (effect.duration <= 0)
        return report(start + " and duration <= 0, entry:" + entry);
    auto spell = res.spell(effect.spell_id);
    if (!spell) // the effect belongs to none: other effects add it
        return;
    if (kind == EFFECT_DURATION_END_BY_SOURCE && isCastBeforeFight(spell->trigger))
        report(start + " and spell is before fight, entry:" + entry);
    if (kind == EFFECT_DURATION_END_BY_ROUND && !isCastBeforeFight(spell->trigger))
        report(start + " and spell is not before fight, entry:" + entry);
}

void checkEffect(const Resources& res, const EffectRow& effect, const Resources::Report& report)
{
    std::string entry = text(effect.entry);
    if (actsInStages(effect.effect_type)) {
        double sum = 0;
        for (auto& stage : effect.stages)
            sum += stage.share;
        if (sum < 0.99 || sum > 1.01)
            report("effect perdamage_delay error, entry:" + entry + ", sum: " + numberText(sum));
    }
    auto type = findEffectType(effect.effect_type);
    if (!type)
        report("effect_info entry:" + entry + " effect_type:" + text(effect.effect_type) + " not found");
    else if (type->check && !type->check(effect, report))
        report("effect_info invalid, entry:" + entry + ", type:" + text(effect.effect_type));
    checkDuration(res, effect, report);
}

void checkHeroSpells(const Resources& res, int64_t entry, const HeroSpellRow& set, const Resources::Report& report)
{
    std::string start = "hero_spell_info entry:" + text(entry);
    auto find = [&](int64_t spell) -> const SpellRow* {
        auto found = spell ? res.spell(spell) : nullptr;
        if (spell && !found)
            report(start + " spell not found, entry:" + text(spell));
        return found;
    };
    if (auto strike = find(set.normal_attack_spell); strike && strike->spellClass != SPELL_CLASS_STRIKE)
        report(start + " normal_attack_spell class is not 100");
    find(set.tran_spell);
    auto slot = [&](size_t i) { return i < set.spell.size() ? set.spell[i] : 0; };
    if (auto skill = find(slot(0))) {
        if (skill->spellClass != SPELL_CLASS_SKILL)
            report(start + "spell0 class is not skill");
        if (skill->trigger != SPELL_TRIGGER_BY_ANGER)
            report(start + "spell0 trigger is not 1");
        constexpr double FULL_ANGER = 1000; // skills use up all of it; ultimates need the team's energy instead
        if (skill->energy != FULL_ANGER)
            report(start + "spell0 energy is not 1000");
    }
    if (auto super = find(slot(1))) {
        if (super->spellClass != SPELL_CLASS_SUPER)
            report(start + " spell1 class is not super");
        if (super->trigger != SPELL_TRIGGER_BY_ANGER)
            report(start + "spell1 trigger is not 1");
    }
    if (auto aux = find(slot(2)); aux && aux->spellClass != SPELL_CLASS_AUX)
        report(start + " spell2 class is not aux");
    find(set.aureole);
}

/// The rows of a table sorted by entry, so that the report is always the same.
template<class Map>
auto sorted(const Map& map)
{
    std::vector<std::pair<int64_t, const typename Map::mapped_type*>> all;
    for (auto& [entry, row] : map)
        all.emplace_back(entry, &row);
    std::ranges::sort(all, {}, [](auto& pair) { return pair.first; });
    return all;
}

void checkNpc(const Resources& res, int64_t entry, const NpcRow& npc, const Resources::Report& report)
{
    std::string start = "npc info:" + text(entry);
    auto hero = Resources::find(res.heroes, npc.hero_entry);
    if (!hero) {
        report(start + " hero entry:" + text(npc.hero_entry) + " hero info not found");
        return;
    }
    if (!res.heroSpells.contains(npc.hero_spell))
        report(start + " hero spell:" + text(npc.hero_spell) + " hero spell not found");
    if (hero->hasGrades() && !res.heroUpgrade(npc.hero_spell, npc.upgrade))
        report(start + " hero spell:" + text(npc.hero_spell) + " upgrade:" + text(npc.upgrade) +
               " hero upgrade not found");
}

/// A hero with an awakened weapon casts its spell before the fight.
void checkWeaponSpell(const std::string& start, const SpellRow* spell, const Resources::Report& report)
{
    if (!spell)
        report(start + " spell info not found");
    else if (spell->spellClass == SPELL_CLASS_PAS) // players' heroes leave such spells out
        report(start + " spell class is passive");
    else if (!isCastBeforeFight(spell->trigger))
        report(start + " spell trigger is not before fight");
}

}

void Resources::check(const Report& report) const
{
    for (auto& [entry, spell] : sorted(spells))
        checkSpell(*this, **spell, report);
    for (auto& [entry, effect] : sorted(effects))
        checkEffect(*this, **effect, report);
    for (auto& [entry, set] : sorted(heroSpells))
        checkHeroSpells(*this, entry, *set, report);
    for (auto& [entry, npc] : sorted(npcs))
        checkNpc(*this, entry, *npc, report);
    for (auto& [entry, group] : sorted(npcGroups))
        for (int64_t npc : group->npc)
            if (npc && !npcs.contains(npc))
                report("npc group info:" + text(entry) + " npc:" + text(npc) + " not found");
    for (auto& [entry, group] : sorted(npcGroups)) // again, as the report lists all missing npcs first
        for (int64_t spell : group->spells)
            if (!this->spell(spell))
                report("npc group info:" + text(entry) + " spell:" + text(spell) + " not found");
    for (auto& [weapon, levels] : sorted(weaponAwakens))
        for (auto& [level, weaponSpell] : sorted(*levels))
            checkWeaponSpell("weapon awaken: entry:" + text(weapon) + " level:" + text(level),
                             spell(weaponSpell->entry), report);
}

}
