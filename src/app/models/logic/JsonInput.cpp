#include "app/models/logic/JsonInput.h"
#include "app/models/logic/numbers.h"
#include <stdexcept>

namespace logic {
namespace {

using simdjson::dom::element;
using simdjson::dom::element_type;
using simdjson::dom::object;

/// An object of the input. A member that is null counts as missing.
class Record
{
public:
    explicit Record(element value, const char* what) : Record(toObject(value, what)) {}

    bool has(const char* name) const
    {
        element value;
        return get(name, value);
    }
    double number(const char* name, double otherwise = 0) const
    {
        element value;
        return get(name, value) ? asNumber(value, name) : otherwise;
    }
    int code(const char* name, int otherwise = 0) const { return whole(number(name, otherwise)); }
    int64_t id(const char* name) const { return entryOf(number(name)); }
    std::string text(const char* name) const
    {
        element value;
        std::string_view text;
        return get(name, value) && !value.get(text) ? std::string(text) : std::string();
    }
    /// Whether the record has this member, with any value but false.
    bool isSwitchedOn(const char* name) const
    {
        element value;
        return get(name, value) && simdjson::to_string(value) != "false";
    }
    bool isTrue(const char* name) const
    {
        element value;
        bool is = false;
        return get(name, value) && !value.get(is) && is;
    }
    /// A number, or one written as text; anything else is 0.
    double numberOrText(const char* name) const
    {
        element value;
        if (!get(name, value))
            return 0;
        double number = 0;
        if (!value.get(number))
            return number;
        return std::atof(text(name).c_str());
    }
    std::optional<Record> record(const char* name) const
    {
        element value;
        return get(name, value) ? std::optional(Record(value, name)) : std::nullopt;
    }
    template<class Entry, class Read>
    void list(const char* name, std::vector<Entry>& entries, Read read) const
    {
        element value;
        if (!get(name, value))
            return;
        simdjson::dom::array array;
        if (value.get(array)) {
            object empty; // some programs write an empty list as {}
            if (value.get(empty) || empty.size() != 0)
                throw std::invalid_argument(std::string(name) + " is no list");
            return;
        }
        constexpr size_t MAX_SIZE = 10000; // far beyond every fight
        if (array.size() > MAX_SIZE)
            throw std::invalid_argument(std::string(name) + " is too long");
        entries.reserve(array.size());
        for (element entry : array)
            entries.push_back(read(entry));
    }
    template<class Entry, class Read>
    void records(const char* name, std::vector<Entry>& entries, Read read) const
    {
        list(name, entries, [&](element entry) { return read(Record(entry, name)); });
    }
    void ids(const char* name, std::vector<int64_t>& entries) const
    {
        list(name, entries, [&](element entry) { return entry.is_null() ? 0 : entryOf(asNumber(entry, name)); });
    }

    static double asNumber(element value, const char* name)
    {
        double number;
        if (value.get(number))
            throw std::invalid_argument(std::string(name) + " is no number");
        return number;
    }

private:
    explicit Record(object members) : members_(members), next_(members.begin()) {}
    static object toObject(element value, const char* what)
    {
        object members;
        if (value.get(members))
            throw std::invalid_argument(std::string(what) + " is no record");
        return members;
    }

    /// Members are mostly in the order in which they are read, so the search begins after the last one that was found.
    bool get(const char* name, element& value) const
    {
        const std::string_view key(name);
        for (auto member = next_; member != members_.end(); ++member)
            if (member.key() == key)
                return take(member, value);
        for (auto member = members_.begin(); member != next_; ++member)
            if (member.key() == key)
                return take(member, value);
        return false;
    }
    bool take(object::iterator member, element& value) const
    {
        value = member.value();
        next_ = ++member;
        return !value.is_null();
    }

    object members_;
    mutable object::iterator next_;
};

SpellArg readSpell(const Record& spell)
{
    return {spell.id("id"), spell.number("level"), spell.number("offset")};
}

FightUnitArg readUnit(const Record& record)
{
    FightUnitArg unit;
    unit.refer = record.id("refer");
    unit.name = entryOf(record.numberOrText("name")); // the id of a text; for a unit without a name, an empty text
    unit.clas = record.code("clas");
    unit.vocation_id = record.code("vocation_id");
    unit.gender = record.code("gender");
    unit.level = record.number("level");
    unit.star = record.number("star");
    unit.star_level = record.number("star_level");
    unit.quality = record.number("quality");
    unit.grade = record.number("grade");
    unit.ability = record.number("ability");
    unit.position = record.code("position");
    unit.strike = record.id("strike");
    unit.tran = record.id("tran");
    unit.aureole = record.id("aureole");
    unit.spell1_rate = record.number("spell1_rate");
    record.records("spells", unit.spells, readSpell);
    record.records("attrs", unit.attrs, [](const Record& attribute) {
        return AttributeArg{attribute.code("type"), attribute.number("value")};
    });
    return unit;
}

FightUnitDelta readDelta(const Record& record)
{
    FightUnitDelta delta{record.code("pos"), record.number("refer"), {}};
    record.records("deltas", delta.deltas, [](const Record& change) {
        return AttributeDelta{change.code("attr"), change.number("scale"), change.number("value")};
    });
    return delta;
}

FightTeamArg readTeam(const Record& record)
{
    const std::optional<Record> info = record.record("team_info");
    if (!info)
        throw std::invalid_argument("team_info is missing");
    FightTeamArg team;
    team.team_info.source = info->code("source");
    team.team_info.refer = info->number("refer");
    team.team_info.district = info->number("district");
    team.team_info.level = info->number("level");
    team.team_info.name = info->text("name");
    info->ids("lineups", team.team_info.lineups);
    info->records("units", team.team_info.units, readUnit);
    info->records("spells", team.team_info.spells, readSpell);
    info->ids("super_pris", team.team_info.super_pris); // the heroes in the order of their ultimates
    record.records("effects", team.effects, readSpell); // further spells of the team, which the fight's mode adds
    record.records("deltas", team.deltas, readDelta);
    if (const std::optional<Record> delta = record.record("team_delta"))
        team.energy = delta->number("energy");
    return team;
}

Option readOption(const Record& record)
{
    Option option;
    option.fight_type = record.code("fight_type");
    option.mode = record.code("mode");
    option.max_tick = record.code("max_tick");
    option.flag = record.code("flag");
    option.max_star = record.code("max_star", 3);
    record.list("except_units", option.except_units,
                [](element place) { return whole(Record::asNumber(place, "except_units")); });
    option.reporter_mode = record.isTrue("reporter_mode");
    record.list("urandom", option.urandom, [](element value) { return Record::asNumber(value, "urandom"); });
    record.records("commands", option.commands, [](const Record& op) {
        return Op{op.code("tick"), op.code("guid"), op.code("spell"), op.code("flag"), op.code("mode")};
    });
    option.fight_env = record.code("fight_env");
    option.round = record.code("round", 1);
    option.revision = record.numberOrText("revision"); // results have it as a text, and it may be taken from there
    option.force = record.isSwitchedOn("force");       // servers may also send 1 or a text
    return option;
}

}

bool JsonInput::read(std::string_view text, Fight& fight, std::string& error)
{
    element root;
    if (const auto fault = parser_.parse(text.data(), text.size()).get(root)) {
        error = simdjson::error_message(fault);
        return false;
    }
    try {
        const Record input(root, "input");
        if (!input.has("attacker") || !input.has("defender")) {
            const auto state = [&](const char* side) { return input.has(side) ? "given" : "nil"; };
            error = std::string("attacker ") + state("attacker") + " defender " + state("defender");
            return false;
        }
        fight.attacker = readTeam(*input.record("attacker"));
        fight.defender = readTeam(*input.record("defender"));
        if (const std::optional<Record> option = input.record("option"))
            fight.option = readOption(*option);
        return true;
    } catch (const std::invalid_argument& fault) {
        error = fault.what();
        return false;
    }
}

}
