/*
 * Times the engine alone, and the whole way from a JSON text to the answer. Both benchmarks build
 * a Sample before their timed loop, so loading the tables and the file isn't counted. unitTurns
 * also rewrites the teams of its own Sample.
 */
#include "app/models/logic/FightHost.h"
#include <benchmark/benchmark.h>
#include <fstream>

/// Measures how fast fights are computed: through the library, and from JSON to JSON.

using namespace logic;

namespace {

const std::string FOLDER = FIGHTS_FOLDER;

struct Sample
{
    Sample()
    {
        std::ifstream file(FOLDER + "/02-input.json");
        text.assign(std::istreambuf_iterator<char>(file), {});
        std::string error;
        // If the tables fail to load, the text isn't read and the exception's message ends without
        // a reason.
        if (!res.loadFolder(FOLDER + "/data", [](const std::string&) {}) || !JsonInput().read(text, input, error))
            throw std::runtime_error("no sample fight: " + error);
    }

    Resources res;
    std::string text;
    JsonInput::Fight input;
};

/// Six heroes against six who never die, until the time limit. Gives the cost of a unit's turn.
void unitTurns(benchmark::State& state)
{
    Sample sample;
    for (FightTeamArg* team : {&sample.input.attacker, &sample.input.defender}) {
        // Copied first, because clear() destroys the unit that it comes from.
        FightUnitArg hero = team->team_info.units.at(0);
        team->team_info.units.clear();
        for (hero.position = 1; hero.position <= TEAM_MAX_UNIT_SIZE; ++hero.position) {
            hero.attrs.push_back({UNIT_ATTR_MAX_HP, 1e9});
            team->team_info.units.push_back(hero);
        }
    }
    sample.input.option.max_tick = static_cast<int>(state.range(0));
    BattleEnvironment env(sample.res);
    Engine engine(env);
    std::string error;
    double turns = 0;
    for (auto _ : state) {
        const auto battle = engine.Fight(sample.input.attacker, sample.input.defender, sample.input.option, error);
        engine.run(*battle);
        // The last round may be incomplete and isn't counted: with six places in a team, a fight
        // that stops in round 11 counts 10 * 2 * 6 = 120 turns.
        turns += (battle->round.round - 1) * 2 * TEAM_MAX_UNIT_SIZE;
    }
    state.counters["turns"] = benchmark::Counter(turns, benchmark::Counter::kIsRate);
}
BENCHMARK(unitTurns)->ArgName("ticks")->Arg(5400)->Arg(54000);

void fightsFromJson(benchmark::State& state)
{
    Sample sample;
    FightHost host(sample.res);
    for (auto _ : state)
        benchmark::DoNotOptimize(host.fight(sample.text));
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(fightsFromJson);

}

BENCHMARK_MAIN();
