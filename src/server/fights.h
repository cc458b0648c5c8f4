#pragma once
#include "server/Player.h"

namespace server {

using Results = google::protobuf::RepeatedPtrField<msg::FightResult>;

/// The player's heroes as they go into a fight.
msg::FightTeamInfo teamOf(Player& player, int64_t lineup);
/// A fight of that line-up against one monster group after the other.
msg::FightArg fightAgainst(Player& player, int64_t type, int64_t lineup, const std::vector<int64_t>& groups);

/// Fights it again with the commands that the client recorded. These results count, whatever the client says.
/// Empty when the fight can't be computed.
Results refight(const msg::FightArg& fight, const Results& claimed);
/// Keeps the waves under new ids, which the results then carry, so that everybody can see them again.
void keepReport(Server& server, const msg::FightArg& fight, Results& results);
bool isWon(const msg::FightArg& fight, const Results& results);

}
