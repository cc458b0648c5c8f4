#pragma once
#include "server/Battlefield.h"
#include "server/Connection.h"
#include "vz/TcpServer.h"
#include <list>

namespace server {

/// Runs the battlefields. Players connect to it besides the game's server, which gives them a key that lets them in.
class BattlefieldServer
{
public:
    BattlefieldServer(Server& server, std::string host);

    /// Looks for a battlefield for the player, who is notified within seconds: bots fill the places.
    void queueForMatch(Player& player);
    void giveUp(Player& player);
    /// Whether the player is looking for a battlefield, or which one they are on.
    msg::BattleEnterRes stateOf(Player& player);
    void step();

    size_t usualSize = 24; // members on a battlefield, bots included
    double lasts = 600;    // seconds

private:
    struct Field
    {
        Battlefield battlefield;
        double ends;
        std::map<std::string, Battlefield::Member*, std::less<>> keys = {}; // of the players on it
        std::vector<std::shared_ptr<Player>> lateBots = {};                 // bots that join later
        double nextBotJoins = 0;
    };
    struct Client
    {
        std::shared_ptr<Connection> connection;
        Field* field = nullptr; // null until the client has sent its key
        Battlefield::Member* member = nullptr;
    };

    std::string address() const { return socket_.address(); }
    void match();
    void sendToBattlefield(const std::shared_ptr<Player>& player);
    Field& fieldFor(Player& player);
    void addBots(Field& field, Player& player);
    Battlefield::Member& join(Field& field, std::shared_ptr<Player> player);
    void acceptClients();
    void handleRequests(Client& client);
    void receive(Client& client, const Message& request);
    void enter(Client& client, const msg::BattlefieldEnterReq& request);
    void leave(Client& client);
    void step(Field& field);
    void end(Field& field);
    void removePlayers(const Field& field);
    void sendToAll(const Field& field, const Message& message);
    msg::BattleField ticket(const std::string& key) const;

    Server& server_;
    vz::TcpServer socket_;
    std::map<int64_t, double> matchQueue_; // since when
    std::list<Field> fields_;
    std::list<Client> clients_;
};

}
