#pragma once
#include "app/config/DungeonOffer.h"
#include "app/models/PayingModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/dungeon.h"
#include "message/dungeon.pb.h"

namespace table {
class DungeonProgress;
}

/// A run through the dungeon, whose steps are done one after the other. Lives with its screen. The server decides about
/// progress: every reply has the run's new state.
class DungeonModel : public PayingModel
{
public:
    struct Gains
    {
        Prizes prizes;
        bool updatePanel = false; // the screen goes on to the next step after showing them
    };

    /// A new run has begun.
    static constexpr vz::Event<> INIT_WHOLE_DUNGEON_PANEL{"INIT_WHOLE_DUNGEON_PANEL"};
    /// The player has come to the next step.
    static constexpr vz::Event<> UPDATE_WHOLE_DUNGEON_PANEL{"UPDATE_WHOLE_DUNGEON_PANEL"};
    static constexpr vz::Event<> UPDATE_DUNGEON_RIGHT_PANEL{"UPDATE_DUNGEON_RIGHT_PANEL"};
    static constexpr vz::Event<Gains> SHOW_BUY_DUNGEON_SOTRE_REWARDS{"SHOW_BUY_DUNGEON_SOTRE_REWARDS"};
    static constexpr vz::Event<Prizes> SHOW_DUNGEON_GET_BOX_REWARD{"SHOW_DUNGEON_GET_BOX_REWARD"};
    static constexpr vz::Event<> SHOW_DUNGEON_GET_BUFF_ENTRY{"SHOW_DUNGEON_GET_BUFF_ENTRY"};

    /// Requests the state of the run.
    DungeonModel();

    enum Status { Locked, Current, Cleared };

    /// Empty until the server has answered.
    const std::optional<msg::DungeonBaseInfo>& baseInfo() const { return baseInfo_; }
    int64_t maxProgress() const;
    /// The next step, from 1; the last one when all are done.
    int64_t curProgress() const;
    bool isMaxProgress() const;
    Status statusOf(int64_t step) const;
    const table::DungeonProgress& row() const;
    /// An unknown kind counts as a fight.
    DungeonStep kind() const;
    int64_t getMapNum() const; // pieces of the treasure map

    // --- details of the step that the player is at; its panel requests them
    /// Whether the server still has to send them. Until it does, the fields below are those of an earlier step.
    bool isStepLoading() const
    {
        return awaits<msg::DungeonFightQueryReq, msg::DungeonBuyQueryReq, msg::DungeonBuffQueryReq,
                      msg::DungeonTreasureMapQueryReq>();
    }
    int64_t battleNpcGroup = 0;
    bool canSweep = false;
    std::vector<msg::ClientDungeonBuff> buff_list; // offered
    bool isMapGot = false;
    int64_t curBuyTimes = 1; // the number of the next purchase at the store
    std::optional<DungeonOffer> getStoreInfo() const;

    // --- requests
    void refreshDungeonData() { send(msg::DungeonRefreshReq()); } // begins a new run
    void queryBattleData() { send(msg::DungeonFightQueryReq()); }
    void reqBattle() { send(msg::DungeonFightChallengeReq()); }
    void sweepBattle() { send(msg::DungeonFightCleanReq()); }
    void reqGetBoxRewards() { send(msg::DungeonTreasureChestGetReq()); }
    void queryBuyData() { send(msg::DungeonBuyQueryReq()); }
    void reqBuyItem() { send(msg::DungeonBuyGetReq()); }
    void reqBuyComplete() { send(msg::DungeonBuyFinishReq()); } // leaves the store
    void queryBuffData() { send(msg::DungeonBuffQueryReq()); }
    void reqBuyBuff(int64_t index);
    void queryTreasureData() { send(msg::DungeonTreasureMapQueryReq()); }
    void reqGetTreasureItem() { send(msg::DungeonTreasureMapGetReq()); }      // a piece of the map
    void reqGetTreasureRewards() { send(msg::DungeonTreasureMapAwardReq()); } // digs up the treasure
    void reqTreasureComplete() { send(msg::DungeonTreasureMapFinishReq()); }  // leaves the map

private:
    void query() override { send(msg::DungeonQueryReq()); }
    void onDungeonQueryRes(const msg::DungeonQueryRes& reply);
    void onDungeonRefreshRes(const msg::DungeonRefreshRes& reply);
    void onDungeonFightQueryRes(const msg::DungeonFightQueryRes& reply);
    void onDungeonFightChallengeRes(const msg::DungeonFightChallengeRes& reply);
    void onDungeonFightCleanRes(const msg::DungeonFightCleanRes& reply);
    void onDungeonTreasureChestGetRes(const msg::DungeonTreasureChestGetRes& reply);
    void onDungeonBuyQueryRes(const msg::DungeonBuyQueryRes& reply);
    void onDungeonBuyGetRes(const msg::DungeonBuyGetRes& reply);
    void onDungeonBuyFinishRes(const msg::DungeonBuyFinishRes& reply);
    void onDungeonBuffQueryRes(const msg::DungeonBuffQueryRes& reply);
    void onDungeonBuffGetRes(const msg::DungeonBuffGetRes& reply);
    void onDungeonTreasureMapQueryRes(const msg::DungeonTreasureMapQueryRes& reply);
    void onDungeonTreasureMapGetRes(const msg::DungeonTreasureMapGetRes& reply);
    void onDungeonTreasureMapAwardRes(const msg::DungeonTreasureMapAwardRes& reply);
    void onDungeonTreasureMapFinishRes(const msg::DungeonTreasureMapFinishRes& reply);

    std::optional<msg::DungeonBaseInfo> baseInfo_;
};
