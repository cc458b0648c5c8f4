#pragma once
#include "app/rules/FightingRow.h"
#include "message/crossteam.pb.h"
#include "server/bouts.h"
#include <array>

namespace server {

/// Two rows of players. The first of each meet, each with his whole team; who wins stays as he is and takes on the
/// next. It ends when a row is empty.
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
    void note(const Contender& winner, const Contender& loser, size_t winnersRow, const Contender& first);

    std::array<FightingRow<Contender>, 2> rows_;
    msg::FinalBattleReport report_;
};

/// As the others in a room see him.
msg::GeneralTeamMemberInfo halvaneMember(Player& player, size_t place, bool isReady);

}
