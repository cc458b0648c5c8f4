#pragma once
#include "app/rules/FighterQueue.h"
#include "message/crossteam.pb.h"
#include "server/bouts.h"
#include <array>

namespace server {

/// Two rows of players. The first players of both rows fight, each with a whole team. The winner goes on against the
/// next, with the health that is left. It ends when a row is empty.
class HalvaneFight
{
public:
    struct Row
    {
        std::string room;
        std::vector<std::shared_ptr<Player>> players; // by place
    };
    explicit HalvaneFight(const std::array<Row, 2>& rows);

    /// Computes one bout, which takes a while. False when there was none left.
    bool fightNextBout();
    const msg::FinalBattleReport& report() const { return report_; }

private:
    void addBout(const Contender& winner, const Contender& loser, size_t winnersRow, const Contender& first);
    void noteWinnerIfOver(size_t lastWinnersRow);

    std::array<FighterQueue<Contender>, 2> rows_;
    msg::FinalBattleReport report_;
};

/// A member of a room, as the others see them.
msg::GeneralTeamMemberInfo halvaneMember(Player& player, size_t place, bool isReady);

}
