#include "app/config/Configs.h"
#include "app/config/tables.h"
#include "server/Server.h"
#include "vz/Clock.h"
#include "vz/Files.h"
#include "vz/Text.h"
#include <algorithm>
#include <chrono>
#include <cmath>
#include <csignal>
#include <ctime>
#include <fmt/format.h>
#include <thread>

static volatile std::sig_atomic_t isOver = 0;

static constexpr const char* USAGE = "gameserver [FILE [PORT [HTTP-PORT]]]\n"
                                     "The game's server alone. It keeps its players in the file.\n";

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
    std::signal(SIGINT, [](int) { isOver = 1; });
    std::signal(SIGTERM, [](int) { isOver = 1; });
    for (auto last = std::chrono::steady_clock::now(); !isOver; std::this_thread::sleep_for(10ms)) {
        auto now = std::chrono::steady_clock::now();
        clock.step(std::chrono::duration<double>(now - std::exchange(last, now)).count());
        clock.setDeviceTime(std::time(nullptr));
        server.step();
    }
} catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());
    return 1;
}
