#include "app/models/logic/JsonWriter.h"
#include <charconv>
#include <cmath>

namespace logic {
namespace {

/// Builds a JSON text and adds the commas by itself.
class Writer
{
public:
    Writer() { text_.reserve(4096); }

    Writer& open(char bracket)
    {
        separate();
        text_ += bracket;
        needsComma_ = false;
        return *this;
    }
    Writer& close(char bracket)
    {
        text_ += bracket;
        needsComma_ = true;
        return *this;
    }
    Writer& key(std::string_view name)
    {
        separate();
        text_ += '"';
        text_ += name;
        text_ += "\":";
        needsComma_ = false;
        return *this;
    }
    /// Writes a number with up to 14 digits. Infinity and NaN, which JSON doesn't have, become null.
    void value(double number)
    {
        separate();
        constexpr int DIGITS = 14;
        constexpr double TOO_LONG = 1e14;
        char digits[32];
        const bool isWhole = std::fabs(number) < TOO_LONG && number == std::floor(number);
        if (!std::isfinite(number))
            text_ += "null";
        else if (isWhole)
            text_.append(digits, std::to_chars(digits, std::end(digits), static_cast<int64_t>(number)).ptr);
        else
            text_.append(digits,
                         std::to_chars(digits, std::end(digits), number, std::chars_format::general, DIGITS).ptr);
    }
    void value(bool flag)
    {
        separate();
        text_ += flag ? "true" : "false";
    }
    /// Writes a text in quotes. Quotes, backslashes and control characters in it are escaped.
    void value(std::string_view text)
    {
        separate();
        text_ += '"';
        for (const char c : text) {
            if (c == '"' || c == '\\') {
                text_ += '\\';
                text_ += c;
            } else if (c == '\n') {
                text_ += "\\n";
            } else if (static_cast<unsigned char>(c) < 0x20) {
                constexpr char HEX[] = "0123456789abcdef";
                text_ += "\\u00";
                text_ += HEX[c >> 4];
                text_ += HEX[c & 15];
            } else {
                text_ += c;
            }
        }
        text_ += '"';
    }
    template<class Value>
    Writer& member(std::string_view name, const Value& is)
    {
        key(name);
        if constexpr (std::is_same_v<Value, bool>)
            value(is);
        else if constexpr (std::is_arithmetic_v<Value>)
            value(static_cast<double>(is));
        else
            value(std::string_view(is));
        return *this;
    }
    template<class Entries, class Write>
    void list(const Entries& entries, Write write)
    {
        if (entries.empty()) { // in this format an empty list is {}, not []
            open('{').close('}');
            return;
        }
        open('[');
        for (const auto& entry : entries)
            write(entry);
        close(']');
    }

    std::string take() { return std::move(text_); }

private:
    void separate()
    {
        if (needsComma_)
            text_ += ',';
        needsComma_ = true;
    }

    std::string text_;
    bool needsComma_ = false;
};

/// Opens an object and writes the unit's statistics into it. The caller can add more members, then closes the object.
Writer& openStat(Writer& json, const FightUnitStat& stat)
{
    return json.open('{')
        .member("pos", stat.pos)
        .member("refer", stat.refer)
        .member("damage", stat.damage)
        .member("heal", stat.heal)
        .member("hp", stat.hp)
        .member("max_hp", stat.max_hp)
        .member("anger", stat.anger)
        .member("max_anger", stat.max_anger)
        .member("super_damage", stat.super_damage)
        .member("skill_damage", stat.skill_damage)
        .member("aux_damage", stat.aux_damage)
        .member("kill", stat.kill)
        .member("injure", stat.injure)
        .member("ability", stat.ability);
}

void writeSide(Writer& json, const std::string& name, const FightResult::Side& side)
{
    json.key(name + "_deltas").list(side.deltas, [&](const FightUnitDelta& delta) {
        json.open('{').member("pos", delta.pos).member("refer", delta.refer).key("deltas");
        json.list(delta.deltas, [&](const AttributeDelta& change) {
            json.open('{').member("attr", change.attr).member("scale", change.scale).member("value", change.value);
            json.close('}');
        });
        json.close('}');
    });
    json.key(name + "_stats").list(side.stats, [&](const FightUnitStat& stat) {
        openStat(json, stat).member("died_order", stat.died_order).close('}');
    });
    json.key(name + "_team_stats");
    openStat(json, side.team_stats).close('}');
    json.member(name + "_district", side.district).member(name + "_refer", side.refer);
    json.key(name + "_team_delta").open('{').member("energy", side.energy).close('}');
}

void writeStates(Writer& json, const std::vector<Tracer::UnitState>& units)
{
    json.list(units, [&](const Tracer::UnitState& unit) {
        json.open('{').member("guid", unit.guid).member("pos", unit.pos).member("refer", unit.refer);
        json.member("hp", unit.hp).member("max_hp", unit.max_hp);
        json.member("anger", unit.anger).member("max_anger", unit.max_anger).close('}');
    });
}

}

std::string toJson(const FightResult& result)
{
    Writer json;
    json.open('{').member("result", result.result).member("star", result.star);
    if (result.surrender)
        json.member("surrender", true);
    if (!result.except_units.empty())
        json.key("except_units").list(result.except_units, [&](int place) { json.value(double(place)); });
    writeSide(json, "attacker", result.attacker);
    writeSide(json, "defender", result.defender);
    if (!result.commands.empty()) {
        json.key("commands").list(result.commands, [&](const Op& op) {
            json.open('{').member("tick", op.tick).member("guid", op.guid).member("spell", op.spell);
            json.member("flag", op.flag).member("mode", op.mode).close('}');
        });
    }
    json.member("revision", result.revision).member("tick", result.tick).member("upload", result.upload).close('}');
    return json.take();
}

std::string toJson(const std::vector<Tracer::Record>& trace)
{
    Writer json;
    json.list(trace, [&](const Tracer::Record& record) {
        json.open('{').member("tick", record.tick).member("error", record.error);
        json.member("attacker_anger", record.attacker.anger).member("attacker_max_anger", record.attacker.max_anger);
        json.member("defender_anger", record.defender.anger).member("defender_max_anger", record.defender.max_anger);
        if (record.hasTeams) {
            json.key("attacker");
            writeStates(json, record.attacker.units);
            json.key("defender");
            writeStates(json, record.defender.units);
        }
        if (!record.ops.empty())
            json.key("ops").list(record.ops, [&](const std::string& op) { json.value(std::string_view(op)); });
        json.close('}');
    });
    return json.take();
}

std::string toJson(std::string_view text)
{
    Writer json;
    json.value(text);
    return json.take();
}

}
