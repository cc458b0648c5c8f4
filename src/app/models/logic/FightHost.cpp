#include "app/models/logic/FightHost.h"
#include "app/models/logic/JsonWriter.h"
#include <ctime>

namespace logic {
namespace {

/// Stores every line of the engine's log.
class Recording : public BattleEnvironment
{
public:
    explicit Recording(const Resources& res) : BattleEnvironment(res) { isTracing = true; }
    void logBattle(std::string_view line) override { lines.append(line) += '\n'; }
    void logBattleError(std::string_view line) override { logBattle(line); }

    std::string lines;
};

/// A value on one line that people can read: {force=true,units={[1]={refer=7,},},}. What is nested deeper than the data
/// of any fight stays JSON.
std::string lineOf(simdjson::dom::element value, int levels = 10)
{
    std::string line = "{";
    simdjson::dom::array list;
    simdjson::dom::object record;
    if (levels > 0 && !value.get(list)) {
        for (int place = 0; const auto entry : list)
            line += fmt::format("[{}]={},", ++place, lineOf(entry, levels - 1));
    } else if (levels > 0 && !value.get(record)) {
        for (const auto [name, entry] : record)
            line += fmt::format("{}={},", name, lineOf(entry, levels - 1));
    } else {
        return simdjson::to_string(value);
    }
    return line + "}";
}

constexpr bool TRACED = true, UNTRACED = false;

void logToStderr(std::string_view text)
{
    const std::time_t now = std::time(nullptr);
    char date[32];
    std::strftime(date, sizeof date, "%c", std::localtime(&now));
    fmt::print(stderr, "{}: {}\n", date, text);
}

void logUnits(Battle& battle)
{
    battle.logBattle("\nTEAM:");
    for (const Team* team : battle.teams) {
        for (const Unit* unit : team->units)
            if (unit)
                battle.logBattle("{}", unit->text());
        battle.logBattle("");
    }
}

}

void BattleEnvironmentServer::logBattleError(std::string_view text)
{
    fmt::print(stderr, "[FIGHT_ERROR]: {}\n", text);
}

void BattleEnvironmentServer::dumpInput(const std::string& text)
{
    logToStderr(text);
}

/// Fights the wave that the text describes. Null if that isn't possible: `error` then says why.
std::unique_ptr<Battle> FightHost::run(BattleEnvironment& env, std::string_view text, bool trace, std::string& error)
{
    JsonInput::Fight input;
    if (text.find_first_not_of(" \t\r\n") == std::string_view::npos) {
        error = "no argument"; // isn't logged, because the log is that of a fight, and none was given
        return nullptr;
    }
    if (!input_.read(text, input, error)) {
        env.logBattleError(error);
        return nullptr;
    }
    Engine engine(env);
    // Only prepares the wave. `engine.run` below fights it.
    std::unique_ptr<Battle> battle = engine.Fight(input.attacker, input.defender, input.option, error);
    if (!battle) {
        env.dumpInput(std::string(text));
        env.logBattleError(error);
        return nullptr;
    }
    battle->source_data = text;
    if (trace)
        battle->tracer.Open();
    logUnits(*battle);
    engine.run(*battle);
    logUnits(*battle);
    return battle;
}

FightHost::Answer FightHost::fight(std::string_view text)
{
    Answer answer;
    BattleEnvironmentServer env(res_);
    if (const auto battle = run(env, text, UNTRACED, answer.error))
        answer.result = toJson(battle->result);
    return answer;
}

FightHost::Answer FightHost::traceFight(std::string_view text)
{
    Answer answer;
    BattleEnvironment silent(res_); // whoever looks into a fight gets the engine's errors from `logFight`
    if (const auto battle = run(silent, text, TRACED, answer.error)) {
        answer.result = toJson(battle->result);
        answer.trace = toJson(battle->tracer.records);
    }
    return answer;
}

FightHost::Answer FightHost::logFight(std::string_view text)
{
    Answer answer;
    Recording env(res_);
    run(env, text, UNTRACED, answer.error);
    answer.log = std::move(env.lines);
    return answer;
}

std::string FightHost::errdump(std::string_view text)
{
    simdjson::dom::parser parser;
    simdjson::dom::element value;
    if (const auto fault = parser.parse(text.data(), text.size()).get(value))
        return simdjson::error_message(fault);
    const bool isNothing = simdjson::to_string(value) == "false"; // this text stands for "nothing to show"
    if (!isNothing)
        logToStderr(lineOf(value));
    return "";
}

}
