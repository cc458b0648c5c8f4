#pragma once
#include "server/Battlefield.h"
#include "server/Link.h"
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

    size_t usualSize = 24; // columns on a battlefield, bots included
    double lasts = 600;    // seconds

private:
    struct Field
    {
        Battlefield ground;
        double ends;
        std::map<std::string, Battlefield::Column*, std::less<>> keys = {}; // of the players on it
        std::vector<std::shared_ptr<Player>> lateBots = {};                 // bots that join later
        double nextBotJoins = 0;
    };
    struct Guest
    {
        std::shared_ptr<Link> link;
        Field* field = nullptr; // null until the client has sent its key
        Battlefield::Column* column = nullptr;
    };

    std::string address() const { return socket_.address(); }
    void match();
    void place(const std::shared_ptr<Player>& player);
    Field& fieldFor(Player& player);
    void addBots(Field& field, Player& player);
    Battlefield::Column& join(Field& field, std::shared_ptr<Player> player);
    void acceptGuests();
    void handleRequests(Guest& guest);
    void receive(Guest& guest, const Message& request);
    void enter(Guest& guest, const msg::BattlefieldEnterReq& request);
    void leave(Guest& guest);
    void step(Field& field);
    void end(Field& field);
    void clear(const Field& field); // of players
    void tell(const Field& field, const Message& message);
    msg::BattleField ticket(const std::string& key) const;

    Server& server_;
    vz::TcpServer socket_;
    std::map<int64_t, double> matchQueue_; // since when
    std::list<Field> fields_;
    std::list<Guest> guests_;
};

}
