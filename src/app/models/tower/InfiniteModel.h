#pragma once
#include "app/manager/events/tower.h"
#include "app/models/PayingModel.h"
#include "app/rules/tower.h"
#include "message/tower.pb.h"

/// The climb up the endless tower, one fight a floor. `app.infiniteModel`, while its screen is there.
class InfiniteModel : public PayingModel
{
public:
    /// Asks for the state at once.
    InfiniteModel();

    void refreshCall() { claim(msg::TowerRefreshReq()); }
    void sweepCall() { claim(msg::TowerFightCleanReq()); }
    void addTimesCall(int64_t times);
    /// By the row of `tower_buff`.
    void buyAttributesCall(int64_t drum);
    void fightCall() { claim(msg::TowerFightChallengeReq()); }

    /// The floor to fight; one above the top when all are done.
    int64_t getNextLevel() const { return info_.current_progress() ? info_.current_progress() : 1; }
    int64_t getCleanProgress() const { return info_.can_clean_fight_progress(); }
    /// Where a reset leads back to.
    int64_t getRefreshLevel() const;
    int64_t getRefreshCount() const;
    bool hasDrum(int64_t drum) const;
    /// Never cleared: its first reward is still to be had.
    bool isFirst(int64_t floor) const { return getCleanProgress() < floor; }

    /// Resets, today.
    int64_t bought() const { return info_.buy_refresh_cnt(); }

    /// From the moment at which the player goes to a guard until the next state comes.
    bool isChallenging = false;

private:
    void query() override { send(msg::TowerQueryReq()); }
    void update(const msg::TowerBaseInfo& info, TowerUpdate::Kind kind,
                const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& prizes = {});
    void asked(const msg::TowerQueryRes& reply) { update(reply.info(), TowerUpdate::Asked); }
    void isReset(const msg::TowerRefreshRes& reply) { update(reply.info(), TowerUpdate::Reset); }
    void bought(const msg::TowerBuyTimesRes& reply) { update(reply.info(), TowerUpdate::Bought); }
    void swept(const msg::TowerFightCleanRes& reply) { update(reply.info(), TowerUpdate::Swept, reply.prizes()); }
    void drummed(const msg::TowerBuyBuffsRes& reply);
    void fight(const msg::TowerFightChallengeRes& reply);

    msg::TowerBaseInfo info_;
};
