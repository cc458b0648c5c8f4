/*
 * Turns named text tables into the rows, maps and settings that fights look up. A `Source` yields
 * a table, `eachRow` walks it with a `Columns` cursor, and a reader builds a row from the cells it
 * asks for by name. Order matters: effects attach themselves to spells that are already stored,
 * and the grades of heroes look up the class of a spell. `spells`, `effects` and `replaced_` own
 * their rows, while the list in a spell holds bare pointers to effects, so an effect must live as
 * long as its spell.
 */
#include "app/models/logic/Resources.h"
#include "app/models/logic/constants.h"
#include "app/models/logic/numbers.h"
#include <algorithm>
#include <cstdio>

namespace logic {

using rows::TextTable;
using rows::Value;

std::string numberText(double x)
{
    // The longest result has 21 characters: a sign, 14 digits, a point and an exponent such as
    // e-308.
    char text[40];
    // 14 digits leave out rounding errors: with all 17, the sum of 0.1 and 0.2 would be 0.30000000000000004.
    std::snprintf(text, sizeof text, "%.14g", x);
    return text;
}

namespace {

std::vector<double> numbers(const Value& list)
{
    std::vector<double> all;
    for (auto& each : list.list)
        all.push_back(each.number());
    return all;
}

std::vector<int64_t> wholeNumbers(const Value& list)
{
    std::vector<int64_t> all;
    for (auto& each : list.list)
        all.push_back(each.whole());
    return all;
}

// An index past the end gives 0, so a short pair such as {5} reads as 5 and 0.
double at(const Value& list, size_t i)
{
    return i < list.list.size() ? list.list[i].number() : 0;
}

/// Reads the columns of a table by name. A missing column has its default value.
class Columns
{
public:
    // Holds a reference, so the table must outlive the cursor.
    explicit Columns(const TextTable& table) : table_(table) {}

    // The cursor starts before the first row, so this must return true once before a cell is read.
    // An empty table ends at once.
    bool next() { return ++row_ < static_cast<int>(table_.rows.size()); }

    // Null if the table has no such column. An empty cell is a value of kind `None` instead, so
    // callers test for both. The pointer leads into the table and is valid as long as that is.
    const Value* cell(const char* name)
    {
        // The 0 is a placeholder until the column has been looked up. A negative result is kept
        // too, so a missing column isn't searched for again in each row. The key is a pointer:
        // equal names at two addresses merely cost a second lookup, but a buffer whose text
        // changes would get the column of its earlier text.
        auto [known, isNew] = index_.try_emplace(name, 0);
        if (isNew)
            known->second = table_.column(name);
        return known->second < 0 ? nullptr : &table_.rows[row_][known->second];
    }
    // `otherwise` stands in for a missing column or an empty cell, not for bad text: "12abc" gives
    // 12 and "abc" gives 0.
    double number(const char* name, double otherwise = 0)
    {
        auto value = cell(name);
        if (!value || value->kind == Value::None)
            return otherwise;
        return value->kind == Value::Text ? std::atof(value->text.c_str()) : value->number();
    }
    // The value passes through a double, so entries are exact up to 2^53.
    int64_t whole(const char* name) { return entryOf(number(name)); }
    // The member `whole` hides the free function of that name, hence the `logic::`.
    int code(const char* name) { return logic::whole(number(name)); }
    // Missing and empty cells both give "". A cell with the number 12 gives "12", so callers can
    // treat it like text.
    std::string text(const char* name)
    {
        auto value = cell(name);
        return !value || value->kind == Value::None ? ""
               : value->kind == Value::Text         ? value->text
                                                    : numberText(value->number());
    }
    std::vector<int64_t> wholeNumbers(const char* name)
    {
        auto value = cell(name);
        return value ? logic::wholeNumbers(*value) : std::vector<int64_t>{};
    }

private:
    const TextTable& table_;
    int row_ = -1;
    std::unordered_map<const char*, int> index_; // by the literal's address
};

// A table that the source doesn't have is skipped, which leaves the data it would fill as it was.
// The table is gone when this returns, so `read` must copy what it wants to keep.
void eachRow(const Resources::Source& source, const char* name, const std::function<void(Columns&)>& read)
{
    auto table = source(name);
    if (!table)
        return;
    Columns row(*table);
    while (row.next())
        read(row);
}

/// The number in a text; 0 if anything but spaces follows it.
double numberOrZero(const std::string& text)
{
    // `strtod` moves `end` behind the part it could read, and the rest may hold only spaces and
    // tabs: "12 " gives 12, but "12px" gives 0. Without a number `end` stays at the start and the
    // result is 0 as well.
    char* end = nullptr;
    const double number = std::strtod(text.c_str(), &end);
    return text.find_first_not_of(" \t", static_cast<size_t>(end - text.c_str())) == std::string::npos ? number : 0;
}

/// A list that is written with square brackets or with braces.
std::optional<Value> readList(std::string text)
{
    // Works on its own copy of the text: "[1,[2,3]]" becomes "{1,{2,3}}". Brackets within quoted
    // parts are replaced too.
    std::ranges::replace(text, '[', '{');
    std::ranges::replace(text, ']', '}');
    auto value = rows::readBareValue(text);
    // A readable value that is no list, such as 5, counts as a failure too.
    return value && value->kind == Value::List ? std::move(value) : std::nullopt;
}

// Each inner list is an id and a value: {{3,0.5}} gives id 3 with 0.5. A missing value becomes 0.
std::vector<AttrValue> attributesOf(const Value& list)
{
    std::vector<AttrValue> all;
    for (auto& pair : list.list)
        all.push_back({static_cast<int>(at(pair, 0)), at(pair, 1)});
    return all;
}

// The nesting is tier, step, pair: {{{2,0.1},{5,0.3}}} is one tier with two steps. An empty tier
// keeps its place, because spells refer to tiers by position.
std::vector<std::vector<RateStep>> ratesOf(const Value& list)
{
    std::vector<std::vector<RateStep>> tiers;
    for (auto& tier : list.list) {
        auto& steps = tiers.emplace_back();
        for (auto& step : tier.list)
            steps.push_back({at(step, 0), at(step, 1)});
    }
    return tiers;
}

/// The levels of npcs' weapons. Each pair holds the highest level of the npcs for which it counts, and the level that
/// their weapons have.
std::vector<std::pair<double, int64_t>> awakeningsOf(const Value& list)
{
    std::vector<std::pair<double, int64_t>> all;
    for (auto& pair : list.list)
        all.emplace_back(at(pair, 0), static_cast<int64_t>(at(pair, 1)));
    return all;
}

}

// Spells must come before heroes, since `loadHeroes` asks for the class of extra spells. None of
// the loaders empties its map, so call this once on a fresh object.
void Resources::load(const Source& table, double revision, const Report& report)
{
    this->revision = revision;
    loadSettings(table, report);
    loadSpells(table, report);
    loadHeroes(table);
    loadNpcs(table);
    loadFormulas(table, report);
    loadNpcSpells(table);
}

// The `version` file decides whether the folder counts: without a readable one nothing is loaded.
// Once it has been read the result is true, even if single tables are missing or unreadable. Those
// are reported and then skipped by `eachRow`.
bool Resources::loadFolder(const std::string& folder, const Report& report)
{
    std::string error;
    const auto source = [&](const std::string& name) {
        const auto text = rows::readFile(folder + "/" + name);
        auto table = text ? rows::readTable(*text, error, rows::Fields::MayBeMissing) : std::nullopt;
        // `error` is shared by all reads and may still hold an earlier message, so a file that
        // can't be read gets a text of its own.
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

// Keys that the table lacks keep the defaults from the class, and keys that neither map knows are
// ignored. If a key occurs twice, the later usable row counts.
void Resources::loadSettings(const Source& source, const Report& report)
{
    // The pointers lead to this object's own fields, so a number that is found can be stored
    // without a case for each key.
    const std::unordered_map<std::string, double*> numbersByKey{
        {"TEAM_ANGER_LIMIT", &teamAngerLimit}, {"TEAM_ANGER_INIT", &teamAngerInit},
        {"HERO_ANGER_LIMIT", &heroAngerLimit}, {"TEAM_ANGER_ENDTURN", &teamAngerEndturn},
        {"PVE_INIT_ANGER", &pveInitAnger},
    };
    const std::unordered_map<std::string, std::function<void(const Value& list)>> listsByKey{
        {"FIGHTATTR_CONSTANT", [&](auto& list) { fightAttrConstant = attributesOf(list); }},
        {"FIGHTATTR_NPC_CONSTANT", [&](auto& list) { fightAttrNpcConstant = attributesOf(list); }},
        {"FIGHTATTR_CLASS", [&](auto& list) { fightAttrClass = wholeNumbers(list); }},
        {"SPELL_RATE", [&](auto& list) { spellRates = ratesOf(list); }},
        {"TEAM_ANGER_TIMES", [&](auto& list) { teamAngerTimes = numbers(list); }},
        {"TEAMSKILL_DAMAGE", [&](auto& list) { teamskillDamage = numbers(list); }},
        {"TEAMSKILL_NUMBER", [&](auto& list) { teamskillNumber = numbers(list); }},
        {"NPC_WEAPON_AWAKEN", [&](auto& list) { npcWeaponAwaken = awakeningsOf(list); }},
    };
    eachRow(source, "variables", [&](Columns& row) {
        std::string key = row.text("key"), value = row.text("value");
        // `find` returns a pointer to the mapped value, which is itself a pointer to the field,
        // hence the two stars.
        if (auto number = find(numbersByKey, key)) {
            **number = numberOrZero(value);
        } else if (auto take = find(listsByKey, key)) {
            // A text that is no list is reported and leaves the field as it was. An unreadable
            // number above becomes 0 without a report.
            if (auto list = readList(value))
                (*take)(*list);
            else
                report("variables " + key + " is no list: " + value);
        }
    });
}

namespace {

/// Reads the stages in which an effect acts. Reports every wrong cell, but only returns false if the cell is
/// unreadable: then the row can't be used.
bool readStages(Columns& row, EffectRow& effect, const Resources::Report& report)
{
    std::string entry = numberText(static_cast<double>(effect.entry));
    auto cell = row.cell("perdamage_delay");
    if (!cell || cell->kind == Value::None) {
        report("effect_info no perdamage_delay, entry:" + entry);
        return false;
    }
    std::string text = row.text("perdamage_delay");
    auto read = rows::readBareValue(text);
    // The first element decides: {{0,0.5},{3,0.5}} is a list of stages, {3,1} is not. An empty
    // list passes and leaves the effect without stages.
    bool isListOfStages =
        read && read->kind == Value::List && (read->list.empty() || read->list[0].kind == Value::List);
    if (!isListOfStages)
        report("effect_info perdamage_delay invalid, entry:" + entry + ", perdamage_delay:" + text);
    // Already reported above, since an unreadable text is no list of stages either.
    if (!read)
        return false;
    if (!isListOfStages) { // the effect acts in one stage, without a delay
        effect.stages = {{.delay = 0, .hasDelay = true, .share = 1, .hasShare = true}};
        return true;
    }
    // The two flags keep a missing number apart from a written 0: {4} has a delay but no share,
    // and {} has neither.
    for (auto& stage : read->list) // the ticks before it, and its share of the damage or healing
        effect.stages.push_back({.delay = at(stage, 0),
                                 .hasDelay = !stage.list.empty(),
                                 .share = toFourDecimals(at(stage, 1)),
                                 .hasShare = stage.list.size() > 1});
    return true;
}

/// The parts between the commas. A text without a comma is a single part.
std::vector<std::string> splitAtCommas(const std::string& text)
{
    std::vector<std::string> parts;
    // The `<=` lets an empty text give one empty part, and "a," give "a" and "". After the last
    // part `from` is one past the size, which ends the loop.
    for (size_t from = 0; from <= text.size();) {
        const size_t comma = std::min(text.find(',', from), text.size());
        parts.push_back(text.substr(from, comma - from));
        from = comma + 1;
    }
    return parts;
}

// The two zooms default to 1, so that an empty cell means the normal size. A written 0 stays 0.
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
    show.enemy_hit_action = splitAtCommas(row.text("enemy_hit_action"));
}

/// Effects with a negative delay act so many ticks after all the others of their spell.
void fixDelays(std::vector<EffectRow*>& effects)
{
    // Two passes are needed, because an effect with a negative delay may stand in the list before
    // those it has to wait for.
    double lastEnd = 0; // of those others
    for (auto effect : effects) {
        if (effect->delay < 0)
            continue;
        double end = std::max(effect->delay, 1); // no effect lands before the first tick
        // Each stage's delay counts from the stage before it, so the sum gives the last one: a
        // delay of 2 with stages of 0 and 3 ends at 5.
        if (actsInStages(effect->effect_type))   // only such effects use the stages of their rows
            for (auto& stage : effect->stages)
                end += stage.delay;
        lastEnd = std::max(lastEnd, end);
    }
    // With a last end of 5, a delay of -1 becomes 6. If all delays are negative the last end is 0,
    // and -2 becomes 2.
    for (auto effect : effects)
        if (effect->delay < 0)
            effect->delay = whole(lastEnd - effect->delay); // later by its amount, since it is negative
}

// The list of effects stays empty here; `loadSpells` fills it when it reads their table.
std::unique_ptr<SpellRow> readSpell(Columns& row)
{
    auto spell = std::make_unique<SpellRow>();
    spell->entry = row.whole("entry");
    spell->name = row.whole("name");
    spell->spellClass = row.code("class");
    spell->trigger = row.code("trigger");
    spell->energy = row.number("energy");
    spell->bar = row.number("bar");
    spell->aar = row.number("aar");
    spell->cast_style = row.number("cast_style");
    spell->speed = row.number("speed");
    spell->offset = row.number("offset");
    spell->duration = row.number("duration");
    spell->hp_under = row.number("hp_under");
    spell->can_change = row.code("can_change");
    spell->chance = row.whole("chance");
    // The values follow the order of the fields in `SpellRow::Show`. Many have the same type, so
    // two swapped ones would still compile.
    spell->show = {row.number("action_name"),  row.text("cast_action"),    row.text("play_sound"),
                   row.text("spirit"),         row.text("action_style"),   row.number("play_sound_delay"),
                   row.number("ghost"),        row.number("screen_scale"), row.number("magic_type"),
                   row.number("strokes_words")};
    return spell;
}

/// Null for a row that can't be used.
std::unique_ptr<EffectRow> readEffect(Columns& row, const Resources::Report& report)
{
    auto effect = std::make_unique<EffectRow>();
    effect->entry = row.whole("entry");
    effect->spell_id = row.whole("spell_id");
    effect->effect_type = row.code("effect_type");
    effect->target = row.code("target");
    effect->live_by_giver = row.code("live_by_giver");
    effect->speed = row.number("speed");
    effect->duration = row.code("duration");
    effect->duration_end_type = row.code("duration_end_type");
    effect->delay = row.code("delay");
    effect->chance = row.number("chance");
    effect->max_stack = row.number("max_stack");
    effect->debuff = row.code("debuff");
    effect->control = row.code("control");
    effect->can_cleanup = row.code("can_cleanup");
    effect->dead_keep = row.code("dead_keep");
    effect->remove_by_giverdeath = row.code("remove_by_giverdeath");
    // A list longer than `arg` is cut off, and a shorter one leaves the remaining arguments at 0.
    if (auto arguments = row.cell("arg"))
        for (size_t i = 0; i < std::min(arguments->list.size(), effect->arg.size()); i++)
            effect->arg[i] = arguments->list[i].number();
    // Only the last four arguments grow with the spell's level: by so much for each.
    effect->arg_add = {row.number("arg9_add"), row.number("arg10_add"), row.number("arg11_add"),
                       row.number("arg12_add")};
    if (!readStages(row, *effect, report))
        return nullptr;
    readShow(row, effect->show);
    return effect;
}

}

// Runs in three steps: store all spells, attach the effects to them, then resolve the negative
// delays, which needs the complete list of each spell.
void Resources::loadSpells(const Source& source, const Report& report)
{
    eachRow(source, "spell_info", [&](Columns& row) {
        auto spell = readSpell(row);
        // `std::move` is just a cast here, so `spell->entry` can still be read for the key. A
        // later row with the same entry replaces the spell, which is harmless as no effects are
        // attached yet.
        spells[spell->entry] = std::move(spell);
    });
    eachRow(source, "spell_initiative_effect", [&](Columns& row) {
        auto effect = readEffect(row, report);
        // `readStages` has already reported the reason.
        if (!effect)
            return;
        auto& stored = effects[effect->entry];
        // The older row moves to `replaced_` instead of being destroyed, because its spell still
        // points to it.
        if (stored) // when an entry occurs twice the later row counts, but the spell lists both
            replaced_.push_back(std::move(stored));
        stored = std::move(effect);
        // An effect whose spell is unknown stays in `effects` and can be found by its entry. It is
        // in no spell's list, so a negative delay isn't resolved.
        if (auto spell = find(spells, stored->spell_id))
            (*spell)->effects.push_back(stored.get());
    });
    for (auto& [entry, spell] : spells)
        fixDelays(spell->effects);
}

namespace {

/// What one row of `hero_upgrade` adds to the grade before it.
struct Grade
{
    int64_t grade = 0;
    SpellPair strike, skill, aux, super, aureole, tran_spell, extra;

    /// The field for a spell, by the code in the row.
    SpellPair* place(int code)
    {
        constexpr int TRANSFORMED = 7, EXTRA = 101;
        switch (code) {
        case SPELL_CLASS_STRIKE:
            return &strike;
        case SPELL_CLASS_SKILL:
            return &skill;
        case SPELL_CLASS_AUX:
            return &aux;
        case SPELL_CLASS_SUPER:
            return &super;
        case SPELL_CLASS_AUREOLE:
            return &aureole;
        case TRANSFORMED:
            return &tran_spell;
        case EXTRA:
            return &extra;
        // `readGrade` skips pairs with such a code.
        default:
            return nullptr;
        }
    }
};

// Each pair is a code and a spell's entry, and the level of the row holds for all of them:
// {{7,5001}} with `spell_level` 3 sets `tran_spell` to entry 5001 at level 3. If one element is no
// list, the whole row is dropped. An empty list is valid and gives a grade without new spells.
std::optional<Grade> readGrade(Columns& row)
{
    auto pairs = readList(row.text("spell_fight"));
    if (!pairs || !std::ranges::all_of(pairs->list, [](auto& pair) { return pair.kind == Value::List; }))
        return std::nullopt;
    Grade grade{.grade = row.whole("grade")};
    double level = row.number("spell_level");
    for (auto& pair : pairs->list)
        if (auto place = grade.place(static_cast<int>(at(pair, 0))))
            *place = {static_cast<int64_t>(at(pair, 1)), level};
    return grade;
}

/// A spell stays until a later grade replaces it; extra spells add up.
void applyGrade(HeroUpgradeSpells& now, const Grade& grade)
{
    // An entry of 0 means that the grade gives no such spell, so the earlier one stays.
    auto carry = [](SpellPair& kept, const SpellPair& given) { kept = given.entry ? given : kept; };
    carry(now.strike, grade.strike);
    carry(now.aux, grade.aux);
    carry(now.skill, grade.skill);
    carry(now.super, grade.super);
    carry(now.aureole, grade.aureole);
    carry(now.tran_spell, grade.tran_spell);
    // Compares entries alone, so an extra spell that comes again keeps the level it had first.
    bool isKnown = std::ranges::any_of(now.spells, [&](auto& known) { return known.entry == grade.extra.entry; });
    if (grade.extra.entry && !isKnown)
        now.spells.push_back(grade.extra);
}

}

void Resources::loadHeroes(const Source& source)
{
    eachRow(source, "hero_spell_info", [&](Columns& row) {
        heroSpells[row.whole("entry")] = {row.whole("normal_attack_spell"), row.whole("tran_spell"),
                                          row.whole("aureole"), row.wholeNumbers("spell")};
    });
    eachRow(source, "hero_info", [&](Columns& row) {
        // The values follow the order of the fields in `HeroRow`; a new field there must be added
        // here in the same place.
        heroes[row.whole("entry")] = {
            row.whole("entry"),      row.whole("name"),          row.code("class"),
            row.code("vocation_id"), row.code("gender"),         row.wholeNumbers("equip"),
            row.number("image_id"),  row.number("head_icon_id"), row.number("image_zoom_rate", 1)};
    });
    // Rows are gathered first, since they may come in any order while each grade builds on the
    // lower ones.
    std::unordered_map<int64_t, std::vector<Grade>> byHero;
    eachRow(source, "hero_upgrade", [&](Columns& row) {
        auto grade = readGrade(row);
        if (!grade)
            return;
        // An extra spell that isn't in `spells` has no class to check and is kept.
        if (auto extra = spell(grade->extra.entry); extra && extra->spellClass != SPELL_CLASS_AUX)
            grade->extra = {}; // only aux spells can be extra ones
        byHero[row.whole("hero_entry")].push_back(*grade);
    });
    for (auto& [hero, grades] : byHero) {
        // Being stable, the sort leaves rows of the same grade in table order. Both are applied,
        // and the result after the later one is stored.
        std::ranges::stable_sort(grades, {}, &Grade::grade);
        HeroUpgradeSpells now;
        for (auto& grade : grades) {
            applyGrade(now, grade);
            // Stores a copy of all spells so far: if grade 1 gives a strike and grade 3 a skill,
            // grade 3 has both. Grade 2 has no entry unless the table has a usable row for it.
            heroUpgrades[hero][grade.grade] = now;
        }
    }
}

void Resources::loadNpcs(const Source& source)
{
    eachRow(source, "npc_info", [&](Columns& row) {
        // Null if the column is missing; the npc then gets an empty list.
        auto base = row.cell("attr_base");
        NpcRow npc{row.whole("entry"),
                   row.whole("hero_entry"),
                   row.whole("hero_spell"),
                   row.number("level"),
                   row.code("class"),
                   row.number("quality"),
                   row.whole("upgrade"),
                   row.number("teamanger_init"),
                   row.number("spell1_rate"),
                   base ? numbers(*base) : std::vector<double>{},
                   row.number("body_y"),
                   row.number("height_y"),
                   row.number("image_zoom_rate", 1)};
        npcs[npc.entry] = std::move(npc);
    });
    eachRow(source, "npc_group_info", [&](Columns& row) {
        // This column holds its list as text, unlike `npc`, whose cell is a list itself. If the
        // text is no list, the group gets no spells and nothing is reported.
        auto spells = readList(row.text("spells"));
        npcGroups[row.whole("entry")] = {row.wholeNumbers("npc"), row.number("ability"), row.whole("name"),
                                         spells ? wholeNumbers(*spells) : std::vector<int64_t>{}};
    });
}

/// The formulas by which attributes are computed.
void Resources::loadFormulas(const Source& source, const Report& report)
{
    eachRow(source, "expression", [&](Columns& row) {
        // A formula that can't be read is reported and skipped, so an earlier one with the same
        // entry stays. Otherwise the later row counts.
        if (auto formula = Formula::read(row.text("expression")))
            expressions.insert_or_assign(row.whole("entry"), std::move(*formula));
        else
            report("expression entry:" + row.text("entry") + " error");
    });
}

/// The spells of npcs' weapons, and the levels of their spells.
void Resources::loadNpcSpells(const Source& source)
{
    eachRow(source, "weapon_awaken_info", [&](Columns& row) {
        // Two keys lead to a spell: the weapon's entry, then its level of awakening.
        // `weaponAwaken` looks them up in this order.
        weaponAwakens[row.whole("entry")][row.whole("level")] = {row.whole("spell"), row.number("spell_level")};
    });
    eachRow(source, "npc_spell_level",
            [&](Columns& row) { npcSpellLevels[row.whole("npc_level")] = row.number("spell_level"); });
}

/// The spell of an npc's weapon. The npc's level decides how far the weapon is awakened.
const SpellPair* Resources::weaponAwaken(int64_t weapon, double npcLevel) const
{
    int64_t level = 0;
    // The first pair whose bound reaches the npc's level counts, so the pairs must be in ascending
    // order. With {10,1} and {20,2}, an npc of level 10 gets 1 and one of level 15 gets 2. Above
    // the last bound the level stays 0.
    for (auto& [bound, awakening] : npcWeaponAwaken) {
        if (bound >= npcLevel) {
            level = awakening;
            break;
        }
    }
    auto levels = find(weaponAwakens, weapon);
    // Null if the weapon has no row for this level. The pointer leads into `weaponAwakens`, so
    // callers mustn't free it.
    return levels ? find(*levels, level) : nullptr;
}

// Gives 0 for a level without a row, and for one such as 12.5, which the cast below would
// otherwise turn into 12.
double Resources::npcSpellLevel(double level) const
{
    if (level != std::floor(level)) // the table only has whole levels
        return 0;
    auto found = find(npcSpellLevels, static_cast<int64_t>(level));
    return found ? *found : 0;
}

}
