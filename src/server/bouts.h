#pragma once
#include "message/common.pb.h"
#include "server/Player.h"

namespace server {

/// A player's whole team in a row of bouts, where the winner stays: the fallen are away, the others go on as they are.
struct Contender
{
    std::shared_ptr<Player> player;
    msg::FightTeamArg team;
    int64_t hp = 1, maxHp = 1;
};

Contender contenderOf(const std::shared_ptr<Player>& player);
int64_t strengthOf(const Contender& contender);
/// One bout; it takes the machine a while. True when the attacker wins.
bool meet(Contender& attacker, Contender& defender, int64_t fightType);

}
