#include "app/config/Configs.h"
#include "app/config/tables.h"
#include "server/Server.h"
#include "server/operators.h"
#include "vz/Clock.h"
#include "vz/Files.h"
#include "vz/Text.h"
#include <algorithm>
#include <chrono>
#include <cmath>
#include <csignal>
#include <ctime>
#include <fmt/format.h>
#include <poll.h>
#include <thread>
#include <unistd.h>

static volatile std::sig_atomic_t isOver = 0;

/// What the operators have typed since the last time. Nothing once there is nobody to type.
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

static constexpr const char* USAGE =
    "gameserver [FILE [PORT [HTTP-PORT]]]\n"
    "The game's server alone. It keeps its players in the file, and does what its operators\n"
    "type: say WORDS to everybody; posts; post NUMBER show|adopt|solve|reject.\n";

static bool isPort(const char* word)
{
    auto number = vz::toNumber(word);
    return number && *number >= 0 && *number <= UINT16_MAX && *number == std::floor(*number);
}

int main(int count, char** arguments)
try {
    using namespace std::chrono_literals;
    constexpr int MOST = 4;
    bool isFile = count < 2 || arguments[1][0] != '-';
    if (count > MOST || !isFile || !std::all_of(arguments + std::min(count, 2), arguments + count, isPort)) {
        fmt::print(stderr, "{}", USAGE);
        return 2;
    }
    auto port = [&](int place) {
        return static_cast<uint16_t>(place < count ? vz::toNumber(arguments[place]).value_or(0) : 0);
    };
    vz::Clock& clock = vz::Clock::get();
    clock.setDeviceTime(std::time(nullptr));
    tableFiles().open(vz::programFolder() + "/data");
    server::Server server({.save = count > 1 ? arguments[1] : "", .port = port(2), .httpPort = port(3)});
    fmt::print("players: port {}\nservers and notices: {}\n", server.port(), server.httpAddress());
    std::fflush(stdout);

    std::signal(SIGXFSZ, SIG_IGN); // a file that may not grow is an error like any other
    std::signal(SIGTTIN, SIG_IGN); // in the background nobody types
    std::signal(SIGINT, [](int) { isOver = 1; });
    std::signal(SIGTERM, [](int) { isOver = 1; });
    for (auto last = std::chrono::steady_clock::now(); !isOver; std::this_thread::sleep_for(10ms)) {
        auto now = std::chrono::steady_clock::now();
        clock.step(std::chrono::duration<double>(now - std::exchange(last, now)).count());
        clock.setDeviceTime(std::time(nullptr));
        server.step();
        for (auto& line : typedLines()) {
            fmt::print("{}", server::obey(server, line));
            std::fflush(stdout);
        }
    }
} catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());
    return 1;
}
