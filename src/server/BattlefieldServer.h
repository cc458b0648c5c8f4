#pragma once
#include "server/Battlefield.h"
#include "server/Link.h"
#include "vz/TcpServer.h"
#include <list>

namespace server {

/// Where battlefields run: on lines of their own, beside the game's. It lets in who has the key that the game's server
/// has given him, and nobody else.
class BattlefieldServer
{
public:
    BattlefieldServer(Server& server, std::string host);

    /// He is told when there is a place for him, within seconds: residents are on every field.
    void seek(Player& player);
    void giveUp(Player& player);
    /// Whether he looks for a field, or which one he is on.
    msg::BattleEnterRes stateOf(Player& player);
    void step();

    size_t usual = 24;  // columns on a field, residents included
    double lasts = 600; // seconds

private:
    struct Field
    {
        Battlefield ground;
        double ends;
        std::map<std::string, Battlefield::Column*, std::less<>> keys = {}; // of the players on it
        std::vector<std::shared_ptr<Player>> coming = {};                   // residents
        double nextComes = 0;
    };
    struct Guest
    {
        std::shared_ptr<Link> link;
        Field* field = nullptr; // once he has shown his key
        Battlefield::Column* column = nullptr;
    };

    std::string address() const { return socket_.address(); }
    void match();
    void place(const std::shared_ptr<Player>& player);
    Field& fieldFor(Player& player);
    void callResidents(Field& field, Player& player);
    Battlefield::Column& join(Field& field, std::shared_ptr<Player> player);
    void acceptGuests();
    void hear(Guest& guest);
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
    std::map<int64_t, double> seekers_; // since when
    std::list<Field> fields_;
    std::list<Guest> guests_;
};

}
