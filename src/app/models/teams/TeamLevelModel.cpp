#include "app/models/teams/TeamLevelModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/colors.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/campaign/LevelModel.h"
#include "app/models/chat/ChatModel.h"
#include "app/rules/teams.h"
#include "message/login.pb.h"
#include "table/monsters.pb.h"
#include "table/stages.pb.h"
#include "vz/Storage.h"

static constexpr int64_t TEXT_DIDNT_WAIT = 9192;

TeamLevelModel::TeamLevelModel() : hidesFull_(vz::Storage::get().getItem(hideKey()) != "0")
{
    if (!app.levelModel) // this model needs it, and the player may come here without opening the campaign
        app.levelModel = std::make_shared<LevelModel>();

    // Rooms
    onMessage(&TeamLevelModel::onTeamQueryRes);
    onMessage(&TeamLevelModel::onTeamQueryRoomInfoRes);
    onMessage<msg::TeamEnterRoomRes>([this](auto& reply) { enterRoom(reply.room_info()); });
    onRefusal<msg::TeamEnterRoomRes>(&TeamLevelModel::teamRoomInfoReq); // the room is full or gone
    onMessage<msg::TeamQuickEnterRes>([this](auto& reply) { enterRoom(reply.room_info()); });
    onMessage<msg::TeamCreateRoomRes>([this](auto& reply) { enterRoom(reply.room_info()); });
    onMessage<msg::TeamQuitRes>([this](auto&) { leaveRoom(); });
    onMessage(&TeamLevelModel::onTeamRoomPlayerChangeNotify);
    onMessage(&TeamLevelModel::onTeamRoomStatusChangeNotify);
    onMessage<msg::LoginRes>([this](auto&) { teamRoomInfoReq(); }); // after a lost connection
    forwardAs<msg::TeamRoomCntRes>(LEVEL_TEAM_ROOM_NUM_UPDATE, events);

    // Fights, and how many are left today
    onMessage(&TeamLevelModel::onTeamFightResultNotify);
    onMessage<msg::TeamFightRecordRes>([this](auto& reply) {
        if (reply.has_fight_result())
            events.dispatch(TEAM_PVE_ROOM_LOG_DETAIL, reply.fight_result());
        else
            toast("TeamFightRecordRes server reply data ERROR!", colors::ITEM_NAME_ORGIN_COLOR);
    });
    onMessage<msg::TeamInfoRes>([this](auto& reply) { setTimes(reply.rest_fight_times()); });
    onMessage<msg::TeamBuyChallengeRes>([this](auto& reply) { setTimes(reply.rest_fight_times()); });
    onMessage<msg::MyselfZeroNotify>([](auto&) { app.levelModel->requestTeamInfo(); }); // a new day has begun
    forwardAs<msg::TeamLogRes>(TEAM_LOG_LOADED, events);
}

// --- the stage, and its rooms

TeamLevelModel& TeamLevelModel::initData(const table::TeamstageInfo& stage)
{
    stageInfo = &stage;
    rooms_.Clear(); // rooms of another stage
    return *this;
}

void TeamLevelModel::onTeamQueryRes(const msg::TeamQueryRes& reply)
{
    myRoom_ = reply.in_room() ? std::optional(reply.room_info()) : std::nullopt;
    rooms_ = reply.list();
    setTimes(reply.rest_times());
    events.dispatch(TEAM_PVE_ROOM_LIST);
}

std::vector<const msg::TeamRoomSummary*> TeamLevelModel::getShowRoomList() const
{
    std::vector<const msg::TeamRoomSummary*> shown;
    for (auto& room : rooms_)
        if (!hidesFull_ || room.number() < TEAM_SEATS)
            shown.push_back(&room);
    return shown;
}

std::string TeamLevelModel::hideKey()
{
    return fmt::format("{}_{}_TEAM_PVE_HIDE_FULL_ROOM", app.role().getDistrict(), app.role().getRoleId());
}

void TeamLevelModel::setHideFull(bool hides)
{
    hidesFull_ = hides;
    vz::Storage::get().setItem(hideKey(), hides);
}

const table::NpcInfo* TeamLevelModel::getBossNpc() const
{
    const table::NpcInfo* strongest = nullptr;
    int64_t most = 0;
    for (int i = stageInfo ? stageInfo->group_size() : 0; i-- > 0;) { // of equal groups the last one counts
        auto group = app.configUtils->getNpcGroupInfo(stageInfo->group(i));
        if (!group)
            continue;
        auto npc = app.configUtils->getMaxPowerNpcByGroup(*group).first;
        if (npc && group->ability() > most) {
            strongest = npc;
            most = group->ability();
        }
    }
    return strongest;
}

// --- the player's room

/// The server tells whether the player is in a room. If he isn't, loads the rooms that he could enter.
void TeamLevelModel::onTeamQueryRoomInfoRes(const msg::TeamQueryRoomInfoRes& reply)
{
    if (reply.in_room())
        return enterRoom(reply.room_info());
    bool hasLostRoom = myRoom_.has_value(); // while the connection was lost, the team has gone on without him
    if (hasLostRoom) {
        toast(TEXT_DIDNT_WAIT);
        leaveRoom();
    }
    app.chatModel->setTeamRoomStatus(false); // the chat may still know a room from before this model existed
    if (stageInfo)
        ask(&msg::TeamQueryReq::set_stage_entry, stageInfo->entry());
}

void TeamLevelModel::enterRoom(const Room& room)
{
    if (!room.stage_entry()) // a reply without a room
        return;
    myRoom_ = room;
    app.chatModel->setTeamRoomStatus(true);
    events.dispatch(TEAM_PVE_ENTER_ROOM);
}

void TeamLevelModel::leaveRoom()
{
    myRoom_.reset();
    app.chatModel->setTeamRoomStatus(false);
    events.dispatch(TEAM_PVE_LEAVE_ROOM);
}

/// The player's own seat in a room. A player can fill further seats with copies of himself, "ghosts", which have his
/// id.
const TeamLevelModel::Member* TeamLevelModel::getSelfMember(const Room& room)
{
    for (auto& member : room.member_info())
        if (app.role().equalGuid(member.guid()) && !member.is_ghost())
            return &member;
    return nullptr;
}

/// The member with this id. Ghosts, a member's copies on other seats, have the same id and don't count.
const TeamLevelModel::Member* TeamLevelModel::getRoomMember(std::string_view guid) const
{
    if (myRoom_)
        for (auto& member : myRoom_->member_info())
            if (member.guid() == guid && !member.is_ghost())
                return &member;
    return nullptr;
}

bool TeamLevelModel::isLeader() const
{
    return myRoom_ && app.role().equalGuid(myRoom_->leader_guid());
}

const TeamLevelModel::Member* TeamLevelModel::memberAt(int64_t seat) const
{
    if (myRoom_)
        for (auto& member : myRoom_->member_info())
            if (member.position() == seat)
                return &member;
    return nullptr;
}

/// The lowest free seat, from 0. Also 0 if all are taken, but the server lets nobody into a full room.
int64_t TeamLevelModel::freeSeat() const
{
    int64_t seat = 0;
    while (memberAt(seat))
        seat++;
    return seat < TEAM_SEATS ? seat : 0;
}

int64_t TeamLevelModel::getCloneSelfPrice()
{
    return setting("TEAMSTAGE_GHOST_COST");
}

/// Ignores late notifications of a room that the player has left.
void TeamLevelModel::onTeamRoomPlayerChangeNotify(const msg::TeamRoomPlayerChangeNotify& notice)
{
    if (!myRoom_)
        return;
    auto change = static_cast<TeamMember>(notice.catalog());
    switch (change) {
    case TeamMember::Joined:
    case TeamMember::Ghost:
        add(notice);
        break;
    case TeamMember::Left:
    case TeamMember::Kicked:
        remove(notice.guid());
        break;
    case TeamMember::Ready:
    case TeamMember::NotReady:
        if (auto member = getRoomMember(notice.guid()))
            const_cast<Member*>(member)->set_ready(change == TeamMember::Ready);
    }
    events.dispatch(TEAM_PVE_ROOM_MEMBER_CHANGE, notice);
}

/// Adds a member on the lowest free seat. The server doesn't send the seat; every client does the same.
void TeamLevelModel::add(const msg::TeamRoomPlayerChangeNotify& notice)
{
    bool isGhost = static_cast<TeamMember>(notice.catalog()) == TeamMember::Ghost;
    int64_t seat = freeSeat();
    auto& member = *myRoom_->add_member_info();
    member.set_guid(notice.guid());
    member.set_ggid(notice.ggid());
    member.set_name(notice.name());
    member.set_level(notice.level());
    member.set_avatar(notice.avatar());
    member.set_frame(notice.frame());
    member.set_ability(notice.ability());
    member.set_model(notice.model());
    member.set_position(seat);
    member.set_ready(isGhost);
    if (isGhost)
        member.set_is_ghost(true);
}

/// Removes a member with its ghosts. As on the server, whoever sits first then leads, even if another leader is still
/// there.
void TeamLevelModel::remove(const std::string& guid)
{
    auto& members = *myRoom_->mutable_member_info();
    members.erase(std::remove_if(members.begin(), members.end(), [&](auto& member) { return member.guid() == guid; }),
                  members.end());
    if (auto first = std::ranges::min_element(members, {}, &Member::position); first != members.end())
        myRoom_->set_leader_guid(first->guid());
    if (app.role().equalGuid(guid))
        myRoom_.reset();
}

void TeamLevelModel::onTeamRoomStatusChangeNotify(const msg::TeamRoomStatusChangeNotify& notice)
{
    if (!myRoom_)
        return;
    myRoom_->set_only_guild(notice.only_guild());
    myRoom_->set_auto_begin(notice.auto_begin());
    auto& order = notice.new_order(); // order[new seat] = old seat + 1; empty if everybody stays
    for (auto& member : *myRoom_->mutable_member_info())
        if (auto found = std::ranges::find(order, member.position() + 1); found != order.end())
            member.set_position(found - order.begin());
    events.dispatch(TEAM_PVE_ROOM_CHANGE);
}

void TeamLevelModel::onTeamFightResultNotify(const msg::TeamFightResultNotify& notice)
{
    auto& fights = notice.result().fight_result();
    auto report = fights.empty() ? "" : fights[0].report_id();
    // After a lost connection the server repeats the result. The last report is noted in `levelModel`, because this
    // model ends when its screen closes.
    if (!report.empty() && std::exchange(app.levelModel->lastTeamReport, report) == report)
        return;
    if (notice.fight_error()) {
        toast(notice.fight_error());
    } else {
        setTimes(std::max<int64_t>(0, rest_times - 1));
        if (myRoom_)
            for (auto& member : *myRoom_->mutable_member_info())
                if (member.guid() != myRoom_->leader_guid())
                    member.set_ready(false);
    }
    // After an error the result is empty, and the screen only shows its buttons anew.
    events.dispatch(TEAM_PVE_ROOM_RESULT, notice.result());
}

void TeamLevelModel::setTimes(int64_t times)
{
    if (std::exchange(rest_times, times) != times)
        events.dispatch(TEAM_TIMES_CHANGED);
}

// --- requests

void TeamLevelModel::open()
{
    if (stageInfo)
        ask(&msg::TeamCreateRoomReq::set_stage_entry, stageInfo->entry());
}

void TeamLevelModel::enterAny()
{
    if (stageInfo)
        ask(&msg::TeamQuickEnterReq::set_stage_entry, stageInfo->entry());
}

void TeamLevelModel::enter(int64_t room)
{
    ask<msg::TeamEnterRoomReq>([&](auto& request) {
        request.set_stage_entry(stageInfo ? stageInfo->entry() : 0);
        request.set_room_id(room);
    });
}

void TeamLevelModel::kickMember(const std::string& guid)
{
    ask<msg::TeamKickReq>([&](auto& request) { request.set_guid(guid); });
}

void TeamLevelModel::addGhost()
{
    ask(&msg::TeamReadyReq::set_ghost_seat, freeSeat() + 1); // from 1 in the message
}

void TeamLevelModel::sendSetRoom(const RoomSettings& settings)
{
    if (!myRoom_)
        return;
    // Notes the new settings at once: the player may change another one before the server has answered.
    myRoom_->set_only_guild(settings.isForGuild.value_or(myRoom_->only_guild()));
    myRoom_->set_auto_begin(settings.autoStarts.value_or(myRoom_->auto_begin()));
    msg::TeamRoomSettingReq request;
    request.mutable_new_order()->Add(settings.order.begin(), settings.order.end());
    request.set_only_guild(myRoom_->only_guild());
    request.set_auto_begin(myRoom_->auto_begin());
    bool movesMembers = !std::ranges::is_sorted(settings.order);
    if (movesMembers)
        sendOnce(request); // a second request for the same exchange would move the members back
    else
        send(request);
}
