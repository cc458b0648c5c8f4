#include "app/manager/App.h"
#include "app/scenes/MyApp.h"
#include "server/Server.h"
#include "vz/Clock.h"
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fmt/format.h>
#include <thread>

/// Where this player's settings and the local server's world are kept.
static std::string home()
{
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* user = std::getenv("HOME");
    return data ? std::string(data) + "/xingmang" : std::string(user ? user : ".") + "/.local/share/xingmang";
}

/// Thirty times a second: let time pass for the game and its own server, then draw. With "develop" both take
/// developers' commands.
int main(int count, char** arguments)
try {
    using Clock = std::chrono::steady_clock;
    bool isDevelopment = count > 1 && std::string_view(arguments[1]) == "develop";
    if (count > 2 || (count > 1 && !isDevelopment)) {
        fmt::print(stderr, "game [develop]\nThe game with a server of its own. With \"develop\" both take developers' "
                           "commands.\n");
        return 2;
    }
    constexpr double LONGEST_STEP = 0.25; // after a pause of the whole machine

    vz::Clock::get().setDeviceTime(std::time(nullptr));
    std::filesystem::create_directories(home());
    server::Server server({.save = home() + "/world", .isDevelopment = isDevelopment});
    MyApp game({.isDevelopment = isDevelopment, .home = home(), .service = server.httpAddress()});
    auto last = Clock::now();
    for (bool open = true; open;) {
        auto now = Clock::now();
        std::chrono::duration<double> passed = now - last;
        last = now;
        vz::Clock::get().setDeviceTime(std::time(nullptr));
        open = game.step(std::min(passed.count(), LONGEST_STEP));
        server.step();
        game.draw();
        std::this_thread::sleep_until(now + std::chrono::duration<double>(app.frameInterval));
    }
} catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());
    return 1;
}
