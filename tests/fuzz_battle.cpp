/*
 * Reads the sample fights once, then in each round copies one, damages its text and runs it. The
 * damage is done to the raw text of the input and the tables, so it passes through the parsing,
 * loading and checking of tables before it reaches the fight. Each round has its own generator,
 * made from the first seed plus the number of the round, so a round can be repeated alone. Results
 * of the fights aren't compared with anything.
 */
#include "app/models/logic/FightHost.h"
#include <chrono>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <random>

/// Corrupts sample fights and their tables with repeatable random changes, and runs them. They must neither crash nor
/// hang.

using namespace logic;

namespace {

using Random = std::mt19937;

// Reads through the stream's buffer, which keeps spaces and line ends. A file that can't be opened
// gives an empty text.
std::string readText(const std::filesystem::path& path)
{
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Gives 0 to count - 1. The count must not be 0, which is why corrupt returns early for an empty
// text.
size_t pick(Random& random, size_t count)
{
    return random() % count;
}

/// Replaces a number by another one that may occur in tables or shouldn't.
void corruptNumber(std::string& text, Random& random)
{
    static const char* const NUMBERS[] = {"0",          "1",
                                          "-1",         "2",
                                          "3",          "7",
                                          "99",         "0.5",
                                          "-0.5",       "1.5",
                                          "100",        "1000",
                                          "1105",       "2999",
                                          "9999",       "2104",
                                          "3192",       "-1000",
                                          "1e300",      "-1e300",
                                          "4294967296", "9223372036854775807",
                                          "0.00001"};
    // The search starts anywhere, so it may hit the middle of a number: in "1105" from the third
    // digit, "05" is replaced by "-1" and "11-1" results. If no digit follows the start, the text
    // stays as it is.
    const size_t start = text.find_first_of("0123456789", pick(random, text.size()));
    if (start == std::string::npos)
        return;
    // For a number at the very end the search returns npos, which min turns into the size of the
    // text.
    const size_t end = std::min(text.find_first_not_of("0123456789.", start), text.size());
    // Two of three replacements come from the list, the others are 0 to 111.
    const std::string number =
        pick(random, 3) ? NUMBERS[pick(random, std::size(NUMBERS))] : std::to_string(pick(random, 112));
    text.replace(start, end - start, number);
}

void corrupt(std::string& text, Random& random)
{
    if (text.empty())
        return;
    // Nine of twelve changes replace a number, which often leaves the text readable, so that the
    // damage gets past the parser. The other three hit a byte, a piece or a copy.
    switch (pick(random, 12)) {
    case 0:
        text[pick(random, text.size())] = static_cast<char>(random());
        break;
    case 1:
        // Removes up to 19 characters. erase stops at the end of the text by itself.
        text.erase(pick(random, text.size()), pick(random, 20));
        break;
    case 2: {
        // The piece is copied first, as the insertion moves the text it comes from.
        const std::string part = text.substr(pick(random, text.size()), pick(random, 300));
        text.insert(pick(random, text.size()), part);
        break;
    }
    default:
        corruptNumber(text, random);
        break;
    }
}

struct Sample
{
    std::string input;
    std::vector<std::pair<std::string, std::string>> tables;
};

std::vector<Sample> readSamples(const std::filesystem::path& folder)
{
    std::vector<Sample> samples;
    const auto add = [&](const std::filesystem::path& input, const std::filesystem::path& data) {
        Sample sample{readText(input), {}};
        for (const auto& table : std::filesystem::directory_iterator(data))
            sample.tables.emplace_back(table.path().filename(), readText(table.path()));
        // A directory is listed in no fixed order. Sorting lets the same seed damage the same
        // table each time.
        std::ranges::sort(sample.tables);
        samples.push_back(std::move(sample));
    };
    // These four share one folder of tables, but each sample holds its own copy of the texts.
    for (const char* name : {"02", "03", "04", "06"})
        add(folder / (std::string(name) + "-input.json"), folder / "data");
    std::vector<std::filesystem::path> effects(std::filesystem::directory_iterator(folder / "effects"), {});
    std::ranges::sort(effects);
    for (const auto& path : effects)
        add(path / "input.json", path / "data");
    return samples;
}

// Takes the sample by value, so the damage doesn't carry over to later rounds.
void runCorrupted(Sample sample, Random& random)
{
    for (size_t i = pick(random, 4); i > 0; --i)
        corrupt(sample.input, random);
    // The two spell tables get up to five changes each. Any other table gets a single one in one
    // of eight cases, so most of the data stays intact.
    for (auto& [name, text] : sample.tables)
        for (size_t i = name == "spell_initiative_effect" || name == "spell_info" ? pick(random, 6) : !pick(random, 8);
             i > 0; --i)
            corrupt(text, random);

    Resources res;
    // Tables are parsed when they are asked for, after the damage. A name without a file gives no
    // table.
    const auto source = [&](const std::string& name) -> std::optional<rows::TextTable> {
        std::string error;
        for (const auto& [table, text] : sample.tables)
            if (table == name)
                return rows::readTable(text, error);
        return {};
    };
    // Complaints about the tables are expected here, so both callbacks drop them.
    res.load(source, 1, [](const std::string&) {});
    res.check([](const std::string&) {});
    FightHost host(res);
    // The same damaged input goes through both ways of running a fight.
    host.traceFight(sample.input);
    host.logFight(sample.input);
}

}

int main(int count, char** arguments)
{
    const int rounds = count > 1 ? std::atoi(arguments[1]) : 1000;
    const int seed = count > 2 ? std::atoi(arguments[2]) : 1;
    const std::vector<Sample> samples = readSamples(FIGHTS_FOLDER);
    constexpr std::chrono::seconds LONGEST{30};
    for (int i = 0; i < rounds; ++i) {
        // With the first seed 1, round 37 uses 38. If that seed is reported, the arguments 1 38
        // run this round alone.
        Random random(static_cast<unsigned>(seed + i));
        const auto start = std::chrono::steady_clock::now();
        runCorrupted(samples[pick(random, samples.size())], random);
        // The time is compared after the round has returned, and the first one that took over 30
        // seconds ends the program with 1.
        if (std::chrono::steady_clock::now() - start > LONGEST) {
            std::cerr << "the fight of seed " << seed + i << " takes too long\n";
            return 1;
        }
    }
    return 0;
}
