#pragma once
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/scenes/MyApp.h"
#include "server/Server.h"

/// A player at the game, with a server of his own in the same process. Signs in like everybody else and is at the home
/// screen when the constructor returns. A test reads like what he does:
///
///     TEST(Store, RefusesWhatThePlayerCannotPay)
///     {
///         Player player({.has = {{ITEM_DIAMOND_ENTRY, 9}}});
///         player.opens(STORE_VIEW, STORE_ARENA).taps("購買").taps("確定");
///         EXPECT_TRUE(player.sees("鑽石不足"));
///         EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 9);
///     }
///
/// What he can't do (a text that nobody shows, a button behind a dialog) ends the test with all that he reads instead.
/// Time passes only in his own calls, and thirty minutes take no time.
class Player
{
public:
    struct Options
    {
        std::string name = "小明";
        std::vector<server::Price> has = {}; // exactly so much of these items
        int64_t level = 0;                   // of a player who has come so far; 0 = as he starts
        /// Anything else about him, on the server.
        std::function<void(server::Player&)> prepare = {};

        bool learns = false; // the tutorial is on: a new player begins with the first fight
        bool signsIn = true; // else he stands before the first screen, and has never been here
        MyApp::Picture picture = MyApp::Picture::None;
        int width = 1136;      // of the picture
        std::string home = {}; // where the device keeps its settings; else they end with him
        std::shared_ptr<VantorSdk> sdk = {};
        server::Server::Options world = {.seed = 7};
        int64_t time = 1782000000; // some morning in June 2026
    };
    explicit Player(Options options);
    Player() : Player(Options()) {}
    ~Player();

    // --- what he does
    template<class... Arguments>
    Player& opens(const vz::Screen<Arguments...>& screen, const std::type_identity_t<Arguments>&... arguments)
    {
        app.scene->pushView(screen, arguments...);
        return waits(1);
    }
    /// The next stage of the campaign, or any other that is open.
    Player& fights(int64_t stage = 0);
    /// A dialog or another pop-up.
    template<class... Arguments>
    Player& opensPanel(const vz::Screen<Arguments...>& panel, const std::type_identity_t<Arguments>&... arguments)
    {
        app.scene->openPanel(panel, arguments...);
        return waits(1);
    }
    /// On the uppermost thing that shows the text, or a part of it. Waits a little for it to come.
    Player& taps(std::string_view text);
    /// On the uppermost picture whose path ends so: "ui/close".
    Player& tapsPicture(std::string_view path);
    Player& taps(const vz::Node& node);
    Player& goesBack();
    Player& types(std::string_view text);
    Player& waits(double seconds);
    Player& waitsFor(const std::function<bool()>& moment, double atMost = 20);
    /// From the first screen into the game.
    Player& signsIn();

    // --- what he sees and has
    bool sees(std::string_view text) const { return reads().find(text) != std::string::npos; }
    /// Everything on the screen, a line for each text.
    std::string reads() const;
    int64_t owns(int64_t item) const;

    // --- the other side
    /// His state on the server.
    server::Player& role();
    /// Changes it there, and lets the client hear of it.
    Player& changes(const std::function<void(server::Player&)>& work);
    /// Everything that game and server have logged, each line with its tag in front: "error: no server list ..."
    const std::string& logged() const { return logged_; }
    std::function<void(std::string_view line)> listens; // to the log
    const std::string& savedWorld() const { return options_.world.save; }

    /// As he does by hand.
    Player& restartsGame();
    /// His server ends and begins again from its file, so many seconds later.
    Player& restartsServer(double seconds);

    void step(double seconds);

    std::unique_ptr<server::Server> server;
    std::unique_ptr<MyApp> game;

private:
    using Test = std::function<bool(vz::Node&)>;
    Player& tapsUppermost(std::string_view what, const Test& test);
    void forget(); // the world's file
    [[noreturn]] void giveUp(const std::string& why) const;

    Options options_;
    std::string logged_;
};
