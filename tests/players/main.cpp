#include "SimulatedPlayer.h"
#include "report.h"
#include "vz/Log.h"
#include <cinttypes>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

/// Simulated players. Each starts as a new player and taps what he sees for some days of game time. The report shows
/// how far they came and what nobody found:
///     players [--days 30] [--players 20] [--seed 7] [--only 3] [--runs 2] [--fights FILE] [--worlds FOLDER]
///             [--diaries FOLDER] [--from FILE]
/// --runs checks that the same seed gives the same result. --fights writes each fight against new enemies with the
/// player's team, one a line; `data/balance` repeats them after a change. --worlds saves each player's world after each
/// week, named PLAYER-DAY-TIME; --from goes on with one of them until --days. --diaries writes a file for each player
/// with a line for each day: what he owned, how far he was, what each type of request brought or cost, and his fights.
/// VERBOSE=1 in the environment prints what the players do.

namespace {

struct Options
{
    int64_t days = 30, players = 20, seed = 7, only = -1, runs = 1;
    std::string fights, worlds, diaries;
    players::SavedWorld start;
};

/// In which a player's process leaves its results for this process, which has started it.
std::string resultFile(pid_t parent, int64_t number)
{
    return fmt::format("/dev/shm/players-{}-{}", parent, number);
}

[[noreturn]] void runPlayer(const Options& options, int64_t number)
{
    std::signal(SIGALRM, [](int) { std::_Exit(3); });
    vz::showLogTag("error", false);
    vz::Json result;
    try {
        result = players::SimulatedPlayer(static_cast<int>(number), static_cast<uint64_t>(options.seed), options.start)
                     .run(options.days, options.worlds, options.diaries);
    } catch (const std::exception& error) {
        result["faults"] = {fmt::format("{}: {}", players::SimulatedPlayer::currentAction, error.what())};
    }
    std::ofstream(resultFile(getppid(), number)) << result.dump(-1, ' ', false, vz::Json::error_handler_t::replace);
    std::_Exit(0);
}

/// Runs each player in a process of its own, as many at a time as there are cores.
std::vector<vz::Json> runAll(const Options& options)
{
    size_t cores = std::max(1u, std::thread::hardware_concurrency());
    std::vector<vz::Json> results(static_cast<size_t>(options.players));
    std::map<pid_t, int64_t> running;
    constexpr int64_t ACTION_SIZE = players::SimulatedPlayer::ACTION_SIZE;
    auto lastActions = static_cast<char*>(mmap(nullptr, static_cast<size_t>(options.players * ACTION_SIZE),
                                               PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    auto waitForOne = [&] {
        int status = 0;
        pid_t who = wait(&status);
        int64_t number = running[who];
        running.erase(who);
        auto path = resultFile(getpid(), number);
        auto& result = results[static_cast<size_t>(number)];
        if (status == 0)
            result = vz::readJson((std::ostringstream() << std::ifstream(path).rdbuf()).str());
        else
            result["faults"] = {fmt::format("{} after: {}", WIFSIGNALED(status) ? "crashed" : "hung",
                                            lastActions + number * ACTION_SIZE)};
        unlink(path.c_str());
        for (auto& file : server::WorldFile::files(fmt::format("/dev/shm/player-{}", who))) // left by a crash
            unlink(file.c_str());
    };
    std::vector<int64_t> numbers;
    for (int64_t number = 0; number < options.players; number++)
        if (options.only < 0 || number == options.only)
            numbers.push_back(number);
    // The slowest start first, so that all cores are busy until the end.
    std::ranges::stable_sort(numbers, std::greater(), players::costOf);
    for (int64_t number : numbers) {
        if (running.size() >= cores)
            waitForOne();
        players::SimulatedPlayer::currentAction = lastActions + number * ACTION_SIZE;
        std::cout.flush();
        if (pid_t child = fork())
            running[child] = number;
        else
            runPlayer(options, number);
    }
    while (!running.empty())
        waitForOne();
    return results;
}

/// Runs all players again and checks that the results are the same.
bool isRepeatable(const Options& options, const std::vector<vz::Json>& results)
{
    auto again = runAll(options);
    for (size_t i = 0; i < results.size(); i++)
        if (again[i] != results[i])
            std::cout << fmt::format("\nPlayer {}: a second run with the same seed gave another result\n", i);
    return again == results;
}

}

int main(int count, char** arguments)
{
    if (count % 2 == 0) { // an option without a value, such as --help
        std::cerr << "players [--days 30] [--players 20] [--seed 7] [--only 3] [--runs 2] [--fights FILE] [--worlds "
                     "FOLDER] [--diaries FOLDER] [--from FILE]\n";
        return 2;
    }
    Options options;
    for (int i = 1; i + 1 < count; i += 2) {
        std::string name = arguments[i];
        if (auto path = name == "--fights"    ? &options.fights
                        : name == "--worlds"  ? &options.worlds
                        : name == "--diaries" ? &options.diaries
                        : name == "--from"    ? &options.start.file
                                              : nullptr) {
            *path = arguments[i + 1];
            continue;
        }
        (name == "--days"      ? options.days
         : name == "--players" ? options.players
         : name == "--seed"    ? options.seed
         : name == "--runs"    ? options.runs
                               : options.only) = std::atoll(arguments[i + 1]);
    }
    if (auto& start = options.start; !start.file.empty()) {
        auto name = std::filesystem::path(start.file).filename().string();
        if (std::sscanf(name.c_str(), "%" SCNd64 "-%" SCNd64 "-%" SCNd64, &options.only, &start.day, &start.time) != 3)
            throw std::runtime_error("not a saved world: " + name);
        options.players = std::max(options.players, options.only + 1);
    }
    auto results = runAll(options);
    if (std::ofstream file(options.fights); file)
        for (auto& result : results)
            if (result.contains("fights"))
                for (auto& fight : result["fights"]) {
                    fight["who"] = result["who"];
                    file << fight.dump() << "\n";
                }
    bool isFine = players::report(results, options.days);
    for (int64_t run = 1; run < options.runs; run++)
        isFine = isRepeatable(options, results) && isFine;
    return isFine ? 0 : 1;
}
