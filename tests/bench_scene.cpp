#include "app/manager/screens/bag.h"
#include "app/manager/screens/battlefield.h"
#include "app/manager/screens/campaign.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/ladder.h"
#include "app/manager/screens/store.h"
#include "player.h"
#include "server/BattlefieldServer.h"
#include "timing.h"
#include "vz/Label.h"
#include "vz/Sprite.h"
#include <cstdlib>
#include <fmt/format.h>
#include <malloc.h>

// Measures the start, a full screen in motion and the opening of screens, without the graphics driver's work. Fails if
// one of them takes longer than allowed.

namespace {

constexpr double FRAME = 1. / 30;

bool isWithinLimit(const char* what, double time, double allowed)
{
    fmt::print("{:<45} {:8.2f}, allowed {}\n", what, time, allowed);
    return time <= allowed;
}

/// A thousand sprites and a hundred labels, all moving.
double crowdedFrame(Player& player)
{
    auto group = app.scene->getLayerTop()->add<vz::Node>({});
    for (int i = 0; i < 1100; i++) {
        vz::Place place{.at = {static_cast<float>(i * 37 % 1136), static_cast<float>(i * 53 % 640)}};
        auto node = i % 11 ? static_cast<vz::Node*>(group->add<vz::Sprite>(place, "ui/res_gold"))
                           : group->add<vz::Label>(place, "晨燈商隊" + std::to_string(i));
        node->run(vz::forever(seq(vz::moveBy({40, 20}, 1), vz::moveBy({-40, -20}, 1))));
    }
    player.game->draw(); // loads pictures and fonts
    constexpr int FRAMES = 300;
    double time = 0;
    for (int i = 0; i < FRAMES; i++)
        time += timeOf([&] { player.game->step(FRAME); }) + paint().milliseconds;
    group->remove();
    return time / FRAMES;
}

/// A battlefield with as many marching armies as it takes. Returns the milliseconds of a frame, and the percentage of a
/// core that the server takes.
std::pair<double, double> crowdedBattlefield(Player& player)
{
    player.server->battlefields->usualSize = server::Battlefield::MAXIMUM;
    player.opens(LEGEND_VIEW).taps("開始配對");
    player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; }).waits(15);
    player.game->draw();
    constexpr int FRAMES = 900;
    double game = 0, server = 0;
    for (int i = 0; i < FRAMES; i++) {
        game += timeOf([&] { player.game->step(FRAME); }) + paint().milliseconds;
        server += timeOf([&] { player.server->step(); });
    }
    player.goesBack();
    return {game / FRAMES, server / (FRAMES * FRAME * 1000) * 100};
}

void drawFrames(Player& player)
{
    for (int frame = 0; frame < 30; frame++) {
        player.step(FRAME);
        player.game->draw();
    }
}

/// The longest frame from the tap until the new screen is complete, with everything that is loaded for it.
double opening(Player& player, const std::function<void()>& opens)
{
    drawFrames(player);
    double time = timeOf(opens), longest = 0;
    for (bool isShown = false; !isShown; time = 0) {
        time += timeOf([&] { player.game->step(FRAME); });
        auto painting = paint();
        isShown = painting.isComplete;
        longest = std::max(longest, time + painting.milliseconds);
        SDL_Delay(static_cast<uint32_t>(FRAME * 1000)); // other threads load pictures meanwhile
    }
    drawFrames(player);
    app.scene->popView();
    return longest;
}

void showRules()
{
    app.scene->pushView(RULE_VIEW, {.ruleText = "晨燈商隊"});
}

double openingAgain(Player& player)
{
    double longest = 0;
    for (int i = 0; i < 10; i++)
        longest = std::max(longest, opening(player, showRules));
    return longest;
}

double memoryInUse()
{
    return static_cast<double>(mallinfo2().uordblks) / (1 << 20);
}

/// How many MB the client's memory grows over 100 screens, after all pictures have been loaded. The server in the same
/// process isn't counted.
double memoryGrowth(Player& player)
{
    constexpr int FRAMES = 15;
    double server = 0;
    auto runFrames = [&] {
        for (int frame = 0; frame < FRAMES; frame++) {
            player.game->step(FRAME);
            double before = memoryInUse();
            player.server->step();
            server += memoryInUse() - before;
        }
    };
    auto openScreens = [&](int screens) {
        for (int i = 0; i < screens; i++) {
            if (i % 2)
                app.scene->pushView(LEVEL_VIEW, {});
            else
                showRules();
            runFrames();
            for (int frame = 0; frame < 8; frame++)
                player.game->draw();
            app.scene->popView();
            runFrames();
        }
        return memoryInUse() - server;
    };
    double before = openScreens(60); // loads all pictures
    return openScreens(100) - before;
}

}

int main()
{
    bool isFast = true;
    {
        double time = timeOf([] {
            Player newPlayer({.signsIn = false, .picture = MyApp::Picture::Hidden});
            newPlayer.game->step(FRAME);
            while (!newPlayer.game->draw())
                newPlayer.game->step(FRAME);
        });
        isFast &= isWithinLimit("start until the first screen, ms", time, 400);
    }
    {
        Player player({.level = 60, .picture = MyApp::Picture::Hidden});
        isFast &= isWithinLimit("frame with 1000 sprites and 100 labels, ms", crowdedFrame(player), 2);
        auto [frame, server] = crowdedBattlefield(player);
        isFast &= isWithinLimit("frame with 200 armies on a battlefield, ms", frame, 4);
        isFast &= isWithinLimit("server of these armies, % of a core", server, 5);
        constexpr double ALLOWED = 8;
        const std::pair<const char*, std::function<void()>> screens[]{
            {"first opening of the rules, ms", showRules},
            {"opening the bag, ms", [] { app.scene->pushView(BAG_VIEW, 0); }},
            {"opening the heroes, ms", [] { app.scene->pushView(NEW_HERO_LIST_VIEW); }},
            {"opening a hero, ms", [] { app.scene->pushView(HERO_VIEW, {}); }},
            {"opening the store, ms", [] { app.scene->pushView(STORE_VIEW, {}); }},
            {"opening the arena, ms", [] { app.scene->pushView(LADDER_PVP_VIEW); }}};
        for (auto& [name, opens] : screens)
            isFast &= isWithinLimit(name, opening(player, opens), ALLOWED);
        isFast &= isWithinLimit("opening the rules again, ms", openingAgain(player), ALLOWED);
    }
    // Software drivers for OpenGL keep many frames, which would hide the growth of the game's own memory.
    setenv("SDL_RENDER_DRIVER", "software", 1);
    Player player({.level = 60, .picture = MyApp::Picture::Hidden});
    isFast &= isWithinLimit("growth of memory over 100 screens, MB", memoryGrowth(player), 4);
    return isFast ? 0 : 1;
}
