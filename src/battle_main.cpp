#include "app/models/logic/FightHost.h"
#include "app/models/logic/JsonWriter.h"
#include <cstdio>
#include <iostream>
#include <iterator>
#include <set>

/// The battle engine on the command line.

using namespace logic;

namespace {

constexpr const char* USAGE = "battle fight|trace|log|batch|dump|check --data DIR\n"
                              "  fight  a fight as JSON on standard input; writes its result\n"
                              "  trace  the same with what happened in every tick\n"
                              "  log    everything that the engine says on the way\n"
                              "  batch  one fight a line, one answer a line\n"
                              "  dump   any JSON on one line that people can read, to standard error\n"
                              "  check  the faults of the data in DIR\n";

int fail(const std::string& error)
{
    fmt::print(stderr, "{}\n", error);
    return 1;
}

int runBatch(FightHost& host)
{
    for (std::string line; std::getline(std::cin, line);) {
        const FightHost::Answer answer = host.fight(line);
        const std::string text =
            answer.error.empty() ? answer.result : "{\"error\":" + toJson(std::string_view(answer.error)) + "}";
        std::fwrite(text.data(), 1, text.size(), stdout);
        std::fputc('\n', stdout);
    }
    return 0;
}

/// Writes the faults of the data as a list in JSON.
int check(const Resources& res)
{
    std::string lines;
    res.check([&](const std::string& line) { lines += (lines.empty() ? "" : ",\n") + toJson(std::string_view(line)); });
    fmt::print("[{}]\n", lines);
    return 0;
}

int dump(const std::string& input)
{
    const std::string error = FightHost::errdump(input); // writes the input to standard error
    return error.empty() ? 0 : fail(error);
}

int runFight(FightHost& host, const std::string& input)
{
    const FightHost::Answer answer = host.fight(input);
    if (!answer.error.empty())
        return fail(answer.error);
    fmt::print("{}\n", answer.result);
    return 0;
}

int runTrace(FightHost& host, const std::string& input)
{
    const FightHost::Answer answer = host.traceFight(input);
    if (!answer.error.empty())
        return fail(answer.error);
    fmt::print("{{\"result\":{},\"trace\":{}}}\n", answer.result, answer.trace);
    return 0;
}

/// Writes the engine's log, also that of a fight that has failed.
int runLog(FightHost& host, const std::string& input)
{
    const FightHost::Answer answer = host.logFight(input);
    const std::string error = answer.error.empty() ? "" : ",\"error\":" + toJson(std::string_view(answer.error));
    fmt::print("{{\"log\":{}{}}}\n", toJson(std::string_view(answer.log)), error);
    return answer.error.empty() ? 0 : fail(answer.error);
}

}

int main(int count, char** arguments)
{
    const std::vector<std::string> words(arguments + 1, arguments + count);
    const std::set<std::string> tasks{"fight", "trace", "log", "batch", "dump", "check"};
    if (words.size() != 3 || words[1] != "--data" || !tasks.contains(words[0]))
        return fail(USAGE);
    const std::string &task = words[0], &folder = words[2];
    Resources res;
    if (!res.loadFolder(folder, [](const std::string& line) { fmt::print(stderr, "[FIGHT_ERROR]: {}\n", line); }))
        return 1;
    if (task == "check")
        return check(res);

    std::ios::sync_with_stdio(false);
    FightHost host(res);
    if (task == "batch")
        return runBatch(host);

    const std::string input(std::istreambuf_iterator<char>(std::cin), {});
    if (task == "dump")
        return dump(input);
    if (task == "fight")
        return runFight(host, input);
    return task == "trace" ? runTrace(host, input) : runLog(host, input);
}
