#pragma once
#include "app/manager/events/role.h"
#include "app/models/PayingModel.h"
#include "app/rules/things.h"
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
    enum Status : int64_t { GUARDED, OCCUPIED, FREE };

    MineModel();

    vz::Events events;
    /// A room has come; true when the player has changed it.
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
    void requestAbandonMinePoint(int64_t mine) { claim(&msg::MineralAbandonReq::set_mineral_id, mine); }
    void requestQuit() { send(msg::MiningQuitReq()); }
    void requestReportsList() { send(msg::NewMineralDefanceReportQueryReq()); }
    void requestReportData(const std::string& report);
    void requestEnergyData() { send(msg::MiningEnergyQueryReq()); }

    // --- the room
    bool hasRoom() const { return room_.room_id() != 0; }
    /// None before the first room.
    const table::MineInfo* getCurrentRoomInfo() const;
    const msg::MiningRoomInfo& roomData() const { return room_; }
    /// From the middle of the room's picture, upwards.
    static vz::Vec2 getMinePos(int64_t kind, size_t index);
    const MinePointData* getMinePointDataById(int64_t mine) const;
    std::vector<const MinePointData*> getMyMines() const;
    int64_t getRefreshTime() const { return room_.refrest_time(); }
    bool isSearchRoomMax() const { return room_.refrest_num() <= 0; }
    int64_t getEnergy() const { return energy_; }
    int64_t getScore() const { return score_; }

    // --- what points bring and cost
    static const table::MineralInfo& infoOf(const MinePointData& point);
    /// How much comes in a minute, of an amount for each unit of time.
    static int64_t getAwardNum(int64_t amount);
    static Prizes getMineAwardsPerMin(const MinePointData& point);
    Prizes getRoomForceAttrCost() const;
    /// Points for beating guards.
    Prizes getRoomPVEAward() const;
    /// The team for a point: its own, or the first that is free; 0: both stand elsewhere.
    int64_t getMineLineType(int64_t mine) const;
    static int64_t getAnotherLineType(int64_t lineup);

private:
    void query() override { requestRoomData(); }
    void roomCame(const msg::MiningQueryRes& reply);
    void roomSwitched(const msg::MiningRoomSwitchRes& reply);
    void roomRefused();
    void detailCame(const msg::MineralDetailQueryRes& reply);
    void attacked(const msg::MineralAttackRes& reply);
    void occupied(const msg::MineralOccupyRes& reply);
    void abandoned(const msg::MineralAbandonRes& reply);
    void reportsCame(const msg::NewMineralDefanceReportQueryRes& reply);
    void fightCame(const msg::FightReporterRes& reply);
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
        bool isWon = false; // by the player, on whichever side he was
        Prizes prizes;
        int64_t mine = 0;
    };
    std::map<std::string, Fight> fights_; // by report
};
