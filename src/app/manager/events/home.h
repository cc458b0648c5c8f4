#pragma once
#include "vz/Events.h"
#include <cstdint>

/// The player wants to use a function. The home screen opens the screen for it.
inline constexpr vz::Event<int64_t> OPEN_FUNCTION{"OPEN_FUNCTION"};
/// The home screen is on top again.
inline constexpr vz::Event<> HOME_VIEW_ON_FOCUS{"HOME_VIEW_ON_FOCUS"};
/// The player is sent to the home screen, from anywhere. Everything that is open above it closes.
inline constexpr vz::Event<> CLOSE_PANELS{"CLOSE_PANELS"};
inline constexpr vz::Event<> HERO_RED_POT_SHOW{"HERO_RED_POT_SHOW"};

/// A function that activities of the operators open and close.
struct FunctionSwitch
{
    int64_t function = 0;
    bool isOpen = false;
};
inline constexpr vz::Event<FunctionSwitch> UPDATE_ACTIVITY_ICON_EVENT{"UPDATE_ACTIVITY_ICON_EVENT"};

/// Two heroes were swapped.
inline constexpr vz::Event<> HERO_TRANSFORM_SUCCESS{"HERO_TRANSFORM_SUCCESS"};
inline constexpr vz::Event<> PLAYER_NICK_NAME_CHANGE_SUCCES_EVENT{"PLAYER_NICK_NAME_CHANGE_SUCCES_EVENT"};
/// There are no missed prizes left to make up for.
inline constexpr vz::Event<> RESOURCE_REGAIN_FINISH{"RESOURCE_REGAIN_FINISH"};
inline constexpr vz::Event<> HOME_HIDE_FUNC{"HOME_HIDE_FUNC"};
