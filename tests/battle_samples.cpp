/*
 * Checks the fight engine against stored JSON results, through FightHost. samples() pairs each
 * input with its expected output and its own folder of tables, and the parameterised tests load
 * those tables anew and play the fight. Results are compared as parsed JSON rather than as text.
 * The other tests share the tables of fights::rows() and check errors, the log and the trace of
 * single ticks.
 */
#include "app/models/logic/FightHost.h"
#include "battle_fixture.h"
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

using namespace logic;
using nlohmann::json;

namespace {

// data is a folder of tables, input and expected are paths of JSON files, and name becomes the
// suffix of the test's name.
struct Sample
{
    std::string name, data, input, expected;
};

std::string readText(const std::string& path)
{
    // A file that can't be opened gives an empty text, which json::parse then rejects with an
    // exception.
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

/// Fights with known results: five whole ones, small ones for single effects, and some that once had wrong results.
std::vector<Sample> samples()
{
    std::vector<Sample> all;
    for (const char* name : {"01", "02", "03", "04", "06"}) {
        const std::string start = fights::FOLDER + "/" + name;
        all.push_back({name, fights::FOLDER + "/data", start + "-input.json", start + "-expected.json"});
    }
    for (const char* kind : {"/effects", "/mends"})
        for (const auto& folder : std::filesystem::directory_iterator(fights::FOLDER + kind)) {
            const std::string path = folder.path();
            all.push_back({folder.path().filename(), path + "/data", path + "/input.json", path + "/expected.json"});
        }
    return all;
}

Resources load(const Sample& sample)
{
    Resources res;
    // Each error line fails the test but doesn't end it, so the fight still runs with what has
    // been loaded.
    res.loadFolder(sample.data, [](const std::string& line) { ADD_FAILURE() << line; });
    return res;
}

/// Replaces empty lists and objects by null, because some programs write an empty list as {}.
json normalize(json value)
{
    if (value.is_structured() && value.empty())
        return nullptr;
    // Emptiness is tested before the parts are replaced, so [[]] becomes [null] and not null.
    for (json& part : value)
        if (part.is_structured())
            part = normalize(part);
    return value;
}

class BattleSample : public testing::TestWithParam<Sample>
{};

TEST_P(BattleSample, GivesTheExpectedResult)
{
    const Resources res = load(GetParam());
    const FightHost::Answer answer = FightHost(res).fight(readText(GetParam().input));
    const json expected = normalize(json::parse(readText(GetParam().expected)));
    // The patch between equal values is an empty array; otherwise the failure message shows just
    // the paths that differ.
    EXPECT_EQ(json::diff(expected, normalize(json::parse(answer.result))), json::array());
}

TEST_P(BattleSample, GivesTheSameResultTickByTick)
{
    const Resources res = load(GetParam());
    const std::string input = readText(GetParam().input);
    FightHost host(res);
    EXPECT_EQ(host.fight(input).result, host.traceFight(input).result);
}

INSTANTIATE_TEST_SUITE_P(Fights, BattleSample, testing::ValuesIn(samples()), [](const auto& info) {
    std::string name = info.param.name;
    // GoogleTest accepts only letters, digits and underscores here, so a sample's folder may have
    // hyphens in its name but no other punctuation.
    std::ranges::replace(name, '-', '_');
    return name;
});

TEST(BattleHost, RefusesInvalidInput)
{
    FightHost host(fights::rows());
    for (const auto& [input, error] : std::initializer_list<std::pair<const char*, const char*>>{
             {"", "no argument"},
             {"{}", "attacker nil defender nil"},
             {R"({"attacker":{"team_info":{}}})", "attacker given defender nil"},
             {R"({"attacker":{},"defender":{}})", "team_info is missing"},
             {R"({"attacker":{"team_info":{"units":7}},"defender":{"team_info":{}}})", "units is no list"},
             {R"({"attacker":{"team_info":{}},"defender":{"team_info":{}}})",
              "attacker OK=false, err=side 1 has no unit, defender OK=false, err=side 2 has no unit"},
         }) {
        EXPECT_EQ(host.fight(input).error, error);
        EXPECT_EQ(host.traceFight(input).error, error);
        EXPECT_EQ(host.logFight(input).error, error);
    }
    // A text without an argument leaves the log empty, while an object without teams has its error
    // written there too.
    EXPECT_EQ(host.logFight("").log, "");
    EXPECT_EQ(host.logFight("{}").log, "attacker nil defender nil\n");
    EXPECT_NE(host.fight("{\"attacker\":").error, "");
    EXPECT_NE(host.fight("[1]").error, "");
}

TEST(BattleHost, TracesEachTick)
{
    FightHost host(fights::rows());
    std::string input;
    for (const char* name : {"/01", "/04"}) {
        SCOPED_TRACE(name);
        input = readText(fights::FOLDER + name + "-input.json");
        const json trace = json::parse(host.traceFight(input).trace),
                   expected = json::parse(readText(fights::FOLDER + name + "-trace.json"));
        ASSERT_EQ(trace.size(), expected["records"]);
        json ops = json::object();
        // first keeps the earliest such tick and last is overwritten by each later one; both stay
        // -1 if no record has a list.
        int first = -1, last = -1; // ticks whose records list the units
        for (const json& record : trace) {
            // The trace writes this field as a string, so a comparison with the boolean would
            // fail.
            EXPECT_EQ(record["error"], "false");
            if (record.contains("ops"))
                ops[std::to_string(record["tick"].get<int>())] = record["ops"];
            if (record.contains("attacker")) {
                first = first < 0 ? record["tick"].get<int>() : first;
                last = record["tick"];
            }
        }
        EXPECT_EQ(ops, expected["ops"]);
        EXPECT_EQ(json({first, last}), expected["lists"]);
    }

    const std::string log = host.logFight(input).log; // of the last one
    EXPECT_TRUE(log.starts_with("\nTEAM:\nguid:1, refer:501, side:1, place:"));
    EXPECT_NE(log.find("Fight Start"), std::string::npos);
}

}
