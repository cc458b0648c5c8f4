#pragma once
#include "message/common.pb.h"
#include "message/lineup.pb.h"
#include "vz/Events.h"

/// The server's line-up was loaded.
inline constexpr vz::Event<> LINE_SERVER_INIT{"LINE_SERVER_INIT"};
/// The power of the edited line-up has changed.
inline constexpr vz::Event<> SHOW_ABILITY_TEMP{"SHOW_ABILITY_TEMP"};
/// The six heroes that were saved.
inline constexpr vz::Event<std::vector<int64_t>> LINE_UP_BACK_EVENT{"LINE_UP_BACK_EVENT"};

struct LineupAbility
{
    int64_t lineType; // of LineupType
    int64_t ability;
};
/// The power of a line-up, when its editor closes; and whether it has room for another hero.
inline constexpr vz::Event<LineupAbility> LINEUP_ABILITY_RES{"LINEUP_ABILITY_RES"};
struct LineupRoom
{
    int64_t lineType;
    bool isCanUp;
};
inline constexpr vz::Event<LineupRoom> LINEUP_LINRUP_NUM_RES{"LINEUP_LINRUP_NUM_RES"};

/// Other players' line-ups with a team spell.
inline constexpr vz::Event<msg::QueryRecommendLineupRes> LINE_SHOW_BESTLINE{"LINE_SHOW_BESTLINE"};

using TeamSpellLevels = std::vector<msg::TeamSpellLevel>;
struct TeamSpellRise
{
    TeamSpellLevels oldData, newData;
};
inline constexpr vz::Event<TeamSpellRise> SHOW_ATTRSTYLETYPE{"SHOW_ATTRSTYLETYPE"};
inline constexpr vz::Event<> TEAM_SPELL_UPGRADE_SUCCESS{"TEAM_SPELL_UPGRADE_SUCCESS"};
