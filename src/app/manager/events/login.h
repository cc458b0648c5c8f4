#pragma once
#include "vz/Events.h"
#include <string>

/// The publisher's SDK has signed a player in.
struct SdkLogin
{
    std::string user_id;
    std::string osdk_ticket; // a secret: never to be written or shown
};
inline constexpr vz::Event<SdkLogin> VANTOR_SDK_LOGINSUCCESS{"VANTOR_SDK_LOGINSUCCESS"};
/// The player has left the account.
inline constexpr vz::Event<> VANTOR_SDK_LOGOUTGAME{"VANTOR_SDK_LOGOUTGAME"};

// What `app.userModel->events` tells. The numbers are the progress that each step means for the loading bar.
inline constexpr vz::Event<double> EVENT_QUERY_SUCCESS{"USER_MODEL_QUERY_SUCCESS"};
inline constexpr vz::Event<> EVENT_QUERY_ERROR{"USER_MODEL_QUERY_ERROR"};
inline constexpr vz::Event<double> LOGIN_SUCCESS{"LOGIN_SUCCESS"}; // one of the four snapshots has come
inline constexpr vz::Event<> EVENT_LOGIN_SUCCESS{"USER_MODEL_LOGIN_SUCCESS"};
inline constexpr vz::Event<> EVENT_LOGIN_ERROR{"USER_MODEL_LOGIN_ERROR"};
inline constexpr vz::Event<> EVENT_LOGOUT{"USER_MODEL_LOGOUT"};
inline constexpr vz::Event<> EVENT_OFFLINE{"USER_MODEL_OFFLINE"};
