#pragma once
#include "vz/Events.h"
#include <cstdint>

/// The player wants to use a function: the home screen knows which screen that is.
inline constexpr vz::Event<int64_t> OPEN_FUNCTION{"OPEN_FUNCTION"};
/// The home screen is on top again; and its icons are back in place.
inline constexpr vz::Event<> HOME_VIEW_ON_FOCUS{"HOME_VIEW_ON_FOCUS"};
/// The player is led home from anywhere: what he has opened over it closes, too.
inline constexpr vz::Event<> CLOSE_PANELS{"CLOSE_PANELS"};
inline constexpr vz::Event<> HERO_RED_POT_SHOW{"HERO_RED_POT_SHOW"};

/// A function that comes and goes with the operators' activities.
struct FunctionSwitch
{
    int64_t function = 0;
    bool isOpen = false;
};
inline constexpr vz::Event<FunctionSwitch> UPDATE_ACTIVITY_ICON_EVENT{"UPDATE_ACTIVITY_ICON_EVENT"};

/// Two heroes have changed places.
inline constexpr vz::Event<> HERO_TRANSFORM_SUCCESS{"HERO_TRANSFORM_SUCCESS"};
inline constexpr vz::Event<> PLAYER_NICK_NAME_CHANGE_SUCCES_EVENT{"PLAYER_NICK_NAME_CHANGE_SUCCES_EVENT"};
/// Nothing that was missed can be made up for any more.
inline constexpr vz::Event<> RESOURCE_REGAIN_FINISH{"RESOURCE_REGAIN_FINISH"};
inline constexpr vz::Event<> HOME_HIDE_FUNC{"HOME_HIDE_FUNC"};
