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

int encode(const std::string& texts, const std::string& folder)
{
    int failures = 0;
    std::filesystem::create_directories(folder);
    for (const std::string& name : Table::names()) {
        auto text = rows::readFile(texts + "/" + name);
        if (!text)
            continue; // "tables check" reports it
        std::string error;
        auto table = Table::fromText(*Table::form(name), *text, error);
        if (table && vz::writeFile(folder + "/" + name + ".bin", table->encoded()))
            continue;
        fmt::print(stderr, "{}: {}\n", name, error.empty() ? "can't be written" : error);
        failures++;
    }
    return failures > 0;
}

int check(const std::string& texts, const std::string& sources)
{
    auto problems = checkData(texts);
    // The battle engine has rules of its own for spells, effects and monsters.
    auto add = [&](const std::string& problem) { problems.push_back(problem); };
    logic::Resources fights;
    bool hasFights = std::filesystem::exists(texts + "/spell_info"); // if not, `checkData` has reported it
    if (hasFights && fights.loadFolder(texts, add))
        fights.check(add);
    if (!sources.empty())
        for (auto& problem : checkCode(texts, sources))
            problems.push_back(std::move(problem));
    for (const auto& problem : problems)
        fmt::print(stderr, "{}\n", problem);
    return !problems.empty();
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
