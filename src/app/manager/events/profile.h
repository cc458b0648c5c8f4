#pragma once
#include "message/player.pb.h"
#include "vz/Events.h"

// Replies about the player's looks.
inline constexpr vz::Event<msg::QueryAvatarRes> OPEN_PLAYER_HEAD_DETAIL_PANEL_EVENT{
    "OPEN_PLAYER_HEAD_DETAIL_PANEL_EVENT"};
inline constexpr vz::Event<> CLOSE_PLAYER_HEAD_DETAIL_PANEL_EVENT{"CLOSE_PLAYER_HEAD_DETAIL_PANEL_EVENT"};
inline constexpr vz::Event<msg::QueryPlayerModelRes> OPEN_PLAYER_MODEL_DETAIL_PANEL{"OPEN_PLAYER_MODEL_DETAIL_PANEL"};
inline constexpr vz::Event<> CLOSE_PLAYER_MODEL_DETAIL_PANEL{"CLOSE_PLAYER_MODEL_DETAIL_PANEL"};
/// A random name that the server suggests.
inline constexpr vz::Event<msg::RandomNicknameRes> GET_NEW_NICK_NAME_EVENT{"GET_NEW_NICK_NAME_EVENT"};
