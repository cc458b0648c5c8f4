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
        bool movesOn = false; // the screen goes on to the next step after showing them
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
    int64_t mapPieces() const;

    // --- details of the step, once they have been requested
    /// Until then they are those of an earlier step.
    bool isStepLoading() const
    {
        return awaits<msg::DungeonFightQueryReq, msg::DungeonBuyQueryReq, msg::DungeonBuffQueryReq,
                      msg::DungeonTreasureMapQueryReq>();
    }
    int64_t enemyGroup = 0;
    bool canSweep = false;
    std::vector<msg::ClientDungeonBuff> offeredBuffs;
    bool hasTakenMap = false;
    int64_t nextPurchase = 1; // at the store, from 1
    std::optional<DungeonOffer> offer() const;

    // --- requests
    void restart() { send(msg::DungeonRefreshReq()); }
    void queryFight() { send(msg::DungeonFightQueryReq()); }
    void fight() { send(msg::DungeonFightChallengeReq()); }
    void sweep() { send(msg::DungeonFightCleanReq()); }
    void openBox() { send(msg::DungeonTreasureChestGetReq()); }
    void queryStore() { send(msg::DungeonBuyQueryReq()); }
    void buy() { send(msg::DungeonBuyGetReq()); }
    void leaveStore() { send(msg::DungeonBuyFinishReq()); }
    void queryBuffs() { send(msg::DungeonBuffQueryReq()); }
    void takeBuff(int64_t index);
    void queryMap() { send(msg::DungeonTreasureMapQueryReq()); }
    void takeMap() { send(msg::DungeonTreasureMapGetReq()); }
    void digUp() { send(msg::DungeonTreasureMapAwardReq()); }
    void leaveMap() { send(msg::DungeonTreasureMapFinishReq()); }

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
