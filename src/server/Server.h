#pragma once
#include "server/Bots.h"
#include "server/Connection.h"
#include "server/ConnectionAcceptor.h"
#include "server/Ladder.h"
#include "server/Player.h"
#include "server/WorldFile.h"
#include "server/rooms.h"
#include "vz/HttpServer.h"
#include "vz/Random.h"

namespace server {

class BattlefieldServer;

/// The game server, in the process of the game or in one of its own. It decides everything itself, whatever clients
/// claim. It has no threads: everything happens in `step()`.
class Server
{
public:
    struct Options
    {
        std::string save;  // the world's file; without one everything is forgotten at the end
        uint16_t port = 0; // 0: any that is free
        uint16_t httpPort = 0;
        std::string host = vz::THIS_MACHINE; // the name by which players reach it; with this one, only
                                             // players on the same machine can
        int64_t id = 10010001;               // begins with the operator, ends with the number that players see
        int64_t district = 1;
        std::string name = "星芒一區";
        std::string version = "1.0.0";
        std::string revision = "";
        bool isDevelopment = false; // takes developers' commands
        AddressLimiter::Limits perAddress = {};
        std::optional<uint64_t> seed = {}; // makes a run repeat exactly
    };
    explicit Server(Options options);
    Server() : Server(Options()) {}
    ~Server(); // saves

    /// To be called in each turn of the main loop.
    void step();

    const Options& options() const { return options_; }
    uint16_t port() const { return socket_.port(); }
    /// Where clients get the lists of servers and notices.
    std::string httpAddress() const { return http_.address(); }

    /// The server's clock. It can be set forward, also over midnight.
    int64_t now() const;
    void setTime(int64_t seconds);
    /// Whole days since the server opened, from 1.
    int64_t openDays() const;
    int64_t opened() const { return state.get<save::World>().opened(); }

    // Simulated failures, for tests.
    void refuseNext(int status) { refusal_ = status; } // the next request
    void refuseConnections(bool refuses) { refusesConnections_ = refuses; }
    void delay(double seconds) { simulatedDelay_ = seconds; } // everything that is sent
    void cut();                                               // breaks all connections
    void kick(int reason); // disconnects everybody, with a reason of `proto::DISCONNECTION`

    /// Does the work as one transaction, then notifies the player's client of everything that has changed. If the work
    /// returns anything but 0, all of it is undone: what it changed, of whomever, and what it sent.
    int change(Player& player, const std::function<int()>& work);
    /// Updates what depends on time or on other players, and notifies the player's client.
    void refresh(Player& player);

    /// Does the work as if it were that moment, with random numbers that follow from `seed` alone.
    void runAsOf(int64_t moment, uint64_t seed, const std::function<void()>& work);

    /// A player or a bot by number. Null when there is none.
    std::shared_ptr<Player> player(int64_t id);
    std::shared_ptr<Player> playerOf(const std::string& account);
    /// Those who are signed in.
    std::vector<std::shared_ptr<Player>> onlinePlayers() const;
    /// Calls the function for one player after the other, spread over time, so that the server never stalls. Returns in
    /// how many seconds the last one is done.
    double forEachInTurn(const std::vector<std::shared_ptr<Player>>& players, const std::function<void(Player&)>& call);
    /// Everybody, by account. Slow, because it loads all players: to search among them use `playerSearch.h`.
    const std::map<std::string, std::shared_ptr<Player>>& players();
    int64_t newId();
    /// Calls the function after some seconds, unless the server ends before.
    void later(double seconds, std::function<void()> call);

    /// What clients are told before players sign in. Only tests change it. UNKNOWN is for the ids of other servers.
    enum Status { OPEN, IN_REPAIR, NOT_OPEN_YET, UNKNOWN };
    Status status = OPEN;

    std::vector<State*> toSave; // states that may have changed
    State state{&toSave};       // of the whole server
    WorldFile world;
    ConnectionAcceptor acceptor;
    const uint64_t seed; // for what happens without players
    vz::Random random;
    vz::Random botRandom; // for what bots do and whom players meet: it must not influence what players draw
    Bots bots{*this};
    Ladder ladder;
    std::unique_ptr<BattlefieldServer> battlefields;
    Rooms rooms{*this};

private:
    void handlePacket(Connection& connection, const Packet& packet);
    void receive(Connection& connection, const Message& message);
    void answer(Connection& connection, const Message& request);
    void signIn(Connection& connection, const msg::LoginInfo& login, const Message& request);
    std::shared_ptr<Player> createAccount(Connection& connection, const std::string& name, const std::string& token);
    void createCharacter(Player& player);
    void enter(Connection& connection, std::shared_ptr<Player> player);
    void acceptConnections();
    void handleRequests();
    void flushConnections();
    void reseedRandom();
    void correctClock();
    /// Unlike `now()` it isn't changed by `setTime`, which only holds until the server ends.
    int64_t machineTime() const;
    bool catchUp();
    void runGame();
    bool beginServerDay(size_t most);
    void beginDay(Player& player);
    void runPart(std::string_view what, const std::function<void()>& work);
    void refreshOnline();
    void unloadPlayer(const Player& player);
    void unloadIdle();
    void deletePlayer(const Player& player);
    void deleteAbandoned(int64_t afterId);
    std::shared_ptr<Player> loadPlayer(const WorldFile::Account& account);
    void updateDependentValues(Player& player);
    /// Writes all changes to the disk. As long as that fails, the server sends nothing.
    void save();
    /// The server's own day hasn't followed the clock yet.
    bool isDayOver() const;
    void saveMeasures(int64_t player);
    void addMissingMeasures();
    vz::HttpServer::Response answerHttp(const vz::HttpServer::Request& request);
    vz::HttpServer::Response portal(const vz::HttpServer::Request& request);

    Options options_;
    int64_t clockAhead_ = 0;  // seconds by which the server's clock has been set forward
    int64_t clockBehind_ = 0; // seconds by which the machine's clock is behind, while it doesn't know the date
    bool isInPast_ = false;   // inside `runAsOf`, at a past moment
    std::map<std::string, std::shared_ptr<Player>> players_; // by account; only those who have been needed so far
    std::unordered_map<int64_t, std::shared_ptr<Player>> playersById_;
    std::string lastUnloaded_; // the account whose state was last asked to unload
    bool areAllLoaded_ = false;
    bool catchesUpAtOnce_ = false; // because the clock was set forward
    bool hasSaveFailed_ = false;
    double lastSaveTry_ = 0;
    double minuteBegan_ = 0; // when the last minute began
    std::multimap<double, std::function<void()>> delayedCalls_;
    std::map<std::string, double, std::less<>> pausedUntil_; // by part of the step, after an error in it
    int refusal_ = 0;
    bool refusesConnections_ = false;
    double simulatedDelay_ = 0;
    std::vector<std::shared_ptr<Connection>> connections_;
    size_t turn_ = 0; // of which connection a request is handled next
    vz::TcpServer socket_;
    vz::HttpServer http_;
};

}
