#pragma once
#include "message/team.pb.h"
#include "vz/Screens.h"
#include <memory>

namespace table {
class TeamstageInfo;
}

struct TeamLevelParam
{
    int64_t stageEntry = 0;    // the stage whose rooms are shown
    bool isFromRecord = false; // returns to the list of the player's fights
};
inline constexpr vz::Screen<TeamLevelParam> TEAM_LEVEL_VIEW{"TeamLevelView"};

/// A fight that the server has computed, to watch.
struct TeamFieldData
{
    const table::TeamstageInfo* stageInfo;
    msg::TeamFightResult result;
    bool isFromRecord = false; // from the list of earlier fights
};
/// From where a fight is shown.
inline constexpr bool FIGHT_FROM_BEGINNING = false, FIGHT_AT_ITS_END = true;
inline constexpr vz::Screen<std::shared_ptr<const TeamFieldData>, bool> TEAM_FIELD_VIEW{"TeamPVEFieldViewNew"};
/// Two older versions. Only the developers' tools open them.
inline constexpr vz::Screen<std::shared_ptr<const TeamFieldData>, bool> OLDER_TEAM_FIELD_VIEW{"TeamPVEFieldView"};
inline constexpr vz::Screen<std::shared_ptr<const TeamFieldData>> NEW_PVE_VIEW{"NewPVEView"};
