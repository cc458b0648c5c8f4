#pragma once
#include "app/manager/events/tower.h"
#include "app/models/PayingModel.h"
#include "app/rules/tower.h"
#include "message/tower.pb.h"

/// The endless tower, with one fight on each floor: `app.infiniteModel`, while its screen is open.
class InfiniteModel : public PayingModel
{
public:
    /// Loads the state.
    InfiniteModel();

    void refreshCall() { send(msg::TowerRefreshReq()); } // resets the climb
    void sweepCall() { send(msg::TowerFightCleanReq()); }
    void addTimesCall(int64_t times); // buys resets
    /// Beats a drum, which is a row of `tower_buff`.
    void buyAttributesCall(int64_t drum);
    void fightCall() { send(msg::TowerFightChallengeReq()); }

    /// False until the server has answered.
    bool isLoaded() const { return info_.has_current_progress(); }
    /// The next floor to fight; one above the top when all are done.
    int64_t getNextLevel() const { return info_.current_progress() ? info_.current_progress() : 1; }
    /// The highest floor that the player ever won. Up to there, floors can be swept.
    int64_t getCleanProgress() const { return info_.can_clean_fight_progress(); }
    bool canSweep() const { return getCleanProgress() >= getNextLevel(); }
    int64_t floorAfterReset() const;
    int64_t getRefreshCount() const; // resets left
    bool hasDrum(int64_t drum) const;
    /// Whether the floor was never cleared, so that it still has its first prize.
    bool isFirst(int64_t floor) const { return getCleanProgress() < floor; }

    /// Resets bought today.
    int64_t bought() const { return info_.buy_refresh_cnt(); }

    /// Set from the beginning of a fight until the next state has been loaded.
    bool isChallenging = false;

private:
    void query() override { send(msg::TowerQueryReq()); }
    void update(const msg::TowerBaseInfo& info, TowerUpdate::Kind kind,
                const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& prizes = {});
    void onTowerQueryRes(const msg::TowerQueryRes& reply) { update(reply.info(), TowerUpdate::Asked); }
    void onTowerRefreshRes(const msg::TowerRefreshRes& reply) { update(reply.info(), TowerUpdate::Reset); }
    void onTowerBuyTimesRes(const msg::TowerBuyTimesRes& reply) { update(reply.info(), TowerUpdate::Bought); }
    void onTowerFightCleanRes(const msg::TowerFightCleanRes& reply)
    {
        update(reply.info(), TowerUpdate::Swept, reply.prizes());
    }
    void onTowerBuyBuffsRes(const msg::TowerBuyBuffsRes& reply);
    void onTowerFightChallengeRes(const msg::TowerFightChallengeRes& reply);

    msg::TowerBaseInfo info_;
};
