#include "app/config/DataCheck.h"
#include "app/config/Table.h"
#include "app/config/rows/TextTable.h"
#include "app/models/logic/Resources.h"
#include "vz/Files.h"
#include <filesystem>
#include <fmt/format.h>

namespace {

constexpr const char* USAGE = "tables encode TEXTS FOLDER   writes the copies that the game loads\n"
                              "tables check TEXTS [SOURCES] says which rows and code name something that isn't there\n";

/// Writes the binary copy of each table. Returns the program's exit code.
int encode(const std::string& texts, const std::string& folder)
{
    bool hasFailed = false;
    std::filesystem::create_directories(folder);
    for (const std::string& name : Table::names()) {
        auto text = rows::readFile(texts + "/" + name);
        if (!text)
            continue; // "tables check" reports it
        std::string error;
        auto table = Table::fromText(*Table::form(name), *text, error);
        bool isWritten = table && vz::writeFile(folder + "/" + name + ".bin", table->encoded());
        if (!isWritten) {
            fmt::print(stderr, "{}: {}\n", name, error.empty() ? "can't be written" : error);
            hasFailed = true;
        }
    }
    return hasFailed ? 1 : 0;
}

/// The problems that the battle engine finds. It has rules of its own for spells, effects and monsters.
std::vector<std::string> checkFights(const std::string& texts)
{
    std::vector<std::string> problems;
    bool hasSpells = std::filesystem::exists(texts + "/spell_info"); // else `checkData` reports the missing table
    if (!hasSpells) // the engine would complain about everybody who has a spell
        return problems;
    auto add = [&problems](const std::string& problem) { problems.push_back(problem); };
    logic::Resources fights;
    if (fights.loadFolder(texts, add))
        fights.check(add);
    return problems;
}

/// Prints the problems of the tables and, if there is a folder of sources, of the code that uses them. Returns the
/// program's exit code.
int check(const std::string& texts, const std::string& sources)
{
    auto problems = checkData(texts);
    for (auto& problem : checkFights(texts))
        problems.push_back(std::move(problem));
    if (!sources.empty())
        for (auto& problem : checkCode(texts, sources))
            problems.push_back(std::move(problem));
    for (const auto& problem : problems)
        fmt::print(stderr, "{}\n", problem);
    return problems.empty() ? 0 : 1;
}

}

int main(int count, char** words)
{
    std::vector<std::string> arguments(words + 1, words + count);
    if (arguments.size() == 3 && arguments[0] == "encode")
        return encode(arguments[1], arguments[2]);
    if ((arguments.size() == 2 || arguments.size() == 3) && arguments[0] == "check")
        return check(arguments[1], arguments.size() == 3 ? arguments[2] : "");
    fmt::print(stderr, "{}", USAGE);
    return 2;
}
