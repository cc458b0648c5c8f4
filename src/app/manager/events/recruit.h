#pragma once
#include "app/rules/displayInfo.h"
#include "message/common.pb.h"
#include "vz/Events.h"
#include <set>
#include <vector>

// Draws of all kinds, and the panel with their results.

/// The result of one draw.
struct GachaShowData
{
    Prizes prizes;
    int64_t gachaEntry = 0; // the pool; 0 for draws of a limited time
    bool gachaTenFlag = false;
    std::set<int64_t> newHeroes = {}; // heroes that the player didn't have before
};

/// The data of a pool has changed.
inline constexpr vz::Event<> CHANGE_GACHA_DATA{"CHANGE_GACHA_DATA"};
inline constexpr vz::Event<GachaShowData> GACHA_RES_OVER{"GACHA_RES_OVER"};

/// The card of a pool was tapped.
struct RecruitItemClick
{
    int classType = 0;
    bool status = false; // the card is unfolded
};
inline constexpr vz::Event<RecruitItemClick> RECRUIT_ITEM_CLICKED{"RECRUIT_ITEM_CLICKED"};

/// The panel with the results was opened (true) or closed.
inline constexpr vz::Event<bool> RECRUIT_REWARDS_STATUS_EVENT{"RECRUIT_REWARDS_STATUS_EVENT"};
/// The panel has shown all results. Then the player has left it.
inline constexpr vz::Event<> RECRUIT_REWARDS_PANEL_REWARDS_SHOW_OVER{"RECRUIT_REWARDS_PANEL_REWARDS_SHOW_OVER"};
inline constexpr vz::Event<> RECRUIT_REWARDS_PANEL_BACK{"RECRUIT_REWARDS_PANEL_BACK"};
/// Shakes the screen, for a rare result.
struct ViewShake
{
    int shakeNum = 0;
    float range = 0;
};
inline constexpr vz::Event<ViewShake> RECRUIT_REWARDS_PANEL_SHAKE_VIEW{"RECRUIT_REWARDS_PANEL_SHAKE_VIEW"};
