#pragma once
#include "message/team.pb.h"
#include "server/Player.h"

namespace table {
class TeamstageInfo;
}

namespace server {

/// A player on one of the roads of a team stage. The upper road comes first, and each may stay empty.
struct TeamLane
{
    std::shared_ptr<Player> player;
    int copyNumber = 0; // from 1 for a ghost, a copy of the player; 0 for the player himself
    bool isGhost() const { return copyNumber > 0; }
};

/// Fights the stage for all of them at once, and keeps the report of every fight. Prizes are the caller's business.
/// Nothing when the fights can't be computed.
std::optional<msg::TeamFightResult> fightStage(const table::TeamstageInfo& stage, const std::vector<TeamLane>& lanes);

}
