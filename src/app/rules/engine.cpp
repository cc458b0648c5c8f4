#include "app/rules/engine.h"
#include "app/config/Configs.h"
#include "app/config/tables.h"
#include "app/models/logic/JsonInput.h"
#include "app/models/logic/JsonWriter.h"
#include "vz/Json.h"
#include "vz/Log.h"

const logic::Resources& fightRows()
{
    static std::map<std::string, logic::Resources> known; // by the folder with the tables
    auto [rows, isNew] = known.try_emplace(tableFiles().folder());
    if (isNew)
        rows->second.loadFolder(rows->first + "/text", [](const std::string& line) { vz::logError("{}", line); });
    return rows->second;
}

// --- messages as the engine reads them, field by field under the same names

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;
using vz::Json;

Json toJson(const Message& message);

Json toJson(const Message& message, const Reflection& reflection, const FieldDescriptor& field, int place)
{
    bool isList = place >= 0;
    switch (field.cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT64:
        return isList ? reflection.GetRepeatedInt64(message, &field, place) : reflection.GetInt64(message, &field);
    case FieldDescriptor::CPPTYPE_DOUBLE:
        return isList ? reflection.GetRepeatedDouble(message, &field, place) : reflection.GetDouble(message, &field);
    case FieldDescriptor::CPPTYPE_BOOL:
        return reflection.GetBool(message, &field);
    case FieldDescriptor::CPPTYPE_STRING:
        return reflection.GetString(message, &field);
    case FieldDescriptor::CPPTYPE_MESSAGE:
        return toJson(isList ? reflection.GetRepeatedMessage(message, &field, place)
                             : reflection.GetMessage(message, &field));
    default:
        return nullptr;
    }
}

Json toJson(const Message& message)
{
    Json record = Json::object();
    auto& reflection = *message.GetReflection();
    std::vector<const FieldDescriptor*> fields;
    reflection.ListFields(message, &fields);
    for (auto field : fields) {
        if (!field->is_repeated()) {
            record[field->name()] = toJson(message, reflection, *field, -1);
            continue;
        }
        Json list = Json::array();
        for (int i = 0; i < reflection.FieldSize(message, field); i++)
            list.push_back(toJson(message, reflection, *field, i));
        record[field->name()] = std::move(list);
    }
    return record;
}

void fromJson(const Json& record, Message& message)
{
    auto& reflection = *message.GetReflection();
    for (auto& [name, value] : record.items()) {
        auto field = message.GetDescriptor()->FindFieldByName(name);
        if (!field || value.is_null())
            continue;
        if (field->is_repeated()) {
            for (auto& one : value) {
                if (field->cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE)
                    fromJson(one, *reflection.AddMessage(&message, field));
                else if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT64)
                    reflection.AddInt64(&message, field, one.get<int64_t>());
            }
            continue;
        }
        switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT64:
            reflection.SetInt64(&message, field, value.get<int64_t>());
            break;
        case FieldDescriptor::CPPTYPE_DOUBLE:
            reflection.SetDouble(&message, field, value.get<double>());
            break;
        case FieldDescriptor::CPPTYPE_BOOL:
            reflection.SetBool(&message, field, value.get<bool>());
            break;
        case FieldDescriptor::CPPTYPE_STRING:
            reflection.SetString(&message, field, value.get<std::string>());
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
    static logic::JsonInput reader;
    logic::JsonInput::Fight input;
    Json text = {{"attacker", toJson(attacker)}, {"defender", toJson(defender)}, {"option", toJson(option)}};
    if (!reader.read(text.dump(), input, error))
        return nullptr;
    return engine.Fight(input.attacker, input.defender, input.option, error);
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

msg::FightResult resultOf(const logic::Battle& battle)
{
    msg::FightResult result;
    fromJson(vz::readJson(logic::toJson(battle.result)), result);
    return result;
}

msg::FightArg reporterArg(msg::FightArg fight, const google::protobuf::RepeatedPtrField<msg::FightResult>& results)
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
