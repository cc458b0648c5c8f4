/*
 * Plays stories and fights without a visible window and turns each into a contact sheet. The main
 * function reads the options and makes a new player for every name on the command line; one
 * function starts the scene, and another lets time pass in equal steps and saves a picture after
 * each. The pictures are then arranged in an SVG file, which the external program rsvg-convert
 * turns into a PNG. A story ends the recording through a flag that its panel sets, while fights
 * run for a fixed number of pictures.
 */
#include "app/manager/screens/battle.h"
#include "app/manager/screens/stories.h"
#include "app/models/cg/stories.h"
#include "app/views/battle/BattleView.h"
#include "battle_view.h"
#include "server/campaign.h"
#include "team_fight.h"
#include "vz/Text.h"
#include <filesystem>
#include <fstream>

namespace {

constexpr std::string_view FIGHT = "fight", STAGE = "stage", FIRST_FIGHT = "first";
constexpr const char* USAGE = R"(strip [OPTIONS] FOLDER SECONDS STORY[/PART] ...
  Plays stories and fights, and puts a picture of every SECONDS seconds into one sheet for each.
  A story:
      strip /tmp/strips 1.5 1000/fight_1_s
  A test fight, one with the scenery of another mode, and a stage of the campaign:
      strip --from 8 --until 14 /tmp/strips .2 fight fight/65545 stage/28010
  The first fight of a new player, who taps the heroes' heads:
      strip /tmp/strips 1 first
  --width 960        width of the screen: 960 (tablets) to 1560 (long phones)
  --from 0 --until 20  first and last second of a fight
  --team 3011,1031   our heroes in a test fight; --foes: the enemies
  --ultimates 6      refills our heroes' energy every 6 seconds, so that they cast ultimates
)";

struct Options
{
    int width = 1136;
    double from = 0, until = 20; // seconds of a fight
    Heroes team = OUR_HEROES, foes = ENEMY_HEROES;
    double ultimates = 0; // seconds after which our heroes' energy is refilled again and again; 0: never
};

// Turns "3011,1031" into two entries. A part that doesn't begin with a number becomes 0.
Heroes heroesOf(const std::string& list)
{
    Heroes heroes;
    for (auto entry : vz::split(list, ","))
        heroes.push_back(std::atoll(std::string(entry).c_str()));
    return heroes;
}

// An unknown name is ignored together with its value, and a number that can't be read becomes 0.
void readOption(Options& options, const std::string& name, const std::string& value)
{
    if (name == "--width")
        options.width = std::atoi(value.c_str());
    else if (name == "--from")
        options.from = std::atof(value.c_str());
    else if (name == "--until")
        options.until = std::atof(value.c_str());
    else if (name == "--ultimates")
        options.ultimates = std::atof(value.c_str());
    else if (name == "--team")
        options.team = heroesOf(value);
    else if (name == "--foes")
        options.foes = heroesOf(value);
}

/// Starts a story, or a fight for which `part` is the mode or the stage.
void begin(Player& player, const Options& options, const std::string& name, const std::string& part, bool& isOver)
{
    if (name == STAGE) {
        setTeam(player, options.team);
        player.fights(std::atoll(part.c_str()));
    } else if (name == FIGHT) {
        auto fight = testFight(player, {options.foes}, options.team);
        // Without a part on the command line this is "fight_1_s", which converts to 0, so the test
        // fight keeps its own type. "65545" replaces it.
        if (auto type = std::atoll(part.c_str()))
            fight->fight_arg.set_fight_type(type);
        player.opens(BATTLE_VIEW, fight);
    } else if (name != FIRST_FIGHT) {
        // A part that yields no steps falls back to the story without a part. The first fight has
        // no branch here, because main gives that player the tutorial instead.
        auto steps = storyOf(std::atoll(name.c_str()), part);
        if (steps.empty())
            steps = storyOf(std::atoll(name.c_str()));
        app.scene->openPanel(CG_PANEL, steps, [&](bool) { isOver = true; });
    }
}

/// Turns on the automatic fight.
void startAutoFight(Player& player)
{
    // Looks once a second, up to 20 times, and stops as soon as the fight is running.
    for (int i = 0; i < 20 && !(battleView() && battleView()->isFighting()); i++)
        (player.sees("跳過") ? player.taps("跳過") : player).waits(1); // skips a story before the fight
    if (!battleView())
        throw std::runtime_error("this fight can't be started");
    // The call toggles the mode, so it would turn an automatic fight back to manual.
    if (!battleView()->model().isAuto())
        battleView()->changeAuto();
}

/// Casts ultimates, or taps the heroes as the tutorial asks, from the second on at which the pictures begin.
void control(Player& player, const Options& options, std::string_view name, double now)
{
    // Keeps its value between calls and also between recordings. The first picture of each
    // recording has `now` equal to options.from, which resets it. With --from 8 and --ultimates 6
    // the energy is refilled at second 8, at about 14, and so on.
    static double next = 0;
    if (now <= options.from)
        next = now;
    if (now < next || !battleView() || !battleView()->isFighting())
        return;
    if (name == FIRST_FIGHT) {
        // Checks the view each time, because a tap may start a story.
        for (size_t i = 0; battleView() && battleView()->isFighting() && i < battleView()->controls().heads().size();
             i++)
            player.taps(*battleView()->controls().heads()[i]);
        next = now + 1;
    } else if (options.ultimates > 0) {
        battleView()->refillTeam();
        next = now + options.ultimates;
    }
}

/// Puts the folder's pictures side by side into one, each with its time.
void writeSheet(const std::filesystem::path& folder, int count, double from, double step)
{
    constexpr int COLUMNS = 5, WIDTH = 380, HEIGHT = 214;
    std::string sheet;
    for (int i = 0; i < count; i++) {
        // Fills the rows from left to right: picture 7 is in column 2 of row 1, at x = 760 and y =
        // 214. Each picture is drawn 4 smaller than its cell, which leaves a gap.
        int x = i % COLUMNS * WIDTH, y = i / COLUMNS * HEIGHT;
        sheet += fmt::format(R"(<image x="{}" y="{}" width="{}" height="{}" xlink:href="{:03}.png"/>)", x, y, WIDTH - 4,
                             HEIGHT - 4, i);
        // A picture is saved after its step has passed, so the first one shows the time from +
        // step, not from.
        sheet += fmt::format(R"(<text x="{}" y="{}" font-size="14" fill="white" stroke="black" stroke-width=".4">)"
                             "{} {:.1f}</text>",
                             x + 6, y + HEIGHT - 10, i, from + (i + 1) * step);
    }
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // before the converter reads it. The number of rows is rounded up: 11 pictures need 3. The
    // pictures are linked by bare names, so the sheet must lie in their folder.
    std::ofstream(folder / "sheet.svg") << fmt::format(
        R"(<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="{}" height="{}">{}</svg>)",
        COLUMNS * WIDTH, (count + COLUMNS - 1) / COLUMNS * HEIGHT, sheet);
    auto picture = folder.string() + ".png";
    auto command = fmt::format("rsvg-convert -o '{}' '{}'", picture, (folder / "sheet.svg").string());
    // A converter that fails is only noted behind the count, and the remaining recordings still
    // run.
    fmt::print("{} {}{}\n", picture, count, std::system(command.c_str()) == 0 ? "" : " failed");
}

void record(Player& player, const Options& options, double step, std::string_view name,
            const std::filesystem::path& folder, const bool& isOver)
{
    constexpr int LONGEST_SCENE = 120;
    // Removes the pictures of an earlier run, which would otherwise remain beside those of a
    // shorter one.
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    bool isFight = name == FIGHT || name == STAGE || name == FIRST_FIGHT;
    // The fight has to play by itself until the first picture if that comes later. The tutorial
    // fight is left out, since its heroes are tapped instead.
    if (isFight && name != FIRST_FIGHT && options.from > 0)
        startAutoFight(player);
    if (isFight)
        player.waits(options.from);
    // Fights get as many whole steps as fit: 20 seconds in steps of 1.5 make 13 pictures. A story
    // stops when its flag is set, or after 120 pictures.
    int most = isFight ? static_cast<int>((options.until - options.from) / step) : LONGEST_SCENE, taken = 0;
    for (; !isOver && taken < most; taken++) {
        // Acts before the wait, so the picture taken after it already shows the effect.
        control(player, options, name, options.from + taken * step);
        player.waits(step);
        player.game->draw();
        player.game->save((folder / fmt::format("{:03}.png", taken)).string());
    }
    writeSheet(folder, taken, options.from, step);
}

}

int main(int count, char** arguments)
{
    Options options;
    // Every option takes a value. Moving on by two keeps the folder at index 1 and the seconds at
    // index 2, however many options come first.
    for (; count > 2 && std::string_view(arguments[1]).starts_with("--"); arguments += 2, count -= 2)
        readOption(options, arguments[1], arguments[2]);
    if (count < 4) {
        fmt::print(stderr, "{}", USAGE);
        return 2;
    }
    for (int i = 3; i < count; i++) {
        std::string name = arguments[i], part = "fight_1_s";
        // Only the first slash separates the story from its part: "stage/28010" becomes "stage"
        // and "28010", and its pictures go to the folder stage_28010.
        if (auto cut = name.find('/'); cut != std::string::npos) {
            part = name.substr(cut + 1);
            name.resize(cut);
        }
        Player::Options who{.name = "夜貓子", .level = 60, .picture = MyApp::Picture::Hidden, .width = options.width};
        if (name == STAGE) {
            who.level = 100;
            who.prepare = server::passAllStages;
        }
        if (name == FIRST_FIGHT) {
            who.level = 0;
            who.hasTutorial = true;
        }
        // Every recording gets its own player, so one fight or story doesn't affect the state of
        // the next.
        Player player(who);
        bool isOver = false;
        begin(player, options, name, part, isOver);
        record(player, options, std::atof(arguments[2]), name,
               std::filesystem::path(arguments[1]) / (name + "_" + part), isOver);
    }
}
