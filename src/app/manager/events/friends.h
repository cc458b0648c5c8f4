/*
 * Declares the typed events through which the friends code talks to its screens: changes to the
 * list, gifts of energy and the opening of panels. Each constant fixes the payload type that
 * sender and listener share, so changing a struct here affects both sides.
 */
#pragma once
#include "message/friends.pb.h"
#include "vz/Events.h"

using Friends = google::protobuf::RepeatedPtrField<msg::FriendInfo>;

struct FriendsOpening
{
    msg::FriendListRes serData;
    // Left empty when the opener asks for no particular tab, which differs from asking for tab 0.
    std::optional<int> tabIndex = {}; // 4: private talks
};
inline constexpr vz::Event<FriendsOpening> OPEN_FRIENDS_VIEW_EVENT{"OPEN_FRIENDS_VIEW_EVENT"};
/// The players to whom applications were sent.
inline constexpr vz::Event<std::vector<int64_t>> FRIENDS_BATCH_DEAL_APPLY_SUCCESS_EVENT{
    "FRIENDS_BATCH_DEAL_APPLY_SUCCESS_EVENT"};
inline constexpr vz::Event<msg::FriendNotify> UPDATE_FRIENDS_LIST_FOR_NOTIFY{"UPDATE_FRIENDS_LIST_FOR_NOTIFY"};
inline constexpr vz::Event<Friends> FRIEND_FIND_NEW_PLYAERS_EVENT{"FRIEND_FIND_NEW_PLYAERS_EVENT"};

// --- energy
inline constexpr vz::Event<int64_t> UPDATE_AFTER_GIVE_ENERGY_EVENT{"UPDATE_AFTER_GIVE_ENERGY_EVENT"};
inline constexpr vz::Event<int64_t> UPDATE_AFTER_GET_ENERGY_EVENT{"UPDATE_AFTER_GET_ENERGY_EVENT"};
inline constexpr vz::Event<msg::FriendSendEnergyNotify> UPDATE_BY_SEND_NERGY_NOTIFY{"UPDATE_BY_SEND_NERGY_NOTIFY"};
inline constexpr vz::Event<msg::OnekeyFriendEnergyRes> FRIEND_ONE_FOR_ENERGY_SUCCESS_EVENT{
    "FRIEND_ONE_FOR_ENERGY_SUCCESS_EVENT"};

// --- panels
struct FriendChoice
{
    msg::FriendInfo data;
    int index = 0;
};
inline constexpr vz::Event<FriendChoice> FRIEND_RENDER_CLICK_EVENT{"FRIEND_RENDER_CLICK_EVENT"};
// Takes the same payload as the click event above, so a click's choice can be passed on unchanged.
inline constexpr vz::Event<FriendChoice> OPEN_FRIEND_MANAGER_PENEL_EVENT{"OPEN_FRIEND_MANAGER_PENEL_EVENT"};
/// Asks the player to confirm a change of a friendship.
struct FriendQuestion
{
    // Counts from 1, so Black is 2 and Forgive 3; a zero is no valid question.
    enum Type { Delete = 1, Black, Forgive };

    msg::FriendInfo data;
    Type type = Delete;
    bool isRobot = false;
};
inline constexpr vz::Event<FriendQuestion> OPEN_ENSURE_ABOUT_FRIEND_PANEL{"OPEN_ENSURE_ABOUT_FRIEND_PANEL"};
inline constexpr vz::Event<> OPEN_ADD_FRIENDS_DIALOG_EVENT{"OPEN_ADD_FRIENDS_DIALOG_EVENT"};
