#pragma once
#include "message/team.pb.h"
#include "server/Player.h"

namespace table {
class TeamstageInfo;
}

namespace server {

/// Who walks which road of a team stage, the upper one first. A road may stay empty.
struct TeamLane
{
    std::shared_ptr<Player> player;
    int shadow = 0; // which of his copies; 0: himself
};

/// Fights the stage for all of them at once, and keeps the report of every fight. Prizes are the caller's business.
/// Nothing when the fights can't be computed.
std::optional<msg::TeamFightResult> fightStage(const table::TeamstageInfo& stage, const std::vector<TeamLane>& lanes);

}
