#pragma once
#include "server/Addresses.h"
#include "server/Ladder.h"
#include "server/Link.h"
#include "server/Player.h"
#include "server/Residents.h"
#include "server/WorldFile.h"
#include "server/rooms.h"
#include "vz/HttpServer.h"
#include "vz/Random.h"
#include "vz/TcpServer.h"
#include <set>

namespace server {

class BattlefieldServer;

/// The game's server, in the same process or alone: answers on this machine, decides everything by itself, and moves
/// only when it is stepped.
class Server
{
public:
    struct Options
    {
        std::string save;  // the file of all players; without one they are forgotten at the end
        uint16_t port = 0; // 0: any that is free
        uint16_t httpPort = 0;
        int64_t id = 10010001; // begins with the operator, ends with the number that players see
        int64_t district = 1;
        std::string name = "星芒一區";
        std::string version = "1.0.0";
        std::string revision = "";
        bool isDevelopment = false; // takes developers' commands
        Addresses::Limits perAddress = {};
        uint64_t seed = std::random_device{}();
    };
    explicit Server(Options options);
    Server() : Server(Options()) {}
    ~Server(); // saves

    /// Once a step of the game's loop.
    void step();

    const Options& options() const { return options_; }
    uint16_t port() const { return socket_.port(); }
    /// Where the lists of servers and notices are asked for.
    std::string httpAddress() const { return http_.address(); }

    /// The server's own clock. It may be put forward, over midnight too.
    int64_t now() const;
    void setTime(int64_t seconds);
    /// Whole days since the server opened, from 1.
    int64_t openDays() const;
    int64_t opened() const { return world_.opened(); }

    // For tests of bad days.
    void refuseNext(int status) { refusal_ = status; } // whatever is asked next
    void refuseLinks(bool refuses) { refusesLinks_ = refuses; }
    void delay(double seconds) { delay_ = seconds; } // of everything that it says
    void cut();                                      // every line
    void kick(int reason);                           // everybody, with a word: 1 signed in elsewhere, 2 maintenance

    /// Changes a player's state as a whole and tells the client. What answers other than 0 is undone.
    int change(Player& player, const std::function<int()>& work);

    /// Lets something happen as it would have at that moment, with a chance of its own.
    void during(int64_t moment, uint64_t seed, const std::function<void()>& work);

    /// Residents too. None who never signed in.
    std::shared_ptr<Player> player(int64_t id);
    const std::map<std::string, std::shared_ptr<Player>>& players() const { return players_; }
    int64_t newId();
    /// Calls after so many seconds: others take their time to answer. Forgotten when the server ends.
    void later(double seconds, std::function<void()> call);

    int status = 0; // as told to those who ask before they enter: 1 under maintenance, 2 not yet open
    State state;    // of the whole server
    vz::Random random;
    vz::Random chance; // for what others do, so that it changes no fight and no draw
    Residents residents{*this};
    Ladder ladder{*this};
    std::unique_ptr<BattlefieldServer> battlefields;
    Rooms rooms{*this};

private:
    void receive(Link& link, const Message& message);
    void answer(Link& link, const Message& request);
    void signIn(Link& link, const msg::LoginInfo& login, const Message& request);
    void create(Player& player);
    void enter(Link& link, std::shared_ptr<Player> player);
    void acceptLinks();
    void hearLinks();
    void answerLinks();
    void beginDay();
    void load();
    save::World wholeWorld();
    void willSave(Player& player);
    /// Everything that has changed is on the disk when this returns, or else the server falls silent until it is.
    void save();
    vz::HttpServer::Answer portal(const vz::HttpServer::Request& request);

    Options options_;
    int64_t ahead_ = 0; // of the device's clock
    save::World world_; // without players and state, which live below
    std::map<std::string, std::shared_ptr<Player>> players_;
    std::unordered_map<int64_t, std::weak_ptr<Player>> found_; // by id: among a thousand they take a while to find
    WorldFile file_;
    std::set<Player*> changed_; // since the last save
    bool isBehind_ = false;     // the disk doesn't take what has happened
    double triedToSave_ = 0;
    double minute_ = 0; // when the last one began
    std::multimap<double, std::function<void()>> due_;
    int refusal_ = 0;
    bool refusesLinks_ = false;
    double delay_ = 0;
    Addresses addresses_;
    std::vector<std::shared_ptr<Link>> links_;
    size_t mostLinks_;
    vz::TcpServer socket_;
    vz::HttpServer http_;
};

}
