#pragma once
#include "app/models/PayingModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/prizeboxes.h"
#include "message/bounty.pb.h"

/// The bounty board: three opponents, and prizes for the points and top targets of a week. Lives with its screen.
class BountyModel : public PayingModel
{
public:
    BountyModel();

    vz::Events events;
    static constexpr vz::Event<> BOUNTY_OWN_STATE_CHANGE{"BOUNTY_OWN_STATE_CHANGE"};
    static constexpr vz::Event<> BOUNTY_ENTER_RES{"BOUNTY_ENTER_RES"};
    static constexpr vz::Event<> BOUNTY_ENEMY_CHANGE{"BOUNTY_ENEMY_CHANGE"};
    static constexpr vz::Event<Prizes> BOUNTY_BOX_REWARDS{"BOUNTY_BOX_REWARDS"};

    const msg::BountyStats& getOwnBountyInfo() const { return own_; }
    const msg::BountyEnterRes& getEnemyBountyInfo() const { return board_; }
    /// `index` from 0 to 2.
    const msg::ClientSimpleLineup& getEnemyRoleInfo(int index) const;
    bool canChallenge() const { return own_.rest_num() > 0; }

    /// The price of that many refreshes now. The first ones of a day are free.
    int64_t priceOf(int64_t refreshes) const;
    int64_t freeRefreshes() const;
    /// Whether the board has a target of the highest quality, "SS", that the player hasn't fought yet. Then a refresh
    /// asks first.
    bool isHadSS() const;

    /// A prize of the week, for points or for top targets beaten.
    struct Prize
    {
        bool isForTopTargets;
        int64_t place; // from 0
        PrizeBox box;
        int64_t reached;
        bool isClaimed;
        bool isReady() const { return !isClaimed && reached >= box.points; }
    };
    std::vector<Prize> prizes() const;

    void BountyEnterReq() { send(msg::BountyEnterReq()); }
    void BountyRefreshReq() { send(msg::BountyRefreshReq()); }
    void BountyRefreshOnekeyReq(int64_t limit) { ask(&msg::BountyRefreshOnekeyReq::set_limit, limit); }
    void fight(int index);
    void BountyPointRewardReq(int64_t index) { ask(&msg::BountyPointRewardReq::set_idx, index); }
    void BountySpecRewardReq(int64_t index) { ask(&msg::BountySpecRewardReq::set_idx, index); }
    /// Claims all prizes: those for points, then those for top targets.
    void BountyPointRewardOnekeyReq() { send(msg::BountyPointRewardOnekeyReq()); }

private:
    void query() override { BountyEnterReq(); }
    void onBountyEnterRes(const msg::BountyEnterRes& reply);
    void onBountyRefreshRes(const msg::BountyRefreshRes& reply);
    void onBountyRefreshOnekeyRes(const msg::BountyRefreshOnekeyRes& reply, const msg::BountyRefreshOnekeyReq& request);
    void onBountyPointRewardRes(const msg::BountyPointRewardRes& reply);
    void onBountyPointRewardOnekeyRes(const msg::BountyPointRewardOnekeyRes& reply);
    void onBountySpecRewardRes(const msg::BountySpecRewardRes&, const msg::BountySpecRewardReq& request);
    void onBountySpecRewardOnekeyRes(const msg::BountySpecRewardOnekeyRes& reply);
    void markTopClaimed(int64_t place);
    template<class Reply, class Request>
    void onFight(const Reply& reply, const Request& begun);
    template<class Reply>
    void setOpponents(const Reply& reply);

    msg::BountyEnterRes board_;
    msg::BountyStats own_;
};
