#pragma once
#include "vz/Events.h"
#include <string>

/// The publisher's SDK has signed the player in.
struct SdkLogin
{
    std::string user_id;
    std::string osdk_ticket; // a secret: never to be written or shown
};
inline constexpr vz::Event<SdkLogin> VANTOR_SDK_LOGINSUCCESS{"VANTOR_SDK_LOGINSUCCESS"};
/// The player has signed out in the publisher's SDK.
inline constexpr vz::Event<> VANTOR_SDK_LOGOUTGAME{"VANTOR_SDK_LOGOUTGAME"};

// Events of `app.userModel->events`. The numbers are the progress of the loading bar.
inline constexpr vz::Event<double> EVENT_QUERY_SUCCESS{"USER_MODEL_QUERY_SUCCESS"};
inline constexpr vz::Event<> EVENT_QUERY_ERROR{"USER_MODEL_QUERY_ERROR"};
inline constexpr vz::Event<double> LOGIN_SUCCESS{"LOGIN_SUCCESS"}; // a part of the player's state has arrived
inline constexpr vz::Event<> EVENT_LOGIN_SUCCESS{"USER_MODEL_LOGIN_SUCCESS"};
inline constexpr vz::Event<> EVENT_LOGIN_ERROR{"USER_MODEL_LOGIN_ERROR"};
inline constexpr vz::Event<> EVENT_LOGOUT{"USER_MODEL_LOGOUT"};
inline constexpr vz::Event<> EVENT_OFFLINE{"USER_MODEL_OFFLINE"};
