#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/halvane.h"
#include "message/crossteam.pb.h"
#include "message/friends.pb.h"

/// Five against five: the player's room, kept up to date by the server's notifications, and the player's points. Lives
/// with its screen. Closing the screen doesn't leave the room: when it opens again it loads the room.
class HalvaneModel : public ModelBase
{
public:
    using Room = msg::GeneralTeamRoomInfo;
    using Member = msg::GeneralTeamMemberInfo;

    HalvaneModel();

    vz::Events events;
    static constexpr vz::Event<Room> HALVANE_ROOM_INFO_CHANGE{"HALVANE_ROOM_INFO_CHANGE"};
    enum class LeaveReason { BY_HIMSELF, KICKED, LOST };
    static constexpr vz::Event<LeaveReason> HALVANE_LEAVE_ROOM{"HALVANE_LEAVE_ROOM"};
    using Rooms = std::vector<msg::GeneralTeamRoomRow>;
    static constexpr vz::Event<Rooms> HALVANE_QUERY_ROOM_LIST{"HALVANE_QUERY_ROOM_LIST"};
    static constexpr vz::Event<msg::GeneralTeamRoomListChangeNotify> HALVANE_ROOM_LIST_CHANGED{
        "HALVANE_ROOM_LIST_CHANGED"};
    static constexpr vz::Event<int64_t> HALVANE_OPEN_AUTOMATCH_PANEL{"HALVANE_OPEN_AUTOMATCH_PANEL"};
    /// The search for an opponent has ended; the panel closes after so many seconds.
    static constexpr vz::Event<double> HALVANE_CLOSE_AUTOMATCH_PANEL{"HALVANE_CLOSE_AUTOMATCH_PANEL"};
    struct Friend
    {
        msg::FriendInfo info;
        bool isInvated = false; // to this room
    };
    static constexpr vz::Event<std::vector<Friend>> HALVANE_ONLINE_FRIEND_LIST{"HALVANE_ONLINE_FRIEND_LIST"};
    static constexpr vz::Event<std::vector<int64_t>> HALVANE_INVITE_SUCCESS{"HALVANE_INVITE_SUCCESS"};
    static constexpr vz::Event<> HALVANE_UPDATE_SCORE_INFO{"HALVANE_UPDATE_SCORE_INFO"};
    static constexpr vz::Event<msg::FinalBattleLadderQueryRes> HALVANE_RANK_PANEL_UPDATE{"HALVANE_RANK_PANEL_UPDATE"};
    struct Report
    {
        bool result = false; // true: won
        std::vector<Member> myTeam, otherTeam;
        msg::FinalBattleReport data;
    };
    static constexpr vz::Event<std::vector<Report>> QUERY_HALVANE_REPORT_SUCCESS{"QUERY_HALVANE_REPORT_SUCCESS"};
    /// The player has accepted or ignored an invitation.
    static constexpr vz::Event<> UPDATE_HALVANE_MAIL_PANEL{"UPDATE_HALVANE_MAIL_PANEL"};

    // --- joining a room
    void GeneralTeamCreateRoomReq() { sendWithKind<msg::GeneralTeamCreateRoomReq>(); }
    void GeneralTeamQuickEnterReq() { sendWithKind<msg::GeneralTeamQuickEnterReq>(); }
    void GeneralTeamJoinRoomReq(const std::string& id, bool isInvated);
    void GeneralTeamRoomDetailQueryReq() { sendWithKind<msg::GeneralTeamRoomDetailQueryReq>(); }
    /// Loads the list of rooms. After that the server sends its changes, until the player joins a room or leaves the
    /// list.
    void GeneralTeamRoomListQueryReq(bool hidesFull);
    void GeneralTeamLeaveFuncReq() { send(msg::GeneralTeamLeaveFuncReq()); }

    // --- in the room; without one these send nothing
    void GeneralTeamRoomRobotCdReq() { send(msg::GeneralTeamRoomRobotCdReq()); }
    void GeneralTeamFillRoomReq() { sendWithRoom<msg::GeneralTeamFillRoomReq>(); }
    void GeneralTeamReadyReq();
    void GeneralTeamOpenRoom(bool isOpen);
    void GeneralTeamRoomKickReq(const std::string& guid);
    void GeneralTeamRoomPosAdjustReq(int64_t oldPos, int64_t pos);
    void GeneralTeamRoomStartReq() { sendWithRoom<msg::GeneralTeamRoomStartReq>(); }
    void GeneralTeamRoomStartCancelReq() { sendWithRoom<msg::GeneralTeamRoomStartCancelReq>(); }
    void GeneralTeamLeaveRoomReq() { sendWithRoom<msg::GeneralTeamLeaveRoomReq>(); }
    void findFriendsCall() { send(msg::FriendListSimpleReq()); }
    void GeneralTeamRoomInviteReq(const std::vector<int64_t>& friends);

    /// The player's room; its id is empty when there is none.
    const Room& roomData() const { return roomData_; }
    const std::string& getRoomId() const { return roomData_.room_id(); }
    /// Whether a member leads the room; by default the player.
    bool isLeader(std::string_view guid = {}) const;
    const Member* getMemberInfoByGuid(std::string_view guid) const;
    bool isMeReady() const;
    /// Whether all members but the leader are ready; the leader needn't be.
    bool isAllReady() const;
    /// Whether leaving the room needs a confirmation, because of the other members.
    bool leaveTeamNeedNotice() const;
    /// Seconds until the free places can be filled with bots again.
    int64_t getInvateRobotCD() const;

    // --- points and fights
    void FinalBattleQueryReq() { send(msg::FinalBattleQueryReq()); }
    void FinalBattleBuyCntReq(int64_t times) { ask(&msg::FinalBattleBuyCntReq::set_buy_cnt, times); }
    void FinalBattleLadderQueryReq() { send(msg::FinalBattleLadderQueryReq()); }
    void FinalBattleFightReportQueryReq() { send(msg::FinalBattleFightReportQueryReq()); }

    /// Empty until the server has answered.
    std::optional<int64_t> getScore() const { return score_; }
    std::optional<int64_t> getRestTimes() const { return restTimes_; }
    int64_t getNowBuyTimes() const { return boughtTimes_; }

private:
    /// Sends a request with the fields for this kind of room.
    template<class Request>
    void sendWithKind(const std::function<void(Request&)>& fill = {});
    /// The same with the id of the player's room.
    template<class Request>
    void sendWithRoom(const std::function<void(Request&)>& fill = {});

    void enterRoom(const Room& room);
    void leaveRoom(LeaveReason how);
    void onGeneralTeamRoomDetailQueryRes(const msg::GeneralTeamRoomDetailQueryRes& reply);
    void onGeneralTeamReadyRes(const msg::GeneralTeamReadyRes& reply);
    void onGeneralTeamRoomPlayerChangeNotify(const msg::GeneralTeamRoomPlayerChangeNotify& notice);
    void onGeneralTeamRoomStatusChangeNotify(const msg::GeneralTeamRoomStatusChangeNotify& notice);
    void onFriendListSimpleRes(const msg::FriendListSimpleRes& reply);
    void onGeneralTeamRoomInviteRes(const msg::GeneralTeamRoomInviteRes& reply);
    void onFinalBattleQueryRes(const msg::FinalBattleQueryRes& reply);
    void onFinalBattleBuyCntRes(const msg::FinalBattleBuyCntRes& reply);
    void onFinalBattleFightReportQueryRes(const msg::FinalBattleFightReportQueryRes& reply);
    void onFinalBattleFightNotify(const msg::FinalBattleFightNotify& notice);
    void showAfterFight(const msg::FinalBattleFightNotify& notice);
    Member* find(std::string_view guid);

    Room roomData_;
    int64_t botInviteTime_ = 0;
    struct
    {
        std::string roomid;
        std::vector<int64_t> list;
    } invitedFriends_;
    std::optional<int64_t> score_, restTimes_;
    int64_t boughtTimes_ = 0;
    std::string lastFight_; // the latest notice of a fight
};

template<class Request>
void HalvaneModel::sendWithKind(const std::function<void(Request&)>& fill)
{
    Request request;
    request.set_kind(HALVANE_TEAM_KIND);
    request.set_sub_kind(HALVANE_TEAM_SUBKIND);
    if (fill)
        fill(request);
    send(request);
}

template<class Request>
void HalvaneModel::sendWithRoom(const std::function<void(Request&)>& fill)
{
    if (getRoomId().empty())
        return;
    sendWithKind<Request>([&](auto& request) {
        request.set_room_id(getRoomId());
        if (fill)
            fill(request);
    });
}
