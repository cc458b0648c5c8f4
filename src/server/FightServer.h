#pragma once
#include "app/rules/engine.h"
#include "app/rules/livefight.h"
#include "server/Connection.h"
#include "server/ConnectionAcceptor.h"
#include <deque>
#include <functional>
#include <list>

namespace server {

/// Runs live fights between players. It sends both players' commands to both clients, a few ticks at a time, and
/// computes the fight as well: only its own results count, whatever the clients say.
class FightServer
{
public:
    FightServer(ConnectionAcceptor& acceptor, std::string host) : acceptor_(acceptor), socket_(0, std::move(host)) {}

    /// A player in a fight. In `fight` each player is the attacker.
    struct Fighter
    {
        int64_t id = 0;
        int64_t district = 0;
        msg::FightArg fight;
        std::function<void(const msg::FightResult& result)> onEnd; // called once
    };
    struct Ticket
    {
        int64_t id = 0;
        std::vector<std::string> passwords; // of each fighter
    };
    /// Opens a fight between two players, or of one against a team that fights automatically. Nothing when the engine
    /// refuses their teams.
    std::optional<Ticket> open(std::vector<Fighter> fighters);
    /// The fight hasn't begun, because this player has never connected to it.
    bool isWaitingFor(int64_t fighter, int64_t fight);
    /// The address that clients connect to.
    std::string address() const { return socket_.address(); }
    void step();

private:
    struct Client
    {
        std::shared_ptr<Connection> connection;
        int64_t fight = 0; // 0 until the player has signed in
        size_t seat = 0;
    };
    struct Seat
    {
        Fighter fighter;
        /// The fight as this player's client computes it, with the player as the attacker.
        std::unique_ptr<logic::Battle> battle;
        bool isHere = false, isPrepared = false, isOver = false;
        std::optional<live::Finish> finish;
        int team() const { return battle->team(logic::SIDE_ATTACKER).team_list_idx; }
    };
    struct Fight
    {
        Ticket ticket;
        std::vector<Seat> seats;
        double opened = 0;
        double startsAt = -1;                // when the first tick is due
        std::deque<live::Operation> waiting; // not sent yet
        std::vector<std::string> sentTurns;  // packets, by turn
        google::protobuf::RepeatedPtrField<msg::Op> commands;
        double endedAt = -1;

        bool hasBegun() const { return startsAt >= 0; } // the countdown
        bool hasEnded() const { return endedAt >= 0; }
    };

    void handlePackets(Client& client);
    void receive(Client& client, std::string_view packet);
    void signIn(Client& client, vz::ByteReader& packet);
    void prepare(Client& client, Fight& fight, int team);
    void command(Client& client, Fight& fight, vz::ByteReader& packet);
    void leave(Client& client);
    void giveUpAll(int64_t fighter);
    static void giveUp(Fight& fight, const Seat& seat);
    void begin(Fight& fight);
    void forfeitUnready(Fight& fight);
    void advance(Fight& fight);
    std::vector<logic::Op> sendCommands(Fight& fight, int from);
    void sendTurn(Fight& fight);
    void advanceBattle(logic::Battle& battle, int until, const std::vector<logic::Op>& ops);
    void finish(Fight& fight, Seat& seat);
    void sendToAll(const Fight& fight, const std::string& packet);
    Fight* find(int64_t id);

    ConnectionAcceptor& acceptor_;
    vz::TcpServer socket_;
    struct Engine
    {
        logic::BattleEnvironment silent{battleResources()};
        logic::Engine engine{silent};
    };
    std::unique_ptr<Engine> engine_; // from the first fight on: the server starts before the tables are read
    std::list<Client> clients_;
    std::list<Fight> fights_;
    int64_t last_ = 0;
};

}
