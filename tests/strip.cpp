#include "app/manager/screens/battle.h"
#include "app/manager/screens/stories.h"
#include "app/models/cg/stories.h"
#include "duel.h"
#include <filesystem>
#include <fstream>

static constexpr std::string_view FIGHT = "fight";

/// A scene to its end, or a fight of the mode whose number stands where the scene's part would.
static void begin(Player& player, const std::string& name, const std::string& part, bool& isOver)
{
    if (name == FIGHT) {
        auto fight = duel(player);
        if (auto type = std::atoll(part.c_str()))
            fight->fight_arg.set_fight_type(type);
        player.opens(BATTLE_VIEW, fight);
        return;
    }
    auto steps = storyOf(std::atoll(name.c_str()), part);
    if (steps.empty())
        steps = storyOf(std::atoll(name.c_str()));
    app.scene->openPanel(CG_PANEL, steps, [&](bool) { isOver = true; });
}

/// strip FOLDER SECONDS STORY[/PART] ...: plays scenes to their ends and writes a picture of each every so many
/// seconds, side by side in one sheet: strip /tmp/strips 1.5 1000/fight_1_s
/// A duel, or one on the ground of another mode: strip /tmp/strips .5 fight fight/65545
int main(int count, char** arguments)
{
    if (count < 4) {
        fmt::print(stderr, "strip FOLDER SECONDS STORY[/PART] ...\n");
        return 2;
    }
    std::filesystem::path folder = arguments[1];
    double step = std::atof(arguments[2]);
    for (int i = 3; i < count; i++) {
        std::string name = arguments[i], part = "fight_1_s";
        if (auto cut = name.find('/'); cut != std::string::npos) {
            part = name.substr(cut + 1);
            name.resize(cut);
        }
        Player player({.name = "夜貓子", .level = 60, .picture = MyApp::Picture::Hidden});
        bool isOver = false;
        begin(player, name, part, isOver);

        auto own = folder / (name + "_" + part);
        std::filesystem::remove_all(own);
        std::filesystem::create_directories(own);
        constexpr int COLUMNS = 5, WIDTH = 380, HEIGHT = 214;
        const int MOST = name == FIGHT ? 40 : 120;
        std::string sheet;
        int taken = 0;
        for (; !isOver && taken < MOST; taken++) {
            player.waits(step);
            player.game->draw();
            auto file = fmt::format("{:03}.png", taken);
            player.game->save((own / file).string());
            sheet += fmt::format(R"(<image x="{}" y="{}" width="{}" height="{}" xlink:href="{}"/>)",
                                 taken % COLUMNS * WIDTH, taken / COLUMNS * HEIGHT, WIDTH - 4, HEIGHT - 4, file);
        }
        std::ofstream(own / "sheet.svg") << fmt::format(
            R"(<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="{}" height="{}">{}</svg>)",
            COLUMNS * WIDTH, (taken + COLUMNS - 1) / COLUMNS * HEIGHT, sheet);
        auto picture = (folder / (name + "_" + part + ".png")).string();
        auto command = fmt::format("rsvg-convert -o '{}' '{}'", picture, (own / "sheet.svg").string());
        fmt::print("{} {} s{}\n", picture, taken * step, std::system(command.c_str()) == 0 ? "" : " failed");
    }
}
