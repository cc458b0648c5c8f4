#pragma once
#include "message/common.pb.h"
#include "server/Player.h"

namespace server {

/// A player's whole team in a series of fights where the winner stays: its fallen heroes are gone, the others keep the
/// health that they have left.
struct Contender
{
    std::shared_ptr<Player> player;
    msg::FightTeamArg team;
    int64_t hp = 1, maxHp = 1;
};

Contender contenderOf(const std::shared_ptr<Player>& player);
int64_t strengthOf(const Contender& contender);
/// Computes one fight, which takes a while. True when the attacker wins.
bool fightBout(Contender& attacker, Contender& defender, int64_t fightType);

}
