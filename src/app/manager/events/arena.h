#pragma once
#include "app/rules/displayInfo.h"
#include "message/arena.pb.h"
#include "vz/Events.h"
#include "vz/Screens.h"

/// The arena's state, from the server. Screen and model share this record.
using ArenaData = std::shared_ptr<msg::ArenaEnterRes>;
inline constexpr vz::Screen<ArenaData> ARENA_VIEW{"ArenaView"};

/// A listener that stops this event opens the screen itself.
inline constexpr vz::Event<ArenaData> PUSH_ARENA_VIEW_EVENT{"PUSH_ARENA_VIEW_EVENT"};
inline constexpr vz::Event<> ARENA_CAHLLENGE_BTN_CLICK_EVENT{"ARENA_CAHLLENGE_BTN_CLICK_EVENT"};
inline constexpr vz::Event<> ARENA_CHALLENGE_REFUSED{"ARENA_CHALLENGE_REFUSED"};
inline constexpr vz::Event<msg::ArenaOppoChangeNotify> ARENA_CHALLENGE_PLAYERS_CHANGE_EVENT{
    "ARENA_CHALLENGE_PLAYERS_CHANGE_EVENT"};
inline constexpr vz::Event<msg::ArenaReportRes> OPEN_ARENE_BATTLE_REPORT_PANEL_EVENT{
    "OPEN_ARENE_BATTLE_REPORT_PANEL_EVENT"};

/// A prize for the first time that the player reaches a rank.
struct RankAwardCell
{
    int64_t index;
    int64_t rank;
    bool canGet; // the rank was reached
    bool isGet;  // claimed
    Prizes awards;
    bool isClaimable() const { return canGet && !isGet; }
};
struct RankPrizes
{
    std::vector<RankAwardCell> data; // sorted, the easiest first
    Prizes getAwards;                // of all that were claimed
    int moveIndex = 0;               // the first claimable one, or else the first that isn't reached; to scroll there
};
inline constexpr vz::Event<RankPrizes> ARENA_AWARD_PANEL_OPEN_EVENT{"ARENA_AWARD_PANEL_OPEN_EVENT"};
struct RankPrizeClaimed
{
    RankAwardCell data;
    int64_t snapshot_awards;
};
inline constexpr vz::Event<RankPrizeClaimed> ARENA_AWARD_PANEL_AWARD_GET_SUCCES_EVENT{
    "ARENA_AWARD_PANEL_AWARD_GET_SUCCES_EVENT"};
inline constexpr vz::Event<> ARENA_RANK_AWARDS_INFO_RECEIVE_EVENT{"ARENA_RANK_AWARDS_INFO_RECEIVE_EVENT"};

/// A prize for points. The first needs two points, and each further one two more.
struct ScoreAwardCell
{
    int64_t index; // from 1
    bool stats;    // claimed
    Prizes awards;
};
inline constexpr vz::Event<std::vector<ScoreAwardCell>> ARENA_OPEN_SCORE_PANEL_EVENT{"ARENA_OPEN_SCORE_PANEL_EVENT"};
inline constexpr vz::Event<std::vector<int64_t>> SCORE_AEWARD_GAIN_SUCCES_EVENT{"SCORE_AEWARD_GAIN_SUCCES_EVENT"};

inline constexpr vz::Event<std::vector<std::string>> ARENA_WRODSHIP_SUCCESS_EVENT{"ARENA_WRODSHIP_SUCCESS_EVENT"};
/// How many challenges were fought at once.
inline constexpr vz::Event<int64_t> ARENA_SWEEP_COMPLETE_SHOW_AWARDS_EVENT{"ARENA_SWEEP_COMPLETE_SHOW_AWARDS_EVENT"};
/// Carries a text to show first: that no challenge is left, or nothing.
inline constexpr vz::Event<std::string> ARENA_ENSURE_BUY_CHALLENGE_NUM_DIALOG_OPEN_EVENT{
    "ARENA_ENSURE_BUY_CHALLENGE_NUM_DIALOG_OPEN_EVENT"};
