#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/halvane.h"
#include "message/crossteam.pb.h"
#include "message/friends.pb.h"

/// Five against five: the room that the player is in, kept as the server tells it, and how he stands in this mode.
/// Lives with its screen. Leaving the screen doesn't leave the room: the next one asks for it again.
class HalvaneModel : public ModelBase
{
public:
    using Room = msg::GeneralTeamRoomInfo;
    using Member = msg::GeneralTeamMemberInfo;

    HalvaneModel();

    vz::Events events;
    static constexpr vz::Event<Room> HALVANE_ROOM_INFO_CHANGE{"HALVANE_ROOM_INFO_CHANGE"};
    enum class Left { BY_HIMSELF, KICKED, LOST };
    static constexpr vz::Event<Left> HALVANE_LEAVE_ROOM{"HALVANE_LEAVE_ROOM"};
    using Rooms = std::vector<msg::GeneralTeamRoomRow>;
    static constexpr vz::Event<Rooms> HALVANE_QUERY_ROOM_LIST{"HALVANE_QUERY_ROOM_LIST"};
    static constexpr vz::Event<msg::GeneralTeamRoomListChangeNotify> HALVANE_ROOM_LIST_CHANGED{
        "HALVANE_ROOM_LIST_CHANGED"};
    static constexpr vz::Event<int64_t> HALVANE_OPEN_AUTOMATCH_PANEL{"HALVANE_OPEN_AUTOMATCH_PANEL"};
    /// So many seconds later: the fight is on its way.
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
        bool result = false; // won
        std::vector<Member> myTeam, otherTeam;
        msg::FinalBattleReport data;
    };
    static constexpr vz::Event<std::vector<Report>> QUERY_HALVANE_REPORT_SUCCESS{"QUERY_HALVANE_REPORT_SUCCESS"};
    /// Dispatched by a panel that has used or dropped an invitation.
    static constexpr vz::Event<> UPDATE_HALVANE_MAIL_PANEL{"UPDATE_HALVANE_MAIL_PANEL"};

    // --- ways into a room
    void GeneralTeamCreateRoomReq() { askKind<msg::GeneralTeamCreateRoomReq>(); }
    void GeneralTeamQuickEnterReq() { askKind<msg::GeneralTeamQuickEnterReq>(); }
    void GeneralTeamJoinRoomReq(const std::string& id, bool isInvated);
    void GeneralTeamRoomDetailQueryReq() { askKind<msg::GeneralTeamRoomDetailQueryReq>(); }
    /// From then on the server tells what changes in the list, until the player has a room or leaves it.
    void GeneralTeamRoomListQueryReq(bool hidesFull);
    void GeneralTeamLeaveFuncReq() { send(msg::GeneralTeamLeaveFuncReq()); }

    // --- in the room; nothing is asked without one
    void GeneralTeamRoomRobotCdReq() { send(msg::GeneralTeamRoomRobotCdReq()); }
    void GeneralTeamFillRoomReq() { askRoom<msg::GeneralTeamFillRoomReq>(); }
    void GeneralTeamReadyReq();
    void GeneralTeamOpenRoom(bool isOpen);
    void GeneralTeamRoomKickReq(const std::string& guid);
    void GeneralTeamRoomPosAdjustReq(int64_t oldPos, int64_t pos);
    void GeneralTeamRoomStartReq() { askRoom<msg::GeneralTeamRoomStartReq>(); }
    void GeneralTeamRoomStartCancelReq() { askRoom<msg::GeneralTeamRoomStartCancelReq>(); }
    void GeneralTeamLeaveRoomReq() { askRoom<msg::GeneralTeamLeaveRoomReq>(); }
    void findFriendsCall() { send(msg::FriendListSimpleReq()); }
    void GeneralTeamRoomInviteReq(const std::vector<int64_t>& friends);

    /// Without an id when he has none.
    const Room& roomData() const { return roomData_; }
    const std::string& getRoomId() const { return roomData_.room_id(); }
    /// The player himself unless somebody is named.
    bool isLeader(std::string_view guid = {}) const;
    const Member* getMemberInfoByGuid(std::string_view guid) const;
    bool isMeReady() const;
    /// Everybody but the leader, who need not say so.
    bool isAllReady() const;
    /// The others would miss him.
    bool leaveTeamNeedNotice() const;
    /// Seconds until shadows may be called again.
    int64_t getInvateRobotCD() const;

    // --- points and fights
    void FinalBattleQueryReq() { send(msg::FinalBattleQueryReq()); }
    void FinalBattleBuyCntReq(int64_t times) { askOnce(&msg::FinalBattleBuyCntReq::set_buy_cnt, times); }
    void FinalBattleLadderQueryReq() { send(msg::FinalBattleLadderQueryReq()); }
    void FinalBattleFightReportQueryReq() { send(msg::FinalBattleFightReportQueryReq()); }

    /// Nothing before the server's first answer.
    std::optional<int64_t> getScore() const { return score_; }
    std::optional<int64_t> getRestTimes() const { return cnt_; }
    int64_t getNowBuyTimes() const { return buyCnt_; }

private:
    /// About this kind of rooms; unless the answer to the very same is still to come.
    template<class Request>
    void askKind(const std::function<void(Request&)>& fill = {});
    /// About the room that the player is in.
    template<class Request>
    void askRoom(const std::function<void(Request&)>& fill = {});

    void enterRoom(const Room& room);
    void leaveRoom(Left how);
    void detailCame(const msg::GeneralTeamRoomDetailQueryRes& reply);
    void readyChanged(const msg::GeneralTeamReadyRes& reply);
    void memberChanged(const msg::GeneralTeamRoomPlayerChangeNotify& notice);
    void ruleChanged(const msg::GeneralTeamRoomStatusChangeNotify& notice);
    void friendsCame(const msg::FriendListSimpleRes& reply);
    void invited(const msg::GeneralTeamRoomInviteRes& reply);
    void stateCame(const msg::FinalBattleQueryRes& reply);
    void bought(const msg::FinalBattleBuyCntRes& reply);
    void reportsCame(const msg::FinalBattleFightReportQueryRes& reply);
    void fought(const msg::FinalBattleFightNotify& notice);
    void showLater(const msg::FinalBattleFightNotify& notice);
    Member* find(std::string_view guid);

    Room roomData_;
    int64_t invateRobotCd_ = 0;
    struct
    {
        std::string roomid;
        std::vector<int64_t> list;
    } invatedInfo_;
    std::optional<int64_t> score_, cnt_;
    int64_t buyCnt_ = 0;
};

template<class Request>
void HalvaneModel::askKind(const std::function<void(Request&)>& fill)
{
    Request request;
    request.set_kind(HALVANE_TEAM_KIND);
    request.set_sub_kind(HALVANE_TEAM_SUBKIND);
    if (fill)
        fill(request);
    once(request);
}

template<class Request>
void HalvaneModel::askRoom(const std::function<void(Request&)>& fill)
{
    if (getRoomId().empty())
        return;
    askKind<Request>([&](auto& request) {
        request.set_room_id(getRoomId());
        if (fill)
            fill(request);
    });
}
