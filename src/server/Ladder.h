#pragma once
#include "message/ladder.pb.h"
#include "server/Player.h"

namespace server {

class FightServer;

/// Brings players together for live fights, by their points, and counts how those end.
class Ladder
{
public:
    Ladder(Server& server, std::string host);
    ~Ladder();

    /// With a number only those meet who have named the same: for trying things out, without a server for the fight.
    void seek(Player& player, int64_t test = 0);
    /// False when he has an opponent already.
    bool giveUp(Player& player);
    void step();
    /// Says again how his last fight ended, if it has.
    void repeatResult(Player& player);

private:
    struct Seeker
    {
        int64_t id = 0;
        double since = 0;
        int64_t test = 0;
    };

    void match(Player& player, Player& opponent, bool isResident, int64_t test);
    msg::RealtimeFinishNotify end(int64_t id, int64_t opponent, msg::RealtimeProgress battle,
                                  const msg::FightArg& fight, msg::FightResult result);
    void tell(int64_t id, int64_t number, const msg::RealtimeFinishNotify& result);

    Server& server_;
    std::unique_ptr<FightServer> fights_;
    std::vector<Seeker> seekers_;
    struct Fight
    {
        int64_t number = 0;
        std::optional<msg::RealtimeFinishNotify> result = {};
    };
    std::map<int64_t, Fight> latest_; // of each player
    int64_t last_ = 0;
};

}
