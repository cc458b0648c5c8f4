#pragma once
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/scenes/MyApp.h"
#include "server/Server.h"

/// A player's game with a local server of its own, in one process. The constructor signs in and returns at the home
/// screen. A test reads like what the player does:
///
///     TEST(Store, SellsForThePriceAndOnlyOnce)
///     {
///         Player player({.has = {{ITEM_REBORN_STONE, 260}}, .level = 60});
///         player.opens(STORE_VIEW, STORE_SOUL_ENTRY).taps("250").taps("購買").waits(1);
///         EXPECT_TRUE(player.sees("賣完了"));
///         EXPECT_EQ(player.owns(ITEM_REBORN_STONE), 10);
///     }
///
/// An impossible action, such as a tap on a text that isn't shown, throws an exception with all texts on the screen.
/// Time passes only in these calls, and far faster than real time.
class Player
{
public:
    struct Options
    {
        std::string name = "小明";
        std::vector<server::Price> has = {}; // exactly this amount of each item
        int64_t level = 0;                   // 0: a new player's
        /// Changes anything else of the new player on the server.
        std::function<void(server::Player&)> prepare = {};

        bool hasTutorial = false; // starts with the tutorial's first fight
        bool signsIn = true;      // otherwise stays at the first screen, as on a new device
        MyApp::Picture picture = MyApp::Picture::None;
        int width = 1136;      // of the screen
        std::string home = {}; // folder of the device's settings; empty: they are deleted at the end
        std::shared_ptr<VantorSdk> sdk = {};
        server::Server::Options world = {.seed = 7};
        int64_t time = 1782000000; // 21 June 2026, a Sunday; midnight UTC
    };
    explicit Player(Options options);
    Player() : Player(Options()) {}
    ~Player();

    // --- actions
    template<class... Arguments>
    Player& opens(const vz::Screen<Arguments...>& screen, const std::type_identity_t<Arguments>&... arguments)
    {
        app.scene->pushView(screen, arguments...);
        return waits(1);
    }
    /// Starts a stage of the campaign; 0: the next one.
    Player& fights(int64_t stage = 0);
    /// Opens a dialog or another pop-up.
    template<class... Arguments>
    Player& opensPanel(const vz::Screen<Arguments...>& panel, const std::type_identity_t<Arguments>&... arguments)
    {
        app.scene->openPanel(panel, arguments...);
        return waits(1);
    }
    /// Taps the topmost label that contains the text. Waits up to three seconds for it to appear.
    Player& taps(std::string_view text);
    /// Taps the topmost picture whose path ends with this: "ui/close".
    Player& tapsPicture(std::string_view path);
    Player& taps(const vz::Node& node);
    Player& goesBack();
    Player& types(std::string_view text);
    Player& waits(double seconds);
    Player& waitsFor(const std::function<bool()>& condition, double timeout = 20);
    /// Goes from the first screen into the game.
    Player& signsIn();

    // --- what the game shows
    bool sees(std::string_view text) const { return reads().find(text) != std::string::npos; }
    /// All texts on the screen, one a line.
    std::string reads() const;
    int64_t owns(int64_t item) const;

    // --- the server's side
    /// This player on the server.
    server::Player& role();
    /// Changes players on the server, which notifies the client.
    Player& changes(const std::function<void(server::Player&)>& work);
    /// The log of game and server. Each line begins with its tag: "error: no server list ..."
    const std::string& logged() const { return logged_; }
    std::function<void(std::string_view line)> onLogLine; // is called with each line of the log
    const std::string& worldFile() const { return options_.world.save; }

    /// As by the button in the settings.
    Player& restartsGame();
    /// Stops the server and starts it again from its file after so many seconds.
    Player& restartsServer(double seconds);

    void step(double seconds);

    std::unique_ptr<server::Server> server;
    std::unique_ptr<MyApp> game;

private:
    Player& tapsTopmost(std::string_view what, const std::function<bool(vz::Node&)>& test);
    void deleteFiles();
    [[noreturn]] void fail(const std::string& why) const;

    Options options_;
    std::string logged_;
};
