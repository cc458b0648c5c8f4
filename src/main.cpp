#include "app/manager/App.h"
#include "app/scenes/MyApp.h"
#include "server/Server.h"
#include "vz/Clock.h"
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fmt/format.h>
#include <optional>
#include <thread>

/// The folder of the player's settings and of the local server's data.
static std::string home()
{
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* user = std::getenv("HOME");
    return data ? std::string(data) + "/xingmang" : std::string(user ? user : ".") + "/.local/share/xingmang";
}

/// Seconds since the machine started, including those in which it was suspended.
static double uptime()
{
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

static constexpr const char* USAGE =
    "game [develop] [ADDRESS]\n"
    "The game with a server of its own, or with the one at the address that `gameserver` tells.\n"
    "With \"develop\" both take developers' commands.\n";

/// The main loop. Each frame lets time pass for the game and its own server, then draws.
int main(int count, char** arguments)
try {
    using Clock = std::chrono::steady_clock;
    std::vector<std::string> words(arguments + 1, arguments + count);
    bool isDevelopment = !words.empty() && words.front() == "develop";
    if (isDevelopment)
        words.erase(words.begin());
    std::string service = words.empty() ? "" : words.front();
    if (words.size() > 1 || (!words.empty() && !service.starts_with("http"))) {
        fmt::print(stderr, "{}", USAGE);
        return 2;
    }
    if (!service.empty() && !service.ends_with('/'))
        service += '/';
    constexpr double LONGEST_STEP = 0.25; // seconds; after the machine was suspended

    vz::Clock::get().setDeviceTime(std::time(nullptr));
    std::filesystem::create_directories(home());
    std::optional<server::Server> server;
    if (service.empty())
        service = server.emplace(server::Server::Options{.save = home() + "/world", .isDevelopment = isDevelopment})
                      .httpAddress();
    MyApp game({.isDevelopment = isDevelopment, .home = home(), .service = service});
    double last = uptime();
    for (bool open = true; open;) {
        auto now = Clock::now();
        double passed = uptime() - last, step = std::min(passed, LONGEST_STEP);
        last += passed;
        vz::Clock::get().setDeviceTime(std::time(nullptr));
        vz::Clock::get().skip(passed - step);
        open = game.step(step);
        if (server)
            server->step();
        // When the player corrects the device's clock, the local server's time changes, too. The game follows it.
        constexpr int64_t ROUNDING = 2;
        if (server && std::abs(server->now() - vz::Clock::get().serverTime()) > ROUNDING)
            vz::Clock::get().setServerTime(server->now());
        game.draw();
        std::this_thread::sleep_until(now + std::chrono::duration<double>(app.frameInterval));
    }
} catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());
    return 1;
}
