#include "app/manager/screens/battle.h"
#include "app/models/RoleModel.h"
#include "app/views/battle/BattleView.h"
#include "battle_view.h"
#include "team_fight.h"
#include "timing.h"
#include <algorithm>
#include <filesystem>
#include <fmt/format.h>
#include <numeric>

// Measures a frame of a fight at four times the speed, without the graphics driver's work. Fails if it takes more than
// half a millisecond on average.
// bench_fight FOLDER writes two pictures a second instead, at normal speed.

namespace {

constexpr double FRAME = 1. / 30;
constexpr int SPEED = 4;
constexpr double ALLOWED = .5; // ms

bool isOver()
{
    auto view = battleView();
    return !view || (view->model().battle() && view->model().battle()->Done());
}

void record(Player& player, const std::filesystem::path& folder)
{
    constexpr int FRAMES_A_PICTURE = 15;
    std::filesystem::create_directories(folder);
    int after = 150; // frames after the end of the fight
    for (int frame = 0; after > 0 && frame < 30 * 120; frame++) {
        player.step(FRAME);
        after -= isOver();
        if (frame % FRAMES_A_PICTURE)
            continue;
        player.game->draw();
        player.game->save(folder / fmt::format("{:03}.png", frame / FRAMES_A_PICTURE));
    }
}

bool measure(Player& player)
{
    while (!battleView()->isFighting()) { // until the heroes have walked in
        player.step(FRAME);
        player.game->draw();
    }
    std::vector<double> steps, paints, frames;
    while (!isOver()) {
        steps.push_back(0);
        for (int i = 0; i < SPEED; i++)
            steps.back() += timeOf([&] { player.game->step(FRAME); });
        player.server->step();
        paints.push_back(paint().milliseconds);
        frames.push_back(steps.back() + paints.back());
    }
    auto mean = [](const std::vector<double>& all) {
        return std::accumulate(all.begin(), all.end(), 0.) / static_cast<double>(all.size());
    };
    double average = mean(frames);
    std::ranges::sort(frames);
    fmt::print(
        "{} frames, in ms: average {:.2f} (steps {:.2f}, painting {:.2f}), 99th percentile {:.2f}, longest {:.2f}\n",
        frames.size(), average, mean(steps), mean(paints), frames[frames.size() * 99 / 100], frames.back());
    return average <= ALLOWED;
}

}

int main(int count, char** arguments)
{
    Player player({.level = 90, .picture = MyApp::Picture::Hidden});
    player.game->draw(); // loads what the home screen shows
    app.scene->pushView(BATTLE_VIEW, testFight(player));
    if (count > 1)
        return record(player, arguments[1]), 0;
    return measure(player) ? 0 : 1;
}
