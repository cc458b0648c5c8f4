#pragma once
#include "app/manager/events/role.h"
#include "app/models/PayingModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/mine.h"
#include "message/battle.pb.h"
#include "message/mine.pb.h"
#include "vz/geometry.h"

namespace table {
class MineInfo;
class MineralInfo;
}

/// The player's room in the mines, with its points. Lives with its screen, as `app.mineModel`.
class MineModel : public PayingModel
{
public:
    using MinePointData = msg::MineralInfo;

    MineModel();

    vz::Events events;
    /// A room has been loaded; true after the player has switched rooms.
    static constexpr vz::Event<bool> UPDATE_MINE_WHEN_SELECT_ROOM{"UPDATE_MINE_WHEN_SELECT_ROOM"};
    static constexpr vz::Event<> MINE_SEARCH_ROOM_FAIL{"MINE_SEARCH_ROOM_FAIL"};
    static constexpr vz::Event<msg::MineralDetail> QUERY_MINE_DETAIL_DATA_SUCCESS{"QUERY_MINE_DETAIL_DATA_SUCCESS"};
    static constexpr vz::Event<> UPDATE_MINE_POINTS_DATA{"UPDATE_MINE_POINTS_DATA"};
    static constexpr vz::Event<Prizes> SHOW_MINE_VIEW_REWARDS{"SHOW_MINE_VIEW_REWARDS"};
    static constexpr vz::Event<std::vector<msg::MineDefenceReport>> QUERY_MINE_DEFENCE_REPORT_SUCCESS{
        "QUERY_MINE_DEFENCE_REPORT_SUCCESS"};
    static constexpr vz::Event<int64_t> MINE_ENERGY_CHANGED{"MINE_ENERGY_CHANGED"};

    // --- requests
    void requestRoomData() { send(msg::MiningQueryReq()); }
    void requestSwitchRoom() { send(msg::MiningRoomSwitchReq()); }
    void requestMinePointData(int64_t mine) { ask(&msg::MineralDetailQueryReq::set_mineral_id, mine); }
    void requestAttackMinePoint(int64_t mine, bool isForce = false);
    void requestOccupyMinePoint(int64_t mine, int64_t lineup);
    void requestAbandonMinePoint(int64_t mine) { ask(&msg::MineralAbandonReq::set_mineral_id, mine); }
    void requestQuit() { send(msg::MiningQuitReq()); }
    void requestReportsList() { send(msg::NewMineralDefanceReportQueryReq()); }
    void requestReportData(const std::string& report);
    void requestEnergyData() { send(msg::MiningEnergyQueryReq()); }

    // --- the room
    bool hasRoom() const { return room_.room_id() != 0; }
    /// Null until a room has been loaded.
    const table::MineInfo* getCurrentRoomInfo() const;
    const msg::MiningRoomInfo& roomData() const { return room_; }
    /// The position of a point, from the centre of the room's picture; y points up.
    static vz::Vec2 getMinePos(int64_t kind, size_t index);
    const MinePointData* getMinePointDataById(int64_t mine) const;
    static bool isOwn(const MinePointData& point) { return point.status() == MINE_OCCUPIED && point.isoccupy(); }
    std::vector<const MinePointData*> getMyMines() const;
    int64_t getRefreshTime() const { return room_.refrest_time(); }
    bool isSearchRoomMax() const { return room_.refrest_num() <= 0; }
    int64_t getEnergy() const { return energy_; }
    int64_t getScore() const { return score_; }

    // --- yields and costs of points
    static const table::MineralInfo& infoOf(const MinePointData& point);
    /// The yield of one minute. `amount` is that of MINING_AWARD_SECOND seconds, as in the table.
    static int64_t getAwardNum(int64_t amount);
    static Prizes getMineAwardsPerMin(const MinePointData& point);
    /// The extra price of attacking a point that is still protected.
    Prizes getRoomForceAttrCost() const;
    /// The score for a win against guards.
    Prizes getRoomPVEAward() const;
    /// The line-up for a point: the one that is there, or the first free one; 0: both occupy other points.
    int64_t getMineLineType(int64_t mine) const;
    static int64_t getAnotherLineType(int64_t lineup);

private:
    void query() override { requestRoomData(); }
    void onMiningQueryRes(const msg::MiningQueryRes& reply);
    void onMiningRoomSwitchRes(const msg::MiningRoomSwitchRes& reply);
    void onMiningRoomSwitchRefused();
    void onMiningEnergyQueryRes(const msg::MiningEnergyQueryRes& reply);
    void onMineralDetailQueryRes(const msg::MineralDetailQueryRes& reply);
    void onMineralAttackRes(const msg::MineralAttackRes& reply);
    void onMineralOccupyRes(const msg::MineralOccupyRes& reply);
    void onMineralAbandonRes(const msg::MineralAbandonRes& reply);
    void onNewMineralDefanceReportQueryRes(const msg::NewMineralDefanceReportQueryRes& reply);
    void onFightReporterRes(const msg::FightReporterRes& reply);
    void onMineInfoChanged(const std::map<int64_t, FieldValues>& changes);

    template<class Reply>
    void showRoom(const Reply& reply, bool isSwitch);
    void updateMinePointData(const msg::MineralInfo& point);
    void updateEnergy(int64_t energy);
    MinePointData* find(int64_t mine);

    msg::MiningRoomInfo room_;
    int64_t energy_ = 0;
    int64_t score_ = 0;
    struct Fight
    {
        bool isWon = false; // won by the player, as attacker or defender
        Prizes prizes;
        int64_t mine = 0; // the attacked point; 0 for a fight from the list of reports
    };
    std::map<std::string, Fight> fights_; // by the report's id
};
