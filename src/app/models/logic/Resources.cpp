#include "app/models/logic/Resources.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/constants.h"
#include "app/models/logic/numbers.h"
#include <algorithm>
#include <cstdio>

namespace logic {

using rows::TextTable;
using rows::Value;

std::string numberText(double x)
{
    char text[40];
    std::snprintf(text, sizeof text, "%.14g", x);
    return text;
}

namespace {

/// The columns of a table by name. A column that isn't there reads as its default.
class Columns
{
public:
    explicit Columns(const TextTable& table) : table_(table) {}

    bool next() { return ++row_ < static_cast<int>(table_.rows.size()); }

    const Value* cell(const char* name)
    {
        auto [known, isNew] = index_.try_emplace(name, 0);
        if (isNew)
            known->second = table_.column(name);
        return known->second < 0 ? nullptr : &table_.rows[row_][known->second];
    }
    double number(const char* name, double otherwise = 0)
    {
        auto value = cell(name);
        if (!value || value->kind == Value::None)
            return otherwise;
        return value->kind == Value::Text ? std::atof(value->text.c_str()) : value->number();
    }
    int64_t whole(const char* name) { return static_cast<int64_t>(std::clamp(number(name), -9e15, 9e15)); }
    int flag(const char* name) { return logic::whole(number(name)); }
    std::string text(const char* name)
    {
        auto value = cell(name);
        return !value || value->kind == Value::None ? ""
               : value->kind == Value::Text         ? value->text
                                                    : numberText(value->number());
    }
    std::vector<int64_t> wholes(const char* name)
    {
        std::vector<int64_t> all;
        if (auto value = cell(name))
            for (auto& each : value->list)
                all.push_back(each.whole());
        return all;
    }

private:
    const TextTable& table_;
    int row_ = -1;
    std::unordered_map<const char*, int> index_; // by the literal's address
};

double numberOrZero(const std::string& text)
{
    char* end = nullptr;
    const double number = std::strtod(text.c_str(), &end);
    return text.find_first_not_of(" \t", static_cast<size_t>(end - text.c_str())) == std::string::npos ? number : 0;
}

/// A list that is written with square brackets or with braces.
std::optional<Value> readList(std::string text)
{
    std::ranges::replace(text, '[', '{');
    std::ranges::replace(text, ']', '}');
    auto value = rows::readBraces(text);
    return value && value->kind == Value::List ? std::move(value) : std::nullopt;
}

std::vector<double> numbers(const Value& list)
{
    std::vector<double> all;
    for (auto& each : list.list)
        all.push_back(each.number());
    return all;
}

double at(const Value& list, size_t i)
{
    return i < list.list.size() ? list.list[i].number() : 0;
}

}

void Resources::load(const Source& table, double revision, const Report& report)
{
    this->revision = revision;
    loadSettings(table, report);
    loadSpells(table, report);
    loadHeroes(table, report);
    loadNpcs(table, report);
}

bool Resources::loadFolder(const std::string& folder, const Report& report)
{
    std::string error;
    const auto source = [&](const std::string& name) {
        const auto text = rows::readFile(folder + "/" + name);
        auto table = text ? rows::readTable(*text, error, rows::Fields::Any) : std::nullopt;
        if (!table)
            report(folder + "/" + name + ": " + (text ? error : "no such table"));
        return table;
    };
    const auto version = rows::readFile(folder + "/version");
    const auto number = version ? rows::readValue(*version, error) : std::nullopt;
    if (!number) {
        report(folder + " holds no tables");
        return false;
    }
    load(source, number->number(), report);
    return true;
}

void Resources::loadSettings(const Source& source, const Report& report)
{
    auto table = source("variables");
    if (!table)
        return;
    Columns row(*table);
    while (row.next()) {
        std::string key = row.text("key"), value = row.text("value");
        auto number = [&](double& setting) { setting = numberOrZero(value); };
        auto list = [&](auto take) {
            if (auto read = readList(value))
                take(*read);
            else
                report("variables " + key + " is no list: " + value);
        };
        auto attributes = [&](std::optional<std::vector<AttrValue>>& setting) {
            list([&](const Value& read) {
                setting.emplace();
                for (auto& pair : read.list)
                    setting->push_back({static_cast<int>(at(pair, 0)), at(pair, 1)});
            });
        };
        if (key == "FIGHTATTR_CONSTANT")
            attributes(fightAttrConstant);
        else if (key == "FIGHTATTR_NPC_CONSTANT")
            attributes(fightAttrNpcConstant);
        else if (key == "SPELL_RATE")
            list([&](const Value& read) {
                spellRates.clear();
                for (auto& tier : read.list) {
                    auto& steps = spellRates.emplace_back();
                    for (auto& step : tier.list)
                        steps.push_back({at(step, 0), at(step, 1)});
                }
            });
        else if (key == "FIGHTATTR_CLASS")
            list([&](const Value& read) {
                fightAttrClass.clear();
                for (auto& each : read.list)
                    fightAttrClass.push_back(each.whole());
            });
        else if (key == "TEAM_ANGER_TIMES")
            list([&](const Value& read) { teamAngerTimes = numbers(read); });
        else if (key == "TEAMSKILL_DAMAGE")
            list([&](const Value& read) { teamskillDamage = numbers(read); });
        else if (key == "TEAMSKILL_NUMBER")
            list([&](const Value& read) { teamskillNumber = numbers(read); });
        else if (key == "NPC_WEAPON_AWAKEN")
            list([&](const Value& read) {
                npcWeaponAwaken.clear();
                for (auto& pair : read.list)
                    npcWeaponAwaken.emplace_back(at(pair, 0), static_cast<int64_t>(at(pair, 1)));
            });
        else if (key == "TEAM_ANGER_LIMIT")
            number(teamAngerLimit);
        else if (key == "TEAM_ANGER_INIT")
            number(teamAngerInit);
        else if (key == "HERO_ANGER_LIMIT")
            number(heroAngerLimit);
        else if (key == "TEAM_ANGER_ENDTURN")
            number(teamAngerEndturn);
        else if (key == "PVE_INIT_ANGER")
            number(pveInitAnger);
    }
}

namespace {

/// Stages as the row writes them. False: the row can't be used.
bool readStages(Columns& row, EffectRow& effect, const Resources::Report& report)
{
    std::string entry = numberText(static_cast<double>(effect.entry));
    auto cell = row.cell("perdamage_delay");
    if (!cell || cell->kind == Value::None) {
        report("effect_info no perdamage_delay, entry:" + entry);
        return false;
    }
    std::string text = row.text("perdamage_delay");
    auto read = rows::readBraces(text);
    if (!read) {
        report("effect_info perdamage_delay invalid, entry:" + entry + ", perdamage_delay:" + text);
        return false;
    }
    if (read->kind != Value::List || (!read->list.empty() && read->list[0].kind != Value::List)) {
        report("effect_info perdamage_delay invalid, entry:" + entry + ", perdamage_delay:" + text);
        effect.stages = {{0, true, 1, true}};
        return true;
    }
    for (auto& stage : read->list)
        effect.stages.push_back({at(stage, 0), !stage.list.empty(), truncate(at(stage, 1)), stage.list.size() > 1});
    return true;
}

void readShow(Columns& row, EffectRow::Show& show)
{
    show.animation_type = row.number("animation_type");
    show.hit_effect_id = row.number("hit_effect_id");
    show.hit_effect_zoom = row.number("hit_effect_zoom", 1);
    show.hit_shock = row.number("hit_shock");
    show.hit_effect_position = row.number("hit_effect_position");
    show.hit_sound_id = row.number("hit_sound_id");
    show.hit_sound_delay = row.number("hit_sound_delay");
    show.fly_effect_id = row.number("fly_effect_id");
    show.fly_effect_zoom = row.number("fly_effect_zoom", 1);
    show.fly_effect_x = row.number("fly_effect_x");
    show.fly_effect_y = row.number("fly_effect_y");
    show.fly_sound_id = row.number("fly_sound_id");
    show.fly_sound_delay = row.number("fly_sound_delay");
    show.effect_shock = row.number("effect_shock");
    show.buff_effect_id = row.number("buff_effect_id");
    show.buff_effect_position = row.number("buff_effect_position");
    show.repel_distance = row.number("repel_distance");
    show.repel_height = row.number("repel_height");
    show.many_hit = row.number("many_hit");
    std::string actions = row.text("enemy_hit_action");
    for (size_t from = 0; from <= actions.size();) {
        size_t comma = std::min(actions.find(',', from), actions.size());
        show.enemy_hit_action.push_back(actions.substr(from, comma - from));
        from = comma + 1;
    }
}

/// Effects with a negative delay act so many ticks after all the others of their spell.
void fixDelays(std::vector<EffectRow*>& effects)
{
    double longest = 0;
    for (auto effect : effects) {
        if (effect->delay < 0)
            continue;
        double end = effect->delay == 0 ? 1 : effect->delay;
        if (effect->effect_type == 1 || effect->effect_type == 2)
            for (auto& stage : effect->stages)
                end += stage.delay;
        longest = std::max(longest, end);
    }
    for (auto effect : effects)
        if (effect->delay < 0)
            effect->delay = whole(longest - effect->delay);
}

}

void Resources::loadSpells(const Source& source, const Report& report)
{
    if (auto table = source("spell_info")) {
        Columns row(*table);
        while (row.next()) {
            auto spell = std::make_unique<SpellRow>();
            spell->entry = row.whole("entry");
            spell->name = row.whole("name");
            spell->spellClass = row.flag("class");
            spell->trigger = row.flag("trigger");
            spell->energy = row.number("energy");
            spell->bar = row.number("bar");
            spell->aar = row.number("aar");
            spell->cast_style = row.number("cast_style");
            spell->speed = row.number("speed");
            spell->offset = row.number("offset");
            spell->duration = row.number("duration");
            spell->hp_under = row.number("hp_under");
            spell->can_change = row.flag("can_change");
            spell->chance = row.whole("chance");
            spell->show = {row.number("action_name"),  row.text("cast_action"),    row.text("play_sound"),
                           row.text("spirit"),         row.text("action_style"),   row.number("play_sound_delay"),
                           row.number("ghost"),        row.number("screen_scale"), row.number("magic_type"),
                           row.number("strokes_words")};
            spells[spell->entry] = std::move(spell);
        }
    }
    if (auto table = source("spell_initiative_effect")) {
        Columns row(*table);
        while (row.next()) {
            auto effect = std::make_unique<EffectRow>();
            effect->entry = row.whole("entry");
            effect->spell_id = row.whole("spell_id");
            effect->effect_type = row.flag("effect_type");
            effect->target = row.flag("target");
            effect->live_by_giver = row.flag("live_by_giver");
            effect->speed = row.number("speed");
            effect->duration = row.flag("duration");
            effect->duration_end_type = row.flag("duration_end_type");
            effect->delay = row.flag("delay");
            effect->chance = row.number("chance");
            effect->max_stack = row.number("max_stack");
            effect->debuff = row.flag("debuff");
            effect->control = row.flag("control");
            effect->can_cleanup = row.flag("can_cleanup");
            effect->dead_keep = row.flag("dead_keep");
            effect->remove_by_giverdeath = row.flag("remove_by_giverdeath");
            if (auto arguments = row.cell("arg"))
                for (size_t i = 0; i < std::min<size_t>(arguments->list.size(), 13); i++)
                    effect->arg[i] = arguments->list[i].number();
            effect->arg_add = {row.number("arg9_add"), row.number("arg10_add"), row.number("arg11_add"),
                               row.number("arg12_add")};
            if (!readStages(row, *effect, report))
                continue;
            readShow(row, effect->show);
            auto& stored = effects[effect->entry];
            if (stored) // an entry that repeats: the later row counts, its spell lists both
                replaced_.push_back(std::move(stored));
            stored = std::move(effect);
            if (auto spell = find(spells, stored->spell_id))
                (*spell)->effects.push_back(stored.get());
        }
    }
    for (auto& [entry, spell] : spells)
        fixDelays(spell->effects);
}

void Resources::loadHeroes(const Source& source, const Report& report)
{
    if (auto table = source("hero_spell_info")) {
        Columns row(*table);
        while (row.next())
            heroSpells[row.whole("entry")] = {row.whole("normal_attack_spell"), row.whole("tran_spell"),
                                              row.whole("aureole"), row.wholes("spell")};
    }
    if (auto table = source("hero_info")) {
        Columns row(*table);
        while (row.next())
            heroes[row.whole("entry")] = {
                row.whole("entry"),      row.whole("name"),          row.flag("class"),
                row.flag("vocation_id"), row.flag("gender"),         row.wholes("equip"),
                row.number("image_id"),  row.number("head_icon_id"), row.number("image_zoom_rate", 1)};
    }
    if (auto table = source("hero_upgrade")) {
        struct Grade
        {
            int64_t grade;
            SpellPair strike, skill, aux, super, aureole, tran_spell, spell;
        };
        std::unordered_map<int64_t, std::vector<Grade>> byHero;
        Columns row(*table);
        while (row.next()) {
            auto pairs = readList(row.text("spell_fight"));
            if (!pairs || !std::ranges::all_of(pairs->list, [](auto& pair) { return pair.kind == Value::List; }))
                continue;
            Grade grade{row.whole("grade"), {}, {}, {}, {}, {}, {}, {}};
            double level = row.number("spell_level");
            for (auto& pair : pairs->list) {
                SpellPair spell{static_cast<int64_t>(at(pair, 1)), level};
                switch (static_cast<int>(at(pair, 0))) {
                case 100:
                    grade.strike = spell;
                    break;
                case 1:
                    grade.skill = spell;
                    break;
                case 2:
                    grade.aux = spell;
                    break;
                case 5:
                    grade.super = spell;
                    break;
                case 6:
                    grade.aureole = spell;
                    break;
                case 7:
                    grade.tran_spell = spell;
                    break;
                case 101:
                    grade.spell = spell;
                    break;
                default:
                    break;
                }
            }
            // Only aux spells may come as an extra.
            if (auto extra = this->spell(grade.spell.entry); extra && extra->spellClass != SPELL_CLASS_AUX)
                grade.spell = {};
            byHero[row.whole("hero_entry")].push_back(grade);
        }
        for (auto& [hero, grades] : byHero) {
            std::ranges::stable_sort(grades, {}, &Grade::grade);
            HeroUpgradeSpells now;
            for (auto& grade : grades) {
                auto carry = [](SpellPair& kept, const SpellPair& given) { kept = given.entry ? given : kept; };
                carry(now.strike, grade.strike);
                carry(now.aux, grade.aux);
                carry(now.skill, grade.skill);
                carry(now.super, grade.super);
                carry(now.aureole, grade.aureole);
                carry(now.tran_spell, grade.tran_spell);
                bool isKnown =
                    std::ranges::any_of(now.spells, [&](auto& known) { return known.entry == grade.spell.entry; });
                if (grade.spell.entry && !isKnown)
                    now.spells.push_back(grade.spell);
                heroUpgrades[hero][grade.grade] = now;
            }
        }
    }
    (void)report;
}

void Resources::loadNpcs(const Source& source, const Report& report)
{
    if (auto table = source("npc_info")) {
        Columns row(*table);
        while (row.next()) {
            NpcRow npc{row.whole("entry"),
                       row.whole("hero_entry"),
                       row.whole("hero_spell"),
                       row.number("level"),
                       row.flag("class"),
                       row.number("quality"),
                       row.whole("upgrade"),
                       row.number("teamanger_init"),
                       row.number("spell1_rate"),
                       {},
                       row.number("body_y"),
                       row.number("height_y"),
                       row.number("image_zoom_rate", 1)};
            if (auto base = row.cell("attr_base"))
                npc.attr_base = numbers(*base);
            npcs[npc.entry] = std::move(npc);
        }
    }
    if (auto table = source("npc_group_info")) {
        Columns row(*table);
        while (row.next()) {
            NpcGroupRow group{row.wholes("npc"), row.number("ability"), row.whole("name"), {}};
            if (auto spells = readList(row.text("spells")))
                for (auto& each : spells->list)
                    group.spells.push_back(each.whole());
            npcGroups[row.whole("entry")] = std::move(group);
        }
    }
    if (auto table = source("expression")) {
        Columns row(*table);
        while (row.next()) {
            if (auto formula = Formula::read(row.text("expression")))
                expressions.insert_or_assign(row.whole("entry"), std::move(*formula));
            else
                report("expression entry:" + row.text("entry") + " error");
        }
    }
    if (auto table = source("weapon_awaken_info")) {
        Columns row(*table);
        while (row.next())
            weaponAwakens[row.whole("entry")][row.whole("level")] = {row.whole("spell"), row.number("spell_level")};
    }
    if (auto table = source("npc_spell_level")) {
        Columns row(*table);
        while (row.next())
            npcSpellLevels[row.whole("npc_level")] = row.number("spell_level");
    }
}

const SpellPair* Resources::weaponAwaken(int64_t weapon, double heroLevel) const
{
    int64_t level = 0;
    for (auto& [bound, awakening] : npcWeaponAwaken) {
        if (bound >= heroLevel) {
            level = awakening;
            break;
        }
    }
    auto levels = find(weaponAwakens, weapon);
    return levels ? find(*levels, level) : nullptr;
}

double Resources::npcSpellLevel(double level) const
{
    auto found = level == std::floor(level) ? find(npcSpellLevels, static_cast<int64_t>(level)) : nullptr;
    return found ? *found : 0;
}

// --- the check of the data

namespace {

std::string text(int64_t number)
{
    return std::to_string(number);
}

void checkSpell(const Resources& res, const SpellRow& spell, const Resources::Report& report)
{
    std::string entry = text(spell.entry);
    constexpr int64_t MAY_STAND_WITHOUT_RATE = 903101;
    if (spell.chance == 0) {
        if (spell.trigger == SPELL_TRIGGER_BY_ROUND && spell.entry != MAY_STAND_WITHOUT_RATE)
            report("spell info:" + entry + " trigger by round spell rate(chance) is 0");
    } else if (spell.chance < 1 || spell.chance > static_cast<int64_t>(res.spellRates.size())) {
        report("spell info:" + entry + " spell rate(chance):" + text(spell.chance) + " not found");
    }

    // Lasting effects of one type share their limit and keep within it.
    std::unordered_map<int, std::pair<double, int>> stacks;
    for (auto effect : spell.effects) {
        if (effect->effect_type == 69)
            break;
        if (effect->duration <= 0)
            continue;
        auto [stack, isNew] = stacks.try_emplace(effect->effect_type, effect->max_stack, 0);
        if (stack->second.first != effect->max_stack || ++stack->second.second > effect->max_stack) {
            report("spell info:" + entry + " effect max_stack invalid");
            break;
        }
    }
}

void checkEffect(const Resources& res, const EffectRow& effect, const Resources::Report& report)
{
    std::string entry = text(effect.entry);
    if (effect.effect_type == 1 || effect.effect_type == 2) {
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

    auto spell = res.spell(effect.spell_id);
    bool beforeFight = spell && (spell->trigger == SPELL_TRIGGER_BEFORE_FIGHT ||
                                 spell->trigger == SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION);
    int kind = effect.duration_end_type;
    std::string start = "effect_info duration end type == " + text(kind);
    if (kind == EFFECT_DURATION_END_BY_SOURCE || kind == EFFECT_DURATION_END_BY_ROUND) {
        if (effect.duration <= 0)
            report(start + " and duration <= 0, entry:" + entry);
        else if (spell && kind == EFFECT_DURATION_END_BY_SOURCE && beforeFight)
            report(start + " and spell is before fight, entry:" + entry);
        else if (spell && kind == EFFECT_DURATION_END_BY_ROUND && !beforeFight)
            report(start + " and spell is not before fight, entry:" + entry);
    } else if (kind != EFFECT_DURATION_END_BY_TARGET) {
        report(start + " invalid");
    }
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
        if (skill->energy != 1000)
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

/// Rows of a table in the order of their entries, so that the report is the same each time.
template<class Map>
auto sorted(const Map& map)
{
    std::vector<std::pair<int64_t, const typename Map::mapped_type*>> all;
    for (auto& [entry, row] : map)
        all.emplace_back(entry, &row);
    std::ranges::sort(all, {}, [](auto& pair) { return pair.first; });
    return all;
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
    for (auto& [entry, npc] : sorted(npcs)) {
        std::string start = "npc info:" + text(entry);
        auto hero = find(heroes, npc->hero_entry);
        if (!hero) {
            report(start + " hero entry:" + text(npc->hero_entry) + " hero info not found");
            continue;
        }
        if (!heroSpells.contains(npc->hero_spell))
            report(start + " hero spell:" + text(npc->hero_spell) + " hero spell not found");
        if (hero->heroClass == 1 && !heroUpgrade(npc->hero_spell, npc->upgrade))
            report(start + " hero spell:" + text(npc->hero_spell) + " upgrade:" + text(npc->upgrade) +
                   " hero upgrade not found");
    }
    for (auto& [entry, group] : sorted(npcGroups))
        for (int64_t npc : group->npc)
            if (npc && !npcs.contains(npc))
                report("npc group info:" + text(entry) + " npc:" + text(npc) + " not found");
    for (auto& [entry, group] : sorted(npcGroups))
        for (int64_t spell : group->spells)
            if (!this->spell(spell))
                report("npc group info:" + text(entry) + " spell:" + text(spell) + " not found");
    for (auto& [weapon, levels] : sorted(weaponAwakens)) {
        for (auto& [level, pair] : sorted(*levels)) {
            std::string start = "weapon awaken: entry:" + text(weapon) + " level:" + text(level);
            auto spell = this->spell(pair->entry);
            if (!spell)
                report(start + " spell info not found");
            else if (spell->spellClass == SPELL_CLASS_PAS)
                report(start + " spell class is passive");
            else if (spell->trigger != SPELL_TRIGGER_BEFORE_FIGHT &&
                     spell->trigger != SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION)
                report(start + " spell trigger is not before fight");
        }
    }
}

}
