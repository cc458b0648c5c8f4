#pragma once
#include "app/manager/events/role.h"
#include "message/chat.pb.h"
#include "message/ranking.pb.h"
#include "vz/Events.h"

/// The chat's channels, as the server names them.
namespace scene {
inline constexpr const char* SYSTEM = "system";
inline constexpr const char* WORLD = "world";
inline constexpr const char* GUILD = "guild";
inline constexpr const char* TEAM = "team";
inline constexpr const char* PRIVATE = "player";
}

// --- new lines
inline constexpr vz::Event<msg::TalkNotify> CHAT_PUBLICK_HAVE_NEW_MESSAGE_EVENT{"CHAT_PUBLICK_HAVE_NEW_MESSAGE_EVENT"};
using TalkLines = google::protobuf::RepeatedPtrField<msg::ClientTalkMessage>;
inline constexpr vz::Event<TalkLines> CHAT_PRIVATE_HAVE_NEW_MESSAGE_EVENT{"CHAT_PRIVATE_HAVE_NEW_MESSAGE_EVENT"};
struct TalkFetched
{
    std::string talkType;
    TalkLines data;
};
inline constexpr vz::Event<TalkFetched> CHAT_PUBLICK_PULL_MESSAGE_SUCCES_EVENT{
    "CHAT_PUBLICK_PULL_MESSAGE_SUCCES_EVENT"};
inline constexpr vz::Event<> CHAT_PULL_PRIVATE_MESSAGE_SUCCES_EVENT{"CHAT_PULL_PRIVATE_MESSAGE_SUCCES_EVENT"};
/// The server has refused a line of the private talk with this player, or of a channel (0).
inline constexpr vz::Event<int64_t> CHAT_WORDS_REFUSED{"CHAT_WORDS_REFUSED"};
inline constexpr vz::Event<> CHAT_CLEAR_TEAM_TEXT_EVENT{"CHAT_CLEAR_TEAM_TEXT_EVENT"};
inline constexpr vz::Event<msg::TalkHasReadRes> CHAT_MESSAGE_READ_CALL_EVENT{"CHAT_MESSAGE_READ_CALL_EVENT"};
inline constexpr vz::Event<> UPDATE_AFTER_CHANGE_RECENTLY_CHAT_LIST{"UPDATE_AFTER_CHANGE_RECENTLY_CHAT_LIST"};

// --- panels
/// Carries the tab: 2 for the world channel, 0 for the tab that was shown last.
inline constexpr vz::Event<int> OPEN_CHAT_DETAIL_PANEL_EVENT{"OPEN_CHAT_DETAIL_PANEL_EVENT"};
/// The chat panel was opened (true) or closed.
inline constexpr vz::Event<bool> CHAT_PANEL_SHOWN{"CHAT_PANEL_SHOWN"};
inline constexpr vz::Event<> OPEN_CHAT_SET_PANEL_EVENT{"OPEN_CHAT_SET_PANEL_EVENT"};
inline constexpr vz::Event<> OPEN_CHAT_CHECK_CHANNEL_PANEL{"OPEN_CHAT_CHECK_CHANNEL_PANEL"};
inline constexpr vz::Event<> CHAT_SUSPEND_SET_CAHNGE_EVENT{"CHAT_SUSPEND_SET_CAHNGE_EVENT"};
/// The player has changed which lines are shown.
inline constexpr vz::Event<> CHAT_FILTER_CHANGED{"CHAT_FILTER_CHANGED"};
/// While this is true, the list doesn't scroll to new lines.
inline constexpr vz::Event<bool> CHAT_CONTENT_PANEL_LOCK_STATUS_CAHNGE{"CHAT_CONTENT_PANEL_LOCK_STATUS_CAHNGE"};
/// The number of new lines that the player hasn't seen.
inline constexpr vz::Event<int> CHAT_HAVE_NEW_MSG_NOT_SHOW_EVENT{"CHAT_HAVE_NEW_MSG_NOT_SHOW_EVENT"};

// --- faces
struct ChatFace
{
    std::string str; // as written in a line: "#12"
    bool isComeFriend = false;
};
inline constexpr vz::Event<ChatFace> CHAT_EXPREESION_RENDER_CLICK_EVENT{"CHAT_EXPREESION_RENDER_CLICK_EVENT"};
/// True for the private chat of the friends panel.
inline constexpr vz::Event<bool> OPEN_CHAT_EXPRESSTION_PANEL_EVENT{"OPEN_CHAT_EXPRESSTION_PANEL_EVENT"};

// --- other players' cards
struct PlayerCard
{
    msg::QueryPlayerInfoRes data;
    bool isHideCompare = false;
    bool isRobot = false;
    int64_t lineup_entry = 0;
};
inline constexpr vz::Event<PlayerCard> OPEN_OTHER_PLAYER_BASE_INFO_PANEL{"OPEN_OTHER_PLAYER_BASE_INFO_PANEL"};
inline constexpr vz::Event<> CLOSE_OTHER_PLAYER_BASE_INFO_PANEL{"CLOSE_OTHER_PLAYER_BASE_INFO_PANEL"};
inline constexpr vz::Event<> CLOSE_FRIENDS_VIEW_EVENT{"CLOSE_FRIENDS_VIEW_EVENT"};
