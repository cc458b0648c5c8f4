#pragma once
#include "message/ladder.pb.h"
#include "server/Player.h"

namespace server {

class FightServer;

/// Finds opponents for live fights, and counts points and grades.
class Ladder
{
public:
    Ladder(Server& server, std::string host);
    ~Ladder();

    /// Developers can agree on a number, `test`, with which they only meet each other. The server doesn't run these
    /// fights.
    void queueForMatch(Player& player, int64_t test = 0);
    /// False when an opponent has been found already.
    bool giveUp(Player& player);
    void step();
    /// Sends the result of the player's last fight again, if it is over.
    void repeatResult(Player& player);

private:
    struct QueuedPlayer
    {
        int64_t id = 0;
        double since = 0;
        int64_t test = 0;
    };

    bool inviteAgain(Player& player);
    std::vector<QueuedPlayer> takeNextPlayers();
    void match(Player& player, Player& opponent, bool isAgainstBot, int64_t test);
    msg::RealtimeFinishNotify countResult(int64_t id, int64_t opponent, msg::RealtimeProgress battle,
                                          const msg::FightArg& fight, msg::FightResult result);
    msg::RealtimePointRecord pointsOfOpponent(int64_t id, int64_t opponent, bool isWin,
                                              const msg::RealtimePointRecord& own) const;
    void sendResult(int64_t id, int64_t number, const msg::RealtimeFinishNotify& result);

    Server& server_;
    std::unique_ptr<FightServer> fights_;
    std::vector<QueuedPlayer> matchQueue_;
    struct Fight
    {
        int64_t number = 0;
        msg::RealtimeMatchingNotify invitation = {};
        std::optional<msg::RealtimeFinishNotify> result = {};
    };
    std::map<int64_t, Fight> latest_; // of each player
    int64_t last_ = 0;
};

}
