#pragma once
#include "app/models/PayingModel.h"
#include "message/activity.pb.h"

/// What is bought once and pays at every fifth level.
class FundModel : public PayingModel
{
public:
    FundModel();
    std::function<void()> onChange;

    struct Tier
    {
        int64_t level, award; // a drop
        int index;            // from 1
        enum State { Closed, Claimable, Claimed } state = Closed;
    };
    /// In the order of the setting.
    std::vector<Tier> tiers() const;
    bool isBought() const;

    void buy() { claim(msg::FundBuyReq()); }
    void claimTier(int tier) { claim(&msg::FundAwardReq::set_which, tier - 1); }
    /// Why a closed tier gives nothing yet.
    void explain(const Tier& tier) const;
    /// Its dot goes out for today.
    void markSeen();

private:
    void query() override;
    void bought(const msg::FundBuyRes&);
    void paidOut(const msg::FundAwardRes& reply, const msg::FundAwardReq& asked);
};
