#pragma once
#include "app/models/ModelBase.h"
#include "message/team.pb.h"
#include <optional>

namespace table {
class NpcInfo;
class TeamstageInfo;
}

/// The rooms of team stages, and the player's own. Lives with their screen.
class TeamLevelModel : public ModelBase
{
public:
    using Room = msg::TeamRoomInfo;
    using Member = msg::TeamRoomMember;

    TeamLevelModel();

    vz::Events events;
    static constexpr vz::Event<> TEAM_PVE_ROOM_LIST{"TEAM_PVE_ROOM_LIST"};
    static constexpr vz::Event<> TEAM_PVE_ENTER_ROOM{"TEAM_PVE_ENTER_ROOM"};
    static constexpr vz::Event<> TEAM_PVE_LEAVE_ROOM{"TEAM_PVE_LEAVE_ROOM"};
    static constexpr vz::Event<msg::TeamRoomPlayerChangeNotify> TEAM_PVE_ROOM_MEMBER_CHANGE{
        "TEAM_PVE_ROOM_MEMBER_CHANGE"};
    static constexpr vz::Event<> TEAM_PVE_ROOM_CHANGE{"TEAM_PVE_ROOM_CHANGE"};
    static constexpr vz::Event<msg::TeamFightResult> TEAM_PVE_ROOM_RESULT{"TEAM_PVE_ROOM_RESULT"};
    static constexpr vz::Event<msg::TeamFightResult> TEAM_PVE_ROOM_LOG_DETAIL{"TEAM_PVE_ROOM_LOG_DETAIL"};
    static constexpr vz::Event<msg::TeamLogRes> TEAM_LOG_LOADED{"TEAM_LOG_LOADED"};
    static constexpr vz::Event<> TEAM_TIMES_CHANGED{"TEAM_TIMES_CHANGED"};
    /// The number of open rooms by stage.
    static constexpr vz::Event<msg::TeamRoomCntRes> LEVEL_TEAM_ROOM_NUM_UPDATE{"LEVEL_TEAM_ROOM_NUM_UPDATE"};

    // --- the stage, and its rooms
    TeamLevelModel& initData(const table::TeamstageInfo& stage);
    const table::TeamstageInfo* stageInfo = nullptr;
    /// The list of rooms; without full ones if the player hides them.
    std::vector<const msg::TeamRoomSummary*> getShowRoomList() const;
    bool getHideFull() const { return hidesFull_; }
    void setHideFull(bool hides);
    /// The strongest enemy of the stage.
    const table::NpcInfo* getBossNpc() const;

    // --- the player's room
    const Room* getMyRoom() const { return myRoom_ ? &*myRoom_ : nullptr; }
    static const Member* getSelfMember(const Room& room);
    const Member* getRoomMember(std::string_view guid) const;
    bool isLeader() const;
    const Member* memberAt(int64_t seat) const;
    static int64_t getCloneSelfPrice();

    int64_t rest_times = 0;

    // --- requests
    /// Loads the player's room or, without one, the rooms of the stage.
    void teamRoomInfoReq() { send(msg::TeamQueryRoomInfoReq()); }
    void requestRoomCounts() { send(msg::TeamRoomCntReq()); }
    void open();
    void enter(int64_t room);
    void enterAny();
    void quit() { send(msg::TeamQuitReq()); }
    void kickMember(const std::string& guid);
    void setReady(bool isReady) { ask(&msg::TeamReadyReq::set_ready, isReady); }
    void start() { ask(&msg::TeamReadyReq::set_start, true); }
    /// Adds a ghost, a copy of the player, on the first free seat: the other members' clients expect it there.
    void addGhost();
    struct RoomSettings
    {
        /// Rearranges the seats: seat k gets the member from seat order[k]. Seats count from 1.
        std::vector<int64_t> order = {1, 2, 3};
        std::optional<bool> isForGuild = {}, autoStarts = {};
    };
    /// Changes the room's settings; omitted ones stay.
    void sendSetRoom(const RoomSettings& settings);
    void buy(int64_t times) { ask(&msg::TeamBuyChallengeReq::set_num, times); }
    void requestLog() { send(msg::TeamLogReq()); }
    void requestRecord(int64_t record) { ask(&msg::TeamFightRecordReq::set_record_id, record); }

private:
    void onTeamQueryRes(const msg::TeamQueryRes& reply);
    void onTeamQueryRoomInfoRes(const msg::TeamQueryRoomInfoRes& reply);
    void enterRoom(const Room& room);
    void leaveRoom();
    void onTeamRoomPlayerChangeNotify(const msg::TeamRoomPlayerChangeNotify& notice);
    void add(const msg::TeamRoomPlayerChangeNotify& notice);
    void remove(const std::string& guid);
    void onTeamRoomStatusChangeNotify(const msg::TeamRoomStatusChangeNotify& notice);
    void onTeamFightResultNotify(const msg::TeamFightResultNotify& notice);
    void setTimes(int64_t times);
    int64_t freeSeat() const;
    static std::string hideKey();

    std::optional<Room> myRoom_;
    google::protobuf::RepeatedPtrField<msg::TeamRoomSummary> rooms_;
    bool hidesFull_;
};
