#pragma once
#include "message/team.pb.h"
#include "vz/Screens.h"
#include <memory>

namespace table {
class TeamstageInfo;
}

struct TeamLevelParam
{
    int64_t stageEntry = 0;    // whose rooms are shown at once
    bool isFromRecord = false; // the player comes back to the list of his fights
};
inline constexpr vz::Screen<TeamLevelParam> TEAM_LEVEL_VIEW{"TeamLevelView"};

/// A fight that the server has decided, to be looked at.
struct TeamFieldData
{
    const table::TeamstageInfo* stageInfo;
    msg::TeamFightResult result;
    bool isFromRecord = false; // out of the list, not just fought
};
/// With true it opens at the end.
inline constexpr vz::Screen<std::shared_ptr<const TeamFieldData>, bool> TEAM_FIELD_VIEW{"TeamPVEFieldViewNew"};
/// The same in its older form, and as an exchange of blows; only developers open them.
inline constexpr vz::Screen<std::shared_ptr<const TeamFieldData>, bool> OLDER_TEAM_FIELD_VIEW{"TeamPVEFieldView"};
inline constexpr vz::Screen<std::shared_ptr<const TeamFieldData>> NEW_PVE_VIEW{"NewPVEView"};
