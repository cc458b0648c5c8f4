#include "app/models/halvane/HalvaneModel.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/login.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/halvane.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/UserModel.h"
#include "app/models/chat/ChatModel.h"
#include "message/login.pb.h"
#include "vz/Clock.h"
#include "vz/Json.h"
#include "vz/Storage.h"
#include "vz/ranges.h"

namespace {

constexpr const char* INVITED_KEY = "HALVANE_INVITE_SUCCESS";
constexpr double AT_ONCE = 0; // closes the panel of the search

}

HalvaneModel::HalvaneModel()
{
    auto known = vz::readJson(vz::Storage::get().getItem(INVITED_KEY));
    invitedFriends_.roomid = vz::textIn(known, "roomid");
    for (auto& id : vz::partOf(known, "list"))
        if (id.is_number())
            invitedFriends_.list.push_back(id);

    onMessage<msg::GeneralTeamCreateRoomRes>([this](auto& reply) { enterRoom(reply.room_info()); });
    onMessage<msg::GeneralTeamJoinRoomRes>([this](auto& reply) { enterRoom(reply.room_info()); });
    onMessage<msg::GeneralTeamQuickEnterRes>([this](auto& reply) { enterRoom(reply.room_info()); });
    onMessage(&HalvaneModel::onGeneralTeamRoomDetailQueryRes);
    onMessage<msg::GeneralTeamLeaveRoomRes>([this](auto&) { leaveRoom(LeaveReason::BY_HIMSELF); });
    onMessage<msg::GeneralTeamRoomRobotCdRes>([this](auto& reply) { botInviteTime_ = reply.robot_cd(); });
    onMessage<msg::GeneralTeamFillRoomRes>([this](auto& reply) { botInviteTime_ = reply.robot_cd(); });
    onMessage<msg::GeneralTeamRoomListQueryRes>([this](auto& reply) {
        events.dispatch(HALVANE_QUERY_ROOM_LIST, {reply.list().begin(), reply.list().end()});
    });
    forwardAs(HALVANE_ROOM_LIST_CHANGED, events); // a GeneralTeamRoomListChangeNotify
    onMessage(&HalvaneModel::onGeneralTeamReadyRes);
    onMessage(&HalvaneModel::onGeneralTeamRoomPlayerChangeNotify);
    onMessage(&HalvaneModel::onGeneralTeamRoomStatusChangeNotify);
    onMessage(&HalvaneModel::onFriendListSimpleRes);
    onMessage(&HalvaneModel::onGeneralTeamRoomInviteRes);
    onMessage(&HalvaneModel::onFinalBattleQueryRes);
    onMessage(&HalvaneModel::onFinalBattleBuyCntRes);
    forwardAs(HALVANE_RANK_PANEL_UPDATE, events); // a FinalBattleLadderQueryRes
    onMessage(&HalvaneModel::onFinalBattleFightReportQueryRes);
    onMessage<msg::FinalBattleFightNotify>([this](auto& notice) {
        auto fight = notice.SerializeAsString();
        if (std::exchange(lastFight_, fight) != fight) // the server repeats it after a lost connection
            onFinalBattleFightNotify(notice);
    });
    onMessage<msg::MyselfZeroNotify>([this](auto&) { FinalBattleQueryReq(); }); // another day
    // The room may have changed while the connection was lost.
    listen(app.userModel->events, EVENT_LOGIN_SUCCESS, [this] {
        GeneralTeamRoomDetailQueryReq();
        GeneralTeamRoomRobotCdReq();
    });
}

// --- requests

void HalvaneModel::GeneralTeamJoinRoomReq(const std::string& id, bool isInvated)
{
    sendWithKind<msg::GeneralTeamJoinRoomReq>([&](auto& request) {
        request.set_room_id(id);
        request.set_way(isInvated);
    });
}

void HalvaneModel::GeneralTeamRoomListQueryReq(bool hidesFull)
{
    sendWithKind<msg::GeneralTeamRoomListQueryReq>([&](auto& request) { request.set_hide(hidesFull); });
}

void HalvaneModel::GeneralTeamReadyReq()
{
    sendWithRoom<msg::GeneralTeamReadyReq>([this](auto& request) { request.set_ready(!isMeReady()); });
}

void HalvaneModel::GeneralTeamOpenRoom(bool isOpen)
{
    sendWithRoom<msg::GeneralTeamRoomRuleAdjustReq>([&](auto& request) {
        request.set_rule(HALVANE_CLOSED);
        request.set_state(!isOpen);
    });
}

void HalvaneModel::GeneralTeamRoomKickReq(const std::string& guid)
{
    sendWithRoom<msg::GeneralTeamRoomKickReq>([&](auto& request) { request.set_kick_guid(guid); });
}

void HalvaneModel::GeneralTeamRoomPosAdjustReq(int64_t oldPos, int64_t pos)
{
    constexpr int64_t TEXT_NOBODY_THERE = 500000745;
    auto& members = roomData_.member_info();
    auto member = std::ranges::find(members, oldPos, &Member::position);
    if (member == members.end())
        return toast(std::to_string(oldPos) + text(TEXT_NOBODY_THERE));
    sendWithRoom<msg::GeneralTeamRoomPosAdjustReq>([&](auto& request) {
        request.set_adjust_guid(member->guid());
        request.set_adjust_pos(pos);
    });
}

void HalvaneModel::GeneralTeamRoomInviteReq(const std::vector<int64_t>& friends)
{
    msg::GeneralTeamRoomInviteReq request;
    request.mutable_friend_()->Assign(friends.begin(), friends.end());
    send(request); // without the room's id: the server knows the player's own room
}

// --- the room

void HalvaneModel::enterRoom(const Room& room)
{
    roomData_ = room;
    events.dispatch(HALVANE_ROOM_INFO_CHANGE, roomData_);
    app.chatModel->setTeamRoomStatus(true, {HALVANE_TEAM_KIND, HALVANE_TEAM_SUBKIND, room.room_id()});
}

/// Whether the chat is in a room of this mode. It follows the room that the player has entered last, which can also be
/// that of a team stage.
static bool isChatInRoom()
{
    auto& room = app.chatModel->teamRoom();
    return room && room->kind == HALVANE_TEAM_KIND;
}

void HalvaneModel::leaveRoom(LeaveReason how)
{
    if (isChatInRoom())
        app.chatModel->setTeamRoomStatus(false);
    roomData_.Clear();
    events.dispatch(HALVANE_LEAVE_ROOM, how);
}

void HalvaneModel::onGeneralTeamRoomDetailQueryRes(const msg::GeneralTeamRoomDetailQueryRes& reply)
{
    if (reply.in_room())
        return enterRoom(reply.room_info());
    // This model ends with its screen. The chat still knows the room that the player had before that.
    bool wasInRoom = !getRoomId().empty() || isChatInRoom();
    if (wasInRoom) // he was removed without a notification: the connection was lost, or another fight was open
        leaveRoom(LeaveReason::LOST);
}

void HalvaneModel::onGeneralTeamReadyRes(const msg::GeneralTeamReadyRes& reply)
{
    auto self = find(app.role().getRoleGuid());
    if (!self)
        return;
    self->set_ready(reply.ready());
    events.dispatch(HALVANE_ROOM_INFO_CHANGE, roomData_);
}

void HalvaneModel::onGeneralTeamRoomPlayerChangeNotify(const msg::GeneralTeamRoomPlayerChangeNotify& notice)
{
    if (getRoomId().empty())
        return;
    if (notice.has_team_award_add())
        roomData_.set_award_add(notice.team_award_add());
    auto& members = *roomData_.mutable_member_info();
    auto& guid = notice.member().guid();
    auto member = find(guid);
    auto change = static_cast<HalvaneMember>(notice.catalog());
    switch (change) {
    case HalvaneMember::Joined:
        *(member ? member : members.Add()) = notice.member();
        break;
    case HalvaneMember::Kicked:
        if (app.role().equalGuid(guid))
            return leaveRoom(LeaveReason::KICKED);
        [[fallthrough]];
    case HalvaneMember::Left:
        if (member)
            members.erase(std::ranges::find(members, guid, &Member::guid));
        break;
    case HalvaneMember::Ready:
    case HalvaneMember::NotReady:
        if (member)
            member->set_ready(change == HalvaneMember::Ready);
        break;
    case HalvaneMember::Leads:
        roomData_.set_leader_guid(guid);
        break;
    case HalvaneMember::Moved: // the member on that place gets the one that has become free
        if (!member)
            break;
        for (auto& other : members)
            if (&other != member && other.position() == notice.member().position())
                other.set_position(member->position());
        member->set_position(notice.member().position());
        break;
    }
    events.dispatch(HALVANE_ROOM_INFO_CHANGE, roomData_);
}

/// One of the room's rules has a new state. The search for an opponent is such a rule, too: its state is the time at
/// which the search began, or says how it has ended.
void HalvaneModel::onGeneralTeamRoomStatusChangeNotify(const msg::GeneralTeamRoomStatusChangeNotify& notice)
{
    constexpr double WHILE_THE_FIGHT_OPENS = 3;
    if (getRoomId().empty() || !notice.has_rule())
        return;
    auto& rules = *roomData_.mutable_rules();
    auto known = std::ranges::find(rules, notice.rule().rule(), &msg::GeneralTeamRule::rule);
    *(known == rules.end() ? rules.Add() : &*known) = notice.rule();
    if (notice.rule().rule() != HALVANE_MATCHING)
        return;
    int64_t state = notice.rule().state();
    if (state == HALVANE_CALLED_OFF)
        events.dispatch(HALVANE_CLOSE_AUTOMATCH_PANEL, AT_ONCE);
    else if (state == HALVANE_MATCHED)
        events.dispatch(HALVANE_CLOSE_AUTOMATCH_PANEL, WHILE_THE_FIGHT_OPENS);
    else
        events.dispatch(HALVANE_OPEN_AUTOMATCH_PANEL, state);
}

bool HalvaneModel::isLeader(std::string_view guid) const
{
    return !getRoomId().empty() && roomData_.leader_guid() == (guid.empty() ? app.role().getRoleGuid() : guid);
}

HalvaneModel::Member* HalvaneModel::find(std::string_view guid)
{
    auto& members = *roomData_.mutable_member_info();
    auto found = std::ranges::find(members, guid, &Member::guid);
    return found == members.end() ? nullptr : &*found;
}

const HalvaneModel::Member* HalvaneModel::getMemberInfoByGuid(std::string_view guid) const
{
    return const_cast<HalvaneModel*>(this)->find(guid);
}

bool HalvaneModel::isMeReady() const
{
    auto self = getMemberInfoByGuid(app.role().getRoleGuid());
    return self && self->ready();
}

bool HalvaneModel::isAllReady() const
{
    return std::ranges::count_if(roomData_.member_info(), [this](auto& member) {
               return member.ready() && member.guid() != roomData_.leader_guid();
           }) >= HALVANE_PLACES - 1;
}

bool HalvaneModel::leaveTeamNeedNotice() const
{
    return isLeader() || isMeReady();
}

int64_t HalvaneModel::getInvateRobotCD() const
{
    return std::max<int64_t>(0, botInviteTime_ - vz::Clock::get().serverTime());
}

// --- friends

void HalvaneModel::onFriendListSimpleRes(const msg::FriendListSimpleRes& reply)
{
    if (invitedFriends_.roomid != getRoomId()) // those were invited to an earlier room
        invitedFriends_ = {getRoomId(), {}};
    std::vector<Friend> online;
    for (auto& one : reply.friends())
        if (one.offline_time() == 0)
            online.push_back({one, vz::contains(invitedFriends_.list, one.owner())});
    events.dispatch(HALVANE_ONLINE_FRIEND_LIST, online);
}

/// Stores who was invited to the current room, so that it survives a restart.
void HalvaneModel::onGeneralTeamRoomInviteRes(const msg::GeneralTeamRoomInviteRes& reply)
{
    std::vector<int64_t> friends(reply.friend_().begin(), reply.friend_().end());
    invitedFriends_.list.insert(invitedFriends_.list.end(), friends.begin(), friends.end());
    vz::Storage::get().setItem(INVITED_KEY,
                               vz::Json{{"roomid", invitedFriends_.roomid}, {"list", invitedFriends_.list}}.dump());
    events.dispatch(HALVANE_INVITE_SUCCESS, friends);
}

// --- points and fights

void HalvaneModel::onFinalBattleQueryRes(const msg::FinalBattleQueryRes& reply)
{
    score_ = reply.score();
    restTimes_ = reply.cnt();
    boughtTimes_ = reply.buy_cnt();
    events.dispatch(HALVANE_UPDATE_SCORE_INFO);
}

void HalvaneModel::onFinalBattleBuyCntRes(const msg::FinalBattleBuyCntRes& reply)
{
    restTimes_ = reply.cnt();
    boughtTimes_ = reply.buy_cnt();
    toast(WORD_TIMES_BOUGHT);
    events.dispatch(HALVANE_UPDATE_SCORE_INFO);
}

void HalvaneModel::onFinalBattleFightReportQueryRes(const msg::FinalBattleFightReportQueryRes& reply)
{
    std::vector<Report> reports;
    for (auto& data : reply.report()) {
        Report report{.data = data};
        for (auto& team : data.teams()) {
            bool isMine = std::ranges::any_of(team.member_info(),
                                              [](auto& member) { return app.role().equalGuid(member.guid()); });
            (isMine ? report.myTeam : report.otherTeam).assign(team.member_info().begin(), team.member_info().end());
            report.result |= isMine && team.room_id() == data.win();
        }
        reports.push_back(std::move(report));
    }
    events.dispatch(QUERY_HALVANE_REPORT_SUCCESS, reports);
}

/// Waits until the open fight has ended and its screen has closed.
void HalvaneModel::showAfterFight(const msg::FinalBattleFightNotify& notice)
{
    constexpr double WAY_BACK = 3;
    after(1, [this, notice] {
        if (app.scene->getTopViewName() == BATTLE_VIEW.name)
            showAfterFight(notice);
        else
            after(WAY_BACK, [this, notice] { onFinalBattleFightNotify(notice); });
    });
}

/// Shows the report on any screen, but after a fight that is open. Ignores the fight of a room that the player has
/// left.
void HalvaneModel::onFinalBattleFightNotify(const msg::FinalBattleFightNotify& notice)
{
    if (app.scene->getTopViewName() == BATTLE_VIEW.name)
        return showAfterFight(notice);
    constexpr int64_t TEXT_ONLY_HELPED = 91100686;
    bool isOfMyRoom = std::ranges::count(notice.report().teams(), getRoomId(), &msg::FinalBattleTeam::room_id) > 0;
    if (getRoomId().empty() || !isOfMyRoom)
        return;
    bool hasPrize = notice.has_reward();
    app.scene->pushView(HALVANE_BATTLE_VIEW, notice.report(), hasPrize ? std::optional(notice.reward()) : std::nullopt);
    if (!hasPrize) // the message says that the player has only helped the others
        toast(TEXT_ONLY_HELPED);
    score_ = notice.score();
    restTimes_ = notice.challenge_cnt();
    events.dispatch(HALVANE_UPDATE_SCORE_INFO);
    events.dispatch(HALVANE_CLOSE_AUTOMATCH_PANEL, AT_ONCE);
    app.events.dispatch(CLOSE_CHAT_DETAIL_PANEL_EVENT);
}
