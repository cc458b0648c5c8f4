#include "app/config/Configs.h"
#include "app/config/tables.h"
#include "app/rules/engine.h"
#include "server/Server.h"
#include "server/attempt.h"
#include "server/operators.h"
#include "vz/Clock.h"
#include "vz/Files.h"
#include "vz/Text.h"
#include <algorithm>
#include <chrono>
#include <cmath>
#include <csignal>
#include <cstdio>
#include <ctime>
#include <fmt/format.h>
#include <optional>
#include <poll.h>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>

static volatile std::sig_atomic_t isOver = 0;

/// The lines that the operators have typed since the last call. There are none after the input has ended.
static std::vector<std::string> typedLines()
{
    static std::string typed;
    static bool isOpen = true;
    std::vector<std::string> lines;
    pollfd input{.fd = STDIN_FILENO, .events = POLLIN, .revents = 0};
    if (!isOpen || poll(&input, 1, 0) <= 0)
        return lines;
    char bytes[4096];
    auto count = read(STDIN_FILENO, bytes, sizeof bytes);
    isOpen = count > 0;
    typed.append(bytes, static_cast<size_t>(std::max<ssize_t>(count, 0)));
    for (size_t end; (end = typed.find('\n')) != std::string::npos; typed.erase(0, end + 1))
        lines.push_back(typed.substr(0, end));
    return lines;
}

/// A shell's usual 1024 files are too few for a thousand players.
static void raiseFileLimit()
{
    constexpr rlim_t MANY = 10000;
    rlimit limit{};
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0 || limit.rlim_cur >= MANY)
        return;
    limit.rlim_cur = std::min(limit.rlim_max, MANY);
    setrlimit(RLIMIT_NOFILE, &limit);
}

/// Loads all tables when the server starts. Loading each when it is first needed could mix two versions: the files are
/// replaced when somebody builds the next version while this one still runs.
static void readTables()
{
    tableFiles().open(vz::programFolder() + "/data");
    for (auto& name : tableFiles().getLuaNameListAll())
        if (!name.starts_with("lang_") || name == "lang_tw") // the server reads and writes only this language
            tableFiles().loadLuaByProto(name);
    battleResources(); // loads the battle engine's copy
}

static constexpr const char* USAGE =
    "gameserver [FILE [PORT [HTTP-PORT [HOST [LINES [NEWCOMERS]]]]]]\n"
    "The game's server alone. It keeps its players in the file, and does what its operators\n"
    "type: say WORDS to everybody; posts; post NUMBER show|adopt|solve|reject; zone NAME.\n"
    "Other machines are let in when there is a HOST, the name or number by which they reach it.\n"
    "One address then has at most so many LINES at once (5000), and NEWCOMERS a minute (300).\n";

/// Ignores errors: neither a closed terminal nor a full disk ends the game.
static void say(std::FILE* where, const std::string& words)
{
    std::fputs(words.c_str(), where);
    std::fflush(where);
}

/// Reads a port or another whole number of at most 65535. False when the word is anything else.
template<class Number>
static bool readNumber(const std::string& word, Number& into)
{
    auto number = vz::toNumber(word);
    if (!number || *number < 0 || *number > UINT16_MAX || *number != std::floor(*number))
        return false;
    into = static_cast<Number>(*number);
    return true;
}

/// The server's options from the program's arguments; those that are missing keep their defaults. Empty when an
/// argument is wrong.
static std::optional<server::Server::Options> optionsOf(const std::vector<std::string>& words)
{
    enum Place : size_t { File, Port, HttpPort, Host, Lines, Newcomers, PLACES };
    server::Server::Options options;
    auto readPlace = [&words](size_t place, auto& into) {
        return place >= words.size() || readNumber(words[place], into);
    };
    if (words.size() > File)
        options.save = words[File];
    if (words.size() > Host) {
        options.host = words[Host];
        // Other machines may connect now. Thousands of phones can share one address of their network.
        options.perAddress = {.connections = 5000, .newAccounts = 300};
    }
    bool asksForHelp = options.save.starts_with('-'); // "--help" is no file
    bool isFine = words.size() <= PLACES && !asksForHelp && readPlace(Port, options.port) &&
                  readPlace(HttpPort, options.httpPort) && readPlace(Lines, options.perAddress.connections) &&
                  readPlace(Newcomers, options.perAddress.newAccounts);
    return isFine ? std::optional(options) : std::nullopt;
}

int main(int count, char** arguments)
try {
    using namespace std::chrono_literals;
    auto options = optionsOf({arguments + 1, arguments + count});
    if (!options) {
        say(stderr, USAGE);
        return 2;
    }
    std::signal(SIGXFSZ, SIG_IGN); // a file that may not grow is an error like any other
    std::signal(SIGPIPE, SIG_IGN); // and so is a reader who has gone
    std::signal(SIGTTIN, SIG_IGN); // in the background nobody types
    raiseFileLimit();
    vz::Clock& clock = vz::Clock::get();
    clock.setDeviceTime(std::time(nullptr));
    readTables();
    options->revision = std::to_string(tableFiles().revision());
    server::Server server(*options);
    say(stdout, fmt::format("players: port {}\nservers and notices: {}\n", server.port(), server.httpAddress()));

    std::signal(SIGINT, [](int) { isOver = 1; });
    std::signal(SIGTERM, [](int) { isOver = 1; });
    for (auto last = std::chrono::steady_clock::now(); !isOver; std::this_thread::sleep_until(last + 10ms)) {
        auto now = std::chrono::steady_clock::now();
        clock.step(std::chrono::duration<double>(now - std::exchange(last, now)).count());
        clock.setDeviceTime(std::time(nullptr));
        server.step();
        for (auto& line : typedLines())
            server::attempt("an operator's word", 0, [&] { say(stdout, server::runCommand(server, line)); });
    }
} catch (const std::exception& error) {
    say(stderr, fmt::format("{}\n", error.what()));
    return 1;
}
