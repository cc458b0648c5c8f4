#include "../resize.h"
#include "Stop.h"
#include <filesystem>
#include <fmt/ranges.h>

struct Widths
{
    int first = 0; // while the stop is opened; 0: the same
    int last = 1136;
};

static bool takePicture(const std::string& name, Stop& stop, const std::filesystem::path& folder, Widths widths)
{
    auto options = stop.options;
    options.width = widths.first ? widths.first : widths.last;
    options.picture = MyApp::Picture::Hidden;
    std::string fault;
    Player player(std::move(options));
    try {
        stop.open(player);
        if (widths.first)
            resizeWindow(player, widths.last);
    } catch (const std::exception& error) {
        fault = error.what();
    }
    auto file = (folder / (name + ".png")).string();
    bool saved = player.game->save(file);
    fmt::print("{} {}\n", file, fault);
    return saved && fault.empty();
}

static int printUsage()
{
    fmt::print(stderr, "tour [--from WIDTH] [--width 960...1560] FOLDER [STOP ...]\n"
                       "Writes a picture of every screen, or of the stops whose names begin with one of these.\n"
                       "--from: the window has another width until the screen is open.\nStops:");
    for (auto& [name, stop] : Stop::all())
        fmt::print(stderr, " {}", name);
    fmt::print(stderr, "\n");
    return 2;
}

int main(int count, char** arguments)
{
    Widths widths;
    for (auto [option, width] : {std::pair("--from", &widths.first), {"--width", &widths.last}})
        if (count > 2 && arguments[1] == std::string_view(option)) {
            *width = std::clamp(std::atoi(arguments[2]), 960, 1560); // tablets to the longest phones
            arguments += 2;
            count -= 2;
        }
    if (count < 2 || arguments[1][0] == '-')
        return printUsage();
    std::vector<std::string> wanted(arguments + 2, arguments + count);
    for (auto& start : wanted)
        if (std::ranges::none_of(Stop::all(), [&](auto& each) { return each.first.starts_with(start); })) {
            fmt::print(stderr, "No stop begins with \"{}\".\n", start);
            return printUsage();
        }
    std::filesystem::create_directories(arguments[1]);
    bool wentWell = true;
    for (auto& [name, stop] : Stop::all())
        if (wanted.empty() || std::ranges::any_of(wanted, [&](auto& start) { return name.starts_with(start); }))
            wentWell &= takePicture(name, *stop, arguments[1], widths);
    return wentWell ? 0 : 1;
}
