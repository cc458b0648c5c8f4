#include "Life.h"
#include "report.h"
#include "vz/Log.h"
#include <csignal>
#include <fstream>
#include <iostream>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

/// Players who don't tire. Each begins like everybody else, taps what he sees for some days of game time, and tells in
/// the end how far he came and what he never found:
///     players [--days 30] [--players 20] [--seed 7] [--only 3] [--runs 2] [--fights FILE] [--worlds FOLDER]
/// A run repeats from its seed; further ones see to it that it does. The file then has every fight that was new to
/// somebody, one a line, with the team that went into it: `data/balance` fights them again after a change. The folder
/// gets everybody's world after each week, to go on from: its name tells who, which day, and the server's time then.

namespace {

struct Wish
{
    int64_t days = 30, players = 20, seed = 7, only = -1, runs = 1;
    std::string fights, worlds;
};

std::string placeOf(int64_t number)
{
    return fmt::format("/dev/shm/players-{}-{}", getppid(), number);
}

[[noreturn]] void liveAlone(const Wish& wish, int64_t number)
{
    std::signal(SIGALRM, [](int) { std::_Exit(3); });
    vz::showLogTag("error", false);
    vz::Json story;
    try {
        story = players::Life(static_cast<int>(number), static_cast<uint64_t>(wish.seed)).live(wish.days, wish.worlds);
    } catch (const std::exception& error) {
        story["faults"] = {fmt::format("{}: {}", players::Life::lastWords, error.what())};
    }
    std::ofstream(placeOf(number)) << story.dump(-1, ' ', false, vz::Json::error_handler_t::replace);
    std::_Exit(0);
}

/// As many at a time as there are cores.
std::vector<vz::Json> liveAll(const Wish& wish)
{
    size_t cores = std::max(1u, std::thread::hardware_concurrency());
    std::vector<vz::Json> stories(static_cast<size_t>(wish.players));
    std::map<pid_t, int64_t> living;
    auto words = static_cast<char*>(mmap(nullptr, static_cast<size_t>(wish.players) * 1000, PROT_READ | PROT_WRITE,
                                         MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    auto mourn = [&] {
        int status = 0;
        pid_t who = wait(&status);
        int64_t number = living[who];
        living.erase(who);
        auto path = fmt::format("/dev/shm/players-{}-{}", getpid(), number);
        auto& story = stories[static_cast<size_t>(number)];
        if (status == 0)
            story = vz::readJson((std::ostringstream() << std::ifstream(path).rdbuf()).str());
        else
            story["faults"] = {
                fmt::format("{} after: {}", WIFSIGNALED(status) ? "crashed" : "hung", words + number * 1000)};
        unlink(path.c_str());
        for (auto& file : server::WorldFile::files(fmt::format("/dev/shm/player-{}", who))) // of who couldn't tidy up
            unlink(file.c_str());
    };
    std::vector<int64_t> numbers;
    for (int64_t number = 0; number < wish.players; number++)
        if (wish.only < 0 || number == wish.only)
            numbers.push_back(number);
    // Whoever plays longest begins, so that nobody is waited for in the end.
    std::ranges::stable_sort(numbers, std::greater(), players::hoursOf);
    for (int64_t number : numbers) {
        if (living.size() >= cores)
            mourn();
        players::Life::lastWords = words + number * 1000;
        std::cout.flush();
        if (pid_t child = fork())
            living[child] = number;
        else
            liveAlone(wish, number);
    }
    while (!living.empty())
        mourn();
    return stories;
}

/// Everybody's life goes the same way again.
bool repeats(const Wish& wish, const std::vector<vz::Json>& stories)
{
    auto again = liveAll(wish);
    for (size_t i = 0; i < stories.size(); i++)
        if (again[i] != stories[i])
            std::cout << fmt::format("\nPlayer {} lived another life from the same seed\n", i);
    return again == stories;
}

}

int main(int count, char** arguments)
{
    if (count % 2 == 0) { // an option without its value, or a call for help
        std::cerr << "players [--days 30] [--players 20] [--seed 7] [--only 3] [--runs 2] [--fights FILE] [--worlds "
                     "FOLDER]\n";
        return 2;
    }
    Wish wish;
    for (int i = 1; i + 1 < count; i += 2) {
        std::string name = arguments[i];
        if (name == "--fights" || name == "--worlds") {
            (name == "--fights" ? wish.fights : wish.worlds) = arguments[i + 1];
            continue;
        }
        (name == "--days"      ? wish.days
         : name == "--players" ? wish.players
         : name == "--seed"    ? wish.seed
         : name == "--runs"    ? wish.runs
                               : wish.only) = std::atoll(arguments[i + 1]);
    }
    auto stories = liveAll(wish);
    if (std::ofstream file(wish.fights); file)
        for (auto& story : stories)
            if (story.contains("fights"))
                for (auto& fight : story["fights"]) {
                    fight["who"] = story["who"];
                    file << fight.dump() << "\n";
                }
    bool isFine = players::report(stories, wish.days);
    for (int64_t run = 1; run < wish.runs; run++)
        isFine = repeats(wish, stories) && isFine;
    return isFine ? 0 : 1;
}
