#pragma once
#include "message/ladder.pb.h"
#include "vz/Events.h"

/// Suppresses notifications (true) during the search for an opponent.
inline constexpr vz::Event<bool> FORBID_NOTIFY{"FORBID_NOTIFY"};

/// The player's own data.
inline constexpr vz::Event<msg::RealtimeQueryInfoRes> LADDER_SCROLL_PANEL_EVNET{"LADDER_SCROLL_PANEL_EVNET"};
/// Opens the ranking above the ladder.
inline constexpr vz::Event<> LADDER_PANEL_OPEN_RANKING_EVNET{"LADDER_PANEL_OPEN_RANKING_EVNET"};
/// The search for an opponent: it begins, succeeds, or is given up.
inline constexpr vz::Event<> LADDER_PANEL_BEGIN_EVNET{"LADDER_PANEL_BEGIN_EVNET"};
inline constexpr vz::Event<msg::RealtimeMatchingNotify> LADDER_PANEL_SUCCESS_EVNET{"LADDER_PANEL_SUCCESS_EVNET"};
inline constexpr vz::Event<> LADDER_PANEL_CANCEL_EVNET{"LADDER_PANEL_CANCEL_EVNET"};
inline constexpr vz::Event<> LADDER_CANCAL_MATCH_OK{"LADDER_CANCAL_MATCH_OK"};
inline constexpr vz::Event<> LADDER_CANCAL_MATCH_FAIL{"LADDER_CANCAL_MATCH_FAIL"};
inline constexpr vz::Event<msg::RealtimeDailyAwardRes> LADDER_AWARD_SUCCESS_EVENT{"LADDER_AWARD_SUCCESS_EVENT"};
inline constexpr vz::Event<msg::RealtimeProgressRes> LADDER_FIGHT_RECORD_UPDATE{"LADDER_FIGHT_RECORD_UPDATE"};
struct LadderList
{
    msg::RealtimeLadderRes reply;
    int64_t season;
};
inline constexpr vz::Event<LadderList> LADDER_RANKING_ARRIVED{"LADDER_RANKING_ARRIVED"};
