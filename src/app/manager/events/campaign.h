#pragma once
#include "message/campaign.pb.h"
#include "message/team.pb.h"
#include "vz/Events.h"
#include <string>

/// The server has accepted the fight for a stage. A listener that stops this event opens the fight itself.
inline constexpr vz::Event<msg::StageChallengeRes> INTO_FIGHT_FORM_LEVEL_EVENT{"INTO_FIGHT_FORM_LEVEL_EVENT"};

struct StageSweep
{
    int64_t stage_entry = 0;
    std::vector<msg::StageCleanResult> results; // one a sweep
};
inline constexpr vz::Event<StageSweep> OPEN_LEVEL_SWEEP_PANEL_EVENT{"OPEN_LEVEL_SWEEP_PANEL_EVENT"};

/// The players who won a stage lately.
inline constexpr vz::Event<msg::StageRecordRes> OPEN_REVIEW_PASS_PANEL_EVENT{"OPEN_REVIEW_PASS_PANEL_EVENT"};
inline constexpr vz::Event<> UPDATE_AFTER_BUY_DAILY_CHALLENGE_TIME{"UPDATE_AFTER_BUY_DAILY_CHALLENGE_TIME"};
inline constexpr vz::Event<msg::StageChapterRewardRes> GAIN_CHAPTER_BOX_SUCCESS_EVENT{"GAIN_CHAPTER_BOX_SUCCESS_EVENT"};
inline constexpr vz::Event<msg::StageBoxOnekeyRes> LEVEL_ONE_GET_BOX_SECCES_EVENT{"LEVEL_ONE_GET_BOX_SECCES_EVENT"};
/// Announces a new chapter.
inline constexpr vz::Event<std::string> NEW_CHAPTER_OPEN_TIP_EVENT{"NEW_CHAPTER_OPEN_TIP_EVENT"};
/// The furthest team stage that the player may fight has changed.
inline constexpr vz::Event<msg::TeamInfoRes> LEVEL_TEAM_STAGE_STATE_UPDATE{"LEVEL_TEAM_STAGE_STATE_UPDATE"};
