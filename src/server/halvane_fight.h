#pragma once
#include "message/crossteam.pb.h"
#include "server/bouts.h"
#include <array>
#include <deque>

namespace server {

/// Two rows of players. The first of each meet, each with his whole team; who wins stays as he is and takes on the
/// next. Who has won three times steps back behind the others. It ends when a row is empty.
class HalvaneFight
{
public:
    struct Row
    {
        std::string room;
        std::vector<std::shared_ptr<Player>> players; // by place
    };
    explicit HalvaneFight(const std::array<Row, 2>& rows);

    /// One bout; it takes the machine a while. False when there was none left.
    bool goOn();
    const msg::FinalBattleReport& report() const { return report_; }

private:
    struct Fighter : Contender
    {
        int wins = 0;
    };
    void note(const Fighter& winner, const Fighter& loser, size_t winnersRow, const Fighter& first);

    std::array<std::deque<Fighter>, 2> rows_;
    msg::FinalBattleReport report_;
};

/// As the others in a room see him.
msg::GeneralTeamMemberInfo halvaneMember(Player& player, size_t place, bool isReady);

}
