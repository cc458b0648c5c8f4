#include "app/rules/engine.h"
#include "app/config/Configs.h"
#include "app/config/tables.h"
#include "app/models/logic/numbers.h"
#include "vz/Json.h"
#include "vz/Log.h"
#include "vz/Text.h"

const logic::Resources& battleResources()
{
    static std::map<std::string, logic::Resources> loaded; // by folder: tests use tables of several folders
    const std::string& folder = tableFiles().folder();
    auto [entry, isNew] = loaded.try_emplace(folder);
    auto& resources = entry->second;
    if (isNew)
        resources.loadFolder(folder + "/text", [](const std::string& line) { vz::logError("{}", line); });
    return resources;
}

// --- from messages to the engine's input

namespace {

// The engine has entries of data rows as int64_t, counts and codes as int, and everything else as double, even the ids
// of players and districts. These two clamp what is too large.
using logic::entryOf;
using logic::whole;

double number(int64_t value)
{
    return static_cast<double>(value);
}

template<class Records>
auto each(const Records& records, auto read)
{
    std::vector<decltype(read(records[0]))> entries;
    entries.reserve(records.size());
    for (auto& record : records)
        entries.push_back(read(record));
    return entries;
}

logic::SpellArg unitSpellOf(const msg::FightUnitSpell& spell)
{
    return {entryOf(spell.id()), number(spell.level())};
}

logic::AttributeArg attributeOf(const msg::FightUnitAttr& attribute)
{
    return {whole(attribute.type()), attribute.value()};
}

logic::FightUnitArg unitOf(const msg::FightUnitArg& unit)
{
    return {.refer = entryOf(unit.refer()),
            .name = entryOf(unit.name()),
            .clas = whole(unit.clas()),
            .vocation_id = whole(unit.vocation_id()),
            .gender = whole(unit.gender()),
            .level = number(unit.level()),
            .star = number(unit.star()),
            .star_level = number(unit.star_level()),
            .quality = number(unit.quality()),
            .grade = number(unit.grade()),
            .ability = number(unit.ability()),
            .position = whole(unit.position()),
            .strike = entryOf(unit.strike()),
            .tran = entryOf(unit.tran()),
            .aureole = entryOf(unit.aureole()),
            .spells = each(unit.spells(), unitSpellOf),
            .spell1_rate = number(unit.spell1_rate()),
            .attrs = each(unit.attrs(), attributeOf)};
}

logic::SpellArg spellOf(const msg::FightTeamSpell& spell)
{
    return {entryOf(spell.id()), number(spell.level()), number(spell.offset())};
}

logic::FightUnitDelta deltaOf(const msg::FightUnitDelta& delta)
{
    return {whole(delta.pos()), number(delta.refer()), each(delta.deltas(), [](auto& change) {
                return logic::AttributeDelta{whole(change.attr()), change.scale(), change.value()};
            })};
}

logic::FightTeamArg teamOf(const msg::FightTeamArg& team)
{
    auto& info = team.team_info();
    return {.team_info = {.source = whole(info.source()),
                          .refer = number(info.refer()),
                          .district = number(info.district()),
                          .level = number(info.level()),
                          .lineups = each(info.lineups(), entryOf),
                          .units = each(info.units(), unitOf),
                          .spells = each(info.spells(), spellOf),
                          .super_pris = each(info.super_pris(), entryOf),
                          .name = info.name()},
            .effects = each(team.effects(), spellOf),
            .deltas = each(team.deltas(), deltaOf),
            .energy = number(team.team_delta().energy())};
}

logic::Option optionOf(const msg::Option& option)
{
    logic::Option defaults;
    return {.fight_type = whole(option.fight_type()),
            .mode = whole(option.mode()),
            .max_tick = whole(option.max_tick()),
            .flag = whole(option.flag()),
            .max_star = option.has_max_star() ? whole(option.max_star()) : defaults.max_star,
            .except_units = each(option.except_units(), whole),
            .reporter_mode = option.reporter_mode(),
            .urandom = each(option.urandom(), number),
            .commands = each(option.commands(),
                             [](auto& op) {
                                 return logic::Op{whole(op.tick()), whole(op.guid()), whole(op.spell()),
                                                  whole(op.flag()), whole(op.mode())};
                             }),
            .fight_env = whole(option.fight_env()),
            .round = option.has_round() ? whole(option.round()) : defaults.round,
            .revision = number(option.revision()),
            .force = option.force()};
}

// --- from the engine's results to messages

/// The engine has its whole numbers as doubles.
int64_t toInteger(double value)
{
    return entryOf(value);
}

/// Rounds a sum of fractions to 14 digits, so that a whole number stays one.
double sum(double value)
{
    return vz::toNumber(logic::numberText(value)).value_or(0);
}

/// Adds the state in which each unit has ended the wave, such as its hit points.
void put(const std::vector<logic::FightUnitDelta>& deltas, google::protobuf::RepeatedPtrField<msg::FightUnitDelta>& all)
{
    for (auto& delta : deltas) {
        auto& record = *all.Add();
        record.set_pos(delta.pos);
        record.set_refer(toInteger(delta.refer));
        for (auto& change : delta.deltas) {
            auto& entry = *record.add_deltas();
            entry.set_attr(change.attr);
            entry.set_scale(change.scale);
            entry.set_value(change.value);
        }
    }
}

/// Copies the statistics of a unit, or the sums of its whole team.
void put(const logic::FightUnitStat& stat, msg::FightUnitStat& record)
{
    record.set_pos(stat.pos);
    record.set_refer(toInteger(stat.refer));
    record.set_damage(sum(stat.damage));
    record.set_heal(sum(stat.heal));
    record.set_hp(toInteger(stat.hp));
    record.set_max_hp(toInteger(stat.max_hp));
    record.set_anger(toInteger(stat.anger));
    record.set_max_anger(toInteger(stat.max_anger));
    record.set_super_damage(toInteger(stat.super_damage));
    record.set_skill_damage(toInteger(stat.skill_damage));
    record.set_aux_damage(toInteger(stat.aux_damage));
    record.set_kill(toInteger(stat.kill));
    record.set_injure(toInteger(stat.injure));
    record.set_ability(toInteger(stat.ability));
}

/// Adds the statistics of each unit, and when it has died.
void put(const std::vector<logic::FightUnitStat>& stats, google::protobuf::RepeatedPtrField<msg::FightUnitStat>& all)
{
    for (auto& stat : stats) {
        auto& record = *all.Add();
        put(stat, record);
        record.set_died_order(stat.died_order);
    }
}

// --- a stored fight

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using vz::Json;

void fromJson(const Json& record, Message& message);

/// Adds an element to a list of messages or whole numbers. In a list of numbers, everything else counts as 0.
void addFromJson(const Json& value, Message& message, const FieldDescriptor& list)
{
    auto& reflection = *message.GetReflection();
    if (list.cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE)
        fromJson(value, *reflection.AddMessage(&message, &list));
    else if (list.cpp_type() == FieldDescriptor::CPPTYPE_INT64)
        reflection.AddInt64(&message, &list, value.is_number() ? entryOf(value.get<double>()) : 0);
}

/// Fills a message from JSON: each field from the value of the same name. Single numbers may be written as text, as
/// results have `revision`. Invalid ones become 0.
void fromJson(const Json& record, Message& message)
{
    auto& reflection = *message.GetReflection();
    for (auto& [name, value] : record.items()) {
        auto field = message.GetDescriptor()->FindFieldByName(name);
        if (!field || value.is_null())
            continue;
        if (field->is_repeated()) {
            for (auto& element : value)
                addFromJson(element, message, *field);
            continue;
        }
        switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT64:
            reflection.SetInt64(&message, field, entryOf(vz::numberIn(record, name)));
            break;
        case FieldDescriptor::CPPTYPE_DOUBLE:
            reflection.SetDouble(&message, field, vz::numberIn(record, name));
            break;
        case FieldDescriptor::CPPTYPE_BOOL:
            reflection.SetBool(&message, field, value == true);
            break;
        case FieldDescriptor::CPPTYPE_STRING:
            reflection.SetString(&message, field, vz::textIn(record, name));
            break;
        case FieldDescriptor::CPPTYPE_MESSAGE:
            fromJson(value, *reflection.MutableMessage(&message, field));
            break;
        default:
            break;
        }
    }
}

}

std::unique_ptr<logic::Battle> createBattle(logic::Engine& engine, const msg::FightTeamArg& attacker,
                                            const msg::FightTeamArg& defender, const msg::Option& option,
                                            std::string& error)
{
    constexpr int MAX_COMMANDS = 10000; // far beyond every fight
    if (option.commands_size() > MAX_COMMANDS) {
        error = "too many commands";
        return nullptr;
    }
    return engine.Fight(teamOf(attacker), teamOf(defender), optionOf(option), error);
}

std::optional<msg::FightArg> readFight(const std::string& json)
{
    auto record = vz::readJson(json);
    if (!record.is_object() || !record.contains("attacker") || !record.contains("defender") ||
        !record.contains("option"))
        return {};
    msg::FightArg fight;
    fromJson(record["attacker"], *fight.add_attackers());
    fromJson(record["defender"], *fight.add_defenders());
    fromJson(record["option"], *fight.add_options());
    fight.set_fight_type(fight.options(0).fight_type());
    return fight;
}

msg::Op messageOf(const logic::Op& op)
{
    msg::Op command;
    command.set_tick(op.tick);
    command.set_guid(op.guid);
    command.set_spell(op.spell);
    command.set_flag(op.flag);
    command.set_mode(op.mode);
    return command;
}

msg::FightResult resultOf(const logic::Battle& battle)
{
    auto& from = battle.result;
    msg::FightResult result;
    result.set_result(from.result);
    result.set_star(from.star);
    if (from.surrender) // otherwise the format leaves this field out
        result.set_surrender(true);
    result.mutable_except_units()->Assign(from.except_units.begin(), from.except_units.end());
    put(from.attacker.deltas, *result.mutable_attacker_deltas());
    put(from.defender.deltas, *result.mutable_defender_deltas());
    put(from.attacker.stats, *result.mutable_attacker_stats());
    put(from.defender.stats, *result.mutable_defender_stats());
    put(from.attacker.team_stats, *result.mutable_attacker_team_stats());
    put(from.defender.team_stats, *result.mutable_defender_team_stats());
    result.set_attacker_district(toInteger(from.attacker.district));
    result.set_defender_district(toInteger(from.defender.district));
    result.set_attacker_refer(toInteger(from.attacker.refer));
    result.set_defender_refer(toInteger(from.defender.refer));
    result.mutable_attacker_team_delta()->set_energy(toInteger(from.attacker.energy));
    result.mutable_defender_team_delta()->set_energy(toInteger(from.defender.energy));
    for (auto& op : from.commands)
        *result.add_commands() = messageOf(op);
    result.set_revision(from.revision);
    result.set_tick(from.tick);
    result.set_upload(from.upload);
    return result;
}

msg::FightArg replayInput(msg::FightArg fight, const google::protobuf::RepeatedPtrField<msg::FightResult>& results)
{
    if (fight.options().empty())
        return fight;
    auto first = fight.options(0);
    fight.clear_options();
    for (auto& result : results) {
        auto& wave = *fight.add_options();
        wave = first;
        wave.set_reporter_mode(true);
        wave.set_round(fight.options_size());
        *wave.mutable_commands() = result.commands();
    }
    return fight;
}
