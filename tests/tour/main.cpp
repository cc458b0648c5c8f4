/*
 * Runs the registered stops, either to save a picture of each or, with --simplified, to find text
 * that is still in traditional Chinese. main reads the options, checks the names and hands every
 * chosen stop to takePicture or isSimplified. Each of them creates a fresh Player, so stops share
 * no game. The exit code is 0 if all went well, 1 if a stop failed and 2 for wrong usage.
 */
#include "../resize.h"
#include "Stop.h"
#include "app/config/localized.h"
#include "server/guild.h"
#include "vz/Storage.h"
#include "vz/Text.h"
#include <filesystem>
#include <fmt/ranges.h>

struct Widths
{
    int first = 0; // while the stop is opened; 0: the same
    int last = 1136;
};

static bool takePicture(const std::string& name, Stop& stop, const std::filesystem::path& folder, Widths widths)
{
    // A copy, since the stop's own options must stay as they were registered.
    auto options = stop.options;
    options.width = widths.first ? widths.first : widths.last;
    options.picture = MyApp::Picture::Hidden;
    std::string fault;
    // Created outside the try block, so the game still exists when a stop has thrown. Its picture
    // is then saved anyway and shows how far the stop got, but the result is false.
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

/// Names and guild notices, which stay as players have written them.
static std::vector<std::string> wordsOfPlayers(server::Server& server)
{
    std::vector<std::string> words;
    for (auto& [account, player] : server.players())
        words.push_back(player->info().nickname());
    for (auto& bot : server.bots.all())
        words.push_back(bot->info().nickname());
    for (auto& [id, guild] : server::guilds(server)) {
        words.push_back(guild->record().name());
        words.push_back(guild->record().notice());
    }
    return words;
}

/// Prints what a player who has chosen simplified Chinese reads there in traditional Chinese. True if it's nothing.
static bool isSimplified(const std::string& name, Stop& stop)
{
    Player player(stop.options);
    vz::Storage::get().setItem("prefLang", "cn");
    // The stored language takes effect with the restart, after which the player has to sign in
    // again, unless the stop starts signed out.
    player.restartsGame();
    if (stop.options.signsIn)
        player.signsIn();
    bool isSimplified = true;
    try {
        stop.open(player);
    } catch (const std::exception& error) {
        fmt::print("{}: {}\n", name, vz::split(error.what(), "\n")[0]);
        isSimplified = false;
    }
    auto texts = player.reads();
    // Each name or notice is cut out wherever it occurs. Empty ones are skipped, because an empty
    // string is found at every position and the loop would never end.
    for (auto& words : wordsOfPlayers(*player.server))
        for (size_t at = 0; !words.empty() && (at = texts.find(words, at)) != texts.npos;)
            texts.erase(at, words.size());
    // A line counts as traditional if converting it to simplified Chinese changes it.
    for (auto& line : vz::split(texts, "\n"))
        if (line != simplified(line)) {
            fmt::print("{}: {}\n", name, line);
            isSimplified = false;
        }
    return isSimplified;
}

static int printUsage()
{
    fmt::print(stderr, "tour [--from WIDTH] [--width 960...1560] FOLDER [STOP ...]\n"
                       "tour --simplified [STOP ...]\n"
                       "Writes a picture of every screen, or of the stops whose names begin with one of these.\n"
                       "--from: the window has another width until the screen is open.\n"
                       "--simplified: prints what is in traditional Chinese for players who have chosen the other.\n"
                       "Stops:");
    for (auto& [name, stop] : Stop::all())
        fmt::print(stderr, " {}", name);
    fmt::print(stderr, "\n");
    return 2;
}

int main(int count, char** arguments)
{
    Widths widths;
    // Options are taken in this order, --from before --width. Each one found moves the arguments
    // on by two, so the next is again arguments[1]. A width of 500, or one that isn't a number,
    // becomes 960.
    for (auto [option, width] : {std::pair("--from", &widths.first), {"--width", &widths.last}})
        if (count > 2 && arguments[1] == std::string_view(option)) {
            *width = std::clamp(std::atoi(arguments[2]), 960, 1560); // tablets to the longest phones
            arguments += 2;
            count -= 2;
        }
    bool isForTexts = count > 1 && arguments[1] == std::string_view("--simplified");
    if (count < 2 || (arguments[1][0] == '-' && !isForTexts))
        return printUsage();
    // Empty when only the folder or --simplified is given, which means every stop. The check above
    // ensures that count is at least 2 here.
    std::vector<std::string> wanted(arguments + 2, arguments + count);
    for (auto& start : wanted)
        if (std::ranges::none_of(Stop::all(), [&](auto& each) { return each.first.starts_with(start); })) {
            fmt::print(stderr, "No stop begins with \"{}\".\n", start);
            return printUsage();
        }
    if (!isForTexts)
        std::filesystem::create_directories(arguments[1]);
    bool wentWell = true;
    // A failed stop doesn't end the loop; the rest still run, and the failure only shows in the
    // exit code.
    for (auto& [name, stop] : Stop::all())
        if (wanted.empty() || std::ranges::any_of(wanted, [&](auto& start) { return name.starts_with(start); }))
            wentWell &= isForTexts ? isSimplified(name, *stop) : takePicture(name, *stop, arguments[1], widths);
    return wentWell ? 0 : 1;
}
