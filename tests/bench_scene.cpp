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

// What the game's own work costs, the driver's drawing aside: the start, a full screen in motion, opening a screen.

namespace {

constexpr double FRAME = 1. / 30;

bool holds(const char* what, double time, double allowed)
{
    fmt::print("{:<40} {:8.2f} of {}\n", what, time, allowed);
    return time <= allowed;
}

/// A thousand sprites and a hundred labels, all moving.
double crowdedFrame(Player& player)
{
    auto crowd = app.scene->getLayerTop()->add<vz::Node>({});
    for (int i = 0; i < 1100; i++) {
        vz::Place place{.at = {static_cast<float>(i * 37 % 1136), static_cast<float>(i * 53 % 640)}};
        auto node = i % 11 ? static_cast<vz::Node*>(crowd->add<vz::Sprite>(place, "ui/res_gold"))
                           : crowd->add<vz::Label>(place, "晨燈商隊" + std::to_string(i));
        node->run(vz::forever(seq(vz::moveBy({40, 20}, 1), vz::moveBy({-40, -20}, 1))));
    }
    player.game->draw(); // pictures and letters come with the first frame
    constexpr int FRAMES = 300;
    double time = 0;
    for (int i = 0; i < FRAMES; i++)
        time += timeOf([&] { player.game->step(FRAME); }) + paint().time;
    crowd->remove();
    return time / FRAMES;
}

/// As many columns as a battlefield takes, all on the march: a frame of the game, and the part of a core that its
/// server takes.
std::pair<double, double> crowdedBattlefield(Player& player)
{
    player.server->battlefields->usualSize = server::Battlefield::MAXIMUM;
    player.opens(LEGEND_VIEW).taps("開始配對");
    player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; }).waits(15);
    player.game->draw();
    constexpr int FRAMES = 900;
    double game = 0, server = 0;
    for (int i = 0; i < FRAMES; i++) {
        game += timeOf([&] { player.game->step(FRAME); }) + paint().time;
        server += timeOf([&] { player.server->step(); });
    }
    player.goesBack();
    return {game / FRAMES, server / (FRAMES * FRAME * 1000) * 100};
}

void looksAround(Player& player)
{
    for (int frame = 0; frame < 30; frame++) {
        player.step(FRAME);
        player.game->draw();
    }
}

/// The longest frame from the tap until the new picture is there, with all that has to be read for it.
double opening(Player& player, const std::function<void()>& opens)
{
    looksAround(player);
    double time = timeOf(opens), longest = 0;
    for (bool isShown = false; !isShown; time = 0) {
        time += timeOf([&] { player.game->step(FRAME); });
        auto painting = paint();
        isShown = painting.isWhole;
        longest = std::max(longest, time + painting.time);
        SDL_Delay(static_cast<uint32_t>(FRAME * 1000)); // pictures are read meanwhile
    }
    looksAround(player);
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

double inUse()
{
    return static_cast<double>(mallinfo2().uordblks) / (1 << 20);
}

/// Of the game's memory, in megabytes, once every screen has been seen. Its server, which fills with people, lives in
/// the same process.
double growth(Player& player)
{
    constexpr int FRAMES = 15;
    double server = 0;
    auto waits = [&] {
        for (int frame = 0; frame < FRAMES; frame++) {
            player.game->step(FRAME);
            double before = inUse();
            player.server->step();
            server += inUse() - before;
        }
    };
    auto walk = [&](int screens) {
        for (int i = 0; i < screens; i++) {
            if (i % 2)
                app.scene->pushView(LEVEL_VIEW, {});
            else
                showRules();
            waits();
            for (int frame = 0; frame < 8; frame++)
                player.game->draw();
            app.scene->popView();
            waits();
        }
        return inUse() - server;
    };
    double before = walk(60); // until all pictures have been shown
    return walk(100) - before;
}

}

int main()
{
    bool isFast = true;
    {
        double time = timeOf([] {
            Player newcomer({.signsIn = false, .picture = MyApp::Picture::Hidden});
            newcomer.game->step(FRAME);
            while (!newcomer.game->draw())
                newcomer.game->step(FRAME);
        });
        isFast &= holds("from the start to the first screen", time, 400);
    }
    {
        Player player({.level = 60, .picture = MyApp::Picture::Hidden});
        isFast &= holds("1000 sprites and 100 labels, a frame", crowdedFrame(player), 2);
        auto [frame, core] = crowdedBattlefield(player);
        isFast &= holds("200 columns on the battlefield, a frame", frame, 4);
        isFast &= holds("their server, in percent of a core", core, 5);
        constexpr double ALLOWED = 8;
        const std::pair<const char*, std::function<void()>> screens[]{
            {"the rules for the first time", showRules},
            {"the bag", [] { app.scene->pushView(BAG_VIEW, 0); }},
            {"all heroes", [] { app.scene->pushView(NEW_HERO_LIST_VIEW); }},
            {"a hero", [] { app.scene->pushView(HERO_VIEW, {}); }},
            {"the store", [] { app.scene->pushView(STORE_VIEW, {}); }},
            {"the arena", [] { app.scene->pushView(LADDER_PVP_VIEW); }}};
        for (auto& [name, opens] : screens)
            isFast &= holds(name, opening(player, opens), ALLOWED);
        isFast &= holds("the rules again", openingAgain(player), ALLOWED);
    }
    // Graphics drivers without a card keep many frames, which would hide our own memory.
    setenv("SDL_RENDER_DRIVER", "software", 1);
    Player player({.level = 60, .picture = MyApp::Picture::Hidden});
    isFast &= holds("growth over a hundred screens", growth(player), 4);
    return isFast ? 0 : 1;
}
