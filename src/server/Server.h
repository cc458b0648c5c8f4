#pragma once
#include "server/Entrance.h"
#include "server/Ladder.h"
#include "server/Link.h"
#include "server/Player.h"
#include "server/Residents.h"
#include "server/WorldFile.h"
#include "server/rooms.h"
#include "vz/HttpServer.h"
#include "vz/Random.h"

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
        std::string host = vz::THIS_MACHINE; // by which players reach it; any other lets other machines in
        int64_t id = 10010001;               // begins with the operator, ends with the number that players see
        int64_t district = 1;
        std::string name = "星芒一區";
        std::string version = "1.0.0";
        std::string revision = "";
        bool isDevelopment = false; // takes developers' commands
        Addresses::Limits perAddress = {};
        std::optional<uint64_t> seed = {}; // for runs that repeat exactly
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
    int64_t opened() const { return state.look<save::World>().opened(); }

    // For tests of bad days.
    void refuseNext(int status) { refusal_ = status; } // whatever is asked next
    void refuseLinks(bool refuses) { refusesLinks_ = refuses; }
    void delay(double seconds) { delay_ = seconds; } // of everything that it says
    void cut();                                      // every line
    void kick(int reason);                           // everybody, with a word: 1 signed in elsewhere, 2 maintenance

    /// Does something for a player, and tells his client what that has changed of him. What answers other than 0 is
    /// taken back wholly: of his state and everybody's, and what was told of it.
    int change(Player& player, const std::function<int()>& work);
    /// Brings up to date what time or others have changed for him.
    void refresh(Player& player);

    /// Lets something happen as it would have at that moment, with a chance of its own.
    void during(int64_t moment, uint64_t seed, const std::function<void()>& work);

    /// Residents too. None who never signed in.
    std::shared_ptr<Player> player(int64_t id);
    std::shared_ptr<Player> playerOf(const std::string& account);
    /// Those who are signed in.
    std::vector<std::shared_ptr<Player>> present() const;
    /// One after the other, so that nobody waits for a thousand of them. Answers in how many seconds the last one has
    /// had his turn.
    double forEachInTurn(const std::vector<std::shared_ptr<Player>>& players, const std::function<void(Player&)>& call);
    /// All of them, which takes its time: for whoever is looked for there is `finds.h`.
    const std::map<std::string, std::shared_ptr<Player>>& players();
    int64_t newId();
    /// Calls after so many seconds: others take their time to answer. Forgotten when the server ends.
    void later(double seconds, std::function<void()> call);

    int status = 0;             // as told to those who ask before they enter: 1 under maintenance, 2 not yet open
    std::vector<State*> toSave; // those that may have changed
    State state{&toSave};       // of the whole server
    WorldFile world;
    Entrance entrance;
    const uint64_t seed; // of what happens by itself
    vz::Random random;
    vz::Random chance; // for what others do, so that it changes no fight and no draw
    Residents residents{*this};
    Ladder ladder;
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
    void takeNewDice();
    void findTime();
    /// The machine's, which tests don't put forward.
    int64_t clock() const;
    bool catchUp();
    void act();
    bool beginDay(size_t most);
    void beginDay(Player& player);
    void tend(std::string_view what, const std::function<void()>& work);
    void growAll();
    void putAway(const Player& player);
    void letRest();
    void forget(const Player& player);
    void forgetStrangers(int64_t after);
    std::shared_ptr<Player> read(const WorldFile::Account& account);
    void tellChanges(Player& player, const Undo& work);
    /// Everything that has changed is on the disk when this returns, or else the server falls silent until it is.
    void save();
    void saveMeasures(int64_t player);
    vz::HttpServer::Answer portal(const vz::HttpServer::Request& request);

    Options options_;
    int64_t ahead_ = 0;                                      // of the machine's clock
    int64_t lost_ = 0;                                       // by the machine, when it doesn't know the time
    bool isBack_ = false;                                    // at a moment that has passed
    std::map<std::string, std::shared_ptr<Player>> players_; // those who have been needed since the start
    std::unordered_map<int64_t, std::shared_ptr<Player>> numbers_;
    std::string rested_; // the account that was last asked to
    bool areAllHere_ = false;
    bool isInHurry_ = false; // to where its clock has been put
    bool isBehind_ = false;  // the disk doesn't take what has happened
    double triedToSave_ = 0;
    double minute_ = 0; // when the last one began
    std::multimap<double, std::function<void()>> due_;
    std::map<std::string, double, std::less<>> resting_; // until when
    int refusal_ = 0;
    bool refusesLinks_ = false;
    double delay_ = 0;
    std::vector<std::shared_ptr<Link>> links_;
    vz::TcpServer socket_;
    vz::HttpServer http_;
};

}
